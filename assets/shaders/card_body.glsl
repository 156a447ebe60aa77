// The ground of a card: paper that is lighter where the light falls, within an edge.
uniform vec4 ground_color, border_color;
uniform float corner_radius, border_width;

void paint(inout vec4 colour) {
    vec2 corner = abs(AT - SIZE * 0.5) - SIZE * 0.5 + corner_radius;
    float depth = corner_radius - length(max(corner, 0.0)) - min(max(corner.x, corner.y), 0.0);
    vec2 from_light = (AT / SIZE - vec2(0.5, 0.28)) * vec2(0.9, 0.75);
    vec3 paper = ground_color.rgb * (1.05 - 0.28 * dot(from_light, from_light) * 1.6);
    vec3 shown = mix(border_color.rgb, paper, clamp(depth - border_width + 0.5, 0.0, 1.0));
    colour = vec4(shown, clamp(depth + 0.5, 0.0, 1.0));
}
