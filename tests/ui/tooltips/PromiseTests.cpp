// What the player reads of a trap is what it does.
#include "../../battle/traps/TrapScene.h"

#include "battle/control/PrefabManager.h"
#include "battle/decorations/rolling/MineCart.h"
#include "battle/traps/floor/Trap_Barricade.h"
#include "battle/units/PortalGuards.h"
#include "battle/units/heroes/HeroSkills.h"
#include "data/Creatures.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "data/units/EnemyData.h"
#include "engine/core/Format.h"
#include "engine/sprites/Animator.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/tooltips/ObjectTooltip.h"
#include "ui/tooltips/TrapTooltip.h"
#include "ui/tooltips/WaveTooltip.h"
#include "ui/tooltips/texts/MasteryTexts.h"

#include <regex>
#include <set>

namespace
{
std::vector<TrapType> AllTraps()
{
    std::vector<TrapType> all;
    for (const auto& [type, data] : DataManager::GetTrapDatas())
        if (PrefabManager::GetTrapPrefab(type))
            all.push_back(type);
    return all;
}

float NumberIn(std::string text) // "1,290"
{
    // Without this stof would stop at the comma and make 1 of "1,290". It stops in the same way at
    // whatever follows the number, so a unit or a line break behind it does no harm, but text
    // without a number in front throws.
    std::erase(text, ',');
    return std::stof(text);
}

// The number behind a label: "Rearms in: 1.20".
std::optional<float> NumberAfter(const std::string& text, std::string_view key)
{
    // Takes the first place where the label stands, in the language that is set. An empty result
    // means that the text doesn't speak of it, which lets callers skip a trap instead of comparing
    // with 0.
    const std::string label = TextManager::GetLocalizedText(key) + ": ";
    const std::size_t at = text.find(label);
    if (at == std::string::npos)
        return {};
    return NumberIn(text.substr(at + label.size()));
}

// Seven tiles by three, with the way along row 1. Places are given as {column, row}, so {3, 1} is
// the middle of the way and {3, 2} the wall above it.
const std::vector<std::string> Corridor = {"1111111", "A000009", "1111111"};

// A trap on the wall above a corridor, or on its floor.
struct Scene : BattleFixture
{
    // Puts the trap in column 3, in the last row for a wall trap and one below for the others: in
    // the corridor of three rows that is {3, 2} or {3, 1}. A charm of -1 stands for none.
    explicit Scene(TrapType type, int charm = -1, int mastery = 1,
                   const std::vector<std::string>& rows = Corridor)
        : BattleFixture(Prepare(type, charm, mastery, rows)), Rules(Rule()),
          Built(Build(type, {3, static_cast<int>(rows.size()) -
                                    (DataManager::GetTrapData(type)->InstallOnWall ? 1 : 2)}))
    {
        Rules.SetLife(1000000); // nobody has to care who gets through
        Rules.StartBattle();
    }
    ~Scene() { UserProfile::InitForTitle(); } // as others found it

