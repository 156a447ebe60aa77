// A coat of colour over a body: plain, or with spots, stripes or checks of a second tone. Faces shine through.
uniform vec4 tint_colour;
uniform vec4 tint_tone;
uniform float tint_pattern;
uniform float tint_size;
varying vec3 metres;

void vertex(inout Vertex v) { metres = v.position * length(MODEL[0].xyz) / tint_size; }

void surface(inout Surface s) {
    vec3 at = metres * 6.0;
    float mark = 0.0;
    if (tint_pattern > 2.5) {
        vec3 cell = floor(at * 1.3);
        mark = mod(cell.x + cell.y + cell.z, 2.0);
    } else if (tint_pattern > 1.5) {
        mark = step(0.5, fract(at.y * 0.9 + at.x * 0.35));
    } else if (tint_pattern > 0.5) {
        mark = smoothstep(0.36, 0.32, length(fract(at) - 0.5));
    }
    s.colour = mix(tint_colour.rgb, tint_tone.rgb, mark);
    s.alpha = 0.8;
    s.roughness = 0.9;
}
