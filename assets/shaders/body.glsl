// A body's clothes take its dye, as far as each corner says; skin, leather and gold keep their own colour.
uniform vec4 ember;
uniform float ember_energy;
varying vec3 own;
void vertex(inout Vertex v) { own = v.colour.rgb; }
void surface(inout Surface s) {
    s.colour = mix(linear(own), s.colour, s.uv.x);
    float rim = 1.0 - max(dot(s.normal, s.view), 0.0);
    s.emission += s.colour * AMBIENT.rgb * rim * rim * rim * max(s.normal.y * 0.5 + 0.5, 0.0) * 0.6;
    s.emission += s.colour * ember.rgb * ember_energy;  // it glows in its own colours
    s.roughness = 0.9;
}
