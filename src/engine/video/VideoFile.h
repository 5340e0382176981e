// A short film without sound, as the build packs it: an animated WebP that begins again when it is
// over. Needs no window.
#pragma once

#include "engine/render/gpu/Pixels.h"

#include <filesystem>
#include <memory>
#include <vector>

class VideoFile
{
public:
    explicit VideoFile(std::filesystem::path path);
    ~VideoFile();

    struct Frame
    {
        Pixels Picture;
        float Seconds = 0; // that it is to be seen
    };
    // The first one follows the last one. Opens the file when it is first asked, and throws an
    // error that says what is wrong with it.
    Frame Next();

    static std::string Pack(const std::vector<Pixels>& pictures, int rate); // pictures a second

private:
    struct Decoder;
    void Open();

    std::filesystem::path _path;
    std::string _content;
    std::unique_ptr<Decoder> _decoder;
    int _shown = 0; // milliseconds since its beginning
};
