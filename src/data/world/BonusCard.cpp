#include "data/world/BonusCard.h"

#include "engine/core/ParseNumber.h"

// Gold stands in the card's number. For all else the number tells the kind, and the text how much.
std::optional<BonusCard> BonusCard::Of(const WorldMapTileItem& card)
{
    const std::string_view text = card.StringValue;
    if (card.SpellType != WorldMapSpellType::BonusGold)
        return std::nullopt;
    if (text.empty())
        return BonusCard{Kind::Gold, card.IntValue};

    const auto kind = static_cast<Kind>(card.IntValue);
    if (kind == Kind::Reload) // "3", or "Consumable:3" of former days
        return BonusCard{kind, ParseNumber<int>(text.substr(text.find(':') + 1)).value_or(1)};
    if (const auto trap = FindValue<TrapType>(text); trap && kind == Kind::FreeTrap)
        return BonusCard{kind, 1, *trap};
    if (const auto gold = ParseNumber<int>(text); gold && kind == Kind::ShopGold)
        return BonusCard{kind, *gold};
    return std::nullopt;
}

WorldMapTileItem BonusCard::Card() const
{
    WorldMapTileItem card = {.SpellType = WorldMapSpellType::BonusGold};
    card.IntValue = Brings == Kind::Gold ? Amount : static_cast<int>(Brings);
    if (Brings == Kind::FreeTrap)
        card.StringValue = NameOf(Trap);
    else if (Brings != Kind::Gold)
        card.StringValue = std::to_string(Amount);
    return card;
}
