#include "engine/show/image.h"

#include <algorithm>
#include <atomic>
#include <limits>

#define STB_IMAGE_IMPLEMENTATION
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#include <stb/stb_image.h>
#define STB_IMAGE_RESIZE_IMPLEMENTATION
#include <stb/stb_image_resize.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STBI_WRITE_NO_STDIO
#include <stb/stb_image_write.h>

#include "engine/files.h"
#include "engine/log.h"
#include "engine/user_file.h"

namespace engine {
namespace {

std::atomic<std::uint32_t> last_id{0};

void append(void* to, void* bytes, int count) {
  static_cast<std::string*>(to)->append(static_cast<const char*>(bytes), static_cast<std::size_t>(count));
}

}  // namespace

bool write_png(const Image& image, const std::string& path) {
  std::string png;
  return !image.empty() &&
         stbi_write_png_to_func(append, &png, image.width, image.height, 4, image.rgba.data(), image.width * 4) &&
         write_user_file(path, png);
}

std::optional<Image> decode_image(std::span<const std::uint8_t> bytes) {
  if (bytes.size() > std::numeric_limits<int>::max()) return std::nullopt;
  int width = 0, height = 0;
  const std::unique_ptr<stbi_uc, decltype(&stbi_image_free)> rgba(
      stbi_load_from_memory(bytes.data(), static_cast<int>(bytes.size()), &width, &height, nullptr, 4),
      stbi_image_free);
  if (!rgba) return std::nullopt;
  Image image(width, height);
  std::copy_n(rgba.get(), image.rgba.size(), image.rgba.begin());
  return image;
}

std::optional<Image> read_image(const Files& files, std::string_view path) {
  const std::string bytes = files.read(path).value_or("");
  auto image = decode_image({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
  if (!image) log_error_once(path, "[kav] {}: missing or damaged", path);
  return image;
}

Image resized(const Image& image, const Rect& part, int width, int height) {
  const Rect from = part.common({Vec2(0.0f), {image.width, image.height}});
  Image sized(width, height);
  if (from.has_area() && !sized.empty()) {
    stbir_resize_uint8_generic(image.at(static_cast<int>(from.pos.x), static_cast<int>(from.pos.y)),
                               static_cast<int>(from.size.x), static_cast<int>(from.size.y), image.width * 4,
                               sized.rgba.data(), width, height, 0, 4, 3, 0, STBIR_EDGE_CLAMP, STBIR_FILTER_CATMULLROM,
                               STBIR_COLORSPACE_LINEAR, nullptr);
  }
  return sized;
}

Texture::Texture(Image image, Use use)
    : _image(std::move(image)),
      _use(use),
      _id(++last_id),
      _row_revisions(static_cast<std::size_t>(_image.height), _revision) {}

Texture::Texture(Mask mask)
    : _mask(std::move(mask)),
      _use{.repeat = false, .mipmaps = false},
      _id(++last_id),
      _row_revisions(static_cast<std::size_t>(_mask.height), _revision) {}

void Texture::put(const Mask& part, int x, int y) {
  ++_revision;
  for (int row = 0; row < part.height; ++row) {
    std::copy_n(&part.opacity[static_cast<std::size_t>(row * part.width)], part.width,
                &_mask.opacity[static_cast<std::size_t>((y + row) * _mask.width + x)]);
    _row_revisions[static_cast<std::size_t>(y + row)] = _revision;
  }
}

}  // namespace engine
