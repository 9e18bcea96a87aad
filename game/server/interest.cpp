#include "game/server/interest.h"

#include "game/net/net_config.h"

namespace kav {
namespace {

constexpr std::array WEIGHTS{4.0f, 2.0f, 1.0f};  // by tier
constexpr float FEARED = 500.0f, OWN = 1000.0f;  // above whatever a ship gains by waiting
constexpr int FEARED_STEPS = 150;
constexpr float STEPS_A_SECOND = 30.0f;

}  // namespace

Interest::Interest(int ships, bool harbour)
    : _harbour(harbour), _feared_at(ships, wire::SnapshotFeed::NEVER), _urgency(ships) {}

std::span<const float> Interest::weigh(const FleetPicture& fleet, const Vantage& lookout,
                                       const wire::SnapshotFeed& told, int step) {
  // In a harbour with few ships all see each other.
  const bool by_distance = !_harbour || fleet.shown() > NET.harbour_tier_min;
  const auto& tiers = _harbour ? NET.harbour_tiers : NET.tiers;

  const auto urgency_of = [&](int ship) {
    const bool own = ship == lookout.own, watched = ship == lookout.watched;
    if (!fleet.is_shown(ship) && !own) return wire::OUT_OF_SIGHT;
    std::size_t tier = 0;
    if (by_distance && !watched) {
      const double away = engine::distance(fleet.pos(ship), lookout.pos);
      while (tier < tiers.size() && away > tiers[tier].radius_m) ++tier;
      if (tier == tiers.size()) return wire::OUT_OF_SIGHT;
      // Not all in the same snapshot.
      if (!own && (told.next_seq() + ship) % tiers[tier].every != 0) return wire::NOT_NOW;
    }
    const float waited_s = static_cast<float>(step - told.told_at(ship)) / STEPS_A_SECOND;
    return WEIGHTS[tier] * (1.0f + waited_s) + (step - _feared_at[ship] <= FEARED_STEPS ? FEARED : 0.0f) +
           (own || watched ? OWN : 0.0f);
  };
  for (int ship = 0; ship < std::ssize(_urgency); ++ship) _urgency[ship] = urgency_of(ship);
  return _urgency;
}

}  // namespace kav
