// What surrounds a ship with a look, on the water: ink with reaching arms, or ghost light with fog above it. The
// instance holds no transform but facts, one to a column.
// Around her: the middle of her waterline, and how much is seen; her way, and how far the pattern has drifted astern;
// half her beam and half her length.
// Behind her, a stretch between two places that she has passed: the near one, and how far she had gone; from there to
// port as far as it reaches, and how much is seen; the same at the far end; the far place, and how far she had gone.
// `extra`: the look, and its strands as sixteenths; the layer above the water, and half the size; what part of its life
// is over at either end.

uniform float around;
uniform sampler2D noise;

// In m to port and ahead, of her middle or of where she began. Then where on her outline, and what part of the way out;
// or what part of the way to port, and of its life.
VARYING vec4 place;
VARYING float reach_m;  // of a trail, to either side
VARYING float seen;
VARYING vec3 daylight;

float layer() { return floor(extra.y); }
float size() { return 2.0 * fract(extra.y); }

#ifdef VERTEX

vec3 fact(int column) { return vec3(to_world_x[column], to_world_y[column], to_world_z[column]); }

// Around a hull of these half sides, once about from her port side over the bow.
vec2 outline(float part, vec2 half_sides) {
  float angle = 6.2832 * part, ahead = sin(angle), aside = cos(angle);
  return half_sides * vec2(sign(aside) * pow(abs(aside), ahead > 0.0 ? 0.75 : 0.4), sign(ahead) * pow(abs(ahead), 0.8));
}

void vertex() {
  vec3 a = fact(0), b = fact(1), c = fact(2), d = fact(3);
  if (around > 0.0) {
    const vec3 REACH_M = vec3(10.0, 7.0, 9.0);  // to a side, ahead, astern
    vec2 hull = 0.92 * c.xy, inner = outline(uv.x, hull);
    vec2 outer = outline(uv.x, hull + size() * vec2(REACH_M.x, inner.y > 0.0 ? REACH_M.y : REACH_M.z));
    vec2 local = mix(inner, outer, uv.y);
    world_pos.xz = a.xy + vec2(b.y, -b.x) * local.x + b.xy * local.y;
    place = vec4(local.x, local.y + b.z, uv);
    reach_m = 0.0;
    seen = a.z;
  } else {
    float side = 2.0 * uv.x - 1.0;
    vec2 to_port = mix(b.xy, c.xy, uv.y);
    world_pos.xz = mix(a.xy, d.xy, uv.y) + side * to_port;
    reach_m = length(to_port);
    place = vec4(side * reach_m, mix(a.z, d.z, uv.y), side, mix(extra.z, extra.w, uv.y));
    seen = mix(b.z, c.z, uv.y);
  }
  world_pos.y = swell(world_pos.xz).y + 0.65 * size() * layer();
  // The drawn water lies a little above or below: come nearer to the eye without moving in the picture.
  world_pos = mix(world_pos, camera_pos, 0.012);
  daylight = sky_light(vec3(0.0, 1.0, 0.0)) + sun_light * sun_toward.y;
}

#else

const vec3 TEAL = vec3(0.024, 0.87, 0.63), VIOLET = vec3(0.117, 0.091, 1.0);
const vec3 GHOST = vec3(0.205, 1.0, 0.434), GRAVE = vec3(0.004, 0.319, 0.08), FOG = vec3(0.45, 0.85, 0.6);

// From −0.5 to 0.5.
float uneven(vec2 at) {
  return 0.6 * texture(noise, at / 60.0 + 0.004 * wave_time).r + 0.4 * texture(noise, at / 21.0 - 0.007 * wave_time).g - 0.5;
}

// In m, where so much of a strand's length is over.
float half_width(float part) { return 1.8 * size() * max(1.0 - part, 0.01); }

// Where a place lies on one of the strands: half widths from its middle, m along it, and what part of its length is
// over. Around her one function stands for all arms, which reach out evenly and sway. Behind her each has a length of
// its own and weaves in the water.
vec3 on_strand(int i) {
  if (around > 0.0) {
    const float ARMS = 11.0;
    float way_out = place.w, sway = 0.5 * sin(0.9 * wave_time + 18.85 * place.z + 5.0 * way_out);
    float turn = ARMS * place.z + way_out * (sway + 1.4 * way_out * way_out);
    float part = way_out / (0.75 + 0.25 * sin(2.4 * floor(turn)));
    return vec3((2.0 * fract(turn) - 1.0) / (0.42 * max(1.0 - part, 0.01)), 10.0 * way_out * size(), part);
  }
  float n = float(i), part = place.w / (0.2 + 0.25 * fract(0.37 * n + 0.3));
  float home = (fract(0.5 + 0.618 * n) * 2.0 - 1.0) * 0.7 * reach_m;
  float middle = home + size() * (0.5 + 4.0 * part) * sin(0.3 * place.y + 2.4 * n + 0.9 * wave_time);
  return vec3((place.x - middle) / half_width(part), place.y, part);
}

// A wet round arm with pale suckers on one side. They fade where they are too small to stand still: `pixel` is what one
// covers, in half widths.
vec4 arm(vec3 at, float pixel) {
  float body = seen * (1.0 - smoothstep(min(0.8, 1.0 - pixel), 1.0, abs(at.x))) * (1.0 - smoothstep(0.3, 0.8, pixel));
  float sheen = max(1.0 - abs(at.x + 0.4) / 0.45, 0.0);
  float sucker = 1.0 - smoothstep(0.5, 0.75, length(vec2(3.0 * (at.x - 0.6), 2.0 * fract(at.y / 0.9) - 1.0)));
  sucker *= 1.0 - smoothstep(0.1, 0.25, pixel);
  vec3 light = vec3(0.003, 0.010, 0.016) + 0.1 * sheen * sheen * mix(VIOLET, TEAL, 0.6) + 0.2 * sucker * TEAL;
  return vec4(light, 1.0) * body;
}

vec4 fragment() {
  bool is_ink = floor(extra.x) == 1.0, is_ring = around > 0.0;
  float age = is_ring ? 0.0 : place.w, rough = uneven(place.xy + 17.0 * layer());
  float away = (is_ring ? place.w : abs(place.z)) + 1.6 * rough + 0.4 * age;
  float thick = seen * (1.0 - age) * (1.0 - smoothstep(0.15, is_ink ? 0.8 : 0.95, away));
  if (layer() > 0.0) {
    float before_things = clamp((meters_behind(picture_place()) - meters_ahead(world_pos)) / 1.5, 0.0, 1.0);
    return vec4(FOG * (0.6 * daylight + 0.1), 1.0) * (0.38 * thick * before_things);
  }
  // Thin ink lets light through.
  vec4 light = is_ink ? vec4(TEAL * (0.45 * thick * (1.0 - thick) * (1.0 - thick)), 0.95 * thick)
                      : vec4(mix(GRAVE, GHOST, 0.6 * thick), 1.0) * (0.35 * thick);
  vec2 pixel_m = fwidth(place.xy);
  int strands = int(16.0 * fract(extra.x) + 0.5);
  for (int i = 0; i < strands; ++i) {
    vec3 at = on_strand(i);
    if (at.z >= 1.0) continue;
    vec4 strand = is_ink ? arm(at, dot(pixel_m, vec2(1.0, 0.3)) / half_width(at.z))
                         : vec4(GHOST * (max(0.25 + rough, 0.0) * seen * exp(-2.0 * at.x * at.x) * (1.0 - at.z)), 0.0);
    light = strand + light * (1.0 - strand.a);
  }
  return light;
}
#endif
