#include "game/presentation/show/fx_governor.h"

#include "game/presentation/show/magnification.h"

namespace kav {
namespace {

using engine::Vec3;

constexpr double RANGE_M = 1300.0, NEAR_M = 160.0;
constexpr double FAR_SHARE = 0.6;
constexpr double VIEW_MARGIN_M = 10.0;
constexpr double WIDEST_ASPECT = 2.4;  // of any window, so that nobody has to know its shape

}  // namespace

void FxGovernor::begin_frame(const engine::CameraView& camera, int live) {
  _camera = camera;
  _starts = 0;
  _live = live;
}

FxGovernor::Answer FxGovernor::ask(const Request& request) {
  const Answer given = answer(request);
  ++_given[given];
  if (given == Answer::YES) {
    _starts += request.emitters;
    _live += request.emitters - request.live_emitters;
  }
  return given;
}

FxGovernor::Answer FxGovernor::answer(const Request& request) const {
  const double away = glm::distance(request.pos, _camera.pos) / magnification(_camera);
  if (away > RANGE_M) return Answer::TOO_FAR;
  if (request.just_started) return Answer::JUST_STARTED;
  if (!request.any_view && !is_in_view(request.pos, request.radius + VIEW_MARGIN_M)) return Answer::OUT_OF_VIEW;
  const auto allowed = [&](int budget) { return away <= NEAR_M ? budget : static_cast<int>(FAR_SHARE * budget); };
  if (_starts + request.emitters > allowed(_quality.starts)) return Answer::TOO_MANY_STARTS;
  if (_live + request.emitters - request.live_emitters > allowed(_quality.live)) return Answer::TOO_MANY_LIVE;
  return Answer::YES;
}

bool FxGovernor::is_in_view(const Vec3& pos, double radius) const {
  const Vec3 forward = engine::normalized(_camera.forward);
  const Vec3 right = engine::normalized(glm::cross(forward, _camera.up)), up = glm::cross(right, forward);
  const Vec3 off = pos - _camera.pos;
  const double ahead = glm::dot(off, forward), slope = std::tan(engine::radians(0.5 * _camera.fov_deg));
  // How far a point lies outside the two planes between which the view is twice `width` wide a metre ahead.
  const auto outside = [ahead](double aside, double width) {
    return (std::abs(aside) - width * ahead) / std::sqrt(1.0 + width * width);
  };
  return ahead >= -radius && outside(glm::dot(off, up), slope) <= radius &&
         outside(glm::dot(off, right), WIDEST_ASPECT * slope) <= radius;
}

}  // namespace kav
