// Short news below each other, each of which comes, stays for a while and goes.
#pragma once

#include "game/hud/show/hud_frame.h"

namespace kav {

class NewsColumn {
 public:
  enum class Corner { TOP_LEFT, BOTTOM_RIGHT };  // the newest one stands nearest to it
  NewsColumn(const HudBase& base, Corner corner, std::size_t most, std::string name);

  // For its maker to fill; the oldest one makes room.
  engine::Row& add(engine::StyleRef style, double life_s);
  void place(const ScreenLayout& screen);
  void frame(double dt);
  void set_visible(bool on) { _column.set_visible(on); }
  std::size_t room() const { return _most; }

 private:
  struct News {
    engine::Panel* panel;
    double age, life;
  };
  const Corner _corner;
  const std::size_t _most;
  engine::Column& _column;
  std::vector<News> _news;  // oldest first
};

}  // namespace kav
