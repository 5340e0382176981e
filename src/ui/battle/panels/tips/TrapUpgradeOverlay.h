// While Shift is held, every trap carries a tag: what its next trait costs, with Control what its
// sale brings.
#pragma once

#include "ui/battle/BattlePanel.h"

#include <optional>

class UILayoutGroup;

class TrapUpgradeOverlay : public BattlePanel
{
public:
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
