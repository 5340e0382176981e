#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/stats/GameStats.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/units/Units.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

#include <algorithm>

// A nest: out of it they crawl, one after the other, until somebody breaks it.
class Decoration_Spawner : public Decoration_Destroyable
{
public:
    static void Describe(Fields& field)
    {
        Decoration_Destroyable::Describe(field);
        field("animator", &Decoration_Spawner::_animator);
        field("unitLevel", &Decoration_Spawner::_unitLevel);
        field("spawnInterval", &Decoration_Spawner::_spawnInterval);
    }

    bool IsActivated() const override { return !IsDead(); }

    void Init(Tile* tile, DecorationData data) override
    {
        Decoration_Destroyable::Init(tile, std::move(data));
        if (Data().SpawnerInterval > 0) // else it keeps the nest's own
            _spawnInterval = Data().SpawnerInterval;
        _stats.Add(StatType::UnitLevel, {static_cast<float>(_unitLevel), 0});
    }

protected:
    void Update() override
    {
        Decoration_Destroyable::Update();
        const GameManager* manager = GameManager::Instance();
        if (IsDead() || !manager || !manager->IsStarted() || manager->IsOver())
            return;
        _passed += Time::Game.Delta;
        if (_passed <= _spawnInterval)
            return;
        _passed = 0;
        _animator->PlayFromStart("Skill");
        if (Unit* unit =
                Units::Spawn(Data().UnitType, PlaceOfRelease(), Data().SpawnerRouteIndex, _stats))
        {
            unit->IsRewarded = false;
            unit->ComesForEver = true;
        }
        const bool wasAlone = std::exchange(_isAlone, IsOnlyBroodLeft());
        if (wasAlone && _isAlone)
            PointHere();
    }

    void OnHit() override
    {
        Sound::Play("rune_putdown", Position());
        ShowSplinters();
    }

    void DestroyDecoration() override
    {
        ShowRubble();
        _animator->Play("Dead");
    }

private:
    // Whether only those whom nests hatch keep the player from winning.
    static bool IsOnlyBroodLeft()
    {
        const SpawnManager* spawner = SpawnManager::Instance();
        return spawner && spawner->IsSpawnFinished() &&
               std::ranges::none_of(Units::All(SideType::Enemy),
                                    [](const auto& unit) { return unit->CountsAsHeadway(); });
    }

    // From one to the next nobody else was there.
    void PointHere()
    {
        constexpr float ReadingTime = 4; // seconds
        ShowDamagingEffect(1);
        ShowHPBar();
        CallForHelp();
        Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Warning,
                     TextManager::GetLocalizedText("@UI_NestsStand"), ReadingTime);
    }

    Ref<Animator> _animator;
    int _unitLevel = 1;       // levels of the stage that come on top: 1 is twice as many
    float _spawnInterval = 1; // seconds
    float _passed = 0;        // likewise, since the last one came
    bool _isAlone = false;    // with its like, when that one came
    WaveStats _stats;
};
COMPONENT(Decoration_Spawner);
