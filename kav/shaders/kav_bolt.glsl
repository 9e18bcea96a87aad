// A bolt of lightning: ribbons that face the camera, a white core in a violet glow that flickers. How bright it still
// is stands in extra.x.

VARYING vec2 place;  // aside, and m above the sea for a storm of full size

#ifdef VERTEX

void vertex() {
  float pixel = 2.0 * view_slopes.y / frame_size.y * distance(world_pos, camera_pos);
  vec3 across = normalize(cross(world_normal, camera_pos - world_pos));
  world_pos += across * (uv.x * max(2.0 * color.x * storm_size, 4.0 * pixel));
  place = vec2(uv.x, world_pos.y / storm_size);
}

#else

vec4 fragment() {
  float near = 1.0 - abs(place.x), in_cloud = smoothstep(350.0, 560.0, place.y);
  vec3 light = vec3(0.45, 0.36, 1.12) * extra.x * near * near * near;
  light += vec3(3.0, 2.9, 3.6) * smoothstep(0.72, 0.92, near) * smoothstep(0.2, 0.4, extra.x);
  return vec4(light * (1.0 - in_cloud), 1.0);
}

#endif
