/*
 * Draws harpoon ropes by rebuilding the whole instance list in each frame(). Attached lines come
 * from the combat state, ropes of flying harpoons from its projectiles, and cut ropes from the
 * loose ends that part() leaves when a line is cut. Two things outlive a frame: the eased slack of
 * each attached line and the motion of the loose ends. The ends are found through the drawn ships,
 * so the fleet's poses for this frame should be set before frame() runs.
 */
#include "game/naval/show/ropes.h"

#include <glm/gtc/quaternion.hpp>

#include "engine/show/ease.h"

namespace kav {
namespace {

using engine::ease;
using engine::Mat4;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

// Slack is the share of the full sag that a rope shows; the rate is how fast it eases from one
// value to the other.
constexpr double SLACK_REELING = 0.12, SLACK_IDLE = 0.6, SLACK_RATE = 1.6;  // a second
constexpr double LOOSE_S = 1.6, LOOSE_HANGS_M = 3.0, LOOSE_RATE = 2.5;
constexpr std::size_t MOST_LOOSE = 24;
constexpr double GRAVITY = 9.8;

}  // namespace

// A tube of radius 1 along z from 0 to 1.
engine::MeshRef rope_mesh() {
  // A rope can bend only where the tube has rings, hence the many short segments along its length.
  constexpr int SEGMENTS = 16, SIDES = 5;
  engine::MeshBuilder tube;
  for (int i = 0; i < SEGMENTS; ++i) {
    const float from = static_cast<float>(i) / SEGMENTS, to = static_cast<float>(i + 1) / SEGMENTS;
    tube.cylinder({0, 0, from}, {0, 0, to}, 1.0, 1.0, SIDES, false);
  }
  return std::make_shared<engine::Mesh>(std::vector{tube.take(std::make_shared<engine::Material>("rope"))});
}

// The matrix sends z = 0 to `from` and z = 1 to `to`. Its x and y columns are zero, so it flattens
// the tube to a line: the thickness has to come from the program that draws it, as do sag and
// tremble.
engine::InstancesNode::Instance rope(const Vec3& from, const Vec3& to, double sag, double tremble, double phase) {
  return {Mat4(Vec4(0.0f), Vec4(0.0f), Vec4(to - from, 0.0f), Vec4(from, 1.0f)), Vec4(sag, tremble, phase, 0.0f)};
}

Ropes::Ropes(engine::Scene& scene, const Combat& combat, const FleetShow& fleet, const Models& models)
    : _scene(scene),
      _combat(combat),
      _fleet(fleet),
      _models(models),
      _node(scene.root.make<engine::InstancesNode>("Ropes", rope_mesh())) {}

void Ropes::listen(MatchEvents& events) {
  events.line_cut.connect(*this, [this](const LineCut& cut) { part(cut.line); });
}

void Ropes::frame(double dt, double since_step) {
  _node.instances.clear();
  // Mark and sweep: hold() marks the lines that still exist, and the rest lose their slack below.
  for (Held& held : _held) held.stands = false;
  for (const HarpoonLine& line : _combat.lines()) hold(line, dt);
  std::erase_if(_held, [](const Held& held) { return !held.stands; });

  for (const Projectile& harpoon : _combat.projectiles()) {
    if (harpoon.kind != ProjectileKind::HARPOON || !harpoon.owner) continue;
    const Vec3 from = at(*harpoon.owner, launcher_muzzle(*harpoon.owner, harpoon.launcher, harpoon.level));
    // The simulation moves in steps, so the harpoon is carried on by the time since the last one.
    // The rope ends one unit behind that point, at the tail.
    const Vec3 tail = harpoon.pos + harpoon.vel * static_cast<float>(since_step) - engine::normalized(harpoon.vel);
    draw(from, tail, 0.25 + 0.03 * glm::distance(from, tail));
  }
  swing(dt);
}

void Ropes::hold(const HarpoonLine& line, double dt) {
  auto held = std::ranges::find_if(_held, [&](const Held& other) { return other.line.is(line); });
  if (held == _held.end()) held = _held.insert(held, {line, SLACK_IDLE, true});
  held->stands = true;

  const auto& pairs = _combat.pairs();
  // Two ships that have harpooned each other may share one pair, so either may be its attacker.
  const auto pair = std::find_if(pairs.begin(), pairs.end(), [&](const LinePair& p) {
    return (p.attacker == line.attacker && p.victim == line.victim) ||
           (p.attacker == line.victim && p.victim == line.attacker);
  });
  const double tension = pair == pairs.end() ? 0.3 : pair->tension;
  const bool reeling = pair != pairs.end() && pair->reel > 0.0;
  // Eased, so a rope tightens visibly when reeling starts instead of jumping.
  held->slack += ((reeling ? SLACK_REELING : SLACK_IDLE) - held->slack) * ease(SLACK_RATE, dt);

  const Vec3 from = at(*line.attacker, launcher_muzzle(*line.attacker, line.launcher, line.level));
  const Vec3 to = at(*line.victim, line.hit_local);
  // At 50 m the full sag is 4.3, which gives 2.58 idle and 0.52 when reeled in. The time of
  // attachment sets the phase, so ropes attached at different times do not tremble in step.
  draw(from, to, held->slack * (0.07 * glm::distance(from, to) + 0.8), 0.05 + 0.22 * tension, 7.0 * line.attached_at);
}

void Ropes::part(const HarpoonLine& line) {
  const Vec3 root = launcher_muzzle(*line.attacker, line.launcher, line.level);
  const Vec3 middle = 0.5f * (at(*line.attacker, root) + at(*line.victim, line.hit_local));
  // Ends are added and expire in pairs, so dropping the first two removes one whole cut rope.
  if (_loose.size() + 2 > MOST_LOOSE) _loose.erase(_loose.begin(), _loose.begin() + 2);
  _loose.push_back({line.attacker, root, middle, Vec3(0, 3, 0)});
  _loose.push_back({line.victim, line.hit_local, middle, Vec3(0, 2, 0)});
}

// Must run after the list is cleared, since it draws too. The root is worked out anew each time,
// so a loose end follows its ship.
void Ropes::swing(double dt) {
  for (LooseEnd& end : _loose) {
    const Vec3 root = at(*end.ship, end.root);
    end.t += dt;
    end.velocity.y -= static_cast<float>(GRAVITY * dt);
    end.tip += end.velocity * static_cast<float>(dt);
    const float pulled = static_cast<float>(ease(LOOSE_RATE, dt));
    // Besides falling, the tip is drawn towards a point 3 m below its root, so it swings in to the
    // hull and hangs there.
    end.tip = glm::mix(end.tip, root - Vec3(0.0f, LOOSE_HANGS_M, 0.0f), pulled);
    draw(root, end.tip, 0.5);
  }
  std::erase_if(_loose, [](const LooseEnd& end) { return end.t > LOOSE_S; });
}

// In the ship's frame.
Vec3 Ropes::launcher_muzzle(const Ship& ship, int launcher, int level) const {
  // The muzzle is given in the launcher's own frame: turn it by the mount's yaw first, then move
  // it to the mount.
  const Mount mount = ship.mount_local({SlotKind::HARPOON, launcher});
  const auto turn = glm::angleAxis(static_cast<float>(mount.yaw), Vec3(0.0f, 1.0f, 0.0f));
  return mount.position + turn * _models.muzzle("harpoon", level);
}

// Distance counts from the `from` end alone. A rope too far away is left out of the list, but its
// slack or swing has already been updated, so it comes back in the right state.
void Ropes::draw(const Vec3& from, const Vec3& to, double sag, double tremble, double phase) {
  if (glm::distance(from, _scene.camera.pos) > LOD.projectile_draw_r) return;
  _node.instances.push_back(rope(from, to, sag, tremble, phase));
}

}  // namespace kav
