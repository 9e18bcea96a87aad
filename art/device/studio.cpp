// Takes a picture of a scene that a short script lays out: which ships stand where, the weather, the light, the camera.
//
//   studio SCRIPT PICTURE.png [WIDTH HEIGHT]   1920 × 1080, if neither this nor the script's "size" says more
//
// With "pictures" in the script it takes so many, one every "apart" seconds: PICTURE_0.png, PICTURE_1.png…
//
// Everything in the script may be left out. Lengths are metres, angles degrees; places are ahead and to starboard of
// the first ship, bearings clockwise from its bow.
//
//   {"mode": "quick", "seed": 7, "seconds": 6, "size": [3840, 2160],
//    "island": 2,              the first ship lies off this one…
//    "off": [60, 20],          …so far from its shore, at this bearing from the middle
//    "bow": 30,                and heads there
//    "inside": 50,             or so far inside the wall of a storm that is closing, and heads out
//    "ships": [{"level": 3, "sail": 2}, {"level": 4, "at": [150, -60], "bow": 200, "plating": 2, "hull": 0.2,
//               "look": "kraken", "rudder": 1}],   1 is hard to starboard
//    "sunk": 2,                the last of them has been lost for so long
//    "fight": 0.4,             they have been firing at each other for so long
//    "board": true,            or the first one has boarded the second
//    "miss": 20,               so far past each other
//    "supply": 1.5,            then used a supply for so long: a ship has "uses": "shield" or "repair"
//    "signs": true,            what only tells a player something is shown, too: light over loot, rings, trails
//    "people": [{"rank": "captain", "look": "kraken", "armor": 2, "weapon": "rifle", "person": 1, "clip": 0, "at": 0.5,
//                "stands": [0, 60, 0], "faces": 180}],   ahead, up and to starboard; of what a `Clip` shows, a moment
//    "storm": true,            its wall stands around them
//    "sun": {"height": 13, "bearing": 20, "color": "ffb066", "energy": 1.6}, "haze": "f2c9a0",
//    "quality": "low",         high, if nothing is said
//    "night": 0.1,             so bright is the sky, by day 1; the sun is the moon, and lanterns shine at the sterns
//    "camera": {"back": 45, "up": 14, "right": 12, "aim": [60, 6, 0], "fov": 50}}   none: the player's own

#include <glm/gtc/matrix_transform.hpp>

#include "engine/device/gl_renderer.h"
#include "engine/device/sdl_display.h"
#include "engine/log.h"
#include "engine/text.h"
#include "game/account/shop.h"
#include "game/stage/show/match_show.h"

namespace {

using engine::Value;
using engine::Vec2;
using engine::Vec3;

engine::Color color(const Value& value, const engine::Color& otherwise) {
  const auto code = engine::color_code(value.text());
  return code ? engine::rgb(*code) : otherwise;
}

double number(const Value& list, std::size_t index, double otherwise = 0.0) {
  return index < list.list().size() ? list.list()[index].real(otherwise) : otherwise;
}

constexpr double FAR_M = 1e5;

Vec2 toward(double yaw) { return {std::sin(yaw), std::cos(yaw)}; }

class Studio {
 public:
  Studio(const Value& script, kav::Match& match, kav::MatchShow& show, const kav::FigureParts& figures)
      : _script(script), _match(match), _show(show), _people(show.scene(), figures) {}

  void lay_out() {
    kav::Ship& first = *_match.sim.player();
    if (_script.has("island")) {
      const auto& islands = _match.world.islands();
      const kav::IslandInfo& island = islands[static_cast<std::size_t>(_script["island"].integer()) % islands.size()];
      const double bearing = engine::radians(number(_script["off"], 1));
      const double away = island.radius + number(_script["off"], 0, 60.0);
      first.teleport(island.pos + toward(bearing) * static_cast<float>(away), engine::radians(_script["bow"].real()));
    }
    if (_script.has("inside")) {
      constexpr double HALF_CLOSED_S = 165.0;
      kav::Storm& storm = _match.storm;
      storm.tick(HALF_CLOSED_S);
      const double out = storm.safe_radius() - _script["inside"].real();
      first.teleport(storm.safe_center() + toward(0.0) * static_cast<float>(out), 0.0);
    }
    const auto& ships = _script["ships"].list();
    for (std::size_t i = 0; i < ships.size() && i < _match.sim.ships().size(); ++i)
      place(_match.sim.ships()[i], ships[i]);
  }

