/*
 * Plays a small battle in a hidden window and returns its screenshots as a film that can be shown
 * in a loop. The constructor builds the field and lists who is to come; Play then moves the world
 * on, three steps to a picture. One clock, _time, governs arrivals, the use of the machine and the
 * pictures, and starts below zero, so that the film begins in the midst of things. Meanwhile the
 * machine's record is watched, to tell whether it did anything.
 */
#include "Scene.h"

#include "Recipe.h"
#include "battle/control/Battle.h"
#include "battle/grid/Field.h"
#include "battle/lighting/Decoration_Torch.h"
#include "battle/lighting/FieldLightController.h"
#include "battle/scenery/FieldScenery.h"
#include "battle/traps/Traps.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "data/GameConstants.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "engine/render/gpu/Projector.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "ui/battle/panels/UnitHPBars.h"

#include <cmath>
#include <stdexcept>

namespace
{
constexpr int Width = 666, Height = 375; // pixels: as large as the loadout shows it at 1920 x 1080
constexpr int StepsPerPicture = 3;
constexpr double Step = 1.0 / (FilmRate * StepsPerPicture); // seconds

class Scene
{
public:
    // Keeps a reference to the recipe, and the guests point into its groups, so the recipe must
    // outlive the scene. The name is looked up both as a trap and as a consumable, and one of them
    // must know it.
    Scene(const std::string& machine, const Recipe& recipe, const Ground& ground)
        : _recipe(recipe), _trap(FindValue<TrapType>(machine)),
          _consumable(FindValue<ConsumableTrapType>(machine)),
          _window({.Width = Width, .Height = Height, .IsOnScreen = false}), _projector(_world)
    {
        if (!_trap && !_consumable)
            throw std::runtime_error("there is no such machine");
        GameConstants::IsCinematicMode = true; // no numbers fly
        BuildField(ground);
        for (const Recipe::Group& group : recipe.Come)
            for (int i = 0; i < group.Count; ++i)
                _guests.push_back({&group, i, group.After + group.Every * static_cast<float>(i)});
    }

    // Plays from -Unseen until there are enough pictures. With 3 seconds unseen and 5 seen, the
    // time of 60 pictures passes first, of which the last 8 are kept, then 100 make the film.
    Film Play()
    {
        constexpr int Blended = 8; // pictures at its end, with those before its beginning
        const int count = static_cast<int>(std::lround(_recipe.Seconds * FilmRate));
        std::vector<Pixels> before, pictures;
        for (_time = -_recipe.Unseen; static_cast<int>(pictures.size()) < count;)
        {
            // _time is a sum of many small floats, so it is rounded to the nearest picture instead
            // of cut.
            const int next = static_cast<int>(std::lround(_time * FilmRate));
            Advance(next >= -Blended);
            if (next >= 0)
                pictures.push_back(_window.Screenshot());
            else if (next >= -Blended)
                before.push_back(_window.Screenshot());
        }
        // The last pictures fade into those before the first: with 8 the shares are 32, 64 and so
        // on to 256, so the very last is wholly the one before picture 0 and the loop closes
        // without a jump. The film needs at least as many pictures as were kept before it.
        for (std::size_t i = 0; i < before.size(); ++i)
            Blend(pictures[pictures.size() - before.size() + i], before[i],
                  static_cast<std::uint32_t>(256 * (i + 1) / before.size()));
        return {std::move(pictures), _hasWorked};
    }

private:
    struct Guest
    {
        const Recipe::Group* Of;
        int Number;
        float Time; // when he comes
    };

    void BuildField(const Ground& ground)
    {
        constexpr int OverCreatures = 28;
        Object& place = _world.Battle().AddChild("Field");
        Battle::Build(place, ground.Level, 1);
        Field& field = *Field::Instance();
        place.Add<FieldScenery>(field);
        place.Add<FieldLightController>();
        place.AddChild("HealthBars").Add<UnitHPBars>().SetOrder(OverCreatures);
        for (const DecorationData& torch : ground.Torches)
            Spawn<Decoration_Torch>("Decoration_Torch", field.ParentOfDecorations(), field,
                                    *field.GetTile(Cell{torch.Col, torch.Row}), torch);
        auto& eye = *Spawn<Camera>("BattleCamera", _world.Battle());
        const float width = _recipe.Width * TileSize;
        eye.SetBaseSize({width, width * Height / Width});
        eye.GetTransform().SetPosition(CentreOf(_recipe.Eye));
        _world.IsSeen = false;
        _world.Frame(Step); // the ways are known now

        for (const PrebuiltTrapData& other : _recipe.Beside)
            Traps::Install(*field.GetTile(Cell{other.Col, other.Row}), other.Type, other.Direction,
                           {.IsPrebuilt = true});
        if (!_recipe.Uses)
            Use();
    }

