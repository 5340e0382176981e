// Blood, bones, stones, wood: what is thrown up, falls, slides and lies there.
#include "battle/effects/EffectTools.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "data/GameConstants.h"
#include "engine/audio/Sound.h"

using namespace EffectTools;
using GameConstants::MoveMultiplier;

namespace
{
// The sprite is a stem that takes a picture number from First to Last. Fields have to be named in
// the order in which Piece declares them, and those left out keep its defaults.
constexpr Piece Stone = {.Sprite = "particle_stone_",
                         .First = 1,
                         .Last = 4,
                         .Speed = 2.5f,
                         .LifeTime = 6,
                         .LifeTimeVariance = 0.1f,
                         .FadeTime = 1};
// The name is whole, so no picture numbers are given. Drops neither spin nor slide.
constexpr Piece Drop = {.Sprite = "blood",
                        .Speed = 1.5f,
                        .SpeedVariance = 0.2f,
                        .Rise = 5,
                        .RiseVariance = 0.5f,
                        .LifeTime = 2,
                        .LifeTimeVariance = 0.3f,
                        .Spin = 0,
                        .Drag = 4,
                        .Slides = false};
constexpr Piece Bone = {.Sprite = "particle_bone_", .First = 1, .Last = 4};
constexpr Piece Chip = {.Sprite = "woodchip_", .First = 1, .Last = 6};
constexpr Piece Ice = {.Sprite = "ice_",
                       .First = 1,
                       .Last = 7,
                       .LifeTime = 2,
                       .LifeTimeVariance = 0.1f,
                       .Spin = 1200,
                       .FadeTime = 1};
// The wild version, with a rise of 7; SpawnDoorFragments tames a copy of it.
constexpr Piece Plank = {.Sprite = "door_fragment_",
                         .First = 1,
                         .Last = 7,
                         .Speed = 2,
                         .SpeedVariance = 0.4f,
                         .Rise = 7,
                         .LifeTime = 6,
                         .LifeTimeVariance = 0.1f,
                         .Spin = 2500,
                         .FadeTime = 0.5f};

// White sparks that only fly.
void Sparkle(Vec2 place, const EffectManager::Spray& spray, float force, Spread fading, float delay)
{
    ParticleManager* particles = Shows(All) ? Particles() : nullptr;
    // Testing particles in the condition makes a missing manager the same as a count of 0.
    for (int i = 0; particles && i < spray.Count; ++i)
    {
        SpriteParticle& spark = particles->GetParticle("spark_white", place);
        spark.VelocityH = DirectionOf(spray) * (Vary(0.3f) * force * MoveMultiplier);
        spark.Drag = 0.8f;
        // Has to cover the delay and the longest fade: SpawnImpactDust asks for 0.2 s and up to
        // 0.3 s, which fills these 0.5 s exactly.
        spark.LifeTime = 0.5f;
        spark.FadeTime = delay;
        spark.FadeDuration = Range(fading.Least, fading.Most);
        spark.Order = SpriteParticle::OrderInAir;
    }
}

// A clip that tumbles while it flies.
void Tumble(std::string_view clip, Vec2 place, Vec2 velocity, float rise, float scale, float life,
            float spin, float gravity)
{
    ParticleManager* particles = Particles();
    SpriteParticle* piece = particles ? particles->PlayClip(clip, place) : nullptr;
    if (!piece)
        return;
    piece->VelocityH = velocity;
    piece->Drag = 1;
    piece->VelocityV = rise;
    // Negative values pull down, against a positive rise; the callers here pass -10 or -12.
    piece->Gravity = gravity;
    piece->Height = 0.01f;
    piece->Scale = scale;
    piece->LifeTime = life;
    piece->Rotation = Range(0, 360);
    // Turns either way: a spin of 2200 gives a speed from -1100 to 1100, and 0 gives none.
    piece->RotationSpeed = Range(-spin, spin) / 2;
    piece->ShouldSlideOnFloor = true;
    piece->FadeDuration = 0.3f;
    // The fade takes up the last 0.3 s, so life has to be longer than that.
    piece->FadeTime = life - 0.3f;
}
} // namespace

// The pictures are numbered from 1 up to the number given; count is how many pieces to throw.
void EffectManager::SpawnFragments(Vec2 place, std::string_view sprite, int pictures, int count)
{
    Throw(place, {.Sprite = sprite, .First = 1, .Last = pictures}, {.Count = count});
}

void EffectManager::SpawnStoneFragments(Vec2 place, int count, float force, bool wallCollision)
{
    Throw(place, Stone, {.Count = count, .Speed = force}, wallCollision);
}

