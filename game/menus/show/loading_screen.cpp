#include "game/menus/show/loading_screen.h"

#include "game/menus/show/kav_ui.h"
#include "game/menus/show/tips.h"
#include "game/ui_kits/show/sg_cards.h"
#include "game/ui_kits/show/sg_marks.h"

namespace kav {
namespace {

using engine::Vec2;

constexpr double TIP_S = 4.5;
constexpr int GO = 3, OVER = 5;        // steps of the count, a second each
constexpr float COUNT_HEIGHT = 0.42f;  // share of the page

}  // namespace

// --- loading ------------------------------------------------------------------------------------------------------

void LoadingScreen::start(std::string_view title, std::optional<Mode> mode) {
  _title = title;
  _mode = mode;
  _progress = 0.0;
  _status = mode ? mode_row(*mode).name : "";
  ++_tip;
  _tip_s = 0.0;
}

void LoadingScreen::set_progress(double share, std::string_view status) {
  _progress = engine::clamp(share, 0.0, 1.0);
  if (!status.empty()) _status = status;
  if (_bar) fill();
}

void LoadingScreen::build(engine::Control& root) {
  SG& sg = _menus.sg;
  engine::Control& page = make_page(root, sg);
  const Vec2 logo(sg.px(sg.fd(208, 300)), sg.px(sg.fd(132, 190)));
  page.make<engine::Picture>(_menus.logo, engine::Stretch::KEEP_ASPECT, "Logo")
      .place_at({0.5f, 0.0f}, {-logo.x / 2.0f, 0.0f}, logo);

  const double width = sg.fd(420, 520);
  auto& card = page.make<SgCard>(sg, CardLook{.size = {static_cast<float>(width), 0.0f}}, "LoadCard");
  card.set_anchors({0.5f, 1.0f, 0.5f, 1.0f}, {});
  card.set_grow({0.0f, -1.0f});
  auto& column = card.body().make<engine::Column>(sg.whole(8));
  _title_label = &column.make<SgLabel>(sg, "", TextRole::LINE, SG::TXT, TextLook{}, "LoadTitle");
  _status_label = &column.make<SgLabel>(sg, "", TextRole::LAB, SG::LAB, TextLook{.clip = true}, "LoadStatus");
  _bar = &column.make<SgMeter>(sg, 0.0, SG::FOAM, "LoadBar");
  column.make<SgHairline>(sg);
  auto& tip = column.make<engine::Row>(sg.whole(10));
  tip.make<SgSprite>(sg, "chest", 40.0).set_lie(engine::Lie::START, engine::Lie::START);
  auto& words = tip.make<engine::Column>(sg.whole(2));
  words.set_expand(1.0, 0.0);
  words.make<SgLabel>(sg, "PIRATE TIP", TextRole::LAB, SG::LAB);
  _tip_label = &words.make<SgLabel>(sg, "", TextRole::NAME, SG::TXT, TextLook{.lines = 3}, "Tip");
  _rising = {{&card}};
}

void LoadingScreen::fill() {
  _title_label->set_text(_title);
  _status_label->set_text(_status);
  _bar->set_value(_progress);
  _tip_label->set_text(tip());
}

void LoadingScreen::frame(double dt) {
  _tip_s += dt;
  if (_tip_s < TIP_S) return;
  ++_tip;
  _tip_s = 0.0;
  fill();
}

std::string LoadingScreen::tip() const {
  const ControlScheme scheme = _menus.ui.touch                             ? ControlScheme::TOUCH
                               : _menus.ui.hand() == engine::Ui::Hand::PAD ? ControlScheme::PAD
                                                                           : ControlScheme::KBM;
  const std::vector<std::string> tips = tips_list(_mode, {scheme, _display.letters()});
  return tips[_tip % tips.size()];
}

// --- the count ------------------------------------------------------------------------------------------------------

void CountdownScreen::start(std::string tip, double seconds_left) {
  _tip = std::move(tip);
  _t = engine::clamp(GO - seconds_left, 0.0, static_cast<double>(GO));
  _step = -1;
}

void CountdownScreen::build(engine::Control& root) {
  SG& sg = _menus.sg;
  engine::Control& page = make_page(root, sg);
  _number = &page.make<SgTitle>(sg, "3", TextRole::HERO_XL, 4.0, "CountNum");
  _go = &page.make<SgPill>(sg, "ANCHORS AWEIGH!", PillLook{.role = TextRole::TITLE, .color = SG::WHITE}, "CountGo");
  auto& card = page.make<SgCard>(sg, CardLook{.size = {static_cast<float>(sg.fd(420, 520)), 0.0f}}, "TipCard");
  card.set_anchors({0.5f, 1.0f, 0.5f, 1.0f}, {});
  card.set_grow({0.0f, -1.0f});
  _tip_card = &card;
  _tip_label = &card.body().make<SgLabel>(sg, "", TextRole::NAME, SG::TXT, TextLook{.lines = 3}, "Tip");
  for (engine::Control* control : {static_cast<engine::Control*>(_number), _go}) {
    control->set_anchors({0.5f, COUNT_HEIGHT, 0.5f, COUNT_HEIGHT}, {});
    control->set_grow({0.0f, 0.0f});
  }
}

void CountdownScreen::fill() {
  _number->set_visible(_step >= 0 && _step < GO);
  _number->set_text(std::to_string(std::max(1, GO - _step)));
  _go->set_visible(_step >= GO);
  _tip_label->set_text(_tip);
  _tip_card->set_visible(_step < GO);
}

// A long frame may skip steps, but never the one on which the match begins.
void CountdownScreen::frame(double dt) {
  _t += dt;
  const int step = static_cast<int>(_t);
  if (step == _step) return;
  const bool goes = _step < GO && step >= GO;
  _step = step;
  fill();
  if (step <= GO) slam(_menus.ui, step < GO ? *_number : *_go);
  if (step < GO) _menus.sound.emit("countdown");
  if (goes) {
    _menus.sound.emit("countdown_go");
    _menus.countdown_finished.emit();
  }
  if (step >= OVER) _menus.hide_all();  // until then the words stand over the match
}

}  // namespace kav
