// Rock that hangs below the ground's edge: of one colour, lit as cliffs are, and darker the deeper it goes, until it
// breaks off. Over its top hangs what grows above. `uv.y` is the way down.
uniform sampler2D noise;
uniform sampler2D face_tex;
uniform vec4 rock;
uniform float passed;  // of it, where it slides along below somebody

#ifdef FRAGMENT
void surface(inout Surface s) {
    float down = s.uv.y, along = s.local.x + s.local.z + passed;
    vec4 rough = textureLod(noise, vec2(along * 0.11, s.local.y * 0.17), 0.0) * 4.0 - 2.0;
    vec4 broad = textureLod(noise, vec2(along * 0.043, 0.3), 0.0) * 4.0 - 2.0;
    float light = 0.35 + 4.2 * linear(texture(face_tex, vec2(along * 0.37, 0.1 * broad.y - s.local.y * 0.37)).g);
    if (down > 0.85 + 0.16 * broad.y + 0.04 * sin(along * 5.0 + 4.0 * broad.z)) discard;
    light *= 1.0 + 0.3 * rough.x;
    light *= mix(2.8, 0.15, smoothstep(0.0, 0.6, down)) * (0.6 + 0.4 * smoothstep(0.03, 0.09, down));
    float sod = 0.05 + 0.025 * rough.y + 0.012 * sin(along * 23.0 + 9.0 * broad.z);
    s.colour = mix(s.colour * 0.75, rock.rgb * light, smoothstep(sod - 0.004, sod + 0.004, down));
}
#endif
