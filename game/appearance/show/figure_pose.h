// How figures hold themselves: a small skeleton of rigid parts, and the clips that move it.
//
// A figure stands at the origin, looks along +z, and has its left hand toward +x. Whatever it does, its lowest part
// rests on the deck, so no clip can make it float or sink in. Clips are worked out once and kept in a texture that
// the program `figure` reads.
#pragma once

#include "engine/show/image.h"

namespace kav {

// The program `figure` knows them by the same numbers.
enum class Bone { HIPS, CHEST, HEAD, ARM_L, HAND_L, ARM_R, HAND_R, LEG_L, FOOT_L, LEG_R, FOOT_R };
inline constexpr std::size_t BONES = engine::KINDS<Bone>;

// Degrees. A limb at rest hangs down.
struct Turned {
  float lean = 0, turn = 0, tilt = 0;  // forward, to the left, to the left side
};
struct Limb {
  float forward = 0, out = 0, inward = 0;
  float bend = 0, roll = 0;  // of elbow or knee; a roll of 90 bends the elbow across the chest
};
struct Pose {
  float leap = 0, ahead = 0;  // m, off the deck and forward
  Turned hips, chest, head;
  Limb arm_l, arm_r, leg_l, leg_r;
};
Pose mix(const Pose& from, const Pose& to, double share);

// A part's place in the figure's frame: it turns about its joint.
struct BonePlace {
  engine::Vec3 joint{0.0f};
  engine::Quat turn{1.0f, 0.0f, 0.0f, 0.0f};
};
using Posture = std::array<BonePlace, BONES>;
Posture posture_of(const Pose& pose);

enum class Clip {
  IDLE,
  SWORD_IDLE,
  GUN_IDLE,
  RIFLE_IDLE,
  GLASS,  // looks through a spyglass
  STEER,  // no time runs in it: from hard to port to hard to starboard
  RUN,
  SLASH,
  STAB,
  SHOOT,
  SHOOT_RIFLE,
  HIT,
  FALL,
  CHEER,
  VICTORY,
  NOD,
};
inline constexpr std::size_t CLIPS = engine::KINDS<Clip>;

struct ClipInfo {
  double seconds = 0.0;
  bool loops = false;
  int first_row = 0, rows = 0;  // in the texture; the last row of a loop is its first again
};
const ClipInfo& clip_info(Clip clip);
Pose pose_at(Clip clip, double seconds);

// A row for each moment, and in it 4 texels for each bone: see the program `figure`.
engine::TextureRef make_clip_texture();

}  // namespace kav
