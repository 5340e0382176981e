// Turns all recipes into orders: which frames there are, and what each shows.
#pragma once

#include "pictures/recipes/Figures.h"
#include "pictures/recipes/Skins.h"

struct FrameOrder
{
    std::string Name;
    std::string Svg;          // around the origin
    std::optional<Rect> Area; // of the full picture; else what is painted
    Vec2 Anchor;
    bool IsCentred = false;
    std::vector<float> Slice;
    std::string Family; // frames of one family are as large as the largest of them
    // What is drawn together, and what of it, "Trap_Dart/@90"; empty: with everything.
    std::string Group;
};

struct CollectionOrder
{
    std::vector<FrameOrder> Frames;
    OrderedMap<std::string, CollectionData::Library> Libraries;
};

class Studio
{
public:
    // The art's folder, and the file of the icons.
    Studio(const std::filesystem::path& art, const std::filesystem::path& icons);

    OrderedMap<std::string, CollectionOrder> OrderAll() const;

private:
    struct RecipeFile
    {
        Change Defaults; // with what each picture begins
        OrderedMap<std::string, Change> Pictures;
        static void Describe(Fields& field)
        {
            field("defaults", &RecipeFile::Defaults);
            field("pictures", &RecipeFile::Pictures);
        }
    };

    void ReadRecipes(const std::filesystem::path& file, const std::string& collection);
    void OrderFigures(OrderedMap<std::string, CollectionOrder>& orders) const;
    void Order(const std::string& name, const PictureRecipe& recipe, CollectionOrder& order) const;
    void OrderLook(const std::string& name, const PictureRecipe& recipe, const std::string& look,
                   CollectionOrder& order) const;

    // One state of a picture: `facing` is how far it is turned from looking right.
    std::string Compose(const PictureRecipe& recipe, const ClipRecipe* clip, float time,
                        float facing, const Paint& paint) const;
    void DrawGroup(Drawing& drawing, std::vector<Layer> group, float time, float facing,
                   const Paint& paint) const;
    void Draw(Drawing& drawing, const Layer& layer, float time, float facing,
              const Paint& paint) const;
    std::string Ring(Drawing& drawing, const Layer& layer, Vec2 place, float time,
                     const Paint& paint) const;
    std::string Shape(Drawing& drawing, const Layer& layer, const Paint& paint,
                      float time = 0) const;
    std::string DrawFigure(const Layer& layer, float time) const;
    std::string Mount(Drawing& drawing, const Layer& layer, Vec2 at, float turn, float rise,
                      const Paint& paint) const;

    Palette _palette;
    Parts _parts;
    Skins _skins;
    Figures _figures;
    OrderedMap<std::string, std::string> _icons;

    struct Picture
    {
        std::filesystem::path File;
        std::string Collection;
        PictureRecipe Recipe;
    };
    OrderedMap<std::string, Picture> _pictures;
};
