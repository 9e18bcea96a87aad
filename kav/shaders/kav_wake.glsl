// The water that a ship has churned: a stretch of the ribbon behind her, or the wave along her hull. The instance holds
// no transform but facts, one to a column: where and when she passed the near end; which way she went there and how
// fast; the way at the far end and half her beam; the far end and, only for a hull, its length. `extra`: when she
// passed the far end, how fast, and the look of her hull.

uniform sampler2D foam_tex;
uniform float life;

VARYING vec4 place;  // a ribbon: m from its middle, half its width, half the beam. A hull: from its side out, from its stern
VARYING vec2 state;  // age, strength
VARYING vec3 daylight;
flat VARYING float is_hull;

#ifdef VERTEX

vec3 fact(int column) { return vec3(to_world_x[column], to_world_y[column], to_world_z[column]); }

// Half a hull's width at the water, as a share of half its beam.
float outline(float along) {
  float ahead = max(2.0 * along - 1.0, 0.0);
  return along > 0.5 ? pow(max(1.0 - pow(ahead, 2.5), 0.0), 0.62) : mix(0.84, 1.0, 2.0 * along);
}

void vertex() {
  vec3 from = fact(0), from_way = fact(1), to_way = fact(2), to = fact(3);
  float along = uv.y, side = 2.0 * uv.x - 1.0, half_beam = to_way.z, rise = 0.0;
  vec2 ahead = normalize(mix(from_way.xy, to_way.xy, along)), middle = mix(from.xy, to.xy, along);
  state = vec2(wave_time - mix(from.z, extra.x, along), mix(from_way.z, extra.y, along));
  is_hull = to.z > 0.0 ? 1.0 : 0.0;

  float off;
  if (is_hull > 0.0) {
    // The inner columns follow the hull's side, where the water climbs it, most of all near the stem.
    bool inner = abs(side) < 0.5;
    float bow = exp(-pow((along - 0.86) / 0.17, 2.0));
    middle += ahead * (0.03 * to.z * along);
    off = sign(side) * (half_beam * outline(along) + (inner ? -0.1 : 0.5 + state.y * (1.2 + 2.2 * (1.0 - along))));
    if (inner) rise = state.y * state.y * (0.3 + 0.38 * half_beam * bow);
    place = vec4(1.5 * side, along, bow, half_beam);
  } else {
    float half_width = 0.9 * half_beam + 0.8 + 1.1 * state.x;
    off = side * half_width;
    place = vec4(off, half_width, half_beam, 0.0);
  }
  world_pos.xz = middle + vec2(ahead.y, -ahead.x) * off;
  world_pos.y = swell(world_pos.xz).y + rise;
  // The drawn water lies a little above or below: come nearer to the eye without moving in the picture.
  world_pos = mix(world_pos, camera_pos, 0.015);
  daylight = sky_light(vec3(0.0, 1.0, 0.0)) + flash_light * max(flash_toward.y, 0.0) + sun_light * sun_toward.y;
  float wild = (storm_swell(world_pos.xz) - 1.0) / (storm_amp - 1.0);
  daylight = mix(daylight, vec3(0.31, 0.335, 0.355) * (daylight.r + daylight.g + daylight.b), wild);  // or foam were brown
}

#else

// By the look of the hull: plain, ink, ghost light, embers.
const vec3 FOAM[4] = vec3[4](vec3(0.75), vec3(0.16, 0.34, 0.36), vec3(0.50, 0.82, 0.60), vec3(0.85, 0.62, 0.40));
const vec3 FRESH[4] =
    vec3[4](vec3(0.15, 0.42, 0.45), vec3(0.010, 0.035, 0.045), vec3(0.12, 0.48, 0.28), vec3(0.40, 0.20, 0.08));
const vec3 OLD[4] =
    vec3[4](vec3(0.03, 0.20, 0.22), vec3(0.002, 0.010, 0.016), vec3(0.03, 0.24, 0.13), vec3(0.14, 0.08, 0.05));

vec4 fragment() {
  float age = state.x, fresh = exp(-0.8 * age), amount, pale;
  if (is_hull > 0.0) {
    float out_share = abs(place.x) - 0.5;  // 0 at the hull, 1 where its wave ends
    if (out_share < 0.0) discard;
    amount = state.y * (0.88 + 0.35 * place.z) * (1.0 - 0.8 * out_share * out_share) * smoothstep(1.0, 0.97, place.y);
    pale = 0.5 * state.y * (1.0 - out_share) * (1.0 - out_share);
  } else {
    float out_m = abs(place.x), edge_m = place.y - 0.5 - 0.1 * age, core_m = 0.75 * place.z + 0.3 * age;
    float shown = state.y * (1.0 - age / life);
    float churned = (1.0 - smoothstep(0.4 * core_m, core_m, out_m)) * exp(-0.4 * age);
    float bow_wave = (1.0 - smoothstep(0.1, 0.5 + 0.15 * age, abs(out_m - edge_m))) * exp(-0.35 * age);
    amount = shown * max(0.85 * churned, 0.8 * bow_wave);
    pale = shown * (1.0 - smoothstep(0.55 * place.y, place.y, out_m)) * mix(0.3, 0.7, fresh);
  }
  float lace = texture(foam_tex, (world_pos.xz + vec2(0.4, 0.2) * wave_time) / 10.0).r;
  float foam = smoothstep(1.0 - amount, 1.3 - 0.7 * amount, lace) * step(0.01, amount);

  // Below it, air makes the water pale.
  int tint = int(4.0 * extra.z + 0.5);
  float opacity = max(foam, pale);
  vec3 color = mix(mix(OLD[tint], FRESH[tint], fresh), FOAM[tint], foam / max(opacity, 0.001));
  return vec4(daylight * color, opacity);
}
#endif
