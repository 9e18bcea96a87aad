// How fast the game runs, in two lines at the top of the screen, for a player who asks for it. Online a third one tells
// of the link.
#pragma once

#include <array>
#include <map>

#include "engine/show/renderer.h"
#include "game/stage/show/quality.h"
#include "game/ui_kits/show/kav_ui_kit.h"

namespace kav {

struct OnlineStatus;

class PerfPill {
 public:
  PerfPill(engine::Ui& ui, const Kit& kit);
  ~PerfPill() { _panel.free(); }

  float lower_edge() const;  // px of the canvas that it needs

  struct Facts {
    Tier tier = Tier::HIGH;
    double scale = 1.0;  // of the world's picture
    const engine::FrameFigures& drawing;
    const OnlineStatus* online = nullptr;  // none: he plays alone
  };
  void frame(double frame_ms, double processor_ms, const Facts& facts, bool in_corner);

  std::string perf_text(const Facts& facts) const;  // over the last five seconds

 private:
  struct Frame {
    double ms = 0.0, processor_ms = 0.0;
  };

  const Kit& _kit;
  engine::Panel& _panel;
  engine::Label& _words;
  std::array<Frame, 720> _frames;  // in turn
  std::size_t _count = 0;          // of all that there were
  double _text_in_ms;
};

// Three fingers that come down together, by which a player calls for the pill in a match.
class ThreeFingerTap {
 public:
  bool hear(const engine::InputEvent& event, std::int64_t ms);  // true: now

 private:
  std::map<int, std::int64_t> _down;  // since when, by finger
};

}  // namespace kav
