#include "game/stage/show/match_sounds.h"

#include "game/naval/show/deck_crew.h"
#include "game/world/show/huts.h"

namespace kav {
namespace {

using engine::clamp;
using engine::Vec3;

constexpr Vec3 ON_DECK{0.0f, 2.5f, 0.0f};
constexpr double OWN_HIT_DB = 5.0;                       // what strikes the followed ship is louder than her own guns
constexpr double HEAVY_HIT = 30.0, BADLY_HURT_F = 0.35;  // damage; of the hull
constexpr double LEAST_WAKE_MPS = 0.4;
constexpr double STORM_MUSIC_F = 0.5, COMBAT_MUSIC_S = 8.0;

std::string_view pickup_name(int level) {
  constexpr std::array<std::string_view, 5> NAMES{"", "pickup_common", "pickup_rare", "pickup_epic",
                                                  "pickup_legendary"};
  return NAMES[static_cast<std::size_t>(clamp_level(level))];
}

// A loop's key that belongs to one ship, without allocating.
class ShipKey {
 public:
  ShipKey(char what, const Ship& ship) {
    _text[0] = what;
    _end = fmt::format_to_n(_text.data() + 1, _text.size() - 1, "{}", ship.id()).out;
  }
  operator std::string_view() const { return {_text.data(), static_cast<std::size_t>(_end - _text.data())}; }

