// The rules of the game on one ship's record: items, levels, damage, supplies, deck battles.
//
// Plain functions that change the record in place. What is left to chance is drawn from the generator that
// the caller hands in, in a fixed order, so a seed plays the same match again. Nothing here allocates but
// the functions that return text, which are made for showing and never called by a step.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "engine/random.h"
#include "game/rules/kav_config.h"
#include "game/rules/kav_items.h"
#include "game/rules/ship_state.h"

namespace kav {

struct ShipCaps : ShipLevel {
  int level, cannons;  // cannons: on both sides
};

struct LevelUpProgress {
  bool ready = false, max = false;
  int cannons_missing = 0, harpoons_missing = 0, below_level = 0, next_level = 1;
  int need_cannon = 1, need_harpoon = 1;
};

// --- items on ships -------------------------------------------------------------------------------
enum class ItemAction { NONE, INSTALL, REPLACE, UPGRADE, CREW, ARM, SET, RAISE, SUPPLY, REJECT, LEAVE };
inline constexpr engine::Words<ItemAction> ITEM_ACTION_WORDS{"",    "install", "replace", "upgrade", "crew", "arm",
                                                             "set", "raise",   "supply",  "reject",  "leave"};
enum class ItemWhy { NONE, ALREADY_BETTER, NO_SLOT, NOBODY_NEEDS_IT, CREW_FULL, SUPPLIES_FULL };
inline constexpr engine::Words<ItemWhy> ITEM_WHY_WORDS{"",          "already better", "no slot", "nobody needs it",
                                                       "crew full", "supplies full"};

inline constexpr int CAPTAIN = -1;  // a fighter's number where crewmates count from 0

// A gun that one fighter hands to another.
struct GunMove {
  int to = 0;
  Weapon weapon = Weapon::SWORD;
};

// What an item would do to a ship.
struct ItemPlan {
  ItemAction action = ItemAction::NONE;
  ItemWhy why = ItemWhy::NONE;
  SlotKey slot{};                              // for a gun: the first fighter's
  int new_level = 0, old_level = 0;            // old: what the ship has there; on a reject, of this kind
  engine::FixedList<int, 4> targets{};         // fighters that get the gun
  engine::FixedList<GunMove, 4> cascade{};     // the guns they held, taken on by others
  engine::FixedList<ItemRecord, 4> dropped{};  // what the ship would give up; on a reject, the item itself
};

// What an item did to a ship.
struct LootResult {
  ItemRecord item;
  ItemAction action = ItemAction::NONE;
  ItemWhy why = ItemWhy::NONE;
  SlotKey slot;
  bool applied = false, left_behind = false, leveled_up = false;
  bool is_new = false;                       // a new thing in its slot, not a better one
  int level = 1;                             // the ship's, afterwards
  int old_level = 0;                         // as in the plan
  int result_level = 0;                      // what the slot has now; of a rejected item, its own
  int count = 0;                             // how many of its kind are aboard now
  int room = 0;                              // crewmates: for how many there was room
  bool mixed = false;                        // a rejected weapon: not all that are aboard have the old level
  engine::FixedList<ItemRecord, 4> dropped;  // what the ship gives up
};

struct SlotLevel {
  SlotKey slot;
  int level = 0;
};
struct LevelChange {
  SlotKey slot;
  int old_level = 0, new_level = 0;
};
using LevelSlots = engine::FixedList<SlotLevel, 40>;
using LevelChanges = engine::FixedList<LevelChange, 40>;

// --- damage, supplies --------------------------------------------------------------------------------
struct DamageResult {
  double shield = 0.0, hull = 0.0;  // absorbed, lost
  bool sank = false, broke = false;
  double old_shield = 0.0, new_shield = 0.0;
};

enum class Refusal {
  NONE,
  DEAD,
  LOBBY,
  LOCKED,
  HOOKED,
  STORM,
  NOTHING_HELD,
  FULL,
  CAP,
  BUSY,
  UNKNOWN,
  CANCELLED,
  NO_CONNECTION
};
inline constexpr engine::Words<Refusal> REFUSAL_WORDS{"",        "dead",      "lobby",        "locked", "hooked",
                                                      "storm",   "none",      "full",         "cap",    "busy",
                                                      "unknown", "cancelled", "no_connection"};

// --- deck battles -------------------------------------------------------------------------------------
enum class BattleSide { NONE, ATTACKER, DEFENDER };

struct BattleFighter {
  int who = CAPTAIN;  // index in the ship's crew, as it stands until the battle is finished
  double hp = 0.0, hp_max = 0.0;
  Weapon weapon = Weapon::SWORD;
  int armor = 0;
};
using BattleFighters = engine::FixedList<BattleFighter, 11>;  // the captain first
struct BattleHit {
  BattleSide side = BattleSide::NONE;  // who strikes
  int from = 0, to = 0;
  double dmg = 0.0;
  bool hit = false, killed = false;
};
using BattleHits = engine::FixedList<BattleHit, 22>;

// One fight between two crews. The ships outlive it.
struct DeckBattle {
  enum class Reason { NONE, CREWLESS, NO_FIGHTERS, FIGHT };

