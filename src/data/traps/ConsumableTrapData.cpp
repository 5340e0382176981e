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
    FillIn(Name, "@Consumable_{}_Name", NameOf(type));
    FillIn(Desc, "@Consumable_{}_Desc", NameOf(type));
    FillIn(Bonus, "@Consumable_{}_Bonus", NameOf(type));
}
