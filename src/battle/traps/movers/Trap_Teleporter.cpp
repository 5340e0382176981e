/*
 * Moves the units on the trap to a tile nearby, or back to an entrance of their route.
 * OnSkillAction collects the possible stops through Around and IsStop, then Send places each
 * passenger and applies what the traits add; fares are collected once for the whole load. A stop
 * the player has clicked is kept in _stop and judged anew for every passenger, since ways may open
 * or close. Rings and light are looks only: the rings shrink as it acts and grow again when it is
 * loaded.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/pathfinding/RouteField.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "profile/parts/UserStatProfile.h"

namespace
{
constexpr TraitID GoesFarther{1, 1}, TakesMore{1, 2}, CostsAFare{2, 0}, Hurts{2, 1},
    Frightens{2, 2}, ReturnsThem{3, 0}, StopsOnRequest{3, 1};
} // namespace

// Whoever stands on it is somewhere else the next moment, not far away.
class Trap_Teleporter : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("light", &Trap_Teleporter::_light);
        field("rings", &Trap_Teleporter::_rings);
    }

    // The player may choose one of the tiles around it, where half of them get off as soon as a way
    // leads on from there.
    bool IsManualSkillUsable() const override { return HasTrait(StopsOnRequest); }
    std::optional<Vec2> RallyPoint() const override
    {
        return _stop ? std::optional(_stop->Position()) : std::nullopt;
    }
    void OnClickAction(Vec2 place) override
    {
        constexpr int OrderOnTheFloor = 9;
        constexpr float ReadingTime = 3; // seconds
        const Tile* tile = Field::Instance()->GetTile(place);
        // A refused click leaves the earlier choice as it is.
        if (!HasTrait(StopsOnRequest) || !tile || !tile->IsUnitPassable(true))
            return;
        const Cell away = tile->GetCell() - ParentTile().GetCell();
        // Any of the eight tiles around it will do, diagonals included: an offset of 1, -1 is
        // accepted, 2, 0 is not, nor is its own tile.
        if (away == Cell{} || std::abs(away.Column) > 1 || std::abs(away.Row) > 1)
            return;
        _stop = tile;
        EffectManager::SpawnPentagram(_stop->Position(), {.Order = OrderOnTheFloor});
        // The choice is kept even when no way leads on from there yet; the player is merely
        // warned, and Send ignores the stop until IsStop agrees.
        if (!IsStop(*_stop))
            Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Warning,
                         TextManager::GetLocalizedText("@UI_NoWayYet"), ReadingTime);
    }

protected:
    void Update() override
    {
        constexpr float Speeds[] = {600, -700}; // degrees a second
        Trap::Update();
        for (std::size_t i = 0; i < _rings.size(); ++i)
        {
            Transform& ring = _rings[i]->GetTransform();
            // Neighbouring rings turn in opposite directions, by whether their index is even or
            // odd.
            ring.SetLocalRotation(ring.LocalRotation() + Speeds[i % 2] * Time::Game.Delta);
        }
    }
    void OnLoaded() override { ScaleRings(0.7f, 0.5f); }

    float ReloadBonus() const override
    {
        return EmpowerValuePerLevel() * static_cast<float>(EmpowerLevel());
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr int Seats = 4;
        ScaleRings(0, 0.1f);
        Sound::Play("teleporter", Position());
        EffectManager::SpawnTeleporterFlash(Position());
        const std::vector<const TileBase*> stops = Around(HasTrait(GoesFarther) ? 2 : 1);
        // Send picks at random from this list and needs at least one entry, so without a stop
        // nobody travels. Rings, sound and flash have been set off by then.
        if (stops.empty())
            return;
        int count = 0;
        const int most = Seats + (HasTrait(TakesMore) ? Seats : 0);
        for (Unit& unit : FindMovable())
            if (!unit.IsBossUnit() && unit.GetType() != UnitType::Ram && count < most)
            {
                Send(unit, stops);
                ++count;
            }
        if (HasTrait(ReturnsThem))
            AddStat(UserStatProfile::Key_Teleporter_TraitRecall, count);
        if (HasTrait(CostsAFare) && count > 0)
            Collect(count);
        // The flicker never ends, so the flag lets it start at the first action only; otherwise
        // every action would add another one.
        if (!std::exchange(_isFlickering, true))
            StartRoutine(Coroutine_Flicker());
    }

private:
    // Tiles up to so far away on which people can get off.
    std::vector<const TileBase*> Around(int distance) const
    {
        std::vector<const TileBase*> tiles;
        const Cell own = ParentTile().GetCell();
        // A square, not a circle: distance 1 looks at 8 tiles and distance 2 at 24, its own left
        // out.
        for (int row = -distance; row <= distance; ++row)
            for (int column = -distance; column <= distance; ++column)
                if (const Tile* tile = Field::Instance()->GetTile(own + Cell{column, row});
                    tile && tile != &ParentTile() && IsStop(*tile))
                    tiles.push_back(tile);
        return tiles;
    }

    // Over a pit, or where one could walk as well, or from where a way leads on to a portal.
    bool IsStop(const Tile& tile) const
    {
        Field& field = *Field::Instance();
        if (!field.HasRoom(tile.GetCell()))
            return tile.IsHole;
        const PathfindingManager& paths = field.Paths();
        const Cell cell = tile.GetCell();
        // Doors are reckoned as open here, so a door between the trap and the tile does not rule
        // it out.
        if (!paths.Pathfind(ParentTile().GetCell(), cell, false, PathfindingManager::Doors::Open)
                 .empty())
            return true;
        for (const auto& [index, route] : field.GetRouteInfos())
            if (const FlowField* ways = paths.GetFlowField(index);
                index < PathfindingManager::SPECIAL_BARRICADE && ways &&
                ways->GetRecentFlowVector(false, cell) != PathfindingLibrary::Blocked)
                return true;
        return false;
    }

    void Send(Unit& unit, const std::vector<const TileBase*>& stops)
    {
        constexpr float Spread = 0.08f, Dizziness = 0.1f; // units, seconds
        Random& random = Battle::Random();
        // A first choice, which the cases below may replace. ReturnsThem goes before the player's
        // stop, so with that trait _stop has no say.
        Vec2 place = random.Item(stops)->Position();
        if (HasTrait(ReturnsThem))
        {
            // Whose way begins nowhere any more stays where he is.
            const RouteInfo* route = unit.GetRouteInfo();
            place = unit.Position();
            if (route && !route->StartingPoints.empty())
            {
                const IPathfindingTile* entrance = random.Item(route->StartingPoints);
                place = PathfindingLibrary::CentreOf(Cell{entrance->Col(), entrance->Row()});
            }
        }
        else if (_stop && IsStop(*_stop) && random.OneIn(2))
            place = _stop->Position();
        const float x = random.Range(-Spread, Spread);
        // Up to 0.08 units off in both directions, so that passengers for the same tile do not all
        // land on one point.
        unit.SetPlace(place + Vec2{x, random.Range(-Spread, Spread)});
        unit.Pull({}, this); // whoever falls from there has been sent down
        EffectManager::SpawnDemonSummonEffect(unit.Position());
        const EffectSourceContext source = EffectSourceContext::FromTrap(this);
        unit.ApplyStun(Dizziness, source);
        unit.ComboSources.Add(DamageSourceIndex(), 0);
        // Units of other sides are moved and made dizzy like the rest, but neither frightened nor
        // hurt.
        if (unit.Side() != SideType::Enemy)
            return;
        if (HasTrait(Frightens))
            unit.AddBuff(Fear(), source);
        if (HasTrait(Hurts))
        {
            constexpr float ShareOfHealth = 0.05f, MostPerLevel = 100;
            DamageUnit(unit,
                       std::min(ShareOfHealth * unit.HP(),
                                MostPerLevel * static_cast<float>(MasteryLevel())),
                       AttackType::Physical);
        }
    }

    static BuffProfile Fear()
    {
        return {.Type = BuffType::Fear,
                .Duration = 1.5f,
                .Effect = BuffEffectType::MoveSpeed,
                .Value = 0.5f,
                .Tint = {0.25f, 0, 0.25f, 0},
                .Subeffects = {SubbuffType::Fear}};
    }

    void Collect(int passengers)
    {
        constexpr float ReadingTime = 0.5f; // seconds
        GameManager* manager = GameManager::Instance();
        if (!manager)
            return;
        // One coin is asked for each passenger. What AddGold returns, cut to a whole number, is
        // both shown and entered in the statistic.
        const int gold = static_cast<int>(
            manager->AddGold(static_cast<float>(passengers), GoldChangeReason::Misc));
        EffectManager::SpawnTextEffect(Format("${0}", gold), Position(), {}, ReadingTime);
        AddStat(TrapCommonStatKey::Gold, gold);
    }

    void ScaleRings(float scale, float seconds)
    {
        // An earlier scaling may still be under way; left running, both would set the size of the
        // same rings in every frame.
        StopRoutine(_scaling);
        _scaling = StartRoutine(Coroutine_ScaleRings(scale, seconds));
    }
    Routine Coroutine_ScaleRings(float target, float seconds)
    {
        constexpr float Quarter = 1.57f;
        // Starts from the size the rings have now, so a scaling that was cut short goes on without
        // a jump. The first ring speaks for all, so there must be at least one.
        const float before = _rings.front()->GetTransform().LocalScale().X;
        // Runs by real time, unlike the turning of the rings, which follows the game clock.
        for (Passage way(Time::Real, seconds); way.GoesOn(); co_await NextFrame())
            for (const Ref<Sprite>& ring : _rings)
                ring->GetTransform().SetLocalScale(Lerp(before, target, std::sin(way * Quarter)));
    }

    Routine Coroutine_Flicker()
    {
        constexpr double Interval = 0.05; // seconds
        _light->GetObject().SetActive(true);
        while (true)
        {
            // Draws from Looks::Random and not from Battle::Random, so the flicker does not use up
            // the chance that decides where units land.
            _light->SetScale(Looks::Random().Range(1.18f, 1.22f));
            _light->SetColor({1, 1, 1, Looks::Random().Range(0.7f, 1)});
            co_await GameSeconds(Interval);
        }
    }

    Ref<Sprite> _light;
    std::vector<Ref<Sprite>> _rings;
    // Null until a click is accepted. The tile belongs to the field, not to the trap.
    const Tile* _stop = nullptr; // chosen by the player
    Running _scaling;
    bool _isFlickering = false;
};
COMPONENT(Trap_Teleporter);
