/*
 * Ties a crypt to the nearest beam target and blows that target up when the crypt falls. Start
 * chooses the target once, Update redraws the swaying beam from the crypt's centre to it, and
 * OnFallen hides the beam, sets off the explosion and lets go of the target. The target marks
 * itself free at once and plays its blasts afterwards; it stays in place with its Dead animation.
 */
#include "battle/decorations/homes/Decoration_CryptBeamTarget.h"
#include "battle/decorations/homes/Decoration_Tomb.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/math/Noise.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/particles/Line.h"

// A tomb that holds somebody's prison shut as long as it stands.
class Decoration_Crypt : public Decoration_Tomb
{
public:
    static void Describe(Fields& field)
    {
        Decoration_Tomb::Describe(field);
        field("beam", &Decoration_Crypt::_beam);
    }

protected:
    void Start() override
    {
        Decoration_Tomb::Start();
        // Several crypts may choose the same target, since nothing reserves it; at equal distance
        // the one found first stays.
        for (auto* target : Field::Instance()
                                ->ParentOfDecorations()
                                .GetAllInChildren<Decoration_CryptBeamTarget>())
            if (!_target || Distance(target->Position(), Position()) <
                                Distance(_target->Position(), Position()))
                _target = target;
        if (!_target && _beam)
            _beam->GetObject().SetActive(false);
    }

    void Update() override
    {
        Decoration_Tomb::Update();
        if (_target && _beam)
            DrawBeam();
    }

    void OnFallen() override
    {
        if (_beam)
            _beam->GetObject().SetActive(false);
        if (_target)
            _target->PlayExplosionSequence();
        _target = nullptr;
    }

private:
    // It sways between the two, and never quite rests.
    void DrawBeam()
    {
        constexpr int Parts = 12;
        constexpr float Bow = 0.25f, Unrest = 0.03f, Rise = 0.2f; // units
        const Vec2 from = Center() - _beam->Position(),
                   to = _target->Position() + Vec2{0, Rise} - _beam->Position();
        const Vec2 aside = (to - from).Turned(90).Normalized();
        const auto time = static_cast<float>(Time::Game.Now);
        std::vector<Vec2> points;
        for (int i = 0; i <= Parts; ++i)
        {
            const float share = static_cast<float>(i) / Parts;
            // A parabola: 0 at both ends, 0.75 at a quarter and 1 in the middle, so the sway never
            // pulls the beam off the crypt or the target.
            const float slack = 4 * share * (1 - share); // none at both ends
            // The slow noise depends on time alone and bends the whole beam to one side; the fast
            // one also depends on the place along it, and so makes it ripple.
            points.push_back(Lerp(from, to, share) +
                             aside * (slack * (Bow * SignedNoise({time * 0.4f, 0}) +
                                               Unrest * SignedNoise({time * 9, share * 9}))));
        }
        _beam->SetPoints(std::move(points));
        _beam->SetWidthMultiplier(1 + 0.3f * SignedNoise({0, time * 6}));
    }

    Ref<Line> _beam;
    Ref<Decoration_CryptBeamTarget> _target;
};
COMPONENT(Decoration_Crypt);

COMPONENT(Decoration_CryptBeamTarget, Decoration, _animator);

void Decoration_CryptBeamTarget::PlayExplosionSequence()
{
    // The first crypt to fall frees the target; later calls find the flag set and start no second
    // explosion. It is set before the routine starts, so IsFree is true while the blasts still go
    // on.
    if (!std::exchange(_isFree, true))
        StartRoutine(Coroutine_ExplosionSequence());
}

Routine Decoration_CryptBeamTarget::Coroutine_ExplosionSequence()
{
    constexpr float Duration = 1.5f, Interval = 0.1f; // seconds
    Random& random = Looks::Random();
    for (float passed = 0; passed < Duration; passed += Interval)
    {
        const Vec2 offset = {random.Range(-0.16f, 0.16f), random.Range(-0.16f, 0.16f)};
        EffectManager::SpawnTombDestructionSmoke(Position());
        EffectManager::SpawnExplosion(Position() + offset, {random.Range(0.3f, 0.6f), 16});
        co_await GameSeconds(Interval);
    }
    EffectManager::SpawnImpact(Position(), 2);
    EffectManager::SpawnStoneFragments(Position(), 20);
    EffectManager::SpawnDistortionRing(Position(), {0.3f, 2, 0.4f, 5, 8});
    Sound::Play("boulder_smash", Position());
    Sound::Play("explosion", Position());
    _animator->Play("Dead");
}
