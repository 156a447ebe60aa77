// The dots of the roads to other areas. Their light runs along each road, away from its door, and wakes around the ball
// that flies there. `custom.x` tells how much later a dot glows than the first.
uniform sampler2D dot_tex;
uniform vec4 dot_colour;
uniform float pulse_seconds;
uniform float glow;
uniform vec3 ball_pos;
varying float light;

void world(inout Vertex v) {
    float pulse = 0.5 + 0.5 * sin(6.2832 * (TIME - v.custom.x) / pulse_seconds);
    float by_ball = 1.0 - smoothstep(1.0, 12.0, distance(v.position, ball_pos));
    light = max(glow * (0.3 + 0.7 * pulse * pulse), by_ball);
}

void surface(inout Surface s) {
    s.alpha = texture(dot_tex, s.uv).a * light;
    s.colour = mix(dot_colour.rgb, vec3(1.0), s.alpha * s.alpha * 0.6);
}
