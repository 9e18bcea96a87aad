// A ring around a ship that fills while its crew uses a supply. extra: how far it is, a flash at the end, how much of
// it is shown, and 1 for a repair.

uniform vec3 shield_color, repair_color;

#ifdef VERTEX
void vertex() { uv = local_pos.xz; }
#else
vec4 fragment() {
  const float BAND = 0.03;
  float away = length(uv), blur = fwidth(away);
  float band = 1.0 - smoothstep(BAND, BAND + blur, abs(away - 0.94));
  float round = 0.5 + atan(uv.x, -uv.y) / 6.2831853;  // from the stern
  float filled = max(step(round, extra.x), extra.y);
  vec3 light = extra.w > 0.5 ? repair_color : shield_color;
  float amount = band * extra.z * (0.25 + 0.75 * filled + extra.y);
  return vec4(light * (0.7 * amount), 0.35 * band * extra.z);
}
#endif
