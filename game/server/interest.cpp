#include "game/server/interest.h"

#include "game/net/net_config.h"
#include "game/net/snapshot_feed.h"

namespace kav {
namespace {

constexpr int FEARED_STEPS = 150;
constexpr float FEARED = 500.0f, OWN = 5000.0f;

// Of ships within each of the three tiers, and beyond, as long as it isn't their turn.
constexpr std::array USUAL{4.0f, wire::NOT_NOW, wire::NOT_NOW, wire::OUT_OF_SIGHT};
constexpr std::uint8_t BEYOND = 3;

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
  std::array<float, BEYOND> limits;  // squared
  for (std::size_t i = 0; i < limits.size(); ++i) {
    limits[i] = by_distance ? static_cast<float>(tiers[i].radius_m * tiers[i].radius_m) : INFINITY;
  }
  std::array<std::uint8_t, MAX_SHIPS> tier;
  urgency.resize(fleet.ships());
  for (int ship = 0; ship < fleet.ships(); ++ship) {
    const engine::Vec2 way = fleet.pos(ship) - from.pos;
    const float square = way.x * way.x + way.y * way.y;
    const int passed = (square > limits[0]) + (square > limits[1]) + (square > limits[2]);
    tier[ship] = fleet.is_shown(ship) ? static_cast<std::uint8_t>(passed) : BEYOND;
    urgency[ship] = USUAL[tier[ship]];
  }
  // Those farther away take turns, since far ships needn't all travel in the same snapshot.
  const auto take_turns = [&](std::uint8_t which, float weight) {
    const int every = tiers[which].every;
    for (int ship = seq % every; ship < fleet.ships(); ship += every) {
      urgency[ship] = tier[ship] == which ? weight : urgency[ship];
    }
  };
  take_turns(1, 2.0f);
  take_turns(2, 1.0f);
  for (const Feared& feared : _feared) {
    if (feared.until >= step && urgency[feared.ship] > 0.0f) urgency[feared.ship] += FEARED;
  }
  urgency[from.own] = urgency[from.watched] = OWN;
}

}  // namespace kav
