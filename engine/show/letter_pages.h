// The pictures of letters, drawn when they are first needed and kept side by side on a few pages.
#pragma once

#include <ft2build.h>
#include FT_STROKER_H

#include <unordered_map>

#include "engine/show/face.h"
#include "engine/show/image.h"

struct stbrp_context;
struct stbrp_node;

namespace engine {

class LetterPages {
 public:
  struct Letter {
    const Face* face = nullptr;
    std::uint32_t glyph = 0;
    int size = 0;     // 64ths of a device pixel, as the next two
    int shift = 0;    // to the right, less than a pixel
    int outline = 0;  // width of a stroke along its edge, of which the outer half counts; 0: the letter itself
    bool operator==(const Letter&) const = default;
  };
  struct Picture {
    const TextureRef* page = nullptr;  // none: nothing to see
    Rect area;                         // in it
    Vec2 offset;                       // device pixels from the letter's place on the baseline
  };

  explicit LetterPages(FT_Library library);
  ~LetterPages();
  void begin_text();  // what was found before may go now
  const Picture& find(const Letter& letter);

 private:
  struct Hash {
    std::size_t operator()(const Letter& letter) const;
  };
  struct Page;
  Picture draw(const Letter& letter);
  Picture place(const FT_Bitmap& bitmap);

  Freed<FT_StrokerRec_, FT_Stroker_Done> _stroker;
  std::unordered_map<Letter, Picture, Hash> _pictures;
  std::vector<std::unique_ptr<Page>> _pages;
};

}  // namespace engine
