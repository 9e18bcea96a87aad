/*
 * Turns events of a sea battle into bursts of short-lived sprites. Each effect method picks looks,
 * speeds, lives and sizes, partly at random, and passes them to add(), which packs one puff into
 * one instance stamped with the scene's current time. After that the instance stays as written
 * until frame() finds its age past its life. Without regular calls of frame(), finished puffs
 * would stay in the list and take up room until add() drops them.
 */
#include "game/naval/show/puffs.h"

#include "game/rules/kav_config.h"

namespace kav {
namespace {

using engine::Color;
using engine::Mat4;
using engine::rgb;
using engine::Vec3;
using engine::Vec4;

constexpr Color WHITE = rgb(0xffffff), POWDER = rgb(0xe8e4dc), SOOT = rgb(0x58524c), FLAME = rgb(0xffa030);
constexpr Color SPRAY = rgb(0xe8f6ff), SPLINTER = rgb(0xa86c3c), SPARK = rgb(0xffd070);

engine::MeshRef make_quad() {
  engine::MeshBuilder quad;
  quad.quad({-1, 1, 0}, {1, 1, 0}, {1, -1, 0}, {-1, -1, 0});
  auto material = std::make_shared<engine::Material>("puff");
  material->blend = engine::Blend::PREMULTIPLIED;
  // Puffs overlap and are seen through, so none may hide another by writing depth.
  material->depth_write = false;
  material->two_sided = true;
  return std::make_shared<engine::Mesh>(std::vector{quad.take(material)});
}

}  // namespace

Puffs::Puffs(engine::Scene& scene)
    : _scene(scene), _node(scene.root.make<engine::InstancesNode>("Puffs", make_quad())) {
  _node.instances.reserve(MOST);
}

// In an instance's extra, x is the time of birth and y the life in seconds. Erasing keeps the
// order of the rest, so the front of the list stays the oldest, which add() relies on.
void Puffs::frame() {
  const auto over = [&](const auto& puff) { return _scene.time - puff.extra.x > puff.extra.y; };
  std::erase_if(_node.instances, over);
}

void Puffs::add(const Puff& puff) {
  auto& instances = _node.instances;
  // Drops 256 of 2048 at once, so that a full list is not shifted again for each new puff. They go
  // by age, even if some still have time to live.
  if (instances.size() == MOST) instances.erase(instances.begin(), instances.begin() + MOST / 8);
  // No transform, but what the program works one out from.
  const Mat4 facts(Vec4(puff.velocity, 0.0f), Vec4(puff.from_size, puff.to_size, _rng.unit(), 0.0f),
                   engine::linear(puff.color), Vec4(puff.pos, 1.0f));
  instances.push_back({facts, Vec4(_scene.time, puff.life, static_cast<float>(puff.look), 0.0f)});
}

// Picks from a cube, not a ball: each axis stays within `length`, but the whole vector can be up
// to 1.73 times as long.
Vec3 Puffs::any_way(double length) {
  return Vec3{_rng.real(-length, length), _rng.real(-length, length), _rng.real(-length, length)};
}

void Puffs::muzzle(const Vec3& pos, const Vec3& direction) {
  // The wide range of pushes draws the smoke out into a plume along the barrel instead of one
  // ball.
  for (int i = 0; i < 8; ++i) {
    const float push = static_cast<float>(_rng.real(3.0, 30.0));
    add({Look::SMOKE, pos + direction * 0.4f, direction * push + any_way(1.8) + Vec3(0, 1, 0), _rng.real(1.5, 3.2),
         _rng.real(0.5, 0.9), _rng.real(2.2, 4.2), POWDER});
  }
  add({Look::FLASH, pos + direction * 0.8f, direction * 8.0f, 0.13, 1.6, 3.4, FLAME});  // shines through the smoke
}

void Puffs::twang(const Vec3& pos, const Vec3& direction) {
  for (int i = 0; i < 3; ++i) {
    const float push = static_cast<float>(_rng.real(1.0, 6.0));
    add({Look::SMOKE, pos, direction * push + any_way(0.8), 0.7, 0.2, 0.9, WHITE});
  }
}

void Puffs::splash(const Vec3& pos) {
  add({Look::RING, pos + Vec3(0, 0.3f, 0), Vec3(0.0f), 1.6, 0.8, 5.5, SPRAY});
  add({Look::JET, pos, Vec3(0.0f), 1.5, _rng.real(8.0, 11.0), 3.0, SPRAY});
  for (int i = 0; i < 9; ++i) {
    const Vec3 velocity{_rng.real(-2.6, 2.6), _rng.real(5.0, 11.0), _rng.real(-2.6, 2.6)};
    // Drops thrown up faster live longer: 1 s at a rise of 5, 2.2 s at 11.
    add({Look::WATER, pos, velocity, 0.2 * velocity.y, _rng.real(0.2, 0.4), _rng.real(0.3, 0.6), SPRAY});
  }
}

// The shield's flash grows with its share: at 0.5 it swells to 3.25. Soot and chips come in full
// unless the shield caught the whole blow.
void Puffs::hit(const Vec3& pos, const Vec3& normal, double shielded) {
  if (shielded > 0.0) add({Look::FLASH, pos + normal * 0.4f, Vec3(0.0f), 0.3, 1.0, 1.5 + 3.5 * shielded, SHIELD_COLOR});
  if (shielded >= 1.0) return;
  for (int i = 0; i < 5; ++i) {
    const float push = static_cast<float>(_rng.real(1.0, 7.0));
    add({Look::SMOKE, pos, normal * push + any_way(2.0), _rng.real(0.9, 1.7), 0.5, _rng.real(1.4, 2.4), SOOT});
  }
  for (int i = 0; i < 9; ++i) {
    const float push = static_cast<float>(_rng.real(3.0, 11.0));
    add({Look::CHIP, pos, normal * push + any_way(4.0) + Vec3(0, 4, 0), 1.3, _rng.real(0.12, 0.3), 0.12, SPLINTER});
  }
}

void Puffs::spark(const Vec3& pos) {
  for (int i = 0; i < 6; ++i) add({Look::FLASH, pos, any_way(7.0), _rng.real(0.15, 0.35), 0.25, 0.05, SPARK});
}

void Puffs::flash(const Vec3& pos, double size) {
  add({Look::FLASH, pos, Vec3(0.0f), 0.22, 0.5 * size, 1.3 * size, FLAME});
}

// Strength widens the puffs but does not add more: at 1 the smoke swells from 2.4 to 9.5, while
// the flames shrink from 3.0 to 0.5.
void Puffs::burn(const Vec3& pos, double strength) {
  add({Look::SMOKE, pos + Vec3(0, 1, 0), Vec3(0, 14, 0) + any_way(1.5), _rng.real(5.0, 8.0), 1.4 + strength,
       5.0 + 4.5 * strength, SOOT});
  for (int i = 0; i < 2; ++i) {
    add({Look::FLASH, pos + any_way(0.5), Vec3(0, 4, 0), _rng.real(0.4, 0.8), 1.6 + 1.4 * strength, 0.5, FLAME});
  }
}

void Puffs::foam(const Vec3& pos) {
  add({Look::RING, pos + Vec3(0, 0.35f, 0), Vec3(0.0f), 1.8, 0.4, _rng.real(1.5, 3.0), WHITE});
  add({Look::WATER, pos, Vec3(0, 3, 0) + any_way(1.0), 0.7, 0.2, _rng.real(0.4, 0.9), WHITE});
}

}  // namespace kav
