// What the command line asks for.
#pragma once

#include "balance/Bot.h"
#include "balance/Possession.h"
#include "engine/program/Options.h"

#include <string>
#include <vector>

struct Settings
{
    int Runs = 0;
    int Seed = 1, Games = 3, StagesMore = 0, Level = 0, Mastery = 0, Gold = 0, Sacrifices = 0;
    int Lives = 0;    // that have ended
    float Health = 1; // of all visitors, as a factor
    int Runes = 0, Jobs = 1;
    bool ShowsTraps = false, ShowsThings = false, ShowsMap = false, ShowsWaves = false,
         TriesMissions = false, UsesMap = false, MakesTable = false, IsExam = false,
         SeeksLimit = false, IsWhole = false, TriesPromises = false, IsKilled = false;
    Bot::Pace Pace;
    std::string Saves;  // of the whole game
    std::string Return; // how somebody goes on who was killed; empty: nobody does
    std::vector<Possession> Possessions;
    std::vector<Possession> Compared; // one after the other
    std::string Kit;                  // of a run; none: he plays the campaign
    std::vector<Bot::Style> Styles = {Bot::Style::Pile, Bot::Style::Combine};
    std::vector<std::string> Stages;

    Options WithoutWindow() const; // for the real game
};

extern const char* const Help;

Settings ReadSettings(const std::vector<std::string>& arguments); // throws what it can't take
