// The rules of a battle that can be won. Whatever the player buys or orders passes here, whether it
// comes from a ring, a key or the balance bot. Its parts stand in sources of their own: what the
// player buys in BattleCommands, deaths in BattleDeaths, what is written down in BattleResults.
#pragma once

#include "battle/BattleScreen.h"
#include "battle/control/KillStreakController.h"
#include "battle/control/SacrificialPit.h"
#include "battle/control/TimeManager.h"
#include "battle/control/results/BattleRecord.h"
#include "battle/traps/consumables/ConsumableSkill.h"
#include "data/traps/TrapPrices.h"
#include "data/types/Directions.h"
#include "data/types/FieldTypes.h"
#include "data/types/StatTypes.h"
#include "engine/scene/Single.h"

#include <deque>
#include <map>
#include <optional>
#include <set>

class BattleMissions;
class HeroKeeper;
class InGameEventSource;
class ISeller;
class WayPreview;

class GameManager : public Component, public Single<GameManager>
{
public:
    // ---------------------------------------------------------------------------------- its course

    GameManager();
    ~GameManager() override;
    void Init(); // on the field that stands

    BattleState State() const { return _state; }
    bool IsStarted() const { return _state != BattleState::SetUp; }
    bool IsOver() const { return _state == BattleState::Won || _state == BattleState::Lost; }
    VictoryCondition Goal() const { return _goal; }
    int GoldToCollect() const; // where that is the goal
    int StartGold() const { return _startGold; }
    bool IsSavingWise() const; // gold is the goal, or opens something that is still closed
    void StartBattle();        // the first wave comes
    static void PlayMusic();   // of a battle without a boss
    void StartEndless();       // a battle that was won goes on without end
    // The player leaves, or begins anew. Whoever calls changes the scene.
    void FinishGame(bool restart);
    // Ends one that has no end, once it has begun; its results are shown.
    void GiveUp() { SetLife(0); }

    // --------------------------------------------------------------------------------- gold, lives

    float Gold() const { return _gold; }
    int WholeGold() const { return static_cast<int>(_gold); }
    bool CanPay(int price) const { return price <= std::max(WholeGold(), 0); } // 0 in debt, too
    float AddGold(float amount, GoldChangeReason reason); // answers what came in the end
    void AddGoldAt(Vec2 place, float amount, GoldChangeReason reason); // shows it as well
    int Life() const { return _life; }
    int StartLife() const { return _startLife; }
    void SetLife(int life); // nothing once it is over
    std::int64_t Experience() const { return _experience; }
    void AddExperience(double amount);
    int BountyBonus = 0; // more gold for every kill

    // --------------------------------------------------------------------------------------- waves

    bool RushToWave(int wave = 0); // 0: the next one; false: it can't be called now
    int GoldForCall() const;       // what that would pay, all that adds to it included
    int WaveRushGold() const;      // for calling a wave in full time, without that
    int WrathLevel() const;
    void SetWrathLevel(int level);
    // What angry creatures have in addition, by level from 1.
    struct WrathMod
    {
        StatType Stat;
        float Value, MoreEXP; // the second as a share
    };
    static std::vector<WrathMod> GetWrathDifficultyMods(int level);
    void OnWaveStarted(int wave);
    void OnRushedWaveStart(int wave); // the player has called it, or hurries still
    KillStreakController& KillStreak() const { return *_killStreak; }
    float AnimaDamageBonus() const { return _killStreak ? _killStreak->TrapDamageBonus() : 0; }

    // ------------------------------------------------------------------------------------ building

    // None if it can't be paid or may not stand there. A boulder comes as a decoration: none too.
    Trap* InstallTrap(TileBase& tile, TrapType type, Facing facing = Facing::Down,
                      Facing rotateDirection = Facing::Down);
    PriceCircumstances GetPriceCircumstances(TrapType type) const; // for every price
    int FreeTrapCount(TrapType type) const;
    void SetFreeTrapCount(TrapType type, int count);
    int TrapCountThreshold() const; // from which more of a kind cost more
    // Whether the player may still choose what he takes along: until he has built or used anything.
    bool IsLoadoutOpen() const { return _isLoadoutOpen && !IsStarted(); }
    void OnMasteryChanged(); // what traps have learnt through it goes with it

    // Why a button is grey; the message is worded by WhyNotText.
    enum class WhyNot { Nothing, Gold, Mastery, Count, Place, LastTrait, Learnt };
    static std::string WhyNotText(WhyNot why);
    int PriceOf(TrapType type, int ahead = 0) const; // or once so many more of it stand
    int PriceOfTier(const Trap& trap, int tier) const;
    int PriceOfTrait(const Trap& trap, int tier, int index) const;
    WhyNot WhyNotBuild(TrapType type, const TileBase* tile = nullptr) const;
    WhyNot WhyNotTier(const Trap& trap, int tier) const;
    WhyNot WhyNotTrait(const Trap& trap, int tier, int index) const;
    static bool HasMastery(const Trap& trap, int tier); // tiers and traits ask the same of it
    bool BuyTier(Trap& trap, int tier);
    bool BuyTrait(Trap& trap, int tier, int index);
    bool BuyFrom(ISeller& seller, int choice); // a building, a den

