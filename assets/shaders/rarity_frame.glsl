// The frame of an element's card: plain metal, embers that drift along it, or pearl that catches all colours.
uniform vec4 c0, c1, c2;
uniform float corner_radius, mode, period;

float inside(vec2 at) {  // how far within the rounded box, in its pixels
    vec2 corner = abs(at - SIZE * 0.5) - SIZE * 0.5 + corner_radius;
    return corner_radius - length(max(corner, 0.0)) - min(max(corner.x, corner.y), 0.0);
}

void paint(inout vec4 colour) {
    float depth = inside(AT);
    float slant = dot(AT / SIZE, vec2(0.45, 0.55));
    float light = 0.5 + 0.5 * cos(slant * 12.566);
    vec3 metal = mix(mix(c0.rgb, c2.rgb, smoothstep(0.15, 1.0, slant)), c1.rgb, 0.55 * light * light);
    vec2 way = AT - SIZE * 0.5;
    float around = atan(way.y, way.x) / 6.2832;
    if (mode > 0.5) {
        float turn = TIME / period;
        float wave = 0.5 + 0.5 * sin(6.2832 * (around * 5.0 - turn) + 2.2 * sin(6.2832 * (around * 3.0 + turn)));
        if (mode < 1.5) {
            metal = mix(c2.rgb, c0.rgb, smoothstep(0.0, 0.5, wave));
            metal = mix(metal, c1.rgb, smoothstep(0.55, 1.0, wave));
        } else {
            vec3 hues = 0.5 + 0.5 * cos(6.2832 * (around * 2.0 + turn + vec3(0.0, 0.33, 0.67)));
            metal = mix(mix(c2.rgb, c1.rgb, wave), hues, 0.28);
            metal = mix(metal, c0.rgb, 0.35 * smoothstep(0.8, 1.0, light));
        }
    }
    metal += 0.16 * smoothstep(2.0, 0.0, depth) * cos(3.1416 * slant);  // its edge catches the light
    colour = vec4(metal, clamp(depth + 0.5, 0.0, 1.0));
}
