// The back key. Several may ask for it in one frame: the first one has it.
#pragma once

class BackNavigationInput
{
public:
    // Escape, or the key that is bound to Cancel, went down in this frame, and nobody has taken it.
    static bool TryConsumePressedThisFrame();

private:
    static inline long _consumedFrame = -1;
};
