// A second skin of flames around a body that burns for good: they rise from its back, its head and its tail.
uniform sampler2D noise_tex;
uniform vec3 up, side_a, side_b;  // of the world, as the mesh at rest has them
uniform float mesh_scale;
uniform float body_base, body_height;
uniform float reach;  // how far the flames stand off, in the world
uniform float pace;
varying vec2 around;  // the body, and up it
varying float tip;    // from its skin, 0, to where a flame ends

float fire(vec2 at) {
    vec2 rising = vec2(at.x * 1.7, at.y * 0.9 - TIME * pace);
    return texture(noise_tex, rising).r * 0.65 + texture(noise_tex, rising * 2.3 + 0.37).r * 0.35;
}

void vertex(inout Vertex v) {
    vec3 at = in_position * mesh_scale;
    float high = clamp((dot(at, up) - body_base) / body_height, 0.0, 1.0);
    around = vec2(dot(at, side_a) + dot(at, side_b), dot(at, up));
    vec3 away = v.normal / max(length(v.normal), 1e-4);
    tip = smoothstep(-0.1, 0.9, dot(away, up)) * (0.4 + 0.6 * high) * smoothstep(0.25, 0.75, fire(around));
    v.position += (0.12 * away + tip * mix(away, up, 0.75)) * reach / mesh_scale;
}

void surface(inout Surface s) {
    float heat = fire(around + 0.13);
    float aside = 1.0 - max(dot(s.normal, s.view), 0.0);
    float lick = smoothstep(0.4, 0.66, heat) * mix(smoothstep(0.1, 0.7, aside), 1.0, tip) * (1.0 - 0.95 * tip);
    s.colour = vec3(0.0);
    s.emission = mix(vec3(0.5, 0.015, 0.0), vec3(1.1, 0.2, 0.01), smoothstep(0.48, 0.75, heat)) * lick;
    s.alpha = 1.0;
}
