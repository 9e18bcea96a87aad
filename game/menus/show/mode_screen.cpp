#include "game/menus/show/mode_screen.h"

#include "game/menus/show/kav_ui.h"
#include "game/ui_kits/show/sg_chips.h"
#include "game/ui_kits/show/sg_controls.h"

namespace kav {
namespace {

using engine::Align;
using engine::Lie;

std::string_view ship_of(Mode mode) {
  switch (mode) {
    case Mode::BR:
      return "ship_l3";
    case Mode::QUICK:
      return "ship_l2";
    default:
      return "ship_l1";
  }
}

}  // namespace

void ModeScreen::build(engine::Control& root) {
  SG& sg = _menus.sg;
  root.pointer = engine::Pointer::STOP;
  engine::Control& page = make_page(root, sg);
  make_bar(_menus, page, "CHOOSE YER BATTLE");
  auto& row = page.make<engine::Row>(sg.whole(12), "ModeRow");
  const auto top = static_cast<float>(sg.whole(56));
  row.set_anchors({0.0f, 0.0f, 1.0f, 0.0f}, {0.0f, top, 0.0f, top + static_cast<float>(sg.ipx(sg.fd(220, 300)))});
  for (const Mode mode : MODE_ORDER) add_card(row, mode);
  _rising = {{&row}};
}

engine::Control& ModeScreen::add_card(engine::Control& row, Mode mode) {
  MenuLayer& menus = _menus;
  SG& sg = menus.sg;
  const ModeRow& md = mode_row(mode);
  const auto side = static_cast<float>(sg.fd(12, 14));
  auto& card =
      row.make<SgCardButton>(sg, CardLook{.pad = {side, 14.0f, side, 14.0f}}, fmt::format("ModeCard_{}", word(mode)));
  card.set_expand(1.0, 1.0);
  card.pressed.connect([&menus, mode] { menus.mode_chosen.emit(mode); });

  auto& column = card.body().make<engine::Column>(sg.whole(8));
  column.set_align(Lie::CENTER);
  const std::string storm = mode_storm_words(md);
  add_mode_face(sg, column, md, ship_of(mode), 96.0).chips.make<SgChip>(sg, ChipItems{{.text = storm}});
  return card;
}

ModeFace add_mode_face(SG& sg, engine::Control& column, const ModeRow& mode, std::string_view ship, double ship_pt) {
  column.make<SgLabel>(sg, mode.name, TextRole::HEAD, SG::TXT, TextLook{.align = Align::CENTER});
  auto& middle = column.make<engine::Row>(sg.whole(8));
  middle.set_lie(Lie::CENTER, Lie::CENTER);
  middle.make<SgSprite>(sg, ship, ship_pt, engine::Color{});
  auto& ships = middle.make<engine::Column>();
  ships.set_lie(Lie::START, Lie::CENTER);
  ships.make<SgLabel>(sg, std::to_string(mode.ships), TextRole::HERO, SG::WHITE);
  ships.make<SgLabel>(sg, "Ships", TextRole::LAB, SG::LAB);
  auto& chips = column.make<engine::Row>(sg.whole(6));
  chips.set_lie(Lie::CENTER, Lie::CENTER);
  const std::string minutes = fmt::format("{} min", mode_minutes(mode));
  if (mode_minutes(mode) > 0) chips.make<SgChip>(sg, ChipItems{{.glyph = "clock", .text = minutes}});
  return {middle, chips};
}

int mode_minutes(const ModeRow& mode) {
  if (!mode.storm) return 0;
  double seconds = 0.0;
  for (const StormPhase& phase : mode.phases) seconds += phase.wait + phase.shrink;
  if (mode.phases.empty()) return static_cast<int>(std::max(0.0, mode.target_minutes[1]));
  return 5 * static_cast<int>(std::ceil(seconds / 300.0));
}

std::string mode_storm_words(const ModeRow& mode) {
  const std::size_t phases = mode.storm ? mode.phases.size() : 0;
  if (phases == 0) return "No storm";
  return phases == 1 ? "1 storm phase" : fmt::format("{} storm phases", phases);
}

}  // namespace kav
