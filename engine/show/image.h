// Pictures in memory: read, made by code, written as PNG. Their texels are always at hand; nothing is ever
// fetched back from the graphics card but a drawn frame.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/show/rect.h"

namespace engine {

class Files;

struct Image {
  int width = 0, height = 0;
  std::vector<std::uint8_t> rgba;  // row 0 on top

  Image() = default;
  Image(int w, int h) : width(w), height(h), rgba(static_cast<std::size_t>(w) * static_cast<std::size_t>(h) * 4) {}
  bool empty() const { return rgba.empty(); }
  std::uint8_t* at(int x, int y) { return &rgba[(static_cast<std::size_t>(y) * width + x) * 4]; }
  const std::uint8_t* at(int x, int y) const { return &rgba[(static_cast<std::size_t>(y) * width + x) * 4]; }
};

bool write_png(const Image& image, const std::string& path);                 // as write_user_file
std::optional<Image> decode_image(std::span<const std::uint8_t> bytes);      // PNG or JPEG
std::optional<Image> read_image(const Files& files, std::string_view path);  // the log tells what is missing
// A part of a picture, in pixels, larger or smaller. Smooth, and crisp where it gets smaller.
Image resized(const Image& image, const Rect& part, int width, int height);

// White of varying opacity, a byte a texel.
struct Mask {
  int width = 0, height = 0;
  std::vector<std::uint8_t> opacity;

  Mask() = default;
  Mask(int w, int h) : width(w), height(h), opacity(static_cast<std::size_t>(w) * static_cast<std::size_t>(h)) {}
};

// What a program samples. Shared by whoever uses it; what changes is seen at the next frame.
class Texture {
 public:
  struct Use {
    bool repeat = true, mipmaps = true;
    bool srgb = false;  // colours, to be read as linear light; on a canvas they stay as they are
  };
  explicit Texture(Image image) : Texture(std::move(image), Use()) {}
  Texture(Image image, Use use);
  explicit Texture(Mask mask);

  const Image& image() const { return _image; }  // empty for a mask
  const Mask& mask() const { return _mask; }
  int width() const { return _image.width + _mask.width; }
  int height() const { return _image.height + _mask.height; }
  const Use& use() const { return _use; }
  void put(const Mask& part, int x, int y);  // into a mask; only the rows that it touches go to the graphics card

  // Grows with every change. Rows that have changed after a revision have a higher one.
  std::uint32_t revision() const { return _revision; }
  const std::vector<std::uint32_t>& row_revisions() const { return _row_revisions; }
  std::uint32_t id() const { return _id; }  // never reused in a run

 private:
  Image _image;
  Mask _mask;
  Use _use;
  std::uint32_t _id;
  std::uint32_t _revision = 1;
  std::vector<std::uint32_t> _row_revisions;
};
using TextureRef = std::shared_ptr<Texture>;

}  // namespace engine
