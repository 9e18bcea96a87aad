// Looks for flashes that can cause seizures, in pictures that are shown to it one after the other.
//
// It counts as the guidelines for television and web pages do. A flash is a pair of opposing changes, such as brighter
// and darker again. Each is at least a tenth of the relative luminance of white, and its darker side lies below 0.8 of
// that; to or from a saturated red, less will do. It counts where more than a quarter of a field of ten degrees changes
// at about the same time. On a large screen on a desk such a field is a third as high as the picture, on others it
// takes up more. More than three flashes in any second are too many.
//
// What evens out within a field is no change of it: a striped sail that passes, or the sea's glitter.
#pragma once

#include <vector>

#include "engine/show/image.h"

namespace engine {

class FlashMeter {
 public:
  static constexpr int SAFE = 3;  // flashes in any second

  void see(const Image& picture, double now);  // s

  struct Worst {
    int flashes = 0;   // in one second
    double at = 0.0;   // when that ended
    Vec2 where{0.0f};  // as a share of the picture
  };
  const Worst& light() const { return _light.worst; }
  const Worst& red() const { return _red.worst; }

 private:
  struct Cell {          // a small part of the picture
    float last = -1.0f;  // as far as it has gone since its last change; negative: nobody has seen it yet
    bool was_red = false;
    int way = 0;  // of that change: 1 up, −1 down
    double changed = 0.0;

    void follow(float value, bool is_red, bool counts, double now);  // counts: as a change, if it goes another way
  };
  struct Field {
    int way = 0;
    std::vector<double> changes;  // when, in the last second
  };
  struct Kind {
    std::vector<Cell> cells;
    std::vector<Field> fields;
    Worst worst;
  };
  static void look_around(Kind& kind, double now);

  Kind _light, _red;
};

}  // namespace engine
