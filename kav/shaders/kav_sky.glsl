// The match's sky: blue that pales toward the horizon, the sea's own light below it, and the sun.

uniform float storm;

vec3 sky(vec3 toward) {
  const vec3 ZENITH = vec3(0.08, 0.22, 0.56), HORIZON = vec3(0.55, 0.74, 0.9), SEA = vec3(0.1, 0.2, 0.26);
  vec3 light = mix(HORIZON, ZENITH, 1.0 - exp(-4.0 * max(toward.y, 0.0)));
  light = mix(light, SEA, smoothstep(0.0, 0.2, -toward.y));

  float sun = max(dot(toward, sun_toward), 0.0);
  light += sun_light * (0.08 * pow(sun, 5.0) + 0.3 * pow(sun, 200.0));
  light += sun_light * (sun_shown * 40.0 * smoothstep(0.99988, 0.99994, sun));
  return mix(light, vec3(0.1, 0.1, 0.13) + 0.08 * toward.y, storm);
}
