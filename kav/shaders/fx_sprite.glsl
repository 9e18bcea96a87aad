// Everything of an effect that is soft: smoke, spray, fire and light. One square for each particle, with its colour in
// the transform's z column; `extra` is its opacity, its look, its age from 0 to 1 and a random number.

const float SMOKE = 0.0, SPRAY = 1.0, FLAME = 2.0, FLASH = 3.0, STREAK = 4.0, STAR = 5.0, GLOW = 6.0, SHAFT = 7.0,
            FLECK = 8.0, RING = 9.0, THIN_RING = 10.0, HALO = 11.0;

#ifdef VERTEX
void vertex() {
  color = vec4(to_world_x.z, to_world_y.z, to_world_z.z, 1.0);
  world_normal = vec3(0.0, 1.0, 0.0);
}
#else

bool is(float look) { return abs(extra.y - look) < 0.5; }

float lumps(vec2 at) {
  at += 17.0 * extra.w;
  return 0.5 + 0.25 * (sin(3.1 * at.x + 1.3 * sin(2.7 * at.y)) + sin(3.7 * at.y + 1.7 * sin(2.3 * at.x)));
}

// Light alone, or light that hides a share of what is behind it.
vec4 shining(float amount, float hiding) { return vec4(color.rgb * amount, amount * hiding) * extra.x; }

vec4 fragment() {
  float away = length(uv), shape = max(1.0 - away * away, 0.0), age = extra.z;
  if (is(FLASH)) return shining(shape * shape + 2.0 * pow(shape, 8.0), 0.0);
  if (is(STREAK)) return shining(max(1.0 - abs(uv.x), 0.0) * max(1.0 - uv.y * uv.y, 0.0), 0.0);
  if (is(STAR)) {
    float spikes = max(0.0, 1.0 - 9.0 * abs(uv.x * uv.y)) * max(1.0 - away, 0.0);
    return shining(spikes + pow(shape, 9.0), 0.85);
  }
  if (is(GLOW)) return shining(shape * shape, 0.9);
  if (is(SHAFT)) return shining(max(1.0 - abs(uv.x), 0.0) * max(1.0 - uv.y * uv.y, 0.0), 0.85);
  if (is(FLECK)) return vec4(color.rgb, 1.0) * (smoothstep(0.0, 0.4, shape - 0.5 * lumps(2.0 * uv)) * extra.x);
  if (is(THIN_RING)) return shining(smoothstep(0.035, 0.01, abs(away - 0.93)), 0.6);
  if (is(HALO)) return shining(smoothstep(0.3, 0.86, away) * smoothstep(1.0, 0.9, away), 0.0);
  if (is(FLAME)) {
    float width = 0.7 * pow(0.5 - 0.5 * uv.y, 0.6);
    float heat = smoothstep(0.0, 0.5, width - abs(uv.x + 0.5 * (lumps(uv + vec2(0.0, -4.0 * age)) - 0.5))) * smoothstep(-1.0, -0.7, uv.y);
    return shining(heat, 0.5);
  }
  vec3 normal = normalize(camera_right * uv.x + camera_up * uv.y - camera_forward * sqrt(max(shape, 0.05)));
  if (is(RING)) {
    float ragged = away + 0.2 * (lumps(3.0 * uv) - 0.5);
    float opacity = smoothstep(0.4, 0.8, ragged) * smoothstep(1.0, 0.85, ragged) * extra.x;
    return vec4(color.rgb * (sky_light(vec3(0.0, 1.0, 0.0)) + 0.6 * sun_light), 1.0) * opacity;
  }
  float sun = 0.5 + 0.5 * dot(normal, sun_toward);
  float opacity = smoothstep(0.0, is(SPRAY) ? 0.3 : 0.65, shape - 0.5 * lumps(uv * 1.6)) * extra.x;
  return vec4(color.rgb * (sky_light(normal) + sun_light * sun * sun * 0.8), 1.0) * opacity;
}
#endif
