// One step of the glow: the picture `source`, softened, for a target of half or twice its size.

uniform sampler2D source;
uniform vec2 reach;       // of the softening, in texture coordinates
uniform float threshold;  // only what is brighter counts
uniform float gain;

vec3 bright(vec2 at) {
  vec3 light = min(texture(source, at).rgb, vec3(64.0));  // or one glint would light up the whole view
  float most = max(max(light.r, light.g), max(light.b, 0.0001));
  return light * max(most - threshold, 0.0) / most;
}

vec4 fragment() {
  vec3 sum = 4.0 * bright(uv);
  sum += 2.0 * (bright(uv + vec2(reach.x, 0.0)) + bright(uv - vec2(reach.x, 0.0)));
  sum += 2.0 * (bright(uv + vec2(0.0, reach.y)) + bright(uv - vec2(0.0, reach.y)));
  sum += bright(uv + reach) + bright(uv - reach);
  sum += bright(uv + vec2(reach.x, -reach.y)) + bright(uv - vec2(reach.x, -reach.y));
  return vec4(sum * (gain / 16.0), 1.0);
}
