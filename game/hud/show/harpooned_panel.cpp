#include "game/hud/show/harpooned_panel.h"

#include "game/hud/show/hud_controls.h"

namespace kav {
namespace {

using engine::Color, engine::Label, engine::Lie, engine::Vec2;

constexpr float WIDTH = 772.0f, ON_PHONE = 660.0f;  // where a wider one would be shrunk until nobody can read it
constexpr Vec2 CARD{244.0f, 104.0f};
constexpr double MARGIN = 12.0;
constexpr double FREE_S = 1.0;
constexpr double RING_S = 10.0;  // until a boarding, at which the ring is full
constexpr double FIRED_S = 2.0;  // a card stays lit after a broadside
constexpr double FAR_OFF_S = 999.0;
constexpr float UNABLE = 0.6f;

int whole(double seconds) { return static_cast<int>(std::ceil(seconds)); }

}  // namespace

HarpoonedPanel::HarpoonedPanel(const HudBase& base) : TopPanel(base, Glass::RED, MARGIN, "Harpooned") {
  const Kit& kit = base.kit;
  auto& column = _panel.make<engine::Column>(8.0);
  auto& head = column.make<engine::Row>(12.0);
  _title = &add_title(head, "harpoon_l2", "", C_DANGER_T);
  _board_words = &head.make<Label>("Boarding in", kit.text(MIN_TEXT, C_PARCH));
  _ring = &add_sized<CountRing>(head, Vec2(48.0f), kit);

  _cards = &column.make<engine::Row>(12.0);
  _shoot = add_card(*_cards, "SHOOT");
  _cut = add_card(*_cards, "CUT LINE");
  _flee = add_card(*_cards, "SAIL AWAY");
  _cut_glyph = &_cut.key->parent()->add(std::make_unique<engine::Control>(), 0);
  _cut_glyph->set_min_size(Vec2(34.0f));
  _cut_glyph->painter = [](engine::Control& glyph, engine::Canvas& canvas) {
    draw_touch_glyph(canvas, TouchControl::CUT, {Vec2(0.0f), glyph.size()});
  };
  _cut_bar = &add_sized<MiniBar>(*_cut.title->parent(), {150.0f, 14.0f}, kit);
  _rim = &add_rim(_panel, kit, Glass::RED);
  _flee_rim = &add_rim(*_flee.panel, kit, Glass::USUAL);
  add_tap(_cut, "CutTap", cut_tapped);
  add_tap(_flee, "FleeTap", flee_tapped);
}

void HarpoonedPanel::add_tap(const Card& card, std::string name, engine::Signal<>& tapped) {
  auto& area = card.panel->make<TapArea>(std::move(name));
  area.set_free_standing(true);
  area.fill_parent();
  area.tapped.connect([&tapped] { tapped.emit(); });
}

HarpoonedPanel::Card HarpoonedPanel::add_card(engine::Row& row, std::string_view title) {
  const Kit& kit = _base.kit;
  Card card{};
  card.panel = &row.make<engine::Panel>(kit.glass(Glass::USUAL, 8.0));
  card.panel->set_expand(1.0, 0.0);
  auto& column = card.panel->make<engine::Column>(4.0);
  card.title = &add_centered(column, title, kit.text(SIZE_HEAD, C_PARCH, Face::DISPLAY));
  auto& keys = column.make<engine::Row>(8.0);
  keys.set_align(Lie::CENTER);
  card.key = &keys.make<Keycap>(kit, "");
  card.words = &keys.make<Label>("", kit.text(MIN_TEXT, C_PARCH));
  return card;
}

void HarpoonedPanel::Card::light(const Kit& kit, bool on) const {
  panel->set_style(kit.glass(on ? Glass::ACTIVE : Glass::USUAL, 8.0));
  title->set_style(kit.text(SIZE_HEAD, on ? C_CREAM : C_PARCH, Face::DISPLAY));
}

void HarpoonedPanel::listen(MatchEvents& events) { events.fired.connect<&HarpoonedPanel::on_fired>(*this); }

void HarpoonedPanel::on_fired(const Broadside& news) {
  if (&news.ship == _base.match.sim.player()) _fired_s = 0.0;
}

bool HarpoonedPanel::has_news(const HudFrame& frame) {
  const bool held = frame.lines.count > 0;
  if (held) _free_s = 0.0;
  if (!frame.afloat || _free_s >= FREE_S) return false;
  const bool on_phone = _base.screen.kind == ScreenLayout::Kind::PHONE;
  _panel.set_min_size({!held ? 0.0f : on_phone ? ON_PHONE : WIDTH, 0.0f});
  for (const Card& card : {_shoot, _cut, _flee}) card.panel->set_min_size({on_phone ? 0.0f : CARD.x, CARD.y});
  _panel.set_style(_base.kit.glass(held ? Glass::RED : Glass::USUAL, MARGIN));
  _rim->set_visible(held);
  _title->set_text(held ? "HARPOONED!" : "FREE!");
  _title->set_style(_base.kit.text(SIZE_NUMBER, held ? C_DANGER_T : C_GOOD, Face::DISPLAY));
  for (engine::Control* part : std::array<engine::Control*, 3>{_board_words, _ring, _cards}) part->set_visible(held);
  if (!held) return true;
  const double board = frame.lines.eta_board;
  _ring->show(board < FAR_OFF_S ? CountRingShown{whole(board), engine::clamp(board / RING_S, 0.0, 1.0)}
                                : CountRingShown{});
  show_shoot(frame);
  show_cut(frame);
  show_flee(frame);
  return true;
}

void HarpoonedPanel::show_shoot(const HudFrame& frame) {
  const Ship& player = *frame.player;
  const Vec2 way = engine::normalized(frame.captor->pos2() - player.pos2());
  bool armed = false, bears = false, abeam = false;
  for (const Side side : {Side::PORT, Side::STARBOARD}) {
    const bool has_guns = !player.state.cannons(side).empty();
    const bool lies_there = glm::dot(player.beam(side), way) >= std::cos(engine::radians(CANNON.beam_arc_deg));
    armed |= has_guns;
    abeam |= lies_there;
    bears |= has_guns && lies_there;
  }
  const bool by_touch = frame.keys.scheme == ControlScheme::TOUCH;
  _shoot.key->set_visible(bears && !by_touch);
  _shoot.key->set_key(frame.keys.of(Action::FIRE));
  _shoot.words->set_text(!armed     ? "No cannons yet"
                         : bears    ? by_touch ? "Tap FIRE" : "their ship"
                         : abeam    ? "Turn around"  // he has none on that side
                         : by_touch ? "Turn sideways, FIRE"
                                    : "Turn sideways");
  _shoot.panel->modulate.a = bears ? 1.0f : UNABLE;
  _shoot.panel->self_modulate.a = by_touch ? 0.0f : 1.0f;  // words alone, as it can't be tapped like the others
  _shoot.light(_base.kit, _fired_s < FIRED_S);
}

void HarpoonedPanel::show_cut(const HudFrame& frame) {
  const LineStatus& lines = frame.lines;
  if (lines.count == 1) {
    _cut.title->set_text("CUT LINE");
  } else {
    write(*_cut.title, "CUT {} LINES", lines.count);
  }
  const bool by_touch = frame.keys.scheme == ControlScheme::TOUCH, ends = lines.eta_cut < FAR_OFF_S;
  _cut.key->set_visible(!by_touch);
  _cut.key->set_key(frame.keys.of(Action::CUT));
  if (ends) write(*_cut.words, "Free in {} s", whole(lines.eta_cut));
  _cut.words->set_visible(ends);
  _cut_glyph->set_visible(by_touch && ends);
  _cut.words->set_style(_base.kit.text(MIN_TEXT, cuts_too_late(lines) ? C_DANGER_T : C_GOOD));
  _cut.light(_base.kit, lines.cutting);
}

void HarpoonedPanel::show_flee(const HudFrame& frame) {
  const bool fleeing = frame.lines.fleeing, by_touch = frame.keys.scheme == ControlScheme::TOUCH;
  _flee.key->set_visible(!by_touch);
  _flee.key->set_key(frame.keys.of(Action::SAIL_UP));
  _flee.words->set_text(fleeing ? "Reel halved!" : by_touch ? "Raise SAILS" : "buys time");
  _flee.words->set_style(_base.kit.text(MIN_TEXT, fleeing ? C_CREAM : C_PARCH));
  _flee.light(_base.kit, fleeing);
  _flee_rim->set_visible(cuts_too_late(frame.lines) && !fleeing);
}

void HarpoonedPanel::animate(const HudFrame& frame) {
  constexpr Color RED = engine::rgb(0xec543a), LIGHT_RED = engine::rgb(0xffb09a), LIGHT = engine::rgb(0xfff0b0);
  _free_s += frame.dt;
  _fired_s += frame.dt;
  _cut_bar->show({frame.cut, C_CREAM});
  _rim->modulate = engine::mixed(RED, LIGHT_RED, wave(frame.now, 1.2));
  _flee_rim->modulate = engine::mixed(C_WARN, LIGHT, wave(frame.now, 1.5));
}

// Whoever cuts has no crew for a flight, so that the reel runs at its full speed.
bool cuts_too_late(const LineStatus& lines) {
  const double reeling = lines.eta_board - lines.stalled;
  const double board = lines.stalled + (lines.fleeing ? Rules::harpoon().flee_factor : 1.0) * reeling;
  return lines.eta_cut < FAR_OFF_S && board < FAR_OFF_S && whole(lines.eta_cut) > whole(board);
}

}  // namespace kav
