#include "game/menus/show/kav_ui.h"

#include "game/ui_kits/show/sg_controls.h"

namespace kav {
namespace {

constexpr int LAYER = 50;
constexpr double GUARD_S = 0.6, CALM_S = 1.0;
constexpr std::string_view BACK = "SgBack";

bool is_tap(const engine::InputEvent& event) {
  using Kind = engine::InputEvent::Kind;
  return event.kind == Kind::TOUCH ||
         (event.kind == Kind::MOUSE_BUTTON && event.mouse_button == engine::MouseButton::LEFT);
}

bool is_press(const engine::InputEvent& event) {
  using Kind = engine::InputEvent::Kind;
  return event.down && (event.kind == Kind::KEY || event.kind == Kind::PAD_BUTTON || is_tap(event));
}

// The way back comes last.
engine::Control* first_to_focus(const engine::Control& below, bool back) {
  for (const auto& child : below.children()) {
    if (!child->visible()) continue;
    if (child->focus_mode == engine::Focus::ALL && (child->name == BACK) == back) return child.get();
    if (engine::Control* found = first_to_focus(*child, back)) return found;
  }
  return nullptr;
}

}  // namespace

MenuAssets::MenuAssets(const engine::Files& its_files, engine::Fonts& fonts) : files(its_files), sg(files, fonts) {
  auto picture = engine::read_image(files, "kav/ui/logo.png");
  if (picture) logo = std::make_shared<engine::Sprite>(std::make_shared<engine::Texture>(std::move(*picture)));
}

MenuLayer::MenuLayer(engine::Ui& its_ui, MenuAssets& assets, std::string_view its_platform)
    : ui(its_ui),
      sg(assets.sg),
      logo(assets.logo),
      platform(its_platform),
      _root(ui.layer(LAYER).make<engine::Control>("UIRoot")),
      _backdrop(_root.make<SgBackdrop>(sg)),
      _guard(_root.make<engine::Control>("Guard")) {
  _root.fill_parent();
  _root.set_theme(sg.menu_theme());
  _backdrop.fill_parent();
  _backdrop.set_visible(false);
  _guard.fill_parent();
  _guard.pointer = engine::Pointer::STOP;
  _guard.set_visible(false);
  set_scale();
  ui.resized.connect<&MenuLayer::on_resized>(*this);
  ui.focus_changed.connect<&MenuLayer::on_focus_changed>(*this);
}

MenuLayer::~MenuLayer() { _root.free(); }

// --- from screen to screen --------------------------------------------------------------------------------------

void MenuLayer::add(ScreenKey key, std::unique_ptr<MenuScreen> screen) {
  engine::Control& root = _root.make<engine::Control>(std::string(word(key)));
  root.fill_parent();
  root.set_visible(false);
  _guard.move_to(-1);
  _entries.push_back(std::make_unique<Entry>(Entry{key, std::move(screen), root}));
}

MenuLayer::Entry& MenuLayer::entry(ScreenKey key) {
  return **std::ranges::find(_entries, key, [](const auto& entry) { return entry->key; });
}

void MenuLayer::show(ScreenKey key) {
  Entry& next = entry(key);
  const bool comes_anew = &next != top();
  if (comes_anew) {
    while (!_stack.empty()) pop();  // the backdrop stays, for the next to come over it
    _guard.set_visible(false);
    next.focus.clear();
    push(next);
  } else {
    keep_focus();
    while (_stack.size() > 1) _stack.erase(_stack.begin());
  }
  reveal(comes_anew);
}

void MenuLayer::show_over(ScreenKey key) {
  Entry& next = entry(key);
  if (std::ranges::find(_stack, &next) != _stack.end()) {
    while (top() != &next) pop();
    return reveal(true);
  }
  keep_focus();
  if (Entry* const last = top(); last && next.screen->is_popup() && last->screen->is_popup()) {
    last->continued = next.screen->continues(last->key);
    if (!last->continued) pop();
  }
  next.focus.clear();
  push(next);
  reveal(true);
}

void MenuLayer::hide_all() {
  while (!_stack.empty()) pop();
  _guard.set_visible(false);
  set_backdrop();
}

void MenuLayer::push(Entry& next) {
  next.continued = false;
  _stack.push_back(&next);
  next.root.move_to(-1);
  _guard.move_to(-1);
}

// With the popups that it continued.
void MenuLayer::pop() {
  do {
    Entry& last = *_stack.back();
    _stack.pop_back();
    last.root.set_visible(false);
    last.screen->close();
  } while (top() && top()->continued);
}

void MenuLayer::keep_focus() {
  const engine::Control* const focused = ui.focused();
  if (top() && focused && top()->root.holds(*focused)) top()->focus = focused->name;
}

// Shows what is to be seen of the stack.
void MenuLayer::reveal(bool comes_anew) {
  Entry& last = *top();
  bool hidden = false;  // by what lies above
  for (auto it = _stack.rbegin(); it != _stack.rend(); ++it) {
    Entry& shown = **it;
    const bool seen = !hidden && !shown.continued;
    const bool rebuilt = seen && build(shown);
    if (rebuilt || &shown == &last) shown.screen->fill();
    shown.root.set_visible(seen);
    hidden = hidden || !shown.screen->is_popup();
  }
  set_backdrop();
  engine::Control* focus = last.focus.empty() ? nullptr : last.root.find(last.focus);
  if (!focus) focus = first_to_focus(last.root, false);
  ui.set_focus(focus ? focus : first_to_focus(last.root, true));
  if (!comes_anew) return;
  rise(ui, sg, last.screen->rising());
  if (last.screen->guarded()) guard();
  if (last.screen->comes_in_battle() && ui.tweens.motion) _calm_at = _time + CALM_S;
}

bool MenuLayer::build(Entry& entry) {
  if (entry.built) return false;
  entry.root.clear();
  entry.screen->build(entry.root);
  hook_sounds(entry.root);
  return entry.built = true;
}

// The release of the click that opened a screen, or a hasty second one, isn't meant for what lies there now.
void MenuLayer::guard() {
  if (!ui.tweens.motion || _time - _pointer_at > GUARD_S) return;
  _guard_s = GUARD_S;
  _guard.set_visible(true);
}

void MenuLayer::hook_sounds(engine::Control& below) {
  for (const auto& child : below.children()) {
    hook_sounds(*child);
    auto* const button = dynamic_cast<engine::Button*>(child.get());
    if (!button) continue;
    button->pressed.connect([this, menu_button = dynamic_cast<SgButton*>(button)] {
      sound.emit(menu_button && menu_button->leads_back() ? "ui_back" : "ui_click");
    });
    button->hover_changed.connect([this](bool on) {
      if (on) sound.emit("ui_hover");
    });
  }
}

// With the mouse, whatever it is over has told already.
void MenuLayer::on_focus_changed(engine::Control* control) {
  if (_by_keys && control && top() && top()->root.holds(*control)) sound.emit("ui_hover");
}

void MenuLayer::set_backdrop() {
  const auto screen = std::ranges::find_if(_stack.rbegin(), _stack.rend(),
                                           [](const Entry* shown) { return !shown->screen->is_popup(); });
  const std::optional<Still> still = screen == _stack.rend() ? std::nullopt : (*screen)->screen->still();
  _backdrop.set_visible(still.has_value());
  if (still) {
    _backdrop.show(still->name, still->zoom, still->align);
  } else {
    _backdrop.clear();
  }
}

void MenuLayer::set_scale() { sg.setup({.size = ui.size(), .phone = platform != "desktop"}); }

void MenuLayer::on_resized() {
  set_scale();
  keep_focus();
  for (const auto& entry : _entries) entry->built = false;
  if (top()) reveal(false);
}

// --- the player -------------------------------------------------------------------------------------------------

bool MenuLayer::back() {
  if (!top()) return false;
  if (top()->screen->back()) return true;
  if (_stack.size() == 1) return false;
  const bool was_popup = top()->screen->is_popup();
  pop();
  if (top()) reveal(!was_popup);
  return true;
}

bool MenuLayer::handle(const engine::InputEvent& event) {
  if (is_tap(event)) _pointer_at = _time;
  if (is_press(event)) _by_keys = !is_tap(event);
  if (!top()) return false;
  if (is_press(event) && top()->screen->comes_in_battle() && _time < _calm_at) {
    _calm_at = _time + CALM_S;
    return true;
  }
  if (event.kind == engine::InputEvent::Kind::PAD_BUTTON && event.pad_button == engine::PadButton::SOUTH) {
    return ui.handle({.kind = engine::InputEvent::Kind::KEY, .key = engine::Key::ENTER, .down = event.down});
  }
  return top()->screen->input(event);
}

void MenuLayer::frame(double dt) {
  _time += dt;
  if (_guard.visible() && (_guard_s -= dt) <= 0.0) _guard.set_visible(false);
  if (_backdrop.visible()) _backdrop.frame(dt);
  for (std::size_t i = 0; i < _stack.size(); ++i) {
    if (_stack[i]->root.visible()) _stack[i]->screen->frame(dt);
  }
}

// --- what screens are built from -----------------------------------------------------------------------------------

engine::Control& make_page(engine::Control& root, const SG& sg, bool narrow) {
  const engine::Rect place = narrow ? sg.generic_page() : sg.page();
  engine::Control& page = root.make<engine::Control>("Page");
  page.place(place.pos, place.size);
  return page;
}

void centre(engine::Control& control) {
  control.set_anchors(engine::Sides::all(0.5f), {});
  control.set_grow({0.0f, 0.0f});
}

engine::Row& make_bar(MenuLayer& menus, engine::Control& page, std::string_view title) {
  SG& sg = menus.sg;
  auto& bar = page.make<engine::Row>(sg.whole(10), "Bar");
  bar.set_anchors({0.0f, 0.0f, 1.0f, 0.0f}, {0.0f, 0.0f, 0.0f, static_cast<float>(sg.ipx(48))});
  auto& button = bar.make<SgButton>(sg, "BACK", ButtonLook{.kind = ButtonKind::BACK}, std::string(BACK));
  button.pressed.connect([&menus] { menus.back_pressed.emit(); });
  bar.make<SgTitle>(sg, title);
  return bar;
}

}  // namespace kav
