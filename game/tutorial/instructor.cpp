#include "game/tutorial/instructor.h"

#include "engine/exact.h"

namespace kav {

using engine::Vec2;
namespace exact = engine::exact;

namespace {

constexpr double ESCORT_CLEAR_M = 35.0, STATION_CLEAR_M = 25.0;  // of islands

constexpr double SEEN_M = 700.0;
constexpr float SEEN_COS = 0.5f;  // 60° to each side

constexpr double ARRIVED_M = 25.0;
constexpr double NEAR_M = 60.0, FAR_M = 150.0;  // from his place: he hurries beyond the one, and more beyond the other
constexpr float OVERSHOT_M = 10.0f;
constexpr double MOVING_SPEED = 1.0;

constexpr double APART_M = 55.0;  // from the player; nearer he turns away, and doesn't run into him
constexpr double TOO_NEAR_M = 35.0;

constexpr std::array LOOK_AHEAD_M{30.0, 60.0, 90.0};
constexpr double ISLAND_MARGIN_M = 18.0;
constexpr float DODGE = 1.5f;

constexpr double RUDDER_PER_RAD = 2.0;

}  // namespace

Instructor::Instructor(Match& match, const OpenWater& water)
    : ship(*match.sim.ship_by_id(TUTORIAL.ids.instructor)),
      _water(water),
      _world(match.world),
      _combat(match.combat),
      _player(*match.sim.player()) {}

void Instructor::wait_at(const Vec2& pos, const Vec2& heading) {
  _task = Task::WAIT;
  _place = pos;
  _heading = heading;
}

void Instructor::lie_alongside(double distance) {
  const bool to_port = glm::dot(ship.pos2() - _player.pos2(), _player.port_beam()) > 0.0f;
  const double side = to_port ? -distance : distance;
  const Vec2 pos = beside(_player, side, 0.0);
  wait_at(_water.is_open(pos, STATION_CLEAR_M, &ship) ? pos : beside(_player, -side, 0.0), _player.heading());
}

void Instructor::rejoin() { ship.teleport(escort_spot(), _player.yaw()); }

void Instructor::rejoin_at(double to_starboard, double astern) {
  const Vec2 pos = beside(_player, to_starboard, astern);
  ship.teleport(_water.is_open(pos, STATION_CLEAR_M, &ship) ? pos : beside(_player, -to_starboard, astern),
                _player.yaw());
}

Side Instructor::facing_side() const {
  return glm::dot(_player.pos2() - ship.pos2(), ship.port_beam()) > 0.0f ? Side::PORT : Side::STARBOARD;
}

Vec2 Instructor::escort_spot() const {
  const double side = TUTORIAL.escort.side_m, back = TUTORIAL.escort.back_m;
  const std::array<std::array<double, 2>, 8> places{{{side, back},
                                                     {-side, back},
                                                     {0.0, side},
                                                     {0.6 * side, back + 30.0},
                                                     {-0.6 * side, back + 30.0},
                                                     {1.4 * side, back},
                                                     {-1.4 * side, back},
                                                     {0.0, 1.6 * side}}};
  for (const auto& [to_starboard, astern] : places) {
    const Vec2 pos = beside(_player, to_starboard, astern);
    if (_water.is_open(pos, ESCORT_CLEAR_M, &ship)) return pos;
  }
  return beside(_player, side, back);
}

void Instructor::tick(const std::optional<Outlook>& player_looks) {
  if (!ship.can_act()) return;
  const bool tied = _combat.linked(ship, _player);
  if (_task == Task::STOP || tied) {
    ship.throttle = 0;
    ship.rudder = 0.0;
  } else if (is_left_behind(player_looks)) {
    rejoin();
  } else {
    sail();
  }
}

// Far away he is put beside the player again; not so far, only where the player sees neither him go nor come.
bool Instructor::is_left_behind(const std::optional<Outlook>& player_looks) const {
  if (distance() > TUTORIAL.escort.far_m) return true;
  if (distance() <= TUTORIAL.escort.catch_up_m) return false;
  const Outlook eye = player_looks.value_or(Outlook{_player.pos2(), _player.heading()});
  const auto is_seen = [&](const Vec2& pos) {
    return engine::distance(pos, _player.pos2()) <= SEEN_M &&
           (engine::distance(pos, eye.from) <= 1.0 ||
            glm::dot(engine::normalized(pos - eye.from), engine::normalized(eye.way)) > SEEN_COS);
  };
  return !is_seen(ship.pos2()) && !is_seen(escort_spot());
}

void Instructor::sail() {
  const Vec2 goal = _task == Task::ESCORT ? escort_spot() : _place;
  const Vec2 to_goal = goal - ship.pos2();
  const double distance = engine::distance(goal, ship.pos2());
  Vec2 way = _task == Task::ESCORT ? _player.heading() : _heading;
  if (distance > ARRIVED_M) way = engine::normalized(to_goal);
  ship.throttle = throttle_toward(to_goal, distance);

  const double to_player = this->distance();
  if (to_player > 0.1 && to_player < APART_M) {
    const Vec2 away = engine::normalized(ship.pos2() - _player.pos2());
    way = engine::normalized(way + away * static_cast<float>(1.5 + 2.0 * (APART_M - to_player) / APART_M));
    const bool player_is_ahead = glm::dot(away, ship.heading()) < 0.0f;
    if (player_is_ahead) ship.throttle = to_player < TOO_NEAR_M ? 0 : std::min(ship.throttle, 1);
  }
  const double off_bow = exact::signed_angle(ship.heading(), around_islands(way));
  ship.rudder = engine::clamp(RUDDER_PER_RAD * off_bow, -1.0, 1.0);
}

int Instructor::throttle_toward(const Vec2& way, double distance) const {
  const int players = engine::clamp(_player.throttle, 0, 3);
  const bool under_way = std::abs(_player.speed) > MOVING_SPEED;
  if (distance <= ARRIVED_M) return under_way && _task == Task::ESCORT ? players : 0;
  if (distance > FAR_M) return 3;
  if (distance > NEAR_M) return std::max(2, players);
  const bool overshot = glm::dot(way, ship.heading()) < -OVERSHOT_M;
  if (under_way && overshot) return std::max(0, players - 1);  // his place comes up from astern
  return under_way ? std::max(1, players) : 1;
}

Vec2 Instructor::around_islands(const Vec2& way) const {
  for (const double ahead : LOOK_AHEAD_M) {
    const Vec2 pos = beside(ship, 0.0, -ahead);
    const int island = _world.island_at(pos, ISLAND_MARGIN_M);
    if (island < 0) continue;
    const Vec2 from_middle = pos - _world.islands()[static_cast<std::size_t>(island)].pos;
    const Vec2 starboard = ship.beam(Side::STARBOARD);
    return ship.heading() + starboard * (glm::dot(from_middle, starboard) >= 0.0f ? DODGE : -DODGE);
  }
  return way;
}

}  // namespace kav
