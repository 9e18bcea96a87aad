// Writes what belongs to the player: settings, progress, pictures.
#pragma once

#include <string>
#include <string_view>

namespace engine {

// Writes beside the old file, and moves over it what has safely reached the disk: whatever happens, either the old one
// or the new one is there, whole. False when that didn't work; the log has the reason.
bool write_user_file(const std::string& path, std::string_view bytes);

}  // namespace engine
