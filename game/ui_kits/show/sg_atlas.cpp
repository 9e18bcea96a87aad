#include "game/ui_kits/show/sg_atlas.h"

#include "engine/log.h"

namespace kav {

using engine::Rect;

void SgAtlas::read() {
  if (std::exchange(_read, true)) return;
  auto page = engine::read_image(_files, "kav/sg/atlas.png");
  const auto map = _files.read_json("kav/sg/atlas.json");
  if (!page || !map) return engine::log_error("sg: there is no atlas: {}", map ? "atlas.png" : map.error());
  _page = std::move(*page);
  for (const auto& [name, entry] : map->map()) {
    const engine::Value::List& numbers = entry.list();
    if (numbers.size() != 4) continue;
    const Rect area{{numbers[0].real(), numbers[1].real()}, {numbers[2].real(), numbers[3].real()}};
    const Rect there = area.common({{0.0f, 0.0f}, {_page.width, _page.height}});
    if (there.size.x >= 1.0f && there.size.y >= 1.0f) _areas.emplace(name, there);
  }
}

bool SgAtlas::has(std::string_view name) {
  read();
  return _areas.contains(name);
}

engine::SpriteRef SgAtlas::sprite(std::string_view name, double width) {
  if (!has(name)) engine::log_error_once(name, "sg: the atlas has no sprite {}", name);
  const auto found = _areas.find(name);
  const Rect area = found == _areas.end() ? Rect{{0.0f, 0.0f}, {1.0f, 1.0f}} : found->second;
  const int across = engine::clamp(static_cast<int>(std::lround(width)), 1, static_cast<int>(area.size.x));
  engine::SpriteRef& sprite = _sprites[{std::string(name), across}];
  if (sprite) return sprite;

  engine::Image image(1, 1);
  image.rgba = {255, 0, 255, 255};
  if (found != _areas.end()) {
    const int down = std::max(1, static_cast<int>(std::lround(across * area.size.y / area.size.x)));
    image = engine::resized(_page, area, across, down);
  }
  const engine::Texture::Use use{.repeat = false, .mipmaps = false};
  return sprite = std::make_shared<engine::Sprite>(std::make_shared<engine::Texture>(std::move(image), use));
}

}  // namespace kav
