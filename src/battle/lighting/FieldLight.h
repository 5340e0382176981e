// A light on the battlefield: a pool of colour on the ground, cut off by walls. The
// FieldLightController draws all that are on.
#pragma once

#include "battle/lighting/LightShadow.h"
#include "battle/lighting/ShadowSprite.h"
#include "engine/scene/Component.h"
#include "engine/sprites/SerializedSprite.h"

class Field;
class FieldLightParticle;
class ShadowCaster;
class Tile;

class FieldLight : public Component
{
public:
    static constexpr float SegmentSize = 1.28f; // units: no light shines farther
    MEMBER_ENUM(SpriteType, Default, Override, None);
    MEMBER_ENUM(AdditiveLayerType, AboveFloor, AboveObject);

    ~FieldLight() override;

    // Units. Its picture is so wide and high, so half of it is as far as one sees it shine.
    float Radius() const { return _radius; }
    void SetRadius(float radius);
    float Reach() const { return _useParticle ? SegmentSize : _radius / 2; } // of its shadows
    Color GetColor() const { return _color; }
    void SetColor(Color color) { _color = color; }
    void SetVisibleOnAbyss(bool isVisible);

    // Lays its colour over what is there as well, which then glows.
    void SetAdditive(Color color, float intensity, AdditiveLayerType layer);

    // Beside its own size and colour, for whatever flashes and flickers.
    void SetLightScale(float scale) { _lightScale = scale; }
    void SetLightColor(Color color) { _lightColor = color; }

    // Rounds of light that fly about in it, such as flames.
    bool AddLightParticle(FieldLightParticle& particle); // false: it takes none
    void RemoveLightParticle(FieldLightParticle& particle);

    // ---------------------------------------------------------------------- for the controller

    static const std::vector<FieldLight*>& All(); // that are on, in the order of switching on

    // What moves about near lights, gathered once a frame.
    struct Surroundings
    {
        struct Unit
        {
            const ShadowCaster* Who;
            Vec2 Place;
        };
        std::vector<Unit> Units;
        bool HaveUnitsMoved = true; // looked at a dozen times a second: each new map costs
        std::vector<std::vector<Vec2>> MovingWalls; // the centres of their cells, by platform
    };

    void OnTerrainUpdate(const Tile& tile);
    void ForgetShadows() { _isDirty = true; }
    void Flicker();
    bool Update(const Field& field, const Surroundings& around); // whether its shadows have changed

    const Mesh& ShadowMesh() const { return _mesh; }
    const std::vector<ShadowSprite>& StaticShadows() const { return _staticShadows; }
    const std::vector<ShadowSprite>& UnitShadows() const { return _unitShadows; }

    // A round of light as it is seen on the ground, inside the shadows of its light.
    struct Pool
    {
        Vec2 Light, Place; // where the shadows have their centre, and the round its own
        float Radius;
        Color Tint;
        Color Glow; // alpha 0: none
        AdditiveLayerType GlowLayer;
        SerializedSprite Picture; // none: a plain round
        int Item;                 // where its shadows are

        bool operator==(const Pool&) const = default;
    };
    void AppendPools(std::vector<Pool>& pools) const;

    int Item = -1; // its place in the light atlas, if the controller agrees

    static void Describe(Fields& field);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    static constexpr std::size_t MostNewUnitShadows = 10;

    Vec2 PixelPerfectCenter(const Field& field) const;
    Vec2 LightPosition() const; // of the flames that fly in it, if there are any
    void FindWallsInRange(const Field& field);
    bool FindMovingWallsInRange(const Surroundings& around);
    void BuildShadow();
    bool FindUnitShadows(const std::vector<Surroundings::Unit>& units);

    float _radius = 0.64f;
    Color _color;
    bool _useFlicker = false;
    float _flickerScale = 0.1f; // by how much it may shrink
    bool _useAdditiveLight = false;
    float _additiveIntensity = 0.1f;
    AdditiveLayerType _additiveLayer = AdditiveLayerType::AboveFloor;
    SpriteType _lightSpriteType = SpriteType::Default;
    SerializedSprite _lightSprite;
    bool _visibleOnAbyss = false;
    bool _castToMovingWall = true, _castToObstacles = true, _castToUnits = true;
    bool _useParticle = false;

    float _lightScale = 1, _flicker = 1;
    Color _lightColor;
    std::vector<Ref<FieldLightParticle>> _particles;

    bool _isDirty = true;
    Vec2 _center;
    LightShadow::Block _walls;
    std::vector<std::vector<Vec2>> _movingWalls; // near it, as they stood when it was last drawn
    LightShadow _shadow;                         // of both
    Mesh _mesh;
    std::vector<ShadowSprite> _staticShadows, _unitShadows;
    std::vector<std::int64_t> _unitsWithShadow; // numbers of their objects
};
