/*
 * Adds a fuse to the barricade hunter: at the first sighting the unit gets faster, catches a
 * harmless flame and trails sparks until it dies. Init sets the ranges and the haste, OnTargetSeen
 * spends the haste, and Update makes the sparks.
 */
#include "battle/effects/EffectManager.h"
#include "battle/units/kinds/siege/Unit_BarricadeHunter.h"
#include "data/GameConstants.h"
#include "data/units/EnemyData.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"

// Lights his fuse when he sees something to blow up, and runs.
class Unit_Dwarf : public Unit_BarricadeHunter
{
public:
    void Init(int route, int wave) override
    {
        constexpr float RadiusShare = 0.1f, MostHaste = 0.5f;
        Unit::Init(route, wave);
        BurstDistance = TileSize;
        const float better = std::max(Data().StatBonusPerLevel.SpecialStat_Float, 0.0f);
        SearchRadius += RadiusShare * better;
        // With a bonus of 0.2 the radius grows from 0.48 to 0.5 and the haste from 0.2 to 0.4; a
        // bonus of 0.5 would give 0.7 and is held at 0.5.
        _haste = std::min(_haste + better, MostHaste);
    }

protected:
    void OnTargetSeen() override
    {
        constexpr int Harmless = -1; // any other fire counts before his fuse
        // Each new prey calls this again, but the speed may be raised only once.
        if (std::exchange(_isCharging, true))
            return;
        SetPlainMoveSpeed(PlainMoveSpeed() + _haste);
        Sound::Play("bomb_tss", Position());
        AddBuff({.Type = BuffType::Flame,
                 .Tier = Harmless,
                 .Duration = 3,
                 .Tint = {0.15f, 0.05f, 0, 0}},
                {});
    }

    void Update() override
    {
        constexpr float BetweenSparks = 0.07f; // seconds
        Unit::Update();
        if (IsDead() || !_isCharging || (_untilSpark -= Time::Game.Delta) > 0)
            return;
        _untilSpark = BetweenSparks;
        EffectManager::SpawnLongSpark(
            Position(), {.Count = 2, .Direction = -FrontVector(), .Angle = 60, .Speed = 2});
    }

private:
    float _haste = 0.2f; // units a second
    bool _isCharging = false;
    float _untilSpark = 0;
};
COMPONENT(Unit_Dwarf);
