// Shows keys, pointer, wheel and touches as they arrive.
#pragma once

#include "engine/input/Input.h"
#include "engine/ui/UILayoutGroup.h"

class TextMesh;

class GalleryKeys : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;
    void OnDisable() override;

private:
    void ShowKeys();
    void ShowPointer();
    void ShowTouches();

    Ref<UILayoutGroup> _keys;    // the last ones, the newest first; held ones are bright
    Ref<UILayoutGroup> _touches; // a ring for each
    Ref<TextMesh> _pointer, _typed;
    std::vector<KeyCode> _pressed;
    std::string _text;
    float _wheel = 0;
};
