// What the end of a creature pays and costs.
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/IBloodOrb.h"
#include "battle/control/PrefabManager.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/relics/Relic.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/beams/Beam.h"
#include "battle/units/PortalGuardian.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "data/types/DamageSources.h"
#include "data/units/EnemyData.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStatProfile.h"

// Sorts an end by side and reason. An enemy who didn't enter a portal is killed: he joins the
// cluster, is recorded if he counts as an enemy, and is paid for unless a skill ended him.
// Entering a portal goes to PayPortal, but only while the battle is open and life is left, so
// nothing is lost after a defeat.
void GameManager::OnUnitDead(const UnitDeath& death)
{
    const Unit& who = death.Who;
    Record.BestCombo = std::max(Record.BestCombo, death.Combo);
    if (who.Side() == SideType::Enemy)
    {
        const bool isKilled = death.Reason != UnitDeathReason::EnterPortal;
        if (isKilled)
            NoteCluster(death);
        if (isKilled && who.CountsAsEnemy())
        {
            ++Record.Kills;
            // A comparison adds 1 if it holds and 0 if not.
            Record.KillsByFalling += death.Reason == UnitDeathReason::Fall;
            Record.KillsByBarricades += death.Reason == UnitDeathReason::CrushedByBarricade;
            NoteKiller(death);
        }
        // Damage counts even if the enemy got through the portal.
        Record.DamageDealt += who.DamageTaken();
        if (isKilled && death.Reason != UnitDeathReason::Skill)
            PayKill(death);
    }
    if (death.Reason == UnitDeathReason::EnterPortal && !IsOver() && _life > 0)
        PayPortal(death);
    // Counted for both sides, by type and reason.
    if (UserStatProfile* profile = UserProfile::StatProfile())
        ++profile->UnitDeathStats[static_cast<std::size_t>(who.GetType())]
                                 [static_cast<std::size_t>(death.Reason)];
}

// ------------------------------------------------------------------------------------ many at once

void GameManager::NoteKiller(const UnitDeath& death)
{
    using namespace GameConstants;
    // The tests are independent, so one death can count under more than one heading.
    Record.KillsByConsumables += DamageSources::IsConsumable(death.DamageSourceIndex);
    Record.KillsByMinions += death.IsByFriend();
    Record.KillsByObjects += death.DamageSourceIndex == DamageSourceIndex_Boulder ||
                             death.DamageSourceIndex == DamageSourceIndex_MineCart;
}

// Keeps the deaths of the last second and counts those within the radius around the newest. Such a
// crowd is told to the screens, and with the right numbers it also yields a blood orb.
void GameManager::NoteCluster(const UnitDeath& death)
{
    constexpr float Window = 1, Radius = 0.3f; // second, units
    constexpr int Many = 10;
    const Vec2 place = death.Who.Position();
    _recentDeaths.push_back({place, death.Who.Route(), Battle::Now()});
    // The death just added has the age 0 and is never dropped here, so the queue can't run empty
    // and front() stays valid.
    while (Battle::Now() - _recentDeaths.front().Time > Window)
        _recentDeaths.pop_front();
    const auto isNear = [&](const Ending& other) { return Distance(other.Place, place) <= Radius; };
    const auto count = static_cast<int>(std::ranges::count_if(_recentDeaths, isNear));
    const bool isFall = death.Reason == UnitDeathReason::Fall;
    // The newest is among the counted, so the eleventh death nearby is the first to be told.
    if (count > Many)
        Battle::Tell(&BattleScreen::OnOccasion, isFall ? BattleScreen::Occasion::ManyFallen
                                                       : BattleScreen::Occasion::ManyKilled);

    // Their blood gathers, and more of it becomes somebody.
    const GameStats& stats = Battle::Stats();
    const int enough = stats.Whole(StatType::BloodOrbSpawnUnitDeathCount);
    // A fall leaves no orb, and a number below 1 turns orbs off.
    if (isFall || enough < 1 || count < enough)
        return;
    // How many of the dead walked each route: five dead, three of them on route 0 and two on route
    // 1, give 3 and 2. The orb receives this list.
    OrderedMap<int, int> routes;
    for (const Ending& ending : _recentDeaths)
        if (isNear(ending))
            ++routes[ending.Route];
    // The dead are used up, so the next death nearby doesn't make a second orb out of the same
    // ones.
    std::erase_if(_recentDeaths, isNear);
    constexpr float LifeTime = 5; // seconds
    const Template* prefab = PrefabManager::GetProjectilePrefab(ProjectileType::BloodOrb);
    auto* orb = prefab ? prefab->SpawnAt<Projectile>(place, Battle::Instance()->ParentOfShots(),
                                                     Projectile::Flight{.Direction = {}})
                       : nullptr;
    // Without a prefab the orb is null, the cast stays null and nothing gathers.
    if (auto* blood = dynamic_cast<IBloodOrb*>(orb))
        blood->Gather(routes, LifeTime * (1 + stats.Of(StatType::BloodOrbLifeTime).Apply(1)));
}

