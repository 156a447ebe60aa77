/*
 * Draws a scene's frame and reads pictures back. draw() first lets a WorldPass gather for the
 * window and for each view that is due, then sends the rows they share, paints the views into
 * their textures and the window last. The window goes straight to the screen or first into a
 * target aside, with flat drawings below and above the world. Targets and flat geometry hang in
 * the slots of views and drawings, so they are made anew when begin_anew() brings another device.
 */
#include "render/renderer.h"

#include <algorithm>
#include <cstddef>

#include "world_pass.h"

namespace {

struct KeptTarget final : OnThisDevice {
    using OnThisDevice::OnThisDevice;
    ~KeptTarget() override { clear(); }
    // Frees the target only while its device lives; after that there is nothing left to free.
    // Setting id to 0 makes a second call harmless.
    void clear() {
        if (const auto device = _device.lock(); device && id) device->free_target(id);
        id = 0;
    }
    Device::Id id = 0;
    int width = 0, height = 0;
    int samples = 0;
};

struct KeptDrawing final : OnThisDevice {
    using OnThisDevice::OnThisDevice;
    ~KeptDrawing() override {
        if (const auto device = _device.lock(); device && id) device->free_geometry(id);
    }
    Device::Id id = 0;
    std::uint32_t version = 0;
};

glm::ivec2 size_of(const View& view) { return {view.width(), view.height()}; }
PixelRect scaled(const PixelRect& rect, const glm::vec2& by) {
    const glm::ivec2 from(glm::vec2(rect.x, rect.y) * by),
        to(glm::ceil(glm::vec2(rect.x + rect.width, rect.y + rect.height) * by));
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}
bool is_window(const View& view) { return view.scene() && &view.scene()->root() == &view; }

}  // namespace

struct Renderer::Inner {
    explicit Inner(std::shared_ptr<Device> with)
        : device(std::move(with)), keeper(device), looks(keeper), rows(keeper) {}

    // `sharpness` is that of the picture which they come into.
    void draw_flat(const std::vector<const FlatDrawing*>& drawings, DepthTest depth_test, const glm::vec2& sharpness);
    Device::Id target_of(const View& view, const glm::ivec2& size);
    bool has_picture_of(const View& view) const;
    void draw_aside(const View& view, WorldPass* world);
    void draw_window(const std::vector<const FlatDrawing*>& behind, const glm::vec2& sharpness);

