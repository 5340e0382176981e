// Brings a slot that an older version wrote up to the present layout: one small step from each
// version to the next. The file changes only with the save that follows.
#pragma once

#include <string_view>

class UserProfile;
class UserGameProfile;

class ProfileMigration
{
public:
    explicit ProfileMigration(UserProfile& profile) : _profile(profile) {}
    void Run(bool isWrittenByModernVersion);

    // For a time, new slots were written without the number of their version.
    static bool IsModern(const UserGameProfile& game, std::string_view text);

private:
    void LayOldWorldMapAnew();
    void GiveCardsBesideFirstStages();
    void PayForFirstClears();
    void GiveCardsOfVaults();
    void GiveAnimaLab();
    void FindBestScore();
    void RevertSpecialLand();
    void GiveAscensionPoints();

    void ResetOldKeys() const;
    void RefundFirstStages();
    void GiveCardBeside(std::string_view clearedStage, std::string_view stage);

    bool IsCleared(std::string_view stageID) const;

    UserProfile& _profile;
};
