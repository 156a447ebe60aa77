// The colours of the corners, below the shade that the ground throws on what is low, and on what faces down.
void vertex(inout Vertex v) {
    float open = smoothstep(-0.05, 0.45, v.position.y);
    float light = (0.66 + 0.34 * open) * (0.92 + 0.08 * v.normal.y);
    v.colour.rgb *= mix(vec3(1.0, 1.08, 1.2), vec3(1.0), light) * light;
}
