#include "game/naval/show/upgrade_bursts.h"

namespace kav {
namespace {

using engine::Vec3;

constexpr double PAUSE_S = 0.16;
constexpr double STALE_S = 2.5;  // what comes later than that nobody connects with the find

constexpr Vec3 CHEST{0.0f, 1.1f, 0.0f};                                          // of a person on his post
constexpr Vec3 OVER_BARREL{0.0f, 0.75f, 0.5f}, OVER_LAUNCHER{0.0f, 0.7f, 0.9f};  // on their mounts

Vec3 on_mount(const Mount& mount, const Vec3& point) {
  const auto sin = static_cast<float>(std::sin(mount.yaw)), cos = static_cast<float>(std::cos(mount.yaw));
  return mount.position + Vec3(point.z * sin + point.x * cos, point.y, point.z * cos - point.x * sin);
}

}  // namespace

UpgradeBursts::UpgradeBursts(MatchFx& fx, const Sim& sim, const FleetShow& fleet, const Models& models)
    : _fx(fx), _sim(sim), _fleet(fleet), _models(models), _queues(sim.ships().size()) {}

void UpgradeBursts::listen(MatchEvents& events) {
  events.upgraded.connect<&UpgradeBursts::on_upgraded>(*this);
  events.leveled_up.connect(*this, [this](const Ship& ship, int) { queue_of(ship).grown = true; });
}

void UpgradeBursts::on_upgraded(const Upgrade& news) {
  auto& waiting = queue_of(news.ship).waiting;
  if (waiting.full()) waiting.remove(0);
  const bool newcomer = news.change.slot.kind == SlotKind::CREW;
  waiting.push_back({news.change.slot, newcomer ? 0 : clamp_level(news.change.new_level)});
}

void UpgradeBursts::frame(double dt) {
  for (const Ship& ship : _sim.ships()) {
    Queue& queue = queue_of(ship);
    if (!ship.afloat() || _sim.referee.match_over()) queue = {};  // a late one would stand in the victory's picture
    if (ship.locked) continue;
    if (std::exchange(queue.grown, false)) _fx.level_up(ship);
    queue.pause = std::max(0.0, queue.pause - dt);
    for (Waiting& burst : queue.waiting) burst.seconds += dt;
    while (!queue.waiting.empty() && queue.waiting[0].seconds > STALE_S) queue.waiting.remove(0);
    if (queue.waiting.empty() || queue.pause > 0.0) continue;
    const Waiting burst = queue.waiting[0];
    queue.waiting.remove(0);
    queue.pause = PAUSE_S;
    if (_fleet.drawn_ship(ship.id()).shown()) play(ship, burst);
  }
}

void UpgradeBursts::play(const Ship& ship, const Waiting& burst) {
  const DrawnShip& drawn = _fleet.drawn_ship(ship.id());
  const auto shine = [&](const Vec3& place, double size) {
    _fx.upgrade_burst(drawn.at(place), burst.level, drawn.pose(), size);
  };
  const Mount mount = ship.mount_local(burst.slot);
  const HullInfo& hull = _models.hull_info(ship.level());
  switch (burst.slot.kind) {
    case SlotKind::PORT:
    case SlotKind::STARBOARD:
      return shine(on_mount(mount, OVER_BARREL), 1.0);
    case SlotKind::HARPOON:
      return shine(on_mount(mount, OVER_LAUNCHER), 1.0);
    case SlotKind::PLATING:
      for (const double side : {0.55, -0.55}) {
        for (const double along : {-0.2, 0.2}) {
          shine(Vec3(side * hull.beam, std::max(0.6, 0.45 * hull.deck_y),
                     hull.keel_center_z + along * hull.waterline_length),
                1.25);
        }
      }
      return;
    case SlotKind::CREW_ARMOR:
      for (std::size_t i = 0; i < ship.state.crew.size(); ++i) {
        shine(on_mount(ship.mount_local({SlotKind::CREW, static_cast<int>(i)}), CHEST), 0.75);
      }
      return;
    case SlotKind::CREW:
    case SlotKind::CAPTAIN_ARMOR:
      return shine(on_mount(mount, CHEST), 0.85);
    case SlotKind::CREW_WEAPON:
    case SlotKind::CAPTAIN_WEAPON:
    case SlotKind::SPYGLASS:
      return shine(on_mount(mount, CHEST), 0.7);
    case SlotKind::SUPPLY:
    case SlotKind::NONE:
      return shine({0.0f, hull.deck_y + 1.0, hull.keel_center_z}, 1.0);
  }
}

}  // namespace kav
