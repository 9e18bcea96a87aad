#include "game/controls/show/touch_layout.h"

#include "game/ui_kits/show/palette.h"

namespace kav {
namespace {

using engine::Rect, engine::Vec2;

constexpr double OTHER_SCREEN = 2.0;  // window pixels to a point
constexpr double TABLET_PT = 600.0;   // least height or width of a tablet
constexpr double TEXT_PT = 11.5;      // of the smallest text beside the controls
constexpr double MOST_SCALE = 1.4;

// No screen hides more of a side than this; who says so has mistaken himself, and could reach nothing.
constexpr float MOST_HIDDEN = 0.25f;
constexpr double BELOW_PT = 16.0;   // where a swipe belongs to the system
constexpr double BESIDE_PT = 48.0;  // a phone's edges lie in the palms

constexpr double CORNER_PT = 144.0;                             // down to which readouts stand in a phone's corners
constexpr double EDGE_PT = 2.0;                                 // that the controls keep from the room's edges
constexpr double HELM_TITLE_PT = 23.0;                          // from the wheel down to the end of its title
constexpr double LEVER_ABOVE_PT = 15.0, LEVER_BELOW_PT = 24.0;  // beyond its first and last notch

// In points, which the player's size of buttons scales but where it says otherwise.
struct Plan {
  struct Spot {
    Vec2 from_fire;
    double diameter, reach;  // as it is drawn, as a finger finds it
  };
  Vec2 fire;                                  // from the lower right corner; in any size
  std::array<Spot, TOUCH_BUTTONS - 1> spots;  // all but PAUSE
  double pause;                               // from the upper left corner, both ways; in any size
  double lever;                               // from the left edge
  std::array<double, 5> notches;              // above the lower edge
  Vec2 helm;                                  // from the lower left corner
  double helm_half, helm_radius;
  float zone_right, zone_top;  // as shares of the canvas
};

constexpr Plan PHONE{.fire = {54.0f, 50.0f},
                     .spots = {{{{0.0f, 0.0f}, 80.0, 96.0},
                                {{-82.0f, 0.0f}, 60.0, 76.0},
                                {{-48.0f, -61.0f}, 52.0, 60.0},
                                {{21.0f, -75.0f}, 52.0, 60.0},
                                {{-23.0f, -92.0f}, 78.0, 88.0},
                                {{-50.0f, -126.0f}, 36.0, 56.0},
                                {{10.0f, -138.0f}, 36.0, 56.0}}},
                     .pause = 27.0,
                     .lever = 30.0,
                     .notches = {178.0, 142.0, 106.0, 70.0, 30.0},
                     .helm = {158.0f, 42.0f},
                     .helm_half = 58.0,
                     .helm_radius = 27.0,
                     .zone_right = 0.42f,
                     .zone_top = 0.46f};

constexpr Plan TABLET{.fire = {92.0f, 112.0f},
                      .spots = {{{{0.0f, 0.0f}, 92.0, 108.0},
                                 {{-91.0f, 0.0f}, 66.0, 80.0},
                                 {{-53.0f, -68.0f}, 56.0, 64.0},
                                 {{24.0f, -83.0f}, 56.0, 64.0},
                                 {{-25.0f, -101.0f}, 84.0, 96.0},
                                 {{-56.0f, -140.0f}, 50.0, 64.0},
                                 {{12.0f, -152.0f}, 50.0, 64.0}}},
                      .pause = 33.0,
                      .lever = 52.0,
                      .notches = {250.0, 210.0, 170.0, 130.0, 86.0},
                      .helm = {196.0f, 98.0f},
                      .helm_half = 66.0,
                      .helm_radius = 31.0,
                      .zone_right = 0.4f,
                      .zone_top = 0.6f};

Rect around(const Vec2& center, double radius) { return Rect{center, Vec2(0.0f)}.grown(radius); }

// On the canvas, for a right-handed player. `room` is what the thumbs can reach.
class Planner {
 public:
  Planner(TouchLayout& to, const Vec2& canvas, const Rect& room)
      : _to(to),
        _plan(to.screen.kind == ScreenLayout::Kind::TABLET ? TABLET : PHONE),
        _canvas(canvas),
        _room(room),
        _point(static_cast<float>(to.screen.point)),
        _sized(static_cast<float>(to.size * to.screen.point)) {}

  void place_buttons() {
    const Vec2 fire = _room.end() - _plan.fire * _point;
    Rect cluster = around(fire, (_plan.spots[0].diameter / 2.0 + 9.0) * _sized);  // with the ring of its cannons
    for (std::size_t i = 0; i < _plan.spots.size(); ++i) {
      const Plan::Spot& spot = _plan.spots[i];
      TouchLayout::Button& button = _to.buttons[i];
      // The supplies lie highest: larger ones would reach what stands in a phone's upper corner.
      const bool has_room = i < index_of(TouchPart::SHIELD) || _to.screen.kind == ScreenLayout::Kind::TABLET;
      const float by = has_room ? _sized : std::min(_sized, _point);
      button = {fire + spot.from_fire * by, static_cast<float>(spot.diameter) * by / 2.0f,
                static_cast<float>(spot.reach) * by / 2.0f};
      cluster = cluster.with(around(button.center, button.reach));
    }
    const Vec2 past = glm::max(cluster.end() - (_room.end() - static_cast<float>(EDGE_PT) * _point), Vec2(0.0f));
    for (TouchLayout::Button& button : _to.buttons) button.center -= past;
    // In the corner itself, where no palm lies.
    const Vec2 corner = _to.screen.covered.start();
    _to.buttons[index_of(TouchPart::PAUSE)] = {corner + static_cast<float>(_plan.pause) * _point, 17.0f * _point,
                                               22.0f * _point};
  }

