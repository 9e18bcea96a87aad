// Treetops and bushes, some with leaves, some plain. uv: how high on the top, and how far toward a leaf's tip.
// color, of plain ones: how yellow, and how many metres they grow with distance, since leaves hide them nearer by.
// extra, of the others: how yellow.

uniform sampler2D noise_tex;

#ifdef VERTEX

void vertex() {
  float wide = distance(world_pos, camera_pos) * view_slopes.y;  // m, half the view's height there
  world_pos += world_normal * (color.y * smoothstep(170.0, 400.0, wide));
  world_pos.xz += vec2(0.09, 0.05) * uv.y * sin(1.7 * time + 0.4 * world_pos.x + 0.3 * world_pos.z);
  color.x += extra.x;
}

#else

// Tufts of leaves on a round surface: which way they slope, and how bright they are.
vec4 tufts(vec3 normal, float tile) {
  vec3 at = world_pos / tile, weight = normal * normal;
  weight *= weight;
  weight /= weight.x + weight.y + weight.z;
  vec4 x = texture(noise_tex, at.zy), y = texture(noise_tex, at.xz), z = texture(noise_tex, at.xy);
  vec3 slope = vec3(0.0, x.ab - 0.5) * weight.x + vec3(y.b - 0.5, 0.0, y.a - 0.5) * weight.y +
               vec3(z.ba - 0.5, 0.0) * weight.z;
  return vec4(slope, dot(vec3(x.g, y.g, z.g), weight));
}

vec4 fragment() {
  vec3 outward = normalize(world_normal);
  bool plain = color.y > 0.0;  // its tufts must do for leaves
  vec4 leaves = tufts(outward, plain ? 85.0 : 30.0);
  float tip = clamp((plain ? 1.1 : 0.4) * smoothstep(0.3, 0.9, leaves.w) + 0.75 * uv.y, 0.0, 1.0);
  float high = smoothstep(-0.25, 0.9, uv.x);
  vec3 albedo = mix(vec3(0.010, 0.055, 0.020), vec3(0.09, 0.25, 0.025), high * (0.25 + 0.75 * tip));
  albedo = mix(albedo, vec3(0.33, 0.47, 0.05), tip * high * 0.62);
  albedo *= 1.0 + vec3(0.8, 0.4, 0.1) * clamp(color.x, -1.0, 1.0);
  vec3 bumped = normalize(outward + (plain ? 2.0 : 1.0) * leaves.xyz);
  return vec4(lit(Surface(albedo, bumped, 0.8, 0.0), sunlit(outward)), 1.0);
}
#endif
