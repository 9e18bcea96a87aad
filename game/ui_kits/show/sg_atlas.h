// The menus' icons and emblems. A page holds them all; each is drawn from it as large as the screen shows it, so that
// small ones are crisp. The page is read when the first of them is asked for.
#pragma once

#include <map>

#include "engine/files.h"
#include "engine/show/canvas.h"

namespace kav {

class SgAtlas {
 public:
  explicit SgAtlas(const engine::Files& files) : _files(files) {}

  bool has(std::string_view name);
  // For a place so many pixels of the window wide. One that the page lacks is magenta, and said once.
  engine::SpriteRef sprite(std::string_view name, double width);

 private:
  void read();

  const engine::Files& _files;
  bool _read = false;
  engine::Image _page;
  std::map<std::string, engine::Rect, std::less<>> _areas;
  std::map<std::pair<std::string, int>, engine::SpriteRef> _sprites;  // by name and width
};

}  // namespace kav
