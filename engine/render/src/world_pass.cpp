#include "world_pass.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>

#include "scene/linear.h"

// --- Rows ---

namespace {
constexpr std::size_t LINE = ShaderSource::ROWS_ACROSS * ShaderSource::ROW_TEXELS;
}

glm::vec4* Rows::add(std::size_t rows) {
    const std::size_t from = _texels.size();
    _texels.resize(from + rows * ShaderSource::ROW_TEXELS);
    return _texels.data() + from;
}

void Rows::send() {
    const std::size_t lines = (_texels.size() + LINE - 1) / LINE;
    if (lines == 0) return;
    _texels.resize(lines * LINE);
    _now = (_now + 1) % std::size(_sheets);
    Sheet& sheet = _sheets[_now];
    if (!sheet.texture) sheet.texture = _keeper.device->make_texture();
    if (lines > sheet.lines) {
        sheet.lines = std::max(lines + lines / 2, std::size_t{8});
        _keeper.device->fill_numbers(sheet.texture, LINE, static_cast<int>(sheet.lines), nullptr);
    }
    _keeper.device->change_numbers(sheet.texture, {0, 0, LINE, static_cast<int>(lines)}, &_texels[0].x);
}

void Rows::bind() { _keeper.device->bind_texture(ShaderSource::ROWS, _sheets[_now].texture); }

// --- What the camera sees ---

namespace {

class Frustum {
public:
    explicit Frustum(const glm::mat4& m) {
        for (int i = 0; i < 3; ++i) {
            for (int side = 0; side < 2; ++side) {
                const float sign = side ? -1.0f : 1.0f;
                for (int c = 0; c < 4; ++c)
                    _planes[static_cast<std::size_t>(i * 2 + side)][c] = m[c][3] + sign * m[c][i];
            }
        }
    }
    bool meets(const glm::vec3& centre, const glm::vec3& half) const {
        return std::all_of(_planes.begin(), _planes.end(), [&](const glm::vec4& plane) {
            const glm::vec3 normal(plane);
            return glm::dot(normal, centre) + glm::dot(glm::abs(normal), half) + plane.w >= 0;
        });
    }

private:
    std::array<glm::vec4, 6> _planes;
};

}  // namespace

void WorldPass::gather(const View& view, const Camera& camera, const glm::ivec2& pixels, double time) {
    static std::uint64_t passes = 0;
    _number = ++passes;
    _view = &view;
    _solid.clear();
    _see_through.clear();
    _carried.clear();
    _seen = 0;
    _is_patient = view.marks["patient"].as_bool();
    _is_whole = true;
    _leaves_depth = true;
    _has_sieve = false;

    const float aspect = static_cast<float>(view.width()) / static_cast<float>(view.height());
    const glm::mat4 looks = camera.view_matrix();
    const glm::mat4 projection = camera.projection(aspect);
    const Frustum frustum(projection * looks);
    // Nobody tells corners within so few pixels apart. So wide are they one unit away, or through a lens without depth.
    constexpr float FEW_PIXELS = 3;
    const float few = FEW_PIXELS * 2 / (projection[1][1] * static_cast<float>(pixels.y));
    const glm::vec3 eye = camera.world_position();
    const glm::vec3 back(looks[0].z, looks[1].z, looks[2].z);
    for (const Visual* visual : view.visuals()) {
        if (!visual->shown() || !(visual->layers & camera.layers) || !visual->mesh()) continue;
        const Box& box = visual->world_bounds();
        if (box.empty()) continue;
        glm::vec3 centre = (box.low + box.high) * 0.5f;
        glm::vec3 half = (box.high - box.low) * 0.5f;
        if (const Material* const material = visual->drawn_material(0)) {
            if (material->facing != Facing::AS_PLACED || material->constant_size) {
                // One that turns and grows does so about its own place.
                const glm::vec3 place(visual->drawn_at()[3]);
                if (!visual->is_swarm() && !visual->copies_of_frame()) {
                    half += glm::abs(centre - place);
                    centre = place;
                }
                half = glm::vec3(glm::length(half));
                if (material->constant_size) half *= glm::distance(centre, eye) + 1;
            }
        }
        if (!frustum.meets(centre, half)) continue;
        ++_seen;
        const glm::mat4& at = visual->drawn_at();
        const bool mirrored = glm::dot(glm::cross(glm::vec3(at[0]), glm::vec3(at[1])), glm::vec3(at[2])) < 0;
        const bool has_depth = camera.lens == Camera::Lens::PERSPECTIVE;
        const float distance = has_depth ? glm::distance(centre, eye) : glm::dot(eye - centre, back);
        const float nearest = has_depth ? std::max(distance - glm::length(half), 0.0f) : 1;
        _add(*visual, visual->mesh()->without(few * nearest / glm::length(glm::vec3(at[1]))), distance, mirrored);
    }

    std::sort(_solid.begin(), _solid.end(),
              [](const Item& a, const Item& b) { return a.key != b.key ? a.key < b.key : a.order < b.order; });
    std::sort(_see_through.begin(), _see_through.end(), [](const Item& a, const Item& b) {
        if (a.is_over_all() != b.is_over_all()) return b.is_over_all();
        if (a.priority != b.priority) return a.priority < b.priority;
        return a.distance != b.distance ? a.distance > b.distance : a.order < b.order;
    });
    _hidden = static_cast<std::size_t>(
        std::count_if(_see_through.begin(), _see_through.end(), [](const Item& item) { return !item.is_over_all(); }));
    _write_rows();
    _block.emplace(view, pixels, time);
}

