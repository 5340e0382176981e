/*
 * Keeps values and textures in lists that run alongside the shader's own inputs. The shader turns
 * an input into a place in them, and a negative place means that it has no such input. Shared
 * makes one material for each name when it is first asked for.
 */
#include "engine/render/gpu/Material.h"

#include "engine/core/Log.h"
#include "engine/core/OrderedMap.h"

Material::Material(const Shader& shader) : _shader(&shader), _textures(shader.Textures().size())
{
    // Values start with the shader's defaults, while textures start as null.
    for (const Shader::Value& value : shader.Values())
        _values.push_back(value.Default);
}

const std::shared_ptr<Material>& Material::Shared(std::string_view name)
{
    // Never destroyed, as things of static life may hold textures.
    static auto& known = *new OrderedMap<std::string, std::unique_ptr<std::shared_ptr<Material>>>;
    if (const auto* found = known.Find(name))
        return **found;
    const Shader* shader = Shader::Find(name);
    if (!shader)
        LogWarning("[Material] there is no shader '{}'", name);
    auto& made = known[name];
    // An unknown name gets an entry too, so its warning comes only once. The extra unique_ptr
    // keeps the returned reference valid even if the map moves its entries.
    made = std::make_unique<std::shared_ptr<Material>>(
        std::make_shared<Material>(shader ? *shader : Shader::Plain()));
    return *made;
}

bool Material::Has(ShaderInput input) const
{
    return _shader->PlaceOfValue(input) >= 0 || _shader->PlaceOfTexture(input) >= 0;
}

Color Material::Value(ShaderInput input) const
{
    const int place = _shader->PlaceOfValue(input);
    return place < 0 ? Color{0, 0, 0, 0} : _values[static_cast<std::size_t>(place)];
}

void Material::Set(ShaderInput input, Color value)
{
    if (const int place = _shader->PlaceOfValue(input); place >= 0)
        _values[static_cast<std::size_t>(place)] = value;
}

void Material::Set(ShaderInput input, std::shared_ptr<const Texture> texture)
{
    if (const int place = _shader->PlaceOfTexture(input); place >= 0)
        _textures[static_cast<std::size_t>(place)] = std::move(texture);
}
