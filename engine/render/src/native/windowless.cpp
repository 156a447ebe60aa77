/*
 * Opens an OpenGL ES 3 context that draws into an offscreen pbuffer, through EGL. open() tries
 * falling sample counts, each with a fresh WindowlessEgl whose begin() does the work; a try that
 * is turned down is undone by its destructor. The one returned has been made current on the
 * calling thread.
 */
#include "render/windowless.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>

#include <algorithm>

#include "core/log.h"
#include "render/graphics_card.h"

namespace {

class WindowlessEgl final : public WindowlessGl {
public:
    bool begin(int width, int height, int samples) {
        // An extension, so its address is asked for at run time. The surfaceless platform needs no
        // display server; without it the default display is tried.
        const auto open_on =
            reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
        if (open_on) _display = open_on(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        if (_display == EGL_NO_DISPLAY) _display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
        if (!eglInitialize(_display, nullptr, nullptr)) return false;
        eglBindAPI(EGL_OPENGL_ES_API);
        // Pairs of name and value, ended by EGL_NONE. The sizes are minimums, so the chosen
        // configuration may have more.
        const EGLint wanted[] = {EGL_SURFACE_TYPE,
                                 EGL_PBUFFER_BIT,
                                 EGL_RENDERABLE_TYPE,
                                 EGL_OPENGL_ES3_BIT,
                                 EGL_RED_SIZE,
                                 8,
                                 EGL_GREEN_SIZE,
                                 8,
                                 EGL_BLUE_SIZE,
                                 8,
                                 EGL_ALPHA_SIZE,
                                 8,
                                 EGL_DEPTH_SIZE,
                                 24,
                                 EGL_SAMPLES,
                                 samples,
                                 EGL_STENCIL_SIZE,
                                 8,
                                 EGL_NONE};
        EGLConfig config = nullptr;
        EGLint count = 0;
        if (!eglChooseConfig(_display, wanted, &config, 1, &count) || count == 0) return false;
        const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
        const EGLint size[] = {EGL_WIDTH, width, EGL_HEIGHT, height, EGL_NONE};
        _context = eglCreateContext(_display, config, EGL_NO_CONTEXT, version);
        _surface = eglCreatePbufferSurface(_display, config, size);
        return _context != EGL_NO_CONTEXT && eglMakeCurrent(_display, _surface, _surface, _context);
    }
    ~WindowlessEgl() override {
        if (_display == EGL_NO_DISPLAY) return;
        // Let go of first, since EGL puts off destroying a context or surface while it is current.
        eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        if (_surface != EGL_NO_SURFACE) eglDestroySurface(_display, _surface);
        if (_context != EGL_NO_CONTEXT) eglDestroyContext(_display, _context);
        // The display is the whole program's, and goes with it.
    }

private:
    EGLDisplay _display = EGL_NO_DISPLAY;
    EGLContext _context = EGL_NO_CONTEXT;
    EGLSurface _surface = EGL_NO_SURFACE;
};

}  // namespace

std::unique_ptr<WindowlessGl> WindowlessGl::open(int width, int height, int samples) {
    // With 8 samples wanted this tries 8, 4 and 0. A context that draws by the processor is taken
    // only at 0 samples, and the question is asked only after begin() has made the context
    // current.
    for (const int each : {samples, std::min(samples, 4), 0}) {
        auto made = std::make_unique<WindowlessEgl>();
        if (made->begin(width, height, each) && (each == 0 || !draws_by_processor())) return made;
    }
    Log::warning("no graphics without a window here (EGL error %x)", eglGetError());
    return nullptr;
}
