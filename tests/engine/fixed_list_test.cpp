#include "engine/fixed_list.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(FixedList, LosesWhatItHasNoRoomFor) {
  FixedList<int, 2> list{1, 2};
  EXPECT_DEBUG_DEATH(list.push_back(3), "room for 2");
  EXPECT_EQ(list, (FixedList<int, 2>{1, 2}));
}

}  // namespace
}  // namespace engine
