#include "engine/show/image.h"

#include <gtest/gtest.h>
#include <stb/stb_image_write.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iterator>

namespace engine {
namespace {

namespace fs = std::filesystem;

Image gradient() {
  Image image(5, 3);
  for (std::size_t i = 0; i < image.rgba.size(); ++i) image.rgba[i] = static_cast<std::uint8_t>(i * 4);
  return image;
}

TEST(Image, ComesBackFromAPngAsItWas) {
  const fs::path path = fs::temp_directory_path() / fmt::format("kav_image_test_{}.png", getpid());
  const Image image = gradient();
  ASSERT_TRUE(write_png(image, path));
  std::ifstream file(path, std::ios::binary);
  const std::vector<std::uint8_t> bytes(std::istreambuf_iterator<char>(file), {});
  fs::remove(path);

  const std::optional<Image> read = decode_image(bytes);
  ASSERT_TRUE(read);
  EXPECT_EQ(read->width, 5);
  EXPECT_EQ(read->height, 3);
  EXPECT_EQ(read->rgba, image.rgba);
  EXPECT_FALSE(decode_image(std::span(bytes).first(bytes.size() / 2))) << "half a picture is none";
}

TEST(Image, TellsWhenItCouldNotBeWritten) {
  EXPECT_FALSE(write_png(gradient(), "/no/such/folder/a.png"));
  EXPECT_FALSE(write_png(gradient(), "/dev/full"));
  EXPECT_FALSE(write_png(Image(), fs::temp_directory_path() / "kav_image_test_empty.png"));
}

TEST(Image, ReadsJpegButNotJustAnything) {
  std::vector<std::uint8_t> bytes;
  const auto append = [](void* to, void* from, int count) {
    const auto* const first = static_cast<std::uint8_t*>(from);
    auto& all = *static_cast<std::vector<std::uint8_t>*>(to);
    all.insert(all.end(), first, first + count);
  };
  Image grey(8, 8);
  std::fill(grey.rgba.begin(), grey.rgba.end(), std::uint8_t{128});
  ASSERT_TRUE(stbi_write_jpg_to_func(append, &bytes, 8, 8, 4, grey.rgba.data(), 90));
  const std::optional<Image> read = decode_image(bytes);
  ASSERT_TRUE(read);
  EXPECT_NEAR(read->at(7, 7)[1], 128, 2);
  EXPECT_EQ(read->at(7, 7)[3], 255);

  EXPECT_FALSE(decode_image({}));
  EXPECT_FALSE(decode_image(std::vector<std::uint8_t>(100, 'x')));
}

}  // namespace
}  // namespace engine
