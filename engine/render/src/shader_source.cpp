#include "shader_source.h"

#include <string_view>
#include <utility>

#include "core/text.h"

namespace {

constexpr std::string_view VERSION = "#version 300 es\n";
constexpr std::string_view HEAD = R"(
precision highp float;
precision highp int;
precision highp sampler2D;

layout(std140) uniform World {
    mat4 VIEW;
    mat4 PROJECTION;
    vec4 EYE_TIME;       // the camera's place; seconds
    vec4 SCREEN_ABOUT;   // width and height in pixels; tone; exposure
    vec4 AMBIENT;        // linear light
    vec4 SKY;            // the colour of what lies behind all, as light
    vec4 SUN_TOWARD[2];  // toward the light
    vec4 SUN_LIGHT[2];
    vec4 HAZE;           // colour and amount
    vec4 HAZE_RANGE;     // near and far; whether the lens is orthographic; how many suns there are
};
#define EYE EYE_TIME.xyz
#define TIME EYE_TIME.w
#define SCREEN SCREEN_ABOUT.xy
uniform ivec4 DRAW;  // first row; where copies stand: none, COPIES, ROWS; bones of a corner; flags

// Between stored colours and linear light. Roots are much cheaper than powers, and off by a tenth of a stored shade.
vec3 linear(vec3 c) {
    vec3 x = (c + 0.055) / 1.055;
    return mix(x * x * (1.0546738 * sqrt(x) - 0.1347546 * x + 0.0795746), c / 12.92, lessThanEqual(c, vec3(0.04045)));
}
float linear(float c) { return linear(vec3(c)).x; }
vec3 stored(vec3 c) {
    c = clamp(c, 0.0, 1.0);
    vec3 root = sqrt(c);
    return mix(0.8336966 * root + 0.2981621 * sqrt(root) - 0.0553028 * c - 0.0769165, c * 12.92,
               lessThanEqual(c, vec3(0.0031308)));
}
vec4 picture(sampler2D from, vec2 uv) {
    vec4 c = texture(from, uv);
    return vec4(linear(c.rgb), c.a);
}
)";

constexpr std::string_view VERTEX_HEAD = R"(
#define VERTEX
#define varying out
layout(location = 0) in vec3 in_position;
layout(location = 1) in vec3 in_normal;
layout(location = 2) in vec4 in_colour;
layout(location = 3) in vec2 in_uv;
layout(location = 4) in vec2 in_uv2;
layout(location = 5) in vec4 in_bones;
layout(location = 6) in vec4 in_weights;
layout(location = 7) in vec4 in_bones_2;
layout(location = 8) in vec4 in_weights_2;
uniform sampler2D ROWS;
uniform sampler2D COPIES;

out vec4 to_colour;
out vec4 to_uv;
out vec3 to_normal;
out vec3 to_world;
out vec3 to_local;
out vec4 to_custom;
flat out vec4 to_flash;
flat out vec4 to_look;
flat out vec3 to_emission;
#ifdef SIEVED
flat out float to_density;
#endif
invariant gl_Position;

struct Vertex {
    vec3 position;
    vec3 normal;
    vec2 uv;
    vec2 uv2;
    vec4 colour;  // as stored
    vec4 custom;
};
mat4 MODEL;

mat4 rows_to_matrix(vec4 a, vec4 b, vec4 c) {
    return mat4(a.x, b.x, c.x, 0.0, a.y, b.y, c.y, 0.0, a.z, b.z, c.z, 0.0, a.w, b.w, c.w, 1.0);
}
vec4 row_texel(int texel) {
    const int across = ROWS_ACROSS * ROW_TEXELS;
    return texelFetch(ROWS, ivec2(texel % across, texel / across), 0);
}
)";

