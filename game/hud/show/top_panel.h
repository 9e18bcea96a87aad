// What may stand at the top of the screen, where only one thing does at a time: TopStack decides which.
#pragma once

#include "game/hud/show/fader.h"
#include "game/hud/show/middle.h"

namespace kav {

class TopPanel {
 public:
  TopPanel(const HudBase& base, Glass glass, double margin, std::string name);
  virtual ~TopPanel() = default;
  void place(const HudFrame& frame, Edge edge, float away);
  float foot() const { return _panel.canvas_rect().end().y; }
  const engine::Control& panel() const { return _panel; }

  // Every TEXTS_S: fills the panel with what there is to show, if there is anything.
  virtual bool has_news(const HudFrame& frame) = 0;
  // Moves what moves all the time.
  virtual void animate(const HudFrame& /*frame*/) {}

 protected:
  // An icon and large words, which take what room the rest of the head leaves.
  engine::Label& add_title(engine::Row& head, std::string_view icon, std::string_view title,
                           const engine::Color& color) const;

  const HudBase _base;
  engine::Panel& _panel;

 public:
  Fader fader;
};

}  // namespace kav
