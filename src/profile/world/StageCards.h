// With each opening of a slot: a stage lies on the board or in the hand, never in both nor twice.
#pragma once

class UserProfile;

void ReconcileStageCards(UserProfile& profile);
