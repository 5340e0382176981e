// Packs the frames of a collection onto pages, so that what is drawn together lies together: the
// game loads a page when it first needs it.
#pragma once

#include "engine/sprites/CollectionData.h"
#include "pictures/drawing/Picture.h"

// Gives rectangles their places; the largest first wastes least.
class Packer
{
public:
    struct Spot
    {
        int Page, X, Y;
    };
    Packer(int width, int height) : _width(width), _height(height) {} // of its pages
    Spot Place(int width, int height);                                // no larger than a page
    const std::vector<int>& Heights() const { return _heights; }      // used, of each page

private:
    struct Step // the skyline of a page: above it all is free
    {
        int X, Y, Width;
    };
    int _width, _height;
    std::vector<std::vector<Step>> _skylines;
    std::vector<int> _heights;
};

// A frame on its way to a page.
struct Cutting
{
    const Painted* Frame;
    Rect Full;              // the picture it was cut out of
    std::string_view Group; // as its order says
    Packer::Spot Spot{};
};

// Gives each cutting its spot, and prints all of them with their margins.
std::vector<Picture> PrintPages(std::vector<Cutting*> cuttings);

// Copies a frame and the texels around it. `inside` lies at `offset` in a full picture of
// `fullSize`; what that shows outside of itself is its edge.
void Print(Picture& page, int x, int y, const Picture& inside, Cell offset, Cell fullSize);
