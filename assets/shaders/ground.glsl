// The ground: each cell painted with its tile, softly or sharply set off from its neighbours, with what flows in
// motion, and with rock where it is steep. A cell is found by its place in the mesh, wherever that stands.
// Software renderers run both sides of every branch, so pictures are looked up as seldom as can be, and each part of a
// floor has its own shader. Constants before this tell what lies there: LAND, SLOPES, WATER, LAVA (and mud). In a PLAIN
// part all cells lie among their like. With SIMPLE, a point shows one tile, and uneven edges stand in for soft ones.
uniform sampler2D cells;  // for each cell: the column and row of its tile, its marks, its level + 1
uniform sampler2D sides;  // for each cell, which of its neighbours are its shore, a brink, higher, or painted otherwise
uniform sampler2D liquids;  // for each cell, the colour of its liquid, and how wet it is all around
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
const float SHORE = 0.702;
const float LAKE = 1.0, FIRE = 2.0, SNOW = 3.0, WIND = 4.0, EARTH = 7.0;

struct Cell {
    vec2 place;
    vec2 tile;  // its type and its variant
    float level;
    bool liquid, mountain;
};

ivec4 texel_of(sampler2D from, vec2 place) { return ivec4(texelFetch(from, ivec2(place), 0) * 255.0 + 0.5); }

Cell cell_at(vec2 place) {
    ivec4 texel = texel_of(cells, clamp(place, vec2(0.0), grid_size - 1.0));
    return Cell(place, vec2(texel.xy), float(texel.w) - 1.0, (texel.z & 1) != 0, (texel.z & 2) != 0);
}

// Laid by hand: its pattern runs on from cell to cell, and its edges are sharp.
bool is_laid(Cell c) { return !c.liquid && c.tile.x <= FIRE && c.tile.y > LAKE && c.tile.y < EARTH; }

// From -1 to 1.
vec4 uneven(vec2 at, float lod) { return textureLod(noise, at, lod) * 4.0 - 2.0; }

// Never reads beyond its tile, however small the picture. As stored: it is mixed like paint.
vec3 tile(vec2 which, vec2 at, float lod) {
    float margin = exp2(ceil(lod)) / 256.0;
    return textureLod(atlas, (which + clamp(fract(at), margin, 1.0 - margin)) / atlas_n, lod).rgb;
}

// A wall's own plane. On a diagonal one of the two wins clearly, or noise would decide.
vec2 on_wall(vec3 at, vec3 normal) {
    vec3 side = abs(normal);
    return vec2(side.x > side.z + 0.01 ? at.z : at.x, -at.y) * 0.5;
}

// The picture of rock lies on the plane that it faces most, of three.
vec2 on_rock(vec3 at, vec3 faces) {
    return (faces.y > 0.0 ? at.xz : vec2(faces.x > 0.0 ? at.z : at.x, -at.y)) * 0.5;
}
vec3 most_of(vec3 faces) {
    return faces.y >= max(faces.x, faces.z) ? vec3(0.0, 1.0, 0.0)
         : faces.x > faces.z                ? vec3(1.0, 0.0, 0.0)
                                            : vec3(0.0, 0.0, 1.0);
}

// Loose ground is bent and lies aslant, so that nobody sees its tile repeat.
vec2 bent(vec2 at, vec4 broad) { return mat2(0.8, 0.2, -0.2, 0.8) * at + 0.2 * broad.xz; }

// Where in its tile a point lies.
vec2 spot_in(Cell c, vec2 at, vec2 loose, vec2 wall, vec2 flow) {
    return c.mountain ? wall : c.liquid ? flow : is_laid(c) ? at : loose;
}

// How small a picture of the tile will do.
float lod_of(vec2 at) {
    vec2 dx = dFdx(at), dy = dFdy(at);
    float lod = clamp(0.25 * log2(dot(dx, dx) * dot(dy, dy)) + 6.8, 0.0, 5.0);
#ifdef SIMPLE
    lod = floor(lod + 0.5);  // half the work: no picture lies between two
#endif
    return lod;
}

