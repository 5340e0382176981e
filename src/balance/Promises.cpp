#include "balance/Promises.h"

#include "balance/Possession.h"
#include "balance/Settings.h"
#include "balance/Tasks.h"
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/traps/TrapData.h"
#include "engine/core/Format.h"
#include "engine/scene/World.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <map>
#include <sstream>

namespace
{
// Who builds the machines, and what they have learnt.
struct Builder
{
    TrapType Machine;
    std::vector<int> Traits = {}; // tier by tier
    int Charm = -1;
    bool IsInRun = false;
    const Possession* Owned = nullptr;
};

// The more of it, the better for him.
ENUM(Gain, Damage, Kills, Delay, Gold, Friends, Lives, Bargain,
     Late, // damage to one who never leaves, towards the end: whatever piles up is seen there
     Count);
using Gains = std::array<double, static_cast<std::size_t>(Gain::Count)>;

constexpr float Length = 60, FrameTime = 0.1f; // seconds

// A steady crowd walks along a road, with pits beside it. Two machines of the kind stand next to
// each other, a third one comes later and stands alone, where one can walk round it; a few others
// help, so that one sees what machines are worth that only help.
class Trial
{
public:
    Trial(const Builder& builder, int seed) : _builder(builder)
    {
        FieldData level;
        level.Title = "drawn";
        level.Tileset = "dungeon";
        level.Field = {"1111111111111111", "1000001100220001", "1000002200000001",
                       "A000000000000009", "1111111111111111"};
        level.Routes = {{"A", "9"}};
        _place = &_world.Battle().AddChild("Field");
        Battle::Build(*_place, std::move(level), seed);
        _place->Add<TimeManager>();
        auto& spawner = _place->Add<SpawnManager>();
        _rules = &_place->Add<GameManager>();
        _rules->Init();
        spawner.Init(EmptyWaves());
        SetLife(Many);
        _rules->SetConsumableSkill(0, ConsumableTrapType::Bomb);
        _rules->SetConsumableSkill(1, ConsumableTrapType::Frost);
        _world.Frame(FrameTime);
        Build(TrapType::Bolt, 4, {});
        Build(TrapType::Spike, 9, {});
        _machine = Build(_builder.Machine, 7, _builder.Traits);
        _rules->StartBattle();
    }

    Gains Run()
    {
        constexpr int End = 45; // seconds; from then on it is late
        SendStayer();
        double early = 0;
        for (int second = 0; second < static_cast<int>(Length); ++second)
        {
            if (second == End)
                early = At(Gain::Late);
            Play(second);
            Send(second);
            for (float time = 0; time < 1; time += FrameTime)
            {
                _world.Frame(FrameTime);
                Look();
            }
        }
        At(Gain::Late) -= early;
        At(Gain::Gold) = _rules->Gold();
        SetLife(Many);
        const Trap* trap = _machine.Get();
        At(Gain::Bargain) = Many - _rules->PriceOf(_builder.Machine) +
                            (trap ? trap->SellPrice() + trap->EarnedShopGold() : 0);
        if (trap && trap->Data()->GetTraitData(trap->TraitTier() + 1, 0))
            At(Gain::Bargain) -= _rules->PriceOfTrait(*trap, trap->TraitTier() + 1, 0);
        return _gains;
    }

private:
    static constexpr int Many = 10'000;

    struct Visitor
    {
        Ref<Unit> Who;
        float HP; // when he was last looked at
    };

    static StageWaves EmptyWaves()
    {
        constexpr int Waves = 5;
        constexpr float Pause = 15; // seconds
        StageWaves waves = {{}, {}, 1, WaveGenerator(1, {})};
        waves.Played.Waves.emplace();
        for (int i = 0; i < Waves; ++i)
        {
            auto& wave = *waves.Played.Waves->emplace_back(std::make_shared<WaveData>());
            wave.PostDelay = Pause;
            wave.WaveLength();
        }
        return waves;
    }

    static Tile& At(int column, int row) { return *Field::Instance()->GetTile(Cell{column, row}); }
    double& At(Gain gain) { return _gains[static_cast<std::size_t>(gain)]; }

