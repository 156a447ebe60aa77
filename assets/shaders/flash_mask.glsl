// The white of a doorway: a disc around a point of the screen, or all but that.
uniform vec2 centre;
uniform float radius;
uniform float white_inside;
uniform float strength;

void paint(inout vec4 colour) {
    const float SOFT = 26.0;
    float inside = 1.0 - smoothstep(-SOFT, 0.0, distance(AT, centre) - radius);
    colour = vec4(1.0, 1.0, 1.0, strength * mix(1.0 - inside, inside, white_inside));
}