void WorldPass::_add(const Visual& visual, const Mesh& mesh, float distance, bool mirrored) {
    const KeptMesh& kept = _keeper.mesh(mesh);
    auto carries = static_cast<std::uint32_t>(_carried.size());
    const auto* const swarm = visual.is_swarm() ? static_cast<const MeshSwarm*>(&visual) : nullptr;
    const auto* const list = swarm ? &swarm->copies() : visual.copies_of_frame();
    if (list && list->empty()) return;
    const auto copies = static_cast<std::uint32_t>(list ? list->size() : 0);
    if (visual.pose && visual.pose->gathered_in == _number) {
        carries = visual.pose->gathered_at;
    } else if (visual.pose) {
        visual.pose->gathered_in = _number;
        visual.pose->gathered_at = carries;
        for (const glm::mat4& bone : visual.pose->bone_matrices())
            for (int row = 0; row < 3; ++row)
                _carried.push_back({bone[0][row], bone[1][row], bone[2][row], bone[3][row]});
    } else if (list && !swarm) {
        const auto* const texels = reinterpret_cast<const glm::vec4*>(list->data());
        _carried.insert(_carried.end(), texels, texels + copies * ShaderSource::COPY_TEXELS);
    }
    for (std::size_t i = 0; i < kept.surfaces.size(); ++i) {
        static const std::shared_ptr<Material> bare = PlainMaterial::lit();
        const Item item{
            0,      distance, visual.tree_order(), 0,    carries, &visual, nullptr, &kept.surfaces[i], swarm,
            copies, mirrored, visual.tint.a < 1,   false};
        const Material* const worn = visual.drawn_material(i);
        _add(item, worn ? *worn : *bare);
        if (visual.overlay()) _add(item, *visual.overlay());
    }
}

void WorldPass::_add(Item item, const Material& material) {
    const Look& look = _looks.of(material);
    const bool marks_for_others = look.state.stencil.use == Stencil::SET;
    if (look.program && !(marks_for_others && item.visual->density < 1)) {
        item.look = &look;
        item.priority = material.priority;
        const bool solid = look.state.blending == Blending::SOLID && !item.faded;
        item.sieved = solid && item.visual->density < 1;
        _has_sieve |= item.sieved;
        if (solid) {
            // What is wide mostly lies behind the rest, so it comes last and is painted where it is seen alone. A swarm
            // goes alone, whatever else there is of its mesh.
            item.key = static_cast<std::uint64_t>(material.priority + 128) << 56 |
                       static_cast<std::uint64_t>(item.geometry->width) << 52 |
                       static_cast<std::uint64_t>(look.id & 0xfffff) << 32 |
                       static_cast<std::uint64_t>(item.geometry->id & 0x1fffffff) << 3 |
                       static_cast<std::uint64_t>(item.visual->pose != nullptr) << 2 |
                       static_cast<std::uint64_t>(item.mirrored) << 1 | (item.copies > 0);
            _solid.push_back(item);
            _leaves_depth &= look.state.depth_write;
        } else {
            _see_through.push_back(item);
        }
    }
    if (material.next_pass) _add(item, *material.next_pass);
}

