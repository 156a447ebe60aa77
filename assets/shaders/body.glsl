// A body's clothes take its dye, as far as each corner says; skin, leather and gold keep their own colour. Its markings
// take the second dye, where it has one.
uniform vec4 ember;
uniform float ember_energy;
varying vec3 own;
varying vec4 second;
void vertex(inout Vertex v) {
    own = v.colour.rgb;
    second = vec4(v.custom.rgb, v.custom.a * v.uv.y);
}
void surface(inout Surface s) {
    vec3 dyed = mix(s.colour, linear(own) * linear(second.rgb), second.a);
    s.colour = mix(linear(own), dyed, s.uv.x);
    float rim = 1.0 - max(dot(s.normal, s.view), 0.0);
    s.emission += s.colour * AMBIENT.rgb * rim * rim * rim * max(s.normal.y * 0.5 + 0.5, 0.0) * 0.6;
    s.emission += s.colour * ember.rgb * ember_energy;  // it glows in its own colours
    s.roughness = 0.9;
}
