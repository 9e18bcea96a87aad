// What the programs that work on whole pictures are given: fragment() is called for each texel of the target.

#ifdef VERTEX
out vec2 uv;

void main() {
  vec2 corner = vec2((gl_VertexID & 1) * 4 - 1, (gl_VertexID & 2) * 2 - 1);
  uv = 0.5 + 0.5 * corner;
  gl_Position = vec4(corner, 0.0, 1.0);
}
#else
in vec2 uv;
out vec4 drawn;

vec4 fragment();

void main() { drawn = fragment(); }
#endif
