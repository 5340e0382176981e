#include "engine/video/VideoPlayer.h"

#include "engine/core/Log.h"
#include "engine/storage/Resources.h"

#include <cmath>

bool VideoPlayer::SetClip(std::string_view path)
{
    *this = VideoPlayer();
    const std::string name = std::filesystem::path(path).stem().string();
    const auto text = Resources::Read("pictures/" + name + ".json");
    if (name.empty() || !text)
        return false;
    try
    {
        const JsonDocument document(*text);
        Reading reading(name);
        CollectionData collection;
        Read(document.Root(), collection, reading);
        for (const auto& [library, clips] : collection.Libraries)
            for (const auto& [clip, data] : clips)
                if (!data.Frames.empty() && data.Rate > 0)
                {
                    _collection = name;
                    _clip = data;
                    return true;
                }
        LogWarning("[VideoPlayer] {} has no clip", name);
    }
    catch (const std::exception& error)
    {
        LogWarning("[VideoPlayer] {}: {}", name, error.what());
    }
    return false;
}

void VideoPlayer::Play()
{
    _isPlaying = !_collection.empty();
    _time = 0;
}

void VideoPlayer::Stop() { _isPlaying = false; }

void VideoPlayer::Update(float seconds)
{
    if (!_isPlaying)
        return;
    const float length = static_cast<float>(_clip.Frames.size()) / _clip.Rate;
    _time += seconds;
    if (_time < length)
        return;
    _isPlaying = IsLooping;
    _time = IsLooping ? std::fmod(_time, length) : length;
}

std::string_view VideoPlayer::Frame() const
{
    if (_collection.empty())
        return {};
    const auto frame = static_cast<std::size_t>(_time * _clip.Rate);
    return _clip.Frames[std::min(frame, _clip.Frames.size() - 1)].Frame;
}
