// A picture that fades out at its foot and at both sides.
void paint(inout vec4 colour) {
    float across = smoothstep(0.0, 0.11, UV.x) * smoothstep(0.0, 0.11, 1.0 - UV.x);
    colour *= shown(UV) * vec4(vec3(1.0), across * smoothstep(0.0, 0.22, 1.0 - UV.y));
}
