// A layer of the mist in which a match begins. extra: a seed, and how much of it is left.

uniform sampler2D noise;
uniform float radius;

VARYING vec2 from_middle;  // 1 at the layer's edge

#ifdef VERTEX

void vertex() { from_middle = (world_pos - root()).xz / radius; }

#else

vec4 fragment() {
  vec2 drift = vec2(0.004, 0.0025) * time + extra.x;
  float cloud = texture(noise, world_pos.xz / 210.0 + drift).r * 0.7 + texture(noise, world_pos.xz / 74.0 - drift).g * 0.5;
  float thick = smoothstep(1.0 - extra.y, 1.6 - extra.y, cloud) * extra.y;
  float soft = clamp((meters_behind(picture_place()) - meters_ahead(world_pos)) / 3.0, 0.0, 1.0);
  return vec4(fog_light, 0.75 * thick * soft * (1.0 - smoothstep(0.5, 1.0, length(from_middle))));
}

#endif
