/*
 * Spawns pictures, smoke, texts, weather and sounds as the battle would and checks what of them
 * can be counted or seen afterwards. Two stores are counted apart: the pictures that
 * ParticleManager holds, and the particle systems that hang as children below the field. Texts
 * take a third way: they need a present IBattleView, which turns field positions into screen
 * positions and gives them a parent. The audio tests need no view, as they follow slots that are
 * asked for, queued and handed on when another is released. Particle level and view are static, so
 * what a test sets there reaches beyond its own objects.
 */
#include "../BattleFixture.h"
#include "../grid/FieldFixture.h"

#include "battle/effects/EffectManager.h"
#include "battle/effects/GameAudioManager.h"
#include "battle/effects/particles/DistortionParticle.h"
#include "battle/effects/particles/ParticleManager.h"
#include "battle/effects/texts/BattleNumber.h"
#include "battle/effects/texts/TextEffect.h"
#include "battle/effects/weather/WeatherEffect.h"
#include "data/Creatures.h"
#include "data/options/OptionManager.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/ParticleSystem.h"
#include "engine/text/TextMesh.h"

#include <gtest/gtest.h>

namespace
{
struct Effects : testing::Test, FieldFixture
{
    Effects()
        : FieldFixture({"1111111", //
                        "1A00231", //
                        "1000009", //
                        "1111111"})
    {}
    // The level is static and would outlive the test that changed it, so the full level is put
    // back for whichever test comes next.
    ~Effects() override { OptionManager::SetParticleLevel(2); }

    // Starts at height 1 and is pulled down by 25. The life of 6 s is what the tests reckon with:
    // long enough to come to rest, short enough to run out.
    static SpriteParticle Thrown(Vec2 place, Vec2 way)
    {
        SpriteParticle stone;
        stone.Position = place;
        stone.VelocityH = way;
        stone.Height = 1;
        stone.Gravity = -25;
        stone.LifeTime = 6;
        return stone;
    }
    // Goes in steps of 0.02 s, as one long step would skip bounces and landings. Rounding may
    // leave a tiny rest above zero, which costs one more step, so callers keep some margin.
    static void Advance(SpriteParticle& particle, float seconds)
    {
        for (; seconds > 0; seconds -= 0.02f)
            particle.Advance(0.02f);
    }
    // Sums the live particles of all systems below the field. They stay there until they expire,
    // so the count adds up over several spawns unless time passes in between.
    std::size_t Smoke() const
    {
        std::size_t count = 0;
        for (const auto* system : TheField->GetObject().GetAllInChildren<ParticleSystem>())
            count += system->Particles().size();
        return count;
    }
};

// Doubles positions so that a test can tell screen from field: a text spawned at {1, 1} has to
// stand at {2, 2}, and one that was never converted gives itself away. Texts become children of
// the view's own object, where the tests look for them.
struct DoubledView : Component, IBattleView
{
    void ShakeCamera(float, float) override {}
    Object& ParentOfTexts() const override { return GetObject(); }
    Vec2 FieldToInterface(Vec2 place) const override { return place * 2; }
    Vec2 RealPosition() const override { return {}; }
};
} // namespace

TEST_F(Effects, StonesFallAndComeToRest)
{
    SpriteParticle stone = Thrown(At(2, 1).Position(), {0.5f, 0});
    // Still at height 1, where it is drawn twice as large; nearer to the floor it shrinks.
    EXPECT_EQ(stone.ShownScale(), 2);
    stone.ShouldSlideOnFloor = true;
    Advance(stone, 3);
    EXPECT_EQ(stone.Height, 0);
    const Vec2 place = stone.Position;
    Advance(stone, 1);
    EXPECT_NEAR(Distance(stone.Position, place), 0, 1e-3f);
    EXPECT_GT(place.X, At(2, 1).Position().X + 0.05f);
    // Now 3 + 1 + 2.1 = 6.1 s have passed, just over the 6 s of its life, so the next step has to
    // report the end.
    Advance(stone, 2.1f);
    EXPECT_FALSE(stone.Advance(0.02f));
}

