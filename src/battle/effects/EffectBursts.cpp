// Explosions, flashes and clips that stand where something happened.
#include "battle/effects/EffectTools.h"
#include "battle/grid/Field.h"
#include "battle/scenery/PitFluidBackground.h"
#include "data/GameConstants.h"
#include "data/options/OptionManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"

using namespace EffectTools;

namespace
{
// A mark on the ground. Over a hole there is none.
SpriteParticle* Decal(std::string_view sprite, Vec2 place, float seconds, float fading)
{
    constexpr int OrderOnGround = 6;
    const Field* field = Field::Instance();
    const Tile* tile = field ? field->GetTile(place) : nullptr;
    // A place without a field or a tile still gets its mark; a known hole rules it out. Callers
    // must be ready for null.
    ParticleManager* particles = Shows(Some) && !(tile && tile->IsHole) ? Particles() : nullptr;
    if (!particles)
        return nullptr;
    SpriteParticle& mark = particles->GetParticle(sprite, place);
    mark.Order = OrderOnGround;
    mark.IsLit = true;
    mark.LifeTime = seconds;
    // The fading ends just as the life does: a crater with 5 and 2 stays full for 3 s and fades
    // over the last 2.
    mark.FadeTime = seconds - fading;
    mark.FadeDuration = fading;
    mark.Rotation = Range(0, 360);
    return &mark;
}

// The level is the detail that Shows has to grant. Null means that nothing is drawn, so callers
// set the rest inside their test.
SpriteParticle* Picture(std::string_view sprite, Vec2 place, float seconds, int level)
{
    ParticleManager* particles = Shows(level) ? Particles() : nullptr;
    if (!particles)
        return nullptr;
    SpriteParticle& flash = particles->GetParticle(sprite, place);
    flash.LifeTime = seconds;
    flash.Order = SpriteParticle::OrderInAir;
    return &flash;
}

// Jumps open and shut.
void Blink(std::string_view sprite, Vec2 place, float rotation, float scale)
{
    constexpr float Half = 0.1f; // seconds
    constexpr int Order = 12;
    if (SpriteParticle* flash = Picture(sprite, place, 2 * Half, 0))
    {
        flash->Order = Order;
        flash->Scale = 0;
        flash->Rotation = rotation;
        // Each growth gives a start, a length and the scale to reach: full size by 0.1 s, back to
        // nothing at 0.2 s, when the life ends too.
        flash->Growths = {{{0, Half, scale}, {Half, Half, 0}, {}}};
    }
}

// Takes just order and scale from the explosion and leaves its sound to the caller. Shows isn't
// asked here, so callers that depend on the detail check it first. Null comes back when there is
// no particle manager or no clip was started.
SpriteParticle* Play(std::string_view clip, Vec2 place, const EffectManager::Explosion& explosion)
{
    ParticleManager* particles = Particles();
    SpriteParticle* burst = particles ? particles->PlayClip(clip, place) : nullptr;
    if (burst)
    {
        burst->Order = explosion.Order;
        burst->Scale = explosion.Scale;
    }
    return burst;
}
} // namespace

// ------------------------------------------------------------------------------------ explosions

