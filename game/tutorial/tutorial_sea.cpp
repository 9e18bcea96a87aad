#include "game/tutorial/tutorial_sea.h"

#include "engine/exact.h"

namespace kav {

using engine::Vec2;
namespace exact = engine::exact;

namespace {

constexpr int START_TURNS = 24;  // places about the island at which the voyage may begin
constexpr double START_CLEAR_M = 60.0, APPROACH_M = 150.0, APPROACH_CLEAR_M = 40.0;

constexpr double GOAL_RADIUS_M = 40.0, GOAL_CLEAR_M = 30.0, RING_CLEAR_M = 40.0;
constexpr double TARGET_RADIUS_M = 30.0, TARGET_CLEAR_M = 30.0;
constexpr double OFF_BOW_DEG = 25.0;  // of a ship to be harpooned: in reach, and not in the way
constexpr double SAILED_ON_S = 2.5;   // by the time the player heeds a target

constexpr double CLOCK_SLACK = 1e-6;  // s; so that a sum of steps reaches the time it should
constexpr double HOOK_PATIENCE_S = 6.0;
constexpr double HOOK_ALONGSIDE_M = 40.0;
constexpr double HOOK_QUARTER_M = 45.0, HOOK_ASTERN_M = 30.0;

constexpr double CIRCLE_SHARE = 0.6;  // of the storm's circle, that lies on the map at least

bool needs_first_gear(LessonStep step) {
  using enum LessonStep;
  return step == CANNONS || step == UPGRADE || step == HARPOON || step == BOARDING || step == SPYGLASS;
}

std::span<const LessonPrize> prizes_of(LessonStep step) {
  static constexpr std::array PRIZES{LessonPrize::FIRST_GEAR, LessonPrize::CANNON, LessonPrize::LEVEL_UP,
                                     LessonPrize::SUPPLIES};
  const std::span all(PRIZES);
  if (step == LessonStep::LOOT) return all.subspan(0, 1);
  if (step == LessonStep::UPGRADE) return all.subspan(1, 2);
  if (step == LessonStep::SHIELD) return all.subspan(3, 1);
  return {};
}

Vec2 along(const Vec2& way, double distance) { return way * static_cast<float>(distance); }

}  // namespace

// --- the sea ----------------------------------------------------------------------------------------------

TutorialSea::TutorialSea(Match& match)
    : _match(match),
      _player(*match.sim.player()),
      _water(match.world, match.sim),
      _instructor(match, _water),
      _volleys(match, _instructor),
      _loot(match.loot, match.world, _player) {
  crew_the_ships();
  find_the_start();
  listen();
  match.lesson = this;
}

TutorialSea::~TutorialSea() { _match.lesson = nullptr; }

void TutorialSea::crew_the_ships() {
  const auto& floors = TUTORIAL.hull_floor;
  _player.guard = {.floor = floors.player};
  for (Ship& ship : _match.sim.ships()) {
    if (&ship == &_player) continue;
    ship.state.name = TUTORIAL.names[static_cast<std::size_t>(ship.id())];
    _match.sim.seats.set_controller(ship, Controller::TUTOR);
    if (!is_target(ship)) continue;
    ship.guard = {.floor = floors.target};
    _match.sim.seats.deactivate(ship);  // until a lesson wants it
  }
  Ship& instructor = _instructor.ship;
  instructor.guard = {.floor = floors.instructor, .no_harm = true, .no_hook = true};
  instructor.state.cannons_starboard = instructor.state.harpoons = {WeaponSlot{}};
  instructor.refresh();
}

// Off the island with the cache, which lies ahead.
void TutorialSea::find_the_start() {
  const LootAnchor& cache = _match.world.loot_anchors().front();
  const Vec2 island = _match.world.islands()[static_cast<std::size_t>(cache.island)].pos;
  const Vec2 outward = engine::normalized(engine::flat(cache.pos) - island);
  const double distance = TUTORIAL.start_dist;
  Vec2 way = outward;
  for (int turn = 0; turn < START_TURNS; ++turn) {
    const Vec2 tried = exact::turned(outward, swing(turn, -engine::TAU / START_TURNS));
    if (_water.is_open(island + along(tried, distance), START_CLEAR_M, &_player) &&
        _water.is_open(island + along(tried, distance - APPROACH_M), APPROACH_CLEAR_M, &_player)) {
      way = tried;
      break;
    }
  }
  _player.teleport(island + along(way, distance), exact::yaw_of(-way));
  _instructor.rejoin();
  _match.sim.view.update();
}

// --- lessons ----------------------------------------------------------------------------------------------

void TutorialSea::begin(LessonStep step) {
  if (_step) end(*_step);
  if (needs_first_gear(step)) _loot.give(LessonPrize::FIRST_GEAR);
  for (const LessonPrize prize : prizes_of(step)) _loot.lay_out(prize);
  _places[step] = stage(step);
  _step = step;
}

void TutorialSea::skip(LessonStep step) {
  for (const LessonPrize prize : prizes_of(step)) _loot.give(prize);
}

void TutorialSea::end(LessonStep step) {
  if (_step != step) return;
  _step.reset();
  _match.combat.release(_player);
  _player.reel_factor = 1.0;
  _hook_at.reset();
  _was_hooked = false;
  _volleys.end();
  _match.storm.lift(_player.pos2());
  _instructor.escort();
}

LessonPlace TutorialSea::place(LessonStep step) const {
  LessonPlace place = _places[step];
  if (place.target) place.pos = place.target->position();
  if (step == LessonStep::STORM && _match.storm.is_started()) {
    place.pos = engine::on_sea(_match.storm.safe_center());
    place.radius = _match.storm.safe_radius();
  }
  return place;
}

LessonPlace TutorialSea::stage(LessonStep step) {
  const Vec2 pos = _player.pos2();
  switch (step) {
    case LessonStep::SAILS:
      return {engine::on_sea(_water.spot(pos, _player.heading(), TUTORIAL.sails_ahead_m, GOAL_CLEAR_M)), GOAL_RADIUS_M};
    case LessonStep::HELM:
      return stage_helm();
    case LessonStep::LOOK:
      return {.radius = TARGET_RADIUS_M, .target = &_instructor.ship};
    case LessonStep::LOOT:
      return {_match.world.loot_anchors().front().pos, LOOT.cache_radius};
    case LessonStep::CANNONS:
      return stage_cannons();
    case LessonStep::UPGRADE: {
      const LootEntity* crate = _loot.find(LessonPrize::CANNON);
      return {crate ? crate->pos : _player.position(), LOOT.pickup_radius};
    }
    case LessonStep::HARPOON:
      return show_ahead(TUTORIAL.ids.harpoon, TUTORIAL.harpoon.ahead_m, OFF_BOW_DEG);
    case LessonStep::BOARDING:
      _player.reel_factor = TUTORIAL.boarding.reel_mult;
      return show_ahead(TUTORIAL.ids.boarding[0], TUTORIAL.boarding.ahead_m, OFF_BOW_DEG);
    case LessonStep::SHIELD:
      _instructor.lie_alongside(TUTORIAL.volley.side_m);
      _volleys.begin();
      return {.radius = TARGET_RADIUS_M, .target = &_instructor.ship};
    case LessonStep::SPYGLASS:
      return show_ahead(TUTORIAL.ids.lookout, TUTORIAL.spyglass.ahead_m);
    case LessonStep::STORM:
      return stage_storm();
    case LessonStep::ONLINE:
      _instructor.stop();
      break;
  }
  return {_player.position(), GOAL_RADIUS_M};
}

// A ring off the port bow, or off the other where an island is in the way.
LessonPlace TutorialSea::stage_helm() const {
  const auto& rules = TUTORIAL.helm;
  const Vec2 pos = _player.pos2();
  Vec2 way = exact::turned(_player.heading(), -engine::radians(rules.deg));
  if (!_water.is_open(pos + along(way, rules.dist), RING_CLEAR_M)) {
    way = exact::turned(_player.heading(), engine::radians(rules.deg));
  }
  return {engine::on_sea(_water.spot(pos, way, rules.dist, RING_CLEAR_M)), rules.radius};
}

// One target for each side's guns. They show their beams, and sail the player's way.
LessonPlace TutorialSea::stage_cannons() {
  const auto target = [&](int seat, const Vec2& pos) {
    Ship& ship = *_match.sim.ship_by_id(seat);
    const Vec2 sight = engine::normalized(pos - _player.pos2()), heading{sight.y, -sight.x};
    show(ship, pos, glm::dot(heading, _player.heading()) < 0.0f ? -heading : heading);
    return &ship;
  };
  const auto [port, starboard] = _water.targets_beside(_player);
  return {.radius = TARGET_RADIUS_M,
          .target = target(TUTORIAL.ids.cannon_port, port),
          .other = target(TUTORIAL.ids.cannon_starboard, starboard)};
}

// Its circle lies ahead, or toward the middle where that would be off the map. The instructor leads the way.
LessonPlace TutorialSea::stage_storm() {
  const auto& rules = TUTORIAL.storm;
  const Vec2 pos = _player.pos2();
  Vec2 way = _player.heading();
  const double farthest = _match.world.radius() - CIRCLE_SHARE * rules.radius;
  if (engine::distance(pos + along(way, rules.ahead_m), Vec2(0.0f)) > farthest) way = engine::normalized(-pos);
  const Vec2 center = _water.spot(pos, way, rules.ahead_m, GOAL_CLEAR_M);
  _match.storm.raise(center, rules.radius,
                     {.wait = rules.wait_s, .shrink = rules.shrink_s, .radius = rules.end_radius, .dps = rules.dps});
  _instructor.wait_at(center, way);
  return {engine::on_sea(center), rules.radius};
}

LessonPlace TutorialSea::show_ahead(int seat, double distance, double to_port_deg) {
  Ship& target = *_match.sim.ship_by_id(seat);
  const Vec2 way = exact::turned(_player.heading(), -engine::radians(to_port_deg));
  distance += SAILED_ON_S * std::max(0.0, _player.speed);
  show(target, _water.spot(_player.pos2(), way, distance, TARGET_CLEAR_M, &target), _player.beam(Side::STARBOARD));
  return {.radius = TARGET_RADIUS_M, .target = &target};
}

void TutorialSea::show(Ship& target, const Vec2& pos, const Vec2& heading) {
  target.teleport(pos, exact::yaw_of(heading));
  _match.sim.seats.activate(target, target.state.name);
}

// One that a newcomer beats.
void TutorialSea::weaken_crew(Ship& target) const {
  const auto& rules = TUTORIAL.boarding;
  ShipState& s = target.state;
  s.captain = {.hp = rules.captain_hp};
  s.crew.clear();
  if (Rules::living_crew(_player.state) > 0) s.crew.push_back({.hp = rules.crew_hp});
  s.crew_armor = s.captain_armor = 0;
  target.refresh();
}

// --- what happens there -----------------------------------------------------------------------------------

void TutorialSea::listen() {
  MatchEvents& events = _match.events;
  events.harpooned.connect<&TutorialSea::on_harpooned>(*this);
  events.line_cut.connect<&TutorialSea::on_line_cut>(*this);
  events.battle_finished.connect<&TutorialSea::on_battle_finished>(*this);
  events.battle_started.connect(*this, [this](const Battle& battle) {
    if (battle.attacker == &_player || battle.defender == &_player) tell(LessonNews::BOARDING);
  });
  events.ship_hit.connect(*this, [this](const Hit& hit) {
    if (hit.attacker == &_player && is_target(hit.target)) tell(LessonNews::HIT);
  });
  events.supply_used.connect(*this, [this](Ship& ship, const SupplyUseResult& use) {
    if (&ship != &_player || use.phase != UsePhase::DONE) return;
    tell(use.bar == Bar::SHIELD ? LessonNews::SHIELD_USED : LessonNews::REPAIRED);
  });
}

void TutorialSea::tell(LessonNews news) {
  if (_step) happened.emit(news);
}

void TutorialSea::on_harpooned(const Harpooned& news) {
  if (&news.attacker == &_instructor.ship) {
    _hook_at.reset();
    _was_hooked = true;
    _instructor.stop();
    tell(LessonNews::HOOKED_YOU);
  } else if (&news.attacker == &_player) {
    if (_step == LessonStep::BOARDING) {  // whichever he has chosen
      weaken_crew(news.victim);
      news.victim.guard.allows_boarding = true;
    }
    tell(LessonNews::HOOKED);
  }
}

void TutorialSea::on_line_cut(const LineCut& news) {
  if (&news.victim != &_player) return;
  _instructor.escort();
  tell(LessonNews::CUT_FREE);
}

// Who has lost gets a new crew, and can try again.
void TutorialSea::on_battle_finished(Ship& winner, Ship& loser) {
  if (&winner == &_player) tell(LessonNews::BOARDED);
  if (&loser == &_player) _loot.give(LessonPrize::CREW);
}

// --- the step ---------------------------------------------------------------------------------------------

void TutorialSea::tick(double /*dt*/) {
  _instructor.tick(player_looks);
  if (_step != LessonStep::BOARDING) let_lines_slip();
  if (_hook_at && _match.sim.match_time() + CLOCK_SLACK >= *_hook_at) hook_when_near();
  const bool has_supplies = Rules::supplies_total(_player.state) > 0 || _loot.taken(LessonPrize::SUPPLIES);
  if (_volleys.tick(has_supplies)) tell(LessonNews::VOLLEY_SOON);
}

// Only one lesson is about boarding. In the others a line on a target comes loose before it leads to that.
void TutorialSea::let_lines_slip() {
  const double now = _match.sim.match_time() + CLOCK_SLACK;
  const auto& lines = _match.combat.lines();
  const auto line = std::ranges::find_if(lines, [&](const HarpoonLine& l) {
    return l.attacker == &_player && now - l.attached_at >= TUTORIAL.harpoon.slip_after_s;
  });
  if (line == lines.end()) return;
  _match.combat.release(*line->victim);
  if (_step != LessonStep::HARPOON) return;
  _places[LessonStep::HARPOON].target = &_instructor.ship;
  if (!_was_hooked && !_hook_at) _hook_at = now + TUTORIAL.harpoon.hook_delay_s;
}

// He comes alongside for it. Where that takes him too long, or the player leaves him behind, he is there at once.
void TutorialSea::hook_when_near() {
  const double most = TUTORIAL.harpoon.hook_max_m;
  if (_instructor.distance() > most) {
    const bool is_astern = glm::dot(_instructor.ship.pos2() - _player.pos2(), _player.heading()) < 0.0f;
    if (!is_astern && _match.sim.match_time() - *_hook_at <= HOOK_PATIENCE_S) {
      return _instructor.lie_alongside(HOOK_ALONGSIDE_M);
    }
    _instructor.rejoin_at(HOOK_QUARTER_M, HOOK_ASTERN_M);
  }
  hook_player();
}

bool TutorialSea::hook_player() {
  if (_match.combat.linked(_instructor.ship, _player)) return false;
  if (_instructor.distance() > TUTORIAL.escort.far_m) _instructor.rejoin();
  return _match.combat.hold(_instructor.ship, _player, TUTORIAL.harpoon.line_hp);
}

}  // namespace kav
