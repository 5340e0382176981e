#include "engine/render/gpu/RenderTexture.h"

#include "engine/render/Window.h"

#include <epoxy/gl.h>

RenderTexture::~RenderTexture()
{
    if (_frameBuffer && Window::Instance())
        glDeleteFramebuffers(1, &_frameBuffer);
}

void RenderTexture::Resize(int width, int height)
{
    if (width == Width() && height == Height())
        return;
    if (_frameBuffer && Window::Instance())
        glDeleteFramebuffers(1, &_frameBuffer);
    _frameBuffer = 0;
    SetSize(width, height);
}

unsigned RenderTexture::FrameBuffer() const
{
    Name();
    return _frameBuffer;
}

void RenderTexture::Upload() const
{
    Make(nullptr);
    const bool hasColours = _holds == Holds::Colours;
    glTexImage2D(GL_TEXTURE_2D, 0, hasColours ? GL_RGBA8 : GL_R8, Width(), Height(), 0,
                 hasColours ? GL_RGBA : GL_RED, GL_UNSIGNED_BYTE, nullptr);
    glGenFramebuffers(1, &_frameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, _frameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _name, 0);
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
}

Pixels RenderTexture::Read() const
{
    Pixels pixels(Width(), Height());
    glBindFramebuffer(GL_READ_FRAMEBUFFER, FrameBuffer());
    glReadPixels(0, 0, Width(), Height(), GL_RGBA, GL_UNSIGNED_INT_8_8_8_8, pixels.Cells().data());
    for (std::uint32_t& pixel : pixels.Cells())
        if (const std::uint32_t alpha = pixel & 255; alpha != 0 && alpha != 255)
        {
            const auto part = [&](int shift) {
                return std::min(255u, ((pixel >> shift & 255) * 255 + alpha / 2) / alpha) << shift;
            };
            pixel = part(24) | part(16) | part(8) | alpha;
        }
    return pixels;
}
