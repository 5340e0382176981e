// The icon of a reward. Whoever explains it finds here what it is.
#pragma once

#include "data/types/ProgressTypes.h"
#include "ui/framework/UIBase.h"

struct CharmData;
struct RelicItemData;
struct SigilData;

struct RewardContents
{
    ::DifficultyType DifficultyType = ::DifficultyType::Count; // Count: one of the others
    const ::CharmData* CharmData = nullptr;
    const ::SigilData* SigilData = nullptr;
    const ::RelicItemData* RelicItemData = nullptr;
    std::string_view Rarity = "epic"; // of its rim
};

class RewardDifficultyButton : public UIBase
{
public:
    RewardContents Contents;

    static void Describe(Fields& field) { UIBase::Describe(field); }

protected:
    void Awake() override { TooltipObject = this; }
};
