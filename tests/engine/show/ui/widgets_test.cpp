/*
 * Compares the sizes of labels, pictures and buttons with the width the font itself gives for
 * their text. The theme is shared between the fixture and the Ui, so a test can alter a style in
 * place and then call restyle(). Sizes are mostly read straight after a setter, without a frame,
 * because parents are expected to follow at once. Pictures are judged by the vertices they draw.
 */
#include "engine/show/ui/widgets.h"

#include <gtest/gtest.h>

#include "engine/show/ui/ui.h"

namespace engine {
namespace {

class WidgetsTest : public testing::Test {
 protected:
  WidgetsTest() {
    theme->text = std::make_shared<TextStyle>(TextStyle{.font = fonts.get(Typeface::ROUND), .size = 20});
  }

  // Measures with the size the theme has now, so the same call gives the larger width after a test
  // has changed it. Rounded up, as a label's width is.
  double width(std::string_view text) { return std::ceil(theme->text->font->width(text, theme->text->size)); }

  Fonts fonts;
  const std::shared_ptr<Theme> theme = std::make_shared<Theme>();
  // Declared after `theme`, which it is built with. The constructor body fills in the text style
  // later, and the Ui sees it through the shared pointer.
  Ui ui{theme};
  Control& root = ui.layer(0);
};

TEST_F(WidgetsTest, ALabelIsAsLargeAsItsTextSinceItWasSet) {
  Panel& panel = root.make<Panel>(Sides::all(10));
  panel.place({0, 0});
  Label& label = panel.make<Label>("Port");
  EXPECT_EQ(panel.size().x, width("Port") + 20);
  label.set_text("Starboard");
  EXPECT_EQ(panel.size().x, width("Starboard") + 20);
  label.set_capitals(true);
  EXPECT_EQ(panel.size().x, width("STARBOARD") + 20);
  theme->text->size = 40;
  // The size was changed inside the shared style, without a setter that could tell the labels;
  // restyle() makes them measure again.
  ui.restyle();
  ui.frame(0.0);
  EXPECT_EQ(panel.size().x, width("STARBOARD") + 20);
  label.set_overrun(Overrun::ELLIPSIS);
  // A text that may be cut short demands no width, so the two sides of 10 are all that is left.
  EXPECT_EQ(panel.size().x, 20);
}

TEST_F(WidgetsTest, AWrappedLabelMakesRoomForItsLines) {
  Column& column = root.make<Column>();
  // Exactly as wide as the first three words, so the line has to break behind "rum".
  column.place({0, 0}, {width("Gold and rum"), 0});
  Label& label = column.make<Label>("Gold and rum and a fair wind");
  const float line = label.min_size().y;
  label.set_wrap(Wrap::WORDS);
  EXPECT_GE(column.size().y, 2 * line);
  ui.frame(0.0);
  EXPECT_EQ(label.layout().lines[0].text, "Gold and rum");
  EXPECT_EQ(label.size().y, std::ceil(label.layout().size.y));
  label.set_text("Rum");
  // Height must also go back: one line again, as measured before wrapping was turned on.
  EXPECT_EQ(column.size().y, line);
}

TEST_F(WidgetsTest, PicturesKeepTheirShapeOrFillTheirBox) {
  const auto sprite = std::make_shared<Sprite>(std::make_shared<Texture>(Image(40, 20)));
  // The picture is twice as wide as high. Kept in shape, it is 100 by 50 with 25 above it. To
  // cover the box it would be 200 by 100, so the middle half is seen, from 0.25 on.
  const std::tuple<Stretch, Rect, Rect> cases[] = {// where it is, and the part of it that is seen
                                                   {Stretch::FILL, {{0, 0}, {100, 100}}, {{0, 0}, {1, 1}}},
                                                   {Stretch::KEEP_ASPECT, {{0, 25}, {100, 50}}, {{0, 0}, {1, 1}}},
                                                   {Stretch::COVER, {{0, 0}, {100, 100}}, {{0.25, 0}, {0.5, 1}}}};
  for (const auto& [stretch, place, part] : cases) {
    Picture& picture = root.make<Picture>(sprite, stretch);
    picture.place({0, 0}, {100, 100});
    ui.frame(0.0);
    const auto& corners = ui.drawing().vertices;
    ASSERT_EQ(corners.size(), 4u);
    EXPECT_EQ((Rect{corners[0].pos, corners[2].pos - corners[0].pos}), place);
    EXPECT_EQ((Rect{corners[0].uv, corners[2].uv - corners[0].uv}), part);
    // Without this the next round would draw two pictures and the count of 4 vertices would fail.
    picture.free();
  }
}

TEST_F(WidgetsTest, AButtonHasRoomForAllThatIsInIt) {
  Button::Look look;
  look.text = theme->text;
  look.boxes[0] = std::make_shared<FlatStyle>();
  look.boxes[0]->content = {16, 4, 16, 4};
  Button& button = root.make<Button>("Sail");
  button.place({0, 0});
  button.set_look(std::make_shared<Button::Look>(look));
  // The box's 16 on the left and right surround the text.
  EXPECT_EQ(button.size().x, width("Sail") + 32);
  Control& picture = button.make<Control>();
  picture.set_min_size({300, 48});
  ui.frame(0.0);
  // The child asks for more than the text needs and decides the size. The box's content margins
  // are not added around it: it fills the button from edge to edge.
  EXPECT_EQ(button.size(), Vec2(300, 48));
  EXPECT_EQ(picture.size(), Vec2(300, 48));
}

}  // namespace
}  // namespace engine
