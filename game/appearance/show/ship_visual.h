// What is seen of one ship: its hull with masts and sails, its weapons, armour and pennant.
//
// It follows the ship's record and never changes it. Where the ship is drawn, and when it sinks, is told by whoever
// moves it (DrawnShip).
#pragma once

#include "game/appearance/show/armament.h"
#include "game/appearance/show/hull_cover.h"
#include "game/appearance/show/plating.h"

namespace kav {

class ShipVisual {
 public:
  ShipVisual(engine::Node& parent, const Ship& ship, const ShipParts& parts);

  // Brings the pieces in line with the ship's record if that has changed; cheap otherwise.
  void refresh();
  void frame(double dt);  // what moves by itself

  void show(bool on) { _root->visible = on; }
  void show_details(bool on) { _details->visible = on; }  // all but the hull: too small to be seen from afar
  void show_closely(bool on);                             // with guns and all small pieces
  bool closely() const { return _closely; }
  void show_distant(bool on);  // as few strokes paint it
  void place(const engine::Mat4& pose) { _root->local = pose; }
  const engine::Mat4& pose() const { return _root->local; }
  void fill_sails(double wind) { _hull->extra.x = static_cast<float>(wind); }  // 0 slack, 1 full
  // Leaves out a share of the masts and sails.
  void clear_view(double share) {
    _hull->extra.y = static_cast<float>(share);
    _pennant->visible = share < 0.5;
  }

  void recoil(const SlotKey& slot) { _armament.recoil(slot); }
  void flash() { _flash = 1.0; }              // as a hit does
  void flash_softly() { _soft_flash = 1.0; }  // one that does no harm
  void cover(Cover kind, const engine::Vec3& at) { _cover.start(kind, _parts->cover(_level, _look), at); }

  // How far a ship has gone down after `t` of `duration` seconds, relative to where it floated.
  engine::Mat4 sink_pose(double t, double duration) const;

 private:
  void change_hull(Look look, bool may_grow);
  void choose_hull();
  void place_glint();

  const Ship* _ship;
  const ShipParts* _parts;
  engine::Node3* _root;
  engine::MeshNode* _hull;
  engine::Node3* _details;
  engine::MeshNode* _pennant;
  engine::MeshNode* _glint;  // on the captain's spyglass
  Armament _armament;
  Plating _plating;
  HullCover _cover;
  int _level = 0;
  Look _look = Look::CLASSIC;
  bool _closely = true, _distant = false;
  int _refreshes = -1;                     // the ship's, when its record was last looked at
  Growth _growth;                          // of the hull
  double _flash = 0.0, _soft_flash = 0.0;  // share that is left of it
};

}  // namespace kav
