// What a control draws, recorded once: in pixels of the device from its top left corner.
#pragma once

#include <memory>
#include <vector>

#include "render/flat_drawing.h"
#include "scene/handle.h"
#include "scene/view.h"
#include "text/letter_sheet.h"

struct Sketch {
    struct Run {
        std::shared_ptr<Texture> texture;
        std::shared_ptr<ShaderMaterial> material;
        std::uint32_t first_corner, corner_count;
        std::uint32_t first_index, index_count;  // they count from the run's first corner
    };

    std::vector<FlatCorner> corners;
    std::vector<std::uint32_t> indices;
    std::vector<Run> runs;
    std::vector<Handle<View>> views;
    std::vector<std::shared_ptr<Texture>> awaited;  // still empty
    float scale = 0;                                // pixels of the device for each logical one
    float wanted_scale = 0;                         // as it was last shown
    float screen_scale = 0;
    std::uint32_t sheet_version = 0;
    glm::vec2 low{0}, high{0};  // the box around it all

    void clear();
    void use(const std::shared_ptr<Texture>& texture, const std::shared_ptr<ShaderMaterial>& material);
    void use_sheet();  // for letters and plain shapes, which go out together
    FlatCorner* add(std::size_t corner_count, const std::uint32_t* new_indices, std::size_t index_count);
    FlatCorner* add_quad();
    void measure();

    // What a corner's fourth number says to the shader of the sheet.
    enum Kind { LETTER = 0, FILL = 1, RING = 2, SHADOW = 3 };
    static const std::shared_ptr<ShaderMaterial>& sheet_material();

private:
    std::shared_ptr<Texture> _texture;
    std::shared_ptr<ShaderMaterial> _material;
};
