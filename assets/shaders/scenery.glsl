// The colours of the corners, below the shade that the ground throws on what is low, and on what faces down. No piece
// of wood or stone has one colour alone.
uniform float shine;
uniform float metal;
void vertex(inout Vertex v) {
    float open = smoothstep(-0.08, 0.28, v.position.y);
    float light = (0.7 + 0.3 * open) * (0.92 + 0.08 * v.normal.y);
    v.colour.rgb *= mix(vec3(1.0, 1.08, 1.2), vec3(1.0), light) * light;
}
void surface(inout Surface s) {
    vec3 at = s.local * 7.0;
    float grain = sin(at.x + 2.0 * sin(at.y * 1.7 + at.z)) + sin(at.z * 1.3 + 2.0 * sin(at.x * 1.9 - at.y));
    s.colour *= 1.0 + 0.055 * grain;
    s.roughness = 1.0 - shine;
    s.metallic = metal;
}
