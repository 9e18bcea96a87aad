// A ship's timber with its planks, its metal and its lit windows. The colour's fourth number says what a part is
// made of; the instance's second one, how far the rig makes way for the view.

const float TIMBER = 0.0, METAL = 1.0, GLOWING = 2.0, ROPE = 4.0;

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

// How bright the wood is: boards of their own shade, with dark seams between them, until they are too small to see.
float planks() {
  const float WIDTH = 0.34, LENGTH = 3.7, SEAM = 0.05;
  float across = (abs(side.y) > 0.6 ? place.x : place.y) / WIDTH, board = floor(across);
  float blur = fwidth(across), seen = clamp(1.0 - 2.0 * blur, 0.0, 1.0);
  float shade = 0.9 + 0.2 * spread(vec2(board, floor(place.z / LENGTH + 0.37 * board)));
  float seam = smoothstep(0.5 - SEAM - blur, 0.5 + blur, abs(fract(across) - 0.5));
  return mix(1.0, shade * (1.0 - 0.5 * seam), seen);
}

vec4 fragment() {
  thin_out(extra.y * smoothstep(4.5, 6.5, place.y));
  if (is(GLOWING)) return vec4(color.rgb * 1.5, 1.0);
  vec3 normal = facing_normal();
  Surface surface = Surface(color.rgb, normal, 0.75, 0.0);
  if (is(TIMBER)) {
    const float WET = 0.5;
    surface.albedo *= planks() * mix(WET, 1.0, smoothstep(0.2, 0.6, world_pos.y));
  }
  if (is(METAL)) {
    surface.metallic = 0.55;
    surface.roughness = 0.35;
  }
  vec3 light = lit(surface, sunlit(normal));
  if (is(METAL)) light += 0.2 * color.rgb * color.rgb;  // or gold would look green in the blue light of the shade
  return vec4(light, 1.0);
}
#endif
