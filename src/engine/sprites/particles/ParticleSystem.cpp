/*
 * Emits, moves and draws particles. Each LateUpdate first advances those that fly, then emits the
 * bursts and the steady flow that fall into the frame's time; Draw and LocalBounds only read the
 * result. Positions are in the world, or in the object's space if MovesWithObject is set, so code
 * that handles them has to ask which. A particle's end may set off the bursts of another system
 * through _whenOneEnds.
 */
#include "engine/sprites/particles/ParticleSystem.h"

#include "engine/scene/Template.h"
#include "engine/scene/Time.h"

COMPONENT(ParticleSystem, Renderer, _emitter, _playsAtOnce, _whenOneEnds);

void ParticleSystem::OnEnable()
{
    Renderer::OnEnable();
    // Seeding with the object's number at every enabling makes the same rolls come again; a roll
    // added or moved in MakeParticle changes all that follow.
    _random = Random(static_cast<std::int32_t>(GetObject().Number()));
    _particles.clear();
    _time = _due = 0;
    _isEmitting = _playsAtOnce;
}

// ------------------------------------------------------------------------------------- emitting

void ParticleSystem::Play()
{
    for (ParticleSystem* system : GetObject().GetAllInChildren<ParticleSystem>())
    {
        system->_time = system->_due = 0;
        system->_isEmitting = true;
    }
}

Vec2 ParticleSystem::PickPlace()
{
    switch (_emitter.Shape)
    {
    case Emitter::Area::Point:
        return {};
    case Emitter::Area::Disc:
        return _random.InUnitDisc() * _emitter.ShapeSize * 0.5f;
    case Emitter::Area::Box:
        const float x = _random.Range(-0.5f, 0.5f);
        return Vec2{x, _random.Range(-0.5f, 0.5f)} * _emitter.ShapeSize;
    }
    return {};
}

Particle ParticleSystem::MakeParticle()
{
    Particle particle;
    const float halfAngle = _emitter.SpreadAngle / 2;
    particle.Position = PickPlace();
    const float direction = _emitter.Direction + _random.Range(-halfAngle, halfAngle);
    particle.Velocity = Vec2{Pick(_emitter.Speed), 0}.Turned(direction);
    const float size = Pick(_emitter.Size);
    particle.StartSize = {size, size};
    particle.Drag = _emitter.Drag;
    particle.Rotation = Pick(_emitter.Rotation);
    particle.AngularVelocity = Pick(_emitter.Spin);
    particle.StartColor = _emitter.Colors.At(_random.Range(0, _emitter.Colors.All.back().Time));
    particle.Lifetime = Pick(_emitter.Lifetime);
    particle.Seed = static_cast<std::uint32_t>(_random.Next());
    // Out in the world the object's matrix is applied once, at birth, so later moves of the object
    // leave the particle alone. The length of the X axis serves as the scale for both sides.
    if (!_emitter.MovesWithObject)
    {
        const Affine& matrix = GetTransform().Matrix();
        particle.Position = matrix.Apply(particle.Position);
        particle.Velocity = matrix.ApplyDirection(particle.Velocity);
        particle.StartSize *= matrix.X.Length();
    }
    return particle;
}

void ParticleSystem::Emit(const Particle& particle)
{
    if (static_cast<int>(_particles.size()) < _emitter.Most)
        _particles.push_back(particle);
}

void ParticleSystem::Emit(int count)
{
    for (int i = 0; i < count; ++i)
        Emit(MakeParticle());
}

void ParticleSystem::Emit(int count, Vec2 place, Color color)
{
    // MakeParticle has already placed the particle around the object, so only the way from there
    // to the place is added: with the object at (3, 0) and the place at (5, 1), a particle born at
    // (3.2, 0) moves to (5.2, 1).
    const Vec2 centre = _emitter.MovesWithObject ? Vec2{} : Position();
    const Vec2 way = (_emitter.MovesWithObject ? GetTransform().ToLocal(place) : place) - centre;
    for (int i = 0; i < count; ++i)
    {
        Particle particle = MakeParticle();
        particle.Position += way;
        particle.StartColor = particle.StartColor * color;
        Emit(particle);
    }
}

void ParticleSystem::EmitInTime(float from, float to)
{
    // The range is half open, so a burst on the border of two frames goes off once.
    for (const Emitter::Burst& burst : _emitter.Bursts)
        if (burst.Time >= from && burst.Time < to)
            Emit(static_cast<int>(std::lround(Pick(burst.Count))));
    // The fraction is carried on: at a rate of 10 and frames of 0.016 s, 0.16 is added each time,
    // and the seventh frame reaches 1.12, emits one and keeps 0.12.
    _due += (to - from) * _emitter.Rate;
    const int count = static_cast<int>(_due);
    _due -= static_cast<float>(count);
    Emit(count);
}

// --------------------------------------------------------------------------------------- flying

