// The ground: each cell painted with its tile, softly or sharply set off from its neighbours, with what flows in
// motion, and with rock where it is steep. A cell is found by its place in the mesh, wherever that stands.
// Software renderers run both sides of every branch, so pictures are looked up as seldom as can be.
uniform sampler2D cells;  // for each cell: the column and row of its tile, its marks, its level + 1
uniform sampler2D atlas;
uniform sampler2D noise;     // four kinds of soft unevenness
uniform sampler2D face_tex;  // of cliffs
uniform vec2 grid_size;
uniform float atlas_n;
uniform float level_height;
uniform float animate;
uniform float face_tex_on;
uniform vec4 lava_cool;
uniform vec4 lava_colour;
uniform vec4 lava_hot;

#ifdef FRAGMENT
const float LAKE = 1.0, FIRE = 2.0, WIND = 4.0, EARTH = 7.0;

struct Cell {
    vec2 place;
    vec2 tile;  // its type and its variant
    float level;
    bool liquid, mountain, ramp, hole;
};

Cell cell_at(vec2 place) {
    vec2 inside = clamp(place, vec2(0.0), grid_size - 1.0);
    ivec4 texel = ivec4(textureLod(cells, (inside + 0.5) / grid_size, 0.0) * 255.0 + 0.5);
    return Cell(place, vec2(texel.xy), float(texel.w) - 1.0, (texel.z & 1) != 0, (texel.z & 2) != 0, (texel.z & 4) != 0,
                (texel.z & 8) != 0 || inside != place);
}

bool is_grass(Cell c) { return c.tile.x == EARTH ? c.tile.y > LAKE : c.tile == vec2(0.0, EARTH); }
// Laid by hand: its pattern runs on from cell to cell, and its edges are sharp.
bool is_laid(Cell c) { return !c.liquid && c.tile.x <= FIRE && c.tile.y > LAKE && c.tile.y < EARTH; }
// Water, lava and mud don't mix.
float family(Cell c) { return c.tile.x == FIRE || c.tile.x == WIND ? c.tile.x : LAKE; }

// From -1 to 1.
vec4 uneven(vec2 at) { return texture(noise, at) * 4.0 - 2.0; }

// Never reads beyond its tile, however small the picture. As stored: it is mixed like paint.
vec3 tile(vec2 which, vec2 at, float lod) {
    float margin = exp2(ceil(lod)) / 256.0;
    return textureLod(atlas, (which + clamp(fract(at), margin, 1.0 - margin)) / atlas_n, lod).rgb;
}

// Where in its tile a cell begins, so that no two neighbours look alike.
vec2 scattered(Cell c) {
    return is_laid(c) ? vec2(0.0) : c.place.yx * vec2(0.618, 0.414) + c.place.x * c.place.y * vec2(0.31, 0.27);
}

// A wall's own plane, or the ground's.
vec2 facing(vec3 at, vec3 normal) {
    vec3 side = abs(normal);
    return side.y > 0.42 ? at.xz : vec2(side.x > side.z ? at.z : at.x, -at.y);
}

// What the four nearest cells make of a point.
struct Around {
    vec3 dry;        // what of them is dry
    vec3 liquid;     // what mixes with the own
    float shore;     // how far dry ground is
    float brink;     // how far it is to where the ground ends or falls
    float shade;     // of higher ground
    vec2 top_tile;   // of the highest
    float top;
};

