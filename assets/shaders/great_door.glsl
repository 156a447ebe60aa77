// What moves in the opening of the great door: three arms that wind toward a warm heart, and streaks that fall across.
// `uv` goes from -1 to 1 on both axes.
uniform float open;

void surface(inout Surface s) {
    vec2 from_heart = (s.uv - vec2(0.06, -0.3)) * vec2(1.0, 1.6);
    float r = length(from_heart), angle = atan(from_heart.y, from_heart.x), wind = log(r + 0.04);
    float time = TIME * (0.25 + 0.75 * open);
    float arms = sin(3.0 * angle + 5.5 * wind + 1.6 * time), fine = sin(7.0 * angle - 9.0 * wind - 2.3 * time);
    float band = smoothstep(-0.25, 0.85, 0.7 * arms + 0.2 * fine + 0.18 * sin(16.0 * r - 2.6 * time));

    vec3 deep = linear(vec3(0.05, 0.12, 0.36)), blue = linear(vec3(0.16, 0.42, 0.82)),
         pale = linear(vec3(0.68, 0.88, 1.0)), warm = linear(vec3(1.0, 0.95, 0.76));
    vec3 colour = mix(mix(deep, blue, band), pale, 0.75 * smoothstep(0.55, 1.0, band));
    float streak = pow(abs(sin(9.0 * (0.9 * s.uv.x + 0.55 * s.uv.y) + 0.4 * TIME)), 14.0);
    colour += 0.35 * streak * smoothstep(0.15, 0.9, r) * linear(vec3(0.72, 0.8, 0.9));
    float heart = exp(-7.0 * r * r) * (0.85 + 0.15 * sin(2.0 * TIME));
    colour = mix(colour, warm, min(1.25 * heart, 1.0));

    vec2 outline = pow(abs(s.uv), vec2(2.8));
    colour *= 1.0 - 0.45 * smoothstep(0.55, 1.0, outline.x + outline.y);
    s.colour = mix(0.6 * deep, colour, 0.25 + 0.75 * open);
}
