// Smoke, fire, water and splinters, each a soft ball that flies, swells and fades.
//
// The graphics card moves them: here they are only born and, when their time is over, forgotten. All together are
// one draw call. When there are too many at once, the oldest go first.
#pragma once

#include "engine/random.h"
#include "engine/show/scene.h"

namespace kav {

class Puffs {
 public:
  explicit Puffs(engine::Scene& scene);

  void frame();

  void muzzle(const engine::Vec3& pos, const engine::Vec3& direction);  // a cannon's
  void twang(const engine::Vec3& pos, const engine::Vec3& direction);   // a harpoon's
  void splash(const engine::Vec3& pos);
  // `shielded`: the share of the blow that a shield caught.
  void hit(const engine::Vec3& pos, const engine::Vec3& normal, double shielded);
  void spark(const engine::Vec3& pos);
  void flash(const engine::Vec3& pos, double size);
  void burn(const engine::Vec3& pos, double strength);  // a lick of fire and its smoke
  void foam(const engine::Vec3& pos);                   // air from a sinking hull

  std::size_t count() const { return _node.instances.size(); }
  static constexpr std::size_t MOST = 2048;

 private:
  // As the program `puff` knows them.
  enum class Look { SMOKE, FLASH, WATER, CHIP, RING, JET };
  struct Puff {
    Look look;
    engine::Vec3 pos, velocity;
    double life, from_size, to_size;  // s, m
    engine::Color color;
  };
  void add(const Puff& puff);
  engine::Vec3 any_way(double length);

  engine::Scene& _scene;
  engine::InstancesNode& _node;
  engine::Random _rng;
};

}  // namespace kav
