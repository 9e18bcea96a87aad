#include "engine/show/draw_list.h"

#include "engine/fixed_list.h"

namespace engine {
namespace {

// The space in front of all its planes.
class Space {
 public:
  void add_plane(const Vec3& normal, const Vec3& through) {
    _planes.push_back(Vec4(normal, -glm::dot(normal, through)));
  }
  bool touches(const Bounds& bounds) const {
    return std::all_of(_planes.begin(), _planes.end(), [&](const Vec4& plane) {
      return glm::dot(Vec3(plane), bounds.center) + plane.w >= -bounds.radius;
    });
  }

 private:
  FixedList<Vec4, 7> _planes;
};

Bounds bounds_of(const DrawnNode& node) {
  if (node.kind() == Node::Kind::MESH) return node.mesh->bounds();
  return static_cast<const InstancesNode&>(node).bounds;
}

Bounds to_world(const Bounds& bounds, const Mat4& world) {
  const Vec3 center(world * Vec4(bounds.center, 1.0f));
  if (bounds.radius < 0.0f) return {center, INFINITY};
  const auto length_squared = [&](int axis) { return glm::dot(Vec3(world[axis]), Vec3(world[axis])); };
  return {center, bounds.radius * std::sqrt(std::max({length_squared(0), length_squared(1), length_squared(2)}))};
}

bool is_in_range(const DrawnNode& node, double distance) {
  return distance >= node.range_begin && (node.range_end == 0.0 || distance < node.range_end);
}

// Of one of the batch's things.
bool is_in_range(const InstancesNode& batch, const Mat4& thing, const Vec3& eye) {
  const Vec3 way = Vec3(thing[3]) - eye, size(thing[0]);
  const float away = glm::dot(way, way), unit = glm::dot(size, size);
  if (unit == 0.0f) return true;  // as a rope, whose size is its program's affair
  return away >= unit * batch.each_begin * batch.each_begin && away <= unit * batch.each_end * batch.each_end;
}

InstanceData instance(const Mat4& world, const Vec4& extra) {
  const Mat4 rows = glm::transpose(world);
  return {{rows[0], rows[1], rows[2]}, extra};
}

const Material* material_of(const DrawnNode& node, const Surface& surface) {
  return node.material ? node.material.get() : surface.material.get();
}

}  // namespace

struct DrawList::View {
  Vec3 eye;
  Space seen;
  Space casting;            // from where shadows fall into view
  double casting_distance;  // beyond, no shadow reaches the eye's surroundings

