/*
 * Reads the recipes of the art folder and turns them into frames, each with its svg text, and into
 * clips that list frames by name. The constructor loads what the recipes draw on and then the
 * recipes themselves; OrderAll afterwards fills one order per collection from figures, pictures
 * and skins. A picture goes through Order for its looks and OrderLook for its tilesets, facings
 * and clips. Compose draws one frame by changing a copy of the layers and sending them through
 * DrawGroup, Draw and Shape, which share one Drawing.
 */
#include "pictures/recipes/Studio.h"

#include "engine/math/Random.h"
#include "pictures/Files.h"
#include "pictures/drawing/Shapes.h"

#include <algorithm>

namespace fs = std::filesystem;

// _figures is built from _parts and _palette, and members are built in the order the header
// declares them, so it must stay declared after both.
Studio::Studio(const fs::path& art, const fs::path& icons)
    : _palette(ReadRecord<Palette>(art / "palette.json")), _parts(art / "parts"),
      _skins(art / "skins", art / "skins.json"),
      _figures(art / "figures.json", art / "figures", _parts, _palette)
{
    // An icon without a body is passed over here; a layer that asks for it fails later, in Shape.
    if (const Json* all = ReadJson(icons).Find("icons"))
        for (const Json& icon : *all)
            if (const Json* body = icon.Find("body"))
                _icons[icon.Name()] = std::string(body->Text());

    // The folder below collections names the collection: collections/a/b/x.json belongs to "a/b".
    // The order of the files matters, as a picture can only be like one that was read before it.
    for (const fs::path& file : FilesIn(art / "collections", ".json"))
        ReadRecipes(file, file.parent_path().lexically_relative(art / "collections").string());
}

void Studio::ReadRecipes(const fs::path& file, const std::string& collection)
{
    const auto recipes = ReadRecord<RecipeFile>(file);
    Reading reading(file.string());
    PictureRecipe defaults;
    if (recipes.Defaults.Text)
    {
        Reading::Step step(reading, "defaults");
        Read(*recipes.Defaults.Text, defaults, reading);
    }
    for (const auto& [name, text] : recipes.Pictures)
    {
        Reading::Step step(reading, name);
        // Looked up before the rest of the text is read, because the model decides what the recipe
        // starts from. It may come from an earlier file, as _pictures is shared by all of them.
        const Json* like = text.Text->Find("like");
        const Picture* model = like ? _pictures.Find(like->Text()) : nullptr;
        if (like && !model)
            reading.Fail("no picture before it is called '" + std::string(like->Text()) + "'");
        if (_pictures.Contains(name))
            reading.Fail("there is another picture of this name");
        // A model takes the place of this file's defaults, it isn't added to them. The picture's
        // own text is then read over the copy, so it names only what differs.
        PictureRecipe recipe = model ? model->Recipe : defaults;
        Read(*text.Text, recipe, reading);
        // Empty means that none is given; otherwise OrderLook reads four numbers from it.
        if (!recipe.Area.empty() && recipe.Area.size() != 4)
            reading.Fail("area must be [x, y, width, height]");
        if (!recipe.Slice.empty() && recipe.Slice.size() != 4)
            reading.Fail("slice must be [left, top, right, bottom]");
        _pictures[name] = {file, collection, recipe};
    }
    reading.ThrowErrors();
}

// -------------------------------------------------------------------------------------- orders