    // As long as one picture of the film takes.
    void Advance(bool isSeen)
    {
        for (int i = 1; i <= StepsPerPicture; ++i)
        {
            for (const Guest& guest : _guests)
                if (guest.Time <= _time)
                    Enter(guest);
            std::erase_if(_guests, [this](const Guest& guest) { return guest.Time <= _time; });
            // Without Uses the comparison holds at any time, but then BuildField has used it
            // already and _isUsed bars a second use.
            if (!_isUsed && _time >= _recipe.Uses)
                Use();
            _world.IsSeen = isSeen && i == StepsPerPicture;
            // Speed changes how fast the world runs, not the film's clock: at 2 the world moves a
            // thirtieth of a second a step, while After and Uses still count the film's seconds.
            _world.Frame(Step * static_cast<double>(_recipe.Speed));
            _time += static_cast<float>(Step);
            Watch();
        }
    }

    void Enter(const Guest& guest)
    {
        const Recipe::Group& group = *guest.Of;
        Vec2 place = group.From;
        if (group.Every <= 0) // a crowd, as sunflowers grow
        {
            // The root keeps the crowd evenly dense: number 0 stands at the place itself, number 4
            // is 0.72 tiles away, turned by 550 degrees.
            constexpr float Turn = 137.5f, Spread = 0.36f; // degrees, tiles
            const auto number = static_cast<float>(guest.Number);
            place += Vec2{Spread * std::sqrt(number), 0}.Turned(Turn * number);
        }
        Unit* unit = Units::Spawn(group.Who, CentreOf(place), group.Route);
        if (!unit)
            throw std::runtime_error("nobody can stand where they come");
        // A consumable that is not used yet is asked by its kind. A trap that is not built yet
        // gives null, and then Health counts, if it is set.
        const Trap* striking = _machine      ? _machine.Get()
                               : _consumable ? ConsumableTrap::Of(*_consumable)
                                             : nullptr;
        // Passed is the wished health divided by his own: 3 blows of 20 against 40 make 1.5.
        if (group.Blows > 0 && striking)
            unit->IncreaseMaxHP(group.Blows * striking->ModifiedDamage() / unit->MaxHP());
        else if (group.Health > 0)
            unit->IncreaseMaxHP(group.Health / unit->MaxHP());
    }

    void Use()
    {
        _isUsed = true;
        Tile& tile = *Field::Instance()->GetTile(_recipe.At);
        if (_trap)
        {
            _machine = Traps::Install(tile, *_trap, _recipe.Looks, {});
            if (_recipe.Points)
                _machine->OnClickAction(CentreOf(*_recipe.Points));
            return;
        }
        const ConsumableTrap* consumable = ConsumableTrap::Of(*_consumable);
        if (!consumable || !consumable->IsUsableOn(tile) || !consumable->UseOn(tile, true))
            return;
        if (Object* lying = tile.InstalledConsumableTrap())
            _machine = lying->GetComponent<Trap>();
        else
            _hasWorked = true; // it acts at once
    }

    // Whether its record tells of new deeds. A barricade's is that it stands in somebody's way.
    void Watch()
    {
        if (!_machine)
            return;
        const std::int64_t deeds = _machine->GetStat(TrapCommonStatKey::Activation) +
                                   _machine->GetStat(TrapCommonStatKey::Damage);
        // Until the film begins the count only sets the mark, so deeds in the unseen part don't
        // count. Once true, _hasWorked stays true, even when the machine is gone.
        if (_time <= 0)
            _deedsBefore = deeds;
        else
            _hasWorked |= deeds > _deedsBefore || (_trap == TrapType::Barricade &&
                                                   Units::Nearest(_machine->ParentTile().Position(),
                                                                  TileSize, SideType::Enemy));
    }

    // Mixes each of the four bytes by itself: 100 and 200 with share 64 give (100 * 192 + 200 *
    // 64) / 256 = 125. Both pictures must be of one size.
    static void Blend(Pixels& picture, const Pixels& other, std::uint32_t share) // of 256
    {
        for (std::size_t i = 0; i < picture.Cells().size(); ++i)
        {
            const std::uint32_t a = picture.Cells()[i], b = other.Cells()[i];
            std::uint32_t mixed = 0;
            for (int shift = 0; shift < 32; shift += 8)
                mixed |=
                    ((a >> shift & 255) * (256 - share) + (b >> shift & 255) * share) >> 8 << shift;
            picture.Cells()[i] = mixed;
        }
    }

    const Recipe& _recipe;
    std::optional<TrapType> _trap;
    std::optional<ConsumableTrapType> _consumable;
    // Members are made in this order and destroyed in reverse: the window is there before the
    // world, and the projector, which is given the world, goes first.
    Window _window;
    World _world;
    Projector _projector;
    std::vector<Guest> _guests; // who are still to come
    Ref<Trap> _machine;
    float _time = 0; // seconds since the film began
    std::int64_t _deedsBefore = 0;
    bool _isUsed = false, _hasWorked = false;
};
} // namespace

Film PlayScene(const std::string& machine, const Recipe& recipe, const Ground& ground)
{
    return Scene(machine, recipe, ground).Play();
}
