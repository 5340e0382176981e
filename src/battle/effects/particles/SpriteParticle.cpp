/*
 * Moves and ages a single sprite particle and turns flying things back at walls. Advance is the
 * step of one frame: it checks lifetime and clip, follows the carrier and fades, then grows,
 * turns, moves and falls; false tells the owner to drop the particle. Height is kept apart from
 * Position and shows only in the scale and the drawing order. BounceOffWalls needs just a place
 * and a velocity, so particles of other systems can use it as well.
 */
#include "battle/effects/particles/SpriteParticle.h"

#include "battle/grid/Field.h"
#include "data/GameConstants.h"
#include "engine/scene/Component.h"
#include "engine/sprites/AnimationLibrary.h"

#include <algorithm>
#include <cmath>

// Out at the nearest side that is open. What flies deep inside the rock is left alone: put back to
// a closed side, it would stand there in a column with all others.
void BounceOffWalls(Vec2& place, Vec2& velocity)
{
    constexpr float Reach = 0.1664f; // just more than half a tile
    const Field* field = Field::Instance();
    const auto isOpen = [](const Tile* tile) {
        return tile && (tile->IsPassable() || tile->IsHole);
    };
    const Tile* tile = field ? field->GetTile(place) : nullptr;
    if (!tile || isOpen(tile))
        return;
    const Vec2 centre = tile->Position(), out = place - centre;
    // Tries the side of one axis and changes nothing if the neighbouring tile there is closed.
    const auto putBack = [&](float Vec2::*axis) {
        const float way = out.*axis < 0 ? -1.0f : 1.0f;
        Vec2 beside = centre;
        beside.*axis += way * GameConstants::TileSize;
        if (!isOpen(field->GetTile(beside)))
            return false;
        place.*axis = centre.*axis + way * Reach;
        velocity.*axis *= -0.5f;
        return true;
    };
    // The axis with the larger offset leads to the nearest side. For an offset of (0.05, -0.1) the
    // side towards negative Y is tried first, then the one towards positive X.
    const bool isAcross = std::abs(out.X) > std::abs(out.Y);
    if (!putBack(isAcross ? &Vec2::X : &Vec2::Y))
        putBack(isAcross ? &Vec2::Y : &Vec2::X);
}

bool SpriteParticle::Advance(float seconds)
{
    _aliveTime += seconds;
    if (_aliveTime >= LifeTime)
        return false;
    if (_clip && !ShowFrame(seconds))
        return false;
    // The flag from the last step tells a lost carrier from one that never was, so EndsWithCarrier
    // ends a particle only after it has really been carried. Without that setting it goes on from
    // its last position.
    if (Carrier)
        Position = Carrier->Position() + Seat;
    else if (std::exchange(_isCarried, false) && EndsWithCarrier)
        return false;
    _isCarried = static_cast<bool>(Carrier);
    Fade();
    // With gravity, a height of 0 counts as fallen whatever VelocityV is, so a piece that is to be
    // thrown up must start above the floor.
    const bool isOnFloor = Gravity != 0 && Height <= 0;
    if (isOnFloor && !ShouldSlideOnFloor)
        return true; // it lies where it fell

    if (isOnFloor)
    {
        // A step of 1/60 second leaves 0.8 of the turning speed. The lower limit keeps steps
        // longer than 1/12 second from reversing it.
        RotationSpeed *= std::max(0.f, 1 - 12 * seconds);
        Drag += 3 * seconds;
        Rate *= std::max(0.f, 1 - 12 * seconds);
    }
    Grow(seconds);
    if (RotationSpeed > 1)
        Rotation += 2 * RotationSpeed * seconds;
    Move(seconds);
    if (Gravity != 0)
        Fall(seconds);
    return true;
}

void SpriteParticle::Play(const AnimationClip& clip, Collection& collection, float rate)
{
    _clip = &clip;
    _collection = &collection;
    Rate = rate > 0 ? rate : clip.Rate;
    ShowFrame(0);
}

bool SpriteParticle::ShowFrame(float seconds)
{
    _playedFrames += seconds * Rate;
    const int played = static_cast<int>(_playedFrames);
    // A clip of 8 frames at 16 a second ends after half a second, when the count of played frames
    // reaches 8.
    if (_clip->Repeats == ClipData::Repeat::Once && played >= std::ssize(_clip->Frames))
        return false;
    const auto frame = static_cast<std::size_t>(_clip->FrameAfter(played));
    Frame = &_collection->At(_clip->Frames[frame].SpriteId);
    return true;
}

// Covers the share of the remaining difference that this step has of the remaining time, which
// makes the change linear without storing a starting scale. From 1 to 2 in one second, steps of
// 0.25 give 1.25, then 1.25 + 0.75 / 3 = 1.5.
void SpriteParticle::Grow(float seconds)
{
    const float before = _aliveTime - seconds;
    for (const Growth& growth : Growths)
    {
        const float end = growth.Time + growth.Duration;
        const float left = end - std::max(before, growth.Time);
        const float passed = std::min(_aliveTime, end) - std::max(before, growth.Time);
        if (growth.Duration > 0 && passed > 0 && left > 0)
            Scale += (growth.Scale - Scale) * std::min(passed / left, 1.f);
    }
}

void SpriteParticle::Fade()
{
    // The full alpha is taken once, on the first step, so Tint must be set before that. With
    // FadeTime 1 and FadeDuration 0.5, half of it is left at 1.25 seconds.
    if (_fullAlpha < 0 && (FadeDuration > 0 || AppearTime > 0))
        _fullAlpha = Tint.A;
    if (AppearTime > 0 && _aliveTime < AppearTime)
        Tint.A = _fullAlpha * _aliveTime / AppearTime;
    else if (FadeDuration > 0 && _aliveTime >= FadeTime)
        Tint.A = _fullAlpha * std::max(0.f, 1 - (_aliveTime - FadeTime) / FadeDuration);
    else if (AppearTime > 0)
        Tint.A = _fullAlpha;
}

void SpriteParticle::Move(float seconds)
{
    VelocityH += Force * seconds;
    const float speed = VelocityH.Length();
    if (speed < 1e-5f)
        return;
    // Drag takes off speed, not a share of it: 2 with a drag of 3 becomes 1.7 after 0.1 seconds.
    // It stops at zero instead of turning back.
    VelocityH *= std::max(0.f, speed - Drag * seconds) / speed;
    Position += VelocityH * seconds;
    if (ShouldCollideWithWall)
        BounceOffWalls(Position, VelocityH);
}

void SpriteParticle::Fall(float seconds)
{
    constexpr float SinkingSpeed = -1.3f, SinkingGravity = -0.01f;
    VelocityV += Gravity * seconds;
    Height += VelocityV * seconds;
    if (Height <= 0 && !_isOnHoleTile)
    {
        const Field* field = Field::Instance();
        const Tile* tile = field ? field->GetTile(Position) : nullptr;
        _isOnHoleTile = tile && tile->IsHole;
        if (_isOnHoleTile)
        {
            VelocityV = SinkingSpeed;
            Gravity = SinkingGravity;
        }
        else
            Height = VelocityV = 0;
    }
    // For a particle with gravity this replaces whatever Order the caller has set.
    Order = Height > 0.5f ? OrderInAir : OrderOnFloor;
}

float SpriteParticle::ShownScale() const
{
    // Height 0 shows the plain scale, 1 doubles it, 2 and more triple it, and at -1 nothing is
    // left.
    return Gravity != 0 ? Scale * std::clamp(Height + 1, 0.f, 3.f) : Scale;
}
