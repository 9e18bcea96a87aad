// A ship's armour. Hulls of one level share one mesh with all that may be worn: the instance's first number is the
// level of the armour, and decides what is there and of which metal. A vertex's colour says what it belongs to: a
// plate, a rivet, a strip or the iron behind them; and from which level on that is there.

uniform vec4 metals[16];  // for each level, in that order; w: it glows

#ifdef VERTEX
void vertex() {
  int level = int(extra.x + 0.5), part = int(color.x + 0.5);
  if (extra.x < color.y - 0.5) world_pos = vec3(to_world_x.w, to_world_y.w, to_world_z.w);
  color = metals[4 * (level - 1) + part];
}
#else
vec4 fragment() {
  if (color.a > 0.5) return vec4(color.rgb * 1.5, 1.0);
  vec3 normal = facing_normal();
  vec3 light = lit(Surface(color.rgb, normal, 0.35, 0.55), sunlit(normal));
  return vec4(light + 0.2 * color.rgb * color.rgb, 1.0);  // or gold would look green in the blue light of the shade
}
#endif
