// From the night's colours, times those of the hour, which may be brighter than any tint. Farther down they fade into
// the haze, as distant islands do. A little noise keeps their steps from showing.
uniform vec3 high;
uniform vec3 low;
uniform vec4 haze;

void paint(inout vec4 colour) {
    float grain = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
    vec3 here = min(mix(high, low, UV.y), 1.0);
    here = mix(here, haze.rgb, min(haze.a * 1.55, 1.0) * smoothstep(0.05, 1.0, UV.y));
    colour = vec4(here + (grain - 0.5) / 255.0, 1.0);
}
