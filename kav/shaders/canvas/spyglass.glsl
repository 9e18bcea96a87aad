// What is seen through a spyglass has a dark rim and hair lines; around it lie the brass tube and darkness. Lengths are
// shares of the screen's height.
const float RADIUS = 0.43, TUBE = 0.045;
const vec3 WOOD = vec3(0.169, 0.11, 0.071), NIGHT = vec3(0.059, 0.039, 0.024);

vec4 glass(vec2 at, float away) {
  float rim = 0.55 * smoothstep(0.72 * RADIUS, RADIUS, away);
  float line = 1.0 - smoothstep(0.0012, 0.0024, min(abs(at.x), abs(at.y)));
  float hair = 0.44 * line * step(0.03, away) * (1.0 - smoothstep(0.55 * RADIUS, 0.95 * RADIUS, away));
  return vec4(vec3(0.122, 0.071, 0.02) * rim, max(rim, hair));
}

vec3 brass(vec2 at, float across) {
  float light = mix(1.0, 0.55, 0.5 + 0.5 * at.y / max(length(at), 0.0001));
  vec3 metal = mix(vec3(0.549, 0.361, 0.102), vec3(1.0, 0.859, 0.451), light) * mix(0.5, 1.05, sin(3.14159 * across));
  float edge = smoothstep(0.0, 0.08, across) * smoothstep(0.0, 0.08, 1.0 - across);
  return mix(WOOD, metal, edge);
}

vec4 fragment() {
  vec2 at = (item_place() - 0.5 * item_size) / item_size.y;
  float away = length(at), pixel = 1.0 / item_size.y;
  float dark = smoothstep(0.0, 0.02, away - RADIUS - TUBE), opacity = mix(1.0, 0.93, dark);
  vec4 outside = vec4(mix(WOOD, NIGHT, dark) * opacity, opacity);
  vec4 tube = vec4(brass(at, clamp((away - RADIUS) / TUBE, 0.0, 1.0)), 1.0);
  vec4 beyond = mix(tube, outside, smoothstep(-pixel, pixel, away - RADIUS - TUBE));
  return mix(glass(at, away), beyond, smoothstep(-pixel, pixel, away - RADIUS));
}
