// A graphics device that draws nothing, and forgets what it is given.
#include "render/device.h"

namespace {

// Lets code that uses a device run without a graphics card: ids are handed out and draws are
// counted, but nothing is stored.
class IdleDevice final : public Device {
public:
    // Ids start at 1, since the Keeper takes 0 for something not yet made. One counter serves
    // programs, textures, geometry and targets, so no two share an id.
    Id begin_program(const std::string&, const std::string&) override { return ++_last; }
    bool finish_program(Id, const std::string&) override { return true; }
    std::vector<Uniform> uniforms(Id) override {
        // With these names the Keeper fills in a program's draw and picture_unit, just as it would
        // after a real shader.
        return {{"DRAW", Uniform::WHOLE4, 1, 0}, {"ROWS", Uniform::SAMPLER, 1, 1}, {"PICTURE", Uniform::SAMPLER, 1, 2}};
    }
    void use_program(Id) override {}
    void set_uniform(const Uniform&, const float*, int) override {}
    void free_program(Id) override {}

    Id make_texture() override { return ++_last; }
    void fill_texture(Id, int, int, const void*, Texture::Sampling, Texture::Edge) override {}
    void fill_numbers(Id, int, int, const float*) override {}
    void change_texture(Id, const PixelRect&, const void*, bool) override {}
    void change_numbers(Id, const PixelRect&, const float*) override {}
    void bind_texture(int, Id) override {}
    void free_texture(Id) override {}

    Id make_geometry(const std::vector<Attribute>&, int) override { return ++_last; }
    void fill_geometry(Id, const void*, std::size_t, const std::uint32_t*, std::size_t, bool) override {}
    void free_geometry(Id) override {}
    void write_block(int, const void*, std::size_t) override {}

    Id make_target(Id, int, int, int) override { return ++_last; }
    void begin(Id, int, int, const Clear&) override {}
    void finish(Id) override {}
    void show(Id, bool) override {}
    std::vector<std::uint8_t> read(Id, int width, int height) override {
        // Clear black of the right size: 2 by 3 pixels give 24 zero bytes.
        return std::vector<std::uint8_t>(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4);
    }
    void free_target(Id) override {}

    void set_state(const State&) override {}
    void set_clip(const PixelRect&) override {}
    void draw(Id, std::uint32_t, std::uint32_t count, std::uint32_t copies) override {
        ++draw_calls;
        // Counts as the GL device does, so the sums can be compared.
        triangles += std::uint64_t{count} / 3 * copies;
    }

private:
    Id _last = 0;
};

}  // namespace

std::unique_ptr<Device> Device::open_nothing() { return std::make_unique<IdleDevice>(); }
