/*
 * Holds a hero in a spinning prison until each beam target found at the start is free. Init
 * removes it at once if winnings aren't kept or the hero is already unlocked; otherwise Start
 * collects the targets and begins the spin, and Update looks at them twice a second. When the last
 * is free, Update ends the spin and starts Coroutine_Free, which unlocks the hero, plays the
 * blasts, clears the ground, puts him there and destroys the prison.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/decorations/homes/Decoration_CryptBeamTarget.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "data/Creatures.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

// A hero is held in it, as long as anything ties him to a crypt. Who frees him has him for good.
class Decoration_NecromancerStasis : public Decoration
{
public:
    static void Describe(Fields& field)
    {
        Decoration::Describe(field);
        field("sleeper", &Decoration_NecromancerStasis::_sleeper);
    }

    void Init(Tile* tile, DecorationData data) override
    {
        const UserProfile* profile = UserProfile::Instance();
        // Without a profile he stays. When he goes, the base Init is left out as well, so the
        // object ends before it is set up on the tile.
        if (profile && (!profile->KeepsWinnings() ||
                        profile->Stage.IsHeroUnlocked(UnitType::Heroic_Necromancer)))
            return GetObject().Destroy(); // he isn't there any more
        Decoration::Init(tile, std::move(data));
    }

protected:
    void Start() override
    {
        for (auto* target : Field::Instance()
                                ->ParentOfDecorations()
                                .GetAllInChildren<Decoration_CryptBeamTarget>())
            _ties.emplace_back(target);
        _spin = StartRoutine(Coroutine_Spin());
    }

    void Update() override
    {
        constexpr float Interval = 0.5f; // seconds
        // Without targets nothing frees him, and he goes on spinning. Once the spin is stopped,
        // the first test also keeps Coroutine_Free from being started a second time.
        if (!_spin || _ties.empty() || (_untilCheck -= Time::Game.Delta) > 0)
            return;
        _untilCheck = Interval;
        for (const Ref<Decoration_CryptBeamTarget>& tie : _ties)
            if (!tie || !tie->IsFree())
                return;
        StopRoutine(_spin);
        StartRoutine(Coroutine_Free());
    }

private:
    Routine Coroutine_Spin()
    {
        constexpr float Slowest = 600, Fastest = 3000, Inertia = 1.5f; // degrees a second
        constexpr float Shortest = 5, Longest = 10;                    // seconds
        Random& random = Looks::Random();
        // Kept across the turns, so that each new target is approached from the speed already
        // reached.
        float speed = 0;
        for (;;)
        {
            float target = random.Range(Slowest, Fastest);
            // About half of the turns go the other way round, and it is these that come with a cry
            // for help.
            if (random.Next(2) == 0)
            {
                target = -target;
                CallForHelp();
            }
            const double until =
                Time::Game.Now + static_cast<double>(random.Range(Shortest, Longest));
            while (Time::Game.Now < until)
            {
                const float seconds = Time::Game.Delta;
                // At 60 frames a second, each frame closes 0.025 of the gap to the wanted speed,
                // so a change of direction slows through zero rather than jumping. The cap at 1
                // keeps a frame longer than two thirds of a second from overshooting.
                speed += (target - speed) * std::min(Inertia * seconds, 1.0f);
                Transform& transform = _sleeper->GetTransform();
                transform.SetLocalRotation(transform.LocalRotation() + speed * seconds);
                co_await NextFrame();
            }
        }
    }

    void CallForHelp() const
    {
        constexpr int Lines = 14;
        constexpr float ReadingTime = 3; // seconds
        if (OptionManager::UnitSubtitles() && GameManager::Instance())
            EffectManager::SpawnFamiliarDialogueText(
                "^S2" + TextManager::GetText(fmt::format("@Necromancer_Dialogue_Help_{}",
                                                         Looks::Random().Within(1, Lines))),
                *_sleeper, ReadingTime);
    }

    Routine Coroutine_Free()
    {
        constexpr float Duration = 4, Interval = 0.1f; // seconds
        // Who wins meanwhile has him, too.
        if (GameManager* manager = GameManager::Instance())
            manager->Unlock(GameManager::Find::Hero,
                            std::string(NameOf(UnitType::Heroic_Necromancer)));
        const Vec2 place = Center();
        Random& random = Looks::Random();
        for (float passed = 0; passed < Duration; passed += Interval)
        {
            const Vec2 offset = {random.Range(-0.48f, 0.48f), random.Range(-0.48f, 0.48f)};
            EffectManager::SpawnTombDestructionSmoke(place);
            EffectManager::SpawnExplosion(place + offset, {random.Range(0.3f, 0.6f), 16});
            co_await GameSeconds(Interval);
        }
        EffectManager::SpawnImpact(place, 2);
        EffectManager::SpawnStoneFragments(place, 20);
        EffectManager::SpawnDistortionRing(place, {0.6f, 3, 0.5f, 5, 8});
        EffectManager::SpawnExpandingSmoke(place, {100, 0.3f, 3, 0.4f, 0, 0, 0.13f, 0.03f, 0, 0});
        Sound::Play("boulder_smash", place);
        Sound::Play("explosion", place);
        // The ground is given up before the hero is placed on the same spot. The prison itself
        // goes last, because this routine runs on it.
        OpenGround();
        LeaveGround();
        if (GameManager* manager = GameManager::Instance())
        {
            manager->InitHeroicUnit(UnitType::Heroic_Necromancer, place);
            Battle::Tell(&BattleScreen::ShowHint, std::string("Necromancer"));
            Battle::Tell(&BattleScreen::OnAchieved, AchievementType::FreeNecromancer);
        }
        GetObject().Destroy();
    }

    Ref<VisualObject> _sleeper;
    std::vector<Ref<Decoration_CryptBeamTarget>> _ties;
    Running _spin;
    float _untilCheck = 0; // seconds
};
COMPONENT(Decoration_NecromancerStasis);
