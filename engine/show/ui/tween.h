// Changes that take time: a panel slides in, a number counts up, a button springs back.
//
//   tweens.start(card).from(Property::SHIFT_Y, 40.0).to(Property::SHIFT_Y, 0.0, 0.25, Curve::CUBIC_OUT).then(greet);
//
// Steps follow one another; `beside()` lets the next one run along with the last. The next frame still shows how it
// begins, however long it took. A tween ends with its control. One that changes a property takes it over from older
// ones, whose other steps go on; an endless one only yields meanwhile.
//
// Tweens are turned with the clock that counts for them: menus with real time, a match's readouts with its own. With
// `motion` off everything takes its end at once, and follow-ups run at once; what is endless leaves things as they
// were.
#pragma once

#include "engine/show/ui/control.h"

namespace engine {

enum class Curve : std::uint8_t { LINEAR, SINE_IN, SINE_IN_OUT, QUAD_IN, QUAD_OUT, CUBIC_OUT, BACK_OUT };
double along(Curve curve, double t);  // BACK_OUT overshoots

enum class Property : std::uint8_t { SHIFT_X, SHIFT_Y, SCALE, SCALE_X, SCALE_Y, TURN, ALPHA, SELF_ALPHA };

class Tweens;

class Tween {
 public:
  Tween(Tweens& all, Control& control) : _all(all), _control(control) {}

  Tween& from(Property property, double value);
  Tween& to(Property property, double value, double seconds, Curve curve = Curve::LINEAR);
  // Any number. A newer count of the same name takes it over.
  Tween& count(std::string_view name, double from, double to, double seconds, Curve curve,
               std::function<void(double)> set);
  Tween& wait(double seconds);
  Tween& then(std::function<void()> call);
  Tween& beside();
  Tween& forever();  // begins again after its last step

 private:
  friend class Tweens;
  struct Target {  // what a step changes
    std::optional<Property> property;
    std::string count;  // its name
    bool operator==(const Target&) const = default;
  };
  struct Step {
    Target target;  // neither: it waits or calls
    double start = 0.0, to = 0.0, seconds = 0.0;
    Curve curve = Curve::LINEAR;
    std::function<void(double)> set;  // of a count
    std::function<void()> call;
    bool beside = false;  // runs along with the one before
    bool begun = false, done = false;
    bool taken = false;  // by a newer tween
  };
  Tween& add(Step step);
  void frame(double dt);
  void run(Step& step, double seconds);
  void write(const Step& step, double value);
  void lose(const Target& target);
  bool changes(const Target& target) const;  // now or later

  Tweens& _all;
  const Handle<> _control;
  std::vector<Step> _steps;
  std::size_t _at = 0;    // the first of the steps that run now…
  double _seconds = 0.0;  // …and for how long they have
  bool _next_beside = false, _seen = false, _forever = false, _over = false;
};

class Tweens {
 public:
  bool motion = true;  // for those that start from now on

  Tween& start(Control& control);  // good until the next frame()
  // What has begun stays where it is.
  void stop(const Control& control, Property property) { take(control, {property, {}}, nullptr); }
  void stop(const Control& control, std::string_view count) { take(control, {{}, std::string(count)}, nullptr); }
  bool running(const Control& control) const;
  bool running() const;  // any that will end
  void frame(double dt);

 private:
  friend class Tween;
  void take(const Control& control, const Tween::Target& target, const Tween* taker);
  bool yields(const Tween& endless, const Tween::Target& target) const;  // to a newer one

  std::vector<std::unique_ptr<Tween>> _tweens;  // newer ones last
};

}  // namespace engine
