// Captains and sailors. A vertex belongs to one rigid part of the body, uv.x, and to a piece that only some have, uv.y.
// The instance's numbers are the rows of two poses, how far it is from the second one to the first, and its looks, as
// bits: the pieces it shows, its skin, its crew and how much a blow makes it flash.

const float METAL = 1.0, CLOTH = 2.0, SKIN = 3.0, GLOWING = 4.0;

VARYING vec2 flashing;

#ifdef VERTEX
uniform sampler2D poses;
uniform vec4 skins[4], cloths[4];  // linear

// Two bytes, high one first, are a number from −1 to 1.
vec2 unpacked(vec4 texel) { return (texel.xz * 65280.0 + texel.yw * 255.0) / 32767.5 - 1.0; }

struct Part {
  vec4 turn;
  vec3 joint;
};

Part part_in(int row) {
  const float REACH_M = 4.0;
  int first = 4 * int(local_uv.x);
  vec2 a = unpacked(texelFetch(poses, ivec2(first, row), 0)), b = unpacked(texelFetch(poses, ivec2(first + 1, row), 0));
  vec2 c = unpacked(texelFetch(poses, ivec2(first + 2, row), 0));
  vec2 d = unpacked(texelFetch(poses, ivec2(first + 3, row), 0));
  return Part(vec4(a, b), REACH_M * vec3(c, d.x));
}

Part mixed(Part from, Part to, float share) {
  vec4 goal = dot(from.turn, to.turn) < 0.0 ? -to.turn : to.turn;
  return Part(normalize(mix(from.turn, goal, share)), mix(from.joint, to.joint, share));
}

Part part_at(float row) { return mixed(part_in(int(row)), part_in(int(row) + 1), fract(row)); }

vec3 turned(vec4 by, vec3 v) { return v + 2.0 * cross(by.xyz, cross(by.xyz, v) + by.w * v); }

void vertex() {
  int looks = int(extra.w);
  if ((looks >> int(local_uv.y) & 1) == 0) {
    world_pos = vec3(to_world_x.w, to_world_y.w, to_world_z.w);
    return;
  }
  Part part = part_at(extra.x);
  if (extra.z < 1.0) part = mixed(part_at(extra.y), part, extra.z);
  world_pos = to_world(part.joint + turned(part.turn, local_pos));
  world_normal = normal_to_world(turned(part.turn, local_normal));
  color.rgb = to_linear(color.rgb);
  if (color.a == CLOTH) color.rgb *= cloths[looks >> 12 & 3].rgb;
  if (color.a == SKIN) color.rgb *= skins[looks >> 14 & 3].rgb;
  flashing = vec2(float(looks >> 16 & 15) / 15.0);
}
#else
uniform vec4 rim;  // of armour: its light, and how fast it pulses

vec4 fragment() {
  vec3 normal = facing_normal();
  bool metal = abs(color.a - METAL) < 0.5;
  Surface surface = Surface(color.rgb, normal, metal ? 0.35 : 0.75, metal ? 0.5 : 0.0);
  vec3 light = lit(surface, sunlit(normal));
  if (metal) light += 0.2 * color.rgb * color.rgb;
  if (color.a > GLOWING - 0.5) light += color.rgb;
  // A soft edge of light lifts people off the deck.
  float edge = pow(1.0 - clamp(dot(normal, normalize(camera_pos - world_pos)), 0.0, 1.0), 3.0);
  light += edge * (0.25 * color.rgb + (metal ? 1.0 : 0.3) * rim.rgb * (0.75 + 0.25 * sin(rim.a * time)));
  return vec4(light * (1.0 + 0.6 * flashing.x) + vec3(0.3, 0.02, 0.0) * flashing.x, 1.0);
}
#endif