    static Trap* Build(TrapType type, int column, const std::vector<int>& traits)
    {
        const TrapData& data = *DataManager::GetTrapData(type);
        Tile& tile = At(column, data.InstallOnWall ? 0 : 1);
        Trap* trap = Traps::Install(tile, type, Facing::Up, {.Price = data.Price});
        if (!trap)
            return nullptr;
        for (int trait : traits)
            trap->AddTrait(trap->TraitTier() + 1, trait, 0);
        trap->SetTier(0); // all begin at the same moment, whatever they have learnt
        const Tile* beside = Field::Instance()->FindNearestSuitableUnitSummonTile(tile.GetCell());
        if (data.RequirePositionInput && beside)
            trap->OnClickAction(beside->Position());
        return trap;
    }

    // What the player does meanwhile.
    void Play(int second)
    {
        constexpr int Neighbour = 2, Alone = 10, Calls = 20, Shopping = 30, Danger = 36,
                      Relief = 39, Selling = 50;
        switch (second)
        {
        case Neighbour:
            Build(_builder.Machine, 6, _builder.Traits);
            break;
        case Alone:
            _alone = Build(_builder.Machine, 11, _builder.Traits);
            break;
        case Calls:
        case Calls + 1:
        case Calls + 2:
            _rules->RushToWave(SpawnManager::Instance()->CurrentWave() + 1);
            break;
        case Shopping:
            _rules->AddGold(-1000, GoldChangeReason::BuildTrap);
            break;
        case Danger:
        case Danger + 1:
        case Danger + 2:
            SetLife(9);
            break;
        case Relief:
            SetLife(Many);
            break;
        case Selling:
            if (_alone)
                Traps::Sell(_alone->ParentTile(), false);
            break;
        default:
            break;
        }
        for (int slot : {0, 1})
            _rules->UseConsumable(slot, At(3, 1));
    }

    // Whatever he has lost or won since the last time counts.
    void SetLife(int life)
    {
        At(Gain::Lives) += _rules->Life() - _life;
        _rules->SetLife(_life = life);
    }

    void SendStayer()
    {
        _stayer = Units::Spawn(UnitType::Warrior, At(7, 1).Position(), 0);
        _stayer->SetShield(0);
        _stayer->IncreaseMaxHP(1e6f / _stayer->MaxHP());
    }

    // The frail and the sturdy take turns, and now and then a crowd comes.
    void Send(int second)
    {
        constexpr std::array Kinds = {UnitType::Peasant, UnitType::Warrior, UnitType::Knight,
                                      UnitType::Priest};
        constexpr std::array Sturdiness = {1.0f, 4.0f, 15.0f};
        constexpr int BetweenCrowds = 10, Crowd = 7;
        for (int i = 0; i < (second % BetweenCrowds == 0 ? Crowd : 1); ++i)
        {
            const auto number = static_cast<std::size_t>(second + i);
            Unit* unit = Units::Spawn(Kinds[number % Kinds.size()], At(1, 1).Position(), 0);
            unit->IncreaseMaxHP(Sturdiness[number % Sturdiness.size()]);
            unit->IncreaseDamage(std::sqrt(Sturdiness[number % Sturdiness.size()]));
            unit->Died.Add(_rules, [this](Unit& who, UnitDeathReason reason) {
                const auto known = std::ranges::find(
                    _visitors, &who, [](const Visitor& visitor) { return visitor.Who.Get(); });
                if (known == _visitors.end() || reason == UnitDeathReason::EnterPortal)
                    return;
                At(Gain::Damage) += static_cast<double>(known->HP);
                At(Gain::Kills) += 1;
                known->HP = 0;
            });
            _visitors.push_back({unit, unit->HP()});
        }
    }

