// A crown of leaves: tufts in many greens, which catch the light where they stand out.
uniform float ahead;  // how far single leaves lie before the crown, so that none is buried in it
void vertex(inout Vertex v) {
    float open = smoothstep(-0.05, 0.45, v.position.y);
    v.colour.rgb *= (0.62 + 0.38 * open) * (0.9 + 0.1 * v.normal.y);
}
void project(inout vec4 at) {
    float away = max(at.w - ahead, 0.1);
    at.z = (PROJECTION[3][2] - PROJECTION[2][2] * away) / away * at.w;
}
float corner(vec3 cell) { return fract(sin(dot(cell, vec3(12.9898, 78.233, 37.719))) * 43758.5453); }
float tuft(vec3 at) {
    vec3 cell = floor(at), f = at - cell;
    f *= f * (3.0 - 2.0 * f);
    vec4 low = vec4(corner(cell), corner(cell + vec3(1, 0, 0)), corner(cell + vec3(0, 0, 1)), corner(cell + vec3(1, 0, 1)));
    cell.y += 1.0;
    vec4 high = vec4(corner(cell), corner(cell + vec3(1, 0, 0)), corner(cell + vec3(0, 0, 1)), corner(cell + vec3(1, 0, 1)));
    vec4 level = mix(low, high, f.y);
    vec2 row = mix(level.xz, level.yw, f.x);
    return mix(row.x, row.y, f.z) - 0.5;
}
void surface(inout Surface s) {
    if (ahead == 0.0) {
        float dab = 1.6 * tuft(s.local * 12.0) + 0.9 * tuft(s.local * 27.0);
        vec3 light = s.colour * vec3(3.0, 2.5, 1.9), dark = s.colour * vec3(0.7, 0.85, 1.0);
        s.colour = mix(s.colour * vec3(1.6, 1.55, 1.4), dab > 0.0 ? light : dark, min(abs(dab), 1.0));
    }
    s.roughness = 0.95;
}
