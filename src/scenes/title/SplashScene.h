// The first seconds: the name of the game floats in the dark. Who clicks scatters its letters, and
// is through sooner.
#pragma once

#include "engine/scene/Component.h"

class Sprite;

class SplashScene : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    struct Letter
    {
        Ref<Sprite> Picture;
        Vec2 Velocity;     // units a second
        float Turning = 0; // degrees a second
    };
    Routine Coroutine_FadeIn();
    Routine Coroutine_FadeOut();
    void Scatter(Vec2 from);

    std::vector<Ref<Sprite>> _letterFragments;
    Ref<Sprite> _screen; // black, over all
    std::string _introSound, _clickSound;

    std::vector<Letter> _letters;
    Running _fadeIn;
    bool _isClicked = false, _isLeaving = false;
    bool _isColorized = false; // one start in ten is a feast
};
