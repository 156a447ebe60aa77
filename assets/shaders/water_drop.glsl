// Drops in their flight: long while they are fast, round at the top. Each has four numbers of its own: when it began,
// and the way that it was thrown.
uniform float now;
uniform float gravity;

void world(inout Vertex v) {
    vec3 from = MODEL[3].xyz, thrown = v.custom.yzw;
    float age = now - v.custom.x, flight = 2.0 * thrown.y / gravity;
    bool flies = age >= 0.0 && age < flight;
    vec3 speed = thrown - vec3(0.0, gravity * age, 0.0), at = from + thrown * age;
    at.y -= 0.5 * gravity * age * age;

    vec3 toward = normalize(EYE - at), across = cross(speed, toward);
    float fast = length(across);
    vec3 side = fast > 0.01 ? across / fast : normalize(cross(vec3(0.0, 1.0, 0.0), toward));
    // It leaves the surface small, and joins it small again.
    float size = flies ? length(MODEL[0].xyz) * sqrt(min(4.0 * age * (flight - age) / (flight * flight) + 0.2, 1.0)) : 0.0;
    float stretch = 1.0 + 0.14 * min(fast, 6.0);
    vec2 off = (v.uv - 0.5) * size * vec2(0.7 / sqrt(stretch), 0.7 * stretch);
    v.position = at + side * off.x + cross(toward, side) * off.y;
}

void surface(inout Surface s) {
    vec2 off = s.uv * 2.0 - 1.0;
    float far = length(off), shine = 1.0 - smoothstep(0.1, 0.4, length(off - vec2(-0.2, 0.3)));
    // Lighter above, and dark where it curves away below.
    float below = smoothstep(-0.5, 1.1, far - 0.9 * off.y);
    s.colour = mix(mix(s.colour, s.colour * vec3(0.5, 0.72, 0.88), below), min(s.colour * 1.3, 1.0), shine);
    s.alpha *= 1.0 - smoothstep(0.8, 1.0, far);
}
