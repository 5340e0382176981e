/*
 * Holds the game's packed texts against each other and against the catalog's data. The words are
 * loaded once, by language and then by key, and the tests share them. Some tests compare languages
 * through the gaps and marks drawn from each text, with English as the yardstick. Others walk the
 * data tables and ask whether a record's text is there and tells its numbers. Tests that touch the
 * catalog call DataManager::Init before they read any table.
 */
#include "../TablesInUse.h"
#include "data/progress/DifficultyData.h"
#include "data/progress/ProgressData.h"
#include "data/progress/SigilData.h"
#include "data/progress/SkillData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/stages/StageData.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "data/units/EnemyData.h"
#include "data/world/WorldMapBuildingData.h"
#include "data/world/WorldMapTileData.h"
#include "engine/core/Fields.h"
#include "engine/storage/Resources.h"

#include <gtest/gtest.h>

#include <cmath>
#include <regex>
#include <set>

// The words themselves, as they are packed with the game.
namespace
{
using Words = OrderedMap<std::string, std::string>;

// A function-local static, so the file is read when the first test asks and kept for the rest of
// the run. A missing file throws at value() instead of leaving an empty map that loops would pass
// over. Complaints from reading are counted against whichever test came first.
const OrderedMap<std::string, Words>& AllWords()
{
    static const auto all = [] {
        OrderedMap<std::string, Words> words;
        const JsonDocument document(Resources::Read("Meta/TextData.json").value());
        Reading reading("Meta/TextData.json");
        Read(document.Root(), words, reading);
        EXPECT_TRUE(reading.Errors().empty());
        return words;
    }();
    return all;
}

// What a text asks to be filled in: "{0:F1}" asks for 0. "{0|wave|waves}" only chooses a word.
std::multiset<char> GapsOf(const std::string& text)
{
    // A multiset forgets the order, which translations may change, but keeps the count, so a gap
    // used twice must be used twice everywhere. "{1} of {0:F1} {0|wave|waves}" gives '0' and '1'
    // once each: the last brace has '|' two places on and is passed over.
    std::multiset<char> gaps;
    // One character behind the brace is taken as the number, so gaps have a single digit. Each
    // brace needs two more characters after it, or at() throws.
    for (std::size_t at = text.find('{'); at != text.npos; at = text.find('{', at + 1))
        if (text.at(at + 2) != '|')
            gaps.insert(text.at(at + 1));
    return gaps;
}

// Colours, their ends and pictures, in whatever order a language has them.
std::multiset<std::string> MarkupOf(const std::string& text)
{
    // The colour with its eight hex digits stands first because the leftmost alternative wins.
    // "^CFF0000FF" is therefore one mark with its colour in it, and a translation with another
    // colour differs. With the order turned round, it would be found as a bare "^C".
    static const std::regex marks(R"(\^C[0-9A-Fa-f]{8}|\^[A-Z]|<sprite=\d+>|[$@])");
    std::multiset<std::string> found;
    for (std::sregex_iterator mark(text.begin(), text.end(), marks), end; mark != end; ++mark)
        found.insert(mark->str());
    return found;
}

// 0.25 is told as 25 per cent, 300 as 300 or 1,000 with its group.
bool Tells(const std::string& text, std::string_view key, float value)
{
    // A key that contains "Multiplier" holds a share and is looked for in per cent; other values
    // are looked for as they are.
    const bool isShare = key.find("Multiplier") != key.npos;
    // The sign is dropped, so -0.25 under such a key is looked for as 25. Rounding, rather than
    // cutting, keeps a float that lies a hair below its whole number from being looked for as one
    // less.
    const int number = static_cast<int>(std::lround(std::abs(value) * (isShare ? 100 : 1)));
    return text.find(std::to_string(number)) != text.npos;
}

// What the catalog's records are shown by.
class TextKeys : public std::set<std::string>
{
public:
    // The whole collection happens here, so the catalog must be initialised before one is made.
    // Being a set, it keeps a key shared by several records once.
    TextKeys()
    {
        AddTraps();
        AddProgress();
        AddWorldMap();
        for (UnitType type : ValuesOf<UnitType>())
            if (const EnemyData* enemy = DataManager::GetEnemyData(type))
            {
                // Names go in directly, without the '@' filter of Add, so each of them has to be a
                // key of the text table.
                insert(enemy->Name.begin(), enemy->Name.end());
                Add({enemy->Desc, enemy->DescSpecial});
            }
        // Two stage tables are walked by one loop through their addresses, which spares copying
        // them.
        for (const auto* stages :
             {&DataManager::GetStageDatas(), &DataManager::GetStageDatasForUniqueMapToken()})
            for (const StageData& stage : *stages)
                Add({stage.Name, stage.Desc});
        if (const auto* relics = RoguelikeDataManager::GetRelicItemDatas())
            for (const auto& [type, relic] : *relics)
                Add({relic.Name(), relic.Desc()});
        for (const RoguelikeKitData* kit : RoguelikeDataManager::GetAllRoguelikeKitData())
            Add({kit->Name(), kit->Desc()});
    }

private:
    // Keeps what starts with '@', the mark of a key. An empty description or a literal text is
    // dropped, so a record without words of its own asks for nothing.
    void Add(std::initializer_list<std::string> texts)
    {
        for (const std::string& text : texts)
            if (text.starts_with('@'))
                insert(text);
    }

