// Light that flashes on a captain's spyglass now and then, as a star that faces the camera. The mesh is a square with
// corners at ±1 and its uv the same; the instance's numbers are a colour and when it flashes.

#ifdef VERTEX
void vertex() {
  float size = length(to_world_y.xyz);
  world_pos = to_world(vec3(0.0)) + size * (local_pos.x * camera_right + local_pos.y * camera_up);
}
#else
vec4 fragment() {
  vec2 way = abs(uv);
  vec2 ray = max(1.0 - 9.0 * way, 0.0) * max(1.0 - way.yx, 0.0);
  float star = ray.x + ray.y + 1.5 * max(0.0, 1.0 - 2.2 * length(uv));
  float flash = pow(max(0.0, sin(1.7 * time + extra.w)), 30.0);
  return vec4(extra.rgb * (3.0 * star * flash), 1.0);
}
#endif