// ------------------------------------------------------------------------------------------ a kill

void GameManager::PayKill(const UnitDeath& death)
{
    // Gold and experience go only to rewarded creatures, while pits, kill streak and looting also
    // count the others. The steps stand in this order because the early return for those who
    // arrived at their goal must skip only the last two.
    const Unit& who = death.Who;
    const GameStats& stats = Battle::Stats();
    if (who.IsRewarded)
    {
        int gold =
            BattleEconomy::BountyOf(stats, who.GetType(), who.Bounty(), death.Combo, BountyBonus);
        // The factor comes first and the fixed amount after it: 10 gold with a rounded factor of 2
        // and a bonus of 3 gives 23.
        if (death.Reason == UnitDeathReason::Fall)
            gold = StatModifier::RoundStat(stats.Factor(StatType::GoldBonusFall)) * gold +
                   stats.Whole(StatType::GoldBonusFall);
        // Fractions are cut off: 2.7 adds 2 gold, and less than 1 adds nothing and shows no coins.
        if (who.KillBonusGold >= 1)
        {
            gold += static_cast<int>(who.KillBonusGold);
            EffectManager::SpawnCoinExplosion(who.Position(), 2);
        }
        // A negative sum is raised to 0, so a kill can't take gold away. The text below shows what
        // AddGold reports, which need not be the sum asked for.
        const int added = static_cast<int>(
            AddGold(static_cast<float>(std::max(gold, 0)), GoldChangeReason::EnemyKill));
        const double experience = who.XPValue() + stats.Whole(StatType::EXPBonusUnitKill);
        // The combo multiplies the experience: 5 points at a combo of 3 give 15. The text gets the
        // single value and the combo apart.
        AddExperience(experience * death.Combo);
        if (death.Reason != UnitDeathReason::StuckInWall && added != 0 &&
            OptionManager::ShowBountyAndXP())
            EffectManager::SpawnRewardText(added, static_cast<std::int64_t>(experience),
                                           death.Combo, who.Position());
    }
    // A negative index means that no pit was involved. The order of the conditions matters:
    // Sacrifice is called only for a pit that exists, and the pit is asked whether it fires by
    // itself only if Sacrifice said yes.
    if (const auto pit = static_cast<std::size_t>(death.SacrificialPit);
        death.SacrificialPit >= 0 && pit < _pits.size() && _pits[pit].Sacrifice() &&
        _pits[pit].FiresByItself())
        ActivateSacrificialPit(death.SacrificialPit);
    if (death.Reason == UnitDeathReason::ArrivedAtGoal)
        return;
    _killStreak->OnUnitDead(who.GetType());

    constexpr int KillsPerLoot = 10;
    const int loot = stats.Whole(StatType::LootingGold);
    // Every tenth kill pays. The count stands still while there is no looting gold, since the
    // first condition then ends the test.
    if (loot > 0 && ++_killsSinceLoot >= KillsPerLoot)
    {
        _killsSinceLoot = 0;
        AddGold(static_cast<float>(loot), GoldChangeReason::SkillLooting);
    }
}