TEST_F(Effects, StonesBounceOffWallsAndSinkIntoPits)
{
    SpriteParticle stone = Thrown(At(2, 1).Position(), {0, -4});
    // Fifty steps are one second, in which a speed of 4 would carry the stone far out of this
    // small field. The tile is checked after each step, as a look at the end alone would miss a
    // passage through rock.
    for (int i = 0; i < 50; ++i)
    {
        stone.Advance(0.02f);
        ASSERT_TRUE(TheField->GetTile(stone.Position)->IsPassable());
    }

    // Deep in the rock nothing is lined up at the edges of tiles.
    const Vec2 deep = At(2, 3).Position() + Vec2{0.03f, 0.05f};
    // It has no speed, so being inside rock must not push it anywhere: the position is compared
    // exactly.
    SpriteParticle ember = Thrown(deep, {});
    ember.Advance(0.02f);
    EXPECT_EQ(ember.Position, deep);

    TheField->ChangeTile(At(2, 1), TileType::Lava);
    SpriteParticle lost = Thrown(At(2, 1).Position(), {});
    lost.ShouldSlideOnFloor = true;
    // After 2 of its 6 s it cannot have expired, so a scale of zero means that the lava took it.
    Advance(lost, 2);
    EXPECT_EQ(lost.ShownScale(), 0);
}

TEST_F(Effects, TheOldestMakesPlace)
{
    // A single call asks for at least as many as may live at once, and the count has to stop
    // exactly at the limit.
    EffectManager::SpawnStoneFragments(At(2, 1).Position(), 1000);
    auto& particles = *ParticleManager::Instance();
    EXPECT_EQ(particles.AliveParticleCount(), ParticleManager::MAX_PARTICLE_COUNT);
    Step(400);
    EXPECT_EQ(particles.AliveParticleCount(), 0u);
}

TEST_F(Effects, ShowAsFarAsThePlayerWantsThemFromTheNextOneOn)
{
    const Vec2 place = At(2, 1).Position();
    // Returns running totals, not what this call added. No time passes between the calls, so level
    // 2 finds the 16 of level 1 and adds its own: 16 + 16 = 32.
    const auto spawn = [&](int level) {
        OptionManager::SetParticleLevel(level);
        EffectManager::SpawnRadialSmoke(place, 16, 0.13f);
        EffectManager::SpawnImpact(place);
        // With level 0 nothing may have been spawned yet and the manager may be missing, which
        // counts as zero.
        const auto* particles = ParticleManager::Instance();
        return std::pair{Smoke(), particles ? particles->AliveParticleCount() : 0};
    };
    EXPECT_EQ(spawn(0), std::pair(0ul, 0ul));
    EXPECT_EQ(spawn(1), std::pair(16ul, 0ul));
    EXPECT_EQ(spawn(2), std::pair(32ul, 1ul));
    Step(100);
    EXPECT_EQ(Smoke(), 0u);
}

TEST_F(Effects, TextsStandOnTheScreenAndGo)
{
    EffectManager::SpawnTextEffect("9", {1, 1}, {}, 0.5f); // nobody sees it
    Object& screen = TheWorld.Screen().AddChild("View");
    // From here on texts have a view to stand on. The one before must get by without any.
    IBattleView::Present = &screen.Add<DoubledView>();
    EffectManager::SpawnTextEffect("+12", {1, 1}, {}, 0.5f);
    const Ref<TextEffect> text = screen.GetInChildren<TextEffect>();
    ASSERT_TRUE(text);
    EXPECT_EQ(text->Position(), (Vec2{2, 2}));
    // Texts run on while the world stands still: the number rises by 0.12 in 40 steps and is gone
    // within the next 10.
    TheWorld.Speed = 0; // also in a pause
    Step(40);
    ASSERT_TRUE(text);
    EXPECT_NEAR(text->Position().Y, 2.12f, 1e-4f);
    Step(10);
    EXPECT_FALSE(text);
}

// A thousand blows on one spot leave the fight to be seen; what three machines killed is told
// still.
TEST_F(Effects, NumbersAddUpInAThrong)
{
    Object& screen = TheWorld.Screen().AddChild("View");
    IBattleView::Present = &screen.Add<DoubledView>();
    EffectManager::SpawnDamageText(5, {1, 1});
    // It falls on the same spot as the blow before, so both share one number.
    EffectManager::SpawnDamageText(7, {1, 1});
    EXPECT_EQ(BattleNumber::ShownCount(), 1);
    for (int i = 0; i < 1000; ++i)
        EffectManager::SpawnDamageText(5, {static_cast<float>(i), 1});
    const int full = BattleNumber::ShownCount();
    EXPECT_LE(full, 20);
    // The nearest blow lies 5 units away, so there is nothing to replace. A reward is shown even
    // if the blows have used up their share.
    EffectManager::SpawnRewardText(10, 5, 3, {-5, 1});
    EXPECT_EQ(BattleNumber::ShownCount(), full + 1);
    EffectManager::SpawnRewardText(10, 5, 3, {1, 1}); // in place of what the last blow did
    EXPECT_EQ(BattleNumber::ShownCount(), full + 1);
    Step(60);
    EXPECT_EQ(BattleNumber::ShownCount(), 0);
}

