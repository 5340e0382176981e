#include "battle/control/BattleEconomy.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/SkillData.h"
#include "data/texts/TextManager.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "roguelike/RoguelikeEnding.h"
#include "ui/framework/UIBase.h"
#include "ui/tooltips/LandTexts.h"
#include "worldmap/bars/WorldMapBottomBar.h"

#include <algorithm>

// The strip below the map of a run: the lives that are left, how far the conqueror has come, and
// the gold with which the next battle begins.
class RoguelikeWorldMapBottomBar : public WorldMapBottomBar
{
public:
    void ShowGold() override; // and all else

    static void Describe(Fields& field);

protected:
    void Start() override;
    int Gold() const override;
    std::string TellGold() const override;

private:
    // Given by the template
    Ref<TextMesh> _life, _sum;
    Ref<UIProgressBar> _conqueror;
    Ref<UITooltipObject> _conquerorWords;
};

COMPONENT(RoguelikeWorldMapBottomBar, WorldMapBottomBar, _life, _sum, _conqueror, _conquerorWords);

namespace
{
// What the next battle begins with, by where it comes from.
struct GoldOfRun
{
    int Kit, Stages, Relics = 0, Skills = 0, Sigils;

    explicit GoldOfRun(UserProfile& profile)
    {
        constexpr int OfCreditCard = 1000;
        const RoguelikeRun& run = profile.Stage.Run;
        Kit = run.Gold;
        Stages = run.StartGold() - Kit;
        for (const RelicItem& relic : run.RelicItems)
            if (relic.Index() == "Common_SecretStash" && !relic.Disabled)
                Relics += static_cast<int>(relic.StatusValue);
        Relics += run.GetRelicItemCount("Common_CreditCard") * OfCreditCard;
        const auto* stage = run.CurrentStageInfo();
        const GameStats stats = GameStats::Compute(&profile, stage ? stage->StageData() : nullptr);
        for (const auto& [name, level] : profile.Upgrade.ConquerorSkills())
            if (const ConquerorSkillData* skill = DataManager::GetConquerorSkillData(name))
                for (const auto& [stat, value] : skill->GetValuesForLevel(level))
                    if (stat == NameOf(StatType::StartGold))
                        Skills += static_cast<int>(value);
        Sigils = stats.Whole(StatType::StartGold) - Skills;
    }
    int Sum() const { return Kit + Stages + Relics + Skills + Sigils; }
};

// How far the conqueror has come, and what the land of this run does.
std::string TellConqueror()
{
    UserProfile& profile = *UserProfile::Instance();
    const int level = profile.Game.RoguelikeConquerorLevel();
    std::string text = Format("{0:#,0} / {1:#,0}",
                              profile.Game.RoguelikeConquerorEXP -
                                  DataManager::CalcRoguelikeLevelRequiredEXP(level),
                              DataManager::GetRoguelikeEXPToNextLevel(level));
    return text + LandTexts::OfAllLand(profile);
}
} // namespace

void RoguelikeWorldMapBottomBar::Start()
{
    WorldMapBottomBar::Start();
    _conquerorWords->DescriptionProvider = TellConqueror;
}

void RoguelikeWorldMapBottomBar::ShowGold()
{
    const UserProfile& profile = *UserProfile::Instance();
    WorldMapBottomBar::ShowGold();
    _life->SetText(std::to_string(profile.Stage.Run.Life));
    _sum->SetText(Format("{0:#,0}", RoguelikeEnding::Experience(profile)));
    _conqueror->SetValue(
        DataManager::CalcRoguelikeConquerorLevelProgress(profile.Game.RoguelikeConquerorEXP),
        Notify::No);
    _conquerorWords->Title = Format("{0}: {1}", TextManager::GetLocalizedText("@UI_ConquerorLevel"),
                                    profile.Game.RoguelikeConquerorLevel());
}

int RoguelikeWorldMapBottomBar::Gold() const { return GoldOfRun(*UserProfile::Instance()).Sum(); }

std::string RoguelikeWorldMapBottomBar::TellGold() const
{
    const GoldOfRun gold(*UserProfile::Instance());
    std::string text;
    for (const auto& [name, amount] : {std::pair("@UI_Kit_StartingGold", gold.Kit),
                                       {"@UI_RoguelikeGold_StageClearBonusGold", gold.Stages},
                                       {"@UI_RoguelikeGold_RelicBonus", gold.Relics},
                                       {"@UI_RoguelikeGold_SkillBonus", gold.Skills},
                                       {"@UI_RoguelikeGold_SigilBonus", gold.Sigils}})
        if (amount != 0)
            text += Format("{0}{1}: {2:#,0}", text.empty() ? "" : "\n",
                           TextManager::GetLocalizedText(name), amount);
    return text;
}