    // Members are initialised in the order in which they are declared, so the manager exists
    // before the trap is built. Swapping these two lines would build first.
    GameManager& Rules;
    Trap& Built;

private:
    // Runs while the base class gets its argument, so that charm and mastery are in the profile
    // before the battle is made. It is static because no member of this object exists yet, and
    // hands the rows on unchanged.
    static std::vector<std::string> Prepare(TrapType type, int charm, int mastery,
                                            const std::vector<std::string>& rows)
    {
        UserProfile::InitForTitle();
        UserProfile::UpgradeProfile()->SetActiveCharm(type, charm);
        UserProfile::UpgradeProfile()->SetUpgradeLevel(type, mastery);
        return rows;
    }
};

// Of these nobody can see from outside when their attack is over.
constexpr TrapType WorkInSilence[] = {
    TrapType::Spin,    TrapType::Axe,       TrapType::Chain,         TrapType::Lure,
    TrapType::Boulder, TrapType::Blackhole, TrapType::Spawner_Demon, TrapType::Spawner_Necromancer};

// These hurt only things, by chance, when they are clicked, or with parts of their own.
constexpr TrapType HitOtherwise[] = {TrapType::Shockwave, TrapType::Slot, TrapType::Crusher,
                                     TrapType::Boulder, TrapType::Custom};

bool IsAmong(std::span<const TrapType> types, TrapType type)
{
    return std::ranges::find(types, type) != types.end();
}

std::string Panel(const Trap& trap)
{
    // The line break keeps a number at the end of the first half from running into the start of
    // the second.
    return trap.GetTopPanelStat1String() + "\n" + trap.GetTopPanelStat2String();
}

// What a text can promise, taken from a trap in a high hall.
struct Measured
{
    // Speed is the inverse of the reload time, so that faster is more. Reach is in tiles, taken
    // from how far the hit area goes down below the trap.
    float Damage, Force, Speed, Reach;
};
// Teaches a fresh trap the given traits, where element i is the choice in tier i + 1: {0, 2} means
// trait 0 of tier 1 and trait 2 of tier 2. The hall has ten open rows between top and bottom. Each
// call builds its own scene, so nothing learnt carries over to the next measurement.
Measured Measure(TrapType type, int charm, const std::vector<int>& traits)
{
    std::vector<std::string> hall(12, "1000000000001");
    hall.front() = hall.back() = "1111111111111";
    hall[6] = "A000000000009";
    Scene scene(type, charm, 1, hall);
    Trap& trap = scene.Built;
    for (std::size_t i = 0; i < traits.size(); ++i)
        EXPECT_TRUE(trap.AddTrait(static_cast<int>(i) + 1, traits[i], 0));
    return {trap.ModifiedDamage(), trap.ModifiedForce(), 1 / trap.ReloadTime(),
            -trap.Range().Hit.Min.Y / TileSize};
}

// "50% more damage" is half of what the bare trap does, whatever else it has learnt. Answers how
// many promises the text makes that can be tried here.
int CountKept(const std::string& promise, const Measured& bare, const Measured& before,
              const Measured& after)
{
    constexpr auto After = "(?=[.,]| and)"; // else it depends on something
    // In front of a damage number, a colon or a word that ends in e rules it out, so "take 50%
    // more damage" isn't mistaken for the trap's own damage.
    const std::pair<std::string, float Measured::*> shares[] = {
        {"(?:^|[^:e] )(\\d+)% more damage", &Measured::Damage},
        {"(\\d+)% more force", &Measured::Force},
        {"[Rr]earms (\\d+)% faster", &Measured::Speed}};
    int kept = 0;
    std::smatch found;
    for (const auto& [pattern, value] : shares)
        if (std::regex_search(promise, found, std::regex(pattern + After)))
        {
            ++kept;
            // Shares add up on the bare value: if the bare trap does 20 and the one before 30,
            // then 50% more has to make 40, and (40 − 30) / 20 = 0.5. Divided by the value before
            // it would be 0.33.
            EXPECT_NEAR((after.*value - before.*value) / bare.*value, std::stof(found[1]) / 100,
                        0.005f)
                << promise;
        }
    const std::pair<std::string, float> tiles[] = {
        {"([Oo]ne tile farther|one more tile(?! ))", 1.0f}, {"half a tile farther", 0.5f}};
    for (const auto& [pattern, count] : tiles)
        if (std::regex_search(promise, std::regex(pattern)))
        {
            ++kept;
            EXPECT_NEAR(after.Reach - before.Reach, count, 0.01f) << promise;
        }
    // The factor is a function and not a number because it may read found, which isn't filled
    // until the search inside has succeeded. Speed is the inverse of the reload time, so before /
    // after is how many times longer the trap now takes.
    const auto slower = [&](const char* pattern, auto factor) {
        if (!std::regex_search(promise, found, std::regex(pattern)))
            return;
        ++kept;
        EXPECT_NEAR(before.Speed / after.Speed, factor(), 0.01f) << promise;
    };
    const auto share = [&found] { return std::stof(found[1]) / 100; };
    slower("twice as long to rearm|rearms twice as long", [] { return 2.0f; });
    slower("[Tt]akes (\\d+)% longer to rearm", [&] { return 1 + share(); });
    // Less speed is not the same as more time: 20% more slowly leaves 0.8 of the speed and takes 1
    // / 0.8 = 1.25 times as long, while 20% longer above is 1.2.
    slower("rearms (\\d+)% more slowly", [&] { return 1 / (1 - share()); });
    return kept;
}
} // namespace

class Promises : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        DataManager::Init();
        TextManager::Init();
    }
};