// As paint looks out of doors: in warm and cool patches, wider than any cell, and lighter and warmer on high ground.
vec3 weathered(vec3 colour, Cell c, vec4 broad, float height) {
    vec3 tone = c.liquid ? vec3(1.0) : 0.88 + vec3(0.14, 0.09, -0.02) * broad.x + 0.06 * broad.y;
    if (c.tile.x == SNOW) tone *= vec3(0.72, 0.8, 0.9);
    return linear(colour) * tone * (1.0 + vec3(0.17, 0.13, 0.02) * clamp(height, -1.5, 2.0));
}

// The nearest three neighbours of a cell's point: beside, before or behind, and across the corner.
struct Near {
    vec2 way;     // to the last of them
    vec2 aside;   // from the cell's middle
    vec3 gap;     // to each
    vec3 weight;  // of each in a mixture
    ivec3 bits;   // of each in the pictures of sides
};

Near near(vec2 off) {
    vec2 way = vec2(off.x < 0.0 ? -1.0 : 1.0, off.y < 0.0 ? -1.0 : 1.0), aside = min(abs(off), 0.5);
    return Near(way, aside, vec3(0.5 - aside, length(0.5 - aside)),
                vec3(aside.x * (1.0 - aside.y), (1.0 - aside.x) * aside.y, aside.x * aside.y),
                ivec3(off.x < 0.0 ? 1 : 2, off.y < 0.0 ? 4 : 8,
                      16 << ((off.x < 0.0 ? 0 : 1) + (off.y < 0.0 ? 0 : 2))));
}

vec3 is_set(ivec3 bits, int marks) { return vec3(notEqual(bits & marks, ivec3(0))); }

float largest(vec3 of) { return max(max(of.x, of.y), of.z); }
float least(vec3 of) { return min(min(of.x, of.y), of.z); }

// Which ground gives way to which. Meadows are one ground, whatever grows there, and so are paths.
float order_of(Cell c) {
    return c.tile.x + 8.0 * (c.liquid || c.mountain ? c.tile.y : c.tile.y > LAKE ? EARTH : 0.0);
}
float roughness_of_edges(vec4 fine, vec4 broad) { return 0.22 * fine.x + 0.1 * fine.z + 0.18 * broad.w; }

// Above 0 the neighbours' ground lies at a point. Together they round each corner, and the edge is uneven: what one
// ground loses there, the other gains.
float majority(Cell own, Cell next, vec3 claims, vec4 fine, vec4 broad) {
    float rough = roughness_of_edges(fine, broad);
    return 2.0 * dot(claims, vec3(1.0)) - 1.0 + (order_of(own) < order_of(next) ? rough : -rough);
}
// Grass overhangs a path, and shades it.
float border_shade(float more) { return 1.0 - 0.22 * max(1.0 - 3.5 * abs(more), 0.0); }

vec2 way_to_most(Near n, vec3 claims) {
    float most = largest(claims);
    return claims.x == most ? vec2(n.way.x, 0.0) : claims.y == most ? vec2(0.0, n.way.y) : n.way;
}

// Each tile of loose ground is shown whole, as the cell at its middle has it, so that no flower and no stone is cut in
// two where the same ground goes on in another way.
vec2 middle_of_tile(vec2 at, vec2 loose) {
    const mat2 BACK = mat2(1.1765, -0.2941, 0.2941, 1.1765);  // undoes what `bent` turns
    return floor(at + BACK * (0.5 - fract(loose)));
}
bool goes_on(Cell c, Cell other) {
    return other.tile.x == c.tile.x && other.level == c.level && (other.tile.y > LAKE) == (c.tile.y > LAKE) &&
           !c.liquid && !c.mountain && !other.liquid && !is_laid(c) && !is_laid(other);
}

// Higher ground shades what lies beside it, and an edge catches the light.
float shade(Near n, vec3 is_over) {
    vec2 sun = SUN_TOWARD[0].xz * n.way;
    float across = mix(sun.x, sun.y, n.gap.y / (n.gap.x + n.gap.y + 0.001));
    return 1.0 - 0.9 * dot(n.weight * is_over, 0.65 + 0.35 * vec3(sun, across));
}
// The same on the rock's own side of the border, where the grass grows on.
float shade_at_foot(Near n, vec2 is_grass) {
    vec2 out_there = is_grass * n.aside;
    float sun = -dot(SUN_TOWARD[0].xz * n.way, out_there) / (out_there.x + out_there.y + 0.001);
    return 1.0 - 0.9 * (1.0 - n.aside.x) * (1.0 - n.aside.y) * (0.65 + 0.35 * sun);
}
float edge_light(float brink, vec4 fine) { return 1.0 + 0.45 * (1.0 - smoothstep(0.0, 0.09 + 0.03 * fine.w, brink)); }

