#include "battle/control/GameManager.h"

#include "battle/control/Battle.h"
#include "battle/control/BattleEconomy.h"
#include "battle/control/SpawnManager.h"
#include "battle/control/relics/Relic.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "engine/core/Format.h"
#include "engine/scene/World.h"
#include "profile/UserProfile.h"

void GameManager::Init()
{
    GetObject().GetWorld().IsBattleOn = false;
    const FieldData& level = Field::Instance()->GetFieldData();
    SetFreeTrapCount(TrapType::Barricade, level.FreeBarricadeCount);
    UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    Battle::SetStats(GameStats::Compute(profile, stage ? &*stage : nullptr));
    SetLife(BattleEconomy::Life(Battle::Stats(), profile));
    AddGold(static_cast<float>(BattleEconomy::StartGold(Battle::Stats(), profile, level.StartGold)),
            GoldChangeReason::StartGold);
}

void GameManager::StartBattle()
{
    if (IsStarted())
        return;
    _state = BattleState::Playing;
    GetObject().GetWorld().IsBattleOn = true;
    Battle::Tell(&BattleScreen::OnPhaseChanged, _state);
    Traps::OnBattleStarted();
    if (SpawnManager::Instance())
        SpawnManager::Instance()->StartSpawn();
}

bool GameManager::RushToWave(int wave)
{
    SpawnManager* spawner = SpawnManager::Instance();
    return spawner && spawner->NextWave(wave > 0 ? wave : spawner->CurrentWave() + 1);
}

void GameManager::OnWaveStarted(int wave)
{
    if (const auto& data = SpawnManager::Instance()->Waves()[static_cast<std::size_t>(wave)];
        data && data->AdditionalUnitLevel > 0)
    {
        const auto levels = static_cast<float>(data->AdditionalUnitLevel);
        WaveStats& stats = SpawnManager::Instance()->StatsOf(wave);
        stats.Add(StatType::UnitLevel, {0, levels});
        stats.EXPMultiplier += levels * GameConstants::EnemyXPMultiplierPerLevel;
    }
    Traps::OnWaveStarted(wave);
}

void GameManager::OnRushedWaveStart(int)
{
    ++Record.WavesRushed;
    const float reward = std::nearbyint(SpawnManager::Instance()->PopRushRewardFactor() *
                                        GameConstants::WaveRushGold);
    const float added = AddGold(reward, GoldChangeReason::WaveRush);
    Battle::Tell(&BattleScreen::OnWaveRushed, static_cast<int>(added));
    if (Battle::Ask(&BattleScreen::IsRushingAllWaves))
        RushToWave(SpawnManager::Instance()->CurrentWave() + 2);
}

float GameManager::AddGold(float amount, GoldChangeReason)
{
    _gold = std::max(_gold + amount, 0.0f);
    (amount > 0 ? Record.GoldEarned : Record.GoldSpent) += std::abs(amount);
    Battle::Tell(&BattleScreen::OnGoldChanged, _gold);
    return amount;
}

void GameManager::AddGoldAt(Vec2 place, float amount, GoldChangeReason reason)
{
    constexpr Color Coin = {1, 0.85f, 0.3f, 1};
    const float added = AddGold(amount, reason);
    EffectManager::SpawnTextEffect(Format("{0}", static_cast<int>(added)), place, Coin, 1);
}

void GameManager::SetLife(int life)
{
    if (IsOver())
        return;
    _life = std::max(life, 0);
    Battle::Tell(&BattleScreen::OnLifeChanged, _life);
}

void GameManager::AddExperience(double amount)
{
    _experience += static_cast<std::int64_t>(std::nearbyint(amount));
    Battle::Tell(&BattleScreen::OnExperienceChanged, _experience);
}

Trap* GameManager::InstallTrap(TileBase& tile, TrapType type, Facing facing, Facing rotateDirection)
{
    const TrapData* data = DataManager::GetTrapData(type);
    if (!data || IsOver() || !tile.IsTrapBuildAvailable(*data))
        return nullptr;
    const bool isFree = FreeTrapCount(type) > 0;
    const int price =
        isFree ? 0 : TrapPrices::GetTrapPrice(type, false, GetPriceCircumstances(type));
    if (price > WholeGold())
        return nullptr;
    Trap* trap = Traps::Install(tile, type, facing, {rotateDirection, price, false});
    if (!trap)
        return nullptr;
    ++Record.TrapsBuilt;
    if (isFree)
        SetFreeTrapCount(type, FreeTrapCount(type) - 1);
    else
        AddGoldAt(tile.Position(), static_cast<float>(-price), GoldChangeReason::BuildTrap);
    return trap;
}

PriceCircumstances GameManager::GetPriceCircumstances(TrapType type) const
{
    const UserProfile* profile = UserProfile::Instance();
    PriceCircumstances at = profile ? profile->GetPriceCircumstances(type) : PriceCircumstances{};
    at.IsInBattle = true;
    at.TrapCount = Traps::Count(type);
    return at;
}

int GameManager::FreeTrapCount(TrapType type) const
{
    const int* count = _freeTraps.Find(type);
    return count ? *count : 0;
}

void GameManager::SetFreeTrapCount(TrapType type, int count)
{
    _freeTraps[type] = count;
    Battle::Tell(&BattleScreen::OnFreeTrapsChanged, type, count);
}

void GameManager::OnUnitDead(const UnitDeath& death)
{
    if (death.Who.Side() != SideType::Enemy || IsOver())
        return;
    if (death.Reason == UnitDeathReason::EnterPortal)
    {
        ++Record.Leaks;
        SetLife(_life - death.Who.LifeCost());
        return;
    }
    ++Record.Kills;
    AddExperience(static_cast<double>(death.Who.XPValue()));
    AddGoldAt(death.Who.Position(), death.Who.Bounty(), GoldChangeReason::EnemyKill);
}

bool GameManager::ClosesPortalTo(Unit& unit)
{
    for (const Ref<Relic>& relic : Battle::Relics())
        if (relic && relic->ClosesPortalTo(unit))
            return true;
    return false;
}

// Nobody is left, or nothing happens any more: whoever is stuck somewhere keeps nobody from
// winning.
bool GameManager::IsGroundDefended() const
{
    constexpr float TrapsRest = 40, CreaturesRest = 20; // seconds
    return Units::EnemyCount() == 0 ||
           (Battle::QuietTime(Battle::Activity::Traps) > TrapsRest &&
            Battle::QuietTime(Battle::Activity::Creatures) > CreaturesRest);
}

// At one point of each step, so that a battle has one end, whatever ends in the same step.
void GameManager::CheckVictory()
{
    if (_state != BattleState::Playing)
        return;
    const SpawnManager* spawner = SpawnManager::Instance();
    if (_life <= 0)
        End(BattleState::Lost);
    else if (spawner && spawner->IsSpawnFinished() && IsGroundDefended())
        End(BattleState::Won);
}

void GameManager::End(BattleState state)
{
    _state = state;
    Battle::Tell(&BattleScreen::OnPhaseChanged, state);
}
