// All people of a scene, a draw call for each kind of them that is in sight: rank, armour, and how finely they are
// drawn. Whoever moves people adds them anew in every frame.
#pragma once

#include "engine/random.h"
#include "engine/show/scene.h"
#include "game/appearance/show/figure_mesh.h"
#include "game/appearance/show/figure_pose.h"
#include "game/naval/kav_models.h"
#include "game/rules/words.h"

namespace kav {

// What one figure does, at the view's pace.
class FigureMotion {
 public:
  // From now on; what doesn't loop stays as it ends. `since` keeps neighbours from breathing in step.
  void rest(Clip clip, double since = 0.0);
  void act(Clip clip);                   // once, then rests again
  void break_off() { _acting = false; }  // what it does besides resting
  // In a clip where no time runs.
  void hold(Clip clip, double share);
  void frame(double dt);

  Clip clip() const { return _now.clip; }
  bool acting() const { return _acting; }
  engine::Vec3 rows() const;  // as the program `figure` takes them

 private:
  struct Moment {
    Clip clip = Clip::IDLE;
    double seconds = 0.0;
    float row() const;
  };
  void turn_to(const Moment& next);

  Moment _now, _rest;
  float _before = 0.0f;  // the row that it comes from
  double _blend = 1.0;
  bool _acting = false;
};

// What tells one from another.
struct FigureLook {
  Rank rank = Rank::SAILOR;
  Look costume = Look::CLASSIC;
  int armor = 0;
  Weapon weapon = Weapon::SWORD;
  enum class Glass { NONE, AT_BELT, IN_HAND } glass = Glass::NONE;
  int person = 0;    // any number: gives a sailor hat and skin
  bool own = false;  // of the player's ship
};

// The meshes, shared by every scene. Making them takes some milliseconds.
class FigureParts {
 public:
  explicit FigureParts(const Models& models);

  static constexpr std::size_t KINDS = 20 * LOOKS.size();  // rank, armour, costume, and whether it is near
  static std::size_t kind_of(const FigureLook& look, bool near);
  const engine::MeshRef& mesh(std::size_t kind) const { return _meshes[kind]; }

 private:
  void make_kinds(Look costume, const Skin& skin, int armor, const engine::TextureRef& poses);

  std::array<engine::MeshRef, KINDS> _meshes;
};

class Figures {
 public:
  Figures(engine::Scene& scene, const FigureParts& parts);

  double detail_m = 45.0;  // seen from farther away, faces have no buttons

  void clear();
  // `place`: from its frame to the world. `flash`: of a blow, 0 to 1.
  void add(const FigureLook& look, const FigureMotion& motion, const engine::Mat4& place, double flash = 0.0);
  // Below somebody's feet: `floor` is the deck there. People are too small for the sun's own shadows.
  void add_shadow(const engine::Mat4& floor);
  std::size_t count() const;

 private:
  const engine::Scene& _scene;
  std::array<engine::InstancesNode*, FigureParts::KINDS> _nodes;
  engine::InstancesNode& _shadows;
};

}  // namespace kav