  void run() {
    pass(kav::STEP);  // from now on the match knows what is looked at
    if (_script["board"].boolean()) _match.boarding.start(_match.sim.ships()[0], _match.sim.ships()[1]);
    const double sunk = _script["sunk"].real(), supply = _script["supply"].real();
    const double seconds = _script["seconds"].real(4.0) - sunk;
    const double fight = std::min(_script["fight"].real(), seconds - supply);
    pass(seconds - fight - supply);
    if (fight > 0.0) fire();
    pass(fight);
    if (supply > 0.0) use_supplies();
    pass(supply);
    if (sunk > 0.0) _match.sim.referee.eliminate(*_held.back().ship, nullptr, kav::Cause::SUNK);
    pass(sunk);
  }

  // Sixty frames a second.
  void pass(double seconds) {
    for (_owed += seconds; _owed >= 0.5 * kav::STEP; _owed -= 0.5 * kav::STEP) {
      hold_course();
      _second_frame = !_second_frame;
      if (!_second_frame) _match.step();
      _show.frame(0.5 * kav::STEP, _second_frame ? 0.5 * kav::STEP : 0.0);
      aim();
    }
  }

  // What the match's own sky has set is changed last.
  void light() {
    engine::Scene& scene = _show.scene();
    const kav::Ship& first = *_match.sim.player();
    const Value& sun = _script["sun"];
    if (!sun.is_none()) {
      const double up = engine::radians(sun["height"].real(48.0));
      const Vec2 across = toward(first.yaw() - engine::radians(sun["bearing"].real()));
      scene.sun.toward = {across.x * std::cos(up), std::sin(up), across.y * std::cos(up)};
      scene.sun.color = color(sun["color"], scene.sun.color);
      scene.sun.energy = sun["energy"].real(scene.sun.energy);
      ++scene.sky_revision;
    }
    for (const auto& node : scene.root.children()) {
      const bool is_storm = node->name.starts_with("Storm") || node->name.starts_with("Bolt");
      if (is_storm) node->visible &= _script["storm"].boolean();
      const bool sign = node->name == "LootBeams" || node->name == "UseRings" || node->name == "BallTrails";
      if (sign) node->visible = _script["signs"].boolean();
    }
    if (!_script["storm"].boolean()) {  // nor does it show in the sea
      for (const char* radius : {"storm_radius", "wall_radius"}) scene.shared.set(radius, FAR_M);
    }
    scene.fog.color = color(_script["haze"], scene.fog.color);
    if (_script.has("night")) fall_dark(_script["night"].real());
    gather_people();
  }

 private:
  void gather_people() {
    _people.clear();
    for (const Value& who : _script["people"].list()) {
      kav::FigureMotion motion;
      motion.rest(static_cast<kav::Clip>(who["clip"].integer()));
      motion.frame(who["at"].real(0.5));
      const kav::FigureLook look{
          .rank = who["rank"].text() == "captain" ? kav::Rank::CAPTAIN : kav::Rank::SAILOR,
          .costume = kav::known_look(who["look"].text()),
          .armor = static_cast<int>(who["armor"].integer()),
          .weapon = kav::kind_of(kav::WEAPON_WORDS, who["weapon"].text()).value_or(kav::Weapon::SWORD),
          .person = static_cast<int>(who["person"].integer()),
          .own = who["own"].boolean()};
      const Value& stands = who["stands"];
      const engine::Mat4 place =
          glm::translate(engine::Mat4(1.0f), place_at(number(stands, 0), number(stands, 1), number(stands, 2)));
      const double yaw = _match.sim.player()->yaw() - engine::radians(who["faces"].real());
      _people.add(look, motion, glm::rotate(place, static_cast<float>(yaw), Vec3(0, 1, 0)));
    }
  }

