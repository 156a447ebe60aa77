// Hair, cut out of its picture, with a soft band of light around the crown.
uniform sampler2D locks;
void surface(inout Surface s) {
    vec4 c = picture(locks, s.uv);
    if (c.a < 0.5) discard;
    float band = 1.0 - abs(s.normal.y - 0.72) / 0.2;
    s.colour *= c.rgb * (1.0 + 0.3 * smoothstep(0.0, 1.0, band));
    float rim = 1.0 - max(dot(s.normal, s.view), 0.0);
    s.emission += s.colour * AMBIENT.rgb * rim * rim * rim * max(s.normal.y * 0.5 + 0.5, 0.0) * 0.6;
    s.roughness = 0.8;
}