constexpr std::string_view VERTEX_MAIN = R"(
void main() {
    int texel = (DRAW.x + (DRAW.y == 0 ? gl_InstanceID : 0)) * ROW_TEXELS;
    mat4 model = rows_to_matrix(row_texel(texel), row_texel(texel + 1), row_texel(texel + 2));
    vec4 tint = row_texel(texel + 3);
    to_flash = row_texel(texel + 4);
    to_look = row_texel(texel + 5);
    vec4 emission = row_texel(texel + 6);
    to_emission = emission.rgb;
    vec4 last = row_texel(texel + 7);
#ifdef PLAIN
    vec4 uv_place = last, custom = vec4(0.0);
#else
    vec4 uv_place = vec4(1.0, 1.0, 0.0, 0.0), custom = last;
#endif

    Vertex v = Vertex(in_position, in_normal, in_uv, in_uv2, in_colour, custom);
    // Loops end at once where there are no bones and no copies, while a processor runs both sides of a branch.
    int carried = int(to_look.w);
    vec4 a = vec4(0.0), b = a, c = a, bones = in_bones, weights = in_weights;
    for (int i = 0; i < DRAW.z; ++i) {
        int bone = carried + int(bones.x) * 3;
        a += row_texel(bone) * weights.x;
        b += row_texel(bone + 1) * weights.x;
        c += row_texel(bone + 2) * weights.x;
        bones = i == 3 ? in_bones_2 : bones.yzwx;
        weights = i == 3 ? in_weights_2 : weights.yzwx;
    }
    if (DRAW.z > 0) {
        v.position = vec3(dot(a, vec4(v.position, 1.0)), dot(b, vec4(v.position, 1.0)), dot(c, vec4(v.position, 1.0)));
        v.normal = vec3(dot(a.xyz, v.normal), dot(b.xyz, v.normal), dot(c.xyz, v.normal));
    }
    vec4 colour = vec4(0.0);
    ivec2 copy = ivec2((gl_InstanceID % COPIES_ACROSS) * COPY_TEXELS, gl_InstanceID / COPIES_ACROSS);
    for (int i = 0; i < (DRAW.y == 0 ? 0 : COPY_TEXELS); ++i) {
        a = b, b = c, c = colour, colour = v.custom;
        v.custom = DRAW.y == 1 ? texelFetch(COPIES, copy + ivec2(i, 0), 0)
                               : row_texel(carried + gl_InstanceID * COPY_TEXELS + i);
    }
    if (DRAW.y != 0) {
        model = model * rows_to_matrix(a, b, c);
        tint *= colour;
    }
#ifdef SIEVED
    to_density = tint.a;
    tint.a = 1.0;
#endif
    MODEL = model;
#ifdef HAS_VERTEX
    vertex(v);
#endif
    float normal_length = length(v.normal);
    if (normal_length > 0.0) v.position += v.normal * (emission.w / normal_length);
    to_local = v.position;

    vec3 origin = model[3].xyz;
    mat3 turned = mat3(model);
    if ((DRAW.w & (FACES_CAMERA | FACES_UPRIGHT)) != 0) {
        mat3 eye = transpose(mat3(VIEW));  // its axes in the world
        vec3 up = (DRAW.w & FACES_UPRIGHT) != 0 ? vec3(0.0, 1.0, 0.0) : eye[1];
        vec3 right = (DRAW.w & FACES_UPRIGHT) != 0 ? normalize(cross(up, eye[2]) + vec3(1e-6, 0.0, 0.0)) : eye[0];
        turned = mat3(right * length(turned[0]), up * length(turned[1]), cross(right, up) * length(turned[2]));
    }
    if ((DRAW.w & CONSTANT_SIZE) != 0 && HAZE_RANGE.z == 0.0) turned *= max(-(VIEW * vec4(origin, 1.0)).z, 0.0);
    // The cofactors are the inverse transpose but for a factor, which only matters where it mirrors.
    mat3 cofactors = mat3(cross(turned[1], turned[2]), cross(turned[2], turned[0]), cross(turned[0], turned[1]));
    v.normal = cofactors * v.normal * (dot(cofactors[0], turned[0]) < 0.0 ? -1.0 : 1.0);
    v.position = turned * v.position + origin;
#ifdef HAS_WORLD
    world(v);
#endif
    to_world = v.position;
    to_normal = v.normal;
    to_uv = vec4(v.uv * uv_place.xy + uv_place.zw, v.uv2);
    to_custom = v.custom;
    to_colour = tint;
    if ((DRAW.w & VERTEX_COLOURS) != 0) to_colour *= vec4(linear(v.colour.rgb), v.colour.a);
    vec4 at = PROJECTION * (VIEW * vec4(v.position, 1.0));
#ifdef HAS_PROJECT
    project(at);
#endif
    gl_Position = at;
}
)";

