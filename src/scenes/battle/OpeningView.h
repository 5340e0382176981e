// Looks for a place from which the battlefield is seen so that nobody comes in, or gets through,
// under a panel.
#pragma once

class CameraManager;

namespace OpeningView
{
// Moves to the nearest one. False: there is none from so close.
bool Find(CameraManager& view);
} // namespace OpeningView
