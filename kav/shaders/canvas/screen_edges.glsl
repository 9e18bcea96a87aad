// Tints the edges of the screen, all of them at once: violet in the storm, red after a blow to the hull, pale blue after
// one to the shield, and red on the side from which a harpoon pulls.
uniform float storm, hull, shield, pull;  // how strongly
uniform vec4 shield_color;
uniform vec2 pull_way;  // up is negative

vec4 over(vec4 behind, vec3 tint, float strength, float most) {
  float alpha = min(strength, most);
  return vec4(tint * alpha, alpha) + behind * (1.0 - alpha);
}

vec4 fragment() {
  vec2 from_middle = 2.0 * item_place() - item_size;
  float corner = smoothstep(0.45, 1.0, length(from_middle) / length(item_size));
  float side = smoothstep(0.76, 1.0, dot(from_middle / item_size, pull_way));
  vec4 tints = over(vec4(0.0), vec3(0.25, 0.12, 0.38), corner * storm, 0.85);
  tints = over(tints, vec3(0.75, 0.08, 0.04), corner * hull, 0.85);
  tints = over(tints, vec3(0.85, 0.1, 0.05), side * pull, 0.6);
  return over(tints, shield_color.rgb, corner * shield, 0.85);
}
