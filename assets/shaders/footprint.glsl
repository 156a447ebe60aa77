// Mud that a foot left behind: a sole and a heel, or a mere dot. It fades as it dries. Each has numbers of its own: when
// it was left, how strong it is, and whether it is a dot.
uniform float now;
uniform float life_seconds;
varying float left;

void world(inout Vertex v) {
    float age = (now - v.custom.x) / life_seconds;
    left = v.custom.y * (1.0 - smoothstep(0.35, 1.0, age));
    if (age < 0.0 || age > 1.0) v.position = MODEL[3].xyz;
}

// It lies on the ground, however uneven that is.
void project(inout vec4 at) { at.z -= 0.0006 * at.w; }

float blot(vec2 at, vec2 middle, vec2 size) { return length((at - middle) / size); }

void surface(inout Surface s) {
    vec2 at = s.uv * 2.0 - 1.0;
    float turn = atan(at.y, at.x) + s.custom.x * 5.0;
    float rough = 0.04 * sin(turn * 3.0) + 0.03 * sin(turn * 5.0 + 1.0);
    float sole = min(blot(at, vec2(0.08 * at.y, 0.34), vec2(0.72, 0.6)), blot(at, vec2(0.06, -0.66), vec2(0.5, 0.3)));
    float edge = (s.custom.z > 0.5 ? length(at) * 1.1 : sole) + rough;
    s.colour = vec3(0.055, 0.032, 0.016) * (0.8 + 0.5 * smoothstep(0.6, 1.0, edge));
    s.alpha = left * (1.0 - smoothstep(0.8, 1.0, edge));
    s.normal = vec3(0.0, 1.0, 0.0);
    s.roughness = 0.5;
}
