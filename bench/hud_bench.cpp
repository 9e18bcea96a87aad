// What the HUD's drawn widgets cost a frame while they move, on a sheet with each of them in several states. With the
// name of a PNG and a size it takes a picture of them instead: `build/release/hud_bench hud.png 1920 1080`. With
// another word behind that, of the touch controls.
#include <fmt/format.h>

#include "bench/allocations.h"
#include "bench/measure.h"
#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"
#include "engine/show/ui/ui.h"
#include "game/hud/show/arrows.h"
#include "game/hud/show/bars.h"
#include "game/hud/show/chips.h"
#include "game/hud/show/crosshair.h"
#include "game/hud/show/discs.h"
#include "game/hud/show/loadout.h"
#include "game/hud/show/sea_map.h"
#include "game/hud/show/token.h"
#include "game/hud/show/touch_faces.h"
#include "game/hud/show/weapon_pip.h"
#include "game/match/match.h"
#include "game/ui_kits/show/glyphs.h"
#include "game/ui_kits/show/kit_controls.h"
#include "game/ui_kits/show/tiers.h"

namespace kav {
namespace {

using engine::Control, engine::Vec2;

constexpr double FRAME_S = 1.0 / 60.0;

// A ship of some level with all that it can carry but one thing of each kind.
HudLoadout loadout(int level) {
  const ShipCaps caps = Rules::caps(level);
  HudLoadout ship{.cannons_per_side = caps.cannons_per_side,
                  .harpoon_slots = caps.harpoons,
                  .gear = {level, level - 1, std::min(level + 1, 4), level - 1},
                  .crew = caps.crew - 1,
                  .crew_max = caps.crew,
                  .gun = Rules::weapon_for_level(level)};
  for (int i = 0; i < caps.cannons_per_side; ++i) ship.port.push_back(1 + (i + level) % 4);
  for (int i = 1; i < caps.cannons_per_side; ++i) ship.starboard.push_back(1 + (i + level) % 4);
  for (int i = 0; i < caps.harpoons; ++i) ship.harpoons.push_back(1 + (i + level) % 4);
  return ship;
}

// All widgets, several times and in different states, on a dark sea.
class Sheet {
 public:
  Sheet(const Kit& kit, const MapSight& sight, bool by_touch) : _kit(kit), _sight(sight), _root(_ui.layer(0)) {
    _root.painter = [](Control& root, engine::Canvas& canvas) {
      canvas.draw_rect({Vec2(0.0f), root.size()}, {0.07f, 0.2f, 0.25f});
    };
    if (by_touch) {
      add_touch_controls();
      return;
    }
    add_bars();
    add_discs();
    add_weapons();
    add_loadouts();
    add_marks();
    add_reticles();
    add_touch_and_ribbons();
    add_maps();
    frame(0.0);
  }

  engine::Ui& ui() { return _ui; }

  void frame(double dt) {
    _now += dt;
    for (const auto& move : _moves) move(_now, dt);
    _ui.frame(dt);
  }

 private:
  template <class T, class... Args>
  T& add(const Vec2& pos, const Vec2& size, Args&&... args) {
    T& widget = _root.make<T>(std::forward<Args>(args)...);
    widget.place(pos, size);
    return widget;
  }
  void caption(const Vec2& pos, std::string_view text) {
    _root.make<engine::Label>(text, _kit.text(MIN_TEXT, C_ROPE)).place(pos);
  }

  void add_bars() {
    caption({24, 16}, "Hull, shield, captain, crews");
    for (int i = 0; i < 5; ++i) {
      const float y = 56.0f + 52.0f * static_cast<float>(i);
      auto& shield = add<ShieldBar>({24, y}, {206, 14}, _kit);
      auto& hull = add<HullBar>({24, y + 18}, {206, 30}, _kit);
      auto& captain = add<MiniBar>({246, y + 6}, {110, 8}, _kit);
      auto& crews = add<StrengthBar>({246, y + 26}, {110, 12}, _kit);
      const double base = std::array{1.0, 0.72, 0.45, 0.16, 0.0}[static_cast<std::size_t>(i)];
      _moves.push_back([&, base, i](double now, double) {
        const double frac = base * (0.97 + 0.03 * std::sin(now)), pulse = 0.5 + 0.5 * std::sin(9.0 * now);
        hull.show({.frac = frac,
                   .ghost = i == 1 ? 0.9 : 0.0,
                   .preview = i == 2 ? 0.7 : -1.0,
                   .pulse = pulse,
                   .flash = i == 3 ? 0.5 : 0.0,
                   .color = condition_color(frac)});
        shield.show({.frac = frac,
                     .ghost = i == 1 ? 0.9 : 0.0,
                     .preview = i == 2 ? 0.7 : -1.0,
                     .pulse = pulse,
                     .crack = i == 3 ? 0.7 : 0.0});
        captain.show({frac, condition_color(frac)});
        crews.show({frac});
      });
    }
  }

