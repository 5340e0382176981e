// A set of packed pictures and of the clips made of them: "UI", "WorldMap", "InGame".
#pragma once

#include "engine/math/Vector.h"
#include "engine/render/gpu/Texture.h"
#include "engine/sprites/CollectionData.h"

#include <deque>
#include <memory>

// One picture, ready to be drawn. Measures are units, seen from its anchor.
struct SpriteFrame
{
    std::string Name;
    std::shared_ptr<const Texture> Page;
    Rect Place;     // of what was kept of the picture
    Rect FullPlace; // of the picture as it was painted
    Rect Uv;        // of Place
    Rect Borders;   // Min: left and lower, Max: right and upper one; what slicing leaves alone
};

class Collection
{
public:
    static constexpr float TexelsPerUnit = PixelsPerUnit * CollectionData::TexelsPerPixel;

    // Read when first asked for. If there is none, all its pictures are missing.
    static Collection& Get(std::string_view name);
    // Made by the game or a test; replaces the pictures of one that is known.
    static Collection& Add(std::string_view name, const CollectionData& data,
                           const std::vector<std::shared_ptr<const Texture>>& pages);

    const std::string& Name() const { return _name; }
    int Count() const { return static_cast<int>(_frames.size()); }
    int IdOf(std::string_view name) const; // -1: there is none
    int Show(std::string_view name);       // a missing one gets a placeholder, and is noted
    const SpriteFrame& At(int id) const;   // stays where it is; one outside is the first one
    const CollectionData& Data() const { return _data; }

private:
    explicit Collection(std::string_view name) : _name(name) {}
    void Read();
    void Fill(const std::vector<std::shared_ptr<const Texture>>& pages);

    std::string _name;
    CollectionData _data;
    std::deque<SpriteFrame> _frames;
    OrderedMap<std::string, int> _ids;
};
