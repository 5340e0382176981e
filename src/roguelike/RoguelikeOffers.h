// What a run asks its player between two battles, one question after another. A question follows
// from the run as it is saved: whoever leaves and comes back is asked the same, with the same
// answers. An answer changes the run and is saved within the call.
#pragma once

#include "data/types/ProgressTypes.h"
#include "engine/math/Random.h"
#include "profile/world/WorldMapRecords.h"

#include <functional>
#include <optional>
#include <string>

class RelicName;
class RoguelikeRun;
class UserProfile;

class RoguelikeOffers
{
public:
    explicit RoguelikeOffers(UserProfile& profile);

    enum class Topic { Stage, Relic, Trap, Rune, Gift }; // a gift leaves no choice
    struct Question
    {
        Topic About;
        std::string Title;
        std::vector<WorldMapCard> Cards;
        std::function<void(int)> Answer; // with the number of a card, once
    };
    std::optional<Question> Next() const; // none: nothing keeps him from the battle

private:
    std::optional<Question> AskOfRelicsHeld() const;
    std::optional<Question> AskForStage() const;
    std::optional<Question> GiveConsolation() const;
    std::optional<Question> AskForRune() const;

    std::optional<Question> AskForTrap() const;
    std::optional<Question> AskForRelic(RelicName spent, RuneRarityType rarity,
                                        std::string_view givenUp = {}) const;
    std::vector<std::string> StageCandidates(Random& random) const;
    std::vector<std::string> ObtainableRelics(RuneRarityType rarity) const; // Count: of any
    void Finish() const; // the answer is given: the next question is another one

    UserProfile& _profile;
    RoguelikeRun& _run;
};
