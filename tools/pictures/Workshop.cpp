#include "Workshop.h"

#include "Files.h"
#include "Pages.h"
#include "engine/core/Log.h"

#include <atomic>
#include <fstream>
#include <map>
#include <mutex>
#include <set>
#include <thread>

namespace fs = std::filesystem;

namespace
{
std::string HashOf(std::string_view text)
{
    return fmt::format("{:016x}", std::hash<std::string_view>{}(text));
}

// Does the work for 0 ... count - 1 on all cores, and throws what went wrong first.
template <class F> void ForAll(std::size_t count, F&& work)
{
    std::atomic<std::size_t> next = 0;
    std::exception_ptr failure;
    std::mutex lock;
    {
        std::vector<std::jthread> helpers;
        for (std::size_t i = 0;
             i < std::min<std::size_t>(count, std::thread::hardware_concurrency()); ++i)
            helpers.emplace_back([&] {
                for (std::size_t number; (number = next++) < count;)
                    try
                    {
                        work(number);
                    }
                    catch (...)
                    {
                        std::scoped_lock locked(lock);
                        failure = failure ? failure : std::current_exception();
                        next = count;
                    }
            });
    }
    if (failure)
        std::rethrow_exception(failure);
}

// Whoever reads a file while it is written sees the old one.
void WriteFile(const fs::path& path, std::string_view text)
{
    fs::create_directories(path.parent_path());
    const fs::path beside = path.string() + ".new";
    std::ofstream(beside, std::ios::binary) << text;
    fs::rename(beside, path);
}

Rect BoundsOf(const Painted& painted)
{
    const Vec2 corner{static_cast<float>(painted.X), static_cast<float>(painted.Y)};
    return {corner, corner + Vec2{static_cast<float>(painted.Inside.Width),
                                  static_cast<float>(painted.Inside.Height)}};
}

constexpr float Reach = 400; // texels around the origin, where a drawing names no area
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

Workshop::Workshop(fs::path content, fs::path resources)
    : _content(std::move(content)), _resources(resources / "pictures"),
      _recordFile(_resources / "painted.json"), _ownHash(HashOf(ReadFile("/proc/self/exe")))
{}

// The icons come as a package, which lies beside the content.
static fs::path IconsOf(const fs::path& content)
{
    return content / "../node_modules/@iconify-json/game-icons/icons.json";
}

std::string Workshop::HashInputs() const
{
    std::string all = _ownHash;
    for (const char* ending : {".json", ".svg"})
        for (const fs::path& file : FilesIn(_content / "art", ending))
            all += file.string() + HashOf(ReadFile(file));
    return HashOf(all + HashOf(ReadFile(IconsOf(_content))));
}

void Workshop::ReadRecord()
{
    if (!fs::exists(_recordFile))
        return;
    try
    {
        Reading reading(_recordFile.string(), Reading::Mode::Tolerant);
        Read(ReadJson(_recordFile), _before, reading);
        FailOnErrors(reading);
    }
    catch (const std::exception& error)
    {
        LogWarning("[Workshop] all pictures are painted anew: {}", error.what());
        _before = {};
    }
}

void Workshop::Run()
{
    ReadRecord();
    _now.Inputs = HashInputs();
    if (_now.Inputs == _before.Inputs)
        return;

    const Studio studio(_content / "art", IconsOf(_content));
    const auto orders = studio.OrderAll();
    // Pages that were left half-written must not be taken for those of last time.
    fs::create_directories(_resources);
    fs::remove(_recordFile);
    for (const auto& [name, order] : orders)
        if (name.starts_with("Textures"))
            MakeSingles(name, order);
        else
            Make(name, order);
    RemoveOthers();

    JsonWriter json;
    Write(_now, json);
    WriteFile(_recordFile, json.Written());
}

std::vector<Painted> Workshop::PaintAll(const std::string& name, const CollectionOrder& order,
                                        const std::vector<std::string>& hashes) const
{
    // Pages of last time hold what has not changed.
    std::vector<Picture> pages;
    const auto* before = _before.Collections.Find(name);
    if (before)
    {
        int count = 0;
        for (const auto& [hash, print] : *before)
            count = std::max(count, print.Page + 1);
        pages.resize(static_cast<std::size_t>(count));
        ForAll(pages.size(), [&](std::size_t page) {
            pages[page] = ReadPng(_resources / fmt::format("{}_{}.png", name, page));
        });
    }

    std::vector<Painted> painted(order.Frames.size());
    std::set<std::string_view> seen;
    std::vector<std::size_t> fresh;
    for (std::size_t i = 0; i < hashes.size(); ++i)
        if (!hashes[i].empty() && seen.insert(hashes[i]).second)
        {
            const Print* print = before ? before->Find(hashes[i]) : nullptr;
            if (!print)
            {
                fresh.push_back(i);
                continue;
            }
            const Picture& page = pages[static_cast<std::size_t>(print->Page)];
            painted[i] = {Picture(print->Width, print->Height), static_cast<int>(print->Corner.X),
                          static_cast<int>(print->Corner.Y)};
            for (int y = 0; y < print->Height; ++y)
                std::copy_n(
                    &page.Texels[static_cast<std::size_t>(print->Y + y) * page.Width + print->X],
                    print->Width, &painted[i].Inside.At(0, y));
        }

    ForAll(fresh.size(), [&](std::size_t number) {
        const FrameOrder& frame = order.Frames[fresh[number]];
        try
        {
            const Rect area = frame.Area.value_or(Rect{{-Reach, -Reach}, {Reach, Reach}});
            painted[fresh[number]] = PaintSvg(frame.Svg, area, !frame.Area);
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error(name + "/" + frame.Name + ": " + error.what());
        }
    });
    LogInfo("[Workshop] {}: {} frames, {} painted", name, order.Frames.size(), fresh.size());
    return painted;
}

void Workshop::Make(const std::string& name, const CollectionOrder& order)
{
    const std::size_t count = order.Frames.size();
    std::vector<std::string> hashes;
    for (const FrameOrder& frame : order.Frames)
    {
        const Rect area = frame.Area.value_or(Rect{});
        hashes.push_back(HashOf(fmt::format("{}{} {} {} {} {}", _ownHash, area.Min.X, area.Min.Y,
                                            area.Max.X, area.Max.Y, frame.Svg)));
    }
    std::vector<Painted> painted = PaintAll(name, order, hashes);

    // Frames that look the same share one place. All frames of a family get the same full size.
    std::map<std::string_view, std::size_t> firstOf;
    std::map<std::string_view, Rect> families;
    for (std::size_t i = 0; i < count; ++i)
    {
        const auto first = firstOf.emplace(hashes[i], i).first->second;
        const Rect bounds = BoundsOf(painted[first]);
        if (const FrameOrder& frame = order.Frames[i]; !frame.Area && !frame.Family.empty())
        {
            auto [family, isNew] = families.emplace(frame.Family, bounds);
            family->second = isNew ? bounds : family->second.Joined(bounds);
        }
    }

    struct Lying
    {
        std::size_t Frame; // one of those that look so
        Rect Full;
        Packer::Spot Spot{};
    };
    std::map<std::pair<std::string_view, std::array<float, 4>>, Lying> all;
    CollectionData data;
    std::vector<Lying*> lyingOf;
    for (std::size_t i = 0; i < count; ++i)
    {
        const FrameOrder& frame = order.Frames[i];
        const std::size_t first = firstOf[hashes[i]];
        const Rect full = frame.Area             ? *frame.Area
                          : frame.Family.empty() ? BoundsOf(painted[first])
                                                 : families[frame.Family];
        lyingOf.push_back(
            &all.emplace(std::pair{std::string_view(hashes[i]),
                                   std::array{full.Min.X, full.Min.Y, full.Max.X, full.Max.Y}},
                         Lying{first, full})
                 .first->second);
    }

    std::vector<Lying*> bySize;
    for (auto& [key, lying] : all)
        bySize.push_back(&lying);
    std::sort(bySize.begin(), bySize.end(), [&](const Lying* one, const Lying* other) {
        const Picture &a = painted[one->Frame].Inside, &b = painted[other->Frame].Inside;
        return std::tuple(-a.Height, -a.Width, one->Frame, one->Full.Min.X, one->Full.Min.Y) <
               std::tuple(-b.Height, -b.Width, other->Frame, other->Full.Min.X, other->Full.Min.Y);
    });
    constexpr int Margin = CollectionData::Margin;
    Packer packer;
    for (Lying* lying : bySize)
        lying->Spot = packer.Place(painted[lying->Frame].Inside.Width + 2 * Margin,
                                   painted[lying->Frame].Inside.Height + 2 * Margin);

    const auto& heights = packer.Heights();
    std::vector<Picture> pages;
    for (int height : heights)
        pages.emplace_back(Packer::PageSize, height);
    ForAll(bySize.size(), [&](std::size_t number) {
        const Lying& lying = *bySize[number];
        const Painted& one = painted[lying.Frame];
        Picture cut(one.Inside.Width + 2 * Margin, one.Inside.Height + 2 * Margin);
        ::Print(cut, Margin, Margin, one.Inside,
                {one.X - static_cast<int>(lying.Full.Min.X),
                 one.Y - static_cast<int>(lying.Full.Min.Y)},
                {static_cast<int>(lying.Full.Size().X), static_cast<int>(lying.Full.Size().Y)});
        Bleed(cut);
        Picture& page = pages[static_cast<std::size_t>(lying.Spot.Page)];
        for (int y = 0; y < cut.Height; ++y)
            std::copy_n(&cut.At(0, y), cut.Width, &page.At(lying.Spot.X, lying.Spot.Y + y));
    });

    for (std::size_t i = 0; i < count; ++i)
    {
        const FrameOrder& frame = order.Frames[i];
        const Lying& lying = *lyingOf[i];
        const Painted& one = painted[lying.Frame];
        const Vec2 size = lying.Full.Size();
        FrameData& written = data.Frames.emplace_back();
        written.Name = frame.Name;
        written.Page = lying.Spot.Page;
        written.Place = {static_cast<float>(lying.Spot.X + Margin),
                         static_cast<float>(lying.Spot.Y + Margin)};
        written.Size = BoundsOf(one).Size();
        written.Offset = BoundsOf(one).Min - lying.Full.Min;
        written.FullSize = size;
        if (!frame.IsCentred)
            written.Anchor = {(frame.Anchor.X - lying.Full.Min.X) / size.X,
                              (lying.Full.Max.Y - frame.Anchor.Y) / size.Y};
        if (frame.Slice.size() == 4)
        {
            written.BorderLeft = frame.Slice[0], written.BorderTop = frame.Slice[1];
            written.BorderRight = frame.Slice[2], written.BorderBottom = frame.Slice[3];
        }
        _now.Collections[name][hashes[i]] = {lying.Spot.Page,       lying.Spot.X + Margin,
                                             lying.Spot.Y + Margin, one.Inside.Width,
                                             one.Inside.Height,     BoundsOf(one).Min};
    }
    data.Libraries = order.Libraries;

    ForAll(pages.size(), [&](std::size_t page) {
        WritePng(_resources / fmt::format("{}_{}.png", name, page), pages[page]);
    });
    JsonWriter json;
    Write(data, json);
    WriteFile(_resources / (name + ".json"), json.Written());
    _written.push_back(_resources / (name + ".json"));
    for (std::size_t page = 0; page < pages.size(); ++page)
        _written.push_back(_resources / fmt::format("{}_{}.png", name, page));
}

void Workshop::MakeSingles(const std::string& name, const CollectionOrder& order)
{
    fs::create_directories(_resources / name);
    ForAll(order.Frames.size(), [&](std::size_t number) {
        const FrameOrder& frame = order.Frames[number];
        const Rect area = frame.Area.value_or(Rect{{-Reach, -Reach}, {Reach, Reach}});
        const Painted painted = PaintSvg(frame.Svg, area, !frame.Area);
        Picture whole = painted.Inside;
        if (frame.Area)
        {
            whole = Picture(static_cast<int>(area.Size().X), static_cast<int>(area.Size().Y));
            ::Print(whole, painted.X - static_cast<int>(area.Min.X),
                    painted.Y - static_cast<int>(area.Min.Y), painted.Inside, {}, {});
        }
        Bleed(whole);
        WritePng(_resources / name / (frame.Name + ".png"), whole);
    });
    for (const FrameOrder& frame : order.Frames)
        _written.push_back(_resources / name / (frame.Name + ".png"));
}

void Workshop::RemoveOthers() const
{
    const std::set<fs::path> written(_written.begin(), _written.end());
    std::vector<fs::path> others;
    for (const auto& entry : fs::recursive_directory_iterator(_resources))
        if (entry.is_regular_file() && !written.contains(entry.path()))
            others.push_back(entry.path());
    for (const fs::path& path : others)
        fs::remove(path);
}
