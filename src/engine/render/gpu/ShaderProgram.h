// A shader as the graphics card knows it. Only for the Painter.
#pragma once

#include "engine/render/gpu/Shader.h"

struct Shader::Program
{
    unsigned Name;
    // Places of the uniforms.
    int ViewX, ViewY, ViewOrigin;    // from the world to the picture that is drawn into
    int ModelX, ModelY, ModelOrigin; // from a stored mesh to the world
    int ModelTint, FirstRow, PixelsPerUnit, Seconds;

    // Which texture stands where.
    static constexpr int PictureUnit = 0, ValuesUnit = 1, BackgroundUnit = 2, FirstTextureUnit = 3;
};