  // Metres from the first ship.
  Vec3 place_at(double ahead, double up, double starboard) const {
    const kav::Ship& first = *_match.sim.player();
    const Vec2 place =
        first.pos2() + first.heading() * static_cast<float>(ahead) - first.port_beam() * static_cast<float>(starboard);
    return {place.x, up, place.y};
  }

  // In place of the match's own camera. Effects that nobody would see are left out.
  void aim() {
    engine::Scene& scene = _show.scene();
    const Value& camera = _script["camera"];
    if (camera.is_none()) return;
    scene.camera.pos = place_at(-camera["back"].real(45.0), camera["up"].real(14.0), camera["right"].real());
    const Vec3 aim = place_at(number(camera["aim"], 0, 60.0), number(camera["aim"], 1, 6.0), number(camera["aim"], 2));
    scene.camera.forward = engine::normalized(aim - scene.camera.pos);
    scene.camera.up = {0.0f, 1.0f, 0.0f};
    scene.camera.shift = Vec2(0.0f);
    scene.camera.fov_deg = camera["fov"].real(50.0);
    _show.fx().particles().frame(0.0);  // sprites turn to the camera
    _show.fx().governor().begin_frame(scene.camera, 0);
  }

  void fall_dark(double brightness) {
    engine::Scene& scene = _show.scene();
    scene.sky_energy = scene.ambient_energy = brightness;
    scene.fog.aerial = 0.0;  // the far sea would take on the day's sky
    for (const Held& held : _held) {
      if (scene.lamps.room() == 0) break;
      const double aft = 0.5 * held.ship->hull_length();
      const Vec2 stern = held.ship->pos2() - held.ship->heading() * static_cast<float>(aft);
      scene.lamps.push_back({.pos = {stern.x, 0.3 * aft + 2.0, stern.y},
                             .reach = aft + 8.0,
                             .color = engine::rgb(0xffa040),
                             .energy = 2.0});
    }
  }

  void place(kav::Ship& ship, const Value& how) {
    const kav::Ship& first = *_match.sim.player();
    if (how.has("at")) {
      const Vec3 to = place_at(number(how["at"], 0), 0.0, number(how["at"], 1));
      ship.teleport(engine::flat(to), first.yaw() - engine::radians(how["bow"].real()));
    }
    const int level = kav::clamp_level(static_cast<int>(how["level"].integer(1)));
    kav::ShipState& state = ship.state;
    state.level = level;
    const std::string& look = how["look"].text();
    state.looks = kav::look_bytes({look, look, look});
    state.hull_max = kav::at_level(kav::SHIP_LEVELS, level).hull_hp;
    state.hull_hp = how["hull"].real(1.0) * state.hull_max;
    state.plating = static_cast<int>(how["plating"].integer());
    state.spyglass = static_cast<int>(how["spyglass"].integer());
    state.shield_max = kav::Rules::shield_max_for(level);
    state.shield = how["shield"].real() * state.shield_max;
    state.supplies.fill(1);
    for (auto* cannons : {&state.cannons_port, &state.cannons_starboard}) {
      cannons->clear();
      for (int i = 0; i < kav::at_level(kav::SHIP_LEVELS, level).cannons_per_side; ++i)
        cannons->push_back({.level = level});
    }
    state.crew.clear();
    for (int i = 0; i < kav::at_level(kav::SHIP_LEVELS, level).crew; ++i) {
      state.crew.push_back({.hp = kav::DECK.crew_hp, .weapon = static_cast<kav::Weapon>(i % level)});
    }
    state.crew_armor = state.captain_armor = level - 1;
    ship.refresh();
    _held.push_back({&ship, static_cast<int>(how["sail"].integer(2)), how["rudder"].real()});
  }