    // Members are built in this order and destroyed in reverse: keeper needs device, and looks and
    // rows need keeper.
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

// The new Inner is complete before the old one goes, and took its keeper, looks, rows and passes
// with it. began_anew() is called only when the new one is in place.
void Renderer::begin_anew(std::unique_ptr<Device> device) {
    _inner = std::make_unique<Inner>(std::shared_ptr<Device>(std::move(device)));
    began_anew();
}

const Renderer::Counts& Renderer::counts() const { return _inner->counts; }

// Only looks, where target_of() would make the target. The cast relies on a view's slot never
// holding anything but a KeptTarget.
bool Renderer::Inner::has_picture_of(const View& view) const {
    const auto* const kept = static_cast<const KeptTarget*>(view.device.held.get());
    return kept && kept->is_on(device);
}

// Gives the view's target, made again when its size or samples differ from the last time. A window
// has no texture of its own to draw into, so it passes 0; for other views the texture first gets
// storage of the new size, without pixels.
Device::Id Renderer::Inner::target_of(const View& view, const glm::ivec2& size) {
    KeptTarget& kept = kept_in<KeptTarget>(view.device, device);
    if (kept.id && kept.width == size.x && kept.height == size.y && kept.samples == view.samples) return kept.id;
    kept.clear();
    kept.width = size.x;
    kept.height = size.y;
    kept.samples = view.samples;
    const Device::Id texture = is_window(view) ? 0 : keeper.drawn_texture(*view.texture());
    if (texture)
        device->fill_texture(texture, kept.width, kept.height, nullptr, view.texture()->sampling, view.texture()->edge);
    kept.id = device->make_target(texture, kept.width, kept.height, kept.samples);
    return kept.id;
}

// Into the view's own texture.
void Renderer::Inner::draw_aside(const View& view, WorldPass* world) {
    const Device::Id target = target_of(view, size_of(view));
    // Unless a colour is asked for, the picture starts out fully clear, so that what lies under
    // the view shows through.
    const bool clear = view.surroundings.background != Surroundings::Background::COLOUR;
    device->begin(target, view.width(), view.height(),
                  {true, true, clear ? Colour{0, 0, 0, 0} : view.surroundings.colour});
    if (world) {
        world->begin();
        world->draw_solid();
        world->draw_see_through();
        world->draw_over_all();
    }
    device->finish(target);
}

// What lies behind the world is painted where nothing solid hides it, if depth can tell.
void Renderer::Inner::draw_window(const std::vector<const FlatDrawing*>& behind, const glm::vec2& sharpness) {
    // Only for a window whose pass has gathered this frame. If the solid things leave depth, they
    // go first and the flat drawings behind are tested against it; otherwise those are painted
    // first and covered. What goes over all is left to the caller.
    WorldPass& world = *passes[0];
    const bool hides = world.leaves_depth();
    world.begin(true);
    if (hides) world.draw_solid();
    draw_flat(behind, DepthTest::NEARER, sharpness);
    if (!hides) world.draw_solid();
    world.draw_see_through();
}

void Renderer::draw(Scene& scene) {
    Inner& in = *_inner;
    in.device->draw_calls = 0;
    in.device->triangles = 0;
    in.looks.begin_frame();
    in.rows.clear();
    scene.count_order();

    // Views within others come first, so that these can show them. A picture that went with another device is taken
    // anew.
    in.due.clear();
    // A view is drawn if it is due, or if it was drawn before but has no picture on the present
    // device.
    for (View* view : scene.views())
        if (view->shown() && (view->due() || (view->drawn_count() > 0 && !in.has_picture_of(*view))))
            in.due.push_back(view);
    std::sort(in.due.begin(), in.due.end(), [](View* a, View* b) { return a->tree_order() > b->tree_order(); });

    View& window = scene.root();
    const glm::ivec2 size = size_of(window);
    // 1920 by 1080 with sharpness 1 and detail 0.5 gives 960 by 540. The factor is capped at 1,
    // and a side never falls below 1 pixel.
    const glm::ivec2 pixels =
        glm::max(glm::ivec2(glm::vec2(size) * std::min(window.sharpness * window.detail, 1.0f)), 1);
    // Passes are kept from frame to frame and added one at a time, so indices must come in rising
    // order. A view without a world still gets its pass, which keeps due[i] at passes[i + 1].
    const auto gather = [&](std::size_t i, const View& view, const glm::ivec2& to) {
        if (i >= in.passes.size()) in.passes.push_back(std::make_unique<WorldPass>(in.keeper, in.looks, in.rows));
        if (view.draws_world && view.camera()) in.passes[i]->gather(view, *view.camera(), to, scene.time());
    };
    gather(0, window, pixels);
    for (std::size_t i = 0; i < in.due.size(); ++i) gather(i + 1, *in.due[i], size_of(*in.due[i]));
    // The passes share these rows, so they are sent once, after the last gathering and before the
    // first drawing.
    in.rows.send();

    for (std::size_t i = 0; i < in.due.size(); ++i) {
        View& view = *in.due[i];
        WorldPass* const world = view.draws_world && view.camera() ? in.passes[i + 1].get() : nullptr;
        in.draw_aside(view, world);
        // A view whose pass is not whole is not told that it was drawn. One without a world has
        // nothing to wait for.
        if (!world || world->is_whole()) view.drawn();
    }
    // passes[0] exists even without a world but has then gathered nothing this frame, so its uses
    // below depend on this.
    const bool world = window.draws_world && window.camera();
    const bool layers = window.surroundings.background == Surroundings::Background::LAYERS;
    const Device::Clear clear{true, true, layers ? Colour{0, 0, 0, 1} : window.surroundings.colour.with_alpha(1)};
    static const std::vector<const FlatDrawing*> nothing;
    // The drawings below show with a LAYERS background, or where the window draws no world; behind
    // a world with another background there are none.
    const auto& behind = layers || !window.draws_world ? below : nothing;
    // The window smooths edges by itself where there is a graphics card, but never sieves.
    Device::Id aside = 0;
    const bool enlarges = pixels != size;
    const bool has_sieve = world && in.passes[0]->has_sieve();
    // The world goes into a target of its own when its size differs from the window's, when it has
    // a sieve, or when the processor draws and has to smooth edges.
    if (world && (enlarges || has_sieve || (in.device->uses_processor && window.samples > 0))) {
        aside = in.target_of(window, pixels);
        in.device->begin(aside, pixels.x, pixels.y, clear);
        in.draw_window(behind, glm::vec2(pixels) / glm::vec2(size));
        // What goes over all is drawn once: here at equal size, or further down when the picture
        // is enlarged or there is no target aside.
        if (!enlarges) in.passes[0]->draw_over_all();
        in.device->finish(aside);
    } else {
        // Lets go of a target left from frames that needed one.
        window.device.held.reset();
    }

    in.device->begin(0, size.x, size.y, clear);
    const WorldBlock about(window, size, scene.time());
    in.device->write_block(0, &about, sizeof about);  // flat shaders see the time too
    if (aside)
        in.device->show(aside, has_sieve);
    else if (world)
        in.draw_window(behind, {1, 1});
    else
        in.draw_flat(behind, DepthTest::OFF, {1, 1});
    if (world && (enlarges || !aside)) in.passes[0]->draw_over_all();  // letters keep all of their pixels
    in.draw_flat(above, DepthTest::OFF, {1, 1});
    in.device->finish(0);
    window.drawn();
    in.counts = {in.device->draw_calls, world ? in.passes[0]->seen() : 0, in.device->triangles};
}

void Renderer::Inner::draw_flat(const std::vector<const FlatDrawing*>& drawings, DepthTest depth_test,
                                const glm::vec2& sharpness) {
    if (drawings.empty()) return;
    if (!flat) flat = keeper.begin_program("flat", ShaderSource::flat());
    // Without the flat program nothing is drawn, not even runs with a material of their own.
    if (!keeper.is_ready(*flat)) return;
    // Holds for all runs: a material changes the program, flags and values here, but its own state
    // is not used.
    device->set_state({Blending::ALPHA, Faces::BOTH, depth_test, false, false, true, {}});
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
        // Corners and indices go to the device only when the drawing has changed since they were
        // last sent.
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
                // A run whose material has no program, or one that is not ready, is left out; the
                // others are still drawn.
                if (!look.program || !keeper.is_ready(*look.program)) continue;
                program = look.program;
                flags |= look.flags;
                looks.put_on(look, *look.program, nullptr);
            } else {
                device->use_program(program->id);
            }
            // Comes after put_on(), so the run's own texture, or white, is what stays on this
            // unit. A unit of 0 counts as having no picture.
            if (program->picture_unit)
                device->bind_texture(program->picture_unit,
                                     keeper.picture(run.texture ? *run.texture : *Texture::white()));
            // Must follow put_on(), which may set this uniform from the material's values, or to 0
            // when they lack it.
            for (const Device::Uniform& uniform : program->uniforms)
                if (uniform.name == "CANVAS") device->set_uniform(uniform, &drawing->size.x, 1);
            const float draw[4] = {0, 0, 0, static_cast<float>(flags)};
            device->set_uniform(program->draw, draw, 1);
            device->set_clip(scaled(run.clip, sharpness));
            device->draw(kept.id, run.first, run.count, 1);
        }
    }
    // Takes away the last run's clip, which would otherwise cut what is drawn next.
    device->set_clip({});
}

