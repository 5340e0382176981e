/*
 * Asks the player for a tile and sends the hero or the familiar there. Ask stores in _who whom the
 * question is about, hovering marks the tile under the pointer with yes or no, and TakeTap closes
 * the question and gives the order. Close puts _who back to None and clears the selection, the
 * mark and the hint.
 */
#include "ui/battle/companions/MoveCommand.h"

#include "battle/control/Battle.h"
#include "battle/grid/Field.h"
#include "battle/units/heroes/Familiar.h"
#include "battle/units/heroes/HeroicUnit.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/field/TrapPreviewRange.h"
#include "ui/battle/panels/news/BattleMessages.h"
#include "ui/battle/panels/news/GameTextMessage.h"

COMPONENT(MoveCommand);

void MoveCommand::Awake()
{
    FieldTool::Awake();
    _range = GameUIManager::Panel<TrapPreviewRange>();
    if (GameInputManager* input = GameInputManager::Instance())
        input->Hovered.Add(this, [this](std::optional<Vec2> place) {
            if (IsOpen())
                ShowOn(place ? Field::Instance()->GetTopTile(*place) : nullptr);
        });
}

HeroicUnit* MoveCommand::LivingHero()
{
    auto* hero = dynamic_cast<HeroicUnit*>(GameManager::Instance()->Hero());
    return hero && !hero->IsDead() ? hero : nullptr;
}

// Who::None gives false, as does a dead hero or a familiar that can't be sent.
bool MoveCommand::IsThere(Who who) const
{
    const Familiar* familiar = Familiar::Instance();
    return who == Who::Hero ? LivingHero() != nullptr
                            : who == Who::Familiar && familiar && familiar->CanBeSent();
}

void MoveCommand::Ask(Who who)
{
    constexpr float Patience = 60; // seconds
    // An earlier question goes first, even if the new one is then refused; its selection and hint
    // would stay otherwise.
    Close();
    CloseOthers();
    if (!IsThere(who) || GameManager::Instance()->IsOver())
        return;
    _who = who;
    if (who == Who::Hero)
        LivingHero()->SetSelected(true);
    Battle::Tell(&BattleScreen::ShowMessage, Message::Hint,
                 TextManager::GetLocalizedText(who == Who::Hero ? "@Hero_GuideText_Move"
                                                                : "@Familiar_GuideText_Guard"),
                 Patience);
}

void MoveCommand::Close()
{
    // Update comes here in each frame without an open question. Without this return it would keep
    // hiding hints that others show.
    if (_who == Who::None)
        return;
    _who = Who::None;
    if (HeroicUnit* hero = LivingHero())
        hero->SetSelected(false);
    _range->Hide();
    if (auto* messages = GameUIManager::Panel<BattleMessages>())
        messages->HideMessage(MessageType::Hint);
}

// He may have died meanwhile, or have been called away.
void MoveCommand::Update()
{
    if (!IsOpen())
        Close();
}

// On foot: a ferry over a pit takes nobody along who is sent.
bool MoveCommand::CanHeroGo(const TileBase* tile)
{
    return tile && Field::Instance()->HasRoom(tile->GetCell());
}

void MoveCommand::SendHero(const TileBase& tile)
{
    // The question is closed by now, so after this warning the player has to ask anew.
    if (!LivingHero()->SetMoveTarget(tile.Position()))
        Warn("@UI_NoWayYet");
}

// Only the hero needs room on the tile; for the familiar any tile will do.
bool MoveCommand::CanGo(const TileBase* tile) const
{
    return _who == Who::Hero ? CanHeroGo(tile) : tile != nullptr;
}

void MoveCommand::ShowOn(const TileBase* tile)
{
    using Answer = TrapPreviewRange::Answer;
    if (tile)
        _range->Show(SerializedSprite("UI/icon_flag"), *tile,
                     CanGo(tile) ? Answer::Yes : Answer::No);
    else
        _range->Hide();
}

// On a wall he is asked again; beside the field it is called off.
bool MoveCommand::TakeTap(Vec2, TileBase* tile)
{
    if (!IsOpen())
        return false;
    if (tile && !CanGo(tile))
    {
        Warn("@UI_InvalidPosition");
        return true;
    }
    // Kept before Close, which sets _who to None; the hero's order would go to the familiar
    // otherwise.
    const Who who = _who;
    Close();
    if (!tile)
        return true;
    if (who == Who::Hero)
        SendHero(*tile);
    else
        Familiar::Instance()->SetGuardState(tile->Position());
    return true;
}
