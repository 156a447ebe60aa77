// Bodies of light: rings, bands, crystals and skins. The second number of each tells which one it is.
void surface(inout Surface s) {
    float facing = abs(dot(s.normal, s.view)), rim = 1.0 - facing, kind = s.custom.y;
    if (kind < 1.5) {  // rings: lighter where they are round
        s.colour = mix(s.colour, vec3(1.0), 0.35 * facing * facing);
    } else if (kind < 2.5) {  // a band goes out towards its upper edge
        s.alpha *= s.uv.y * s.uv.y * (0.55 + 0.45 * rim);
    } else if (kind < 3.5) {  // a disc is brightest at its edge
        float out_by = length(s.uv * 2.0 - 1.0);
        s.alpha *= (0.35 + 0.65 * out_by * out_by) * (1.0 - smoothstep(0.96, 1.0, out_by));
    } else if (kind < 4.5) {  // each face of a crystal has a light of its own
        s.colour = mix(s.colour * (0.62 + 0.38 * facing), vec3(1.0), 0.55 * pow(max(s.normal.y, 0.0), 2.0));
    } else if (kind < 5.5) {  // a rod is hot inside
        s.colour = mix(s.colour, vec3(1.0), 0.8 * facing * facing);
        s.alpha *= smoothstep(0.0, 0.5, facing);
    } else if (kind < 6.5) {  // a skin is seen where one looks along it
        float shine = pow(max(dot(s.normal, normalize(vec3(-0.45, 0.75, 0.5))), 0.0), 24.0);
        s.alpha = clamp(s.alpha * (0.35 + 2.2 * rim * rim) + 0.7 * shine, 0.0, 1.0);
        s.colour = mix(s.colour, vec3(1.0), max(shine, 0.5 * rim * rim * rim));
    } else if (kind > 7.5) {  // a ribbon is hot inside, and soft at its edges
        float off = abs(s.uv.y * 2.0 - 1.0);
        s.colour = mix(vec3(1.0), s.colour, smoothstep(0.15, 0.5, off));
        s.alpha *= 1.0 - smoothstep(0.3, 1.0, off);
    } else {  // ice: clear in the middle, white at its edges
        vec3 off = abs(s.local);
        vec3 others = vec3(max(off.y, off.z), max(off.x, off.z), max(off.x, off.y));
        float edge = smoothstep(0.86, 0.97, min(min(max(off.x, off.y), max(off.y, off.z)), max(off.x, off.z)));
        float streak = smoothstep(0.93, 1.0, sin((s.local.x + s.local.y * 0.6 + s.local.z) * 5.0));
        s.colour = mix(s.colour * (0.8 + 0.3 * s.normal.y), vec3(1.0), clamp(0.85 * edge + 0.3 * streak, 0.0, 1.0));
        s.alpha = min(s.alpha * (0.8 + 0.5 * streak) + 0.45 * edge, 1.0);
    }
}
