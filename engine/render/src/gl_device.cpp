// The graphics device over OpenGL ES 3.0, which is WebGL 2 in the browser.
#include <GLES3/gl3.h>

#include <algorithm>
#include <cstring>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "core/log.h"
#include "core/text.h"
#include "program_watch.h"
#include "render/device.h"
#include "render/graphics_card.h"

namespace {

// GL takes a mipmap filter only for shrinking, so a mipmapped texture grows with plain GL_LINEAR.
GLenum filter_of(Texture::Sampling sampling, bool shrinks) {
    if (sampling == Texture::Sampling::NEAREST) return GL_NEAREST;
    return shrinks && sampling == Texture::Sampling::MIPMAPPED ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR;
}

// Copies a whole picture: into a texture it is turned over, as pictures lie there.
constexpr const char* COPY_VERTEX = R"(#version 300 es
uniform int TURNS;
out highp vec2 uv;
void main() {
    vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    uv = TURNS == 1 ? vec2(corner.x, 1.0 - corner.y) : corner;
    gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0);
}
)";
// Has no version line, as _begin_copier puts that in front, with VEILS defined or not. veil()
// reads at the four corners of a pixel, where the linear filter mixes four pixels each time.
// Copied pixel for pixel, a pixel thus counts 1/4, its direct neighbours 1/8 each and the diagonal
// ones 1/16 each. The mix replaces the colour only where its alpha is below 0.99, and is made
// opaque.
constexpr std::string_view COPY_HEAD = R"(
precision highp float;
in vec2 uv;
uniform sampler2D DRAWN;
out vec4 colour;
// What a sieve lets through and what it holds back run into each other.
void veil() {
#ifdef VEILS
    vec2 near = 0.5 / vec2(textureSize(DRAWN, 0)), across = vec2(near.x, -near.y);
    vec4 mixed = 0.25 * (texture(DRAWN, uv + near) + texture(DRAWN, uv - near) + texture(DRAWN, uv + across) +
                         texture(DRAWN, uv - across));
    if (mixed.a < 0.99) colour = vec4(mixed.rgb, 1.0);
#endif
}
)";
// Without VEILS the function veil() is empty, and this is a plain copy.
constexpr std::string_view COPY_FRAGMENT = R"(
void main() {
    colour = texture(DRAWN, uv);
    veil();
}
)";
// FXAA: along an edge, the colours of its two sides run into each other.
constexpr std::string_view SMOOTH_FRAGMENT = R"(
float light(vec4 of) { return dot(of.rgb, vec3(0.3, 0.6, 0.1)); }
void main() {
    ivec2 size = textureSize(DRAWN, 0), at = ivec2(uv * vec2(size)), low = max(at - 1, 0), high = min(at + 1, size - 1);
    colour = texture(DRAWN, uv);
    float own = light(colour);
    vec4 around = vec4(light(texelFetch(DRAWN, low, 0)), light(texelFetch(DRAWN, ivec2(high.x, low.y), 0)),
                       light(texelFetch(DRAWN, ivec2(low.x, high.y), 0)), light(texelFetch(DRAWN, high, 0)));
    float darkest = min(min(around.x, around.y), min(around.z, around.w));
    float lightest = max(max(around.x, around.y), max(around.z, around.w));
    bool is_line = own > lightest + 0.02 || own < darkest - 0.02;  // as in letters, which would be blurred
    darkest = min(darkest, own);
    lightest = max(lightest, own);
    vec2 along = vec2(around.z + around.w - around.x - around.y, around.x + around.z - around.y - around.w);
    float least = min(abs(along.x), abs(along.y)) + max(0.03 * dot(around, vec4(1.0)), 0.008);
    along = clamp(along / least, -8.0, 8.0) / vec2(size);
    // A loop ends where no point needs it, while a processor would run both sides of a branch.
    int steps = is_line || lightest - darkest < max(0.08, 0.2 * lightest) ? 0 : 4;
    vec4 near = vec4(0.0), wide = vec4(0.0);
    for (int i = 0; i < steps; ++i) {
        vec4 there = texture(DRAWN, uv + along * (float(i) / 3.0 - 0.5));
        wide += 0.25 * there;
        near += i == 1 || i == 2 ? 0.5 * there : vec4(0.0);
    }
    float seen = light(wide);
    if (steps > 0) colour = seen < darkest || seen > lightest ? near : wide;
    veil();
}
)";

