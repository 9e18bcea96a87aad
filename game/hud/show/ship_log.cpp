#include "game/hud/show/ship_log.h"

#include "game/hud/show/hud_controls.h"
#include "game/hud/show/level_up.h"
#include "game/ui_kits/show/tiers.h"

namespace kav {
namespace {

using engine::Color, engine::Column, engine::Label, engine::Lie, engine::Row, engine::Vec2;

constexpr double GAP = 8.0;

}  // namespace

ShipLog::ShipLog(const Kit& kit, Form form) : Panel(kit.glass(Glass::STRONG, 18.0), "ShipLog"), _kit(kit) {
  auto& page = make<Row>(36.0);
  auto& column = page.make<Column>(GAP);
  build_level(column);
  build_weapons(column);
  auto& rest = form == Form::WIDE ? page.make<Column>(GAP) : column;
  build_hull(rest);
  build_captain(rest);
  build_supplies(rest);
  add_section(column, "COLOURS = LEVEL");
  column.make<TierLegend>(kit, TierLegend::Look{.badge_height = 20.0});
}

// --- building ---------------------------------------------------------------------------------------------

Row& ShipLog::add_section(engine::Control& column, std::string_view title) {
  auto& row = column.make<Row>(12.0);
  row.make<Label>(title, _kit.text(SIZE_HEAD, C_PARCH, Face::DISPLAY));
  auto& rule = row.make<engine::Control>();
  rule.set_min_size({0.0f, 2.0f});
  rule.set_expand(1.0, 0.0);
  rule.set_lie(Lie::FILL, Lie::CENTER);
  rule.painter = [](engine::Control& control, engine::Canvas& canvas) {
    canvas.draw_rect({Vec2(0.0f), control.size()}, engine::with_alpha(C_TRIM, 0.4));
  };
  return row;
}

ShipLog::GearLine ShipLog::add_gear(engine::Control& row, float size) {
  auto& chip = add_sized<ChipIcon>(row, Vec2(size), _kit);
  return {&chip, &row.make<Label>("", _kit.text(MIN_TEXT, C_PARCH))};
}

ShipLog::FilledBar ShipLog::add_bar(engine::Control& row, float width) {
  auto& bar = add_sized<HullBar>(row, {width, 36.0f}, _kit);
  auto& words = add_centered(bar, "", _kit.text(MIN_TEXT));
  words.fill_parent();
  return {&bar, &words};
}

void ShipLog::build_level(Column& column) {
  auto& head = column.make<Row>(14.0);
  _ship = &add_sized<engine::Picture>(head, Vec2(64.0f));
  auto& texts = head.make<Column>(4.0);
  _title = &texts.make<Label>();
  _progress = &texts.make<MiniBar>(_kit, C_TRACK);
  _progress->set_min_size({400.0f, 14.0f});
  _progress->set_lie(Lie::START, Lie::FILL);
  _left = &texts.make<Label>("", _kit.text(MIN_TEXT, C_PARCH));
  _note = &texts.make<Label>("", _kit.text(MIN_TEXT, C_ROPE));
  for (Goal& goal : _goals) {
    auto& row = column.make<Row>(8.0);
    auto& mark = add_sized<CheckMark>(row, Vec2(26.0f), _kit);
    goal = {&row, &mark, &row.make<Label>("", _kit.text(MIN_TEXT))};
  }
}

void ShipLog::build_weapons(Column& column) {
  add_section(column, "WEAPONS");
  auto& grid = column.make<engine::Grid>(2, Vec2(24.0f, 8.0f));
  for (std::size_t i = 0; i < _weapons.size(); ++i) {
    auto& row = grid.make<Row>(6.0);
    auto& name =
        row.make<Label>(std::array{"Left (port)", "Right (starboard)", "Harpoons"}[i], _kit.text(MIN_TEXT, C_PARCH));
    if (i != 1) name.set_min_size({112.0f, 0.0f});
    for (Tile*& tile : _weapons[i]) tile = &row.make<Tile>(_kit);
  }
}

void ShipLog::build_hull(Column& column) {
  add_section(column, "HULL & CREW");
  auto& hull = column.make<Row>(GAP);
  _plating = add_gear(hull, 44.0f);
  _plating.words->set_min_size({190.0f, 0.0f});
  _hull = add_bar(hull, 300.0f);
  auto& crew = column.make<Row>(6.0);
  auto& portraits = crew.make<engine::Grid>(5, Vec2(4.0f, 2.0f));
  for (Token*& token : _crew) {
    token = &add_sized<Token>(portraits, {62.0f, 48.0f}, _kit);
  }
  auto& texts = crew.make<Column>(6.0);
  _crew_words = &texts.make<Label>("", _kit.text(MIN_TEXT));
  _crew_armor = add_gear(texts.make<Row>(6.0), 36.0f);
}

void ShipLog::build_captain(Column& column) {
  auto& row = column.make<Row>(24.0);
  auto& captain = row.make<Column>(4.0);
  add_section(captain, "CAPTAIN");
  auto& health = captain.make<Row>(GAP);
  add_sized<engine::Picture>(health, Vec2(48.0f), _kit.icon("captain"));
  _captain = add_bar(health, 220.0f);
  auto& gear = captain.make<Row>(GAP);
  _gun = add_gear(gear, 36.0f);
  _captain_armor = add_gear(gear, 36.0f);

  auto& spyglass = row.make<Column>(4.0);
  spyglass.set_expand(1.0, 0.0);
  add_section(spyglass, "SPYGLASS");
  _spyglass = add_gear(spyglass.make<Row>(GAP), 44.0f);
  auto& note = spyglass.make<Row>(6.0);
  _spyglass_note = &note.make<Label>("", _kit.text(MIN_TEXT, C_PARCH));
  _spyglass_key = &note.make<Keycap>(_kit, "");
}

void ShipLog::build_supplies(Column& column) {
  auto& head = add_section(column, "SHIELD & SUPPLIES");
  _supply_keys = &head.make<Row>(12.0);
  _shield_key = &_supply_keys->make<Keycap>(_kit, "");
  _supply_keys->make<Label>("Shield", _kit.text(MIN_TEXT, C_PARCH));
  _repair_key = &_supply_keys->make<Keycap>(_kit, "");
  _supply_keys->make<Label>("Repair", _kit.text(MIN_TEXT, C_PARCH));
  _supply_note = &head.make<Label>("Use: SHIELD / REPAIR buttons", _kit.text(MIN_TEXT, C_PARCH));
  auto& row = column.make<Row>(12.0);
  _shield = &add_sized<ShieldBar>(row, {230.0f, 30.0f}, _kit);
  _shield_words = &add_centered(*_shield, "", _kit.text(MIN_TEXT));
  _shield_words->fill_parent();
  for (std::size_t kind = 0; kind < _supplies.size(); ++kind) {
    auto& cell = row.make<Row>(4.0);
    auto& icon = add_sized<engine::Picture>(cell, Vec2(40.0f), _kit.icon(SUPPLY_WORDS[kind]));
    _supplies[kind] = {&icon, &cell.make<Label>()};
  }
}

// --- showing ----------------------------------------------------------------------------------------------

void ShipLog::show(const ShipState& ship, Mode mode, const KeyNames& keys) {
  show_level(ship, mode);
  show_weapons(ship);
  show_hull(ship);
  show_captain(ship);
  show_spyglass(ship, keys);
  show_supplies(ship, keys);
}

void ShipLog::show_level(const ShipState& ship, Mode mode) {
  const LevelUpProgress progress = Rules::level_up_progress(ship);
  const ShipCaps caps = Rules::caps(ship.level);
  _ship->set_sprite(_kit.icon(std::array{"ship_l1", "ship_l2", "ship_l3"}[std::min(ship.level, 3) - 1]));
  write(*_title, "SHIP LEVEL {}", ship.level);
  _title->set_style(_kit.text(SIZE_NUMBER, level_text_color(ship.level), Face::DISPLAY));
  _progress->show({level_up_share(ship), level_color(ship.level)});
  if (progress.max) {
    _left->set_text("MAX SHIP LEVEL — legendary warship!");
  } else {
    write(*_left, "{} left for Ship Level {}", slots_left(progress), progress.next_level);
  }
  _note->set_text(progress.max ? "" : rule_note(progress, mode_row(mode).name));
  _note->set_visible(!_note->text().empty());

  const auto& [cannons, harpoons, upgrades] = _goals;
  const auto mark = [&](const Goal& goal, int missing) {
    goal.all->set_visible(!progress.max);
    goal.mark->show({missing == 0});
  };
  mark(cannons, progress.cannons_missing);
  mark(harpoons, progress.harpoons_missing);
  mark(upgrades, progress.below_level);
  write(*cannons.words, "Fill every cannon slot ({} / {})", caps.cannons - progress.cannons_missing, caps.cannons);
  write(*harpoons.words, "Fill every harpoon slot ({} / {})", caps.harpoons - progress.harpoons_missing, caps.harpoons);
  write(*upgrades.words, "{} ({} left)", upgrade_text(progress), progress.below_level);
}

void ShipLog::show_weapons(const ShipState& ship) {
  const ShipCaps now = Rules::caps(ship.level), next = Rules::caps(std::min(ship.level + 1, MAX_LEVEL));
  const auto& [port, starboard, harpoons] = _weapons;
  const int level = ship.level;
  show_tiles(port, ship.cannons_port, ItemType::CANNON, now.cannons_per_side, next.cannons_per_side, level);
  show_tiles(starboard, ship.cannons_starboard, ItemType::CANNON, now.cannons_per_side, next.cannons_per_side, level);
  show_tiles(harpoons, ship.harpoons, ItemType::HARPOON, now.harpoons, next.harpoons, level);
}

// Behind the slots that the ship has stand those that its next level brings.
void ShipLog::show_tiles(const Tiles& tiles, std::span<const WeaponSlot> weapons, ItemType type, int room,
                         int next_room, int level) const {
  for (int i = 0; i < std::ssize(tiles); ++i) {
    Tile& tile = *tiles[static_cast<std::size_t>(i)];
    tile.set_visible(i < next_room);
    if (i < std::ssize(weapons)) {
      const int weapon = weapons[static_cast<std::size_t>(i)].level;
      tile.show({TileShown::Kind::ITEM, weapon, _kit.icon(Items::icon_key(Items::make(type, 0, weapon)))});
    } else {
      tile.show({i < room ? TileShown::Kind::EMPTY : TileShown::Kind::NEXT, level + 1});
    }
  }
}

void ShipLog::show_gear(const GearLine& gear, std::string_view icon, std::string_view name, std::string_view none,
                        int level) const {
  gear.chip->show({.level = level, .icon = _kit.icon(icon)});
  if (level > 0) {
    write(*gear.words, "{} Lv {}", name, level);
  } else {
    gear.words->set_text(none);
  }
  gear.words->set_style(_kit.text(MIN_TEXT, level > 0 ? level_text_color(level) : C_PARCH));
}

void ShipLog::show_health(const FilledBar& shown, double hp, double most) const {
  const double frac = share(hp, most);
  shown.bar->show({.frac = frac, .ghost = frac, .color = condition_color(frac)});
  write(*shown.words, "{:.0f} / {:.0f}", std::ceil(hp), most);
}

void ShipLog::show_hull(const ShipState& ship) {
  show_gear(_plating, "hull_plating", "Plating", "No plating yet", ship.plating);
  show_health(_hull, ship.hull_hp, ship.hull_max);
  std::size_t shown = 0;
  for (const Fighter& mate : ship.crew) {
    if (mate.hp <= 0.0) continue;
    _crew[shown]->set_visible(true);
    _crew[shown++]->show({.who = _kit.icon("crewmate"), .weapon = _kit.icon(weapon_icon(mate.weapon))});
  }
  for (std::size_t i = shown; i < _crew.size(); ++i) _crew[i]->set_visible(false);
  _crew[0]->parent()->set_visible(shown > 0);  // or its gaps would stay
  write(*_crew_words, "Crew {} / {}", shown, Rules::caps(ship.level).crew);
  show_gear(_crew_armor, "crew_armor", "Crew armour", "No crew armour yet", ship.crew_armor);
}

void ShipLog::show_captain(const ShipState& ship) {
  const Weapon gun = ship.captain.weapon;
  const int level = Rules::weapon_level(gun);
  show_health(_captain, ship.captain.hp, DECK.captain_hp);
  _gun.chip->show({.level = level, .icon = _kit.icon(weapon_icon(gun)), .plain = gun == Weapon::SWORD});
  _gun.words->set_text(engine::Words<Weapon>{"Sword", "Revolver", "Long Rifle", "Gold Rifle"}[gun]);
  _gun.words->set_style(_kit.text(MIN_TEXT, gun == Weapon::SWORD ? C_TEXT : level_text_color(level)));
  show_gear(_captain_armor, "captain_armor", "Armour", "No armour", ship.captain_armor);
}

void ShipLog::show_spyglass(const ShipState& ship, const KeyNames& keys) {
  const int level = ship.spyglass;
  _spyglass.chip->show(
      {.level = level,
       .icon = _kit.icon(std::array{"spyglass_l1", "spyglass_l2", "spyglass_l3"}[engine::clamp(level, 1, 3) - 1])});
  if (level > 0) {
    write(*_spyglass.words, "Lv {} · Zoom ×{:.0f}", level, std::floor(at_level(SPOT.zoom, level)));
  } else {
    _spyglass.words->set_text("Not found yet");
  }
  _spyglass.words->set_style(_kit.text(MIN_TEXT, level > 0 ? level_text_color(level) : C_PARCH));
  const bool by_touch = keys.scheme == ControlScheme::TOUCH;
  _spyglass_note->set_text(level > 0  ? "Shows a ship's full stats"
                           : by_touch ? "Loot one, then tap SPY"
                                      : "Loot one, then hold");
  _spyglass_key->set_visible(level == 0 && !by_touch);
  _spyglass_key->set_key(keys.of(Action::SPYGLASS));
}

void ShipLog::show_supplies(const ShipState& ship, const KeyNames& keys) {
  const double shield = share(ship.shield, ship.shield_max);
  _shield->show({.frac = shield, .ghost = shield});
  write(*_shield_words, "{:.0f} / {:.0f}", std::ceil(ship.shield), ship.shield_max);
  const bool by_touch = keys.scheme == ControlScheme::TOUCH;
  _supply_keys->set_visible(!by_touch);
  _supply_note->set_visible(by_touch);
  for (const auto& [key, action] : {std::pair(_shield_key, Action::SHIELD), {_repair_key, Action::REPAIR}}) {
    key->set_key(keys.of(action));
  }
  for (std::size_t kind = 0; kind < _supplies.size(); ++kind) {
    const int count = ship.supplies[kind];
    write(*_supplies[kind].words, "{}/{}", count, SUPPLIES[kind].stack);
    _supplies[kind].words->set_style(_kit.text(MIN_TEXT, count > 0 ? C_TEXT : C_DIM));
    _supplies[kind].icon->modulate.a = count > 0 ? 1.0f : 0.4f;
  }
}

}  // namespace kav
