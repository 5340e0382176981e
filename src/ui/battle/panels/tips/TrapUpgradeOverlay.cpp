/*
 * Lays a small tag over the traps on the field, with the price of the next trait or the proceeds
 * of a sale. LateUpdate asks IsWanted and IsSale which kind is called for, collects the tags
 * through UpgradeOf or SaleOf, and then fits the rows of the layout group to them. The list is
 * built anew in each LateUpdate, so prices, colours and positions follow the battle without any
 * events.
 */
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/grid/TileBase.h"
#include "battle/traps/Traps.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/BattlePanel.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/field/TerrainCommands.h"
#include "ui/framework/input/ControllerManager.h"

#include <optional>

// While Shift is held, every trap carries a tag: what its next trait costs, with Control what its
// sale brings.
class TrapUpgradeOverlay : public BattlePanel
{
public:
    // What a row shows, apart from its place. Tiers is how many tier signs are visible, Bought how
    // many of these are bright.
    struct Tag
    {
        std::string Price = {};
        enum class Tone { Affordable, TooDear, Final, Sale } Look = Tone::Affordable;
        int Tiers = 0, Bought = 0;
    };
    static std::optional<Tag> UpgradeOf(const Trap& trap); // none: it has nothing to learn
    static std::optional<Tag> SaleOf(const Trap& trap);

    static void Describe(Fields& field);

protected:
    void LateUpdate() override;
    LatePhase Phase() const override { return LatePhase::Panels; }

private:
    bool IsWanted() const;
    static bool IsSale();

    Ref<UILayoutGroup> _tags;
};

COMPONENT(TrapUpgradeOverlay);

void TrapUpgradeOverlay::Describe(Fields& field) { field("tags", &TrapUpgradeOverlay::_tags); }

// Looks at the tier after the one the trap has, and at the trait that the profile has selected
// there. No tag results if that tier isn't open for this type, or if the trait is missing or its
// condition unfulfilled.
std::optional<TrapUpgradeOverlay::Tag> TrapUpgradeOverlay::UpgradeOf(const Trap& trap)
{
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    const GameManager* battle = GameManager::Instance();
    const int tier = trap.TraitTier() + 1;
    // Without a profile no tier is open, so the comparison below returns before the profile is
    // used.
    const int open = profile ? profile->GetTierLevel(trap.GetType()) : 0;
    if (!battle || !trap.Data() || tier > open)
        return {};
    // Tiers count from 1, the selection from 0, hence tier - 1.
    const int index = profile->GetSelectedTrait(trap.GetType(), tier - 1);
    const TrapTraitData* trait = trap.Data()->GetTraitData(tier, index);
    if (!trait || (trait->UnlockCondition &&
                   !trait->UnlockCondition->IsUnlocked(UserProfile::Instance()->Progress())))
        return {};
    // A trap at trait tier 1 with three open tiers gets Tiers 3 and Bought 1: three signs, the
    // first of them bright.
    Tag tag = {.Tiers = open, .Bought = tier - 1};
    // Once as many ultimates of this type stand as the limit allows, a word takes the place of the
    // price, whatever the player could pay.
    if (trait->IsUltimate &&
        Traps::UltimateCount(trap.GetType()) >= Traps::UltimateLimit(trap.GetType()))
    {
        tag.Price = TextManager::GetLocalizedText("@UI_Max");
        tag.Look = Tag::Tone::Final;
        return tag;
    }
    const int price = battle->PriceOfTrait(trap, tier, index);
    tag.Price = Format("{0:#,0}", price);
    tag.Look = battle->CanPay(price) ? Tag::Tone::Affordable : Tag::Tone::TooDear;
    return tag;
}

// What a barricade carries is sold before it.
std::optional<TrapUpgradeOverlay::Tag> TrapUpgradeOverlay::SaleOf(const Trap& trap)
{
    const TileBase& tile = trap.ParentTile();
    const ITileTrap* self = &trap;
    // A barricade with a trap installed on its tile gets no tag; the trap on it is asked for
    // itself and can have one.
    if (!trap.IsSellable || (tile.TrapInstallableBarricade() == self && tile.InstalledTrap()))
        return {};
    return Tag{.Price = Format("+{0:#,0}", trap.SellPrice()), .Look = Tag::Tone::Sale};
}

// Shift or one of the two command modes calls for the tags, but they give way to a finished
// battle, an open window and a player who is busy.
bool TrapUpgradeOverlay::IsWanted() const
{
    const GameManager* battle = GameManager::Instance();
    const auto* commands = GameUIManager::Panel<TerrainCommands>();
    return (Input::IsShiftHeld() || commands->IsUpgradeMode() || commands->IsSellMode()) &&
           battle && !battle->IsOver() && !ControllerManager::TopWindow() &&
           GameUIManager::Instance()->IsPlayerIdle();
}

bool TrapUpgradeOverlay::IsSale()
{
    // Sell mode needs no key. With Shift, Control turns upgrade prices into sale prices.
    return GameUIManager::Panel<TerrainCommands>()->IsSellMode() ||
           (Input::IsShiftHeld() && Input::IsControlHeld());
}

void TrapUpgradeOverlay::LateUpdate()
{
    // The trap pointers serve only within this call; nothing keeps them until the next one.
    std::vector<std::pair<const Trap*, Tag>> tags;
    if (IsWanted())
    {
        const bool isSale = IsSale();
        Traps::ForEach([&](const Trap& trap) {
            if (const auto tag = isSale ? SaleOf(trap) : UpgradeOf(trap))
                tags.emplace_back(&trap, *tag);
        });
    }
    // With no tags but rows left from before, it must go on, so that SetRowCount(0) clears them.
    if (tags.empty() && _tags->RowCount() == 0)
        return;
    _tags->SetRowCount(static_cast<int>(tags.size()));
    for (int i = 0; i < _tags->RowCount(); ++i)
    {
        // In the order of Tag::Tone, which serves as the index; a new tone needs its colour here.
        constexpr Color Tones[] = {Color::FromBytes(0xFFF3DCFF), Color::FromBytes(0xFF9384FF),
                                   Color::FromBytes(0xFFCF5CFF), Color::FromBytes(0xFFCF5CFF)};
        constexpr Color Got = {1, 1, 1, 1}, Missing = {0.45f, 0.45f, 0.45f, 1};
        const auto& [trap, tag] = tags[static_cast<std::size_t>(i)];
        Object& row = _tags->Row(i);
        // Its parent has the measures of the field.
        row.GetTransform().SetLocalPosition(trap->Position());
        auto& price = *row.FindChild("Pill/Price")->GetComponent<TextMesh>();
        price.SetText(tag.Price);
        price.SetColor(Tones[static_cast<std::size_t>(tag.Look)]);
        // The row template must hold the children Tier1 to Tier3; signs beyond the open tiers are
        // hidden.
        for (int tier = 0; tier < 3; ++tier)
        {
            Object& sign = *row.FindChild("Tier" + std::to_string(tier + 1));
            sign.SetActive(tier < tag.Tiers);
            sign.GetComponent<Sprite>()->SetColor(tier < tag.Bought ? Got : Missing);
        }
    }
}
