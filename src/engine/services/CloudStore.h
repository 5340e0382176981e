// Texts by key that follow the player from one computer to the next. A desktop without such a
// service has this one, which is never available; another is a class of its own.
#pragma once

#include "engine/core/Event.h"

#include <memory>
#include <string>
#include <vector>

class CloudStore
{
public:
    enum class Reason { ServerChange, InitialSync, QuotaViolation, AccountChange };

    static CloudStore& Instance() { return *_instance; }
    static void Use(std::unique_ptr<CloudStore> store) { _instance = std::move(store); }

    virtual ~CloudStore() = default;
    virtual bool IsAvailable() const { return false; }
    virtual bool Has(const std::string&) const { return false; }
    virtual std::string Get(const std::string&) const { return {}; } // empty: there is none
    virtual bool Set(const std::string&, const std::string& /*text*/) { return false; } // refused
    virtual void Synchronize() {}

    // Another computer wrote these keys. Raised on the game's own thread.
    Event<Reason, const std::vector<std::string>&> Changed;

private:
    static inline std::unique_ptr<CloudStore> _instance = std::make_unique<CloudStore>();
};
