// The pictures that the game asks for by name are there, and fit what the kits do with them.
#include <gtest/gtest.h>

#include "engine/files.h"
#include "engine/show/image.h"
#include "game/rules/kav_items.h"
#include "game/ui_kits/show/sg_sprites.h"

namespace kav {
namespace {

using engine::Image;

std::optional<Image> picture(std::string_view path) { return engine::read_image(engine::Files("."), path); }

// Names with blanks between them.
std::vector<std::string> words(std::string_view text) {
  std::vector<std::string> words;
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t end = std::min(text.find(' ', at), text.size());
    words.emplace_back(text.substr(at, end - at));
    at = end + 1;
  }
  return words;
}

constexpr std::string_view EMBLEMS =
    "cannon_l1 sword anchor crewmate crew_armor harpoon_l1 ship_l2 podium skull captain rifle cannon_l2 spyglass_l2 "
    "hull_plating shield_small repair chest harpoon_l2 star ship_l3 trophy barrel revolver cannon_l3 flag crate "
    "ship_l4 hourglass crown shield_big";
constexpr std::string_view GLYPHS =
    "chevron_left chevron_right check plus target friends arrow_up arrow_down hourglass clock ship flag anchor star "
    "helm podium crown trophy bag chest eye sparkle coin hunt slot_ship slot_captain slot_crew gear swords pause lever "
    "fire "
    "harpoon spy lock shield repair cut";

TEST(Pictures, EveryItemHasAnIcon) {
  for (std::size_t type = 0; type < ITEM_TYPE_WORDS.size(); ++type) {
    for (int level = 1; level <= 4; ++level) {
      const std::string path = Items::icon_path(Items::make(static_cast<ItemType>(type), 0, level));
      EXPECT_TRUE(picture(path)) << path;
    }
  }
  for (const std::string& name : words("ship_l1 ship_l2 ship_l3 captain sword skull storm chest repair")) {
    EXPECT_TRUE(picture("kav/ui/icons/" + name + ".png")) << name;
  }
}

TEST(Pictures, TheMenusFindAllTheirSprites) {
  std::vector<std::string> names = words("ship_l1");
  for (const std::string& emblem : words(EMBLEMS)) names.insert(names.end(), {emblem, "sil_" + emblem});
  for (const std::string& glyph : words(GLYPHS)) names.push_back("g_" + glyph);
  for (const char* look : {"on", "prog", "off"}) {
    for (const char* tier : {"1", "2", "3", "4"}) names.push_back(fmt::format("frame_t{}_{}", tier, look));
  }
  const engine::Files files(".");
  const SgSprites sprites(files);
  for (const std::string& name : names) EXPECT_TRUE(sprites.has(name)) << name;
}

TEST(Pictures, NinePatchesHaveRoomForTheirMarginsAndASteadyMiddle) {
  struct Patch {
    const char* name;
    int left, top, bottom;
  };
  for (const auto& [name, left, top, bottom] :
       {Patch{"panel_wood", 44, 44, 44}, Patch{"panel_wood_dark", 34, 34, 34}, Patch{"panel_parchment", 36, 36, 36},
        Patch{"btn_normal", 26, 24, 24}, Patch{"btn_hover", 26, 24, 24}, Patch{"btn_pressed", 26, 24, 24},
        Patch{"btn_disabled", 26, 24, 24}, Patch{"ribbon_red", 120, 30, 50}}) {
    const std::optional<Image> image = picture(fmt::format("kav/ui/{}.png", name));
    ASSERT_TRUE(image) << name;
    ASSERT_GT(image->width, 2 * left) << name;
    ASSERT_GT(image->height, top + bottom) << name;
    // The middle part is laid beside itself, so what follows its end must look like its beginning. Only panels are
    // laid below themselves, too.
    const auto expect_same = [&, name = name](const std::uint8_t* first, const std::uint8_t* next, int at) {
      for (int channel = 0; channel < 4; ++channel) {
        EXPECT_NEAR(first[channel], next[channel], 24) << name << " at " << at << ", channel " << channel;
      }
    };
    for (int y = 0; y < image->height; ++y) expect_same(image->at(left, y), image->at(image->width - left, y), y);
    if (!std::string_view(name).starts_with("panel_")) continue;
    for (int x = 0; x < image->width; ++x) expect_same(image->at(x, top), image->at(x, image->height - bottom), x);
  }
}

// Only such reds take another tone when the ribbon tells good news.
TEST(Pictures, TheRibbonIsOfASaturatedRed) {
  const std::optional<Image> ribbon = picture("kav/ui/ribbon_red.png");
  ASSERT_TRUE(ribbon);
  EXPECT_EQ(ribbon->width, 1164);
  EXPECT_EQ(ribbon->height, 160);
  int red = 0, rows = 0;
  for (int y = 30; y < 100; ++y) {
    const std::uint8_t* pixel = ribbon->at(ribbon->width / 2, y);
    const double r = pixel[0], g = pixel[1], b = pixel[2];
    const double least = std::min(g, b), hue = std::abs(g - b) / (r - least) / 6;
    red += r > g && r > b && hue < 0.045 && (r - least) / r > 0.55;
    ++rows;
  }
  EXPECT_GT(red, rows * 9 / 10);
}

}  // namespace
}  // namespace kav
