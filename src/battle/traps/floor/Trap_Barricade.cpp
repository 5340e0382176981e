/*
 * Blocks a tile with an object that can be battered down. The hit points live in _proxy, and
 * changes to them come back through OnHPChanged, which shows the damage and leads to Fall at zero.
 * Start drops the barricade on whoever stands there, which may already break it. _maxHP is the
 * durability in force, _baseHP the measure from which traits, rewards and empowering take their
 * shares. Several methods may end with the trap's removal, so whatever is needed afterwards is
 * copied first.
 */
#include "battle/traps/floor/Trap_Barricade.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/hits/Blast.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/scenery/ObjectHPBar.h"
#include "battle/traps/Traps.h"
#include "battle/traps/floor/Trap_BarricadeSpawner.h"
#include "battle/units/Units.h"
#include "battle/units/kinds/siege/Siege.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Trap_Barricade);

namespace
{
constexpr TraitID IronBands{1, 0}, RudeSign{1, 1}, TollGate{1, 2}, SteelPlates{2, 0},
    SmallPrint{2, 1}, LivingWood{2, 2}, Terrace{3, 0}, Stubbornness{3, 1};
constexpr int PartingGift = 1, HeavyLanding = 2; // charms
constexpr LayerMask Creatures = MaskOf(Layer::GroundUnit, Layer::FlyingUnit);

// Units that aren't crushed. One of them under the barricade is enough to break it.
bool BearsItsFall(const Unit& unit)
{
    return unit.IsBossUnit() || unit.IsImmuneToBarricadeStrike();
}

Hits<Unit> CreaturesIn(Vec2 place, float half)
{
    return Hits<Unit>(
        Physics::InBox(place - Vec2{half, half}, place + Vec2{half, half}, Creatures));
}
} // namespace

void Trap_Barricade::Describe(Fields& field)
{
    Trap::Describe(field);
    field("proxy", &Trap_Barricade::_proxy);
    field("hpBar", &Trap_Barricade::_bar);
    field("maxHP", &Trap_Barricade::_maxHP);
}

// ------------------------------------------------------------------------------------- it is built

void Trap_Barricade::Awake()
{
    Trap::Awake();
    // NewMaxHP multiplies _maxHP as it stands, so it is applied just once here. _baseHP keeps the
    // full value even if a relic limits _maxHP, and the proxy is set up when both are known.
    _baseHP = NewMaxHP(MasteryBonus("durabilityBonusPerLevel"));
    _maxHP = Permitted(_baseHP);
    _proxy->Init(*this);
    OnTargetingImmuneChanged();
}

float Trap_Barricade::NewMaxHP(float mastery) const
{
    constexpr float Ascension = 2;
    // With 20 hit points, a mastery bonus of 0.1, a factor of 1 and ascension this makes 44.
    return _maxHP * (1 + mastery) * Battle::Stats().Factor(StatType::DecorationHP) *
           (IsAscensionUpgraded() ? Ascension : 1);
}

std::vector<Trap::OwnNumber> Trap_Barricade::OwnNumbers(float mastery) const
{
    return {{"@UI_Durability", Format("{0:#,0}", NewMaxHP(mastery))}};
}

void Trap_Barricade::OnInstalled()
{
    _proxy->SetPosition(Position());
    Field::Instance()->CloseTile(ParentTile(), *this);
    BreakDoor();
    if (RelicCount("Rare_IllicitPermit") > 0)
        LetCarryTrap();
    Battle::NoteActivity(Battle::Activity::Traps);
}

// Nobody walks through both.
void Trap_Barricade::BreakDoor()
{
    constexpr float Reach = 0.1f; // units
    for (const Contact& found : Physics::InCircle(Position(), Reach, MaskOf(Layer::Object)))
        if (ProxyHittableObject* door = Siege::DoorOf(found))
            door->Damage({.Damage = door->MaxHP() + 1, .HitPosition = Position()});
}