// The window is read from target 0 and made opaque. Another view needs a picture on the present
// device, else the result is empty.
Picture Renderer::read(const View& view) {
    const bool window = is_window(view);
    const auto* const kept = static_cast<const KeptTarget*>(view.device.held.get());
    if (!window && !_inner->has_picture_of(view)) return {};
    std::vector<std::uint8_t> bytes = _inner->device->read(window ? 0 : kept->id, view.width(), view.height());
    for (std::size_t i = 0; i < bytes.size(); i += 4) {
        const unsigned alpha = window ? 255 : bytes[i + 3];
        bytes[i + 3] = static_cast<std::uint8_t>(alpha);
        // Divides the colours by alpha again, rounded to nearest: 64 at alpha 128 gives (64 * 255
        // + 64) / 128 = 128. Alpha 0 is skipped, as it cannot be divided by, and 255 would change
        // nothing. The cap catches colours greater than their alpha.
        for (std::size_t c = i; alpha > 0 && alpha < 255 && c < i + 3; ++c)
            bytes[c] = static_cast<std::uint8_t>(std::min((bytes[c] * 255 + alpha / 2) / alpha, 255u));
    }
    return Picture::from_bytes(view.width(), view.height(), std::move(bytes)).value_or(Picture());
}

void Renderer::warm_up(const Material& material) { _inner->looks.of(material); }
bool Renderer::uses_processor() const { return _inner->device->uses_processor; }
// The result is dropped: the call is made to have the mesh on the device before a frame needs it.
void Renderer::warm_up(const Mesh& mesh) { _inner->keeper.mesh(mesh); }
