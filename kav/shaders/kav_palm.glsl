// Palms and ferns. uv: how far the wind moves them, and how much light a leaf lets through. extra: how yellow.

#ifdef VERTEX
void vertex() {
  color.rgb = to_linear(color.rgb) * (1.0 + extra.x * vec3(0.12, 0.04, 0.02));
  float gust = 1.1 * time + dot(vec2(to_world_x.w, to_world_z.w), vec2(0.05, 0.03));
  world_pos.xz += uv.x * vec2(0.9, 0.4) * (0.08 * sin(gust) + 0.05 * sin(2.3 * gust + local_pos.x));
  extra.w = turn();
  if (extra.w <= 0.0 || extra.w >= 2.0) world_pos = root();
}
#else

// One detail takes over from the other pixel by pixel, so that none is drawn twice or left out.
void take_turns(float turn) {
  if (turn < 1.0 ? grain() >= turn : grain() < turn - 1.0) discard;
}

vec4 fragment() {
  take_turns(extra.w);
  // Far off, leaves that face this way and that would only flicker: all lie in the crown's light.
  float far = smoothstep(60.0, 260.0, distance(world_pos, camera_pos) * view_slopes.y);
  vec3 normal = far * uv.y < 0.5 ? facing_normal() : normalize(world_normal);
  float sun = sunlit(normal), behind = max(-dot(normal, sun_toward), 0.0);
  vec3 shining_through = color.rgb * sun_light * (0.45 * uv.y * sun * behind);
  return vec4(lit(Surface(color.rgb, normal, 0.9, 0.0), sun) + shining_through, 1.0);
}
#endif