// ---------------------------------------------------------------------------------------- a portal

// These bring the battle to an end when they get through.
static bool IsFatal(const Unit& who)
{
    return who.IsBossUnit() && who.GetType() != UnitType::Boss_Centipede &&
           who.GetType() != UnitType::Boss_Shaper;
}

// Each entry counts as a leak, whatever follows. A bribe or MrMoneybags ends the matter without
// loss of life and without word to the screens; a fatal boss can't be bribed. Otherwise a relic
// may pay, and only then is life lost.
void GameManager::PayPortal(const UnitDeath& death)
{
    Unit& who = death.Who;
    ++Record.Leaks;
    if (who.GetType() == UnitType::MrMoneybags || (!IsFatal(who) && Bribe(who)))
        return;
    if (IsFatal(who))
    {
        Record.IsFlawless = false;
        // Noted before SetLife, since the record needs the life that was left.
        Record.LivesTaken[who.GetType()] += _life;
        SetLife(0);
    }
    else if (!Relic::Any([&](Relic& relic) { return relic.PaysForEntering(who); }))
    {
        const int lost =
            BattleEconomy::LifeCostMultiplier(UserProfile::Instance()) * who.LifeCost();
        Record.IsFlawless = false;
        // The relics are asked only if the loss would use up the life: with 3 lives a loss of 2 is
        // simply taken, a loss of 3 asks them. If one saves him, no life goes, but the battle is
        // no longer flawless.
        if (_life > lost || !Relic::Any([](Relic& relic) { return relic.SavesFromDefeat(); }))
        {
            Record.LivesTaken[who.GetType()] += lost;
            SetLife(_life - lost);
            Battle::Tell(&BattleScreen::OnOccasion, BattleScreen::Occasion::EnemyEntered);
            Battle::Tell(&BattleScreen::OnLifeLost, lost);
        }
    }
    Battle::Tell(&BattleScreen::OnEnemyEntered, who);
}

// Part of the player's gold buys a demon who fights for him.
bool GameManager::Bribe(const Unit& who)
{
    constexpr int Untouched = 1000;        // gold
    constexpr float SharePerPoint = 0.08f; // of the gold, in hit points
    const GameStats& stats = Battle::Stats();
    const int percentage = stats.Whole(StatType::BribeGoldPercentage);
    // The gold must exceed both limits; having exactly 1000 isn't enough. Below 1 percent there is
    // no bribe at all.
    if (percentage < 1 || _gold <= stats.Amount(StatType::BribeEnablingGoldAmount) ||
        _gold <= Untouched)
        return false;
    // The percentage applies to what exceeds 1000, and the 1000 are added to the price: 3000 gold
    // at 10 percent costs 200 + 1000 = 1200.
    const int gold =
        static_cast<int>((_gold - Untouched) * static_cast<float>(percentage) * 0.01f) + Untouched;
    AddGoldAt(who.Position(), static_cast<float>(-gold), GoldChangeReason::SkillBribe);
    EffectManager::SpawnCoinExplosion(who.Position(), 15);
    if (Unit* lord = Units::Spawn(UnitType::DemonLord, who.Position()))
    {
        constexpr float Strength = 0.2f; // share of its hit points
        // The higher the percentage, the fewer hit points a piece of gold buys. At 10 percent it
        // is 11 * 0.08 = 0.88, so 1200 gold bring 1056. Up to 8 percent the share is 1, and from
        // 21 on it is 0.01.
        const float share =
            std::clamp(static_cast<float>(21 - percentage) * SharePerPoint, 0.01f, 1.0f);
        // Both increases are passed as shares of the present value, hence the divisions. The
        // damage comes second because it is derived from the hit points.
        lord->IncreaseMaxHP(share * static_cast<float>(gold) / lord->MaxHP());
        lord->IncreaseDamage(Strength * lord->MaxHP() / lord->GetDamage(AttackType::Physical));
    }
    return true;
}

