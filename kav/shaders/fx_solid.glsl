// Splinters, planks and coins that fly about: of one colour, which the instance gives.

uniform float metallic;

#ifdef VERTEX
void vertex() {}
#else
vec4 fragment() {
  vec3 normal = facing_normal();
  float gloss = 0.6 * metallic;
  return vec4(lit(Surface(extra.rgb, normal, 0.9 - gloss, gloss), sunlit(normal)) + 0.25 * metallic * extra.rgb, 1.0);
}
#endif
