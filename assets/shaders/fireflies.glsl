// Dots that hover about their places and glow now and then. Each has four numbers of its own: where it begins, how far
// it strays, how fast it flies, and how fast it pulses.
uniform sampler2D dot_tex;
uniform vec4 colour;
uniform float strength;
varying float glow;

void world(inout Vertex v) {
    float time = v.custom.x + TIME * v.custom.z;
    v.position += v.custom.y * vec3(sin(time) + 0.4 * sin(2.3 * time), 0.5 * sin(1.7 * time + 1.0), cos(1.3 * time));
    float pulse = 0.5 + 0.5 * sin(v.custom.x * 3.0 + TIME * v.custom.w);
    glow = strength * (0.12 + 0.88 * pulse * pulse);
}

void surface(inout Surface s) {
    s.alpha = texture(dot_tex, s.uv).a * min(glow, 1.0);
    s.colour = mix(colour.rgb, vec3(1.0), s.alpha * s.alpha * 0.6);
}
