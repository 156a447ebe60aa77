// A shell of light, densest where one looks into its middle. With each beat it swells and turns to gold.
uniform vec4 colour;
uniform vec4 beat_tint;
uniform float beat;  // how far it has got: 1 is rest
uniform float beat_rise;
uniform float beat_fall;
uniform float flash;
uniform float swell;

float pulse() {
    return smoothstep(0.0, beat_rise, beat) * (1.0 - smoothstep(beat_rise, beat_rise + beat_fall, beat));
}

void vertex(inout Vertex v) { v.position *= 1.0 + swell * pulse(); }

void surface(inout Surface s) {
    float now = flash * pulse(), depth = max(dot(s.normal, s.view), 0.0);
    s.colour = mix(colour.rgb, beat_tint.rgb, 0.6 * now);
    s.alpha = clamp(colour.a * 2.2 * depth * depth * (1.0 + 1.6 * now), 0.0, 1.0);
}