constexpr std::string_view FRAGMENT_HEAD = R"(
#define FRAGMENT
#define varying in
in vec4 to_colour;
in vec4 to_uv;
in vec3 to_normal;
in vec3 to_world;
in vec3 to_local;
in vec4 to_custom;
flat in vec4 to_flash;
flat in vec4 to_look;
flat in vec3 to_emission;
#ifdef SIEVED
flat in float to_density;
#endif
out vec4 to_screen;

struct Surface {
    vec3 colour;
    float alpha;
    vec3 emission;
    float roughness;
    float metallic;
    vec3 normal;
    vec2 uv;
    vec2 uv2;
    vec3 local;
    vec3 world;
    vec3 view;
    float distance;
    bool front;
    vec4 custom;
};
)";

constexpr std::string_view LIGHT = R"(
#ifdef MATT  // a shader may say that all of it is rough, and no metal: the same light, for less
vec3 lit(Surface s) {
    vec3 light = AMBIENT.rgb * s.colour;
    float facing_eye = max(dot(s.normal, s.view), 1e-3);
    for (int i = 0; i < int(HAZE_RANGE.w); ++i) {
        float facing = max(dot(s.normal, SUN_TOWARD[i].xyz), 0.0);
        light += SUN_LIGHT[i].rgb * facing * (s.colour + 0.02 / (facing + facing_eye));
    }
    return light;
}
#else
vec3 lit(Surface s) {  // GGX
    vec3 shine = mix(vec3(0.04), s.colour, s.metallic);
    vec3 matt = s.colour * (1.0 - s.metallic);
    // Metal shows the sky above and the ground below.
    float sky = dot(reflect(-s.view, s.normal), vec3(0.0, 0.7, 0.0)) * s.metallic * (1.0 - s.roughness);
    vec3 light = AMBIENT.rgb * s.colour * (1.0 + sky);
    float rough = clamp(s.roughness, 0.05, 1.0);
    float spread = rough * rough * rough * rough;
    float facing_eye = max(dot(s.normal, s.view), 1e-3);
    for (int i = 0; i < int(HAZE_RANGE.w); ++i) {
        float facing = dot(s.normal, SUN_TOWARD[i].xyz);
        if (facing <= 0.0) continue;
        vec3 halfway = normalize(SUN_TOWARD[i].xyz + s.view);
        float along = max(dot(s.normal, halfway), 0.0);
        float peak = along * along * (spread - 1.0) + 1.0;
        float hidden = mix(2.0 * facing * facing_eye, facing + facing_eye, rough * rough);
        float grazing = 1.0 - max(dot(s.view, halfway), 0.0);
        float rim = grazing * grazing * grazing * grazing * grazing;
        vec3 mirrored = shine + (1.0 - shine) * rim * (1.0 - rough);
        light += SUN_LIGHT[i].rgb * facing * (matt + mirrored * (spread / (peak * peak) * 0.5 / max(hidden, 1e-3)));
    }
    return light;
}
#endif
)";

constexpr std::string_view FRAGMENT_MAIN = R"(
vec3 toned(vec3 c) {  // a fit of the ACES film curve
    c *= SCREEN_ABOUT.w;
    if (SCREEN_ABOUT.z == 0.0) return c;
    return clamp((c * (2.51 * c + 0.03)) / (c * (2.43 * c + 0.59) + 0.14), 0.0, 1.0);
}

