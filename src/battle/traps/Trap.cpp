/*
 * Drives a trap through its cycle of cooldown, loading, looking and attacking, and sends out its
 * shots, blows and minions. Update runs the cooldown and calls Load, which makes the trap ready at
 * once or after a clip; UseSkill then starts a routine that plays the attack clip. The animator's
 * events lead on from there: frames call the kind's own action, and the clip's end calls
 * EndAttack, after which the cooldown can run again. Three flags, for loaded, loading and
 * attacking, hold the state between these steps, so whoever replaces a clip must set them right as
 * well.
 */
#include "battle/traps/Trap.h"

#include "battle/control/Battle.h"
#include "battle/control/hits/Targeting.h"
#include "battle/control/relics/Relic.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Traps.h"
#include "battle/units/Unit.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/traps/TrapData.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/math/Looks.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

void Trap::Describe(Fields& field)
{
    VisualObject::Describe(field);
    field("type", &Trap::_type);
    field("animator", &Trap::_animator);
    field("cooldown", &Trap::_cooldown);
    field("damage", &Trap::_damage);
    field("force", &Trap::_force);
    field("range", &Trap::_range);
    field("isRangeCutByWalls", &Trap::_isRangeCutByWalls);
    field("isProjectileTrap", &Trap::_isProjectileTrap);
    field("firesByItself", &Trap::_firesByItself);
    field("targetType", &Trap::_targetType);
    field("targetsObjects", &Trap::_targetsObjects);
    field("needsClearLine", &Trap::_needsClearLine);
    field("skillDelay", &Trap::_skillDelay);
    field("empowerValuePerLevel", &Trap::_empowerValuePerLevel);
    field("empowers", &Trap::_empowers);
    field("projectile", &Trap::_projectile);
    field("installSoundName", &Trap::_installSoundName);
    field("loadSoundName", &Trap::_loadSoundName);
    field("triggeredSoundName", &Trap::_triggeredSoundName);
    field("skillSoundName", &Trap::_skillSoundName);
    field("traits", &Trap::_traitBonuses);
    field("charms", &Trap::_charmBonuses);
}

// Before Awake has filled the pointer, the data are looked up by type, so that a trap which has
// not awoken can answer too.
const TrapData* Trap::Data() const { return _data ? _data : DataManager::GetTrapData(_type); }

void Trap::Awake()
{
    _data = DataManager::GetTrapData(_type);
    if (!_animator)
        return;
    // Clips are told apart by the beginning of their names, because a look may add a suffix. Frame
    // events of any clip that is not a loading one count as the attack.
    _animator->FrameEvent.Add(this, [this](const AnimationClip::Frame& frame) {
        if (_animator->CurrentClip().starts_with("Load"))
            OnLoadAction(frame);
        else
            OnSkillAction(frame);
    });
    _animator->Completed.Add(this, [this] { OnClipOver(); });
}

void Trap::Init(TileBase* tile, Facing facing, Building building)
{
    _charm = building.IsPrebuilt ? building.PrebuiltCharm : Charm();
    _parentTile = tile;
    // Without a direction, Forward falls back to down and Turned leaves offsets as they are. Where
    // there are no data, the given facing is kept.
    _facing = _data && !_data->UseDirection ? Facing::None : facing;
    _building = building;
    _spentGold = building.Price;
    _builtInWave = PassedWaves();
    AddStat(TrapCommonStatKey::Install, 1);
    SetPosition(tile->Position());
    // The library's name gets the angle as a suffix: a facing of value 1 gives "@270", the same
    // turn as the -90 degrees in Turned. This comes before the idle clip is played, which is thus
    // taken from the turned library.
    if (_facing != Facing::None && _facing != Facing::Down && _animator)
        // A machine is drawn anew for each side.
        _animator->SetLibrary(fmt::format("{}@{}", _animator->Library()->Path(),
                                          360 - 90 * static_cast<int>(_facing)));
    if (tile->IsWall() || tile->TrapInstallableBarricade())
        Raise();
    PlayAnimation("Idle");
    // The hook runs when tile, facing, position and looks are set, so a kind may rely on them
    // there.
    if (_charm >= 0)
        OnCharmAdded(_charm);
    // What the level has built appears without sound, smoke or shine.
    if (IsPrebuilt())
        return;
    constexpr int Puffs = 16, OrderOfShine = 18;
    Sound::Play(_installSoundName, Position());
    EffectManager::SpawnTrapConstructionSmoke(Position(), Puffs);
    EffectManager::SpawnAnimatedStationaryParticle(Position(), "TrapShine",
                                                   {.Order = OrderOfShine, .IsRealTime = true});
}

