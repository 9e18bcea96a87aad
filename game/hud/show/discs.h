// Round readouts and small pictures.
#pragma once

#include "game/hud/show/drawn.h"

namespace kav {

// The ship's level, with the way to the next one around it.
struct MedallionShown {
  int level = 1;
  double frac = 0.0;  // of the way
  void settle() { frac = settled_share(frac, 0.002); }
  bool operator==(const MedallionShown&) const = default;
};
class Medallion final : public Drawn<MedallionShown> {
 public:
  using Drawn::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;
};

// Seconds until something happens; the ring runs empty.
struct CountRingShown {
  std::optional<int> seconds;  // none: a dash, and a full ring
  double frac = 1.0;
  void settle() { frac = settled_share(frac, 0.005); }
  bool operator==(const CountRingShown&) const = default;
};
class CountRing final : public Drawn<CountRingShown> {
 public:
  using Drawn::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;
};

// A ship's level on its nameplate.
struct LevelBadgeShown {
  int level = 1;
  bool operator==(const LevelBadgeShown&) const = default;
};
class LevelBadge final : public Drawn<LevelBadgeShown> {
 public:
  using Drawn::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;
};

// Four bars, as many lit as the sails are set.
struct SailGaugeShown {
  int throttle = 0;  // −1 astern to 3 full ahead
  bool operator==(const SailGaugeShown&) const = default;
};
class SailGauge final : public Drawn<SailGaugeShown> {
 public:
  using Drawn::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;
};

// Whether something is done.
struct CheckMarkShown {
  bool done = false;
  bool operator==(const CheckMarkShown&) const = default;
};
class CheckMark final : public Drawn<CheckMarkShown> {
 public:
  using Drawn::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;
};

// The weapon that a group of slots belongs to.
class WeaponDisc final : public engine::Control {
 public:
  enum class Kind { CANNON, HARPOON };
  explicit WeaponDisc(Kind kind, std::string disc_name = {});

 private:
  void draw(engine::Canvas& canvas) override;
  const Kind _kind;
};

// An icon that stands out against the sea by its dark rim.
class HaloIcon final : public engine::Control {
 public:
  explicit HaloIcon(engine::SpriteRef icon, const engine::Color& tint = {}, std::string icon_name = {});

 private:
  void draw(engine::Canvas& canvas) override;
  const engine::SpriteRef _icon;
  const engine::Color _tint;
};

}  // namespace kav
