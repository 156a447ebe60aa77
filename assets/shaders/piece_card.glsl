// A painted card that faces the eye, with its head along its own way. Its picture tells how light it is: black, its own
// colour in the middle, and white. What an instance shows stands in its first number, or is the same for all.
uniform sampler2D cards;
#ifdef OF_ONE_KIND
uniform float kind;
#endif
varying vec2 on_sheet;

void world(inout Vertex v) {
    vec3 middle = MODEL[3].xyz, toward = normalize(EYE - middle);
    vec3 along = MODEL[1].xyz - toward * dot(MODEL[1].xyz, toward);
    float tall = length(MODEL[1].xyz), seen = length(along);
    // Looked at from its head, it stands upright on the screen.
    vec3 up = seen > 0.05 * tall ? along / max(seen, 1e-6) : transpose(mat3(VIEW))[1];
    vec2 off = v.uv * 2.0 - 1.0;
    float wide = length(MODEL[0].xyz);
    v.position = middle + cross(up, toward) * off.x * wide - up * off.y * tall + toward * 0.6 * wide;
#ifdef OF_ONE_KIND
    float which = kind;
#else
    float which = v.custom.x;
#endif
    on_sheet = (vec2(mod(which, 4.0), floor(which / 4.0)) + v.uv) / 4.0;
}

void surface(inout Surface s) {
    vec4 paint = texture(cards, on_sheet);
    float light = paint.r * 2.0;
    s.colour = mix(s.colour * min(light, 1.0), vec3(1.0), max(light - 1.0, 0.0));
    s.alpha *= paint.a;
}
