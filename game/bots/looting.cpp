/*
 * Picks the loot that promises most for its distance, claims it and steers the captain there. go
 * runs at each decision: it first drops loot that is gone, taken by another or too near the storm,
 * then searches again when the rescan time is up, and at last lies beside a cache or sails through
 * what floats. The claim in the loot and b.loot belong together, so both change only in choose and
 * release. Loot that takes too long is ignored for a while.
 */
#include "game/bots/looting.h"

#include "game/rules/kav_rules.h"

namespace kav::bots {

using engine::Vec2;

namespace {

constexpr std::size_t ROOM_FOR_LOOT = 1024;
constexpr double SLOW_DOWN_M = 60.0;                      // before something that floats
constexpr double AHEAD_COS = 0.7;                         // within some 45° of the bow
constexpr double AT_CACHE_S = 10.0, AT_FLOATING_S = 2.0;  // that taking it costs

}  // namespace

Looting::Looting(Guild& guild, Helm& helm) : _guild(guild), _helm(helm) { _near.reserve(ROOM_FOR_LOOT); }

bool Looting::go(Brain& b, double interval, Urgency urgency) {
  const bool has_enough = b.character.passive && b.ship.state.items_collected >= _guild.tuning.looting.passive_items;
  // release also clears rescan_in, so a captain who loses his loot looks for other loot at once.
  // One who had none returns early from release and waits out his rescan time.
  if (has_enough || !keeps(b, urgency)) release(b);
  if (has_enough) return false;

  b.rescan_in -= interval;
  if (b.rescan_in <= 0.0) choose(b, urgency);
  const LootEntity* entity = _guild.loot.entity(b.loot);
  if (!entity) return false;
  return entity->kind == LootKind::CACHE ? visit(b, *entity, interval) : sail_through(b, *entity, interval);
}

// --- claims ---------------------------------------------------------------------------------------------

bool Looting::is_claimed_by_other(const Brain& b, const LootEntity& entity) const {
  if (entity.claimed_by < 0 || entity.claimed_by == b.ship.id()) return false;
  // The claim of a sunken ship no longer counts.
  return _guild.sim.ship_by_id(entity.claimed_by)->afloat();
}

bool Looting::keeps(const Brain& b, Urgency urgency) const {
  const LootEntity* entity = _guild.loot.entity(b.loot);
  if (!entity || is_claimed_by_other(b, *entity)) return false;
  // Under the storm's pressure the loot has to lie inside the next circle by half the margin: with
  // a radius of 300 and a margin of 40, within 280 m of its centre.
  return urgency == Urgency::NONE || !is_outside_next(_guild, entity->pos2(), 0.5 * storm_margin(_guild));
}

void Looting::release(Brain& b) {
  if (b.loot == 0) return;
  const LootEntity* entity = _guild.loot.entity(b.loot);
  // Only his own claim is lifted; another ship may hold it by now.
  if (entity && entity->claimed_by == b.ship.id()) _guild.loot.claim(b.loot, -1);
  b.loot = 0;
  b.waited_s = b.beside_s = b.rescan_in = 0.0;
}

// For a while.
void Looting::give_up(Brain& b) {
  const double until = _guild.now + _guild.tuning.looting.ignore_s;
  if (b.ignored.full()) b.ignored.remove(0);
  // Has to come before release, which forgets the loot's id.
  b.ignored.push_back({b.loot, until});
  release(b);
}

bool Looting::is_ignored(const Brain& b, int id) const {
  return std::ranges::any_of(b.ignored, [&](const Ignored& i) { return i.loot == id && _guild.now < i.until; });
}

// --- getting it -----------------------------------------------------------------------------------------

// A cache opens to a ship that lies beside it for a moment.
bool Looting::visit(Brain& b, const LootEntity& cache, double interval) {
  b.activity = Activity::LOOT;
  if (engine::distance(cache.pos2(), b.ship.pos2()) > _guild.tuning.looting.arrive_m) {
    _helm.moor_at(b, cache.island, cache.pos2(), b.character.passive ? 2 : 3);
    return true;
  }
  _helm.heave_to(b);
  // Lookout::waits_for_loot takes any time above 0 as lying beside a cache, so this may only grow
  // after arrival.
  b.waited_s += interval;
  if (b.waited_s > _guild.tuning.looting.wait_s) give_up(b);
  return true;
}

// Crates and barrels are taken by touching them.
bool Looting::sail_through(Brain& b, const LootEntity& floating, double interval) {
  b.activity = floating.kind == LootKind::CRATE ? Activity::CRATE : Activity::LOOT;
  const double distance = engine::distance(floating.pos2(), b.ship.pos2());
  if (distance < SLOW_DOWN_M) b.beside_s += interval;
  if (b.beside_s > _guild.tuning.looting.sail_through_s) {
    give_up(b);
    return false;
  }
  // Only a slow ship turns sharply enough for what lies abeam; a faster one would circle it for ever.
  const bool ahead = glm::dot(b.ship.heading(), floating.pos2() - b.ship.pos2()) > AHEAD_COS * distance;
  _helm.sail_to(b, floating.pos2(), distance > SLOW_DOWN_M ? 3 : ahead ? 2 : 1);
  return true;
}

// --- choosing -------------------------------------------------------------------------------------------

void Looting::choose(Brain& b, Urgency urgency) {
  const Tuning::Looting& tuning = _guild.tuning.looting;
  const LootEntity* best = nullptr;
  double best_score = 0.0;
  // One search with the larger radius serves all kinds; is_in_reach then narrows it for caches.
  _guild.loot.entities_near(b.ship.pos2(), std::max(BOT.loot_search_r, BOT.crate_search_r), _near);
  for (const int id : _near) {
    const LootEntity& entity = *_guild.loot.entity(id);
    const double distance = engine::distance(entity.pos2(), b.ship.pos2());
    if (!is_in_reach(b, entity, distance)) continue;
    // With keep_factor 1.2 and a bias of 20 m, the loot he is after at 124 m scores like an equal
    // one at 100 m: 1.2 / 144 = 1 / 120. So he doesn't swing to and fro between two of a kind.
    const double nearness = (id == b.loot ? tuning.keep_factor : 1.0) / (distance + tuning.distance_bias_m);
    // Most lose by this, before the dear questions.
    if (most_worth(b, entity) * nearness <= best_score) continue;
    if (is_claimed_by_other(b, entity) || is_ignored(b, id) || !leaves_time(b, entity, distance, urgency)) continue;
    const double score = worth(b, entity) * nearness;
    if (score <= best_score) continue;
    best = &entity;
    best_score = score;
  }
  if (best && best->id != b.loot) {
    // The old claim goes first, since release clears b.loot and rescan_in, which are set anew
    // below.
    release(b);
    b.loot = best->id;
    _guild.loot.claim(best->id, b.ship.id());
  }
  b.rescan_in = tuning.rescan_s * _guild.rng.real(0.8, 1.2);  // so that not all look in the same step
}

bool Looting::is_in_reach(const Brain& b, const LootEntity& entity, double distance) const {
  const Tuning::Looting& tuning = _guild.tuning.looting;
  switch (entity.kind) {
    case LootKind::CACHE:
      return distance <= (b.character.passive
                              ? tuning.passive_r
                              : BOT.loot_search_r * engine::lerp(tuning.reach_by_greed[0], tuning.reach_by_greed[1],
                                                                 b.character.greed));
    case LootKind::CRATE:
      return !b.character.passive;
    case LootKind::BARREL:
      return !entity.ignores(b.ship.id());
  }
  return false;
}

// Whether the captain gets there, takes it and is back in the circle before the wall has passed.
bool Looting::leaves_time(const Brain& b, const LootEntity& entity, double distance, Urgency urgency) const {
  if (!_guild.storm.enabled()) return true;
  const Tuning::Storm& tuning = _guild.tuning.storm;
  const Vec2 pos = entity.pos2();
  if (_guild.storm.is_inside_storm(pos)) return false;
  if (urgency != Urgency::NONE && is_outside_next(_guild, pos, 0.5 * storm_margin(_guild))) return false;
  const double back = seconds_to_shelter(_guild, pos);
  if (back <= 0.0) return true;

  const double hull_at_risk = b.ship.state.hull_hp * tuning.greedy_hull * b.character.greed;
  // How long he is ready to sail in the storm. With 200 hull, greedy_hull 0.3 and greed 0.5 he
  // risks 30, which at 5 damage a second lasts 6 s, unless greedy_s is shorter. The 0.5 avoids a
  // division by 0 where the storm does no damage.
  const double in_storm = std::min(tuning.greedy_s, hull_at_risk / std::max(0.5, _guild.storm.damage_per_second()));
  const double taking = entity.kind == LootKind::CACHE ? AT_CACHE_S : AT_FLOATING_S;
  // For 120 m at 6 m/s, 10 s at a cache, 15 s back, 5 s of slack and 8 s in the storm, the wall
  // has to be at least 20 + 10 + 15 + 5 - 8 = 42 s away.
  const double trip = distance / tuning.cruise_mps + taking + back + tuning.loot_slack_s - in_storm;
  return seconds_to_wall(_guild, pos) >= trip;
}

// --- what it is worth -----------------------------------------------------------------------------------

double Looting::worth(const Brain& b, LootKind kind, int level, double useful, double total) const {
  const Tuning::Looting& tuning = _guild.tuning.looting;
  const double rarity = rarity_for_level(level);
  switch (kind) {
    case LootKind::CACHE:
      return tuning.cache * (1.0 + tuning.cache_rarity * rarity) * std::max(1.0, useful);
    case LootKind::CRATE:
      // Each crate taken makes the next less tempting: with crate_habit 0.25 the fifth is worth
      // half of the first, 1 / (1 + 0.25 * 4).
      return tuning.crate / (1.0 + tuning.crate_habit * b.crates_taken) * at_level(tuning.crate_level, level) *
             engine::lerp(tuning.crate_useless, 1.0, useful / std::max(1.0, total));
    case LootKind::BARREL:
      return tuning.barrel * (1.0 + tuning.barrel_rarity * rarity) * useful;
  }
  return 0.0;
}

// If all of it helped.
double Looting::most_worth(const Brain& b, const LootEntity& entity) const {
  // Has to be at least what worth gives, or choose would drop the best loot unasked. So each item
  // counts in full, the level is the highest and the kit bonus is whole.
  const double items = static_cast<double>(entity.items.size());
  return worth(b, entity.kind, entity.best_level, items, items) * (1.0 + _guild.tuning.looting.missing_kit);
}

double Looting::worth(const Brain& b, const LootEntity& entity) const {
  double useful = 0.0, total = 0.0;
  int level = 1;
  for (const ItemRecord& item : entity.items) {
    const double weight = is_supply(item.type) ? _guild.tuning.looting.supply_weight : 1.0;
    total += weight;
    // What a cache holds shows only when it opens.
    if (entity.kind != LootKind::CACHE && !Rules::would_apply(b.ship.state, item)) continue;
    useful += weight;
    level = std::max<int>(level, item.level);
  }
  // Without a useful item the answer is 0, which also spares kit_bonus an entity without items,
  // where its share would be 0 / 0.
  return useful > 0.0 ? worth(b, entity.kind, level, useful, total) * kit_bonus(b.ship.state, entity) : 0.0;
}

// A damaged ship longs for the repair kits that it lacks.
double Looting::kit_bonus(const ShipState& s, const LootEntity& entity) const {
  if (s.hull_hp >= _guild.tuning.looting.damaged_hull * s.hull_max) return 1.0;
  const auto is_missing_kit = [&](const ItemRecord& item) {
    if (!is_supply(item.type)) return false;
    const std::size_t kind = index_of(supply_of(item.type));
    return SUPPLIES[kind].bar == Bar::HULL && s.supplies[kind] < SUPPLIES[kind].stack;
  };
  const double share = static_cast<double>(std::ranges::count_if(entity.items, is_missing_kit)) / entity.items.size();
  // One missing kit among four items, with missing_kit 1.0, gives 1.25.
  return 1.0 + _guild.tuning.looting.missing_kit * share;
}

}  // namespace kav::bots
