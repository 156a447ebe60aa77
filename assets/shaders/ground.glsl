// The ground: each cell painted with its tile, softly or sharply set off from its neighbours, with what flows in
// motion, and with rock where it is steep. A cell is found by its place in the mesh, wherever that stands.
uniform sampler2D cells;     // for each cell: the column and row of its tile, its marks, its level + 1
uniform sampler2D atlas;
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
    ivec4 texel = ivec4(texelFetch(cells, ivec2(inside), 0) * 255.0 + 0.5);
    return Cell(place, vec2(texel.xy), float(texel.w) - 1.0, (texel.z & 1) != 0, (texel.z & 2) != 0, (texel.z & 4) != 0,
                (texel.z & 8) != 0 || inside != place);
}

bool is_grass(Cell c) { return c.tile.x == EARTH ? c.tile.y > LAKE : c.tile == vec2(0.0, EARTH); }
// Laid by hand: its pattern runs on from cell to cell, and its edges are sharp.
bool is_laid(Cell c) { return !c.liquid && c.tile.x <= FIRE && c.tile.y > LAKE && c.tile.y < EARTH; }

// Water, lava and mud don't mix. Mud gives way, to the others it is a shore.
float family(Cell c) { return c.tile.x == FIRE || c.tile.x == WIND ? c.tile.x : LAKE; }

vec2 scattered(vec2 at) {
    return fract(sin(vec2(dot(at, vec2(127.1, 311.7)), dot(at, vec2(269.5, 183.3)))) * 43758.5453);
}

// Soft and cheap unevenness, from -1 to 1.
float drift(vec2 at) {
    return 0.5 * (sin(at.x * 1.3 + 1.7 * sin(at.y * 0.9)) + sin(at.y * 1.7 + 1.3 * sin(at.x * 1.1 + 2.0)));
}

// Never reads beyond its tile, however small the picture.
vec3 tile(vec2 which, vec2 at, float lod) {
    float margin = exp2(ceil(lod)) / 256.0;
    return linear(textureLod(atlas, (which + clamp(fract(at), margin, 1.0 - margin)) / atlas_n, lod).rgb);
}

vec3 dry_tile(Cell c, vec2 at, float lod) { return tile(c.tile, is_laid(c) ? at : at + scattered(c.place), lod); }

vec3 rock_tile(Cell c, vec3 at, vec3 normal, float lod) {
    vec3 side = pow(abs(normal), vec3(3.0));
    side /= side.x + side.y + side.z;
    at *= 0.5;
    return side.x * tile(c.tile, at.zy, lod) + side.y * tile(c.tile, at.xz, lod) + side.z * tile(c.tile, at.xy, lod);
}

float distance_to(vec2 place, vec2 at) { return length(max(max(place - at, at - place - 1.0), 0.0)); }

// What the four nearest cells make of a point.
struct Around {
    vec3 dry;        // what of them is dry
    vec3 liquid;
    float shore;     // how far dry ground is
    float brink;     // how far it is to where the ground ends or falls
    float overhead;  // how much higher ground there is
    Cell top;        // the highest of them
};

