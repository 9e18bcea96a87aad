#include "engine/show/glide.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Glide, MovesEvenlyHoweverFarApartTheStepsAre) {
  constexpr double PICTURE_S = 1.0 / 240.0;
  for (const int apart : {1, 3, 8, 24}) {  // pictures
    Glide glide;
    double told = 0.0, last = 0.0;
    for (int picture = 0; picture < 10 * apart; ++picture) {
      if (picture % apart == 0) told += 0.01 * apart;
      const double shown = glide.frame(told, PICTURE_S), moved = shown - std::exchange(last, shown);
      if (picture > 2 * apart) EXPECT_NEAR(moved, 0.01, 1e-9) << apart << " " << picture;
      EXPECT_LE(shown, told);
    }
    for (int picture = 0; picture < apart; ++picture) last = glide.frame(told, PICTURE_S);
    EXPECT_EQ(last, told) << "and stops there";
  }
}

TEST(Glide, WhatChangesAfterARestIsSoonThere) {
  Glide glide;
  for (int i = 0; i < 100; ++i) glide.frame(1.0, 0.1);
  glide.frame(5.0, 0.1);
  EXPECT_LT(glide.frame(5.0, 0.1), 3.0);
  EXPECT_EQ(glide.frame(5.0, 0.2), 5.0);
}

}  // namespace
}  // namespace engine
