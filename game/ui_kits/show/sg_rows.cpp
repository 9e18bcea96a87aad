#include "game/ui_kits/show/sg_rows.h"

#include "engine/show/color.h"
#include "game/ui_kits/show/sg_layout.h"

namespace kav {

using engine::Align;
using engine::Color;
using engine::Lie;
using engine::Sides;

namespace {

constexpr double FRIEND_ICON = 13.0, FRIEND_GAP = 5.0;  // pt
constexpr double GOAL_ICON = 11.0, GOAL_GAP = 4.0;

}  // namespace

// --- of a list

SgListRow::SgListRow(SG& sg, const RowTexts& texts, const Look& look, std::string row_name)
    : Panel(Sides{}, std::move(row_name)) {
  const bool head = look.head;
  auto style = std::make_shared<engine::FlatStyle>(sg.flat(engine::with_alpha(SG::CREAM, look.cream ? 0.16 : 0.0), 0.0,
                                                           head ? SG::HAIR : engine::with_alpha(SG::WHITE, 0.08),
                                                           {0.0f, 0.0f, 0.0f, 1.0f}));
  style->content = sg.sides({10.0f, 0.0f, 14.0f, 0.0f});
  set_style(std::move(style));
  set_min_size({0.0f, sg.px(look.height > 0.0 ? look.height : head ? 22.0 : 30.0)});

  auto& row = make<engine::Row>(sg.whole(6.0));
  const Color quiet = look.cream ? SG::CREAM : SG::LAB;
  const auto add = [&](std::string_view text, TextRole role, const Color& color, double width, Align align,
                       std::string name) {
    row.make<SgLabel>(sg, text, head ? TextRole::LAB : role, head ? SG::LAB : color,
                      TextLook{.align = align, .width = width}, std::move(name));
  };
  add(texts.place, TextRole::SUB, quiet, look.widths.place, Align::START, "Place");
  auto& move = row.make<SgMoveMark>(sg, head ? 0 : texts.moved);
  move.set_min_size({sg.px(look.widths.move), 0.0f});
  move.set_visible(look.moves);

  auto& room = row.make<SgShare>();
  auto& box = room.make<engine::Row>(sg.whole(FRIEND_GAP));
  auto& name = box.make<SgLabel>(sg, texts.name, head ? TextRole::LAB : TextRole::WORD,
                                 head         ? SG::LAB
                                 : look.cream ? SG::CREAM
                                              : SG::TXT,
                                 TextLook{.clip = !look.friendly}, "Captain");
  if (look.friendly) {
    box.make<SgGlyph>(sg, "friends", FRIEND_ICON, SG::CREAM);  // right behind it, however long it is
    room.resized.connect(
        [&name, &room, mark = sg.whole(FRIEND_ICON) + sg.whole(FRIEND_GAP)] { name.cut(room.size().x - mark); });
  }
  for (const std::string_view column : texts.columns) {
    add(column, TextRole::SMALL, quiet, look.widths.column, Align::END, "Column");
  }
  add(texts.value, TextRole::HEAD, look.cream ? SG::CREAM : SG::WHITE, look.widths.value, Align::END, "Value");
}

// --- below the list

SgPinnedRow::SgPinnedRow(SG& sg, const RowTexts& texts, std::string_view line, const Look& look, std::string row_name)
    : SgCard(sg, {.selected = true, .pad = {13.0f, 3.0f, 17.0f, 3.0f}, .size = {0.0f, static_cast<float>(look.height)}},
             std::move(row_name)) {
  auto& row = body().make<engine::Row>(sg.whole(6.0));
  engine::Box* places = &row;
  if (look.stacked) {
    places = &row.make<engine::Column>(sg.whole(1.0), "PlaceStack");
    places->set_align(Lie::CENTER);
  }
  places->make<SgLabel>(sg, texts.place, TextRole::HEAD, SG::CREAM, TextLook{.width = look.widths.place}, "Place");
  auto& move = places->make<SgMoveMark>(sg, texts.moved);
  move.set_min_size({look.stacked ? 0.0 : sg.px(look.widths.move), 0.0});
  move.set_visible(!look.stacked || texts.moved != 0);

  auto& share = row.make<SgShare>();  // what the others leave for name and line, which are cut to it
  auto& middle = share.make<engine::Column>(sg.whole(2.0));
  middle.set_align(Lie::CENTER);
  auto& first = middle.make<engine::Row>(sg.whole(6.0));
  auto& name = first.make<SgLabel>(sg, texts.name, TextRole::WORD, SG::CREAM, TextLook{}, "Captain");
  auto& tag = first.make<SgTag>(sg, look.tag);
  auto& second = middle.make<engine::Row>(sg.whole(GOAL_GAP));
  if (look.goal) second.make<SgGlyph>(sg, "target", GOAL_ICON, SG::FOAM);
  auto& goal = second.make<SgLabel>(sg, line, TextRole::WORD, SG::FOAM);
  second.set_visible(!line.empty());

  for (const std::string_view column : texts.columns) {
    row.make<SgLabel>(sg, column, TextRole::SMALL, SG::TXT, TextLook{.align = Align::END, .width = look.widths.column},
                      "Column");
  }
  row.make<SgLabel>(sg, texts.value, TextRole::HEAD, SG::CREAM,
                    TextLook{.align = Align::END, .width = look.widths.value}, "Value");

  const double tag_width = look.tag.empty() ? engine::INF : tag.min_size().x + sg.whole(6.0);
  const double mark_width = look.goal ? sg.whole(GOAL_ICON) + sg.whole(GOAL_GAP) : 0.0;
  share.resized.connect([&sg, &share, &name, &tag, &goal, tag_width, mark_width] {
    const double room = share.size().x;
    const auto cut_to = [&sg](SgLabel& label, double width) { label.cut(std::max(width, sg.px(12.0))); };
    tag.set_visible(name.natural_width() + tag_width <= room);  // the row's light says it, too
    cut_to(name, tag.visible() ? room - tag_width : room);
    cut_to(goal, room - mark_width);
  });
}

}  // namespace kav
