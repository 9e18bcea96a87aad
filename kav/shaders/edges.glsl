// Smooths stairs: blurs along an edge where two neighbouring texels differ much in brightness.

uniform sampler2D source;

float brightness(vec3 colors) { return dot(colors, vec3(0.299, 0.587, 0.114)); }

vec4 fragment() {
  const float LEAST_CONTRAST = 0.04, PART_OF_BRIGHTEST = 0.12, LONGEST = 8.0;
  vec2 texel = 1.0 / vec2(textureSize(source, 0));
  vec3 middle = texture(source, uv).rgb;
  float here = brightness(middle);
  float a = brightness(texture(source, uv + vec2(-0.5, -0.5) * texel).rgb);
  float b = brightness(texture(source, uv + vec2(0.5, -0.5) * texel).rgb);
  float c = brightness(texture(source, uv + vec2(-0.5, 0.5) * texel).rgb);
  float d = brightness(texture(source, uv + vec2(0.5, 0.5) * texel).rgb);
  float least = min(here, min(min(a, b), min(c, d))), most = max(here, max(max(a, b), max(c, d)));
  if (most - least < max(LEAST_CONTRAST, most * PART_OF_BRIGHTEST)) return vec4(middle, 1.0);

  vec2 along = vec2(c + d - a - b, a + c - b - d);  // across the steepest change
  along /= max(min(abs(along.x), abs(along.y)), 0.03);
  along = clamp(along, -LONGEST, LONGEST) * texel;
  vec3 close = 0.5 * (texture(source, uv - along / 6.0).rgb + texture(source, uv + along / 6.0).rgb);
  vec3 wide = 0.5 * close + 0.25 * (texture(source, uv - 0.5 * along).rgb + texture(source, uv + 0.5 * along).rgb);
  float mean = brightness(wide);
  return vec4(mean < least || mean > most ? close : wide, 1.0);
}
