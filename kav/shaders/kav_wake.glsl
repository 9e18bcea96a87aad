// The water that a ship has churned, one mark of it: foam in the middle and along both edges, which drift apart.

uniform sampler2D foam_tex;
uniform float life;

VARYING vec3 place;  // m from the middle, half the mark's width, share of its length from an end
VARYING vec3 daylight;

#ifdef VERTEX

void vertex() {
  float age = wave_time - extra.x;
  float half_width = 2.6 + 1.4 * age, length = 3.0 + 6.5 * extra.y;
  vec2 off = vec2((2.0 * uv.x - 1.0) * half_width, (uv.y - 0.5) * length);
  world_pos = to_world(vec3(off.x, 0.0, off.y));
  world_pos.y = swell(world_pos.xz).y;
  // The drawn water lies a little above or below: come nearer to the eye without moving in the picture.
  world_pos = mix(world_pos, camera_pos, 0.02);
  place = vec3(off.x, half_width, 1.0 - abs(2.0 * uv.y - 1.0));
  daylight = sky_light(vec3(0.0, 1.0, 0.0)) + flash_light * max(flash_toward.y, 0.0) + sun_light * sun_toward.y;
}

#else

// By the look of the hull: plain, ink, ghost light, embers.
const vec3 FOAM[4] = vec3[4](vec3(0.75), vec3(0.16, 0.34, 0.36), vec3(0.50, 0.82, 0.60), vec3(0.85, 0.62, 0.40));
const vec3 FRESH[4] =
    vec3[4](vec3(0.15, 0.42, 0.45), vec3(0.010, 0.035, 0.045), vec3(0.12, 0.48, 0.28), vec3(0.40, 0.20, 0.08));
const vec3 OLD[4] =
    vec3[4](vec3(0.03, 0.20, 0.22), vec3(0.002, 0.010, 0.016), vec3(0.03, 0.24, 0.13), vec3(0.14, 0.08, 0.05));

vec4 fragment() {
  float age = wave_time - extra.x, out_m = abs(place.x), edge_m = place.y - 0.5 - 0.12 * age;
  float shown = extra.y * smoothstep(0.0, 0.7, place.z) * (1.0 - age / life);
  float churned = (1.0 - smoothstep(0.6, 2.4 + 0.35 * age, out_m)) * exp(-0.45 * age);
  float bow_wave = (1.0 - smoothstep(0.1, 0.55 + 0.12 * age, abs(out_m - edge_m))) * exp(-0.4 * age);
  float amount = shown * max(0.85 * churned, 0.75 * bow_wave);
  float lace = texture(foam_tex, (world_pos.xz + vec2(0.4, 0.2) * wave_time) / 10.0).r;
  float foam = smoothstep(1.0 - amount, 1.3 - 0.7 * amount, lace) * step(0.01, amount);

  // Below it, air makes the water pale.
  int tint = int(4.0 * extra.z + 0.5);
  float fresh = exp(-0.8 * age);
  float pale = shown * (1.0 - smoothstep(0.0, place.y, out_m)) * mix(0.3, 0.7, fresh);
  float opacity = max(foam, pale);
  vec3 color = mix(mix(OLD[tint], FRESH[tint], fresh), FOAM[tint], foam / max(opacity, 0.001));
  return vec4(daylight * color, opacity);
}
#endif
