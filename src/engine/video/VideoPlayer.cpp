#include "engine/video/VideoPlayer.h"

#include "engine/core/Log.h"
#include "engine/scene/Template.h"
#include "engine/storage/Resources.h"

COMPONENT(VideoPlayer);

bool VideoPlayer::Play(std::string_view path)
{
    std::string name = std::filesystem::path(path).stem();
    if (IsPlaying() && name == _name)
        return true;
    const auto file = Resources::Find("films/" + name + ".webp");
    if (name.empty() || !file)
    {
        Stop();
        return false;
    }
    _name = std::move(name);
    _untilNext = OpeningTime;
    _file = std::make_shared<VideoFile>(*file);
    FetchNext();
    return true;
}

void VideoPlayer::Stop()
{
    _next = {};
    _file.reset();
    SetTexture(nullptr);
}

void VideoPlayer::Update()
{
    if (!IsPlaying() || (_untilNext -= Time::Real.Delta) > 0)
        return;
    try
    {
        VideoFile::Frame frame = _next.get(); // has been ready for long
        // After a hitch it runs late instead.
        _untilNext = std::max(_untilNext + frame.Seconds, 0.f);
        // A new one each time: filling the last one anew would wait until that has been drawn.
        SetTexture(std::make_shared<Texture>(std::move(frame.Picture)));
        FetchNext();
    }
    catch (const std::exception& error)
    {
        LogWarning("[VideoPlayer] {}: {}", _name, error.what());
        Stop();
    }
}

void VideoPlayer::FetchNext()
{
    _next = std::async(std::launch::async, [file = _file] { return file->Next(); });
}
