/*
 * Registers RewardDifficultyButton as a component, with no fields listed here.
 */
#include "ui/framework/RewardDifficultyButton.h"

#include "engine/scene/Template.h"

COMPONENT(RewardDifficultyButton);
