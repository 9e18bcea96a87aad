#include "engine/show/flash_meter.h"

#include "engine/show/material.h"

namespace engine {
namespace {

constexpr int ACROSS = 160, DOWN = 90;  // cells
constexpr int FIELD = DOWN / 3, APART = FIELD / 6, FIELDS_ACROSS = (ACROSS - FIELD) / APART + 1;
constexpr int FIELDS = FIELDS_ACROSS * ((DOWN - FIELD) / APART + 1);
constexpr double TOGETHER_S = 1.0 / 3.0;  // what takes longer comes no more than three times a second

constexpr float CHANGE = 0.1f, BRIGHT = 0.8f;
constexpr float RED_CHANGE = 0.0625f, RED_SHARE = 0.8f;

// Linear light, on average.
Vec3 light_of(const Image& picture, int column, int row) {
  static const std::array<float, 256> LINEAR = [] {
    std::array<float, 256> table;
    for (std::size_t i = 0; i < table.size(); ++i) table[i] = linear(Color{static_cast<float>(i) / 255.0f, 0, 0}).r;
    return table;
  }();
  const int left = column * picture.width / ACROSS, right = std::max((column + 1) * picture.width / ACROSS, left + 1);
  const int top = row * picture.height / DOWN, foot = std::max((row + 1) * picture.height / DOWN, top + 1);
  Vec3 sum(0.0f);
  for (int y = top; y < foot; ++y) {
    for (int x = left; x < right; ++x) {
      const std::uint8_t* const texel = picture.at(x, y);
      sum += Vec3(LINEAR[texel[0]], LINEAR[texel[1]], LINEAR[texel[2]]);
    }
  }
  return sum / static_cast<float>((right - left) * (foot - top));
}

}  // namespace

void FlashMeter::see(const Image& picture, double now) {
  for (Kind* const kind : {&_light, &_red}) {
    kind->cells.resize(ACROSS * DOWN);
    kind->fields.resize(FIELDS);
  }
  for (int row = 0; row < DOWN; ++row) {
    for (int column = 0; column < ACROSS; ++column) {
      const auto i = static_cast<std::size_t>(row * ACROSS + column);
      Cell &cell = _light.cells[i], &red = _red.cells[i];
      const Vec3 light = light_of(picture, column, row);
      const float luminance = glm::dot(light, Vec3(0.2126f, 0.7152f, 0.0722f));
      const float redness = std::max(light.r - light.g - light.b, 0.0f);
      const bool is_red = redness > 0.0f && light.r >= RED_SHARE * (light.r + light.g + light.b);
      cell.follow(luminance, false,
                  std::abs(luminance - cell.last) >= CHANGE && std::min(luminance, cell.last) < BRIGHT, now);
      red.follow(redness, is_red, std::abs(redness - red.last) > RED_CHANGE && (is_red || red.was_red), now);
    }
  }
  look_around(_light, now);
  look_around(_red, now);
}

void FlashMeter::Cell::follow(float value, bool is_red, bool counts, double now) {
  const bool is_new = last < 0.0f;
  const bool goes_on = way > 0 ? value > last : way < 0 && value < last;
  if (!is_new && !goes_on) {
    if (!counts) return;
    way = value > last ? 1 : -1;
    changed = now;
  }
  last = value;
  was_red = is_red;
}

void FlashMeter::look_around(Kind& kind, double now) {
  const auto has_changed = [now](const Cell& cell) { return cell.way != 0 && cell.changed == now; };
  if (std::ranges::none_of(kind.cells, has_changed)) return;
  for (int i = 0; i < FIELDS; ++i) {
    Field& field = kind.fields[static_cast<std::size_t>(i)];
    const int left = i % FIELDS_ACROSS * APART, top = i / FIELDS_ACROSS * APART;
    std::erase_if(field.changes, [now](double at) { return at <= now - 1.0; });
    const double since = std::max(now - TOGETHER_S, field.changes.empty() ? -INF : field.changes.back());
    int up = 0;  // more cells than down
    for (int row = top; row < top + FIELD; ++row) {
      const Cell* const cells = &kind.cells[static_cast<std::size_t>(row * ACROSS + left)];
      for (int column = 0; column < FIELD; ++column) up += cells[column].changed > since ? cells[column].way : 0;
    }
    const int way = up > 0 ? 1 : -1;
    if (4 * std::abs(up) <= FIELD * FIELD || way == field.way) continue;
    field.way = way;
    field.changes.push_back(now);
    const int flashes = static_cast<int>(field.changes.size()) / 2;
    if (flashes <= kind.worst.flashes) continue;
    kind.worst = {flashes, now, Vec2(left + FIELD / 2, top + FIELD / 2) / Vec2(ACROSS, DOWN)};
  }
}

}  // namespace engine
