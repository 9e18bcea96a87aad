// Fonts, how long their texts are, and how a text breaks into lines. All of it works without a window.
//
// Sizes are whole canvas pixels, 8 at least. A character that a typeface lacks comes from the faces behind it, which
// between them have letters for nearly every name in the world. Measuring or drawing a text that was lately measured
// or drawn costs a look-up and allocates nothing.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/show/image.h"
#include "engine/show/rect.h"

namespace engine {

// The faces that come with the program; which file each is stands in font_files.cpp.
enum class Typeface : std::uint8_t {
  SLAB,    // bold, with heavy feet, as on crates
  POSTER,  // broader and rounder, for large words
  NARROW,  // heavy and condensed: numbers and titles
  ROUND,   // friendly and bold: running text
};

struct FontLibrary;

class Font {
 public:
  // What sets a font apart from its typeface.
  struct Spacing {
    int glyph = 0;             // px added to each character
    int above = 0, below = 0;  // px added to each line; may be negative
    bool tabular = false;      // all digits as wide as each other
    bool operator==(const Spacing&) const = default;
  };

  double ascent(int size) const;  // from the top of a line to its baseline
  double descent(int size) const;
  double height(int size) const { return ascent(size) + descent(size); }
  double width(std::string_view text, int size) const;
  // How wide the text is before each of its bytes and, at last, all of it: for carets and for breaking lines.
  std::vector<double> edges(std::string_view text, int size) const;
  bool runs_leftward(std::string_view text) const;  // as a whole: its first character stands at the right end

  // For canvases: the pictures of a text's letters, or of strokes along their edges, at so many device pixels to one of
  // the text. Good until the next call for any font.
  struct Letter {
    const TextureRef* page;
    Rect area;  // in it
    Vec2 pos;   // device pixels from the left end of the baseline
  };
  std::span<const Letter> letters(std::string_view text, int size, int outline, double scale) const;

  struct Data;
  explicit Font(std::unique_ptr<Data> data);  // for Fonts
  ~Font();

 private:
  const std::unique_ptr<Data> _data;
};
using FontRef = std::shared_ptr<const Font>;

// All fonts of a program, and the pages on which their letters are drawn. Fonts may outlive it.
class Fonts {
 public:
  // Tells in one sentence which packages are missing. Other faces stand in for theirs.
  Fonts();
  ~Fonts();

  FontRef get(Typeface typeface, const Font::Spacing& spacing = {});  // the same font for the same wishes

 private:
  struct Known {
    Typeface typeface;
    Font::Spacing spacing;
    FontRef font;
  };
  std::shared_ptr<FontLibrary> _library;
  std::vector<Known> _fonts;
};

// How a text is set. Shared by the labels that show it so; whoever changes one that is on screen calls Ui::restyle().
struct TextStyle {
  FontRef font;
  int size = 16;
  Color color;
  int outline = 0;  // px, half of it outside the letters
  Color outline_color;
  int shadow_size = 0;  // px, an outline of the shadow
  Color shadow_color{0.0f, 0.0f, 0.0f, 0.0f};
  Vec2 shadow_offset{0.0f};
};
using TextStyleRef = std::shared_ptr<TextStyle>;

enum class Wrap { NONE, WORDS, WORDS_OR_LETTERS, LETTERS };  // the third cuts only words that are too long alone
enum class Overrun { NONE, CUT, ELLIPSIS };

struct TextLayout {
  struct Line {
    std::string text;  // as shown, an ellipsis included
    double width = 0.0;
  };
  std::vector<Line> lines;
  Vec2 size{0.0f};
  bool cut = false;  // not all of the text is there
};
// `max_lines` 0: as many as it needs. Line breaks in the text break lines under every Wrap.
TextLayout layout_text(std::string_view text, const Font& font, int size, double width = INF, Wrap wrap = Wrap::NONE,
                       int max_lines = 0, Overrun overrun = Overrun::NONE);

}  // namespace engine