    // What stood when the last attempt began.
    bool IsRestoreAvailable() const;
    void RestoreLastSetup();

    // --------------------------------------------------------------------------------- consumables

    std::vector<std::optional<ConsumableSkill>>& Consumables() { return _consumables; } // by slot
    void SetConsumableSkill(int slot, ConsumableTrapType type);
    bool UseConsumable(int slot, TileBase& tile);          // whether it was possible
    int FreeConsumableUses(ConsumableTrapType type) const; // only for what is laid down

    // ------------------------------------------------------------------------------------- company

    Unit* Hero() const;
    void InitHeroicUnit(UnitType type = NoUnit, std::optional<Vec2> place = {});
    float HeroRespawnTimerProgress() const; // 1 right after it has come
    float HeroRespawnRemainingTime() const; // seconds

    // ---------------------------------------------------------------------------------- pits, ways

    const SacrificialPit* GetSacrificialPitInfo(int index) const; // none: there is no such pit
    void ActivateSacrificialPit(int index);
    void ShowWays(const TileBase& tile); // that lead through this entrance or portal
    void ShowWays(std::shared_ptr<const WaveData> wave); // until another one or none is given
    void ShowAllWays();                                  // a few times, for they have changed
    void PreviewBarricade(const TileBase* tile);         // likewise
    bool InstallPortal(Tile& centre); // the next one that the level lets the player place

    // --------------------------------------------------------------------------------------- finds

    // The key is what the profile calls it; a charm is "Spike_0". All but charms and heroes are
    // kept after a won battle only.
    enum class Find { Consumable, Sigil, Stage, Charm, Relic, Hero };
    // Answers whether it is new; whoever found it tells the player.
    bool Unlock(Find kind, const std::string& key);
    const std::set<std::string>& Found(Find kind) { return _finds[kind]; }
    static void PlayUnlockedTune();      // while it sounds, the music is silent
    std::set<std::string> OfferedRelics; // none is offered twice in a battle

    // --------------------------------------------------------------------------- told by creatures

    float StageDifficulty() const { return _stageDifficulty; }
    float DifficultyFactor() const { return _stageDifficulty + SacrificeDifficulty; }
    float SacrificeDifficulty = 0; // that the player has asked for
    void OnUnitDead(const UnitDeath& death);
    bool ClosesPortalTo(Unit& unit); // whether it is sent back
    void AddPortalGuardians(int count);

    BattleRecord Record;

    static const InGameEventSource& Conditions(); // of levels that wait for something

protected:
    void Awake() override { Claim(*this); }
    void Start() override;
    void Update() override;
    void LateStep() override { CheckVictory(); }
    StepPhase PhaseOfStep() const override { return StepPhase::Crowd; }

private:
    friend class BattleResults;

    void ComputeStats();
    void InitPlayersMeans();
    void PackConsumables();
    void TakeWhatHasChanged();
    void CheckVictory();
    BattleState Decide() const;
    bool IsGroundDefended() const;
    void End(BattleState state);
    Routine Coroutine_Beam(Vec2 target);
    void TakeAlong(ConsumableTrapType type);
    void WatchWays(float seconds);
    void PayInterest();
    void CloseLoadout();
    void NoteMastery();
    int KeptTraits(const Trap& trap) const;
    WhyNot WhyNotLearn(const Trap& trap, int tier, int price, bool isUltimate) const;
    bool Pay(int price, GoldChangeReason reason, Vec2 place);

    void NoteKiller(const UnitDeath& death);
    void NoteCluster(const UnitDeath& death);
    void PayKill(const UnitDeath& death);
    void PayPortal(const UnitDeath& death);
    bool Bribe(const Unit& who);

    BattleState _state = BattleState::SetUp;
    VictoryCondition _goal = VictoryCondition::Defense;
    float _gold = 0;
    int _life = 20, _startLife = 20, _startGold = 0;
    float _stageDifficulty = 1; // 1 where it is easiest
    std::int64_t _experience = 0;
    OrderedMap<TrapType, int> _freeTraps;
    std::vector<std::optional<ConsumableSkill>> _consumables;
    int _freeConsumableUses = 0, _giftedUses = 0; // the latter are a part of them
    std::optional<int> _giftedGold;               // of the day, until a wave has begun with it
    bool _isLoadoutOpen = true;
    OrderedMap<TrapType, int> _masteryTiers; // as last noted
    OrderedMap<TrapType, int> _lentLevels;   // of traps that the stage offers before they are won
    std::vector<SacrificialPit> _pits;
    std::map<Find, std::set<std::string>> _finds;
    float _blockedTime = 0; // seconds in which no way was open
    Running _tune;          // of a find
    int _killsSinceLoot = 0;
    double _nextLoophole = 0;    // game time
    TimeManager::Request _pause; // when it is over

    struct Ending
    {
        Vec2 Place;
        int Route;
        float Time;
    };
    std::deque<Ending> _recentDeaths; // within a second

    Ref<KillStreakController> _killStreak;
    Ref<HeroKeeper> _hero;
    Ref<WayPreview> _ways;
    std::unique_ptr<BattleMissions> _missions;
};