  void use_supplies() {
    const auto& ships = _script["ships"].list();
    for (std::size_t i = 0; i < ships.size(); ++i) {
      const auto action = kav::kind_of(kav::SUPPLY_ACTION_WORDS, ships[i]["uses"].text());
      if (action) _match.sim.use_supply(_match.sim.ships()[i], *action);
    }
  }

  void hold_course() {
    for (const auto& [ship, sail, rudder] : _held) {
      ship->throttle = sail;
      ship->rudder = rudder;
    }
  }

  void fire() {
    for (const auto& held : _held) {
      for (const auto& other : _held) {
        if (held.ship == other.ship) continue;
        for (const kav::Side side : {kav::Side::PORT, kav::Side::STARBOARD}) {
          const Vec2 past = held.ship->heading() * static_cast<float>(_script["miss"].real());
          _match.combat.fire_broadside(*held.ship, side, other.ship->position() + engine::on_sea(past),
                                       _script.has("miss") ? nullptr : other.ship, 0.0);
        }
      }
    }
  }

  struct Held {
    kav::Ship* ship;
    int sail;
    double rudder;
  };
  const Value& _script;
  kav::Match& _match;
  kav::MatchShow& _show;
  kav::Figures _people;
  std::vector<Held> _held;
  double _owed = 0.0;  // s, too short for a frame
  bool _second_frame = false;
};

}  // namespace

int main(int argc, char** argv) {
  if (argc != 3 && argc != 5) return engine::log_error("studio SCRIPT PICTURE.png [WIDTH HEIGHT]"), 1;
  const engine::Files files;
  const auto script = files.read_json(argv[1]);
  if (!script) return engine::log_error("{}: {}", argv[1], script.error()), 1;
  const auto pixels = [&](std::size_t side, double otherwise) {
    const double scripted = number((*script)["size"], side, otherwise);
    return std::max(1, argc == 5 ? std::atoi(argv[3 + side]) : static_cast<int>(scripted));
  };
  const auto display =
      engine::SdlDisplay::open({.width = pixels(0, 1920), .height = pixels(1, 1080), .offscreen = true});
  if (!display) return engine::log_error("{}", display.error()), 1;

  const kav::Models models = kav::Models::load(files).value();
  engine::Fonts fonts;
  const kav::MatchAssets assets(files, models, fonts);
  engine::GlRenderer renderer(files, **display);
  engine::Actions actions = kav::default_actions();
  engine::Ui ui;
  const kav::Mode mode = kav::kind_of(kav::MODE_WORDS, (*script)["mode"].text("quick")).value_or(kav::Mode::QUICK);
  kav::Match match({.mode = mode,
                    .seed = static_cast<std::uint64_t>((*script)["seed"].integer(7)),
                    .ships = kav::mode_row(mode).ships},
                   models);
  kav::DirectOrders orders(match.sim, match.combat, *match.sim.player());
  const kav::Tier tier =
      kav::kind_of<kav::Tier>(kav::TIER_WORDS, (*script)["quality"].text()).value_or(kav::Tier::HIGH);
  kav::MatchShow show(match, orders, assets, kav::profile_for(tier, false), actions, **display, ui);
  if ((*script)["storm"].boolean()) match.storm.start();

  Studio studio(*script, match, show, assets.crews.figures);
  studio.lay_out();
  studio.run();
  renderer.prepare(show.scene());
  const auto take_picture = [&](const std::string& path) {
    studio.light();
    renderer.draw(show.scene());
    return engine::write_png(renderer.picture(), path);
  };
  const std::string path = argv[2];
  if (!script->has("pictures")) return take_picture(path) ? 0 : 1;
  for (int i = 0; i < (*script)["pictures"].integer(); ++i) {
    if (!take_picture(fmt::format("{}_{}.png", path.substr(0, path.rfind('.')), i))) return 1;
    studio.pass((*script)["apart"].real(0.05));
  }
  return 0;
}
