// What lies on the graphics device for textures, meshes and shaders. It goes with them, or with the device.
#pragma once

#include <memory>
#include <vector>

#include "render/device.h"
#include "scene/mesh.h"
#include "shader_source.h"

// Of one device; after another one came, it is made anew.
struct OnThisDevice : OnDevice {
    explicit OnThisDevice(const std::shared_ptr<Device>& device) : _device(device), _at(device.get()) {}
    bool is_on(const std::shared_ptr<Device>& device) const { return _at == device.get() && !_device.expired(); }

protected:
    std::weak_ptr<Device> _device;

private:
    const Device* _at;
};

struct KeptTexture final : OnThisDevice {
    using OnThisDevice::OnThisDevice;
    ~KeptTexture() override;
    struct Upload {
        Device::Id id = 0;
        std::uint32_t version = 0;
        Texture::Sampling sampling{};
        Texture::Edge edge{};
    };
    Upload numbers;  // as they are
    Upload picture;  // with colours multiplied by their alpha, so that clear pixels lend none to their neighbours
};

struct KeptGeometry {
    Device::Id id = 0;
    std::uint32_t count = 0;
    int bones_each = 0;
    int width = 0;  // of the mesh: from 0 to 15, each twice the one before
};

struct KeptMesh final : OnThisDevice {
    using OnThisDevice::OnThisDevice;
    ~KeptMesh() override { clear(); }
    void clear();
    std::vector<KeptGeometry> surfaces;
    std::uint32_t version = 0;
};

struct KeptProgram final : OnThisDevice {
    using OnThisDevice::OnThisDevice;
    ~KeptProgram() override;
    std::string name;
    ShaderSource::Text text;
    std::shared_ptr<KeptProgram> sieved;
    Device::Id id = 0;  // 0 for one that did not compile: what wears it is not drawn
    bool finished = false;
    Device::Uniform draw{};                 // of the frame itself
    std::vector<Device::Uniform> uniforms;  // of the material
    int picture_unit = 0, glow_unit = 0;    // of the ready-made materials
    std::uint32_t holds = 0;                // the look whose values were set last
    std::uint32_t holds_version = 0;
    std::uint32_t holds_shared = 0;
};

// Brings things to the device when they are first needed, and again when they have changed.
class Keeper {
public:
    explicit Keeper(std::shared_ptr<Device> device) : device(std::move(device)) {}

    Device::Id texture(const Texture& texture);        // for shaders that read what it holds
    Device::Id picture(const Texture& texture);        // for PICTURE
    Device::Id drawn_texture(const Texture& texture);  // to draw into
    const KeptMesh& mesh(const Mesh& mesh);
    KeptProgram& program(const Shader& shader);
    std::shared_ptr<KeptProgram> begin_program(const std::string& name, ShaderSource::Text text);
    KeptProgram& sieved(KeptProgram& program);
    // Whether it can be drawn with. It waits for the program, so ask when all that are needed have begun.
    bool is_ready(KeptProgram& program);
    bool is_built(const KeptProgram& program) const;  // so that nobody would wait

    const std::shared_ptr<Device> device;

private:
    Device::Id _texture(const Texture& texture, KeptTexture::Upload KeptTexture::* which);
    void _finish(KeptProgram& program);
    KeptGeometry _upload(const Surface& surface);

    std::vector<std::uint8_t> _corners;  // scratch, as are these
    std::vector<std::uint8_t> _pixels;
    std::vector<std::uint32_t> _indices;
};

// The slot's content, made when it is missing or belongs to another device.
template <class T>
T& kept_in(OnDevice::Slot& slot, const std::shared_ptr<Device>& device) {
    T* there = static_cast<T*>(slot.held.get());
    if (!there || !there->is_on(device)) {
        slot.held = std::make_shared<T>(device);
        there = static_cast<T*>(slot.held.get());
    }
    return *there;
}
