// How a trap grows, what it costs, what it has done, and what the player reads of it.
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Trap.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/text/TextMesh.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

// ------------------------------------------------------------------------------- tiers and traits

const TrapTierData* Trap::TierData() const
{
    return _tier > 0 && Data() ? Data()->Tiers.Find(_tier) : nullptr;
}

void Trap::SetTier(int tier, int price)
{
    constexpr int Full = 3;
    const int before = std::exchange(_tier, tier);
    _spentGold += price;
    Refresh();
    OnTierChanged(tier, before);
    AddStat(TrapCommonStatKey::Upgrade, 1);
    if (tier >= Full)
        AddStat(TrapCommonStatKey::FullUpgrade, 1);
    ShowGrowth();
}

int Trap::Trait(int tier) const
{
    return tier >= 1 && tier <= TraitTier() ? _traits[static_cast<std::size_t>(tier - 1)] : -1;
}

bool Trap::AddTrait(int tier, int index, int price)
{
    const TrapTraitData* trait = Data() ? Data()->GetTraitData(tier, index) : nullptr;
    if (tier != TraitTier() + 1 || !trait)
        return false;
    _traits.push_back(index);
    _spentGold += price;
    Refresh();
    OnTraitAdded(tier, index);
    AddStat(TrapCommonStatKey::Upgrade, 1);
    if (trait->IsUltimate)
        AddStat(TrapCommonStatKey::FullUpgrade, 1);
    constexpr float BoostTime = 5; // seconds
    if (const float bonus = Battle::Stats().Bonus(StatType::TrapUpgradeCooldownBonus); bonus > 0)
        AddBoost("Upgrade", {.Reload = bonus}, BoostTime);
    ShowGrowth();
    return true;
}

void Trap::ShowGrowth()
{
    _cooldownLeft = _cooldown;
    BeginAnew();
    if (!IsPrebuilt() || Battle::IsRunning())
    {
        EffectManager::SpawnRadialSmoke(Position(), 16, 0.13f);
        Sound::Play("repair", Position());
    }
    Battle::Tell(&BattleScreen::OnTrapChanged, *this);
}

bool Trap::AddFreeTrait()
{
    constexpr int HighestFree = 2;
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    const int next = TraitTier() + 1;
    return profile && next <= std::min(profile->GetTierLevel(_type), HighestFree) &&
           AddTrait(next, profile->GetSelectedTrait(_type, TraitTier()), 0);
}

std::string Trap::ProgressText(std::string_view key, int done, int needed)
{
    return TextManager::Format(key, std::min(done, needed), needed);
}

int Trap::RelicCount(RelicName relic)
{
    const RoguelikeRun* run = UserProfile::RunProfile();
    return run ? run->GetRelicItemCount(relic) : 0;
}

int Trap::Charm() const
{
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    if (_parentTile || _type == TrapType::Count || !profile || !Data())
        return _charm;
    const int charm = profile->GetActiveCharm(_type);
    return Data()->GetCharmData(charm) ? charm : -1;
}

bool Trap::IsAscensionUpgraded() const
{
    const UserProfile* profile = UserProfile::Instance();
    return profile && profile->Game.IsAscensionUpgraded(_type);
}

bool Trap::IsUltimate() const
{
    if (const TrapTierData* tier = TierData(); tier && tier->IsUltimate)
        return true;
    for (int tier = 1; tier <= TraitTier(); ++tier)
        if (const TrapTraitData* trait = Data()->GetTraitData(tier, Trait(tier)))
            if (trait->IsUltimate)
                return true;
    return false;
}

bool Trap::IsFinal() const
{
    const TrapTraitData* trait =
        TraitTier() > 0 ? Data()->GetTraitData(TraitTier(), Trait(TraitTier())) : nullptr;
    return trait && trait->IsFinal;
}

void Trap::Link(Trap& other)
{
    _linked = &other;
    other._linked = this;
    _isLeader = true;
    other._isLeader = false;
}

// ----------------------------------------------------------------------------------- empowerment

int Trap::EmpowerPrice() const
{
    constexpr std::int64_t First = 10000; // gold; every level costs twice the one before
    if (_empowerValuePerLevel <= 0)
        return 0;
    return static_cast<int>(std::min<std::int64_t>(First << std::min(_empowerLevel, 31),
                                                   std::numeric_limits<int>::max()));
}

bool Trap::Empower(int price)
{
    if (EmpowerPrice() == 0)
        return false;
    ++_empowerLevel;
    _empowerValue += _empowerValuePerLevel * (1 + _empowerValue);
    _spentGold += price;
    _empowerGold += price;
    constexpr Vec2 Corner = {0.12f, -0.08f};
    if (!_empowerText)
        _empowerText = ::SpawnAt<TextMesh>("Effect_EmpowerLevel", Position() + Corner, GetObject());
    if (_empowerText)
        _empowerText->SetText(std::to_string(_empowerLevel));
    Refresh();
    OnEmpowered();
    Battle::Tell(&BattleScreen::OnTrapChanged, *this);
    return true;
}

