/*
 * Keeps the enabled casters in one shared list of plain pointers; each leaves it when disabled or
 * destroyed, so that no pointer outlives its object.
 */
#include "battle/lighting/ShadowCaster.h"

#include "battle/units/Unit.h"
#include "engine/scene/Template.h"

COMPONENT(ShadowCaster);

static std::vector<ShadowCaster*> Casters; // that are on

void ShadowCaster::Describe(Fields& field) { field("shadow", &ShadowCaster::_shadow); }

const std::vector<ShadowCaster*>& ShadowCaster::All() { return Casters; }
bool ShadowCaster::IsSeen() const { return !_unit || _unit->IsTargettable(); }
ShadowCaster::~ShadowCaster() { std::erase(Casters, this); }
void ShadowCaster::OnEnable() { Casters.push_back(this); }
void ShadowCaster::OnDisable() { std::erase(Casters, this); }

// Large units replace the picture set before; a caster without a unit keeps it and counts as seen.
void ShadowCaster::Start()
{
    _unit = GetObject().GetComponent<Unit>();
    if (_unit && _unit->IsLargeUnit())
        _shadow = SerializedSprite("InGame/shadow_unit_large");
}
