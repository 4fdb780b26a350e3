#include "engine/pictures/gpu/Driver.h"

#include <epoxy/glx.h>

namespace engine {
namespace {

using Connection = std::unique_ptr<::Display, decltype([](::Display* open) { XCloseDisplay(open); })>;

bool keepsPicture = false;
PFNGLMAPBUFFERRANGEPROC mapBufferRange = nullptr;

/// In the environment for the driver alone: what the program starts later does not inherit it.
class Setting {
public:
    Setting(const char* name, const char* value) : name(name) {
        if (const char* set = std::getenv(name)) before = set;
        setenv(name, value, true);
    }
    Setting(const Setting&) = delete;
    ~Setting() { before ? setenv(name, before->c_str(), true) : unsetenv(name); }

private:
    const char* const name;
    std::optional<std::string> before;
};

/// The library writes the table of what a pass draws over that of the pass before, and says that nobody reads it any
/// more. A graphics card does: without that flag, its driver sees to it that both get their own.
void* MapSafely(GLenum target, GLintptr offset, GLsizeiptr length, GLbitfield access) {
    return mapBufferRange(target, offset, length, access & ~GLbitfield(GL_MAP_UNSYNCHRONIZED_BIT));
}

/// Tries what the library will do: there, a driver that refuses would end the program.
bool MakesContext(::Display* connection) {
    if (!connection) return false;
    const auto before = XSetErrorHandler([](::Display*, XErrorEvent*) { return 0; });
    const Finally restore{[&] {
        XSync(connection, False);
        XSetErrorHandler(before);
    }};
    const int screen = DefaultScreen(connection);
    const std::array wishes{GLX_DOUBLEBUFFER, True, GLX_DEPTH_SIZE, 24, int(None)};
    const std::array version{GLX_CONTEXT_MAJOR_VERSION_ARB, 4, GLX_CONTEXT_MINOR_VERSION_ARB, 1, int(None)};
    const std::array size{GLX_PBUFFER_WIDTH, 1, GLX_PBUFFER_HEIGHT, 1, int(None)};
    int count = 0;
    const std::unique_ptr<GLXFBConfig, decltype(&XFree)> kinds(
        glXChooseFBConfig(connection, screen, wishes.data(), &count), XFree);
    if (!kinds || count == 0) return false;
    const GLXContext context = glXCreateContextAttribsARB(connection, *kinds, nullptr, True, version.data());
    if (!context) return false;
    const GLXPbuffer surface = glXCreatePbuffer(connection, *kinds, size.data());
    const bool isUsable = glXMakeContextCurrent(connection, surface, surface, context);
    if (isUsable) {
        const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
        // On a screen that hands out its buffers the software driver takes turns, too, and then it knows their age.
        keepsPicture = name && std::string_view(name).starts_with("llvmpipe") &&
                       !epoxy_has_glx_extension(connection, screen, "GLX_EXT_buffer_age");
    }
    glXMakeContextCurrent(connection, None, None, nullptr);
    glXDestroyPbuffer(connection, surface);
    glXDestroyContext(connection, context);
    return isUsable;
}

}  // namespace

bool OnGoodDriver(const std::function<void()>& makeContext) {
    const Setting extensions("MESA_EXTENSION_OVERRIDE", "-GL_EXT_shader_framebuffer_fetch");  // llvmpipe gets it wrong
    std::optional<Setting> software, vendor;
    Connection connection(XOpenDisplay(nullptr));  // for as long as it is open, the driver stays loaded
    if (!MakesContext(connection.get())) {
        software.emplace("LIBGL_ALWAYS_SOFTWARE", "1");
        vendor.emplace("__GLX_VENDOR_LIBRARY_NAME", "mesa");
        connection.reset(XOpenDisplay(nullptr));
        if (!MakesContext(connection.get())) return false;
        Log("The graphics driver has no OpenGL 4.1, so the software driver takes its place.");
    }
    mapBufferRange = PFNGLMAPBUFFERRANGEPROC(glXGetProcAddress(reinterpret_cast<const GLubyte*>("glMapBufferRange")));
    epoxy_glMapBufferRange = MapSafely;
    makeContext();
    return true;
}

bool DriverKeepsPicture() { return keepsPicture; }

}  // namespace engine
