#include "engine/show/ui/tween.h"

namespace engine {

double along(Curve curve, double t) {
  switch (curve) {
    case Curve::LINEAR:
      return t;
    case Curve::SINE_IN:
      return 1.0 - std::cos(t * PI / 2.0);
    case Curve::SINE_IN_OUT:
      return 0.5 - 0.5 * std::cos(t * PI);
    case Curve::QUAD_IN:
      return t * t;
    case Curve::QUAD_OUT:
      return t * (2.0 - t);
    case Curve::CUBIC_OUT:
      return 1.0 + (t - 1.0) * (t - 1.0) * (t - 1.0);
    case Curve::BACK_OUT:
      return 1.0 + (t - 1.0) * (t - 1.0) * (2.70158 * (t - 1.0) + 1.70158);
  }
  return t;
}

namespace {

double read(const Control& control, Property property) {
  switch (property) {
    case Property::SHIFT_X:
      return control.shift.x;
    case Property::SHIFT_Y:
      return control.shift.y;
    case Property::SCALE:
    case Property::SCALE_X:
      return control.scale.x;
    case Property::SCALE_Y:
      return control.scale.y;
    case Property::TURN:
      return control.turn;
    case Property::ALPHA:
      return control.modulate.a;
    case Property::SELF_ALPHA:
      return control.self_modulate.a;
  }
  return 0.0;
}

void write_property(Control& control, Property property, double value) {
  const float number = static_cast<float>(value);
  switch (property) {
    case Property::SHIFT_X:
      control.shift.x = number;
      break;
    case Property::SHIFT_Y:
      control.shift.y = number;
      break;
    case Property::SCALE:
      control.scale = Vec2(number);
      break;
    case Property::SCALE_X:
      control.scale.x = number;
      break;
    case Property::SCALE_Y:
      control.scale.y = number;
      break;
    case Property::TURN:
      control.turn = value;
      break;
    case Property::ALPHA:
      control.modulate.a = number;
      break;
    case Property::SELF_ALPHA:
      control.self_modulate.a = number;
      break;
  }
}

}  // namespace

Tween& Tween::from(Property property, double value) { return to(property, value, 0.0); }

Tween& Tween::to(Property property, double value, double seconds, Curve curve) {
  return add({.target = {property, {}}, .to = value, .seconds = seconds, .curve = curve});
}

Tween& Tween::count(std::string_view name, double from, double to, double seconds, Curve curve,
                    std::function<void(double)> set) {
  return add({.target = {{}, std::string(name)},
              .start = from,
              .to = to,
              .seconds = seconds,
              .curve = curve,
              .set = std::move(set)});
}

Tween& Tween::wait(double seconds) { return add({.seconds = seconds}); }

Tween& Tween::then(std::function<void()> call) { return add({.call = std::move(call)}); }

Tween& Tween::beside() {
  _next_beside = true;
  return *this;
}

Tween& Tween::forever() {
  if (!_control) return *this;
  if (!_all.motion) {
    for (auto step = _steps.rbegin(); step != _steps.rend(); ++step) {
      if (step->seconds > 0.0) write(*step, step->start);
    }
    return *this;
  }
  _forever = std::ranges::any_of(_steps, [](const Step& step) { return step.seconds > 0.0; });
  for (const Step& step : _steps) _all.take(*_control.get(), step.target, this);  // now from endless ones, too
  return *this;
}

Tween& Tween::add(Step step) {
  step.beside = std::exchange(_next_beside, false);
  if (!_control) return *this;
  _all.take(*_control.get(), step.target, this);
  _steps.push_back(std::move(step));
  // What begins by setting something sets it now: no frame may show how it was.
  const bool sets_first = _at + 1 == _steps.size() && _steps.back().seconds <= 0.0 && !_steps.back().call;
  if (sets_first || !_all.motion) {
    _at = _steps.size();
    run(_steps.back(), INF);
  }
  return *this;
}

void Tween::frame(double dt) {
  if (std::exchange(_seen, true)) _seconds += dt;
  while (!_over && _control) {
    if (_at == _steps.size()) {
      _over = !_forever;
      if (_over) return;
      _at = 0;
      for (Step& step : _steps) step.begun = step.done = false;
    }
    double length = 0.0;
    std::size_t end = _at;
    do {
      run(_steps[end], _seconds);
      length = std::max(length, _steps[end].seconds);
    } while (++end < _steps.size() && _steps[end].beside);
    if (_seconds < length) return;
    _seconds -= length;
    _at = end;
  }
}

void Tween::run(Step& step, double seconds) {
  if (step.done || _over || !_control) return;
  if (!std::exchange(step.begun, true) && step.target.property) {
    step.start = read(*_control.get(), *step.target.property);
  }
  step.done = seconds >= step.seconds;
  if (step.call) return step.call();
  if (step.taken || (_forever && _all.yields(*this, step.target))) return;
  write(step, step.done ? step.to : lerp(step.start, step.to, along(step.curve, seconds / step.seconds)));
}

void Tween::write(const Step& step, double value) {
  if (step.target.property) write_property(*_control.get(), *step.target.property, value);
  if (step.set) step.set(value);
}

void Tween::lose(const Target& target) {
  bool goes_on = false;
  for (Step& step : _steps) {
    step.taken |= step.target == target;
    goes_on |= (_forever || !step.done) && !step.taken && (step.call || step.target != Target());
  }
  _over |= !goes_on;
}

bool Tween::changes(const Target& target) const {
  return !_over && std::any_of(_steps.begin(), _steps.end(), [&](const Step& step) {
    return step.target == target && !step.taken && (_forever || !step.done);
  });
}

Tween& Tweens::start(Control& control) { return *_tweens.emplace_back(std::make_unique<Tween>(*this, control)); }

bool Tweens::running(const Control& control) const {
  return std::any_of(_tweens.begin(), _tweens.end(),
                     [&](const auto& tween) { return !tween->_over && tween->_control.get() == &control; });
}

bool Tweens::running() const {
  return std::any_of(_tweens.begin(), _tweens.end(),
                     [](const auto& tween) { return !tween->_over && !tween->_forever; });
}

void Tweens::frame(double dt) {
  const std::size_t count = _tweens.size();  // those that begin meanwhile have their first frame next time
  for (std::size_t i = 0; i < count; ++i) _tweens[i]->frame(dt);
  std::erase_if(_tweens, [](const auto& tween) { return tween->_over || !tween->_control; });
}

void Tweens::take(const Control& control, const Tween::Target& target, const Tween* taker) {
  if (target == Tween::Target()) return;
  for (const auto& tween : _tweens) {
    if (tween.get() == taker || tween->_control.get() != &control) continue;
    if (!taker || !tween->_forever || taker->_forever) tween->lose(target);
  }
}

bool Tweens::yields(const Tween& endless, const Tween::Target& target) const {
  for (auto tween = _tweens.rbegin(); tween->get() != &endless; ++tween) {
    if ((*tween)->_control.get() == endless._control.get() && (*tween)->changes(target)) return true;
  }
  return false;
}

}  // namespace engine