// One sees where a hundred die.
TEST(BattleNumbers, LeaveTheSpotFreeWhereAThrongDies)
{
    BattleFixture battle({"A000 9", "000000"});
    Object& screen = battle.TheWorld.Screen().AddChild("View");
    IBattleView::Present = &screen.Add<DoubledView>();
    for (int i = 0; i < 100; ++i)
        battle.Spawn(UnitType::Peasant, {1, 0});
    const Vec2 place = battle.At({1, 0}).Position();
    EffectManager::SpawnDamageText(128, place);
    EffectManager::SpawnRewardText(12, 15, 1, place);
    // With no number on the screen the loops below would pass without having compared anything.
    ASSERT_GT(BattleNumber::ShownCount(), 0);
    constexpr Vec2 Tile = {0.64f, 0.64f}; // units on the screen, which shows all twice as large
    // The bounds of the words are in screen units, so the place has to be doubled just as the view
    // does it.
    const Rect spot = Rect::Around(place * 2, Tile);
    for (int i = 0; i < 8; ++i)
    {
        battle.Wait(0.1f);
        for (const auto* number : screen.GetAllInChildren<BattleNumber>())
            for (const auto* words : number->GetObject().GetAllInChildren<TextMesh>())
                EXPECT_FALSE(words->Bounds().Meets(spot)) << "after " << (i + 1) * 0.1f << " s";
    }
}

// Most die behind the gate, one after the other, and several machines have a part in it.
TEST(BattleNumbers, CountOnWhereMostDie)
{
    BattleFixture battle({"A000 9", "000000"});
    IBattleView::Present = &battle.TheWorld.Screen().AddChild("View").Add<DoubledView>();
    const Vec2 place = battle.At({1, 0}).Position();
    int most = 0;
    // Place and number of machines change at different rhythms, so that they mix. Kill 7, for
    // example, is credited to 1 + 7 % 5 = 3 machines and lies 7 % 3 = 1 step of 0.2 to the right.
    for (int kill = 0; kill < 40; ++kill)
    {
        EffectManager::SpawnRewardText(12, 15, 1 + kill % 5,
                                       place + Vec2{0.2f * float(kill % 3), 0});
        battle.Wait(0.16f);
        most = std::max(most, BattleNumber::ShownCount());
    }
    EXPECT_EQ(most, 2) << "what several machines did together stands alone";
    battle.Wait(1);
    EXPECT_EQ(BattleNumber::ShownCount(), 0);
}

TEST(EffectsOnUnits, StayBehindWhenHeFalls)
{
    BattleFixture battle({"1111111", "A000009", "1111111"});
    const Ref<Unit> warrior = &battle.Spawn(UnitType::Warrior, {3, 1});
    EffectManager::AttachBoltOnUnit(*warrior, {1, 0});
    battle.Wait(0.1f);
    EXPECT_EQ(ParticleManager::Instance()->AliveParticleCount(), 1u);
    Field::Instance()->ChangeTile(*warrior->CurrentTile(), TileType::Lava);
    battle.Wait(0.1f);
    // He must still exist and be falling. Otherwise the bolt might have gone with a destroyed
    // unit, which would prove nothing about the fall.
    ASSERT_TRUE(warrior && warrior->IsFalling());
    EXPECT_EQ(ParticleManager::Instance()->AliveParticleCount(), 0u);
}

TEST(GameAudioManager, ServesTheMostUrgentThenTheEarliest)
{
    const auto ask = [](AudioCategory category, AudioPriority priority, std::string& heard,
                        char sign) {
        return GameAudioManager::RequestAudioSlot(category, priority,
                                                  [&heard, sign] { heard += sign; });
    };
    // Declared before the slots and so destroyed after them: the callbacks write into it by
    // reference.
    std::string heard;
    std::vector<AudioSlot> held;
    // These three fill the category. What follows in Grind has to wait, while Beam has room of its
    // own and is served at once in spite of its low priority.
    for (char sign : {'a', 'b', 'c'})
        held.push_back(ask(AudioCategory::Grind, AudioPriority::Normal, heard, sign));
    AudioSlot first = ask(AudioCategory::Grind, AudioPriority::Normal, heard, '1');
    AudioSlot second = ask(AudioCategory::Grind, AudioPriority::Normal, heard, '2');
    AudioSlot urgent = ask(AudioCategory::Grind, AudioPriority::High, heard, '!');
    AudioSlot beam = ask(AudioCategory::Beam, AudioPriority::Low, heard, 'B');
    EXPECT_EQ(heard, "abcB");
    EXPECT_FALSE(first);
    // Gives back the slot of 'c'. The urgent request overtakes '1' and '2', which came earlier;
    // between those two the order of asking decides.
    held.pop_back();
    EXPECT_EQ(heard, "abcB!");
    held.pop_back();
    EXPECT_EQ(heard, "abcB!1");
    first = AudioSlot();
    EXPECT_EQ(heard, "abcB!12");
    {
        // Destroyed while it still waits, so it has to leave the queue with its callback unheard,
        // even when 'a' is released next.
        AudioSlot gone = ask(AudioCategory::Grind, AudioPriority::High, heard, '?');
    }
    held.clear();
    EXPECT_EQ(heard, "abcB!12");
    EXPECT_EQ(GameAudioManager::GetQueueSize(), 0);
}

