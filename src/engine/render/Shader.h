// How the pixels of a sprite get their colour. Shaders are known by name, and so are their inputs.
#pragma once

#include "engine/core/Color.h"

#include <string>
#include <string_view>
#include <vector>

// The name of an input, looked up once: static const ShaderInput TintColor("_TintColor");
class ShaderInput
{
public:
    ShaderInput(std::string_view name);
    ShaderInput(const char* name) : ShaderInput(std::string_view(name)) {}
    std::string_view Name() const;
    bool operator==(const ShaderInput&) const = default;

private:
    int _id;
};

class Shader
{
public:
    enum class Blend {
        Over,     // light that is added carries no alpha
        Multiply, // darkens or tints what is there
        Erase,    // takes away what is there
        Replace
    };

    struct Value
    {
        ShaderInput Name;
        Color Default; // a number is its R, a vector R, G, B, A
    };

    struct Definition
    {
        std::string_view Name;
        std::vector<Value> Values;
        std::vector<ShaderInput> Textures;
        std::string_view Source; // a function `vec4 Paint()`; ShaderSources.cpp tells what it knows
        Blend Blending = Blend::Over;
        int Rim = 0; // texels that it paints around a sprite's own picture
        bool SeesBackground = false;
    };

    // None if there is no such shader.
    static const Shader* Find(std::string_view name);
    static const Shader& Plain(); // the picture, tinted

    const std::string_view& Name() const { return _definition.Name; }
    const std::vector<Value>& Values() const { return _definition.Values; }
    const std::vector<ShaderInput>& Textures() const { return _definition.Textures; }
    int PlaceOfValue(ShaderInput input) const; // -1: it has none such
    int PlaceOfTexture(ShaderInput input) const;
    Blend Blending() const { return _definition.Blending; }
    int Rim() const { return _definition.Rim; }
    bool SeesBackground() const { return _definition.SeesBackground; }

    struct Program; // what the graphics card makes of it
    const Program& Compiled() const;

private:
    explicit Shader(const Definition& definition) : _definition(definition) {}

    const Definition& _definition;
    mutable const Program* _program = nullptr;
};

// In ShaderSources.cpp.
const std::vector<Shader::Definition>& AllShaders();
extern const std::string_view ShaderFunctions; // that all of them may call
