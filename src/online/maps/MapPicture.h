// A level as its maker wants to see it: with the ways as dots, and a cross where one is missing.
#pragma once

#include "battle/level/LevelWays.h"
#include "engine/render/gpu/Texture.h"

namespace MapPicture
{
std::shared_ptr<const Texture> Of(const FieldData& level, const std::vector<LevelWay>& ways);
} // namespace MapPicture
