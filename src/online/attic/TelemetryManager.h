// Keeps the records of the last battles, as long as the player allows it. They are sent only where
// there is a service for them, and only once he has said yes himself.
#pragma once

#include "online/attic/TelemetryRecords.h"
#include "profile/run/RoguelikeScore.h"

#include <deque>
#include <functional>

class Living;

class TelemetryManager
{
public:
    // Offers its switches among the player's options, and saves what waits when he turns away.
    static void Init(const Living& owner);

    // ---------------------------------------------------------------------- what is allowed
    static bool DataCollectionEnabled(); // records are kept
    static bool HintsEnabled();
    static bool OfflineMode();
    static bool HasConsented(); // he has switched it on himself
    static bool MaySend();      // and there is somebody to send to
    static void SetDataCollectionEnabled(bool isEnabled);
    static void SetHintsEnabled(bool isEnabled);
    static void SetOfflineMode(bool isOffline);

    static std::string GetOrCreateCustomId(); // of this player; it tells nothing about him

    // ----------------------------------------------------------------------------- records
    static void UploadBattleSession(TelemetryBattleSession session); // or lets it wait
    static void ProcessPendingUploads();                             // as far as they may be sent
    static const std::deque<TelemetryBattleSession>& PendingBattleSessions() { return _pending; }
    static void SavePendingData();
    // Of the run that has just ended; without a score, if it was given up.
    static void UploadRoguelikeRunLog(const std::vector<RoguelikeScoreLogItem>* scoreDetails);

    using HintAnswer = std::function<void(const std::vector<TrapPlacementHint>&)>;
    static void GetTrapPlacementHints(const std::string& stageId, HintAnswer onSuccess,
                                      std::function<void(const std::string&)> onFailure = {});

private:
    static inline std::deque<TelemetryBattleSession> _pending; // the oldest first
    static inline bool _isSaved = true;
};