void EffectManager::SpawnExplosion(Vec2 place, const Explosion& explosion)
{
    constexpr float Small = 0.6f, Large = 0.9f;
    const float scale = explosion.Scale;
    // Shaken before the clip is tried, so it doesn't depend on it. A scale of 1 shakes with 0.1,
    // one of 0.9 or less not at all.
    if (scale > Large)
        ShakeCamera(scale * 0.1f, 0.006f);
    // Without a clip there is no sound, crater or smoke either.
    if (!Play(scale < Small ? "Explosion_2" : "Explosion", place, explosion))
        return;
    if (!explosion.IsSilent)
        Sound::Play("explosion", place);
    SpawnExplosionCrater(place, scale);
    // Grows with the blast: a draw of 6 at scale 2 asks for 12, while the radial smoke below is
    // the same at every scale.
    SpawnSimpleSmoke(place, Round(static_cast<float>(Within(5, 6)) * scale));
    SpawnRadialSmoke(place, 16, 0.13f);
    if (!Shows(All))
        return;

    // Blasts below 1 get their extras at half size: 0.8 becomes 0.4 and asks for 6 embers and 4
    // long sparks, where 1 asks for 15 and 10.
    const float size = scale < 1 ? scale / 2 : scale;
    SpawnDistortionRing(place, {.InitialScale = 0.2f,
                                .FinalScale = size * 1.5f,
                                .Duration = 0.4f,
                                .Distortion = scale < 1 ? 4.f : 7.f,
                                .Order = 2});
    SpawnEmber(place, {.Count = Round(size * 15),
                       .Spread = size * 0.35f,
                       .LifeTime = 2,
                       .LifeTimeVariance = 1,
                       .Speed = 0.4f,
                       .SpeedVariance = 0.2f,
                       .Size = 0.04f,
                       .SizeVariance = 0.01f,
                       .RotationSpeed = 0,
                       .RotationSpeedVariance = 10});
    Systems()->SpawnOutwards("Effect_LongSpark", place, size * 0.3f, Round(size * 10),
                             {size * 6, size * 2});
    SpawnBlackSmoke(place, {.Count = Round(size * 5),
                            .Spread = size * 0.1f,
                            .LifeTime = 2,
                            .LifeTimeVariance = 0.2f,
                            .Speed = 0.8f,
                            .SpeedVariance = 0.2f,
                            .Size = 0.15f,
                            .SizeVariance = 0.04f});
    SpawnFieldLight(
        place, size, {0.1f, 0, 0.2f},
        {.Additive = {}, .Intensity = 0.3f, .Layer = FieldLight::AdditiveLayerType::AboveObject});
}

// Which clip plays is the caller's choice. Crater and ring follow the scale, while smoke and light
// keep their size. IsSilent mutes the sound and changes nothing else.
void EffectManager::SpawnArcaneExplosion(Vec2 place, const Explosion& explosion,
                                         std::string_view clip)
{
    if (!Play(clip, place, explosion))
        return;
    if (!explosion.IsSilent)
        Sound::Play("explosion", place);
    SpawnExplosionCrater(place, explosion.Scale);
    SpawnRadialSmoke(place, 5, 0.13f);
    SpawnDistortionRing(place, {.InitialScale = 0.1f,
                                .FinalScale = explosion.Scale,
                                .Duration = 0.5f,
                                .Distortion = 5,
                                .Order = 2});
    SpawnFieldLight(place, 0.5f, {0.1f, 0, 0.1f},
                    {.Additive = {},
                     .Intensity = 0.3f,
                     .VisibleOnAbyss = true,
                     .Layer = FieldLight::AdditiveLayerType::AboveObject});
}

// IsSilent makes no difference here, as no sound is played.
void EffectManager::SpawnIcyExplosion(Vec2 place, const Explosion& explosion)
{
    if (Shows(All))
        Play("IcyExplosion", place, explosion);
}

void EffectManager::SpawnBloodExplosion(Vec2 place, const Explosion& explosion)
{
    // Behind the living: however many die, one sees who doesn't.
    const char* clip = explosion.Scale >= 1 ? "BloodExplosionBig" : "BloodExplosion";
    // The order of the tests matters: Thinned is asked just at full detail, and a burst that it
    // turns down leaves neither sound nor blood. The scale has done its work by choosing the clip,
    // which then plays at 1 and on the floor, whatever order was passed in.
    if (!Shows(All) || !Thinned(1) ||
        !Play(clip, place, {.Scale = 1, .Order = SpriteParticle::OrderOnFloor}))
        return;
    if (!explosion.IsSilent)
        Sound::Play("gib", place);
    SpawnBlood(place, {.Count = Within(4, 10)});
}

// The smoke is asked for whether or not the clip could start.
void EffectManager::SpawnPentagram(Vec2 place, const Explosion& explosion)
{
    Play("Pentagram", place, explosion);
    SpawnRadialSmoke(place, 16, 0.13f);
}

// The sound doesn't wait for the clip, unlike in SpawnExplosion, which stays quiet when none
// starts.
void EffectManager::SpawnDemonSummonEffect(Vec2 place, const Explosion& explosion)
{
    if (!explosion.IsSilent)
        Sound::Play("demon_spawn", place);
    Play("Flame", place, explosion);
}

