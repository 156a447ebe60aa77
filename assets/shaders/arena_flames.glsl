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
    float top = min(rise * 0.8, 1.5);
    if (wall > 0.5) {
        v.position.y *= top;
        v.uv.y *= top;
    }
    v.colour.rgb = vec3(1.0);
}

void surface(inout Surface s) {
    float time = since + TIME * pace;
    if (wall < 0.5) {
        float near = 1.0 - abs(s.uv.y);
        s.colour = mix(vec3(0.75, 0.12, 0.02), vec3(1.0, 0.5, 0.1), near) * glow;
        s.alpha = strength * near * near * 0.55;
        return;
    }
    float high = s.uv.y * height;
    // Broad tongues that come and go, and what licks up along them.
    vec4 broad = texture(noise, vec2(s.uv.x * 0.055 + time * 0.012, time * 0.045));
    vec4 licks = texture(noise, vec2(s.uv.x * 0.21 + 0.04 * broad.g, high * 0.12 - time * 0.33));
    float tongue = rise * height * (0.16 + 0.62 * broad.r * licks.g);
    float burns = 1.0 - high / max(tongue, 0.01);
    float edge = smoothstep(0.0, 0.22, burns + 0.25 * (licks.r - 0.5));
    float heat = clamp(burns, 0.0, 1.0);
    s.colour = mix(vec3(0.95, 0.16, 0.02), vec3(1.0, 0.62, 0.12), heat) + vec3(0.25, 0.35, 0.25) * heat * heat * heat;
    s.colour *= glow;
    s.alpha = strength * edge * mix(0.45, 0.85, heat * heat);
}
