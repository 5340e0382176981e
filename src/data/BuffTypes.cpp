/*
 * Ties the names "effect" and "value" to the members of BuffEffect.
 */
#include "data/BuffTypes.h"

#include "engine/core/Fields.h"

void BuffEffect::Describe(Fields& field)
{
    field("effect", &BuffEffect::EffectType);
    field("value", &BuffEffect::Value);
}