  void add_discs() {
    caption({400, 16}, "Medallion, storm, boarding, sails");
    for (int level = 1; level <= 4; ++level) {
      const auto x = 400.0f + 104.0f * static_cast<float>(level - 1);
      auto& medallion = add<Medallion>({x, 56}, {96, 96}, _kit);
      _moves.push_back([&medallion, level](double now, double) {
        medallion.show({level, level == 4 ? 1.0 : std::fmod(0.2 * level + 0.02 * now, 1.0)});
      });
    }
    for (int i = 0; i < 4; ++i) {
      auto& arrow = add<DirArrow>({400.0f + 48.0f * static_cast<float>(i), 166}, {38, 38}, _kit);
      _moves.push_back([&arrow, i](double now, double) {
        arrow.show({.angle = 0.6 * i + 0.1 * now,
                    .color = std::array{C_WARN, C_DANGER_T, C_WARN, C_GOOD}[static_cast<std::size_t>(i)],
                    .check = i == 3});
      });
    }
    add<HaloIcon>({600, 162}, {44, 44}, _kit.icon("storm"), engine::Color{1.28f, 1.16f, 1.42f});
    auto& ring = add<CountRing>({656, 160}, {48, 48}, _kit);
    _moves.push_back([&ring](double now, double) {
      const double left = 10.0 - std::fmod(now + 2.3, 10.0);
      ring.show({static_cast<int>(std::ceil(left)), left / 10.0});
    });
    add<CountRing>({712, 160}, {48, 48}, _kit);
    for (int throttle = -1; throttle <= 3; ++throttle) {
      add<SailGauge>({400.0f + 44.0f * static_cast<float>(throttle + 1), 222}, {32, 30}, _kit).show({throttle});
    }
    add<WeaponDisc>({624, 214}, {40, 40}, WeaponDisc::Kind::CANNON);
    add<WeaponDisc>({672, 214}, {40, 40}, WeaponDisc::Kind::HARPOON);
    add<SideArrow>({716, 220}, {20, 28}, _kit, Side::PORT).show({true});
    add<SideArrow>({740, 220}, {20, 28}, _kit, Side::STARBOARD);
    add<CheckMark>({764, 216}, {28, 28}, _kit).show({true});
    add<CheckMark>({788, 216}, {28, 28}, _kit);
    for (int level = 1; level <= 4; ++level) {
      add<LevelBadge>({400.0f + 34.0f * static_cast<float>(level - 1), 268}, {28, 28}, _kit).show({level});
    }
    auto& legend = _root.make<TierLegend>(_kit, TierLegend::Look{});
    legend.place({552, 264});
  }

  void add_weapons() {
    caption({24, 330}, "Weapon slots");
    for (int level = 0; level <= 4; ++level) {
      for (int state = 0; state < 4; ++state) {
        auto& pip = add<WeaponPip>({24.0f + 40.0f * static_cast<float>(level) + 210.0f * static_cast<float>(state % 2),
                                    366.0f + 52.0f * static_cast<float>(state / 2)},
                                   {30, 40}, _kit);
        _moves.push_back([&pip, level, state](double now, double dt) {
          pip.frame({level, state == 0 ? 1.0 : std::fmod(0.3 * state + 0.17 * level + 0.2 * now, 1.0), state == 3}, dt);
        });
        if (state == 2) pip.pulse(_ui.tweens);
      }
    }
  }

