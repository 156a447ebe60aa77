// A head with a painted face: four pictures, each in its place, in head diameters from the head's middle.
uniform vec4 skin_color;
uniform float has_eyes, has_nose, has_mouth, has_hair;
uniform vec4 eyes_rect, nose_rect, mouth_rect, hair_rect;
uniform sampler2D eyes_tex;
uniform sampler2D nose_tex;
uniform sampler2D mouth_tex;
uniform sampler2D hair_tex;
uniform float asleep;
uniform float blink_at;  // seconds, so that no two blink together

const float HEAD_DIAMETER = 0.44;

vec4 part(sampler2D from, vec4 rect, vec2 at) {
    vec2 uv = vec2(0.5) + (at - rect.xy) / max(rect.zw, vec2(1e-4)) * vec2(1.0, -1.0);
    vec4 c = picture(from, uv);
    vec2 inside = step(vec2(0.0), uv) * step(uv, vec2(1.0));
    c.a *= inside.x * inside.y;
    return c;
}

void surface(inout Surface s) {
    vec2 at = s.local.xy / HEAD_DIAMETER;
    float front = smoothstep(0.0, 0.03, s.local.z);
    vec3 skin = skin_color.rgb;
    float cheek = smoothstep(0.16, 0.05, distance(vec2(abs(at.x), at.y), vec2(0.36, -0.17)));
    skin = mix(skin, skin * vec3(1.12, 0.62, 0.58), cheek * 0.55 * front);

    // Hair throws a soft shade on the forehead.
    float shade = part(hair_tex, hair_rect, at + vec2(0.0, 0.05)).a * has_hair * front;
    skin *= 1.0 - 0.28 * shade;

    float beat = fract((TIME + blink_at) / 4.3) * 4.3;
    float open = mix(clamp(abs(beat - 0.09) / 0.07, 0.06, 1.0), 0.06, asleep);
    vec2 eyes_at = vec2(at.x, eyes_rect.y + (at.y - eyes_rect.y) / open);
    vec4 c = part(mouth_tex, mouth_rect, at);
    s.colour = mix(skin, c.rgb, c.a * has_mouth * front);
    c = part(nose_tex, nose_rect, at);
    s.colour = mix(s.colour, c.rgb, c.a * has_nose * front);
    c = part(eyes_tex, eyes_rect, eyes_at);
    s.colour = mix(s.colour, c.rgb, c.a * has_eyes * front);
    c = part(hair_tex, hair_rect, at);
    s.colour = mix(s.colour, c.rgb, c.a * has_hair * front);
    float rim = 1.0 - max(dot(s.normal, s.view), 0.0);
    s.emission += s.colour * AMBIENT.rgb * rim * rim * rim * max(s.normal.y * 0.5 + 0.5, 0.0) * 0.6;
    s.roughness = 0.85;
}
