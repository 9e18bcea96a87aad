// Rain about the camera. Each drop's place follows from its number and the time, so that it stands still in the
// world while the camera moves.

uniform float drops_in_batch;

VARYING vec3 streak;  // aside, along, opacity

#ifdef VERTEX

const vec3 ROOM_M = vec3(68.0, 28.0, 68.0);
const float AHEAD_M = 14.0, HALF_WIDTH_M = 0.0175, LENGTH_M = 1.5;

vec3 random3(float number) { return fract(sin(number * vec3(12.9898, 78.233, 37.719)) * 43758.5453); }

void vertex() {
  vec3 random = random3(extra.x * drops_in_batch + local_pos.z + 1.0);
  vec3 way = normalize(vec3(0.18, -1.0, 0.08) + 0.07 * (random.zxy - 0.5));
  vec3 low = camera_pos + vec3(camera_forward.x, 0.0, camera_forward.z) * AHEAD_M - 0.5 * ROOM_M;
  vec3 place = low + mod(random * ROOM_M + way * (mix(30.0, 38.0, random.x) * time) - low, ROOM_M);

  // Never thinner than a pixel, or it would sparkle; paler instead.
  float away = distance(place, camera_pos), pixel = 2.0 * view_slopes.y / frame_size.y * away;
  float half_width = max(HALF_WIDTH_M, 0.6 * pixel);
  vec3 aside = normalize(cross(way, place - camera_pos));
  world_pos = place + aside * (half_width * local_pos.x) + way * (LENGTH_M * mix(0.7, 1.2, random.y) * local_pos.y);
  streak = vec3(local_pos.xy, HALF_WIDTH_M / half_width * smoothstep(4.0, 16.0, away));
}

#else

vec4 fragment() {
  float edge = clamp(1.0 - abs(streak.x), 0.0, 1.0) * clamp(4.0 * streak.y * (1.0 - streak.y), 0.0, 1.0);
  vec3 light = 1.6 * sky_light(vec3(0.0, 1.0, 0.0)) + 0.05 * sun_light + 0.25 * flash_light + vec3(0.05, 0.05, 0.07);
  return vec4(light, 0.6 * edge * streak.z);
}

#endif
