// Where records of battles and runs go. The game has no such service: this one is never there, and
// nothing leaves the computer. Another is a class of its own.
#pragma once

#include "online/attic/TelemetryRecords.h"

#include <functional>
#include <memory>

class TelemetryBackend
{
public:
    static TelemetryBackend& Instance() { return *_instance; }
    static void Use(std::unique_ptr<TelemetryBackend> backend) { _instance = std::move(backend); }

    virtual ~TelemetryBackend() = default;
    virtual bool IsAuthenticated() const { return false; }
    virtual std::string TelemetryId() const { return {}; } // of the player there

    enum class Kind { BattleSession, RunLog };
    virtual void Send(Kind, const std::string& /*json*/) {}

    using HintAnswer = std::function<void(const std::vector<TrapPlacementHint>&)>;
    virtual void AskForHints(const std::string& /*json*/, HintAnswer) {}

private:
    static inline std::unique_ptr<TelemetryBackend> _instance =
        std::make_unique<TelemetryBackend>();
};
