#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/storage/Preferences.h"

// Forgets everything among the preferences when its object starts: options, keys, language, the
// last slot. For developers who want to see a first start again.
class ClearAll : public Component
{
protected:
    void Start() override { Preferences::DeleteAll(); }
};
COMPONENT(ClearAll);
