// Writes how far things are from the sun.

#ifdef VERTEX
layout(location = 0) in vec3 local_pos;
layout(location = 4) in vec4 to_world_x;
layout(location = 5) in vec4 to_world_y;
layout(location = 6) in vec4 to_world_z;
uniform mat4 from_sun;

void main() {
  vec4 place = vec4(local_pos, 1.0);
  gl_Position = from_sun * vec4(dot(to_world_x, place), dot(to_world_y, place), dot(to_world_z, place), 1.0);
}
#else
void main() {}
#endif