// What is built on walls and barricades is seen above them.
void Trap::Raise()
{
    constexpr int OrderOfWalls = 7, Higher = 9;
    // A sprite that is already drawn above order 7 keeps its place.
    if (MainSprite() && MainSprite()->Order() <= OrderOfWalls)
        RaiseOrders(GetObject(), 0, Higher);
}

// --------------------------------------------------------------------------------------- a step

void Trap::Update()
{
    const float seconds = Time::Game.Delta;
    if (seconds <= 0)
        return;
    // Comes before the check for a stun, so whatever it counts runs on while the trap is stunned;
    // the cooldown below does not.
    CountDown(seconds);
    if (_stunTime > 0)
    {
        _stunTime -= seconds;
        return;
    }
    // The cooldown stands still during an attack, and also after its clip for as long as the kind
    // says that it is busy.
    if (_isAttacking || IsBusy())
        return;
    // The animator needs no check here, as Load sets this flag only where there is one with such a
    // clip.
    if (_isLoading && !_animator->CurrentClip().starts_with("Load"))
        Load(); // another clip came in between, so it begins again
    if (!_isLoaded)
    {
        // While the clip runs, the cooldown isn't touched. Otherwise it shrinks faster with reload
        // speed: 3 seconds at speed 1.5 are over after 2.
        if (_isLoading || (_cooldownLeft -= seconds * ReloadSpeed()) > 0)
            return;
        _cooldownLeft = 0;
        // Without a loading clip the trap is ready at once, and may look and strike in this same
        // step.
        Load();
    }
    constexpr float Interval = 0.1f; // seconds between two looks
    // The wait between looks runs only while the trap is loaded. A new one looks at once; after an
    // attack the interval set below is still left, so the first look comes about 0.1 seconds after
    // it is ready again.
    if (!_isLoaded || !_firesByItself || (_untilLook -= seconds) > 0)
        return;
    _untilLook = Interval;
    if (IsUnitInSight())
        UseSkill();
}

void Trap::Load()
{
    _isLoading = _animator && _animator->Has("Load");
    if (_isLoading)
    {
        Sound::Play(_loadSoundName, Position());
        const std::string clip = ClipOf("Load");
        // The clip is sped up like the cooldown, so the whole reload shrinks evenly: 3 seconds of
        // cooldown and a clip of 1 second take 2 seconds at reload speed 2.
        _animator->Play(clip, _animator->RateOf(clip) * ReloadSpeed());
        return;
    }
    _isLoaded = true;
    PlayAnimation("Idle");
    OnLoaded();
}

void Trap::OnClipOver()
{
    const std::string_view clip = _animator->CurrentClip();
    // The flags are asked as well as the name, so that a clip which ends when nothing is awaited
    // changes nothing.
    if (clip.starts_with("Load") && (_isLoading || !_isLoaded))
    {
        _isLoading = _isAttacking = false;
        _isLoaded = true;
        PlayAnimation("Idle");
        OnLoaded();
    }
    else if (clip.starts_with("Attack") && _isAttacking)
        EndAttack();
}

void Trap::EndAttack()
{
    _isAttacking = false;
    PlayAnimation("Idle");
    OnAttackOver();
}

// Doesn't ask whether the trap is loaded; that is up to the caller. The flags change before the
// delay in the routine, so Update can't set off a second attack meanwhile.
void Trap::UseSkill()
{
    Sound::Play(_triggeredSoundName, Position());
    _isLoaded = _isLoading = false;
    _isAttacking = true;
    // The plain time is stored, since reload speed is applied as it runs down.
    _cooldownLeft = _cooldown;
    AddStat(TrapCommonStatKey::Activation, 1);
    StartRoutine(Coroutine_Skill());
}

Routine Trap::Coroutine_Skill()
{
    if (const float delay = _skillDelay * Battle::Stats().Factor(StatType::TrapSkillDelay);
        delay > 0)
        co_await GameSeconds(delay);
    if (!_isAttacking) // a stun came in between, or it has grown
        co_return;
    Battle::NoteActivity(Battle::Activity::Traps);
    Sound::Play(_skillSoundName, Position());
    // Nothing is struck here: the frames of this clip call OnSkillAction, and its end leads to
    // EndAttack.
    PlayAnimation("Attack");
}

// The clip that was under way is replaced, and will never tell its end.
void Trap::BeginAnew()
{
    // Clearing the attack flag also calls off an attack that still waits for its delay. Load
    // follows directly, whatever is left of the cooldown.
    _isAttacking = _isLoading = false;
    Load();
}

void Trap::Stun(float seconds)
{
    const bool isNew = !IsStunned();
    // The new time replaces the old one, even if it is shorter: a stun of 1 second given when 3
    // are left leaves 1. The effect is created only on passing from free to stunned, so renewing a
    // stun adds no second one.
    _stunTime = seconds;
    if (isNew && IsStunned())
        EffectManager::CreateStunEffect(*this);
    BeginAnew();
}