  View(const CameraView& camera, const Sun& sun, double aspect)
      : casting_distance(sun.shadows == Sun::Shadows::OFF ? -INFINITY : sun.shadow_distance + SHADOW_REACH_M) {
    const Vec3 forward = normalized(camera.forward);
    const Vec3 right = normalized(glm::cross(forward, camera.up)), up = glm::cross(right, forward);
    eye = camera.pos + right * camera.shift.x + up * camera.shift.y;

    const float height = static_cast<float>(std::tan(radians(camera.fov_deg) / 2.0));
    const float width = height * static_cast<float>(aspect);
    const Vec3 toward_sun = normalized(sun.toward);
    // Shadows move away from the sun, so none comes in through a plane whose front faces it.
    const auto add_plane = [&](const Vec3& normal, const Vec3& through) {
      seen.add_plane(normal, through);
      if (glm::dot(normal, toward_sun) >= 0.0f) casting.add_plane(normal, through);
    };
    for (const Vec3& side : {right, -right}) add_plane(normalized(forward * width + side), eye);
    for (const Vec3& side : {up, -up}) add_plane(normalized(forward * height + side), eye);
    add_plane(forward, eye + forward * static_cast<float>(camera.near));

    const float shadow_distance = static_cast<float>(sun.shadow_distance);
    seen.add_plane(-forward, eye + forward * static_cast<float>(camera.far));
    if (glm::dot(forward, toward_sun) <= 0.0f) casting.add_plane(-forward, eye + forward * shadow_distance);
    casting.add_plane(-toward_sun, eye + toward_sun * (shadow_distance + SHADOW_REACH_M));
  }
};

void DrawList::gather(const Scene& scene, double aspect) {
  instances.clear();
  opaque.clear();
  transparent.clear();
  shadows.clear();
  _things.clear();
  _opaque_things.clear();
  _transparent_surfaces.clear();
  const View view(scene.camera, scene.sun, aspect);
  _eye = view.eye;
  visit(scene.root, Mat4(1.0f), view);

  std::sort(_opaque_things.begin(), _opaque_things.end());
  for (auto first = _opaque_things.begin(); first != _opaque_things.end();) {
    const auto last = std::find_if(first, _opaque_things.end(), [&](const OpaqueThing& other) {
      return other.material != first->material || other.mesh != first->mesh;
    });
    add_opaque({first, last});
    first = last;
  }
  std::sort(opaque.begin(), opaque.end(), [](const DrawCall& a, const DrawCall& b) {
    return std::tuple(a.material->priority, a.material->id(), a.mesh->id(), a.surface) <
           std::tuple(b.material->priority, b.material->id(), b.mesh->id(), b.surface);
  });

  std::sort(_transparent_surfaces.begin(), _transparent_surfaces.end());
  for (const TransparentSurface& item : _transparent_surfaces) add_transparent(item);
}

void DrawList::visit(const Node& node, const Mat4& parent_world, const View& view) {
  if (!node.visible && !rehearsing) return;
  if (node.kind() == Node::Kind::GROUP) {
    for (const auto& child : node.children()) visit(*child, parent_world, view);
    return;
  }
  const Mat4 world = parent_world * static_cast<const Node3&>(node).local;
  if (node.kind() != Node::Kind::PLACE) consider(static_cast<const DrawnNode&>(node), world, view);
  for (const auto& child : node.children()) visit(*child, world, view);
}

void DrawList::consider(const DrawnNode& node, const Mat4& world, const View& view) {
  if (!node.mesh) return;
  if (rehearsing) return add({&node, world}, 0.0, true, node.casts_shadow);
  const Bounds bounds = to_world(bounds_of(node), world);
  const double distance = glm::distance(bounds.center, view.eye);
  if (!is_in_range(node, distance)) return;
  const bool seen = view.seen.touches(bounds);
  const bool casting =
      node.casts_shadow && distance - bounds.radius < view.casting_distance && view.casting.touches(bounds);
  if (!seen && !casting) return;
  add({&node, world}, distance, seen, casting);
}

void DrawList::add(const Thing& new_thing, double distance, bool seen, bool casting) {
  const DrawnNode& node = *new_thing.node;
  const auto thing = static_cast<std::uint32_t>(_things.size());
  _things.push_back(new_thing);
  bool has_opaque = false;
  const std::vector<Surface>& surfaces = node.mesh->surfaces();
  for (std::uint32_t i = 0; i < surfaces.size(); ++i) {
    const Material* const material = material_of(node, surfaces[i]);
    if (!material) continue;
    if (material->blend == Blend::OPAQUE) {
      has_opaque = true;
    } else if (seen) {
      _transparent_surfaces.push_back({material->priority, material->sort_offset - distance, thing, i});
    }
  }
  if (!has_opaque) return;
  const Part part = !seen ? Part::CASTING : casting ? Part::BOTH : Part::SEEN;
  _opaque_things.push_back(
      {node.material ? node.material->id() : 0, node.mesh->id(), part, static_cast<float>(distance), thing});
}

void DrawList::add_opaque(std::span<const OpaqueThing> group) {
  const auto here = [&] { return static_cast<std::uint32_t>(instances.size()); };
  const std::uint32_t seen_from = here();
  std::uint32_t seen_to = seen_from, casting_from = seen_from;
  for (const OpaqueThing& item : group) {
    add_instances(_things[item.thing]);
    if (item.part != Part::CASTING) seen_to = here();
    if (item.part == Part::SEEN) casting_from = here();
  }

  const DrawnNode& node = *_things[group.front().thing].node;
  const Mesh* const mesh = node.mesh.get();
  for (std::uint32_t i = 0; i < mesh->surfaces().size(); ++i) {
    const Material* const material = material_of(node, mesh->surfaces()[i]);
    if (!material || material->blend != Blend::OPAQUE) continue;
    if (seen_to > seen_from) opaque.push_back({mesh, i, material, seen_from, seen_to - seen_from});
    if (here() > casting_from) shadows.push_back({mesh, i, nullptr, casting_from, here() - casting_from});
  }
}

void DrawList::add_transparent(const TransparentSurface& item) {
  const Thing& thing = _things[item.thing];
  const Mesh* const mesh = thing.node->mesh.get();
  const Material* const material = material_of(*thing.node, mesh->surfaces()[item.surface]);
  const auto first = static_cast<std::uint32_t>(instances.size());
  add_instances(thing);
  const std::uint32_t count = static_cast<std::uint32_t>(instances.size()) - first;
  DrawCall* const before = transparent.empty() ? nullptr : &transparent.back();
  if (before && before->mesh == mesh && before->surface == item.surface && before->material == material) {
    before->count += count;
  } else if (count > 0) {
    transparent.push_back({mesh, item.surface, material, first, count});
  }
}

void DrawList::add_instances(const Thing& thing) {
  if (rehearsing) return instances.push_back({{}, Vec4(1.0f)});
  if (thing.node->kind() == Node::Kind::MESH) {
    instances.push_back(instance(thing.world, static_cast<const MeshNode*>(thing.node)->extra));
    return;
  }
  const auto& batch = static_cast<const InstancesNode&>(*thing.node);
  const std::size_t count = std::min(batch.shown, batch.instances.size());
  for (std::size_t i = 0; i < count; ++i) {
    const Mat4 world = thing.world * batch.instances[i].transform;
    if (is_in_range(batch, world, _eye)) instances.push_back(instance(world, batch.instances[i].extra));
  }
}

}  // namespace engine
