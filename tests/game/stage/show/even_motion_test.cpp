// A match takes 30 steps a second, and a screen may show 240 pictures. What moves there has to move in all of them.
#include <map>

#include "engine/exact.h"
#include "tests/game/stage/show/started_game.h"

namespace kav {
namespace {

using engine::Mat4, engine::Vec2, engine::Vec3;

constexpr int PICTURES = 8;  // in a step
const double PICTURE_S = STEP / PICTURES;

// Finds what hops by more than a pixel and hardly moves in the pictures between, several times in a row.
class HopMeter final : public engine::TestRenderer {
 public:
  void draw(const engine::Scene* scene, const engine::CanvasList* canvas) override {
    ++_picture;
    if (!scene) return;
    _view = &scene->camera;
    _px_per_rad = 0.5 * HEIGHT / std::tan(engine::radians(_view->fov_deg / 2.0));
    look("the camera", things_of(_view, 2)[0], _view->pos, _px_per_rad / NEAR_M);
    look("the view", things_of(_view, 2)[1], _view->forward, _px_per_rad);
    visit(scene->root, Mat4(1.0f));
    for (const auto& [name, data] : scene->shared.entries()) {
      const float* const value = name.ends_with("radius") ? std::get_if<float>(&data) : nullptr;
      if (value) look(name, things_of(&data, 1)[0], Vec3(*value, 0.0f, 0.0f), _px_per_rad / NEAR_M);
    }
    std::vector<Thing>& corners = things_of(canvas, canvas->vertices.size());
    for (std::size_t i = 0; i < corners.size(); ++i) {
      look("a readout", corners[i], Vec3(canvas->vertices[i].pos, 0.0f), 1.0);
    }
  }
  const std::map<std::string, double>& hops() const { return _hops; }  // the longest of each name, in pixels

 private:
  static constexpr double HEIGHT = 900.0, NEAR_M = 40.0, FAR_M = 300.0;
  struct Thing {
    Vec3 at{0.0f};
    double between = 0.0;  // how far it moves in a picture, lately
    int hopped = 0;        // when that was, in pictures
    int hops = 0;          // in a row
  };

  // As long as there are as many, they are the same.
  std::vector<Thing>& things_of(const void* owner, std::size_t count) {
    std::vector<Thing>& things = _things[owner];
    if (things.size() != count) things.assign(count, {});
    return things;
  }
  void visit(const engine::Node& node, const Mat4& above) {
    using Kind = engine::Node::Kind;
    if (!node.visible || node.name == "Islands" || node.name == "FxSprites") return;  // particles come and go
    const Mat4 place = node.kind() == Kind::GROUP ? above : above * static_cast<const engine::Node3&>(node).local;
    if (node.kind() == Kind::MESH) look_at(node.name, &things_of(&node, 2)[0], place);
    if (node.kind() == Kind::INSTANCES) {
      const auto& instances = static_cast<const engine::InstancesNode&>(node).instances;
      std::vector<Thing>& things = things_of(&node, 2 * instances.size());
      for (std::size_t i = 0; i < instances.size(); ++i) {
        look_at(node.name, &things[2 * i], place * instances[i].transform);
      }
    }
    for (const auto& child : node.children()) visit(*child, place);
  }
  // Where it stands, and how it lies.
  void look_at(const std::string& name, Thing* ends, const Mat4& place) {
    const double ahead = glm::dot(Vec3(place[3]) - _view->pos, _view->forward);
    if (ahead < 1.0 || ahead > FAR_M) return;
    look(name, ends[0], Vec3(place[3]), _px_per_rad / ahead);
    look(name, ends[1], Vec3(place[3] + place[2]), _px_per_rad / ahead);
  }
  void look(std::string_view name, Thing& thing, const Vec3& at, double px) {
    const double moved = px * glm::distance(std::exchange(thing.at, at), at);
    const int since = _picture - thing.hopped;
    if (moved <= 1.0 || moved < 5.0 * thing.between || since <= PICTURES / 2) {
      thing.between = std::max(0.5 * thing.between, moved);
      return;
    }
    thing.hops = since < 5 * PICTURES ? thing.hops + 1 : 1;
    thing.hopped = _picture;
    thing.between = 0.0;
    if (thing.hops < 4) return;
    double& longest = _hops[std::string(name)];
    longest = std::max(longest, moved);
  }

  const engine::CameraView* _view = nullptr;
  double _px_per_rad = 0.0;
  int _picture = 0;
  std::map<const void*, std::vector<Thing>> _things;
  std::map<std::string, double> _hops;
};

class EvenMotion : public StartedGame {
 protected:
  void watch(double seconds) {
    for (int i = 0; i < std::lround(seconds / PICTURE_S); ++i) game->frame(PICTURE_S);
  }
  void expect_even(std::string_view what) {
    for (const auto& [name, px] : eye.hops()) ADD_FAILURE() << what << ": " << name << " hops by " << px << " px";
  }
  HopMeter eye;
};

TEST_F(EvenMotion, NothingHopsWithTheSteps) {
  screen = &eye;
  start({"--kav-mode=quick", "--kav-seed=7"});
  run_until(Flow::PLAYING);
  Match& match = game->shown()->played.match;
  Ship &own = *sim().player(), &foe = sim().ships()[1];
  for (Ship* const ship : {&own, &foe}) {
    ship->guard.floor = 0.5;
    ship->state.supplies.fill(1);
    ship->state.harpoons = {{}};
    ship->state.crew = {{DECK.crew_hp}, {DECK.crew_hp}};
    ship->throttle = 2;
  }
  foe.teleport(own.pos2() + 50.0f * own.port_beam(), engine::exact::yaw_of(-own.port_beam()));
  match.storm.raise(own.pos2(), 300.0, {.wait = 0.0, .shrink = 20.0, .radius = 100.0, .dps = 0.0});
  sim().use_supply(own, SupplyAction::SHIELD);
  sim().use_supply(foe, SupplyAction::SHIELD);
  watch(0.8);
  expect_even("a supply is used");
  ASSERT_TRUE(match.combat.fire_harpoon(foe, own));
  display.events = {{.kind = engine::InputEvent::Kind::KEY, .key = engine::Key::C, .down = true}};
  watch(1.6);
  expect_even("a line is cut");
  match.boarding.start(foe, own);
  ASSERT_TRUE(match.boarding.is_active(own) && match.boarding.battles()[0].timed);
  watch(0.8);
  expect_even("a deck battle begins");
}

}  // namespace
}  // namespace kav
