#include "art/show/pictures/chrome.h"

#include "art/show/pictures/shape.h"

namespace art {
namespace {

using engine::Image;
using engine::PI;

std::uint8_t byte(double x) { return static_cast<std::uint8_t>(std::lround(255 * engine::clamp(x, 0.0, 1.0))); }

struct Rope {
  double radius;           // of the rope
  double corner;           // of the line it follows
  double margin, tile;     // pixels
  double strand, in_tile;  // length of a strand's turn in the corners and in the tiles between

  static constexpr int TURNS_IN_CORNER = 5, TURNS_IN_TILE = 4;

  explicit Rope(double margin) : margin(margin) {
    const double point = margin / 20.667;  // the kit lays a margin over so many points
    radius = 2.8 * point;
    corner = 15.7 * point;  // its outer edge lies 3.5 points outside the card
    strand = (2 * (margin - radius - corner) + corner * PI / 2) / TURNS_IN_CORNER;
    tile = std::round(strand * TURNS_IN_TILE);
    in_tile = tile / TURNS_IN_TILE;
  }

  // Turns of the strands from a corner's middle on, so that corners and tiles meet in the same place of a turn.
  double turns(double along) const {
    const double end = TURNS_IN_CORNER * strand / 2;
    return along < end ? along / strand : TURNS_IN_CORNER / 2.0 + (along - end) / in_tile;
  }
};

}  // namespace

Image rope_mask(int margin) {
  constexpr int FINE = 4;
  const Rope rope(margin);
  const int size = 2 * margin + static_cast<int>(rope.tile);
  const double half = size / 2.0, bend = rope.radius + rope.corner;
  Image image(size, size);
  for (int y = 0; y < size; ++y) {
    for (int x = 0; x < size; ++x) {
      double light = 0, cover = 0;
      for (int sample = 0; sample < FINE * FINE; ++sample) {
        const double px = x + (sample % FINE + 0.5) / FINE, py = y + (sample / FINE + 0.5) / FINE;
        // All four corners are the upper left one; every other is run through backwards.
        const double dx = std::min(px, size - px), dy = std::min(py, size - py);
        const double way = (px < half) == (py < half) ? 1 : -1;
        double across, along;
        if (dx < bend && dy < bend) {
          across = std::hypot(bend - dx, bend - dy) - rope.corner;
          along = rope.corner * (std::atan2(bend - dy, bend - dx) - PI / 4);
        } else {
          across = rope.radius - std::min(dx, dy);
          along = (std::max(dx, dy) - bend + rope.corner * PI / 4) * (dy < dx ? 1 : -1);
        }
        across /= rope.radius;
        if (std::abs(across) >= 1) continue;
        const double turn = std::copysign(rope.turns(std::abs(along)), along) * way + 0.45 * across + 100;
        const double in_strand = 2 * (turn - std::floor(turn)) - 1;
        light += (0.3 + 0.7 * std::sqrt(1 - in_strand * in_strand)) * (0.5 + 0.5 * std::sqrt(1 - across * across));
        cover += 1;
      }
      std::uint8_t* pixel = image.at(x, y);
      std::fill_n(pixel, 3, byte(cover > 0 ? 1.06 * light / cover : 0.5));
      pixel[3] = byte(cover / (FINE * FINE));
    }
  }
  return image;
}

Image soft_shadow() {
  constexpr int SIZE = 160;
  constexpr double REACH = 44, ROUND = 16, SOFT = 17;
  Image image(SIZE, SIZE);
  for (int y = 0; y < SIZE; ++y) {
    for (int x = 0; x < SIZE; ++x) {
      const auto beyond = [](int at) {
        return std::max(std::abs(at + 0.5 - SIZE / 2) - (SIZE / 2 - REACH - ROUND), 0.0);
      };
      const double outside = std::hypot(beyond(x), beyond(y)) - ROUND;
      const double to_edge = std::min({x, y, SIZE - 1 - x, SIZE - 1 - y}) / 10.0;  // nothing is left at the very edge
      std::uint8_t* pixel = image.at(x, y);
      std::fill_n(pixel, 3, std::uint8_t{255});
      pixel[3] = byte(0.5 * std::erfc(outside / SOFT) * std::min(to_edge, 1.0));
    }
  }
  return image;
}

}  // namespace art
