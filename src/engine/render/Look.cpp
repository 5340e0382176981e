/*
 * Lays a renderer's own values and textures over those of a shared material, which stays
 * unchanged. Lookups search the own ones first and then fall back on the material. The Canvas
 * takes the result through AppendValues and TextureAt, and Read fills a look from a template.
 */
#include "engine/render/Look.h"

#include "engine/core/Fields.h"

Color Look::Value(ShaderInput input) const
{
    for (const auto& own : _values)
        if (own.Name == input)
            return own.Value;
    return _material->Value(input);
}

void Look::Set(ShaderInput input, Color value)
{
    for (auto& own : _values)
        if (own.Name == input)
        {
            own.Value = value;
            return;
        }
    // An input that the shader doesn't have is dropped without an error.
    if (Has(input))
        _values.push_back({input, value});
}

// An empty pointer counts as an own texture too: it hides the material's, and the Canvas then puts
// the white one in its place.
void Look::Set(ShaderInput input, std::shared_ptr<const Texture> texture)
{
    for (auto& own : _textures)
        if (own.Name == input)
        {
            own.Value = std::move(texture);
            return;
        }
    if (Has(input))
        _textures.push_back({input, std::move(texture)});
}

void Look::AppendValues(std::vector<Color>& row) const
{
    // An index and not an iterator, since the insertion may move the row. If 5 colours stood there
    // before, the value at place 2 goes to row[7].
    const std::size_t begin = row.size();
    row.insert(row.end(), _material->Values().begin(), _material->Values().end());
    // Own values outlast a change of material, so some may have no place in the present shader;
    // they are skipped.
    for (const auto& own : _values)
        if (const int place = _material->GetShader().PlaceOfValue(own.Name); place >= 0)
            row[begin + static_cast<std::size_t>(place)] = own.Value;
}

const Texture* Look::TextureAt(std::size_t place) const
{
    for (const auto& own : _textures)
        if (own.Name == _material->GetShader().Textures()[place])
            return own.Value.get();
    return _material->Textures()[place].get();
}

// A name that isn't known leaves the look with the material it had.
static void ReadShader(const Json& json, Look& look, Reading& reading)
{
    if (!reading.Expect(json, Json::Type::Text))
        return;
    if (Shader::Find(json.Text()))
        look.SetMaterial(Material::Shared(json.Text()));
    else
        reading.Fail(std::string("names no shader: ") += json.Text());
}

void Read(const Json& json, Look& look, Reading& reading)
{
    if (json.Is(Json::Type::Text))
        return ReadShader(json, look, reading);
    if (!reading.Expect(json, Json::Type::Map))
        return;
    // Read before the rest, wherever it stands in the map, because the other names are looked up
    // in its shader.
    if (const Json* material = json.Find("material"))
        ReadShader(*material, look, reading);
    for (const Json& value : json)
    {
        Reading::Step step(reading, value.Name());
        if (value.Name() == "material")
            continue;
        const ShaderInput input(value.Name());
        Color color{0, 0, 0, 0};
        if (look.GetMaterial().GetShader().PlaceOfValue(input) < 0)
            reading.Fail("is no input of this shader");
        else if (value.Is(Json::Type::Real))
            look.Set(input, static_cast<float>(value.Real()));
        else
        {
            Read(value, color, reading);
            look.Set(input, color);
        }
    }
}

void Write(const Look& look, JsonWriter& json) { json.Text(look.GetMaterial().GetShader().Name()); }
