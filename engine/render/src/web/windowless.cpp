#include "render/windowless.h"

#include <emscripten.h>
#include <emscripten/html5.h>

#include "core/log.h"
#include "render/graphics_card.h"

#pragma clang diagnostic ignored "-Wdollar-in-identifier-extension"

namespace {

class WindowlessCanvas final : public WindowlessGl {
public:
    explicit WindowlessCanvas(EMSCRIPTEN_WEBGL_CONTEXT_HANDLE context) : _context(context) {}
    ~WindowlessCanvas() override { emscripten_webgl_destroy_context(_context); }

private:
    EMSCRIPTEN_WEBGL_CONTEXT_HANDLE _context;
};

}  // namespace

std::unique_ptr<WindowlessGl> WindowlessGl::open(int width, int height, int samples) {
    // clang-format off
    EM_ASM({
        const canvas = document.createElement("canvas");
        canvas.id = "windowless";
        canvas.width = $0;
        canvas.height = $1;
        canvas.hidden = true;
        const old = document.getElementById("windowless");
        if (old) old.remove();
        document.body.appendChild(canvas);
    }, width, height);
    // clang-format on
    EmscriptenWebGLContextAttributes wanted;
    emscripten_webgl_init_context_attributes(&wanted);
    wanted.majorVersion = 2;
    wanted.stencil = true;
    wanted.antialias = samples > 0 && !draws_by_processor();
    wanted.preserveDrawingBuffer = true;
    const auto context = emscripten_webgl_create_context("#windowless", &wanted);
    if (context <= 0 || emscripten_webgl_make_context_current(context) != EMSCRIPTEN_RESULT_SUCCESS) {
        Log::warning("no WebGL 2 in this browser");
        return nullptr;
    }
    return std::make_unique<WindowlessCanvas>(context);
}
