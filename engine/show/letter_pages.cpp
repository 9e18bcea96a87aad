#include "engine/show/letter_pages.h"

#include FT_OUTLINE_H

#define STB_RECT_PACK_IMPLEMENTATION
#include <stb/stb_rect_pack.h>

namespace engine {
namespace {

constexpr int PAGE_SIZE = 2048;
constexpr std::size_t MOST_PAGES = 4;
constexpr int MARGIN = 1;  // clear texels around each letter, or one that is drawn larger would have hard edges

}  // namespace

struct LetterPages::Page {
  TextureRef texture = std::make_shared<Texture>(Mask(PAGE_SIZE, PAGE_SIZE));
  std::vector<stbrp_node> nodes{static_cast<std::size_t>(PAGE_SIZE)};
  stbrp_context free_room;

  Page() { stbrp_init_target(&free_room, PAGE_SIZE, PAGE_SIZE, nodes.data(), PAGE_SIZE); }
};

LetterPages::LetterPages(FT_Library library) {
  FT_Stroker stroker = nullptr;
  FT_Stroker_New(library, &stroker);
  _stroker.reset(stroker);
}

LetterPages::~LetterPages() = default;

std::size_t LetterPages::Hash::operator()(const Letter& letter) const {
  std::size_t hash = reinterpret_cast<std::size_t>(letter.face);
  for (const std::size_t part : {std::size_t{letter.glyph}, static_cast<std::size_t>(letter.size),
                                 static_cast<std::size_t>(letter.shift | letter.outline << 6)}) {
    hash = (hash ^ part) * 0x9E3779B97F4A7C15u;
    hash ^= hash >> 32;
  }
  return hash;
}

void LetterPages::begin_text() {
  if (_pages.size() <= MOST_PAGES) return;
  _pictures.clear();
  _pages.clear();  // drawings keep theirs until they are made anew
}

const LetterPages::Picture& LetterPages::find(const Letter& letter) {
  const auto known = _pictures.find(letter);
  return known != _pictures.end() ? known->second : _pictures.emplace(letter, draw(letter)).first->second;
}

LetterPages::Picture LetterPages::draw(const Letter& letter) {
  const FT_GlyphSlot slot = letter.face->outline(letter.glyph, letter.size);
  if (!slot) return {};
  FT_Glyph drawn = nullptr;
  if (FT_Get_Glyph(slot, &drawn) != 0) return {};
  if (letter.outline > 0) {
    FT_Stroker_Set(_stroker.get(), letter.outline / 2, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&drawn, _stroker.get(), false, true);
  }
  const FT_Vector shift{letter.shift, 0};
  const bool good = FT_Glyph_To_Bitmap(&drawn, FT_RENDER_MODE_NORMAL, &shift, true) == 0;
  const Freed<FT_GlyphRec, FT_Done_Glyph> owner(drawn);
  if (!good) return {};
  const auto* const bitmap = reinterpret_cast<FT_BitmapGlyph>(drawn);
  Picture picture = place(bitmap->bitmap);
  picture.offset = {bitmap->left - MARGIN, -bitmap->top - MARGIN};
  return picture;
}

LetterPages::Picture LetterPages::place(const FT_Bitmap& bitmap) {
  const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
  stbrp_rect room{.w = width + 2 * MARGIN, .h = height + 2 * MARGIN};
  if (width == 0 || height == 0 || room.w > PAGE_SIZE || room.h > PAGE_SIZE) return {};
  if (_pages.empty() || !stbrp_pack_rects(&_pages.back()->free_room, &room, 1)) {
    stbrp_pack_rects(&_pages.emplace_back(std::make_unique<Page>())->free_room, &room, 1);
  }
  Mask mask(width, height);
  for (int row = 0; row < height; ++row) {
    std::copy_n(bitmap.buffer + row * bitmap.pitch, width, &mask.opacity[static_cast<std::size_t>(row * width)]);
  }
  const TextureRef& page = _pages.back()->texture;
  page->put(mask, room.x + MARGIN, room.y + MARGIN);
  return {&page, {{room.x, room.y}, {room.w, room.h}}};
}

}  // namespace engine
