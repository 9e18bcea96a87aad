// Where people can stand on a ship's decks: at their posts, and at the rail when another crew comes aboard.
#pragma once

#include "game/naval/kav_models.h"

namespace kav {

class HullShape;

struct DeckPlace {
  engine::Vec3 pos{0.0f};  // in the ship's frame
  double yaw = 0.0;
};

class DeckPlan {
 public:
  DeckPlan() = default;
  DeckPlan(const Models& models, int level);

  const DeckPlace& captain() const { return _captain; }  // at the wheel
  const std::vector<DeckPlace>& crew() const { return _crew; }
  // Close together between the guns; the first ones are in the middle.
  const DeckPlace& at_rail(Side side, std::size_t index) const;
  // Beside the main deck's bulwark, clear of what burns: 0 at its after end, 1 at the fore end.
  DeckPlace along_rail(Side side, double share) const;
  double floor_at(double z) const;  // stairs lead from deck to deck

  // On top of the bulwark beside the main deck: −1 at its after end, 1 at the fore end.
  engine::Vec3 on_rail(Side side, int end) const;

 private:
  void line_up(Side side, const HullShape& hull, const std::vector<Mount>& guns, std::size_t people);

  DeckPlace _captain;
  std::vector<DeckPlace> _crew;
  engine::ByKind<Side, std::vector<DeckPlace>> _rails;
  std::array<engine::Vec3, 3> _port_rail{};  // aft, in the middle, ahead
  double _quarter_z = 0.0, _fore_z = 0.0, _quarter_y = 0.0, _deck_y = 0.0, _fore_y = 0.0;
};

}  // namespace kav
