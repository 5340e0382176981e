// The heavier change of scene, by which the player ascends: two halves of a door fall shut, and
// chains tear them open again.
#pragma once

#include "ui/framework/transitions/SceneTransition.h"

class LoadingDoor : public SceneTransition
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override { PlaceHalves(_leftOpen); }
    Routine Coroutine_Close() override;
    Routine Coroutine_Open() override;

private:
    enum class Ease { In, Out };
    Routine Coroutine_Slide(Vec2 to, float seconds, Ease ease, bool isSparking);
    void PlaceHalves(Vec2 left);
    void ThrowChain(int number);
    void ThrowSparks() const;

    Ref<Object> _doorLeft, _doorRight; // the right one mirrors the left one
    Vec2 _leftClosed, _leftOpen;       // base pixels
    float _closeDuration = 1, _bounceDuration = 0.3f, _openDuration = 2; // seconds
    float _bounceDistance = 50;                                          // base pixels
};
