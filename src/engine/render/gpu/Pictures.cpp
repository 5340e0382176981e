#include "engine/render/gpu/Pictures.h"

#include "engine/core/Missing.h"
#include "engine/core/OrderedMap.h"
#include "engine/storage/Resources.h"

#include <fmt/format.h>

std::shared_ptr<const Texture> Pictures::Find(std::string_view path)
{
    static auto& known = *new OrderedMap<std::string, std::shared_ptr<const Texture>>;
    if (const auto* found = known.Find(path))
        return *found;
    const auto file = Resources::Find(fmt::format("pictures/{}.pixels", path));
    if (!file)
    {
        Missing::Note("picture", path);
        return nullptr;
    }
    return known[path] = Texture::Load(file->string(), Texture::Filter::Smooth);
}