  ShipState* attacker = nullptr;
  ShipState* defender = nullptr;
  BattleFighters attackers, defenders;
  int round = 0;
  bool done = false, finished = false;
  BattleSide winner = BattleSide::NONE;
  Reason reason = Reason::NONE;
};

namespace Rules {

// Tuning that replaces tables of kav_config for the whole program; empty unless a host fills it. A table is replaced
// whole: to change one number, copy the table first.
struct Overrides {
  std::optional<L4Rule> l4_rule;
  std::optional<double> shield_frac;
  std::optional<Harpoon> harpoon;
  std::optional<engine::ByKind<LootTable, std::array<double, 4>>> loot_tables;
  std::optional<engine::ByKind<LootTable, ByItem<int>>> loot_type_caps;
  std::optional<engine::ByKind<LootTable, int>> loot_high_caps;
  std::optional<ByItem<double>> item_weights;
  struct CrateTables {
    std::optional<LootTable> early, late;
  };
  engine::ByKind<Mode, CrateTables> crate_tables;
  std::optional<SupplyLoot> supply_loot;
  std::optional<int> shield_gain_ref_level, hull_gain_ref_level;
  std::optional<EarlyWreck> early_wreck;
};
extern const Overrides& overrides;

// Refused as long as there is a match: its rules stay what they were when it began.
bool set_overrides(const Overrides& tuning);
class Fixed {  // every match has one
 public:
  Fixed();
  ~Fixed();
  Fixed(const Fixed&) = delete;
  Fixed& operator=(const Fixed&) = delete;
};

template <class Table>
const Table& in_force(const std::optional<Table>& replacement, const Table& table) {
  return replacement ? *replacement : table;
}
inline const Harpoon& harpoon() { return in_force(overrides.harpoon, HARPOON); }

// --- the record ---------------------------------------------------------------------------------
ShipState new_ship(int id, std::string name, Controller controller);
ShipCaps caps(int level);
double shield_max_for(int level);
int add_supply(ShipState& s, Supply kind, int n = 1);  // how many were really added
int supplies_total(const ShipState& s);
int supplies_total(const ShipState& s, SupplyAction action);
bool is_afloat(const ShipState& s);       // neither eliminated nor, within this step, sunk
Fighter& fighter(ShipState& s, int who);  // CAPTAIN or a crewmate's number
const Fighter& fighter(const ShipState& s, int who);
int living_crew(const ShipState& s);
bool loses_unfought(const ShipState& s, const ShipState& to);  // a deck battle: only the other has crewmates
int weapon_level(Weapon weapon);
Weapon weapon_for_level(int level);  // sword, revolver, rifle, gold rifle
bool check_level_up(ShipState& s);
LevelUpProgress level_up_progress(const ShipState& s);
L4Rule l4_rule_of(const ShipState& s);
void recompute_best_level(ShipState& s);
void remove_dead_crew(ShipState& s);

// --- items ----------------------------------------------------------------------------------------
ItemPlan preview_item(const ShipState& s, const ItemRecord& item);
bool would_apply(const ShipState& s, const ItemRecord& item);
LootResult apply_item(ShipState& s, const ItemRecord& item);
ItemList all_items(const ShipState& s);
LevelSlots level_slots(const ShipState& s);
LevelChanges level_changes(const LevelSlots& before, const LevelSlots& after);
std::string plan_text(const ShipState& s, const ItemRecord& item, const ItemPlan& plan);
std::string result_text(const LootResult& result);

// --- loot rolls: the draws' order is part of every match ---------------------------------------------
CacheItems roll_cache(CacheKind kind, LootTable table, engine::Random& rng);
CacheItems roll_loot(LootTable table, int count, engine::Random& rng);
// The supply that a cache holds beside its items. Leaves the generator where it stands.
std::optional<Supply> extra_supply(CacheKind kind, const engine::Random& rng);
LootTable crate_table(Mode mode, int phase_index = 1);  // −1: the crates laid out at the start
// Early in a match bots win only simple guns, or the first fights would decide everything.
void cap_early_prizes(std::span<ItemRecord> items, Mode mode, double match_time, const ShipState* winner);

// --- damage, weapons, lines ---------------------------------------------------------------------------
double cannon_damage(int level, const ShipState* target = nullptr);
DamageResult damage_ship(ShipState& s, double amount);
double island_collision_damage(double impact, const ShipState* s = nullptr);
double ship_collision_damage(double impact, const ShipState& me, const ShipState& other);
bool collision_hit(ShipState& s, double amount, bool mark = false);  // true when it sank the ship
void tick_timers(ShipState& s, double dt, bool cutting = false);
void mark_combat(ShipState& s);
int loaded_cannons(const ShipState& s, Side side);  // how many
void start_cannon_reload(ShipState& s, Side side, std::size_t index);
double cannon_ready_frac(const ShipState& s, Side side, std::size_t index);
// The launcher to fire next, −1 when none may. `busy` has a bit for each launcher whose line is out.
int next_harpoon(const ShipState& s, unsigned busy = 0);
void start_harpoon_shot(ShipState& s, int launcher);
void start_harpoon_reload(ShipState& s, int launcher);
double line_hp(int level);
double cut_delay();
double reel_speed(std::span<const int> line_levels, bool victim_fleeing);
bool is_fleeing(const engine::Vec2& victim_heading, const engine::Vec2& away, int throttle);
double cut_rate(const ShipState& s);
// Wears down the weakest lines first. Each entry points at a line's strength; one brought to 0 is cut.
void apply_cut(std::span<double* const> line_hps, double rate, double dt);
double stage_speed(int level, int throttle);
double turn_rate(int level, double speed);

// --- supplies, storm, recovery ----------------------------------------------------------------------------
double supply_gain(const ShipState& s, Supply kind);
Refusal use_refusal(const ShipState& s, Supply kind);
bool can_use_supply(const ShipState& s, Supply kind);
std::optional<Supply> best_supply(const ShipState& s, SupplyAction action);
Refusal action_refusal(const ShipState& s, SupplyAction action);
std::string refusal_text(SupplyAction action, Refusal why);
std::string refusal_text(Supply kind, Refusal why);
bool start_use(ShipState& s, Supply kind);
std::optional<Supply> cancel_use(ShipState& s);
double use_progress(const ShipState& s);
SupplyUseResult tick_use(ShipState& s, double dt);
std::string use_done_text(const SupplyUseResult& result);
bool storm_damage(ShipState& s, double dps, double dt);  // true when it sank the ship
void regen(ShipState& s, double dt, bool in_storm);

// --- deck battles and strength --------------------------------------------------------------------------------
DeckBattle deck_battle_new(ShipState& attacker, ShipState& defender);
void deck_battle_open(DeckBattle& battle);  // decides it at once where only one side has crewmates
BattleHits deck_battle_round(DeckBattle& battle, engine::Random& rng);
void deck_battle_finish(DeckBattle& battle);
BattleSide deck_battle_resolve(ShipState& attacker, ShipState& defender, engine::Random& rng);
double deck_attack(const ShipState& s);
double naval_power(const ShipState& s);
double deck_power(const ShipState& s);
double power(const ShipState& s);
int threat(const ShipState& me, const ShipState& other);  // 0 weaker, 1 alike, 2 stronger
double spot_range(int spyglass_level);

}  // namespace Rules
}  // namespace kav
