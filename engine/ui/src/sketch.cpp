#include "sketch.h"

const std::shared_ptr<ShaderMaterial>& Sketch::sheet_material() {
    // For a box, UV runs inwards from its two nearest edges, in pixels, and EXTRA holds the corner's radius, then the
    // widths of the border or the size of the shadow. For a letter EXTRA begins with its channel.
    static const auto material = std::make_shared<ShaderMaterial>(Shader::make("sheet", Shader::Kind::FLAT, R"(
void paint(inout vec4 colour) {
    vec4 shade = textureLod(PICTURE, UV, 0.0);
    float pixel = max(length(vec2(dFdx(UV.x), dFdy(UV.x))), length(vec2(dFdx(UV.y), dFdy(UV.y))));
    if (EXTRA.w < 0.5) {
        int channel = int(EXTRA.x + 0.5);
        if (channel > 0) colour.a *= shade[channel - 1];
        else colour *= vec4(shade.rgb / max(shade.a, 0.001), shade.a);
        return;
    }
    vec2 corner = EXTRA.x - UV;
    float outside = min(max(corner.x, corner.y), 0.0) + length(max(corner, 0.0)) - EXTRA.x;
    if (EXTRA.w > 2.5) {
        float far = clamp(1.0 - outside / max(EXTRA.y, 0.5), 0.0, 1.0);
        colour.a *= far * far * (3.0 - 2.0 * far);
        if (EXTRA.z > 0.5) colour.a *= clamp(0.5 + outside / pixel, 0.0, 1.0);
        return;
    }
    colour.a *= clamp(0.5 - outside / pixel, 0.0, 1.0);
    if (EXTRA.w < 1.5) return;
    vec2 within = UV - EXTRA.yz;
    vec2 radius = EXTRA.x - EXTRA.yz;
    float hole = max(-within.x, -within.y);
    vec2 bend = radius - within;
    if (min(radius.x, radius.y) > 0.0 && min(bend.x, bend.y) > 0.0)
        hole = (length(bend / radius) - 1.0) * min(radius.x, radius.y);
    colour.a *= clamp(0.5 + hole / pixel, 0.0, 1.0);
}
)"),
                                                                  Blending::ALPHA);
    return material;
}

void Sketch::clear() {
    corners.clear();
    indices.clear();
    runs.clear();
    views.clear();
    awaited.clear();
    _texture = nullptr;
    _material = nullptr;
}

void Sketch::use(const std::shared_ptr<Texture>& texture, const std::shared_ptr<ShaderMaterial>& material) {
    _texture = texture;
    _material = material;
}

void Sketch::use_sheet() { use(LetterSheet::shared().texture(), sheet_material()); }

FlatCorner* Sketch::add(std::size_t corner_count, const std::uint32_t* new_indices, std::size_t index_count) {
    if (runs.empty() || runs.back().texture != _texture || runs.back().material != _material)
        runs.push_back({_texture, _material, static_cast<std::uint32_t>(corners.size()), 0,
                        static_cast<std::uint32_t>(indices.size()), 0});
    Run& run = runs.back();
    for (std::size_t i = 0; i < index_count; ++i) indices.push_back(run.corner_count + new_indices[i]);
    run.index_count += static_cast<std::uint32_t>(index_count);
    run.corner_count += static_cast<std::uint32_t>(corner_count);
    const std::size_t first = corners.size();
    corners.resize(first + corner_count);
    return &corners[first];
}

FlatCorner* Sketch::add_quad() {
    static constexpr std::uint32_t INDICES[] = {0, 1, 2, 0, 2, 3};
    return add(4, INDICES, 6);
}

void Sketch::measure() {
    low = high = corners.empty() ? glm::vec2(0) : corners.front().at;
    for (const FlatCorner& corner : corners) {
        low = glm::min(low, corner.at);
        high = glm::max(high, corner.at);
    }
}
