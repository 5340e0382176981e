// What lasts from the first scene to the last: options, words, saves, records and achievements.
#pragma once

class World;

void OpenGame(World& world);
