// A coat of colour over a body: plain, or with spots, stripes or checks of a second tone. Faces shine through.
// DRESSED: a body with bones, in clothes of its own colours, which paints the coat on itself.
uniform vec4 tint_colour;
uniform vec4 tint_tone;
uniform float tint_pattern;
uniform float tint_size;
varying vec3 metres;  // as it stands at rest, so that no mark slides when it moves

vec3 tint_at(vec3 at) {
    float mark = 0.0;
    if (tint_pattern > 2.5) {
        vec3 cell = floor(at * 1.3);
        mark = mod(cell.x + cell.y + cell.z, 2.0);
    } else if (tint_pattern > 1.5) {
        mark = step(0.5, fract(at.y * 0.9 + at.x * 0.35));
    } else if (tint_pattern > 0.5) {
        mark = smoothstep(0.36, 0.32, length(fract(at) - 0.5));
    }
    return mix(tint_colour.rgb, tint_tone.rgb, mark);
}

#ifdef DRESSED
uniform sampler2D albedo_tex;
uniform sampler2D mask_tex;  // how much the shirt (red) and the trousers (green) dye
uniform float mud_top_y;
uniform float tint_on, tint_unit;
varying float high;  // from the ground, 0, to its hips

void vertex(inout Vertex v) {
    metres = in_position * tint_unit / max(tint_size, 0.01);
    high = in_position.y / mud_top_y;
}

// It comes in the shirt's colour, with that of the trousers and how muddy it is beside it.
void surface(inout Surface s) {
    vec4 dyed = texture(mask_tex, s.uv);
    vec3 clothes = mix(vec3(1.0), s.colour, dyed.r) * mix(vec3(1.0), s.custom.rgb, dyed.g);
    s.colour = picture(albedo_tex, s.uv).rgb * clothes;
    float splash = 0.1 * sin(metres.x * 31.0 + 4.0 * sin(metres.z * 17.0));
    float mud = s.custom.a * smoothstep(0.12, -0.12, high + splash - s.custom.a);
    s.colour = mix(s.colour, vec3(0.092, 0.045, 0.018), 0.9 * mud);
    float light = dot(s.colour, vec3(0.21, 0.72, 0.07));  // by which eyes, hair and belts still show
    s.colour = mix(s.colour, tint_at(metres * 6.0) * (0.3 + 0.9 * sqrt(light)), 0.9 * tint_on);
    float rim = 1.0 - max(dot(s.normal, s.view), 0.0);
    s.emission += s.colour * AMBIENT.rgb * rim * rim * rim * max(s.normal.y * 0.5 + 0.5, 0.0) * 0.6;
    s.roughness = 0.9;
}
#else
void vertex(inout Vertex v) { metres = in_position * length(MODEL[0].xyz) / tint_size; }

void surface(inout Surface s) {
    s.colour = tint_at(metres * 6.0);
    s.alpha = 0.8;
    s.roughness = 0.9;
}
#endif
