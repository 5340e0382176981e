// Explains what the pointer rests on, or what keys have chosen. Whatever can be explained carries a
// UIBase; whoever knows its kind has registered how it is told:
//
//     static const bool IsExplained = TooltipController::Explain<RelicButton>(
//         [](const RelicButton& relic) { return TooltipText{relic.Name(), relic.Desc(), {}}; });
#pragma once

#include "engine/scene/Single.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/tooltips/texts/TooltipText.h"

#include <functional>
#include <vector>

class TooltipController : public Component, public Single<TooltipController>
{
public:
    template <class T> static bool Explain(std::function<TooltipText(const T&)> tell)
    {
        Tellers().push_back([tell = std::move(tell)](const Component& one) {
            const auto* known = dynamic_cast<const T*>(&one);
            return known ? tell(*known) : TooltipText{};
        });
        return true;
    }
    static TooltipText TextOf(const UIBase& element); // none: nobody knows it

    static void Describe(Fields& field);

protected:
    void Awake() override { Claim(*this); }
    void LateUpdate() override;
    LatePhase Phase() const override { return LatePhase::Tooltips; }

private:
    using Teller = std::function<TooltipText(const Component&)>;
    static std::vector<Teller>& Tellers();
    UIBase* FindHovered() const;

    Ref<UITooltipPanel> _generalTooltip;
    Ref<const UIBase> _lastHoverUI;
    TooltipText _told;       // of it
    bool _isPressed = false; // since the pointer came there
    int _shown = 0;
};