// The colour of the liquid around a point, and how wet it is there: mixed so that no line turns in the middle of a cell.
vec4 liquid_at(vec2 at) {
    vec2 part = fract(at - 0.5);
    return textureLod(liquids, (at + part * (part - 0.5) * (1.0 - part)) / grid_size, 0.0);
}

// How far it is to such neighbours, as if they had no corners.
float rounded_gap(Near n, vec3 is_such) {
    vec2 near = 2.0 * n.aside * n.aside;
    return 0.5 - sqrt(0.5 * dot(vec3(near * (1.0 - near.yx), near.x * near.y), is_such));
}

#ifdef PLAIN
void surface(inout Surface s) {
    vec2 at = s.local.xz + 0.5;
    vec4 broad = uneven(at * 0.041, 0.0);
    vec2 loose = bent(at, broad);
    Cell there = cell_at(floor(at)), whole = cell_at(middle_of_tile(at, loose));
    if (goes_on(there, whole)) there = whole;
    vec3 colour = tile(there.tile, is_laid(there) ? at : loose, lod_of(at));
    s.colour = weathered(colour, there, broad, s.local.y / level_height);
    s.normal = vec3(0.0, 1.0, 0.0);
}
#else
// `in_it` is the way from the line where the liquid begins.
void paint_water(inout Surface s, vec3 colour, float in_it, float seen, vec4 a, vec4 b) {
    float far = smoothstep(12.0, 45.0, s.distance);
    s.colour = linear(colour) * (1.12 - 0.3 * smoothstep(0.0, 0.4, in_it));
    // Here the foam is broad, there it is a thread or gone.
    float width = max(0.03 + 0.022 * b.x, 0.01), ring = in_it - 0.13 - 0.04 * a.x;
    float foam = (0.55 + 0.4 * b.z) * (1.0 - smoothstep(0.3 * width, width, abs(in_it - 0.012))) +
                 0.28 * (1.0 - smoothstep(0.0, 0.022, abs(ring))) * smoothstep(-0.2, 0.5, b.x);
    s.colour = mix(s.colour, vec3(0.72, 0.88, 0.95), clamp(foam, 0.0, 1.0) * seen * (1.0 - 0.6 * far));
    s.normal = normalize(vec3(0.12 * a.y, 1.0, 0.12 * a.z));
    s.roughness = 0.6;
    // The sky shows where one looks along the water.
    float along = 1.0 - max(dot(s.normal, s.view), 0.0);
    s.emission += 0.5 * SKY.rgb * along * along * along;
}

void paint_lava(inout Surface s, vec3 colour, float in_it, vec4 a) {
    s.colour = linear(colour) * 0.4;
    // A crust along the shore, and glowing plates farther in.
    float heat = dot(s.colour, vec3(1.5, 2.25, 0.0)) * smoothstep(-0.02, 0.3, in_it + 0.05 * a.z);
    s.emission = mix(lava_cool.rgb * 0.25, mix(lava_colour.rgb, lava_hot.rgb, heat), smoothstep(0.1, 0.6, heat));
    s.emission *= 0.85 + 0.35 * a.x;
    s.colour *= 0.6;
    s.normal = vec3(0.0, 1.0, 0.0);
}

// Lava lights what lies beside it.
void warm_up(inout Surface s, float in_it, float uneven) {
    float warmth = clamp(1.0 + 2.2 * in_it, 0.0, 1.0);
    warmth *= warmth * (1.0 + 0.3 * uneven);
    s.colour *= 1.0 - 0.6 * warmth;
    s.emission += lava_colour.rgb * vec3(0.35, 0.3, 0.3) * warmth;
}

