// Keeps a machine at its frame rate: while it can't keep up, the world is drawn with fewer pixels, and with more again
// once it can. After a step up that failed the next attempt waits longer.
//
// A desktop's world has as many pixels as the card draws in time: fewer within a second or two, more once it has been
// at ease for ten. Phones go in small steps, every five seconds: few tell how long their card takes, and whether a step
// helps is only seen afterwards.
#pragma once

#include <string_view>

namespace kav {

// Where a machine's scale may go; nowhere, if both are alike.
struct ScaleRange {
  double top = 1.0, least = 1.0;
  bool in_steps = false;  // as phones go
  bool operator==(const ScaleRange&) const = default;
};

// Means over some seconds, in ms.
struct FrameTimes {
  double card = 0.0;  // what the graphics card took; 0: unknown
  double frame = 0.0;
  double processor = -1.0;  // −1: unknown
};

struct ScaleState {
  double scale = 1.0;
  ScaleRange range;
  int good = 0, need = 2;     // looks in time, one after another, and how many it takes for a step up
  bool probe = false;         // the last step was one up
  double busiest = 0.0;       // of these looks: the share of a frame's time that the card took
  double before_down = 0.0;   // ms a frame, before a step down that hasn't proved itself yet
  int hold = 0;               // looks in which nothing is tried
  std::string_view why = "";  // for the log
};
ScaleState dyn_step(ScaleState state, const FrameTimes& times, int max_fps);  // 0: none, which means 60

class RenderScale {
 public:
  void follow(const ScaleRange& range);  // begins at the top of another one than before

  // `frame_s`: since the last frame, `processor_ms`: that it took of the processor, `card_ms`: of the card, if known.
  // `fps`: how many frames a second there should be.
  void add_frame(double frame_s, double processor_ms, double card_ms, int fps);
  double scale() const { return _state.scale; }

 private:
  ScaleState _state;
  FrameTimes _sum{0.0, 0.0, 0.0};
  int _frames = 0;
};

}  // namespace kav
