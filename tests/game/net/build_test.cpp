#include "game/net/build.h"

#include <gtest/gtest.h>

#include "game/naval/kav_models.h"

namespace kav {
namespace {

// A game to which any of this is news, or which knows it in another form, would play half deaf or see nonsense.
TEST(Build, OnlyThoseMeetThatReadAllPacketsAlike) {
  for (const std::string_view part :
       {"protocol", "Shot", "MatchWon", "seen 00", "full 00", "time_echo", "crew_hp", "reel_base", "rudder"}) {
    EXPECT_NE(wire_form().find(part), std::string::npos) << part;
  }
  const engine::Files files;
  const std::string models = files.read(Models::PATH).value();
  EXPECT_EQ(Build::load(files).rules, content_digest(models + wire_form()));
}

}  // namespace
}  // namespace kav