void ParticleSystem::LateUpdate()
{
    const float seconds = _emitter.IsInRealTime ? Time::Real.Delta : Time::Game.Delta;
    // Comes before emitting, so that new particles are first drawn at age 0, and before the
    // return, so that old ones fly on after emission has ended.
    Advance(seconds);
    if (!_isEmitting || seconds <= 0)
        return;

    // The lower limit keeps fmod from dividing by 0. With a duration of 1, _time at 0.95 and a
    // frame of 0.1, it emits for 0.95 to 1, sets _time to 0.05 and, if it loops, emits for 0 to
    // 0.05.
    const float end = _time + seconds, duration = std::max(_emitter.Duration, 0.01f);
    EmitInTime(_time, std::min(end, duration));
    _time = end;
    if (end < duration)
        return;
    _isEmitting = _emitter.Loops;
    _time = std::fmod(end, duration);
    if (_isEmitting)
        EmitInTime(0, _time);
}

void ParticleSystem::Advance(float seconds)
{
    for (Particle& particle : _particles)
    {
        particle.Age += seconds;
        particle.Velocity += _emitter.Gravity * seconds;
        // Without the limit, a drag of 2 over 0.6 s would give -0.2 and turn the particle round.
        particle.Velocity *= std::max(0.f, 1 - particle.Drag * seconds);
        particle.Position += particle.Velocity * seconds;
        particle.Rotation += particle.AngularVelocity * seconds;
    }
    // Places are only gathered during the erasing, because emitting may push into the very vector
    // that erase_if is walking.
    std::vector<Vec2> ends;
    std::erase_if(_particles, [&](const Particle& particle) {
        const bool isOver = particle.Age >= particle.Lifetime;
        if (isOver && _whenOneEnds)
            ends.push_back(_emitter.MovesWithObject ? GetTransform().ToWorld(particle.Position)
                                                    : particle.Position);
        return isOver;
    });
    for (const Vec2 place : ends) // the other one may be this one
        for (const auto& burst : _whenOneEnds->_emitter.Bursts)
            _whenOneEnds->Emit(static_cast<int>(std::lround(Pick(burst.Count))), place, {});
}

// -------------------------------------------------------------------------------------- drawing

const SpriteFrame* ParticleSystem::FrameOf(const Particle& particle) const
{
    const auto& sprites = _emitter.Sprites;
    if (sprites.empty())
        return nullptr;
    const SerializedSprite& sprite = sprites[particle.Seed % sprites.size()];
    return sprite.IsNonEmpty() ? &sprite.Frame() : nullptr;
}

static constexpr Rect Pixel = {{-0.005f, -0.005f}, {0.005f, 0.005f}};

// Takes the diagonal, so that a picture fits at any rotation: 0.3 by 0.4 counts as 0.5.
float ParticleSystem::LongestSide() const
{
    float longest = Pixel.Size().X;
    for (const SerializedSprite& sprite : _emitter.Sprites)
        if (sprite.IsNonEmpty())
            longest = std::max(longest, sprite.Frame().Place.Size().Length());
    return longest;
}

Rect ParticleSystem::LocalBounds() const
{
    if (_particles.empty())
        return {};
    Rect bounds{_particles[0].Position, _particles[0].Position};
    float largest = 0;
    for (const Particle& particle : _particles)
    {
        bounds = bounds.Joined({particle.Position, particle.Position});
        largest = std::max({largest, particle.StartSize.X, particle.StartSize.Y});
    }
    float growth = 1;
    for (const auto& key : _emitter.SizeOverLife.All)
        growth = std::max(growth, key.Value);
    // The whole diagonal is added, not half, which leaves room for a picture whose origin lies at
    // its edge: diagonal 0.5, largest start size 2 and growth 1.5 give a margin of 1.5.
    bounds = bounds.Grown(LongestSide() * largest * growth);
    return _emitter.MovesWithObject ? bounds : GetTransform().Matrix().Inverse().BoundsOf(bounds);
}

void ParticleSystem::Draw(Canvas& canvas)
{
    const Affine toWorld = _emitter.MovesWithObject ? GetTransform().Matrix() : Affine{};
    for (const Particle& particle : _particles)
    {
        const float age = particle.Age / particle.Lifetime;
        const Vec2 size = particle.StartSize * _emitter.SizeOverLife.At(age);
        float rotation = particle.Rotation, length = 1;
        // Only the picture's X is lengthened, which points along the velocity when Rotation is 0:
        // speed 4 and Stretch 0.25 double it.
        if (_emitter.PointsAhead)
        {
            rotation += particle.Velocity.Angle();
            length += particle.Velocity.Length() * _emitter.Stretch;
        }
        const Affine matrix =
            toWorld * Affine::From(particle.Position, rotation, {size.X * length, size.Y});
        const Color color = particle.StartColor * _emitter.ColorOverLife.At(age) * GetColor();
        const SpriteFrame* frame = FrameOf(particle);
        Use(canvas, frame ? *frame->Page : Texture::White());
        canvas.AddQuad(matrix, frame ? frame->Place : Pixel,
                       frame ? frame->Uv : Canvas::WholeTexture, color);
    }
}
