// How a surface looks: a standard surface with fields, or a program of the game's own with values by name.
//
// Materials are shared; things drawn with the same mesh and the same material become one draw call, so share
// them by key and put what differs from thing to thing into the instance's four floats.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/show/image.h"

namespace engine {

// An sRGB colour as linear light.
Vec4 linear(const Color& color);

enum class Blend { OPAQUE, ALPHA, ADD, MULTIPLY, PREMULTIPLIED };

// Values by name. A name that the program lacks is ignored, one that was never set reads as zero.
// Setting a value that exists allocates nothing.
class Params {
 public:
  using Data = std::variant<float, Vec2, Vec3, Vec4, Color, TextureRef, std::vector<Vec4>>;
  struct Entry {
    std::string name;
    Data data;
  };

  void set(std::string_view name, double value);
  void set(std::string_view name, const Vec2& value);
  void set(std::string_view name, const Vec3& value);
  void set(std::string_view name, const Vec4& value);
  void set(std::string_view name, const Color& value);  // a scene's programs read linear light
  void set(std::string_view name, TextureRef value);
  void set(std::string_view name, std::span<const Vec4> values);  // arrays keep their length

  const std::vector<Entry>& entries() const { return _entries; }

 private:
  Data& at(std::string_view name);

  std::vector<Entry> _entries;
};

class Material {
 public:
  Material();
  explicit Material(std::string program_name);  // kav/shaders/<program_name>.glsl

  // --- how it meets what was drawn before
  Blend blend = Blend::OPAQUE;
  bool two_sided = false;
  bool depth_test = true, depth_write = true;
  bool fogged = true;
  int priority = 0;          // lower is drawn first; of equals, transparent things from far to near
  double sort_offset = 0.0;  // m, counted as nearer
  // --- the standard surface; ignored by a program of one's own
  Color albedo, emission{0, 0, 0, 1};
  TextureRef albedo_map;
  double emission_energy = 1.0;
  double roughness = 0.8, metallic = 0.0;
  bool vertex_colors = false;  // sRGB, multiply the albedo
  bool unshaded = false, receives_shadows = true;

  Params params;
  std::shared_ptr<const Params> common;  // on a canvas: what it shares with other materials; its own come first

  const std::string& program() const { return _program; }
  bool standard() const { return _program == "surface"; }  // has no program of its own
  std::uint32_t id() const { return _id; }                 // never reused in a run

 private:
  std::string _program;
  std::uint32_t _id;
};
using MaterialRef = std::shared_ptr<Material>;

}  // namespace engine
