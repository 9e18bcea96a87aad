#include "game/naval/show/fleet_show.h"

#include "game/presentation/show/magnification.h"

namespace kav {
namespace {

// A sinking that nobody looks at closely is over sooner, and so is one of many.
constexpr double SINK_NEAR_M = 220.0, SINK_FAR_M = 450.0;
constexpr double SINK_MID_S = 9.0, SINK_FAR_S = 5.0;
constexpr int SINK_CROWD = 5;

}  // namespace

FleetShow::FleetShow(engine::Scene& scene, const Sim& sim, const Boarding& boarding, const ShipParts& parts,
                     Ocean& ocean)
    : _scene(scene), _sim(sim), _boarding(boarding) {
  auto& ships = scene.root.make<engine::Node>("Ships");
  _views.reserve(sim.ships().size());
  for (const Ship& ship : sim.ships()) _views.emplace_back(ships, ship, parts, ocean);
}

void FleetShow::listen(MatchEvents& events) {
  events.eliminated.connect<&FleetShow::on_eliminated>(*this);
  events.projectile_spawned.connect(*this, [this](const Shot& shot) { view(shot.ship).recoil(shot.slot); });
  events.ship_hit.connect<&FleetShow::on_hit>(*this);
  events.lobby_hit.connect(*this, [this](const Hit& hit) { view(hit.target).flash_softly(); });
  events.collided.connect(*this, [this](const Impact& impact) { view(impact.ship).flash(); });
  events.shield_broke.connect(*this, [this](Ship& ship) { view(ship).cover(Cover::BREAK); });
  events.supply_used.connect<&FleetShow::on_supply_used>(*this);
}

void FleetShow::frame(double dt, int steps, double since_step, const Ship& followed) {
  const ShipFrame frame{.dt = dt,
                        .steps = steps,
                        .since_step = since_step,
                        .camera = _scene.camera.pos,
                        .magnification = magnification(_scene.camera),
                        .followed = drawn_ship(followed.id()).pos2(),
                        .boarding = _boarding.is_active(followed),
                        .close = LOD.weapons_end * _quality.weapon_reach,
                        .distant = _quality.distant};
  for (const Ship& ship : _sim.ships()) view(ship).frame(frame, _sim.seats.is_known(ship));
}

void FleetShow::on_hit(const Hit& hit) {
  DrawnShip& ship = view(hit.target);
  if (hit.hull > 0.0) ship.flash();
  if (hit.shield > 0.0) ship.cover(Cover::HIT, ship.local(hit.pos));
}

void FleetShow::on_supply_used(Ship& ship, const SupplyUseResult& use) {
  if (use.phase != UsePhase::DONE) return;
  view(ship).cover(SUPPLIES[use.kind].bar == Bar::SHIELD ? Cover::SHIELD_FILLED : Cover::REPAIRED);
}

void FleetShow::on_eliminated(const Elimination& news) {
  const Ship& ship = news.victim;
  if (!_sim.seats.is_known(ship)) return;  // who knows where it was
  const double away = glm::distance(_scene.camera.pos, ship.position());
  const auto crowd = std::count_if(_views.begin(), _views.end(), [](const DrawnShip& view) { return view.sinking(); });
  double duration = SINK_S;
  bool far = false;
  if (&ship != _sim.view.focus_ship()) {
    far = away > SINK_FAR_M;
    if (far) {
      duration = SINK_FAR_S;
    } else if (away > SINK_NEAR_M || crowd >= SINK_CROWD) {
      duration = SINK_MID_S;
    }
  }
  view(ship).begin_sink(duration, far);
}

}  // namespace kav
