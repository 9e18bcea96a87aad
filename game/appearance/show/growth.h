// How a new piece appears: it grows out of the ship, overshoots a little and settles.
#pragma once

namespace kav {

struct GrowthKind {
  double from, most;  // sizes; it ends at 1
  double rise_s, settle_s;
};
inline constexpr GrowthKind NEW_PIECE{0.05, 1.18, 0.252, 0.168}, NEW_PLATES{0.9, 1.18, 0.252, 0.168},
    NEW_HULL{0.86, 1.06, 0.35, 0.25};

class Growth {
 public:
  void start(const GrowthKind& kind) { _kind = &kind, _t = 0.0; }
  // Whether it still went on in this frame.
  bool frame(double dt);
  double size() const;

 private:
  const GrowthKind* _kind = nullptr;  // none once it is over
  double _t = 0.0;
};

}  // namespace kav
