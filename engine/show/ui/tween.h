// Changes that take time: a panel slides in, a number counts up, a button springs back.
//
//   tweens.start(card).to(Property::SHIFT_Y, 0.0, 0.25, Curve::CUBIC_OUT).then([&] { ... });
//
// Steps follow one another; `beside()` lets the next one run along with the last. A tween ends with its control. One
// that changes a property takes it over from older ones, whose other steps go on.
//
// Tweens are turned with the clock that counts for them: menus with real time, a match's readouts with its own. With
// `motion` off everything takes its end at once, and follow-ups run at once.
#pragma once

#include "engine/show/ui/control.h"

namespace engine {

enum class Curve { LINEAR, SINE_IN, SINE_IN_OUT, QUAD_IN, QUAD_OUT, CUBIC_OUT, BACK_OUT };  // the last overshoots
double along(Curve curve, double t);

enum class Property { SHIFT_X, SHIFT_Y, SCALE, SQUEEZE_X, SQUEEZE_Y, TURN, ALPHA, SELF_ALPHA, BRIGHTNESS, VALUE };

class Tween {
 public:
  Tween& from(Property property, double value);  // at once, as the next step begins
  Tween& to(Property property, double value, double seconds, Curve curve = Curve::LINEAR);
  // Any number; each gets its own name, so that a newer count replaces an older one.
  Tween& count(std::string_view name, double from, double to, double seconds, Curve curve,
               std::function<void(double)> set);
  Tween& wait(double seconds);
  Tween& then(std::function<void()> call);
  Tween& beside();
  Tween& forever();  // begins again after its last step

 private:
  friend class Tweens;
  struct Step {
    std::string name;  // of a count
    Property property = Property::VALUE;
    std::optional<double> from;
    double to = 0.0, seconds = 0.0;
    Curve curve = Curve::LINEAR;
    std::function<void(double)> set;
    std::function<void()> call;
    bool beside = false;
    double t = -1.0;  // negative until it begins
  };
  Handle<> _control;
  std::vector<Step> _steps;
  std::size_t _at = 0;
  bool _forever = false;
};

class Tweens {
 public:
  bool motion = true;

  Tween& start(Control& control);  // good until the next frame()
  void stop(Control& control);     // where it stands
  void stop(Control& control, Property property);
  void stop(Control& control, std::string_view count_name);
  bool running(const Control& control) const;
  void frame(double dt);

 private:
  std::vector<std::unique_ptr<Tween>> _tweens;
};

}  // namespace engine