// Compares whole names one at a time, so a longer name that merely contains the wanted one does
// not count.
bool has_extension(std::string_view wanted) {
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLint i = 0; i < count; ++i)
        if (reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, static_cast<GLuint>(i))) == wanted) return true;
    return false;
}

// Remembers what is bound and set in GL, in _program, _array, _bound, _unit and _state, and leaves
// out calls that would change nothing. This holds only while each change of these goes through the
// methods here: a direct GL call would leave the memory wrong, and a later call would then be
// skipped.
class GlDevice final : public Device, public ProgramWatch {
public:
    GlDevice() {
        glFrontFace(GL_CW);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        // This value belongs to the context and not to a vertex array, so it holds for each
        // geometry that enables no array at place 2.
        glVertexAttrib4f(2, 1, 1, 1, 1);  // a missing colour is white
        glGetIntegerv(GL_MAX_SAMPLES, &_most_samples);
        // Must be known before the copiers are begun, as it decides whether the smoothing one is
        // wanted.
        uses_processor = draws_by_processor();
        _tells_when_built = has_extension("GL_KHR_parallel_shader_compile");
        // Has no attributes: the copy shader works out its corners from gl_VertexID alone.
        glGenVertexArrays(1, &_bare);
        // The copiers are only begun here, so that opening the device need not wait for them. They
        // never go through finish_program, and their shaders stay in _programs until the end.
        _copy = _begin_copier(COPY_FRAGMENT);
        if (uses_processor) _smooth = _begin_copier(SMOOTH_FRAGMENT);
    }

    ~GlDevice() override {
        for (const auto& [id, geometry] : _geometries) _free(geometry);
        for (const auto& [id, target] : _targets) _free(target);
        // Finished programs are still listed, with no shaders left, so this deletes them as well.
        for (const auto& [program, shaders] : _programs) _delete(program, shaders);
        glDeleteVertexArrays(1, &_bare);
        glDeleteBuffers(static_cast<GLsizei>(_blocks.size()), _blocks.data());
    }

    // --- Programs ---

    Id begin_program(const std::string& vertex, const std::string& fragment) override {
        const GLuint program = glCreateProgram();
        // The list is made with the program, as finish_program looks it up with at(), which throws
        // for an id it does not know.
        std::vector<GLuint>& shaders = _programs[program];
        for (const auto& [kind, text] : {std::pair{GL_VERTEX_SHADER, &vertex}, {GL_FRAGMENT_SHADER, &fragment}}) {
            const GLuint shader = glCreateShader(static_cast<GLenum>(kind));
            const char* const source = text->c_str();
            // GL copies the text here, so the pointer need not outlive the call.
            glShaderSource(shader, 1, &source, nullptr);
            glCompileShader(shader);
            glAttachShader(program, shader);
            shaders.push_back(shader);
        }
        // Neither compiling nor linking is asked about here, because the answer would make this
        // thread wait. Several programs can so be begun one after another and be built side by
        // side, where the driver can do that.
        glLinkProgram(program);
        return program;
    }

    bool is_built(Id program) const override {
        constexpr GLenum COMPLETION_STATUS = 0x91B1;
        GLint built = GL_TRUE;
        // Without the extension there is no way to ask without waiting, so the program counts as
        // built and finish_program does the waiting.
        if (_tells_when_built) glGetProgramiv(program, COMPLETION_STATUS, &built);
        return built != GL_FALSE;
    }

    bool finish_program(Id program, const std::string& name) override {
        GLint linked = 0;
        // Waits until the driver has linked the program, unless is_built has already said so.
        glGetProgramiv(program, GL_LINK_STATUS, &linked);
        // Takes the shaders out but leaves the entry, by which free_program and the destructor
        // find the program. After a failure the program itself still exists, and the caller has to
        // free it.
        const std::vector<GLuint> shaders = std::exchange(_programs.at(program), {});
        if (!linked && glIsProgram(program)) {  // else a browser has just taken the graphics context away
            Log::error("shader %s does not compile:", name);
            for (const std::string& reason : Text::split(_why_not_built(program, shaders), "\n"))
                if (!reason.empty()) Log::error("  %s", reason);
        }
        for (const GLuint shader : shaders) glDeleteShader(shader);  // no earlier: a browser would tell nothing of them
        if (!linked) return false;
        const GLuint world = glGetUniformBlockIndex(program, "World");
        // Ties the block to binding 0, so it reads what write_block(0, ...) wrote last. A program
        // without such a block is left as it is.
        if (world != GL_INVALID_INDEX) glUniformBlockBinding(program, world, 0);
        return true;
    }

