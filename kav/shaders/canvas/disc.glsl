// Cuts what a canvas draws to the disc that fits into the item.
vec4 fragment() {
  float inside = 0.5 * min(item_size.x, item_size.y) - distance(item_place(), 0.5 * item_size);
  return tinted(picture(uv)) * clamp(inside / fwidth(inside) + 0.5, 0.0, 1.0);
}
