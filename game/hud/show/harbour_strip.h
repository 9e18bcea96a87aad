// How many captains wait in the harbour and when it sails, at the top of the screen. Where there are no keys it has
// buttons, and on a phone a ring in place of the words.
#pragma once

#include "game/hud/show/drawn.h"
#include "game/hud/show/hud_frame.h"
#include "game/ui_kits/show/kit_controls.h"

namespace kav {

struct OnlineStatus;

struct CountdownShown {
  int seconds = 0;
  double share = 1.0;  // of the whole wait

  void settle() { share = settled_share(share, 1.0 / 360.0); }
  bool operator==(const CountdownShown&) const = default;
};

class CountdownRing final : public Drawn<CountdownShown> {
 public:
  using Drawn::Drawn;

 private:
  void draw(engine::Canvas& canvas) override;
};

class HarbourStrip {
 public:
  HarbourStrip(const HudBase& base, engine::Control& parent);

  void show(const OnlineStatus& status, const KeyNames& keys);
  void set_visible(bool on) { _panel.set_visible(on); }

  engine::Button *start = nullptr, *leave = nullptr;

 private:
  const HudBase _base;
  engine::Panel& _panel;
  CountdownRing* _ring;
  engine::Label *_caption, *_captains, *_status, *_crew, *_mode;
  engine::Control *_divider, *_keys, *_start_key;
  Keycap *_leave_key, *_enter_key;
};

}  // namespace kav
