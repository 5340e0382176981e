/*
 * Turns the parts of a slot into five JSON texts and back, and copies chosen parts from one slot's
 * data to another's. A single table, Texts, says for each text which flag selects it, its name and
 * the members it holds; Write, Read and TakeOver all walk through it. Read fills a separate
 * ProfileParts first and hands it to TakeOver only when all the chosen texts could be read.
 */
#include "profile/parts/ProfileParts.h"

#include "engine/core/Fields.h"
#include "engine/core/Log.h"

#include <stdexcept>

namespace
{
struct SavedText
{
    SavedParts Part;
    const char* Name;
    Fields Members; // of ProfileParts
};

// A member that is added here is at once written, read and copied. The quoted names are the keys
// in stored slots: under a changed name, older values would no longer be found. The table is built
// at the first call and then shared.
const auto& Texts()
{
    using Parts = ProfileParts;
    constexpr auto HasNoDefaults = [](Fields&) {};
    static const SavedText All[] = {
        {SavedParts::Game,
         Parts::Names[0],
         {[](Fields& field) {
              field.Inside(&Parts::Game, UserGameProfile::Describe);
              field.Inside(&Parts::Campaign, [](Fields& owned) {
                  owned("Gem", &Belongings::Gems);
                  owned("LastUnlockedTrapType", &Belongings::LastUnlockedTrap);
              });
          },
          HasNoDefaults}},
        {SavedParts::Stage,
         Parts::Names[1],
         {[](Fields& field) {
              field.Inside(&Parts::Stage, UserStageProfile::Describe);
              field.Inside(&Parts::Campaign, [](Fields& owned) {
                  owned("NormalDeck", &Belongings::Deck);
                  owned("TrapsPutAside", &Belongings::PutAside);
                  owned("ConsumableDeck", &Belongings::ConsumableDeck);
              });
          },
          HasNoDefaults}},
        {SavedParts::Upgrade,
         Parts::Names[2],
         {[](Fields& field) {
              field.Inside(&Parts::Upgrade, UserUpgradeProfile::Describe);
              field.Inside(&Parts::Campaign, [](Fields& owned) {
                  owned("HeroSkillLevels", &Belongings::HeroSkillLevels);
                  owned("EquippedSigils", &Belongings::EquippedSigils);
                  owned("ActiveCharms", &Belongings::ActiveCharms);
              });
          },
          HasNoDefaults}},
        {SavedParts::Stat,
         Parts::Names[3],
         {[](Fields& field) { field.Inside(&Parts::Stat, UserStatProfile::Describe); },
          HasNoDefaults}},
        {SavedParts::World,
         Parts::Names[4],
         {[](Fields& field) {
              field.Inside(&Parts::World, UserWorldProfile::Describe);
              field.Inside(&Parts::Campaign, [](Fields& owned) {
                  owned("TileInfos", &Belongings::TileInfos);
                  owned("TileInventory", &Belongings::TileInventory);
                  owned("ShopGold", &Belongings::ShopGold);
                  owned("LastShopGoldSeenByPlayer", &Belongings::LastShopGoldSeenByPlayer);
                  owned("ShopRerollCount", &Belongings::ShopRerollCount);
                  owned("LastShopUpdate", &Belongings::LastShopUpdate);
                  owned("ShopItemPurchaseCounts", &Belongings::ShopItemPurchaseCounts);
                  owned("ShopItems", &Belongings::ShopItems);
              });
          },
          HasNoDefaults}}};
    return All;
}

// Two kinds of trouble are kept apart. A text that is missing, can't be parsed or is no map
// throws, with the name of the text in front. Members that can't be read are only logged, and make
// isWhole false.
void ReadText(const SavedText& kind, const std::string* text, ProfileParts& parts, bool& isWhole)
{
    const std::string name = kind.Name;
    if (!text)
        throw std::runtime_error(name + " is missing");
    try
    {
        const JsonDocument document(*text);
        if (!document.Root().Is(Json::Type::Map))
            throw std::runtime_error("it is empty");
        Reading reading(name, Reading::Mode::Tolerant);
        kind.Members.Read(document.Root(), &parts, reading);
        for (const std::string& error : reading.Errors())
            LogWarning("[UserProfile] {}", error);
        // Joined with what earlier texts gave, so that a good text doesn't hide the errors of one
        // before it.
        isWhole &= reading.Errors().empty();
    }
    catch (const std::exception& error)
    {
        throw std::runtime_error(name + ": " + error.what());
    }
}
} // namespace

ProfileParts::ProfileParts() = default;
ProfileParts::~ProfileParts() = default;

void ProfileParts::TakeOver(const ProfileParts& other, SavedParts which)
{
    // The belongings are copied member by member, since several texts share Campaign. Taking over
    // Stage alone brings the deck, the traps put aside and the consumables, but leaves the gems,
    // which go with Game. Assigning Campaign as a whole would bring them all.
    for (const SavedText& text : Texts())
        if (Has(which, text.Part))
            text.Members.Copy(&other, this, {});
    const auto take = [&](SavedParts flag, auto part) {
        if (Has(which, flag)) // with what is not saved
            this->*part = other.*part;
    };
    // Assignment in ProfilePart leaves the pointer to the slot alone, so a part built on it still
    // belongs to its own slot afterwards.
    take(SavedParts::Game, &ProfileParts::Game);
    take(SavedParts::Stage, &ProfileParts::Stage);
    take(SavedParts::Upgrade, &ProfileParts::Upgrade);
    take(SavedParts::Stat, &ProfileParts::Stat);
    take(SavedParts::World, &ProfileParts::World);
}

void ProfileParts::Write(SavedParts which, JsonWriter& json, const Taker& take) const
{
    for (const SavedText& text : Texts())
        if (Has(which, text.Part))
        {
            // Empties the writer but goes on using it. This is why a text that was handed out
            // lasts only until the next one.
            json.TakeBack(0);
            text.Members.Write(this, json);
            take(text.Name, json.Written());
        }
}

SaveFile::Texts ProfileParts::Write(SavedParts which) const
{
    SaveFile::Texts texts;
    JsonWriter json;
    // The view is copied into a string of its own here, as the writer is used again for the next
    // text.
    Write(which, json, [&](const char* name, std::string_view text) { texts[name] = text; });
    return texts;
}

bool ProfileParts::Read(const SaveFile::Texts& texts, SavedParts which)
{
    bool isWhole = true;
    // If a text throws, this object has not been touched yet. The tables are completed before the
    // takeover, so that the filled ones are what gets copied.
    ProfileParts read;
    for (const SavedText& kind : Texts())
        if (Has(which, kind.Part))
            ReadText(kind, texts.Find(kind.Name), read, isWhole);
    read.Upgrade.CompleteTables();
    read.Stat.CompleteTables();
    TakeOver(read, which);
    return isWhole;
}