void Trap_Barricade::Start()
{
    constexpr float SafeTime = 5; // seconds
    EffectManager::SpawnDistortionRing(Position(), {0.3f, 1, 0.2f, 5, 9});
    // If it didn't hold, the trap is already on its way out and nothing more may be done with it.
    if (!DropOnCreatures())
        return;
    // Set after the drop, so that what the landing itself costs raises no alarm in OnHPChanged.
    _hasLanded = true;
    if (!IsBuiltAnew() && RelicCount("Common_FortificationCharm") > 0)
        Protect(SafeTime);
}

bool Trap_Barricade::BreaksAt(Vec2 place)
{
    // The same box and the same test as in DropOnCreatures, without harming anyone. The two have
    // to stay alike for the answer to hold.
    for (const Unit& unit : CreaturesIn(place, TileSize / 2))
        if (!unit.IsDead() && BearsItsFall(unit))
            return true;
    return false;
}

// Whoever stands there is crushed, as long as it bears that; some only laugh, and it breaks.
// Answers whether it has held.
bool Trap_Barricade::DropOnCreatures()
{
    constexpr float Share = 0.1f; // of their hit points, which it loses
    float damage = 0;
    int kills = 0;
    bool isBroken = false;
    for (Unit& unit : CreaturesIn(Position(), TileSize / 2))
    {
        if (unit.IsDead())
            continue;
        if (BearsItsFall(unit))
        {
            // The search goes on: the others beneath it are still crushed, even though the
            // barricade is lost.
            isBroken = true;
            continue;
        }
        // Enemies cost a tenth of the hit points they have left; others are crushed for nothing.
        damage += unit.Side() == SideType::Enemy ? unit.HP() * Share : 0;
        unit.Dead(UnitDeathReason::CrushedByBarricade);
        ++kills;
        // It kills no more than it can bear. With 50 hit points and enemies of 200 the loss is 20,
        // 40, 60, so the third is the last.
        if (damage >= _maxHP)
            break;
    }
    // The reward has to come before the loss, because SetMaxHP fills the hit points up. Raised
    // from 50 to 55, it survives a loss of 52 with 3 left; the other way round the loss would be
    // wiped out.
    if (kills > 0)
        Reward(kills);
    if (isBroken)
    {
        constexpr float Reading = 4; // seconds
        Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Warning,
                     std::string("@UI_BarricadeBrokeOnThem"), Reading);
        ShowFragments(10, 5);
        Traps::Remove(*this);
        return false;
    }
    // The loss may run through Fall and remove the trap. After that just this local Ref is read.
    const Ref<Trap> self = this;
    _proxy->SetHP(_proxy->HP() - damage);
    return bool(self);
}

void Trap_Barricade::Reward(int kills)
{
    constexpr int Many = 10;
    constexpr float HealthPerKill = 0.05f;
    const auto count = static_cast<float>(kills);
    const GameStats& stats = Battle::Stats();
    // With the charm each kill adds 5 percent of _baseHP: three kills on a base of 40 give 6 more.
    const float more = static_cast<float>(stats.Whole(StatType::BarricadeKillRewardHP)) +
                       (HasCharm(HeavyLanding) ? _baseHP * HealthPerKill : 0);
    if (more > 0)
        SetMaxHP(_maxHP + count * more);
    const int gold = stats.Whole(StatType::BarricadeKillRewardGold);
    if (GameManager* manager = GameManager::Instance(); manager && gold > 0)
        manager->AddGoldAt(Position(), count * static_cast<float>(gold), GoldChangeReason::Misc);
    AddStat(TrapCommonStatKey::Kill, kills);
    if (kills >= Many)
        Battle::Tell(&BattleScreen::OnAchieved, AchievementType::Kill10UnitsWithSingleBarricade);
}

// ---------------------------------------------------------------------------------- what it learns

float Trap_Barricade::Permitted(float hp)
{
    constexpr float MostWithPermit = 5;
    // With the relic it never has more than 5, whatever traits and rewards would add.
    return RelicCount("Rare_IllicitPermit") > 0 ? std::min(hp, MostWithPermit) : hp;
}

