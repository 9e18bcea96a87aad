// A flag in the wind: uv runs from its staff to its free end, and from its upper edge to the lower one.

uniform vec4 flag_color, trim_color;
uniform float swing;    // m, of its free end
uniform float shimmer;  // streaks of light that run along it
uniform float legend;   // 1: with a broad black border
uniform float fork;     // how deeply its end is cut, in shares of its length
uniform float tattered;

#ifdef VERTEX
void vertex() {
  float t = 5.5 * time + extra.x, wide = swing * uv.x;
  vec3 side = vec3(to_world_x.x, to_world_y.x, to_world_z.x), aft = vec3(to_world_x.z, to_world_y.z, to_world_z.z);
  world_pos += side * (wide * sin(t - 7.5 * uv.x));
  world_pos.y += 0.22 * wide * sin(0.63 * t - 4.0 * uv.x);
  world_normal = normalize(world_normal + aft * (1.3 * wide * cos(t - 7.5 * uv.x)));
}
#else
vec4 fragment() {
  float rags = abs(fract(2.7 * uv.y) - 0.5) + abs(fract(6.1 * uv.y + 0.2) - 0.5);
  if (uv.x > 1.0 - fork * (1.0 - abs(2.0 * uv.y - 1.0)) - tattered * rags) discard;
  float hoist = 1.0 - smoothstep(0.045, 0.06, uv.x);
  float edge = smoothstep(mix(0.42, 0.33, legend), mix(0.5, 0.38, legend), abs(uv.y - 0.5)) * mix(0.35, 0.94, legend);
  float streak = shimmer * pow(max(0.0, sin(9.0 * uv.x - 3.0 * time + 2.0 * uv.y)), 10.0);
  vec3 cloth = mix(flag_color.rgb * (1.0 - edge), mix(trim_color.rgb, vec3(0.002), legend), hoist);
  vec3 normal = facing_normal();
  vec3 glow = flag_color.rgb * 0.32 * (1.0 - edge) + vec3(1.0, 0.6, 0.1) * 1.6 * streak;
  return vec4(lit(Surface(cloth + vec3(1.0, 0.71, 0.17) * streak, normal, 0.75, 0.0), sunlit(normal)) + glow, 1.0);
}
#endif
