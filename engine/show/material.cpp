#include "engine/show/material.h"

#include <atomic>

namespace engine {
namespace {

std::atomic<std::uint32_t> last_id{0};  // models are loaded in the background

float linear(float part) { return part <= 0.04045f ? part / 12.92f : std::pow((part + 0.055f) / 1.055f, 2.4f); }

}  // namespace

Vec4 linear(const Color& color) { return {linear(color.r), linear(color.g), linear(color.b), color.a}; }

void Params::set(std::string_view name, double value) { at(name) = static_cast<float>(value); }
void Params::set(std::string_view name, const Vec2& value) { at(name) = value; }
void Params::set(std::string_view name, const Vec3& value) { at(name) = value; }
void Params::set(std::string_view name, const Vec4& value) { at(name) = value; }
void Params::set(std::string_view name, const Color& value) { at(name) = value; }
void Params::set(std::string_view name, TextureRef value) { at(name) = std::move(value); }

void Params::set(std::string_view name, std::span<const Vec4> values) {
  Data& data = at(name);
  auto* array = std::get_if<std::vector<Vec4>>(&data);
  if (!array) array = &data.emplace<std::vector<Vec4>>();
  array->assign(values.begin(), values.end());
}

Params::Data& Params::at(std::string_view name) {
  const auto entry = std::find_if(_entries.begin(), _entries.end(), [&](const Entry& e) { return e.name == name; });
  return entry != _entries.end() ? entry->data : _entries.emplace_back(Entry{std::string(name), {}}).data;
}

Material::Material() : Material("surface") {}

Material::Material(std::string program_name) : _program(std::move(program_name)), _id(++last_id) {}

}  // namespace engine