bool GameManager::ClosesPortalTo(Unit& unit)
{
    // Whoever stands before a loophole begins anew.
    const float cooldown = Battle::Stats().Amount(StatType::LoopholeCooldown);
    // A boss neither uses the loophole nor starts its cooldown. With a cooldown of 30, turning
    // somebody back at 100 seconds opens it again at 130; until then only the relics decide.
    if (cooldown > 0 && !unit.IsBossUnit() && Time::Game.Now >= _nextLoophole)
    {
        _nextLoophole = Time::Game.Now + cooldown;
        return true;
    }
    return Relic::Any([&](Relic& relic) { return relic.ClosesPortalTo(unit); });
}

void GameManager::AddPortalGuardians(int count) { PortalGuardian::Add(count); }

// -------------------------------------------------------------------------------------------- pits

const SacrificialPit* GameManager::GetSacrificialPitInfo(int index) const
{
    // Null for an index outside the list, so callers can test the index and the pit in one go.
    return index >= 0 && static_cast<std::size_t>(index) < _pits.size()
               ? &_pits[static_cast<std::size_t>(index)]
               : nullptr;
}

// Called by PayKill for pits that fire by themselves. A pit that isn't ready is left as it is, and
// a ready one is used before its gift is given.
void GameManager::ActivateSacrificialPit(int index)
{
    if (!GetSacrificialPitInfo(index) || !GetSacrificialPitInfo(index)->IsReady())
        return;
    SacrificialPit& pit = _pits[static_cast<std::size_t>(index)];
    pit.Use();
    switch (pit.WhatItGives())
    {
    case SacrificialPit::Gift::Beam:
    {
        const Unit* boss = Units::CurrentBoss();
        // The beam aims at the boss if there is one, else at the pit itself.
        StartRoutine(Coroutine_Beam(boss ? boss->Position() : pit.Center()));
        break;
    }
    case SacrificialPit::Gift::Casino:
        if (UserProfile* profile = UserProfile::Instance())
        {
            // Saved at once, so the unlocking doesn't wait for the end of the battle. Without a
            // profile only the message appears.
            profile->Game.SetCustomStageClearInfo("Unlock_Slot",
                                                  {.Gem = 1, .EXP = 1, .ClearRuneCount = 1});
            profile->Save();
        }
        Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Warning,
                     TextManager::GetLocalizedText("@UI_UnlockedCasino"), 3.0f);
        break;
    case SacrificialPit::Gift::Gold:
        AddGoldAt(pit.Center(), 500, GoldChangeReason::Misc);
        break;
    case SacrificialPit::Gift::Nothing:
        // Only a pit without a gift is counted here.
        ++Record.PitsActivated;
        break;
    }
}

// It comes from beyond the corner of the field, and strikes all on its way.
Routine GameManager::Coroutine_Beam(Vec2 target)
{
    constexpr Vec2 Source = {21.5f * TileSize, 11.5f * TileSize};
    constexpr float Damage = 100;
    // The direction is fixed before the warning, so the beam doesn't follow a target that walks
    // on.
    const Vec2 direction = (target - Source).Normalized();
    ::SpawnAt<Beam>("Beam", Source, Battle::Instance()->ParentOfShots(), direction);
    co_await GameSeconds(Beam::Warning);
    // The units are looked up after the warning: whoever has left the line by then is spared, and
    // whoever has stepped into it is hit. The side isn't asked, so friends on the ground or in the
    // air suffer too.
    for (Unit& unit :
         Hits<Unit>(Physics::Along(Source, direction * Beam::Length,
                                   MaskOf(Layer::GroundUnit, Layer::FlyingUnit), Beam::Radius)))
        unit.Damage({.Damage = Damage, .HitPosition = unit.Position()});
}
