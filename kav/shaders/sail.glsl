// Sailcloth: it fills with the wind, and the sun shines through it. uv is how far the wind has pushed the cloth to
// port and ahead, in metres; the instance's numbers, how full the sails are and how far they make way for the view.

#ifdef VERTEX
void vertex() {
  vec3 port = vec3(to_world_x.x, to_world_y.x, to_world_z.x), ahead = vec3(to_world_x.z, to_world_y.z, to_world_z.z);
  float ripple = 0.05 * sin(2.6 * time + 0.5 * local_pos.y + 0.7 * local_pos.x + 0.3 * local_pos.z);
  world_pos += (port * uv.x + ahead * uv.y) * (extra.x - 1.0 + ripple);
  color.rgb = to_linear(color.rgb);
}
#else
vec4 fragment() {
  thin_out(extra.y);
  const float THROUGH = 0.55;  // of the light that falls on the back
  vec3 normal = facing_normal();
  float falling = dot(normal, sun_toward);
  // The shadow map knows the cloth unfilled: what hides the sun from it stands farther off than it can be blown.
  const float BLOWN_M = 2.0;
  world_pos += sun_toward * BLOWN_M;
  float sun = sunlit(falling > 0.0 ? normal : -normal);
  world_pos -= sun_toward * BLOWN_M;
  vec3 light = lit(Surface(color.rgb, normal, 0.9, 0.0), sun);
  light += color.rgb * color.rgb * sun_light * (sun * THROUGH * max(-falling, 0.0));
  return vec4(light, 1.0);
}
#endif