void paint_mud(inout Surface s, vec3 colour, float in_it, vec4 a, vec4 b, float time) {
    float ripple = sin(9.0 * (a.x + 0.5 * b.z) + time * 0.5);
    s.colour = linear(colour) * (1.5 + 0.4 * a.x + 0.16 * ripple * ripple * ripple);
    // Water stands in its hollows and along its rim, and shows the sky.
    float wet = max(smoothstep(0.1, 0.3, a.z + 0.3 * b.y), 1.0 - smoothstep(0.0, 0.12, in_it));
    float along = 1.0 - max(s.view.y, 0.0);
    s.colour *= 1.0 - 0.45 * wet;
    s.emission += wet * SKY.rgb * (0.05 + 0.4 * along * along * along);
#ifndef SIMPLE
    // Bubbles swell and burst.
    vec2 at = s.local.xz * 1.4, place = floor(at);
    float chance = fract(sin(dot(place, vec2(12.9898, 78.233))) * 43758.5453), age = fract(time * 0.22 + chance * 9.0);
    vec2 from = fract(at) - 0.3 - 0.4 * vec2(chance, fract(chance * 7.0));
    float size = 0.17 * sqrt(age) * step(0.55, chance), far = length(from) / max(size, 0.001);
    float dome = (1.0 - smoothstep(0.85, 1.0, far)) * (1.0 - smoothstep(0.92, 0.96, age));
    s.colour *= 1.0 + dome * (0.5 - 0.9 * far * far * far);
    s.emission += dome * 0.25 * SKY.rgb * (1.0 - smoothstep(0.1, 0.3, length(from / max(size, 0.001) + 0.35)));
#endif
    s.normal = normalize(vec3(0.1 * a.y, 1.0, 0.1 * b.y));
    s.roughness = 0.55;
}

// A bank looks like the nearest ground beside it, and unevenly so where two meet; like nothing that is higher, while
// something level lies around its cell.
Cell ground_of_bank(Near n, vec2 place, ivec4 marks, vec4 fine, vec4 broad) {
    const vec2 AROUND[8] = vec2[](vec2(-1.0, 0.0), vec2(1.0, 0.0), vec2(0.0, -1.0), vec2(0.0, 1.0), vec2(-1.0),
                                  vec2(1.0, -1.0), vec2(-1.0, 1.0), vec2(1.0));
    int level = marks.x & ~marks.z;
    vec3 claims = (1.0 - n.gap) * is_set(n.bits, level != 0 ? level : marks.x);
    float most = largest(claims);
    vec2 way = most > 0.0 ? way_to_most(n, claims) : AROUND[int(log2(float(max(level & -level, 1))) + 0.5)];
    vec3 others = claims * vec3(lessThan(claims, vec3(most)));
    Cell nearest = cell_at(place + way), next = cell_at(place + way_to_most(n, others));
    float more = majority(nearest, next, vec3(0.5 - most + largest(others), 0.0, 0.0), fine, broad);
    if (largest(others) > 0.0 && more > 0.0) return next;  // browsers choose between no structs
    return nearest;
}

// Where three grounds meet, the one with the greatest share lies at a point, from whichever cell one looks at it. Gives
// by how much `next` then leads over `own`, the other one of the first two.
float majority_of_three(Near n, vec2 place, vec3 claims, vec4 fine, vec4 broad, inout Cell own, inout Cell next) {
    vec3 others = claims * vec3(notEqual(vec3(order_of(cell_at(place + vec2(n.way.x, 0.0))),
                                              order_of(cell_at(place + vec2(0.0, n.way.y))),
                                              order_of(cell_at(place + n.way))), vec3(order_of(next))));
    Cell third = cell_at(place + way_to_most(n, others));
    float all = dot(claims, vec3(1.0)), rest = dot(others, vec3(1.0));
    vec3 share = vec3(1.0 - all, all - rest, rest), order = vec3(order_of(own), order_of(next), order_of(third));
    // As much as between two, and no ring of three in which each leads over the next.
    vec3 before = share + 2.0 * (share.yzx * vec3(lessThan(order.yzx, order)) + share.zxy * vec3(lessThan(order.zxy, order)));
    share += roughness_of_edges(fine, broad) * before;
    if (rest > 0.0 && share.z > min(share.x, share.y)) {
        if (share.x < share.y) own = third, share.x = share.z;
        else next = third, share.y = share.z;
    }
    return share.y - share.x;
}