  void add_loadouts() {
    caption({470, 330}, "Loadouts");
    for (int level = 1; level <= 4; ++level) {
      const auto y = 366.0f + 84.0f * static_cast<float>(level - 1);
      auto& weapons = _root.make<WeaponRow>(
          _kit, WeaponRow::Look{.pill = {30.0f, 24.0f}, .gap = 4.0, .icon = 30.0, .height = 32.0, .width = 356.0});
      weapons.place({470, y});
      weapons.show(loadout(level));
      auto& gear = _root.make<GearRow>(_kit, GearRow::Look{.chip = 40.0, .gap = 6.0, .width = 356.0});
      gear.place({470, y + 36});
      gear.show(loadout(level));
      if (level == 3) {
        weapons.pulse({SlotKind::PORT, 1}, _ui.tweens);
        gear.pulse({SlotKind::PLATING, 0}, _ui.tweens);
      }
    }
  }

  void add_marks() {
    caption({24, 490}, "Items, crews, levels");
    for (int level = 0; level <= 4; ++level) {
      const auto x = 24.0f + 64.0f * static_cast<float>(level);
      auto& chip = add<ChipIcon>({x, 526}, {48, 48}, _kit);
      chip.show({.level = level, .icon = _kit.icon("harpoon_l2")});
      if (level == 4) chip.pop(_ui.tweens);
      add<Tile>({x, 586}, {56, 56}, _kit)
          .show(
              {level == 0 ? TileShown::Kind::NEXT : TileShown::Kind::ITEM, std::max(level, 2), _kit.icon("cannon_l3")});
      auto& badge = _root.make<TierBadge>();
      badge.place({x, 652});
      badge.set_level(level);
    }
    add<ChipIcon>({344, 526}, {48, 48}, _kit).show({.icon = _kit.icon("sword"), .plain = true});
    add<Tile>({344, 586}, {56, 56}, _kit);
    auto& pills = _root.make<CrewPills>(_kit);
    pills.place({24, 694});
    pills.show({.guns = {1, 1, 2, 2, 3, 3, 4, 4}});
    for (int i = 0; i < 5; ++i) {
      add<Token>({24.0f + 60.0f * static_cast<float>(i), 724}, {52, 58}, _kit)
          .show({.who = _kit.icon(i == 0 ? "captain" : "crewmate"),
                 .weapon = i == 4 ? nullptr : _kit.icon(i == 1 ? "revolver" : "rifle"),
                 .gun_level = i == 4 ? 0 : i + 1,
                 .health = 1.0 - 0.24 * i,
                 .down = i == 3});
    }
    add<Token>({330, 724}, {62, 48}, _kit)
        .show({.who = _kit.icon("crewmate"), .weapon = _kit.icon("sword"), .armor = _kit.icon("crew_armor")});
    auto& keys = _root.make<engine::Row>(8.0);
    keys.place({24, 800});
    for (const std::string_view key : {"W", "Hold C", "LMB", "Tab"}) keys.make<Keycap>(_kit, key);
    _root.add(make_button(_kit, "Set sail", SIZE_LARGE, 220.0)).place({250, 792});
  }

  void add_touch_and_ribbons() {
    _root.add(make_touch_legend(_kit, {.width = 400.0, .columns = 2})).place({24, 860});
    for (int tone = 0; tone < 6; ++tone) {
      auto& ribbon = add<Control>({850.0f, 590.0f + 80.0f * static_cast<float>(tone)}, {320, 70});
      ribbon.painter = [this, tone](Control& control, engine::Canvas& canvas) {
        draw_ribbon(canvas, _kit, static_cast<Ribbon>(tone), {Vec2(0.0f), control.size()});
        draw_centered(canvas, _kit, control.size() * 0.5f - Vec2(0, 6), "Victory",
                      {.size = SIZE_LARGE, .color = tone == 5 ? level_color(4) : C_CREAM, .face = Face::DISPLAY});
      };
    }
  }

  template <class Shown>
  void add_face(Shown shown) {
    auto& face = _root.make<TouchFace<Shown>>(_kit);
    face.fill_parent();
    face.show(std::move(shown));
  }

