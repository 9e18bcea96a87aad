/*
 * Turns poses, given as angles in degrees, into places for the bones, strings them into timed
 * clips and writes the clips into a texture. keys_of() builds the key poses of a clip, and Library
 * keeps them along with the texture rows given to the clip. pose_at() blends the two keys around a
 * moment, posture_of() works down the skeleton from the hips and sets the result on the deck, and
 * make_clip_texture() does both for row after row. Library is made once, on first use, and stays
 * constant from then on.
 */
#include "game/appearance/show/figure_pose.h"

#include <bit>

namespace kav {
namespace {

using engine::Quat;
using engine::Vec3;

constexpr double ROWS_PER_S = 20.0;
// A texel holds two numbers of two bytes. The turn fills two texels with its four numbers; the
// joint's three leave the last two bytes of the fourth texel unwritten.
constexpr int TEXELS = 4;        // for each bone: two for the turn, two for the joint
// Joints are divided by this to fit the range −1 to 1 that put() stores. One step is then 8 m /
// 65535, about 0.12 mm; a joint farther out would be clamped to the edge.
constexpr float REACH_M = 4.0f;  // no joint is farther from the origin, on any axis

// --- the skeleton -------------------------------------------------------------------------------------------

// Each joint from that of the part which carries it.
constexpr float HIPS_Y = 0.62f;
const Vec3 WAIST(0.0f, 0.12f, 0.0f), NECK(0.0f, 0.56f, 0.0f), SHOULDER(0.37f, 0.43f, 0.0f);
const Vec3 ELBOW(0.0f, -0.28f, 0.0f), HIP(0.155f, 0.0f, 0.0f), KNEE(0.0f, -0.3f, 0.0f);

// Where a part may touch the deck, from its joint.
struct Support {
  Bone bone;
  Vec3 at;
  float radius;
};
const std::array<Support, 10> SUPPORTS{{{Bone::FOOT_L, {0.0f, -0.25f, -0.06f}, 0.07f},
                                        {Bone::FOOT_R, {0.0f, -0.25f, -0.06f}, 0.07f},
                                        {Bone::FOOT_L, {0.0f, -0.25f, 0.14f}, 0.07f},
                                        {Bone::FOOT_R, {0.0f, -0.25f, 0.14f}, 0.07f},
                                        {Bone::FOOT_L, {0.0f, 0.0f, 0.0f}, 0.13f},
                                        {Bone::FOOT_R, {0.0f, 0.0f, 0.0f}, 0.13f},
                                        {Bone::HIPS, {0.0f, 0.0f, 0.0f}, 0.24f},
                                        {Bone::CHEST, {0.0f, 0.3f, 0.0f}, 0.26f},
                                        {Bone::HEAD, {0.0f, 0.28f, 0.0f}, 0.3f},
                                        {Bone::HAND_R, {0.0f, -0.28f, 0.0f}, 0.1f}}};

Quat about(const Vec3& axis, float degrees) {
  return glm::angleAxis(static_cast<float>(engine::radians(degrees)), axis);
}
const Vec3 X(1, 0, 0), Y(0, 1, 0), Z(0, 0, 1);

// Read from right to left: tilt first, then lean, then turn, so a part leans toward where it has
// been turned. The tilt is negated because a positive angle about z would tip the part to its
// right.
Quat turned(const Turned& t) { return about(Y, t.turn) * about(X, t.lean) * about(Z, -t.tilt); }
// `side`: 1 for the left, −1 for the right.
Quat upper(const Limb& limb, float side) {
  // A limb hangs along −y, so a positive angle about x would swing it backward, hence the minus.
  // inward is applied last and swings a limb that is already raised; one that hangs straight down
  // is merely twisted. side mirrors out and inward.
  return about(Y, -side * limb.inward) * about(X, -limb.forward) * about(Z, side * limb.out);
}

// Places the two parts of a limb, upper then lower, from the part that carries them, which must
// already be in `all`. bends is −1 for an arm and 1 for a leg: its sign picks elbow or knee, and
// bends a forearm forward but a shin backward. The lower part must follow the upper one in Bone.
void hang(Posture& all, Bone from, Bone upper_part, const Vec3& joint, const Limb& limb, float side, float bends) {
  const auto at = [&](Bone bone) -> BonePlace& { return all[static_cast<std::size_t>(bone)]; };
  const Bone lower_part = static_cast<Bone>(static_cast<int>(upper_part) + 1);
  const BonePlace& body = at(from);
  at(upper_part) = {body.joint + body.turn * joint, body.turn * upper(limb, side)};
  const BonePlace& above = at(upper_part);
  at(lower_part) = {above.joint + above.turn * (bends > 0.0f ? KNEE : ELBOW),
                    above.turn * about(Y, -side * limb.roll) * about(X, bends * limb.bend)};
}

// --- poses --------------------------------------------------------------------------------------------------------

// What a clip starts from: relaxed, weapon in the right hand.
constexpr Pose STAND{.arm_l = {.forward = 4, .out = 14, .bend = 18},
                     .arm_r = {.forward = 6, .out = 14, .bend = 22},
                     .leg_l = {.out = 7},
                     .leg_r = {.out = 7}};

// Changes a copy, so the base pose stays as it is. Setting one field keeps the others, but setting
// a whole limb, as in arm_r = {...}, puts the numbers left out to 0 and not to those of the base.
template <class Change>
constexpr Pose with(Pose pose, Change change) {
  change(pose);
  return pose;
}

struct Key {
  double at;  // s
  Pose pose;
};
struct Keys {
  bool loops;
  std::vector<Key> keys;  // the first at 0; a loop's last is its first again
};

// Breathing: what stands still looks dead.
Keys breathing(const Pose& pose, double seconds, float sway) {
  // Both swings are offset from the pose itself, not from one another. The head turns against the
  // chest to keep the gaze steady: with a sway of 8 it ends at 8 - 4 = 4 degrees in one swing and
  // at -8 + 12 = 4 in the other.
  const Pose in = with(pose, [&](Pose& p) {
    p.chest.lean -= 2.5f;
    p.chest.turn += sway;
    p.head.lean += 2;
    p.head.turn -= 0.5f * sway;
    p.arm_l.out += 4;
    p.arm_r.out += 3;
    p.arm_r.bend += 4;
    p.hips.tilt += 0.3f * sway;
  });
  const Pose back = with(pose, [&](Pose& p) {
    p.chest.turn -= sway;
    p.head.turn += 1.5f * sway;
    p.hips.tilt -= 0.3f * sway;
  });
  return {true, {{0.0, pose}, {0.3 * seconds, in}, {0.65 * seconds, back}, {seconds, pose}}};
}

const Pose AT_EASE = with(STAND, [](Pose& p) {  // a hand on the hip, the weapon over the shoulder
  p.arm_l = {.forward = 0, .out = 38, .bend = 86, .roll = 62};
  p.arm_r = {.forward = 14, .out = 12, .bend = 118};
  p.hips.tilt = 3;
  p.leg_l.forward = 8;
});
const Pose GUARD = with(STAND, [](Pose& p) {  // sword up, ready to strike
  p.hips.turn = 24;
  p.chest.lean = 8;
  p.head.turn = -20;
  p.arm_r = {.forward = 42, .out = 12, .inward = -18, .bend = 62};
  p.arm_l = {.forward = -22, .out = 42, .bend = 50};
  p.leg_l = {.forward = -20, .out = 9, .bend = 10};
  p.leg_r = {.forward = 26, .out = 9, .bend = 26};
});
const Pose PISTOL_UP = with(STAND, [](Pose& p) {
  p.hips.turn = 30;
  p.head.turn = -26;
  p.arm_r = {.forward = 52, .out = 8, .bend = 78};
  p.arm_l = {.forward = 0, .out = 34, .bend = 74, .roll = 50};
  p.leg_l = {.forward = -10, .out = 9};
  p.leg_r = {.forward = 14, .out = 9, .bend = 8};
});
const Pose PISTOL_AIMED =
    with(PISTOL_UP, [](Pose& p) { p.arm_r = {.forward = 88, .out = 0, .inward = -28, .bend = 0}; });
const Pose RIFLE_HELD = with(STAND, [](Pose& p) {  // upright before the shoulder
  p.hips.turn = -14;
  p.head.turn = 12;
  p.arm_r = {.forward = 12, .out = 14, .bend = 138};
  p.arm_l = {.forward = 40, .out = 4, .inward = 20, .bend = 84, .roll = 24};
  p.leg_l = {.forward = 12, .out = 9};
  p.leg_r = {.forward = -8, .out = 9};
});
const Pose RIFLE_AIMED = with(STAND, [](Pose& p) {
  p.hips.turn = -34;
  p.chest.lean = 6;
  p.head = {.lean = 4, .turn = 30, .tilt = -12};
  p.arm_r = {.forward = 86, .out = 0, .inward = 36, .bend = 0};
  p.arm_l = {.forward = 80, .out = 0, .inward = -22, .bend = 0};
  p.leg_l = {.forward = 26, .out = 9, .bend = 22};
  p.leg_r = {.forward = -18, .out = 9, .bend = 6};
});
const Pose GLASS_UP = with(STAND, [](Pose& p) {
  p.chest.lean = -4;
  p.head.lean = 3;
  p.arm_r = {.forward = 96, .out = 10, .inward = 12, .bend = 62, .roll = 36};
  p.arm_l = {.forward = 82, .out = 0, .inward = 26, .bend = 36, .roll = 20};
  p.leg_r.forward = 14;
});

Pose steering(float rudder) {  // −1 hard to port, 1 hard to starboard
  return with(STAND, [&](Pose& p) {
    p.chest.tilt = -9 * rudder;
    p.chest.lean = 6;
    p.chest.turn = -10 * rudder;
    p.head.turn = -12 * rudder;
    p.arm_l = {.forward = 66 + 20 * rudder, .out = 4, .inward = 8 + 10 * rudder, .bend = 14};
    p.arm_r = {.forward = 62 - 20 * rudder, .out = 6, .inward = 8 - 10 * rudder, .bend = 20};
    p.leg_l = {.forward = 6 + 10 * rudder, .out = 10};
    p.leg_r = {.forward = 6 - 10 * rudder, .out = 10};
  });
}

Pose stride(float way) {  // 1: the left foot ahead
  return with(STAND, [&](Pose& p) {
    p.leap = 0.05f;
    p.chest = {.lean = 15, .turn = 14 * way};
    p.head = {.lean = -8, .turn = -12 * way};
    p.leg_l = {.forward = 14 + 42 * way, .out = 3, .bend = 38 - 24 * way};
    p.leg_r = {.forward = 14 - 42 * way, .out = 3, .bend = 38 + 24 * way};
    p.arm_l = {.forward = -48 * way, .out = 16, .bend = 80};
    p.arm_r = {.forward = 48 * way, .out = 16, .bend = 80};
  });
}

Keys run() {
  constexpr double S = 0.44;
  const Pose pass = with(stride(0), [](Pose& p) { p.leap = 0.1f; });
  // Between strides one leg stands nearly straight while the other swings through, bent by 74
  // degrees; left and right name the one that swings. After the stride with the left foot ahead
  // the right one has to pass, so the keys must keep their order.
  const Pose left = with(pass, [](Pose& p) { p.leg_l.bend = 74, p.leg_r.bend = 10, p.leg_r.forward = 4; });
  const Pose right = with(pass, [](Pose& p) { p.leg_r.bend = 74, p.leg_l.bend = 10, p.leg_l.forward = 4; });
  return {true, {{0.0, stride(1)}, {0.25 * S, right}, {0.5 * S, stride(-1)}, {0.75 * S, left}, {S, stride(1)}}};
}

Keys slash() {
  const Pose wound = with(GUARD, [](Pose& p) {  // far behind the shoulder
    p.hips.turn = -22;
    p.chest = {.lean = -12, .turn = -26};
    p.head.turn = 40;
    p.arm_r = {.forward = 160, .out = 34, .bend = 70};
    p.arm_l = {.forward = 46, .out = 22, .bend = 30};
    p.leap = 0.12f;
  });
  const Pose struck = with(GUARD, [](Pose& p) {
    p.hips.turn = 34;
    p.chest = {.lean = 34, .turn = 30};
    p.head = {.lean = -22, .turn = -40};
    p.arm_r = {.forward = 58, .out = 0, .inward = 34, .bend = 4};
    p.arm_l = {.forward = -54, .out = 34, .bend = 20};
    p.leg_r = {.forward = 56, .out = 8, .bend = 54};
    p.leg_l = {.forward = -42, .out = 8, .bend = 8};
    p.ahead = 0.2f;
  });
  // The same pose at 0.24 and 0.4 holds the blow for a moment. The clip begins and ends in GUARD,
  // where SWORD_IDLE starts too, so the two join without a jump.
  return {false, {{0.0, GUARD}, {0.12, wound}, {0.24, struck}, {0.4, struck}, {0.62, GUARD}}};
}

Keys stab() {
  const Pose drawn = with(GUARD, [](Pose& p) {
    p.chest = {.lean = 0, .turn = -34};
    p.arm_r = {.forward = -30, .out = 12, .bend = 106};
    p.arm_l = {.forward = 62, .out = 14, .bend = 20};
  });
  const Pose thrust = with(GUARD, [](Pose& p) {
    p.chest = {.lean = 22, .turn = 34};
    p.head = {.lean = -14, .turn = -44};
    p.arm_r = {.forward = 56, .out = 0, .inward = 24, .bend = 0};
    p.arm_l = {.forward = -62, .out = 30, .bend = 10};
    p.leg_r = {.forward = 62, .out = 8, .bend = 60};
    p.leg_l = {.forward = -46, .out = 8, .bend = 4};
    p.ahead = 0.3f;
  });
  return {false, {{0.0, GUARD}, {0.12, drawn}, {0.22, thrust}, {0.38, thrust}, {0.6, GUARD}}};
}

Keys shot(const Pose& ready, const Pose& aimed, float kick) {
  // kick is in degrees. With the pistol's 34 the right arm jumps from 88 to 122 and the chest goes
  // back by 17, within 0.05 s; coming down again takes 0.2 s.
  const Pose kicked = with(aimed, [&](Pose& p) {
    p.chest.lean -= 0.5f * kick;
    p.arm_r.forward += kick;
    p.arm_r.bend += 0.6f * kick;
    p.arm_l.forward += 0.3f * kick;
    p.head.lean -= 0.3f * kick;
  });
  return {false, {{0.0, ready}, {0.13, aimed}, {0.17, aimed}, {0.22, kicked}, {0.42, aimed}, {0.75, ready}}};
}

Keys flinch() {
  const Pose struck = with(STAND, [](Pose& p) {
    p.hips.lean = -10;
    p.chest = {.lean = -24, .turn = 18};
    p.head = {.lean = -26, .turn = 14};
    p.arm_l = {.forward = 40, .out = 66, .bend = 40};
    p.arm_r = {.forward = 30, .out = 70, .bend = 30};
    p.leg_l = {.forward = 22, .out = 8, .bend = 6};
    p.leg_r = {.forward = -24, .out = 8, .bend = 40};
    p.ahead = -0.22f;
  });
  return {false, {{0.0, STAND}, {0.07, struck}, {0.2, struck}, {0.42, STAND}}};
}

Keys fall() {
  const Pose hit = with(STAND, [](Pose& p) {
    p.chest = {.lean = -26, .turn = 20};
    p.head.lean = -30;
    p.arm_l = {.forward = 96, .out = 50, .bend = 20};
    p.arm_r = {.forward = 80, .out = 56, .bend = 20};
    p.leg_r = {.forward = 30, .out = 8, .bend = 20};
    p.ahead = -0.15f;
    p.leap = 0.22f;
  });
  const Pose flying = with(hit, [](Pose& p) {
    p.hips.lean = -58;
    p.leg_l = {.forward = 62, .out = 14, .bend = 20};
    p.leg_r = {.forward = 44, .out = 14, .bend = 40};
    p.ahead = -0.45f;
    p.leap = 0.16f;
  });
  // Starts from STAND and not from flying, so nothing of the flight is left in it. No height is
  // given: posture_of() lowers the body until its lowest ball touches the deck.
  const Pose lying = with(STAND, [](Pose& p) {
    p.hips = {.lean = -88, .turn = 0};
    p.chest.lean = -2;
    p.head = {.lean = 6, .turn = 34};
    p.arm_l = {.forward = 0, .out = 92, .bend = 24};
    p.arm_r = {.forward = 0, .out = 70, .bend = 16};
    p.leg_l = {.forward = 4, .out = 26, .bend = 0};
    p.leg_r = {.forward = 26, .out = 18, .bend = 52};
    p.ahead = -0.75f;
  });
  const Pose bounced = with(lying, [](Pose& p) {
    p.leg_l.forward = 30;
    p.leg_r.forward = 46;
    p.leap = 0.1f;
  });
  return {false, {{0.0, STAND}, {0.1, hit}, {0.28, flying}, {0.45, lying}, {0.54, bounced}, {0.66, lying}}};
}

Keys cheer() {  // jumps, weapon high
  const Pose crouched = with(STAND, [](Pose& p) {
    p.chest.lean = 16;
    p.arm_l = {.forward = -20, .out = 24, .bend = 60};
    p.arm_r = {.forward = 60, .out = 20, .bend = 100};
    p.leg_l = {.forward = 36, .out = 12, .bend = 70};
    p.leg_r = {.forward = 36, .out = 12, .bend = 70};
  });
  const Pose high = with(STAND, [](Pose& p) {
    p.leap = 0.5f;
    p.chest.lean = -8;
    p.head.lean = -18;
    p.arm_l = {.forward = 170, .out = 24, .bend = 10};
    p.arm_r = {.forward = 172, .out = 20, .bend = 6};
    p.leg_l = {.forward = 10, .out = 18, .bend = 50};
    p.leg_r = {.forward = -4, .out = 18, .bend = 34};
  });
  // The crouch at both 0.48 and 0.54 is a short rest on the deck before the loop jumps again.
  return {true, {{0.0, crouched}, {0.24, high}, {0.48, crouched}, {0.54, crouched}}};
}

Keys victory() {  // pumps the weapon, chest out
  const Pose low = with(STAND, [](Pose& p) {
    p.chest.lean = -6;
    p.head.lean = -10;
    p.arm_l = {.forward = 10, .out = 46, .bend = 100, .roll = 60};
    p.arm_r = {.forward = 140, .out = 22, .bend = 80};
    p.leg_l = {.out = 14};
    p.leg_r = {.out = 14};
  });
  const Pose high = with(low, [](Pose& p) {
    p.chest = {.lean = -12, .tilt = 8};
    p.head.lean = -20;
    p.arm_r = {.forward = 174, .out = 12, .bend = 0};
    p.leap = 0.06f;
  });
  return {true, {{0.0, low}, {0.16, high}, {0.32, high}, {0.52, low}, {0.6, low}}};
}

Keys nod() {
  const auto head = [](float lean, float tilt) {
    return with(STAND, [&](Pose& p) {
      p.head = {.lean = lean, .tilt = tilt};
      p.chest.lean = 0.3f * lean;
    });
  };
  return {false, {{0.0, STAND}, {0.2, head(20, 4)}, {0.38, head(-6, 4)}, {0.56, head(20, 2)}, {0.9, STAND}}};
}

Keys keys_of(Clip clip) {
  // Every clip needs a case with at least two keys: Library reads the time of the last one, and
  // pose_at() blends between two. The empty result at the end would serve neither.
  switch (clip) {
    case Clip::IDLE:
      return breathing(AT_EASE, 2.6, 8);
    case Clip::SWORD_IDLE:
      return breathing(GUARD, 1.4, 5);
    case Clip::GUN_IDLE:
      return breathing(PISTOL_UP, 1.8, 4);
    case Clip::RIFLE_IDLE:
      return breathing(RIFLE_HELD, 2.2, 5);
    case Clip::GLASS:
      return breathing(GLASS_UP, 3.0, 9);
    case Clip::STEER:
      // The time stands for the rudder here, as (rudder + 1) / 2: 0.25 is halfway to port, 0.5 is
      // midships.
      return {false, {{0.0, steering(-1)}, {0.5, steering(0)}, {1.0, steering(1)}}};
    case Clip::RUN:
      return run();
    case Clip::SLASH:
      return slash();
    case Clip::STAB:
      return stab();
    case Clip::SHOOT:
      return shot(PISTOL_UP, PISTOL_AIMED, 34);
    case Clip::SHOOT_RIFLE:
      return shot(RIFLE_HELD, RIFLE_AIMED, 16);
    case Clip::HIT:
      return flinch();
    case Clip::FALL:
      return fall();
    case Clip::CHEER:
      return cheer();
    case Clip::VICTORY:
      return victory();
    case Clip::NOD:
      return nod();
  }
  return {};
}

struct Library {
  std::array<Keys, CLIPS> keys;
  std::array<ClipInfo, CLIPS> infos;

