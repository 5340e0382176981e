// A texture that is drawn into.
#pragma once

#include "engine/render/Texture.h"

class RenderTexture : public Texture
{
public:
    RenderTexture(int width, int height, Filter filter = Filter::Linear)
        : Texture(width, height, filter)
    {}
    ~RenderTexture() override;

    void Resize(int width, int height); // what was drawn is lost if the size changes
    Pixels Read() const;                // slow: the game waits for the card

    unsigned FrameBuffer() const; // for the Painter

protected:
    void Upload() const override;

private:
    mutable unsigned _frameBuffer = 0;
};