    // A trap brings texts on several levels: its own, those of its tiers, those of the traits
    // listed under each tier, and those of its charms. A level left out here would let its missing
    // texts go unnoticed.
    void AddTraps()
    {
        for (const auto& [type, trap] : DataManager::GetTrapDatas())
        {
            Add({trap.Name, trap.Desc});
            for (const auto& [number, tier] : trap.Tiers)
                Add({tier.Name, tier.Desc});
            for (const auto& [tier, traits] : trap.Traits)
                for (const TrapTraitData& trait : traits)
                    Add({trait.Name, trait.Desc});
            for (const CharmData& charm : trap.CharmDatas)
                Add({charm.Name(), charm.Desc()});
        }
        // These are asked for type by type, and a type without a record answers null and is
        // skipped.
        for (ConsumableTrapType type : ValuesOf<ConsumableTrapType>())
            if (const auto* consumable = DataManager::GetConsumableTrapData(type))
                Add({consumable->Name, consumable->Desc, consumable->Bonus});
    }

    void AddProgress()
    {
        for (DifficultyType type : ValuesOf<DifficultyType>())
            if (const auto* difficulty = DataManager::GetDifficultyData(type))
                Add({difficulty->Name(), difficulty->Desc()});
        for (SkillType type : ValuesOf<SkillType>())
            if (const auto* skill = DataManager::GetSkillData(type))
                Add({skill->Name, skill->Description});
        for (const auto& [type, skill] : DataManager::GetConquerorSkillDatas())
            Add({skill.Name(), skill.Desc()});
        for (const auto& [type, skill] : DataManager::GetHeroSkillDatas())
            Add({skill.Name, skill.Description});
        for (ScalableUpgradeType type : ValuesOf<ScalableUpgradeType>())
            if (const auto* upgrade = DataManager::GetScalableUpgradeData(type))
                Add({upgrade->Name, upgrade->Desc});
        for (const std::string& tip : DataManager::GetAllTips())
            Add({tip});
        for (const auto& [type, achievement] : DataManager::GetAchievementDictionary())
            Add({achievement.Name, achievement.Desc});
        for (const auto& [type, sigil] : DataManager::GetSigilDatas())
            Add({sigil.Name(), sigil.Desc()});
        // The comparison leans on the order in which the categories are declared: those up to
        // SigilSlotUpgrade must have texts. A category added before it is checked at once, one
        // added behind it is not.
        for (const auto& [type, item] : DataManager::GetShopItemDatas())
            if (item.Category <= ShopItemData::CategoryType::SigilSlotUpgrade)
                Add({item.Name(), item.Desc()}); // the others are shown as what they sell
    }

