// What a companion of the player says about the battle: one thing at a time, much of it seldom, and
// nothing again before all else on that subject has been said. It hears of the battle by itself;
// what its speaker does, he tells it.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/scene/Component.h"

#include <array>

class Remarks : public Component, public BattleScreen
{
public:
    MEMBER_ENUM(DialogueType, Attacking, Killing, GameStart, FinalWave, Win, WinFlawless,
                PortalProximity, PortalEntered, MassKilling, MassFalling, Acknowledge, Skill,
                Count);

    // Lines are the texts "@Familiar_Dialogue_Killing_1" and so on, as many as there are. Who has
    // none on a subject is silent.
    void Say(DialogueType type);
    // Something that is said only once.
    void SayLine(const std::string& text, float seconds);
    bool IsSpeaking() const; // or will say nothing for other reasons
    void KeepSilent(double seconds);

    void OnOccasion(Occasion occasion) override;
    void OnWaveStarted(int number, bool isEndless) override;

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    Routine Coroutine_SayOfWave(DialogueType type);
    int PickLine(DialogueType type, const std::string& key);

    std::string _speaker;                   // as the texts call him
    double _lastTime = 0, _silentUntil = 0; // real time
    DialogueType _lastType = DialogueType::Count;
    std::array<std::vector<int>, static_cast<std::size_t>(DialogueType::Count)> _unsaid;
    std::array<int, static_cast<std::size_t>(DialogueType::Count)> _lastLines{};
};
