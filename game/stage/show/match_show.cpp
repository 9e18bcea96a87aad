#include "game/stage/show/match_show.h"

namespace kav {
namespace {

constexpr double FADED = 0.3;  // share of its colours that a picture keeps

ShipPose drawn_place(const DrawnShip& view) { return {view.pos2(), view.yaw()}; }

}  // namespace

MatchAssets::MatchAssets(const engine::Files& files, const Models& manifest, engine::Fonts& fonts)
    : models(manifest), air(files), fx(files), ships(manifest), crews(manifest), kit(files, fonts) {}

MatchShow::MatchShow(Match& match, ShipOrders& orders, const MatchAssets& assets, const QualityProfile& quality,
                     engine::Actions& actions, engine::Display& display, engine::Ui& ui, std::string hints_path)
    : _match(match),
      _ocean(_scene, assets.sea, quality.ocean),
      _env(_scene, assets.air, quality.env),
      _mist(_scene, assets.air),
      _islands(_scene, _match.world, assets.islands, assets.loot, quality.islands),
      _storm(_scene, _match.storm, assets.air, _env, engine::Random(match.setup.seed)),
      _loot(_scene, _match.loot, _ocean, assets.loot),
      _beams(_scene, _match.sim, _match.loot),
      _fleet(_scene, _match.sim, _match.boarding, assets.ships, _ocean),
      _combat(_scene, _match.combat, _fleet, assets.models),
      _fx(_scene, assets.fx),
      _caches(_scene, match.setup.mode, _match.world, _match.loot, assets.loot, _fx),
      _match_fx(_fx, _fleet, _ocean),
      _supply_fx(_fx, _scene, _fleet, assets.models),
      _fires(_fx, _scene, _match.sim, _fleet, assets.models),
      _upgrades(_match_fx, _match.sim, _fleet, assets.models),
      _bow_spray(_fx, _scene, _match.sim, _fleet, assets.models),
      _cues(_scene, _match.sim, _fleet, assets.models, _fx.governor(), assets.air.noise),
      _crews(_scene, _match.sim, _match.boarding, _fleet, assets.crews, _fx, _match_fx),
      _battle_view(_match.boarding, assets.crews.plans, assets.ships),
      _camera(_scene.camera, _match.sim, actions,
              {[this](double x, double z) { return _ocean.height_at(x, z); },
               [this](const engine::Vec2& pos) { return _match.world.height_at(pos); },
               [this](const Ship& ship) { return drawn_place(_fleet.drawn_ship(ship.id())); },
               [this](const Ship& ship) { return _battle_view.find(ship); },
               [this](const Ship& ship, std::size_t person) { return _crews.fighter(ship, person); },
               engine::flat(_scene.sun.toward)}),
      _input(_match.sim, orders, _camera, actions, display),
      _hud(ui, assets.kit, _match, _scene.camera, _camera, _input, std::move(hints_path)) {
  _ocean.set_islands(_match.world.islands(), _match.world.radius());
  _match.input = &_input;
  _scene.sun.blend_splits = !mode_row(match.setup.mode).lobby;
  apply_quality(quality);
  connect();
  give_controls(false, false);  // what is pressed while it loads isn't meant for the ship
}

// Of those who hear one event, the later ones may rely on those before them.
void MatchShow::connect() {
  _fleet.listen(_match.events);
  _combat.listen(_match.events);
  _match_fx.listen(_match.events);
  _caches.listen(_match.events);
  _supply_fx.listen(_match.events);
  _upgrades.listen(_match.events);
  _crews.listen(_match.events);
  _camera.listen(_match.events, _match.sim.view);
  _hud.listen(_match.events, _input);
  if (_match.sim.role() != Role::REPLICA) return;  // the player's own ship answers him at once
  _match.events.supply_refused.connect(_input, [this](const SupplyRefusal& news) {
    if (&news.ship == _match.sim.player()) _input.answer(news.action, news.why);
  });
}

void MatchShow::apply_quality(const QualityProfile& quality) {
  _scene.render_scale = quality.render_scale;
  _scene.edges = quality.edges;
  _scene.sun.shadow_size = quality.shadow_atlas;
  _ocean.apply_quality(quality.ocean);
  _env.apply_quality(quality.env);
  _storm.set_segments(quality.storm_segments);
  _islands.apply_quality(quality.islands);
  _caches.set_reach(quality.islands.prop_vis_mul);
  _beams.apply_quality(quality.beams);
  _fleet.apply_quality(quality.fleet);
  _crews.apply_quality(quality.fleet);
  _fx.apply_quality(quality.fx);
  _cues.apply_quality(quality.cues);
}

void MatchShow::handle(const engine::InputEvent& event) {
  if (_camera.controls_enabled && _hud.handle(event)) return;  // and this may be gone
  _input.handle(event);
  _camera.handle(event);
}

void MatchShow::frame(double dt, double since_step) {
  const int steps = _match.steps_run - std::exchange(_steps_shown, _match.steps_run);
  _scene.time += dt;

  // The sea first: whatever floats asks it for the waves.
  _ocean.set_storm(_storm.center(), _storm.radius());
  _ocean.frame(dt, _scene.camera.pos);
  _fleet.frame(dt, steps, since_step, _camera.ship());
  _combat.frame(dt, since_step);
  _loot.frame(dt, _match.sim.match_time() + since_step, _camera.ship().pos2());

  // The camera follows a ship as it is drawn now.
  _camera.frame(dt);

  // These depend on where the camera stands.
  _crews.frame(dt, since_step);
  _supply_fx.frame(dt);
  _fires.frame(dt);
  _upgrades.frame(dt);
  _bow_spray.frame();
  const Ship& followed = _camera.ship();
  _cues.frame(dt, followed);
  _mist.frame(dt, followed.position());
  _env.mist = _mist.strength();
  _fx.particles().keep_in_sight(followed.position() + engine::Vec3(0, 4, 0), 0.5 * followed.hull_length());
  _fx.frame(dt);
  _islands.frame();
  _caches.frame(dt);
  _beams.frame(dt);
  _storm.frame(dt);
  _env.frame(dt, _match.storm.storm_factor_at(engine::flat(_scene.camera.pos)),
             Env::Followed{followed.position(), followed.hull_length()});
  _hud.frame(dt);
}

void MatchShow::give_controls(bool look, bool sail) {
  _camera.controls_enabled = look;
  _input.enabled = sail;
  _input.capture_mouse(sail);
}

void MatchShow::fade() { _scene.finish.saturation *= FADED; }

}  // namespace kav
