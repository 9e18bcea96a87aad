// How the bot captains play: the numbers that are a matter of taste, by subject. What each of them does stands
// beside its value in tuning.cpp.
//
// Every match has a copy of its own, so a test or an experiment can play with other values; they count from the
// next decision on. What captains are drawn from stands in BOT in kav_config.
#pragma once

#include "game/bots/character.h"
#include "game/rules/kav_config.h"

namespace kav::bots {

// When the bots of a mode turn on each other.
struct Calendar {
  ByPersonality<double> skirmish_from, hunt_from;
  double skirmish_level2_from;
  Range duels;
  double late_from;

  double skirmish_rest_s;
  double skirmish_level2_ratio;
  bool skirmish_level2_harpoons;

  double first_fight() const;
};

// What a personality makes of a captain.
struct Traits {
  double hunt_r, flee_r, hunt_ratio, flee_ratio, greed;
};

struct Tuning {
  Calendar battle_royale, quick;
  const Calendar& calendar(Mode mode) const { return mode == Mode::QUICK ? quick : battle_royale; }

  ByPersonality<Traits> traits;

  struct Attention {
    double sight_gap_s, retaliate_s, ram_damage;
  } attention;

  struct Hunt {
    double least_hull, give_up_s, progress_m;
    double early_r, early_ratio, level2_hunter_r;
    double skirmish_ratio;
    double duel_r, duel_ratio, duel_rest_s, endgame_rest_s;
    int duel_all_afloat;
    double busy_s;
    double late_r, late_ratio;
    double practice_after_s;
    double roam_r;
  } hunt;

  struct Prey {
    double weakness, distance, level, damage, current;
  } prey;

  struct Flight {
    double weak_hull, weak_ratio;
    double close_r, close_while_waiting;
    double closing_mps, aim_deg;
    double commit_s, keep_r, keep_mps;
    double leg_m, circle_edge_m, map_edge_m;
  } flight;

  struct Broadside {
    double bend_deg, chase_deg, chase_m;
    double final_pull, leg_m;
  } broadside;

  struct Harpoon {
    double sink_s;
    Range gap_m, again_gap_m;
    Range ring_m, again_ring_m;
    double again_s;
    double fire_below_hull, fire_from;
    int answer_up_to_cannon;
  } harpoon;

  struct Hooked {
    double choose_every_s;
    double board_chance, last_board_chance;
    Range cut_share;
    double cut_reserve_s, gun_share;
    double presence_of_mind;
    double run_m;
  } hooked;

  struct Supplies {
    double calm_s, calm_repair_s, kit_hull;
    double lull_s, fight_hull, fight_s, got_away_s;
    double reload_hull, reload_s;
    double hold_fire_s;
  } supplies;

  struct Looting {
    double rescan_s, wait_s, sail_through_s, ignore_s;
    double arrive_m, distance_bias_m, keep_factor;
    Range reach_by_greed;
    double cache, cache_rarity;
    double crate, crate_habit, crate_useless;
    ByLevel<double> crate_level;
    double barrel, barrel_rarity;
    double supply_weight, missing_kit, damaged_hull;
    double passive_r;
    int passive_items;
  } looting;

  struct Storm {
    double cruise_mps, urgent_s;
    Range early_by_greed;
    double loot_slack_s, greedy_hull, greedy_s;
  } storm;

  struct Idling {
    double crowding, roam_m;
    Range camp_s, roam_s;
  } idling;

  struct Helm {
    double look_ahead_m, island_gap_m;
    double arrive_mps, shore_gap_m, mooring_gap_m;
    double hulls_m, hulls_s, dodge_rudder;
    double back_s, turn_s;
  } helm;
};
extern const Tuning TUNING;

}  // namespace kav::bots
