// Decides which effects a frame can afford. Near ones may use the whole of both budgets, farther ones only a share, so
// that a distant battle never takes the smoke from the guns alongside.
#pragma once

#include "engine/kinds.h"
#include "engine/show/scene.h"

namespace kav {

// What the quality setting says about effects.
struct FxQuality {
  double particles = 1.0;       // share of them
  int starts = 90, live = 420;  // emitters that may start in a frame, and that may be under way
  bool lite_chests = false;     // which throw up coins in a flash and no more
};

class FxGovernor {
 public:
  struct Request {
    engine::Vec3 pos{0.0f};
    double radius = 8.0;    // m, of the effect
    bool any_view = false;  // also where nobody looks just now
    int emitters = 1;
    int live_emitters = 0;      // of the earlier effect that would be cut off
    bool just_started = false;  // that one, in this very frame
  };
  enum class Answer { YES, TOO_FAR, JUST_STARTED, OUT_OF_VIEW, TOO_MANY_STARTS, TOO_MANY_LIVE };

  void apply_quality(const FxQuality& quality) { _quality = quality; }
  void begin_frame(const engine::CameraView& camera, int live);
  Answer ask(const Request& request);
  bool is_in_view(const engine::Vec3& pos, double radius) const;

  // How often each answer was given.
  int given(Answer answer) const { return _given[answer]; }
  int live() const { return _live; }

 private:
  Answer answer(const Request& request) const;

  FxQuality _quality;
  engine::CameraView _camera;
  int _starts = 0, _live = 0;
  engine::ByKind<Answer, int> _given;
};

}  // namespace kav
