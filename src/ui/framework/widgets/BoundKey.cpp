#include "ui/framework/widgets/BoundKey.h"

#include "data/options/KeyLabel.h"
#include "data/options/OptionManager.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"

COMPONENT(BoundKey, Component, _type);

void BoundKey::Start()
{
    OptionManager::Changed.Add(this, [this] { Show(); });
    Show();
}

void BoundKey::Show() const
{
    GetObject().GetComponent<TextMesh>()->SetText(KeyLabel(OptionManager::GetKeyCode(_type, 0)));
}