OrderedMap<std::string, CollectionOrder> Studio::OrderAll() const
{
    OrderedMap<std::string, CollectionOrder> orders;
    OrderFigures(orders);
    for (const auto& [name, picture] : _pictures)
        try
        {
            // Order gets this same entry and adds none to the map, so the reference holds while
            // the frames grow.
            auto& frames = orders[picture.Collection].Frames;
            // Marks where this picture's frames begin. Those that OrderLook left without a group,
            // having neither tileset nor clips, get the name of their file.
            const std::size_t first = frames.size();
            Order(name, picture.Recipe, orders[picture.Collection]);
            for (std::size_t i = first; i < frames.size(); ++i)
                if (frames[i].Group.empty()) // then those of one file belong together
                    frames[i].Group = picture.File.stem().string();
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error(picture.File.string() + ": " + name + ": " + error.what());
        }

    // Each drawing of the interface is a picture of its own, in every tint that suits it.
    for (const auto& [name, skin] : _skins.All())
        for (const std::string& tint : _skins.TintsOf(skin))
        {
            Drawing drawing;
            // Must come before the definitions are read below, as Draw keeps the coloured shapes
            // in the drawing.
            drawing.Shapes = _skins.Draw(drawing, name, tint);
            // Draw puts the corner at the origin, so the area runs from there to the skin's size.
            // "button" in the tint "red" becomes "button_red".
            orders[skin.Collection].Frames.push_back(
                {.Name = tint.empty() ? name : name + "_" + tint,
                 .Svg = "<defs>" + drawing.Definitions + "</defs>" + drawing.Shapes,
                 .Area = Rect{{}, skin.Size},
                 .Anchor = {},
                 .IsCentred = true,
                 .Slice = skin.Slice,
                 .Family = {},
                 .Group = {}});
        }
    return orders;
}

// Slashes would part a collection from its frame.
static std::string FrameName(const std::string& library, const std::string& clip, int number)
{
    return library + "." + clip + "." + std::to_string(number);
}

// Takes over the timing alone. The frames come through AddFrame, in the order in which they play.
static ClipData StartClip(const ClipTiming& recipe)
{
    ClipData clip;
    clip.Rate = recipe.Rate;
    clip.Repeats = recipe.Repeats;
    clip.LoopStart = recipe.LoopStart;
    return clip;
}

static void AddFrame(ClipData& clip, const ClipTiming& recipe, int frame, const std::string& name)
{
    ClipFrameData data{name, "", 0};
    // The number is the event's place in the recipe's list, not its frame: with events at frames 2
    // and 5, frame 5 gets number 1. A frame without an event keeps an empty name and 0.
    for (int number = 0; const auto& [at, event] : recipe.Events)
    {
        if (at == frame)
            data.Event = event, data.EventNumber = number;
        ++number;
    }
    clip.Frames.push_back(data);
}

void Studio::OrderFigures(OrderedMap<std::string, CollectionOrder>& orders) const
{
    CollectionOrder& order = orders[_figures.Collection()];
    for (const auto& [name, creature] : _figures.All())
        try
        {
            // The first word names the library, or the whole name if it has no space. "Guard" and
            // "Guard tall" share "Guard", so their clips need different names to keep their frames
            // apart.
            const std::string library = name.substr(0, name.find(' '));
            for (const auto& [called, chosen] : creature.Clips)
            {
                if (chosen.Name.empty() && !chosen.Own) // it goes without this clip
                    continue;
                const FigureClip& recipe = _figures.FindClip(chosen);
                ClipData clip = StartClip(recipe);
                for (int frame = 0; frame < recipe.Frames; ++frame)
                {
                    const std::string frameName = FrameName(library, called, frame);
                    // One family for all clips of the library keeps their frames equally large.
                    // The anchor lies above the origin, as y grows downwards: a middle of 20 at
                    // scale 1.5 gives {0, -30}.
                    order.Frames.push_back(
                        {.Name = frameName,
                         .Svg = _figures.Draw(creature, _figures.PoseAt(creature, recipe, frame)),
                         .Area = {},
                         .Anchor = {0, -_figures.Middle() * creature.Scale},
                         .Slice = {},
                         .Family = library,
                         .Group = library});
                    AddFrame(clip, recipe, frame, frameName);
                }
                order.Libraries[library][called] = clip;
            }
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error("figure " + name + ": " + error.what());
        }
}

