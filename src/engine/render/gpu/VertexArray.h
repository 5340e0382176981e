// Tells the graphics card how a Vertex is laid out. Only for sources of this folder.
#pragma once

#include "engine/render/Canvas.h"

#include <epoxy/gl.h>

#include <cstddef>

// Binds the array and both buffers, which stay bound.
inline void MakeVertexArray(unsigned& array, unsigned& vertexBuffer, unsigned& indexBuffer)
{
    glGenVertexArrays(1, &array);
    glGenBuffers(1, &vertexBuffer);
    glGenBuffers(1, &indexBuffer);
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);

    const auto describe = [](unsigned place, int floats, std::size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, floats, GL_FLOAT, GL_FALSE, sizeof(Vertex),
                              reinterpret_cast<const void*>(offset));
    };
    describe(0, 2, offsetof(Vertex, Place));
    describe(1, 2, offsetof(Vertex, Uv));
    describe(2, 4, offsetof(Vertex, Tint));
    describe(3, 4, offsetof(Vertex, Frame));
    glEnableVertexAttribArray(4);
    glVertexAttribIPointer(4, 1, GL_INT, sizeof(Vertex),
                           reinterpret_cast<const void*>(offsetof(Vertex, Row)));
}
