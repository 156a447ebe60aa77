// The dots of the roads to other areas. Their light runs along each road, away from its door, and wakes around the ball
// that flies there. `custom.x` tells how much later a dot glows than the first.
uniform sampler2D dot_tex;
uniform vec4 dot_colour;
uniform float pulse_seconds;
uniform float glow;
uniform vec3 ball_pos;
varying float light;
varying float pulse;

// So that they are seen from the next door as well, until they would touch each other.
void vertex(inout Vertex v) { v.position *= clamp(distance(MODEL[3].xyz, EYE) / 7.0, 1.0, 4.5); }

void world(inout Vertex v) {
    pulse = 0.5 + 0.5 * sin(6.2832 * (TIME - v.custom.x) / pulse_seconds);
    float by_ball = 1.0 - smoothstep(1.0, 12.0, distance(v.position, ball_pos));
    light = max(glow, by_ball);
}

// A pale core in a dark rim, which is seen before clouds and bright grass as well, and a glow around both. Right before
// the eye there is none.
void surface(inout Surface s) {
    float near = texture(dot_tex, s.uv).a;
    float core = smoothstep(0.5 - 0.18 * pulse, 0.62 - 0.18 * pulse, near);
    float rim = smoothstep(0.16, 0.3, near);
    s.colour = mix(vec3(0.03, 0.16, 0.1), mix(dot_colour.rgb, vec3(1.0), pulse * 0.6), core);
    s.alpha = light * max(mix(0.55, 1.0, core) * rim, near * 0.4) * smoothstep(4.0, 10.0, s.distance);
}
