// Turns texts into letters of faces: which one follows which, and how far apart.
#pragma once

#include <map>

#include "engine/show/face.h"

namespace engine {

// Lengths are parts of the letters' size, so one shaping serves every size.
struct ShapedText {
  struct Letter {
    const Face* face;
    std::uint32_t glyph;
    std::uint32_t byte;  // of the text, where its character begins
    int number;          // of characters before it that get additional room
    bool is_apart;       // gets it, too
    Vec2 place;          // on the baseline, y down
    float advance;
  };
  std::vector<Letter> letters;  // from left to right
  double width = 0.0;
  int count = 0;          // of characters that get additional room
  bool leftward = false;  // as a whole, such as a Hebrew name
};

class Shaper {
 public:
  explicit Shaper(FT_Library library);

  const Face& face(Typeface typeface);  // another one that exists, if its file is missing
  ShapedText shape(std::string_view text, const Face& first, const Font::Spacing& spacing);

 private:
  struct Run;
  const Face& open(const FontFile& file);
  const Face& face_for(char32_t character, const Face& first);
  std::vector<Run> runs_of(std::string_view text, const Face& first);
  void shape_run(std::string_view text, const Run& run, const Font::Spacing& spacing, ShapedText& shaped);

  FT_Library _library;
  std::vector<FontFile> _fallback;
  std::map<std::string, Face> _faces;  // by path
  Freed<hb_buffer_t, hb_buffer_destroy> _buffer;
};

}  // namespace engine
