// Where players sign in and collect achievements. A desktop without such a service has this one,
// which is never available; another is a class of its own.
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class GameService
{
public:
    enum class Status { NotAvailable, Authenticating, Authenticated };
    struct Achievement
    {
        std::string Id;
        bool IsCompleted = false;
        std::chrono::system_clock::time_point LastReported;
    };

    static GameService& Instance() { return *_instance; }
    static void Use(std::unique_ptr<GameService> service) { _instance = std::move(service); }

    virtual ~GameService() = default;
    virtual bool IsAvailable() const { return false; }
    virtual bool IsSignedIn() const { return false; }

    // Answers come on the game's own thread; an empty error is none.
    using SignInAnswer = std::function<void(Status status, const std::string& error)>;
    using AchievementAnswer =
        std::function<void(const std::vector<Achievement>& achievements, const std::string& error)>;
    virtual void SignIn(SignInAnswer answer) { answer(Status::NotAvailable, "no game service"); }
    virtual void LoadAchievements(AchievementAnswer answer) { answer({}, "no game service"); }
    virtual void ReportProgress(const std::string&, float /*percent*/) {}

private:
    static inline std::unique_ptr<GameService> _instance = std::make_unique<GameService>();
};
