// The gallery's first page: a button for each of the others.
#pragma once

#include "engine/ui/UILayoutGroup.h"

class GalleryFrame;

class GalleryContents : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    Ref<UILayoutGroup> _buttons; // its first child is their pattern
};
