#include "render/renderer.h"

#include <algorithm>
#include <cstddef>

#include "world_pass.h"

namespace {

struct KeptTarget final : OnThisDevice {
    using OnThisDevice::OnThisDevice;
    ~KeptTarget() override { clear(); }
    void clear() {
        if (const auto device = _device.lock(); device && id) device->free_target(id);
        id = 0;
    }
    Device::Id id = 0;
    int width = 0, height = 0;
    bool smooth = false;
};

struct KeptDrawing final : OnThisDevice {
    using OnThisDevice::OnThisDevice;
    ~KeptDrawing() override {
        if (const auto device = _device.lock(); device && id) device->free_geometry(id);
    }
    Device::Id id = 0;
    std::uint32_t version = 0;
};

}  // namespace

struct Renderer::Inner {
    explicit Inner(std::shared_ptr<Device> with)
        : device(std::move(with)), keeper(device), looks(keeper), rows(keeper) {}

    void draw_view(Scene& scene, const View& view, WorldPass& pass);
    void draw_flat(const std::vector<const FlatDrawing*>& drawings);
    Device::Id target_of(const View& view);

    std::shared_ptr<Device> device;
    Keeper keeper;
    Looks looks;
    Rows rows;
    std::vector<std::unique_ptr<WorldPass>> passes;  // the first is the window's
    std::vector<View*> due;
    std::shared_ptr<KeptProgram> flat;
    Counts counts;
};

Renderer::Renderer(std::unique_ptr<Device> device)
    : _inner(std::make_unique<Inner>(std::shared_ptr<Device>(std::move(device)))) {}

Renderer::~Renderer() = default;

const Renderer::Counts& Renderer::counts() const { return _inner->counts; }

Device::Id Renderer::Inner::target_of(const View& view) {
    KeptTarget& kept = kept_in<KeptTarget>(view.device, device);
    if (kept.id && kept.width == view.width() && kept.height == view.height() && kept.smooth == view.smooth_edges)
        return kept.id;
    kept.clear();
    kept.width = view.width();
    kept.height = view.height();
    kept.smooth = view.smooth_edges;
    const Device::Id texture = keeper.drawn_texture(*view.texture());
    device->fill_texture(texture, kept.width, kept.height, nullptr, view.texture()->sampling, view.texture()->edge);
    kept.id = device->make_target(texture, kept.width, kept.height, kept.smooth);
    return kept.id;
}

void Renderer::draw(Scene& scene) {
    Inner& in = *_inner;
    in.device->draw_calls = 0;
    in.looks.begin_frame();
    in.rows.clear();
    scene.count_order();

    // Views within others come first, so that these can show them.
    in.due.clear();
    for (View* view : scene.views())
        if (view->due() && view->shown()) in.due.push_back(view);
    std::sort(in.due.begin(), in.due.end(), [](View* a, View* b) { return a->tree_order() > b->tree_order(); });

    View& window = scene.root();
    const auto gather = [&](std::size_t i, const View& view) {
        if (i >= in.passes.size()) in.passes.push_back(std::make_unique<WorldPass>(in.keeper, in.looks, in.rows));
        if (view.draws_world && view.camera()) in.passes[i]->gather(view, *view.camera(), scene.time());
    };
    gather(0, window);
    for (std::size_t i = 0; i < in.due.size(); ++i) gather(i + 1, *in.due[i]);
    in.rows.send();

    for (std::size_t i = 0; i < in.due.size(); ++i) {
        View& view = *in.due[i];
        const Device::Id target = in.target_of(view);
        const bool clear = view.surroundings.background != Surroundings::Background::COLOUR;
        in.device->begin(target, view.width(), view.height(),
                         {true, true, clear ? Colour{0, 0, 0, 0} : view.surroundings.colour});
        if (view.draws_world && view.camera()) in.passes[i + 1]->draw();
        in.device->finish(target);
        view.drawn();
    }

    const bool layers = window.surroundings.background == Surroundings::Background::LAYERS;
    in.device->begin(0, window.width(), window.height(),
                     {true, true, layers ? Colour{0, 0, 0, 1} : window.surroundings.colour.with_alpha(1)});
    const WorldBlock about(window, scene.time());
    in.device->write_block(0, &about, sizeof about);  // flat shaders see the time too
    if (layers || !window.draws_world) in.draw_flat(below);
    const bool world = window.draws_world && window.camera();
    if (world) in.passes[0]->draw();
    in.draw_flat(above);
    window.drawn();
    in.counts = {in.device->draw_calls, world ? in.passes[0]->seen() : 0};
}