    std::vector<Uniform> uniforms(Id program) override {
        std::vector<Uniform> all;
        GLint count = 0;
        glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
        for (GLint i = 0; i < count; ++i) {
            char name[256] = "";
            GLint size = 0;
            GLenum type = 0;
            glGetActiveUniform(program, static_cast<GLuint>(i), sizeof name, nullptr, &size, &type, name);
            const GLint place = glGetUniformLocation(program, name);
            if (place < 0) continue;  // within a block
            // GL calls an array by its first element: four numbers named A come as "A[0]" with
            // size 4, and are listed as "A" with size 4.
            if (char* const bracket = std::strchr(name, '[')) *bracket = 0;
            all.push_back({name, _type_of(type), size, place});
        }
        return all;
    }

    void use_program(Id program) override {
        // Relies on free_program resetting _program, since GL may give the number of a deleted
        // program to a new one.
        if (program == _program) return;
        glUseProgram(program);
        _program = program;
    }

    // Sets the program in use, so use_program must come first. For the float types count is the
    // number of elements, not of floats: two VEC3 take six numbers.
    void set_uniform(const Uniform& uniform, const float* numbers, int count) override {
        switch (uniform.type) {
            case Uniform::NUMBER:
                return glUniform1fv(uniform.place, count, numbers);
            case Uniform::VEC2:
                return glUniform2fv(uniform.place, count, numbers);
            case Uniform::VEC3:
                return glUniform3fv(uniform.place, count, numbers);
            case Uniform::VEC4:
                return glUniform4fv(uniform.place, count, numbers);
            case Uniform::MAT4:
                return glUniformMatrix4fv(uniform.place, count, GL_FALSE, numbers);
            case Uniform::WHOLE4:
                // Whole numbers come as floats too, which are exact up to 16777216. Only one
                // element is set here, whatever count says.
                return glUniform4i(uniform.place, static_cast<GLint>(numbers[0]), static_cast<GLint>(numbers[1]),
                                   static_cast<GLint>(numbers[2]), static_cast<GLint>(numbers[3]));
            case Uniform::WHOLE:
            case Uniform::SAMPLER:
                return glUniform1i(uniform.place, static_cast<GLint>(numbers[0]));
            // Types that _type_of does not know are left at the value they have.
            case Uniform::OTHER:
                return;
        }
    }

    void free_program(Id program) override {
        // An id that is not listed, or was freed before, changes nothing.
        const auto kept = _programs.extract(program);
        if (kept.empty()) return;
        // GL keeps a deleted program alive while it is in use, so it is let go first. This also
        // keeps _program from matching a new program with the same number.
        if (_program == program) use_program(0);
        _delete(program, kept.mapped());
    }

    // --- Textures ---

    Id make_texture() override {
        GLuint texture = 0;
        glGenTextures(1, &texture);
        return texture;
    }

