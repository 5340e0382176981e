// A shader with values for its inputs, shared by all who look alike.
#pragma once

#include "engine/render/gpu/Shader.h"
#include "engine/render/gpu/Texture.h"

#include <memory>

class Material
{
public:
    explicit Material(const Shader& shader);

    // The one that all share who ask for this shader; an unknown one is logged and answered with
    // the plain one.
    static const std::shared_ptr<Material>& Shared(std::string_view shader);

    const Shader& GetShader() const { return *_shader; }
    bool Has(ShaderInput input) const;

    // Of an input that it lacks, the value is 0, and setting it changes nothing.
    Color Value(ShaderInput input) const;
    float Number(ShaderInput input) const { return Value(input).R; }
    void Set(ShaderInput input, Color value);
    void Set(ShaderInput input, float number) { Set(input, Color{number, 0, 0, 0}); }
    void Set(ShaderInput input, Vec2 vector) { Set(input, Color{vector.X, vector.Y, 0, 0}); }
    void Set(ShaderInput input, std::shared_ptr<const Texture> texture);

    const std::vector<Color>& Values() const { return _values; } // in the order of the shader
    const std::vector<std::shared_ptr<const Texture>>& Textures() const { return _textures; }

private:
    const Shader* _shader;
    std::vector<Color> _values;
    std::vector<std::shared_ptr<const Texture>> _textures;
};
