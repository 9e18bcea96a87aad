#include "game/stage/show/screenshots.h"

#include <filesystem>

#include "engine/log.h"

namespace kav {
namespace {

constexpr double FIRST_S = 2.0, LEAST_EVERY_S = 1.0;

}  // namespace

Screenshots::Screenshots(const LaunchOptions& options)
    : _folder(options.shots),
      _times(options.shot_at),
      _every_s(_times.empty() ? std::max(options.shot_every, LEAST_EVERY_S) : engine::INF) {
  if (_folder.empty()) return;
  std::error_code error;
  std::filesystem::create_directories(_folder, error);
  if (error) {
    engine::log_error("[kav] no shots: {} can't be made: {}", options.shots, error.message());
  } else {
    plan_next(FIRST_S - _every_s);
  }
}

void Screenshots::plan_next(double real_s) {
  _next_s = real_s + _every_s;
  if (_times.empty()) return;
  _next_s = _times.front();
  _times.erase(_times.begin());
}

void Screenshots::hurry(double real_s) {
  if (_every_s < engine::INF && !all_taken()) _next_s = std::min(_next_s, real_s);
}

void Screenshots::take(const engine::Image& picture, double real_s, std::string_view tag, std::string_view moment) {
  plan_next(real_s);
  if (picture.empty()) return;
  const std::string path = fmt::format("{}/kav_{:03}_{}.png", _folder, ++_count, tag);
  if (!engine::write_png(picture, path)) return;
  ++_saved;
  engine::log("[kav] shot {} ({})", path, moment);
}

}  // namespace kav