void main() {
#ifdef SIEVED
    // So many of each 16 pixels, as evenly as can be: an ordered dither.
    ivec2 at = ivec2(gl_FragCoord.xy) & 3;
    int odd = at.x ^ at.y;
    int place = (odd & 1) << 3 | (at.y & 1) << 2 | (odd & 2) | (at.y & 2) >> 1;
    if (to_density * 16.0 < float(place) + 0.5) discard;
#endif
    Surface s;
    s.colour = to_colour.rgb;
    s.alpha = to_colour.a;
    s.emission = to_emission;
    s.roughness = to_look.x;
    s.metallic = to_look.y;
    s.uv = to_uv.xy;
    s.uv2 = to_uv.zw;
    s.local = to_local;
    s.world = to_world;
    s.custom = to_custom;
    s.front = gl_FrontFacing;
    vec3 way = EYE - to_world;
    s.distance = length(way);
    s.view = HAZE_RANGE.z == 0.0 ? way / max(s.distance, 1e-6) : vec3(VIEW[0].z, VIEW[1].z, VIEW[2].z);
    if (dot(to_normal, to_normal) > 1e-12) {
        s.normal = normalize(to_normal) * (gl_FrontFacing ? 1.0 : -1.0);
    } else {
        s.normal = normalize(cross(dFdx(to_world), dFdy(to_world)));
        if (dot(s.normal, s.view) < 0.0) s.normal = -s.normal;
    }
#ifdef HAS_SURFACE
    surface(s);
#endif
#ifdef LIT
    vec3 light = lit(s) + s.emission;
#else
    vec3 light = s.colour + s.emission;
#endif
    light = mix(light, to_flash.rgb, to_flash.a);
    if ((DRAW.w & HAZED) != 0 && HAZE.a > 0.0) {
        float haze = HAZE.a * smoothstep(HAZE_RANGE.x, HAZE_RANGE.y, s.distance);
        light = mix(light, (DRAW.w & ADDS) != 0 ? vec3(0.0) : HAZE.rgb, haze);
    }
    vec3 colour = stored(toned(light));
    if ((DRAW.w & MULTIPLIES) != 0) colour = mix(vec3(1.0), colour, s.alpha);
    to_screen = vec4(colour, s.alpha);
#ifdef SIEVED
    if ((DRAW.w & MARKS_SIEVE) != 0) to_screen.a = 0.0;
#endif
}
)";

constexpr std::string_view PLAIN_SURFACE = R"(
#ifdef PICTURED
uniform sampler2D PICTURE;  // its colours are multiplied by their alpha
#endif
#ifdef GLOWING
uniform sampler2D GLOW;
#endif
void surface(inout Surface s) {
#ifdef PICTURED
    vec4 c = texture(PICTURE, s.uv);
    c.rgb /= max(c.a, 0.001);
    s.colour *= linear(c.rgb);
    s.alpha *= c.a;
#endif
#ifdef CUT
    if (s.alpha < to_look.z) discard;
    s.alpha = 1.0;
#endif
#ifdef GLOWING
    s.emission *= picture(GLOW, s.uv).rgb;
#endif
}
)";

constexpr std::string_view FLAT_VERTEX = R"(
layout(location = 0) in vec2 in_position;
layout(location = 2) in vec4 in_colour;
layout(location = 3) in vec2 in_uv;
layout(location = 9) in vec4 in_extra;
uniform vec2 CANVAS;
out vec4 to_colour;
out vec2 to_uv;
out vec4 to_extra;
void main() {
    to_colour = in_colour;
    to_uv = in_uv;
    to_extra = in_extra;
    gl_Position = vec4(in_position.x / CANVAS.x * 2.0 - 1.0, 1.0 - in_position.y / CANVAS.y * 2.0, 1.0, 1.0);
}
)";

constexpr std::string_view FLAT_HEAD = R"(
in vec4 to_colour;
in vec2 to_uv;
in vec4 to_extra;
out vec4 to_screen;
uniform sampler2D PICTURE;
#define UV to_uv
#define EXTRA to_extra
#define SIZE to_extra.xy
#define AT (to_uv * to_extra.xy)
vec4 shown(vec2 uv) {
    vec4 c = texture(PICTURE, uv);
    return vec4(c.rgb / max(c.a, 0.001), c.a);
}
)";

constexpr std::string_view FLAT_MAIN = R"(
void main() {
#ifdef HAS_PAINT
    vec4 c = to_colour;
    paint(c);
    c.rgb *= c.a;
#else
    vec4 c = texture(PICTURE, to_uv);
    c *= vec4(to_colour.rgb * to_colour.a, to_colour.a);
#endif
    if ((DRAW.w & ADDS) != 0) c.a = 0.0;
    to_screen = c;
}
)";

