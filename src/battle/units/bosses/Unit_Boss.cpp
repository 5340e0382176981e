/*
 * What bosses share: their music, the sound that announces them, the change of look at half their
 * hit points, and the reward at their death. A loss of hit points reaches OnHPChanged, which calls
 * OnHalfGone once for bosses that wear down. A death pays out coins and then has the battle look
 * whether another boss is left before the common music returns.
 */
#include "battle/units/bosses/Unit_Boss.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/UnitCorpse.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "data/units/EnemyData.h"
#include "engine/audio/Music.h"
#include "engine/audio/Sound.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"

void Unit_Boss::Describe(Fields& field)
{
    Unit::Describe(field);
    field("announcement", &Unit_Boss::_announcement);
    field("wearsDown", &Unit_Boss::_wearsDown);
}

void Unit_Boss::PlayMusicOf(UnitType type)
{
    // A boss without a track under its own name falls back on the common one.
    const std::string own = fmt::format("BossBGM_{}", NameOf(type));
    Music::Play(Music::TrackCount(own) > 0 ? std::string_view(own) : "BossBGM");
}

void Unit_Boss::Announce(float pitch) const { Sound::Play(_announcement, 1, pitch); }

// With 1000 hit points at most, a single loss of 50 or more is hard.
bool Unit_Boss::IsHardBlow(float currentHP, float lastHP) const
{
    constexpr float Share = 0.05f; // of all hit points
    return lastHP - currentHP >= MaxHP() * Share;
}

void Unit_Boss::OnHPChanged(float currentHP, float lastHP)
{
    Unit::OnHPChanged(currentHP, lastHP);
    // Look 0 is the mark that this hasn't happened yet. OnHalfGone sets look 1, so a later loss,
    // or a second fall below half after healing, doesn't repeat it. An override has to change the
    // look as well.
    if (_wearsDown && !IsDead() && HP() < MaxHP() / 2 && Visual().Look() == 0)
        OnHalfGone();
}

void Unit_Boss::SpawnDeadEffect(UnitDeathReason reason)
{
    if (!Visual().Has(UnitAnimation::Dead))
        return Unit::SpawnDeadEffect(reason);
    PlayCorpseSound();
    UnitCorpse::Spawn(*this);
}

// It pays where everybody sees it, and with the last one its music ends.
void Unit_Boss::OnDead(UnitDeathReason reason)
{
    constexpr int GoldPerCoin = 12, MostCoins = 20;
    // No coins for one that went through the portal or ended by Skill. Otherwise 100 gold gives
    // 100 / 12 + 1 = 9 coins, and from 228 gold on it is 20.
    if (reason != UnitDeathReason::EnterPortal && reason != UnitDeathReason::Skill)
        EffectManager::SpawnCoinExplosion(Position(),
                                          std::min(Data().Gold / GoldPerCoin + 1, MostCoins));
    // Captures nothing, so it doesn't depend on this boss still being there when it runs.
    Battle::AfterBlow([] {
        const GameManager* manager = GameManager::Instance();
        if (manager && manager->IsStarted() && !manager->IsOver() && !Units::IsBossAlive())
            GameManager::PlayMusic();
    });
}

void Unit_Boss::OnHalfGone()
{
    ChangeLook(1);
    if (State() != UnitState::Move && State() != UnitState::Chase)
        Visual().Play(UnitAnimation::Idle);
    EffectManager::ShakeCamera(0.2f, 0.006f);
    Announce(0.9f);
}
