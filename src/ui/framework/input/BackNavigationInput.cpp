/*
 * Keeps the number of the frame in which the key was last taken, so that later callers in that
 * frame get false.
 */
#include "ui/framework/input/BackNavigationInput.h"

#include "data/options/OptionManager.h"
#include "engine/input/Input.h"
#include "engine/scene/Time.h"

bool BackNavigationInput::TryConsumePressedThisFrame()
{
    if (Time::Frame == _consumedFrame ||
        !(Input::IsPressed(KeyCode::Escape) ||
          Input::IsPressed(OptionManager::GetKeyCode(GameKeyType::Cancel, 0))))
        return false;
    _consumedFrame = Time::Frame;
    return true;
}
