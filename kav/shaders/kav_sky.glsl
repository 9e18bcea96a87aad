// The match's sky: a clear blue that pales toward the horizon, the sea's haze below it, and the sun.

uniform float storm;

vec3 sky(vec3 toward) {
  float height = max(toward.y, 0.0);
  vec3 air = mix(vec3(0.48, 0.66, 0.84), vec3(0.07, 0.2, 0.52), 1.0 - exp(-3.5 * height));
  vec3 below = vec3(0.05, 0.13, 0.2);
  vec3 light = mix(air, below, smoothstep(0.0, 0.25, -toward.y));

  float sun = max(dot(toward, sun_toward), 0.0);
  light += sun_light * (0.06 * pow(sun, 6.0) + 0.25 * pow(sun, 180.0));
  light += sun_light * sun_shown * 30.0 * smoothstep(0.99990, 0.99996, sun);
  return mix(light, vec3(dot(light, vec3(0.1, 0.12, 0.1))), storm);
}
