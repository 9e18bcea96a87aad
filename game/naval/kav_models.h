// The model manifest kav/models/models.json: which model stands for a kind at a level, and the sizes and
// mounts that hulls bring into the rules. Read once, then shared by every match. A game without the file can't start,
// but no look-up fails: what the manifest lacks has a default.
//
// Ship frame: +z toward the bow, +x toward port, +y up, y = 0 at the waterline.
#pragma once

#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include <vector>

#include "engine/maths.h"
#include "engine/value.h"
#include "game/rules/kav_config.h"
#include "game/rules/skins.h"

namespace engine {
class Files;
}

namespace kav {

struct HullInfo {
  double length, beam, waterline_length, keel_center_z, deck_y, draft, overall_beam, overall_height;
};

struct Mount {
  engine::Vec3 position{0.0f};
  double yaw = 0.0;  // about +y
};

struct HullMounts {
  std::vector<Mount> cannons_port, cannons_starboard, harpoons, crew, plating;
  Mount captain, pennant;
};

class Models {
 public:
  static constexpr std::string_view PATH = "kav/models/models.json";

  explicit Models(engine::Value manifest, const Skins& skins = {});  // none: every default, and plain looks
  static tl::expected<Models, std::string> load(const engine::Files& files);

  bool has(std::string_view kind) const;
  // The entry that serves for a kind at a level: the exact one, else the next lower, else the lowest.
  const engine::Value& entry(std::string_view kind, int level) const;
  int src_level(std::string_view kind, int level) const;       // the level of that entry, 0 for none
  double level_scale(std::string_view kind, int level) const;  // of a hull beyond the manifest's levels

  const HullInfo& hull_info(int level) const { return at_level(_hulls, level); }
  const HullMounts& hull_mounts(int level) const { return at_level(_mounts, level); }
  engine::Vec3 muzzle(std::string_view kind, int level) const;  // in the weapon's frame
  const Skin& skin(Look look) const { return _skins[look]; }

 private:
  engine::Value _manifest;
  ByLevel<HullInfo> _hulls{};
  ByLevel<HullMounts> _mounts;
  Skins _skins;
};

// Which harpoon mount of the hull a launcher stands on.
int harpoon_mount_index(int ship_level, int launcher);

}  // namespace kav
