#include "game/appearance/show/hull_cover.h"

namespace kav {
namespace {

constexpr engine::ByKind<Cover, double> SECONDS{0.6, 0.8, 0.8, 0.85};

}  // namespace

void HullCover::start(Cover cover, const engine::MeshRef& mesh, const engine::Vec3& at) {
  const bool weightier_runs = _node->visible && _cover == Cover::BREAK && cover != Cover::BREAK;
  if (weightier_runs) return;
  _cover = cover;
  _age = 0.0;
  _node->mesh = mesh;
  _node->visible = true;
  _node->extra = engine::Vec4(static_cast<float>(cover), at);
}

void HullCover::frame(double dt) {
  if (!_node->visible) return;
  _age += dt / SECONDS[static_cast<std::size_t>(_cover)];
  _node->visible = _age < 1.0;
  _node->extra.x = static_cast<float>(static_cast<double>(_cover) + std::min(_age, 0.999));
}

}  // namespace kav
