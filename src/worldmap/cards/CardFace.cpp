/*
 * Turns a card of the world map into the texts, pictures and signs of its face. CardFace::Of looks
 * for a record of land, building, stage and spell in turn, and the first one found decides which
 * function fills the face; a card with none of them is read by its string. These functions fill in
 * the general texts first and then replace some with what the profile or the card itself knows, so
 * the order of their steps matters. StackKey tells which cards may lie on one stack.
 */
#include "worldmap/cards/CardFace.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/stages/StageData.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "data/world/BonusCard.h"
#include "data/world/WorldMapBuildingData.h"
#include "data/world/WorldMapTileData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/world/WorldMapSession.h"
#include "profile/world/WorldTerrainEffects.h"
#include "ui/tooltips/ItemFace.h"
#include "ui/tooltips/TrapTooltip.h"
#include "ui/tooltips/texts/LandTexts.h"
#include "ui/tooltips/texts/StatTexts.h"

#include <algorithm>

namespace
{
std::string KindNamed(std::string_view kind)
{
    return TextManager::GetLocalizedText(Format("@World_Card_Category_{0}", kind));
}

SerializedSprite MapPicture(std::string_view name)
{
    // No name gives no picture, instead of a path that ends at the folder. The last stage of a run
    // uses this to go without a sign.
    return name.empty() ? SerializedSprite() : SerializedSprite("WorldMap/" + std::string(name));
}

// A stat, as a sign and "+5 %".
void TellInShort(CardFace& face, const std::string& key, float value)
{
    const bool isShare = key.find("Multiplier") != key.npos;
    // What follows a colon in the key doesn't count for the sign: "A:B" gives "sign_A". Without a
    // colon the whole key is taken.
    face.Sign = MapPicture("sign_" + key.substr(0, key.find(':')));
    face.Does = TextManager::Format(isShare ? "@UI_CardDoes_Share" : "@UI_CardDoes",
                                    value < 0 ? "−" : "+", StatTexts::GetLandValue(key, value));
}

// The stat that a card stands for.
void TellInShort(CardFace& face, const StatMap& stats)
{
    // There is room for one stat, so the first entry stands for all of them.
    if (stats.Size() > 0)
        TellInShort(face, stats.begin()->Key, stats.begin()->Value);
}

// Land does more step by step. The card that completes one tells what it brings, the others which
// part of it they are: 2/3.
void TellStep(CardFace& face, const std::string& key, const WorldTerrainStep& step)
{
    const auto in = [&](const StatMap& stats) {
        const float* value = stats.Find(key);
        // A stat that the step doesn't mention counts as 0, so one that is new with this step is
        // told in full.
        return value ? *value : 0;
    };
    TellInShort(face, key, in(step.Then) - in(step.Now));
    // The card in hand is counted as laid: of 3 tiles with 2 missing it is number 2, "2/3". With 1
    // missing it completes the step, and the number from above stays.
    if (step.Missing > 1)
        face.Does = Format("{0}/{1}", step.Tiles - step.Missing + 1, step.Tiles);
}

CardFace OfLand(const WorldMapTileItem& card, const WorldMapTileData& land)
{
    UserProfile* profile = UserProfile::Instance();
    // Without a profile there is no laid land to reckon with, and the face keeps to the name and
    // description of the record.
    const bool isTold = profile; // also on the first one: it works as soon as it is laid
    CardFace face{.Picture = {},
                  .Kind = KindNamed("Terrain"),
                  .Title = TextManager::GetLocalizedText(land.Name()),
                  .Text = TextManager::GetLocalizedText(land.Description())};
    // The description moves down to the flavor, and what the land does takes its place.
    if (isTold)
        face.Flavor = std::exchange(face.Text, LandTexts::GetCardDesc(card.TileType));
    // The index wraps around and a negative one counts as 0: of three pictures, index 4 shows the
    // second.
    if (!land.CardArt.empty())
        face.Picture = MapPicture(
            land.CardArt[std::size_t(std::max(card.CardArtIndex, 0)) % land.CardArt.size()]);
    if (isTold && land.GlobalValues.Size() > 0)
    {
        const WorldTerrainStep step =
            WorldTerrainEffects::NextStep(WorldTerrainEffects::Calculate(*profile), land.TileType);
        // When no tile is missing, no next step is there to name a stat, so the first one of the
        // land is told.
        TellStep(face, step.Missing > 0 ? step.Grows : land.GlobalValues.begin()->Key, step);
        face.Ground = face.Sign; // beside the words as well, which don't know what lies there
        // A copy of what TellStep has just written, so it has to come after it.
        face.Price = face.Does;
    }
    else if (isTold && land.Interaction)
        TellInShort(face, land.Interaction->Values);
    return face;
}

CardFace OfBuilding(const WorldMapBuildingData& building)
{
    // Where the building may not stand anywhere it likes, the list of places takes the line of the
    // flavor text.
    const std::string places = CardFace::TellPlaces(building);
    CardFace face{.Picture = MapPicture(building.Thumbnail),
                  .Rarity = "rare",
                  .Kind = KindNamed("Building"),
                  .Title = TextManager::GetLocalizedText(building.Name()),
                  .Text = StatTexts::GetBuildingDesc(building, false),
                  .Flavor = places.empty() ? TextManager::GetLocalizedText(building.FlavorText())
                                           : places};
    TellInShort(face, building.Values);
    return face;
}

std::string SoulFragments(int count) { return Format("^C7FE3E0FF<sprite=2> +{0:#,0}", count); }

// A run's gems are its own, and later stages pay more of them.
int GemsToWin(const StageData& stage, const UserProfile* profile, bool isInRun)
{
    constexpr int Most = 3;
    // Reads the profile without a test: isInRun may be true just when there is one, as OfStage
    // sees to.
    if (isInRun)
        return RoguelikeRun::CalcGems(Most, profile->Stage.Run.WonStages());
    const auto* result = profile ? profile->Game.GetStageClearInfo(stage.UniqueID) : nullptr;
    const int won = result ? result->Gem : 0;
    // The bonus is paid as long as no gem has been won here. With a bonus of 2, a new stage offers
    // 5; after one gem 2 are left, and after three none.
    return std::max(Most - won, 0) + (won == 0 ? stage.GemBonus : 0);
}

// What it pays could be spent nowhere.
bool IsLastOfRun()
{
    const UserProfile* profile = UserProfile::Instance();
    // The one more is the battle that the card stands for, which isn't won yet.
    return profile && profile->IsInRun() &&
           profile->Stage.Run.WonStages() + 1 >= RoguelikeRun::StageCount;
}

CardFace OfStage(const WorldMapTileItem& card, const StageData& stage)
{
    const UserProfile* profile = UserProfile::Instance();
    const bool isInRun = profile && profile->IsInRun();
    const bool isLast = IsLastOfRun();
    const int gems = GemsToWin(stage, profile, isInRun);
    CardFace face{.Picture = MapPicture("worldmap_card_art_dungeon"),
                  .Rarity = "legendary",
                  .Kind = KindNamed("Dungeon"),
                  .Title = TextManager::GetText(stage.Name),
                  .Text = TextManager::GetText(stage.DescOf(isInRun)),
                  .Sign = MapPicture(isLast ? "" : "sign_Gems"),
                  .Does = isLast ? "" : Format("+{0}", gems)}; // they aren't its price
    if (card.IsHardMode)
    {
        face.Kind = "^CFF9384FF" + TextManager::GetLocalizedText("@UI_Roguelike_HardStage");
        face.Title = "^CFF9384FF" + face.Title;
    }
    // From here on the profile is known to exist, and is read without a test.
    if (!isInRun)
        return face;
    // In a run the pay is what matters, so the stage's own description becomes the flavor.
    face.Flavor = std::exchange(face.Text, TextManager::Format(isLast ? "@UI_Roguelike_LastStage"
                                                               : card.IsHardMode
                                                                   ? "@UI_Roguelike_HardStagePays"
                                                                   : "@UI_Roguelike_StagePays",
                                                               gems));
    // Goes before the line about the pay, while the runes below are added after it.
    if (card.IsHardMode)
        face.Text = TextManager::Count("@UI_MapMod_IncreasedTier", 1) + "\n" + face.Text;
    const RoguelikeStageInfo* present = profile->Stage.Run.CurrentStageInfo();
    // Runes already chosen for the stage at hand count towards those that the card asks for; once
    // it is cleared they no longer do.
    const auto chosen =
        present && !present->IsCleared() ? static_cast<int>(present->DifficultyRunes.Size()) : 0;
    // With 5 on the card and 2 chosen it tells 3. When enough are chosen, the line is left out.
    if (const int runes = card.IntValue - chosen; runes > 0)
        face.Text += "\n" + TextManager::Format("@UI_Roguelike_StageRunes", runes);
    if (stage.IsRoguelikeExpansionMode && !isLast)
        face.Price = SoulFragments(GameConstants::ShopGoldForGrowingLair);
    return face;
}

// A bonus for the next battle: its number tells what it brings, its text how much or of what.
void TellBonus(CardFace& face, const WorldMapTileItem& card)
{
    using enum BonusCard::Kind;
    const auto bonus = BonusCard::Of(card);
    // The face stays as OfSpell has filled it.
    if (!bonus)
        return;
    if (bonus->Brings == Gold)
        face.Text = TextManager::Format("@Spell_BonusGold_Desc", bonus->Amount);
    else if (bonus->Brings == ShopGold)
    {
        // Set before the text, which repeats it after the amount.
        face.Title = TextManager::GetLocalizedText("@UI_ShopGold");
        face.Text = Format("+{0:#,0} {1}", bonus->Amount, face.Title);
    }
    else if (bonus->Brings == FreeTrap)
    {
        face.Picture = MapPicture("worldmap_card_art_trapcrate");
        // A trap without a record leaves the title and text of the spell, under the picture of the
        // crate.
        if (const TrapData* trap = DataManager::GetTrapData(bonus->Trap))
        {
            face.Title = TextManager::GetText(trap->Name);
            face.Text = TextManager::Format("@DailyBonus_Desc_BonusTrap", face.Title, 1);
        }
    }
    else
    {
        face.Picture = MapPicture("worldmap_card_art_consumablecrate");
        face.Title = TextManager::GetLocalizedText("@UI_Mastery_Consumables");
        face.Text = TextManager::Count("@DailyBonus_Desc_ConsumableTrap", bonus->Amount);
    }
}

// Some cards unlock what has no name of its own there, as traps.
std::string NameOfSpell(const WorldMapSpellData& spell)
{
    const std::string name = spell.Name();
    return TextManager::HasLocalizedText(name) ? name : Format("@Spell_{0}_Name", spell.SpellType);
}

CardFace OfSpell(const WorldMapTileItem& card, WorldMapSpellData spell)
{
    // The spell is a copy, so the card's own values can be put in without touching the shared
    // record. This has to happen before the name and description are asked for, which may depend
    // on them.
    if (card.SpellType == WorldMapSpellType::Unlock)
        spell.StringValue = card.StringValue;
    if (card.SpellType == WorldMapSpellType::Story)
        spell.IntValue = card.IntValue;
    CardFace face{.Picture = MapPicture(spell.Thumbnail),
                  .Rarity = "uncommon",
                  .Kind = KindNamed("Spell"),
                  .Title = TextManager::GetText(NameOfSpell(spell)),
                  .Text = TextManager::GetLocalizedText(spell.Description())};
    if (card.SpellType == WorldMapSpellType::BonusGold)
        TellBonus(face, card);
    // Comes after TellBonus, so for a card that brings gems its sign and number are the ones that
    // stay. With 0 gems the face has no sign.
    if (const int gems = WorldMapSession::GemsOf(card))
    {
        face.Sign = MapPicture("sign_Gems");
        face.Does = "+" + std::to_string(gems);
        if (card.SpellType == WorldMapSpellType::Gem)
            face.Text = TextManager::Count("@Spell_Gem_Count", gems);
    }
    face.Flavor = TextManager::GetLocalizedText(spell.FlavorText());
    return face;
}

// What a run gives on cards. Their text names it, their number says of which level or place it is.
CardFace OfItem(const WorldMapTileItem& card)
{
    // The string alone doesn't settle what the card is, since a trap and its charms share one
    // name. A trap's name with -1 means the trap itself, with 2 its charm of that number, if there
    // is such a one. A rune needs a number from 0 up, and whatever fits none of these is taken for
    // a relic.
    const auto rune = FindValue<DifficultyType>(card.StringValue);
    const auto trap = FindValue<TrapType>(card.StringValue);
    const auto show = [](std::string_view kind, const ItemFace& item) {
        return CardFace{.Picture = item.Picture,
                        .Rarity = item.Rarity,
                        .Kind = KindNamed(kind),
                        .Title = item.Name,
                        .Text = item.For.empty() ? item.Text : item.For + "\n" + item.Text,
                        .Flavor = item.Flavor};
    };
    if (card.IntValue < 0 && trap)
    {
        CardFace face = show("Trap", ItemFace::Of(*trap));
        face.Machine = *trap;
        const TrapData& data = *DataManager::GetTrapData(*trap);
        if (TrapTooltip::MissesFliers(data))
            face.Text += " " + TextManager::GetLocalizedText("@UI_MissesFliers");
        face.Ground = MapPicture(data.InstallOnWall ? "sign_Wall" : "sign_Floor");
        face.Price = Format("${0:#,0}", TrapTooltip::PriceOf(*trap));
        return face;
    }
    if (card.IntValue >= 0 && rune && DataManager::GetDifficultyData(*rune))
    {
        // A rune with 0 counts as level 1. The title names the level from 2 on.
        const int level = std::max(card.IntValue, 1);
        CardFace face = show("Rune", ItemFace::OfRune(*rune, level));
        if (level > 1)
            face.Title = TextManager::Format("@UI_OfLevel", face.Title, level);
        // On a rune this field holds an amount of soul fragments, not the index of a picture.
        if (card.CardArtIndex > 0 && !IsLastOfRun())
            face.Price = SoulFragments(card.CardArtIndex);
        return face;
    }
    if (card.IntValue >= 0 && trap && DataManager::GetTrapCharmData(*trap, card.IntValue))
        return show("Charm", ItemFace::OfCharm(*trap, card.IntValue));
    // The trap that it is for is seen beside it.
    ItemFace relic = ItemFace::OfRelic(card.StringValue);
    // Emptied before show, which would otherwise put it as a line above the text.
    relic.For.clear();
    CardFace face = show("Relic", relic);
    if (const auto* data = RoguelikeDataManager::GetRelicItemData(card.StringValue))
        face.Ground = ItemFace::Of(data->IsRelicForSpecificTrap()).Picture;
    return face;
}
} // namespace

