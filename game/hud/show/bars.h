// Bars. Shares run from 0 to 1 and are clamped.
#pragma once

#include "game/hud/show/drawn.h"

namespace kav {

struct MiniBarShown {
  double frac = 1.0;
  engine::Color color = C_GOOD;
  void settle() { frac = settled_share(frac, 0.002); }
  bool operator==(const MiniBarShown&) const = default;
};
class MiniBar final : public Drawn<MiniBarShown> {
 public:
  // An opaque track gets a dark border.
  explicit MiniBar(const Kit& kit, const engine::Color& track = ink(0.9), std::string bar_name = {});

 private:
  void draw(engine::Canvas& canvas) override;
  const engine::Color _track;
};

// Besides its value, a ship's bar shows what a blow has just taken (`ghost`) and what a supply in use will give.
struct HullBarShown {
  double frac = 1.0, ghost = 1.0;
  double preview = -1.0;  // negative: none
  double pulse = 0.0;     // of the preview, 0 to 1
  double flash = 0.0;     // of a collision, 1 to 0
  engine::Color color = C_GOOD;
  void settle();
  bool operator==(const HullBarShown&) const = default;
};
class HullBar final : public Drawn<HullBarShown> {
 public:
  using Drawn::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;
};

struct ShieldBarShown {
  double frac = 0.0, ghost = 0.0;
  double preview = -1.0, pulse = 0.0;
  double crack = 0.0;  // 1 as the shield breaks, then down to 0
  void settle();
  bool operator==(const ShieldBarShown&) const = default;
};
class ShieldBar final : public Drawn<ShieldBarShown> {
 public:
  // The notch is a mark at one half.
  explicit ShieldBar(const Kit& kit, bool notch = true, std::string bar_name = {});

 private:
  void draw(engine::Canvas& canvas) override;
  void draw_fills(engine::Canvas& canvas, const engine::Rect& inner, double radius) const;
  const bool _notch;
};

// How two crews stand against each other.
struct StrengthBarShown {
  double share = 0.5;  // ours
  void settle() { share = settled_share(share, 0.002); }
  bool operator==(const StrengthBarShown&) const = default;
};
class StrengthBar final : public Drawn<StrengthBarShown> {
 public:
  using Drawn::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;
};

}  // namespace kav
