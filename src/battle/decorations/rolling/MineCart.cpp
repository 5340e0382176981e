/*
 * Moves carts along a fixed list of rail tiles and lets them ram the units they touch. CartRail
 * works out the route once, then spawns a cart at its first tile at every interval and hands it
 * the route. Update turns elapsed time into a place between two neighbouring tiles, and Turn adds
 * the swinging and the sparks. Contacts lead to Ram, which hurts the unit, wears the cart down and
 * may end in Break; a cart that survives is destroyed at the last tile.
 */
#include "battle/decorations/rolling/MineCart.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/PrefabManager.h"
#include "battle/control/hits/Blast.h"
#include "battle/control/stats/DifficultyCurve.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Unit.h"
#include "data/texts/TextManager.h"
#include "engine/core/Contains.h"
#include "engine/math/Looks.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/Template.h"

COMPONENT(MineCart, VisualObject, _maxHealth, _moveSpeed, _damage, _leastPush, _mostPush,
          _leastLift, _mostLift);

using GameConstants::TileSize;

static constexpr float DrawnHeading = -90; // degrees: carts are painted looking down

void MineCart::Init(std::vector<Tile*> route, MineCartType type)
{
    constexpr float Hardening = 0.6f; // share of what stages add to creatures
    _route = std::move(route);
    _type = type;
    _health = _maxHealth;
    const GameManager* manager = GameManager::Instance();
    // Without a manager the cart counts as one of stage difficulty 1. The authored damage is
    // replaced, so Init is meant to run once per cart.
    _damage = DifficultyCurve::Stat(_damage, manager ? manager->StageDifficulty() : 1, Hardening);
    SetPosition(_route.front()->Position());
    // Reads the second tile as well, which is why a route needs two. Starting from the true
    // heading keeps the first Turn from seeing a bend that isn't there.
    _lastHeading = (_route[1]->Position() - _route[0]->Position()).Angle();
    GetTransform().SetLocalRotation(_lastHeading - DrawnHeading);
    _wheels = LoopingSound("cartwheels", 0, 1, LoopingSound::Clock::Game,
                           static_cast<double>(Looks::Random().Range(0, 5)));
}

// ---------------------------------------------------------------------------------------- it rolls

void MineCart::Update()
{
    if (_isBroken || Time::Game.Delta <= 0) // in a pause, its sparks would pile up
        return;
    const float wholeTime = TileSize / _moveSpeed;
    _time += Time::Game.Delta;
    // A long frame may cross several tiles, and the time left over is kept. With five tiles and
    // time for 2.5 of them, the cursor goes from 0 to 2 and half a tile remains. It stops at the
    // last tile but one, so that the tile after the cursor always exists.
    while (_time >= wholeTime && _cursor + 2 < _route.size())
    {
        _time -= wholeTime;
        ++_cursor;
    }
    const Vec2 from = _route[_cursor]->Position(), to = _route[_cursor + 1]->Position();
    // On the last stretch the loop above no longer takes time off, so the share grows until it is
    // cut to 1, and that is the sign that the cart has arrived.
    const float share = std::min(_time / wholeTime, 1.0f);
    SetPosition(Lerp(from, to, share) + _rattle);
    _wheels->SetVolume(Sound::VolumeAt(Position()));
    _rattle = _rattle * 0.9f;
    Turn(share, (to - from).Normalized());
    if (share >= 1)
        GetObject().Destroy(); // it has reached the end of its rails
}

// In a bend it turns while it crosses the middle of the tile.
float MineCart::Heading(float share) const
{
    // The tile is the one whose middle is nearest, and the blend runs from 0 where the cart enters
    // it to 1 where it leaves. A share of 0.25 is 0.75 through the tile at the cursor; a share of
    // 0.75 is 0.25 through the next one.
    const std::size_t tile = share > 0.5f ? _cursor + 1 : _cursor;
    const float blend = share > 0.5f ? share - 0.5f : share + 0.5f;
    const auto way = [this](std::size_t from) {
        return (_route[from + 1]->Position() - _route[from]->Position()).Normalized();
    };
    // The ways are blended as vectors and not as angles, so no jump at 360 degrees can occur. From
    // right to up, the middle of the tile gives 45 degrees. The first and the last tile lack a
    // neighbour on one side, so there the cart just follows its stretch.
    if (tile >= 1 && tile + 1 < _route.size())
        return Lerp(way(tile - 1), way(tile), blend).Angle();
    return way(_cursor).Angle();
}

