// What the game has to know about the world outside it; written in the table ServiceSettings.
#pragma once

#include <string>

class Fields;

struct ServiceSettings
{
    std::string SavePassword; // of all save files; with another one, those there are stay closed

    // Web addresses. What is empty does nothing.
    std::string RankingAddress, CommunityAddress, StoreAddress, ReviewAddress, FeedbackAddress;

    std::string RankingCode; // that its requests carry

    static const ServiceSettings& Get(); // reads the table when first asked, or throws an error

    static void OpenReviewURL(); // where players say what they think; they are asked once only

    static void Describe(Fields& field);
};