// From the end of an attack until it can strike again, whatever hastens it.
TEST_F(Promises, TellHowLongATrapReloads)
{
    constexpr float Step = 0.02f, UntilLook = 0.14f; // seconds
    for (const TrapType type : AllTraps())
        for (const float boost : {0.0f, 1.0f})
        {
            Scene scene(type);
            Trap& trap = scene.Built;
            trap.AddBoost("Test", {.Reload = boost}, 1000);
            const auto told = NumberAfter(trap.GetTopPanelStat2String(), "@UI_Cooldown");
            if (!told || IsAmong(WorkInSilence, type))
                continue;
            const auto* animator = trap.GetObject().GetComponent<Animator>();
            float pause = 0;
            int uses = 0;
            for (int step = 0; step < 3000 && uses < 2; ++step)
            {
                if (step % 50 == 0)
                    Stand(scene, {3, 1}, UnitType::Peasant, 100000);
                const std::string_view clip = animator->CurrentClip();
                // Counts the time since the last clip other than idling or loading. It is read
                // before the world moves on, so it holds the whole wait when the loop ends with
                // the second use. The first use just starts the measurement, as no attack came
                // before it.
                pause = clip.starts_with("Idle") || clip.starts_with("Load") ? pause + Step : 0;
                const std::int64_t before = trap.GetStat(TrapCommonStatKey::Activation);
                scene.Wait(Step);
                uses += trap.GetStat(TrapCommonStatKey::Activation) > before;
            }
            EXPECT_EQ(uses, 2) << NameOf(type);
            // A strike may come up to 0.14 seconds after the trap is ready, so the middle of that
            // is expected and half of it allowed on both sides, with one step for the sampling:
            // 1.20 on the panel lets a pause of 1.18 to 1.36 pass.
            EXPECT_NEAR(pause, *told + UntilLook / 2, UntilLook / 2 + Step) << NameOf(type);
        }
}

TEST_F(Promises, TellHowHardATrapHits)
{
    constexpr float Tick = 0.2f; // seconds between two bites of fire, poison and beams
    for (const TrapType type : AllTraps())
        for (const int mastery : {1, 11})
        {
            Scene scene(type, -1, mastery);
            Battle::ChangeStat(StatType::TrapDamage, {mastery > 1 ? 0.5f : 0, 0});
            scene.Wait(0.04f);
            const std::string text = Panel(scene.Built);
            const auto hit = NumberAfter(text, "@UI_Damage"),
                       perSecond = NumberAfter(text, "@UI_DamagePerSecond");
            if ((!hit && !perSecond) || IsAmong(HitOtherwise, type))
                continue;
            const Unit& target = Stand(scene, {3, 1}, UnitType::Peasant, 100000);
            float lost = 0;
            // Ends with the first step that costs the target health, so that a single bite or hit
            // is measured, or gives up after 12 seconds with 0.
            for (int step = 0; step < 600 && lost <= 0; ++step)
            {
                const float before = target.HP();
                scene.Wait(0.02f);
                lost = before - target.HP();
            }
            const bool lasts = type == TrapType::Inferno || type == TrapType::Poison;
            // Brings the panel to what one bite takes: 50 per second are 50 × 0.2 = 10, and a
            // lasting 60 over 3 seconds are 60 × 0.2 / 3 = 4.
            const float told = perSecond ? *perSecond * Tick
                               : lasts   ? *hit * Tick / *NumberAfter(text, "@UI_Duration")
                                         : *hit;
            // Bolts fly in pairs, and shells may land together.
            const float times = type == TrapType::Bolt      ? 2
                                : type == TrapType::Barrage ? std::max(std::round(lost / told), 1.f)
                                                            : 1;
            // For a barrage, 41 lost at 20 told rounds to two shells. It counts one at least, so a
            // barrage that does nothing fails here instead of matching 0 with 0. The margin is
            // 0.05 for each hit, as for a panel rounded to one decimal, and 1% besides.
            EXPECT_NEAR(lost, told * times, 0.05f * times + told * 0.01f)
                << NameOf(type) << ": " << text;
        }
}

