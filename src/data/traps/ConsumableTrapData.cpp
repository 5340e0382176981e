/*
 * Ties the names used in the data to the fields of a consumable, and derives its text keys and
 * picture names from its type. The names in quotes have to match the data, so renaming a field
 * here means renaming it there.
 */
#include "data/traps/ConsumableTrapData.h"

#include "data/TextKeys.h"
#include "engine/core/Fields.h"

void ConsumableTrapData::Describe(Fields& field)
{
    field("index", &ConsumableTrapData::Index);
    field("name", &ConsumableTrapData::Name);
    field("desc", &ConsumableTrapData::Desc);
    field("bonus", &ConsumableTrapData::Bonus);
    field("icon", &ConsumableTrapData::Icon);
    field("previewSprite", &ConsumableTrapData::PreviewSprite);
    field("price", &ConsumableTrapData::Price);
    field("cooldown", &ConsumableTrapData::Cooldown);
    field("maxStack", &ConsumableTrapData::MaxStack);
    field("unlockCondition", &ConsumableTrapData::UnlockCondition);
    field("actionType", &ConsumableTrapData::ActionType);
}

void ConsumableTrapData::NameAfter(ConsumableTrapType type)
{
    // The first three are text keys, marked by "@" for TextManager::GetText; the last two name
    // pictures and go without it.
    FillIn(Name, "@Consumable_{0}_Name", type);
    FillIn(Desc, "@Consumable_{0}_Desc", type);
    FillIn(Bonus, "@Consumable_{0}_Bonus", type);
    FillIn(Icon, "TrapIcons.{0}.0", type);
    FillIn(PreviewSprite, "Consumable_{0}.Idle.0", type);
}
