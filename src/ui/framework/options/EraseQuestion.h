// Begins a new game in the slot that was chosen last, which forgets all that was reached there. The
// player is asked twice, and told which slot it is.
#pragma once

class Object;

void AskToErase(Object& windows);
