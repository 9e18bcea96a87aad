#include "game/presentation/show/match_sounds.h"

#include "game/naval/show/deck_crew.h"

namespace kav {
namespace {

using engine::clamp;
using engine::lerp;
using engine::Vec3;

constexpr Vec3 ON_DECK{0.0f, 2.5f, 0.0f};
constexpr double IMPACT_LEAST = 4.0, IMPACT_FULL = 13.0, CRACKS_FROM = 0.6;
constexpr double SHIELD_HIT_FULL = 60.0, ABSORBED_HULL = 0.5;
constexpr double SHIPS_HEARD_M = 190.0;
constexpr std::size_t MOST_SHIPS = 4;
constexpr double FULL_SPEED = 13.0, LEAST_WAKE_MPS = 0.4, BOW_M = 6.0;
constexpr double OTHERS_UPGRADE_M = 160.0, LEVELS_APART_S = 0.22;

std::string_view pickup_name(int level) {
  constexpr std::array<std::string_view, 5> NAMES{"", "pickup_common", "pickup_rare", "pickup_epic",
                                                  "pickup_legendary"};
  return NAMES[static_cast<std::size_t>(clamp_level(level))];
}

bool is_kit(Supply supply) { return supply == Supply::REPAIR_SMALL || supply == Supply::REPAIR_BIG; }

}  // namespace

MatchSounds::MatchSounds(Audio& audio, Match& match) : _audio(audio), _match(match) {
  MatchEvents& events = match.events;
  events.projectile_spawned.connect(*this, [this](const Shot& shot) {
    _audio.play(shot.projectile.kind == ProjectileKind::BALL ? "cannon_fire" : "harpoon_fire", shot.projectile.pos);
  });
  events.splashed.connect(*this, [this](const Splash& splash) { _audio.play("splash", splash.pos); });
  events.ship_hit.connect<&MatchSounds::on_hit>(*this);
  events.shield_broke.connect(*this, [this](Ship& ship) { _broken = &ship; });
  events.collided.connect<&MatchSounds::on_collided>(*this);
  events.harpooned.connect(*this, [this](const Harpooned& hold) { _audio.play("harpoon_hit", hold.pos); });
  events.line_cut.connect(*this, [this](const LineCut& cut) { _audio.play("rope_cut", cut.pos); });
  events.eliminated.connect(*this,
                            [this](const Elimination& loss) { _audio.play("sink", loss.victim.position() + ON_DECK); });
  events.battle_started.connect(
      *this, [this](const Battle& battle) { _audio.play("sword_clash", battle.attacker->position() + ON_DECK); });
  events.battle_round.connect<&MatchSounds::on_round>(*this);
  events.battle_finished.connect(*this,
                                 [this](Ship& winner, Ship&) { _audio.play("cheer", winner.position() + ON_DECK); });
  events.entity_looted.connect<&MatchSounds::on_taken>(*this);
  events.supply_full.connect(*this, [this](const LootEntity&, Ship& ship) {
    if (is_followed(ship)) _audio.play("supply_denied");
  });
  events.supply_refused.connect(*this, [this](const SupplyRefusal& refusal) {
    if (is_followed(refusal.ship)) _audio.play("supply_denied");
  });
  events.supply_used.connect<&MatchSounds::on_supply>(*this);
  events.upgraded.connect<&MatchSounds::on_upgraded>(*this);
  events.leveled_up.connect(*this, [this](Ship& ship, int level) {
    if (is_followed(ship)) _audio.play(level >= 4 ? "level_up_legendary" : "level_up");
  });
  events.closing.connect(*this, [this](bool begins) {
    if (begins) _audio.play("storm_warning");
  });
}

Audio::Place MatchSounds::at(const Ship& ship) const {
  return is_followed(ship) ? Audio::Place() : ship.position() + ON_DECK;
}

// --- fights
// ------------------------------------------------------------------------------------------------------------

void MatchSounds::on_hit(const Hit& hit) {
  if (std::exchange(_broken, nullptr) == &hit.target) {
    const bool own = is_followed(hit.target) || (hit.attacker && is_followed(*hit.attacker));
    _audio.play("shield_break", own ? Audio::Place() : hit.pos, is_followed(hit.target) ? 0.0 : -3.0);
  } else if (hit.shield > 0.0) {
    _audio.play("shield_hit", hit.pos, lerp(-6.0, 1.0, std::sqrt(clamp(hit.shield / SHIELD_HIT_FULL, 0.0, 1.0))));
  }
  if (hit.shield > 0.0 && hit.hull <= ABSORBED_HULL) return;
  _audio.play("hull_hit", hit.pos);
  _audio.play("wood_crack", hit.pos, -3.0);
}

// A ram is told for each of the two ships.
void MatchSounds::on_collided(const Impact& impact) {
  if (impact.other && impact.ship.id() > impact.other->id()) return;
  const double force = clamp((impact.speed - IMPACT_LEAST) / (IMPACT_FULL - IMPACT_LEAST), 0.0, 1.0);
  _audio.play(impact.other ? "collide_ship" : "collide_island", impact.pos, lerp(-9.0, 2.0, force));
  if (force >= CRACKS_FROM) _audio.play_delayed("wood_crack", impact.pos, 0.06, -5.0);
}

// Each weapon by its own sound, as long as one can tell them apart.
void MatchSounds::on_round(const Battle& battle) {
  constexpr std::size_t MOST_WEAPONS = 3;
  constexpr std::array<std::string_view, 4> WEAPONS{"sword_clash", "revolver", "rifle", "rifle"};
  const BattleHits& hits = battle.last_round;
  for (std::size_t i = 0; i < hits.size(); ++i) {
    const bool attacks = hits[i].side == BattleSide::ATTACKER;
    const Vec3 from = (attacks ? battle.attacker : battle.defender)->position() + ON_DECK;
    const Vec3 to = (attacks ? battle.defender : battle.attacker)->position() + ON_DECK;
    const BattleFighters& own = attacks ? battle.deck.attackers : battle.deck.defenders;
    const Weapon weapon = own[static_cast<std::size_t>(hits[i].from)].weapon;
    if (i < MOST_WEAPONS) _audio.play_delayed(WEAPONS[index_of(weapon)], from, blow_begins(i, hits.size()), -3.0);
    if (i == 0 && hits[i].hit) _audio.play_delayed("crew_hurt", to, blow_lands(i, hits.size()), -4.0);
    if (hits[i].killed) _audio.play_delayed("crew_down", to, blow_lands(i, hits.size()));
  }
}

// --- loot and supplies
// ---------------------------------------------------------------------------------------------------

void MatchSounds::on_taken(const LootEntity& entity, Ship*) {
  const std::string_view pickup = entity.supply ? "supply_pickup" : pickup_name(entity.best_level);
  if (entity.kind == LootKind::BARREL) return _audio.play(pickup, entity.pos);
  _audio.play("loot_open", entity.pos);
  _audio.play(pickup, entity.pos, -3.0);
  if (entity.kind == LootKind::CACHE) _audio.play_delayed("chest_poof", entity.pos + Vec3(0.0f, 1.0f, 0.0f), 0.6, -1.0);
}

void MatchSounds::on_supply(Ship& ship, const SupplyUseResult& use) {
  const bool kit = is_kit(use.kind);
  const std::string_view name = use.phase == UsePhase::START  ? (kit ? "kit_start" : "keg_start")
                                : use.phase == UsePhase::DONE ? (kit ? "kit_done" : "keg_done")
                                                              : (kit ? "kit_cancel" : "keg_cancel");
  _audio.play(name, at(ship), is_followed(ship) ? 0.0 : -3.0);
}

void MatchSounds::on_upgraded(const Upgrade& upgrade) {
  constexpr std::array<std::string_view, 5> NAMES{"", "upgrade_1", "upgrade_2", "upgrade_3", "upgrade_4"};
  const int level = clamp_level(upgrade.item.level);
  const std::string_view name = NAMES[static_cast<std::size_t>(level)];
  if (is_followed(upgrade.ship)) return _audio.play_delayed(name, {}, (level - 1) * LEVELS_APART_S);
  const double away = engine::distance(upgrade.ship.pos2(), _match.sim.view.focus_pos());
  if (away <= OTHERS_UPGRADE_M) _audio.play(name, upgrade.ship.position() + ON_DECK, -6.0);
}

// --- what lasts
// -------------------------------------------------------------------------------------------------------------

void MatchSounds::frame() {
  for (const LinePair& pair : _match.combat.pairs()) {
    if (pair.reel > 0.0)
      _audio.keep("rope_reel", "rope_reel", (pair.attacker->position() + pair.victim->position()) * 0.5f);
  }
  const Ship* const own = _match.sim.view.focus_ship();
  if (own && own->afloat() && own->state.use_kind) {
    const bool kit = is_kit(*own->state.use_kind);
    _audio.keep(kit ? "use_kit" : "use_keg", kit ? "kit_loop" : "keg_loop");
  }
  sound_ships();
}

void MatchSounds::sound_ships() {
  const engine::Vec2 middle = _match.sim.view.focus_pos();
  _match.sim.ships_near_into(middle, SHIPS_HEARD_M, _near);
  std::ranges::sort(_near, {}, [&](const Ship* ship) { return engine::length_squared(ship->pos2() - middle); });
  if (_near.size() > MOST_SHIPS) _near.resize(MOST_SHIPS);
  for (const Ship* ship : _near) {
    const double way = clamp(std::abs(ship->speed) / FULL_SPEED, 0.0, 1.0);
    std::array<char, 8> key{'c'};
    const auto end = fmt::format_to_n(key.data() + 1, key.size() - 1, "{}", ship->id()).out;
    const auto length = static_cast<std::size_t>(end - key.data());
    const double creak = clamp(0.7 * way + 0.3 * way * std::abs(ship->rudder) + 0.15, 0.0, 1.0);
    _audio.keep({key.data(), length}, "ship_creak", ship->position() + ON_DECK, lerp(-12.0, -2.0, creak));
    if (std::abs(ship->speed) < LEAST_WAKE_MPS) continue;
    key[0] = 'w';
    _audio.keep({key.data(), length}, "ship_wake",
                ship->position() + engine::on_sea(ship->heading() * static_cast<float>(BOW_M)),
                lerp(-32.0, 0.0, std::sqrt(way)), lerp(0.85, 1.12, way));
  }
}

}  // namespace kav
