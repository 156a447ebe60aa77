// The hour's light over all of the world that is seen, and never over the sky behind it: it lies before the farthest
// that a camera sees, and colours what is nearer.
uniform vec3 tint;
uniform float vignette;
uniform float far_dist;

void project(inout vec4 at) {
    vec4 away = PROJECTION * vec4(0.0, 0.0, -far_dist, 1.0);
    at = vec4(sign(at.xy) * away.w, away.z, away.w);
}

void surface(inout Surface s) {
    vec2 off = gl_FragCoord.xy / SCREEN * 2.0 - 1.0;
    s.colour = linear(tint * (1.0 - vignette * smoothstep(0.35, 1.9, dot(off, off))));
    s.alpha = 1.0;
}
