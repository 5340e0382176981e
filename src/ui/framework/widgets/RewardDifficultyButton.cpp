/*
 * Registers the reward icon, which describes only the fields of its base.
 */
#include "ui/framework/widgets/RewardDifficultyButton.h"

#include "engine/scene/Template.h"

COMPONENT(RewardDifficultyButton);
