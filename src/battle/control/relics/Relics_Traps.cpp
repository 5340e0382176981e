// What strengthens all traps, or some of every kind.
#include "battle/control/GameManager.h"
#include "battle/control/hits/Blast.h"
#include "battle/control/relics/Relic.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/traps/Traps.h"
#include "data/traps/TrapData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

namespace
{
float Times(int count, float share) { return static_cast<float>(count) * share; }

// The level that counts is read from GameManager when a trap asks: two copies at level 3 give 0.6.
class Common_AnimaDynamo : public Relic
{
    float TrapDamageBonus(const Trap&) const override
    {
        return Times(Count() * GameManager::Instance()->KillStreak().Level(), 0.1f);
    }
    void OnKillStreakChanged(int, int level) override
    {
        // The exchange stores the new level and hands back the old one, so traps are refreshed
        // when the level differs and not at every report of the streak.
        if (level != std::exchange(_level, level))
            Traps::Refresh();
    }
    int _level = 0;
};
RELIC(Common_AnimaDynamo);

class Common_FirstBloodBanner : public Relic
{
    float TrapDamageBonus(const Trap&) const override
    {
        const auto wave = static_cast<float>(SpawnManager::Instance()->CurrentWave());
        // One copy gives 0.5 at wave 0, 0.4 at wave 1 and nothing from wave 5 on. Without the
        // lower bound later waves would weaken the traps.
        return Times(Count(), std::max(0.5f - 0.1f * wave, 0.0f));
    }
    float TrapReloadBonus(const Trap& trap) const override { return TrapDamageBonus(trap); }
    // The bonus hangs on the wave number, so traps must ask again whenever a wave starts.
    void OnWaveStarted(int, bool) override { Traps::Refresh(); }
};
RELIC(Common_FirstBloodBanner);

class Common_LastStandDrum : public Relic
{
    float TrapDamageBonus(const Trap&) const override
    {
        return SpawnManager::Instance()->IsFinalWave() ? Times(Count(), 0.5f) : 0;
    }
    void OnWaveStarted(int, bool) override { Traps::Refresh(); }
};
RELIC(Common_LastStandDrum);

// From 1000 gold spent in the wave each copy gives 0.3 to both damage and speed.
class Uncommon_MidasEngine : public Relic
{
    static bool IsRunning() { return GameManager::Instance()->Record.WaveSpentGold >= 1000; }
    float TrapDamageBonus(const Trap&) const override
    {
        return IsRunning() ? Times(Count(), 0.3f) : 0;
    }
    float TrapReloadBonus(const Trap& trap) const override { return TrapDamageBonus(trap); }
    void OnGoldSpent(float) override
    {
        // Compares with the last known answer, so that buying many things in a row refreshes the
        // traps when the limit is crossed and not at each purchase.
        if (IsRunning() != std::exchange(_wasRunning, IsRunning()))
            Traps::Refresh();
    }
    bool _wasRunning = false;
};
RELIC(Uncommon_MidasEngine);

class Uncommon_MinimalistsHandbook : public Relic
{
    float TrapDamageBonus(const Trap&) const override
    {
        // Each relic counted takes away a tenth: a relic count of 3 leaves 0.7 for each copy, and
        // from 10 on the bonus stays at 0 instead of turning negative.
        return Times(Count(),
                     std::max(1 - Times(UserProfile::RunProfile()->RelicCount(), 0.1f), 0.0f));
    }
};
RELIC(Uncommon_MinimalistsHandbook);

class Rare_LoneWolfBadge : public Relic
{
    float TrapDamageBonus(const Trap& trap) const override
    {
        return Field::IsLoneWolf(trap.ParentTile()) ? Times(Count(), 1) : 0;
    }
};
RELIC(Rare_LoneWolfBadge);

// Reaches the wall traps that stand when a wave starts; one built during the wave waits for the
// next. The bonus is handed to the trap itself instead of being asked for through TrapDamageBonus.
class Uncommon_ChargedBrick : public Relic
{
    void OnWaveStarted(int, bool) override
    {
        Traps::ForEach([this](Trap& trap) {
            if (trap.Data() && trap.Data()->InstallOnWall)
            {
                TrapBonus bonus;
                bonus.Damage = Times(Count(), 0.1f);
                trap.Strengthen(bonus);
            }
        });
    }
};
RELIC(Uncommon_ChargedBrick);

class Rare_FuryRatchet : public Relic
{
    void OnWrathChanged(int level) override
    {
        constexpr float BoostTime = 10; // seconds
        // Every change to a level above 0 gives the boost, also a fall from 2 to 1. Calm at level
        // 0 gives none.
        if (level > 0)
            Traps::ForEach([this](Trap& trap) {
                trap.AddBoost("Wrath", {.Damage = Times(Count(), 0.2f)}, BoostTime, true);
            });
    }
};
RELIC(Rare_FuryRatchet);

// As long as no two traps of a kind stand.
class Rare_SolitarySeal : public Relic
{
    void OnTrapHit(Trap& trap, float, bool isKill) override
    {
        if (!isKill || !_isInForce)
            return;
        TrapBonus bonus;
        // Flat damage, one point for each copy at every kill, as against the shares that most
        // relics here give.
        bonus.FlatDamage = Times(Count(), 1);
        trap.Strengthen(bonus);
    }
    void OnTrapBuilt(Trap&) override { Look(nullptr); }
    // The trap that goes may still be in the list while this is told, so Look leaves it out.
    // Otherwise selling the second of a pair would still count as a pair.
    void OnTrapRemoved(Trap& trap) override { Look(&trap); }

