// Cloth and boards, whose light is painted on: only the ground throws its shade on their feet.
void vertex(inout Vertex v) {
    float light = 0.74 + 0.26 * smoothstep(-0.1, 0.9, v.position.y);
    v.colour.rgb *= mix(vec3(1.0, 1.05, 1.14), vec3(1.0), light) * light;
}
void surface(inout Surface s) {
#ifdef TILED  // shingles on whatever slopes, and the grain of wood below; what is too fine to be seen fades away
    bool is_roof = abs(s.normal.y) > 0.45 && abs(s.normal.y) < 0.9;
    vec2 at = is_roof ? vec2(s.local.x * 4.2, s.local.y * 8.1) : vec2(s.local.x + s.local.z, s.local.y * 26.0);
    float fine = clamp(1.2 - 2.5 * max(fwidth(at.x), fwidth(at.y)), 0.0, 1.0);
    if (is_roof) {
        float row = floor(at.y);
        at.x += 0.5 * mod(row, 2.0) + 0.13 * sin(row * 5.0);
        vec2 within = fract(at);
        float own = fract(sin(dot(floor(at), vec2(12.9898, 78.233))) * 43758.5453);
        float gap = max(smoothstep(0.8, 1.0, within.y), smoothstep(0.9, 1.0, within.x));
        s.colour *= 1.0 + fine * (0.24 * (own - 0.5) + 0.1 * (1.0 - within.y) - 0.34 * gap);
    } else {
        s.colour *= 1.0 + fine * 0.05 * sin(at.y + 2.0 * sin(at.x * 4.0 + floor(s.local.y / 0.3) * 2.0));
    }
#endif
}