void MineCart::Turn(float share, Vec2 direction)
{
    constexpr float Inertia = 20, Damping = 7, Wild = 3; // degrees
    const float heading = Heading(share), seconds = Time::Game.Delta;
    // Brings the difference into -180 to 180: from 350 to 10 degrees it is a bend of 20, not of
    // -340.
    const float bend = std::remainder(heading - _lastHeading, 360.0f);
    _lastHeading = heading;
    // A bend pushes the swing further the same way, and the damping then lets it die down. The
    // swing only alters the rotation that is shown; the way along the rails doesn't depend on it.
    _swing += bend * Inertia * seconds;
    _swing -= Damping * _swing * seconds;
    GetTransform().SetLocalRotation(heading + _swing - DrawnHeading);

    Random& random = Looks::Random();
    if ((_untilSparks -= seconds) <= 0)
    {
        _untilSparks = random.Range(0.01f, _type == MineCartType::Normal ? 0.6f : 0.2f);
        ShowSparks(heading, direction, 0.5f);
        if (random.Next(5) == 0) // it jumps a little
        {
            _swing += random.Range(-5, 5);
            ShowSparks(heading, direction, 1);
        }
    }
    if (std::abs(_swing) > Wild && random.Next(5) == 0)
        ShowSparks(heading + _swing, direction, 0.5f);
}

void MineCart::ShowSparks(float heading, Vec2 direction, float force)
{
    Random& random = Looks::Random();
    for (Vec2 wheel : {Vec2{-0.05f, 0.05f}, Vec2{0.05f, 0.05f}})
    {
        // The wheel offsets are given for the cart as painted, so they are turned by the same
        // difference as the picture. At a heading of -90 they stay as they are.
        const Vec2 place = Position() + wheel.Turned(heading - DrawnHeading);
        EffectManager::SpawnImpactDust(
            place,
            {.Count = random.Next(2), .Direction = direction, .Speed = random.Range(0.1f, force)});
        EffectManager::SpawnLongSpark(place, {.Count = 1,
                                              .Direction = Vec2{} - direction,
                                              .Angle = 20,
                                              .Speed = 1.4f,
                                              .SpeedVariance = 0.2f});
    }
}

// ---------------------------------------------------------------------------------------- and rams

void MineCart::OnContactBegins(Collider&, const Contact& contact)
{
    // Flying units and those still being knocked back are passed over without being noted down, so
    // a later contact can still ram them.
    auto* unit = contact.Owner<Unit>();
    if (_isBroken || !unit || unit->IsFlying() || unit->State() == Unit::UnitState::Knockback ||
        Contains(_rammed, unit))
        return;
    // Noted before the blow, so that another contact with the same unit costs the cart no further
    // health.
    _rammed.emplace_back(unit);
    Ram(*unit);
}

void MineCart::Ram(Unit& unit)
{
    const Vec2 direction = (unit.Position() - Position()).Normalized();
    const float damage = _damage * Battle::Stats().Factor(StatType::CartDamage);
    // Whoever is thrown far isn't thrown high.
    const float share = Battle::Random().Range(0, 1);
    // One draw sets both values against each other. With the default numbers, a share of 0 gives
    // push 100 and lift 9, a share of 1 gives 250 and 3, and 0.5 gives 175 and 6.
    unit.Knockback(direction, Lerp(_leastPush, _mostPush, share),
                   Lerp(_leastLift, _mostLift, 1 - share));
    unit.Damage({.Damage = damage,
                 .HitPosition = Position(),
                 .DamageSourceIndex = GameConstants::DamageSourceIndex_MineCart});

    Random& random = Looks::Random();
    EffectManager::SpawnWoodchips(Position(), random.Within(1, 2));
    Sound::Play("smack", Position());
    Random& chance = Battle::Random(); // from where it then is, it meets the next one
    _rattle = {chance.Range(-0.015f, 0.015f), chance.Range(-0.015f, 0.015f)};
    _swing += random.Range(-7, 7);
    if (_type == MineCartType::Gold)
    {
        EffectManager::SpawnCoinExplosion(Position(), 1);
        if (GameManager* manager = GameManager::Instance(); manager && manager->IsStarted())
            manager->AddGold(1, GoldChangeReason::Misc);
    }
    // Place and damage are captured by value, because the cart is destroyed below and the blast
    // must not reach back into it.
    if (_type == MineCartType::Bomb)
        Battle::AfterBlow([place = Position(), damage] {
            const int kills = Blast{.Damage = damage}.Burst(place);
            if (GameManager* manager = GameManager::Instance())
                manager->Record.KillsByObjects += kills;
        });
    // Health counts rams, not damage: with 10, the tenth unit breaks the cart. A bomb breaks at
    // its first, whatever health it has left.
    if (--_health <= 0 || _type == MineCartType::Bomb)
        Break(direction);
}

