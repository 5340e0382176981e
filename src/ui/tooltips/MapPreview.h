// A small picture of a level: one pixel for each tile, in a black frame.
#pragma once

#include "engine/render/Texture.h"

struct FieldData;

namespace MapPreview
{
Pixels Paint(const FieldData& level);

std::shared_ptr<const Texture> Of(const FieldData& level);
std::shared_ptr<const Texture> OfUnknown(); // where nobody can tell what lies there
} // namespace MapPreview