    void fill_texture(Id texture, int width, int height, const void* bytes, Texture::Sampling sampling,
                      Texture::Edge edge) override {
        // Changes go through the last unit, so the textures bound for drawing on the others stay
        // where they are.
        _bind_for_change(texture);
        // Null bytes only reserve the room, as make_target does for a picture still to be drawn.
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, bytes);
        const GLint wrap = edge == Texture::Edge::REPEAT ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        _set_parameters(static_cast<GLint>(filter_of(sampling, true)), static_cast<GLint>(filter_of(sampling, false)),
                        wrap);
        // Comes after the first level is filled, from which GL works out the smaller ones.
        if (sampling == Texture::Sampling::MIPMAPPED) glGenerateMipmap(GL_TEXTURE_2D);
    }

    void fill_numbers(Id texture, int width, int height, const float* numbers) override {
        _bind_for_change(texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, width, height, 0, GL_RGBA, GL_FLOAT, numbers);
        // OpenGL ES 3.0 does not promise linear filtering for 32-bit floats, and these are numbers
        // to be read one by one.
        _set_parameters(GL_NEAREST, GL_NEAREST, GL_CLAMP_TO_EDGE);
    }

    void change_texture(Id texture, const PixelRect& where, const void* bytes, bool mipmapped) override {
        _bind_for_change(texture);
        // The bytes hold only the changed part, row after row without gaps, and not the whole
        // picture.
        glTexSubImage2D(GL_TEXTURE_2D, 0, where.x, where.y, where.width, where.height, GL_RGBA, GL_UNSIGNED_BYTE,
                        bytes);
        // The smaller levels are made from the first, so they would keep the old picture without
        // this.
        if (mipmapped) glGenerateMipmap(GL_TEXTURE_2D);
    }

    void change_numbers(Id texture, const PixelRect& where, const float* numbers) override {
        _bind_for_change(texture);
        glTexSubImage2D(GL_TEXTURE_2D, 0, where.x, where.y, where.width, where.height, GL_RGBA, GL_FLOAT, numbers);
    }

    void bind_texture(int unit, Id texture) override {
        // The unit has to be below UNITS, as it is the place in _bound.
        if (_bound[unit] == texture) return;
        _activate(unit);
        glBindTexture(GL_TEXTURE_2D, texture);
        _bound[unit] = texture;
    }

    void free_texture(Id texture) override {
        // GL unbinds a deleted texture by itself, and _bound has to follow. Otherwise a new
        // texture with the same number would seem to be bound already.
        for (Id& bound : _bound)
            if (bound == texture) bound = 0;
        glDeleteTextures(1, &texture);
    }

    // --- Geometry ---

    Id make_geometry(const std::vector<Attribute>& attributes, int stride) override {
        Geometry made;
        glGenVertexArrays(1, &made.array);
        glGenBuffers(1, &made.corners);
        glGenBuffers(1, &made.indices);
        _bind_array(made.array);
        glBindBuffer(GL_ARRAY_BUFFER, made.corners);
        // This binding is stored in the vertex array, so fill_geometry gets the right index buffer
        // by binding the array alone. The binding of GL_ARRAY_BUFFER is not stored there.
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, made.indices);
        for (const Attribute& attribute : attributes) {
            const auto place = static_cast<GLuint>(attribute.place);
            const GLenum type = attribute.type == Attribute::FLOATS  ? GL_FLOAT
                                : attribute.type == Attribute::BYTES ? GL_UNSIGNED_BYTE
                                                                     : GL_UNSIGNED_SHORT;
            glEnableVertexAttribArray(place);
            // Takes down the corner buffer bound at this moment, so that has to be bound before.
            // Bytes are scaled, 255 becoming 1.0, while shorts arrive as they are, 3 becoming 3.0.
            glVertexAttribPointer(place, attribute.size, type, attribute.type == Attribute::BYTES, stride,
                                  reinterpret_cast<const void*>(static_cast<std::intptr_t>(attribute.offset)));
        }
        _geometries.emplace(made.array, made);
        return made.array;
    }

    void fill_geometry(Id geometry, const void* corners, std::size_t bytes, const std::uint32_t* indices,
                       std::size_t count, bool often) override {
        const Geometry& to = _geometries.at(geometry);
        const GLenum use = often ? GL_STREAM_DRAW : GL_STATIC_DRAW;
        // Has to come before the indices are filled, or they would go to the buffer of whichever
        // array was bound.
        _bind_array(to.array);
        glBindBuffer(GL_ARRAY_BUFFER, to.corners);
        // Both buffers are replaced whole, so the new sizes need not match the old ones.
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(bytes), corners, use);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(count * sizeof *indices), indices, use);
    }

    void free_geometry(Id geometry) override {
        const auto found = _geometries.find(geometry);
        if (found == _geometries.end()) return;
        // The deleted array must not stay in _array, or a new one with the same number would not
        // be bound.
        if (_array == geometry) _bind_array(0);
        _free(found->second);
        _geometries.erase(found);
    }

    void write_block(int binding, const void* bytes, std::size_t size) override {
        const auto place = static_cast<std::size_t>(binding);
        // Places that are skipped hold 0: a first write to binding 3 makes four places but one
        // buffer. glDeleteBuffers ignores the zeros.
        if (place >= _blocks.size()) _blocks.resize(place + 1);
        if (!_blocks[place]) glGenBuffers(1, &_blocks[place]);
        glBindBuffer(GL_UNIFORM_BUFFER, _blocks[place]);
        // Gives the buffer new storage each time, so draws already sent can go on reading the old
        // numbers.
        glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(size), bytes, GL_STREAM_DRAW);
        glBindBufferBase(GL_UNIFORM_BUFFER, static_cast<GLuint>(binding), _blocks[place]);
    }

    // --- Targets ---

    // What is drawn comes to lie in `drawn`, and is copied from there. Several samples of each pixel smooth the edges.
    // For a whole window, a processor would need twice the time, so there they are smoothed as it is copied.
    Id make_target(Id texture, int width, int height, int samples) override {
        Target made;
        made.width = width;
        made.height = height;
        const bool smooths_copy = samples > 0 && uses_processor && !texture;
        // Asking for 8 samples where the card has at most 4 gives 4. A copy that smooths needs
        // none.
        made.samples = smooths_copy ? 0 : std::min(samples, _most_samples);
        made.copy = smooths_copy ? _smooth : _copy;
        glGenTextures(1, &made.drawn);
        fill_texture(made.drawn, width, height, nullptr, Texture::Sampling::LINEAR, Texture::Edge::CLAMP);
        glGenRenderbuffers(2, made.buffers);
        // Without a texture frames[2] stays 0, which tells finish() that there is nothing to copy
        // into.
        glGenFramebuffers(texture ? 3 : 2, made.frames);
        glBindRenderbuffer(GL_RENDERBUFFER, made.buffers[1]);
        // Depth and colour must have the same number of samples, or the frame is incomplete. With
        // 0 samples this is ordinary storage.
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, made.samples, GL_DEPTH24_STENCIL8, width, height);
        glBindFramebuffer(GL_FRAMEBUFFER, made.frames[0]);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, made.buffers[1]);
        if (made.samples > 0) {
            glBindRenderbuffer(GL_RENDERBUFFER, made.buffers[0]);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, made.samples, GL_RGBA8, width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, made.buffers[0]);
            glBindFramebuffer(GL_FRAMEBUFFER, made.frames[1]);
        }
        // Goes to the frame bound last: frames[1] with several samples, else frames[0], which is
        // then drawn into directly.
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, made.drawn, 0);
        if (texture) {
            glBindFramebuffer(GL_FRAMEBUFFER, made.frames[2]);
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
        }
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        _targets.emplace(made.frames[0], made);
        return made.frames[0];
    }

    void begin(Id target, int width, int height, const Clear& clear) override {
        glBindFramebuffer(GL_FRAMEBUFFER, target);
        glViewport(0, 0, width, height);
        // Kept for set_clip, which has to count rows from the other end.
        _height = height;
        // Clearing obeys the scissor and the write masks, so clip and state are reset before
        // glClear. The state that a caller wants has to be set after begin().
        set_clip({});
        set_state({});
        GLbitfield what = 0;
        if (clear.colour) {
            // The target holds colours multiplied by their alpha: 1, 0.5, 0 at alpha 0.5 is
            // cleared to 0.5, 0.25, 0 and 0.5.
            glClearColor(clear.to.r * clear.to.a, clear.to.g * clear.to.a, clear.to.b * clear.to.a, clear.to.a);
            what |= GL_COLOR_BUFFER_BIT;
        }
        if (clear.depth) what |= GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT;
        if (what) glClear(what);
    }

    void finish(Id target) override {
        // Cards that draw in tiles write back only what is still needed.
        if (target == 0) {
            // The window's own buffers go by these names, while those of other frames are named as
            // attachments.
            constexpr GLenum DONE[] = {GL_DEPTH, GL_STENCIL};
            glInvalidateFramebuffer(GL_FRAMEBUFFER, 2, DONE);
            return;
        }
        const Target& of = _targets.at(target);
        set_state({Blending::SOLID, Faces::BOTH, DepthTest::OFF, false, false, false, {}});
        // The blit below is cut off by the scissor as well, so the last clip must not stay on.
        set_clip({});
        constexpr GLenum DONE[] = {GL_DEPTH_STENCIL_ATTACHMENT, GL_COLOR_ATTACHMENT0};
        if (of.samples > 0) {
            glBindFramebuffer(GL_DRAW_FRAMEBUFFER, of.frames[1]);
            // Averages the samples of each pixel into `drawn`. It reads from frames[0], which
            // begin() bound for reading and drawing alike, while the line before changed only the
            // drawing side. So finish() must follow the begin() of the same target. The sizes have
            // to be equal when samples are resolved.
            glBlitFramebuffer(0, 0, of.width, of.height, 0, 0, of.width, of.height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        }
        // With several samples the colours have been copied out and can go too. Without them the
        // colour attachment is `drawn` itself, so only the first entry, depth and stencil, is
        // dropped.
        glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, of.samples > 0 ? 2 : 1, DONE);
        if (of.frames[2]) _copy_to(of.frames[2], of, true, false);
    }

    // Copies to the window what finish() has left in `drawn`. Viewport and clip are not set here
    // but stay as the calls before left them.
    void show(Id target, bool has_sieve) override {
        set_state({Blending::SOLID, Faces::BOTH, DepthTest::OFF, false, false, false, {}});
        _copy_to(0, _targets.at(target), false, has_sieve);
    }

    std::vector<std::uint8_t> read(Id target, int width, int height) override {
        // An id that is no target, such as 0, stands for the window. A target is read through
        // frames[2], so it must have been made with a texture.
        const auto found = _targets.find(target);
        const bool window = found == _targets.end();
        glBindFramebuffer(GL_FRAMEBUFFER, window ? 0 : found->second.frames[2]);
        std::vector<std::uint8_t> bytes(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4);
        glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bytes.data());
        // A target's texture was already turned over by finish(), while the window still has its
        // lowest row first.
        if (!window) return bytes;
        const std::ptrdiff_t row = static_cast<std::ptrdiff_t>(width) * 4;
        // Swaps rows from both ends: of 5 rows, 0 changes with 4 and 1 with 3, and the middle one
        // stays.
        for (int y = 0; y < height / 2; ++y)
            std::swap_ranges(bytes.begin() + row * y, bytes.begin() + row * (y + 1),
                             bytes.begin() + row * (height - 1 - y));
        return bytes;
    }

    void free_target(Id target) override {
        const auto found = _targets.find(target);
        if (found == _targets.end()) return;
        _free(found->second);
        _targets.erase(found);
    }

    // --- Drawing ---

    void set_state(const State& state) override {
        // Null before the first call, so that everything is set once whatever GL started with.
        // Later only what differs is sent.
        const State* const was = _state ? &*_state : nullptr;
        if (!was || was->blending != state.blending || was->premultiplied != state.premultiplied)
            _set_blending(state.blending, state.premultiplied);
        if (!was || was->faces != state.faces) {
            _switch(GL_CULL_FACE, state.faces != Faces::BOTH);
            // GL is told which side to leave out: to see the back, the front is culled. For BOTH
            // culling is off and this has no effect.
            glCullFace(state.faces == Faces::BACK ? GL_FRONT : GL_BACK);
        }
        // A mirrored shape has its corners the other way round, so the winding that counts as
        // front changes too.
        if (!was || was->mirrored != state.mirrored) glFrontFace(state.mirrored ? GL_CCW : GL_CW);
        if (!was || was->depth_test != state.depth_test) {
            // Without a test nothing is written either, so the test stays on.
            glEnable(GL_DEPTH_TEST);
            // NEARER lets equal depths through, so the same surface can be drawn again over
            // itself. The last case draws only where something nearer is already there.
            glDepthFunc(state.depth_test == DepthTest::OFF      ? GL_ALWAYS
                        : state.depth_test == DepthTest::NEARER ? GL_LEQUAL
                                                                : GL_GREATER);
        }
        if (!was || was->depth_write != state.depth_write) glDepthMask(state.depth_write);
        if (!was || was->colour_write != state.colour_write) {
            const GLboolean on = state.colour_write;
            glColorMask(on, on, on, on);
        }
        if (!was || was->stencil.use != state.stencil.use || was->stencil.mark != state.stencil.mark) {
            const Stencil& stencil = state.stencil;
            _switch(GL_STENCIL_TEST, stencil.use != Stencil::NONE);
            const GLenum test = stencil.use == Stencil::ONLY_WHERE  ? GL_EQUAL
                                : stencil.use == Stencil::NOT_WHERE ? GL_NOTEQUAL
                                                                    : GL_ALWAYS;
            glStencilFunc(test, stencil.mark, 0xff);
            // The mark is written only where the stencil and the depth test both pass, as the
            // first two places stand for their failures.
            glStencilOp(GL_KEEP, GL_KEEP, stencil.use == Stencil::SET ? GL_REPLACE : GL_KEEP);
        }
        // Only now, since `was` points into _state and would otherwise compare the new state with
        // itself.
        _state = state;
    }

    void set_clip(const PixelRect& clip) override {
        _switch(GL_SCISSOR_TEST, !clip.empty());
        // Clips count from the top and GL from the bottom: at a height of 600, a clip at y 10 that
        // is 50 high starts at 540. The height is that of the last begin(). An empty clip means no
        // clipping, not that nothing is drawn.
        if (!clip.empty()) glScissor(clip.x, _height - clip.y - clip.height, clip.width, clip.height);
    }

    void draw(Id geometry, std::uint32_t first, std::uint32_t count, std::uint32_t copies) override {
        ++draw_calls;
        // 36 indices in 10 copies count as 120 triangles.
        triangles += std::uint64_t{count} / 3 * copies;
        _bind_array(geometry);
        // GL wants the start in bytes, and an index has four: first 6 is byte 24.
        const auto* const from = reinterpret_cast<const void*>(static_cast<std::uintptr_t>(first) * 4);
        if (copies == 1)
            glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(count), GL_UNSIGNED_INT, from);
        else
            glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(count), GL_UNSIGNED_INT, from,
                                    static_cast<GLsizei>(copies));
    }