// Orders the plain picture first, then each look. A look is read over a fresh copy of the recipe,
// so looks don't build on each other; look 2 adds "_2" to the names.
void Studio::Order(const std::string& name, const PictureRecipe& recipe,
                   CollectionOrder& order) const
{
    OrderLook(name, recipe, "", order);
    for (const auto& [number, change] : recipe.Looks)
    {
        PictureRecipe look = recipe;
        Reading reading("look " + std::to_string(number));
        Read(*change.Text, look, reading);
        reading.ThrowErrors();
        OrderLook(name, look, "_" + std::to_string(number), order);
    }
}

// Makes frames for each tileset, facing and clip: two tilesets, four facings and a clip of 5
// frames give 40. One FrameOrder serves them all; what differs is set anew before each copy is
// pushed.
void Studio::OrderLook(const std::string& name, const PictureRecipe& recipe,
                       const std::string& look, CollectionOrder& order) const
{
    FrameOrder frame{.Name = {},
                     .Svg = {},
                     .Area = {},
                     .Anchor = recipe.Anchor,
                     .IsCentred = recipe.IsCentred,
                     .Slice = recipe.Slice,
                     .Family = {},
                     .Group = {}};
    // The recipe gives a corner and an extent, Rect takes two corners: [-16, -24, 32, 40] becomes
    // {-16, -24} to {16, 16}.
    if (const auto& area = recipe.Area; !area.empty())
        frame.Area = Rect{{area[0], area[1]}, {area[0] + area[2], area[1] + area[3]}};

    struct Version
    {
        std::string Name, Group;
        Paint Colours;
    };
    std::vector<Version> versions;
    for (const std::string& tileset : recipe.Tilesets)
    {
        const ColourNames* colours = _palette.Tilesets.Find(tileset);
        if (!colours)
            throw std::runtime_error("no tileset is called '" + tileset + "'");
        versions.push_back({tileset + "_" + name, tileset, Paint(_palette).With(*colours)});
    }
    // Without tilesets one version under the plain name remains, so that the loop below still runs
    // once.
    if (versions.empty())
        versions.push_back({name, {}, Paint(_palette)});

    // A copy, as Plays joins the clips under the picture's own name and would replace one called
    // the same.
    OrderedMap<std::string, ClipRecipe> clips = recipe.Clips;
    if (recipe.Plays)
        clips[name] = *recipe.Plays;

    for (const auto& [versionName, group, versionPaint] : versions)
        for (int turned = 0; turned < (recipe.HasFacings ? 360 : 90); turned += 90)
        {
            // Recipes look right, which is a quarter turn from down, counter-clockwise.
            const float facing = recipe.HasFacings ? 90.f - static_cast<float>(turned) : 0;
            // Turned 0 draws at facing 90 and gets no suffix; turned 90 draws at facing 0, just as
            // the recipe looks, and gets "@90"; 180 and 270 give -90 and -180.
            const std::string suffix = turned ? "@" + std::to_string(turned) : "";
            // The recipe's colours go over those of the tileset, which already lie over the
            // palette. The silhouette comes last, so that it covers them too.
            Paint paint = versionPaint.With(recipe.Colours);
            if (recipe.IsSilhouette)
                paint = paint.InOneColour("ink");
            // A tileset is the group if there is one. Without clips the group stays empty for
            // OrderAll to fill. Otherwise it names the picture with its look and facing, or the
            // library with the picture.
            frame.Group = !group.empty() || clips.Size() == 0 ? group
                          : recipe.Library.empty()            ? versionName + "/" + look + suffix
                                                              : recipe.Library + "/" + versionName;
            if (clips.Size() == 0)
            {
                frame.Name = versionName + look + suffix;
                frame.Svg = Compose(recipe, nullptr, 0, facing, paint);
                order.Frames.push_back(frame);
                continue;
            }
            // The facing is part of the library's name, so each facing has a library of its own
            // with the same clip names in it.
            const std::string library =
                (recipe.Library.empty() ? versionName : recipe.Library) + suffix;
            for (const auto& [plainName, clipRecipe] : clips)
            {
                const std::string called = plainName + look;
                ClipData clip = StartClip(clipRecipe);
                const bool isLoop = clipRecipe.Repeats == ClipData::Repeat::Loop;
                // Four frames of a loop show the times 0, .25, .5 and .75, since 1 would repeat
                // the start. Otherwise they show 0, 1/3, 2/3 and 1 and reach the end. The max
                // keeps a single frame from dividing by 0.
                const int steps = std::max(1, clipRecipe.Frames - (isLoop ? 0 : 1));
                for (int number = 0; number < clipRecipe.Frames; ++number)
                {
                    frame.Name = FrameName(library, called, number);
                    // Without a shared library all clips of a picture and facing are equally
                    // large; in a shared one each clip has a size of its own.
                    frame.Family = recipe.Library.empty() ? library : library + "/" + called;
                    frame.Svg = Compose(recipe, &clipRecipe,
                                        static_cast<float>(number) / static_cast<float>(steps),
                                        facing, paint);
                    order.Frames.push_back(frame);
                    AddFrame(clip, clipRecipe, number, frame.Name);
                }
                if (plainName == recipe.Still)
                {
                    // Copies the clip's first frame under the name the picture would have without
                    // clips. It counts back from the end, so nothing else may be pushed after the
                    // loop above, and the clip needs at least one frame.
                    FrameOrder still = order.Frames[order.Frames.size() -
                                                    static_cast<std::size_t>(clipRecipe.Frames)];
                    still.Name = versionName + look + suffix;
                    order.Frames.push_back(still);
                }
                order.Libraries[library][called] = clip;
                // Further names for the same clip; they point to the frames already drawn.
                for (const std::string& also : clipRecipe.Also)
                    order.Libraries[library][also + look] = clip;
            }
        }
}