void EffectManager::SpawnStoneSpark(Vec2 place, int count)
{
    constexpr float Moment = 0.3f; // seconds
    if (!Shows(All))
        return;
    Piece chip = Stone;
    // Stone's own FadeTime of 1 would outlast so short a life, so both are set together. The
    // change is made to a copy and leaves other stones as they are.
    chip.LifeTime = chip.FadeTime = Moment;
    Throw(place, chip, {.Count = count});
}

void EffectManager::SpawnWoodchips(Vec2 place, int count)
{
    if (Shows(Some))
        Throw(place, Chip, {.Count = count});
}

void EffectManager::SpawnCurseTrapBones(Vec2 place, int count)
{
    if (Shows(Some))
        Throw(place, Bone, {.Count = count});
}

// The first few pieces are the large ones.
void EffectManager::SpawnDoorFragments(Vec2 place, int count)
{
    constexpr int Large = 3;
    // Heard at every level of detail, as this method doesn't ask Shows.
    Sound::Play("woodsmash", place);
    Piece board = Plank;
    board.Rise = 2;
    board.Speed = 1.2f;
    // A count of 10 makes 3 boards and 7 chips. A count of 2 makes 2 boards, and max then keeps
    // the chips at 0 instead of -1.
    Throw(place, board, {.Count = std::min(count, Large)});
    Throw(place, Chip, {.Count = std::max(count - Large, 0), .Speed = 1.5f});
}

void EffectManager::SpawnMinecartFragments(Vec2 place, const Spray& spray)
{
    constexpr int Large = 4;
    // Low detail still leaves one large piece, but no planks.
    const int count = Shows(Some) ? spray.Count : 1;
    for (int i = 0; i < std::min(count, Large); ++i)
    {
        // One force drives both the speed along the ground and the rise, so faster pieces also fly
        // higher: a force of 2 gives a rise of 4 to 5.
        const float force = Range(1, 2);
        Tumble(fmt::format("Woodfrag_{}", Within(1, 3)), place,
               Vec2{Range(-1, 1), Range(-1, 1)} * force, force * Range(2, 2.5f), Range(0.8f, 1),
               Vary(0.1f) * 6, 2200, -10);
    }
    // The large pieces fly in random directions, whereas the rest keep the direction of the spray
    // with an angle and speed of their own. A count of 10 makes 4 large ones and 6 planks.
    EffectManager::Spray rest = spray;
    rest.Count = std::max(count - Large, 0);
    rest.Angle = 120;
    rest.Speed = 0;
    Throw(place, Plank, rest);
}

void EffectManager::SpawnWarriorShield(Vec2 place)
{
    // Played before the test, so the break is heard even when no pieces are shown.
    Sound::Play("shieldbreak", place);
    if (!Shows(Some))
        return;
    // First and Last are equal, so each of the four pictures flies exactly once instead of being
    // picked at random.
    for (int i = 1; i <= 4; ++i)
        Throw(place,
              {.Sprite = "warrior_shield_", .First = i, .Last = i, .LifeTime = 4, .FadeTime = 1},
              {.Count = 1});
}

void EffectManager::SpawnParts(Vec2 place, const Parts& parts)
{
    // Both ends count, and each picture flies once at a speed of its own. A First above Last
    // throws nothing.
    for (int i = parts.First; i <= parts.Last && Shows(Some); ++i)
        Throw(place,
              {.Sprite = parts.Sprites,
               .First = i,
               .Last = i,
               .Rise = 3,
               .LifeTime = 5,
               .Spin = 1200,
               .FadeTime = 1},
              {.Count = 1, .Speed = Range(parts.LeastSpeed, parts.MostSpeed)});
}

void EffectManager::SpawnCoinExplosion(Vec2 place, int count, bool isSilent)
{
    if (!Shows(Some))
        return;
    // Comes after the test, unlike the sound of the shield: where no coins are shown, none are
    // heard.
    if (!isSilent)
        Sound::Play("coinpickup", place);
    // The spin is 0, so a coin keeps the angle it starts with.
    for (int i = 0; i < count; ++i)
        Tumble("Coin", place, {Range(-0.7f, 0.7f), Range(-0.7f, 0.7f)}, 3, Range(0.5f, 0.7f),
               Vary(0.2f) * 2, 0, -10);
}