  Library() {
    int row = 0;
    for (std::size_t i = 0; i < CLIPS; ++i) {
      keys[i] = keys_of(static_cast<Clip>(i));
      const double seconds = keys[i].keys.back().at;
      // One row more than there are steps, so that the first and the last moment both have one.
      // IDLE with its 2.6 s takes 52 steps and 53 rows, so SWORD_IDLE begins at row 53. Uneven
      // lengths are rounded up: 0.62 s gives 13 steps.
      infos[i] = {seconds, keys[i].loops, row, static_cast<int>(std::ceil(seconds * ROWS_PER_S)) + 1};
      row += infos[i].rows;
    }
  }
  int rows() const { return infos.back().first_row + infos.back().rows; }
};
const Library& library() {
  static const Library clips;
  return clips;
}

void put(std::uint8_t* texel, float value) {  // −1 to 1 in two bytes
  // The clamp keeps the result within 16 bits. −1 gives 0, 1 gives 65535, and 0 comes to 32767.5,
  // which rounds to 32768, the bytes 128 and 0. The high byte goes first, and a reader must join
  // them in that order.
  const auto bits = static_cast<unsigned>(std::lround((engine::clamp(value, -1.0f, 1.0f) * 0.5f + 0.5f) * 65535.0f));
  texel[0] = static_cast<std::uint8_t>(bits >> 8);
  texel[1] = static_cast<std::uint8_t>(bits & 255);
}

}  // namespace

// Sees a pose as a plain row of 31 floats, so a new float field is blended without a change here,
// while the bits of any other type would be mixed as if they were floats. Angles go straight from
// number to number, not the shorter way round: 160 and −30 meet at 65.
Pose mix(const Pose& from, const Pose& to, double share) {
  using Numbers = std::array<float, sizeof(Pose) / sizeof(float)>;
  auto numbers = std::bit_cast<Numbers>(from);
  const auto goal = std::bit_cast<Numbers>(to);
  for (std::size_t i = 0; i < numbers.size(); ++i) {
    numbers[i] += (goal[i] - numbers[i]) * static_cast<float>(share);
  }
  return std::bit_cast<Pose>(numbers);
}

Posture posture_of(const Pose& pose) {
  Posture all;
  const auto at = [&](Bone bone) -> BonePlace& { return all[static_cast<std::size_t>(bone)]; };
  // Hips come first, then chest and head, then the limbs, as a place is worked out from the one
  // that carries it. HIPS_Y is just a start: the shift at the end cancels it.
  const BonePlace& hips = at(Bone::HIPS) = {{0.0f, HIPS_Y, 0.0f}, turned(pose.hips)};
  const BonePlace& chest = at(Bone::CHEST) = {hips.joint + hips.turn * WAIST, hips.turn * turned(pose.chest)};
  at(Bone::HEAD) = {chest.joint + chest.turn * NECK, chest.turn * turned(pose.head)};
  const Vec3 mirror(-1.0f, 1.0f, 1.0f);
  hang(all, Bone::CHEST, Bone::ARM_L, SHOULDER, pose.arm_l, 1.0f, -1.0f);
  hang(all, Bone::CHEST, Bone::ARM_R, SHOULDER * mirror, pose.arm_r, -1.0f, -1.0f);
  hang(all, Bone::HIPS, Bone::LEG_L, HIP, pose.leg_l, 1.0f, 1.0f);
  hang(all, Bone::HIPS, Bone::LEG_R, HIP * mirror, pose.leg_r, -1.0f, 1.0f);

  float lowest = INFINITY;
  for (const Support& support : SUPPORTS) {
    const BonePlace& part = at(support.bone);
    lowest = std::min(lowest, (part.joint + part.turn * support.at).y - support.radius);
  }
  // If bent legs leave the lowest ball at 0.1, the whole figure sinks by 0.1; a leap then counts
  // from the deck. The shift is the same for all parts, so the posture keeps its shape.
  for (BonePlace& part : all) part.joint += Vec3(0.0f, pose.leap - lowest, pose.ahead);
  return all;
}

const ClipInfo& clip_info(Clip clip) { return library().infos[static_cast<std::size_t>(clip)]; }

Pose pose_at(Clip clip, double seconds) {
  const std::vector<Key>& keys = library().keys[static_cast<std::size_t>(clip)].keys;
  // The search starts at the second key and falls back on the last, so there is a key on both
  // sides whatever the time. In SLASH, 0.18 finds the key at 0.24, steps back to 0.12 and mixes
  // half and half. Loops are not wrapped here: that is up to the caller.
  const auto next = std::find_if(keys.begin() + 1, keys.end() - 1, [&](const Key& key) { return key.at >= seconds; });
  const Key &from = *(next - 1), &to = *next;
  return mix(from.pose, to.pose, engine::smoothstep(from.at, to.at, seconds));
}

engine::TextureRef make_clip_texture() {
  engine::Image image(static_cast<int>(BONES) * TEXELS, library().rows());
  for (std::size_t c = 0; c < CLIPS; ++c) {
    const ClipInfo& clip = library().infos[c];
    for (int row = 0; row < clip.rows; ++row) {
      // The rows are evenly spaced, with the last exactly at the end. The division needs two rows
      // or more, which a clip longer than 0 s has.
      const Posture posture = posture_of(pose_at(static_cast<Clip>(c), clip.seconds * row / (clip.rows - 1)));
      for (std::size_t bone = 0; bone < BONES; ++bone) {
        const BonePlace& part = posture[bone];
        std::uint8_t* texels = image.at(static_cast<int>(bone) * TEXELS, clip.first_row + row);
        const std::array numbers{part.turn.x,
                                 part.turn.y,
                                 part.turn.z,
                                 part.turn.w,
                                 part.joint.x / REACH_M,
                                 part.joint.y / REACH_M,
                                 part.joint.z / REACH_M};
        for (std::size_t i = 0; i < numbers.size(); ++i) put(texels + 2 * i, numbers[i]);
      }
    }
  }
  // Mipmaps would average the high and low bytes of different numbers and bones, and the result
  // could not be read back.
  return std::make_shared<engine::Texture>(std::move(image), engine::Texture::Use{.repeat = false, .mipmaps = false});
}

}  // namespace kav
