/*
 * Keeps the particles in the order they were made, advances them once a frame and rebuilds the
 * quads of the layers from those still alive. A layer serves one order and one kind of lighting;
 * it is made when first needed, then kept and refilled.
 */
#include "battle/effects/ParticleManager.h"

#include "engine/render/Renderer.h"
#include "engine/sprites/Collection.h"

class ParticleManager::Layer : public Renderer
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
            Affine::From(particle.Position, particle.Rotation, Vec2{scale, scale});
        const Rect bounds = matrix.BoundsOf(particle.Frame->Place);
        // The first quad sets the bounds alone, so the cleared rectangle has no part in them. This
        // must be asked before the quad is added.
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

SpriteParticle& ParticleManager::GetParticle(std::string_view sprite, Vec2 place)
{
    // At 350 the oldest is dropped, however much of its life is left.
    if (_aliveParticles.size() >= MAX_PARTICLE_COUNT)
        _aliveParticles.pop_front();
    Collection& collection = Collection::Get("InGame");
    SpriteParticle& particle = _aliveParticles.emplace_back();
    particle.Frame = &collection.At(collection.Show(sprite));
    particle.Position = place;
    return particle;
}

ParticleManager::Layer& ParticleManager::LayerOf(const SpriteParticle& particle)
{
    // Doubling leaves room for the lighting: order 11 gives 22 unlit and 23 lit. As a reference to
    // the map's entry, it also stores the new layer.
    Layer*& layer = _layers[particle.Order * 2 + particle.IsLit];
    if (!layer)
    {
        layer = &GetObject().AddChild("Layer").Add<Layer>(particle.Order, particle.IsLit);
        // Quads are in world coordinates, so the parent's offset must be undone.
        layer->GetTransform().SetPosition({});
        layer->GetTransform().SetDepth(particle.IsLit ? 0 : -0.01f); // flashes before debris
    }
    return *layer;
}

void ParticleManager::LateUpdate()
{
    // The test itself moves each particle, so it must run just once for each in a frame.
    std::erase_if(_aliveParticles,
                  [](SpriteParticle& one) { return !one.Advance(Time::Game.Delta); });
    // Layers left without particles are cleared too, or they would go on showing their last
    // pictures.
    for (auto& [order, layer] : _layers)
        layer->Clear();
    for (const SpriteParticle& particle : _aliveParticles)
        LayerOf(particle).Show(particle);
}
