// A tongue of fire, or a round spark: soft at the edge, and hottest at its heart.
uniform float drawn_out;  // from 0, round, to 1

// A little nearer to the eye: else the ground would cut off its foot, and what burns would hide it.
void world(inout Vertex v) { v.position += 0.25 * normalize(EYE - v.position); }

void surface(inout Surface s) {
    vec2 at = vec2(s.uv.x * 2.0 - 1.0, 1.0 - s.uv.y * 2.0);
    float high = 0.5 + 0.5 * at.y;
    at.x += 0.22 * drawn_out * high * sin(9.0 * (s.custom.x + s.world.x + s.world.z));  // it licks
    at.x /= 1.0 - 0.85 * drawn_out * high;
    float edge = smoothstep(1.0, 0.55, length(at));
    float heart = smoothstep(0.85, 0.0, length(at + vec2(0.0, 0.4 * drawn_out)));
    s.alpha *= edge;
    s.emission = 1.6 * heart * s.alpha * vec3(1.0, 0.42, 0.06);
}
