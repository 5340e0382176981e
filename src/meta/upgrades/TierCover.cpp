/*
 * Shows a cover whole, removes it at once, or breaks it in a routine that shakes the face, emits
 * the rubble and fades what is left. Both ways of removing it stop a routine that is still
 * running, and both end with the object inactive.
 */
#include "meta/upgrades/TierCover.h"

#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/ParticleSystem.h"
#include "engine/text/TextMesh.h"

#include <cmath>
#include <numbers>

COMPONENT(TierCover, Component, _face, _label, _text, _rubble);

void TierCover::ShowWhole(bool isWhole)
{
    _label->SetActive(isWhole);
    // A break leaves the face transparent and shifted, so both are put back before it is seen
    // again.
    _face->SetAlpha(1);
    _face->GetTransform().SetLocalPosition({0, 0});
}

void TierCover::Close(int openLevel)
{
    GetObject().SetActive(true);
    ShowWhole(true);
    _text->SetText(TextManager::Format("@UI_Mastery_OpensAt", openLevel));
}

void TierCover::Open()
{
    StopRoutine(_breaking);
    GetObject().SetActive(false);
}

void TierCover::Break()
{
    GetObject().SetActive(true);
    ShowWhole(false);
    StopRoutine(_breaking);
    _breaking = StartRoutine(Coroutine_Break());
}

// It trembles, bursts, and what is left fades and rises.
Routine TierCover::Coroutine_Break()
{
    constexpr float Trembling = 0.3f, Fading = 0.9f; // seconds
    constexpr float Rise = 0.12f;                    // units
    Transform& face = _face->GetTransform();
    for (float time = 0; time < Trembling; time += Time::Real.Delta)
    {
        const float share = time / Trembling;
        // Half way, at 0.15 s, share is 0.5: the phase is 12 * 0.15 = 1.8 turns and the swing
        // reaches 0.015 to either side.
        const float swing = std::sin(2 * std::numbers::pi_v<float> * (8 + 8 * share) * time);
        face.SetLocalPosition(Vec2{(0.01f + 0.01f * share) * swing, 0});
        co_await NextFrame();
    }
    Sound::Play("steam1");
    constexpr int Pieces = 26;
    _rubble->Emit(Pieces);
    for (Passage way(Time::Real, Fading); way.GoesOn(); co_await NextFrame())
    {
        // Squared, so most happens early: with way at 0.5, alpha is 0.25 and the face has risen
        // 0.09 of its 0.12.
        const float left = 1 - way;
        _face->SetAlpha(left * left);
        face.SetLocalPosition(Vec2{0, Rise * (1 - left * left)});
    }
    GetObject().SetActive(false);
}
