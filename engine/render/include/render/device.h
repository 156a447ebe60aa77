// The graphics device, as the renderer needs it: OpenGL ES 3.0 and WebGL 2, or one that draws nothing.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "scene/material.h"
#include "scene/texture.h"

class Device {
public:
    using Id = std::uint32_t;  // 0 is none

    struct Uniform {
        enum Type { NUMBER, WHOLE, WHOLE4, VEC2, VEC3, VEC4, MAT4, SAMPLER, OTHER };
        std::string name;
        Type type;
        int count;
        int place;
    };
    struct Attribute {
        enum Type { FLOATS, BYTES, SHORTS };  // bytes from 0 to 1, shorts as whole numbers
        int place;
        int size;
        Type type;
        int offset;
    };
    struct State {
        Blending blending = Blending::SOLID;
        Faces faces = Faces::FRONT;
        DepthTest depth_test = DepthTest::NEARER;
        bool depth_write = true;
        bool mirrored = false;       // fronts run the other way
        bool premultiplied = false;  // of what comes from the shader
        Stencil stencil;
        bool colour_write = true;
    };
    struct Clear {
        bool colour = true;
        bool depth = true;
        Colour to{0, 0, 0, 0};
    };

    static std::unique_ptr<Device> open_gl();       // on the thread's current context
    static std::unique_ptr<Device> open_nothing();  // for measuring and tests

    virtual ~Device() = default;

    // It compiles while others are begun. Asking for the result waits for it: false, with the reasons in the log, when
    // it does not compile.
    virtual Id begin_program(const std::string& vertex, const std::string& fragment) = 0;
    virtual bool finish_program(Id program, const std::string& name) = 0;
    virtual std::vector<Uniform> uniforms(Id program) = 0;
    virtual void use_program(Id program) = 0;
    virtual void set_uniform(const Uniform& uniform, const float* numbers, int count) = 0;  // of the program in use
    virtual void free_program(Id program) = 0;

    virtual Id make_texture() = 0;
    virtual void fill_texture(Id texture, int width, int height, const void* bytes, Texture::Sampling sampling,
                              Texture::Edge edge) = 0;
    virtual void fill_numbers(Id texture, int width, int height, const float* numbers) = 0;  // four floats a texel
    virtual void change_texture(Id texture, const PixelRect& where, const void* bytes, bool mipmapped) = 0;
    virtual void change_numbers(Id texture, const PixelRect& where, const float* numbers) = 0;
    virtual void bind_texture(int unit, Id texture) = 0;
    virtual void free_texture(Id texture) = 0;

    virtual Id make_geometry(const std::vector<Attribute>& attributes, int stride) = 0;
    virtual void fill_geometry(Id geometry, const void* corners, std::size_t bytes, const std::uint32_t* indices,
                               std::size_t count, bool often) = 0;
    virtual void free_geometry(Id geometry) = 0;

    virtual void write_block(int binding, const void* bytes, std::size_t size) = 0;

    // Off-screen pictures. `finish` puts the smoothed result, right side up, into the target's texture. It ends the
    // window's picture too. `show` lays a target without a texture over all of the window, which has begun.
    // A sieve, which has no alpha there, becomes a veil.
    virtual Id make_target(Id texture, int width, int height, int samples) = 0;
    virtual void begin(Id target, int width, int height, const Clear& clear) = 0;  // target 0 is the window
    virtual void finish(Id target) = 0;
    virtual void show(Id target, bool has_sieve) = 0;
    virtual std::vector<std::uint8_t> read(Id target, int width, int height) = 0;  // the top row first
    virtual void free_target(Id target) = 0;

    virtual void set_state(const State& state) = 0;
    virtual void set_clip(const PixelRect& clip) = 0;  // empty: none
    virtual void draw(Id geometry, std::uint32_t first, std::uint32_t count, std::uint32_t copies) = 0;

    bool uses_processor = false;  // where a graphics card should be
    int draw_calls = 0;           // since somebody set it to 0, as are these
    std::uint64_t triangles = 0;
};
