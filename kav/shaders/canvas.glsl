// What every program of a canvas is given. A program is one file in canvas/, and the renderer puts this text
// before it:
//
//   uniform float strength;   the material's value of that name, else the common one, else zero. Colours are sRGB, as
//                             all colours here are: a canvas lies in front of the finished picture
//   vec4 fragment() { ... }   the colour, multiplied by its opacity
//
// fragment() may use:

#ifndef VERTEX
in vec2 uv;      // in the picture
in vec4 color;   // the drawing's colour and all tints above it, not multiplied by its opacity
in vec2 place;   // on the screen, pixels from its top left corner
uniform vec2 screen_size;

uniform vec2 item_size;  // the area that the program was to paint, in pixels of its own…
vec2 item_place();       // …a place in it in these pixels…
vec2 item_share();       // …and from 0 to 1

vec4 picture(vec2 at);    // the drawn picture, multiplied by its opacity; white where there is none
vec4 tinted(vec4 light);  // such a colour times the drawing's
#endif

// ----------------------------------------------------------------------------------------------------------------

#ifdef VERTEX
layout(location = 0) in vec2 vertex_place;
layout(location = 1) in vec2 vertex_uv;
layout(location = 2) in vec4 vertex_color;
layout(location = 3) in vec2 vertex_marks;  // the picture's number; whether it lies on whole pixels
out vec2 uv, place;
out vec4 color;
flat out float picture_number;
uniform vec2 screen_size;

void main() {
  uv = vertex_uv;
  color = vertex_color * (65535.0 / 16384.0);
  picture_number = vertex_marks.x;
  // Not at one half, where the places of centred things lie: their corners would go different ways.
  place = vertex_marks.y > 0.0 ? floor(vertex_place + 0.49) : vertex_place;
  gl_Position = vec4(2.0 * place.x / screen_size.x - 1.0, 1.0 - 2.0 * place.y / screen_size.y, 0.0, 1.0);
}
#else
flat in float picture_number;
out vec4 drawn;
uniform sampler2D picture_0, picture_1, picture_2, picture_3, picture_4, picture_5, picture_6, picture_7;
uniform vec4 item_axes;  // from the screen into the item
uniform vec2 item_origin;

vec2 item_place() { return item_axes.xy * place.x + item_axes.zw * place.y + item_origin; }
vec2 item_share() { return item_place() / item_size; }

vec4 picture(vec2 at) {
  switch (int(picture_number)) {
    case 0: return texture(picture_0, at);
    case 1: return texture(picture_1, at);
    case 2: return texture(picture_2, at);
    case 3: return texture(picture_3, at);
    case 4: return texture(picture_4, at);
    case 5: return texture(picture_5, at);
    case 6: return texture(picture_6, at);
    case 7: return texture(picture_7, at);
  }
  return vec4(1.0);
}

vec4 tinted(vec4 light) { return light * vec4(color.rgb * color.a, color.a); }

vec4 fragment();

void main() { drawn = fragment(); }
#endif
