/*
 * Paints the ordered pictures and writes them as pages, single files and frame data, doing again
 * only what has changed. One fingerprint over all inputs decides whether Run does anything; below
 * that, a hash for each frame decides whether its texels can be copied from an old page. _before
 * holds the record of the last run, _now collects the new one, and _written lists the files that
 * RemoveOthers must keep. The record is removed before any output is written and comes back only
 * at the end, so its presence vouches for a finished run.
 */
#include "pictures/Workshop.h"

#include "engine/core/Log.h"
#include "pictures/Files.h"
#include "pictures/Pages.h"
#include "shared/Parallel.h"

#include <map>
#include <set>

namespace fs = std::filesystem;

namespace
{
// Without an area the drawing gets 800 by 800 texels and must not touch their border, or PaintSvg
// throws. With one, whatever lies outside of it is cut off.
Painted PaintFrame(const FrameOrder& frame)
{
    constexpr float Reach = 400; // texels around the origin, where a drawing names no area
    const Rect area = frame.Area.value_or(Rect{{-Reach, -Reach}, {Reach, Reach}});
    return PaintSvg(frame.Svg, area, !frame.Area);
}

// The sources lie beside the content, except beside that of a test.
std::string HashOfSource(const fs::path& content, const char* path)
{
    // The tools folder tells whether sources are there; if not, the hash is empty and the file is
    // never opened.
    const fs::path project = content / "..";
    return fs::exists(project / "tools") ? Fingerprint(ReadFile(project / path)) : "";
}
} // namespace

void Workshop::Print::Describe(Fields& field)
{
    field("page", &Print::Page);
    field("x", &Print::X);
    field("y", &Print::Y);
    field("width", &Print::Width);
    field("height", &Print::Height);
    field("corner", &Print::Corner);
}

void Workshop::Record::Describe(Fields& field)
{
    field("inputs", &Record::Inputs);
    field("collections", &Record::Collections);
}

// The later members are built from _content and _resources, as the parameter content has been
// moved from by then. Members are initialised in the order of their declaration, so those two must
// be declared before the others.
Workshop::Workshop(fs::path content, fs::path resources)
    : _content(std::move(content)), _resources(resources / "pictures"),
      _recordFile(_resources / "painted.json"),
      _painterHash(HashOfSource(_content, "tools/pictures/drawing/PaintSvg.cpp"))
{}

// The icons come as a package, which lies beside the content.
static fs::path IconsOf(const fs::path& content)
{
    return content / "../node_modules/@iconify-json/game-icons/icons.json";
}

// Paths are hashed along with contents, so renaming a file counts as a change. A difference here
// only makes Run go on; frames whose own hash is unchanged are still copied.
std::string Workshop::HashInputs() const
{
    std::string all = FingerprintOfTool("pictures", _content) +
                      HashOfSource(_content, "src/engine/core/PackedPixels.cpp");
    for (const char* ending : {".json", ".svg"})
        for (const fs::path& file : FilesIn(_content / "art", ending))
            all += file.string() + Fingerprint(ReadFile(file));
    return Fingerprint(all + Fingerprint(ReadFile(IconsOf(_content))));
}

void Workshop::ReadRecord()
{
    if (!fs::exists(_recordFile))
        return;
    try
    {
        Reading reading(_recordFile.string(), Reading::Mode::Tolerant);
        Read(ReadJson(_recordFile), _before, reading);
        reading.ThrowErrors();
        // Equal inputs make Run return at once, and PaintAll copies from these pages, so a record
        // is worth nothing without them.
        for (const auto& [name, prints] : _before.Collections)
            for (const auto& [hash, print] : prints)
                if (!fs::exists(PageFile(name, static_cast<std::size_t>(print.Page))))
                    throw std::runtime_error("a page of " + name + " is missing");
    }
    catch (const std::exception& error)
    {
        LogWarning("[Workshop] all pictures are painted anew: {}", error.what());
        // Reading may have filled part of it before failing. Left as it was, its Inputs could make
        // Run stop early.
        _before = {};
    }
}

void Workshop::Run()
{
    ReadRecord();
    _now.Inputs = HashInputs();
    // Returns before anything is touched, so the old record and files stay as they are.
    if (_now.Inputs == _before.Inputs)
        return;

    const Studio studio(_content / "art", IconsOf(_content));
    const auto orders = studio.OrderAll();
    // Pages that were left half-written must not be taken for those of last time.
    fs::create_directories(_resources);
    // The old record is already in _before, so its pages can still be reused in this run; if the
    // run breaks off, the next one finds no record and starts afresh.
    fs::remove(_recordFile);
    // Texture collections become one file for each frame, all others share pages.
    for (const auto& [name, order] : orders)
        if (name.starts_with("Textures"))
            MakeSingles(name, order);
        else
            Make(name, order);
    RemoveOthers();

    // Written after RemoveOthers, which would delete it, since the record is not among the files
    // in _written.
    JsonWriter json;
    Write(_now, json);
    WriteFile(_recordFile, json.Written());
}

