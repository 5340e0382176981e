/*
 * Shakes the camera, shows words and numbers, lights the field, bends the picture, and joins
 * simpler effects into larger ones. Camera, texts, lights and rings first look for what they hang
 * on (the battle view, the field or a parent object) and quietly do nothing without it. The
 * composites at the end make no such check and leave it to the functions they call. Lights and
 * rings also need the particle level All, while texts and camera ask for no level.
 */
#include "battle/effects/EffectManager.h"

#include "battle/effects/EffectTools.h"
#include "battle/effects/particles/DistortionParticle.h"
#include "battle/effects/texts/BattleNumber.h"
#include "battle/effects/texts/TextEffect.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "data/GameConstants.h"
#include "engine/scene/Template.h"

using namespace EffectTools;

void EffectManager::ShakeCamera(float magnitude, float decay)
{
    // There may be no battle view, and then there is nothing to shake.
    if (IBattleView::Present)
        IBattleView::Present->ShakeCamera(magnitude, decay);
}

// ----------------------------------------------------------------------------------------- words

void EffectManager::SpawnTextEffect(const std::string& text, Vec2 place, Color color, float seconds)
{
    if (!IBattleView::Present || GameConstants::IsCinematicMode)
        return;
    Object& parent = IBattleView::Present->ParentOfTexts();
    // Spawn may give null, so the layer is set only on an effect that exists. It is taken from the
    // parent, so that the text is drawn with the other texts.
    if (auto* effect = Spawn<TextEffect>("Effect_Text", parent, text, place, color, seconds))
        effect->GetObject().SetLayer(parent.Layer());
}

void EffectManager::SpawnDamageText(double damage, Vec2 place, Color color, float share)
{
    BattleNumber::Show({.Damage = damage, .Tint = color, .Share = share}, place);
}

void EffectManager::SpawnRewardText(int gold, std::int64_t experience, int combo, Vec2 place)
{
    BattleNumber::Show({.Gold = gold, .EXP = experience, .Combo = combo}, place);
}

void EffectManager::SpawnFamiliarDialogueText(const std::string& text, const VisualObject& speaker,
                                              float seconds)
{
    if (!IBattleView::Present || GameConstants::IsCinematicMode)
        return;
    Object& parent = IBattleView::Present->ParentOfTexts();
    constexpr float SizeInThrong = 0.75f;
    if (auto* effect = Spawn<TextEffect>("Effect_Speech", parent, text, speaker, seconds))
    {
        effect->GetObject().SetLayer(parent.Layer());
        // Words shrink as the field fills: a throng of 0 leaves them at 1, 0.5 gives 0.875 and 1
        // gives 0.75. The scale is set once, here, and doesn't change with the throng afterwards.
        effect->GetTransform().SetLocalScale(Lerp(1.f, SizeInThrong, Units::Throng()));
    }
}

// Every third one at most.
float EffectManager::DotTextIntervalMultiplier()
{
    constexpr int Few = 10, Many = 30; // numbers on the screen
    // The clamp keeps the result between 1 and 3: up to 10 numbers on the screen give 1, 20 give
    // 2, and 30 or more give 3. The cast below keeps the division from dropping its fraction.
    const int count = std::clamp(BattleNumber::ShownCount(), Few, Many);
    return 1 + 2 * static_cast<float>(count - Few) / (Many - Few);
}

// ------------------------------------------------------------------------------- lights and rings

static DynamicFieldLight* SpawnLight(const std::string& name, Vec2 place, float maxRadius,
                                     const DynamicFieldLight::Glow& glow)
{
    // Lights hang on the field itself, not on the fallback that Parent() offers, so there are none
    // outside a field. Callers must be ready for null.
    Field* field = Field::Instance();
    return field && Shows(All)
               ? Spawn<DynamicFieldLight>(name, field->GetObject(), place, maxRadius, glow)
               : nullptr;
}

void EffectManager::SpawnFieldLight(Vec2 place, float maxRadius, const Flash& flash,
                                    const DynamicFieldLight::Glow& glow)
{
    DynamicFieldLight* light = SpawnLight("DynamicFieldLight", place, maxRadius, glow);
    // With a Duration of 0 or less the light is still spawned, but no flash is started on it.
    if (light && flash.Duration > 0)
        light->Flash(flash.Duration, flash.AppearDuration, flash.DisappearDuration);
}

DynamicFieldLight* EffectManager::SpawnFieldLightParticle(Vec2 place, float maxRadius,
                                                          const DynamicFieldLight::Glow& glow)
{
    return SpawnLight("DynamicFieldLight_Particle", place, maxRadius, glow);
}

void EffectManager::SpawnDistortionRing(Vec2 place, const Ring& ring)
{
    // Parent() is asked only at the level All; a lower level and a missing parent both end as
    // null.
    if (Object* parent = Shows(All) ? Parent() : nullptr)
        SpawnAt<DistortionParticle>("Effect_DistortionRing", place, *parent, ring.Distortion,
                                    ring.InitialScale, ring.FinalScale, ring.Duration, ring.Order);
}

// ------------------------------------------------------------------------------------- composites

void EffectManager::SpawnRubble(Vec2 place)
{
    // A force of 1 instead of the usual 2.5, so the pieces fly less far.
    SpawnStoneFragments(place, 10, 1);
    SpawnImpact(place);
}

void EffectManager::SpawnWallFall(Vec2 place)
{
    SpawnRubble(place);
    // Comes on top of the rubble: a few slow puffs, whose number is drawn anew for each wall.
    SpawnExpandingSmoke(place, {.Count = Within(2, 3),
                                .Spread = 0.04f,
                                .LifeTime = 0.7f,
                                .LifeTimeVariance = 0.4f,
                                .Speed = 0.1f,
                                .SpeedVariance = 0.05f,
                                .Size = 0.1f,
                                .SizeVariance = 0.05f});
}

void EffectManager::SpawnPortalOpening(Vec2 place)
{
    SpawnExpandingSmoke(place, {.Count = 150,
                                .Spread = 0.5f,
                                .LifeTime = 1.5f,
                                .LifeTimeVariance = 0.6f,
                                .Speed = 0.05f,
                                .SpeedVariance = 0.01f,
                                .Size = 0.2f,
                                .SizeVariance = 0.05f});
    SpawnDistortionRing(
        place,
        {.InitialScale = 0.5f, .FinalScale = 2.5f, .Duration = 0.8f, .Distortion = 5, .Order = 8});
    // The three parts ask for different levels: the smoke for Some, the ring for All, the shake
    // for none. With fewer effects the camera still shakes, though the ring is gone.
    ShakeCamera(0.3f, 0.006f);
}
