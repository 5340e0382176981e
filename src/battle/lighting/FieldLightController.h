// Lights the battlefield. A scene adds it once, anywhere in the battle; it follows the field that
// lives.
//
// It paints a map of light: the tileset's ambient colour, and a pool for each FieldLight. What the
// light shines on has a material that looks it up, whatever its order:
//     "Ground"       floors, walls, decals: all of the dark
//     "Battlefield"  units, traps, decorations: half of it, as _Darkness says
//     "Fluid"        as _Darkness says; 0 for what glows by itself
// Everything else (effects, bars, numbers, the interface) is as bright as it was painted; what has
// one of these materials outside the battlefield sets _Darkness to 0. Light
// that is added to the picture has the orders 2, above the floor, and 15, above objects.
#pragma once

#include "battle/lighting/FieldLight.h"
#include "engine/render/gpu/RenderTexture.h"
#include "engine/scene/Single.h"

#include <array>

class FieldLightController : public Component, public Single<FieldLightController>
{
public:
    // The light atlas holds the shadows of each light in a square of its own.
    static constexpr int TextureSize = 4096, ItemSize = 256; // texels, 100 a unit
    static constexpr int ItemCountX = TextureSize / ItemSize, ItemCountY = ItemCountX;
    static constexpr int TotalItemCount = ItemCountX * ItemCountY; // more lights aren't seen
    static constexpr int OrderAboveFloor = 2, OrderAboveObject = 15;

    ~FieldLightController() override;

    const std::shared_ptr<RenderTexture>& LightTexture() const { return _atlas; }
    const std::shared_ptr<RenderTexture>& LightMap() const { return _map; }
    Rect LightArea() const { return _area; } // of the map, in the world

    // What the last frame has cost.
    struct Work
    {
        int Lights = 0;         // that some camera saw
        int RebuiltShadows = 0; // of them
        int DrawCalls = 0;
        std::size_t Bytes = 0; // sent to the graphics card
    };
    const Work& LastWork() const { return _work; }

    static void Describe(Fields&) {}
    void LateUpdate() override; // does the whole work of a frame

protected:
    void Awake() override;
    LatePhase Phase() const override { return LatePhase::Lights; }
    void OnDisable() override;

private:
    class Glow; // draws what is added to the picture

    void Follow(Field& field);
    bool GiveItem(FieldLight& light);
    int EmptySlot() const; // -1: none
    bool Holds(int item, const FieldLight& light) const;
    Rect SeenArea() const;
    void PaintShadows(const std::vector<FieldLight*>& changed);
    void PaintMap();
    void Paint(const Affine& view, RenderTexture& into);
    void AddPool(Canvas& canvas, const FieldLight::Pool& pool, Color tint, float adds) const;
    void ShowMap(std::shared_ptr<const Texture> map, const Rect& area) const;

    Ref<Field> _field;
    std::array<Ref<FieldLight>, TotalItemCount> _items;
    std::shared_ptr<RenderTexture> _atlas, _map;
    std::shared_ptr<Material> _material;
    Rect _area;
    std::vector<FieldLight::Pool> _pools; // as they are on the map
    Canvas _canvas;                       // keeps its memory
    double _nextFlicker = 0;
    Work _work;
};