  void place_lever() {
    constexpr float LEFT = 26.0f, RIGHT = 40.0f;  // the words stand there
    auto& lever = _to.lever;
    lever.x = _room.pos.x + static_cast<float>(_plan.lever) * _sized;
    // A larger one would reach what stands in the upper corner of the smallest phones.
    const float most = _room.size.y - static_cast<float>(CORNER_PT + LEVER_ABOVE_PT) * _point;
    const float by = std::min(_sized, most / static_cast<float>(_plan.notches.front()));
    for (std::size_t i = 0; i < lever.notches.size(); ++i) {
      lever.notches[i] = _room.end().y - static_cast<float>(_plan.notches[i]) * by;
    }
    const float top = lever.notches.front() - static_cast<float>(LEVER_ABOVE_PT) * _point;
    const float bottom = std::min(lever.notches.back() + static_cast<float>(LEVER_BELOW_PT) * _point, _room.end().y);
    lever.column = {{lever.x - LEFT * _sized, top}, {(LEFT + RIGHT) * _sized, bottom - top}};
    lever.handle = Vec2(46.0f, 24.0f) * _sized;
  }

  void place_helm() {
    auto& helm = _to.helm;
    helm.half = static_cast<float>(_plan.helm_half) * _sized;
    helm.radius = static_cast<float>(_plan.helm_radius) * _sized;
    helm.rest = Vec2(_room.pos.x, _room.end().y) + _plan.helm * Vec2(1.0f, -1.0f) * _sized;
    const float lowest = _room.end().y - static_cast<float>(EDGE_PT + HELM_TITLE_PT) * _point - helm.radius;
    helm.rest.y = std::min(helm.rest.y, lowest);
    const Vec2 from(_to.lever.column.end().x + 2.0f * _point, _plan.zone_top * _canvas.y);
    helm.zone = {from, glm::max(Vec2(_plan.zone_right * _canvas.x, _room.end().y) - from, Vec2(1.0f))};
  }

 private:
  TouchLayout& _to;
  const Plan& _plan;
  const Vec2 _canvas;
  const Rect _room;
  const float _point, _sized;  // px of a point; of one that grows with the player's size of buttons
};

void mirror(TouchLayout& layout, float width) {
  const auto turn = [width](Rect& rect) { rect.pos.x = width - rect.end().x; };
  for (std::size_t i = 0; i < TOUCH_BUTTONS; ++i) {
    if (i == index_of(TouchPart::PAUSE)) continue;
    layout.buttons[i].center.x = width - layout.buttons[i].center.x;
  }
  layout.lever.x = width - layout.lever.x;
  turn(layout.lever.column);
  layout.helm.rest.x = width - layout.helm.rest.x;
  turn(layout.helm.zone);
}

double size_factor(TouchSettings::Size size) {
  constexpr engine::ByKind<TouchSettings::Size, double> FACTORS{0.85, 1.0, 1.2};
  return FACTORS[size];
}

}  // namespace

ScreenLayout touch_screen(const LaunchOptions& options, const engine::Platform& platform, const Vec2& canvas,
                          double stretch) {
  const Vec2 window = canvas * static_cast<float>(stretch);
  double per_point = OTHER_SCREEN;  // in window pixels, as what is hidden
  std::array<double, 4> hidden{};
  if (const Handheld* const played = played_as(options)) {
    per_point = window.x / played->width_pt;
    hidden = played->hidden_pt;
    for (double& side : hidden) side *= per_point;
  } else if (const auto own = platform.handheld_screen()) {
    if (own->pixels_per_point > 0.0) per_point = own->pixels_per_point;
    hidden = own->hidden;
  }
  if (options.safe) {
    for (std::size_t side = 0; side < hidden.size(); ++side) hidden[side] = (*options.safe)[side] * per_point;
  }

  ScreenLayout screen;
  screen.kind =
      std::min(window.x, window.y) / per_point >= TABLET_PT ? ScreenLayout::Kind::TABLET : ScreenLayout::Kind::PHONE;
  screen.point = per_point / stretch;
  screen.scale = engine::clamp(screen.point * TEXT_PT / MIN_TEXT, 1.0, MOST_SCALE);
  const auto covered = [&](double pixels, float of) {
    return engine::clamp(static_cast<float>(pixels / stretch), 0.0f, MOST_HIDDEN * of);
  };
  // The same on both sides, or everything would jump when the device is turned around.
  const float beside = covered(std::max(hidden[0], hidden[2]), canvas.x);
  screen.covered = {beside, covered(hidden[1], canvas.y), beside,
                    covered(std::max(hidden[3], BELOW_PT * per_point), canvas.y)};
  return screen;
}

TouchLayout lay_out_touch(const ScreenLayout& screen, const Vec2& canvas, TouchSettings::Size size, bool lefty) {
  TouchLayout layout{.screen = screen, .lefty = lefty, .size = size_factor(size)};
  engine::Sides covered = screen.covered;
  if (screen.kind == ScreenLayout::Kind::PHONE) {
    covered.left = covered.right = std::max(covered.left, static_cast<float>(BESIDE_PT * screen.point));
  }
  Planner planner(layout, canvas, {covered.start(), canvas - covered.sum()});
  planner.place_buttons();
  planner.place_lever();
  planner.place_helm();
  if (lefty) mirror(layout, canvas.x);

  auto& controls = layout.screen.controls;
  controls.clear();
  for (const TouchLayout::Button& button : layout.buttons) controls.push_back(around(button.center, button.reach));
  controls.push_back(layout.lever.column);
  const Vec2 track(layout.helm.half, layout.helm.radius);
  controls.push_back({layout.helm.rest - track, track * 2.0f});
  return layout;
}

}  // namespace kav
