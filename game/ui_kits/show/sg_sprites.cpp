#include "game/ui_kits/show/sg_sprites.h"

namespace kav {
namespace {

// Emblems that are also icons of the match lie with those.
std::string path_of(const engine::Files& files, std::string_view name) {
  const std::string own = fmt::format("kav/sg/sprites/{}.png", name);
  return files.exists(own) ? own : fmt::format("kav/ui/icons/{}.png", name);
}

}  // namespace

bool SgSprites::has(std::string_view name) const { return _files.exists(path_of(_files, name)); }

engine::SpriteRef SgSprites::get(std::string_view name, double width) {
  engine::SpriteRef& sprite = _sprites[{std::string(name), static_cast<int>(std::lround(width))}];
  if (sprite) return sprite;

  auto found = _pictures.find(name);
  if (found == _pictures.end()) {
    std::optional<engine::Image> picture = engine::read_image(_files, path_of(_files, name));
    if (!picture) {
      picture.emplace(1, 1);
      picture->rgba = {255, 0, 255, 255};
    }
    found = _pictures.emplace(name, std::move(*picture)).first;
  }
  const engine::Image& picture = found->second;
  const int across = engine::clamp(static_cast<int>(std::lround(width)), 1, picture.width);
  const int down = std::max(1, across * picture.height / picture.width);
  engine::Image sized = engine::resized(picture, {{0.0f, 0.0f}, {picture.width, picture.height}}, across, down);
  const engine::Texture::Use use{.repeat = false, .mipmaps = false};
  return sprite = std::make_shared<engine::Sprite>(std::make_shared<engine::Texture>(std::move(sized), use));
}

}  // namespace kav