// ------------------------------------------------------------------------------------- drawing

static void Move(std::vector<Layer>& layers, const OrderedMap<std::string, Change>& moves)
{
    // Reads each change over every layer of that name, as several may share one, and what it
    // doesn't mention stays. A name that fits no layer is an error, so a misspelt move can't go
    // unnoticed.
    for (const auto& [name, change] : moves)
    {
        Reading reading("moves");
        Reading::Step step(reading, name);
        bool isFound = false;
        for (Layer& layer : layers)
            if (layer.Name == name)
                Read(*change.Text, layer, reading), isFound = true;
        if (!isFound)
            reading.Fail("no layer has this name");
        reading.ThrowErrors();
    }
}

// Draws from a copy, so each frame starts from the recipe's own layers. The clip's moves come
// after the recipe's and win where both set the same value.
std::string Studio::Compose(const PictureRecipe& recipe, const ClipRecipe* clip, float time,
                            float facing, const Paint& paint) const
{
    Drawing drawing;
    std::vector<Layer> layers = recipe.Layers;
    Move(layers, recipe.Moves);
    if (clip)
        Move(layers, clip->Moves);
    // Added after the moves, so a seed that a move sets is shifted as well.
    for (Layer& layer : layers)
        layer.Seed += recipe.Seed;
    for (std::size_t i = 0; i < layers.size();)
    {
        // Only neighbours join: layers of the groups A, A, B, A are drawn as three groups, and a
        // layer without a group stands alone.
        std::size_t end = i + 1;
        while (!layers[i].Group.empty() && end < layers.size() &&
               layers[end].Group == layers[i].Group)
            ++end;
        DrawGroup(drawing, {&layers[i], &layers[i] + (end - i)}, time, facing, paint);
        i = end;
    }
    if (drawing.Definitions.empty())
        return drawing.Shapes;
    return "<defs>" + drawing.Definitions + "</defs>" + drawing.Shapes;
}

