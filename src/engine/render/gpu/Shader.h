// How the pixels of a sprite get their colour. Shaders are known by name, and so are their inputs.
#pragma once

#include "engine/core/Enum.h"
#include "engine/math/Color.h"

#include <memory>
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
    // Over: light that is added carries no alpha. Multiply darkens or tints what is there, Erase
    // takes it away.
    MEMBER_ENUM(Blend, Over, Multiply, Erase, Replace);

    struct Value
    {
        ShaderInput Name;
        Color Default; // a number is its R, a vector R, G, B, A
    };

    // Reads shaders/NAME.glsl of the resources when it is first asked for; there stands how such a
    // file looks. None if there is no such file. A faulty one throws an error.
    static const Shader* Find(std::string_view name);
    static const Shader& Plain(); // the picture, tinted; always there

    const std::string& Name() const { return _name; }
    const std::vector<std::string>& Parts() const { return _parts; } // that it includes
    const std::vector<Value>& Values() const { return _values; }
    const std::vector<ShaderInput>& Textures() const { return _textures; }
    int PlaceOfValue(ShaderInput input) const; // -1: it has none such
    int PlaceOfTexture(ShaderInput input) const;
    Blend Blending() const { return _blending; }
    int Rim() const { return _rim; }
    bool SeesBackground() const { return _seesBackground; }

    // A plainer one does where one of the inputs is 0, which is so most of the time.
    const Shader& For(const Color* values) const
    {
        return _plainer && values[_idleValue].R <= 0 ? *_plainer : *this;
    }

    struct Program; // what the graphics card makes of it
    const Program& Compiled() const;

private:
    explicit Shader(std::string_view name) : _name(name) {}
    void Read(std::string_view text, const std::string& file);
    bool TakeDirective(const std::string& line);

    std::string _name, _source;
    std::vector<std::string> _parts;
    std::vector<Value> _values;
    std::vector<ShaderInput> _textures;
    Blend _blending = Blend::Over;
    int _rim = 0;
    bool _seesBackground = false;
    int _idleValue = -1; // the place of the input that a plainer shader does without
    std::unique_ptr<const Shader> _plainer;
    mutable const Program* _program = nullptr;
};
