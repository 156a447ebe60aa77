void surface(inout Surface s) { s.colour = vec3(0.1, 0.3, 0.6); }
