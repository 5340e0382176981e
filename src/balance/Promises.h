// Does everything that strengthens machines do so? Each machine stands before the same steady crowd
// without it and with it.
#pragma once

struct Settings;

// Lists what does nothing, weakens or grows without bounds. False: there is such a thing.
bool TryPromises(const Settings& settings);
