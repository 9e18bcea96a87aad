// How the chase camera stands behind a ship. A bigger ship has it farther back, higher and looking farther down,
// so that at rest it sees the same spot of sea ahead of every ship.
#pragma once

namespace kav {

class CameraRig {
 public:
  explicit CameraRig(int ship_level) { snap(ship_level); }

  void snap(int ship_level);
  void frame(int ship_level, double dt);  // grows or shrinks toward the size for that level

  double size() const { return _size; }  // 1 behind a ship of level 1
  double focus_height() const;           // m above the sea, of the point around which the camera turns
  double slope() const;                  // at rest: rise over run from the focus to the camera
  double rest_pitch_deg() const;

 private:
  double _size = 1.0;
  double _from = 1.0, _to = 1.0, _progress = 1.0;
};

}  // namespace kav
