#include <gtest/gtest.h>

#include "game/appearance/show/figures.h"

namespace kav {
namespace {

using engine::Quat;
using engine::Vec3;

// As the program `figure` does it.
Vec3 bent(const engine::Vertex& vertex, const Posture& posture) {
  const BonePlace& part = posture[static_cast<std::size_t>(vertex.uv.x)];
  return part.joint + part.turn * vertex.pos;
}

TEST(Figures, RestOnTheDeckWhateverTheyDo) {
  const engine::Surface body = build_figure(Rank::SAILOR, Skin(), 0, true);
  for (std::size_t c = 0; c < CLIPS; ++c) {
    const auto clip = static_cast<Clip>(c);
    const double seconds = clip_info(clip).seconds;
    for (double t = 0.0; t <= seconds; t += 0.05) {
      const Pose pose = pose_at(clip, t);
      const Posture posture = posture_of(pose);
      float lowest = INFINITY;
      for (const engine::Vertex& vertex : body.vertices) {
        if (vertex.uv.y == 0.0f) lowest = std::min(lowest, bent(vertex, posture).y);
      }
      EXPECT_NEAR(lowest, pose.leap, 0.07) << c << " at " << t;
    }
  }
}

TEST(Figures, HaveEachLimbOnItsOwnSide) {
  for (const Clip clip : {Clip::IDLE, Clip::STEER, Clip::RUN, Clip::SLASH, Clip::CHEER}) {
    const Posture posture = posture_of(pose_at(clip, 0.0));
    const auto at = [&](Bone bone) { return posture[static_cast<std::size_t>(bone)].joint; };
    for (const auto& [left, right] : {std::pair(Bone::ARM_L, Bone::ARM_R), {Bone::LEG_L, Bone::LEG_R}}) {
      EXPECT_GT(at(left).x, at(right).x + 0.2f) << static_cast<int>(clip);
      EXPECT_NEAR(at(left).y, at(right).y, 0.35f);
    }
    EXPECT_GT(at(Bone::HEAD).y, at(Bone::ARM_L).y);
    EXPECT_GT(at(Bone::ARM_L).y, at(Bone::LEG_L).y);
  }
}

TEST(Figures, LoopsHaveNoSeamAndActsEndWhereTheyBegin) {
  for (std::size_t c = 0; c < CLIPS; ++c) {
    const auto clip = static_cast<Clip>(c);
    if (clip == Clip::FALL || clip == Clip::STEER || clip == Clip::CHEER) continue;
    const Posture first = posture_of(pose_at(clip, 0.0)), last = posture_of(pose_at(clip, clip_info(clip).seconds));
    for (std::size_t bone = 0; bone < BONES; ++bone) {
      EXPECT_LT(glm::distance(first[bone].joint, last[bone].joint), 0.01f) << c;
    }
  }
}

TEST(Figures, TheTextureHoldsEveryPosture) {
  const engine::TextureRef texture = make_clip_texture();
  const auto number = [&](std::size_t bone, int row, int index) {
    const std::uint8_t* bytes = texture->image().at(static_cast<int>(bone) * 4, row) + 2 * index;
    return (256.0f * bytes[0] + bytes[1]) / 32767.5f - 1.0f;
  };
  for (const Clip clip : {Clip::SLASH, Clip::FALL}) {
    const ClipInfo& info = clip_info(clip);
    const int row = info.first_row + info.rows - 1;
    const Posture wanted = posture_of(pose_at(clip, info.seconds));
    for (std::size_t bone = 0; bone < BONES; ++bone) {
      const Quat turn(number(bone, row, 3), number(bone, row, 0), number(bone, row, 1), number(bone, row, 2));
      const Vec3 joint = 4.0f * Vec3(number(bone, row, 4), number(bone, row, 5), number(bone, row, 6));
      EXPECT_GT(std::abs(glm::dot(turn, wanted[bone].turn)), 0.9999f);
      EXPECT_LT(glm::distance(joint, wanted[bone].joint), 0.001f);
    }
  }
}

TEST(Figures, ActOnceAndThenRestAgain) {
  FigureMotion motion;
  motion.rest(Clip::GUN_IDLE);
  motion.act(Clip::SHOOT);
  motion.rest(Clip::RUN);
  motion.frame(0.5 * clip_info(Clip::SHOOT).seconds);
  EXPECT_EQ(motion.clip(), Clip::SHOOT) << "what is begun is finished";
  motion.frame(clip_info(Clip::SHOOT).seconds);
  EXPECT_EQ(motion.clip(), Clip::RUN);

  motion.act(Clip::SLASH);
  motion.break_off();
  motion.rest(Clip::FALL);
  EXPECT_EQ(motion.clip(), Clip::FALL) << "who is struck down doesn't finish his blow";
  for (int i = 0; i < 100; ++i) motion.frame(0.1);
  const ClipInfo& fall = clip_info(Clip::FALL);
  EXPECT_NEAR(motion.rows().x, fall.first_row + fall.rows - 1, 0.01) << "who has fallen lies there";
  EXPECT_EQ(motion.rows().z, 1.0f);
}

TEST(Figures, OfOneKindAreOneDrawCall) {
  static const FigureParts parts(Models{engine::Value()});
  engine::Scene scene;
  Figures figures(scene, parts);
  for (int i = 0; i < 50; ++i) {
    const FigureLook look{.armor = 2, .weapon = static_cast<Weapon>(i % 4), .person = i};
    figures.add(look, {}, engine::Mat4(1.0f));
  }
  const auto used = [&] {
    const auto& kinds = scene.root.children().back()->children();
    return std::ranges::count_if(
        kinds, [](const auto& node) { return !static_cast<engine::InstancesNode&>(*node).instances.empty(); });
  };
  EXPECT_EQ(used(), 1);
  EXPECT_EQ(figures.count(), 50u);
  figures.add({.costume = Look::KRAKEN, .armor = 2}, {}, engine::Mat4(1.0f));
  figures.add({.costume = Look::DAVY_JONES, .armor = 2}, {}, engine::Mat4(1.0f));
  EXPECT_EQ(used(), 3);
  figures.clear();
  EXPECT_EQ(used(), 0);
}

}  // namespace
}  // namespace kav
