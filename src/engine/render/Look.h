// The material of one renderer, with values of its own that leave the shared material alone.
#pragma once

#include "engine/core/Json.h"
#include "engine/render/gpu/Material.h"

#include <memory>
#include <vector>

class Reading;

class Look
{
public:
    Look() : Look(Material::Shared("Plain")) {}
    Look(std::shared_ptr<const Material> material) : _material(std::move(material)) {}
    Look(std::string_view shader) : Look(Material::Shared(shader)) {}

    const Material& GetMaterial() const { return *_material; }
    void SetMaterial(std::shared_ptr<const Material> material) // its own values stay
    {
        _material = std::move(material);
    }

    bool Has(ShaderInput input) const { return _material->Has(input); }
    Color Value(ShaderInput input) const; // its own, or else the material's
    float Number(ShaderInput input) const { return Value(input).R; }
    void Set(ShaderInput input, Color value);
    void Set(ShaderInput input, float number) { Set(input, Color{number, 0, 0, 0}); }
    void Set(ShaderInput input, Vec2 vector) { Set(input, Color{vector.X, vector.Y, 0, 0}); }
    void Set(ShaderInput input, std::shared_ptr<const Texture> texture);

    // For the Canvas.
    bool HasOwnValues() const { return !_values.empty(); }
    void AppendValues(std::vector<Color>& row) const;
    const Texture* TextureAt(std::size_t place) const;

private:
    template <class T> struct Own
    {
        ShaderInput Name;
        T Value;
    };

    std::shared_ptr<const Material> _material;
    std::vector<Own<Color>> _values;
    std::vector<Own<std::shared_ptr<const Texture>>> _textures;
};

// In templates: the name of a shader, or { "material": "Relief", "_Brightness": 2 }.
void Read(const Json& json, Look& look, Reading& reading);
void Write(const Look& look, JsonWriter& json);