TEST_F(Promises, KeepWhatTraitsAndCharmsSay)
{
    int promises = 0;
    for (const TrapType type : AllTraps())
    {
        const TrapData& data = *DataManager::GetTrapData(type);
        const Measured bare = Measure(type, -1, {});
        // The path through the traits: earlier tiers stay at their first choice while the last
        // element runs through the current tier. Trait 1 of tier 2 is thus {0, 1} compared with
        // {0}, and the 0 is put back before the next tier is added.
        std::vector<int> learnt;
        for (int tier = 1; data.GetTraitData(tier, 0); ++tier)
        {
            const Measured before = Measure(type, -1, learnt);
            learnt.push_back(0);
            for (int index = 0; const auto* trait = data.GetTraitData(tier, index); ++index)
            {
                learnt.back() = index;
                promises += CountKept(Format("[{0} {1}.{2}] ", NameOf(type), tier, index) +
                                          TextManager::GetText(trait->Desc),
                                      bare, before, Measure(type, -1, learnt));
            }
            learnt.back() = 0;
        }
        for (int charm = 0; const CharmData* one = data.GetCharmData(charm); ++charm)
            promises += CountKept(Format("[{0} charm {1}] ", NameOf(type), charm) +
                                      TextManager::GetText(one->EffectiveDesc(false)),
                                  bare, bare, Measure(type, charm, {}));
    }
    EXPECT_GT(promises, 60) << "the texts are worded otherwise now";
}

// Where both tell of the same thing, the window of mastery and the trap's panel agree.
TEST_F(Promises, AgreeOnWhatMasteryChanges)
{
    for (const TrapType type : AllTraps())
        for (const int level : {1, 11})
        {
            const Scene scene(type, -1, level);
            // Values with a plus are what mastery adds and not what the trap has, so they can't be
            // held against the panel, and a label that the panel lacks is left out.
            for (const MasteryNumber& number : MasteryTexts::Of(type, level))
                if (const auto told = NumberAfter(Panel(scene.Built), number.Label);
                    told && !number.Now.starts_with('+'))
                {
                    EXPECT_NEAR(NumberIn(number.Now), *told, 0.0051f)
                        << NameOf(type) << " " << number.Label;
                }
        }
}

// Their texts name a time; so long they hold whoever is near.
TEST_F(Promises, KeepTheTimesOfConsumables)
{
    using enum ConsumableTrapType;
    for (const ConsumableTrapType type : {Fear, Midas, Frost, Curse})
    {
        BattleFixture battle(Corridor);
        GameManager& manager = battle.Rule();
        manager.SetConsumableSkill(0, type);
        manager.StartBattle();
        Unit& unit = Stand(battle, {3, 1}, UnitType::Peasant, 100000);
        ASSERT_TRUE(manager.UseConsumable(0, battle.At({3, 1})));
        // Any buff will do, as the peasant is freshly placed and each battle uses one consumable.
        const auto isHeld = [&] {
            for (int buff = 0; buff < static_cast<int>(BuffType::Count); ++buff)
                if (unit.HasBuff(static_cast<BuffType>(buff)))
                    return true;
            return false;
        };
        float time = 0;
        // Waits for the hold to begin and then counts until it ends. If it doesn't come, the 600
        // steps run out and time stays 0, which the comparison below reports.
        for (int step = 0; step < 600 && (time <= 0 || isHeld()); ++step)
        {
            battle.Wait(0.02f);
            time += isHeld() ? 0.02f : 0;
        }
        const std::string text = TrapTooltip::Of(type).Text;
        std::smatch told;
        ASSERT_TRUE(std::regex_search(text, told, std::regex("for ([0-9.]+) seconds"))) << text;
        EXPECT_NEAR(time, std::stof(told[1]), 0.1f) << text;
    }
}

// Of whoever dies now: gold and experience are what his panel has said.
TEST_F(Promises, TellWhatAnEnemyIsWorth)
{
    for (const UnitType type : {UnitType::Peasant, UnitType::Warrior, UnitType::Priest})
        for (const float more : {0.0f, 1.5f})
        {
            BattleFixture battle(Corridor);
            GameManager& manager = battle.Rule();
            manager.StartBattle();
            Battle::ChangeStat(StatType::KillGold, {more, 0});
            Battle::ChangeStat(StatType::Bounty, {0, 2 * more});
            Unit& unit = battle.Spawn(type, {3, 1});
            const std::string text = ObjectTooltip::DescribeUnit(unit);
            const float gold = manager.Gold();
            const auto experience = static_cast<float>(manager.Experience());
            unit.Damage({.Damage = 1e6f, .Type = AttackType::Magic});
            unit.Damage({.Damage = 1e6f, .Type = AttackType::Magic}); // the first may hit a shield
            battle.Wait(1);
            // NumberAfter may come back empty; an empty optional equals no number, so a missing
            // label fails here without being dereferenced.
            EXPECT_EQ(manager.Gold() - gold, NumberAfter(text, "@UI_Bounty")) << text;
            EXPECT_EQ(static_cast<float>(manager.Experience()) - experience,
                      NumberAfter(text, "@UI_Experience"))
                << text;
        }
}