void Trap_Barricade::SetMaxHP(float hp)
{
    // Each new maximum also repairs it completely.
    _maxHP = Permitted(hp);
    _proxy->SetMaxHP(_maxHP);
    _proxy->SetHP(_maxHP);
}

void Trap_Barricade::OnTraitAdded(int tier, int)
{
    struct Plating
    {
        TraitID Trait;
        float Armour, Health; // the latter a share
    };
    constexpr Plating Platings[] = {
        {IronBands, 1, 0.5f}, {SteelPlates, 2, 0.75f}, {Terrace, 0, 0.3f}};
    // Just the trait of the tier that was added now counts, or earlier platings would be applied
    // again.
    for (const Plating& plating : Platings)
        if (plating.Trait.Tier == tier && HasTrait(plating.Trait))
        {
            _proxy->Armor += plating.Armour;
            // The shares are of _baseHP, so they add up and don't compound: 20 becomes 30, then
            // 45, then 51.
            SetMaxHP(_maxHP + _baseHP * plating.Health);
        }
    constexpr float MostOfABlow = 0.1f;
    // No blow takes more than a tenth of the durability it has at this moment: 3 of 30.
    if (tier == SmallPrint.Tier && HasTrait(SmallPrint))
        _proxy->MaxDamageLimit = _maxHP * MostOfABlow;
    if (tier == TollGate.Tier && HasTrait(TollGate))
    {
        _proxy->IsLowPriorityTarget = false;
        // The trait changes the answer, so it is worked out again.
        OnTargetingImmuneChanged();
    }
    if (tier == Terrace.Tier && HasTrait(Terrace))
        LetCarryTrap();
    // This comes after the plating, so that empowering builds on the finished barricade, with the
    // rewards it has won so far.
    if (tier == Terrace.Tier)
        _baseHP = _maxHP;
}

void Trap_Barricade::LetCarryTrap()
{
    _bar->SetAlwaysShow(true); // what stands on it hides how it looks
    ParentTile().LetBarricadeCarryTrap();
}

// It starts from _baseHP, so a new empower value replaces the last and doesn't multiply it: 51 at
// 0.2 gives 61.2.
void Trap_Barricade::OnEmpowered() { SetMaxHP(_baseHP * (1 + EmpowerValue())); }

void Trap_Barricade::OnWaveStarted(int wave)
{
    constexpr float Toll = 100;
    Trap::OnWaveStarted(wave);
    GameManager* manager = GameManager::Instance();
    if (!HasTrait(TollGate) || !manager)
        return;
    const float before = manager->Gold();
    manager->AddGoldAt(Position(), Toll, GoldChangeReason::Misc);
    // What has really arrived is counted, which needn't be the whole toll.
    AddStat(TrapCommonStatKey::Gold, static_cast<double>(manager->Gold() - before));
}

// Enemies leave it alone unless it stands in their way. A toll gate always does.
void Trap_Barricade::OnTargetingImmuneChanged()
{
    _proxy->IsTargettingImmune = IsTargetingImmune() && !HasTrait(TollGate);
}

// --------------------------------------------------------------------------------------- a step

void Trap_Barricade::Update()
{
    Trap::Update();
    const float seconds = Time::Game.Delta;
    const GameManager* manager = GameManager::Instance();
    // Mending and taunting stand still during a pause, between fights and once the game is over.
    if (seconds <= 0 || !Battle::IsRunning() || (manager && manager->IsOver()))
        return;
    if (HasTrait(LivingWood))
        Mend(seconds);
    if (HasTrait(RudeSign))
        Taunt(seconds);
}

void Trap_Barricade::Mend(float seconds)
{
    constexpr float Interval = 1, Share = 0.03f; // seconds; of its durability
    // An undamaged barricade doesn't collect time, so the first mending comes a second after it
    // was hurt. With a durability of 50 it gets 1.5.
    if (HP() >= _maxHP || (_mendingTime += seconds) < Interval)
        return;
    _mendingTime = 0;
    _proxy->SetHP(HP() + _maxHP * Share);
}

