// The islands' ground, and the rocks on it. color: how light its stone is, and how much grass, rock and jungle there
// is. uv: metres inland of the waterline, and of the beach. extra, of rocks: how light they are.

uniform sampler2D noise_tex;  // red: soft; green: tufts, bright in the middle; blue and alpha: their slopes

#ifdef VERTEX
void vertex() {
  color.r += extra.x;
  if (shown_m.w > 0.0) world_pos = mix(root(), world_pos, presence());
}
#else

const vec3 WEED = vec3(0.06, 0.13, 0.08);

// Steep ground takes its noise from the side.
vec4 noise_on(vec3 normal, float tile) {
#ifdef SAVING
  return texture(noise_tex, from_its_side(world_pos, normal) / tile);
#else
  vec3 at = world_pos / tile, weight = pow(abs(normal), vec3(4.0));
  weight /= weight.x + weight.y + weight.z;
  return texture(noise_tex, at.zy) * weight.x + texture(noise_tex, at.xz) * weight.y +
         texture(noise_tex, at.xy) * weight.z;
#endif
}

// White on top, golden where the sea has been, with a line of what it left behind. Weeds grow under water.
vec3 sand(vec4 near, vec4 fine, float wet) {
  float height = world_pos.y, uneven = near.r - 0.5;
  vec3 color = mix(vec3(0.66, 0.47, 0.25), vec3(0.87, 0.72, 0.47), smoothstep(0.35, 0.95, height + 0.5 * uneven));
  color *= (0.8 + 0.2 * near.r + 0.12 * fine.g) * mix(vec3(1.0), vec3(0.58, 0.55, 0.52), wet);
  float flotsam = (1.0 - smoothstep(0.0, 0.05, abs(height + 0.35 * uneven - 0.6))) * smoothstep(0.62, 0.8, fine.g);
  color = mix(color, vec3(0.22, 0.15, 0.08), 0.7 * flotsam);
  return mix(color, WEED, 0.8 * smoothstep(0.5, 0.62, near.r + 0.12 * fine.g) * smoothstep(0.7, 1.8, -height));
}

vec3 grass(vec4 wide, vec4 near, vec4 fine) {
  float dry = smoothstep(0.3, 0.75, 0.6 * wide.r + 0.4 * near.r);
  return mix(vec3(0.10, 0.23, 0.025), vec3(0.30, 0.42, 0.06), dry) * (0.5 + 0.55 * fine.g) * (0.7 + 0.5 * near.g);
}

// Blocks in uneven layers, dark where they meet, and where the sea wets them. The stone is black, golden or white.
vec3 rock(vec4 blocks, vec4 rough, float light) {
  vec2 along = vec2(0.004 * (world_pos.x + world_pos.z), (world_pos.y + 9.0 * blocks.r) / 60.0);
  float layer = smoothstep(0.35, 0.65, texture(noise_tex, along).r);
  vec3 dark = mix(mix(vec3(0.05, 0.055, 0.07), vec3(0.24, 0.15, 0.09), min(2.0 * light, 1.0)),
                  vec3(0.42, 0.38, 0.31), max(2.0 * light - 1.0, 0.0));
  vec3 bright = mix(mix(vec3(0.12, 0.125, 0.15), vec3(0.50, 0.36, 0.22), min(2.0 * light, 1.0)),
                    vec3(0.72, 0.68, 0.58), max(2.0 * light - 1.0, 0.0));
  vec3 color = mix(dark, bright, layer);
  color *= (0.35 + 0.75 * smoothstep(0.1, 0.5, blocks.g)) * (0.7 + 0.45 * smoothstep(0.2, 0.6, rough.g));
  return color * mix(0.45, 1.0, smoothstep(0.2, 0.7, world_pos.y));
}

vec4 fragment() {
  vec2 at = world_pos.xz;
  vec3 normal = normalize(world_normal);
  vec4 near = texture(noise_tex, at / 31.0), fine = texture(noise_tex, at / 6.3), blocks = noise_on(normal, 58.0);
#ifdef SAVING
  vec4 wide = near, rough = fine;
#else
  vec4 wide = texture(noise_tex, at / 170.0), rough = noise_on(normal, 17.0);
#endif
  float uneven = near.r - 0.5;

  // How much of each there is, with frayed edges instead of soft ones.
  float wet = 1.0 - smoothstep(0.05, 0.42, world_pos.y + 0.35 * uneven);
  float green = smoothstep(-0.25, 0.25, uv.y + 5.0 * uneven + 1.2 * (fine.g - 0.6)) * min(2.0 * color.g, 1.0);
  float cliff = (1.0 - smoothstep(0.66, 0.80, normal.y + 0.2 * uneven)) * color.g;
  float stone = max(smoothstep(0.35, 0.65, color.b + 0.5 * uneven * step(0.01, color.b)), cliff);
  float ledge = smoothstep(0.72, 0.86, normal.y + 0.4 * (rough.r - 0.5)) * smoothstep(1.5, 3.0, world_pos.y);
  stone *= 1.0 - ledge;
  green = max(green, ledge * color.b);

  vec3 meadow = grass(wide, near, fine);
  vec3 jungle = mix(vec3(0.02, 0.08, 0.015), vec3(0.06, 0.19, 0.025), near.g);
  vec3 ground = mix(mix(sand(near, fine, wet), mix(meadow, jungle, color.a), green), rock(blocks, rough, color.r), stone);

  vec2 tufts = (mix(fine.ba, near.ba, 0.3) - 0.5) * mix(0.25, 0.8, green);
  vec3 edges = (blocks.bab - 0.5) * 1.4 + (rough.bab - 0.5) * 0.8;
  vec3 facet = normalize(cross(dFdx(world_pos), dFdy(world_pos)));  // rock is hewn, not smooth
  vec3 bumped = normalize(mix(normal, facet, 0.8 * stone) + mix(vec3(tufts.x, 0.0, tufts.y), edges, stone));
  float roughness = mix(0.95, 0.6, wet * (1.0 - green) * (1.0 - stone));
  return vec4(lit(Surface(ground, bumped, roughness, 0.0), sunlit(normal)), 1.0);
}
#endif
