// The constants of the game by table and name: CANNON.reload, SHIP_LEVELS[2].crew.
//
// Units: metres, seconds, m/s, degrees and points unless a name says otherwise. A table by level has the
// levels 1 to 4 at the indices 1 to 4; readers clamp a level before they index (`at_level`).
// The numbers stand in kav_config.cpp, each once; there the tables also feed the rules digest, by which a
// server recognises a client with other rules. The compiler works them out: they can be read at any time.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/fixed_list.h"
#include "engine/maths.h"
#include "game/rules/words.h"

namespace kav {

inline constexpr int MAX_LEVEL = 4;
template <class T>
using ByLevel = std::array<T, MAX_LEVEL + 1>;  // index 0: none

using Range = std::array<double, 2>;

extern const double STEP;  // seconds of one fixed step
extern const int MAX_STEPS_PER_FRAME;

constexpr int clamp_level(int level) { return engine::clamp(level, 1, MAX_LEVEL); }
constexpr int clamp_style(int level) { return engine::clamp(level, 0, MAX_LEVEL); }  // 0: none, empty
template <class T>
const T& at_level(const ByLevel<T>& table, int level) {
  return table[static_cast<std::size_t>(clamp_level(level))];
}

// What each module adds to the match seed for a generator of its own.
struct ModuleSeeds {
  std::uint64_t world, storm, sim, bots, combat, boarding, loot, fx, audio, ships, camera, ui;
};
extern const ModuleSeeds MODULE_SEEDS;

struct ShipLevel {
  int cannons_per_side, harpoons, crew;
  double hull_hp, speed_full, turn_full, turn_slow, length;
};
extern const ByLevel<ShipLevel> SHIP_LEVELS;

struct Speeds {
  double reverse, stop, slow, half, accel, decel, reverse_hold_s;
  int min_throttle, max_throttle, cut_throttle_cap;
};
extern const Speeds SPEEDS;

struct Cannon {
  ByLevel<double> damage;
  double reload, muzzle_speed, gravity, max_elevation_deg, range, beam_arc_deg, stagger, spread_deg, hit_radius_pad;
};
extern const Cannon CANNON;

struct Harpoon {
  double range, bow_arc_deg, speed, reload, shot_interval;
  ByLevel<double> reel;
  double reel_stack;
  ByLevel<double> line_hp;
  double victim_share, attacker_share, flee_arc_deg;
  int flee_min_throttle;
  double flee_factor, cut_sword, cut_other, board_gap, cut_delay_s, board_min_line_s, reel_stall_per_hit_s,
      reel_stall_max_s;
};
extern const Harpoon HARPOON;

struct Deck {
  double round_s, captain_hp, crew_hp;
  engine::ByKind<Weapon, double> attack;
  engine::ByKind<Weapon, int> weapon_rank;
  double hit_chance, variance;
  int max_rounds;
  double winner_captain_min_hp;
};
extern const Deck DECK;
extern const engine::ByKind<Weapon, int> GUN_LEVEL;

struct Collision {
  double safe_speed, island_per_mps, island_slow, island_cooldown, ship_per_mps, ship_slow, ship_cooldown;
  ByLevel<double> mass;
  double mass_ratio_min, mass_ratio_max, plating_factor;
  bool mark_combat_ship;
};
extern const Collision COLLISION;

extern const ByLevel<double> ARMOR_CUT;    // index 0: no armour
extern const ByLevel<double> PLATING_CUT;  // index 0: no plating

struct Shield {
  double max_frac, start;
  engine::Color color, color_dark;
};
extern const Shield SHIELD;
extern const engine::Color SHIELD_COLOR;

extern const double DECK_HIT_FACTOR;  // POWER.deck_hit_factor
struct Threat {
  double low, high;
};
extern const Threat THREAT;

struct LevelStyle {
  std::string_view name, key;
  engine::Color color;
  int dots;
  double glow;
  int rarity;
  engine::Color core;
};
extern const std::array<LevelStyle, 5> LEVEL_STYLE;  // index 0: an empty slot
extern const engine::Color READY_COLOR;
extern const engine::Color WARN_COLOR;

struct Rarity {
  std::string_view key, name;
  engine::Color color;
  int level;
};
extern const std::array<Rarity, 5> RARITY;

extern const ByItem<double> ITEM_WEIGHTS;
extern const ByItem<std::array<int, 2>> ITEM_LEVEL_LIMITS;  // lowest, highest

extern const engine::ByKind<LootTable, std::array<double, 4>> LOOT_TABLES;   // weights of the levels 1 to 4
extern const engine::ByKind<LootTable, int> LOOT_HIGH_CAP;                   // −1: no cap
extern const engine::ByKind<LootTable, ByItem<int>> LOOT_TYPE_CAPS;          // 4: no cap
extern const engine::ByKind<CacheKind, std::array<int, 2>> ITEMS_PER_CACHE;  // fewest, most

struct LootTuning {
  double cache_radius, cache_stop_speed, cache_time, pickup_radius, barrel_despawn, barrel_ignore_s, barrel_ignore_r,
      crate_drift, cache_inland_max, beam_visible_r;
};
extern const LootTuning LOOT;

enum class Bar { SHIELD, HULL };
inline constexpr engine::Words<Bar> BAR_WORDS{"shield", "hull"};
constexpr std::string_view word(Bar b) { return BAR_WORDS[b]; }
struct SupplyRow {
  std::string_view name, short_name;
  Bar bar;
  SupplyAction action;
  double gain_frac, cap_frac, use_s;
  int stack;
};
extern const engine::ByKind<Supply, SupplyRow> SUPPLIES;
extern const engine::ByKind<SupplyAction, std::array<Supply, 2>> SUPPLY_ACTIONS;  // in order of preference

struct SupplyUse {
  bool allow_while_locked, allow_while_hooked, repair_in_storm;
  int shield_gain_ref_level, hull_gain_ref_level;
};
extern const SupplyUse SUPPLY_USE;

struct SupplyLoot {
  engine::ByKind<CacheKind, double> extra_p;
  engine::ByKind<Supply, double> kinds;
};
extern const SupplyLoot SUPPLY_LOOT;

struct StormPhase {
  double wait, shrink, radius, dps;
};
struct ModeRow {
  std::string_view name, blurb;
  int ships;
  std::optional<std::uint64_t> seed;
  double radius;
  int small_islands, large_islands;
  int small_chests, small_huts, large_caches;
  int crates_total, crates_start, crates_per_phase;
  LootTable table_small, table_large, table_crate, table_crate_early, table_crate_late;
  bool storm, easy_bots, lobby, tutorial;
  engine::FixedList<StormPhase, 8> phases;
  Range target_minutes;
};
extern const engine::ByKind<Mode, ModeRow> MODES;
extern const engine::ByKind<Mode, L4Rule> L4_RULE;
extern const std::array<Mode, 3> MODE_ORDER;  // those offered to choose from
constexpr const ModeRow& mode_row(Mode mode) { return MODES[mode]; }
double storm_seconds(Mode mode);  // all its phases together

struct StormFraction {
  double crew_hp, captain_hp, captain_floor, visibility_m;
};
extern const StormFraction STORM_FRACTION;
struct SafeWater {
  double share, least_radius;
  int draws;
};
extern const SafeWater SAFE_WATER;
struct Regen {
  double hp_per_s, delay_s;
};
extern const Regen REGEN;
struct EarlyWreck {
  engine::ByKind<Mode, double> until_frac;  // 0: no rule
  int max_rarity, max_level;
  ByItem<bool> types;
  bool only_bots;
};
extern const EarlyWreck EARLY_WRECK;
extern const double SINK_S;

struct Spot {
  double minimap_r, nameplate_r, storm_minimap_r, storm_nameplate_r, spyglass_range, spotted_s;
  ByLevel<double> zoom, range;
};
extern const Spot SPOT;
struct Lod {
  double characters_end, weapons_end, hull_end, projectile_draw_r, boarding_present_r, loot_beam_r, bot_near_r;
};
extern const Lod LOD;
struct SimTable {
  double grid_cell, separation_push;
};
extern const SimTable SIM;

struct BotTable {
  double decision_hz_near, decision_hz_far;
  Range skill, aim_error_deg, reaction_s, greed;
  std::array<double, 4> personalities;  // weights of looter, hunter, coward, balanced
  double hunt_r, flee_r, loot_search_r, crate_search_r;
  Range broadside_range;
  double harpoon_deck_advantage;
  std::array<double, 7> storm_margin;  // by storm phase
  double rotate_early_s, unstick_s;
  struct Practice {
    Range skill, aim_error_deg, reaction_s;
    bool passive;
    double hunt_r;
  } practice;
};
extern const BotTable BOT;

// The lesson sea, on which a newcomer learns. Ships are known by their seat; seat 0 is the player's.
struct LessonTable {
  std::array<std::string_view, 8> names;  // by seat; none: as everywhere
  struct {
    int instructor, cannon_port, cannon_starboard, harpoon;
    std::array<int, 2> boarding;
    int lookout;
  } ids;
  struct {
    double player, instructor, target;
  } hull_floor;       // the share of its hull that each ship keeps whatever happens
  double start_dist;  // from the middle of the island with the cache
  struct {
    double side_m, back_m, far_m, catch_up_m;
  } escort;
  double sails_ahead_m;
  struct {
    double dist, deg, radius;
  } helm;
  struct {
    double bow_deg, max_deg, step_deg;
    std::array<double, 8> dist_m;
    double view_max_deg, gap_m, clear_m, los_clear_m, beam_m, ahead_m;
  } cannons;
  struct {
    double ahead_m, slip_after_s, hook_delay_s, hook_max_m, line_hp;
  } harpoon;
  struct {
    double ahead_m, reel_mult, captain_hp, crew_hp;
  } boarding;
  struct {
    double min_after_begin_s, delay_s;
    int shots;
    double gap_s, flight_s, hull_frac_after, shield_save_max, side_m, shield_delay_s, shield_frac;
    int shield_shots;
  } volley;
  struct {
    double ahead_m;
  } spyglass;
  struct {
    double ahead_m, radius, end_radius, wait_s, shrink_s, dps;
  } storm;
};
extern const LessonTable TUTORIAL;

struct CameraTuning {
  double behind, up, zoom_min, zoom_max, min_above_wave, recenter_s, fov;
};
extern const CameraTuning CAMERA;

// Look-ups by level and rarity. Each clamps its argument and can't fail.
const LevelStyle& level_style(int level);
engine::Color level_color(int level);
engine::Color loot_color(int level, bool supply);  // supplies have one colour at every level
std::string_view level_name(int level);
int level_dots(int level);
int rarity_for_level(int level);
int level_for_rarity(int rarity);
std::string level_label(int level);
L4Rule l4_rule(Mode mode);

// The first 16 hexadecimal digits of a SHA-1 over every constant that is a rule, and over the text of the models'
// manifest, since hulls are rules too.
std::string content_digest(std::string_view models);

}  // namespace kav
