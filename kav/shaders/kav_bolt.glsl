// A bolt of lightning: ribbons that face the camera, a white core in a violet glow.

VARYING float aside;

#ifdef VERTEX

void vertex() {
  float pixel = 2.0 * view_slopes.y / frame_size.y * distance(world_pos, camera_pos);
  vec3 across = normalize(cross(world_normal, camera_pos - world_pos));
  world_pos += across * (uv.x * max(2.0 * color.x, 4.0 * pixel));
  aside = uv.x;
}

#else

vec4 fragment() {
  float near = 1.0 - abs(aside);
  return vec4(vec3(0.30, 0.24, 0.75) * near * near * near + vec3(3.0, 2.9, 3.6) * smoothstep(0.72, 0.92, near), 1.0);
}

#endif
