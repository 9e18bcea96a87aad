/*
 * Sets badly damaged ships on fire, with a fixed pool of effects shared among those that matter
 * most to the camera. Every quarter of a second rank_ships() lists the burning ships in view
 * range, nearest first, and assign() puts out, lights or restyles fires to match. In between,
 * frame() keeps each fire on its drawn ship, thins it where the ship is cleared, and adds a
 * flickering light. A Fire with no ship is free for reuse, and fire_intensity() alone decides how
 * fiercely a ship burns.
 */
#include "game/naval/show/ship_fires.h"

#include "engine/show/color.h"
#include "game/presentation/show/fx_recipes.h"
#include "game/presentation/show/magnification.h"

namespace kav {
namespace {

using engine::clamp;
using engine::Color;
using engine::Emission;
using engine::lerp;
using engine::LifeRamp;
using engine::Span;
using engine::Vec3;

// A fire starts at intensity 0.3, not 0, so that it can be seen as soon as the hull drops below
// half.
constexpr double BURNS_BELOW = 0.5, LEAST = 0.3;  // share of the hull; intensity
constexpr std::size_t MOST_FIRES = 14;
constexpr double SEEN_M = 1100.0;
constexpr double ASSIGNING_S = 0.25;
// Spreads the cost of starting effects: 14 ships that catch fire together take seven assignments,
// about 1.5 s from the first to the last.
constexpr int LIT_AT_ONCE = 2;  // in one assignment
// Intensities, not hull shares: the column starts at about 27% of the hull left, the blaze at 10%.
constexpr double COLUMN_FROM = 0.62, BLAZE_FROM = 0.86;
// Ranks are squared distances, so a dying ship at 100 m counts like another at about 55 m.
constexpr double DYING_RANK = 0.3;  // of a dying ship's squared distance
constexpr double OWN_SMOKE = 0.4;   // of the followed ship: whoever sails it still sees what lies ahead

constexpr Vec3 FLAME_SIZE{0.75f, 1.0f, 1.0f};

// Indexes into the recipe's parts, so the order must match the list that recipe() returns.
enum Part : std::size_t { FLAME, SMOKE, EMBERS, COLUMN, BLAZE };

// Along the ship's own axes: x across, y up, z to the bow. Everything that changes with the fire is set by style().
FxRecipe recipe() {
  constexpr Vec3 UP{0.0f, 1.0f, 0.0f};
  const Vec3 wind = fx_recipes::WIND;
  const Emission flame{.look = FxLook::FLAME,
                       .amount = 44,
                       .life = 0.8,
                       .explosiveness = 0.0,
                       .continuous = true,
                       .from = Emission::From::BOX,
                       .direction = UP,
                       .spread = 14.0,
                       .speed = {2.0, 4.0},
                       .gravity = Vec3(0.4f * wind.x, 4.0f, 0.4f * wind.z),
                       .size = FLAME_SIZE,
                       .raised = 0.3,
                       .scale_curve = {{0.0f, 0.5f}, {0.22f, 1.0f}, {1.0f, 0.15f}},
                       .angle = {-22.0, 22.0},
                       .ramp = {{0.0f, {1.0f, 0.92f, 0.5f}},
                                {0.2f, {1.0f, 0.62f, 0.1f}},
                                {0.6f, {0.96f, 0.3f, 0.04f, 0.95f}},
                                {1.0f, {0.55f, 0.1f, 0.02f, 0.0f}}},
                       .nearer = 2.0};
  // The ramp is white and carries only the fading, so the smoke's tint comes from the emission's
  // colour, which style() darkens as the fire grows.
  const Emission smoke{.look = FxLook::SMOKE,
                       .amount = 60,
                       .life = 5.6,
                       .explosiveness = 0.0,
                       .continuous = true,
                       .from = Emission::From::BOX,
                       .direction = UP,
                       .spread = 10.0,
                       .speed = {3.0, 5.0},
                       .gravity = wind + Vec3(0.0f, 1.6f, 0.0f),
                       .damping = {0.4, 0.8},
                       .raised = 0.5,
                       .scale_curve = {{0.0f, 0.5f}, {0.25f, 1.2f}, {1.0f, 3.0f}},
                       .angle = {-40.0, 40.0},
                       .spin = {-10.0, 10.0},
                       .ramp = {{0.0f, {1.0f, 1.0f, 1.0f, 0.0f}},
                                {0.08f, {1.0f, 1.0f, 1.0f, 0.95f}},
                                {0.55f, {1.0f, 1.0f, 1.0f, 0.6f}},
                                {1.0f, {1.0f, 1.0f, 1.0f, 0.0f}}},
                       .makes_way = true};
  const Emission embers{
      .look = FxLook::STREAK,
      .amount = 18,
      .life = 1.6,
      .explosiveness = 0.0,
      .continuous = true,
      .from = Emission::From::BOX,
      .direction = UP,
      .spread = 30.0,
      .gravity = wind + Vec3(0.0f, 1.5f, 0.0f),
      .facing = Emission::Facing::MOTION,
      .size = {0.12f, 1.0f, 1.0f},
      .ramp = {{0.0f, {1.0f, 0.9f, 0.5f}}, {0.5f, {1.0f, 0.45f, 0.08f}}, {1.0f, {0.3f, 0.05f, 0.0f}}}};
  // Starts from the smoke but lives 10 s instead of 5.6, with less wind, spread and damping, so it
  // climbs as a tall, narrow pillar.
  Emission column = smoke;
  column.amount = 60;
  column.life = 10.0;
  column.spread = 6.0;
  column.gravity = wind * 0.45f + Vec3(0.0f, 0.5f, 0.0f);
  column.damping = {0.05, 0.15};
  column.scale_curve = {{0.0f, 0.45f}, {0.12f, 0.9f}, {0.5f, 1.5f}, {1.0f, 2.4f}};
  column.spin = {-6.0, 6.0};
  column.color = {0.2f, 0.17f, 0.15f};
  column.ramp = {{0.0f, {1.0f, 1.0f, 1.0f, 0.0f}},
                 {0.05f, {}},
                 {0.4f, {1.0f, 1.0f, 1.0f, 0.95f}},
                 {0.75f, {1.0f, 1.0f, 1.0f, 0.6f}},
                 {1.0f, {1.0f, 1.0f, 1.0f, 0.0f}}};
  // A second seat of flame for the forward part of the ship, taller and denser in look through
  // faster, larger particles though fewer of them.
  Emission blaze = flame;
  blaze.amount = 24;
  blaze.life = 0.9;
  blaze.spread = 12.0;
  blaze.speed = {2.5, 5.0};
  blaze.gravity.y = 5.0f;
  blaze.angle = {-18.0, 18.0};
  blaze.scale_curve = {{0.0f, 0.45f}, {0.25f, 1.0f}, {1.0f, 0.1f}};
  blaze.nearer = 2.5;
  return {.parts = {flame, smoke, embers, column, blaze}};
}

}  // namespace

double fire_intensity(const ShipState& state) {
  // With half the hull or more the loss is 0; with a quarter left it is 0.5, so the intensity is
  // 0.65; with none it is 1. The floor of 1 for hull_max avoids a division by zero.
  const double lost = clamp((BURNS_BELOW - state.hull_hp / std::max(1.0, state.hull_max)) / BURNS_BELOW, 0.0, 1.0);
  return lost > 0.0 ? lerp(LEAST, 1.0, lost) : 0.0;
}

ShipFires::ShipFires(Fx& fx, const engine::Scene& scene, const Sim& sim, const FleetShow& fleet, const Models& models)
    : _fx(fx), _scene(scene), _sim(sim), _fleet(fleet), _models(models) {
  // All effects are made here once, and later only started and stopped, so a ship catching fire in
  // battle makes no new ones.
  const FxRecipe fire = recipe();
  for (std::size_t i = 0; i < MOST_FIRES; ++i) _fires.push_back({.effect = &fx.make(fire)});
  _candidates.reserve(sim.ships().size());
}

int ShipFires::burning() const {
  return static_cast<int>(std::ranges::count_if(_fires, [](const Fire& fire) { return fire.ship != nullptr; }));
}

// The choice of ships is made four times a second, but poses, opacity and light are set in each
// frame, or fires would lag behind moving ships.
void ShipFires::frame(double dt) {
  _next_assignment -= dt;
  if (_next_assignment <= 0.0) {
    _next_assignment = ASSIGNING_S;
    rank_ships();
    assign();
  }
  for (const Fire& fire : _fires) {
    if (!fire.ship) continue;
    const DrawnShip& ship = _fleet.drawn_ship(fire.ship->id());
    fire.effect->set_place(ship.pose());
    const double opacity = fire.ship == _sim.view.focus_ship() ? OWN_SMOKE : 1.0;
    // Must come after assign(): style() replaces the smoke's whole colour, alpha included. The
    // followed ship's smoke has an opacity of 0.4, and 0.12 once fully cleared.
    for (const Part part : {SMOKE, COLUMN}) fire.effect->part(part).color.a = opacity * lerp(1.0, 0.3, ship.cleared());
    for (const Part part : {FLAME, BLAZE}) {
      // Flames both shrink and fade on a cleared ship, so the deck stays visible through them.
      fire.effect->part(part).size = FLAME_SIZE * static_cast<float>(lerp(1.0, 0.4, ship.cleared()));
      fire.effect->part(part).color.a = lerp(1.0, 0.55, ship.cleared());
    }
    shine(fire);
  }
}

// A flickering light on deck, hull and sails. In a deck battle it leaves both crews their colours.
void ShipFires::shine(const Fire& fire) const {
  // The ship's id shifts the time, so that neighbouring fires do not flicker in step. The two
  // sines keep the light between 0.74 and 1.26 of its strength.
  const double t = _fx.time() + fire.ship->id();
  const double flicker = 1.0 + 0.16 * std::sin(17.0 * t) + 0.1 * std::sin(29.0 * t + 1.3);
  const double cleared = _fleet.drawn_ship(fire.ship->id()).cleared();
  // The flame's place is in the ship's frame, so the effect's own place carries it into the world;
  // frame() must have set that place first.
  const Vec3 above = fire.effect->part(FLAME).place + Vec3(0.0f, 1.5f, 0.0f);
  _fx.shine({.pos = Vec3(fire.effect->place() * engine::Vec4(above, 1.0f)),
             .reach = 12.0 + 20.0 * fire.intensity,
             .color = {1.0f, 0.62f, 0.25f},
             .energy = 4.5 * fire.intensity * flicker * lerp(1.0, 0.3, cleared)});
}

// Builds the list that assign() works from: burning, shown, within reach and still above water. A
// zoomed-in camera sees further, so the reach grows with its magnification.
void ShipFires::rank_ships() {
  _candidates.clear();
  const double reach = SEEN_M * magnification(_scene.camera);
  for (const Ship& ship : _sim.ships()) {
    const double intensity = fire_intensity(ship.state), away = glm::distance(ship.position(), _scene.camera.pos);
    const DrawnShip& drawn = _fleet.drawn_ship(ship.id());
    const HullInfo& hull = _models.hull_info(ship.level());
    // Tests the deck above the keel's centre, in the drawn pose: once that point is below height
    // 0, the fire goes out even if bow or stern still shows.
    const bool drowned = drawn.at({0.0f, hull.deck_y, hull.keel_center_z}).y < 0.0f;
    if (intensity <= 0.0 || away > reach || !drawn.shown() || drowned) continue;
    _candidates.push_back({&ship, intensity, away * away * (intensity >= COLUMN_FROM ? DYING_RANK : 1.0)});
  }
  std::ranges::sort(_candidates, {}, &Candidate::rank);
  const double particles = _fx.quality().particles;
  // Lower particle quality keeps the 8 or 4 best-ranked ships instead of 14. A ship cut off here
  // also loses a fire it already has, in assign().
  const std::size_t most = particles >= 0.95 ? MOST_FIRES : particles >= 0.55 ? 8 : 4;
  if (_candidates.size() > most) _candidates.resize(most, {});
}

// Fires are put out first, so that their effects are free for ships that have just entered the
// list. A ship repaired to half its hull is no longer a candidate and goes out this way too.
void ShipFires::assign() {
  for (Fire& fire : _fires) {
    if (fire.ship && std::ranges::find(_candidates, fire.ship, &Candidate::ship) == _candidates.end()) put_out(fire);
  }
  int lit = 0;
  for (const Candidate& candidate : _candidates) {
    Fire* fire = fire_of(*candidate.ship);
    if (!fire) {
      // Goes on rather than stops, because ships further down may already burn and still need
      // their new style. Those skipped get their turn in a later assignment.
      if (lit == LIT_AT_ONCE) continue;
      fire = free_fire();
      if (!fire) continue;
      ++lit;
      // The ship must be set before style(), which reads its level. Place and style come before
      // start(), so the fire begins on this ship and not where the effect burned last.
      fire->ship = candidate.ship;
      fire->effect->set_place(_fleet.drawn_ship(candidate.ship->id()).pose());
      style(*fire, candidate.intensity);
      fire->effect->start();
    } else if (std::abs(fire->intensity - candidate.intensity) > 0.001) {
      // Runs only when the intensity has really changed, so a steady fire is not sent again at
      // each assignment.
      style(*fire, candidate.intensity);
    }
  }
}

ShipFires::Fire* ShipFires::fire_of(const Ship& ship) {
  const auto found = std::ranges::find(_fires, &ship, &Fire::ship);
  return found == _fires.end() ? nullptr : &*found;
}

// The one that went out first: its smoke has blown away.
ShipFires::Fire* ShipFires::free_fire() {
  Fire* oldest = nullptr;
  for (Fire& fire : _fires) {
    if (!fire.ship && (!oldest || fire.free_since < oldest->free_since)) oldest = &fire;
  }
  return oldest;
}

// Without a ship, frame() no longer moves or lights the effect. It stays at its last place, and
// the time noted here lets free_fire() pick the one that has been out longest.
void ShipFires::put_out(Fire& fire) {
  fire.effect->stop();
  fire.ship = nullptr;
  fire.free_since = _fx.time();
}

// A small fire aft of the middle grows forward and outward, and its smoke turns black. Ships that are nearly lost stand
// under a column that can be seen from everywhere, and burn forward too.
void ShipFires::style(Fire& fire, double intensity) const {
  fire.intensity = intensity;
  const HullInfo& hull = _models.hull_info(fire.ship->level());
  // Particles scale with the ship, within limits: 16 m or less at the waterline gives 0.8, 20 m
  // gives 1, and 30 m or more gives 1.5.
  const double size = clamp(hull.waterline_length / 20.0, 0.8, 1.5);
  // Rescales the intensity so that each stage runs from 0 at its own threshold to 1 at full fire:
  // 0.81 is halfway for the column, while the blaze is still at 0.
  const auto progress = [intensity](double from) { return clamp((intensity - from) / (1.0 - from), 0.0, 1.0); };
  const double grown = progress(LEAST), column = progress(COLUMN_FROM), dying = progress(BLAZE_FROM);
  const auto scales = [size](double from, double to) { return Span(from * size, to * size); };

  const Vec3 patch(hull.beam * (0.16 + 0.14 * grown), 0.2, hull.waterline_length * (0.07 + 0.3 * grown));
  // A new fire sits 16% of the length aft of the keel's centre, 3.2 m on a 20 m ship, and reaches
  // the centre at full intensity.
  const Vec3 middle(0.0, hull.deck_y + 0.15, hull.keel_center_z - 0.16 * hull.waterline_length * (1.0 - grown));
  FxEffect& effect = *fire.effect;
  const auto set = [&](Part part, const Vec3& place, const Vec3& extent, const Span& scale, double share) {
    // Writes the part's shape and then sends it with its share of the particles; 0 is passed for
    // parts that this stage of the fire does not have yet.
    Emission& emission = effect.part(part);
    emission.place = place;
    emission.extent = extent;
    emission.scale = scale;
    effect.send(part, share);
  };

  set(FLAME, middle, patch, scales(1.4 + 1.2 * intensity, 2.6 + 2.6 * intensity), 0.5 + 0.5 * grown);
  set(SMOKE, middle + Vec3(0, 1, 0), patch * Vec3(0.8f, 1.0f, 0.8f),
      scales(2.8 + 2.2 * intensity, 4.0 + 3.4 * intensity), 0.6 + 0.4 * grown);
  // Reaches its darkest at 0.62, just where the column starts, and that is the column's own
  // colour, so the two blend.
  effect.part(SMOKE).color = engine::mixed({0.62f, 0.6f, 0.58f}, {0.2f, 0.17f, 0.15f},
                                           clamp((intensity - LEAST) / (COLUMN_FROM - LEAST), 0.0, 1.0));
  set(EMBERS, middle + Vec3(0.0f, 0.3f, 0.0f), patch, {0.35, dying > 0.0 ? 1.0 : 0.6},
      grown > 0.15 ? std::min(1.0, grown + (dying > 0.0 ? 0.4 : 0.0)) : 0.0);
  effect.part(EMBERS).speed = {3.0, dying > 0.0 ? 13.0 : 7.0};
  set(COLUMN, middle + Vec3(0.0f, 2.2f, 0.0f), patch * Vec3(0.6f, 1.0f, 0.5f),
      scales(4.6 + 2.0 * column, 6.8 + 3.4 * column), column > 0.0 ? 0.75 + 0.25 * column : 0.0);
  // The column comes in at 0.75 of its particles rather than from nothing, and then rises faster
  // as the ship nears its end.
  effect.part(COLUMN).speed = {3.8 + column, 4.8 + 1.4 * column};
  set(BLAZE, {0.0, hull.deck_y + 0.15, hull.keel_center_z + 0.22 * hull.waterline_length},
      {0.24 * hull.beam, 0.2, 0.16 * hull.waterline_length}, scales(3.0 + 1.2 * dying, 4.6 + 2.0 * dying),
      dying > 0.0 && _fx.quality().particles >= 0.55 ? 0.6 + 0.4 * dying : 0.0);
}

}  // namespace kav
