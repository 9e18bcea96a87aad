// What the readouts of a match are made with: fonts, text styles, boxes, icons and pictures.
//
// One Kit serves the whole program. Making it reads every picture of the kit, which takes a while. Text styles and
// glass are shared: the same question gives the same object, which is how a control notices that nothing has changed.
// So don't change what you are given; glass whose border is to pulse is a copy.
//
// Colours that change smoothly belong into a control's `modulate`, not into text styles: those are kept for good.
#pragma once

#include <map>

#include "engine/files.h"
#include "engine/show/font.h"
#include "engine/show/style_box.h"
#include "engine/show/ui/widgets.h"
#include "game/ui_kits/show/palette.h"

namespace kav {

enum class Face { BODY, DISPLAY };
enum class Glass { USUAL, PILL, PLAIN, STRONG, RED, STORM, ACTIVE, GREY, PARCHMENT, KEYCAP };
enum class Board { WOOD, WOOD_DARK, PARCHMENT };
// What a banner is about: a loss, a win, or a ship that has reached a level.
enum class Ribbon { RED, GREEN, LEVEL_1, LEVEL_2, LEVEL_3, LEVEL_4 };

class Kit {
 public:
  Kit(const engine::Files& files, engine::Fonts& fonts);

  // --- texts
  const engine::Font& font(Face face = Face::BODY) const { return *_fonts[static_cast<std::size_t>(face)]; }
  // With a shadow and a dark outline, which by itself is as wide as the size asks for.
  engine::TextStyleRef text(int size = SIZE_BODY, const engine::Color& color = C_TEXT, Face face = Face::BODY,
                            int outline = -1) const;
  // Plain, for light faces.
  engine::TextStyleRef ink_text(int size = SIZE_BODY, Face face = Face::BODY, const engine::Color& color = C_INK) const;
  // Of every style, given out or not, since all matches share them. True: they change, so the caller restyles its Ui.
  bool set_text_shadows(bool on) const;

  // --- boxes
  std::shared_ptr<engine::FlatStyle> glass(Glass kind = Glass::USUAL, double margin = -1.0) const;  // −1: the usual one
  const engine::StyleRef& board(Board kind) const { return _boards[static_cast<std::size_t>(kind)]; }
  std::shared_ptr<const engine::Button::Look> button_look(int text_size = SIZE_LARGE) const;  // a new one each time
  std::shared_ptr<const engine::Theme> theme() const;                                         // and so is this

  // --- pictures; none when there is no such file, which the log tells
  engine::SpriteRef icon(std::string_view key) const;  // Items::icon_key() names those of items
  engine::SpriteRef picture(std::string_view name) const;
  const engine::SpriteRef& ribbon(Ribbon tone) const { return _ribbons[static_cast<std::size_t>(tone)]; }

 private:
  struct TextKey {
    int size;
    engine::Color color;
    Face face;
    int outline;
    bool shadow;
    bool operator==(const TextKey&) const = default;
  };
  using Pictures = std::map<std::string, engine::SpriteRef, std::less<>>;
  static Pictures read_pictures(const engine::Files& files, const std::string& folder);
  const engine::TextStyleRef& text_style(const TextKey& key) const;

  const std::array<engine::FontRef, 2> _fonts;  // by Face
  const Pictures _icons, _pictures;
  const std::array<engine::StyleRef, 3> _boards;
  std::array<engine::SpriteRef, 6> _ribbons;

  mutable bool _shadows = true;
  mutable std::vector<std::pair<TextKey, engine::TextStyleRef>> _texts;
  mutable std::map<std::pair<Glass, double>, std::shared_ptr<engine::FlatStyle>> _glass;
};

}  // namespace kav