// ------------------------------------------------------------------------------------------ gold

int Trap::PassedWaves() const
{
    const SpawnManager* spawner = SpawnManager::Instance();
    return spawner ? spawner->CurrentWave() - _builtInWave : 0;
}

int Trap::SellPrice() const
{
    if (!Battle::IsRunning())
        return _spentGold;
    const bool isCheaplyBuilt = _type == TrapType::Barricade || _type == TrapType::Blade ||
                                _type == TrapType::Shockwave || _type == TrapType::BarricadeSpawner;
    const GameStats& stats = Battle::Stats();
    const int penalty = isCheaplyBuilt ? stats.Of(StatType::BarricadeRefundPenalty).ApplyAsInt(400)
                                       : stats.Of(StatType::RefundPenalty).ApplyAsInt(100);
    return std::max(_spentGold - _empowerGold - std::max(penalty, 0), 0);
}

// ------------------------------------------------------------------------------------ statistics

void Trap::AddTenths(int key, double value)
{
    const auto index = static_cast<std::size_t>(key);
    if (_statistics.size() <= index)
        _statistics.resize(index + 1);
    _statistics[index] += std::llround(value * 10);
}

std::int64_t Trap::Tenths(int key) const
{
    const auto index = static_cast<std::size_t>(key);
    return index < _statistics.size() ? _statistics[index] : 0;
}

// Kept below 0, by which the profile knows that the highest one counts.
void Trap::SetMaxStat(int ownKey, double value)
{
    AddTenths(IndexOf(ownKey), 0); // so that there is room for it
    std::int64_t& most = _statistics[static_cast<std::size_t>(IndexOf(ownKey))];
    most = std::min<std::int64_t>(most, -std::llround(value * 10));
}

// May come several times, as a battle can go on after its end: then only what is new is added.
void Trap::ApplyStats()
{
    UserStatProfile* profile = UserProfile::StatProfile();
    if (!GameManager::Instance() || !Battle::IsRunning() || !profile || _type == TrapType::Count)
        return;
    OnApplyStats();
    AddTenths(static_cast<int>(TrapCommonStatKey::MaxDamage), 0); // so that there is room for all
    const auto at = [this](TrapCommonStatKey key) -> std::int64_t& {
        return _statistics[static_cast<std::size_t>(key)];
    };
    at(TrapCommonStatKey::SpentGold) = std::int64_t{10} * _spentGold;
    at(TrapCommonStatKey::MaxKill) = -at(TrapCommonStatKey::Kill);
    at(TrapCommonStatKey::MaxDamage) = -at(TrapCommonStatKey::Damage);

    std::vector<std::int64_t> added = _statistics;
    for (std::size_t i = 0; i < _appliedStatistics.size(); ++i)
        if (added[i] > 0)
            added[i] -= _appliedStatistics[i];
    _appliedStatistics = _statistics;
    profile->AddTrapStat(_type, added);
}

// ------------------------------------------------------------------------------------------ read

std::string Trap::GetTopPanelNameString() const { return Data() ? Data()->Name : std::string(); }

std::string Trap::GetTopPanelLevelString() const
{
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Loadout_Mastery"),
                  profile && _type != TrapType::Count ? profile->GetUpgradeLevel(_type) : 1);
}

std::string Trap::DamageText(float damage)
{
    return damage > 0 ? Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Damage"),
                               FloatToFormattedString(damage))
                      : std::string();
}

std::string Trap::ForceText() const
{
    return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Force"),
                  FloatToFormattedString(ModifiedForce()));
}

std::string Trap::GetTopPanelStat1String() const { return DamageText(ModifiedDamage()); }

std::string Trap::GetTopPanelStat2String() const
{
    return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Cooldown"),
                  SecondsText(ReloadTime(), "F2"));
}

float Trap::LoadClipTime() const
{
    const AnimationLibrary* clips = _animator ? _animator->Library() : nullptr;
    const AnimationClip* load =
        clips && clips->Get("Load") ? clips->Closest(ClipOf("Load")) : nullptr;
    return load ? load->Duration() : 0;
}

float Trap::LoadingLeft() const
{
    if (_isLoaded)
        return 0;
    return _isLoading ? std::max(LoadClipTime() - _animator->PlayedTime() * ReloadSpeed(), 0.0f)
                      : std::max(_cooldownLeft, 0.0f) + LoadClipTime();
}

std::string Trap::GetTopPanelCooldownString() const
{
    const float left = LoadingLeft();
    return left > 0 ? SecondsText(left / ReloadSpeed()) : std::string();
}

float Trap::GetTopPanelCooldownProgress() const
{
    return std::clamp(1 - LoadingLeft() / (_cooldown + LoadClipTime()), 0.0f, 1.0f);
}