    // Tiles, buildings and spells are looked up by type, and types without data are passed over.
    void AddWorldMap()
    {
        for (WorldMapTileType type : ValuesOf<WorldMapTileType>())
            if (const auto* tile = DataManager::GetWorldMapTileData(type))
                Add({tile->Name(), tile->GroupName(), tile->Description()});
        for (WorldMapBuildingType type : ValuesOf<WorldMapBuildingType>())
            if (const auto* building = DataManager::GetWorldMapBuildingData(type))
                Add({building->Name(), building->Description(), building->FlavorText(),
                     building->DescriptionDetailed()});
        for (WorldMapSpellType type : ValuesOf<WorldMapSpellType>())
            if (const auto* spell = DataManager::GetWorldMapSpellData(type))
                Add({spell->Name(), spell->Description(), spell->FlavorText()});
    }
};
} // namespace

TEST(Words, EveryLanguageHasThemAllWithTheSameGapsAndMarks)
{
    // Stops the test here, since with one language there would be nothing to compare.
    ASSERT_GE(AllWords().Size(), 2u);
    const Words& english = *AllWords().Find("English");
    for (const auto& [language, words] : AllWords())
    {
        // Equal sizes, together with every English key being found below, mean that both have the
        // same keys. Without this line a surplus key in a translation would go unseen.
        EXPECT_EQ(words.Size(), english.Size()) << language;
        for (const auto& [key, text] : english)
        {
            if (const std::string* translated = words.Find(key))
            {
                EXPECT_EQ(GapsOf(*translated), GapsOf(text)) << language << ' ' << key;
                EXPECT_EQ(MarkupOf(*translated), MarkupOf(text)) << language << ' ' << key;
            }
            else
                ADD_FAILURE() << language << " lacks " << key;
        }
    }
}

TEST(Words, NameEverythingInTheCatalog)
{
    // Has to come before the keys are gathered, as TextKeys reads the tables in its constructor.
    DataManager::Init();
    const Words& english = *AllWords().Find("English");
    const TextKeys keys;
    // Samples from different tables. If the gathering broke and gave an empty set, the loop below
    // would pass without checking a thing; these names would fail instead.
    for (const char* key : {"@Spike_Trait3_1_Desc", "@Boss_Frog_Name_4", "@Map_ThePeak_Name",
                            "@Relic_Rare_QuietHorn_Desc", "@ShopItem_TrapSlot_Name"})
        EXPECT_TRUE(keys.contains(key)) << key;
    for (const std::string& key : keys)
    {
        // Only shields and healing have a line of their own among the creatures' numbers.
        const bool isNeverShown = key.ends_with("_Desc_Special") &&
                                  key != "@Warrior_Desc_Special" && key != "@Priest_Desc_Special";
        // A key that ends in "_Desc_Special" may be absent, except for the Warrior's and the
        // Priest's, which are shown and so must be there like the rest.
        EXPECT_TRUE(isNeverShown || english.Contains(key)) << key;
    }
}

// Sigils tell their strength in words, since nothing else shows it.
TEST(Words, TellWhatSigilsDo)
{
    DataManager::Init();
    // Each value of a sigil is looked for in each language. 0.25 under a Multiplier key needs a
    // "25" in the description, while 1 and anything from -1 down need no number. Those two cases
    // are tried first, so the description is looked up just for the values that remain.
    for (const auto& [language, words] : AllWords())
        for (const auto& [type, sigil] : DataManager::GetSigilDatas())
            for (const auto& [key, value] : sigil.Values)
                // What takes all away needs no number.
                EXPECT_TRUE(value == 1 || value <= -1 ||
                            Tells(*words.Find(sigil.Desc()), key, value))
                    << language << ": the sigil " << type << " changes " << key << " by " << value;
}

TEST(Words, TellWhatRelicsDo)
{
    DataManager::Init();
    // Relics hold a list of stat maps, and the values in each are looked for. There are no
    // exceptions as there are for sigils: a 1 under a Multiplier key must appear as 100.
    for (const auto& [language, words] : AllWords())
        for (const auto& [index, relic] : *RoguelikeDataManager::GetRelicItemDatas())
            for (const StatMap& values : relic.Values)
                for (const auto& [key, value] : values)
                    EXPECT_TRUE(Tells(*words.Find(relic.Desc()), key, value))
                        << language << ": " << index << " changes " << key << " by " << value;
}

