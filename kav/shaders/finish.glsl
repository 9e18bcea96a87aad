// From the scene's light to the colours of a screen.

uniform sampler2D source, glow;
uniform float exposure, glow_amount, saturation, contrast;
uniform vec2 curve;  // two factors that put middle grey and white where they belong

const vec3 BRIGHTNESS = vec3(0.2126, 0.7152, 0.0722);

// A toe, a straight middle, and a shoulder that reaches 1 at the white point. Answering channel by channel bleaches
// colours, all by the strongest one keeps them pure. So a sky stays blue and only a flame's heart turns white.
vec3 film(vec3 light) {
  float most = max(max(light.r, light.g), max(light.b, 0.0001));
  vec4 all = max(vec4(light, most), 0.0), power = all * sqrt(sqrt(all));  // roots are cheaper than other powers
  vec4 shown = min(power / (power * curve.x + curve.y), 1.0);
  return mix(shown.rgb, light * (shown.a / most), 0.6 - 0.6 * shown.a * shown.a);
}

// To within a tenth of a step of an 8-bit colour.
vec3 to_srgb(vec3 linear) {
  vec3 root2 = sqrt(linear), root4 = sqrt(root2), root8 = sqrt(root4);
  vec3 curved = 0.662002687 * root2 + 0.684122060 * root4 - 0.323583601 * root8 - 0.0225411470 * linear;
  return mix(linear * 12.92, curved, step(0.0031308, linear));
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