void WorldPass::_write_rows() {
    const std::size_t rows = _solid.size() + _see_through.size();
    const std::size_t carried_rows = (_carried.size() + ShaderSource::ROW_TEXELS - 1) / ShaderSource::ROW_TEXELS;
    _first_row = _rows.count();
    const std::size_t first_carried = (_first_row + rows) * ShaderSource::ROW_TEXELS;
    glm::vec4* to = _rows.add(rows + carried_rows);
    for (const std::vector<Item>* items : {&_solid, &_see_through}) {
        for (const Item& item : *items) {
            const glm::mat4& at = item.visual->drawn_at();
            for (int row = 0; row < 3; ++row) to[row] = {at[0][row], at[1][row], at[2][row], at[3][row]};
            const Look& look = *item.look;
            const Colour& tint = item.visual->tint;
            to[3] = tint == Colour{} ? look.colour : look.colour * to_linear(tint);
            to[3].a *= item.visual->density;
            const Colour& flash = item.visual->flash;
            to[4] = flash.a > 0 ? to_linear(flash) : glm::vec4(0);
            to[5] = {look.surface.x, look.surface.y, look.surface.z, static_cast<float>(first_carried + item.carries)};
            to[6] = look.emission;
            to[7] = look.own ? item.visual->custom : look.uv_place;
            to += ShaderSource::ROW_TEXELS;
        }
    }
    std::copy(_carried.begin(), _carried.end(), to);
}

WorldBlock::WorldBlock(const View& view, const glm::ivec2& pixels, double time) {
    const Surroundings& around = view.surroundings;
    eye_time.w = static_cast<float>(std::fmod(time, 3600.0));  // a float holds no finer steps for longer
    screen_about = {pixels, around.tone == Surroundings::Tone::FILMIC, around.exposure};
    ambient = to_linear(around.ambient) * around.ambient_strength;
    sky = to_linear(around.colour);
    haze = glm::vec4(glm::vec3(to_linear(around.haze.colour)), around.haze.amount);
    haze_range = {around.haze.near, std::max(around.haze.far, around.haze.near + 1e-3f), 0, 0};
    if (const Camera* const camera = view.camera()) {
        looks = camera->view_matrix();
        projection = camera->projection(static_cast<float>(view.width()) / static_cast<float>(view.height()));
        eye_time = glm::vec4(camera->world_position(), eye_time.w);
        haze_range.z = camera->lens == Camera::Lens::ORTHOGRAPHIC;
    }
    std::size_t suns = 0;
    for (const DirectionalLight* sun : view.lights()) {
        if (!sun->shown() || suns == 2) continue;
        sun_toward[suns] = glm::vec4(glm::normalize(glm::vec3(sun->world_transform()[2])), 0);
        sun_light[suns++] = to_linear(sun->colour) * sun->strength;
    }
    haze_range.w = static_cast<float>(suns);
}

// --- Drawing ---

void WorldPass::begin(bool marks_sieves) {
    _marks_sieves = marks_sieves;
    _keeper.device->write_block(0, &*_block, sizeof(WorldBlock));
    _rows.bind();
}

void WorldPass::draw_solid() { _draw(_solid, _first_row); }
void WorldPass::draw_see_through() { _draw(std::span(_see_through).first(_hidden), _first_row + _solid.size()); }
void WorldPass::draw_over_all() {
    _rows.bind();
    _draw(std::span(_see_through).subspan(_hidden), _first_row + _solid.size() + _hidden);
}

