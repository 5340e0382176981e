// A small picture of a level in a dark frame: the plan has one pixel for each tile, and what is
// shown of it is drawn finer.
#pragma once

#include "engine/render/gpu/Texture.h"

struct FieldData;

namespace MapPreview
{
Pixels Paint(const FieldData& level);

std::shared_ptr<const Texture> Of(const FieldData& level); // eight points along a tile
std::shared_ptr<const Texture> OfUnknown();                // where nobody can tell what lies there
} // namespace MapPreview
