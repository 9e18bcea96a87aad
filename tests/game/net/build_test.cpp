#include "game/net/build.h"

#include <gtest/gtest.h>

#include "game/naval/kav_models.h"
#include "game/net/snapshot.h"

namespace kav {
namespace {

// A game to which any of this is news, or which knows it in another form, would play half deaf or see nonsense.
TEST(Build, OnlyThoseMeetThatReadAllPacketsAlike) {
  const std::string lines = fmt::format("\n{}\nlines ", static_cast<int>(wire::H_LINES));
  for (const std::string_view part :
       std::initializer_list<std::string_view>{"protocol", "Shot", "MatchWon", "seen 00", "full 00", "time_echo",
                                               "crew_hp", "reel_base", "rudder", "fire 07", lines}) {
    EXPECT_NE(wire_form().find(part), std::string::npos) << part;
  }
  const engine::Files files;
  const std::string models = files.read(Models::PATH).value();
  EXPECT_EQ(Build::load(files).rules, content_digest(models + wire_form()));
}

}  // namespace
}  // namespace kav
