#include "game/naval/show/combat_show.h"

#include <glm/gtc/matrix_transform.hpp>

#include "game/appearance/show/ship_paint.h"

namespace kav {
namespace {

using engine::Mat4;
using engine::Mesh;
using engine::MeshBuilder;
using engine::MeshRef;
using engine::Vec3;
using engine::Vec4;

constexpr float LONGEST_TRAIL_M = 8.0f;

MeshRef make_ball() {
  auto iron = std::make_shared<engine::Material>();
  iron->albedo = {0.13f, 0.12f, 0.12f};
  iron->metallic = 0.6;
  iron->roughness = 0.35;
  iron->emission = {1.0f, 0.45f, 0.12f};
  iron->emission_energy = 0.03;
  MeshBuilder ball;
  ball.sphere(Vec3(0.0f), Vec3(0.4f), 10, 6);
  return std::make_shared<Mesh>(std::vector{ball.take(iron)});
}

// Along z, from its faint end to the ball, 1 m long.
MeshRef make_trail() {
  auto haze = std::make_shared<engine::Material>();
  haze->blend = engine::Blend::ALPHA;
  haze->unshaded = haze->vertex_colors = true;
  haze->depth_write = haze->receives_shadows = false;
  MeshBuilder trail;
  trail.cylinder({0, 0, 0}, {0, 0, 1}, 0.05, 0.34, 8, false);
  for (engine::Vertex& vertex : trail.vertices()) vertex.color = {0.96f, 0.94f, 0.9f, 0.6f * vertex.pos.z};
  return std::make_shared<Mesh>(std::vector{trail.take(haze)});
}

MeshRef make_spear() {
  MeshBuilder spear;
  spear.color = painted(BLACK_IRON, Stuff::METAL);
  spear.box({0, 0, -0.9f}, {0.14f, 0.14f, 2.2f});
  spear.color = painted(GOLD, Stuff::METAL);
  spear.box({0, 0, 0.3f}, {0.24f, 0.24f, 0.24f});
  spear.box({0, 0, 0.62f}, {0.1f, 0.44f, 0.6f});
  spear.box({0, 0, 0.62f}, {0.44f, 0.1f, 0.6f});
  spear.cylinder({0, 0, 0.9f}, {0, 0, 1.2f}, 0.12, 0.0, 4);
  return std::make_shared<Mesh>(std::vector{spear.take(std::make_shared<engine::Material>("ship"))});
}

// At `pos`, with z along `direction`, which may be of any length.
Mat4 along(const Vec3& pos, const Vec3& direction) {
  const Vec3 z = engine::normalized(direction);
  const Vec3 x = engine::normalized(glm::cross(std::abs(z.y) < 0.95f ? Vec3(0, 1, 0) : Vec3(1, 0, 0), z));
  return Mat4(Vec4(x, 0.0f), Vec4(glm::cross(z, x), 0.0f), Vec4(direction, 0.0f), Vec4(pos, 1.0f));
}

}  // namespace

CombatShow::CombatShow(engine::Scene& scene, const Combat& combat, const FleetShow& fleet, const Models& models)
    : _scene(scene),
      _combat(combat),
      _balls(scene.root.make<engine::InstancesNode>("Cannonballs", make_ball())),
      _trails(scene.root.make<engine::InstancesNode>("BallTrails", make_trail())),
      _spears(scene.root.make<engine::InstancesNode>("HarpoonSpears", make_spear())),
      _ropes(scene, combat, fleet, models) {}

void CombatShow::frame(double dt, double since_step) {
  const float ahead = static_cast<float>(since_step);
  for (engine::InstancesNode* node : {&_balls, &_trails, &_spears}) node->instances.clear();
  for (const Projectile& projectile : _combat.projectiles()) {
    if (!in_reach(projectile.pos)) continue;
    if (projectile.kind == ProjectileKind::BALL) {
      draw_ball(projectile, ahead);
    } else {
      const Vec3 way = engine::normalized(projectile.vel);
      _spears.instances.push_back({along(projectile.pos + projectile.vel * ahead, way)});
    }
  }
  _ropes.frame(dt, since_step);
}

void CombatShow::draw_ball(const Projectile& ball, float ahead) {
  const float gravity = static_cast<float>(CANNON.gravity);
  const Vec3 pos = ball.pos + ball.vel * ahead - Vec3(0.0f, 0.5f * gravity * ahead * ahead, 0.0f);
  _balls.instances.push_back({glm::translate(Mat4(1.0f), pos)});

  const Vec3 velocity = ball.vel - Vec3(0.0f, gravity * ahead, 0.0f);
  const float flown = (static_cast<float>(ball.flown) + ahead) * glm::length(velocity);
  const Vec3 trail = engine::normalized(velocity) * std::min(LONGEST_TRAIL_M, 0.9f * flown + 0.5f);
  _trails.instances.push_back({along(pos - trail, trail)});
}

bool CombatShow::in_reach(const Vec3& pos) const {
  return glm::distance(pos, _scene.camera.pos) < LOD.projectile_draw_r;
}

}  // namespace kav
