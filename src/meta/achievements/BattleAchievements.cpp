/*
 * Listens to a battle as one of its screens and turns deaths, waves and the result into
 * achievements. The counters live in the component and start from 0 with it. AchieveAt passes on
 * what has reached its number, and SetAchievement ignores repeats, so nothing here remembers what
 * was already told.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"
#include "meta/achievements/AchievementManager.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"

namespace
{
// Hears what is achieved in a battle, and counts what has to add up in one.
class BattleAchievements : public Component, public BattleScreen
{
public:
    static void Describe(Fields&) {}

protected:
    void Awake() override
    {
        if (Battle* battle = Battle::Instance())
            battle->AddScreen(*this);
    }

    void OnAchieved(AchievementType type) override
    {
        const UserProfile* player = UserProfile::Instance();
        // While winnings aren't kept, this one is held back; the rule in AchievementManager finds
        // it in the profile later. The others pass at once.
        if (type != AchievementType::FreeNecromancer || !player || player->KeepsWinnings())
            AchievementManager::SetAchievement(type);
    }

    void OnUnitDied(const UnitDeath& death) override
    {
        constexpr int ManySources = 9, ManyFalls = 300, ManyByFriends = 300, ManyByPuppets = 10;
        if (death.Who.OriginSide() != SideType::Enemy)
            return;
        if (death.Reason != UnitDeathReason::EnterPortal)
            AchieveAt(death.Combo, ManySources, AchievementType::Achieve9ComboKill);
        // A fall counts as a fall only, even if a friend caused it. A puppet's kill counts twice:
        // among those by friends and among those by puppets.
        if (death.Reason == UnitDeathReason::Fall)
            AchieveAt(++_falls, ManyFalls, AchievementType::Kill300UnitsWithFalling);
        else if (death.IsByFriend())
        {
            AchieveAt(++_byFriends, ManyByFriends, AchievementType::Kill300UnitsWithAlly);
            if (death.Slayer == Doer::Puppet)
                AchieveAt(++_byPuppets, ManyByPuppets, AchievementType::Kill10UnitsWithMindControl);
        }
    }

    void OnWaveStarted(int number, bool isEndless) override // from 0
    {
        constexpr int ManyWaves = 50;
        if (isEndless)
            AchieveAt(number + 1, ManyWaves, AchievementType::EndlessWave50);
    }

    void OnResults(const BattleResult&) override
    {
        constexpr int ManyRunes = 8;
        const UserProfile* player = UserProfile::Instance();
        if (player && GameManager::Instance()->State() == BattleState::Won)
            AchieveAt(int(player->Stage.RunesInForce().size()), ManyRunes,
                      AchievementType::RuneClear8);
        AchievementManager::Check();
    }

private:
    static void AchieveAt(int count, int enough, AchievementType what)
    {
        // Not ==, since a count may jump past the mark: a combo of 11 also earns what 9 does.
        if (count >= enough)
            AchievementManager::SetAchievement(what);
    }

    int _falls = 0, _byFriends = 0, _byPuppets = 0;
};
COMPONENT(BattleAchievements);
} // namespace