void Renderer::Inner::draw_flat(const std::vector<const FlatDrawing*>& drawings) {
    if (drawings.empty()) return;
    if (!flat) flat = keeper.make_program("flat", ShaderSource::flat());
    device->set_state({Blending::ALPHA, Faces::BOTH, DepthTest::OFF, false, false, true, {}});
    for (const FlatDrawing* drawing : drawings) {
        if (drawing->indices().empty()) continue;
        KeptDrawing& kept = kept_in<KeptDrawing>(drawing->device, device);
        if (!kept.id) {
            using enum Device::Attribute::Type;
            kept.id = device->make_geometry({{ShaderSource::POSITION, 2, FLOATS, offsetof(FlatCorner, at)},
                                             {ShaderSource::UV, 2, FLOATS, offsetof(FlatCorner, uv)},
                                             {ShaderSource::COLOUR, 4, BYTES, offsetof(FlatCorner, colour)},
                                             {ShaderSource::EXTRA, 4, FLOATS, offsetof(FlatCorner, extra)}},
                                            sizeof(FlatCorner));
        }
        if (kept.version != drawing->version()) {
            device->fill_geometry(kept.id, drawing->corners().data(), drawing->corners().size() * sizeof(FlatCorner),
                                  drawing->indices().data(), drawing->indices().size(), true);
            kept.version = drawing->version();
        }
        for (const FlatDrawing::Run& run : drawing->runs()) {
            KeptProgram* program = flat.get();
            int flags = 0;
            if (run.material) {
                const Look& look = looks.of(*run.material);
                if (!look.program || !look.program->id) continue;
                program = look.program;
                flags |= look.flags;
                looks.put_on(look, nullptr);
            } else {
                device->use_program(program->id);
            }
            if (program->picture_unit)
                device->bind_texture(program->picture_unit,
                                     keeper.picture(run.texture ? *run.texture : *Texture::white()));
            for (const Device::Uniform& uniform : program->uniforms)
                if (uniform.name == "CANVAS") device->set_uniform(uniform, &drawing->size.x, 1);
            const float draw[4] = {0, 0, 0, static_cast<float>(flags)};
            device->set_uniform(program->draw, draw, 1);
            device->set_clip(run.clip);
            device->draw(kept.id, run.first, run.count, 1);
        }
    }
    device->set_clip({});
}

Picture Renderer::read(const View& view) {
    const bool window = view.scene() && &view.scene()->root() == &view;
    const auto* const kept = static_cast<const KeptTarget*>(view.device.held.get());
    if (!window && (!kept || !kept->is_on(_inner->device))) return {};
    std::vector<std::uint8_t> bytes = _inner->device->read(window ? 0 : kept->id, view.width(), view.height());
    for (std::size_t i = 0; i < bytes.size(); i += 4) {
        const unsigned alpha = window ? 255 : bytes[i + 3];
        bytes[i + 3] = static_cast<std::uint8_t>(alpha);
        for (std::size_t c = i; alpha > 0 && alpha < 255 && c < i + 3; ++c)
            bytes[c] = static_cast<std::uint8_t>(std::min((bytes[c] * 255 + alpha / 2) / alpha, 255u));
    }
    return Picture::from_bytes(view.width(), view.height(), std::move(bytes)).value_or(Picture());
}

void Renderer::warm_up(const Material& material) { _inner->looks.of(material); }
