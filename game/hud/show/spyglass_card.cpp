#include "game/hud/show/spyglass_card.h"

#include "game/controls/show/touch_layout.h"
#include "game/hud/show/hud_controls.h"
#include "game/hud/show/on_screen.h"
#include "game/ui_kits/show/formats.h"

namespace kav {
namespace {

using engine::Label, engine::Lie, engine::Rect, engine::Vec2;

constexpr float WIDTH = 420.0f, GAP = 24.0f;
constexpr double NAME_WIDTH = 380.0, CARGO_WIDTH = 356.0;
constexpr int NAME_SIZE = 34, LEAST_NAME_SIZE = 26, HEAD_SIZE = 26;
constexpr engine::Color SOFT_INK = engine::rgb(0x6b5438);

Label& add_ink(engine::Control& parent, const Kit& kit) { return parent.make<Label>("", kit.ink_text(MIN_TEXT)); }

}  // namespace

SpyglassCard::SpyglassCard(const HudBase& base) : _base(base), _view(base.root.make<engine::Control>("Spyglass")) {
  const Kit& kit = base.kit;
  _view.fill_parent();
  auto& lens = _view.make<engine::Control>();
  lens.fill_parent();
  lens.painter = [material = std::make_shared<engine::Material>("canvas/spyglass")](engine::Control& control,
                                                                                    engine::Canvas& canvas) {
    const Rect all{Vec2(0.0f), control.size()};
    canvas.use(material, all);
    canvas.draw_rect(all, {});
  };
  auto& chip = _view.make<engine::Panel>(kit.glass(Glass::USUAL, 6.0));
  chip.place_at({0.5f, 0.933f}, {-65.0f, -26.0f}, {130.0f, 52.0f});  // on the tube
  _zoom = &add_centered(chip, "", kit.text(NAME_SIZE, C_CREAM, Face::DISPLAY));

  _card = &_view.make<engine::Panel>(kit.glass(Glass::PARCHMENT, 16.0), "SpyCard");
  _card->set_min_size({WIDTH, 0.0f});
  auto& column = _card->make<engine::Column>(4.0);
  add_head(column);
  add_bars(column);
  add_cargo(column);
}

void SpyglassCard::add_head(engine::Column& column) {
  const Kit& kit = _base.kit;
  _name = &add_ink(column, kit);
  _name->set_wrap(engine::Wrap::WORDS_OR_LETTERS);
  auto& row = column.make<engine::Row>(14.0);
  _badge = &row.make<TierBadge>();
  _badge->set_lie(Lie::CENTER, Lie::CENTER);
  _level = &add_ink(row, kit);
  _distance = &add_ink(row, kit);
}

void SpyglassCard::add_bars(engine::Column& column) {
  const Kit& kit = _base.kit;
  auto& grid = column.make<engine::Grid>(2, Vec2(8.0f, 2.0f));
  const auto add_bar = [&](auto& bar, float height) {
    bar.set_min_size({90.0f, height});
    bar.set_expand(1.0, 0.0);
    bar.set_lie(Lie::FILL, Lie::CENTER);
    return &bar;
  };
  _shield_words = &add_ink(grid, kit);
  _shield = add_bar(grid.make<ShieldBar>(kit, false), 12.0f);
  _hull_words = &add_ink(grid, kit);
  _hull = add_bar(grid.make<HullBar>(kit), 18.0f);
}

void SpyglassCard::add_cargo(engine::Column& outer) {
  const Kit& kit = _base.kit;
  auto& column = outer.make<engine::Panel>(kit.glass(Glass::USUAL, 8.0)).make<engine::Column>(6.0);
  _weapons = &column.make<WeaponRow>(
      kit, WeaponRow::Look{.pill = {30.0f, 24.0f}, .gap = 4.0, .icon = 30.0, .height = 32.0, .width = CARGO_WIDTH});
  _gear = &column.make<GearRow>(
      kit, GearRow::Look{.chip = 40.0, .gap = 6.0, .width = CARGO_WIDTH, .spyglass = false, .crew = false});
  auto& crew = column.make<engine::Row>(10.0);
  _crew = &crew.make<Label>("", kit.text(MIN_TEXT));
  _guns = &crew.make<CrewPills>(kit);
  _guns->set_lie(Lie::START, Lie::CENTER);
  auto& supplies = column.make<engine::Row>(16.0);
  for (std::size_t kind = 0; kind < _supplies.size(); ++kind) {
    auto& cell = supplies.make<engine::Row>(3.0);
    cell.make<engine::Picture>(kit.icon(SUPPLY_WORDS[kind])).set_min_size(Vec2(34.0f));
    _supplies[kind] = {&cell, &cell.make<Label>("", kit.text(MIN_TEXT))};
  }
}

void SpyglassCard::place() {
  constexpr double LEAST_PT = 13.0;  // he reads it at a glance, beside a ship that moves
  const ScreenLayout& screen = _base.screen;
  const int size =
      screen.by_touch() ? std::max(MIN_TEXT, static_cast<int>(std::ceil(screen.points(LEAST_PT)))) : MIN_TEXT;
  for (Label* words : {_shield_words, _hull_words}) words->set_style(_base.kit.ink_text(size));
  _level->set_style(_base.kit.ink_text(std::max(size, HEAD_SIZE)));
  _distance->set_style(_base.kit.ink_text(std::max(size, HEAD_SIZE), Face::BODY, SOFT_INK));
  _crew->set_style(_base.kit.text(size));
  for (const SupplyCell& cell : _supplies) cell.count->set_style(_base.kit.text(size));
  _card->scale = Vec2(_base.screen.scale);
  _card->pivot = Vec2(0.0f);
}

void SpyglassCard::frame(const HudFrame& frame) {
  _view.set_visible(frame.spyglass && !frame.chart_open);
  if (!_view.visible()) return;
  const int strength = std::max(frame.player->state.spyglass, 1);
  write(*_zoom, "×{:.0f}", SPOT.zoom[strength]);
  _zoom->set_style(_base.kit.text(NAME_SIZE, level_text_color(strength), Face::DISPLAY));
  _card->set_visible(frame.inspected);
  if (!frame.inspected) return;
  fill(frame);
  stand_beside_ship(frame);
}

void SpyglassCard::fill(const HudFrame& frame) {
  const ShipState& ship = frame.inspected->state;
  show_name(ship.name);
  _badge->set_level(ship.level);
  write(*_level, "Lv {}", ship.level);
  if (frame.texts_due) _distance->set_text(fmt_dist(engine::distance(frame.player->pos2(), frame.inspected->pos2())));

  const double hull_max = std::max(ship.hull_max, 1.0), hull = engine::clamp(ship.hull_hp / hull_max, 0.0, 1.0);
  const double shield = engine::clamp(ship.shield / std::max(ship.shield_max, 1.0), 0.0, 1.0);
  write(*_shield_words, "Shield {:.0f} / {:.0f}", std::ceil(ship.shield), ship.shield_max);
  _shield->show({.frac = shield, .ghost = shield});
  write(*_hull_words, "Hull {:.0f} / {:.0f}", std::ceil(std::max(ship.hull_hp, 0.0)), hull_max);
  _hull->show({.frac = hull, .ghost = hull, .color = condition_color(hull)});

  const HudLoadout loadout = loadout_of(ship);
  _weapons->show(loadout);
  _gear->show(loadout);
  write(*_crew, "Crew {} / {}", loadout.crew, loadout.crew_max);
  CrewPillsShown guns{.width = CARGO_WIDTH - _crew->min_size().x - 10.0};
  for (const Fighter& mate : ship.crew) {
    if (mate.hp > 0.0) guns.guns.push_back(Rules::weapon_level(mate.weapon));
  }
  _guns->show(guns);
  for (std::size_t kind = 0; kind < _supplies.size(); ++kind) {
    write(*_supplies[kind].count, "{}", ship.supplies[kind]);
    _supplies[kind].root->modulate.a = ship.supplies[kind] > 0 ? 1.0f : 0.38f;
  }
}

void SpyglassCard::show_name(const std::string& name) {
  if (_name->text() == name) return;
  const engine::Font& font = _base.kit.font(Face::DISPLAY);
  int size = NAME_SIZE;
  while (size > LEAST_NAME_SIZE && font.width(name, size) > NAME_WIDTH) size -= 2;
  _name->set_text(name);
  _name->set_style(_base.kit.ink_text(size, Face::DISPLAY));
}

// Beside the ship, where it hides neither the hull nor the name, if there is such a place.
void SpyglassCard::stand_beside_ship(const HudFrame& frame) {
  constexpr float BESIDE_HULL = 24.0f, BESIDE_NAME = 10.0f, BESIDE_MAST = 170.0f, ABOVE = 30.0f, FOOT = 150.0f;
  constexpr double MIDDLE = 70.0;  // px around the cross-hairs and the arrow beside them
  const auto scale = static_cast<float>(_base.screen.scale);
  const Rect room = _base.screen.room(_view.size());
  const Vec2 size = _card->min_size() * scale, least = room.pos + GAP * scale;
  const Vec2 most = glm::max(least, room.end() - size - Vec2(GAP, FOOT) * scale);
  const auto within = [&](const Vec2& pos) { return Rect{glm::clamp(pos, least, most), size}; };

  engine::FixedList<Rect, 16> taken;
  for (const Rect& corner : frame.corners) taken.push_back(corner.grown(GAP));
  const std::vector<Rect>& controls = _base.screen.controls;  // most of them are gone meanwhile
  for (const TouchPart part : {TouchPart::SPY, TouchPart::LEVER, TouchPart::HELM}) {
    if (!controls.empty()) taken.push_back(controls[index_of(part)].grown(GAP));
  }
  const std::size_t always = taken.size();
  Rect wanted = within(_view.size() * 0.5f + Vec2(160.0f, -120.0f));
  if (const std::optional<Vec2> mast = screen_of(_base, *frame.inspected, 10.0)) {
    const Rect hull = ship_screen_box(_base, *frame.inspected);
    Rect name{*mast, Vec2(1.0f)};
    for (const HudFrame::Plate& plate : frame.plates) {
      if (plate.ship == frame.inspected) name = plate.rect;
    }
    const float right = std::max({mast->x + BESIDE_MAST, hull.end().x + BESIDE_HULL, name.end().x + BESIDE_NAME});
    wanted = within({right, mast->y - ABOVE});
    // What it may cover first comes last.
    const float end = 0.25f * hull.size.x;
    taken.push_back(Rect{_view.size() * 0.5f, Vec2(0.0f)}.grown(MIDDLE));
    taken.push_back(name);
    taken.push_back(hull.grown({-end, 0.0f, -end, 0.0f}));
    taken.push_back(hull);
  }
  for (std::size_t kept = taken.size() + 1; kept-- > always;) {
    const auto place = nearest_free(wanted, {least, most + size - least}, {taken.begin(), kept});
    if (place) return _card->place(place->pos);
  }
  _card->place(wanted.pos);
}

}  // namespace kav
