// A panorama as a camera sees it. Its two ends meet at due south, so how fine it is shown can't be told from the
// picture's own places: it is told from how far two neighbouring looks stand apart.
uniform sampler2D panorama;
uniform float phi_top;
uniform float phi_span;
uniform mat4 cam_basis;
uniform vec2 ray_top_left;
uniform vec2 ray_bottom_right;

void paint(inout vec4 colour) {
    vec3 way = normalize(mat3(cam_basis) * vec3(mix(ray_top_left, ray_bottom_right, UV), -1.0));
    float rows = float(textureSize(panorama, 0).y), apart = max(length(dFdy(way)) / phi_span * rows, 1.0);
    float margin = apart / rows;  // the top must not shine in below
    vec2 at = vec2(atan(way.x, -way.z) / 6.2831853 + 0.5, (phi_top - asin(way.y)) / phi_span);
    colour = vec4(textureLod(panorama, vec2(at.x, clamp(at.y, margin, 1.0 - margin)), log2(apart)).rgb, colour.a);
}