fs::path Workshop::PageFile(const std::string& name, std::size_t page) const
{
    return _resources / fmt::format("{}_{}.pixels", name, page);
}

// The result has one entry for each frame, in the same order as the hashes. Where several frames
// share a hash, only the first entry is filled, and Make has to look the others up through it.
std::vector<Painted> Workshop::PaintAll(const std::string& name, const CollectionOrder& order,
                                        const std::vector<std::string>& hashes) const
{
    // Pages of last time hold what has not changed.
    std::vector<Picture> pages;
    // The old pages must be in memory before Make writes the new ones, which take the same file
    // names.
    const auto* before = _before.Collections.Find(name);
    if (before)
        try
        {
            int count = 0;
            for (const auto& [hash, print] : *before)
                count = std::max(count, print.Page + 1);
            pages.resize(static_cast<std::size_t>(count));
            ForAll(pages.size(),
                   [&](std::size_t page) { pages[page] = ReadPicture(PageFile(name, page)); });
        }
        catch (const std::exception& error)
        {
            LogWarning("[Workshop] {} is painted anew: {}", name, error.what());
            // One unreadable page gives up all of them, so every frame of this collection counts
            // as fresh.
            before = nullptr;
        }

    std::vector<Painted> painted(order.Frames.size());
    std::set<std::string_view> seen;
    std::vector<std::size_t> fresh;
    for (std::size_t i = 0; i < hashes.size(); ++i)
        if (seen.insert(hashes[i]).second)
        {
            const Print* print = before ? before->Find(hashes[i]) : nullptr;
            if (!print)
            {
                fresh.push_back(i);
                continue;
            }
            const Picture& page = pages[static_cast<std::size_t>(print->Page)];
            // The recorded place is that of the frame itself, without margins. Together with the
            // corner, the copy equals what PaintSvg would return.
            painted[i] = {Picture(print->Width, print->Height), static_cast<int>(print->Corner.X),
                          static_cast<int>(print->Corner.Y)};
            for (int y = 0; y < print->Height; ++y)
                std::copy_n(
                    &page.Texels[static_cast<std::size_t>(print->Y + y) * page.Width + print->X],
                    print->Width, &painted[i].Inside.At(0, y));
        }

    // Runs in parallel without a lock, as each call writes only its own entry of a vector whose
    // size no longer changes.
    ForAll(fresh.size(), [&](std::size_t number) {
        const FrameOrder& frame = order.Frames[fresh[number]];
        try
        {
            painted[fresh[number]] = PaintFrame(frame);
        }
        catch (const std::exception& error)
        {
            // An error from the painter doesn't know its frame; the names are put in front, as in
            // "InGame/name: is too large; give it an area".
            throw std::runtime_error(name + "/" + frame.Name + ": " + error.what());
        }
    });
    LogInfo("[Workshop] {}: {} frames, {} painted", name, order.Frames.size(), fresh.size());
    return painted;
}

static FrameData DataOf(const FrameOrder& frame, const Cutting& cutting)
{
    const Rect bounds = cutting.Frame->Bounds();
    FrameData data;
    data.Name = frame.Name;
    data.Page = cutting.Spot.Page;
    data.Place = {static_cast<float>(cutting.Spot.X), static_cast<float>(cutting.Spot.Y)};
    data.Size = bounds.Size();
    // From the upper left of the full picture to that of the part which was kept.
    data.Offset = bounds.Min - cutting.Full.Min;
    data.FullSize = cutting.Full.Size();
    // Turned into shares of the full picture, with Y counted from its lower edge. In a picture
    // from (-50,-80) to (50,20), an anchor at (0,0) becomes (.5, .2). A centred frame keeps the
    // default of FrameData.
    if (!frame.IsCentred)
        data.Anchor = {(frame.Anchor.X - cutting.Full.Min.X) / data.FullSize.X,
                       (cutting.Full.Max.Y - frame.Anchor.Y) / data.FullSize.Y};
    if (frame.Slice.size() == 4)
    {
        data.BorderLeft = frame.Slice[0], data.BorderTop = frame.Slice[1];
        data.BorderRight = frame.Slice[2], data.BorderBottom = frame.Slice[3];
    }
    return data;
}

