// One font file: which characters it has, how they follow one another, and what they look like.
#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb.h>

#include "engine/show/font_files.h"

namespace engine {

template <class T, auto FREE>
struct FreeBy {
  void operator()(T* thing) const { FREE(thing); }
};
template <class T, auto FREE>
using Freed = std::unique_ptr<T, FreeBy<T, FREE>>;

class Face {
 public:
  // Without the file it has no characters.
  Face(FT_Library library, const FontFile& file);

  explicit operator bool() const { return _font != nullptr; }
  bool has(char32_t character) const;
  double units() const { return _units; }  // to the size of its letters; what the shaper gives is in these
  hb_font_t* shaper() const { return _font.get(); }
  // Parts of the letters' size.
  double ascent() const { return _ascent; }
  double descent() const { return _descent; }
  double digit_width() const { return _digit_width; }  // of the widest

  // Its outline at so many pixels, in 64ths: good until the next call.
  FT_GlyphSlot outline(std::uint32_t glyph, int size) const;

 private:
  Freed<hb_blob_t, hb_blob_destroy> _bytes;  // the faces read from it
  Freed<hb_font_t, hb_font_destroy> _font;
  Freed<FT_FaceRec, FT_Done_Face> _outlines;
  double _units = 1.0, _ascent = 0.0, _descent = 0.0, _digit_width = 0.0, _bolder;
};

}  // namespace engine
