#include "game/menus/show/popup.h"

#include "engine/text.h"
#include "game/menus/show/kav_ui.h"
#include "game/ui_kits/show/sg_marks.h"

namespace kav {
namespace {

using engine::Align;

constexpr double PAD = 36.0, PORTHOLE = 52.0, BESIDE_PORTHOLE = 62.0;  // pt
constexpr double TEXT_WIDTH = 560.0;
constexpr std::size_t MANY = 5;  // buttons, which wrap

std::string name_of(const Popup::Button& button) { return button.name.empty() ? button.text : button.name; }

}  // namespace

Popup sure(std::string title, std::string line, std::string go, engine::Signal<>& gone) {
  return {.id = "sure",
          .title = std::move(title),
          .line = std::move(line),
          .buttons = {
              {.text = "KEEP PLAYING", .kind = ButtonKind::PRIMARY, .name = "Stay"},
              {.text = std::move(go), .press = [&gone] { gone.emit(); }, .kind = ButtonKind::DANGER, .name = "Go"}}};
}

void PopupScreen::set(Popup popup) {
  if (_is_open && popup.continues) {
    _begun.push_back(std::move(_popup.closed));
  } else if (_is_open) {
    close();
    _is_open = true;  // one card takes the place of another
  }
  _popup = std::move(popup);
}

void PopupScreen::fill() {
  SG& sg = _menus.sg;
  const bool comes_alone = !std::exchange(_is_open, true);
  _locked_s = _popup.lock_s;
  _labels.clear();
  _root->clear();
  auto& scrim = _root->make<SgScrim>(true);
  scrim.fill_parent();

  const double width = !_popup.text.empty()           ? TEXT_WIDTH
                       : _popup.buttons.size() < MANY ? sg.fd(324, 380)
                                                      : sg.fd(480, 560);
  const double inner = width - PAD, head_room = _popup.who.empty() ? inner : inner - BESIDE_PORTHOLE;
  std::unique_ptr<engine::Control> porthole;
  if (!_popup.who.empty()) porthole = std::make_unique<SgPorthole>(sg, PORTHOLE, PortholeLook{.text = _popup.who});
  auto& card = make_page(*_root, sg).make<SgPopup>(sg, std::move(porthole), width);
  engine::Box &head = card.head(), &column = card.column();
  const Align lie = _popup.who.empty() ? Align::CENTER : Align::START;
  if (!_popup.title.empty()) {
    head.make<SgLabel>(sg, _popup.title, TextRole::HEAD, SG::TXT, TextLook{.align = lie}, "PopupTitle")
        .fit(head_room, {TextRole::HEAD, TextRole::SUB}, 2);
  }
  add_line(head, &Popup::say, TextRole::LINE, SG::TXT, head_room);
  add_line(head, &Popup::sub, TextRole::LAB, SG::LAB, head_room);
  add_line(column, &Popup::big, TextRole::BTN_XL, SG::CREAM, inner);
  if (_popup.content) _popup.content(column);
  add_line(column, &Popup::line, TextRole::WORD, SG::LAB, inner);
  add_line(column, &Popup::line2, TextRole::WORD, SG::LAB, inner);
  add_line(column, &Popup::time, TextRole::WORD, SG::LAB, inner);
  add_text(column);
  add_field(column);
  add_line(column, &Popup::status, TextRole::WORD, SG::DANGER_TXT, inner);
  add_line(column, &Popup::done, TextRole::WORD, SG::CREAM, inner);
  add_buttons(column, inner);
  if (comes_alone) pop(_menus.ui, card, &scrim);
}

void PopupScreen::refresh() {
  for (std::size_t i = 0; i < _buttons.size(); ++i)
    _buttons[i]->set_disabled(_popup.buttons[i].stays && _menus.is_busy);
}

void PopupScreen::add_line(engine::Control& column, Line line, TextRole role, const engine::Color& color,
                           double room_pt) {
  const bool in_head = line == &Popup::say || line == &Popup::sub;
  const TextLook look{.tabular = line == &Popup::time,
                      .align = in_head && !_popup.who.empty() ? Align::START : Align::CENTER,
                      .lines = 0,
                      .width = room_pt};
  _labels.emplace_back(line, &column.make<SgLabel>(_menus.sg, _popup.*line, role, color, look));
  _labels.back().second->set_visible(!(_popup.*line).empty());
}

void PopupScreen::write(Line line, std::string_view text) {
  _popup.*line = text;
  for (const auto& [its, label] : _labels) {
    if (its != line) continue;
    label->set_text(text);
    label->set_visible(!text.empty());
  }
}

void PopupScreen::add_text(engine::Control& column) {
  if (_popup.text.empty()) return;
  SG& sg = _menus.sg;
  auto& scroll = column.make<SgScroll>(sg, SgScroll::Look{.fades = true}, "PopupText");
  auto& texts = scroll.area().make<engine::Column>(sg.whole(8.0));
  std::string_view rest = _popup.text;
  while (!rest.empty()) {
    const std::size_t end = std::min(rest.find("\n\n"), rest.size());
    const std::string_view paragraph = engine::trimmed(rest.substr(0, end));
    if (!paragraph.empty()) texts.make<SgLabel>(sg, paragraph, TextRole::WORD, SG::TXT, TextLook{.lines = 0});
    rest.remove_prefix(std::min(end + 2, rest.size()));
  }
  const double height = texts.min_size(sg.px(TEXT_WIDTH - PAD)).y;
  scroll.set_min_size({0.0f, std::min(height, sg.px(sg.fd(200, 330)))});
}

void PopupScreen::add_field(engine::Control& column) {
  if (!_popup.field) return;
  auto& field = column.make<SgField>(_menus.sg, _popup.field->placeholder, "PopupField");
  field.set_max_length(_popup.field->longest);
  field.set_text(_popup.field->text);
  field.changed.connect([this](const std::string& text) { _popup.field->text = text; });
  field.submitted.connect([this](const std::string& text) {
    if (const auto submitted = _popup.field->submitted) submitted(text);
  });
  // He opened it to write something.
  if (!_menus.ui.by_finger()) _menus.ui.defer(field, [&field] { field.edit(true); });
}

void PopupScreen::add_buttons(engine::Control& column, double room_pt) {
  SG& sg = _menus.sg;
  const bool wraps = !_popup.stacks && _popup.buttons.size() >= MANY;
  engine::Control* box = &column;
  if (wraps) {
    box = &column.make<engine::Flow>(engine::Vec2(sg.whole(12.0), sg.whole(10.0)));
  } else if (!_popup.stacks) {
    box = &column.make<engine::Row>(sg.whole(12.0));
  }
  _buttons.clear();
  const double third = std::floor((room_pt - 24.0) / 3.0) - 1.0;
  for (std::size_t i = 0; i < _popup.buttons.size(); ++i) {
    const Popup::Button& its = _popup.buttons[i];
    auto& button = box->make<SgButton>(
        sg, its.text, ButtonLook{.kind = its.kind, .leads_back = !its.press, .width = wraps ? third : 0.0},
        name_of(its));
    if (!wraps && !_popup.stacks) button.set_expand(its.kind == ButtonKind::PRIMARY ? 1.15 : 1.0, 0.0);
    button.pressed.connect([this, i] { press(i); });
    _buttons.push_back(&button);
  }
}

void PopupScreen::press(std::size_t button) {
  const Popup::Button pressed = _popup.buttons[button];  // the popup may be another one afterwards
  if (!pressed.stays) _menus.close_popup();
  if (pressed.press) pressed.press();
}

std::string_view PopupScreen::first_focus() const {
  if (_popup.buttons.empty()) return {};
  const Popup::Button& button = _popup.buttons[_popup.focus.value_or(0)];
  return button.name.empty() ? button.text : button.name;
}

void PopupScreen::frame(double dt) {
  _locked_s -= dt;
  if (const auto frame = _popup.frame) frame(dt);
}

bool PopupScreen::input(const engine::InputEvent& event) { return event.down && _locked_s > 0.0; }

bool PopupScreen::back() {
  if (_locked_s > 0.0) return true;
  if (!_popup.back) return false;
  const auto back = _popup.back;
  back();
  return true;
}

bool PopupScreen::refuse(std::string_view words) {
  write(&Popup::status, words);
  write(&Popup::done, "");
  return true;
}

void PopupScreen::thank(std::string_view words) {
  refuse("");
  write(&Popup::done, words);
  _popup.field->text.clear();
  _root->find<engine::TextField>("PopupField")->set_text("");
}

void PopupScreen::finish(std::string_view id) {
  if (is_open(id)) _menus.close_popup();
}

void PopupScreen::close() {
  _is_open = false;
  const auto begun = std::exchange(_begun, {});
  if (const auto closed = _popup.closed) closed();
  for (const auto& ends : begun) {
    if (ends) ends();
  }
}

}  // namespace kav
