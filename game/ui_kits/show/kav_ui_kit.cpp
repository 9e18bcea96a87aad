#include "game/ui_kits/show/kav_ui_kit.h"

#include "engine/log.h"
#include "engine/show/image.h"
#include "game/ui_kits/show/ribbon_paint.h"

namespace kav {
namespace {

using engine::Color, engine::FlatStyle, engine::rgb, engine::Sides, engine::SpriteRef, engine::Vec2, engine::with_alpha;

constexpr Color SHADOW{0.0f, 0.0f, 0.0f, 0.45f}, NO_SHADOW{0.0f, 0.0f, 0.0f, 0.0f};
constexpr int LEAST_OUTLINE = 4, OUTLINE_SHARE = 6;  // of the text's size, one part in so many
constexpr int LEAST_SHADOW = 2, SHADOW_SHARE = 12;
constexpr double SHADOW_DROP = 14.0;

// --- glass

struct GlassLook {
  Color face, border;
  float border_px;
  double corner, margin;
};
constexpr Color FACE{0.07f, 0.047f, 0.031f, 0.62f}, GOLD{0.91f, 0.7f, 0.235f, 0.84f}, BROWN = rgb(0x784e28);

GlassLook glass_look(Glass kind) {
  switch (kind) {
    case Glass::USUAL:
      break;
    case Glass::PILL:
      return {FACE, GOLD, 2.0f, 24.0, 12.0};
    case Glass::PLAIN:
      return {FACE, GOLD, 0.0f, 10.0, 8.0};
    case Glass::STRONG:
      return {with_alpha(FACE, 0.8), GOLD, 3.0f, 16.0, 18.0};
    case Glass::RED:
      return {{0.16f, 0.04f, 0.03f, 0.82f}, rgb(0xec543a), 3.0f, 16.0, 14.0};
    case Glass::STORM:
      return {{0.23f, 0.11f, 0.36f, 0.78f}, rgb(0xba82fa), 2.0f, 14.0, 12.0};
    case Glass::ACTIVE:
      return {{0.2f, 0.13f, 0.04f, 0.86f}, READY_COLOR, 3.0f, 14.0, 12.0};
    case Glass::GREY:
      return {{0.12f, 0.11f, 0.1f, 0.7f}, {0.63f, 0.57f, 0.46f, 0.7f}, 2.0f, 14.0, 12.0};
    case Glass::PARCHMENT:
      return {{0.953f, 0.886f, 0.722f, 0.96f}, BROWN, 3.0f, 14.0, 18.0};
    case Glass::KEYCAP:
      return {C_PARCH, BROWN, 2.0f, 7.0, 0.0};
  }
  return {FACE, GOLD, 2.0f, 14.0, 12.0};
}

std::shared_ptr<FlatStyle> make_glass(Glass kind, double margin) {
  const GlassLook look = glass_look(kind);
  auto glass = std::make_shared<FlatStyle>();
  glass->fill = look.face;
  glass->border = Sides::all(look.border_px);
  glass->border_color = look.border;
  glass->set_radius(look.corner);
  glass->shadow_size = 4.0;
  glass->shadow_color = with_alpha(SHADOW, 0.4);
  glass->shadow_offset = {0.0f, 3.0f};
  const auto px = static_cast<float>(margin < 0.0 ? look.margin : margin);
  glass->content = {px + 4.0f, 0.6f * px, px + 4.0f, 0.6f * px};
  if (kind == Glass::ACTIVE) {  // it glows
    glass->shadow_size = 10.0;
    glass->shadow_color = {1.0f, 0.97f, 0.9f, 0.38f};
    glass->shadow_offset = Vec2(0.0f);
  } else if (kind == Glass::KEYCAP) {
    glass->shadow_size = 2.0;
    glass->shadow_color = with_alpha(SHADOW, 0.35);
    glass->shadow_offset = {0.0f, 2.0f};
    glass->content = {10.0f, 4.0f, 10.0f, 5.0f};
  }
  return glass;
}

// --- pictures

engine::StyleRef nine_patch(SpriteRef sprite, const Sides& margins, const Sides& content) {
  auto style = std::make_shared<engine::PictureStyle>();
  style->sprite = std::move(sprite);
  style->margins = margins;
  style->tiled = true;
  style->content = content;
  return style;
}

engine::StyleRef make_board(SpriteRef sprite, float margin) {
  const float across = 0.75f * margin, down = 0.8f * across;
  return nine_patch(std::move(sprite), Sides::all(margin), {across, down, across, down});
}

SpriteRef make_sprite(engine::Image image) {
  return std::make_shared<engine::Sprite>(
      std::make_shared<engine::Texture>(std::move(image), engine::Texture::Use{.repeat = false}));
}

SpriteRef read_sprite(const engine::Files& files, const std::string& path) {
  std::optional<engine::Image> image = engine::read_image(files, path);
  return image ? make_sprite(std::move(*image)) : nullptr;
}

SpriteRef found(const std::map<std::string, SpriteRef, std::less<>>& pictures, std::string_view name) {
  const auto at = pictures.find(name);
  if (at != pictures.end()) return at->second;
  engine::log_error_once(name, "[kav] There is no picture {}", name);
  return nullptr;
}

}  // namespace

Kit::Kit(const engine::Files& files, engine::Fonts& fonts)
    : _fonts{fonts.get(engine::Typeface::ROUND), fonts.get(engine::Typeface::SLAB)},
      _icons(read_pictures(files, "kav/ui/icons")),
      _pictures(read_pictures(files, "kav/ui")),
      _boards{make_board(picture("panel_wood"), 44.0f), make_board(picture("panel_wood_dark"), 34.0f),
              make_board(picture("panel_parchment"), 36.0f)} {
  const SpriteRef red = picture("ribbon_red");
  for (std::size_t tone = 0; red && tone < _ribbons.size(); ++tone) {
    _ribbons[tone] = tone == 0 ? red : make_sprite(painted_ribbon(red->page->image(), static_cast<Ribbon>(tone)));
  }
}

Kit::Pictures Kit::read_pictures(const engine::Files& files, const std::string& folder) {
  constexpr std::string_view ENDING = ".png";
  Pictures pictures;
  for (const std::string& name : files.list(folder)) {
    if (!name.ends_with(ENDING)) continue;
    if (SpriteRef sprite = read_sprite(files, folder + "/" + name)) {
      pictures.emplace(name.substr(0, name.size() - ENDING.size()), std::move(sprite));
    }
  }
  return pictures;
}

SpriteRef Kit::icon(std::string_view key) const { return found(_icons, key); }
SpriteRef Kit::picture(std::string_view name) const { return found(_pictures, name); }

// --- texts

engine::TextStyleRef Kit::text(int size, const Color& color, Face face, int outline) const {
  return text_style({size, color, face, outline < 0 ? std::max(LEAST_OUTLINE, size / OUTLINE_SHARE) : outline, true});
}

engine::TextStyleRef Kit::ink_text(int size, Face face, const Color& color) const {
  return text_style({size, color, face, 0, false});
}

const engine::TextStyleRef& Kit::text_style(const TextKey& key) const {
  for (const auto& [known, style] : _texts) {
    if (known == key) return style;
  }
  auto style = std::make_shared<engine::TextStyle>();
  style->font = _fonts[key.face];
  style->size = key.size;
  style->color = key.color;
  style->outline = key.outline;
  style->outline_color = C_INK;
  if (key.shadow) {
    style->shadow_size = std::max(LEAST_SHADOW, key.size / SHADOW_SHARE);
    style->shadow_offset = {0.0f, static_cast<float>(std::max<double>(LEAST_SHADOW, key.size / SHADOW_DROP))};
    style->shadow_color = _shadows ? SHADOW : NO_SHADOW;
  }
  return _texts.emplace_back(key, std::move(style)).second;
}

bool Kit::set_text_shadows(bool on) const {
  if (on == std::exchange(_shadows, on)) return false;
  for (auto& [key, style] : _texts) {
    if (key.shadow) style->shadow_color = on ? SHADOW : NO_SHADOW;
  }
  return true;
}

// --- boxes

std::shared_ptr<FlatStyle> Kit::glass(Glass kind, double margin) const {
  std::shared_ptr<FlatStyle>& glass = _glass[{kind, margin}];
  if (!glass) glass = make_glass(kind, margin);
  return glass;
}

std::shared_ptr<const engine::Button::Look> Kit::button_look(int text_size) const {
  constexpr Sides MARGINS{26.0f, 24.0f, 26.0f, 24.0f};
  const auto box = [&](std::string_view name, float below) {
    return nine_patch(picture(name), MARGINS, {34.0f, 14.0f, 34.0f, below});
  };
  auto ring = std::make_shared<FlatStyle>();
  ring->draw_center = false;
  ring->border = Sides::all(4.0f);
  ring->border_color = rgb(0xfff1b8);
  ring->set_radius(20.0);
  ring->expand = Sides::all(5.0f);

  auto look = std::make_shared<engine::Button::Look>();
  look->boxes = {box("btn_normal", 16.0f), box("btn_hover", 16.0f), box("btn_pressed", 12.0f),  // the words sink in
                 box("btn_disabled", 16.0f)};
  look->focus = ring;
  look->text = text(text_size, C_CREAM, Face::DISPLAY, std::max(6, text_size / 5));
  look->colors = {C_CREAM, C_LIT, rgb(0xf3d58a), Color{0.75f, 0.7f, 0.62f}};
  return look;
}

std::shared_ptr<const engine::Theme> Kit::theme() const {
  auto theme = std::make_shared<engine::Theme>();
  theme->text = text();
  theme->button = *button_look();
  return theme;
}

}  // namespace kav
