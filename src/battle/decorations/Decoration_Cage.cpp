/*
 * Counts the player's clicks down and frees the familiar when none are left. Init removes the cage
 * at once if it is not needed; otherwise Start hides the familiar inside, OnClick wears the cage
 * down, and DoDestroy opens the tile and brings the familiar back. The flash and the shake are
 * only for show and do not affect the count.
 */
#include "battle/decorations/Decoration_Cage.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/heroes/Familiar.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"

#include <numbers>

COMPONENT(Decoration_Cage, Decoration, _clickCount);

// Once the player has a familiar, it needs no cage.
static bool IsFamiliarFree()
{
    const UserProfile* profile = UserProfile::Instance();
    // The further of the two counts: progress 2 and step 5 give 5. Without a profile the answer is
    // no and the cage stays.
    const int last =
        profile ? std::max(profile->Game.TutorialProgress, profile->Game.TutorialStep) : 0;
    return profile && (!profile->HasLessons() || last > static_cast<int>(TutorialType::Cage));
}

void Decoration_Cage::Init(Tile* tile, DecorationData data)
{
    // Leaves before the base's Init, so a cage that is not needed is never set up on the tile.
    if (IsFamiliarFree())
        return GetObject().Destroy();
    Decoration::Init(tile, std::move(data));
}

// The familiar has come by now, and sits in here.
void Decoration_Cage::Start()
{
    if (Familiar* familiar = Familiar::Instance())
    {
        familiar->MoveAndWait(Position());
        // It stays switched off until DoDestroy switches it on again.
        familiar->GetObject().SetActive(false);
    }
}

bool Decoration_Cage::OnClick()
{
    constexpr int Bent = 6, Broken = 3; // clicks left
    // A broken cage still takes the click, so that it does not reach what lies behind.
    if (_isDestroyed)
        return true;
    --_clickCount;
    // From eight clicks, the second leaves 6 and bends it, the fifth leaves 3 and breaks it, and
    // the eighth opens it. As the test is for the exact number, a picture is changed once, and a
    // count that starts at 6 or below skips the bent one.
    if (_clickCount == Bent)
        MainSprite()->SetSprite(SerializedSprite("InGame/obstacle_cage1_2"));
    if (_clickCount == Broken)
        MainSprite()->SetSprite(SerializedSprite("InGame/obstacle_cage1_3"));
    ShowHit();
    if (_clickCount <= 0)
        DoDestroy();
    return true;
}

void Decoration_Cage::ShowHit()
{
    constexpr float Spread = 0.1f; // units
    Random& chance = Looks::Random();
    EffectManager::SpawnDoorFragments(Position(), 1);
    EffectManager::SpawnExpandingSmoke(
        Position(), {chance.Within(2, 3), 0.04f, 0.7f, 0.4f, 0.1f, 0.05f, 0.1f, 0.05f});
    EffectManager::SpawnSlashFlash(
        Position() + Vec2{chance.Range(-Spread, Spread), chance.Range(-Spread, Spread)},
        chance.Range(0, 360), chance.Range(0.4f, 0.6f));
    Sound::Play("doorhit", Position());
    EffectManager::ShakeCamera(0.01f, 0.006f);
    StartRoutine(Coroutine_Flash());
    Shake();
}

Routine Decoration_Cage::Coroutine_Flash()
{
    MainSprite()->SetColor({0.9f, 0.9f, 0.9f, 1});
    co_await RealSeconds(0.05);
    MainSprite()->SetColor({});
}

// Clicked again, it starts anew from its rest.
void Decoration_Cage::Shake()
{
    // Two shakes at once would both write the rotation and scale of the same body.
    StopRoutine(_shakeCoroutine);
    _shakeCoroutine = StartRoutine(Coroutine_Shake());
}

Routine Decoration_Cage::Coroutine_Shake()
{
    constexpr float Length = 0.08f, Squeeze = 0.08f; // seconds, a share
    constexpr float LeastTurn = 3, MostTurn = 4;     // degrees
    Random& chance = Looks::Random();
    const float turn = chance.Range(LeastTurn, MostTurn) * static_cast<float>(chance.Sign());
    Transform& body = MainSprite()->GetTransform();
    for (Passage way(Time::Game, Length); way.GoesOn(); co_await NextFrame())
    {
        const float phase = way * std::numbers::pi_v<float>;
        // With a turn of 4 degrees it starts at 4, is at 0 after a quarter of the time, at 4 again
        // halfway and at 8 after three quarters. The scale meanwhile dips to 0.92 halfway and
        // comes back.
        body.SetLocalRotation(turn - std::sin(2 * phase) * turn);
        body.SetLocalScale(1 - Squeeze * std::sin(phase));
    }
    // The last frame need not fall on the very end, and the turn does not end at zero by itself.
    body.SetLocalRotation(0);
    body.SetLocalScale(1);
}

void Decoration_Cage::DoDestroy()
{
    // The flag is set with the first call, so a second one neither opens the tile nor reports the
    // achievement again.
    if (std::exchange(_isDestroyed, true))
        return;
    // Kept for the effects and the familiar, which come after the object has been destroyed.
    const Vec2 place = Position();
    if (BlocksTile())
        Field::Instance()->OpenTile(*InstalledTile());
    Battle::Tell(&BattleScreen::OnDecorationDestroyed, *InstalledTile());
    GetObject().Destroy();

    EffectManager::SpawnExpandingSmoke(place, {8, 0.06f, 2, 0.2f, 0.8f, 0.2f, 0.15f, 0.04f});
    EffectManager::SpawnDoorFragments(place, 8);
    EffectManager::SpawnRadialSmoke(place, 16, 0.13f);
    EffectManager::ShakeCamera(0.16f, 0.006f);
    if (Familiar* familiar = Familiar::Instance())
    {
        // Woken first, then sent to the spot where the cage stood.
        familiar->GetObject().SetActive(true);
        familiar->MoveAndWait(place);
    }
    Battle::Tell(&BattleScreen::OnAchieved, AchievementType::FreeFamiliar);
    if (GameManager* manager = GameManager::Instance())
        manager->PlayUnlockedTune();
}