// What the shaders' text shares with the passes.
std::string head() {
    using namespace ShaderSource;
    std::string text(VERSION);
    for (const auto& [name, number] : {std::pair{"HAZED", int{HAZED}},
                                       {"ADDS", ADDS},
                                       {"MULTIPLIES", MULTIPLIES},
                                       {"FACES_CAMERA", FACES_CAMERA},
                                       {"FACES_UPRIGHT", FACES_UPRIGHT},
                                       {"CONSTANT_SIZE", CONSTANT_SIZE},
                                       {"VERTEX_COLOURS", VERTEX_COLOURS},
                                       {"MARKS_SIEVE", MARKS_SIEVE},
                                       {"ROW_TEXELS", ROW_TEXELS},
                                       {"ROWS_ACROSS", ROWS_ACROSS},
                                       {"COPY_TEXELS", COPY_TEXELS},
                                       {"COPIES_ACROSS", COPIES_ACROSS}})
        text += ::Text::format("const int %s = %d;\n", name, number);
    return text.append(HEAD);
}

// Where a function of that name stands in the source, from its result to its last brace.
struct Span {
    std::size_t from = std::string::npos, to = std::string::npos;
    bool found() const { return from != std::string::npos; }
};

Span function_in(std::string_view source, std::string_view name) {
    const std::string start = "void " + std::string(name) + "(";
    const std::size_t from = source.find(start);
    if (from == std::string_view::npos) return {};
    int depth = 0;
    for (std::size_t i = from; i < source.size(); ++i) {
        if (source[i] == '{') ++depth;
        if (source[i] == '}' && --depth == 0) return {from, i + 1};
    }
    return {};
}

// The stage's own functions, and the marks that say which there are.
std::string for_stage(std::string source, std::initializer_list<std::pair<std::string_view, std::string_view>> own,
                      std::initializer_list<std::string_view> others) {
    for (const std::string_view name : others)
        for (Span span; (span = function_in(source, name)).found();) source.erase(span.from, span.to - span.from);
    std::string marks;
    for (const auto& [name, mark] : own)
        if (function_in(source, name).found()) marks += "#define " + std::string(mark) + "\n";
    return marks + source;
}

ShaderSource::Text in_world(const std::string& source, bool lit, std::string_view defines) {
    ShaderSource::Text text;
    text.vertex =
        head() + std::string(VERTEX_HEAD) + std::string(defines) +
        for_stage(source, {{"vertex", "HAS_VERTEX"}, {"world", "HAS_WORLD"}, {"project", "HAS_PROJECT"}}, {"surface"}) +
        std::string(VERTEX_MAIN);
    text.fragment = head() + std::string(FRAGMENT_HEAD) + std::string(defines) +
                    for_stage(source, {{"surface", "HAS_SURFACE"}}, {"vertex", "world", "project"}) +
                    (lit ? "#define LIT\n" + std::string(LIGHT) : std::string()) + std::string(FRAGMENT_MAIN);
    return text;
}

ShaderSource::Text on_screen(const std::string& source) {
    return {head() + std::string(FLAT_VERTEX),
            head() + std::string(FLAT_HEAD) + for_stage(source, {{"paint", "HAS_PAINT"}}, {}) + std::string(FLAT_MAIN)};
}

}  // namespace

namespace ShaderSource {

Text of(const Shader& shader) {
    return shader.kind == Shader::Kind::FLAT ? on_screen(shader.source)
                                             : in_world(shader.source, shader.kind == Shader::Kind::LIT, "");
}

Text plain(int parts) {
    std::string defines = "#define PLAIN\n";
    for (const auto& [part, word] : {std::pair{CUT, "CUT"}, {PICTURED, "PICTURED"}, {GLOWING, "GLOWING"}})
        if (parts & part) defines.append("#define ").append(word).append("\n");
    return in_world(std::string(PLAIN_SURFACE), parts & LIT, defines);
}

Text flat() { return on_screen(""); }

Text sieved(const Text& text) {
    const auto with = [](std::string source) { return source.insert(VERSION.size(), "#define SIEVED\n"); };
    return {with(text.vertex), with(text.fragment)};
}

}  // namespace ShaderSource
