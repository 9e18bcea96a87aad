/*
 * Drives TextField through the events a player would cause: key strokes, characters, clicks,
 * touches and gamepad buttons, sent with the helpers of PointedCanvas. Keys and characters are
 * separate events, so a test sends a key to move or delete and a TEXT event to write. What
 * happened is read from the `changed` and `submitted` signals, the caret and the focus, and in
 * places from the drawn vertices. The tests go from plain writing over leftward script and the
 * choice of a field to gamepads and keyboards on a screen.
 */
#include "tests/engine/show/ui/pointed_canvas.h"

namespace engine {
namespace {

struct TextFieldTest : PointedCanvas {
  TextField& field_with_letters() {
    TextField& field = at<TextField>(root, {{0, 0}, {200, 50}});
    field.set_look(look);
    return field;
  }
  // Runs a frame first, because the vertices are those of the last drawing.
  std::vector<CanvasList::Vertex> corners() {  // of all that is drawn
    ui.frame(0.0);
    return ui.drawing().vertices;
  }

  const std::shared_ptr<TextField::Look> look = std::make_shared<TextField::Look>(
      TextField::Look{.text = std::make_shared<TextStyle>(TextStyle{.font = Fonts().get(Typeface::ROUND)})});
};

TEST_F(TextFieldTest, ATextFieldIsWrittenInFromTheFirstCharacterToEnter) {
  TextField& field = field_with_letters();
  const auto write = [&](std::u32string_view text) {
    for (const char32_t c : text) ui.handle({.kind = Kind::TEXT, .character = c});
  };
  const auto keys = [&](std::initializer_list<Key> pressed) {
    for (const Key each : pressed) key(each);
  };
  field.changed.connect([&](const std::string& text) { log += text + "|"; });
  field.submitted.connect([&](const std::string& text) { log += text + "!"; });
  field.set_max_length(4);
  // Nothing has the focus yet, so this character must leave no trace in the log; nor may the space
  // below, which does not begin a word.
  write(U"x");
  field.grab_focus();
  write(U" ");
  EXPECT_EQ(ui.writing(), nullptr);
  EXPECT_TRUE(key(Key::P)) << "it begins a word, not a pause";
  write(U"añcde");
  keys({Key::LEFT, Key::LEFT, Key::BACKSPACE, Key::DELETE, Key::W, Key::ENTER});
  // The fifth letter is over the limit of 4 and changes nothing. Two steps left put the caret
  // behind the ñ: BACKSPACE takes the ñ, DELETE the c. The W key alone writes nothing, as letters
  // come as TEXT events.
  EXPECT_EQ(log, "a|añ|añc|añcd|acd|ad|ad!");
  EXPECT_FALSE(field.editing());
  EXPECT_TRUE(field.has_focus());

  log.clear();
  field.set_text("");
  write(U"vê\u0303Ｃｅ\u0301d");
  // A mark is joined to the letter before it, and wide letters become ordinary ones. The text is
  // then four characters long, so the mark on the e still fits but the d does not.
  EXPECT_EQ(log, "v|vê|vễ|vễC|vễCe|vễCé|") << "marks that come after their letter take no room";
  log.clear();
  field.set_text("ad");
  key(Key::LEFT);
  write(U"e\u0301x");
  EXPECT_EQ(log, "aed|aéd|aéxd|");
  key(Key::ENTER);

  log.clear();
  write(U"no");
  keys({Key::ENTER, Key::ENTER, Key::END});
  write(U"w");
  // Writing into a focused field that is not being edited replaces its text. The second ENTER
  // starts editing again and END goes behind the text, so the w is appended.
  EXPECT_EQ(log, "n|no|no!now|") << "what stands there is written over, unless he goes into it";
  // The limit holds for writing, not for set_text: all 35 characters stay.
  field.set_text("longer than the limit and the field");
  keys({Key::END});
  EXPECT_EQ(field.caret(), 35);
  EXPECT_GT(corners().back().pos.x, 180.0f) << "the caret stands behind all that there is room for";
  click({0, 20});
  // The text has scrolled to show its end, so the left edge is no longer its beginning. After HOME
  // it is.
  EXPECT_GT(field.caret(), 0);
  keys({Key::HOME});
  click({0, 20});
  EXPECT_EQ(field.caret(), 0);
  keys({Key::END, Key::ENTER});
  write(U"new");
  // The short text replaces the long one, and the scrolling must go back with it, or this click
  // would miss the first letter.
  click({0, 20});
  EXPECT_EQ(field.caret(), 0) << "there is room for all of it";
  click({500, 500});
  EXPECT_FALSE(field.editing());
}

TEST_F(TextFieldTest, ALeftwardNameBeginsAtItsRightEnd) {
  TextField& field = field_with_letters();
  field.set_text("שירה");
  field.edit(true);
  const auto selection = corners();
  // Vertices 0 and 2 are opposite corners of the first box drawn, the one behind the selected
  // text.
  EXPECT_NEAR(selection[2].pos.x - selection[0].pos.x, look->text->font->width("שירה", 16), 1.0) << "all is selected";
  click({199, 20});
  EXPECT_EQ(field.caret(), 0);
  // The caret counts letters in reading order, so LEFT goes forward here, from 0 to 1, and DELETE
  // takes the second letter. RIGHT further down goes back from 3 to 2.
  key(Key::LEFT);
  key(Key::DELETE);
  EXPECT_EQ(field.text(), "שרה");
  click({0, 20});
  EXPECT_EQ(field.caret(), 3);
  key(Key::RIGHT);
  key(Key::BACKSPACE);
  EXPECT_EQ(field.text(), "שה");
  // Begins with a Hebrew letter but is mostly Latin, so the first letter alone does not decide the
  // direction.
  field.set_text("ש or Shira");
  click({0, 20});
  EXPECT_EQ(field.caret(), 0) << "that runs rightward";
}

TEST_F(TextFieldTest, WhatIsBeingWrittenCanBeSeenInAWindowOfAnotherSize) {
  TextField& field = root.make<TextField>();
  field.set_look(look);
  field.set_text("Anne Bonny");
  field.edit(true);
  // The field has no size yet when the caret goes to the end. Scrolling worked out for that must
  // not outlast the place() below, where the text fits.
  key(Key::END);
  field.place({0, 0}, {200, 50});  // as when menus are built anew
  ui.frame(0.0);
  click({0, 20});
  EXPECT_EQ(field.caret(), 0);
}

TEST_F(TextFieldTest, LettersAreForTheFieldWhateverHasTheFocus) {
  TextField& field = at<TextField>(root, {{0, 0}, {200, 50}});
  Button& save = button(root, {{0, 100}, {200, 50}}, "save ");
  save.grab_focus();
  field.set_text("Red Quellin");
  const auto write = [&](char32_t c) { return ui.handle({.kind = Kind::TEXT, .character = c}); };
  EXPECT_TRUE(key(Key::P)) << "it begins a word, not a pause";
  write(U'P');
  write(U'e');
  EXPECT_EQ(field.text(), "Pe");
  key(Key::ENTER);

  save.grab_focus();
  // The key presses the button that has the focus; the space that follows as a character must not
  // pull the focus into the field.
  key(Key::SPACE);
  write(U' ');
  EXPECT_EQ(focus(), "save ");
  EXPECT_EQ(log, "save ");
  Control& popup = at<Control>(ui.layer(1), {{0, 0}, {500, 500}});
  popup.pointer = Pointer::STOP;
  popup.make<Button>("", "ok").grab_focus();
  EXPECT_FALSE(key(Key::P)) << "the field lies behind the popup";
  EXPECT_EQ(focus(), "ok");
  EXPECT_FALSE(ui.field_for_letters());
  TextField &first = popup.make<TextField>(), &second = popup.make<TextField>();
  // Without a focused field the first in the popup gets the letters; once another has the focus,
  // that one does.
  EXPECT_EQ(ui.field_for_letters(), &first);
  second.grab_focus();
  EXPECT_EQ(ui.field_for_letters(), &second);
}

TEST_F(TextFieldTest, AGamepadWritesLetterByLetter) {
  using enum PadButton;
  TextField& field = at<TextField>(root, {{0, 100}, {200, 50}});
  button(root, {{0, 0}, {200, 50}}, "above");
  std::string submitted;
  field.submitted.connect([&](const std::string& text) { submitted = text; });
  const struct {
    std::string_view before;
    std::vector<PadButton> pressed;
    std::string_view text, why;
  } cases[] = {
      {"", {UP, UP, RIGHT, DOWN, DOWN, RIGHT, UP}, "b1a", "up begins with letters, down with digits"},
      {"", {UP, DOWN, DOWN, UP}, "0", "and round it goes"},
      {"Ann", {UP, LEFT, LEFT, DOWN}, "Amna", "what stands there stays"},
      {"Ann", {WEST, WEST, UP}, "Aa", "or is deleted from the end"},
      {"Ann", {LEFT, LEFT, LEFT, LEFT, UP, WEST}, "nn", "or anywhere"},
      {"\u00e9", {LEFT, UP}, "a", "what no pad writes gives way"},
  };
  for (const auto& [before, pressed, text, why] : cases) {
    const auto press = [&](PadButton which) {
      ui.handle({.kind = Kind::PAD_BUTTON, .pad_button = which, .down = true});
      ui.handle({.kind = Kind::PAD_BUTTON, .pad_button = which});
    };
    field.set_text(before);
    field.grab_focus();
    press(SOUTH);
    for (const PadButton each : pressed) press(each);
    EXPECT_EQ(field.text(), text) << why;
    submitted.clear();
    // EAST stops writing without submitting and keeps the text. Of the next two SOUTH presses, the
    // first begins again and the second submits.
    press(EAST);
    EXPECT_FALSE(ui.writing());
    EXPECT_EQ(submitted, "");
    press(SOUTH), press(SOUTH);
    EXPECT_EQ(submitted, text);
    press(UP);
    EXPECT_EQ(focus(), "above") << "when he has written";
  }
  field.set_text("b");
  field.edit(true);
  key(Key::UP);
  EXPECT_EQ(focus() + field.text(), "aboveb") << "arrow keys lead away";
}

// Some keyboards of screens put another word in place of the last one just before Enter.
TEST_F(TextFieldTest, WhatAScreensKeyboardCorrectsAtTheLastMomentIsUndone) {
  TextField& field = at<TextField>(root, {{0, 0}, {200, 50}});
  std::string told;
  field.changed.connect([&](const std::string& text) { told = text; });
  const struct {
    std::u32string_view correction;
    double later_s;
    bool touch, selected;
    std::string_view kept;
  } cases[] = {
      {U"the", 0.0, true, false, "teh"},  {U"the", 0.55, true, false, "teh"},
      {U"the", 0.7, true, false, "the"},  {U"the ", 0.1, true, false, "the "},  // he ended the word himself
      {U"the", 0.1, false, false, "the"}, {U"the", 0.1, true, true, "the"},
  };
  for (const auto& [correction, later_s, touch, selected, kept] : cases) {
    ui.touch = touch;
    field.set_text("teh");
    field.edit(true);
    field.select(selected ? 0 : 3, 3);
    ui.frame(0.1);
    for (int i = 0; i < 3; ++i) key(Key::BACKSPACE);
    for (const char32_t c : correction) ui.handle({.kind = Kind::TEXT, .character = c});
    if (later_s > 0.0) ui.frame(later_s);
    key(Key::ENTER);
    EXPECT_EQ(field.text(), kept) << later_s << touch << selected;
    // Listeners must hear of the undoing too, or they would keep the corrected word.
    EXPECT_EQ(told, kept);
  }
}

TEST_F(TextFieldTest, ByTouchWritingEndsWhenTheFingerLeaves) {
  ui.touch = true;
  TextField& field = at<TextField>(root, {{0, 0}, {200, 50}});
  button(root, {{0, 100}, {200, 50}}, "send");
  click({50, 20});
  EXPECT_EQ(ui.writing(), &field);
  // Editing goes on while the finger is down and ends when it is lifted, so the button is still in
  // place to receive the release.
  mouse({50, 120}, true);
  EXPECT_TRUE(field.editing()) << "or the button would move away with the keyboard";
  mouse({50, 120}, false);
  EXPECT_FALSE(ui.writing());
  EXPECT_EQ(log, "send");
}

}  // namespace
}  // namespace engine
