/*
 * Decides for the other effects whether they show, how many pieces they get and which object they
 * hang on. It also makes the two keepers of particles on first use, under the object that Parent()
 * finds. Throw draws on all but the level check: it thins the count, fetches the manager and fills
 * in one particle for each piece.
 */
#include "battle/effects/EffectTools.h"

#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "data/GameConstants.h"
#include "data/options/OptionManager.h"
#include "engine/program/Program.h"

using GameConstants::MoveMultiplier;

bool EffectTools::Shows(int level) { return OptionManager::ParticleLevel() >= level; }

int EffectTools::Thinned(int count)
{
    constexpr float Least = 0.25f; // of them; what is left of a whole one comes by chance
    const float throng = Units::Throng();
    // In a full throng 10 pieces become 2.5; a random share is added before cutting off the
    // fraction, so it is 2 or 3. Without a throng the count stays exact.
    return throng > 0 ? static_cast<int>(static_cast<float>(count) * Lerp(1.f, Least, throng) +
                                         Range(0, 1))
                      : count;
}

Object* EffectTools::Parent()
{
    if (Field* field = Field::Instance())
        return &field->GetObject();
    // Without a field, effects hang on the screen; with no program either there is null, which
    // callers must expect.
    return Program::Instance() ? &Program::Instance()->GetWorld().Screen() : nullptr;
}

// What keeps many effects of one kind is made when the first is asked for.
template <class T> static T* Keeper()
{
    if (!T::Instance())
        if (Object* parent = EffectTools::Parent())
            parent->AddChild(std::string(NameOfClass<T>())).template Add<T>();
    // Read again, as adding the component is expected to set the instance. Without a parent it is
    // still null, and the next call tries anew.
    return T::Instance();
}

ParticleManager* EffectTools::Particles() { return Keeper<ParticleManager>(); }
ParticleSystemController* EffectTools::Systems() { return Keeper<ParticleSystemController>(); }

void EffectTools::Throw(Vec2 place, const Piece& piece, const EffectManager::Spray& spray,
                        bool wallCollision)
{
    ParticleManager* particles = Particles();
    const float speed = spray.Speed > 0 ? spray.Speed : piece.Speed;
    // Thinned involves chance, so it is asked once, at the start.
    for (int i = Thinned(spray.Count); particles && i > 0; --i)
    {
        // A Last of 0 means a single picture whose name has no number.
        const std::string sprite =
            piece.Last > 0 ? fmt::format("{}{}", piece.Sprite, Within(piece.First, piece.Last))
                           : std::string(piece.Sprite);
        SpriteParticle& one = particles->GetParticle(sprite, Scatter(place, piece.Spread));
        one.IsLit = piece.IsLit;
        one.VelocityH = DirectionOf(spray) * (Vary(piece.SpeedVariance) * speed * MoveMultiplier);
        one.Drag = piece.Drag;
        one.Height = 1;
        one.VelocityV = Vary(piece.RiseVariance) * piece.Rise * MoveMultiplier;
        one.Gravity = GravityOfPieces;
        one.LifeTime = Vary(piece.LifeTimeVariance) * piece.LifeTime;
        one.Rotation = Range(0, 360);
        one.RotationSpeed = Range(-piece.Spin, piece.Spin);
        one.ShouldSlideOnFloor = piece.Slides;
        one.ShouldCollideWithWall = wallCollision;
        // Counted back from this piece's own varied lifetime, so that fade and life end together:
        // 2 seconds with a fade of 0.5 start it at 1.5. LifeTime must be set before.
        one.FadeTime = one.LifeTime - piece.FadeTime;
        one.FadeDuration = piece.FadeTime;
    }
}