private:
    struct Geometry {
        GLuint array = 0, corners = 0, indices = 0;
    };
    struct Copier {
        GLuint plain = 0, veils = 0;  // which takes longer
    };
    struct Target {
        // frames[0] is drawn into and names the target, frames[1] takes the averaged samples, and
        // frames[2] writes to the caller's texture. buffers[0] holds the colour samples, if there
        // are several, and buffers[1] depth and stencil.
        GLuint frames[3] = {0, 0, 0}, buffers[2] = {0, 0}, drawn = 0;
        Copier copy;
        int width = 0, height = 0;
        GLsizei samples = 0;
    };

    Copier _begin_copier(std::string_view how) {
        const auto begin = [&](const char* head) {
            // The version has to be the first line of a shader, so the head goes before
            // everything, and VEILS before the code that asks for it.
            return begin_program(COPY_VERTEX, std::string(head).append(COPY_HEAD).append(how));
        };
        return {begin("#version 300 es"), begin("#version 300 es\n#define VEILS")};
    }

    void _copy_to(GLuint frame, const Target& from, bool turns, bool has_sieve) {
        const GLuint program = has_sieve ? from.copy.veils : from.copy.plain;
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        use_program(program);
        // Set for every copy, as targets share these programs and the window is not turned over
        // while a texture is.
        glUniform1i(glGetUniformLocation(program, "TURNS"), turns);
        bind_texture(0, from.drawn);
        _bind_array(_bare);
        // One triangle with corners at -1, -1 and 3, -1 and -1, 3 covers the whole view, and what
        // sticks out is cut off. It has no inner edge, as two triangles would.
        glDrawArrays(GL_TRIANGLES, 0, 3);
        // Lets go of the picture, so it is not bound for reading when the target is drawn into
        // again.
        bind_texture(0, 0);
    }

    static std::string _why_not_built(GLuint program, const std::vector<GLuint>& shaders) {
        char reasons[2048] = "";
        for (const GLuint shader : shaders) {
            GLint compiled = 0;
            glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
            if (!compiled) glGetShaderInfoLog(shader, sizeof reasons, nullptr, reasons);
            // Gives the first reason found. A shader that failed without a word leaves the text
            // empty, and the search goes on to the next and then to the linker. Longer texts are
            // cut to fit.
            if (*reasons) return reasons;
        }
        glGetProgramInfoLog(program, sizeof reasons, nullptr, reasons);
        return reasons;
    }

    static void _delete(GLuint program, const std::vector<GLuint>& shaders) {
        for (const GLuint shader : shaders) glDeleteShader(shader);
        glDeleteProgram(program);
    }

    static Uniform::Type _type_of(GLenum type) {
        switch (type) {
            case GL_FLOAT:
                return Uniform::NUMBER;
            case GL_INT:
            // A bool can be set with glUniform1i like an int, so both share a type.
            case GL_BOOL:
                return Uniform::WHOLE;
            case GL_INT_VEC4:
                return Uniform::WHOLE4;
            case GL_FLOAT_VEC2:
                return Uniform::VEC2;
            case GL_FLOAT_VEC3:
                return Uniform::VEC3;
            case GL_FLOAT_VEC4:
                return Uniform::VEC4;
            case GL_FLOAT_MAT4:
                return Uniform::MAT4;
            case GL_SAMPLER_2D:
                return Uniform::SAMPLER;
            default:
                return Uniform::OTHER;
        }
    }

    static void _switch(GLenum what, bool on) { on ? glEnable(what) : glDisable(what); }

    // Works on the texture of the active unit, so _bind_for_change has to come first.
    static void _set_parameters(GLint shrinks, GLint grows, GLint wrap) {
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, shrinks);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, grows);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    }

    // Alpha adds up so that a view with a clear background holds colours multiplied by it.
    static void _set_blending(Blending blending, bool premultiplied) {
        _switch(GL_BLEND, blending != Blending::SOLID);
        // Colours already multiplied by their alpha must not be multiplied a second time.
        const GLenum own = premultiplied ? GL_ONE : GL_SRC_ALPHA;
        switch (blending) {
            case Blending::SOLID:
                break;
            case Blending::ALPHA:
                // Alpha 0.5 drawn over alpha 0.5 leaves 0.5 + 0.5 * 0.5 = 0.75.
                glBlendFuncSeparate(own, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
                break;
            case Blending::ADD:
                glBlendFuncSeparate(own, GL_ONE, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
                break;
            case Blending::MULTIPLY:
                // Multiplies the colours that are there by the new ones and leaves the alpha that
                // is there alone.
                glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
                break;
        }
    }

    void _activate(int unit) {
        if (unit == _unit) return;
        glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
        _unit = unit;
    }

    void _bind_for_change(Id texture) {
        _activate(UNITS - 1);
        glBindTexture(GL_TEXTURE_2D, texture);
        // Noted so that bind_texture knows what this unit holds now, and binds anew if a draw
        // needs another there.
        _bound[UNITS - 1] = texture;
    }

    void _bind_array(GLuint array) {
        if (array == _array) return;
        glBindVertexArray(array);
        _array = array;
    }

    static void _free(const Geometry& geometry) {
        glDeleteVertexArrays(1, &geometry.array);
        glDeleteBuffers(1, &geometry.corners);
        glDeleteBuffers(1, &geometry.indices);
    }

    void _free(const Target& target) {
        // Goes through free_texture, so that _bound forgets it too, which is why this one is not
        // static.
        free_texture(target.drawn);
        glDeleteRenderbuffers(2, target.buffers);
        // GL passes over zeros, so frames that were never made need no check.
        glDeleteFramebuffers(3, target.frames);
    }

    // OpenGL ES 3.0 promises a fragment shader at least this many textures.
    static constexpr int UNITS = 16;

    std::unordered_map<GLuint, std::vector<GLuint>> _programs;  // with their shaders, until they are finished
    std::unordered_map<GLuint, Geometry> _geometries;
    // By frames[0], the id that make_target gave out.
    std::unordered_map<GLuint, Target> _targets;
    // The place in the list is the binding.
    std::vector<GLuint> _blocks;
    std::optional<State> _state;
    Id _bound[UNITS] = {};
    GLuint _bare = 0, _program = 0, _array = 0;
    Copier _copy, _smooth;
    GLint _most_samples = 0;
    bool _tells_when_built = false;
    // Zero is also the unit that is active in a new context.
    int _unit = 0;
    int _height = 0;
};

}  // namespace

// A graphics context must be current on this thread, as the constructor calls GL at once.
std::unique_ptr<Device> Device::open_gl() { return std::make_unique<GlDevice>(); }
