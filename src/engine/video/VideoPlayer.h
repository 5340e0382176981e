// Shows a short film again and again. What comes next is unpacked beside the game, so that no frame
// waits for it.
#pragma once

#include "engine/render/TextureRenderer.h"
#include "engine/video/VideoFile.h"

#include <future>
#include <string_view>

class VideoPlayer : public TextureRenderer
{
public:
    // "VideoPreview/Preview_Spike.mp4" is the film films/Preview_Spike.webp. It begins a moment
    // later, and what was seen before stays until then; one that plays already goes on. False:
    // there is none, and nothing is seen.
    bool Play(std::string_view path);
    void Stop();
    bool IsPlaying() const { return _next.valid(); }

    static constexpr float OpeningTime = 0.1f; // seconds until its first picture

protected:
    void Update() override;

private:
    void FetchNext();

    std::string _name; // of the film
    std::shared_ptr<VideoFile> _file;
    std::future<VideoFile::Frame> _next; // unless it is stopped
    float _untilNext = 0;                // seconds
};
