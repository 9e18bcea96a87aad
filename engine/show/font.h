// Fonts, how long their texts are, and how a text breaks into lines. All of it works without a window.
//
// Sizes are whole canvas pixels, 8 at least. A character that a face lacks comes from the bundled faces behind it.
// Measuring the same text again costs a look-up.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/files.h"
#include "engine/show/rect.h"

namespace engine {

class Face;  // a font file

class Font {
 public:
  // What sets a font apart from its file.
  struct Spacing {
    int glyph = 0;             // px added to each character
    int above = 0, below = 0;  // px added to each line; may be negative
    bool tabular = false;      // all digits as wide as each other
  };
  // Behind `path` the bundled faces stand in for characters that it lacks. A file that can't be read gives them alone,
  // and says so once.
  static std::shared_ptr<const Font> load(const Files& files, std::string_view path);
  std::shared_ptr<const Font> with(const Spacing& spacing) const;

  double ascent(int size) const;  // from the top of a line to its baseline
  double descent(int size) const;
  double height(int size) const { return ascent(size) + descent(size); }
  double width(std::string_view text, int size) const;

 private:
  friend class Canvas;
  std::vector<std::shared_ptr<const Face>> _faces;
  Spacing _spacing;
};
using FontRef = std::shared_ptr<const Font>;

// How a text is set. Shared by the labels that show it so; whoever changes one that is on screen calls Ui::restyle().
struct TextStyle {
  FontRef font;
  int size = 16;
  Color color;
  int outline = 0;  // px, half of it outside the letters
  Color outline_color;
  int shadow_size = 0;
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
