// Hair, cut out of its picture, with a soft band of light around the crown.
uniform sampler2D locks;
uniform float veil;  // 1 to write its depth alone
uniform float rim;  // 1 for the white rim around whom the player has chosen
// The rim lies deeper than it stands, as those of the other limbs do.
void project(inout vec4 at) {
    float away = at.w + 0.4 * rim;
    at.z = (PROJECTION[3][2] - PROJECTION[2][2] * away) / away * at.w;
}

void surface(inout Surface s) {
    vec4 c = picture(locks, s.uv);
    if (textureLod(locks, s.uv, 0.0).a < 0.5) discard;  // seen aslant, the smaller pictures have holes
    float band = 1.0 - abs(s.normal.y - 0.72) / 0.2;
    s.colour *= c.rgb * (1.0 + 0.3 * smoothstep(0.0, 1.0, band));
    float edge = 1.0 - max(dot(s.normal, s.view), 0.0);
    s.emission += s.colour * AMBIENT.rgb * edge * edge * edge * max(s.normal.y * 0.5 + 0.5, 0.0) * 0.6;
    s.roughness = 0.8;
    if (veil > 0.0) s.alpha = 0.0;
    if (rim > 0.0) {
        s.colour = vec3(0.0);
        s.emission = vec3(1.0);
    }
}
