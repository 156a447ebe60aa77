// The ring that spreads from a heartbeat. At rest there is none.
uniform vec4 colour;
uniform float beat;
uniform float ring_delay;
uniform float ring_life;
uniform float ring_from;
uniform float ring_to;
uniform float ring_alpha;
uniform float ring_width;
uniform float half_size;

void surface(inout Surface s) {
    float life = clamp((beat - ring_delay) / max(ring_life, 0.001), 0.0, 1.0);
    float radius = mix(ring_from, ring_to, 1.0 - (1.0 - life) * (1.0 - life));
    float beside = abs(length(s.uv * 2.0 - 1.0) * half_size - radius);
    s.colour = colour.rgb;
    s.alpha = ring_alpha * (1.0 - life) * step(ring_delay, beat) * (1.0 - smoothstep(0.0, ring_width, beside));
}
