// Shows one template alone, as the program's option asks: a window at its size, a small thing
// larger. What belongs to a battle stands on a small field, and only looks alive: its behaviour
// expects a maker who has told it more than the template does. What one reads and presses there has
// a battle of its own.
#pragma once

#include "engine/scene/Component.h"

class Camera;
class UIWindow;

class GalleryShowcase : public Component
{
public:
    static inline std::string ShownTemplate; // by its name

    // What a template lacks that only others can complete; empty: it can be shown.
    static std::string_view NeedOf(std::string_view name);

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    Routine Coroutine_Show(Ref<UIWindow> window);

    Ref<Camera> _camera;
};
