#include "tests/engine/show/ui/pointed_canvas.h"

namespace engine {
namespace {

using Kind = InputEvent::Kind;
using InputTest = PointedCanvas;

TEST_F(InputTest, AClickGoesToTheTopmostThatHeedsIt) {
  button(root, {{0, 0}, {100, 100}}, "a");
  button(root, {{50, 0}, {100, 100}}, "b");
  at<Control>(root, {{0, 0}, {500, 500}}, "glass");
  EXPECT_TRUE(click({25, 50}));
  EXPECT_TRUE(click({75, 50}));
  EXPECT_FALSE(click({300, 50}));
  EXPECT_EQ(log, "ab");

  Control& sheet = at<Control>(root, {{0, 0}, {80, 500}}, "sheet");
  sheet.pointer = Pointer::STOP;
  EXPECT_TRUE(click({75, 50}));
  EXPECT_EQ(log, "ab");
  button(ui.layer(10), {{0, 0}, {100, 100}}, "menu");
  EXPECT_TRUE(click({75, 50}));
  EXPECT_EQ(log, "abmenu");
  ui.layer(10).set_interactive(false);
  sheet.set_visible(false);
  click({75, 50});
  EXPECT_EQ(log, "abmenub");
}

TEST_F(InputTest, AnInnerButtonActsAlone) {
  Button& card = button(root, {{0, 0}, {200, 100}}, "card");
  Button& inner = button(card, {{10, 10}, {50, 50}}, "inner");
  inner.set_free_standing(true);
  click({20, 20});
  inner.set_disabled(true);
  click({20, 20});
  click({150, 20});
  EXPECT_EQ(log, "innercard");
}

TEST_F(InputTest, AReleaseCountsOnlyWhereThePressWas) {
  Button& a = button(root, {{0, 0}, {100, 100}}, "a");
  button(root, {{100, 0}, {100, 100}}, "b");
  mouse({50, 50}, true);
  EXPECT_EQ(a.state(), Button::State::PRESSED);
  move({150, 50});
  EXPECT_EQ(a.state(), Button::State::NORMAL);
  EXPECT_TRUE(mouse({150, 50}, false));
  EXPECT_FALSE(mouse({150, 50}, false));
  EXPECT_EQ(log, "");
  EXPECT_EQ(ui.at({150, 50})->name, "b");

  mouse({50, 50}, true);
  a.set_visible(false);
  mouse({50, 50}, false);
  a.set_visible(true);
  mouse({50, 50}, true);
  ui.handle({.kind = Kind::FOCUS_LOST});
  mouse({50, 50}, false);
  a.grab_focus();
  ui.handle({.key = Key::ENTER, .down = true});
  ui.handle({.key = Key::ENTER, .cancelled = true});
  EXPECT_EQ(log, "");
}

TEST_F(InputTest, HitsFollowScaleAndPlaceOnTheCanvas) {
  ui.set_window({960, 540});  // half a pixel to one of the canvas
  Control& page = at<Control>(root, {{100, 100}, {200, 200}});
  page.scale = Vec2(0.5f);
  page.pivot = Vec2(0.0f);
  Button& a = button(page, {{100, 100}, {100, 100}}, "a");
  EXPECT_EQ(a.canvas_rect(), (Rect{{150, 150}, {50, 50}}));
  click({72, 72});
  click({98, 98});
  EXPECT_EQ(log, "a");
  a.turn = PI / 2.0;
  a.shift = {20.0f, 0.0f};
  const Rect turned = a.canvas_rect();
  EXPECT_NEAR(turned.pos.x, 160.0f, 1e-3);
  EXPECT_NEAR(turned.size.y, 50.0f, 1e-3);
}

TEST_F(InputTest, TheHoverFollowsWhatComesUnderThePointer) {
  Button& a = button(root, {{0, 0}, {100, 100}}, "a");
  move({50, 50});
  EXPECT_EQ(a.state(), Button::State::HOVER);
  Button& b = button(root, {{0, 0}, {100, 100}}, "b");
  b.hand_cursor = true;
  ui.frame(0.0);
  EXPECT_TRUE(b.hovered() && ui.cursor() == Cursor::HAND);
  b.set_visible(false);
  ui.frame(0.0);
  EXPECT_TRUE(a.hovered() && ui.cursor() == Cursor::ARROW);
}

TEST_F(InputTest, ControlsHearWhenTheyAreShown) {
  Control& page = root.make<Control>();
  Control& open = page.make<Control>();
  Control& closed = page.make<Control>();
  closed.set_visible(false);
  for (Control* control : {&open, &closed}) {
    control->visibility_changed.connect(
        [&, control](bool on) { log += (control == &open ? "open" : "closed") + std::string(on ? "+" : "-"); });
  }
  page.set_visible(false);
  closed.set_visible(true);
  root.set_visible(false);
  root.set_visible(true);
  page.set_visible(true);
  EXPECT_EQ(log, "open-open+closed+");
}

TEST_F(InputTest, DeferredCallsRunInOrderAndNotForTheGone) {
  Control& gone = root.make<Control>();
  ui.defer([&] {
    log += "a";
    ui.defer([&] { log += "c"; });
  });
  ui.defer(gone, [&] { log += "gone"; });
  ui.defer(root, [&] { log += "b"; });
  gone.free();
  ui.frame(0.0);
  EXPECT_EQ(log, "abc");
}

TEST_F(InputTest, ButtonsMayFreeThemselvesAndTheirPanel) {
  Control& panel = at<Control>(root, {{0, 0}, {500, 500}});
  Button& a = button(panel, {{0, 0}, {100, 100}}, "a");
  const Handle<Button> handle(a);
  const Handle<> above(panel);
  a.pressed.connect([&] {
    panel.free();
    EXPECT_FALSE(handle || above);
    log += a.name;  // still there until the frame ends
  });
  click({50, 50});
  EXPECT_FALSE(click({50, 50}));
  ui.frame(0.0);
  EXPECT_EQ(log, "aa");
}

TEST_F(InputTest, ListsScrollByWheelDragAndFocus) {
  ScrollArea& area = at<ScrollArea>(root, {{0, 100}, {200, 100}});
  Column& list = area.make<Column>();
  for (const char* name : {"a", "b", "c", "d"}) button(list, {}, name).set_min_size({0, 50});
  int told = 0;
  area.scrolled.connect([&] { ++told; });
  Control& footer = at<Control>(root, {{0, 200}, {200, 100}});
  footer.pointer = Pointer::STOP;
  ui.frame(0.0);
  EXPECT_EQ(area.most(), 100.0);
  EXPECT_EQ(told, 1);
  EXPECT_EQ(list.size(), Vec2(200, 200));

  ui.handle({.kind = Kind::WHEEL, .pos = {50, 120}, .motion = {0, -1}});
  EXPECT_EQ(area.value(), area.step);
  area.scroll_to(0.0);
  EXPECT_EQ(told, 3);

  move({50, 180});
  mouse({50, 180}, true);
  move({50, 172});
  EXPECT_EQ(area.value(), 0.0);
  move({50, 160});
  move({50, 140});
  EXPECT_EQ(list.find<Button>("b")->state(), Button::State::NORMAL);
  mouse({50, 140}, false);
  EXPECT_EQ(list.find<Button>("b")->state(), Button::State::HOVER);
  EXPECT_EQ(area.value(), 32.0);
  EXPECT_EQ(log, "");
  click({50, 110});
  EXPECT_EQ(log, "a");
  for (int i = 0; i < 3; ++i) key(Key::DOWN);
  EXPECT_EQ(focus(), "d");
  ui.frame(0.0);
  EXPECT_EQ(area.value(), 100.0);
  EXPECT_EQ(ui.at({50, 50}), nullptr) << "what is cut off";
  for (int i = 0; i < 3; ++i) key(Key::UP);
  EXPECT_EQ(focus(), "a");
  ui.frame(0.0);
  EXPECT_EQ(area.value(), 0.0);
  area.scroll_to(30.0);
  click({50, 101});
  EXPECT_EQ(log, "aa") << "it stays where it is, though not all of it is seen";
  area.scroll_to(100.0);
  list.children().back()->free();
  told = 0;
  ui.frame(0.0);
  ui.frame(0.0);
  EXPECT_EQ(area.value(), 50.0);
  EXPECT_EQ(told, 1);
}

TEST_F(InputTest, TheFocusGoesToTheNearestOnThatSide) {
  //  a  b
  //  c     d
  button(root, {{0, 0}, {100, 50}}, "a");
  Button& b = button(root, {{120, 0}, {100, 50}}, "b");
  button(root, {{0, 100}, {100, 50}}, "c");
  Button& d = button(root, {{400, 100}, {100, 50}}, "d");
  button(root, {{0, 200}, {100, 50}}, "no").focus_mode = Focus::CLICK;
  const std::tuple<Key, const char*> steps[] = {
      {Key::DOWN, "a"}, {Key::RIGHT, "b"}, {Key::DOWN, "c"}, {Key::RIGHT, "d"}, {Key::UP, "b"},
      {Key::LEFT, "a"}, {Key::TAB, "b"},   {Key::TAB, "c"},  {Key::TAB, "d"},   {Key::TAB, "a"}};
  for (const auto& [pressed, expected] : steps) {
    EXPECT_TRUE(key(pressed));
    EXPECT_EQ(focus(), expected);
  }
  EXPECT_FALSE(key(Key::LEFT));
  ui.focused()->set_neighbour(Way::LEFT, d);
  EXPECT_TRUE(key(Key::LEFT));
  EXPECT_EQ(focus(), "d");
  ui.handle({.key = Key::TAB, .shift = true, .down = true});
  EXPECT_EQ(focus(), "c");
  key(Key::ENTER);
  ui.handle({.key = Key::ENTER, .down = true, .repeat = true});  // held since before the focus came here
  ui.handle({.key = Key::ENTER});
  EXPECT_EQ(log, "c");
  ui.handle({.key = Key::ENTER, .down = true});
  key(Key::UP);
  EXPECT_EQ(static_cast<Button*>(root.find("c"))->state(), Button::State::NORMAL);

  // Behind a dialog nothing takes it.
  Control& dialog = ui.layer(1).make<Control>("dialog");
  dialog.fill_parent();
  dialog.pointer = Pointer::STOP;
  button(dialog, {{0, 0}, {100, 50}}, "yes");
  key(Key::UP);
  EXPECT_EQ(focus(), "yes");
  EXPECT_FALSE(key(Key::DOWN));
  dialog.set_visible(false);
  EXPECT_EQ(focus(), "none");
  b.grab_focus();
  root.set_interactive(false);
  EXPECT_EQ(focus(), "none");
  EXPECT_FALSE(key(Key::DOWN));
  root.set_interactive(true);
  b.grab_focus();
  b.free();
  EXPECT_EQ(focus(), "none");
}

TEST_F(InputTest, AStripIsLeftAsAWhole) {
  //  a b c
  //      switch
  //  d e f
  for (const auto& [y, names] : {std::pair(0, "abc"), {100, "def"}}) {
    Control& strip = at<Control>(root, {{0, y}, {300, 50}});
    strip.is_strip = true;
    for (int i = 0; i < 3; ++i) button(strip, {{i * 100, 0}, {100, 50}}, std::string(1, names[i]));
  }
  button(root, {{250, 50}, {50, 50}}, "switch");
  root.find("a")->grab_focus();
  for (const auto& [pressed, expected] :
       {std::pair(Key::DOWN, "switch"), {Key::DOWN, "f"}, {Key::LEFT, "e"}, {Key::UP, "switch"}, {Key::UP, "c"}}) {
    EXPECT_TRUE(key(pressed));
    EXPECT_EQ(focus(), expected);
  }
  EXPECT_FALSE(key(Key::UP));
}

TEST_F(InputTest, APadMovesTheFocusAndRepeats) {
  for (int i = 0; i < 5; ++i) button(root, {{0, i * 60}, {100, 50}}, std::to_string(i));
  ui.handle({.kind = Kind::PAD_BUTTON, .pad_button = PadButton::DOWN, .down = true});
  ui.frame(0.3);
  EXPECT_EQ(focus(), "0");
  ui.frame(0.2);
  EXPECT_EQ(focus(), "1");
  ui.handle({.kind = Kind::PAD_BUTTON, .pad_button = PadButton::DOWN});
  ui.frame(1.0);
  EXPECT_EQ(focus(), "1");
  for (const float push : {0.3f, 0.7f, 0.9f, 0.1f, 0.7f}) {
    ui.handle({.kind = Kind::PAD_AXIS, .pad_axis = PadAxis::LEFT_Y, .value = push});
  }
  EXPECT_EQ(focus(), "3");
}

TEST_F(InputTest, ItIsStillWhenNothingIsHeldAndNothingWillComeToRest) {
  Button& one = button(root, {{0, 0}, {100, 50}}, "1");
  ui.tweens.start(one).to(Property::ALPHA, 0.8, 1.0).to(Property::ALPHA, 1.0, 1.0).forever();
  ui.frame(0.1);
  EXPECT_TRUE(ui.is_still()) << "what never ends may be seen seldom";
  for (const float push : {1.0f, 0.0f}) {
    ui.handle({.kind = Kind::PAD_AXIS, .pad_axis = PadAxis::LEFT_Y, .value = push});
    EXPECT_EQ(ui.is_still(), push == 0.0f) << "a stick that is held goes on through a list";
  }
  mouse({50, 25}, true);
  EXPECT_FALSE(ui.is_still());
  mouse({50, 25}, false);
  ui.tweens.start(one).to(Property::SHIFT_Y, 40.0, 0.5);
  EXPECT_FALSE(ui.is_still());
  ui.frame(0.1);
  ui.frame(0.6);
  EXPECT_TRUE(ui.is_still());
}

TEST_F(InputTest, WhatIsHeldWhileTheFocusIsPutElsewhereDoesNothingThere) {
  for (int i = 0; i < 5; ++i) button(root, {{0, i * 60}, {100, 50}}, std::to_string(i));
  const InputEvent held[] = {{.kind = Kind::PAD_AXIS, .pad_axis = PadAxis::LEFT_Y, .value = 1.0f},
                             {.kind = Kind::PAD_BUTTON, .pad_button = PadButton::DOWN, .down = true},
                             {.key = Key::DOWN, .down = true}};
  for (const InputEvent& event : held) {
    root.set_visible(false);
    ui.handle(event);
    root.set_visible(true);
    root.find("1")->grab_focus();
    const auto hold = [&] {
      if (event.kind == Kind::KEY) ui.handle({.key = Key::DOWN, .down = true, .repeat = true});
      ui.frame(0.5);
    };
    hold();
    EXPECT_EQ(focus(), "1");
    InputEvent released = event;
    released.down = false, released.value = 0.0f;
    ui.handle(released);
    ui.handle(event);
    hold();
    EXPECT_EQ(focus(), "3") << "pressed anew it goes on";
    ui.handle(released);
  }
}

// The mouse lights what it is over, or keys and pads what has the focus: never both.
TEST_F(InputTest, OnlyTheDeviceInUseShowsWhatItWouldPress) {
  Button& a = button(root, {{0, 0}, {100, 100}}, "a");
  Button& b = button(root, {{0, 200}, {100, 100}}, "b");
  const auto lit = [&] {
    std::string all;
    for (const Button* one : {&a, &b})
      all += (one->hovered() ? one->name + " hovered " : "") + (one->shows_focus() ? one->name + " focused " : "");
    return all;
  };
  a.grab_focus();
  EXPECT_EQ(lit(), "a focused ");
  EXPECT_EQ(ui.cursor(), Cursor::NONE);
  move({50, 250});
  EXPECT_EQ(lit(), "b hovered ");
  click({50, 250});
  EXPECT_TRUE(b.has_focus());
  ui.handle({.kind = Kind::PAD_BUTTON, .pad_button = PadButton::UP, .down = true});
  ui.frame(0.0);
  EXPECT_EQ(lit(), "a focused ") << "though the mouse rests on b";
  move({51, 251});
  EXPECT_EQ(lit(), "a focused ") << "its table trembles";
  move({50, 260});
  EXPECT_EQ(lit(), "b hovered ");

  // A match has captured it, and lets it go.
  key(Key::UP);
  ui.handle({.kind = Kind::MOUSE_MOTION, .pos = NOWHERE, .motion = {90.0f, 0.0f}});
  ui.handle({.kind = Kind::MOUSE_MOTION, .pos = {50, 250}});
  EXPECT_EQ(lit(), "a focused ");
  ui.handle({.kind = Kind::MOUSE_MOTION, .pos = {50, 240}, .motion = {0.0f, -10.0f}});
  EXPECT_EQ(lit(), "b hovered ");
}

TEST_F(InputTest, FingersNeedNoFocusButKeysGetItWhereItBelongs) {
  ui.touch = true;
  Button& a = button(root, {{0, 0}, {100, 50}}, "a");
  int hovers = 0;
  a.hover_changed.connect([&](bool on) { hovers += on; });
  move({50, 20});
  std::string states;
  a.state_changed.connect([&](Button::State now) { states += std::to_string(static_cast<int>(now)); });
  click({50, 20});
  EXPECT_EQ(hovers, 0);
  EXPECT_EQ(states, "20");
  a.grab_focus();
  EXPECT_EQ(log + focus(), "anone");
  Button& b = button(root, {{0, 100}, {100, 50}}, "b");
  ui.focus_wanted.connect([&] { ui.set_focus(&b); });
  key(Key::DOWN);
  EXPECT_TRUE(b.shows_focus());
  key(Key::UP);
  EXPECT_TRUE(a.shows_focus());
  click({50, 120});
  EXPECT_FALSE(a.shows_focus());
}

TEST_F(InputTest, AFingerMeansTheNearestThatItCovers) {
  Control& card = at<Control>(root, {{0, 0}, {400, 200}});
  card.pointer = Pointer::STOP;
  button(card, {{100, 100}, {30, 10}}, "a");
  button(card, {{150, 100}, {30, 10}}, "b");
  button(root, {{390, 100}, {10, 10}}, "hidden");
  Control& sheet = at<Control>(root, {{380, 0}, {100, 200}});
  sheet.pointer = Pointer::STOP;
  const Vec2 beside[] = {{92, 105}, {115, 82}, {115, 128}, {138, 105}, {142, 105}, {188, 125}, {376, 105}, {115, 60}};
  for (const Vec2& place : beside) click(place);
  EXPECT_EQ(log, "") << "a mouse hits what it points at";
  ui.touch = true;
  ui.thumb = 48.0f;
  for (const Vec2& place : beside) click(place);
  EXPECT_EQ(log, "aaaabb");
}

TEST_F(InputTest, OfAGroupOneStaysDown) {
  const auto group = std::make_shared<Button::Group>();
  std::vector<Button*> tabs;
  for (int i = 0; i < 3; ++i) {
    tabs.push_back(&button(root, {{i * 100, 0}, {100, 50}}, std::to_string(i)));
    tabs.back()->set_toggle(true, group);
  }
  const auto down = [&] {
    std::string which;
    for (const Button* tab : tabs) which += tab->down() ? tab->name : "";
    return which;
  };
  tabs[1]->set_down(true);
  EXPECT_EQ(log + down(), "1");
  click({250, 20});
  click({250, 20});
  EXPECT_EQ(log + down(), "222");
}

TEST_F(InputTest, SlidersFollowTheKnobAndTheKeys) {
  ScrollArea& area = at<ScrollArea>(root, {{0, 0}, {100, 100}}, Box::Along::ROW);
  Slider& slider = area.make<Slider>(0.0, 2.0, 0.5);
  slider.set_min_size({220, 50});
  const auto look = std::make_shared<Slider::Look>();
  look->knob = 20.0;
  slider.set_look(look);
  ui.frame(0.0);
  double told = -1.0;
  slider.changed.connect([&](double value) { told = value; });
  mouse({62, 20}, true);
  EXPECT_EQ(told, 0.5);
  move({400, 20});
  EXPECT_EQ(slider.value(), 2.0);
  EXPECT_EQ(area.value(), 0.0);
  mouse({400, 20}, false);
  key(Key::LEFT);
  EXPECT_EQ(told, 1.5);
  slider.set_value(0.2, true);
  EXPECT_EQ(slider.value(), 0.0);
  EXPECT_EQ(told, 1.5);
}

TEST_F(InputTest, AFingerTakesASliderByItsKnobAndScrollsBesideIt) {
  ui.touch = true;
  ui.thumb = 48.0f;
  ScrollArea& area = at<ScrollArea>(root, {{0, 0}, {220, 100}});
  Slider& slider = area.make<Slider>(0.0, 1.0, 0.01);
  slider.set_min_size({220, 300});
  const auto look = std::make_shared<Slider::Look>();
  look->knob = 20.0;
  slider.set_look(look);
  slider.set_value(0.5);  // so that its knob is in the middle, at 110
  ui.frame(0.0);
  const auto swipe = [&](const Vec2& from, const Vec2& by) {
    move(from);
    mouse(from, true);
    for (const float share : {0.5f, 1.0f}) move(from + share * by);
    mouse(from + by, false);
  };
  swipe({60, 80}, {0, -60});
  EXPECT_EQ(slider.value(), 0.5);
  EXPECT_GT(area.value(), 0.0);
  area.scroll_to(0.0);
  click({125, 50});
  EXPECT_EQ(slider.value(), 0.5) << "it was only touched";
  swipe({125, 50}, {50, 0});
  EXPECT_EQ(slider.value(), 0.75);
  EXPECT_EQ(area.value(), 0.0);
}

}  // namespace
}  // namespace engine