    void Look()
    {
        for (auto& [who, hp] : _visitors)
            if (who && !who->IsDead())
            {
                At(Gain::Damage) += static_cast<double>(hp - who->HP());
                At(Gain::Delay) += FrameTime;
                hp = who->HP();
            }
        std::erase_if(_visitors, [](const Visitor& visitor) { return !visitor.Who; });
        for (const Ref<Unit>& unit : Units::All(SideType::Player))
            At(Gain::Friends) += unit ? static_cast<double>(unit->HP() * FrameTime) : 0;
        if (!_stayer)
            return SendStayer();
        constexpr float Share = 0.01f; // what takes so much of all he has would be less of others
        if (const float lost = _stayer->MaxHP() - _stayer->HP(); lost < _stayer->MaxHP() * Share)
            At(Gain::Late) += static_cast<double>(lost);
        _stayer->RestoreHP(_stayer->MaxHP());
        _stayer->SetPlace(At(7, 1).Position());
    }

    const Builder& _builder;
    World _world;
    Object* _place;
    GameManager* _rules;
    Ref<Trap> _machine, _alone;
    Ref<Unit> _stayer;
    std::vector<Visitor> _visitors;
    int _life = 0;
    Gains _gains = {};
};

// The mean of so many games.
Gains Fight(const Builder& builder, int games = 1)
{
    constexpr int Mastery = 11;
    Gains sums = {};
    for (int seed = 1; seed <= games; ++seed)
    {
        UserProfile::InitForTitle();
        UserProfile& player = *UserProfile::Instance();
        player.Stage.Run.IsOn = builder.IsInRun;
        player.Stage.Run.TrapLevels[builder.Machine] = Mastery;
        player.Upgrade.SetUpgradeLevel(builder.Machine, Mastery);
        player.Upgrade.SetActiveCharm(builder.Machine, builder.Charm);
        if (builder.Owned)
            builder.Owned->GiveTo(player, DataManager::GetStageDatas().front());
        const Gains gains = Trial(builder, seed).Run();
        for (std::size_t i = 0; i < sums.size(); ++i)
            sums[i] += gains[i] / games;
    }
    return sums;
}

constexpr std::string_view Idle = "does nothing";

// A word and the figures; none: it is worth having.
std::string Judge(const Gains& without, const Gains& with)
{
    constexpr Gains Few = {1000, 5, 50, 1000, 500, 100, 1, 500}; // of which a ratio says nothing
    constexpr double More = 1.03, MuchMore = 1.1, Less = 0.85, Absurd = 10;
    if (with == without) // to the last number, since chance is the same
        return std::string(Idle);
    Gains ratios;
    std::string figures;
    for (std::size_t i = 0; i < with.size(); ++i)
    {
        ratios[i] = (with[i] + Few[i]) / (without[i] + Few[i]);
        figures += Format("  {0} ×{1:F2}", NameOf(static_cast<Gain>(i)), ratios[i]);
    }
    const double harm = ratios.front(), late = ratios.back();
    const bool helps = std::max(harm, late) >= More || std::ranges::max(ratios) >= MuchMore;
    return late > Absurd           ? "explodes" + figures
           : !helps && harm < Less ? "weakens" + figures
                                   : std::string();
}

struct Trying
{
    Builder Who;
    Gains Once = Fight(Who);
};

// One game tells at once what is sound. Whatever else it says may be chance, and is asked again.
void Tell(const std::string& what, const Trying& without, const Trying& with)
{
    constexpr int Several = 12;
    if (Judge(without.Once, with.Once).empty())
        return;
    const std::string fault = Judge(Fight(without.Who, Several), Fight(with.Who, Several));
    if (!fault.empty())
        std::printf("%s: %s\n", what.c_str(), fault.c_str());
}

// All that this kind can learn, each beside the first traits of the tiers below.
void TryOwn(TrapType machine)
{
    const TrapData& data = *DataManager::GetTrapData(machine);
    std::vector<int> learnt;
    for (int tier = 1; data.GetTraitData(tier, 0); ++tier)
    {
        const Trying without = {{machine, learnt}};
        learnt.push_back(0);
        for (int& index = learnt.back(); data.GetTraitData(tier, index); ++index)
            Tell(Format("{0} trait {1}.{2}", machine, tier, index), without, {{machine, learnt}});
        learnt.back() = 0;
    }
    const Trying without = {{machine, {0}}};
    for (int charm = 0; data.GetCharmData(charm); ++charm)
        Tell(Format("{0} charm {1}", machine, charm), without, {{machine, {0}, charm}});
}

// What serves all machines, or another one, may do nothing here: that is told of all together.
constexpr char IdleMark = '\t';

void TryGeneral(TrapType machine, const std::vector<Possession>& things)
{
    const Trying campaign = {{machine, {0, 1}}}, run = {{machine, {0, 1}, -1, true}};
    for (const Possession& thing : things)
    {
        const bool isRelic = thing.What == Possession::Kind::relic;
        const Trying& without = isRelic ? run : campaign;
        const Trying with = {{machine, {0, 1}, -1, isRelic, &thing}};
        if (with.Once == without.Once)
            std::printf("%c%s\n", IdleMark, thing.Text().c_str());
        else
            Tell(Format("{0} with {1}", machine, thing.Text()), without, with);
    }
}

// What this crowd can't show.
constexpr std::string_view Elsewhere[] = {
    // in shops, on the way between two stages, and where the player chooses
    "relic:Common_ArmoryKey", "relic:Common_CrystalBall", "relic:Common_FragmentedSoulstone",
    "relic:Common_RerollDie", "relic:Common_SecretStash", "relic:Common_UnidentifiedRelic",
    "relic:Rare_CommonersCrate", "relic:Uncommon_MimickingMirror", "relic:Uncommon_TwinTrinkets",
    "sigil:Choice",
    // with the waves, visitors, consumables, prices, portals and last lives of a real stage
    "relic:Common_LuckyCoin", "relic:Common_PanicButton", "relic:Common_ThreeWaveWard",
    "relic:Common_WardingSigil", "relic:Rare_QuietHorn", "relic:Rare_WarriorsUrn",
    "relic:Uncommon_DwarvenExpeditionPact", "relic:Uncommon_MassProductionLicense",
    // beside another relic, with one machine of a kind, or after a thousand gold
    "relic:Uncommon_DazingPrism", "relic:Rare_SolitarySeal", "relic:Common_EssenceExtractor",
    "Harvester charm 1",
    // on somebody who stays in tar, far from pits, and for machines that share a meeting point
    "relic:Common_GraspingMire", "relic:Common_CrescendoPiston", "relic:Uncommon_WarlordsCompass",
    // against the heavy alone, and with lightning, for which fires go out sooner
    "Spring charm 2", "Inferno with sigil:Rain"};
} // namespace