    void Look(const Trap* leaving)
    {
        std::set<TrapType> kinds;
        _isInForce = true;
        // Inserting a kind that is already there yields false, and &= keeps that for the rest of
        // the walk. The check starts afresh each time, so the seal comes back into force once the
        // last double is gone.
        Traps::ForEach([&](const Trap& trap) {
            if (&trap != leaving && trap.Data())
                _isInForce &= kinds.insert(trap.GetType()).second;
        });
    }
    bool _isInForce = true;
};
RELIC(Rare_SolitarySeal);

class Uncommon_ShockwaveBlueprint : public Relic
{
    void OnTrapBuilt(Trap& trap) override
    {
        // The blow is of kind Once, the kind that Uncommon_ShatteredMonocle may triple.
        if (trap.Data())
            HurtAllEnemies(Times(Count(), 2), DamageType::Once);
    }
};
RELIC(Uncommon_ShockwaveBlueprint);

class Common_VolatileBlueprint : public Relic
{
    void OnTrapBuilt(Trap& trap) override
    {
        // Each copy sets off a blast of its own with damage 5, so three copies are three separate
        // hits and not one of 15.
        if (trap.Data())
            for (int i = 0; i < Count(); ++i)
                Blast{.Damage = 5,
                      .Source = EffectSourceContext::FromTrap(&trap),
                      .SparesPlayerUnits = true,
                      .SparesPlayerObjects = true}
                    .Burst(trap.Position());
    }
};
RELIC(Common_VolatileBlueprint);

class Uncommon_ImbuedBlueprints : public Relic
{
    void OnTrapBuilt(Trap& trap) override
    {
        const auto* traits = trap.Data() ? trap.Data()->Traits.Find(1) : nullptr;
        if (!trap.Data())
            return;
        // Applies to any built trap with data, even when no trait can be given below.
        trap.IsSellable = false;
        // A trap that already has a trait tier keeps what it has. The emptiness test also keeps
        // the random draw from being asked for an index into nothing.
        if (traits && !traits->empty() && trap.TraitTier() == 0)
            trap.AddTrait(1, Battle::Random().Next(static_cast<int>(traits->size())), 0);
    }
};
RELIC(Uncommon_ImbuedBlueprints);

// A trap that has earned its price in damage grows another one beside it.
class Rare_TinkerersBud : public Relic
{
    struct Growth
    {
        Ref<Trap> Who;
        double Damage = 0;
        double Goal = 0;
    };

    void OnTrapBuilt(Trap& trap) override
    {
        // A trap without a price is left out: its goal would be 0, doubling would keep it at 0,
        // and every hit would make it sprout.
        if (trap.Data() && trap.SpentGold() > 0)
            _growing.push_back({&trap, 0, static_cast<double>(trap.SpentGold())});
    }
    void OnTrapHit(Trap& trap, float damage, bool) override
    {
        for (Growth& growth : _growing)
            if (growth.Who.Get() == &trap && (growth.Damage += damage) >= growth.Goal &&
                !RoomBeside(trap).empty())
            {
                growth.Damage = 0;
                growth.Goal *= 2;
                const Ref<Trap> parent = &trap;
                const int count = Count();
                // Planting waits until the blow is over. The trap may be gone by then, so the
                // lambda holds a Ref and tests it, and it copies the count instead of holding the
                // relic.
                Battle::AfterBlow([parent, count] {
                    if (parent)
                        Sprout(*parent, count);
                });
                return;
            }
    }
    // The parent must have data, as it is dereferenced here; OnTrapBuilt admits no others to the
    // list.
    static std::vector<TileBase*> RoomBeside(const Trap& parent)
    {
        std::vector<TileBase*> places;
        for (Neighbour side : {Neighbour::Right, Neighbour::Up, Neighbour::Left, Neighbour::Down})
            if (TileBase* next = parent.ParentTile().ConnectedTile(side);
                next && next->IsTrapBuildAvailable(*parent.Data()))
                places.push_back(next);
        return places;
    }
    static void Sprout(const Trap& parent, int count)
    {
        // Looked up again, since a tile that was free at the hit may have been built on meanwhile.
        std::vector<TileBase*> places = RoomBeside(parent);
        // Ends when copies or places run out: three copies with two free sides plant two traps.
        // Each place is struck off once drawn, so none is drawn twice.
        for (; count > 0 && !places.empty(); --count)
        {
            TileBase* place = Battle::Random().Item(places);
            std::erase(places, place);
            Plant(*place, parent.GetType());
        }
    }
    std::vector<Growth> _growing;
};
RELIC(Rare_TinkerersBud);
} // namespace
