#include "game/stage/show/quality.h"

#include <gtest/gtest.h>

namespace kav {
namespace {

TEST(Quality, TiersOfPhonesAndTablets) {
  const struct {
    DeviceInfo device;
    Tier tier;
  } cases[] = {
      {{.os = "Android", .gpu = "Adreno (TM) 740", .ram_gb = 8.0}, Tier::HIGH},
      {{.os = "Android", .gpu = "Adreno (TM) 740", .ram_gb = 6.0}, Tier::MEDIUM},
      {{.os = "Android", .gpu = "Adreno (TM) 740", .ram_gb = 3.0}, Tier::LOW},
      {{.os = "Android", .gpu = "Adreno (TM) 740"}, Tier::HIGH},
      {{.os = "Android", .gpu = "Adreno (TM) 660", .ram_gb = 12.0}, Tier::MEDIUM},
      {{.os = "Android", .gpu = "Mali-G78 MC14"}, Tier::MEDIUM},
      {{.os = "Android", .gpu = "Mali-G710"}, Tier::HIGH},
      {{.os = "Android", .gpu = "Mali-T880"}, Tier::LOW},
      {{.os = "Android", .gpu = "Immortalis-G715", .ram_gb = 12.0}, Tier::HIGH},
      {{.os = "Android", .gpu = "Xclipse 920"}, Tier::HIGH},
      {{.os = "Android", .gpu = "something new"}, Tier::LOW},
      {{.os = "Linux", .gpu = "a desktop's card"}, Tier::MEDIUM},
      {{.os = "iOS", .model = "iPhone15,2"}, Tier::HIGH},
      {{.os = "iOS", .model = "iPhone14,2"}, Tier::MEDIUM},
      {{.os = "iOS", .model = "iPhone12,1"}, Tier::LOW},
      {{.os = "iOS", .model = "iPhone"}, Tier::LOW},
      {{.os = "iOS", .model = "iPad13,1"}, Tier::MEDIUM},
      {{.os = "iOS", .model = "iPad13,4"}, Tier::HIGH},
      {{.os = "iOS", .model = "iPad14,2"}, Tier::MEDIUM},
      {{.os = "iOS", .model = "iPad14,5"}, Tier::HIGH},
      {{.os = "iOS", .model = "iPad11,6"}, Tier::LOW},
  };
  for (const auto& [device, tier] : cases) {
    EXPECT_EQ(tier_for(device), tier) << device.model << device.gpu << " " << device.ram_gb;
  }
}

TEST(Quality, TheCommandLineStandsAboveTheSetting) {
  const DeviceInfo desktop{.os = "Linux", .gpu = "Mali-T880"};
  Quality quality(desktop, {});
  EXPECT_EQ(quality.tier(), Tier::HIGH) << "whatever the card is called";
  quality.set_setting(" Medium ");
  EXPECT_EQ(quality.tier(), Tier::MEDIUM);
  quality.set_setting("best");
  EXPECT_EQ(quality.tier(), Tier::HIGH);

  Quality fixed(desktop, parse_args({"--kav-quality=LOW"}));
  fixed.set_setting("high");
  EXPECT_EQ(fixed.tier(), Tier::LOW);
  Quality ignored(desktop, parse_args({"--kav-quality=best"}));
  ignored.set_setting("low");
  EXPECT_EQ(ignored.tier(), Tier::LOW);

  const Quality as_a_phone(desktop, parse_args({"--kav-mobile"}));
  EXPECT_EQ(as_a_phone.tier(), Tier::LOW);
  EXPECT_EQ(as_a_phone.profile().max_fps, 30);
}

TEST(Quality, WithoutAGraphicsCardTheLowestTierIsPlayable) {
  const DeviceInfo software{.os = "Linux", .software = true};
  Quality quality(software, {});
  EXPECT_EQ(quality.tier(), Tier::LOW);
  EXPECT_LT(quality.profile().render_scale, profile_for(Tier::LOW, false).render_scale);
  quality.set_setting("high");
  EXPECT_EQ(quality.tier(), Tier::HIGH) << "the player's own choice";
}

TEST(Quality, ALargeWindowMayHaveTheWorldOfAUsualOne) {
  const DeviceInfo card{.os = "Linux"}, none{.os = "Linux", .software = true}, phone{.gpu = "PowerVR", .mobile = true};
  const engine::Vec2 usual(1600.0f, 900.0f), full(1920.0f, 1080.0f), large(3200.0f, 1800.0f);
  const struct {
    DeviceInfo device;
    std::string_view setting;
    engine::Vec2 window;
    double share;  // of its scale, that must do
  } cases[]{{card, "auto", usual, 1.0},        {card, "auto", full, 1.0},  {card, "auto", large, 0.5},
            {card, "low", large, 0.5},         {card, "high", large, 1.0}, {none, "auto", full, 0.4 / 0.55},
            {none, "auto", large, 0.2 / 0.55}, {none, "low", full, 1.0},   {phone, "auto", large, 0.4 / 0.55},
            {phone, "low", large, 1.0}};
  for (const auto& row : cases) {
    Quality quality(row.device, {});
    quality.set_setting(row.setting);
    const ScaleRange range = quality.scale_range(row.window);
    EXPECT_EQ(range.top, quality.profile().render_scale);
    EXPECT_NEAR(range.least, range.top * row.share, 1e-9) << &row - cases;
    EXPECT_EQ(range.in_steps, row.device.mobile);
  }
}

TEST(Quality, AllShipsSail) {
  const Quality quality({}, parse_args({"--kav-quality=low"}));
  EXPECT_EQ(quality.ship_cap(Mode::BR, 100), 100);
  EXPECT_EQ(quality.ship_cap(Mode::QUICK, 30), 30);
}

}  // namespace
}  // namespace kav
