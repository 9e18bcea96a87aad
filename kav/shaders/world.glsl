// What this world adds to common.glsl for the programs of its scenes: the sea's swell and the storm's wall.

// --- the swell, from the values that the sea shares

uniform vec4 wave_a[5];  // direction x, direction z, radians a metre, amplitude
uniform vec4 wave_b[5];  // radians a second, phase, sharpness, mean
uniform vec2 storm_center;
uniform float storm_radius, storm_amp, storm_band_in, storm_band_out, wave_time;

float storm_swell(vec2 at) {
  float outside = distance(at, storm_center) - storm_radius;
  return mix(1.0, storm_amp, smoothstep(-storm_band_in, storm_band_out, outside));
}

// The slope toward x, the height, the slope toward z. Waves that a surface with vertices `spacing` metres apart can't
// follow are left out.
vec3 swell(vec2 at, float spacing) {
  vec3 sum = vec3(0.0);
  for (int i = 0; i < 5; ++i) {
    vec4 a = wave_a[i], b = wave_b[i];
    float angle = dot(a.xy, at) * a.z + wave_time * b.x + b.y;
    float profile = clamp(0.5 + 0.5 * sin(angle), 0.0001, 1.0);
    float power = pow(profile, b.z - 1.0);
    float slope = a.w * b.z * power * cos(angle) * a.z;
    float followed = 1.0 - smoothstep(1.2, 3.0, spacing * a.z);
    sum += followed * vec3(slope * a.x, 2.0 * a.w * (power * profile - b.w), slope * a.y);
  }
  return sum * storm_swell(at);
}

vec3 swell(vec2 at) { return swell(at, 0.0); }

// --- the storm's wall

#if !defined(VERTEX) && !defined(SKY)
uniform float wall_radius;  // where the storm's wall is drawn, from the storm's centre; 0: nowhere
uniform float bolt_flash;   // lightning that strikes before it
uniform vec3 bolt_pos;

// Lightning lights cloud and spray from within, most of all where it strikes; around a small circle bolts are shorter.
vec3 bolt_light(float reach) {
  reach *= clamp(wall_radius / 1200.0, 0.35, 1.0);
  vec3 way = (world_pos - bolt_pos) * vec3(1.0, 0.6, 1.0);
  return vec3(0.62, 0.55, 1.0) * (bolt_flash * (exp(-dot(way, way) / (reach * reach)) + 0.03));
}

// The spray at the wall's foot. Wall and sea both end in it, so that no edge shows where they meet.
vec3 storm_spray(float uneven) { return vec3(0.13, 0.155, 0.19) * (0.7 + 0.6 * uneven) + 0.5 * bolt_light(300.0); }

// What the storm's wall hides of the sky in a direction, seen from here: its light, and how much of it.
vec4 before_sky(vec3 toward) {
  const float OPEN_ABOVE_M = 900.0, DARK_OUTSIDE_M = 150.0;
  if (storm_radius <= 0.0) return vec4(0.0);
  vec2 place = world_pos.xz - storm_center;
  float room = storm_radius * storm_radius - dot(place, place);
  float level = max(length(toward.xz), 0.001), along = dot(place, toward.xz) / level;
  float way = sqrt(along * along + max(room, 0.0)) - along;  // over the sea, until the ray meets the circle
  float height = clamp(way * toward.y / level / OPEN_ABOVE_M, 0.0, 1.0);
  float outside = (length(place) - storm_radius) / DARK_OUTSIDE_M;
  vec3 light = mix(vec3(0.035, 0.042, 0.065), vec3(0.24, 0.27, 0.34), toward.y);
  light = mix(light, fog_light, fog_amount(way));
  return vec4(light, (1.0 - smoothstep(0.3, 1.0, height)) * clamp(1.0 - outside, 0.0, 1.0));
}
#endif