// -------------------------------------------------------------------------------------- targets

LayerMask Trap::TargetLayers() const
{
    const LayerMask layers =
        Units::LayersOf(SideType::Enemy, Targeting::GetTargetFilter(_targetType));
    return _targetsObjects && Battle::IsRunning() ? layers | MaskOf(Layer::Object) : layers;
}

bool Trap::IsUnitInSight() const
{
    const LayerMask layers = TargetLayers();
    const Rect area = Range().Hit.Moved(Position());
    if (layers != 0)
        for (const Contact& found : Physics::InBox(area.Min, area.Max, layers))
            if (auto* object = found.Owner<HittableObject>();
                object && !object->IgnoreTrapSightCheck && object->IsTrapTarget())
                return true;
    return false;
}

Hits<HittableObject> Trap::FindTargets(LayerMask moreLayers) const
{
    const Rect area = Range().Hit.Moved(Position());
    return Hits<HittableObject>(Physics::InBox(area.Min, area.Max, TargetLayers() | moreLayers),
                                [](const auto& object) { return object.IsTrapTarget(); });
}

Hits<Unit> Trap::FindMovable() const
{
    const Rect area = Range().Hit.Moved(Position());
    return Hits<Unit>(Physics::InBox(area.Min, area.Max, Targeting::GetTargetFilter(_targetType)),
                      [](const Unit& unit) { return unit.IsTargettable(); });
}

Projectile* Trap::CreateProjectile(Vec2 offset, float spread)
{
    return CreateProjectile(_projectile, offset, spread);
}

Projectile* Trap::CreateProjectile(std::string_view shot, Vec2 offset, float spread)
{
    // The turn is drawn from the battle's random numbers, and only if there is a spread; the
    // particles below use those for looks. A spread of 10 turns the shot by -10 to 10 degrees.
    const float turn = spread > 0 ? Battle::Random().Range(-spread, spread) : 0;
    // Damage and pierce are taken at launch, so a later boost of the trap doesn't by itself change
    // a shot in flight.
    Projectile::Flight flight = {.Direction = Forward().Turned(turn),
                                 .Source = EffectSourceContext::FromTrap(this),
                                 .Damage = ModifiedDamage(),
                                 .MorePierce = Bonus().Pierce,
                                 .Ignored = _parentCollider};
    const Vec2 muzzle = Position() + Turned(offset);
    EffectManager::SpawnMuzzleParticle(
        muzzle,
        {.Count = Looks::Random().Within(1, 3), .Direction = flight.Direction, .Speed = 2.5f});
    // The flight is moved away here, so the particles above have to read its direction first. The
    // result may be null, and is then returned as such.
    auto* projectile =
        ::SpawnAt<Projectile>(shot, muzzle, Battle::Instance()->ParentOfShots(), std::move(flight));
    // A wall that only hides something may stand on another one.
    const Tile* ground = Field::Instance()->GetTile(Position());
    auto* own = projectile ? projectile->GetObject().GetComponent<Collider>() : nullptr;
    if (auto* wall = ground ? ground->WallCollider() : nullptr; own && wall)
        Physics::Ignore(*own, *wall);
    return projectile;
}

// ----------------------------------------------------------------------------------------- looks

int Trap::Look() const
{
    // Without traits the tier decides; otherwise the latest trait does, by its own index if that
    // isn't negative, else by the number of traits. Two traits and an index of -1 give look 2,
    // while an index of 0 gives the plain clips.
    if (TraitTier() == 0)
        return _tier;
    const TrapTraitData* trait =
        Data() ? Data()->GetTraitData(TraitTier(), Trait(TraitTier())) : nullptr;
    return trait && trait->AnimationIndex >= 0 ? trait->AnimationIndex : TraitTier();
}

std::string Trap::ClipOf(std::string_view name) const
{
    const int look = Look();
    // Look 2 makes "Load_2" of "Load". The name has to stay in front, as the clip events are
    // sorted by it.
    return look > 0 ? fmt::format("{}_{}", name, look) : std::string(name);
}

void Trap::PlayAnimation(std::string_view name)
{
    if (_animator)
        _animator->Play(ClipOf(name));
}

Vec2 Trap::Turned(Vec2 offset) const
{
    return offset.Turned(_facing == Facing::None ? 0 : -90.0f * static_cast<float>(_facing));
}

Vec2 Trap::Forward() const
{
    return DirectionVector(_facing == Facing::None ? Facing::Down : _facing);
}

// ----------------------------------------------------------------------------------------- hits

