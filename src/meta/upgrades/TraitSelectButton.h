// One of the traits of a tier, from which the player picks one.
#pragma once

#include "engine/ui/UIButton.h"

class TextMesh;
struct TrapTraitData;

class TraitSelectButton : public UIButton
{
public:
    void SetData(const TrapTraitData& trait, bool isReadOnly);
    void SetHighlight(bool isChosen);

    static void Describe(Fields& field);

private:
    Ref<Sprite> _picture;
    Ref<TextMesh> _title;
    Ref<Object> _check;
};
