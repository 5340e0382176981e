/*
 * Lets the player send the familiar or the hero to a tile from beside its ring menu. Show keeps
 * the tile and switches on a button for whoever can go, with words that fit where he stands. A
 * click then acts on the kept tile and closes the ring, so Show has to come before the clicks, and
 * before Overhang, which measures the labels of active buttons.
 */
#include "ui/battle/companions/MoveCommandButtons.h"

#include "battle/grid/Tile.h"
#include "battle/units/heroes/Familiar.h"
#include "battle/units/heroes/HeroicUnit.h"
#include "data/Creatures.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/companions/MoveCommand.h"
#include "ui/battle/menus/RingMenu.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/widgets/UISlot.h"

COMPONENT(MoveCommandButtons, Component, _familiar, _familiarLabel, _hero, _heroLabel);

void MoveCommandButtons::Awake()
{
    _familiar->Clicked.Add(this, [this] { SendFamiliar(); });
    _hero->Clicked.Add(this, [this] { SendHero(); });
}

static bool IsFamiliarFree()
{
    const Familiar* familiar = Familiar::Instance();
    return familiar && familiar->CanBeSent();
}

// Where he stands already, he can only be sent away.
static bool IsHeroOn(const TileBase& tile)
{
    const HeroicUnit* hero = MoveCommand::LivingHero();
    return hero && hero->CurrentTile() == &tile;
}

bool MoveCommandButtons::CanShow(const TileBase& tile)
{
    // The tile matters to the hero alone: a familiar that is free is enough for any tile. Show
    // applies the same two conditions, so where this is true at least one button appears.
    return IsFamiliarFree() || (MoveCommand::LivingHero() && MoveCommand::CanHeroGo(&tile));
}

void MoveCommandButtons::Show(TileBase& tile, float away)
{
    _tile = &tile;
    GetTransform().SetLocalPosition({away / PixelsPerUnit, 0});
    const HeroicUnit* hero = MoveCommand::LivingHero();
    const bool isHeroSent = hero && MoveCommand::CanHeroGo(&tile);
    GetObject().SetActive(true);
    _familiar->GetObject().SetActive(IsFamiliarFree());
    _hero->GetObject().SetActive(isHeroSent);
    if (IsFamiliarFree())
    {
        const bool isHere = Familiar::Instance()->IsGuardingTile(&tile);
        _familiarLabel->SetText(isHere ? "@Familiar_MoveFreely" : "@Familiar_SendHere");
        _familiar->GetObject().GetComponent<UITooltipObject>()->Description =
            isHere ? "@Familiar_FreeActionButton_Desc" : "@Familiar_GuardButton_Desc";
    }
    // Past this point hero can't be null, since isHeroSent includes that test.
    if (!isHeroSent)
        return;
    _hero->SetIcon(SerializedSprite(hero->GetType() == UnitType::Heroic_Fisherman
                                        ? "UI/portrait_fisherman"
                                        : "UI/portrait_necromancer"));
    _heroLabel->SetText(IsHeroOn(tile) ? "@Hero_SendElsewhere" : "@Hero_SendHere");
}

// Half of what the longest word has over the button, as labels stick out on both sides. A label
// 1.0 wide gives (1.0 - 0.4) / 2 = 0.3; one narrower than 0.4 gives 0.
float MoveCommandButtons::Overhang() const
{
    constexpr float Button = 0.4f; // units
    float width = Button;
    if (_familiar->GetObject().IsSelfActive())
        width = std::max(width, _familiarLabel->LocalBounds().Size().X);
    if (_hero->GetObject().IsSelfActive())
        width = std::max(width, _heroLabel->LocalBounds().Size().X);
    return (width - Button) / 2;
}

void MoveCommandButtons::Hide() { GetObject().SetActive(false); }

void MoveCommandButtons::SendFamiliar()
{
    Familiar* familiar = Familiar::Instance();
    if (!_tile || !familiar)
        return;
    // The same button takes the order back: a familiar that guards this tile already is set free.
    if (familiar->IsGuardingTile(_tile.Get()))
        familiar->SetFreeAction();
    else
        familiar->SetGuardState(_tile->Position());
    GetObject().GetInParents<RingMenu>()->Close();
}

void MoveCommandButtons::SendHero()
{
    HeroicUnit* hero = MoveCommand::LivingHero();
    if (!_tile || !hero)
        return;
    const bool isAlreadyHere = IsHeroOn(*_tile);
    GetObject().GetInParents<RingMenu>()->Close();
    if (isAlreadyHere)
        GameUIManager::Panel<MoveCommand>()->Ask(MoveCommand::Who::Hero);
    else
        MoveCommand::SendHero(*_tile);
}
