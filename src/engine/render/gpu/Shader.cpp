#include "engine/render/gpu/ShaderProgram.h"

#include "engine/core/Contains.h"
#include "engine/core/Log.h"
#include "engine/core/OrderedMap.h"
#include "engine/storage/Resources.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cassert>
#include <fmt/ranges.h>
#include <memory>
#include <sstream>
#include <stdexcept>

namespace
{
std::vector<std::string>& InputNames()
{
    static std::vector<std::string> names;
    return names;
}

// Values that belong to a renderer stand in rows of one buffer; a corner knows its row. They are
// fetched per corner and handed on, as there are far fewer corners than pixels.
constexpr std::string_view VertexHead = R"(#version 330 core
layout(location = 0) in vec2 CornerPlace;
layout(location = 1) in vec2 CornerUv;
layout(location = 2) in vec4 CornerTint;
layout(location = 3) in vec4 CornerFrame;
layout(location = 4) in int CornerRow;
uniform vec2 ViewX, ViewY, ViewOrigin, ModelX, ModelY, ModelOrigin;
uniform vec4 ModelTint;
uniform int FirstRow;
uniform samplerBuffer RowValues;
out vec2 Place, Uv;
out vec4 Tint;
flat out vec4 Frame;
)";
constexpr std::string_view VertexMain = R"(
void main()
{
    Place = ModelX * CornerPlace.x + ModelY * CornerPlace.y + ModelOrigin;
    Uv = CornerUv;
    Tint = CornerTint * ModelTint;
    Tint.rgb *= Tint.a;
    Frame = CornerFrame;
    gl_Position = vec4(ViewX * Place.x + ViewY * Place.y + ViewOrigin, 0, 1);
)";
constexpr std::string_view PixelHead = R"(#version 330 core
in vec2 Place, Uv;
in vec4 Tint;
flat in vec4 Frame;
uniform sampler2D Picture, Background;
uniform float PixelsPerUnit, Seconds;
out vec4 Painted;
)";
constexpr std::string_view PixelMain = R"(
void main() { Painted = Paint(); }
)";

unsigned Compile(GLenum kind, const std::string& source, const Shader& of)
{
    const unsigned shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    int isFine = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isFine);
    if (!isFine)
    {
        char reason[2000];
        glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
        // "2:14(3)" is line 14 of its second part, "0:14(3)" of itself.
        throw std::runtime_error(fmt::format("shaders/{}.glsl (parts: {}) is faulty:\n{}",
                                             of.Name(), fmt::join(of.Parts(), ", "), reason));
    }
    return shader;
}

unsigned Link(const Shader& shader, std::string_view paint)
{
    std::string vertex(VertexHead), main(VertexMain), pixel(PixelHead);
    for (std::size_t i = 0; i < shader.Values().size(); ++i)
    {
        const auto name = shader.Values()[i].Name.Name();
        vertex += fmt::format("flat out vec4 {};\n", name);
        pixel += fmt::format("flat in vec4 {};\n", name);
        main +=
            fmt::format("    {} = texelFetch(RowValues, FirstRow + CornerRow + {});\n", name, i);
    }
    for (ShaderInput texture : shader.Textures())
        pixel += fmt::format("uniform sampler2D {};\n", texture.Name());

    const unsigned program = glCreateProgram();
    const unsigned parts[] = {Compile(GL_VERTEX_SHADER, vertex + main + "}\n", shader),
                              Compile(GL_FRAGMENT_SHADER, (pixel += paint) += PixelMain, shader)};
    for (unsigned part : parts)
        glAttachShader(program, part);
    glLinkProgram(program);
    for (unsigned part : parts)
        glDeleteShader(part);
    int isFine = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isFine);
    if (!isFine)
        throw std::runtime_error(fmt::format("The shader {} can't be linked", shader.Name()));
    return program;
}
} // namespace

ShaderInput::ShaderInput(std::string_view name)
{
    auto& names = InputNames();
    auto found = std::find(names.begin(), names.end(), name);
    _id = static_cast<int>(found - names.begin());
    if (found == names.end())
        names.emplace_back(name);
}

std::string_view ShaderInput::Name() const { return InputNames()[static_cast<std::size_t>(_id)]; }

// --------------------------------------------------------------------------------------- files

