#include "engine/show/face.h"

#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

#include "engine/log.h"

namespace engine {

Face::Face(FT_Library library, const FontFile& file)
    : _bytes(hb_blob_create_from_file_or_fail(file.path.c_str())), _bolder(file.bolder) {
  if (!_bytes) return;
  unsigned int length = 0;
  const auto* const bytes = reinterpret_cast<const FT_Byte*>(hb_blob_get_data(_bytes.get(), &length));
  FT_Face outlines = nullptr;
  FT_New_Memory_Face(library, bytes, length, 0, &outlines);
  _outlines.reset(outlines);
  const auto* const line = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(outlines, FT_SFNT_OS2));
  if (!line) {
    log_error("[kav] The font {} is damaged, and others stand in.", file.path);
    return;
  }

  const Freed<hb_face_t, hb_face_destroy> face(hb_face_create(_bytes.get(), 0));
  _font.reset(hb_font_create(face.get()));
  _units = hb_face_get_upem(face.get());
  // A font tells several heights of a line. These are alike in all its versions; which it wants to be used isn't.
  _ascent = line->sTypoAscender / _units;
  _descent = -line->sTypoDescender / _units;
  for (char32_t digit = '0'; digit <= '9'; ++digit) {
    hb_codepoint_t glyph = 0;
    if (!hb_font_get_nominal_glyph(_font.get(), digit, &glyph)) continue;
    _digit_width = std::max(_digit_width, hb_font_get_glyph_h_advance(_font.get(), glyph) / _units);
  }
}

bool Face::has(char32_t character) const {
  hb_codepoint_t glyph = 0;
  return _font && hb_font_get_nominal_glyph(_font.get(), character, &glyph);
}

FT_GlyphSlot Face::outline(std::uint32_t glyph, int size) const {
  // Only the heights are fitted to whole pixels: letters stay as far apart as they were drawn.
  FT_Set_Char_Size(_outlines.get(), 0, size, 0, 0);
  if (FT_Load_Glyph(_outlines.get(), glyph, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0) return nullptr;
  FT_GlyphSlot slot = _outlines->glyph;
  if (slot->format != FT_GLYPH_FORMAT_OUTLINE) return nullptr;
  if (_bolder > 0.0) FT_Outline_Embolden(&slot->outline, static_cast<FT_Pos>(size * _bolder));
  return slot;
}

}  // namespace engine
