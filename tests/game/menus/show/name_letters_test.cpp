#include "service/name_letters.h"

#include <gtest/gtest.h>

#include "engine/show/font.h"
#include "engine/text.h"

namespace kav {
namespace {

// A box stands for what no font has.
TEST(NameLetters, AreInTheGamesFonts) {
  engine::Fonts fonts;
  const engine::FontRef font = fonts.get(engine::Typeface::ROUND);
  const auto letters_of = [&](std::string_view text) { return font->letters(text, 8, 0, 1.0); };
  int letters = 0;
  for (char32_t letter = 0; letter < 0x110000; letter += letter < U'㐀' ? 1 : 5) {  // of so many signs, some will do
    if (!service::is_in_use(letter)) continue;
    ++letters;
    const std::string text = engine::encode_utf8({&letter, 1});
    const engine::Font::Letter box = letters_of("\U000F0000")[0];
    const auto is_box = [&](const auto& drawn) { return drawn.page == box.page && drawn.area == box.area; };
    EXPECT_TRUE(std::ranges::none_of(letters_of(text), is_box)) << text << ' ' << std::uint32_t{letter};
  }
  EXPECT_GT(letters, 8000);
}

}  // namespace
}  // namespace kav