Around around(Cell own, vec2 at, float lod, float time) {
    Around a = Around(vec3(0.0), vec3(0.0), 0.5, 0.5, 0.0, own);
    vec2 corner = floor(at - 0.5), share = at - 0.5 - corner;
    vec2 sway = vec2(drift(at * 1.9 + time * 0.45), drift(at.yx * 2.1 - time * 0.4)) * 0.08;
    float rough = 0.25 * drift(at * 6.0) + 0.3 * drift(at * 17.0);
    float dry = 0.0, liquid = 0.0, open = 0.0;
    for (int i = 0; i < 4; ++i) {
        vec2 side = vec2(i & 1, i >> 1);
        Cell c = cell_at(corner + side);
        vec2 nears = mix(1.0 - share, share, side);
        float near = nears.x * nears.y, away = distance_to(c.place, at);
        bool mixes = !own.liquid || family(c) == family(own);
        bool flows = c.liquid && (mixes || own.tile.x == WIND);
        if (c.hole || (c.level < own.level && !c.ramp)) a.brink = min(a.brink, away);
        if (c.hole || flows || c.level < own.level)
            open += near;
        else
            a.shore = min(a.shore, away);
        if (c.hole) continue;
        a.overhead += near * clamp(c.level - own.level, 0.0, 1.0);
        if (c.level > a.top.level) a.top = c;
        if (c.level != own.level && !c.ramp && !own.ramp) continue;
        if (flows) {
            if (!own.liquid || !mixes) continue;
            a.liquid += near * mix(tile(c.tile, at * 0.7 + sway + time * vec2(0.02, 0.013), lod),
                                   tile(c.tile, at.yx * 0.5 - sway + 0.37, lod), 0.5);
            liquid += near;
        } else if (c.place == own.place || !(is_laid(c) || is_laid(own))) {
            // Neighbours are uneven in turn, so that they fit together. Grass grows over what lies beside it.
            float uneven = mod(c.place.x + c.place.y, 2.0) < 0.5 ? rough : -rough;
            float weight = pow(near * (1.0 + uneven + (is_grass(c) ? 0.25 : 0.0)), 8.0);
            a.dry += weight * dry_tile(c, at, lod);
            dry += weight;
        }
    }
    a.dry = dry > 0.0 ? a.dry / dry : vec3(0.10, 0.065, 0.04);
    a.liquid /= max(liquid, 0.001);
    a.shore = min(a.shore, max(open - 0.5, 0.0) * 1.2);  // which rounds a lake's corners
    return a;
}

void paint_water(inout Surface s, Around a, vec2 at, float line, float time) {
    s.colour = a.liquid * (1.0 - 0.25 * smoothstep(line, 0.5, a.shore));
    float foam = 0.75 * (1.0 - smoothstep(0.0, 0.03, abs(a.shore - line - 0.015)));
    float ring = a.shore - line - 0.09 - 0.03 * sin(time * 1.1 + drift(at * 0.8) * 4.0);
    foam += 0.3 * (1.0 - smoothstep(0.0, 0.025, abs(ring))) * smoothstep(-0.2, 0.5, drift(at * 4.0 + time * 0.2));
    s.colour = mix(s.colour, vec3(0.8, 0.92, 1.0), min(foam, 1.0));
    s.normal = normalize(vec3(0.12 * drift(at * 5.0 + time * 0.9), 1.0, 0.12 * drift(at.yx * 6.0 - time * 0.8)));
    s.roughness = 0.25;
    // The sun glitters here and there, and the sky shows where one looks along the water.
    float glint = drift(at * 11.0 + vec2(time, -time) * 1.3) * drift(at.yx * 14.0 - time * 0.9);
    s.emission += vec3(0.9) * smoothstep(0.62, 0.8, glint) * smoothstep(0.1, 0.7, drift(at * 0.9 + time * 0.15));
    s.emission += AMBIENT.rgb * vec3(0.5, 0.7, 0.9) * pow(1.0 - max(dot(s.normal, s.view), 0.0), 3.0);
}

void paint_lava(inout Surface s, Around a, vec2 at, float line, float time) {
    float heat = dot(a.liquid, vec3(0.6, 0.9, 0.0));
    float beat = 0.85 + 0.25 * drift(at * 0.7 + time * 0.3);
    s.colour = a.liquid * 0.4;
    s.emission = mix(lava_cool.rgb * 0.25, mix(lava_colour.rgb, lava_hot.rgb, heat), smoothstep(0.1, 0.6, heat)) * beat;
    s.emission += lava_colour.rgb * 0.8 * (1.0 - smoothstep(0.0, 0.07, a.shore - line));
    s.normal = vec3(0.0, 1.0, 0.0);
}