void MineCart::Break(Vec2 direction)
{
    // Set first, since Update and the contacts test it and must do nothing more with a broken
    // cart.
    _isBroken = true;
    _health = 0;
    Sound::Play("woodsmash", Position());
    EffectManager::SpawnWoodchips(Position(), 8);
    EffectManager::SpawnMinecartFragments(Position(), {.Count = 7, .Direction = direction});
    EffectManager::SpawnImpact(Position(), 0.5f);
    EffectManager::SpawnImpactDust(Position(), {.Count = 10, .Direction = direction});
    GetObject().Destroy();
}

// --------------------------------------------------------------------------------- what one reads

std::string_view MineCart::NameOfKind() const
{
    return _type == MineCartType::Bomb   ? "@UI_BombMinecart"
           : _type == MineCartType::Gold ? "@UI_HeavyMinecart"
                                         : "@UI_Minecart";
}

std::string MineCart::GetTopPanelNameString() const
{
    return TextManager::GetLocalizedText(NameOfKind());
}

std::string MineCart::GetTopPanelStat1String() const
{
    return fmt::format("{}: {:.0f}", TextManager::GetLocalizedText("@UI_Damage"), _damage);
}

std::string MineCart::GetTopPanelStat2String() const
{
    // The description shares its key with the name: "@UI_Minecart" leads to "@UI_Minecart_Desc". A
    // new kind needs both texts.
    return TextManager::GetLocalizedText(fmt::format("{}_Desc", NameOfKind()));
}

std::string MineCart::GetTopPanelCooldownString() const
{
    return std::to_string(static_cast<int>(std::max(_health, 0.0f)));
}

// --------------------------------------------------------------------------------------- its rails

std::vector<Tile*> MineCart::CalcCartRoute(const Field& field, Tile& start)
{
    constexpr Cell Left = {-1, 0}, Above = {0, 1}, Right = {1, 0}, Below = {0, -1};
    std::vector<Tile*> route;
    for (Tile* next = &start; next;)
    {
        const Cell cell = next->GetCell();
        // Emptying next while the tile is stored ends the loop, unless a neighbour is found below.
        route.push_back(std::exchange(next, nullptr));
        // The order of the steps decides at a fork: with rails both above and to the right, the
        // route goes up. Tiles already on the route are left out, so it can't turn back, and a
        // ring ends before it reaches its start again.
        for (Cell step : {Left, Above, Right, Below})
            if (Tile* tile = field.GetTile(cell + step);
                tile && tile->IsRail() && !Contains(route, tile))
            {
                next = tile;
                break;
            }
    }
    return route;
}

void CartRail::Init(const RailData& rail)
{
    constexpr float Shortest = 0.5f, Usual = 4; // seconds
    const Field& field = *Field::Instance();
    _route = MineCart::CalcCartRoute(field, *field.GetTile(Cell{rail.StartCol, rail.StartRow}));
    // Anything below half a second, 0 included, counts as not set and becomes 4 seconds. The
    // factor is applied afterwards, so the final interval may still be shorter than the limit.
    _interval = (rail.Interval < Shortest ? Usual : rail.Interval) *
                Battle::Stats().Factor(StatType::CartSpawnTime);
}

Routine CartRail::Coroutine_SpawnMineCart()
{
    constexpr float GoldChance = 10, BombChance = 30; // percent; the latter includes the former
    if (_route.size() < 2)
        co_return;
    // Only the first tile is looked at. Once it has lost its rail, the routine ends for good and
    // doesn't resume if the rail returns.
    while (_route.front()->RailTileType != RailTileType::None) // else its room is gone
    {
        const float special = Battle::Stats().Factor(StatType::CartSpecialProbability);
        const auto roll = static_cast<float>(Battle::Random().Within(1, 99));
        // Gold is tested first, as its range lies within that of the bombs. At a factor of 1,
        // rolls up to 10 give gold, 11 to 30 a bomb and the rest a normal cart; at 2 the limits
        // are 20 and 60.
        const MineCartType type = special * GoldChance >= roll   ? MineCartType::Gold
                                  : special * BombChance >= roll ? MineCartType::Bomb
                                                                 : MineCartType::Normal;
        if (const Template* prefab = PrefabManager::GetMineCartPrefab(type))
            prefab->SpawnAt<MineCart>(_route.front()->Position(),
                                      Field::Instance()->ParentOfDecorations(), _route, type);
        co_await GameSeconds(_interval);
    }
}
