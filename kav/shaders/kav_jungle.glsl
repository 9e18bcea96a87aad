// Treetops and bushes. Those of a whole region are one mesh of plain domes; leaves lie around those that are near.
// uv: how high on the top, and how far toward a leaf's tip.
// color, of a region's: how yellow, the top's radius, what blossoms it bears, and 1 for wood.
// extra, of the others: how yellow, and what blossoms. Those of a negative color.y are plain.

uniform sampler2D noise_tex;

VARYING float plain;  // its tufts must do for leaves

#ifdef VERTEX

const float BARE = 0.72;  // of a top's radius, where the leaves begin

void vertex() {
  plain = 0.0;
  if (color.y > 0.0) {  // grows into the place of its leaves as they go
    float away = distance(world_pos, camera_pos) / (color.y * prop_reach);
    plain = smoothstep(shown_m.x, shown_m.y, away);
    world_pos += world_normal * (color.y * (1.0 - BARE) * min(2.0 * plain, 1.0));
  } else if (color.w == 0.0) {
    float there = min(2.0 * presence(), 1.0);  // the leaves of one detail go when those of the next have come
    plain = -color.y;
    vec3 gone = plain > 0.0 ? vec3(0.0) : normalize(local_pos) * BARE;
    world_pos = there > 0.0 ? to_world(mix(gone, local_pos, there)) : root();
    color.xz = extra.xy;
  }
  world_pos.xz += vec2(0.09, 0.05) * uv.y * sin(1.7 * time + 0.4 * world_pos.x + 0.3 * world_pos.z);
}

#else

// Tufts of leaves on a round surface: which way they slope, and how bright they are.
vec4 tufts(vec3 normal, float tile) {
#ifdef SAVING
  vec4 seen = texture(noise_tex, from_its_side(world_pos, normal) / tile);
  return vec4(seen.bab - 0.5, seen.g);
#else
  vec3 at = world_pos / tile, weight = normal * normal;
  weight *= weight;
  weight /= weight.x + weight.y + weight.z;
  vec4 x = texture(noise_tex, at.zy), y = texture(noise_tex, at.xz), z = texture(noise_tex, at.xy);
  vec3 slope = vec3(0.0, x.ab - 0.5) * weight.x + vec3(y.b - 0.5, 0.0, y.a - 0.5) * weight.y +
               vec3(z.ba - 0.5, 0.0) * weight.z;
  return vec4(slope, dot(vec3(x.g, y.g, z.g), weight));
#endif
}

// From pink over orange to gold.
vec3 blossom(float hue) {
  const vec3 PINK = vec3(0.78, 0.13, 0.27), ORANGE = vec3(0.85, 0.17, 0.02), GOLD = vec3(0.86, 0.47, 0.03);
  return mix(mix(PINK, ORANGE, clamp(2.0 * hue, 0.0, 1.0)), GOLD, clamp(2.0 * hue - 1.0, 0.0, 1.0));
}

vec4 fragment() {
  vec3 outward = normalize(world_normal);
  vec4 leaves = tufts(outward, mix(30.0, 85.0, plain));
  float tip = clamp(mix(0.4, 1.1, plain) * smoothstep(0.3, 0.9, leaves.w) + 0.75 * uv.y, 0.0, 1.0);
  float high = smoothstep(-0.25, 0.9, uv.x);
  vec3 albedo = mix(vec3(0.010, 0.055, 0.020), vec3(0.09, 0.25, 0.025), high * (0.25 + 0.75 * tip));
  albedo = mix(albedo, vec3(0.33, 0.47, 0.05), tip * high * 0.62);
  albedo *= 1.0 + 0.15 * plain + vec3(0.8, 0.4, 0.1) * clamp(color.x, -1.0, 1.0);
  if (color.z > 0.0) albedo = mix(albedo, blossom(color.z), smoothstep(0.35, 0.75, tip * (0.4 + 0.6 * high)));
  vec3 bumped = normalize(outward + mix(1.0, 2.0, plain) * leaves.xyz);
  Surface surface = Surface(albedo, bumped, 0.8, 0.0);
  if (color.w > 0.0) surface = Surface(vec3(0.16, 0.10, 0.055), outward, 0.9, 0.0);
  return vec4(lit(surface, sunlit(outward)), 1.0);
}
#endif
