#include "game/naval/kav_models.h"

#include "engine/files.h"

namespace kav {
namespace {

using engine::Value;
using engine::Vec3;

constexpr std::array<std::string_view, 5> LEVEL_KEYS{"", "1", "2", "3", "4"};
constexpr double LEVEL_UP_SCALE = 1.2;  // of a hull, for each level that the manifest lacks at the top

const Value NO_ENTRY;

std::optional<Vec3> read_point(const Value& value) {
  const Value::List& list = value.list();
  if (list.size() < 3 || !std::all_of(list.begin(), list.begin() + 3, [](const Value& v) { return v.is_number(); })) {
    return std::nullopt;
  }
  return Vec3(list[0].real(), list[1].real(), list[2].real());
}

HullInfo read_hull(const Value& entry, double scale, int level) {
  const auto size = [&](std::string_view key, double otherwise) {
    const double given = entry[key].real();
    return given > 0.0 ? given * scale : otherwise;
  };
  const double length = size("length", at_level(SHIP_LEVELS, level).length);
  return {.length = length,
          .beam = size("waterline_beam", 0.25 * length),
          .waterline_length = size("waterline_length", 0.72 * length),
          .keel_center_z = entry["keel_center_z"].real() * scale,
          .deck_y = size("deck_y", 0.09 * length),
          .draft = size("draft", 0.06 * length),
          .overall_beam = size("overall_beam", 0.4 * length),
          .overall_height = size("overall_height", 0.7 * length)};
}

Mount mount_at(double x, double y, double z, double yaw_deg = 0.0) { return {Vec3(x, y, z), engine::radians(yaw_deg)}; }

// The layout of a hull whose entry has none.
HullMounts standard_mounts(const HullInfo& hull) {
  const double side = hull.beam / 2.0, middle = hull.keel_center_z, end = 0.4 * hull.waterline_length;
  HullMounts mounts;
  for (const double z : {0.0, 2.7, -2.7}) {
    mounts.cannons_port.push_back(mount_at(side, 0.3, middle + z, 90.0));
    mounts.cannons_starboard.push_back(mount_at(-side, 0.3, middle + z, -90.0));
  }
  for (const double x : {0.0, 1.0, -1.0}) mounts.harpoons.push_back(mount_at(x, hull.deck_y + 0.7, middle + end));
  for (const double z : {3.0, 0.0, -3.0}) {
    mounts.plating.push_back(mount_at(side, 0.7, middle + z, 90.0));
    mounts.plating.push_back(mount_at(-side, 0.7, middle + z, -90.0));
  }
  for (const double z : {1.5, 0.0, -1.5}) {
    for (const double x : {1.2, -1.2}) mounts.crew.push_back(mount_at(x, hull.deck_y, middle + z));
  }
  mounts.captain = mount_at(0.0, hull.deck_y + 1.5, middle - end);
  mounts.pennant = mount_at(0.0, hull.overall_height, middle);
  return mounts;
}

Mount read_mount(const Value& mount, double scale) {
  const Vec3 position = read_point(mount["pos"]).value_or(Vec3(0.0f));
  return {position * static_cast<float>(scale), engine::radians(mount["yaw_deg"].real())};
}

std::vector<Mount> read_mounts(const Value& list, double scale) {
  std::vector<Mount> mounts;
  for (const Value& mount : list.list()) mounts.push_back(read_mount(mount, scale));
  return mounts;
}

HullMounts read_layout(const Value& layout, double scale) {
  return {.cannons_port = read_mounts(layout["cannons_port"], scale),
          .cannons_starboard = read_mounts(layout["cannons_starboard"], scale),
          .harpoons = read_mounts(layout["harpoons"], scale),
          .crew = read_mounts(layout["crew"], scale),
          .plating = read_mounts(layout["plating"], scale),
          .captain = read_mount(layout["captain"], scale),
          .pennant = read_mount(layout["pennant"], scale)};
}

// Continues a row of guns toward the stern, at the guns' own spacing.
void add_cannons(std::vector<Mount>& row, int wanted) {
  if (row.size() < 2) return;
  std::vector<float> places;
  for (const Mount& mount : row) places.push_back(mount.position.z);
  std::sort(places.begin(), places.end());
  float spacing = places.back() - places.front();
  for (std::size_t i = 1; i < places.size(); ++i) spacing = std::min(spacing, places[i] - places[i - 1]);

  Mount last = *std::min_element(row.begin(), row.end(),
                                 [](const Mount& a, const Mount& b) { return a.position.z < b.position.z; });
  while (static_cast<int>(row.size()) < wanted) {
    last.position.z -= spacing;
    row.push_back(last);
  }
}

// A hull scaled up to its level may carry more weapons than the one it is made from has places for.
void add_weapons(HullMounts& mounts, double scale, int level) {
  const ShipLevel& ship = at_level(SHIP_LEVELS, level);
  add_cannons(mounts.cannons_port, ship.cannons_per_side);
  add_cannons(mounts.cannons_starboard, ship.cannons_per_side);
  if (!mounts.harpoons.empty() && static_cast<int>(mounts.harpoons.size()) < ship.harpoons) {
    mounts.harpoons.push_back(mount_at(0.0, mounts.harpoons.front().position.y, 7.5 * scale));
  }
}

}  // namespace

Models::Models(Value manifest, const Skins& skins) : _manifest(std::move(manifest)), _skins(skins) {
  for (int level = 1; level <= MAX_LEVEL; ++level) {
    const auto i = static_cast<std::size_t>(level);
    const Value& hull = entry("hull", level);
    const double scale = level_scale("hull", level);
    _hulls[i] = read_hull(hull, scale, level);
    if (!hull["mounts"].is_map()) {
      _mounts[i] = standard_mounts(_hulls[i]);
      continue;
    }
    _mounts[i] = read_layout(hull["mounts"], scale);
    if (scale != 1.0) add_weapons(_mounts[i], scale, level);
  }
}

tl::expected<Models, std::string> Models::load(const engine::Files& files) {
  auto manifest = files.read_json(PATH);
  if (!manifest) return tl::unexpected(std::move(manifest.error()));
  Models models(std::move(*manifest), load_skins(files));
  if (!models.has("hull")) return tl::unexpected(fmt::format("{} has no hulls, whose sizes are rules", PATH));
  return models;
}

bool Models::has(std::string_view kind) const {
  if (kind != "captain" && kind != "crew") return src_level(kind, 1) > 0;
  const Value::Map& levels = _manifest[kind].map();  // a figure that can't move is no use
  return std::any_of(levels.begin(), levels.end(), [](const auto& level) { return level.second["rigged"].boolean(); });
}

const Value& Models::entry(std::string_view kind, int level) const {
  const int from = src_level(kind, level);
  return from > 0 ? _manifest[kind][LEVEL_KEYS[static_cast<std::size_t>(from)]] : NO_ENTRY;
}

int Models::src_level(std::string_view kind, int level) const {
  const Value& levels = _manifest[kind];
  const auto present = [&](int l) { return levels[LEVEL_KEYS[static_cast<std::size_t>(l)]].is_map(); };
  for (int l = std::min(level, MAX_LEVEL); l >= 1; --l) {
    if (present(l)) return l;
  }
  for (int l = 1; l <= MAX_LEVEL; ++l) {
    if (present(l)) return l;
  }
  return 0;
}

double Models::level_scale(std::string_view kind, int level) const {
  const int from = src_level(kind, level);
  double scale = 1.0;
  if (kind == "hull" && level >= MAX_LEVEL && from > 0) {
    for (int l = from; l < level; ++l) scale *= LEVEL_UP_SCALE;
  }
  return scale;
}

Vec3 Models::muzzle(std::string_view kind, int level) const {
  const Value& weapon = entry(kind, level);
  if (const auto given = read_point(weapon["muzzle"])) return *given;
  if (kind == "cannon") return {0.0f, 0.75f, 0.8f};
  if (kind == "harpoon" && weapon.is_none()) return {0.0f, 1.2f, 1.2f};
  return Vec3(0.0f);
}

int harpoon_mount_index(int ship_level, int launcher) {
  // The pair of a level-2 ship stands to port and starboard, and the middle of the bow stays free.
  const bool in_pair = clamp_level(ship_level) == 2 && (launcher == 0 || launcher == 1);
  return in_pair ? launcher + 1 : engine::clamp(launcher, 0, 3);
}

}  // namespace kav
