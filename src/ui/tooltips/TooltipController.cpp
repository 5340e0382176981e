#include "ui/tooltips/TooltipController.h"

#include "data/DataManager.h"
#include "data/progress/DifficultyData.h"
#include "data/progress/SigilData.h"
#include "data/roguelike/RelicItemData.h"
#include "data/texts/TextManager.h"
#include "data/traps/CharmData.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIPointer.h"
#include "ui/framework/OnInterface.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/widgets/RewardDifficultyButton.h"
#include "ui/tooltips/ItemFace.h"
#include "ui/tooltips/texts/StatTexts.h"

COMPONENT(TooltipController, Component, _generalTooltip);

std::vector<TooltipController::Teller>& TooltipController::Tellers()
{
    static std::vector<Teller> all;
    return all;
}

TooltipText TooltipController::TextOf(const UIBase& element)
{
    if (const Component* object = element.TooltipObject.Get())
        for (const Teller& tell : Tellers())
            if (TooltipText text = tell(*object))
                return text;
    return {};
}

// Some are explained only while their button is held, for fingers rest on what they press. What
// comes up below a pointer that rests waits until that moves, unless one is reading already.
UIBase* TooltipController::FindHovered() const
{
    const UIItem* chosen = ControllerManager::FocusedUI();
    const HitArea* top = UIPointer::IsResting() ? nullptr : UIPointer::Top();
    const Object* object = chosen ? &chosen->GetObject() : top ? &top->GetObject() : nullptr;
    auto* element = object ? object->GetInParents<UIBase>() : nullptr;
    if (!element || element->HoverDisabled || !element->CanShowTooltip())
        return nullptr;
    if (element->MobileHoverDisabled)
    {
        const auto* item = element->GetObject().GetComponent<UIItem>();
        return item && item->IsPressed() ? element : nullptr;
    }
    const bool isMeant = chosen || _told || UIPointer::HasMoved() || element == _lastHoverUI.Get();
    return isMeant ? element : nullptr;
}

// Above it, unless it says at which side of it the panel has room.
static UITooltipPanel::Side SideOf(const UIBase& element)
{
    using enum TooltipHorizontalAnchorType;
    const auto* object = dynamic_cast<const UITooltipObject*>(&element);
    if (!object || !object->OverrideAnchor || object->HorizontalAnchor == Center)
        return UITooltipPanel::Side::Above;
    return object->HorizontalAnchor == Right ? UITooltipPanel::Side::Left
                                             : UITooltipPanel::Side::Right;
}

static Rect PlaceOf(const UIBase& element)
{
    const Rect own = OnInterface(element.GetObject());
    const Rect caption = element.Caption ? OnInterface(*element.Caption) : Rect{};
    return caption.IsEmpty() ? own : own.Joined(caption);
}

// What it tells may change while one reads it, and what it explains may vanish under the pointer.
void TooltipController::LateUpdate()
{
    const UIBase* element = FindHovered();
    TooltipText text = element ? TextOf(*element) : TooltipText{};
    const bool isSame = _lastHoverUI.Get() == element;
    _isPressed = isSame && (_isPressed || Input::IsPressed(PointerButton::Left));
    if (_isPressed && text.Text.empty())
        text = {}; // a mere name has been read by whoever presses it

    if (isSame && text.Title == _told.Title && text.Text == _told.Text)
    {
        if (text) // its window may still be growing, and the map glides on below the pointer
            _generalTooltip->Place(_shown, PlaceOf(*element), SideOf(*element));
        return;
    }
    _told = text;
    _lastHoverUI = element;
    // Somebody else may have explained something since.
    const bool wasShown = _generalTooltip->Hide(_shown);
    if (text && (wasShown || !isSame))
        _shown =
            _generalTooltip->Show(std::move(text.Title), std::move(text.Text), PlaceOf(*element),
                                  SideOf(*element), std::move(text.Picture));
}

// ------------------------------------------------------------------------- what this floor knows

static const bool AreExplained[] = {
    TooltipController::Explain<UITooltipObject>([](const UITooltipObject& one) {
        return TooltipText{
            TextManager::GetText(one.GetTitle()), TextManager::GetText(one.GetDescription()), {}};
    }),
    TooltipController::Explain<RewardDifficultyButton>([](const RewardDifficultyButton& reward) {
        const RewardContents& is = reward.Contents;
        const auto tell = [](const std::string& name, const std::string& text) {
            return TooltipText{TextManager::GetText(name), TextManager::GetText(text), {}};
        };
        if (is.CharmData)
        {
            const ItemFace charm = ItemFace::OfCharm(is.CharmData->TrapType, is.CharmData->Index);
            return TooltipText{charm.Name, charm.Text, {}};
        }
        if (is.SigilData)
            return tell(is.SigilData->Name(), is.SigilData->Desc());
        if (is.RelicItemData)
            return tell(is.RelicItemData->Name(), is.RelicItemData->DescDetailed());
        if (const DifficultyData* rune = DataManager::GetDifficultyData(is.DifficultyType))
            return tell(rune->Name(), StatTexts::GetDifficultyRuneDesc(*rune, 1));
        return TooltipText{};
    }),
};
