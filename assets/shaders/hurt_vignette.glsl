// Red creeps in from the screen's edges. The middle, where the player is, stays clear.
uniform vec4 tint;
uniform float intensity;

void paint(inout vec4 colour) {
    vec2 out_of_middle = abs(AT / SIZE * 2.0 - 1.0);
    vec2 bent = out_of_middle * out_of_middle;
    float edge = smoothstep(0.5, 1.25, sqrt(dot(bent, bent)));
    colour = vec4(tint.rgb * (1.0 - 0.35 * edge), intensity * edge * 0.9);
}
