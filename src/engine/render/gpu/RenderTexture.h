// A texture that is drawn into.
#pragma once

#include "engine/render/gpu/Texture.h"

class RenderTexture : public Texture
{
public:
    enum class Holds {
        Colours,
        Brightness // in red alone, which takes a quarter of the memory
    };
    RenderTexture(int width, int height, Filter filter = Filter::Linear,
                  Holds holds = Holds::Colours)
        : Texture(width, height, filter), _holds(holds)
    {}
    ~RenderTexture() override;

    void Resize(int width, int height); // what was drawn is lost if the size changes
    Pixels Read() const;                // slow: the game waits for the card

    unsigned FrameBuffer() const; // for the Painter

protected:
    void Upload() const override;

private:
    Holds _holds;
    mutable unsigned _frameBuffer = 0;
};
