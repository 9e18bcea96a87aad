#include "game/appearance/show/ship_visual.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/files.h"
#include "tests/game/rules/ships.h"

namespace kav {
namespace {

using engine::Mat4;
using engine::MeshNode;
using engine::Vec3;

const engine::Node& part(const engine::Node& whole, std::string_view name) {
  return **std::ranges::find(whole.children(), name, [](auto& node) { return node->name; });
}

struct Shown {
  explicit Shown(const ShipState& state) : ship(state, models), visual(root, ship, parts) {}

  std::vector<const MeshNode*> pieces(const engine::MeshRef& mesh) const {
    std::vector<const MeshNode*> found;
    const engine::Node& details = part(*root.children()[0], "Details");
    for (const engine::Node* group : {&details, &part(details, "Guns")}) {
      for (const auto& piece : group->children()) {
        if (piece->kind() != engine::Node::Kind::MESH) continue;
        const auto& node = static_cast<const MeshNode&>(*piece);
        if (node.visible && node.mesh == mesh) found.push_back(&node);
      }
    }
    return found;
  }

  const Models models = Models::load(engine::Files(".")).value();
  const ShipParts parts{models};
  engine::Node root;
  Ship ship;
  ShipVisual visual;
};

Vec3 place_of(const MeshNode& node) { return Vec3(node.local[3]); }

TEST(ShipVisual, WeaponsStandOnTheirMountsAndFollowTheRecord) {
  ShipState state = ship_of_level(2);
  state.cannons_port = slots({1, 3});
  state.cannons_starboard = slots({1});
  state.harpoons = slots({1, 1});
  Shown shown(state);
  const HullMounts& mounts = shown.models.hull_mounts(2);

  EXPECT_EQ(shown.pieces(shown.parts.cannon(1)).size(), 2u);
  const auto better = shown.pieces(shown.parts.cannon(3));
  ASSERT_EQ(better.size(), 1u);
  EXPECT_EQ(place_of(*better[0]), mounts.cannons_port[1].position);
  EXPECT_NEAR(better[0]->local[2].x, 1.0f, 1e-6f) << "a port gun points to port";
  const auto harpoons = shown.pieces(shown.parts.harpoon(1));
  ASSERT_EQ(harpoons.size(), 2u);
  EXPECT_EQ(place_of(*harpoons[0]), mounts.harpoons[1].position) << "the pair leaves the middle of the bow free";

  shown.ship.state.cannons_starboard = slots({3, 3});
  shown.visual.refresh();
  EXPECT_EQ(shown.pieces(shown.parts.cannon(3)).size(), 1u) << "nobody said yet that the record has changed";
  shown.ship.refresh();
  shown.visual.refresh();
  EXPECT_EQ(shown.pieces(shown.parts.cannon(3)).size(), 3u);
}

TEST(ShipVisual, TheGreatestShipShowsAllItsWeapons) {
  ShipState state = ship_of_level(4);
  state.cannons_port = state.cannons_starboard = state.harpoons = slots({4, 4, 4, 4});
  const Shown shown(state);
  EXPECT_EQ(shown.pieces(shown.parts.cannon(4)).size(), 8u);
  EXPECT_EQ(shown.pieces(shown.parts.harpoon(4)).size(), 4u);
}

TEST(ShipVisual, ANewLevelBringsANewHull) {
  Shown shown(ship_of_level(1));
  const auto& hull = static_cast<const MeshNode&>(*shown.root.children()[0]->children()[0]);
  EXPECT_EQ(hull.mesh, shown.parts.hull(1));
  shown.ship.state.level = 4;
  shown.ship.refresh();
  shown.visual.refresh();
  EXPECT_EQ(hull.mesh, shown.parts.hull(4));
  const HullMounts& mounts = shown.models.hull_mounts(4);
  const auto pennants = shown.pieces(shown.parts.pennant(4)), guns = shown.pieces(shown.parts.cannon(1));
  ASSERT_TRUE(pennants.size() == 1 && guns.size() == 1);
  EXPECT_EQ(place_of(*pennants[0]), mounts.pennant.position);
  EXPECT_EQ(place_of(*guns[0]), mounts.cannons_port[0].position) << "the gun that she had";
}

// In a harbour a ship may get another captain.
TEST(ShipVisual, AShipWearsItsCaptainsLook) {
  ShipState state = ship_of_level(3);
  state.looks = {1, 0, 0};
  Shown shown(state);
  const auto& hull = static_cast<const MeshNode&>(*shown.root.children()[0]->children()[0]);
  EXPECT_EQ(hull.mesh, shown.parts.hull(3, Look::KRAKEN));
  shown.ship.state.looks = {2, 1, 1};
  shown.visual.refresh();
  EXPECT_EQ(hull.mesh, shown.parts.hull(3, Look::DAVY_JONES));
  EXPECT_NE(shown.parts.hull(3, Look::DAVY_JONES), shown.parts.hull(3));
}

TEST(ShipVisual, ArmourFollowsTheRecord) {
  ShipState state = ship_of_level(2);
  state.plating = 1;
  Shown shown(state);
  const auto worn = [&](const engine::MeshRef& mesh) {
    const auto found = shown.pieces(mesh);
    return found.empty() ? 0 : static_cast<int>(found.front()->extra.x);
  };
  EXPECT_EQ(worn(shown.parts.plating(2)), 1);

  shown.ship.state.plating = 3;
  shown.ship.state.level = 3;
  shown.ship.refresh();
  shown.visual.refresh();
  EXPECT_EQ(worn(shown.parts.plating(3)), 3);
  shown.visual.show_closely(false);
  EXPECT_EQ(worn(shown.parts.far_plating(3)), 3);

  shown.ship.state.plating = 0;
  shown.ship.refresh();
  shown.visual.refresh();
  EXPECT_EQ(worn(shown.parts.far_plating(3)), 0);
}

// A program that is compiled in the middle of a fight makes the picture stand still.
TEST(ShipVisual, NothingThatComesLaterNeedsAnotherProgram) {
  const std::function<void(const engine::Node&, std::set<std::string>&)> add_programs = [&](const engine::Node& node,
                                                                                            auto& programs) {
    if (node.kind() == engine::Node::Kind::MESH) {
      const auto& drawn = static_cast<const MeshNode&>(node);
      if (drawn.mesh) {
        for (const engine::Surface& surface : drawn.mesh->surfaces()) programs.insert(surface.material->program());
      }
    }
    for (const auto& child : node.children()) add_programs(*child, programs);
  };
  Shown shown(ship_of_level(1));
  std::set<std::string> before, after;
  add_programs(shown.root, before);
  shown.ship.state = ship_of_level(4);
  shown.ship.state.plating = 4;
  shown.ship.state.cannons_port = slots({4, 4, 4, 4});
  shown.ship.state.harpoons = slots({4});
  shown.ship.state.spyglass = 4;
  shown.ship.refresh();
  shown.visual.refresh();
  for (const Cover cover : {Cover::HIT, Cover::REPAIRED, Cover::BREAK}) shown.visual.cover(cover, Vec3(0.0f));
  add_programs(shown.root, after);
  EXPECT_EQ(after, before);
}

TEST(ShipVisual, AGunJumpsBackWhenItFires) {
  ShipState state = ship_of_level(2);
  state.cannons_starboard = slots({1, 1});
  Shown shown(state);
  const Vec3 mount = shown.models.hull_mounts(2).cannons_starboard[1].position;
  const auto jumped = [&] {  // inboard, which is to port
    float most = 0.0f;
    for (const MeshNode* gun : shown.pieces(shown.parts.cannon(1))) {
      if (std::abs(place_of(*gun).z - mount.z) < 0.01f) most = std::max(most, place_of(*gun).x - mount.x);
    }
    return most;
  };
  shown.visual.recoil({SlotKind::STARBOARD, 1});
  shown.visual.frame(0.0);
  EXPECT_NEAR(jumped(), 0.45, 1e-4);
  shown.visual.frame(0.3);
  EXPECT_NEAR(jumped(), 0.45 / 4, 1e-4);
  shown.visual.frame(0.31);
  EXPECT_NEAR(jumped(), 0.0, 1e-4);
}

TEST(ShipVisual, OnlyWhatIsNewGrowsIn) {
  ShipState state = ship_of_level(2);
  state.cannons_port = slots({1});
  Shown shown(state);
  const auto size = [&](int level) {
    const auto found = shown.pieces(shown.parts.cannon(level));
    return found.empty() ? 0.0 : static_cast<double>(glm::length(Vec3(found.front()->local[1])));
  };
  EXPECT_NEAR(size(1), 1.0, 1e-5) << "a ship that is new starts complete";
  shown.ship.state.cannons_port = slots({1, 3});
  shown.ship.refresh();
  shown.visual.refresh();
  EXPECT_NEAR(size(1), 1.0, 1e-5);
  EXPECT_LT(size(3), 0.1);
  double most = 0.0;
  for (int i = 0; i < 50; ++i) {
    shown.visual.frame(0.01);
    most = std::max(most, size(3));
  }
  EXPECT_GT(most, 1.1) << "it overshoots";
  EXPECT_NEAR(size(3), 1.0, 1e-5);
}

TEST(ShipVisual, SinksOverOneSideAndByTheStern) {
  ShipState state = ship_of_level(1);
  for (const int id : {6, 7}) {
    state.id = id;
    const Shown shown(state);
    const HullInfo& hull = shown.models.hull_info(1);
    const auto pose = [&](double k) { return shown.visual.sink_pose(15.0 * k, 15.0); };
    const auto rise = [&](double k, const Vec3& end) { return (pose(k) * engine::Vec4(end, 0.0f)).y; };

    EXPECT_EQ(pose(0.0), Mat4(1.0f));
    EXPECT_EQ(pose(0.1)[3].y, 0.0f);
    EXPECT_NEAR(pose(1.0)[3].y, -(hull.overall_height + hull.draft + 2.0), 1e-4);
    EXPECT_EQ(rise(0.55, Vec3(1, 0, 0)) > 0.0f, id == 6) << "port rises on ships of even number";
    EXPECT_NEAR(std::asin(pose(1.0)[2].y), engine::radians(16.0), 1e-5) << "the bow's last rise";
    // Pitch turns the rolled beam about itself, so roll shows in how far the beam still points sideways.
    EXPECT_NEAR(std::acos(pose(0.55)[0].x), engine::radians(38.0), 1e-5);
  }
}

}  // namespace
}  // namespace kav