// "1 gems" is no English. A text that counts things has another one for a single thing, unless
// there is never just one.
TEST(Words, HaveAFormForOneThing)
{
    // A key in this list may count things in the plural without a "_One" beside it. A new text
    // belongs here just when its number can't be 1; otherwise it needs the second form.
    const std::set<std::string_view> neverOne = {
        "@UI_Charm_FreeUpgrade_Kills",
        "@UI_Charm_FreeUpgrade_Lure",
        "@UI_Charm_FreeUpgrade_Uses",
        "@UI_CallWavesQuestion",
        "@UI_RuneDifficultyMod_SlotLimit_Bonus",
        "@HeroSkillUI_NextLevelCost",
        "@Difficulty_Breeze_Desc",
        "@Difficulty_Trinity_Desc",
        "@Difficulty_Enigma_Desc",
        "@Skill_Brute_11_Desc",
        "@Skill_Elite_2_Desc",
        "@Building_OrbOfDecay_Desc_Detailed",
    };
    // A gap, and behind it a plural: "{0} gems", "{0} more lives".
    const std::regex things(R"(\{\d[^}|]*\} (more |sigil |skill |soul |pieces of )?)"
                            R"((?!joins|stays|opens|leads|less|is\b|has\b|s\b)[a-z]+s\b)");
    // The pattern finds "{0} gems" directly and "{0} more lives" through the optional word.
    // "{0|wave|waves}" does not match, as a '|' is barred inside the gap, and the words ruled out
    // by the lookahead are mostly verbs that end in s, as in "{0} joins".
    const Words& english = *AllWords().Find("English");
    for (const auto& [key, text] : english)
    {
        const bool isOne = key.ends_with("_One");
        // No single form without its partner: cutting the four characters of "_One" must leave a
        // key that exists too. The ending is tested first, so the key is long enough to be cut.
        EXPECT_TRUE(!isOne || english.Contains(key.substr(0, key.size() - 4))) << key;
        // A text with a counted plural needs a "_One" partner or a place in the list above. A
        // "_One" text that itself holds such a plural fails, because a partner can't excuse it.
        EXPECT_TRUE(!std::regex_search(text, things) ||
                    (english.Contains(key + "_One") && !isOne) || neverOne.contains(key))
            << key << ": " << text;
    }
}

// The first gap is for what a building does, the second for what land beside it adds, the third for
// those who join the waves.
TEST(Words, TellWhatBuildingsDo)
{
    DataManager::Init();
    for (const auto& [language, words] : AllWords())
        for (WorldMapBuildingType type : ValuesOf<WorldMapBuildingType>())
            if (const auto* building = DataManager::GetWorldMapBuildingData(type))
            {
                // The short description and the detailed one are measured apart, since they
                // needn't have the same gaps.
                const auto card = GapsOf(*words.Find(building->Description()));
                const auto whole = GapsOf(*words.Find(building->DescriptionDetailed()));
                const std::string who = language + ' ' + building->Name();
                // Compared as yes or no in both directions: a building with values but no gap
                // fails, and so does a gap that nothing would fill.
                EXPECT_EQ(card.contains('0'), building->Values.Size() > 0) << who;
                EXPECT_EQ(whole.contains('0'), building->Values.Size() > 0) << who;
                // The second and third gaps are asked of the detailed text alone; what the short
                // one does with them is left open.
                EXPECT_EQ(whole.contains('1'), building->AdjacentBonusValues.Size() > 0) << who;
                EXPECT_EQ(whole.contains('2'), !building->AdditionalUnits.empty()) << who;
            }
}

TEST(Words, TellWhatLandDoes)
{
    DataManager::Init();
    const Words& english = *AllWords().Find("English");
    // Three sets of values per tile, its own, its group's and the global ones, go through the same
    // check.
    for (WorldMapTileType type : ValuesOf<WorldMapTileType>())
        if (const auto* land = DataManager::GetWorldMapTileData(type))
            for (const StatMap* values : {&land->Values, &land->GroupValues, &land->GlobalValues})
                for (const auto& [key, value] : *values)
                {
                    // Turns the name of a value into the key of the text that describes it. A new
                    // kind of value on a tile thus needs a line in the table before this passes.
                    // Whether that line tells the number is not looked at.
                    const std::string text = WorldMapTileData::GetValueDescString(key);
                    EXPECT_TRUE(english.Contains(text)) << land->Name() << ' ' << key;
                }
}
