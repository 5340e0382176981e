// All that a battle tells those who look on, and the little it asks them. The interface, lessons,
// achievements and records override what they care for. Nobody else looks upwards from a battle.
#pragma once

#include "battle/control/hits/EffectSourceContext.h"
#include "battle/control/results/EXPParts.h"
#include "data/types/ProgressTypes.h"
#include "data/types/TrapTypes.h"
#include "engine/math/Vector.h"
#include "profile/CharmKey.h"

#include <memory>
#include <span>
#include <string>
#include <vector>

class Decoration;
class Relic;
class TileBase;
struct WaveData;

ENUM(BattleState, SetUp, Playing, Won, Lost);

// The last news of a creature: who it was, what ended it, and how many sources had a share in it.
struct UnitDeath
{
    Unit& Who;
    UnitDeathReason Reason;
    int DamageSourceIndex = -1;
    int Combo = 0;
    int SacrificialPit = -1;  // into which it fell
    Doer Slayer = Doer::None; // the creature that has slain it, if one has

    // Whether it counts as the work of those who fight for the player.
    bool IsByFriend() const { return Slayer == Doer::Friend || Slayer == Doer::Puppet; }
};

struct BattleResult
{
    int Gems = 0;
    std::int64_t EXP = 0;                   // before it is multiplied
    EXPParts Parts;                         // by which it is
    std::int64_t TotalEXP = 0, LastEXP = 0; // the player's, now and before
    bool IsFirstClear = false, IsFlawless = false;

    // What came into the player's hands: often only what goes beyond his best.
    std::int64_t GainedEXP = 0;
    int GainedGems = 0, GainedShopGold = 0;
    std::vector<bool> NewMissions; // of the stage's, those that were achieved for the first time
    // What the stage gives to its winner. What lay in it is among the battle's finds.
    std::vector<TrapType> NewTraps;
    std::vector<ConsumableTrapType> NewConsumables;
    std::vector<CharmKey> NewCharms;
};

class BattleScreen
{
public:
    // ----------------------------------------------------------------------------- its state

    virtual void OnPhaseChanged(BattleState /*state*/) {}
    virtual void OnGoldChanged(float /*gold*/) {}
    virtual void OnGoldSpent(float /*inThisWave*/) {}
    virtual void OnLifeChanged(int /*life*/) {}
    virtual void OnLifeLost(int /*lives*/) {} // somebody got through
    virtual void OnExperienceChanged(std::int64_t /*sum*/) {}
    virtual void OnKillStreakChanged(int /*kills*/, int /*level*/) {}
    virtual void OnKillStreakGold(int /*gold*/, float /*seconds*/) {} // it flies to the purse
    virtual void OnSpeedChanged(float /*speed*/) {}                   // 0 in a pause
    virtual void OnWaysBlocked(float /*secondsLeft*/) {}
    virtual void OnObjectivesKnown(const std::string& /*title*/,
                                   const std::vector<std::string>& /*lines*/, bool /*hasTimer*/)
    {}
    virtual void OnObjectiveDecided(int /*line*/, bool /*isDone*/) {}
    virtual void OnPortalInstalled(TileBase&) {}
    virtual void OnResults(const BattleResult&) {}   // once the profile has them
    virtual void OnAbandoned(const BattleResult&) {} // the player leaves it, as it stands now

    // --------------------------------------------------------------------------------- waves

    virtual void OnWavesKnown(std::span<const std::shared_ptr<WaveData>>, bool /*isEndless*/) {}
    virtual void OnWaveStarted(int /*number*/, bool /*isEndless*/) {}
    virtual void OnWaveCallable(bool /*isCallable*/) {}
    virtual void OnWaveRushed(int /*gold*/) {}
    virtual void OnWrathChanged(int /*level*/) {}
    virtual void OnLairOpened() {} // its next room is to be chosen: see LairGrowth

    // ----------------------------------------------------------------------------- creatures

    virtual void OnUnitSpawned(Unit&) {}
    virtual void OnUnitMet(Unit&) {} // the first of its kind, ever
    virtual void OnUnitDied(const UnitDeath&) {}
    virtual void OnUnitPoisoned(Unit&) {}
    virtual void OnEnemyEntered(Unit&) {} // a portal; its price is paid
    virtual void OnBossShown(Unit&) {}    // who came unseen, or takes a new form
    virtual void OnHeroChanged(Unit*) {}  // none: there is no hero now
    virtual void OnHeroSent(Vec2 /*place*/) {}

    // ---------------------------------------------------------------------- traps and things

    virtual void OnTrapBuilt(Trap&) {}
    virtual void OnTrapChanged(Trap&) {}
    virtual void OnTrapRemoved(Trap&) {}
    virtual void OnTrapSold(Trap&, int /*gold*/) {}
    virtual void OnRallyPointSet(Trap&, TileBase&) {}
    virtual void OnPricesChanged() {}
    virtual void OnFreeTrapsChanged(TrapType, int /*count*/) {}
    virtual void OnBonusChanged(const std::string& /*key*/, float /*value*/) {}
    virtual void OnConsumableReady(int /*slot*/) {}
    virtual void OnConsumableUsed(int /*slot*/, TileBase&) {}
    virtual void OnConsumableSpent(ConsumableTrapType, TileBase&) {} // one that lay there
    virtual void OnWallSetOut() {} // by itself, across the field; its message is told as well
    virtual void OnBoulderReleased(TileBase&) {} // by the player
    virtual void OnDecorationDestroyed(TileBase&) {}
    virtual void OnBarricadeDestroyed(TileBase&) {}

    // ------------------------------------------------------------------------------- rewards

    virtual void OnRelicsChanged() {}
    virtual void OnRelicStatusChanged(Relic&) {}
    virtual void OnUnlocked(const std::string& /*key*/) {}
    virtual void OnAchieved(AchievementType) {}

    // ------------------------------------------------------------------------------ in words

    // For those who comment on what happens: hero and familiar.
    enum class Occasion { Start, ManyKilled, ManyFallen, EnemyEntered, Victory, FlawlessVictory };
    virtual void OnOccasion(Occasion) {}

    enum class Message { Plain, Warning, Reward, Discovery, Hint };
    virtual void ShowMessage(Message, const std::string& /*text*/, float /*seconds*/) {}
    // At a place of the field, until it is hidden or its time is over. Again at the same place, it
    // only lasts longer.
    enum class Notice { Barricade, Door, Building, Portal, Unit, Object, Hint };
    virtual void ShowNotice(Notice, Vec2 /*place*/, float /*seconds*/) {}
    virtual void HideNotice(Notice, Vec2 /*place*/) {}
    virtual void ShowHint(const std::string& /*tutorial*/) {}

    // --------------------------------------------------------------------------------- asked

    virtual bool IsRushingAllWaves() const { return false; }
    virtual bool HoldsBattle() const { return false; }       // nothing cools down, no wave comes
    virtual bool IsPlayerBuilding() const { return false; }  // he looks for a place
    virtual bool IsTeachingToBuild() const { return false; } // and asks for a certain trap
    virtual bool ChoosesRooms() const { return false; }      // for a lair that grows

protected:
    virtual ~BattleScreen() = default;
};
