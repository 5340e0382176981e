// A packed collection that can be looked at: the sheets and stages paint from it.
#pragma once

#include "engine/sprites/CollectionData.h"

#include <cairo.h>
#include <filesystem>
#include <map>

class PackedCollection
{
public:
    // Without a folder, the resources that this program has made.
    PackedCollection(const std::string& name, std::filesystem::path resources);
    ~PackedCollection();
    PackedCollection(const PackedCollection&) = delete;

    const FrameData& Find(std::string_view name) const;       // throws if there is none
    void Draw(cairo_t* canvas, const FrameData& frame) const; // its anchor at the origin
    const CollectionData& Data() const { return _data; }

private:
    CollectionData _data;
    std::vector<cairo_surface_t*> _pages;
    std::map<std::string, std::size_t, std::less<>> _byName;
};

struct Canvas
{
    Canvas(double width, double height, Color background);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    void Save(const std::filesystem::path& file) const;

    cairo_surface_t* Surface;
    cairo_t* Context;
};
