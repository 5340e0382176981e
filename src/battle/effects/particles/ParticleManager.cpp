/*
 * Holds sprite particles in one queue, ages them each frame and hands the survivors to child
 * renderers. GetParticle and PlayClip append a particle and return it for the caller to fill in.
 * LateUpdate then advances each one, drops those that are over and rebuilds the quads of the
 * layers from nothing. A layer is made on first use, one for each pair of order and lighting, and
 * is kept for later frames.
 */
#include "battle/effects/particles/ParticleManager.h"

#include "engine/render/Renderer.h"
#include "engine/sprites/AnimationLibrary.h"

class ParticleKeeper::Layer : public Renderer
{
public:
    static void Describe(Fields&) {}
    void Init(int order, bool isLit)
    {
        SetOrder(order);
        if (isLit)
            GetLook() = Look("Battlefield");
    }
    void Clear()
    {
        _quads.clear();
        _bounds = {};
    }
    void Show(const SpriteParticle& particle)
    {
        const float scale = particle.ShownScale();
        const Affine matrix =
            Affine::From(particle.Position, particle.Rotation, particle.Stretch * scale);
        const Rect bounds = matrix.BoundsOf(particle.Frame->Place);
        // The first quad sets the bounds outright, so the cleared rectangle never takes part in a
        // join.
        _bounds = _quads.empty() ? bounds : _bounds.Joined(bounds);
        _quads.push_back({matrix, particle.Frame, particle.Tint});
    }
    Rect LocalBounds() const override { return _bounds; }
    void Draw(Canvas& canvas) override
    {
        for (const Quad& quad : _quads)
        {
            Use(canvas, *quad.Frame->Page);
            canvas.AddQuad(quad.Matrix, quad.Frame->Place, quad.Frame->Uv, quad.Tint);
        }
    }

private:
    struct Quad
    {
        Affine Matrix; // to the world, where the layer itself stands at the origin
        const SpriteFrame* Frame;
        Color Tint;
    };
    std::vector<Quad> _quads;
    Rect _bounds;
};

SpriteParticle& ParticleKeeper::Add(Vec2 place)
{
    // Makes room before adding, so the queue never grows past the limit. A reference to the
    // dropped particle is dead from here on.
    if (_aliveParticles.size() >= MAX_PARTICLE_COUNT)
        _aliveParticles.pop_front();
    SpriteParticle& particle = _aliveParticles.emplace_back();
    particle.Position = place;
    return particle;
}

SpriteParticle& ParticleKeeper::GetParticle(std::string_view sprite, Vec2 place)
{
    // "fill", or "UI/coin" of another collection
    const std::size_t slash = sprite.find('/');
    const bool isPath = slash != sprite.npos;
    // "UI/coin" takes "coin" from the collection "UI"; a bare "fill" is looked up in "InGame".
    Collection& collection = Collection::Get(isPath ? sprite.substr(0, slash) : "InGame");
    SpriteParticle& particle = Add(place);
    particle.Frame = &collection.At(collection.Show(isPath ? sprite.substr(slash + 1) : sprite));
    return particle;
}

SpriteParticle* ParticleKeeper::PlayClip(std::string_view name, Vec2 place, float rate)
{
    constexpr float Endless = 1e9f; // it ends with its clip
    const AnimationLibrary* library = AnimationLibrary::Find("InGame/Effects");
    const AnimationClip* clip = library ? library->Get(name) : nullptr;
    if (!clip)
    {
        if (_missing.insert(std::string(name)).second)
            LogWarning("[EffectManager] there is no clip '{}'", name);
        return nullptr;
    }
    SpriteParticle& particle = Add(place);
    particle.Play(*clip, library->GetCollection(), rate);
    particle.Order = SpriteParticle::OrderInAir;
    particle.LifeTime = Endless;
    return &particle;
}

void ParticleKeeper::EndOn(const Component& carrier)
{
    std::erase_if(_aliveParticles, [&](const SpriteParticle& one) {
        return one.EndsWithCarrier && one.Carrier.Get() == &carrier;
    });
}

ParticleKeeper::Layer& ParticleKeeper::LayerOf(const SpriteParticle& particle)
{
    // Order and lighting share one key: order 9 gives 18 unlit and 19 lit, order 11 gives 22 and
    // 23, so no two pairs meet.
    Layer*& layer = _layers[particle.Order * 2 + particle.IsLit];
    if (!layer)
    {
        layer = &GetObject().AddChild("Layer").Add<Layer>(particle.Order, particle.IsLit);
        layer->GetObject().SetLayer(GetObject().Layer());
        layer->GetTransform().SetPosition({});
        layer->GetTransform().SetDepth(particle.IsLit ? 0 : -0.01f); // flashes before debris
    }
    return *layer;
}

void ParticleKeeper::LateUpdate()
{
    // The larger step keeps real-time particles going while game time stands still, and keeps them
    // from lagging when it runs faster.
    const float real = std::max(Time::Real.Delta, Time::Game.Delta);
    std::erase_if(_aliveParticles, [&](SpriteParticle& one) {
        return !one.Advance(one.IsRealTime ? real : Time::Game.Delta);
    });
    // Layers without a particle in this frame must be cleared too, or they would go on drawing
    // their last quads.
    for (auto& [order, layer] : _layers)
        layer->Clear();
    for (const SpriteParticle& particle : _aliveParticles)
        LayerOf(particle).Show(particle);
}
