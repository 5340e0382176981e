#include "engine/render/gpu/Texture.h"

#include "engine/core/Contains.h"
#include "engine/core/Log.h"
#include "engine/render/Window.h"
#include "engine/scene/Time.h"

#include <epoxy/gl.h>

#include <deque>
#include <set>
#include <stdexcept>

namespace
{
// Colours are blended and filtered right only where they carry their alpha.
void Premultiply(Pixels& pixels)
{
    for (std::uint32_t& pixel : pixels.Cells())
    {
        const std::uint32_t alpha = pixel & 255;
        if (alpha == 255)
            continue;
        const auto part = [&](int shift) {
            return ((pixel >> shift & 255) * alpha + 127) / 255 << shift;
        };
        pixel = part(24) | part(16) | part(8) | alpha;
    }
}

// The packed ones that the card knows. Never destroyed, as things of static life hold textures.
auto& Packed = *new std::set<const Texture*>;
// Those that somebody will draw soon, in the order in which they are read.
auto& Expected = *new std::deque<const Texture*>;
double LastUpload = -1; // of a packed one; real time
} // namespace

Texture::Texture(Pixels pixels, Filter filter)
    : _width(pixels.Width()), _height(pixels.Height()), _filter(filter), _waiting(std::move(pixels))
{}

Texture::~Texture()
{
    Forget();
    std::erase(Expected, this);
}

std::shared_ptr<Texture> Texture::Load(const std::string& file, Filter filter)
{
    try
    {
        const Cell size = ReadPackedSize(file);
        std::shared_ptr<Texture> texture(new Texture(size.Column, size.Row, filter));
        texture->_file = file;
        return texture;
    }
    catch (const std::runtime_error& error)
    {
        LogWarning("[Texture] {}", error.what());
        return nullptr;
    }
}

void Texture::ForgetUnseen(double since)
{
    for (auto at = Packed.begin(); at != Packed.end();)
        if (const Texture* texture = *at++; texture->_lastSeen < since)
            texture->Forget();
}

void Texture::Expect() const
{
    _lastSeen = Time::Real.Now;
    if (!_name && !_file.empty() && !Contains(Expected, this))
        Expected.push_back(this);
}

void Texture::HandOverExpected()
{
    while (!Expected.empty() && Expected.front()->_name) // it was drawn sooner
        Expected.pop_front();
    if (Expected.empty() || LastUpload == Time::Real.Now)
        return;
    const Texture& next = *Expected.front();
    if (!next._coming.valid())
        next._coming = std::async(std::launch::async, ReadPacked, next._file);
    else if (next._coming.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
        next.Upload();
}

const Texture& Texture::White()
{
    static const Texture white(Pixels(1, 1, 0xFFFFFFFF), Filter::Point);
    return white;
}

void Texture::Replace(const Pixels& part, Cell lowerLeft)
{
    if (!_name && !_waiting.Cells().empty())
    {
        for (int row = 0; row < part.Height(); ++row)
            std::copy_n(&part[{0, row}], part.Width(), &_waiting[lowerLeft + Cell{0, row}]);
        return;
    }
    Pixels premultiplied = part;
    Premultiply(premultiplied);
    glBindTexture(GL_TEXTURE_2D, Name());
    glTexSubImage2D(GL_TEXTURE_2D, 0, lowerLeft.Column, lowerLeft.Row, part.Width(), part.Height(),
                    GL_RGBA, GL_UNSIGNED_INT_8_8_8_8, premultiplied.Cells().data());
    if (_filter == Filter::Smooth)
        glGenerateMipmap(GL_TEXTURE_2D);
}

unsigned Texture::Name() const
{
    _lastSeen = Time::Real.Now;
    if (!_name)
        Upload();
    return _name;
}

void Texture::Upload() const
{
    if (_file.empty())
        Premultiply(_waiting);
    else
    {
        try
        {
            _waiting = _coming.valid() ? _coming.get() : ReadPacked(_file);
        }
        catch (const std::runtime_error& error)
        {
            LogError("[Texture] {}", error.what());
        }
        if (_waiting.Width() != _width || _waiting.Height() != _height)
            _waiting = Pixels(_width, _height, 0xFF00FFFF); // a colour that nobody overlooks
        Packed.insert(this);
        LastUpload = Time::Real.Now;
    }
    Make(_waiting.Cells().data());
    _waiting = {};
}

void Texture::Make(const std::uint32_t* premultiplied) const
{
    const auto set = [](GLenum what, GLenum value) {
        glTexParameteri(GL_TEXTURE_2D, what, static_cast<GLint>(value));
    };
    glGenTextures(1, &_name);
    glBindTexture(GL_TEXTURE_2D, _name);
    set(GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    set(GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    set(GL_TEXTURE_MAG_FILTER, _filter == Filter::Point ? GL_NEAREST : GL_LINEAR);
    set(GL_TEXTURE_MIN_FILTER, _filter == Filter::Point    ? GL_NEAREST
                               : _filter == Filter::Linear ? GL_LINEAR
                                                           : GL_LINEAR_MIPMAP_NEAREST);
    // One reduced picture only, as packed frames have narrow margins; and not too early, since
    // three texels stand for two pixels on the most common screens. Told first, as room is made for
    // all that there may be.
    set(GL_TEXTURE_MAX_LEVEL, _filter == Filter::Smooth);
    glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_LOD_BIAS, _filter == Filter::Smooth ? -0.5f : 0);
    if (premultiplied) // what is drawn into makes room by itself
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, _width, _height, 0, GL_RGBA,
                     GL_UNSIGNED_INT_8_8_8_8, premultiplied);
    if (_filter == Filter::Smooth)
        glGenerateMipmap(GL_TEXTURE_2D);
}

void Texture::Forget() const
{
    Packed.erase(this);
    if (_name && Window::Instance())
        glDeleteTextures(1, &_name);
    _name = 0;
}

void Texture::SetSize(int width, int height)
{
    Forget();
    _width = width;
    _height = height;
}