// Whoever is called gives it back at once.
TEST(GameAudioManager, LetsACallBackRelease)
{
    AudioSlot slots[5];
    int calls = 0;
    // Requests 0 to 2 are called within the request itself, before the result is stored in
    // slots[i]. Requests 3 and 4 wait, so slots[3] is already filled when its callback clears it.
    for (int i = 0; i < 5; ++i)
        slots[i] = GameAudioManager::RequestAudioSlot(AudioCategory::Other, AudioPriority::Normal,
                                                      [&calls, &slots, i] {
                                                          ++calls;
                                                          if (i == 3)
                                                              slots[i] = AudioSlot();
                                                      });
    EXPECT_EQ(calls, 3);
    // One release sets off two calls: 3 gets the free slot and gives it back inside its own
    // callback, which lets 4 in. Active are then 1, 2 and 4.
    slots[0] = AudioSlot();
    EXPECT_EQ(calls, 5);
    EXPECT_EQ(GameAudioManager::GetActiveCount(AudioCategory::Other), 3);
}

// What the player asked to see of an explosion: the burst, then marks and smoke, then all.
TEST_F(Effects, ExplosionsGrowWithTheLevelOfEffects)
{
    const Vec2 place = At(2, 1).Position();
    const auto burst = [&](int level) {
        OptionManager::SetParticleLevel(level);
        const auto pictures = [] {
            const auto* particles = ParticleManager::Instance();
            return particles ? particles->AliveParticleCount() : 0;
        };
        const auto rings = [&] {
            return TheField->GetObject().GetAllInChildren<DistortionParticle>().size();
        };
        // Earlier explosions are still there, as no time passes between the bursts, so only the
        // difference tells what this one added.
        const std::size_t before = pictures(), smoke = Smoke(), ring = rings();
        EffectManager::SpawnExplosion(place);
        return std::tuple(pictures() - before, Smoke() > smoke, rings() - ring);
    };
    EXPECT_EQ(burst(0), std::tuple(1ul, false, 0ul));
    EXPECT_EQ(burst(1), std::tuple(2ul, true, 0ul)); // and a crater
    EXPECT_EQ(burst(2), std::tuple(2ul, true, 1ul));
    // Of 1 + 2 + 2 = 5 pictures the three bursts are over by now.
    Step(60);
    EXPECT_EQ(ParticleManager::Instance()->AliveParticleCount(), 2u); // the craters
    Step(300);
    EXPECT_EQ(ParticleManager::Instance()->AliveParticleCount(), 0u);
}

// Also in its first moment.
TEST(WeatherEffect, IsEquallyDenseOnAllFields)
{
    for (const char* kind : {"Rain", "Snow", "Ash", "Fog", "Sunshine", "DustStorm"})
    {
        std::vector<Vec2> densities; // at once, and in a second
        // Both fields are eight tiles wide, so the larger has 9 / 2 = 4.5 times the area and needs
        // 4.5 times the particles, in the first burst as in the rate.
        for (int rows : {2, 9})
        {
            std::vector<std::string> level(static_cast<std::size_t>(rows), "00000000");
            level[0] = "A0000009";
            FieldFixture drawn(level);
            auto* weather = Template::Find(std::string("Weather_") + kind)
                                ->Spawn<WeatherEffect>(drawn.TheField->GetObject());
            const Emitter& emitter =
                weather->GetObject().GetInChildren<ParticleSystem>()->GetEmitter();
            const Vec2 size = drawn.TheField->Area().Size();
            const float first = emitter.Bursts.empty() ? 0 : emitter.Bursts[0].Count.Most;
            densities.push_back(Vec2{first, emitter.Rate} * (1 / (size.X * size.Y)));
        }
        // The tolerance is relative. A kind without a burst has zero on both sides and a tolerance
        // of zero, which still passes.
        EXPECT_NEAR(densities[0].X, densities[1].X, 1e-3f * densities[0].X) << kind;
        EXPECT_NEAR(densities[0].Y, densities[1].Y, 1e-3f * densities[0].Y) << kind;
    }
}
