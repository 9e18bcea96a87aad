// A thing to be pictured: solid parts, each of one material, and how the viewer looks at it. Every picture gets the
// same light from above left, the same dark outline and the same thin lines where one part stands before another.
#pragma once

#include "art/show/pictures/shape.h"
#include "engine/show/image.h"

namespace art {

// What paints a surface may change its colour from place to place; the place is that of the shape as it was made.
using Paint = std::function<Vec3(Vec3 place, Vec3 color)>;

struct Material {
  Vec3 color;
  float shine = 0.15f;  // how bright the highlight is
  float metal = 0;      // how much it mirrors: sky above, dark horizon, warm ground
  float glow = 0;       // light of its own
  Paint paint = nullptr;
};

// Where something stands in the whole: made by calls that read from left to right.
struct Placement {
  glm::mat3 back{1.0f};
  Vec3 at{0.0f};
  float size = 1;

  Placement turned(Vec3 axis, float degrees) const;
  Placement moved(Vec3 by) const { return {back, at + by, size}; }
  Placement grown(float factor) const { return {back, at * factor, size * factor}; }
  Placement in(const Placement& whole) const;
  Vec3 place(Vec3 p) const { return back * (p - at) / size; }
};

struct Part {
  Material material;
  Shape shape;
  Placement placement;

  float distance(Vec3 p) const { return shape(placement.place(p)) * placement.size; }
};

struct Model {
  std::vector<Part> parts;
  float yaw = 0, pitch = 0, roll = 0;  // degrees: turned right, its top towards the viewer, counter-clockwise
  float share = 1;                     // of the picture that it fills; less for the small one of two alike
  float reach = 2.4f;                  // no part of it lies farther from the middle

  void add(const Material& material, Shape shape, const Placement& placement = {}) {
    parts.push_back({material, std::move(shape), placement});
  }
  void add(const Model& other, const Placement& placement = {}) {
    for (const Part& part : other.parts) parts.push_back({part.material, part.shape, part.placement.in(placement)});
  }
};

struct Picture {
  int width = 256, height = 256;
  float outline = 1 / 32.0f;  // of the width
  float margin = 0.02f;       // left free beside the outline
  int fine = 3;               // rays a pixel, each way
  // One colour instead of light: a silhouette, with gaps where lines would be.
  std::optional<Vec3> flat = std::nullopt;
  // Without a view the model fills the picture. With one, that point of the model lies in the middle, and the
  // picture is so many units wide.
  struct View {
    Vec2 middle{0, 0};
    float width = 2;
  };
  std::optional<View> view = std::nullopt;
};

engine::Image draw(const Model& model, const Picture& picture);

}  // namespace art
