// Sailcloth: it fills with the wind, and the sun shines through it. uv is how far the wind has pushed the cloth to
// port and ahead, in metres. The colour's numbers are a place on the sail: how far from its left and right edge, in
// stripes, and from its head and foot, in metres. The instance's numbers are how full the sails are, how far they make
// way for the view, and how badly the ship is damaged: then shot has torn their lower parts away.

uniform vec4 canvas, stripe;
uniform float scalloped, tattered;  // shares of its height by which its foot is cut out in arcs, or torn

float uneven(float at) { return fract(sin(12.9898 * at) * 43758.5453); }

#ifdef VERTEX
void vertex() {
  vec3 port = vec3(to_world_x.x, to_world_y.x, to_world_z.x), ahead = vec3(to_world_x.z, to_world_y.z, to_world_z.z);
  vec3 up = vec3(to_world_x.y, to_world_y.y, to_world_z.y);
  float ripple = 0.05 * sin(2.6 * time + 0.5 * local_pos.y + 0.7 * local_pos.x + 0.3 * local_pos.z);
  world_pos += (port * uv.x + ahead * uv.y) * (extra.x - 1.0 + ripple);
  if (extra.z > 0.0) {
    float height = color.z + color.w, held = smoothstep(0.0, 1.0, min(color.x, color.y));
    float torn = 0.8 * extra.z * held * height * uneven(floor(color.x + 0.5) + floor(height));
    float lift = max(0.0, torn - color.w);
    world_pos += up * lift;
    color.zw += vec2(-lift, lift);
  }
}
#else

const float ARC = 3.0;  // stripes

// How far the foot is cut away.
float cut_away() {
  if (scalloped + tattered == 0.0) return 0.0;
  float height = color.z + color.w, arc = 2.0 * fract(color.x / ARC) - 1.0;
  float rags = abs(fract(0.73 * color.x) - 0.5) + abs(fract(1.9 * color.x + 0.3) - 0.5) + 0.4 * abs(fract(5.3 * color.x) - 0.5);
  return height * (scalloped * (1.0 - arc * arc) + tattered * rags);
}

// Shot has gone through here and there.
bool is_hole() {
  vec2 at = color.xz / vec2(2.9, 2.4) + 0.2, cell = floor(at);
  float chance = uneven(cell.x + 5.3 * cell.y + floor(color.x + color.y + 0.5) + 3.7 * floor(0.6 * (color.z + color.w)));
  vec2 off = (at - cell - 0.5 - 0.2 * vec2(sin(40.0 * chance), cos(40.0 * chance))) * vec2(1.4, 1.0);
  float ragged = 0.7 + 0.2 * sin(3.0 * off.y / (abs(off.x) + 0.1) + 20.0 * chance) + 0.1 * sin(23.0 * (off.x + off.y));
  return chance > 0.66 && length(off) < 0.42 * chance * ragged;
}

// The cloth is sewn from strips, each half a stripe wide, and hemmed all around. 1 where it lies double.
float doubled(float cut) {
  const float HEM = 0.16, SEAM = 0.035;
  float across = max(fwidth(color.x), 0.0001), blur = max(fwidth(color.z), across);
  float hem = min(min(color.x, color.y), min(color.z, color.w - cut));
  float seam = abs(fract(2.0 * color.x + 0.5) - 0.5) / 2.0;
  float sewn = (1.0 - smoothstep(SEAM, SEAM + across, seam)) * clamp(SEAM / across, 0.0, 1.0);
  return max(sewn, (1.0 - smoothstep(HEM, HEM + blur, hem)) * clamp(HEM / blur, 0.0, 1.0));
}

vec3 dyed() {
  float from_middle = abs(mod(color.x - 0.5, 2.0) - 1.0);  // of the nearest stripe
  return mix(canvas.rgb, stripe.rgb, clamp((0.5 - from_middle) / max(fwidth(color.x), 0.0001) + 0.5, 0.0, 1.0));
}

vec4 fragment() {
  thin_out(extra.y);
  float cut = cut_away();
  if (color.w < cut) discard;
#ifndef SAVING
  if (tattered > 0.0 && is_hole()) discard;
#endif
  const float THROUGH = 0.55;  // of the light that falls on the back
  vec3 normal = facing_normal();
  float falling = dot(normal, sun_toward), twice = doubled(cut);
  // The shadow map knows the cloth unfilled: what hides the sun from it stands farther off than it can be blown.
  const float BLOWN_M = 2.0;
  world_pos += sun_toward * BLOWN_M;
  float sun = sunlit(falling > 0.0 ? normal : -normal);
  world_pos -= sun_toward * BLOWN_M;
  vec3 cloth = dyed() * (1.0 - 0.22 * twice);
  vec3 light = lit(Surface(cloth, normal, 0.9, 0.0), sun);
  light += cloth * cloth * sun_light * (sun * THROUGH * (1.0 - 0.4 * twice) * max(-falling, 0.0));
  light += cloth * cloth * light_of_lamps(-normal) * THROUGH;
  return vec4(light, 1.0);
}
#endif
