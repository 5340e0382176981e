#include "battle/lighting/ShadowCaster.h"

#include "engine/scene/Template.h"

COMPONENT(ShadowCaster);

static std::vector<ShadowCaster*> Casters; // that are on

void ShadowCaster::Describe(Fields& field) { field("shadow", &ShadowCaster::_shadow); }

const std::vector<ShadowCaster*>& ShadowCaster::All() { return Casters; }
ShadowCaster::~ShadowCaster() { std::erase(Casters, this); }
void ShadowCaster::OnEnable() { Casters.push_back(this); }
void ShadowCaster::OnDisable() { std::erase(Casters, this); }
