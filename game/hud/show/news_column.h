// Short news below each other, each of which comes, stays for a while and goes.
#pragma once

#include "game/hud/show/hud_frame.h"

namespace kav {

class NewsColumn {
 public:
  NewsColumn(const HudBase& base, std::string name);

  struct Place {
    engine::Vec2 share, pos;  // as ScreenLayout::place takes them; the column grows away from there
    engine::Lie lie;          // of the news
    engine::Vec2 from;        // px that they come from where they will stand
  };

  // For its maker to fill; the oldest one makes room.
  engine::Row& add(engine::StyleRef style, double life_s);
  void place(const ScreenLayout& screen, const Place& place);
  void frame(double dt);
  void set_visible(bool on) { _column.set_visible(on); }
  std::size_t room() const { return _most; }             // for so many at once
  engine::Rect covers() const;                           // on the canvas
  float height() const { return _column.min_size().y; }  // also while it isn't shown

 private:
  struct News {
    engine::Panel* panel;
    double age, life;
  };
  Place _place{};
  std::size_t _most = 3;
  engine::Column& _column;
  std::vector<News> _news;  // oldest first
};

}  // namespace kav