bool TryPromises(const Settings& settings)
{
    std::vector<Possession> things;
    for (const char* kind : {"sigil", "skill", "relic"})
        std::ranges::copy(Possession::ReadAll(kind), std::back_inserter(things));
    std::vector<TrapType> machines;
    for (const Possession& owned : settings.Possessions)
        if (owned.What == Possession::Kind::machine)
            machines.push_back(*FindValue<TrapType>(owned.Name));
    if (machines.empty())
        std::ranges::copy(GameConstants::OrderedTrapList, std::back_inserter(machines));
    std::vector<Task> tasks;
    for (TrapType machine : machines)
    {
        tasks.emplace_back([machine] { TryOwn(machine); });
        tasks.emplace_back([machine, &things] { TryGeneral(machine, things); });
    }
    int faults = 0;
    const auto tell = [&faults](const std::string& line) {
        if (std::ranges::count(Elsewhere, line.substr(0, line.find(": "))) > 0)
            return;
        ++faults;
        std::printf("%s\n", line.c_str());
        std::fflush(stdout);
    };
    std::map<std::string, std::size_t> idle; // with how many machines
    const bool isWell = RunTasks(tasks, settings.Jobs, [&](const std::string& report) {
        std::istringstream lines(report);
        for (std::string line; std::getline(lines, line);)
            if (line.front() == IdleMark)
                ++idle[line.substr(1)];
            else
                tell(line);
    });
    for (const auto& [thing, count] : idle)
        if (count == GameConstants::OrderedTrapList.size())
            tell(thing + ": " + std::string(Idle));
    return isWell && faults == 0;
}
