#include "game/appearance/show/armament.h"

namespace kav {
namespace {

constexpr double RECOIL_M = 0.45, RECOIL_S = 0.6;

}  // namespace

Armament::Armament(engine::Node3& parent, const Ship& ship, const ShipParts& parts)
    : _ship(&ship), _parts(&parts), _root(&parent.make<engine::Node3>("Guns")) {
  for (Piece& piece : _pieces) piece.node = &_root->make<engine::MeshNode>("Weapon", nullptr);
}

void Armament::refresh(bool may_grow) {
  if (std::exchange(_ship_level, _ship->level()) != _ship->level()) {  // everything stands elsewhere now
    for (Piece& piece : _pieces) piece.level = 0;
  }
  const HullMounts& mounts = _parts->models().hull_mounts(_ship_level);
  const auto fill_all = [&](SlotKind kind, const auto& carried, std::size_t places) {
    for (std::size_t i = 0; i < carried.room(); ++i) {
      const bool there = i < carried.size() && i < places;
      fill({kind, static_cast<int>(i)}, there ? carried[i].level : 0, may_grow);
    }
  };
  fill_all(SlotKind::PORT, _ship->state.cannons_port, mounts.cannons_port.size());
  fill_all(SlotKind::STARBOARD, _ship->state.cannons_starboard, mounts.cannons_starboard.size());
  fill_all(SlotKind::HARPOON, _ship->state.harpoons, mounts.harpoons.size());
}

void Armament::fill(const SlotKey& slot, int level, bool may_grow) {
  Piece& changed = piece(slot);
  changed.node->visible = level > 0;
  if (std::exchange(changed.level, level) == level || level == 0) return;
  const bool harpoon = slot.kind == SlotKind::HARPOON;
  changed.node->mesh = harpoon ? _parts->harpoon(level) : _parts->cannon(level);
  changed.node->casts_shadow = harpoon;  // eight guns would cost more than theirs are worth
  changed.mount = _ship->mount_local(slot);
  if (may_grow) changed.growth.start(NEW_PIECE);
  place(changed);
}

void Armament::recoil(const SlotKey& slot) { piece(slot).recoil = 1.0; }

void Armament::frame(double dt) {
  for (Piece& moving : _pieces) {
    const bool grows = moving.growth.frame(dt), recoils = moving.recoil > 0.0;
    moving.recoil = std::max(0.0, moving.recoil - dt / RECOIL_S);
    if (grows || recoils) place(moving);
  }
}

void Armament::place(const Piece& piece) {
  const engine::Vec3 ahead(std::sin(piece.mount.yaw), 0.0f, std::cos(piece.mount.yaw));
  const double back = RECOIL_M * piece.recoil * piece.recoil;
  piece.node->place(piece.mount.position - ahead * static_cast<float>(back), piece.mount.yaw, piece.growth.size());
}

Armament::Piece& Armament::piece(const SlotKey& slot) {
  const int first = slot.kind == SlotKind::PORT ? 0 : slot.kind == SlotKind::STARBOARD ? 4 : 8;
  return _pieces[static_cast<std::size_t>(first + slot.index)];
}

}  // namespace kav
