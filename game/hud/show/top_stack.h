// The one thing that matters most, at the top of the screen: a deck battle, harpoon lines, the storm, a ship on the
// player's own line, great news, and after his loss whom he watches. Before all of them comes his victory. Only the
// first two matter to whoever reads the sea chart, and stand below, beside it.
#pragma once

#include "game/hud/show/arrows.h"
#include "game/hud/show/banner.h"
#include "game/hud/show/boarding_panel.h"
#include "game/hud/show/harpooned_panel.h"

namespace kav {

class StormWarning final : public TopPanel {
 public:
  explicit StormWarning(const HudBase& base);
  bool has_news(const HudFrame& frame) override;
  void animate(const HudFrame& frame) override;

 private:
  engine::Label* _damage;
  DirArrow* _arrow;
};

class ReelingChip final : public TopPanel {
 public:
  explicit ReelingChip(const HudBase& base);
  bool has_news(const HudFrame& frame) override;

 private:
  engine::Label *_words, *_warning;
};

class WatchingChip final : public TopPanel {
 public:
  explicit WatchingChip(const HudBase& base);
  bool has_news(const HudFrame& frame) override;
  engine::Signal<> left;  // by touch

 private:
  engine::Label *_name, *_how;
  Keycap* _key;
  engine::Button* _leave;
};

class TopStack {
 public:
  explicit TopStack(const HudBase& base);
  void listen(MatchEvents& events);
  void frame(HudFrame& frame);
  HarpoonedPanel& harpooned() { return _harpooned; }
  WatchingChip& watching() { return _watching; }
  const engine::Control* shown() const { return _shown ? &_shown->panel() : nullptr; }
  void announce(std::string_view title, std::string_view sub, Ribbon tone);

 private:
  void choose(const HudFrame& frame);

  const HudBase _base;
  BoardingPanel _boarding;
  HarpoonedPanel _harpooned;
  StormWarning _storm;
  ReelingChip _reeling;
  Banner _banner;
  WatchingChip _watching;
  const std::array<TopPanel*, 6> _panels;  // what matters most first
  TopPanel* _shown = nullptr;
  bool _on_chart = false;
};

}  // namespace kav
