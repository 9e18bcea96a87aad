#include "game/naval/show/look_cues.h"

#include "engine/show/ease.h"
#include "game/presentation/show/magnification.h"

namespace kav {
namespace {

using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

// Who has it.
constexpr double SEEN_M = 420.0;
constexpr double KEEPS = 0.8;           // ranks of those who have it: or it would leap from ship to ship
constexpr double OUT_OF_VIEW = 1000.0;  // added to the rank
constexpr std::size_t ALSO_BEHIND = 4;  // so many have it even where nobody looks just now
constexpr int CHOICE_FRAMES = 5;
constexpr double FADE_S = 0.8;

// What is seen of it, by the share of her full speed: from none to all.
constexpr Vec2 BEHIND_HER(0.06f, 0.4f), AROUND_HER(0.42f, 0.05f);
constexpr double WAY_RATE = 1.6;
constexpr Vec2 FLOW_MPS(0.3f, 2.5f);   // at rest and at full speed
constexpr Vec2 SPREAD_M(3.0f, 13.0f);  // of a trail beyond her sides, when it is new and when it is gone
constexpr double PLACE_S = 0.3;        // from one place of a trail to the next
constexpr double JUMP_M = 30.0;

constexpr Look FOGGY = Look::DAVY_JONES;  // whose fog lies in layers above the water
constexpr int SHELLS = 3;

engine::MaterialRef material(bool around, const engine::TextureRef& noise) {
  auto material = std::make_shared<engine::Material>("kav_cue");
  material->blend = engine::Blend::PREMULTIPLIED;
  material->depth_write = false;
  material->two_sided = true;
  material->priority = -2;  // on the water, below foam
  material->params.set("around", around ? 1.0 : 0.0);
  material->params.set("noise", noise);
  return material;
}

}  // namespace

FxLevel fx_level(Look look, int level, bool lite) {
  constexpr ByLook<ByLevel<FxLevel>> CUES{
      {{},
       {{{}, {0.4, 0.88, 4.5, 3, 1.3}, {0.58, 0.92, 6.0, 4, 1.3}, {0.79, 0.96, 7.5, 5}, {1.0, 1.0, 9.0, 7}}},
       {{{}, {0.4, 0.6, 4.5, 1}, {0.58, 0.73, 6.0, 2}, {0.79, 0.86, 7.5, 2}, {1.0, 1.0, 9.0, 3}}}}};
  FxLevel row = at_level(CUES[look], clamp_level(level));
  if (!lite) return row;
  row.dens *= 0.8;
  row.life *= 0.7;
  row.strands = std::max(1, (row.strands + 1) / 2);
  row.ooze = 1.0;
  return row;
}

LookCues::LookCues(engine::Scene& scene, const Sim& sim, const FleetShow& fleet, const Models& models,
                   const FxGovernor& governor, const engine::TextureRef& noise)
    : _scene(scene),
      _sim(sim),
      _fleet(fleet),
      _models(models),
      _governor(governor),
      _rings(scene.root.make<engine::InstancesNode>("CueRings", water_grid(64, 8), material(true, noise))),
      _trails(scene.root.make<engine::InstancesNode>("CueTrails", water_grid(8, 1), material(false, noise))) {
  _rings.instances.reserve(MOST * (1 + SHELLS));
  _trails.instances.reserve(MOST * (1 + SHELLS) * decltype(Cue::path)::room());
  _candidates.reserve(sim.ships().size());
}

const LookCues::Cue* LookCues::find(const Ship& ship) const {
  const auto cue = std::ranges::find(_cues, &ship, &Cue::ship);
  return cue == _cues.end() ? nullptr : &*cue;
}

Look LookCues::hull_look(const Ship& ship) const { return _models.skin(known_look(ship.state.looks[0])).look; }

double LookCues::shown(const Ship& ship) const {
  const Cue* const cue = find(ship);
  return cue ? cue->fade : 0.0;
}

void LookCues::frame(double dt, const Ship& followed) {
  _time += dt;
  if (--_until_choice <= 0) choose(followed);
  _rings.instances.clear();
  _trails.instances.clear();
  for (Cue& cue : _cues) {
    if (!cue.ship) continue;
    const bool stays = cue.wanted && cue.ship->afloat() && hull_look(*cue.ship) == cue.look;
    cue.fade = engine::clamp(cue.fade + (stays ? dt : -dt) / FADE_S, 0.0, 1.0);
    if (!stays && cue.fade == 0.0) {
      cue.ship = nullptr;
      continue;
    }
    sail(cue, dt);
    const int top = cue.look == FOGGY ? SHELLS : 0;
    for (int layer = 0; layer <= top; ++layer) {
      draw_around(cue, layer);
      draw_behind(cue, layer);
    }
  }
}

// --- who has it -----------------------------------------------------------------------------------------------------

// Above OUT_OF_VIEW for who isn't in sight; none for who can't have it.
double LookCues::rank(const Ship& ship, const Ship& followed) const {
  if (hull_look(ship) == Look::CLASSIC || !ship.afloat() || !_fleet.drawn_ship(ship.id()).shown()) return engine::INF;
  if (_quality.own_only && &ship != _sim.player()) return engine::INF;
  const double away = glm::distance(ship.position(), _scene.camera.pos) / magnification(_scene.camera);
  if (away > SEEN_M) return engine::INF;
  if (&ship == &followed) return 0.0;
  const Cue* const cue = find(ship);
  const bool in_view = _governor.is_in_view(ship.position(), ship.hull_length());
  return away * (cue && cue->wanted ? KEEPS : 1.0) + (in_view ? 0.0 : OUT_OF_VIEW);
}

void LookCues::choose(const Ship& followed) {
  _until_choice = CHOICE_FRAMES;
  _candidates.clear();
  for (const Ship& ship : _sim.ships()) {
    const double its_rank = rank(ship, followed);
    if (its_rank < engine::INF) _candidates.push_back({&ship, its_rank});
  }
  std::ranges::sort(_candidates, {}, &Candidate::rank);
  std::size_t chosen = std::min<std::size_t>(_candidates.size(), _quality.most);
  while (chosen > ALSO_BEHIND && _candidates[chosen - 1].rank >= OUT_OF_VIEW) --chosen;
  _candidates.resize(chosen);
  for (Cue& cue : _cues) cue.wanted = std::ranges::find(_candidates, cue.ship, &Candidate::ship) != _candidates.end();
  for (const Candidate& candidate : _candidates) {
    if (!find(*candidate.ship)) begin(*candidate.ship);
  }
}

// Unless it has to wait for another one to fade.
void LookCues::begin(const Ship& ship) {
  const auto free = std::ranges::find(_cues, nullptr, &Cue::ship);
  if (_cues.size() - std::ranges::count(_cues, nullptr, &Cue::ship) >= static_cast<std::size_t>(_quality.most)) return;
  *free = {.ship = &ship, .look = hull_look(ship), .wanted = true};
}

// --- how it is drawn ------------------------------------------------------------------------------------------------

void LookCues::sail(Cue& cue, double dt) {
  const DrawnShip& drawn = _fleet.drawn_ship(cue.ship->id());
  const HullInfo& hull = _models.hull_info(cue.ship->level());
  cue.level = fx_level(cue.look, cue.ship->level(), _quality.lite);
  cue.way += (drawn.way() - cue.way) * engine::ease(WAY_RATE, dt);
  cue.flow += dt * engine::lerp(FLOW_MPS.x, FLOW_MPS.y, cue.way);

  const Vec2 ahead(std::sin(drawn.yaw()), std::cos(drawn.yaw()));
  const Vec2 stern = drawn.pos2() + ahead * static_cast<float>(hull.keel_center_z - 0.5 * hull.waterline_length);
  auto& path = cue.path;
  if (!path.empty() && engine::distance(path.back().pos, stern) > JUMP_M) path.clear();
  // The last place moves along until it is time for another one.
  if (path.size() >= 2 && _time - path[path.size() - 2].time < PLACE_S) path.pop_back();
  const double run = path.empty() ? 0.0 : path.back().run + engine::distance(path.back().pos, stern);
  if (path.full()) path.remove(0);
  path.push_back({stern, {ahead.y, -ahead.x}, _time, engine::smoothstep(BEHIND_HER.x, BEHIND_HER.y, drawn.way()), run});
}

void LookCues::draw_around(const Cue& cue, int layer) {
  const double seen =
      cue.level.dens * engine::smoothstep(0.0, 1.0, cue.fade) * engine::smoothstep(AROUND_HER.x, AROUND_HER.y, cue.way);
  if (seen == 0.0) return;
  const HullInfo& hull = _models.hull_info(cue.ship->level());
  const double half_length = 0.5 * hull.waterline_length, size = cue.level.size * cue.level.ooze;
  const Vec2 port = cue.path.back().port, ahead(-port.y, port.x);
  const Vec2 middle = cue.path.back().pos + ahead * static_cast<float>(half_length);
  const int arms = cue.look == FOGGY ? 0 : 1;  // one strand stands for all
  _rings.instances.push_back({.transform{Vec4(middle, seen, 0.0f), Vec4(ahead, cue.flow, 0.0f),
                                         Vec4(0.5 * hull.beam, half_length, 0.0f, 0.0f), Vec4(0.0f)},
                              .extra{index_of(cue.look) + arms / 16.0, layer + 0.5 * size, 0.0f, 0.0f}});
}

void LookCues::draw_behind(const Cue& cue, int layer) {
  const double seen = cue.level.dens * engine::smoothstep(0.0, 1.0, cue.fade);
  const double half_beam = 0.5 * _models.hull_info(cue.ship->level()).beam;
  const auto age = [&](const Passed& place) { return std::min((_time - place.time) / cue.level.life, 1.0); };
  const auto to_edge = [&](const Passed& place) {
    const double spread = cue.level.size * engine::lerp(SPREAD_M.x, SPREAD_M.y, age(place));
    return place.port * static_cast<float>(half_beam + spread);
  };
  const int strands = layer == 0 ? cue.level.strands : 0;
  for (std::size_t i = 1; i < cue.path.size(); ++i) {
    const Passed &from = cue.path[i - 1], &to = cue.path[i];
    if (age(to) == 1.0 || std::max(from.seen, to.seen) == 0.0) continue;
    _trails.instances.push_back(
        {.transform{Vec4(from.pos, from.run, 0.0f), Vec4(to_edge(from), seen * from.seen, 0.0f),
                    Vec4(to_edge(to), seen * to.seen, 0.0f), Vec4(to.pos, to.run, 1.0f)},
         .extra{index_of(cue.look) + strands / 16.0, layer + 0.5 * cue.level.size, age(from), age(to)}});
  }
}

}  // namespace kav
