// The weapons on a ship's mounts. They follow the ship's record, jump back when they fire, and grow in when they are
// new.
#pragma once

#include "engine/show/node.h"
#include "game/appearance/show/growth.h"
#include "game/appearance/show/ship_parts.h"
#include "game/naval/kav_ship.h"

namespace kav {

class Armament {
 public:
  Armament(engine::Node3& parent, const Ship& ship, const ShipParts& parts);

  void refresh(bool may_grow);
  void frame(double dt);
  void show(bool on) { _root->visible = on; }

  void recoil(const SlotKey& slot);

 private:
  struct Piece {
    engine::MeshNode* node;
    int level = 0;  // 0: there is none
    Mount mount;
    Growth growth;
    double recoil = 0.0;  // share that is left of it
  };
  static void place(const Piece& piece);
  Piece& piece(const SlotKey& slot);
  void fill(const SlotKey& slot, int level, bool may_grow);

  const Ship* _ship;
  const ShipParts* _parts;
  engine::Node3* _root;
  std::array<Piece, 12> _pieces;  // four to port, four to starboard, four harpoons
  int _ship_level = 0;
};

}  // namespace kav
