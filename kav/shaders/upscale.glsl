// Enlarges a picture with a curve through its texels, which keeps edges sharper than straight lines would. What
// the curve overshoots is cut off at the brightest and darkest texel around.

uniform sampler2D source;

vec4 fragment() {
  vec2 size = vec2(textureSize(source, 0));
  vec2 place = uv * size - 0.5, t = fract(place), base = place - t + 0.5;
  vec2 w0 = t * (-0.5 + t * (1.0 - 0.5 * t)), w1 = 1.0 + t * t * (1.5 * t - 2.5);
  vec2 w2 = t * (0.5 + t * (2.0 - 1.5 * t)), w3 = t * t * (0.5 * t - 0.5), inner = w1 + w2;
  vec2 at0 = (base - 1.0) / size, at1 = (base + w2 / inner) / size, at3 = (base + 2.0) / size;

  vec3 center = texture(source, at1).rgb;
  vec3 left = texture(source, vec2(at0.x, at1.y)).rgb, right = texture(source, vec2(at3.x, at1.y)).rgb;
  vec3 below = texture(source, vec2(at1.x, at0.y)).rgb, above = texture(source, vec2(at1.x, at3.y)).rgb;
  float middle = inner.x * inner.y;  // the four corners weigh next to nothing and are left out
  vec3 sum = center * middle + left * (w0.x * inner.y) + right * (w3.x * inner.y) +
             below * (w0.y * inner.x) + above * (w3.y * inner.x);
  sum /= middle + (w0.x + w3.x) * inner.y + (w0.y + w3.y) * inner.x;

  vec3 a = texture(source, base / size).rgb, b = texture(source, (base + vec2(1.0, 0.0)) / size).rgb;
  vec3 c = texture(source, (base + vec2(0.0, 1.0)) / size).rgb, d = texture(source, (base + 1.0) / size).rgb;
  return vec4(clamp(sum, min(min(a, b), min(c, d)), max(max(a, b), max(c, d))), 1.0);
}