bool Trap::Deal(HittableObject& target, const DamageInfo& blow)
{
    const float before = target.HP();
    const bool isKilled = target.Damage(blow);
    // The source in the blow gets the credit, and if its trap is gone the blow still lands but
    // isn't recorded. The damage noted is the health that was lost, not the number in the blow.
    if (Trap* trap = blow.SourceContext.RootTrap().Get())
        trap->NoteHit(before - target.HPLeft(), isKilled, blow.Type);
    return isKilled;
}

bool Trap::DamageUnit(HittableObject& target, float damage, AttackType attack, DamageType kind)
{
    return Deal(target, {.Damage = damage,
                         .HitPosition = Position(),
                         .Type = attack,
                         .Kind = kind,
                         .DamageSourceIndex = DamageSourceIndex(),
                         .SourceContext = EffectSourceContext::FromTrap(this)});
}

void Trap::NoteHit(float damage, bool isKill, AttackType)
{
    if (damage > 0)
        AddStat(TrapCommonStatKey::Damage, static_cast<double>(damage));
    if (isKill)
        AddStat(TrapCommonStatKey::Kill, 1);
    // Relics hear of hits without damage too, though these add nothing to the statistics.
    for (const Ref<Relic>& relic : Battle::Relics())
        if (relic)
            relic->OnTrapHit(*this, damage, isKill);
}

std::vector<BuffProfile> Trap::HitBuffs(float damage) const
{
    std::vector<BuffProfile> buffs;
    for (const HitBuff& buff : Bonus().OnHit)
    {
        BuffProfile& profile = buffs.emplace_back(buff);
        if (buff.DamageShare > 0)
        {
            profile.Effect = BuffEffectType::DamageOverTime;
            // Spreads the share over the ticks: 100 damage, a share of 0.5 and 5 seconds would
            // make 5 a tick if ticks came every 0.5 seconds, or 50 in all. The duration must not
            // be zero here.
            profile.Value = damage * buff.DamageShare * UnitBuffs::TickTime / buff.Duration;
        }
        // Comes after the share has been worked out, so it strengthens both such values and
        // authored ones.
        if (buff.Type == BuffType::Flame)
            profile.Value *= Battle::Stats().Factor(StatType::FlameDamage);
    }
    return buffs;
}

void Trap::AddHitBuffs(Unit& target, int activation)
{
    // Reckons with the trap's damage at this moment, not with what a single hit has done.
    for (const BuffProfile& buff : HitBuffs(ModifiedDamage()))
        target.AddBuff(buff, EffectSourceContext::FromTrap(this), activation);
}

Unit* Trap::SpawnMinion(UnitType type, Vec2 place)
{
    Unit* minion = Units::Spawn(type, place);
    if (!minion)
        return nullptr;
    // By this source the minion's deeds are credited to the trap. Only a minion that really
    // appeared is counted.
    minion->SetEffectSource(EffectSourceContext::FromTrap(this));
    AddStat(TrapCommonStatKey::Summon, 1);
    return minion;
}

// ------------------------------------------------------------------------------- chain lightning

static EffectManager::Bolt ChainBolt(Trap& trap, float damage)
{
    return {.Source = EffectSourceContext::FromTrap(&trap), .Damage = damage, .Stun = 0.3f};
}

void Trap::StartChainLightning(Unit& first, float damage, int jumps)
{
    Sound::Play("zap", Position());
    const Vec2 place = first.Position();
    std::vector<Ref<Unit>> struck = {&first};
    EffectManager::Bolt bolt = ChainBolt(*this, damage);
    bolt.IsHidden = true; // the hit itself is seen
    EffectManager::CreateLightning(first, bolt, *this);
    // The place is handed over by value, so the chain can go on from there even if the first one
    // dies or moves during the wait.
    StartRoutine(Coroutine_ChainLightning(std::move(struck), place, damage, jumps));
}

Routine Trap::Coroutine_ChainLightning(std::vector<Ref<Unit>> struck, Vec2 place, float damage,
                                       int jumps)
{
    constexpr float Delay = 0.2f, Reach = 0.8f; // seconds, units
    // With 2 jumps up to three creatures are struck, the first included, and the last of them 0.4
    // seconds after it. The chain ends early when nobody new is within reach of the last place.
    for (; jumps > 0; --jumps)
    {
        co_await GameSeconds(Delay);
        Unit* next = Units::Nearest(place, Reach, [&](const Unit& unit) {
            return unit.IsTrapTarget() && !Contains(struck, &unit);
        });
        if (!next)
            co_return;
        // Keeps the old place as the start of the bolt and makes the new one the centre of the
        // next search.
        const Vec2 from = std::exchange(place, next->Position());
        struck.emplace_back(next);
        EffectManager::CreateLightning(*next, ChainBolt(*this, damage), from);
    }
}
