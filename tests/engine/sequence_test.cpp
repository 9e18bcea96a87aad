#include "engine/sequence.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Sequence, WaitsBetweenItsSteps) {
  std::string done;
  Sequence sequence;
  const auto mark = [&done](char letter) { return [&done, letter] { done += letter; }; };
  sequence.then(mark('a')).wait_frames(2).then(mark('b')).wait(0.25).then(mark('c'));
  const auto frame = [&] {
    done += '.';
    sequence.frame(0.1);
  };
  for (int i = 0; i < 8; ++i) frame();
  EXPECT_EQ(done, ".a..b...c..");
  EXPECT_FALSE(sequence.running());
}

TEST(Sequence, AStepMayChangeItsCourse) {
  std::string done;
  Sequence sequence;
  sequence
      .then([&] {
        sequence.clear();
        sequence.wait_frames(1).then([&] { done += "new"; });
      })
      .then([&] { done += "old"; });
  for (int i = 0; i < 3; ++i) sequence.frame(0.1);
  EXPECT_EQ(done, "new");
}

}  // namespace
}  // namespace engine
