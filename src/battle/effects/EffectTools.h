// What effects are put together of. For the sources of EffectManager, and for nobody else.
#pragma once

#include "battle/effects/EffectManager.h"
#include "battle/effects/particles/ParticleManager.h"
#include "battle/effects/particles/ParticleSystemController.h"
#include "engine/math/Looks.h"

namespace EffectTools
{
constexpr int Some = 1, All = 2; // levels of effects
bool Shows(int level);
// In a throng less of it bursts and smokes, so that one still sees who is there.
int Thinned(int count);

Object* Parent();             // effects belong to the battle, or on a map to its screen
ParticleManager* Particles(); // none: nobody could see them
ParticleSystemController* Systems();

inline float Range(float least, float most) { return Looks::Random().Range(least, most); }
inline int Within(int least, int most) { return Looks::Random().Within(least, most); }
inline float Vary(float variance) { return 1 + Range(-variance, variance); }
inline Vec2 Scatter(Vec2 place, float reach)
{
    return place + Vec2{Range(-reach, reach), Range(-reach, reach)};
}

// Pieces that are thrown up, fall, slide and fade.
struct Piece
{
    std::string_view Sprite; // its numbered pictures begin like this; without them the only one
    int First = 0, Last = 0;
    float Speed = 1, SpeedVariance = 0.3f;
    float Rise = 1, RiseVariance = 0.3f;
    float LifeTime = 3, LifeTimeVariance = 0.2f; // seconds, and a share of them
    float Spin = 500;
    float FadeTime = 0.3f;
    float Drag = 1;
    float Spread = 0.1f;
    bool Slides = true, IsLit = true;
};
void Throw(Vec2 place, const Piece& piece, const EffectManager::Spray& spray,
           bool wallCollision = true);
inline constexpr float GravityOfPieces = -25;

// One of the spray's ways.
inline Vec2 DirectionOf(const EffectManager::Spray& spray)
{
    return spray.Direction.Normalized().Turned(Range(-spray.Angle, spray.Angle) / 2);
}
} // namespace EffectTools
