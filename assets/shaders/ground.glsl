uniform sampler2D cells;
uniform sampler2D atlas;
uniform vec2 grid_size;
uniform float atlas_n;
uniform float animate;
uniform float level_height;
void surface(inout Surface s) {
    vec2 at = s.local.xz + 0.5;
    ivec2 cell = ivec2(clamp(floor(at), vec2(0.0), grid_size - 1.0));
    vec4 c = texelFetch(cells, cell, 0) * 255.0;
    s.colour = linear(textureLod(atlas, (c.xy + fract(at)) / atlas_n, 2.0).rgb);
    s.normal = normalize(cross(dFdx(s.world), dFdy(s.world)));
    if (s.normal.y < 0.0) s.normal = -s.normal;
}
