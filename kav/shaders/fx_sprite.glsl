// Everything of an effect that is soft: smoke, spray, fire and light. One square for each particle, with its colour in
// the transform's z column; `extra` is its opacity, its look, its age from 0 to 1 and a random number.

const float SMOKE = 0.0, SPRAY = 1.0, JET = 2.0, FLAME = 3.0, FLASH = 4.0, STREAK = 5.0, STAR = 6.0, GLOW = 7.0,
            SHAFT = 8.0, FLECK = 9.0, RING = 10.0, HALO = 11.0;

uniform sampler2D sides, bodies;  // art/show/fx_sheets.cpp tells what is in them

flat VARYING vec3 sun_aside;  // the way to the sun, in the sprite's own frame: right, up, toward the eye
flat VARYING float upright;   // how much of its height is the world's
flat VARYING vec2 cell;       // of the sheets

#ifdef VERTEX
void vertex() {
  color = vec4(to_world_x.z, to_world_y.z, to_world_z.z, 1.0);
  vec3 right = normalize(vec3(to_world_x.x, to_world_y.x, to_world_z.x));
  vec3 up = normalize(vec3(to_world_x.y, to_world_y.y, to_world_z.y));
  vec3 out_of = cross(right, up);
  if (dot(out_of, camera_pos - world_pos) < 0.0) out_of = -out_of;
  world_normal = out_of;
  sun_aside = vec3(dot(sun_toward, right), dot(sun_toward, up), dot(sun_toward, out_of));
  upright = up.y;
  if (instance_extra.y == RING) world_pos.y = swell(world_pos.xz).y;
  // What lies on the water or is hotter than what it touches would be cut by it. Moved along the eye's ray, it stays
  // where it is in the picture.
  bool lifted = instance_extra.y >= RING || instance_extra.y == FLASH;
  if (lifted) world_pos += normalize(camera_pos - world_pos) * 1.5;
  float number = floor(8.0 * instance_extra.w);
  cell = vec2(mod(number, 4.0), floor(number / 4.0));
  if (instance_extra.y == SPRAY || instance_extra.y == FLASH) cell.y = 2.0;
  if (instance_extra.y == JET) cell.y = 3.0;
  if (instance_extra.y == FLAME) cell.y += 2.0 * step(0.5, fract(8.0 * instance_extra.w));
}
#else

bool is(float look) { return abs(extra.y - look) < 0.5; }

// Of a cell, whose edges are left out: the next one would show there.
vec2 on_sheet(vec2 at) { return (cell + 0.5 + vec2(0.49, -0.49) * clamp(at, -1.0, 1.0)) / 4.0; }

// Light alone, or light that hides a share of what is behind it.
vec4 shining(float amount, float hiding) { return vec4(color.rgb * amount, amount * hiding) * extra.x; }

// A cloud that rolls as it grows, and dissolves from its edges inward.
vec4 billowing(float dissolving) {
  float turn = (extra.w - 0.5) * 1.6 * extra.z * (1.0 - length(uv));
  vec2 at = on_sheet(mat2(cos(turn), sin(turn), -sin(turn), cos(turn)) * uv);
  vec4 lit = texture(sides, at), body = texture(bodies, at);
  float gone = dissolving * extra.z;
  float opacity = smoothstep(0.7 * gone, 0.7 * gone + 0.6 + 0.5 * extra.z, body.a) * extra.x;
  if (opacity < 0.003) return vec4(0.0);

  vec3 weights = sun_aside * sun_aside;
  float sun = weights.x * (sun_aside.x > 0.0 ? lit.r : lit.g) + weights.y * (sun_aside.y > 0.0 ? lit.b : lit.a) +
              weights.z * (sun_aside.z > 0.0 ? body.r : body.g);
  float above = mix(lit.a, lit.b, 0.5 + 0.5 * upright), below = mix(lit.b, lit.a, 0.5 + 0.5 * upright);
  vec3 sky = 0.5 * (sky_light(vec3(0.0, 1.0, 0.0)) * above + sky_light(vec3(0.0, -1.0, 0.0)) * below) +
             0.5 * sky_light(world_normal) * body.r;
  return vec4(color.rgb * (sun_light * sun + sky + light_of_lamps(world_normal)), 1.0) * opacity;
}

// Soft where it meets what stands in it: by how much, if it is `deep` metres thick.
float before_things(float deep) {
  return clamp((meters_behind(picture_place()) - meters_ahead(world_pos)) / deep, 0.0, 1.0);
}

vec4 fragment() {
  if (is(SMOKE)) return billowing(0.45) * before_things(1.6);
  if (is(SPRAY) || is(JET)) return billowing(1.0) * before_things(0.5);
  float away = length(uv), shape = max(1.0 - away * away, 0.0);
  if (is(FLAME)) {
    float heat = texture(bodies, on_sheet(uv)).b;
    float burning = smoothstep(0.5 * extra.z, 0.5 * extra.z + 0.35, heat);
    return vec4(color.rgb * (1.0 + 2.5 * heat * heat * (1.0 - extra.z)), 0.75) * (burning * extra.x);
  }
  if (is(FLASH)) {  // torn at its edge
    float torn = texture(bodies, on_sheet(uv)).a;
    return shining(shape * torn + 0.4 * shape * shape * shape + 2.0 * pow(shape, 9.0), 0.0);
  }
  if (is(STREAK)) return shining(max(1.0 - abs(uv.x), 0.0) * max(1.0 - uv.y * uv.y, 0.0), 0.0);
  if (is(STAR)) {
    float spikes = max(0.0, 1.0 - 9.0 * abs(uv.x * uv.y)) * max(1.0 - away, 0.0);
    return shining(spikes + pow(shape, 9.0), 0.85);
  }
  if (is(GLOW)) return shining(shape * shape, 0.9);
  if (is(SHAFT)) {  // strongest at its foot
    float height = 0.5 + 0.5 * uv.y;
    return shining((1.0 - smoothstep(0.3, 1.0, abs(uv.x))) * smoothstep(0.0, 0.04, height) * (1.0 - height) * 1.3, 0.6);
  }
  if (is(HALO)) return shining(smoothstep(0.55, 0.9, away) * (1.0 - smoothstep(0.92, 1.0, away)), 0.0);

  float body = texture(bodies, on_sheet(uv)).a;
  if (is(FLECK)) return vec4(color.rgb, 1.0) * (smoothstep(0.5, 0.7, body) * extra.x);
  // A ring of foam, which breaks up as it widens.
  vec3 lace = foam_at(world_pos.xz);
  float uneven = away + 0.5 * (lace.g - 0.5);
  float share = 0.75 * smoothstep(0.25, 0.8, uneven) * (1.0 - smoothstep(0.8, 1.0, max(uneven, away))) * extra.x;
  float foam = foam_cover(share, lace);
  vec3 light = sky_light(vec3(0.0, 1.0, 0.0)) + sun_light * sun_toward.y;
  return vec4(color.rgb * foam_light(light, wildness(world_pos.xz)), 1.0) * foam;
}
#endif