void EffectManager::SpawnRicochet(Vec2 place, Vec2 direction, std::string_view sprite)
{
    ParticleManager* particles = Shows(Some) ? Particles() : nullptr;
    if (!particles)
        return;
    SpriteParticle& shot = particles->GetParticle(sprite, place);
    // Back the way it came, up to 45 degrees to either side. The length of direction doesn't
    // matter, since it is normalized first.
    shot.VelocityH =
        -direction.Normalized().Turned(Range(-45, 45)) * (Range(0.3f, 2.5f) * MoveMultiplier);
    shot.Drag = 1;
    shot.Height = 0.5f;
    shot.Gravity = GravityOfPieces;
    shot.LifeTime = 0.35f;
    shot.Rotation = Range(0, 360);
    shot.RotationSpeed = Range(500, 2500);
    shot.ShouldSlideOnFloor = true;
    // The start and the length of the fade add up to the life of 0.35 s; change one and the others
    // must follow.
    shot.FadeTime = 0.05f;
    shot.FadeDuration = 0.3f;
}

void EffectManager::SpawnMuzzleParticle(Vec2 place, const Spray& spray)
{
    constexpr float Narrow = 16; // degrees
    EffectManager::Spray muzzle = spray;
    // A spray of 90 is narrowed to 16, while one of 10 stays at 10.
    muzzle.Angle = std::min(spray.Angle, Narrow);
    // A speed of 0 or less counts as not given and becomes 2.
    Sparkle(place, muzzle, spray.Speed > 0 ? spray.Speed : 2, {0.1f, 0.2f}, 0.1f);
}

// Back to where the shot came from.
void EffectManager::SpawnImpactDust(Vec2 place, const Spray& spray)
{
    EffectManager::Spray back = spray;
    back.Direction = -spray.Direction;
    back.Angle = std::min(spray.Angle, 90.f);
    // These sparks last longer than those at the muzzle: they are gone after 0.4 to 0.5 s, against
    // 0.2 to 0.3 s there.
    Sparkle(place, back, spray.Speed > 0 ? spray.Speed : 2, {0.2f, 0.3f}, 0.2f);
}

void EffectManager::SpawnIce(Vec2 place, const Spray& spray)
{
    if (Shows(All))
        Throw(place, Ice, spray);
}

// ----------------------------------------------------------------------------------------- blood

void EffectManager::SpawnBlood(Vec2 place, const Spray& spray)
{
    if (Shows(All))
        Throw(place, Drop, spray);
}

void EffectManager::SpawnMeat(Vec2 place, const Spray& spray)
{
    if (!Shows(Some))
        return;
    // Two puffs are asked for, however many chunks follow.
    SpawnBloodSmoke(place, {.Count = 2,
                            .Spread = 0.01f,
                            .LifeTime = 2,
                            .LifeTimeVariance = 0.2f,
                            .Speed = 0.05f,
                            .SpeedVariance = 0.02f,
                            .Size = 0.13f,
                            .SizeVariance = 0.04f});
    // Drawn once, so the chunks of one burst share it: at 2 they rise with 4 to 6 and move by at
    // most 1.4 on each axis. The direction and angle of the spray aren't used.
    const float speed = spray.Speed > 0 ? spray.Speed : Range(0.5f, 2);
    for (int i = 0; i < spray.Count; ++i)
        Tumble(fmt::format("Gore_{}", Within(1, 10)), place,
               Vec2{Range(-0.7f, 0.7f), Range(-0.7f, 0.7f)} * speed, Range(2, 3) * speed,
               Range(0.8f, 1), Vary(0.2f) * 3, 1200, -12);
}

void EffectManager::SpawnUnitGore(const Unit& unit)
{
    const Vec2 place = unit.Position();
    const UnitType type = unit.GetType();
    const bool isStone = type == UnitType::Golem;
    // The plates come on top of the flesh or bones below; a living wearer then gives 2 or 3 chunks
    // instead of 5 or 6.
    if (type == UnitType::HeavyArmor)
        SpawnParts(place, {"gore_heavyarmor_", 1, 4, 0.5f, 2});
    // Stone is tested first, so a golem leaves neither flesh nor bones, whatever IsLife says.
    if (isStone)
        SpawnStoneFragments(place, 6, 1.5f);
    else if (unit.IsLife)
        SpawnMeat(place, {.Count = type == UnitType::HeavyArmor ? Within(2, 3) : Within(5, 6)});
    else
        SpawnCurseTrapBones(place, Within(4, 6));
    // Added to what was thrown above: a golem gives 6 stones and smoke, a wizard smoke and its
    // flesh or bones.
    if (isStone || type == UnitType::Wizard)
        SpawnSimpleSmoke(place, Within(4, 5));
    if (type == UnitType::King)
        SpawnCoinExplosion(place, 2);
}