Around around(Cell own, vec2 at, vec2 flow, float rough, float lod) {
    Around a = Around(vec3(0.0), vec3(0.0), 0.5, 0.5, 0.0, own.tile, own.level);
    vec2 corner = floor(at - 0.5), share = at - 0.5 - corner;
    float dry = 0.0, liquid = 0.0, open = 0.0;
    for (int i = 0; i < 4; ++i) {
        vec2 side = vec2(i & 1, i >> 1), nears = mix(1.0 - share, share, side);
        Cell c = cell_at(corner + side);
        float near = nears.x * nears.y;
        vec2 gap = max(max(c.place - at, at - c.place - 1.0), 0.0);
        float away = length(gap);
        bool here = c.place == own.place, lower = c.level < own.level;
        bool meets = !c.hole && (c.level == own.level || c.ramp || own.ramp);
        bool mixes = c.liquid && own.liquid && family(c) == family(own);
        bool flows = c.liquid && (mixes || !own.liquid || own.tile.x == WIND);  // mud gives way, the others have shores
        if (c.hole || (lower && !c.ramp)) a.brink = min(a.brink, away);
        if (c.hole || flows || lower) open += near;
        else a.shore = min(a.shore, away);
        float over = c.hole ? 0.0 : clamp(c.level + (c.mountain ? 1.0 : 0.0) - own.level, 0.0, 1.0);
        a.shade += near * over * (0.65 + 0.35 * dot(side * 2.0 - 1.0, SUN_TOWARD[0].xz));
        if (!c.hole && c.level > a.top) a.top = c.level, a.top_tile = c.tile;

        vec3 colour = tile(c.tile, mixes ? flow : at + scattered(c), lod);
        float wet = meets && mixes ? near : 0.0;
        a.liquid += wet * colour;
        liquid += wet;
        // Neighbours are uneven in turn, so that they fit together. Grass grows over what lies beside it.
        float grows = (mod(c.place.x + c.place.y, 2.0) < 0.5 ? rough : -rough) + (is_grass(c) ? 3.2 * colour.g - 0.65 : 1.0);
        float weight = near * grows;
        weight *= weight;
        weight *= weight;
        weight *= meets && !flows && (here || !(is_laid(c) || is_laid(own))) ? weight : 0.0;
        a.dry += weight * colour;
        dry += weight;
    }
    a.dry = dry > 0.0 ? a.dry / dry : vec3(0.35, 0.28, 0.22);
    a.liquid /= max(liquid, 0.001);
    a.shore = min(a.shore, max(open - 0.5, 0.0) * 1.2);  // which rounds a lake's corners
    return a;
}

// `in_it` is the way from the line where the liquid begins.
void paint_water(inout Surface s, vec3 colour, float in_it, vec4 a, vec4 b, float speck) {
    s.colour = linear(colour) * (1.0 - 0.25 * smoothstep(0.0, 0.4, in_it));
    float ring = in_it - 0.1 - 0.03 * a.x;
    float foam = 0.75 * (1.0 - smoothstep(0.0, 0.03, abs(in_it - 0.015))) +
                 0.3 * (1.0 - smoothstep(0.0, 0.025, abs(ring))) * smoothstep(-0.2, 0.4, b.x);
    s.colour = mix(s.colour, vec3(0.8, 0.92, 1.0), min(foam, 1.0));
    s.normal = normalize(vec3(0.15 * a.y, 1.0, 0.15 * b.y));
    s.roughness = 0.25;
    // The sun glitters here and there, and the sky shows where one looks along the water.
    s.emission += vec3(0.9) * smoothstep(0.06, 0.1, speck) * smoothstep(0.2, 0.5, a.z);
    float along = 1.0 - max(dot(s.normal, s.view), 0.0);
    s.emission += AMBIENT.rgb * vec3(0.5, 0.7, 0.9) * along * along * along;
}

void paint_lava(inout Surface s, vec3 colour, float in_it, vec4 a) {
    s.colour = linear(colour) * 0.4;
    float heat = dot(s.colour, vec3(1.5, 2.25, 0.0));
    s.emission = mix(lava_cool.rgb * 0.25, mix(lava_colour.rgb, lava_hot.rgb, heat), smoothstep(0.1, 0.6, heat));
    s.emission *= 0.9 + 0.35 * a.x;
    s.emission += lava_colour.rgb * 0.8 * (1.0 - smoothstep(0.0, 0.07, in_it));
    s.normal = vec3(0.0, 1.0, 0.0);
}

void paint_mud(inout Surface s, vec3 colour, float in_it, vec4 a, vec4 b) {
    s.colour = linear(colour) * (1.15 + 0.3 * (a.x + b.x)) * vec3(1.08, 1.0, 0.9);
    s.colour *= 1.0 - 0.35 * (1.0 - smoothstep(0.0, 0.08, in_it));
    s.normal = normalize(vec3(0.25 * a.y, 1.0, 0.25 * b.y));
    s.roughness = 0.4;
}