// Turns one collection into pages and frame data. Frames are merged twice: equal hashes share one
// painting, and equal paintings with the same full picture share one place on a page.
void Workshop::Make(const std::string& name, const CollectionOrder& order)
{
    std::vector<std::string> hashes;
    for (const FrameOrder& frame : order.Frames)
    {
        // Covers everything that decides how a frame looks, and nothing else: frames that differ
        // only in name, anchor or group get the same hash and share a painting.
        const Rect area = frame.Area.value_or(Rect{});
        hashes.push_back(Fingerprint(fmt::format("{}{} {} {} {} {}", _painterHash, area.Min.X,
                                                 area.Min.Y, area.Max.X, area.Max.Y, frame.Svg)));
    }
    const std::vector<Painted> painted = PaintAll(name, order, hashes);

    // Of frames that look the same only the first was painted.
    std::map<std::string_view, const Painted*> looks;
    std::map<std::string_view, Rect> families;
    for (std::size_t i = 0; i < hashes.size(); ++i)
    {
        // emplace keeps the first entry, the one that PaintAll filled. The later ones with this
        // hash are empty, so their own bounds would be wrong.
        const Rect bounds = looks.emplace(hashes[i], &painted[i]).first->second->Bounds();
        auto [family, isNew] = families.emplace(order.Frames[i].Family, bounds);
        // Grows to the box around all members, so the frames of a family get one full size and
        // their offsets count from the same corner.
        family->second = isNew ? bounds : family->second.Joined(bounds);
    }

    // They share a place, too, if they were cut out of the same full picture.
    std::map<std::tuple<const Painted*, float, float, float, float>, Cutting> cuttings;
    // `all` names each cutting once for PrintPages, cuttingOf has one entry for each frame. The
    // pointers hold because a map doesn't move its entries when more are added.
    std::vector<Cutting*> all, cuttingOf;
    for (std::size_t i = 0; i < hashes.size(); ++i)
    {
        const FrameOrder& frame = order.Frames[i];
        const Painted* look = looks[hashes[i]];
        // An ordered area comes first, then the box of the family; a frame with neither is its own
        // full picture.
        const Rect full = frame.Area             ? *frame.Area
                          : frame.Family.empty() ? look->Bounds()
                                                 : families[frame.Family];
        // A frame that finds its cutting already there adds nothing to it, so the group of the
        // first one counts.
        auto [cutting, isNew] =
            cuttings.emplace(std::tuple(look, full.Min.X, full.Min.Y, full.Max.X, full.Max.Y),
                             Cutting{look, full, frame.Group});
        cuttingOf.push_back(&cutting->second);
        if (isNew)
            all.push_back(&cutting->second);
    }
    // Fills in the Spot of every cutting through the pointers, so frame data and prints can be
    // made only afterwards.
    const std::vector<Picture> pages = PrintPages(all);

    CollectionData data;
    data.Libraries = order.Libraries;
    for (std::size_t i = 0; i < hashes.size(); ++i)
    {
        data.Frames.push_back(DataOf(order.Frames[i], *cuttingOf[i]));
        const Painted& look = *cuttingOf[i]->Frame;
        const Packer::Spot spot = cuttingOf[i]->Spot;
        // If one look was cut out of different full pictures, the last place is recorded; each of
        // them holds the same texels.
        _now.Collections[name][hashes[i]] = {
            spot.Page, spot.X, spot.Y, look.Inside.Width, look.Inside.Height, look.Bounds().Min};
    }
    ForAll(pages.size(),
           [&](std::size_t page) { WritePicture(PageFile(name, page), pages[page]); });
    // Noted after the parallel part, since several threads must not append to one vector.
    for (std::size_t page = 0; page < pages.size(); ++page)
        _written.push_back(PageFile(name, page));

    JsonWriter json;
    Write(data, json);
    WriteFile(_resources / (name + ".json"), json.Written());
    _written.push_back(_resources / (name + ".json"));
}

// Paints every frame on each run that gets this far, as no prints are recorded for these. Each
// file holds the full picture, not the cropped one.
void Workshop::MakeSingles(const std::string& name, const CollectionOrder& order)
{
    fs::create_directories(_resources / name);
    ForAll(order.Frames.size(), [&](std::size_t number) {
        const FrameOrder& frame = order.Frames[number];
        const Painted painted = PaintFrame(frame);
        const Rect full = frame.Area.value_or(painted.Bounds());
        // Zero without an area, as the full picture is then the painted one. With an area from
        // (0,0) and paint that begins at (10,20), the first row goes to row 20, from column 10 on.
        const Vec2 offset = painted.Bounds().Min - full.Min;
        Picture whole(static_cast<int>(full.Size().X), static_cast<int>(full.Size().Y));
        for (int y = 0; y < painted.Inside.Height; ++y)
            std::copy_n(&painted.Inside.Texels[static_cast<std::size_t>(y) * painted.Inside.Width],
                        painted.Inside.Width,
                        &whole.At(static_cast<int>(offset.X), static_cast<int>(offset.Y) + y));
        WritePicture(_resources / name / (frame.Name + ".pixels"), whole);
    });
    for (const FrameOrder& frame : order.Frames)
        _written.push_back(_resources / name / (frame.Name + ".pixels"));
}

// Deletes every file in the folder that this run didn't note, such as pages of collections that
// are no longer ordered. Whatever writes a file there must therefore add it to _written, spelled
// from _resources as the iterator spells it, since paths are compared as text.
void Workshop::RemoveOthers() const
{
    const std::set<fs::path> written(_written.begin(), _written.end());
    // Collected first, because deleting files while the iterator walks the folder may or may not
    // affect what it still finds.
    std::vector<fs::path> others;
    for (const auto& entry : fs::recursive_directory_iterator(_resources))
        if (entry.is_regular_file() && !written.contains(entry.path()))
            others.push_back(entry.path());
    for (const fs::path& path : others)
        fs::remove(path);
}
