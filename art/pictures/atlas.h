// One large picture of many small ones, and where each of them lies.
#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "engine/show/image.h"

namespace art {

using Sprites = std::map<std::string, engine::Image>;

// Writes FOLDER/atlas.png and FOLDER/atlas.json: {"name": [x, y, width, height]}. False when a file could not be.
// `aliases` are second names of sprites.
bool write_atlas(const Sprites& sprites, const std::map<std::string, std::string>& aliases,
                 const std::filesystem::path& folder);

}  // namespace art
