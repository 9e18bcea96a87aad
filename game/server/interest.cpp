#include "game/server/interest.h"

#include "game/net/net_config.h"
#include "game/net/snapshot_feed.h"

namespace kav {
namespace {

constexpr int FEARED_STEPS = 150;
constexpr float FEARED = 500.0f, OWN = 5000.0f;

// Of ships within each of the three tiers, and beyond. Those farther away take turns, since far ships needn't all
// travel in the same snapshot.
class Weights {
 public:
  static constexpr std::size_t BEYOND = 3;

  Weights(const std::array<InterestTier, BEYOND>& tiers, int seq) : _second(tiers[1].every), _third(tiers[2].every) {
    _second_in = seq % _second;
    _third_in = seq % _third;
  }
  float next(std::size_t tier) {
    const std::array weights{4.0f, _second_in == 0 ? 2.0f : wire::NOT_NOW, _third_in == 0 ? 1.0f : wire::NOT_NOW,
                             wire::OUT_OF_SIGHT};
    _second_in = (_second_in == 0 ? _second : _second_in) - 1;
    _third_in = (_third_in == 0 ? _third : _third_in) - 1;
    return weights[tier];
  }

 private:
  const int _second, _third;  // every so manieth ship
  int _second_in, _third_in;  // ships until the next turn
};

}  // namespace

void Interest::look_out_for(int ship, int step) {
  std::erase_if(_feared, [&](const Feared& feared) { return feared.ship == ship || feared.until < step; });
  _feared.push_back({ship, step + FEARED_STEPS});
}

// Looks at every ship, for every viewer, in every snapshot: so it decides without branches.
void Interest::weigh(const FleetPicture& fleet, const Vantage& from, int seq, int step, std::vector<float>& urgency) {
  // In a harbour with few ships all see each other.
  const bool by_distance = !_harbour || fleet.shown() > NET.harbour_tier_min;
  const auto& tiers = _harbour ? NET.harbour_tiers : NET.tiers;
  std::array<float, Weights::BEYOND> limits;  // squared
  for (std::size_t i = 0; i < limits.size(); ++i) {
    limits[i] = by_distance ? static_cast<float>(tiers[i].radius_m * tiers[i].radius_m) : INFINITY;
  }
  Weights weights(tiers, seq);
  urgency.resize(fleet.ships());
  for (int ship = 0; ship < fleet.ships(); ++ship) {
    const engine::Vec2 way = fleet.pos(ship) - from.pos;
    const float square = way.x * way.x + way.y * way.y;
    const int passed = (square > limits[0]) + (square > limits[1]) + (square > limits[2]);
    urgency[ship] = weights.next(fleet.is_shown(ship) ? static_cast<std::size_t>(passed) : Weights::BEYOND);
  }
  for (const Feared& feared : _feared) {
    if (feared.until >= step && urgency[feared.ship] > 0.0f) urgency[feared.ship] += FEARED;
  }
  urgency[from.own] = urgency[from.watched] = OWN;
}

}  // namespace kav
