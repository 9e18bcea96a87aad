#include "game/menus/show/name_screen.h"

#include "engine/text.h"
#include "game/menus/show/sign_in_popups.h"
#include "game/online/online_flow.h"
#include "game/ui_kits/show/sg_controls.h"

namespace kav {
namespace {

using engine::Align;

constexpr double WIDTH = 480.0;  // pt
constexpr double LINK_WAIT_S = 4.0;
constexpr double LONGEST_FRAME_S = 0.2;  // the link takes a step in each, however slow the machine is
constexpr std::string_view RULE = "SAVE means you agree: no rude or hateful names, and no one else's.";

}  // namespace

void NameScreen::build(engine::Control& root) {
  SG& sg = _menus.sg;
  root.make<SgScrim>(true).fill_parent();
  _card = &make_page(root, sg).make<SgPopup>(sg, nullptr, WIDTH, "NameCard");
  engine::Box& column = _card->column();
  const auto add_line = [&](std::string_view text, TextRole role, const engine::Color& color, std::string name) {
    return &column.make<SgLabel>(sg, text, role, color, TextLook{.as_typed = true, .align = Align::CENTER, .lines = 0},
                                 std::move(name));
  };
  add_line("NAME YOUR CAPTAIN", TextRole::HEAD, SG::TXT, "NameTitle");
  auto& row = column.make<engine::Row>(sg.whole(10));
  _field = &row.make<SgField>(sg, "", "NameField");
  _field->set_max_length(LONGEST_NAME);
  _field->set_expand(1.0, 0.0);
  _field->changed.connect([this](const std::string& text) {
    _text = text;
    _edited = true;
    refuse("");
  });
  _field->submitted.connect([this](const std::string&) { submit(); });
  _new = &row.make<SgButton>(sg, "NEW NAME", ButtonLook{.role = TextRole::SMALL}, "NameNew");
  _new->pressed.connect([this] { suggest(""); });
  _words = add_line("", TextRole::WORD, SG::LAB, "NameWords");
  _status = add_line("", TextRole::WORD, SG::DANGER_TXT, "NameStatus");

  auto& buttons = column.make<engine::Row>(sg.whole(12));
  const auto add = [&](std::string_view text, ButtonLook look, std::string name, std::function<void()> press) {
    auto& button = buttons.make<SgButton>(sg, text, look, std::move(name));
    button.set_expand(look.kind == ButtonKind::PRIMARY ? 1.15 : 1.0, 0.0);
    button.pressed.connect(std::move(press));
    return &button;
  };
  add("BACK", {.kind = ButtonKind::GHOST, .leads_back = true}, "NameBack", [this] { _menus.back_pressed.emit(); });
  _other = add("", {}, "NameOther", [this] {
    begin(_task == Task::CODE ? Task::NAME : Task::CODE);
    _field->edit(_task == Task::CODE);
  });
  _sign_in = add("SIGN IN", {}, "NameSignIn", [this] { choose_sign_in(_cabin); });
  _save = add("", {.kind = ButtonKind::PRIMARY}, "NameSave", [this] { submit(); });
}

void NameScreen::fill() {
  if (_task == Task::NONE) {
    const AccountState& state = _cabin.state();
    _cabin.account.open();
    _cabin.account.hold(true);  // there is no captain yet who would need the link
    _waited_s = 0.0;
    begin(state.has_captain() ? Task::RENAME : state.pending == DeviceRecord::Pending::LINK ? Task::CODE : Task::NAME);
    pop(_menus.ui, *_card);
  }
  _field->set_text(_text);
}

void NameScreen::begin(Task task) {
  _task = task;
  _text.clear();
  _refusal.clear();
  _suggested.clear();
  _edited = false;
  if (task == Task::RENAME) _text = _cabin.state().me.name;
  if (task == Task::NAME) {
    const std::string& last = _cabin.state().last_name;
    _text = last.empty() ? _cabin.online.prefs.remembered().name : last;
    suggest(_text);
    _cabin.account.ask(ask::SignIns());
  }
  _field->set_text(_text);
  refresh();
}

void NameScreen::suggest(const std::string& hint) {
  _edited = false;
  _cabin.account.ask(*this, ask::SuggestName{hint}, [this](const auto& answer) {
    if (answer && _task != Task::CODE) _suggested = answer->name;
  });
}

void NameScreen::refresh() {
  const bool is_code = _task == Task::CODE;
  const bool can_ask = _cabin.state().link == AccountLink::UP && !_cabin.is_busy();
  _words->set_text(is_code ? "Code from your other device" : RULE);
  _new->set_visible(!is_code);
  _new->set_disabled(!can_ask);
  _other->set_visible(_task != Task::RENAME);
  _other->set_text(is_code ? "NEW CAPTAIN" : "USE A CODE");
  const auto& offered = _cabin.state().sign_in.offered;
  _sign_in->set_visible(_task != Task::RENAME && offered && !offered->empty());
  _sign_in->set_disabled(!can_ask);
  _save->set_text(is_code ? "LINK" : "SAVE");
  _save->set_disabled(!can_ask);
  const std::string words = status();
  _status->set_text(words);
  _status->set_visible(!words.empty());
}

std::string NameScreen::status() const {
  if (_cabin.state().link == AccountLink::DOWN) return std::string(no_service_words(_cabin.state()));
  const AccountMe& me = _cabin.state().me;
  const std::int64_t wait_s = std::max(me.name_wait_s, me.new_device_s);
  return _refusal.empty() && _task == Task::RENAME && wait_s > 0 ? wait_words(wait_s) : _refusal;
}

bool NameScreen::refuse(std::string_view words) {
  _refusal = words;
  refresh();
  return true;
}

void NameScreen::frame(double dt) {
  if (_menus.current_screen() != ScreenKey::NAME || _field->editing()) return;
  const std::string suggested = std::exchange(_suggested, {});
  if (!suggested.empty() && !_edited) _field->set_text(_text = suggested);
  if (_task == Task::RENAME) return;
  if (_cabin.is_signed_in()) return _menus.close_popup();
  if (_cabin.state().link == AccountLink::UP) _waited_s = -engine::INF;
  _waited_s += std::min(dt, LONGEST_FRAME_S);
  if (_waited_s < LINK_WAIT_S && _cabin.state().why != "version") return;  // which waiting doesn't change
  _menus.close_popup();                                                    // and he sails as a guest
  _menus.tell(no_service_words(_cabin.state()));
}

void NameScreen::submit() {
  if (_save->disabled()) return;
  std::string text(engine::trimmed(_text));
  if (_task == Task::NAME) return _cabin.want(Errand::NAME, ask::Create{.name = text});
  if (_task == Task::CODE) {
    std::erase_if(text, [](char c) { return c == ' ' || c == '-'; });
    return _cabin.want(Errand::LINK, ask::Redeem{.code = text});
  }
  const auto leave = [this](const auto&...) {
    if (_menus.current_screen() == ScreenKey::NAME) _menus.close_popup();
  };
  text == _cabin.state().me.name ? leave() : _cabin.want(Errand::NAME, ask::Rename{text}, leave);
}

// Who doesn't want to be anybody doesn't play online.
bool NameScreen::back() {
  if (_task == Task::RENAME) return false;
  _menus.show(ScreenKey::TITLE);
  return true;
}

void NameScreen::close() {
  _task = Task::NONE;
  _cabin.account.hold(false);
}

}  // namespace kav