// A barricade that carries a trap has a card of its own below it.
TEST_F(Promises, TellOfAllThatStandsOnATile)
{
    BattleFixture battle(Corridor);
    battle.Rule();
    Trap& barricade = battle.Build(TrapType::Barricade, {3, 1});
    // Having learnt the first trait of each of its three tiers, the barricade lets a spike be
    // built on its own tile, where both then have to be told of.
    for (int tier = 1; tier <= 3; ++tier)
        ASSERT_TRUE(barricade.AddTrait(tier, 0, 0));
    battle.Wait(0.1f);
    const Trap& spike = battle.Build(TrapType::Spike, {3, 1});
    const std::vector<ObjectInfo> told = ObjectTooltip::Of(spike);
    ASSERT_EQ(told.size(), 2u);
    EXPECT_EQ(told[0].Title, TextManager::GetLocalizedText("@Spike_Name"));
    EXPECT_EQ(told[1].Title, TextManager::GetLocalizedText("@Barricade_Name"));
    EXPECT_EQ(told[1].Progress, 1.0f);
}

// What a charm forbids, and what it can't give yet, is told where the trap stands.
TEST_F(Promises, TellWhyACharmMakesATrapWait)
{
    // The scene ends with the call, so the text is returned as a copy. That also resets the
    // profile, and the next call begins without this charm.
    const auto told = [](TrapType type, int charm, int mastery) {
        const Scene scene(type, charm, mastery);
        return ObjectTooltip::Of(scene.Built).front().Text;
    };
    constexpr int FullHouse = 0, BonusBooklet = 2;
    EXPECT_NE(told(TrapType::Spring, FullHouse, 1).find("five enemies"), std::string::npos);
    EXPECT_NE(told(TrapType::Grind, BonusBooklet, 1).find("from mastery 5"), std::string::npos);
    EXPECT_NE(told(TrapType::Grind, BonusBooklet, 5).find("0 / 20"), std::string::npos);
}

// What a copy is said to cost is what it takes to build one and teach it all of that.
TEST_F(Promises, TellWhatACopyCosts)
{
    UserProfile::InitForTitle();
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    manager.AddGold(100000, GoldChangeReason::Cheat);
    TrapInstallInfo copied = {.Type = TrapType::Dart};
    copied.Traits[0] = 1;
    copied.Traits[1] = 2;
    const std::string text = ObjectTooltip::OfPaste(copied).Text;
    const int gold = manager.WholeGold();
    Trap* trap = manager.InstallTrap(battle.At({3, 2}), TrapType::Dart);
    ASSERT_TRUE(trap);
    const int afterBuilding = manager.WholeGold();
    // Asked while the trap has learnt nothing, so that it tells the price of both traits; after
    // the next line there would be nothing left to teach.
    const std::string lesson = ObjectTooltip::OfCopy(*trap, &copied).Text;
    EXPECT_TRUE(trap->AddTrait(1, 1, 0) && trap->AddTrait(2, 2, 0));
    const int traits = manager.PriceOfTrait(*trap, 1, 1) + manager.PriceOfTrait(*trap, 2, 2);
    EXPECT_NE(lesson.find(Format("${0:#,0}^R", traits)), std::string::npos) << lesson;
    // A new one costs the building and the traits together: 200 and 750 would have to read
    // "$950^R". The marks on both sides keep a part of a longer number from matching.
    EXPECT_NE(text.find(Format("${0:#,0}^R", gold - afterBuilding + traits)), std::string::npos)
        << text;
}

TEST_F(Promises, AllowAsManyTeleportersAsTheySay)
{
    constexpr TrapType Kind = TrapType::Teleporter;
    for (const int mastery : {1, 6, 16})
    {
        const Scene scene(Kind, -1, mastery);
        const std::string text = TrapTooltip::Of(Kind).Text;
        int more = 0;
        for (const int column : {1, 2, 4, 5})
            if (scene.Rules.WhyNotBuild(Kind) != GameManager::WhyNot::Count)
            {
                scene.Build(Kind, {column, 1});
                ++more;
            }
        const std::string told = TextManager::Format("@UI_CanBuildThisManyTraps", more);
        EXPECT_NE(text.find(told), text.npos) << "mastery " << mastery << ": " << text;
    }
}

