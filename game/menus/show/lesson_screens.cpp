#include "game/menus/show/lesson_screens.h"

#include "game/menus/show/kav_ui.h"
#include "game/tutorial/lesson_progress.h"
#include "game/ui_kits/show/sg_controls.h"

namespace kav {
namespace {

constexpr TextLook CENTRED{.align = engine::Align::CENTER, .lines = 0};

}  // namespace

void OfferScreen::build(engine::Control& root) {
  MenuLayer& menus = _menus;
  SG& sg = menus.sg;
  root.make<SgScrim>(true).fill_parent();
  auto& card = make_page(root, sg).make<SgCard>(
      sg, CardLook{.popup = true, .size = {static_cast<float>(sg.fd(360, 380)), 0.0f}}, "OfferCard");
  card.set_anchors(engine::Sides::all(1.0f), {});
  card.set_grow({-1.0f, -1.0f});
  auto& column = card.body().make<engine::Column>(sg.whole(10));
  column.make<SgLabel>(sg, "AHOY, NEW CAPTAIN!", TextRole::HEAD, SG::TXT, CENTRED);
  column.make<SgButton>(sg, "LEARN THE ROPES (ABOUT 5 MIN)", ButtonLook{.kind = ButtonKind::PRIMARY}, "OfferLearn")
      .pressed.connect([this] {
        _is_taken = true;
        _menus.learn.emit();
      });
  column.make<SgButton>(sg, "SKIP", ButtonLook{.kind = ButtonKind::GHOST, .leads_back = true}, "OfferSkip")
      .pressed.connect([&menus] { menus.back(); });
  _rising = {{&card}};
}

bool OfferScreen::is_due() const { return !_path.empty() && !load_progress(_path).offered; }

void OfferScreen::fill() {
  LessonProgress progress = load_progress(_path);
  progress.offered = true;
  save_progress(_path, progress);
}

void OfferScreen::close() {
  if (_is_taken) return;
  LessonProgress progress = load_progress(_path);
  progress.skipped = true;
  save_progress(_path, progress);
}

void ReadyScreen::build(engine::Control& root) {
  MenuLayer& menus = _menus;
  SG& sg = menus.sg;
  root.make<SgScrim>(true).fill_parent();
  auto& popup = make_page(root, sg).make<SgPopup>(sg, nullptr, 480.0, "TutorialReady");
  _card = &popup;
  popup.column().make<SgLabel>(sg, "YOU'RE READY!", TextRole::HEAD, SG::TXT, CENTRED, "ReadyTitle");
  popup.column().make<SgLabel>(sg, "You know every tool. Loot, level up, and be the last ship afloat!", TextRole::LINE,
                               SG::TXT, CENTRED, "ReadyLine");
  popup.column().make<SgLabel>(sg, "Loot first, fight later.", TextRole::LINE, SG::TXT, CENTRED);
  popup.column().make<SgLabel>(sg, "Harpoon only smaller ships.", TextRole::LINE, SG::TXT, CENTRED);
  auto& row = popup.column().make<engine::Row>(sg.whole(12), "ReadyButtons");
  const auto add = [&](std::string_view text, ButtonKind kind, std::string name, std::function<void()> press) {
    auto& button = row.make<SgButton>(sg, text, ButtonLook{.kind = kind}, std::move(name));
    button.set_expand(1.0, 0.0);
    button.pressed.connect(std::move(press));
  };
  add("QUICK MATCH", ButtonKind::PRIMARY, "ReadyQuick", [&menus] { menus.mode_chosen.emit(Mode::QUICK); });
  add("PLAY ONLINE", ButtonKind::SECONDARY, "ReadyOnline", [&menus] { menus.go_online.emit(); });
  add("MENU", ButtonKind::SECONDARY, "ReadyMenu", [&menus] { menus.quit_to_title.emit(); });
  popup.column().make<SgLabel>(sg, "Replay the tutorial any time: TUTORIAL on the title screen.", TextRole::WORD,
                               SG::LAB, CENTRED, "ReadyAgain");
}

void ReadyScreen::fill() { pop(_menus.ui, *_card); }

}  // namespace kav
