#include "game/tutorial/show/practice_sea.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/exact.h"
#include "game/tutorial/show/guide_marks.h"
#include "game/tutorial/show/guide_meshes.h"

namespace kav {
namespace {

using engine::Mat4;
using engine::Vec2;
using engine::Vec3;

constexpr std::array CHANNEL_M{70.0, 150.0, 230.0};  // from the start
constexpr double CHANNEL_HALF_M = 24.0, CHANNEL_END_M = 50.0;
constexpr double PIER_M = 22.0, LEAST_PIER_M = 8.0, PIER_ASHORE_M = 6.0;
constexpr double POLE_M = 13.0, FAR_M = 1400.0;

// On ships of the first level, as all are here: abaft the guns, and at the stern.
constexpr Vec3 BULLSEYE{2.4f, 2.0f, -4.8f}, STAFF{0.0f, 1.5f, -6.8f};
constexpr float BULLSEYE_M = 3.6f;
constexpr double STAFF_M = 6.4;

Vec2 along(const Vec2& way, double distance) { return way * static_cast<float>(distance); }

}  // namespace

PracticeSea::PracticeSea(engine::Scene& scene, const Ocean& ocean, const FleetShow& fleet, const Match& match,
                         const TutorialSea& sea)
    : _ocean(ocean),
      _fleet(fleet),
      _instructor(sea.instructor()),
      _root(scene.root.make<engine::Node>("PracticeSea")),
      _red_buoys(_root.make<engine::InstancesNode>("RedBuoys", make_buoy({0.86f, 0.08f, 0.06f}))),
      _green_buoys(_root.make<engine::InstancesNode>("GreenBuoys", make_buoy({0.02f, 0.48f, 0.16f}))),
      _bullseyes(_root.make<engine::InstancesNode>("Bullseyes", make_bullseye())),
      _ensign(_root.make<engine::MeshNode>("Ensign", make_flag(STAFF_M, 4.8))) {
  for (const Ship& ship : match.sim.ships()) {
    if (&ship != &_instructor && &ship != match.sim.player()) _targets.push_back(&ship);
  }

  const World& world = match.world;
  const IslandInfo& island = world.islands()[static_cast<std::size_t>(world.loot_anchors().front().island)];
  const Vec2 start = match.sim.player()->pos2(), outward = engine::normalized(start - island.pos);
  lay_channel(start, -outward, engine::distance(start, island.pos) - island.radius - CHANNEL_END_M);
  build_pier(world, island, outward);
}

void PracticeSea::lay_channel(const Vec2& start, const Vec2& to_island, double length) {
  const Vec2 starboard(-to_island.y, to_island.x);
  for (const double way : CHANNEL_M) {
    if (way > length) return;
    const Vec2 middle = start + along(to_island, way);
    _to_starboard.push_back(middle + along(starboard, CHANNEL_HALF_M));
    _to_port.push_back(middle - along(starboard, CHANNEL_HALF_M));
  }
}

void PracticeSea::build_pier(const World& world, const IslandInfo& island, const Vec2& outward) {
  const auto ground = [&](double out) { return world.height_at(island.pos + along(outward, out)); };
  double shore = 0.3 * island.radius;
  while (shore < island.radius && ground(shore) >= -0.3) shore += 1.5;
  const double begin = shore - PIER_ASHORE_M, length = std::min(shore + PIER_M, island.radius + 2.0) - begin;
  if (length > LEAST_PIER_M) {
    auto& pier = _root.make<engine::MeshNode>("Pier", make_pier(length));
    pier.place(engine::on_sea(island.pos + along(outward, begin)), engine::exact::yaw_of(outward));
    pier.range_end = FAR_M;
  }
  const Vec2 beside(-outward.y, outward.x), foot = island.pos + along(outward, shore - 4.0) + along(beside, 2.9);
  auto& flag = _root.make<engine::MeshNode>("SchoolFlag", make_flag(POLE_M, 6.4));
  flag.place(engine::on_sea(foot, world.height_at(foot) - 0.5), engine::exact::yaw_of(-beside));
  flag.range_end = FAR_M;
}

void PracticeSea::frame() {
  const auto lay = [this](engine::InstancesNode& node, std::span<const Vec2> places) {
    node.instances.clear();
    for (const Vec2& at : places) node.instances.push_back({floating_buoy(_ocean, at), {}});
  };
  lay(_red_buoys, _to_starboard);
  lay(_green_buoys, _to_port);

  _bullseyes.instances.clear();
  for (const Ship* ship : _targets) {
    const DrawnShip& drawn = _fleet.drawn_ship(ship->id());
    if (!drawn.shown()) continue;
    for (const double side : {1.0, -1.0}) {
      const Mat4 place = glm::translate(drawn.pose(), BULLSEYE * Vec3(side, 1.0, 1.0));
      _bullseyes.instances.push_back({glm::scale(place, BULLSEYE_M * Vec3(side, 1.0, side)), {}});
    }
  }
  const DrawnShip& instructor = _fleet.drawn_ship(_instructor.id());
  _ensign.visible = instructor.shown();
  _ensign.local = glm::translate(instructor.pose(), STAFF);
}

}  // namespace kav
