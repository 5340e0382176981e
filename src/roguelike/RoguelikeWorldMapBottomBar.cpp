/*
 * Fills the strip below the map of a run from the user's profile. ShowGold is the one entry for a
 * refresh: it lets the base class show the gold and then sets the lives, the experience and the
 * conqueror's bar. Gold and TellGold override what the base class declares for the amount and its
 * breakdown, and TellGold builds on Gold so that both rest on the same numbers. The profile must
 * be loaded, as it is used without a check.
 */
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
#include "ui/tooltips/texts/LandTexts.h"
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
    BattleEconomy::StartGold Gold() const override;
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
// What the conqueror has learnt, out of all that changes the battle's numbers.
int GoldOfSkills(const UserProfile& profile)
{
    // Skills that the data doesn't know are passed over. Each value loses its fraction before it
    // is added, so 2.5 and 2.5 make 4, not 5.
    int gold = 0;
    for (const auto& [name, level] : profile.Upgrade.ConquerorSkills())
        if (const ConquerorSkillData* skill = DataManager::GetConquerorSkillData(name))
            for (const auto& [stat, value] : skill->GetValuesForLevel(level))
                if (stat == NameOf(StatType::StartGold))
                    gold += static_cast<int>(value);
    return gold;
}

// How far the conqueror has come, and what the land of this run does.
std::string TellConqueror()
{
    UserProfile& profile = *UserProfile::Instance();
    const int level = profile.Game.RoguelikeConquerorLevel();
    // The stored experience is a total over all levels, so what the present level required is
    // taken off. With 1,250 in total and 1,000 required for this level, the left number is 250.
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
    // Handed over as a function and not as a finished text, so ShowGold has only the title of
    // these words to renew.
    _conquerorWords->DescriptionProvider = TellConqueror;
}

void RoguelikeWorldMapBottomBar::ShowGold()
{
    const UserProfile& profile = *UserProfile::Instance();
    WorldMapBottomBar::ShowGold();
    _life->SetText(std::to_string(profile.Stage.Run.Life));
    _sum->SetText(Format("{0:#,0}", RoguelikeEnding::Experience(profile)));
    // The bar gets the progress within the level, worked out from the same total experience that
    // TellConqueror uses.
    _conqueror->SetValue(
        DataManager::CalcRoguelikeConquerorLevelProgress(profile.Game.RoguelikeConquerorEXP),
        Notify::No);
    _conquerorWords->Title = Format("{0}: {1}", TextManager::GetLocalizedText("@UI_ConquerorLevel"),
                                    profile.Game.RoguelikeConquerorLevel());
}

BattleEconomy::StartGold RoguelikeWorldMapBottomBar::Gold() const
{
    UserProfile* profile = UserProfile::Instance();
    // There may be no current stage. The stats are then computed without one, and the gold leaves
    // out what a stage would change.
    const RoguelikeStageInfo* stage = profile->Stage.Run.CurrentStageInfo();
    return BattleEconomy::StartGoldOf(
        GameStats::Compute(profile, stage ? stage->StageData() : nullptr), profile);
}

std::string RoguelikeWorldMapBottomBar::TellGold() const
{
    const BattleEconomy::StartGold gold = Gold();
    // The conqueror's skills are already part of gold.Stats. They are found separately here so
    // that they can have a line of their own.
    const int skills = GoldOfSkills(*UserProfile::Instance());
    std::string text;
    // The skills are taken off the stats again, or they would be told twice: with 150 from stats
    // and 50 from skills, the lines read 50 and 100. The lines together give kit, won stages,
    // stash, loan and stats. Parts of 0 are left out, while a negative one is still told.
    for (const auto& [name, amount] : {std::pair("@UI_Kit_StartingGold", gold.Kit),
                                       {"@UI_RoguelikeGold_StageClearBonusGold", gold.WonStages},
                                       {"@UI_RoguelikeGold_RelicBonus", gold.Stash + gold.Loan},
                                       {"@UI_RoguelikeGold_SkillBonus", skills},
                                       {"@UI_RoguelikeGold_SigilBonus", gold.Stats - skills}})
        if (amount != 0)
            text += Format("{0}{1}: {2:#,0}", text.empty() ? "" : "\n",
                           TextManager::GetLocalizedText(name), amount);
    // Empty when no part brings anything.
    return text;
}
