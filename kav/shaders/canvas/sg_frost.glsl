// What lies behind a pane of glass, blurred.
uniform sampler2D behind;
uniform vec4 window;  // the part of it that the screen shows: where that begins, and how large it is

vec4 fragment() { return tinted(vec4(texture(behind, window.xy + place / screen_size * window.zw).rgb, 1.0)); }
