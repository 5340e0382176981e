// Reading what the pictures are made of. Errors name the file.
#pragma once

#include "engine/core/Fields.h"
#include "shared/Files.h"

#include <memory>
#include <stdexcept>

template <class F> void WithFile(const std::filesystem::path& file, F&& work)
{
    try
    {
        work();
    }
    catch (const std::exception& error)
    {
        throw std::runtime_error(file.string() + ": " + error.what());
    }
}

// Recipes may keep parts of the text they were read from, so all texts stay.
const Json& ReadJson(const std::filesystem::path& file);

template <class T> T ReadRecord(const std::filesystem::path& file)
{
    T record;
    Reading reading(file.string());
    Read(ReadJson(file), record, reading);
    reading.ThrowErrors();
    return record;
}
