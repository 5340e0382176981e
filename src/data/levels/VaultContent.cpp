/*
 * Finds out what a vault unlocks by trying its name as a consumable, a sigil, a stage and a charm,
 * in that order; the first that fits wins. A name that fits none leaves What at Nothing, though
 * Name still holds the text.
 */
#include "data/levels/VaultContent.h"

#include "data/DataManager.h"
#include "data/levels/DecorationData.h"
#include "engine/core/ParseNumber.h"

VaultContent::VaultContent(const DecorationData& vault) : Name(vault.UnlockContent)
{
    // The consumable type is only asked when no name is given; Count stands for no type.
    if (Name.empty() && vault.UnlockConsumableTrapType != ConsumableTrapType::Count)
        Name = NameOf(vault.UnlockConsumableTrapType);
    if (Name.empty())
        return;

    // A view into Name, so it must not be read any more once Name is cut below.
    const std::string_view name = Name;
    if (auto consumable = FindValue<ConsumableTrapType>(name);
        consumable && *consumable != ConsumableTrapType::Count)
    {
        What = Kind::Consumable;
        Consumable = *consumable;
        return;
    }
    if (DataManager::GetSigilData(name))
    {
        What = Kind::Sigil;
        return;
    }
    if (constexpr std::string_view Stage = "Stage_"; name.starts_with(Stage))
    {
        What = Kind::Stage;
        Name.erase(0, Stage.size());
        return;
    }

    // The last part is the charm's number, the one before it the trap; one more may stand in front.
    const auto last = name.rfind('_');
    if (last == name.npos)
        return;
    std::string_view trap = name.substr(0, last);
    // "Charm_Spike_1" has become "Charm_Spike" and now loses its front part; "Spike_1" is already
    // down to "Spike".
    if (const auto first = trap.find('_'); first != trap.npos)
        trap.remove_prefix(first + 1);
    const auto index = ParseNumber<int>(name.substr(last + 1));
    const auto type = FindValue<TrapType>(trap);
    if (index && type && DataManager::GetTrapCharmData(*type, *index))
    {
        What = Kind::Charm;
        Trap = *type;
        CharmIndex = *index;
    }
}