CardFace CardFace::Of(const WorldMapTileItem& card)
{
    // The order decides if a card has more than one of these. A card with none of them and no
    // string gets an empty face.
    if (const auto* land = DataManager::GetWorldMapTileData(card.TileType))
        return OfLand(card, *land);
    if (const auto* building = DataManager::GetWorldMapBuildingData(card.BuildingType))
        return OfBuilding(*building);
    if (const StageData* stage = DataManager::GetStageData(card.StageUniqueID))
        return OfStage(card, *stage);
    if (const auto* spell = DataManager::GetWorldMapSpellData(card.SpellType))
        return OfSpell(card, *spell);
    return card.StringValue.empty() ? CardFace() : OfItem(card);
}

std::string CardFace::TellPlaces(const WorldMapBuildingData& building)
{
    std::string lands;
    // Each land listed needs a record of its own, as its name is read without a test.
    for (WorldMapTileType type : building.AllowedTiles)
        AddToList(lands,
                  TextManager::GetLocalizedText(DataManager::GetWorldMapTileData(type)->Name()));
    // Empty means that the building lists no lands, and OfBuilding then shows its flavor text
    // instead.
    return lands.empty() ? lands : TextManager::Format("@UI_CardPlaceImpossible", lands);
}

// The levels of runes, and the days that a card has left, don't part a stack.
std::string CardFace::StackKey(const WorldMapTileItem& card)
{
    // The number parts a trap from its charms: one name with -1 and with 2 makes two stacks. For
    // runes it is left out, so levels 1 and 3 of one rune lie together.
    const std::string number = card.StringValue.empty() || FindValue<TrapType>(card.StringValue)
                                   ? std::to_string(card.IntValue)
                                   : std::string();
    // Spells are parted by their number and string alike, as both may change what the card brings.
    if (card.SpellType != WorldMapSpellType::Empty)
        return Format("{0}:{1}:{2}", card.SpellType, card.IntValue, card.StringValue);
    // Without a string the last part stays empty, so the number doesn't part cards of land,
    // buildings or stages. The index of the picture is in neither key.
    return Format("{0}:{1}:{2}:{3}:{4}", card.TileType, card.BuildingType, card.StageUniqueID,
                  card.StringValue, card.StringValue.empty() ? std::string() : number);
}
