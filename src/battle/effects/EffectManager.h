// What bursts, smokes, splashes and flashes. Whoever asks for an effect forgets it: it ends by
// itself, and shows only as far as the player wants effects (OptionManager::ParticleLevel).
#pragma once

#include "battle/control/hits/EffectSourceContext.h"
#include "battle/lighting/DynamicFieldLight.h"
#include "ui/framework/input/IBattleView.h"

#include <functional>
#include <string_view>

class HittableObject;
class VisualObject;

namespace EffectManager
{
void ShakeCamera(float magnitude, float decay);

// ----------------------------------------------------------------------------------------- words

void SpawnTextEffect(const std::string& text, Vec2 place, Color color, float seconds);
// In a throng, numbers that stand close add up.
// `share` of all that the victim can bear: what takes much of it stands larger.
void SpawnDamageText(double damage, Vec2 place, Color color = {1, 1, 1, 1}, float share = 0);
void SpawnRewardText(int gold, std::int64_t experience, int combo, Vec2 place); // of one kill
// Over somebody's head, as long as he is there.
void SpawnFamiliarDialogueText(const std::string& text, const VisualObject& speaker, float seconds);
// How much longer those who burn wait between two numbers while the screen is full of them.
float DotTextIntervalMultiplier();

// ---------------------------------------------------------------------------------------- bursts

struct Explosion
{
    float Scale = 1; // 1 fills about a tile and a half
    int Order = 12;
    bool IsSilent = false;
};
void SpawnExplosion(Vec2 place, const Explosion& explosion = {});
void SpawnArcaneExplosion(Vec2 place, const Explosion& explosion = {},
                          std::string_view clip = "ArcaneExplosion");
void SpawnIcyExplosion(Vec2 place, const Explosion& explosion = {});
void SpawnBloodExplosion(Vec2 place, const Explosion& explosion = {}); // big from a scale of 1 on
void SpawnPentagram(Vec2 place, const Explosion& explosion = {});
void SpawnDemonSummonEffect(Vec2 place, const Explosion& explosion = {});
void SpawnFearTotemEffect(Vec2 place);

// ----------------------------------------------------------------------------------------- smoke

struct Smoke
{
    int Count;
    float Spread; // units around the place
    float LifeTime, LifeTimeVariance;
    float Speed, SpeedVariance;
    float Size, SizeVariance;                              // units across
    float RotationSpeed = 160, RotationSpeedVariance = 40; // degrees per second
};
void SpawnSmoke(Vec2 place, const Smoke& smoke);
void SpawnExpandingSmoke(Vec2 place, const Smoke& smoke);
void SpawnBlackSmoke(Vec2 place, const Smoke& smoke);
void SpawnBloodSmoke(Vec2 place, const Smoke& smoke);
void SpawnEmber(Vec2 place, const Smoke& smoke);
void SpawnFlame(Vec2 place, const Smoke& smoke);
void SpawnLightningSpark(Vec2 place, const Smoke& smoke);
void SpawnSimpleSmoke(Vec2 place, int count);
void SpawnHighSmoke(Vec2 place, float spread, int count); // rises
void SpawnRadialSmoke(Vec2 place, int count, float radius);
void SpawnSmallSmoke(Vec2 place, int count, float seconds = 1.5f);
void SpawnTrapConstructionSmoke(Vec2 place, int count);
void SpawnBeamTrapOverheatSmoke(Vec2 place, int count);
void SpawnTombDestructionSmoke(Vec2 place);
void SpawnBurnEffect(Vec2 place); // one flame and one ember: for whoever burns, again and again

// ---------------------------------------------------------------------------------------- sprays

struct Spray
{
    int Count = 4;
    Vec2 Direction = {0, 1};    // in the middle of it
    float Angle = 360;          // degrees that it spans
    float Speed = 0;            // units a second; 0: as is usual for it
    float SpeedVariance = 0.3f; // a share of that
    float Spread = 0;           // units around the place
};
void SpawnLongSpark(Vec2 place, const Spray& spray);
void SpawnMuzzleParticle(Vec2 place, const Spray& spray);
void SpawnImpactDust(Vec2 place, const Spray& spray); // the direction is that of the shot
void SpawnBlood(Vec2 place, const Spray& spray);
void SpawnBloodSquirt(Vec2 place, const Spray& spray);
void SpawnMeat(Vec2 place, const Spray& spray);
void SpawnIce(Vec2 place, const Spray& spray);
void SpawnMinecartFragments(Vec2 place, const Spray& spray);
void SpawnMovingWallParticle(Vec2 place, const Spray& spray); // the direction is the wall's

// ---------------------------------------------------------------------------------------- pieces

void SpawnStoneFragments(Vec2 place, int count, float force = 2.5f, bool wallCollision = true);
void SpawnStoneSpark(Vec2 place, int count);
void SpawnDoorFragments(Vec2 place, int count);
void SpawnWoodchips(Vec2 place, int count);
// Of what lies about: one of so many pictures, as "particle_vase_1".
void SpawnFragments(Vec2 place, std::string_view sprite, int pictures, int count);
void SpawnCoinExplosion(Vec2 place, int count, bool isSilent = false);
void SpawnCurseTrapBones(Vec2 place, int count);
void SpawnWarriorShield(Vec2 place);
// What somebody wore, each piece once: "gore_bossknight_", 1 to 8.
struct Parts
{
    std::string_view Sprites;
    int First, Last;
    float LeastSpeed, MostSpeed;
};
void SpawnParts(Vec2 place, const Parts& parts);
void SpawnLightningArc(Vec2 place, int count, float spread = 0.02f);
void SpawnGlitter(Vec2 place, int count, float spread = 0.1f);
void SpawnArcaneMatter(Vec2 place, int count, float spread = 0.02f);
void SpawnRicochet(Vec2 place, Vec2 direction, std::string_view sprite); // that of the shot

// --------------------------------------------------------------------------------------- flashes

void SpawnImpact(Vec2 place, float scale = 1);
void SpawnDust(Vec2 place, float scale = 1);
// Something has fallen into a pit. Answers whether there is a liquid that the player sees.
bool SpawnSplash(Vec2 place);
void SpawnSpark(Vec2 place, float scale = 1);
void SpawnStatic(Vec2 place, float scale = 1);
void SpawnElectricity(Vec2 place, float scale = 0.35f);
void SpawnTeleporterFlash(Vec2 place, float scale = 1);
void SpawnPortalVortex(Vec2 place, float scale = 1);
void SpawnExplosionCrater(Vec2 place, float scale = 1);
void SpawnBloodPool(Vec2 place, float scale = 1);
void SpawnBleedingEffect(Vec2 place, float scale = 1);
void SpawnSlashFlash(Vec2 place, float angle, float scale = 1);
void SpawnSpikeTrapSpikes(Vec2 place, bool isShort = false);
void SpawnBoulderReloadEffect(Vec2 place, std::string_view sprite);

struct Ring // bends the picture behind it
{
    float InitialScale, FinalScale; // units across
    float Duration, Distortion;
    int Order;
};
void SpawnDistortionRing(Vec2 place, const Ring& ring);

// Put together of the above, as several things need them.
void SpawnRubble(Vec2 place); // something solid broke
void SpawnWallFall(Vec2 place);
void SpawnPortalOpening(Vec2 place);

struct Clip
{
    int Order = 11;
    float Rotation = 0; // degrees
    bool IsRealTime = false;
    float Scale = 1;
};
// Any clip of the library "Effects".
void SpawnAnimatedStationaryParticle(Vec2 place, std::string_view clip, const Clip& how = {});

// ----------------------------------------------------------------------------------- on somebody

void AddEffectOnUnit(Unit& unit, std::string_view clip);
void SpawnEmoteOnUnit(Unit& unit, std::string_view name, float seconds);
void SpawnUnitElectrocutionEffect(Unit& unit, float scale = 1);
void SpawnBolaSpinnerOnUnit(Unit& unit);
void AttachBoltOnUnit(Unit& unit, Vec2 direction); // that of the shot
void CreateStunEffect(Trap& trap);                 // as long as it is stunned
void CreateBoostEffect(Trap& trap);                // as long as the boost lasts
void SpawnUnitGore(const Unit& unit);
// Flies to its harvester, who takes it if he still stands.
void SpawnSoulParticle(Vec2 place, const Trap& harvester, std::function<void()> onArrival);

// ------------------------------------------------------------------------------------- lightning

struct Bolt
{
    EffectSourceContext Source = {};
    float Damage = 0;
    float Stun = 0;         // seconds
    float ArmoredBonus = 0; // a share of the damage, against whoever wears armour
    int ShieldDamage = 0;   // hits
    bool IsHidden = false;  // it hurts, but isn't seen
};
// Strikes at once; answers whether it killed. The bolt follows both ends while it flickers.
bool CreateLightning(HittableObject& target, const Bolt& bolt, Vec2 from);
bool CreateLightning(HittableObject& target, const Bolt& bolt, const VisualObject& from);
void CreateHexLightning(Vec2 from, Vec2 to); // only shows

// ---------------------------------------------------------------------------------------- lights

struct Flash // seconds
{
    float Duration, AppearDuration, DisappearDuration;
};
void SpawnFieldLight(Vec2 place, float maxRadius, const Flash& flash,
                     const DynamicFieldLight::Glow& glow);

// Shines only by the FieldLightParticles that are given to it, until its owner ends it. None where
// the player wants fewer effects.
DynamicFieldLight* SpawnFieldLightParticle(Vec2 place, float maxRadius,
                                           const DynamicFieldLight::Glow& glow);

// ------------------------------------------------- on the interface's layer, also during a pause

void SpawnUISmoke(Vec2 place, const Spray& spray, int order = 300, float scale = 1);
void SpawnUIStars(Vec2 place, const Spray& spray, Color color);
void SpawnUIBlackSmoke(Vec2 place, const Spray& spray);
void SpawnUIImpactDust(Vec2 place, const Spray& spray);
void SpawnUIWoodFragments(Vec2 place, const Spray& spray, bool isFalling = true);
void SpawnUIDoorSlideSpark(Vec2 place, const Spray& spray, bool isFalling = true);
void SpawnUIFlasher(Vec2 place, std::string_view sprite = "UI/hud_nextwavebutton_flash",
                    float scale = 1, float seconds = 0.3f);
void SpawnUITappedTileFlash(Vec2 place); // of the field
} // namespace EffectManager
