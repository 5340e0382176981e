/*
 * Gathers what is told about an item, from its picture and rim to its words. The lookups by type
 * or key find the data, return an empty face if there is none, and otherwise pass through Make,
 * which fetches the texts; some then add lines of their own. The overload for a RuneItem picks the
 * fitting lookup and sets the rim by the item's own rarity. Words finally joins the parts into one
 * marked-up string.
 */
#include "ui/tooltips/ItemFace.h"

#include "data/DataManager.h"
#include "data/progress/DifficultyData.h"
#include "data/progress/RuneItem.h"
#include "data/progress/SigilData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/tooltips/texts/StatTexts.h"

namespace
{
ItemFace Make(const std::string& icon, std::string_view rarity, const std::string& name,
              const std::string& text, const TrapData* trap = nullptr)
{
    // Name and text both go through GetText, also when a caller has already put the text together.
    // Without a trap the last part stays empty.
    return {SerializedSprite("UI/" + icon), rarity, TextManager::GetText(name),
            TextManager::GetText(text), trap ? TextManager::GetText(trap->Name) : std::string()};
}
} // namespace

ItemFace ItemFace::Of(TrapType type)
{
    const TrapData* trap = DataManager::GetTrapData(type);
    return trap ? Make(trap->Icon, "common", trap->Name, trap->Desc) : ItemFace();
}

ItemFace ItemFace::Of(ConsumableTrapType type)
{
    const ConsumableTrapData* trap = DataManager::GetConsumableTrapData(type);
    return trap ? Make(trap->Icon, "rare", trap->Name, trap->Desc) : ItemFace();
}

ItemFace ItemFace::OfCharm(TrapType type, int index)
{
    const CharmData* charm = DataManager::GetTrapCharmData(type, index);
    // May be null. The charm is then described as for a trap without the upgrade, and nothing is
    // said about another one being worn.
    const UserProfile* player = UserProfile::Instance();
    if (!charm)
        return {};
    ItemFace face = Make(charm->Icon(), "uncommon", charm->Name(),
                         charm->EffectiveDesc(player && player->Game.IsAscensionUpgraded(type)),
                         DataManager::GetTrapData(type));
    // The price follows in the same paragraph, and a charm without one gets no trailing blank.
    if (const std::string price = charm->PriceText(); !price.empty())
        face.Text += " " + price;
    // It wears one at a time: a new one waits until the player changes them.
    if (player && player->Upgrade.GetActiveCharm(type) >= 0 &&
        !player->Upgrade.IsCharmUnlocked(type, index))
        face.For = TextManager::Format("@UI_Charm_WearsAnother", face.For);
    return face;
}

ItemFace ItemFace::OfSigil(std::string_view key, bool tellsCost)
{
    const SigilData* sigil = DataManager::GetSigilData(key);
    if (!sigil)
        return {};
    ItemFace face = Make(sigil->SigilSprite, "epic", sigil->Name(), sigil->Desc());
    // The empty line makes the cost a part of its own, which PartedText can set apart with a line.
    if (tellsCost)
        face.Text += "\n\n" + TextManager::Count("@UI_Sigil_Cost", sigil->Cost);
    return face;
}

ItemFace ItemFace::OfRelic(std::string_view key)
{
    const RelicItemData* relic = RoguelikeDataManager::GetRelicItemData(key);
    // A relic that isn't tied to a trap may find no data here, which Make accepts.
    return relic ? Make(relic->Icon(), RimOf(relic->RarityType), relic->Name(), relic->Desc(),
                        DataManager::GetTrapData(relic->IsRelicForSpecificTrap()))
                 : ItemFace();
}

ItemFace ItemFace::OfRune(DifficultyType type, int level)
{
    const DifficultyData* rune = DataManager::GetDifficultyData(type);
    if (!rune)
        return {};
    // The words of a rune depend on its level, so they are built for it and not taken from the
    // data as they are.
    ItemFace face =
        Make(rune->Icon, "epic", rune->Name(), StatTexts::GetDifficultyRuneDesc(*rune, level));
    face.Flavor = TextManager::GetLocalizedText(rune->Flavor());
    return face;
}

ItemFace ItemFace::Of(const RuneItem& item)
{
    // The first kind of data that is present decides: difficulty, then sigil, then relic. An item
    // with none of them is described by its own icon, name and text.
    ItemFace face = item.DifficultyData ? OfRune(item.DifficultyType, item.MaxLevel())
                    : item.SigilData    ? OfSigil(item.SigilData->SigilType)
                    : item.RelicData    ? OfRelic(item.RelicData->Index)
                                        : Make(item.Icon_Base(), {}, item.Name(), item.CustomDesc);
    // Replaces the rim that the lookup chose: a rune comes back as "epic", but an item of rarity
    // Rare gets "rare".
    face.Rarity = RimOf(item.RarityType);
    return face;
}

std::string ItemFace::Words() const
{
    // The colours are those of UIColors::Soft and UIColors::Faint, written out, so a change there
    // has to be made here too. With "A" in For, "B" in Text and no Flavor the result is
    // "^CCFC3E6FFA^R\nB".
    return (For.empty() ? "" : "^CCFC3E6FF" + For + "^R\n") + Text +
           (Flavor.empty() ? "" : "\n\n^CA89DC2FF" + Flavor + "^R");
}

std::string_view ItemFace::RimOf(RuneRarityType rarity)
{
    using enum RuneRarityType;
    // Unique takes the rim "legendary", and whatever isn't listed falls back to "common". The
    // names are literals, so the returned view stays valid.
    return rarity == Uncommon ? "uncommon"
           : rarity == Rare   ? "rare"
           : rarity == Unique ? "legendary"
                              : "common";
}

SerializedSprite ItemFace::HeadOf(UnitType type)
{
    const std::string head = Format("head_{0}", type);
    // A negative id means that the collection has no such head, and the boss icon stands in for
    // it.
    const bool isDrawn = Collection::Get("UI").IdOf(head) >= 0;
    return SerializedSprite("UI/" + (isDrawn ? head : "icon_boss"));
}
