#include "engine/show/mesh.h"

#include <gtest/gtest.h>

#include <glm/gtc/matrix_transform.hpp>

namespace engine {
namespace {

struct Shape {
  const char* name;
  std::function<void(MeshBuilder&)> add;
  double volume;  // 0: it has no inside
};

const double SIDES_12 = 12 * 0.5 * std::sin(TAU / 12);  // the area of a regular polygon in the unit circle
const Shape SHAPES[] = {
    {"triangle",
     [](MeshBuilder& b) {
       b.triangle({0, 0, 0}, {0, 1, 0}, {1, 0, 0});
     },
     0.0},
    {"quad",
     [](MeshBuilder& b) {
       b.quad({0, 0, 5}, {0, 1, 5}, {1, 1, 6}, {1, 0, 6});
     },
     0.0},
    {"box",
     [](MeshBuilder& b) {
       b.box({1, 2, 3}, {2, 3, 4});
     },
     24.0},
    {"cylinder",
     [](MeshBuilder& b) {
       b.cylinder({0, 0, 0}, {0, 3, 0}, 2.0, 2.0, 12);
     },
     12.0 * SIDES_12},
    {"cone",
     [](MeshBuilder& b) {
       b.cylinder({1, 0, 0}, {1, 0, -3}, 2.0, 0.0, 12);
     },
     4.0 * SIDES_12},
    {"pipe",
     [](MeshBuilder& b) {
       b.cylinder({0, 0, 0}, {1, 2, 3}, 0.5, 1.0, 7, false);
     },
     0.0},
    {"sphere",
     [](MeshBuilder& b) {
       b.sphere({3, 0, 0}, {1, 2, 3}, 96, 48);
     },
     4.0 / 3 * PI * 6},
};

Vec3 facing(const Surface& surface, std::size_t i) {
  const auto pos = [&](std::size_t k) { return surface.vertices[surface.indices[i + k]].pos; };
  return glm::cross(pos(2) - pos(0), pos(1) - pos(0));
}

double volume(const Surface& surface) {
  double sum = 0.0;
  for (std::size_t i = 0; i < surface.indices.size(); i += 3) {
    sum += glm::dot(surface.vertices[surface.indices[i]].pos, facing(surface, i)) / 6.0;
  }
  return sum;
}

TEST(MeshBuilder, TrianglesRunClockwiseWhereNormalsPoint) {
  const Mat4 turned = glm::rotate(Mat4(1.0f), 1.0f, Vec3(1, 2, 3));
  const Mat4 mirrored = glm::scale(glm::translate(Mat4(1.0f), Vec3(5, 0, 0)), Vec3(-1, 1, 1));
  const Mat4 stretched = glm::scale(Mat4(1.0f), Vec3(1, 4, 1)) * turned;
  for (const Shape& shape : SHAPES) {
    for (const Mat4& transform : {Mat4(1.0f), turned, mirrored, stretched}) {
      MeshBuilder builder;
      builder.transform = transform;
      shape.add(builder);
      const Surface surface = builder.take(nullptr);
      ASSERT_FALSE(surface.indices.empty()) << shape.name;
      for (std::size_t i = 0; i < surface.indices.size(); i += 3) {
        const Vec3 out = normalized(facing(surface, i));
        for (std::size_t k = i; k < i + 3; ++k) {
          const Vec3& normal = surface.vertices[surface.indices[k]].normal;
          ASSERT_NEAR(glm::length(normal), 1.0, 1e-5) << shape.name;
          ASSERT_GT(glm::dot(out, normal), 0.5) << shape.name << ", triangle " << i / 3;
        }
      }
      if (shape.volume > 0.0) {
        const double expected = shape.volume * std::abs(glm::determinant(transform));
        EXPECT_NEAR(volume(surface), expected, 0.01 * expected) << shape.name << " must be closed and face outward";
      }
    }
  }
}

TEST(MeshBuilder, PaintsAndMovesWhatIsAddedAndLeavesTheRest) {
  MeshBuilder builder;
  builder.color = Vec4(1.0f, 0.5f, 1.0f, 1.0f);
  builder.triangle({0, 0, 0}, {0, 1, 0}, {1, 0, 0});
  const Surface first = builder.take(nullptr);
  EXPECT_TRUE(builder.vertices().empty());

  builder.add(first);
  builder.transform = glm::translate(Mat4(1.0f), Vec3(0, 0, 7));
  builder.add(first);
  const Surface both = builder.take(nullptr);
  EXPECT_EQ(both.indices, (std::vector<std::uint32_t>{0, 1, 2, 3, 4, 5}));
  EXPECT_EQ(both.vertices[1].pos, Vec3(0, 1, 0));
  EXPECT_EQ(both.vertices[4].pos, Vec3(0, 1, 7));
  EXPECT_EQ(both.vertices[4].color.g, 0.25f);
}

TEST(MeshBuilder, SmoothNormalsAreSharedAcrossAnEdge) {
  MeshBuilder roof;  // two slopes with separate vertices along the ridge
  roof.quad({-1, 0, 0}, {0, 1, 0}, {0, 1, 1}, {-1, 0, 1});
  roof.quad({0, 1, 0}, {1, 0, 0}, {1, 0, 1}, {0, 1, 1});
  roof.smooth_normals();
  for (const Vertex& vertex : roof.vertices()) {
    const Vec3 expected = normalized(Vec3(vertex.pos.x, 1, 0));
    EXPECT_LT(glm::distance(vertex.normal, expected), 1e-6) << vertex.pos.x;
  }
}

TEST(Mesh, BoundsHoldAllSurfaces) {
  MeshBuilder builder;
  builder.box({1, 0, 0}, {2, 2, 2});
  Surface left = builder.take(nullptr);
  builder.box({5, 0, 0}, {2, 2, 2});
  const Mesh mesh({left, builder.take(nullptr)});
  EXPECT_EQ(mesh.bounds().center, Vec3(3, 0, 0));
  EXPECT_FLOAT_EQ(mesh.bounds().radius, std::sqrt(11.0f));
  EXPECT_EQ(Mesh({}).bounds().radius, 0.0f);
}

}  // namespace
}  // namespace engine
