/*
 * Starts tweens on the controls it is given and returns at once; the Ui plays them afterwards.
 * Whatever must follow an animation is chained to a tween of its own, on the control whose life it
 * depends on. unlock_ready() and unlock() belong together: the first sets the state from which the
 * second begins.
 */
#include "game/ui_kits/show/sg_motion.h"

namespace kav {

using engine::Control;
using engine::Curve;
using engine::Property;
using engine::Ui;

namespace {

constexpr double RISE = 0.18, STAGGER = 0.03, STAGGERS = 0.07;  // s; the last: of all groups together
constexpr double RISE_FROM = 16.0;                              // pt
constexpr double FALL = 0.12;
constexpr double SMALL_BADGE = 0.6;

}  // namespace

void rise(Ui& ui, const SG& sg, const std::vector<Group>& groups, Control* box) {
  const double gaps = std::max(static_cast<double>(groups.size()) - 1.0, 0.0);
  // Three groups start 0.03 s apart; six share the 0.07 s and start 0.014 s apart. A single group
  // has no gap, so nothing is divided by 0.
  const double stagger = gaps > 0.0 ? std::min(STAGGER, STAGGERS / gaps) : 0.0;
  for (std::size_t i = 0; i < groups.size(); ++i) {
    for (Control* control : groups[i]) {
      ui.tweens.start(*control)
          .from(Property::ALPHA, 0.0)
          .from(Property::SHIFT_Y, sg.whole(RISE_FROM))
          .wait(stagger * static_cast<double>(i))
          .to(Property::SHIFT_Y, 0.0, RISE, Curve::CUBIC_OUT)
          .beside()
          .to(Property::ALPHA, 1.0, RISE, Curve::CUBIC_OUT);
    }
  }
  if (!box || groups.empty()) return;
  box->set_interactive(false);
  // The last group starts after all gaps and takes RISE: with six groups input returns after 0.07
  // + 0.18 = 0.25 s. Without groups the box is left as it was.
  ui.tweens.start(*box).wait(stagger * gaps + RISE).then([box] { box->set_interactive(true); });
}

void fall(Ui& ui, const Group& controls, Control& owner, std::function<void()> then) {
  for (Control* control : controls) ui.tweens.start(*control).to(Property::ALPHA, 0.0, FALL);
  ui.tweens.start(owner).wait(controls.empty() ? 0.0 : FALL).then(std::move(then));
}

void pop(Ui& ui, Control& card, Control* scrim) {
  ui.tweens.start(card).from(Property::SCALE, 0.92).to(Property::SCALE, 1.0, 0.16, Curve::BACK_OUT);
  if (scrim) ui.tweens.start(*scrim).from(Property::ALPHA, 0.0).to(Property::ALPHA, 1.0, 0.12);
}

void slam(Ui& ui, Control& control) {
  ui.tweens.start(control).from(Property::SCALE, 1.4).to(Property::SCALE, 1.0, 0.2, Curve::CUBIC_OUT);
}

void breathe(Ui& ui, Control& glow) {
  glow.modulate.a = 1.0f;  // and not the first step of each round, or it would jump
  ui.tweens.start(glow)
      .to(Property::ALPHA, 1.2, 1.0, Curve::SINE_IN_OUT)
      .to(Property::ALPHA, 0.8, 1.0, Curve::SINE_IN_OUT)
      .forever();
}

void unlock_ready(Ui& ui, Control& badge, Control* tag) {
  // Without motion the badge keeps its full size and its tag, as nothing is going to grow.
  if (!ui.tweens.motion) return;
  badge.scale = engine::Vec2(SMALL_BADGE);
  if (tag) tag->modulate.a = 0.0f;
}

void unlock(Ui& ui, Control& badge, Control* tag) {
  // Starts from the size that unlock_ready() left, so the badge does not jump.
  ui.tweens.start(badge)
      .from(Property::SCALE, SMALL_BADGE)
      .to(Property::SCALE, 1.1, 0.21, Curve::BACK_OUT)
      .to(Property::SCALE, 1.0, 0.14, Curve::SINE_IN_OUT);
  // The badge is done after 0.21 + 0.14 = 0.35 s, and the tag follows 0.1 s later.
  if (tag) ui.tweens.start(*tag).from(Property::ALPHA, 0.0).wait(0.45).to(Property::ALPHA, 1.0, 0.06);
}

void count_to(Ui& ui, engine::Label& label, std::int64_t from, std::int64_t to, double seconds, std::string prefix) {
  // Holds the label by reference, which is why the count is started on that same label. Steps in
  // between are rounded, so only whole numbers show.
  const auto write = [&label, prefix = std::move(prefix)](double value) {
    label.set_text(prefix + fmt_int(engine::to_whole(std::round(value))));
  };
  ui.tweens.start(label).count("number", from, to, seconds, Curve::LINEAR, write);
}

}  // namespace kav
