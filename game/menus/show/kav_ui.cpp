#include "game/menus/show/kav_ui.h"

#include "game/ui_kits/show/sg_controls.h"

namespace kav {
namespace {

constexpr int LAYER = 50;
constexpr double GUARD_S = 0.6;
constexpr std::string_view BACK = "SgBack";

bool is_tap(const engine::InputEvent& event) {
  using Kind = engine::InputEvent::Kind;
  return event.kind == Kind::TOUCH ||
         (event.kind == Kind::MOUSE_BUTTON && event.mouse_button == engine::MouseButton::LEFT);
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
}

MenuLayer::~MenuLayer() { _root.free(); }

// --- from screen to screen --------------------------------------------------------------------------------------

void MenuLayer::add(std::string_view key, std::unique_ptr<MenuScreen> screen) {
  engine::Control& root = _root.make<engine::Control>(std::string(key));
  root.fill_parent();
  root.set_visible(false);
  _guard.move_to(-1);
  _entries.push_back(std::make_unique<Entry>(Entry{std::string(key), std::move(screen), root}));
}

MenuLayer::Entry& MenuLayer::entry(std::string_view key) {
  return **std::find_if(_entries.begin(), _entries.end(), [&](const auto& entry) { return entry->key == key; });
}

void MenuLayer::show(std::string_view key) {
  Entry& next = entry(key);
  next.back_to.clear();
  if (&next != _current) next.focus.clear();
  open(next);
}

void MenuLayer::show_over(std::string_view key) {
  Entry& next = entry(key);
  next.back_to = current_screen();
  next.focus.clear();
  keep_focus();
  open(next);
}

void MenuLayer::hide_all() {
  if (!_current) return;
  _current->root.set_visible(false);
  _current->screen->close();
  _current = nullptr;
  _guard.set_visible(false);
  set_backdrop();
}

void MenuLayer::keep_focus() {
  const engine::Control* const focused = ui.focused();
  if (_current && focused && _current->root.holds(*focused)) _current->focus = focused->name;
}

void MenuLayer::open(Entry& next) {
  const bool comes_from_another = &next != _current;
  if (comes_from_another) hide_all();
  _current = &next;
  MenuScreen& screen = *next.screen;
  if (!next.built) {
    next.root.clear();
    screen.build(next.root);
    hook_sounds(next.root);
    next.built = true;
  }
  screen.fill();
  next.root.set_visible(true);
  set_backdrop();
  engine::Control* focus = next.focus.empty() ? nullptr : next.root.find(next.focus);
  if (!focus) focus = first_to_focus(next.root, false);
  ui.set_focus(focus ? focus : first_to_focus(next.root, true));
  if (!comes_from_another) return;
  rise(ui, sg, screen.rising());
  if (screen.guarded()) guard();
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
    const std::string_view pressed = button->name == BACK ? "ui_back" : "ui_click";
    button->pressed.connect([this, pressed] { sound.emit(pressed); });
    button->hover_changed.connect([this](bool on) {
      if (on) sound.emit("ui_hover");
    });
  }
}

void MenuLayer::set_backdrop() {
  const std::optional<Still> still = _current ? _current->screen->still() : std::nullopt;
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
  if (_current) open(*_current);
}

// --- the player -------------------------------------------------------------------------------------------------

bool MenuLayer::back() {
  if (!_current) return false;
  if (_current->screen->back()) return true;
  if (_current->back_to.empty()) return false;
  open(entry(_current->back_to));
  return true;
}

bool MenuLayer::handle(const engine::InputEvent& event) {
  if (is_tap(event)) _pointer_at = _time;
  if (!_current) return false;
  if (event.kind == engine::InputEvent::Kind::PAD_BUTTON && event.pad_button == engine::PadButton::SOUTH) {
    return ui.handle({.kind = engine::InputEvent::Kind::KEY, .key = engine::Key::ENTER, .down = event.down});
  }
  return _current->screen->input(event);
}

void MenuLayer::frame(double dt) {
  _time += dt;
  if (_guard.visible() && (_guard_s -= dt) <= 0.0) _guard.set_visible(false);
  if (_backdrop.visible()) _backdrop.frame(dt);
  if (_current) _current->screen->frame(dt);
}

// --- what screens are built from -----------------------------------------------------------------------------------

engine::Control& make_page(engine::Control& root, const SG& sg, bool narrow) {
  const engine::Rect place = narrow ? sg.generic_page() : sg.page();
  engine::Control& page = root.make<engine::Control>("Page");
  page.place(place.pos, place.size);
  return page;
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
