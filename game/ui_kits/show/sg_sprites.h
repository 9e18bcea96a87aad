// The menus' icons and emblems by name, each made as large as the screen shows it, so that small ones are crisp.
#pragma once

#include <map>

#include "engine/files.h"
#include "engine/show/canvas.h"

namespace kav {

class SgSprites {
 public:
  explicit SgSprites(const engine::Files& files) : _files(files) {}

  bool has(std::string_view name) const;
  // For a place so many pixels of the window wide. One that there isn't is magenta, and said once.
  engine::SpriteRef get(std::string_view name, double width);
  void forget_sizes() { _sprites.clear(); }  // another window has others

 private:
  const engine::Files& _files;
  std::map<std::string, engine::Image, std::less<>> _pictures;        // as they were read
  std::map<std::pair<std::string, int>, engine::SpriteRef> _sprites;  // by name and width
};

}  // namespace kav
