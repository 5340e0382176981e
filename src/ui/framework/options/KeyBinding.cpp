/*
 * Fills one row of key buttons and passes each click on as the button's place in the row. The row
 * stores no keys itself, so its owner must call Show again after a change.
 */
#include "ui/framework/options/KeyBinding.h"

#include "data/options/KeyLabel.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"

COMPONENT(KeyBinding, Component, _type, _name, _keys);

void KeyBinding::Awake()
{
    _name->SetText("@UI_Key_" + std::string(NameOf(_type)));
    for (int i = 0; i < KeyCount(); ++i)
        Button(i).Clicked.Add(this, [this, i] { Chosen.Raise(i); });
}

void KeyBinding::Show(const KeySettingData& current, const KeySettingData& saved, int waiting)
{
    for (int i = 0; i < KeyCount(); ++i)
    {
        const KeyCode key = current.GetKeyCode(_type, i);
        Button(i).SetText(i == waiting ? "…" : KeyLabel(key));
        Button(i).GetObject().FindChild("Waits")->SetActive(i == waiting);
        // The waiting button carries no mark of change, since its key isn't settled yet.
        Button(i).GetObject().FindChild("Changed")->SetActive(i != waiting &&
                                                              key != saved.GetKeyCode(_type, i));
    }
}
