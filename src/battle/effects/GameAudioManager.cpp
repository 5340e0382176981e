/*
 * Grants a limited number of sound slots from one queue and one table of holders, both known by
 * request number. A request enters the queue by priority, and serving moves it to the holders when
 * there is room. The AudioSlot is its handle: when it ends, the request is withdrawn, waiting or
 * granted. Nothing is locked, so all calls belong on one thread.
 */
#include "battle/effects/GameAudioManager.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <map>
#include <vector>

namespace
{
constexpr int LimitOfCategory = 3, Limit = 15;
constexpr int ReservedForHigh = 2; // of them, the last ones

struct Request
{
    int Number;
    AudioCategory Category;
    AudioPriority Priority;
    std::function<void()> OnAvailable;
};

std::map<int, AudioCategory> holders; // by the number of their request
std::vector<Request> queue;           // in the order in which they are served
// Raised before use, so numbers begin at 1 and 0 can mean an empty slot.
int lastNumber = 0;
bool isServing = false;

bool IsFree(const Request& request)
{
    const int total = static_cast<int>(holders.size());
    const int reserved = request.Priority == AudioPriority::High ? 0 : ReservedForHigh;
    return total + reserved < Limit &&
           GameAudioManager::GetActiveCount(request.Category) < LimitOfCategory;
}
} // namespace

AudioSlot GameAudioManager::RequestAudioSlot(AudioCategory category, AudioPriority priority,
                                             std::function<void()> onAvailable)
{
    Request request = {++lastNumber, category, priority, std::move(onAvailable)};
    AudioSlot slot(request.Number);
    // Goes before the first request of lower priority, and so behind its equals.
    const auto place = std::find_if(queue.begin(), queue.end(), [&](const Request& other) {
        return other.Priority < request.Priority;
    });
    queue.insert(place, std::move(request));
    // May call back before the caller has received the slot.
    ServeQueue();
    return slot;
}

// A call-back may ask, wait and release itself: after each grant it begins at the head again.
void GameAudioManager::ServeQueue()
{
    if (std::exchange(isServing, true))
        return;
    for (;;)
    {
        // A request whose category is full is passed over and doesn't block those behind it.
        const auto next = std::find_if(queue.begin(), queue.end(), IsFree);
        if (next == queue.end())
            break;
        const Request request = std::move(*next);
        // Erased and entered as a holder before the call, since the call-back may change the queue
        // and ask for counts.
        queue.erase(next);
        holders.emplace(request.Number, request.Category);
        try
        {
            request.OnAvailable();
        }
        catch (const std::exception& error)
        {
            LogWarning("[GameAudioManager] who was granted a slot failed: {}", error.what());
        }
    }
    isServing = false;
}

void GameAudioManager::Release(int number)
{
    std::erase_if(queue, [number](const Request& request) { return request.Number == number; });
    // Withdrawing a waiting request frees nothing, so only a holder's end serves the queue.
    if (holders.erase(number) > 0)
        ServeQueue();
}

int GameAudioManager::GetActiveCount(AudioCategory category)
{
    return static_cast<int>(std::count_if(holders.begin(), holders.end(), [&](const auto& holder) {
        return holder.second == category;
    }));
}

int GameAudioManager::GetQueueSize() { return static_cast<int>(queue.size()); }

AudioSlot::~AudioSlot()
{
    if (_number > 0)
        GameAudioManager::Release(_number);
}

AudioSlot::operator bool() const { return holders.contains(_number); }
