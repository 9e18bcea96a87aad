// Smooths the stairs of slanting edges: where brightness changes abruptly, takes a mean along the edge, over as
// many texels as one stair is long.

uniform sampler2D source;

float brightness(vec3 colors) { return dot(colors, vec3(0.3, 0.59, 0.11)); }

vec4 fragment() {
  const float LEAST_CHANGE = 0.04, LONGEST_STAIR = 8.0;
  vec2 texel = 1.0 / vec2(textureSize(source, 0));
  vec4 middle = texture(source, uv);
  float a = brightness(texture(source, uv + vec2(-0.5, -0.5) * texel).rgb);
  float b = brightness(texture(source, uv + vec2(0.5, -0.5) * texel).rgb);
  float c = brightness(texture(source, uv + vec2(-0.5, 0.5) * texel).rgb);
  float d = brightness(texture(source, uv + vec2(0.5, 0.5) * texel).rgb);
  vec2 change = vec2(b + d - a - c, c + d - a - b);
  if (length(change) < LEAST_CHANGE) return middle;

  vec2 edge = normalize(vec2(change.y, -change.x));
  vec2 stair = edge * texel / max(min(abs(edge.x), abs(edge.y)), 1.0 / LONGEST_STAIR);
  vec4 near = 0.5 * (texture(source, uv - 0.15 * stair) + texture(source, uv + 0.15 * stair));
  vec4 far = 0.5 * (texture(source, uv - 0.45 * stair) + texture(source, uv + 0.45 * stair));
  // What lies outside the range around here belongs to something else.
  float mean = brightness(0.5 * (near + far).rgb);
  bool foreign = mean < min(min(a, b), min(c, d)) || mean > max(max(a, b), max(c, d));
  return foreign ? near : 0.5 * (near + far);
}