void Trap_Barricade::Taunt(float seconds)
{
    constexpr float Interval = 10, Reach = 0.4256f; // seconds, units
    if ((_tauntingTime += seconds) < Interval)
        return;
    _tauntingTime = 0;
    // One enemy in ten seconds: the first that lets itself be provoked ends the search.
    for (Unit& unit : CreaturesIn(Position(), Reach))
        if (!unit.IsDead() && unit.Side() == SideType::Enemy && unit.ForceChase(*_proxy))
            return;
}

// --------------------------------------------------------------------------------------- it is hit

void Trap_Barricade::OnHPChanged(float currentHP, float lastHP)
{
    constexpr float AlarmTime = 3; // seconds
    // Once it is falling, further changes mean nothing, and Fall can't run twice.
    if (_isFallen)
        return;
    if (currentHP < lastHP)
    {
        ShowFragments(6, 2);
        Sound::Play("barricade_hit", Position());
        // Nothing may follow the fall, neither flash nor alarm, as the trap is removed there.
        if (currentHP <= 0)
            return Fall();
        StartRoutine(Coroutine_Flash());
        if (_hasLanded && Battle::IsRunning())
            Battle::Tell(&BattleScreen::ShowNotice, BattleScreen::Notice::Barricade, Position(),
                         AlarmTime);
    }
    // Gains and losses both end here, and ClipOf picks the state that fits the hit points.
    PlayAnimation("Idle");
}

void Trap_Barricade::Fall()
{
    constexpr float MessageTime = 3; // seconds
    TileBase& tile = ParentTile();
    // Outside a fight, one that the player built is cleared with a refund, without debris,
    // statistics or a parting blast.
    if (!Battle::IsRunning() && !IsPrebuilt()) // he gets his gold back
        return Field::Instance()->ClearTile(tile, Field::Leaving::Refunded);
    _isFallen = true;
    const Vec2 place = Position();
    // The blast comes after the current blow, when the barricade is gone, so it carries copies of
    // place, durability and source. With 50 it does 50 damage and pushes with 500 to 600.
    if (HasCharm(PartingGift))
        Battle::AfterBlow([place, health = _maxHP, source = EffectSourceContext::FromTrap(this)] {
            Blast{.Range = 0.4f,
                  .Damage = health,
                  .Source = source,
                  .SparesPlayerUnits = true,
                  .SparesPlayerObjects = true,
                  .LeastPush = 10 * health,
                  .MostPush = 12 * health,
                  .LeastLift = 0.1f * health,
                  .MostLift = 0.15f * health}
                .Burst(place);
        });
    ShowFragments(10, 5);
    AddStat(TrapCommonStatKey::Destroy, 1);
    Battle::Tell(&BattleScreen::HideNotice, BattleScreen::Notice::Barricade, place);
    Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Warning,
                 TextManager::GetLocalizedText("@UI_BarricadeDestroyed"), MessageTime);
    Battle::Tell(&BattleScreen::OnBarricadeDestroyed, tile);

    // Traits and price are read before the removal. What went into empowering isn't carried over:
    // 300 spent with 100 of it empowering leave 200.
    std::vector<int> traits;
    for (int tier = 1; tier <= TraitTier(); ++tier)
        traits.push_back(Trait(tier));
    const int price = SpentGold() - EmpowerGold();
    const bool comesAgain = HasTrait(Stubbornness);
    // The tile has to be free before the heap can be installed there.
    Traps::Remove(*this);
    if (!comesAgain)
        ::SpawnAt<Component>("BarricadeDebris", place, Traps::Instance()->GetObject());
    else if (auto* heap = dynamic_cast<Trap_BarricadeSpawner*>(
                 Traps::Install(tile, TrapType::BarricadeSpawner, Facing::Down, {.Price = price})))
        heap->Remember(std::move(traits));
}

