#include "engine/show/material.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Material, ASecondValueOfOneNameReplacesTheFirst) {
  Params params;
  params.set("wave_time", 1.0);
  params.set("waves", std::array{Vec4(1.0f), Vec4(2.0f)});
  const Vec4* const waves = std::get<std::vector<Vec4>>(params.entries()[1].data).data();

  params.set("wave_time", Vec2(3.0f, 4.0f));
  params.set("waves", std::array{Vec4(5.0f), Vec4(6.0f)});
  ASSERT_EQ(params.entries().size(), 2u);
  EXPECT_EQ(std::get<Vec2>(params.entries()[0].data), Vec2(3.0f, 4.0f));
  const auto& kept = std::get<std::vector<Vec4>>(params.entries()[1].data);
  EXPECT_EQ(kept, (std::vector{Vec4(5.0f), Vec4(6.0f)}));
  EXPECT_EQ(kept.data(), waves) << "setting an array again must not allocate";
}

TEST(Material, LinearLightKeepsItsEndsAndItsOpacity) {
  const Vec4 glow = linear(Color{0.0f, 0.5f, 1.0f, 0.5f});
  EXPECT_NEAR(glow.g, 0.2140, 1e-4);
  EXPECT_EQ(glow, Vec4(0.0f, glow.g, 1.0f, 0.5f));
}

}  // namespace
}  // namespace engine
