// A rope between two points. The mesh is a straight tube along z; the transform's last two columns are the way to the
// far end and the near end. `extra` is how far the middle sags, how much it trembles, and in what phase.

#ifdef VERTEX
void vertex() {
  const float RADIUS = 0.13;
  vec3 from = vec3(to_world_x.w, to_world_y.w, to_world_z.w), way = vec3(to_world_x.z, to_world_y.z, to_world_z.z);
  float t = local_pos.z, bell = 4.0 * t * (1.0 - t);
  vec3 side = length(way.xz) > 0.01 ? normalize(vec3(-way.z, 0.0, way.x)) : vec3(1.0, 0.0, 0.0);
  vec3 over = normalize(cross(way, side));

  vec3 middle = from + way * t - vec3(0.0, extra.x * bell, 0.0);
  middle += side * (sin(31.0 * time + 9.0 * t + extra.z) * extra.y * bell);
  middle.y += cos(27.0 * time + 7.0 * t + extra.z) * 0.5 * extra.y * bell;
  world_normal = side * local_normal.x + over * local_normal.y;
  float pixel = 2.0 * view_slopes.y / frame_size.y * distance(middle, camera_pos);
  world_pos = middle + world_normal * max(RADIUS, 0.7 * pixel);  // a thinner one would break up
  uv = vec2(uv.x, t * length(way));
}
#else
vec4 fragment() {
  float twist = 0.75 + 0.25 * sin(6.2832 * (2.0 * uv.x + 2.5 * uv.y));
  vec3 normal = facing_normal();
  return vec4(lit(Surface(vec3(0.34, 0.19, 0.07) * twist, normal, 0.85, 0.0), sunlit(normal)), 1.0);
}
#endif
