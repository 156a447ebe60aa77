// Shows nothing, and leaves its mark. It lies over surfaces of the same shape, so it comes a little nearer.
void project(inout vec4 at) { at.z -= 0.0005 * at.w; }
void surface(inout Surface s) { s.alpha = 0.0; }
