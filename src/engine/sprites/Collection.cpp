/*
 * Turns packed pictures, measured in texels, into frames in world units that are addressed by
 * number. Get reads the data and finds the pages at the first request, Add takes both from the
 * caller, and Fill rebuilds frames and ids from them. Show puts a placeholder where a picture is
 * missing, so that its id can be drawn like the others.
 */
#include "engine/sprites/Collection.h"

#include "engine/core/Log.h"
#include "engine/core/Missing.h"
#include "engine/render/gpu/Pictures.h"
#include "engine/sprites/Placeholder.h"
#include "engine/storage/Resources.h"

#include <stdexcept>

namespace
{
// Never destroyed, as things of static life may show pictures.
auto& Known = *new OrderedMap<std::string, std::unique_ptr<Collection>>;

SpriteFrame Prepare(const FrameData& data, std::shared_ptr<const Texture> page)
{
    // The file counts downwards, the world upwards.
    constexpr float unit = Collection::TexelsPerUnit;
    const Vec2 pageSize = page->Size();
    const Vec2 anchor = data.FullSize * data.Anchor;
    // With a full height of 100, an offset of 10 from the top and a kept height of 60, the lower
    // edge lies at 100 - 10 - 60 = 30 above the bottom.
    const Vec2 lowerLeft{data.Offset.X, data.FullSize.Y - data.Offset.Y - data.Size.Y};

    SpriteFrame frame;
    frame.Name = data.Name;
    // The page is moved away here, so its size had to be taken before.
    frame.Page = std::move(page);
    frame.FullPlace = {-anchor / unit, (data.FullSize - anchor) / unit};
    frame.Place = {(lowerLeft - anchor) / unit, (lowerLeft + data.Size - anchor) / unit};
    // V is turned over as well: a picture 64 high at the top of a page of 256 reaches from 0.75 to
    // 1.
    frame.Uv = {{data.Place.X / pageSize.X, 1 - (data.Place.Y + data.Size.Y) / pageSize.Y},
                {(data.Place.X + data.Size.X) / pageSize.X, 1 - data.Place.Y / pageSize.Y}};
    frame.Borders = {Vec2{data.BorderLeft, data.BorderBottom} / unit,
                     Vec2{data.BorderRight, data.BorderTop} / unit};
    return frame;
}
} // namespace

Collection& Collection::Get(std::string_view name)
{
    if (auto* found = Known.Find(name))
        return **found;
    // Known even if reading fails, so the file is tried only once.
    Collection& made = *(Known[name] = std::unique_ptr<Collection>(new Collection(name)));
    made.Read();
    return made;
}

Collection& Collection::Add(std::string_view name, const CollectionData& data,
                            const std::vector<std::shared_ptr<const Texture>>& pages)
{
    // A known collection keeps its object and only its contents are replaced, so references to it
    // stay valid.
    auto& made = Known[name];
    if (!made)
        made.reset(new Collection(name));
    made->_data = data;
    made->Fill(pages);
    return *made;
}

void Collection::Read()
{
    const std::string path = fmt::format("pictures/{}.json", _name);
    const auto text = Resources::Read(path);
    if (!text)
        return Missing::Note("collection", _name);
    try
    {
        const JsonDocument document(*text);
        Reading reading(path);
        ::Read(document.Root(), _data, reading);
        reading.ThrowErrors();
    }
    catch (const std::runtime_error& error)
    {
        LogError("[Collection] {}: {}", path, error.what());
        // Data that was read in part is dropped; the collection then has no frames until Show adds
        // placeholders.
        _data = {};
    }

    std::vector<std::shared_ptr<const Texture>> pages;
    // Grows up to the highest page that a frame names: frames on pages 0 and 2 also ask for page
    // 1. A page that is null still takes its place, so the numbers fit.
    for (const FrameData& frame : _data.Frames)
        while (static_cast<int>(pages.size()) <= frame.Page)
            pages.push_back(Pictures::Find(fmt::format("{}_{}", _name, pages.size())));
    Fill(pages);
}

void Collection::Fill(const std::vector<std::shared_ptr<const Texture>>& pages)
{
    _frames.clear();
    _ids.Clear();
    for (const FrameData& frame : _data.Frames)
    {
        const auto page = static_cast<std::size_t>(frame.Page);
        // A negative page number becomes a huge one in the cast and fails this test too. The
        // placeholder then takes the next id, so that ids follow the order of the data as long as
        // names are distinct.
        if (page < pages.size() && pages[page])
        {
            // Count is taken before the frame is added, so the id is the frame's index.
            _ids[frame.Name] = Count();
            _frames.push_back(Prepare(frame, pages[page]));
        }
        else
            Show(frame.Name);
    }
}

int Collection::IdOf(std::string_view name) const
{
    const int* found = _ids.Find(name);
    return found ? *found : -1;
}

int Collection::Show(std::string_view name)
{
    if (const int id = IdOf(name); id >= 0)
        return id;
    Missing::Note("picture", (_name + '/') += name);
    auto page = std::make_shared<Texture>(DrawPlaceholder(name));
    FrameData frame;
    frame.Name = name;
    // The placeholder fills its whole page, with nothing cut off and the anchor in the middle.
    frame.Size = frame.FullSize = page->Size();
    _ids[name] = Count();
    // A deque that grows at its end leaves its elements in place, so references from At stay
    // valid.
    _frames.push_back(Prepare(frame, std::move(page)));
    return Count() - 1;
}

const SpriteFrame& Collection::At(int id) const
{
    // Has a page of one texel, so callers can use Page without a test even when the collection is
    // empty.
    static const SpriteFrame nothing{{}, std::make_shared<Texture>(Pixels(1, 1)), {}, {}, {}, {}};
    if (_frames.empty())
        return nothing;
    return _frames[id >= 0 && id < Count() ? static_cast<std::size_t>(id) : 0];
}
