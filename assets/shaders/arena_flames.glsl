// A curtain of flames on a line, and the light that it throws on the ground beside it. The walls' corners are white and
// run up from 0 to 1; the ground's are black, from −1 outside to 1 inside.
uniform sampler2D noise;
uniform float height;
uniform float rise;      // of the flames; 1 in a fight
uniform float strength;
uniform float glow;
uniform float pace;
uniform float since;     // so that they go on when the pace changes
varying float wall;

// No higher than they burn: what shows nothing needn't be painted.
void vertex(inout Vertex v) {
    wall = v.colour.r;
    float top = 0.64 * rise;
    if (wall > 0.5) {
        v.position.y *= top;
        v.uv.y *= top;
    }
    v.colour.rgb = vec3(1.0);
}

// What lies on the ground comes a little nearer.
void project(inout vec4 at) { at.z -= mix(0.004, 0.0005, wall) * at.w; }

// How deep a point lies within one of the tongues that stand side by side, so many to a cell.
float tongue(float along, float high, float time, float seed) {
    float which = floor(along), x = along - which - 0.5;
    float tall = rise * (0.45 + 2.3 * textureLod(noise, vec2(which * 0.137 + seed, which * 0.31 + time * 0.23), 0.0).r);
    float up = high / tall;
    x += 0.2 * up * sin(4.0 * high - 7.0 * time + which * 2.4);
    return 1.0 - up - 2.6 * x * x * (0.35 + up);
}

void surface(inout Surface s) {
    float time = since + TIME * pace;
    if (wall < 0.5) {
        float near = 1.0 - abs(s.uv.y);
        s.colour = mix(vec3(0.8, 0.1, 0.01), vec3(1.0, 0.42, 0.06), near) * glow;
        s.alpha = strength * near * near * 0.7;
        return;
    }
    float high = s.uv.y * height;
    float back = tongue(s.uv.x * 1.15, high, time, 0.0), front = tongue(s.uv.x * 1.9 + 0.4, high * 1.5, time, 0.47);
    float heat = smoothstep(0.0, 0.75, front);
    s.colour = mix(vec3(0.93, 0.17, 0.02), vec3(1.0, 0.46, 0.05), smoothstep(0.05, 0.5, back));
    s.colour = mix(s.colour, vec3(1.0, 0.8, 0.26), heat) * glow;
    s.alpha = strength * max(smoothstep(0.0, 0.16, back) * 0.78, smoothstep(0.0, 0.3, front) * 0.9);
}
