// Light over a hull, in cells that glow at their edges. extra: which kind it is, with its age from 0 to 1 as the part
// behind the point, and where on the ship a blow fell.

uniform float top_y, radius;  // m: up to where it reaches, and how far from a blow
uniform vec3 shield_color, repair_color;

const float HIT = 0.0, SHIELD_FILLED = 1.0, REPAIRED = 2.0, BREAK = 3.0;

VARYING vec3 place;  // in the ship's own frame
VARYING vec3 side;

#ifdef VERTEX
void vertex() {
  place = local_pos;
  side = local_normal;
  world_pos += 0.04 * world_normal;  // before the wood, not in it
}
#else

bool is(float kind) { return floor(extra.x) == kind; }

// How far it is to the next edge between cells: 0 on it.
float cells(vec2 at) {
  const vec2 STEP = vec2(1.0, 1.7320508);
  vec2 a = mod(at, STEP) - 0.5 * STEP, b = mod(at + 0.5 * STEP, STEP) - 0.5 * STEP;
  vec2 near = abs(dot(a, a) < dot(b, b) ? a : b);
  return 0.5 - max(near.x, dot(near, vec2(0.5, 0.8660254)));
}

vec4 fragment() {
  float age = fract(extra.x), high = place.y / top_y;
  vec2 flat_place = abs(side.y) > 0.7 ? place.xz : vec2(place.z, place.y);
  float edge = 1.0 - smoothstep(0.02, 0.16, cells(flat_place / 1.1)), left = 1.0 - age;
  vec3 light = is(REPAIRED) ? repair_color : shield_color;
  float amount;
  if (is(HIT)) {
    float away = distance(place, extra.yzw) / radius, ring = 1.0 - smoothstep(0.0, 0.22, abs(away - 1.1 * age));
    amount = (0.9 * edge + 0.25) * (ring + 0.8 * left * (1.0 - smoothstep(0.0, 1.0, away))) * left;
  } else if (is(BREAK)) {
    amount = (1.6 * edge + 0.5) * left * left * smoothstep(-0.2, 0.1, high - 1.4 * age + 0.6 * edge);
  } else {
    float below = 1.5 * age - 0.2 - high, band = 1.0 - smoothstep(0.0, 0.16, abs(below));  // it runs up the hull
    amount = (0.8 * edge + 0.35) * (band + 0.35 * step(0.0, below)) * min(3.0 * left, 1.0);  // and leaves a glow behind
  }
  amount *= 1.0 - smoothstep(0.95, 1.15, high);
  return vec4(light * (1.4 * amount), min(0.45 * amount, 1.0));
}
#endif
