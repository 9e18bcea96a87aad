// Shapes, pictures and texts on a canvas, unless something has a program of its own.

vec4 fragment() { return tinted(picture(uv)); }