void paint_mud(inout Surface s, Around a, vec2 at, float line, float time) {
    float swell = drift(at * 2.3 + time * 0.12) + 0.4 * drift(at * 6.1 - time * 0.1);
    s.colour = a.liquid * (1.15 + 0.35 * swell) * vec3(1.08, 1.0, 0.9);
    s.colour *= 1.0 - 0.35 * (1.0 - smoothstep(0.0, 0.08, a.shore - line));
    s.normal = normalize(vec3(0.2 * drift(at * 2.3 + 0.6), 1.0, 0.2 * swell));
    s.roughness = 0.4;
}

void surface(inout Surface s) {
    vec2 at = s.local.xz + 0.5;
    vec2 dx = dFdx(at), dy = dFdy(at);
    float lod = clamp(0.25 * log2(dot(dx, dx) * dot(dy, dy)) + 6.8, 0.0, 5.0);
    float time = TIME * animate;
    float height = s.local.y / level_height;
    // The mesh may have no normals, and must look the same without.
    s.normal = normalize(cross(dFdx(s.world), dFdy(s.world)));
    if (s.normal.y < 0.0) s.normal = -s.normal;

    Cell own = cell_at(clamp(floor(at), vec2(0.0), grid_size - 1.0));
    Around a = around(own, at, lod, time);
    s.colour = a.dry;
    if (own.mountain) {
        vec3 rock = rock_tile(own, s.local, s.normal, lod);
        s.colour = mix(s.colour, rock, smoothstep(0.1, 0.35, height - own.level + 0.12 * drift(at * 9.0)));
    }
    // Warm and cool patches, wider than any cell.
    s.colour *= 0.88 + vec3(0.10, 0.06, -0.02) * drift(at * 0.31) + 0.05 * drift(at * 1.1 + 3.0);

    s.colour /= 1.0 + 0.2 * dot(s.colour, vec3(0.33));  // snow in the sun has shades too
    if (height < own.level + 0.01) s.normal = normalize(s.normal + vec3(0.0, 1.5, 0.0));  // banks are soft

    if (own.liquid) {
        float line = 0.11 + 0.025 * drift(at * 5.0) + 0.012 * sin(time * 1.6 + drift(at) * 3.0);
        if (a.shore > line) {
            if (own.tile.x == FIRE)
                paint_lava(s, a, at, line, time);
            else if (own.tile.x == WIND)
                paint_mud(s, a, at, line, time);
            else
                paint_water(s, a, at, line, time);
        } else {
            s.colour *= 1.0 - 0.45 * smoothstep(0.0, line, a.shore);
        }
    }

    if (!own.mountain && a.top.level > own.level && height > own.level + 0.02 && s.normal.y < 0.65) {
        // The face of a step, with the higher ground hanging over its edge.
        float along = abs(s.normal.x) > abs(s.normal.z) ? at.y : at.x, down = a.top.level - height;
        vec3 rock = face_tex_on > 0.0 ? linear(textureLod(face_tex, vec2(along, -height) * 0.5, lod - 1.0).rgb) : vec3(0.2, 0.14, 0.09);
        rock *= 0.55 + 0.6 * smoothstep(0.0, 0.7, height - own.level);
        float bare = down - 0.2 - 0.07 * drift(vec2(along * 9.0, 0.0)) - 0.05 * drift(vec2(along * 23.0, 4.0));
        s.colour = mix(dry_tile(a.top, at, lod) * (1.1 - 0.9 * down), rock * smoothstep(-0.05, 0.25, bare), smoothstep(0.0, 0.03, bare));
    } else {
        s.colour *= 1.0 - 0.7 * a.overhead;
        // An edge catches the light.
        if (!own.liquid) s.colour *= 1.0 + 0.35 * (1.0 - smoothstep(0.0, 0.09 + 0.03 * drift(at * 9.0), a.brink));
    }
}
#endif
