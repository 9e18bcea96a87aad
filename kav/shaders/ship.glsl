// A ship's timber with its planks, its metal and its lit windows. The colour's fourth number says what a part is made
// of, and with it what uv means. The instance's second number is how far the rig makes way for the view; the third,
// how badly the hull is damaged; the fourth, how bright it flashes from a hit, negative from a harmless one.

const float TIMBER = 0.0, METAL = 1.0, GLOWING = 2.0, ROPE = 4.0, HULL = 5.0, TRIM = 6.0, FLESH = 7.0;

uniform vec4 veins, leaks;  // light of a look: it runs through the wood, or comes out between its boards
uniform float rotten;       // how black the wood is from the start

VARYING vec3 place;  // in the ship's own frame
VARYING vec3 side;   // the normal there

bool is(float stuff) { return abs(color.a - stuff) < 0.5; }

#ifdef VERTEX
void vertex() {
  place = local_pos;
  side = local_normal;
  color.rgb = to_linear(color.rgb);
  if (is(ROPE)) {  // uv.x is its radius: one too thin for the picture would only flicker
    vec3 ship = vec3(to_world_x.w, to_world_y.w, to_world_z.w);
    float pixel = 2.0 * view_slopes.y / frame_size.y * distance(ship, camera_pos);
    if (2.0 * uv.x < 1.3 * pixel) world_pos = ship;
  }
}
#else

float spread(vec2 at) { return fract(sin(dot(at, vec2(12.9898, 78.233))) * 43758.5453); }

const float BOARD = 0.34;  // m wide

// How bright the wood is: boards of their own shade, with dark seams between them, until they are too small to see.
float planks() {
  const float LENGTH = 3.7, SEAM = 0.05;
  float across = (abs(side.y) > 0.6 ? place.x : place.y) / BOARD, board = floor(across);
  float blur = fwidth(across), seen = clamp(1.0 - 2.0 * blur, 0.0, 1.0);
  float shade = 0.9 + 0.2 * spread(vec2(board, floor(place.z / LENGTH + 0.37 * board)));
  float seam = smoothstep(0.5 - SEAM - blur, 0.5 + blur, abs(fract(across) - 0.5));
  return mix(1.0, shade * (1.0 - 0.5 * seam), seen);
}

// uv holds for each long edge of a board how far it is: from −10 m on if the edge is worn pale, from −20 m on if it
// lies in a dark corner.
float edge(float at) {
  const float WORN = 0.045, CORNER = 0.4;
  if (at >= 0.0) return 1.0;
  if (at < -15.0) return mix(0.5, 1.0, smoothstep(0.0, CORNER, at + 20.0));
  float metres = at + 10.0, blur = max(fwidth(metres), 0.0001);
  return 1.0 + 0.5 * (1.0 - smoothstep(WORN - blur, WORN + blur, metres)) * clamp(WORN / blur, 0.0, 1.0);
}

// Where fire and shot have blackened the wood, board by board.
float burnt() {
  float board = floor(place.y / BOARD), off = spread(vec2(board, side.x > 0.0 ? 1.0 : 2.0));
  float uneven = sin(0.75 * place.z + 1.2 * off + 2.0 * step(0.0, side.x)) * sin(0.9 * board + 0.31 * place.z);
  float most = 1.3 - 1.2 * max(extra.z, rotten), ragged = 0.12 * off;
  return smoothstep(most, most + 0.06, 0.5 + 0.5 * uneven + ragged);
}

// How much light runs through this place, in a net of veins that comes and goes along the hull.
float vein() {
  vec2 at = 0.62 * vec2(place.z, place.y);
  at += 0.35 * sin(1.7 * at.yx + 0.6 * at);
  vec2 cell = floor(at);
  float near = 8.0, next = 8.0;  // the two nearest of the points that it lies between
  for (int i = 0; i < 9; ++i) {
    vec2 other = cell + vec2(i % 3 - 1, i / 3 - 1);
    float away = distance(at, other + vec2(spread(other), spread(other + 7.1)));
    next = min(next, max(near, away));
    near = min(near, away);
  }
  float blur = fwidth(at.x) + fwidth(at.y), width = 0.05;
  float net = mix(1.0 - smoothstep(0.2 * width, width + blur, next - near), 0.1, clamp(1.5 * blur, 0.0, 1.0));
  return net * smoothstep(-1.1, 0.6, sin(0.55 * place.z - 1.3 * time) + 0.3 * sin(1.9 * place.z + place.y));
}

float leak() {
  float across = place.y / BOARD, blur = fwidth(across), seam = abs(fract(across) - 0.5);
  float uneven = sin(0.9 * place.z + 2.1 * floor(across + 0.5)) + 0.5 * sin(0.37 * place.z + 0.6 * time);
  float shine = mix(exp(16.0 * (seam - 0.5)), 0.15, clamp(2.0 * blur, 0.0, 1.0));
  return shine * smoothstep(-0.2, 0.9, uneven);
}

// Above the water the sea leaves a dark, wet band.
void wash(inout Surface surface) {
  float line = 0.3 + 0.06 * sin(1.7 * place.z) + 0.04 * sin(4.1 * place.z + 1.0);
  float wet = 1.0 - smoothstep(line - 0.05, line + 0.05, place.y);
  surface.albedo *= mix(1.0, 0.25, wet);
  surface.roughness = mix(surface.roughness, 0.45, wet);
}

vec4 fragment() {
  thin_out(extra.y * (is(ROPE) ? 1.0 : smoothstep(4.5, 6.5, place.y)));
  if (is(GLOWING)) return vec4(color.rgb * 1.5, 1.0);
  vec3 normal = facing_normal();
  Surface surface = Surface(color.rgb, normal, 0.75, 0.0);
  bool timber = is(TIMBER) || is(HULL), metal = is(METAL) || is(TRIM);
  bool beam = uv.x < 0.0 && uv.x > -15.0;  // one piece, with worn edges
  if (timber) {
    surface.albedo *= (beam ? 1.0 : planks()) * edge(uv.x) * edge(uv.y);
    if (extra.z + rotten > 0.0) surface.albedo = mix(surface.albedo, vec3(0.035, 0.028, 0.024), 0.85 * burnt());
  }
  if (is(HULL)) wash(surface);
  if (is(FLESH)) surface.roughness = 0.4;
  if (metal) {
    surface.metallic = 0.55;
    surface.roughness = 0.35;
  }
  vec3 light = lit(surface, sunlit(normal));
  if (metal) light += 0.2 * color.rgb * color.rgb;  // or gold would look green in the blue light of the shade
#ifndef SAVING
  if (is(HULL) && extra.z < 1.0) {  // not in a wreck
    if (veins.a > 0.0) light += veins.rgb * vein();
    if (leaks.a > 0.0) light += leaks.rgb * leak();
  }
#endif
  if (is(TRIM)) {
    float streak = pow(max(0.0, sin(4.0 * (place.x + place.y + place.z) - 1.6 * time)), 18.0);
    float pulse = 1.0 + 0.3 * step(0.01, uv.y) * sin(3.1 * time);
    light += color.rgb * (uv.x * pulse) + mix(color.rgb, vec3(1.0), 0.55) * (uv.y * streak);
  }
  if (extra.w != 0.0) {
    float rim = 1.0 - abs(dot(normal, normalize(camera_pos - world_pos)));
    vec3 flash = extra.w > 0.0 ? vec3(1.0, 0.32, 0.08) : vec3(-0.36, -0.34, -0.28);
    light += flash * (extra.w * (0.08 + 0.8 * rim * rim));
  }
  return vec4(light, 1.0);
}
#endif