TEST_F(Promises, KeepWhatGoldDoesForATrap)
{
    constexpr std::pair<std::string_view, std::string_view> Labels[] = {
        {"Damage", "@UI_Damage"}, {"Force", "@UI_Force"},       {"Durability", "@UI_MaxDurability"},
        {"Slow", "@UI_Slow"},     {"Duration", "@UI_Duration"}, {"Capacity", "@UI_Capacity"}};
    for (const TrapType type : AllTraps())
    {
        Scene scene(type);
        Trap& trap = scene.Built;
        const std::string text = TrapTooltip::OfEmpowerment(trap).Text;
        for (const auto& [word, label] : Labels)
        {
            // The promise names its stat in the first word, and the panel is read before and after
            // paying. A trap with a price of 0 is passed by, as are stats that the panel doesn't
            // show.
            const auto before = NumberAfter(Panel(trap), label);
            if (!text.starts_with(word) || !before || trap.EmpowerPrice() == 0)
                continue;
            ASSERT_TRUE(trap.Empower(trap.EmpowerPrice()));
            // "Damage +20%" gives 0.2, which 50 turning into 60 fulfils: 60 / 50 − 1.
            const float told = std::stof(text.substr(text.find('+') + 1)) / 100;
            EXPECT_NEAR(*NumberAfter(Panel(trap), label) / *before - 1, told, 0.015f)
                << NameOf(type) << ": " << text;
        }
    }
}

TEST_F(Promises, TellWhoComes)
{
    BattleFixture battle(Corridor);
    SpawnData pairs, priests;
    pairs.Types = std::vector{UnitType::Peasant, UnitType::Warrior};
    pairs.Count = 2;
    priests.Type = UnitType::Priest;
    priests.Count = 3;
    GameManager& manager = battle.Rule({pairs, priests});
    // Takes the colour marks out, a ^C with eight hex digits and the closing ^R, because they
    // could stand between a name and its count.
    const std::string text =
        std::regex_replace(WaveTooltip::Of(*SpawnManager::Instance()->Waves().front(), 1).Text,
                           std::regex("\\^C[0-9A-F]{8}|\\^R"), "");
    manager.StartBattle();
    battle.Wait(2);
    for (const UnitType type : {UnitType::Peasant, UnitType::Warrior, UnitType::Priest})
    {
        const auto count =
            std::ranges::count_if(Units::All(SideType::Enemy), [&](const auto& unit) {
                return unit && unit->GetType() == type;
            });
        const std::string line = Format(
            "{0} × {1}", TextManager::GetText(DataManager::GetEnemyData(type)->Name[0]), count);
        EXPECT_NE(text.find(line), std::string::npos) << line << " in\n" << text;
    }
}

// The way is closed, and the barricade has no armour.
TEST_F(Promises, TellHowHardAnEnemyStrikes)
{
    for (const UnitType type : {UnitType::Peasant, UnitType::Warrior, UnitType::Knight})
    {
        BattleFixture battle(Corridor);
        battle.Rule().StartBattle();
        // A cast to a reference throws if something else was built, so no null has to be tested.
        auto& barricade = dynamic_cast<Trap_Barricade&>(battle.Build(TrapType::Barricade, {4, 1}));
        const Unit& unit = battle.Spawn(type, {3, 1});
        const float told = std::stof(unit.GetTopPanelStat1String().substr(
            TextManager::GetLocalizedText("@UI_Damage").size() + 2));
        float lost = 0;
        for (int step = 0; step < 600 && lost <= 0; ++step)
        {
            const float before = barricade.HP();
            battle.Wait(0.02f);
            lost = before - barricade.HP();
        }
        EXPECT_NEAR(lost, told, 0.06f) << NameOf(type);
    }
}