void surface(inout Surface s) {
    vec2 at = s.local.xz + 0.5;
    vec2 dx = dFdx(at), dy = dFdy(at);
    float lod = clamp(0.25 * log2(dot(dx, dx) * dot(dy, dy)) + 6.8, 0.0, 5.0);
    float time = TIME * animate, height = s.local.y / level_height;
    vec4 fine = uneven(at * 0.53), broad = uneven(at * 0.041);
    vec4 wave_a = uneven(at * 0.11 + time * vec2(0.011, 0.017)), wave_b = uneven(at.yx * 0.13 - time * vec2(0.013, 0.009));
    // The mesh may have no normals, and must look the same without.
    s.normal = normalize(cross(dFdx(s.world), dFdy(s.world)));
    if (s.normal.y < 0.0) s.normal = -s.normal;

    Cell own = cell_at(clamp(floor(at), vec2(0.0), grid_size - 1.0));
    vec2 sway = vec2(wave_a.w, wave_b.w) * 0.1;
    Around a = around(own, at, at * 0.7 + sway + time * vec2(0.02, 0.013), 0.5 * fine.x + 0.3 * broad.w, lod);

    // Rock, where it is steep. The higher ground hangs over its edge.
    vec2 wall = facing(s.local, s.normal) * 0.5;
    float down = a.top - height;
    bool is_face = !own.mountain && a.top > own.level && height > own.level + 0.02 && s.normal.y < 0.65;
    vec3 colour = a.dry;
    vec3 steep = tile(own.mountain ? own.tile : a.top_tile, own.mountain ? wall : at, lod);
    if (own.mountain) {
        colour = mix(colour, steep, smoothstep(0.1, 0.35, height - own.level + 0.12 * fine.z));
    } else if (is_face) {
        vec3 rock = face_tex_on > 0.0 ? textureLod(face_tex, wall, lod - 1.0).rgb : vec3(0.48, 0.4, 0.32);
        float bare = down - 0.2 - 0.12 * fine.x;
        rock *= (0.75 + 0.3 * smoothstep(0.0, 0.7, height - own.level)) * (0.4 + 0.6 * smoothstep(-0.05, 0.25, bare));
        colour = mix(steep * (1.05 - 0.5 * down), rock, smoothstep(0.0, 0.03, bare));
    }
    s.colour = linear(colour);
    // Warm and cool patches, wider than any cell.
    s.colour *= 0.88 + vec3(0.14, 0.09, -0.02) * broad.x + 0.06 * broad.y;
    s.colour /= 1.0 + 0.2 * dot(s.colour, vec3(0.33));  // snow in the sun has shades too

    if (height < own.level + 0.01) s.normal = normalize(s.normal + vec3(0.0, 1.5, 0.0));  // banks are soft
    if (own.liquid && !is_face) {
        float line = 0.11 + 0.03 * fine.w + 0.012 * sin(time * 1.6 + 3.0 * broad.z);
        float in_it = a.shore - line;
        vec2 against = at.yx * 0.5 - sway + 0.37;
        vec3 light = tile(own.tile, against, lod) - tile(own.tile, against, 6.0);
        vec3 ripples = a.liquid + 0.7 * light;
        if (in_it < 0.0) s.colour *= 1.0 - 0.45 * smoothstep(0.0, line, a.shore);
        else if (own.tile.x == FIRE) paint_lava(s, ripples, in_it, wave_a);
        else if (own.tile.x == WIND) paint_mud(s, a.liquid, in_it, wave_a, wave_b);
        else paint_water(s, ripples, in_it, wave_a, wave_b, light.g * fine.z);
    }
    if (own.mountain) s.colour *= 1.0 - 0.28 * (1.0 - smoothstep(0.0, 0.6, height - own.level));
    if (is_face || own.mountain) return;
    s.colour *= 1.0 - 0.9 * a.shade;
    // An edge catches the light.
    if (!own.liquid) s.colour *= 1.0 + 0.35 * (1.0 - smoothstep(0.0, 0.09 + 0.03 * fine.w, a.brink));
}
#endif
