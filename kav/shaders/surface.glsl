// The standard material.

uniform vec4 albedo, emission;
uniform sampler2D albedo_map;
uniform float has_albedo_map, vertex_colors, roughness, metallic, unshaded, receives_shadows;

#ifdef VERTEX
void vertex() { color = vertex_colors > 0.0 ? vec4(to_linear(color.rgb), color.a) : vec4(1.0); }
#else
vec4 fragment() {
  vec4 base = albedo * color;
  if (has_albedo_map > 0.0) base *= texture(albedo_map, uv);
  if (unshaded > 0.0) return vec4(base.rgb + emission.rgb, base.a);
  vec3 normal = facing_normal();
  float sun = receives_shadows > 0.0 ? sunlit(normal) : 1.0;
  return vec4(lit(Surface(base.rgb, normal, roughness, metallic), sun) + emission.rgb, base.a);
}
#endif