TEST_F(Promises, TellWhoComesOutOfACaveAndWhoGuardsAPortal)
{
    BattleFixture battle(Corridor);
    battle.Rule();
    for (const RailType kind : {RailType::Cart, RailType::Bison})
        for (const RailTileType end : {RailTileType::Enter, RailTileType::Exit})
        {
            Tile& station = battle.At({2, 1});
            station.RailType = kind;
            station.RailTileType = end;
            const ObjectInfo told = ObjectTooltip::Of(station).front();
            EXPECT_FALSE(told.Text.empty() || told.Text.find('@') != std::string::npos)
                << told.Text;
        }
    battle.At({6, 1}).SetFinishPoint(true);
    const auto told = [&] { return ObjectTooltip::Of(battle.At({6, 1})).front().Text; };
    // The lambda asks again each time. The 3 is the number of guards, so it may not occur as long
    // as there are none, and has to appear once three are added.
    EXPECT_EQ(told().find('3'), std::string::npos) << told();
    PortalGuards::Instance()->Add(3, 12);
    EXPECT_NE(told().find('3'), std::string::npos) << told();
}

// One that only counts for an objective promises nothing of what others give.
TEST_F(Promises, TellPitsApart)
{
    std::set<std::string> told;
    for (const int gift : {-1, 0, 1, 2})
    {
        FieldData level = LevelOf(Corridor);
        // The pits differ in nothing but EffectID, so four texts in the set at the end show that
        // each gift has words of its own; equal ones would fall together.
        level.SacrificialPitDatas = {
            {.Left = 4, .Bottom = 1, .Right = 5, .Top = 1, .EffectID = gift, .SacrificeCount = 2}};
        BattleFixture battle(std::move(level));
        battle.Rule();
        told.insert(ObjectTooltip::Of(battle.At({4, 1})).front().Text);
    }
    EXPECT_EQ(told.size(), 4u);
}

// Ascended players pay more for all traps, and less for those that they have refined. The sea makes
// all of them cheaper, and rivers keep heroes healthy.
TEST_F(Promises, TellBeforeTheBattleWhatTrapsCostInItAndHowMuchHeroesBear)
{
    UserProfile::InitForTitle();
    UserGameProfile& game = *UserProfile::GameProfile();
    game.AscensionCount = 3;
    game.AscensionUpgradeLevel[TrapType::Tar] = 1;
    game.SetStandaloneTutorialState(StandaloneTutorialType::TerrainGroups);
    for (WorldMapTileInfo& tile : UserProfile::Instance()->Campaign.TileInfos)
        tile.TileType = tile.Row > 0 ? WorldMapTileType::Sea : WorldMapTileType::River;
    const auto toldOf = [](TrapType type) { return *TrapTooltip::Of(type).Price; };
    // Told before a battle exists, from the profile alone. The battle below is then made from the
    // same profile and has to arrive at the same numbers.
    const int tar = toldOf(TrapType::Tar), dart = toldOf(TrapType::Dart);
    const float health = HeroSkills::Of(HeroSkillOwnerType::Heroic_Fisherman).HP;
    const int plain = DataManager::GetTrapData(TrapType::Dart)->Price;
    // Three ascensions weigh more than the discount of the sea, but by less than 100.
    EXPECT_GT(dart, plain);
    EXPECT_LT(dart, plain + 100);

    UserProfile::SelectedStageData = *DataManager::GetStageData("Respite");
    BattleFixture battle(Corridor);
    const GameManager& rules = battle.Rule();
    EXPECT_EQ(rules.PriceOf(TrapType::Tar), tar);
    EXPECT_EQ(rules.PriceOf(TrapType::Dart), dart);
    EXPECT_EQ(battle.Spawn(UnitType::Heroic_Fisherman, {4, 1}).MaxHP(), health);
    // The selected stage is static, so it would otherwise stay chosen for later tests.
    UserProfile::SelectedStageData.reset();
    UserProfile::InitForTitle();
}

TEST_F(Promises, TellTheDamageOfAMineCartOnce)
{
    BattleFixture battle(Corridor);
    const MineCart& cart =
        *Spawn<MineCart>("MineCart_Normal", *battle.Place,
                         std::vector{&battle.At({1, 1}), &battle.At({5, 1})}, MineCartType::Normal);
    const ObjectInfo told = ObjectTooltip::Of(cart).front();
    // The damage belongs to the stats and the description to the text; if the text turned up in
    // the stats as well, the tooltip would say it twice.
    EXPECT_TRUE(NumberAfter(told.Stats, "@UI_Damage"));
    EXPECT_EQ(told.Text, TextManager::GetLocalizedText("@UI_Minecart_Desc"));
    EXPECT_EQ(told.Stats.find(told.Text), std::string::npos) << told.Stats;
}