// Nobody waits for a sieve: it stays solid until there is one.
KeptProgram* WorldPass::_program_for(const Item& item) {
    KeptProgram* program = item.look->program;
    if (item.sieved && (_is_patient || _keeper.is_built(_keeper.sieved(*program)))) program = &_keeper.sieved(*program);
    if (_is_patient && !_keeper.is_built(*program)) {
        _is_whole = false;
        return nullptr;
    }
    return _keeper.is_ready(*program) ? program : nullptr;
}

void WorldPass::_draw(std::span<const Item> items, std::size_t first_row) {
    Device& device = *_keeper.device;
    for (std::size_t from = 0, to; from < items.size(); from = to) {
        const Item& first = items[from];
        for (to = from + 1; to < items.size() && !first.copies; ++to) {
            const Item& next = items[to];
            if (next.look->id != first.look->id || next.geometry->id != first.geometry->id || next.copies ||
                next.mirrored != first.mirrored || next.faded != first.faded || next.sieved != first.sieved ||
                !next.visual->pose != !first.visual->pose)
                break;
        }
        const Look& look = *first.look;
        KeptProgram* const program = _program_for(first);
        if (!program) continue;
        Device::State state = look.state;
        state.mirrored = first.mirrored;
        if (first.faded && state.blending == Blending::SOLID) {
            state.blending = Blending::ALPHA;
            state.colour_write = !state.depth_write;
        }
        device.set_state(state);
        _looks.put_on(look, *program, &_view->shared);
        if (first.swarm) _bind_copies(*first.swarm);
        const float draw[4] = {static_cast<float>(first_row + from),
                               first.swarm    ? 1.0f
                               : first.copies ? 2.0f
                                              : 0.0f,
                               first.visual->pose ? static_cast<float>(first.geometry->bones_each) : 0.0f,
                               static_cast<float>(look.flags | (_marks_sieves ? ShaderSource::MARKS_SIEVE : 0))};
        device.set_uniform(program->draw, draw, 1);
        const std::uint32_t times = first.copies ? first.copies : static_cast<std::uint32_t>(to - from);
        if (!state.colour_write) {  // first its depth alone: what it hides of itself never shines through
            device.draw(first.geometry->id, 0, first.geometry->count, times);
            state.colour_write = true;
            device.set_state(state);
        }
        device.draw(first.geometry->id, 0, first.geometry->count, times);
    }
}

void WorldPass::_bind_copies(const MeshSwarm& swarm) {
    static_assert(sizeof(MeshCopy) == ShaderSource::COPY_TEXELS * sizeof(glm::vec4));
    constexpr std::size_t ACROSS = ShaderSource::COPIES_ACROSS;
    Device& device = *_keeper.device;
    const auto& copies = swarm.copies();
    const int width = ShaderSource::COPIES_ACROSS * ShaderSource::COPY_TEXELS;
    KeptTexture::Upload& kept = kept_in<KeptTexture>(swarm.device, _keeper.device).numbers;
    MeshSwarm::Changed changed = swarm.take_changed();
    if (!kept.id) {
        kept.id = device.make_texture();
        device.fill_numbers(kept.id, width, static_cast<int>((copies.size() + ACROSS - 1) / ACROSS), nullptr);
        changed = {0, copies.size()};
    }
    // Whole lines in one go; a few copies within one line alone.
    for (std::size_t at = changed.from; at < changed.to;) {
        const std::size_t line = at / ACROSS, within = at % ACROSS;
        const std::size_t lines = within == 0 ? (changed.to - at) / ACROSS : 0;
        const std::size_t count = lines ? lines * ACROSS : std::min(changed.to - at, ACROSS - within);
        device.change_numbers(
            kept.id,
            {static_cast<int>(within) * ShaderSource::COPY_TEXELS, static_cast<int>(line),
             lines ? width : static_cast<int>(count) * ShaderSource::COPY_TEXELS, lines ? static_cast<int>(lines) : 1},
            &copies[at].rows[0].x);
        at += count;
    }
    device.bind_texture(ShaderSource::COPIES, kept.id);
}
