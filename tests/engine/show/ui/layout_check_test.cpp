/*
 * Builds a page with a label, a button and later a panel, and compares the sentences that
 * layout_faults returns as one rule after another is broken. The `faults` lambda runs a frame
 * first, so the check sees finished positions. Faults are put right or hidden before the next one
 * is made, which ties a sentence to one change.
 */
#include "engine/show/ui/layout_check.h"

#include <gtest/gtest.h>

#include "engine/show/ui/ui.h"

namespace engine {
namespace {

TEST(LayoutCheck, TellsWhatCannotBeReadOrHit) {
  Fonts fonts;
  Ui ui;
  Control& page = ui.layer(0).make<Control>();
  page.place({0.0f, 0.0f}, {800.0f, 600.0f});
  const auto faults = [&] {
    ui.frame(0.0);
    return layout_faults(page, {.text = 20.0, .tap = 60.0});
  };
  const auto style = [&](int size) {
    return std::make_shared<TextStyle>(TextStyle{.font = fonts.get(Typeface::ROUND), .size = size});
  };
  Label& name = page.make<Label>("Name", style(30));
  name.place({10.0f, 10.0f});
  Button& button = page.make<Button>("Press");
  button.place({10.0f, 100.0f}, {200.0f, 80.0f});
  button.make<Label>("inside", style(30));
  EXPECT_EQ(faults(), std::vector<std::string>());

  name.set_style(style(12));
  button.set_size({200.0f, 50.0f});
  EXPECT_EQ(faults(), (std::vector<std::string>{"\"Name\" is written in 12 px", "\"Press\" is 200 by 50 px"}));
  name.set_style(style(30));
  button.set_size({200.0f, 80.0f});

  // The button begins at y 100, so a text of size 30 at y 90 reaches into it. The label inside the
  // button is its child and was no fault above.
  name.set_pos({10.0f, 90.0f});
  EXPECT_EQ(faults().front(), "\"Press\" lies over \"Name\"");
  name.set_pos({780.0f, 10.0f});
  EXPECT_EQ(faults(), std::vector<std::string>{"\"Name\" sticks out of the page"});
  name.set_visible(false);
  EXPECT_EQ(faults(), std::vector<std::string>());
  Panel& card = page.make<Panel>(Sides(), "Card");
  card.place({700.0f, 300.0f}, {150.0f, 100.0f});
  EXPECT_EQ(faults(), std::vector<std::string>{"Card sticks out of the page"}) << "though nothing is cut yet";
}

}  // namespace
}  // namespace engine