// One outline goes around all layers of a group.
void Studio::DrawGroup(Drawing& drawing, std::vector<Layer> group, float time, float facing,
                       const Paint& paint) const
{
    // The whole group is drawn in ink with its outlines first, then again in colour without them.
    // The second pass covers the ink inside, so no line parts layers that overlap. The group is a
    // copy, so clearing the outlines changes nothing outside.
    if (!group[0].Group.empty())
        for (Layer& layer : group)
        {
            Draw(drawing, layer, time, facing, paint.InOneColour("ink"));
            layer.Outline = 0;
        }
    for (const Layer& layer : group)
        Draw(drawing, layer, time, facing, paint);
}

void Studio::Draw(Drawing& drawing, const Layer& layer, float time, float facing,
                  const Paint& general) const
{
    const float opacity = layer.Opacity.At(time);
    const float scale = layer.Scale.At(time);
    const Vec2 stretch = layer.Stretch.At(time);
    const bool isRing = layer.Ring > 0;
    // A ring goes on even at scale 0, as Hurry may put its pieces at other times than this; Ring
    // tests the size of each.
    if (opacity <= 0.004f || (!isRing && (scale == 0 || stretch.X == 0 || stretch.Y == 0)))
        return;
    const Paint paint = general.With(layer.Colours);
    const Vec2 way = layer.At.At(time);
    const float turn = layer.Turn.At(time);

    std::vector<Vec2> places = layer.Places;
    if (places.empty())
        places.push_back({});
    for (const Vec2 place : places)
    {
        if (layer.IsMounted)
        {
            // Facing matters only for mounted layers. It turns their place and angle, while Mount
            // lifts them straight up the picture whatever the facing.
            const std::string mounted = Mount(drawing, layer, (place + way).Turned(facing),
                                              turn + facing, layer.Rise.At(time), paint);
            // The opacity goes around the finished whole, so the pieces lying over each other in
            // it fade as one.
            drawing.Shapes += Placed(mounted, {}, 0, {1, 1}, opacity);
            continue;
        }
        if (!isRing)
        {
            // Turn and scale lie inside and the stretch outside, so it follows the axes of the
            // picture, not those of the turned shape.
            drawing.Shapes +=
                Placed(Placed(Shape(drawing, layer, paint, time), {}, turn, {scale, scale}),
                       place + way, 0, stretch, opacity);
            continue;
        }
        // Puffs flow into each other: one outline goes around all of them.
        std::string ring;
        if (!layer.Blob.empty() && layer.Outline != 0)
            ring = Ring(drawing, layer, place, time, paint.InOneColour("ink"));
        // The ink ring beneath already carries the outline. Both rings start from the same seed,
        // so their puffs lie exactly over each other.
        Layer inner = layer;
        if (!ring.empty())
            inner.Outline = 0;
        ring += Ring(drawing, inner, place, time, paint);
        drawing.Shapes += Placed(ring, {}, 0, {1, 1}, opacity);
    }
}

std::string Studio::Ring(Drawing& drawing, const Layer& layer, Vec2 place, float time,
                         const Paint& paint) const
{
    std::string ring;
    // Seeded anew in each call, so the pieces stay where they are from frame to frame. A piece
    // without size is skipped only after its numbers are drawn, or those after it would jump.
    Random random(layer.Seed);
    const float step = 360.f / static_cast<float>(layer.Ring);
    Layer one = layer;
    for (int i = 0; i < layer.Ring; ++i)
    {
        // In a ring of 4 a step is 90 degrees: piece 1 stands at 90 with an Unrest of 0, and
        // between 45 and 135 with 1. With 1 the pieces also shrink to as little as .3 and may move
        // in to the centre.
        const float angle = (static_cast<float>(i) + random.Range(-.5f, .5f) * layer.Unrest) * step;
        const float far = 1 - random.Range(0, 1) * layer.Unrest;
        const float large = 1 - random.Range(0, .7f) * layer.Unrest;
        one.Seed = layer.Seed + i;
        // Lets pieces run ahead: if .2 is drawn, the time .4 counts as .4 / .8 = .5. From .8 on
        // that piece stays at its end.
        const float own =
            layer.Hurry > 0 ? std::min(1.f, time / (1 - random.Range(0, layer.Hurry))) : time;
        const Vec2 size = layer.Stretch.At(own) * (layer.Scale.At(own) * large);
        if (size.X == 0 || size.Y == 0)
            continue;
        // The piece is moved out first and then turned about the centre. Every other piece spins
        // the opposite way, and without Stays each also leans with its angle.
        ring += Placed(Shape(drawing, one, paint, own),
                       ((place + layer.At.At(own)) * far).Turned(angle),
                       layer.Turn.At(own) * (i % 2 ? -1.f : 1.f) + (layer.Stays ? 0 : angle), size);
    }
    return ring;
}

