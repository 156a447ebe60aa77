// A second skin around a body that burns for good: it draws the stubs of its flames out into tongues that lick upwards.
uniform sampler2D noise_tex;
uniform vec3 up, side_a, side_b;  // of the world, as the mesh at rest has them
uniform float mesh_scale;
uniform float body_base, body_height;
uniform float reach;  // of the longest tongue, in the world
uniform float pace;
uniform vec4 colour_core, colour_mid, colour_tip;
varying float tip;  // from its root, 0, to where a flame ends; below 0 nothing burns

void vertex(inout Vertex v) {
    tip = v.colour.a < 0.995 ? 1.0 - v.colour.a : -1.0;
    vec3 at = in_position * mesh_scale;
    float size = reach * v.colour.r, high = (dot(at, up) - body_base) / body_height;
    vec2 place = vec2(dot(at, side_a) + 0.7 * dot(at, side_b), high);
    float licks = texture(noise_tex, place * 0.9 - vec2(0.0, TIME * pace * 0.5)).r;
    vec3 away = v.normal / max(length(v.normal), 1e-4);
    float curl = sin(TIME * pace * 8.0 + 31.0 * place.x + 9.0 * high - 3.5 * tip);
    float belly = 0.34 * sqrt(tip + 0.05) * (1.0 - tip) * (1.0 - tip);
    vec3 risen = up * tip * (0.5 + licks) + away * belly + (0.2 * curl * side_a - 0.4 * tip * side_b) * tip;
    v.position += tip < 0.0 ? vec3(0.0) : risen * size / mesh_scale;
}

void surface(inout Surface s) {
    if (tip < 0.0) discard;
    float heat = abs(dot(s.normal, s.view)) - 1.3 * tip;  // it is hottest at its heart
    s.colour = mix(colour_tip.rgb, colour_mid.rgb, smoothstep(-0.75, -0.25, heat));
    s.colour = mix(s.colour, colour_core.rgb, smoothstep(0.25, 0.75, heat));
    s.alpha *= min(1.0 / max(1.0 - tip, 0.01), 3.0);  // only its end is clear
}
