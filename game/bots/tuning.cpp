// Shares named _from and those of the calendars are of the storm's whole time: 54 minutes in a battle royale, 15 in
// a quick match. A ratio compares another ship's power with the captain's own. "hull" is a share of the whole hull.
#include "game/bots/tuning.h"

namespace kav::bots {

namespace {

constexpr double NEVER = 2.0;

}  // namespace

const Tuning TUNING{
    .battle_royale =
        {
            // looter, hunter, coward, balanced
            .skirmish_from = {NEVER, 0.09, NEVER, NEVER},  // against weak ships of level 1
            .hunt_from = {0.58, 0.26, 0.7, 0.48},          // against all that are weaker
            .skirmish_level2_from = 0.11,                  // and of level 2
            .duels = {0.66, 0.9},      // against equals: each captain begins at a moment of his own in here
            .late_from = 0.88,         // nobody flees any more, and everybody hunts
            .skirmish_rest_s = 300.0,  // after a kill
            .skirmish_level2_ratio = 0.8,
            .skirmish_level2_harpoons = false,
        },
    .quick =
        {
            .skirmish_from = {NEVER, 0.27, NEVER, 0.3},
            .hunt_from = {0.6, 0.36, 0.84, 0.5},
            .skirmish_level2_from = 0.27,
            .duels = {NEVER, NEVER},
            .late_from = 0.75,
            .skirmish_rest_s = 120.0,
            .skirmish_level2_ratio = 0.9,
            .skirmish_level2_harpoons = true,
        },
    .traits = {{
        // Factors on the radii in BOT; prey up to this ratio; fear from this ratio on; added greed.
        {.hunt_r = 0.55, .flee_r = 1.1, .hunt_ratio = 0.65, .flee_ratio = 1.3, .greed = 0.15},  // looter
        {.hunt_r = 1.4, .flee_r = 0.7, .hunt_ratio = 0.95, .flee_ratio = 1.7, .greed = -0.2},   // hunter
        {.hunt_r = 0.4, .flee_r = 1.5, .hunt_ratio = 0.5, .flee_ratio = 1.2, .greed = 0.1},     // coward
        {.hunt_r = 1.0, .flee_r = 1.0, .hunt_ratio = 0.8, .flee_ratio = 1.4, .greed = 0.0},     // balanced
    }},
    .attention =
        {
            .sight_gap_s = 1.5,   // a ship out of sight for longer has to be noticed anew
            .retaliate_s = 14.0,  // an attack is answered for so long
            .ram_damage = 25.0,   // from this on a ram is an attack
        },
    .hunt =
        {
            .least_hull = 0.35,  // with less nobody begins a fight
            .give_up_s = 75.0,   // a chase that hasn't come progress_m nearer for so long is dropped
            .progress_m = 15.0,
            // Factors on radius and ratio at the storm's start; they rise to 1 until the late phase.
            .early_r = 0.5,
            .early_ratio = 0.7,
            .level2_hunter_r = 1.25,  // factor, from ship level 2 on
            .skirmish_ratio = 0.6,    // at most
            .duel_r = 700.0,          // at least, and so is the ratio
            .duel_ratio = 1.0,
            .duel_rest_s = 60.0,  // after a kill
            .endgame_rest_s = 60.0,
            .duel_all_afloat = 6,  // with so few left everybody duels
            .busy_s = 6.0,         // a ship that fought so lately is left to whoever fights it
            .late_r = 600.0,       // at least, and so is the ratio
            .late_ratio = 1.0,
            .practice_after_s = 240.0,  // when the hunter of a practice match begins at the latest
            .roam_r = 1500.0,           // in which an idle hunter knows of prey
        },
    .prey =
        {
            // What makes one ship a better prey than another. The present one has a lead, or hunters would dither.
            .weakness = 2.0,
            .distance = 1.0,
            .level = 0.4,
            .damage = 1.0,
            .current = 0.8,
        },
    .flight =
        {
            .weak_hull = 0.25,  // with less, ships from weak_ratio on are feared
            .weak_ratio = 0.8,
            .close_r = 160.0,            // so near a feared ship is fled from at once
            .close_while_waiting = 0.6,  // factor, for who waits beside a cache
            .closing_mps = 5.0,          // farther away it must come at the captain, and so fast
            .aim_deg = 25.0,             // off its bow
            .commit_s = 10.0,            // a flight lasts at least so long
            .keep_r = 1.15,              // and goes on this much farther, while the ship follows at keep_mps
            .keep_mps = 1.0,
            .leg_m = 300.0,
            .circle_edge_m = 300.0,  // so near to an edge the flight bends inward
            .map_edge_m = 450.0,
        },
    .broadside =
        {
            .bend_deg = 50.0,  // off the beam course, to get back into the ring
            .chase_deg = 70.0,
            .chase_m = 150.0,   // outside the ring
            .final_pull = 0.6,  // toward the circle, when the last fight is fought in the storm
            .leg_m = 160.0,
        },
    .harpoon =
        {
            .sink_s = 14.0,               // what the guns sink sooner isn't worth a boarding
            .gap_m = {24.0, 34.0},        // between the hulls, at the first shot
            .again_gap_m = {16.0, 60.0},  // for a prey that got loose less than again_s ago
            .ring_m = {40.0, 50.0},       // to wait in while no harpoon is ready
            .again_ring_m = {24.0, 38.0},
            .again_s = 15.0,
            // While he reels, a captain fires only with little hull left, late in the storm's time, or when he is
            // shot at and has no guns so good that they would sink the prize.
            .fire_below_hull = 0.5,
            .fire_from = 0.88,
            .answer_up_to_cannon = 3,
        },
    .hooked =
        {
            .choose_every_s = 1.5,
            .board_chance = 0.55,      // to win on deck: enough to want the boarding
            .last_board_chance = 0.3,  // and enough when nothing else helps
            .cut_share = {0.6, 0.95},  // of the time left that cutting may take, by skill
            .cut_reserve_s = 0.5,
            .gun_share = 1.0,          // of the own sinking time that sinking the enemy may take
            .presence_of_mind = 0.25,  // added to the skill, the chance to keep a cool head
            .run_m = 200.0,
        },
    .supplies =
        {
            .calm_s = 4.0,  // since the last fight: time for a shield
            .calm_repair_s = 10.0,
            .kit_hull = 0.55,    // a big kit is too good for less damage
            .lull_s = 3.0,       // what a use may take in a fight, with nobody in range
            .fight_hull = 0.45,  // with less hull it may take fight_s, and got_away_s later any time
            .fight_s = 4.0,
            .got_away_s = 3.0,
            .reload_hull = 0.4,  // with less, even an enemy in range leaves time while the guns reload
            .reload_s = 3.0,
            .hold_fire_s = 1.0,  // a shot would break off a use that is nearly done
        },
    .looting =
        {
            .rescan_s = 1.5,
            .wait_s = 7.0,           // at a cache that doesn't open
            .sail_through_s = 15.0,  // near something that floats and can't be caught
            .ignore_s = 40.0,
            .arrive_m = 46.0,
            .distance_bias_m = 140.0,  // nearness matters less close by
            .keep_factor = 1.3,        // for what the captain is on his way to
            .reach_by_greed = {0.7, 1.2},
            // Worth of a cache for each item and rarity, of a crate by its level, of a barrel for its item.
            .cache = 1.0,
            .cache_rarity = 0.45,
            .crate = 7.0,
            .crate_habit = 1.5,     // each crate taken makes the next one less attractive
            .crate_useless = 0.35,  // share of the worth that is left when nothing in it helps
            .crate_level = {0.0, 0.6, 0.8, 1.0, 1.15},
            .barrel = 1.4,
            .barrel_rarity = 0.5,
            .supply_weight = 0.5,  // beside other items
            .missing_kit = 0.5,    // added for repair kits, when the ship lacks them and has less than damaged_hull
            .damaged_hull = 0.75,
            .passive_r = 350.0,
            .passive_items = 8,
        },
    .storm =
        {
            .cruise_mps = 11.5,
            .urgent_s = 15.0,              // to spare when everything else has to wait
            .early_by_greed = {1.6, 0.6},  // factor on BOT.rotate_early_s
            .loot_slack_s = 20.0,
            .greedy_hull = 0.12,  // what the greediest captain lets the storm take for loot,
            .greedy_s = 40.0,     // and for how long
        },
    .idling =
        {
            .crowding = 3.0,  // how much farther a captain goes for each one who camps there already
            .roam_m = 1600.0,
            .camp_s = {45.0, 90.0},
            .roam_s = {15.0, 30.0},
        },
    .helm =
        {
            .look_ahead_m = 240.0,
            .island_gap_m = 12.0,
            .arrive_mps = 3.0,  // at a shore or a hull
            .shore_gap_m = 5.0,
            .mooring_gap_m = 5.0,
            .hulls_m = 110.0,  // ships so near, or met within hulls_s, are braked for
            .hulls_s = 6.0,
            .dodge_rudder = 0.7,
            .back_s = 2.6,  // a stuck ship goes astern, then ahead
            .turn_s = 2.2,
        },
};

double Calendar::first_fight() const { return std::min(std::ranges::min(skirmish_from), std::ranges::min(hunt_from)); }

}  // namespace kav::bots