std::string Studio::DrawFigure(const Layer& layer, float time) const
{
    // A copy, so that the layer's colours and slots change only this one drawing.
    Creature creature = _figures.Find(layer.Figure);
    for (const auto& [name, colour] : layer.Colours)
        creature.Colours[name] = colour;
    // Slots names what stays on: the others are emptied. An empty list leaves everything on.
    if (!layer.Slots.empty())
        for (const char* slot : Figures::Slots)
            if (std::find(layer.Slots.begin(), layer.Slots.end(), slot) == layer.Slots.end())
                creature.Wears[slot] = {};
    if (layer.Clip.empty())
        return _figures.Draw(creature, _figures.FindPose(creature, layer.Pose));
    // A clip the creature has under this name goes first; otherwise the name is taken as that of a
    // clip itself.
    const ChosenClip* own = creature.Clips.Find(layer.Clip);
    const ChosenClip chosen = own ? *own : ChosenClip{layer.Clip, {}};
    const FigureClip& clip = _figures.FindClip(chosen);
    // Rounds to the nearest frame: of 4 frames, .75 gives 3 and .9 gives 4. A loop takes that back
    // to 0, other clips hand it to PoseAt as it is.
    const int frame = static_cast<int>(time * static_cast<float>(clip.Frames) + 0.5f);
    const bool isLoop = clip.Repeats == ClipData::Repeat::Loop;
    return _figures.Draw(creature,
                         _figures.PoseAt(creature, clip, isLoop ? frame % clip.Frames : frame));
}

