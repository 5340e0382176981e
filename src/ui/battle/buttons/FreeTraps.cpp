/*
 * Lists the traps the battle still gives away, one slot for each type with a count above zero.
 * ShowAll rebuilds the whole list at the start and whenever the free traps change, so slots appear
 * and vanish with their counts. _types holds the types in the order of the rows, which lets SlotOf
 * find a row by type; a press puts the type into the hand of TrapPreview.
 */
#include "ui/battle/buttons/FreeTraps.h"

#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/field/TrapPreview.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/widgets/UISlot.h"
#include "ui/tooltips/TrapTooltip.h"

#include <algorithm>

COMPONENT(FreeTraps);

void FreeTraps::Describe(Fields& field) { field("slots", &FreeTraps::_slots); }

void FreeTraps::Start() { ShowAll(); }

static TooltipText Explain(TrapType type)
{
    if (type != TrapType::Barricade)
        return TrapTooltip::Of(type);
    // These words contain the number left, so they hold only until the next ShowAll writes them
    // again.
    return {
        TextManager::GetLocalizedText("@UI_FreeBarricadeTitle"),
        TextManager::Count("@UI_FreeBarricadeDesc", GameManager::Instance()->FreeTrapCount(type)),
        {}};
}

void FreeTraps::ShowAll()
{
    const GameManager& battle = *GameManager::Instance();
    _types.clear();
    for (TrapType first : {TrapType::Barricade, TrapType::DecorationBoulder})
        if (battle.FreeTrapCount(first) > 0)
            _types.push_back(first);
    // The two types listed above are left out here, or they would get a second slot.
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
        if (type != TrapType::Barricade && type != TrapType::DecorationBoulder &&
            battle.FreeTrapCount(type) > 0)
            _types.push_back(type);

    // Between the belt and the screen's edge, two of them have room in their full size.
    constexpr float Many = 2 / 3.f;
    // Up to two slots keep their full size; from the third on all shrink to two thirds.
    _slots->GetTransform().SetLocalScale(_types.size() > 2 ? Many : 1);
    _slots->Fill<UISlot>(_types, [&](UISlot& slot, TrapType type) {
        // A place may stand for another type after a rebuild, so its handler is set anew instead
        // of added to the earlier ones.
        slot.Clicked.Set(this, [this, type] { Press(type); });
        slot.SetRarity("uncommon");
        slot.SetIcon(SerializedSprite("UI/" + DataManager::GetTrapData(type)->Icon));
        slot.SetCount(Format("{0}", battle.FreeTrapCount(type)));
        const TooltipText words = Explain(type);
        auto& tooltip = *slot.GetObject().GetComponent<UITooltipObject>();
        tooltip.Title = words.Title;
        tooltip.Description = words.Text;
    });
}

const Object* FreeTraps::SlotOf(TrapType type) const
{
    const auto found = std::ranges::find(_types, type);
    // The position in _types is also the row, because Fill was given this same list.
    return found == _types.end() ? nullptr : &_slots->Row(static_cast<int>(found - _types.begin()));
}

void FreeTraps::Press(TrapType type)
{
    auto* hand = GameUIManager::Panel<TrapPreview>();
    if (hand && MayBuildNow(type))
        hand->Hold(type);
}
