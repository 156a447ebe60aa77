// Rings that run out over water or mud and fade: foam on their crest, and a darker hollow behind it. They end where the
// liquid does. Each has four numbers of its own: when it began, how long it lasts, its strength, and the share of its
// size with which it opens. Its alpha tells how much of a second ring follows.
uniform sampler2D cells;
uniform sampler2D sides;
uniform float now;
varying vec3 ring;  // its width, the place of its crest, and its strength
varying vec2 middle;

void world(inout Vertex v) {
    float age = (now - v.custom.x) / v.custom.y, left = 1.0 - clamp(age, 0.0, 1.0);
    float out_by = 1.0 - left * left;
    ring = vec3(mix(0.13, 0.05, out_by), mix(v.custom.w, 0.93, out_by),
                v.custom.z * left * sqrt(left) * smoothstep(0.0, 0.06, age));
    middle = MODEL[3].xz;
    if (age < 0.0 || left == 0.0) v.position = MODEL[3].xyz;
}

#ifdef FRAGMENT
ivec4 texel_of(sampler2D from, vec2 place) {
    return ivec4(texelFetch(from, clamp(ivec2(place), ivec2(0), textureSize(from, 0) - 1), 0) * 255.0 + 0.5);
}

// How far a point of a cell lies from its shore, as the ground is painted.
float from_shore(vec2 off, int shores) {
    vec2 aside = min(abs(off), 0.5), gap = 0.5 - aside;
    bool x = (shores & (off.x < 0.0 ? 1 : 2)) != 0, z = (shores & (off.y < 0.0 ? 4 : 8)) != 0;
    bool corner = (shores & 16 << ((off.x < 0.0 ? 0 : 1) + (off.y < 0.0 ? 0 : 2))) != 0;
    if (x && z) return 0.5 - length(aside);
    return min(min(x ? gap.x : 0.5, z ? gap.y : 0.5), corner ? length(gap) : 0.5);
}

float crest(float at, float width) { return 1.0 - smoothstep(0.0, width, abs(at)); }

void surface(inout Surface s) {
    vec2 at = s.world.xz + 0.5, place = floor(at), way = s.uv * 2.0 - 1.0;
    ivec4 cell = texel_of(cells, place);
    bool is_level = (cell.z & 1) != 0 && cell.w == texel_of(cells, floor(middle + 0.5)).w;
    float shore = from_shore(at - place - 0.5, texel_of(sides, place).x);

    // Broad here, a thread there.
    float turn = atan(way.y, way.x) + s.custom.x * 7.0;
    float uneven = 0.72 + 0.2 * sin(turn * 3.0) + 0.16 * sin(turn * 5.0 + 2.0);
    float out_by = length(way) + 0.012 * sin(turn * 4.0 + 1.0);
    float foam = crest(out_by - ring.y, ring.x * uneven);
    foam = max(foam, s.alpha * 0.6 * crest(out_by - ring.y * 0.6, ring.x * 0.8 * uneven));
    float hollow = 0.35 * crest(out_by - ring.y + 1.6 * ring.x, 1.4 * ring.x);
    s.colour = mix(s.colour * vec3(0.12, 0.25, 0.35), s.colour, foam / max(foam + hollow, 0.001));
    s.alpha = is_level ? min(foam + hollow, 1.0) * ring.z * smoothstep(0.08, 0.17, shore) : 0.0;
}
#endif
