#include "game/naval/show/bow_spray.h"

#include "game/presentation/show/fx_looks.h"
#include "game/presentation/show/magnification.h"

namespace kav {
namespace {

using engine::Vec3;

constexpr std::size_t MOST = 8;
constexpr double SEEN_M = 420.0;
constexpr double FULL_SIZE_M = 28.0;  // a smaller ship throws up less
constexpr double LEAST = 0.2;         // strength

// None when it is slow, 1 at full speed.
double strength(const DrawnShip& ship) { return engine::smoothstep(0.3, 1.0, ship.way()); }

// From the crests of the bow wave, to port and to starboard. It moves with the ship, or the hull would sail through it.
FxRecipe recipe() {
  FxRecipe spray;
  for (const float side : {1.0f, -1.0f}) {
    spray.parts.push_back(
        {.look = FxLook::SPRAY,
         .amount = 72,
         .life = 0.95,
         .shorter = 0.3,
         .explosiveness = 0.0,
         .continuous = true,
         .local = true,
         .from = engine::Emission::From::BOX,
         .extent = {0.3f, 0.1f, 1.6f},
         .direction = {1.1f * side, 1.0f, -0.5f},
         .spread = 22.0,
         .speed = {4.0, 10.5},
         .gravity = {0.0f, -13.0f, -4.0f},
         .facing = engine::Emission::Facing::MOTION,
         .size = {0.4f, 1.3f, 1.0f},
         .scale = {0.9, 2.1},
         .scale_curve = {{0.0f, 0.5f}, {0.4f, 1.0f}, {1.0f, 1.3f}},
         .ramp = {
             {0.0f, {1.0f, 1.0f, 1.0f, 0.8f}}, {0.5f, {0.95f, 1.0f, 1.0f, 0.5f}}, {1.0f, {0.9f, 1.0f, 1.0f, 0.0f}}}});
  }
  return spray;
}

}  // namespace

BowSpray::BowSpray(Fx& fx, const engine::Scene& scene, const Sim& sim, const FleetShow& fleet, const Models& models)
    : _scene(scene), _sim(sim), _fleet(fleet), _models(models) {
  const FxRecipe spray = recipe();
  for (std::size_t i = 0; i < MOST; ++i) _sprays.push_back({&fx.make(spray)});
  _runners.reserve(sim.ships().size());
}

void BowSpray::frame() {
  find_runners();
  for (Spray& spray : _sprays) {
    if (!spray.ship || std::ranges::find(_runners, spray.ship, &Runner::ship) != _runners.end()) continue;
    spray.ship = nullptr;
    spray.effect->stop();
  }
  for (const Runner& runner : _runners) {
    if (sprays(*runner.ship)) continue;
    Spray& free = *std::ranges::find(_sprays, nullptr, &Spray::ship);
    free.ship = runner.ship;
    throw_up(free);
    free.effect->start();
  }
  for (Spray& spray : _sprays) {
    if (spray.ship) throw_up(spray);
  }
}

void BowSpray::find_runners() {
  _runners.clear();
  const double reach = SEEN_M * magnification(_scene.camera);
  for (const Ship& ship : _sim.ships()) {
    const DrawnShip& drawn = _fleet.drawn_ship(ship.id());
    const double away = glm::distance(ship.position(), _scene.camera.pos);
    if (away < reach && ship.afloat() && drawn.shown() && strength(drawn) > LEAST) _runners.push_back({&ship, away});
  }
  std::ranges::sort(_runners, {}, &Runner::away);
  if (_runners.size() > MOST) _runners.resize(MOST);
}

void BowSpray::throw_up(Spray& spray) {
  const DrawnShip& ship = _fleet.drawn_ship(spray.ship->id());
  const HullInfo& hull = _models.hull_info(spray.ship->level());
  const double size = engine::clamp(hull.length / FULL_SIZE_M, 0.5, 1.0);
  spray.effect->set_place(ship.pose());
  spray.effect->set_scale(size);
  for (const std::size_t side : {0u, 1u}) {
    const double across = 0.24 * hull.beam + 0.5;
    spray.effect->part(side).place =
        Vec3(side == 0 ? across : -across, 0.5, hull.keel_center_z + 0.46 * hull.waterline_length) /
        static_cast<float>(size);
    spray.effect->send(side, strength(ship));
  }
}

}  // namespace kav
