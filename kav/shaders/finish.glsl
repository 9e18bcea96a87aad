// From the scene's light to the colours of a screen.

uniform sampler2D source, glow;
uniform float exposure, glow_amount, saturation, contrast;
uniform vec4 curve;  // contrast, shoulder, and two factors that put middle grey and white where they belong

const vec3 BRIGHTNESS = vec3(0.2126, 0.7152, 0.0722);

// A toe, a straight middle, a shoulder that reaches 1 at the white point. Each channel takes some of the others
// with it, so that strong light bleaches to white instead of turning into a flat, garish patch.
vec3 film(vec3 light) {
  const float BLEED = 0.12;
  vec3 mixed = max(mix(light, vec3(dot(light, vec3(1.0 / 3.0))), BLEED), 0.0);
  vec3 power = pow(mixed, vec3(curve.x));
  vec3 shown = min(power / (pow(power, vec3(curve.y)) * curve.z + curve.w), 1.0);
  float grey = dot(shown, vec3(1.0 / 3.0));
  return clamp(grey + (shown - grey) / (1.0 - BLEED), 0.0, 1.0);
}

vec3 to_srgb(vec3 linear) {
  return mix(linear * 12.92, 1.055 * pow(linear, vec3(1.0 / 2.4)) - 0.055, step(0.0031308, linear));
}

// Less than one step of an 8-bit colour, so that a smooth sky has no bands.
float grain() { return fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5; }

vec4 fragment() {
  vec3 light = min(texture(source, uv).rgb, vec3(1000.0));
  if (glow_amount > 0.0) light += texture(glow, uv).rgb * glow_amount;
  vec3 colors = film(light * exposure);
  colors = max(mix(vec3(dot(colors, BRIGHTNESS)), colors, saturation), 0.0);
  colors = (to_srgb(colors) - 0.5) * contrast + 0.5 + grain() / 255.0;
  return vec4(colors, 1.0);
}
