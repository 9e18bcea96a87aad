#include "engine/show/node.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Node, StandsInItsParentsFrameWhateverLiesBetween) {
  Node3 ship("Ship");
  ship.place({10, 0, 0}, PI / 2, 2.0);
  Node& group = ship.make<Node>("Guns");
  auto& gun = group.make<Node3>("Gun");
  gun.place({0, 1, 3});
  // The bow (+z) of a ship that heads for +x.
  EXPECT_LT(glm::distance(Vec3(gun.world()[3]), Vec3(16, 2, 0)), 1e-5);
}

TEST(Node, AChildCanBeTakenOutAndPutElsewhere) {
  Node old_parent, new_parent;
  Node& child = old_parent.make<Node>("Child");
  old_parent.make<Node>("Sibling");
  EXPECT_EQ(new_parent.remove(child), nullptr);

  new_parent.add(old_parent.remove(child));
  EXPECT_EQ(child.parent(), &new_parent);
  ASSERT_EQ(old_parent.children().size(), 1u);
  EXPECT_EQ(old_parent.children()[0]->name, "Sibling");
}

}  // namespace
}  // namespace engine
