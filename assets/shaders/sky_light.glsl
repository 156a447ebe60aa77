// A light that lives: it wanders about its place and pulses around a bright heart. Its own turn, which doesn't show,
// tells where in its flight it is.
uniform sampler2D dot_tex;
uniform vec4 colour;
uniform float reach;
uniform float speed;
uniform float pulse_speed;
varying float glow;

void world(inout Vertex v) {
    float own = atan(MODEL[0].z, MODEL[0].x), time = own + TIME * speed;
    v.position += reach * vec3(sin(time), 0.6 * sin(1.6 * time), cos(1.3 * time));
    glow = 0.75 + 0.25 * sin(own + TIME * pulse_speed);
}

void surface(inout Surface s) {
    float light = texture(dot_tex, s.uv).a * glow;
    s.alpha = light;
    s.colour = mix(colour.rgb, vec3(1.0), smoothstep(0.55, 1.0, light));
}
