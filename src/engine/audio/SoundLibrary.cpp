/*
 * Reads the packed index into Known, which Index then hands out by reference; faults are logged
 * and don't stop the game.
 */
#include "engine/audio/SoundLibrary.h"

#include "engine/core/Log.h"
#include "engine/storage/Resources.h"

namespace
{
SoundIndex Known;
} // namespace

void SoundLibrary::Open()
{
    // Drops what an earlier Open read, in case this one fails.
    Known = {};
    try
    {
        JsonDocument document(Resources::Read("sounds/index.json").value_or(""));
        Reading reading("sounds/index.json");
        Read(document.Root(), Known, reading);
        for (const std::string& error : reading.Errors())
            LogError("[Audio] {}", error);
    }
    catch (const std::exception& error)
    {
        LogError("[Audio] sounds/index.json: {}", error.what());
    }
}

const SoundIndex& SoundLibrary::Index() { return Known; }