  void add_touch_controls() {
    constexpr double POINT = 2.4;
    const auto at = [](float x, float y, double radius, double opacity = 0.7) {
      return ButtonPlace{{x, y}, radius, POINT, 1.0, opacity};
    };
    using Says = FireFaceShown::Says;
    const WeaponsShown loaded{{1, 1.0}, {2, 1.0}, {3, 1.0}, {4, 1.0}}, mixed{{1, 0.3}, {2, 0.8}, {3, 1.0}, {}};
    add_face(FireFaceShown{.place = at(140, 140, 40), .guns = {loaded, mixed}});
    add_face(FireFaceShown{.place = at(400, 140, 40), .heat = 1.0, .side = Side::STARBOARD, .guns = {loaded, loaded}});
    add_face(FireFaceShown{
        .place = at(660, 140, 40), .says = Says::TURN, .turn = 1, .ship_level = 3, .guns = {loaded, mixed}});
    add_face(FireFaceShown{.place = at(920, 140, 40), .says = Says::RELOADING, .wait_s = 2.4, .guns = {mixed, mixed}});
    add_face(FireFaceShown{
        .place = at(1180, 140, 40), .says = Says::NO_GUNS, .guns = {WeaponsShown{{}}, WeaponsShown{{1, 1.0}}}});
    add_face(FireFaceShown{.place = at(1440, 140, 40), .guns = {loaded, loaded}, .refused = true});
    add_face(HarpoonFaceShown{.place = at(140, 400, 30), .launchers = {{1, 1.0}, {2, 0.5}}});
    add_face(HarpoonFaceShown{
        .place = at(360, 400, 30), .catches = true, .beat = 0.4, .launchers = {{3, 1.0}, {4, 1.0, true}}});
    add_face(HarpoonFaceShown{.place = at(580, 400, 30, 1.0), .pressed = true, .launchers = {{2, 1.0}}});
    add_face(SpyFaceShown{at(780, 400, 26), 3});
    add_face(SpyFaceShown{at(940, 400, 26), 3, true});
    add_face(LockFaceShown{at(1100, 400, 26)});
    add_face(LockFaceShown{at(1260, 400, 26), true});
    add_face(PauseFaceShown{at(1400, 400, 17)});
    add_face(CutFaceShown{.place = at(160, 640, 39), .beat = 0.5});
    add_face(CutFaceShown{.place = at(440, 640, 39), .cutting = true, .done = 0.4, .beat = 1.0});
    add_face(SupplyFaceShown{.place = at(680, 640, 18), .kind = Supply::SHIELD_SMALL, .count = 2});
    add_face(SupplyFaceShown{.place = at(820, 640, 18),
                             .action = SupplyAction::REPAIR,
                             .kind = Supply::REPAIR_BIG,
                             .count = 1,
                             .barred = true});
    add_face(SupplyFaceShown{.place = at(960, 640, 18), .kind = Supply::SHIELD_BIG, .count = 1, .used = 0.6});
    add_face(SupplyFaceShown{
        .place = at(1100, 640, 25), .action = SupplyAction::REPAIR, .kind = Supply::REPAIR_SMALL, .count = 12});
    add_face(UpgradeShown{at(1300, 660, 26), 3, 0.4});
    const std::array notches{0.0f, 86.0f, 173.0f, 259.0f, 355.0f};
    for (int i = 0; i < 3; ++i) {
      LeverFaceShown lever{.x = 1500.0 + 180.0 * i, .point = POINT, .opacity = 0.7, .stage = 3 - 2 * i, .knots = 12};
      for (std::size_t notch = 0; notch < 5; ++notch) lever.notches[notch] = 320.0f + notches[notch];
      lever.handle_y = lever.notches[static_cast<std::size_t>(2 * i)];
      lever.words = static_cast<LeverFaceShown::Words>(i);
      lever.capped = i == 1;
      lever.lefty = i == 2;
      add_face(lever);
      add_face(HelmFaceShown{.center = {300.0f + 500.0f * static_cast<float>(i), 900.0f},
                             .half = 139,
                             .radius = 65,
                             .knob = -70.0 + 70.0 * i,
                             .point = POINT,
                             .opacity = 0.7,
                             .rudder = -0.5 + 0.5 * i,
                             .cue = i - 1,
                             .beat = 0.5,
                             .titled = i == 1});
    }
  }

