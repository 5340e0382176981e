// Prepares a player's map for the workshop. There is none yet, so nothing is sent: the player is
// told so, and where the copy lies.
#pragma once

#include "engine/core/OrderedMap.h"

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

class Object;
class World;
struct FieldData;

namespace MapPublishing
{
// The key of what speaks against it; empty: nothing does. To be played, a map needs less.
enum class For { Playing, Publishing };
std::string_view Objection(const FieldData& level, For purpose, World& world);

// Tells the player what came of it, in a box below the parent.
void Publish(const FieldData& level, const std::filesystem::path& file, Object& parent);

// The workshop's number of a map that was published before, by its own id or its file's name.
using UploadInfo = OrderedMap<std::string, std::uint64_t>;
UploadInfo ReadUploadInfo(const std::filesystem::path& file); // empty if it can't be read
std::uint64_t NumberOf(const UploadInfo& known, std::string_view uid, std::string_view fileName);
std::filesystem::path UploadInfoFile();
} // namespace MapPublishing
