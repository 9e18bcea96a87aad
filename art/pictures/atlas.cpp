/*
 * Packs sprites into rows on a page of fixed width, the tallest first, so that sprites of like
 * height share a row. All places are found before the page is made, since its height is known only
 * after the last row. Pixels and map entries then follow from those places; an alias only adds a
 * name for a sprite's rectangle and takes no room.
 */
#include "art/pictures/atlas.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>

namespace art {

using engine::Image;

bool write_atlas(const Sprites& sprites, const std::map<std::string, std::string>& aliases,
                 const std::filesystem::path& folder) {
  constexpr int WIDTH = 2048, GAP = 4;  // so that smaller copies of the page don't mix neighbours
  std::vector<std::pair<std::string, const Image*>> order;
  for (const auto& [name, image] : sprites) order.emplace_back(name, &image);
  std::ranges::stable_sort(order, [](const auto& a, const auto& b) { return a.second->height > b.second->height; });

  struct Place {
    int x, y;
  };
  std::map<std::string, Place> places;
  int x = GAP, y = GAP, row = 0;
  for (const auto& [name, image] : order) {
    // At x = 1990 a sprite 60 wide would end at 2054 with its gap, so it opens a new row below the
    // tallest of this one. A sprite may be 2040 wide at most.
    if (x + image->width + GAP > WIDTH) x = GAP, y += row + GAP, row = 0;
    places[name] = {x, y};
    x += image->width + GAP;
    row = std::max(row, image->height);
  }

  Image page(WIDTH, y + row + GAP);
  std::string map;
  const auto entry = [&](const std::string& name, const std::string& sprite) {
    const auto& [left, top] = places.at(sprite);
    const Image& image = sprites.at(sprite);
    map +=
        fmt::format("{}\"{}\": [{}, {}, {}, {}]", map.empty() ? "" : ",\n", name, left, top, image.width, image.height);
  };
  for (const auto& [name, image] : sprites) {
    for (int line = 0; line < image.height; ++line) {
      std::copy_n(image.at(0, line), image.width * 4, page.at(places[name].x, places[name].y + line));
    }
    entry(name, name);
  }
  for (const auto& [name, sprite] : aliases) entry(name, sprite);

  std::ofstream file(folder / "atlas.json");
  file << "{\n" << map << "\n}\n";
  file.close();
  return engine::write_png(page, folder / "atlas.png") && file.good();
}

}  // namespace art