bool Trap_Barricade::CountsAsHeadway() const { return !HasTrait(Stubbornness); }

void Trap_Barricade::Crush()
{
    // Protection holds here too; otherwise it loses all its hit points at once.
    if (!_proxy->IsDamageImmune)
        _proxy->SetHP(0);
}

void Trap_Barricade::ShowFragments(int chips, int planks) const
{
    EffectManager::SpawnWoodchips(Position(), chips);
    EffectManager::SpawnDoorFragments(Position(), planks);
    // Smoke belongs to the fall. Mere hits, and breaking on landing, come without it.
    if (_isFallen)
        EffectManager::SpawnSimpleSmoke(Position(), Looks::Random().Within(3, 4));
}

Routine Trap_Barricade::Coroutine_Flash()
{
    MainSprite()->SetColor({0.9f, 0.9f, 0.9f, 1});
    // Real time, so the flash is equally short whatever the speed of the game.
    co_await RealSeconds(0.05);
    MainSprite()->SetColor({});
}

void Trap_Barricade::Repair(bool isProtected)
{
    constexpr float Protection = 1.5f; // seconds
    _proxy->SetHP(_maxHP);
    _bar->Show();
    if (isProtected)
        Protect(Protection);
}

void Trap_Barricade::Protect(float seconds)
{
    // An earlier protection is stopped first, or its end would lift the immunity while the new one
    // still runs.
    StopRoutine(_protection);
    _protection = StartRoutine(Coroutine_Protect(seconds));
}

Routine Trap_Barricade::Coroutine_Protect(float seconds)
{
    constexpr float Blink = 0.1f; // seconds
    _proxy->IsDamageImmune = true;
    // It is immune at once, but its seconds don't start to count before the fight does.
    co_await Until([] { return Battle::IsRunning(); });
    for (int blink = 0; seconds > 0; ++blink, seconds -= Blink)
    {
        const float grey = blink % 2 == 0 ? 0.7f : 0.5f;
        MainSprite()->SetColor({grey, grey, grey, 1});
        // The last step is cut to what is left, so the time isn't rounded up to a whole blink.
        co_await GameSeconds(std::min(seconds, Blink));
    }
    MainSprite()->SetColor({});
    _proxy->IsDamageImmune = false;
}

// ----------------------------------------------------------------------------------------- looks

// The more it has learnt, the more states it has: from a stump to the whole thing.
std::string Trap_Barricade::ClipOf(std::string_view) const
{
    const int states = TraitTier() + 2;
    // At tier 0 there are two steps: full gives Idle_3, half Idle_2, almost nothing Idle_1. At
    // tier 3 the whole thing is Idle_6. The lower limit catches hit points below zero.
    const auto left = static_cast<int>(std::lrint(HP() / _maxHP * static_cast<float>(states)));
    return fmt::format("Idle_{}", std::max(1, std::min(left, states) + 1));
}

int Trap_Barricade::SellPrice() const
{
    const int price = Trap::SellPrice();
    const float share = std::clamp(HP() / _maxHP, 0.0f, 1.0f);
    // During a fight damage lowers the price, 80 at half durability giving 40; otherwise it is
    // paid in full.
    return Battle::IsRunning() ? static_cast<int>(std::lrint(static_cast<float>(price) * share))
                               : price;
}

std::string Trap_Barricade::GetTopPanelStat1String() const
{
    return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_MaxDurability"),
                  FloatToFormattedString(_maxHP));
}

std::string Trap_Barricade::GetTopPanelStat2String() const
{
    return _proxy->Armor > 0 ? Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Armor"),
                                      FloatToFormattedString(_proxy->Armor))
                             : std::string();
}

std::string Trap_Barricade::GetTopPanelCooldownString() const
{
    // A last blow may take the hit points below zero, which isn't shown.
    return Format("{0:F1}", std::max(HP(), 0.0f));
}
