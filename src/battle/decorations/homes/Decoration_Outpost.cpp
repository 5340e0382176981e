/*
 * Adds up the time in which at least two ground units stand near, and raises the building in four
 * stages from it. Update compares the stage before and after adding a frame's time; a change calls
 * Rise, which shows the new picture and, at the last stage, conquers the land. The marks on that
 * land are made in Init, and Update decides in each frame whether they show.
 */
#include "battle/control/Battle.h"
#include "battle/decorations/ConqueredLand.h"
#include "battle/decorations/Decoration.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/Units.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

// Any two creatures that linger here raise it, whosever they are. Then the land around it is the
// player's.
class Decoration_Outpost : public Decoration
{
public:
    static void Describe(Fields& field)
    {
        Decoration::Describe(field);
        field("animator", &Decoration_Outpost::_animator);
        field("marks", &Decoration_Outpost::_marks);
        field("buildRange", &Decoration_Outpost::_buildRange);
        field("conquerRange", &Decoration_Outpost::_conquerRange);
        field("constructionTime", &Decoration_Outpost::_constructionTime);
    }

    bool IsActivated() const override { return IsBuilt(); }

    void Init(Tile* tile, DecorationData data) override
    {
        Decoration::Init(tile, std::move(data));
        _land.Mark(*_marks, *tile, _conquerRange, {1, 0, 0, 0.25f});
    }

    bool GetTopPanelProgressBarVisible() const override { return true; }
    std::string GetTopPanelCooldownString() const override
    {
        return fmt::format("{}/{}", static_cast<int>(_built), static_cast<int>(_constructionTime));
    }
    float GetTopPanelCooldownProgress() const override { return _built / _constructionTime; }

protected:
    void Update() override
    {
        constexpr int Builders = 2;
        _land.Show(IsPointedAt() || (IsBuilt() && Battle::Ask(&BattleScreen::IsPlayerBuilding)));
        // With fewer units near, the time stands still but isn't lost. More than two build no
        // faster.
        if (IsBuilt() ||
            Units::Within(Position(), _buildRange, MaskOf(Layer::GroundUnit)).Count() < Builders)
            return;
        const int stage = Stage();
        _built = std::min(_built + Time::Game.Delta, _constructionTime);
        if (Stage() != stage)
            Rise();
    }

private:
    bool IsBuilt() const { return _built >= _constructionTime; }

    int Stage() const // from 1 to 4
    {
        constexpr float Third = 0.33f;
        // With 5 seconds to build, 2 seconds are 0.4 of it and give stage 2, and 3.5 give stage 3.
        // At 4.96 the quotient already reaches 3, and the cap at 2 holds it at stage 3 until the
        // building is finished.
        return IsBuilt() ? 4
                         : 1 + std::min(static_cast<int>(_built / _constructionTime / Third), 2);
    }

    void Rise()
    {
        EffectManager::SpawnRadialSmoke(Position(), 16, 0.13f);
        // A growth still under way would set the same scale as the new one, so it is stopped
        // first.
        StopRoutine(_growth);
        _growth = StartRoutine(Coroutine_Grow());
        _animator->Play(fmt::format("Idle_{}", Stage()));
        // Update leaves early once the outpost is built, so the land is conquered only once.
        if (IsBuilt())
            _land.Conquer({0, 1, 0, 0.25f});
    }

    Routine Coroutine_Grow()
    {
        constexpr float Shrinking = 0.2f, Settling = 0.1f; // seconds
        Transform& look = _animator->GetTransform();
        for (float passed = 0; passed < Shrinking + Settling; passed += Time::Game.Delta)
        {
            look.SetLocalScale(passed < Shrinking
                                   ? Lerp(1.3f, 0.8f, passed / Shrinking)
                                   : Lerp(0.8f, 1.0f, (passed - Shrinking) / Settling));
            co_await NextFrame();
        }
        // The last frame drawn may fall short of the full time, so the exact size is set here.
        look.SetLocalScale(1);
    }

    Ref<Animator> _animator;
    Ref<Object> _marks;
    float _buildRange = 0.36f, _conquerRange = 1; // units
    float _constructionTime = 5, _built = 0;      // seconds
    ConqueredLand _land;
    Running _growth;
};
COMPONENT(Decoration_Outpost);
