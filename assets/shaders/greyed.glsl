// A picture in grey, a little paler than it is.
void paint(inout vec4 colour) {
    vec4 own = shown(UV);
    vec3 pale = 0.5 + (own.rgb * 1.1 - 0.5) * 0.75;
    colour *= vec4(vec3(clamp(dot(pale, vec3(1.0 / 3.0)), 0.0, 1.0)), own.a);
}
