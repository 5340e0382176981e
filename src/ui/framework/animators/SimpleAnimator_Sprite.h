// One picture after the other, each for its time. Together they take the duration.
#pragma once

#include "engine/sprites/SerializedSprite.h"
#include "ui/framework/animators/SimpleAnimator.h"

class Sprite;

class SimpleAnimator_Sprite : public SimpleAnimator
{
public:
    struct SpriteFrameInfo
    {
        SerializedSprite Sprite;
        float Duration = 0; // seconds
        static void Describe(Fields& field);
    };
    static void Describe(Fields& field);

protected:
    void Awake() override;
    void UpdateProgress() override;

private:
    Ref<Sprite> _targetImage;
    std::vector<SpriteFrameInfo> _frameInfos;
};