  void add_reticles() {
    for (int i = 0; i < 4; ++i) {
      auto& crosshair = add<Crosshair>(
          {850.0f + 270.0f * static_cast<float>(i % 2), 16.0f + 270.0f * static_cast<float>(i / 2)}, {340, 340}, _kit);
      CrosshairShown shown{.side = i % 2 == 0 ? Side::PORT : Side::STARBOARD,
                           .state = static_cast<CrosshairShown::State>(i % 3),
                           .slots = i + 1};
      for (int cannon = 0; cannon <= i; ++cannon) {
        shown.port.push_back({1.0, 1 + cannon % 4});
        if (cannon > 0) shown.starboard.push_back({1.0, 1 + (cannon + i) % 4});
      }
      if (i == 1) crosshair.mark_blow(2.2);
      _moves.push_back([&crosshair, shown, i](double now, double dt) mutable {
        if (i != 0 && !shown.port.empty()) shown.port[0].ready = std::fmod(0.4 + 0.2 * now, 1.0);
        crosshair.frame(shown, dt);
      });
    }
    auto& safe = add<SafeArrow>({850, 400}, {700, 500}, _kit);
    _moves.push_back([&safe](double now, double) {
      safe.point({.angle = 2.5, .color = C_DANGER_T, .strong = true, .pulse = 0.5 + 0.5 * std::sin(6.0 * now)});
    });
    add<Markers>({1150, 560}, {100, 40}, _kit).show({.points = {Vec2(20, 20), Vec2(60, 30)}});
  }

  void add_maps() {
    auto& minimap = _root.make<Minimap>(_kit, _sight);
    minimap.place({1700, 6});
    auto& chart = _root.make<SeaChart>(_kit, _sight);
    chart.place({1180, 440});
    chart.scale = Vec2(0.66f);
    chart.pivot = Vec2(0.0f);
    chart.match_line.set_text("87 ships left · 2 kills");
    chart.storm_line.set_text("The storm closes in 1:24");
    _moves.push_back([&](double, double) { minimap.map.repaint(); });
  }

  const Kit& _kit;
  const MapSight& _sight;
  engine::Ui _ui;
  Control& _root;
  std::vector<std::function<void(double now, double dt)>> _moves;
  double _now = 0.0;
};

// A match that has gone on for a while, so that the maps have something to show.
struct Sailed {
  Sailed()
      : match({.mode = Mode::BR, .seed = 7, .ships = 100}, models),
        watch(match.sim, match.world, match.storm, match.loot) {
    match.storm.start();
    for (int i = 0; i < 30 * 700; ++i) match.step();
    watch.frame(0.8, 1.0);
  }
  const engine::Files files;
  const Models models = Models::load(files).value();
  Match match;
  MapWatch watch;
};

void measure(std::string_view name, Sheet& sheet, MapWatch& watch) {
  constexpr int WARM_UP = 300, FRAMES = 3000;
  double spent = 0.0;
  long allocated = 0;
  for (int i = -WARM_UP; i < FRAMES; ++i) {
    const long before = allocations;
    const double start = processor_ms();
    watch.frame(0.01 * i, FRAME_S);
    sheet.frame(FRAME_S);
    sheet.ui().drawing();
    if (i < 0) continue;
    spent += processor_ms() - start;
    allocated += allocations - before;
  }
  const engine::CanvasList& drawing = sheet.ui().drawing();
  fmt::print("{}_frame {:.4g} ms\n", name, spent / FRAMES);
  fmt::print("{}_allocations {:.4g} a_frame\n", name, static_cast<double>(allocated) / FRAMES);
  fmt::print("{}_calls {} calls\n", name, drawing.batches.size());
  fmt::print("{}_triangles {} triangles\n", name, drawing.indices.size() / 3);
}

int take_picture(Sheet& sheet, const engine::Files& files, const char* path, int width, int height) {
  const auto display = engine::SdlDisplay::open({.width = width, .height = height, .offscreen = true});
  if (!display) return 1;
  engine::GlRenderer renderer(files, **display);
  sheet.ui().set_window(Vec2(width, height));
  for (int i = 0; i < 20; ++i) sheet.frame(FRAME_S);
  renderer.draw(nullptr, &sheet.ui().drawing());
  return engine::write_png(renderer.picture(), path) ? 0 : 1;
}

int run(std::span<char*> words) {
  Sailed sailed;
  engine::Fonts fonts;
  const Kit kit(sailed.files, fonts);
  Sheet sheet(kit, sailed.watch.sight(), words.size() > 4);
  if (words.size() < 4) {
    measure("hud_all", sheet, sailed.watch);
    return 0;
  }
  return take_picture(sheet, sailed.files, words[1], std::atoi(words[2]), std::atoi(words[3]));
}

}  // namespace
}  // namespace kav

int main(int count, char** words) { return kav::run({words, static_cast<std::size_t>(count)}); }
