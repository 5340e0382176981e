// A picture that the graphics card knows.
#pragma once

#include "engine/core/Enum.h"
#include "engine/render/gpu/Pixels.h"

#include <future>
#include <memory>

// It is handed to the card when it is first drawn, so that textures can be made without a window.
// Holders share it: std::shared_ptr<Texture>.
class Texture
{
public:
    MEMBER_ENUM(Filter, Point, Linear, Smooth); // Smooth stays calm when much reduced

    explicit Texture(Pixels pixels, Filter filter = Filter::Linear);
    Texture(const Texture&) = delete;
    virtual ~Texture();

    // A packed picture, read when it is first drawn. None, with a warning, if there is none.
    static std::shared_ptr<Texture> Load(const std::string& file, Filter filter = Filter::Linear);
    // Somebody will draw it soon. A packed one is read beside the game then, and handed over in a
    // frame that has nothing else to hand over.
    void Expect() const;
    static void HandOverExpected(); // once a frame
    // Takes the packed ones from the card that nobody has drawn since that time of Time::Real. They
    // are read again when somebody does.
    static void ForgetUnseen(double since);
    static const Texture& White(); // one white pixel

    int Width() const { return _width; }
    int Height() const { return _height; }
    Vec2 Size() const { return {static_cast<float>(_width), static_cast<float>(_height)}; }

    void Replace(const Pixels& part, Cell lowerLeft);

    unsigned Name() const; // for the Painter

protected:
    Texture(int width, int height, Filter filter) : _width(width), _height(height), _filter(filter)
    {}
    void Make(const std::uint32_t* premultiplied) const;
    void Forget() const;
    void SetSize(int width, int height);
    virtual void Upload() const;

    mutable unsigned _name = 0; // 0: the card doesn't know it yet

private:
    int _width, _height;
    Filter _filter;
    std::string _file;
    mutable double _lastSeen = 0;
    mutable std::future<Pixels> _coming; // from its file
    mutable Pixels _waiting;             // for the upload
};
