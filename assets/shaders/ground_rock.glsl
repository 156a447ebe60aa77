// Rock that hangs below the ground's edge: of one colour, in layers that catch the light, and darker the deeper it
// goes, until it breaks off. `uv.y` is the way down.
uniform sampler2D noise;
uniform vec4 rock;

#ifdef FRAGMENT
void surface(inout Surface s) {
    float down = s.uv.y, along = s.local.x + s.local.z;
    vec4 rough = textureLod(noise, vec2(along * 0.11, s.local.y * 0.17), 0.0) * 4.0 - 2.0;
    vec4 broad = textureLod(noise, vec2(along * 0.043, 0.3), 0.0) * 4.0 - 2.0;
    if (down > 0.85 + 0.16 * broad.y + 0.06 * rough.z) discard;
    float layer = s.local.y * 1.7 + 0.5 * broad.x + 0.3 * rough.y, within = fract(layer);
    float light = 1.0 + 0.28 * (1.0 - smoothstep(0.0, 0.22, within)) - 0.25 * smoothstep(0.75, 1.0, within);
    light *= 1.25 + 0.35 * rough.x + 0.1 * sin(floor(layer) * 2.4);
    light *= mix(1.0, 0.15, smoothstep(0.0, 0.9, down)) * (0.6 + 0.4 * smoothstep(0.0, 0.07, down));
    s.colour = rock.rgb * light;
}
#endif
