// The light that a surface gathers from the sky: a mean over directions around one, close together for a smooth
// surface and spread over half the sky for a matt one.

uniform samplerCube source;
uniform vec3 ray_right, ray_up, ray_forward;
uniform float sharpness;  // the directions lie as thick as the cosine to this power
uniform float source_size;

const int SAMPLES = 48;

vec4 fragment() {
  vec3 axis = normalize(ray_forward + (2.0 * uv.x - 1.0) * ray_right + (2.0 * uv.y - 1.0) * ray_up);
  vec3 side = normalize(cross(abs(axis.y) < 0.9 ? vec3(0.0, 1.0, 0.0) : vec3(1.0, 0.0, 0.0), axis));
  vec3 other = cross(axis, side);
  vec3 sum = vec3(0.0);
  for (int i = 0; i < SAMPLES; ++i) {
    float part = (float(i) + 0.5) / float(SAMPLES), turn = float(i) * 2.3999632;  // the golden angle
    float along = pow(part, 1.0 / (sharpness + 1.0)), across = sqrt(1.0 - along * along);
    // Each sample stands for a patch of sky: look at the level whose texels are about as large.
    float texels = 3.0 * source_size * source_size / (float(SAMPLES) * (sharpness + 1.0) * pow(along, sharpness));
    float level = max(0.5 * log2(texels) + 0.5, 0.0);
    sum += textureLod(source, axis * along + across * (cos(turn) * side + sin(turn) * other), level).rgb;
  }
  return vec4(sum / float(SAMPLES), 1.0);
}
