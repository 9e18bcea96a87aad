// The spyglass on its way to the eye and back.
#pragma once

namespace kav {

class Spyglass {
 public:
  void set(int level);  // 0 lowers it
  void frame(double dt);

  bool raised() const { return _raised; }
  int level() const { return _level; }                         // of the one raised last
  double zoom() const { return _raised ? full_zoom() : 1.0; }  // of what the player steers by
  double raised_share() const;                                 // of the way to the eye
  double magnification() const;                                // of the picture

 private:
  double full_zoom() const;

  bool _raised = false;
  int _level = 1;
  double _way = 0.0;  // 0 to 1 at the eye
};

}  // namespace kav
