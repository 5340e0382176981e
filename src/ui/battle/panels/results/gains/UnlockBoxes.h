// Tells what a battle has opened, one box after the other, each with its fanfare. Up to three stand
// side by side until the player answers them. Runes that have learnt are shown together.
#pragma once

#include "engine/scene/Component.h"

#include <set>

class ResultsPace;
class ResultsFireworks;
struct UnlockNews;

class UnlockBoxes : public Component
{
public:
    Routine Coroutine_Announce(std::vector<UnlockNews> news);
    Routine Coroutine_LevelledRunes(float time); // seconds for all of them

    static void Describe(Fields& field);

private:
    Routine Coroutine_ShowTogether(std::vector<UnlockNews> news);
    Routine Coroutine_Fanfare(UnlockNews news);
    void PlayFanfare(const UnlockNews& news);

    Ref<ResultsPace> _pace;
    Ref<ResultsFireworks> _fireworks;
    std::set<std::string> _announced; // in this battle, which may have gone on after a victory
    bool _messageBoxDisplayed = false;
};
