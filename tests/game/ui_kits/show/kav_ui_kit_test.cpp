#include "game/ui_kits/show/kav_ui_kit.h"

#include <gtest/gtest.h>

#include "game/rules/kav_items.h"
#include "game/ui_kits/show/kit_controls.h"
#include "tests/game/ui_kits/show/shown_kit.h"

namespace kav {
namespace {

TEST(Kit, OutlinesAndShadowsGrowWithTheText) {
  ShownKit shown;
  struct Case {
    int size, outline, shadow;
    double drop;
  };
  for (const auto& [size, outline, shadow, drop] :
       {Case{24, 4, 2, 2.0}, {34, 5, 2, 2.43}, {44, 7, 3, 3.14}, {64, 10, 5, 4.57}}) {
    const engine::TextStyleRef style = shown.kit.text(size);
    EXPECT_EQ(style->outline, outline) << size;
    EXPECT_EQ(style->shadow_size, shadow) << size;
    EXPECT_NEAR(style->shadow_offset.y, drop, 0.005) << size;
  }
  for (const auto& [size, height, outline] : {std::tuple{34, 78.2, 6}, {44, 101.2, 8}}) {
    const auto button = make_button(shown.kit, "OK", size);
    EXPECT_EQ(button->min_size().y, std::ceil(height));
    EXPECT_EQ(shown.kit.button_look(size)->text->outline, outline);
  }
}

TEST(Kit, GivesTheSameForTheSame) {
  ShownKit shown;
  const Kit& kit = shown.kit;
  EXPECT_EQ(kit.text(28), kit.text(28));
  EXPECT_NE(kit.text(28), kit.text(28, C_TEXT, Face::DISPLAY));
  EXPECT_NE(kit.text(28, C_INK, Face::BODY, 0), kit.ink_text(28)) << "ink has no shadow";
  EXPECT_EQ(kit.glass(Glass::RED, 6.0), kit.glass(Glass::RED, 6.0));
  EXPECT_NE(kit.glass(Glass::RED, 6.0), kit.glass(Glass::RED, 7.0));
  EXPECT_EQ(kit.glass(Glass::KEYCAP, 30.0)->content, (engine::Sides{10.0f, 4.0f, 10.0f, 5.0f}));
  EXPECT_EQ(kit.icon("no_such_thing"), nullptr);
}

TEST(Kit, TextShadowsAreSwitchedForAllTexts) {
  ShownKit shown;
  Kit kit(engine::Files("/nowhere"), shown.fonts);
  const engine::TextStyleRef before = kit.text(28), ink = kit.ink_text(28);
  const engine::Color shadow = before->shadow_color;
  EXPECT_GT(shadow.a, 0.0f);
  kit.set_text_shadows(false);
  const engine::TextStyleRef later = kit.text(30);
  for (const auto& style : {before, later, ink}) EXPECT_EQ(style->shadow_color.a, 0.0f);
  kit.set_text_shadows(true);
  for (const auto& style : {before, later}) EXPECT_EQ(style->shadow_color, shadow);
  EXPECT_EQ(ink->shadow_color.a, 0.0f);
}

TEST(Kit, EveryItemHasAnIcon) {
  const engine::Files files;
  for (const std::string_view type : ITEM_TYPE_WORDS) {
    for (int level = 1; level <= 4; ++level) {
      const std::string path = Items::icon_path(*Items::make(type, 1, level));
      EXPECT_TRUE(files.exists(path)) << path;
    }
  }
}

}  // namespace
}  // namespace kav
