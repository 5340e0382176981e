/*
 * Chooses what a speaker says and shows it above him. Occasions, waves and direct calls end in
 * Say, which tests silence and chance, draws a line from the subject's shuffled stock and hands it
 * to SayLine. _lastTime and _silentUntil, both in real time, keep remarks apart: Say gives up
 * while silence lasts, whereas SayLine shows its text regardless and starts a new silence.
 */
#include "battle/units/heroes/Remarks.h"

#include "battle/control/Battle.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/VisualObject.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

#include <algorithm>

COMPONENT(Remarks);

namespace
{
// Rows are found by the number of the DialogueType, so they must keep the enum's order. Key may
// differ from the enumerator: PortalProximity reads "Warning_Portal".
struct Manner
{
    std::string_view Key;
    float Chance;               // percent
    float Seconds;              // that it is read, and that nothing else is said
    std::string_view Look = {}; // markup before the text
    float Pause = 0;            // seconds before the same is worth saying again
};

// By type.
constexpr std::array Manners = {
    Manner{"Attacking", 10, 2},
    Manner{"Killing", 20, 2},
    Manner{"Warning_GameStart", 100, 2},
    Manner{"Warning_FinalWave", 100, 2},
    Manner{"Win", 100, 5},
    Manner{"Win_Flawless", 100, 5},
    Manner{"Warning_Portal", 100, 3, "^CFFEB04FF", 20},
    Manner{"Damnation_Portal", 100, 2, "^CFF800DFF^S3", 5},
    Manner{"Taunting_Explosion", 100, 2},
    Manner{"Taunting_Falling", 100, 2},
    Manner{"Acknowledge", 100, 1, "^S1"},
    Manner{"Skill", 100, 2},
};
static_assert(Manners.size() == static_cast<std::size_t>(Remarks::DialogueType::Count));
} // namespace

void Remarks::Describe(Fields& field) { field("speaker", &Remarks::_speaker); }

void Remarks::Awake()
{
    constexpr double FirstSilence = 2; // seconds
    _lastTime = Time::Real.Now;
    // Say does nothing in these two seconds. A wave's remark, 3.4 s after its wave begins, comes
    // later than that.
    _silentUntil = _lastTime + FirstSilence;
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
}

// The wave is announced first.
Routine Remarks::Coroutine_SayOfWave(DialogueType type)
{
    constexpr double Announcement = 3.4; // seconds
    co_await RealSeconds(Announcement);
    Say(type);
}

void Remarks::OnOccasion(Occasion occasion)
{
    if (occasion == Occasion::Start)
        return void(StartRoutine(Coroutine_SayOfWave(DialogueType::GameStart)));
    // Indexed by the number of the occasion, so the order must match that enum.
    constexpr std::array Types = {DialogueType::GameStart,   DialogueType::MassKilling,
                                  DialogueType::MassFalling, DialogueType::PortalEntered,
                                  DialogueType::Win,         DialogueType::WinFlawless};
    Say(Types[static_cast<std::size_t>(occasion)]);
}

void Remarks::OnWaveStarted(int, bool)
{
    if (const SpawnManager* spawner = SpawnManager::Instance(); spawner && spawner->IsFinalWave())
        StartRoutine(Coroutine_SayOfWave(DialogueType::FinalWave));
}

// Each line has its turn before one comes again, and none comes twice in a row.
int Remarks::PickLine(DialogueType type, const std::string& key)
{
    std::vector<int>& unsaid = _unsaid[static_cast<std::size_t>(type)];
    int& last = _lastLines[static_cast<std::size_t>(type)];
    if (unsaid.empty())
    {
        for (int line = 1; TextManager::HasLocalizedText(key + std::to_string(line)); ++line)
            unsaid.push_back(line);
        Looks::Random().Shuffle(unsaid);
        if (unsaid.size() > 1 && unsaid.back() == last)
            std::swap(unsaid.front(), unsaid.back());
        // The first one says what to do about it.
        if (last == 0 && type == DialogueType::PortalProximity && !unsaid.empty())
            std::iter_swap(std::ranges::find(unsaid, 1), unsaid.end() - 1);
    }
    if (unsaid.empty())
        return 0;
    last = unsaid.back();
    unsaid.pop_back();
    return last;
}

void Remarks::Say(DialogueType type)
{
    const Manner& manner = Manners[static_cast<std::size_t>(type)];
    // The pause holds back a subject only if no other was spoken of through Say since.
    if (!IsOn() || !OptionManager::UnitSubtitles() || IsSpeaking() ||
        (type == _lastType && Time::Real.Now < _lastTime + manner.Pause))
        return;
    const std::string key = fmt::format("@{}_Dialogue_{}_", _speaker, manner.Key);
    // Falls back once at most, and then with the ten percent chance of Attacking.
    if (type == DialogueType::Skill && !TextManager::HasLocalizedText(key + "1"))
        return Say(DialogueType::Attacking);
    // Rolled before PickLine, so that a failed roll uses up no line.
    if (!Looks::Random().PercentBelow(manner.Chance))
        return;
    const int line = PickLine(type, key);
    if (line == 0)
        return;
    _lastType = type;
    SayLine(std::string(manner.Look) + TextManager::GetLocalizedText(key + std::to_string(line)),
            manner.Seconds);
}

bool Remarks::IsSpeaking() const { return Time::Real.Now <= _silentUntil; }

void Remarks::KeepSilent(double seconds)
{
    // A shorter silence does not cut a longer one that is running.
    _silentUntil = std::max(_silentUntil, Time::Real.Now + seconds);
}

void Remarks::SayLine(const std::string& text, float seconds)
{
    constexpr double Fading = 1; // seconds in which the words can still be read
    _lastTime = Time::Real.Now;
    // A line shown for 2 seconds keeps the speaker silent for 3.
    _silentUntil = _lastTime + seconds + Fading;
    if (const auto* speaker = GetObject().GetComponent<VisualObject>())
        EffectManager::SpawnFamiliarDialogueText(text, *speaker, seconds);
}