void EffectManager::SpawnFearTotemEffect(Vec2 place)
{
    constexpr Color Purple = {0.8f, 0.35f, 1, 1};
    constexpr int Puffs = 8;
    if (!Shows(All))
        return;
    // The icy clip serves again under a tint. The empty Explosion leaves scale and order at their
    // defaults.
    if (SpriteParticle* burst = Play("IcyExplosion", place, {}))
        burst->Tint = Purple;
    for (int i = 0; i < Puffs; ++i)
    {
        SpriteParticle& puff = Particles()->GetParticle("dustcloud", Scatter(place, 0.2f));
        const float seconds = Range(0.5f, 1);
        // Red and blue vary while green stays at 0.2, which keeps the puffs purple though no two
        // need match.
        puff.Tint = {Range(0.45f, 0.8f), 0.2f, Range(0.6f, 1), 1};
        puff.VelocityH =
            Looks::Random().Direction() * (Range(0.2f, 1) * GameConstants::MoveMultiplier);
        puff.Drag = Range(0.5f, 0.8f);
        puff.LifeTime = seconds;
        puff.Order = SpriteParticle::OrderInAir;
        puff.Scale = 0;
        // Each puff swells to a size of its own within 0.2 s and shrinks from then on.
        puff.Growths = {{{0, 0.2f, Range(0.7f, 1.3f)}, {0.2f, seconds, 0}, {}}};
    }
}

// --------------------------------------------------------------------------------- marks, flashes

void EffectManager::SpawnExplosionCrater(Vec2 place, float scale)
{
    // The random factor varies craters of equal blasts: scale 2 gives 1.6 to 2.
    if (SpriteParticle* crater = Decal("explosion_crater", place, 5, 2))
        crater->Scale = Range(0.8f, 1) * scale;
}

void EffectManager::SpawnBloodPool(Vec2 place, float scale)
{
    // Stays full for 10 of its 11 s and fades during the last.
    if (SpriteParticle* pool = Decal(fmt::format("blood_pool_{}", Within(1, 4)), place, 11, 1))
        pool->Scale = scale;
}

void EffectManager::SpawnImpact(Vec2 place, float scale)
{
    // A life of 0.05 s is about three frames at 60 a second.
    if (SpriteParticle* flash = Picture("impact", place, 0.05f, All))
    {
        flash->Rotation = Range(0, 60);
        flash->Scale = scale;
    }
}

void EffectManager::SpawnStatic(Vec2 place, float scale)
{
    // One of four pictures at a random turn, so that repeated flashes differ.
    const std::string sprite = fmt::format("trap_lightning_attack_static_{}", Within(1, 4));
    if (SpriteParticle* flash = Picture(sprite, place, 0.05f, All))
    {
        flash->Rotation = Range(0, 360);
        flash->Scale = scale;
    }
}

void EffectManager::SpawnTeleporterFlash(Vec2 place, float scale)
{
    Blink("teleporter_flash_circle", place, 0, scale);
    Blink("teleporter_flash_line", place, Range(0, 60), scale);
}

void EffectManager::SpawnSlashFlash(Vec2 place, float angle, float scale)
{
    // The spread grows with the angle: 0 gives exactly 90 degrees, 100 gives 170 to 210.
    Blink("teleporter_flash_line", place, Range(0.8f, 1.2f) * angle + 90, scale);
}

// Nested rings of flame that flare up and spin down, the inner ones faster.
void EffectManager::SpawnPortalVortex(Vec2 place, float scale)
{
    constexpr int Rings = 6, Order = 99;
    for (int i = 0; i < Rings; ++i)
        if (SpriteParticle* ring =
                Picture(fmt::format("portal_flame_{}", Rings - i), place, 1.5f, 0))
        {
            ring->Order = Order;
            ring->Scale = 0;
            // The first ring is portal_flame_6 with a speed of 70, the last portal_flame_1 with
            // 420.
            ring->RotationSpeed = 70 * static_cast<float>(i + 1);
            // Reaches 1.5 times the scale by 0.2 s, holds it until 0.8 s and is down to nothing at
            // 1.3 s. The fade below runs from 0.5 s to 1.5 s, the end of the life.
            ring->Growths = {{{0, 0.2f, 1.5f * scale}, {0.8f, 0.5f, 0}, {}}};
            ring->FadeTime = 0.5f;
            ring->FadeDuration = 1;
        }
}