void surface(inout Surface s) {
    const bool WET = WATER || LAVA;
    vec2 at = s.local.xz + 0.5;
    float lod = lod_of(at);
    float time = TIME * animate, height = s.local.y / level_height;
    vec3 slope = s.normal;  // from the heights around, where the mesh knows it
    s.normal = vec3(0.0, 1.0, 0.0);
    if (WET || SLOPES) {
        s.normal = normalize(cross(dFdx(s.world), dFdy(s.world)));
        if (s.normal.y < 0.0) s.normal = -s.normal;
    }
    float seen = smoothstep(0.05, 0.4, dot(s.normal, s.view));

    vec2 place = clamp(floor(at), vec2(0.0), grid_size - 1.0);
    Near n = near(at - place - 0.5);
    Cell own = cell_at(place);
    bool is_rock = SLOPES && own.mountain;
    if (is_rock) s.normal = slope;  // or one would see its triangles
    ivec4 marks = texel_of(sides, place);
    vec3 is_shore = is_set(n.bits, marks.x), is_brink = is_set(n.bits, marks.y);
    vec3 is_over = is_set(n.bits, marks.z), is_other = is_set(n.bits, marks.w);

    vec4 fine = uneven(at * 0.53, max(lod - 1.0, 0.0)), broad = uneven(at * 0.041, 0.0);
    vec4 wave = WET ? uneven(at * 0.11 + time * vec2(0.011, 0.017), 0.0) : vec4(0.0), small = fine.yxwz;

    // Whose ground is painted here?
    vec4 liquid = vec4(0.0);
    float in_it = -1.0;
    if (WET) {
        liquid = liquid_at(at);
        in_it = (liquid.a - SHORE) * 2.7;
        if (own.liquid) in_it = min(in_it, rounded_gap(n, is_brink) - 0.12);  // there another liquid begins
        in_it -= 0.03 * fine.w + 0.02 * broad.z + 0.012 * sin(time * 1.6 + 3.0 * broad.z);
    }
    bool is_face = SLOPES && s.normal.y < 0.65 && !own.mountain && dot(is_over, vec3(1.0)) > 0.0 &&
                   height > own.level + 0.02;
    bool is_bank = own.liquid && !is_face && in_it < 0.0 && dot(is_shore, vec3(1.0)) > 0.0;
    vec3 claims = n.weight * is_other;
    if (own.mountain)  // what grows around its foot climbs as far as that is flat
        claims *= mix(vec3(1.9 - 1.9 * smoothstep(0.0, 0.2, height - own.level + 0.07 * fine.z)), vec3(1.0), is_over);
    if (is_bank) claims = (1.0 - n.gap) * is_shore;
    vec2 behind = max(-n.way * s.normal.xz, 0.02);  // the ground that ends in this cliff, not the rock beside it
    if (is_face) claims = (1.0 - n.gap) * is_over * vec3(behind, least(behind.xyy));
    vec3 faces = abs(s.normal) * vec3(1.01, 0.97, 1.0);  // on a diagonal one wins clearly, or noise would decide
#ifdef SIMPLE
    faces.y *= 2.7;  // where it turns one sees a line, so it seldom does
#endif
    vec3 most = most_of(faces);
    vec2 loose = bent(at, broad), rock_at = on_rock(s.local, most), middle = middle_of_tile(at, loose);
    bool is_alone = largest(claims) == 0.0 && !is_bank;
    Cell next = cell_at(is_alone ? middle : place + way_to_most(n, claims));
    if (WET && is_bank) next = ground_of_bank(n, place, marks, fine, broad);
    Cell first = own, second = next;
    float more = is_alone ? -1.0 : 1.0;  // a face and a bank look like `next`
    if (!is_alone && !is_face && !is_bank) {
        if (own.liquid || own.mountain) more = majority(own, next, claims, fine, broad);
        else more = majority_of_three(n, place, claims, fine, broad, first, second);
    }
    Cell there = first, below = second;
    if (is_alone ? goes_on(own, next) : more > 0.0) there = second, below = first;
#ifndef SIMPLE
    if (!is_alone) {
        Cell whole = cell_at(middle);
        if (goes_on(there, whole)) there = whole;
    }
#endif

    vec2 flow = at * (own.tile.x == FIRE ? 0.42 : 0.7) + 0.1 * vec2(wave.w, small.w) + time * vec2(0.02, 0.013);
    vec3 colour = tile(there.tile, spot_in(there, at, loose, rock_at, flow), lod);
#ifndef SIMPLE
    // Where two grounds meet, the other one shows through. So does a rock's other side where it turns.
    if (LAND) {
        float other = is_face || own.liquid ? 0.0 : max(0.5 - 4.5 * abs(more), 0.0);
        bool turns = is_rock && there.mountain && other == 0.0;
        vec3 rest = faces - most * faces, next_most = most_of(rest);
        if (turns) below = there, rock_at = on_rock(s.local, next_most);
        vec3 through = tile(below.tile, spot_in(below, at, loose, rock_at, flow), lod);
        float turned = pow(dot(rest, next_most) / dot(faces, most), 8.0);
        other = turns ? turned / (1.0 + turned) : clamp(other + 2.0 * other * (through.g - colour.g), 0.0, 1.0);
        colour = mix(colour, through, other);
    }
#endif
    bool is_water = WATER && own.liquid && own.tile.x != FIRE && own.tile.x != WIND;
    if (is_water && there.liquid)  // shallow and deep run into each other
        colour *= liquid.rgb / max(texelFetch(liquids, ivec2(there.place), 0).rgb, 0.02) * (1.06 - 0.16 * liquid.a);

    if (is_face) {
        float down = there.level - height, bare = down - 0.17 - 0.1 * fine.x - 0.07 * broad.y;
        vec2 wall = on_wall(s.local, s.normal);
        vec3 rock = face_tex_on > 0.0 ? textureLod(face_tex, wall, max(lod - 1.0, 0.0)).rgb : vec3(0.48, 0.4, 0.32);
        rock *= (0.75 + 0.3 * smoothstep(0.0, 0.7, height - own.level)) * (0.6 + 0.4 * smoothstep(-0.05, 0.25, bare));
        colour = mix(colour * (1.05 - 0.5 * down), rock, smoothstep(0.0, 0.03, bare));
    }
    s.colour = weathered(colour, there, broad, height);

    if (height < own.level + 0.01) s.normal = normalize(s.normal + vec3(0.0, 1.5, 0.0));  // banks are soft
    if (is_rock) s.normal = normalize(s.normal + vec3(0.35 * fine.x, 1.1, 0.35 * fine.y));
    if (own.mountain) {  // which a point on the border of level ground may lie in, too
        if (there.mountain)
            s.colour *= 1.0 - 0.28 * (1.0 - smoothstep(0.0, 0.6, height - own.level + 0.12 * fine.z));
        else
            s.colour *= shade_at_foot(n, is_other.xy);
    } else if (WET && own.liquid && !is_face) {
        if (LAVA && is_bank && there.liquid) {  // a pool in the mud
            paint_mud(s, colour, 0.5, wave, small, time);
        } else if (is_bank) {
            s.colour *= 1.0 - 0.4 * smoothstep(-0.15, 0.0, in_it);
            if (LAVA && own.tile.x == FIRE) warm_up(s, in_it, fine.x);
        } else if (LAVA && own.tile.x == FIRE) {
            paint_lava(s, colour, in_it, wave);
        } else if (LAVA && own.tile.x == WIND) {
            paint_mud(s, colour, in_it, wave, small, time);
        } else if (is_water) {
            paint_water(s, colour, in_it, seen, wave, small);
        }
    }
    if (is_face || own.mountain) return;
    s.colour *= shade(n, is_over);
    if (own.liquid) return;
    s.colour *= border_shade(more);
    s.colour *= edge_light(least(mix(vec3(0.5), n.gap, is_brink)), fine);
    if (LAVA && dot(is_shore, vec3(1.0)) > 0.0) warm_up(s, in_it, fine.x);
}
#endif
#endif
