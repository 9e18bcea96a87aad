// Soft balls of smoke, fire and water. The instance holds no transform but facts, one to a column: velocity; the
// sizes at birth and at the end, and a random number; colour; the place of birth. `extra` is when it was born, how
// long it lives, and how it looks.

const float SMOKE = 0.0, FLASH = 1.0, WATER = 2.0, CHIP = 3.0, RING = 4.0, JET = 5.0;

const vec3 WIND = vec3(1.7, 1.5, 0.9);  // m/s; smoke also rises

flat VARYING vec4 nature;  // age, 0 to 1; random; look

#ifdef VERTEX
void vertex() {
  vec3 velocity = vec3(to_world_x.x, to_world_y.x, to_world_z.x);
  vec3 birth_place = vec3(to_world_x.w, to_world_y.w, to_world_z.w);
  float age = time - extra.x, part = clamp(age / extra.y, 0.0, 1.0), look = extra.z, random = to_world_z.y;

  bool falls = look == WATER || look == CHIP;
  vec3 way = falls ? velocity * age - vec3(0.0, 4.9 * age * age, 0.0) : velocity * (1.0 - exp(-2.2 * age)) / 2.2 + WIND * age;
  float size = mix(to_world_x.y, to_world_y.y, 1.0 - (1.0 - part) * (1.0 - part));
  if (part >= 1.0) size = 0.0;

  float turn = 6.28 * random + (look == CHIP ? 12.0 : 0.5) * age;
  vec2 shape = look == CHIP ? vec2(1.8, 0.45) : vec2(1.0);
  vec2 corner = mat2(cos(turn), sin(turn), -sin(turn), cos(turn)) * (shape * local_pos.xy) * size;
  vec3 spread = camera_right * corner.x + camera_up * corner.y;
  if (look == RING) spread = vec3(corner.x, 0.0, corner.y);
  if (look == JET) {  // stands on the water; its sizes are height and half width
    spread = camera_right * (local_pos.x * to_world_y.y) + vec3(0.0, (0.5 + 0.5 * local_pos.y) * to_world_x.y, 0.0);
  }
  world_pos = birth_place + way + spread;
  if (look == FLASH) world_pos += normalize(camera_pos - world_pos) * size;  // or what it lights would cut it off
  world_normal = vec3(0.0, 1.0, 0.0);
  uv = local_pos.xy;
  color = vec4(to_world_x.z, to_world_y.z, to_world_z.z, 1.0);
  nature = vec4(part, random, look, 0.0);
}
#else

float lumps(vec2 at) {
  at += 17.0 * nature.y;
  return 0.5 + 0.25 * (sin(3.1 * at.x + 1.3 * sin(2.7 * at.y)) + sin(3.7 * at.y + 1.7 * sin(2.3 * at.x)));
}

vec4 fragment() {
  float part = nature.x, look = nature.z, away = length(uv), shape = 1.0 - away * away;
  if (look == FLASH) {
    float heat = max(shape, 0.0) * (1.0 - part);
    return vec4((color.rgb * 2.5 + 4.0 * heat * heat) * heat * heat, 0.0);
  }
  if (look == RING) {
    // Churned water that opens in the middle and breaks up.
    float ragged = away + 0.3 * (lumps(2.0 * uv) - 0.5), bubbles = lumps(6.0 * uv);
    float opacity = smoothstep(0.95, 0.7, ragged) * smoothstep(part - 0.4, part + 0.3, ragged) * (1.0 - part);
    opacity *= smoothstep(part - 0.1, part + 0.35, bubbles);
    return vec4(color.rgb * (sky_light(vec3(0.0, 1.0, 0.0)) + 0.6 * sun_light) * opacity, opacity);
  }
  if (look == JET) {
    // Shoots up fast, hangs, and falls back into itself; the foot stays widest.
    float height = 0.5 + 0.5 * uv.y, top = 1.0 - pow(abs(2.0 * part - 0.9), 2.2);
    float width = mix(0.62, 0.16, sqrt(height)) * (0.6 + 0.7 * part);
    float strands = lumps(vec2(5.0 * uv.x, 4.0 * height - 9.0 * part)) - 0.5;
    float inside = smoothstep(0.0, 0.14, width * (1.0 + 1.1 * strands) - abs(uv.x));
    float opacity = inside * smoothstep(0.0, 0.16, top * (1.0 + 0.5 * strands) - height) * (1.0 - part * part);
    vec3 light = color.rgb * (sky_light(vec3(0.0, 1.0, 0.0)) + sun_light * (0.45 + 0.4 * strands));
    return vec4(light * opacity, opacity);
  }
  // A lit ball with a ragged edge that eats its way inward.
  float density = look == CHIP ? 1.0 : shape - 0.45 * lumps(uv * 1.6) - (look == SMOKE ? 0.75 * part * part : 0.2 * part);
  float opacity = smoothstep(0.0, look == SMOKE ? 0.65 : 0.2, density);
  if (look == SMOKE) opacity *= 0.9 * (1.0 - part);
  vec3 normal = normalize(camera_right * uv.x + camera_up * uv.y - camera_forward * sqrt(max(shape, 0.05)));
  float sun = 0.5 + 0.5 * dot(normal, sun_toward);
  vec3 light = color.rgb * (sky_light(normal) + sun_light * sun * sun * 0.8);
  return vec4(light * opacity, opacity);
}
#endif