const Shader* Shader::Find(std::string_view name)
{
    static auto& known = *new OrderedMap<std::string, std::unique_ptr<const Shader>>;
    if (const auto* found = known.Find(name))
        return found->get();
    std::unique_ptr<Shader> made(new Shader(name));
    const std::string file = fmt::format("shaders/{}.glsl", name);
    if (const auto text = Resources::Read(file))
        made->Read(*text, file);
    else if (name == "Plain")
        made->Read("vec4 Paint() { return texture(Picture, Uv) * Tint; }", file);
    else
        return nullptr;
    if (made->_idleValue >= 0)
    {
        std::unique_ptr<Shader> plainer(new Shader(name));
        plainer->_source = "#define IDLE\n";
        plainer->Read(*Resources::Read(file), file);
        plainer->_rim = 0;
        made->_plainer = std::move(plainer);
    }
    return (known[name] = std::move(made)).get();
}

const Shader& Shader::Plain()
{
    static const Shader& plain = *Find("Plain");
    return plain;
}

void Shader::Read(std::string_view text, const std::string& file)
{
    const std::size_t part = _parts.size(); // 0: the shader itself
    std::string source;                     // parts come first
    std::istringstream lines{std::string(text)};
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number)
        try
        {
            // A line stays a line, so that the graphics card names the right one.
            source += (TakeDirective(line) ? "" : line) + '\n';
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error(fmt::format("{}, line {}: {}", file, number, error.what()));
        }
    _source += fmt::format("#line 1 {}\n{}", part, source);
}

// What a shader needs, as content/shaders/README.md lists it; all else is left to the graphics
// card.
bool Shader::TakeDirective(const std::string& line)
{
    std::istringstream words(line);
    std::string what, name;
    words >> what >> name;
    if (what == "#include")
    {
        name = name.substr(1, name.size() - 2); // "Noise"
        if (Contains(_parts, name))
            return true;
        _parts.push_back(name);
        const std::string file = fmt::format("shaders/parts/{}.glsl", name);
        const auto text = Resources::Read(file);
        if (!text)
            throw std::runtime_error("there is no part " + name);
        Read(*text, file);
    }
    else if (what == "#value")
    {
        float numbers[4] = {};
        for (float& number : numbers)
            words >> number;
        _values.push_back(
            {std::string_view(name), {numbers[0], numbers[1], numbers[2], numbers[3]}});
    }
    else if (what == "#texture")
        _textures.emplace_back(name);
    else if (what == "#blend")
    {
        const auto blending = FindValue<Blend>(name);
        if (!blending)
            throw std::runtime_error("there is no way to blend called " + name);
        _blending = *blending;
    }
    else if (what == "#rim")
        _rim = std::stoi(name);
    else if (what == "#idle")
    {
        _idleValue = PlaceOfValue(std::string_view(name));
        if (_idleValue < 0)
            throw std::runtime_error("there is no value " + name + " above");
    }
    else if (what == "#background")
        _seesBackground = true;
    else
        return false;
    return true;
}

// ------------------------------------------------------------------------------- graphics card

int Shader::PlaceOfValue(ShaderInput input) const
{
    for (std::size_t i = 0; i < Values().size(); ++i)
        if (Values()[i].Name == input)
            return static_cast<int>(i);
    return -1;
}

int Shader::PlaceOfTexture(ShaderInput input) const
{
    for (std::size_t i = 0; i < Textures().size(); ++i)
        if (Textures()[i] == input)
            return static_cast<int>(i);
    return -1;
}

const Shader::Program& Shader::Compiled() const
{
    if (_program)
        return *_program;
    const unsigned name = Link(*this, _source);
    const auto place = [&](const char* uniform) { return glGetUniformLocation(name, uniform); };
    _program = new Program{name,
                           place("ViewX"),
                           place("ViewY"),
                           place("ViewOrigin"),
                           place("ModelX"),
                           place("ModelY"),
                           place("ModelOrigin"),
                           place("ModelTint"),
                           place("FirstRow"),
                           place("PixelsPerUnit"),
                           place("Seconds")};
    glUseProgram(name);
    glUniform1i(place("Picture"), Program::PictureUnit);
    glUniform1i(place("RowValues"), Program::ValuesUnit);
    glUniform1i(place("Background"), Program::BackgroundUnit);
    for (std::size_t i = 0; i < Textures().size(); ++i)
        glUniform1i(place(std::string(Textures()[i].Name()).c_str()),
                    Program::FirstTextureUnit + static_cast<int>(i));
    return *_program;
}