// Gives the bare shape, which the callers then place. The first filled name in the order below
// decides, so a layer with both a part and an icon shows the part.
std::string Studio::Shape(Drawing& drawing, const Layer& layer, const Paint& paint,
                          float time) const
{
    // A negative outline asks for the palette's; 0 means none, which DrawGroup and Draw rely on.
    const float outline = layer.Outline < 0 ? _palette.Outline : layer.Outline;
    if (!layer.Part.empty())
        return _parts.Draw(layer.Part, paint, outline);
    if (!layer.Skin.empty())
    {
        const Vec2 size = layer.Size == Vec2{} ? _skins.Find(layer.Skin).Size : layer.Size;
        // Skins draw from their corner, layers around their middle, so a skin of 40 by 20 is moved
        // by {-20, -10}.
        return Placed(_skins.Draw(drawing, layer.Skin, layer.Tint, size), size * -0.5f);
    }
    if (!layer.Figure.empty())
        return DrawFigure(layer, time);
    if (!layer.Machine.empty())
    {
        const Picture* other = _pictures.Find(layer.Machine);
        if (!other)
            throw std::runtime_error("no picture is called '" + layer.Machine + "'");
        // Draw adds to the drawing's shapes, but here they must come back as text. So those drawn
        // so far are set aside and put back at the end, while the definitions stay shared.
        std::string before = std::exchange(drawing.Shapes, {});
        const PictureRecipe& recipe = other->Recipe;
        std::vector<Layer> inside = recipe.Layers;
        Move(inside, recipe.Moves);
        // Shows the other picture as its still clip begins, at time 0 and facing 0. Machines must
        // not lead back to themselves, as each is drawn through here again.
        if (const ClipRecipe* still = recipe.Clips.Find(recipe.Still))
            Move(inside, still->Moves);
        for (const Layer& inner : inside)
            Draw(drawing, inner, 0, 0, paint.With(recipe.Colours));
        return std::exchange(drawing.Shapes, std::move(before));
    }
    // The sizes are radii; without a second one the glow is round.
    if (!layer.Glow.empty())
        return "<ellipse rx=\"" + Digits(layer.Size.X) + "\" ry=\"" +
               Digits(layer.Size.Y > 0 ? layer.Size.Y : layer.Size.X) + "\" fill=\"" +
               drawing.Glow(paint(layer.Glow)) + "\"/>";
    if (!layer.Shard.empty())
        return DrawShard(paint, layer.Shard, layer.Size, layer.Seed, outline);
    if (!layer.Blob.empty())
        return DrawBlob(paint, layer.Blob, layer.Size, layer.Seed, outline);
    // The two names are joined, so only one of them may be filled. It also decides the rim.
    if (!layer.Cloud.empty() || !layer.Splat.empty())
        return DrawBurst(paint, layer.Cloud + layer.Splat, layer.Size, layer.Seed, outline,
                         layer.Splat.empty() ? BurstRim::Round : BurstRim::Spiky,
                         layer.Torn.At(time));
    if (!layer.Bolt.empty())
        return DrawBolt(paint, layer.Bolt, layer.Size, layer.Seed, outline);
    if (!layer.Icon.empty())
    {
        const std::string* icon = _icons.Find(layer.Icon);
        if (!icon)
            throw std::runtime_error("no icon is called '" + layer.Icon + "'");
        // Icons take their colours from the interface's palette without a tint; the paint doesn't
        // reach them.
        return DrawIcon(drawing, *icon, layer.Size.X, _skins.Colour(layer.Colour),
                        _skins.Colour("ink"));
    }
    throw std::runtime_error("a layer shows nothing");
}

// A part's sides come from its shape, so that it stays lit right at any angle.
std::string Studio::Mount(Drawing& drawing, const Layer& layer, Vec2 at, float turn, float rise,
                          const Paint& paint) const
{
    // Other things are only lifted and turned, and shown at time 0: they get neither shadow nor
    // sides.
    if (layer.Part.empty())
        return Placed(Shape(drawing, layer, paint), at - Vec2{0, rise}, turn);

    constexpr float Step = 2, ThinOutline = 1.3f;
    const auto raised = [&](float height, const std::string& inside) {
        return Placed(inside, at - Vec2{0, height}, turn);
    };
    // Kept once, as the shadow, each step of the sides and the top use it again.
    const std::string silhouette =
        drawing.Keep(_parts.Draw(layer.Part, paint.InOneColour("ink"), _palette.Outline));
    std::string drawn;
    // Lies at the place itself, without the rise, so a part that is lifted moves away from its
    // shadow.
    if (!layer.HasNoShadow)
        drawn += Placed(silhouette, at + Vec2{5, 5}, turn, {1, 1}, .3f);
    std::string sides;
    if (layer.Thick > 0)
    {
        const std::string side = drawing.Keep(_parts.Draw(layer.Part, paint.Darker(2), 0));
        // A thickness of 5 gives sides at 0, 2 and 4, and the top lies at 5.
        for (float height = 0; height < layer.Thick; height += Step)
        {
            // Kept apart from the sides, because the ink of all steps must lie beneath them; drawn
            // in turn, each step's ink would cover the side below it.
            drawn += raised(rise + height, silhouette);
            sides += raised(rise + height, side);
        }
    }
    // From bottom to top: shadow, ink, sides, the part. The ink already outlines a thick part, so
    // its face gets only the thin line.
    return drawn + raised(rise + layer.Thick, silhouette) + sides +
           raised(rise + layer.Thick,
                  _parts.Draw(layer.Part, paint, layer.Thick > 0 ? ThinOutline : _palette.Outline));
}