 private:
  std::array<char, 12> _text{};
  char* _end;
};

bool is_kit(Supply supply) { return supply == Supply::REPAIR_SMALL || supply == Supply::REPAIR_BIG; }

}  // namespace

MusicState music_of(Flow flow, const Match* match, double storm) {
  if (flow < Flow::COUNTDOWN) return MusicState::TITLE;
  if (flow == Flow::COUNTDOWN) return MusicState::CALM;
  const Sim& sim = match->sim;
  if (sim.mode_cfg().tutorial && flow == Flow::RESULTS) return MusicState::CALM;  // nobody has won or lost
  if (flow == Flow::RESULTS) return sim.referee.winner() == sim.player() ? MusicState::VICTORY : MusicState::DEFEAT;
  if (storm > STORM_MUSIC_F) return MusicState::STORM;
  const Ship* const ship = sim.view.focus_ship();
  const bool fights =
      ship && ship->afloat() && (ship->state.combat_timer < COMBAT_MUSIC_S || match->boarding.is_active(*ship));
  return fights ? MusicState::COMBAT : MusicState::CALM;
}

MatchSounds::MatchSounds(Audio& audio, Match& match, const FlowState& flow)
    : _audio(audio),
      _settings(audio.settings()),
      _match(match),
      _flow(flow),
      _leveled_at(match.sim.ships().size(), -engine::INF) {
  MatchEvents& events = match.events;
  events.projectile_spawned.connect(*this, [this](const Shot& shot) {
    const bool is_ball = shot.projectile.kind == ProjectileKind::BALL;
    play_on(shot.ship, is_ball ? "cannon_fire" : "harpoon_fire", shot.projectile.pos);
  });
  events.splashed.connect(*this, [this](const Splash& splash) {
    if (splash.projectile.kind == ProjectileKind::BALL) _audio.play("splash", splash.pos);
  });
  events.ship_hit.connect<&MatchSounds::on_hit>(*this);
  events.lobby_hit.connect<&MatchSounds::on_lobby_hit>(*this);
  events.shield_broke.connect(*this, [this](Ship& ship) { _breaks.push_back({&ship, nullptr}); });
  events.collided.connect<&MatchSounds::on_collided>(*this);
  events.harpooned.connect(*this, [this](const Harpooned& hold) { _audio.play("harpoon_hit", hold.pos); });
  events.line_cut.connect(*this, [this](const LineCut& cut) { _audio.play("rope_cut", cut.pos); });
  events.eliminated.connect(*this, [this](const Elimination& loss) {
    if (_match.sim.seats.is_known(loss.victim)) _audio.play("sink", loss.victim.position() + ON_DECK);
  });
  // What is decided at once happens out of the player's sight, and nobody hears it either.
  events.battle_started.connect(*this, [this](const Battle& battle) {
    if (battle.timed) _audio.play("sword_clash", battle.attacker->position() + ON_DECK);
  });
  events.battle_round.connect<&MatchSounds::on_round>(*this);
  events.battle_finished.connect(*this, [this](Ship& winner, Ship&) {
    const Battle* const battle = _match.boarding.battle_of(winner);
    if (battle && battle->timed) _audio.play("cheer", winner.position() + ON_DECK);
  });

  // The match goes on behind its results, where one hears the sea and its guns. What tells a captain how he fares is
  // silent there: whoever has lost would take the victor's loot for his own.
  const auto in_match = [this](auto hear) {
    return [this, hear](auto&&... news) {
      if (_flow.in_match()) (this->*hear)(news...);
    };
  };
  events.looted.connect(*this, in_match(&MatchSounds::on_looted));
  events.entity_looted.connect(*this, in_match(&MatchSounds::on_taken));
  events.supply_full.connect(*this, in_match(&MatchSounds::on_full));
  events.supply_refused.connect(*this, in_match(&MatchSounds::on_refused));
  events.supply_used.connect(*this, in_match(&MatchSounds::on_supply));
  events.upgraded.connect(*this, in_match(&MatchSounds::on_upgraded));
  events.leveled_up.connect(*this, in_match(&MatchSounds::on_level));
  events.closing.connect(*this, in_match(&MatchSounds::on_closing));
  events.phase_changed.connect(*this, in_match(&MatchSounds::on_phase));
}

Audio::Place MatchSounds::at(const Ship& ship) const {
  return is_followed(&ship) ? Audio::Place() : ship.position() + ON_DECK;
}

// In a great battle the followed ship's guns and wounds don't wait for what happens to others.
void MatchSounds::play_on(const Ship& ship, std::string_view name, const Vec3& pos, double db) {
  is_followed(&ship) ? _audio.play_at_once(name, pos, db) : _audio.play(name, pos, db);
}

// --- fights ----------------------------------------------------------------------------------------------

// What a shield takes whole leaves the hull silent.
void MatchSounds::on_hit(const Hit& hit) {
  const SoundSettings::Shield& shield = _settings.shield;
  const double db = is_followed(&hit.target) ? OWN_HIT_DB : 0.0;
  const auto broken = std::ranges::find(_breaks, &hit.target, &Break::ship);
  if (broken != _breaks.end()) {
    if (!broken->attacker) broken->attacker = hit.attacker;
  } else if (hit.shield > 0.0) {
    play_on(hit.target, "shield_hit", hit.pos, db + shield.hit_db.at(std::sqrt(hit.shield / shield.hit_full_dmg)));
  }
  if (hit.shield > 0.0 && hit.hull <= shield.absorb_hull_max) return;
  play_on(hit.target, "hull_hit", hit.pos, db);
  const ShipState& target = hit.target.state;
  if (hit.damage >= HEAVY_HIT || target.hull_hp < BADLY_HURT_F * target.hull_max)
    play_on(hit.target, "wood_crack", hit.pos, db - 3.0);
}

void MatchSounds::sound_breaks() {
  for (const Break& broken : _breaks) {
    if (is_followed(broken.ship)) {
      _audio.play("shield_break", {}, _settings.shield.break_focus_db);
    } else if (broken.attacker && is_followed(broken.attacker)) {
      _audio.play("shield_break", {}, _settings.shield.break_attacker_db);
    } else {
      _audio.play("shield_break", broken.ship->position() + ON_DECK);
    }
  }
  _breaks.clear();
}

// The followed ship's gunners hear that they hit.
void MatchSounds::on_lobby_hit(const Hit& hit) {
  const bool is_marker = hit.attacker && is_followed(hit.attacker) && !is_followed(&hit.target);
  _audio.play("lobby_hit", is_marker ? Audio::Place() : hit.pos,
              is_marker ? _settings.lobby.hit_marker_db : _settings.lobby.hit_db);
}

// A ram is told for each of the two ships.
void MatchSounds::on_collided(const Impact& impact) {
  if (impact.other && impact.ship.id() > impact.other->id()) return;
  const SoundSettings::Collisions& c = _settings.collisions;
  const double force = clamp((impact.speed - c.impact_min) / (c.impact_full - c.impact_min), 0.0, 1.0);
  _audio.play(impact.other ? "collide_ship" : "collide_island", impact.pos, c.db.at(force));
  if (force >= c.crack_over) _audio.play_delayed("wood_crack", impact.pos, 0.06, c.crack_db);
}

// Each weapon by its own sound, as long as one can tell them apart.
void MatchSounds::on_round(const Battle& battle) {
  constexpr std::size_t MOST_WEAPONS = 3;
  constexpr engine::Words<Weapon> WEAPONS{"sword_clash", "revolver", "rifle", "rifle"};
  const BattleHits& hits = battle.last_round;
  for (std::size_t i = 0; i < hits.size(); ++i) {
    const bool attacks = hits[i].side == BattleSide::ATTACKER;
    const Vec3 from = (attacks ? battle.attacker : battle.defender)->position() + ON_DECK;
    const Vec3 to = (attacks ? battle.defender : battle.attacker)->position() + ON_DECK;
    const BattleFighters& own = attacks ? battle.deck.attackers : battle.deck.defenders;
    const Weapon weapon = own[static_cast<std::size_t>(hits[i].from)].weapon;
    if (i < MOST_WEAPONS) _audio.play_delayed(WEAPONS[weapon], from, blow_begins(i, hits.size()), -3.0);
    if (i == 0 && hits[i].hit) _audio.play_delayed("crew_hurt", to, blow_lands(i, hits.size()), -4.0);
    if (hits[i].killed) _audio.play_delayed("crew_down", to, blow_lands(i, hits.size()));
  }
}

// --- loot and supplies -----------------------------------------------------------------------------------

void MatchSounds::on_taken(const LootEntity& entity, Ship*) {
  const std::string_view pickup = entity.supply ? "supply_pickup" : pickup_name(entity.best_level);
  if (entity.kind == LootKind::BARREL) return _audio.play(pickup, entity.pos);
  _audio.play("loot_open", entity.pos);
  _audio.play(pickup, entity.pos, -3.0);
  const bool vanishes =
      entity.kind == LootKind::CACHE && cache_has_chest(_match.setup.mode, entity.cache_kind, entity.anchor_index);
  if (vanishes) _audio.play_delayed("chest_poof", entity.pos + Vec3(0.0f, 1.0f, 0.0f), 0.6, -1.0);
}

// The player hears that supplies stay behind, since there is no room for them.
void MatchSounds::on_looted(const Looted& load) {
  if (&load.ship != _match.sim.player() || !load.ship.afloat()) return;
  if (load.source != Source::CACHE && load.source != Source::CRATE) return;
  const auto stays = [](const LootResult& result) { return result.left_behind && is_supply(result.item.type); };
  if (std::ranges::any_of(load.results, stays)) _audio.play("supply_denied");
}

void MatchSounds::on_full(const LootEntity&, Ship& ship) {
  if (is_followed(&ship)) _audio.play("supply_denied");
}

void MatchSounds::on_refused(const SupplyRefusal& refusal) {
  if (is_followed(&refusal.ship)) _audio.play("supply_denied");
}

void MatchSounds::on_supply(Ship& ship, const SupplyUseResult& use) {
  if (!Rules::is_afloat(ship.state)) return;  // called off by the sea
  const bool kit = is_kit(use.kind);
  const std::string_view name = use.phase == UsePhase::START  ? (kit ? "kit_start" : "keg_start")
                                : use.phase == UsePhase::DONE ? (kit ? "kit_done" : "keg_done")
                                                              : (kit ? "kit_cancel" : "keg_cancel");
  _audio.play(name, at(ship), is_followed(&ship) ? _settings.shield.use_focus_db : _settings.shield.use_other_db);
}

void MatchSounds::on_upgraded(const Upgrade& upgrade) {
  auto raised = std::ranges::find(_raised, &upgrade.ship, &Raised::ship);
  if (raised == _raised.end()) raised = _raised.insert(raised, {&upgrade.ship, 0});
  raised->levels |= 1u << clamp_level(upgrade.change.new_level);
}

void MatchSounds::on_level(Ship& ship, int level) {
  _leveled_at[static_cast<std::size_t>(ship.id())] = _match.sim.match_time();
  if (is_followed(&ship)) _audio.play(level >= 4 ? "level_up_legendary" : "level_up");
}

// One load may raise many slots: each level sounds once, and not at all beside the ship's own.
void MatchSounds::sound_upgrades() {
  constexpr std::array<std::string_view, 5> NAMES{"", "upgrade_1", "upgrade_2", "upgrade_3", "upgrade_4"};
  const SoundSettings::Upgrades& u = _settings.upgrades;
  for (const auto& [ship, levels] : _raised) {
    if (_match.sim.match_time() - _leveled_at[static_cast<std::size_t>(ship->id())] < u.levelup_mute_s) continue;
    if (is_followed(ship)) {
      double delay = 0.0;
      for (std::size_t level = 1; level < NAMES.size(); ++level) {
        if (levels & 1u << level) _audio.play_delayed(NAMES[level], {}, std::exchange(delay, delay + u.spacing_s));
      }
    } else if (engine::distance(ship->pos2(), _match.sim.view.focus_pos()) <= u.other_max_m) {
      _audio.play(NAMES[std::bit_width(levels) - 1], ship->position() + ON_DECK, u.other_db);
    }
  }
  _raised.clear();
}

// --- the storm -------------------------------------------------------------------------------------------

void MatchSounds::on_closing(bool begins) {
  if (begins) _audio.play("storm_warning");
}

void MatchSounds::on_phase(const Storm& storm) {
  if (storm.phase() > 0) _audio.play("storm_warning");
}

// --- what lasts ------------------------------------------------------------------------------------------

void MatchSounds::frame(int ships) {
  sound_upgrades();
  sound_breaks();
  for (const LinePair& pair : _match.combat.pairs()) {
    if (pair.reel > 0.0)
      _audio.keep("rope_reel", "rope_reel", (pair.attacker->position() + pair.victim->position()) * 0.5f);
  }
  sound_ships(ships);
  if (_flow.in_match()) sound_supplies();
}

void MatchSounds::sound_ships(int most) {
  const engine::Vec2 middle = _match.sim.view.focus_pos();
  _match.sim.ships_near_into(middle, _settings.ship_loops.radius, _near);
  std::ranges::sort(_near, {}, [&](const Ship* ship) { return engine::length_squared(ship->pos2() - middle); });
  for (const Ship* const ship : _near) {
    if (most-- <= 0) return;
    sound_under_way(*ship);
  }
}

void MatchSounds::sound_under_way(const Ship& ship) {
  const SoundSettings::ShipLoops& loops = _settings.ship_loops;
  engine::Random own(static_cast<std::uint64_t>(ship.id()));  // no two ships sound alike
  const double way = clamp(std::abs(ship.speed) / loops.speed_full, 0.0, 1.0);
  const double creak = 0.7 * way + 0.3 * way * std::abs(ship.rudder) + 0.15;
  _audio.keep(ShipKey('c', ship), "ship_creak", ship.position() + ON_DECK, loops.creak_db.at(creak),
              own.real(0.9, 1.08), loops.fade_s);
  if (std::abs(ship.speed) < LEAST_WAKE_MPS) return;
  const Vec3 bow = ship.position() + engine::on_sea(ship.heading() * static_cast<float>(loops.bow_offset_m));
  _audio.keep(ShipKey('w', ship), "ship_wake", bow, loops.wake_db.at(std::sqrt(way)),
              loops.wake_pitch.at(way) * own.real(0.94, 1.06), loops.fade_s);
}

void MatchSounds::sound_supplies() {
  const SoundSettings::Shield& shield = _settings.shield;
  int others = 0;
  for (const Ship* const ship : _near) {
    if (!ship->state.use_kind) continue;
    const bool own = is_followed(ship);
    if (!own && (others >= shield.use_loop_budget ||
                 engine::distance(ship->pos2(), _match.sim.view.focus_pos()) > shield.use_other_max_m))
      continue;
    others += !own;
    _audio.keep(ShipKey('u', *ship), is_kit(*ship->state.use_kind) ? "kit_loop" : "keg_loop", at(*ship),
                shield.loop_db + (own ? shield.use_focus_db : shield.use_other_db));
  }
}

}  // namespace kav
