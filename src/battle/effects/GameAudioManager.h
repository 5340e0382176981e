// Machines with a long loop, as grinders and beams, must not all sound at once. Each asks for a
// slot; who gets none at once waits, the most urgent and then the earliest first.
#pragma once

#include <functional>
#include <utility>

enum class AudioCategory { Grind, Beam, Other };
enum class AudioPriority { Low, Normal, High };

// Held or waited for, until it ends.
class AudioSlot
{
public:
    AudioSlot() = default;
    AudioSlot(AudioSlot&& other) noexcept : _number(std::exchange(other._number, 0)) {}
    AudioSlot& operator=(AudioSlot&& other) noexcept
    {
        std::swap(_number, other._number);
        return *this;
    }
    ~AudioSlot();

    explicit operator bool() const; // whether one may sound

private:
    friend class GameAudioManager;
    explicit AudioSlot(int number) : _number(number) {}
    int _number = 0;
};

class GameAudioManager
{
public:
    // Calls back as soon as there is a free one, perhaps before this returns.
    static AudioSlot RequestAudioSlot(AudioCategory category, AudioPriority priority,
                                      std::function<void()> onAvailable);
    static int GetActiveCount(AudioCategory category);
    static int GetQueueSize();

private:
    friend class AudioSlot;
    static void Release(int number);
    static void ServeQueue();
};
