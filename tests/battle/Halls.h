// Where most things are tried in a battle. Enemies walk from A to 9; the first row is the top one,
// so a machine on the upper wall looks down on all that lies below.
#pragma once

#include <string>
#include <vector>

inline const std::vector<std::string> Corridor = {"111111111111", "A00000000009", "111111111111"};
inline const std::vector<std::string> LongCorridor = {"1111111111111111", "A000000000000009",
                                                      "1111111111111111"};

// The way leads along the upper wall.
inline const std::vector<std::string> Chamber = {"1111111", //
                                                 "A000009", //
                                                 "1000001", //
                                                 "1000001", //
                                                 "1111111"};
inline const std::vector<std::string> LargeChamber = {"111111111", //
                                                      "A00000009", //
                                                      "100000001", //
                                                      "100000001", //
                                                      "100000001", //
                                                      "111111111"};

// It leads through the middle.
inline const std::vector<std::string> SmallHall = {"1111111111", //
                                                   "1000000001", //
                                                   "A000000009", //
                                                   "1000000001", //
                                                   "1111111111"};
inline const std::vector<std::string> Hall = {"111111111111", //
                                              "100000000001", //
                                              "A00000000009", //
                                              "100000000001", //
                                              "111111111111"};