void EffectManager::SpawnBoulderReloadEffect(Vec2 place, std::string_view sprite)
{
    if (SpriteParticle* boulder = Picture(sprite, place, 1, 0))
    {
        boulder->Scale = 2;
        boulder->AppearTime = 0.2f;
        // From the double size set above it shrinks to 1 in 0.3 s, swells to 1.1 and settles back
        // by 0.4 s, as if it had dropped in and bounced.
        boulder->Growths = {{{0, 0.3f, 1}, {0.3f, 0.05f, 1.1f}, {0.35f, 0.05f, 1}}};
    }
}

// ----------------------------------------------------------------------------------------- clips

void EffectManager::SpawnAnimatedStationaryParticle(Vec2 place, std::string_view clip,
                                                    const Clip& how)
{
    // Scale and order travel through Play; rotation and real time have no place in the Explosion
    // passed here, so they are set afterwards.
    if (SpriteParticle* played = Play(clip, place, {.Scale = how.Scale, .Order = how.Order}))
    {
        played->Rotation = how.Rotation;
        played->IsRealTime = how.IsRealTime;
    }
}

bool EffectManager::SpawnSplash(Vec2 place)
{
    constexpr int Order = 9;
    // A Field must exist by now, since its pit type decides the clip.
    const std::string_view clip =
        PitFluidBackground::SplashEffectName(Field::Instance()->GetFieldData().PitType);
    // False tells the caller that no splash was made: this pit has no clip for one, or liquid is
    // switched off.
    if (clip.empty() || !OptionManager::ShowLiquid())
        return false;
    Sound::Play("splash", place);
    SpawnAnimatedStationaryParticle(place, clip, {Order, Range(0, 360)});
    return true;
}

void EffectManager::SpawnDust(Vec2 place, float scale)
{
    if (Shows(All))
        SpawnAnimatedStationaryParticle(place, "Dust", {.Rotation = Range(0, 360), .Scale = scale});
}

void EffectManager::SpawnSpark(Vec2 place, float scale)
{
    if (!Shows(All))
        return;
    SpawnLightningSpark(place, {.Count = Within(3, 6),
                                .Spread = 0,
                                .LifeTime = 1,
                                .LifeTimeVariance = 0.3f,
                                .Speed = 0.1f,
                                .SpeedVariance = 0.1f,
                                .Size = 0.02f,
                                .SizeVariance = 0.005f,
                                .RotationSpeed = 0,
                                .RotationSpeedVariance = 10});
    // The scale sizes this clip alone; the sparks above come out the same at every scale.
    SpawnAnimatedStationaryParticle(place, "LightningImpact",
                                    {.Rotation = Range(0, 360), .Scale = scale});
}

void EffectManager::SpawnElectricity(Vec2 place, float scale)
{
    if (!Shows(All))
        return;
    const std::string clip = fmt::format("Electricity_{}", Within(1, 3));
    if (SpriteParticle* arc = Play(clip, place, {.Order = SpriteParticle::OrderInAir}))
    {
        arc->Rotation = Range(0, 360);
        // The two axes are drawn separately: scale 1 gives 0.85 to 1.15 on one and 1 to 3 on the
        // other, so most arcs come out long. The scale enters here because Play was given none.
        arc->Stretch = {Range(scale - 0.15f, scale + 0.15f), Range(scale, 3 * scale)};
    }
}

void EffectManager::SpawnBleedingEffect(Vec2 place, float scale)
{
    // The picture, turn and size all vary: scale 2 gives 2.5 to 3.
    if (Shows(All))
        SpawnAnimatedStationaryParticle(
            place, fmt::format("Bleeding_{}", Within(1, 2)),
            {.Rotation = Range(0, 360), .Scale = Range(1.25f, 1.5f) * scale});
}

// Shows isn't asked here, unlike for dust or bleeding. Order 12 is the one that Blink uses too.
void EffectManager::SpawnSpikeTrapSpikes(Vec2 place, bool isShort)
{
    SpawnAnimatedStationaryParticle(place, isShort ? "SpikeTrap_Spikes_Short" : "SpikeTrap_Spikes",
                                    {.Order = 12});
}
