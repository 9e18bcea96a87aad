// Reads and writes what belongs to the player: settings, progress, pictures.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <tl/expected.hpp>

namespace engine {

// The whole file, or none when there is none. What is there but can't be read is an error, the system's reason for it:
// nothing may be written in its place.
tl::expected<std::optional<std::string>, std::string> read_user_file(const std::string& path);

// Writes beside the old file, and moves over it what has safely reached the disk: whatever happens, either the old one
// or the new one is there, whole, also when several programs write at once. False when that didn't work; the log has
// the reason.
enum class Readers { ALL, OWNER };  // who can ever read the file: a secret is its owner's from the first byte
bool write_user_file(const std::string& path, std::string_view bytes, Readers readers = Readers::ALL);

}  // namespace engine
