// Liquid that pours over the edge of the ground. It breaks up on its way down, and the wet rock behind it shows.
uniform sampler2D cells;
uniform sampler2D atlas;
uniform float atlas_n;
uniform float animate;
uniform vec4 lava_cool;
uniform vec4 lava_hot;
uniform vec4 rock;
uniform sampler2D noise;

#ifdef FRAGMENT
float strand(float along, float down, float speed, float time) {
    float at = along * 9.0 + 1.3 * sin(along * 4.0 + down);
    float column = sin(at) + 0.6 * sin(at * 2.3 + 1.0);
    return 0.5 + 0.25 * column + 0.25 * sin(down * 7.0 - time * speed + 3.0 * column);
}
#endif

void surface(inout Surface s) {
    ivec2 cell = ivec2(s.uv2 * vec2(textureSize(cells, 0)));
    vec2 which = floor(texelFetch(cells, cell, 0).xy * 255.0 + 0.5);
    vec3 liquid = linear(textureLod(atlas, (which + 0.5) / atlas_n, 6.0).rgb);
    float along = s.uv.x, down = s.uv.y, time = TIME * animate;
    float cover = 0.0;  // of the rock behind it
    // It falls ever faster.
    float way = sqrt(down + 0.02) * 4.0;
    if (which.x == 2.0) {
        float thick = strand(along, way * 0.6, 1.2, time);
        s.emission = mix(lava_cool.rgb * 0.3, lava_hot.rgb, smoothstep(0.35, 0.9, thick + 0.35 * (1.0 - down)));
        s.colour = vec3(0.02);
        cover = 1.0 - smoothstep(0.75, 1.0, down + 0.2 * (1.0 - thick));
    } else if (which.x == 4.0) {
        float thick = strand(along, way * 0.4, 0.5, time);
        s.colour = liquid * (0.7 + 0.5 * thick);
        cover = 1.0 - smoothstep(0.7, 1.0, down + 0.25 * (1.0 - thick));
    } else {
        float thick = strand(along, way, 5.0, time) * 0.6 + strand(along * 2.3 + 5.0, way * 1.4, 7.0, time) * 0.4;
        float foam = smoothstep(0.5, 0.85, thick + 0.3 * down) + 0.8 * (1.0 - smoothstep(0.0, 0.03, down));
        s.colour = mix(liquid * 1.15, vec3(0.85, 0.94, 1.0), clamp(foam, 0.0, 1.0) * 0.8);
        cover = 1.0 - smoothstep(0.45, 1.0, down + 0.35 * (1.0 - thick));
    }
    // As deep as the dry rock beside it, and as dark.
    vec4 rough = textureLod(noise, vec2((s.local.x + s.local.z) * 0.11, s.local.y * 0.17), 0.0) * 4.0 - 2.0;
    vec4 broad = textureLod(noise, vec2((s.local.x + s.local.z) * 0.043, 0.3), 0.0) * 4.0 - 2.0;
    if (down > 0.85 + 0.16 * broad.y + 0.04 * sin((s.local.x + s.local.z) * 5.0 + 4.0 * broad.z)) discard;
    vec3 wet = rock.rgb * (0.8 + 0.3 * rough.x) * mix(1.0, 0.15, smoothstep(0.0, 0.9, down));
    s.colour = mix(wet, s.colour, cover);
    s.emission *= cover;
}
