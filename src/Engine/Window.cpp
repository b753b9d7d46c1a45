#include "Engine/Window.h"

#include <GLES3/gl3.h>
#include <SDL.h>
#include <SDL_syswm.h>
#include <X11/extensions/scrnsaver.h>
#undef None  // X11's

#include <algorithm>
#include <chrono>
#include <cmath>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

#include "Engine/Device.h"
#include "Engine/Files.h"
#include "Engine/Input.h"
#include "Engine/Log.h"
#include "Engine/Renderer.h"
#include "Engine/Resources.h"
#include "Engine/ScreenLock.h"
#include "Engine/Texture.h"

namespace Engine {
namespace {

using Time = std::chrono::steady_clock;

// The graphics context lives until the process ends: textures outlast a restart of the game.
SDL_Window* window = nullptr;
SDL_GLContext context = nullptr;

bool onScreen = false, stepped = false, awake = true;
Vec2 size{1080, 2400};  // pixels
Edges safe;
int targetRate = -1;
Time::time_point nextFrame;

constexpr int MouseId = -1;

// --- Opening ---

// What panels leave free of the first display. With several, some desktops tell only of another one's room: then hardly
// anything seems to be free here.
SDL_Rect Room() {
    SDL_Rect all{}, open{};
    SDL_GetDisplayBounds(0, &all);
    const bool known = SDL_GetDisplayUsableBounds(0, &open) == 0 && 2 * open.w > all.w && 2 * open.h > all.h;
    return known ? open : all;
}

bool TryWith(const char* driver, const App::Options& options) {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, driver);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    // Asked for any display, SDL also takes the one that nobody sees.
    if (!*driver && std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen") {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return false;
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    const SDL_Rect room = Room();
    const int x = room.x + int(options.place * float(std::max(0, room.w - options.width)));
    const int y = room.y + std::max(0, room.h - options.height) / 3;  // the title bar pushes it farther down
    window = SDL_CreateWindow(options.title.c_str(), x, y, options.width, options.height, flags);
    if (window) context = SDL_GL_CreateContext(window);
    if (context) return true;
    Log::Warning(std::string("[Window] ") + SDL_GetError());
    if (window) SDL_DestroyWindow(window);
    window = nullptr;
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return false;
}

// Where the graphics card is too old, or a virtual machine's, the processor draws.
bool OpenWith(const char* driver, const App::Options& options) {
    if (TryWith(driver, options)) return true;
    SDL_setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");  // some remote desktops have no GLX
    return TryWith(driver, options);
}

// The largest window of that shape that the display has room for.
void FitToDisplay(App::Options& options) {
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return;
    const SDL_Rect room = Room();
    const float k =
        std::min({1.0f, float(room.w) / float(options.width), 0.92f * float(room.h) / float(options.height)});
    options.width = int(float(options.width) * k);
    options.height = int(float(options.height) * k);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void SetIcon(const std::string& picture) {
    constexpr int side = 128;
    const auto logo = Pictures::Decode(Files::Read(Resources::PicturePath(picture)).value_or(""));
    if (!logo) return;
    const Pixels icon = Pictures::CutSquare(*logo, side);
    constexpr int row = 4 * side;
    std::vector<uint8_t> fromTop;
    for (int y = side - 1; y >= 0; y--)
        fromTop.insert(fromTop.end(), &icon.rgba[size_t(y * row)], &icon.rgba[size_t(y * row)] + row);
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(fromTop.data(), side, side, 32, row, SDL_PIXELFORMAT_RGBA32);
    if (surface) SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
}

void ReadSize() {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    if (width > 0 && height > 0) size = {float(width), float(height)};
}

// --- What happens to the window ---

Vec2 FromWindow(int x, int y) {  // window coordinates to pixels from the lower left
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    return {float(x) * size.x / float(width), size.y - float(y) * size.y / float(height)};
}

std::optional<Key> KeyOf(SDL_Keycode code) {
    switch (code) {
        case SDLK_AC_BACK:
        case SDLK_ESCAPE:
            return Key::Escape;
        case SDLK_KP_ENTER:
        case SDLK_RETURN:
            return Key::Enter;
        case SDLK_BACKSPACE:
            return Key::Backspace;
        case SDLK_DELETE:
            return Key::Delete;
        case SDLK_LEFT:
            return Key::Left;
        case SDLK_RIGHT:
            return Key::Right;
        case SDLK_UP:
            return Key::Up;
        case SDLK_DOWN:
            return Key::Down;
        case SDLK_HOME:
            return Key::Home;
        case SDLK_END:
            return Key::End;
        case SDLK_TAB:
            return Key::Tab;
        case SDLK_SPACE:
            return Key::Space;
        case SDLK_LSHIFT:
        case SDLK_RSHIFT:
            return Key::Shift;
        case SDLK_LCTRL:
        case SDLK_RCTRL:
            return Key::Control;
        default:
            return {};
    }
}

// Letters by their place on the keyboard, so that a Russian layout steers and copies as well.
std::optional<Key> LetterOf(SDL_Scancode place) {
    switch (place) {
        case SDL_SCANCODE_A:
            return Key::A;
        case SDL_SCANCODE_C:
            return Key::C;
        case SDL_SCANCODE_D:
            return Key::D;
        case SDL_SCANCODE_S:
            return Key::S;
        case SDL_SCANCODE_V:
            return Key::V;
        case SDL_SCANCODE_W:
            return Key::W;
        case SDL_SCANCODE_X:
            return Key::X;
        default:
            return {};
    }
}

// With a Russian layout SDL calls the letter of a command a text: Ctrl+V pastes, and types "м". With Alt, as
// AltGr is on some keyboards, it is one.
bool commanding = false;

void HandleKey(const SDL_KeyboardEvent& event) {
    commanding = event.keysym.mod & KMOD_CTRL && !(event.keysym.mod & (KMOD_ALT | KMOD_MODE));
    auto key = KeyOf(event.keysym.sym);
    if (!key) key = LetterOf(event.keysym.scancode);
    if (key) Input::FeedKey(*key, event.type == SDL_KEYDOWN);
}

bool keyboardTaken = false;  // by whoever locks the screen of an X11 desktop; for SDL the focus stays here
bool locked = false;         // as the desktop itself tells

void TellFocus() {
    const bool focused = SDL_GetWindowFlags(window) & SDL_WINDOW_INPUT_FOCUS;
    App::focusChanged(focused && !keyboardTaken && !locked);
}

void HandleX11(const SDL_SysWMmsg& message) {
    if (message.subsystem != SDL_SYSWM_X11) return;
    const XEvent& event = message.msg.x11.event;
    if (event.type != FocusIn && event.type != FocusOut) return;
    keyboardTaken = event.xfocus.mode == NotifyGrab || event.xfocus.mode == NotifyWhileGrabbed;
    TellFocus();
}

void HandleWindow(const SDL_WindowEvent& event) {
    switch (event.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            return ReadSize();
        case SDL_WINDOWEVENT_EXPOSED:
            return Renderer::DrawAnew();
        case SDL_WINDOWEVENT_MINIMIZED:
            if (std::exchange(awake, false)) App::paused();
            return;
        case SDL_WINDOWEVENT_RESTORED:
            if (!std::exchange(awake, true)) App::resumed();
            return;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
        case SDL_WINDOWEVENT_FOCUS_LOST:
            return TellFocus();
        default:
            return;
    }
}

// Fingers are numbered by their places, as a phone does; some systems give every touch a number of its own.
int NumberOf(const SDL_TouchFingerEvent& touch) {
    constexpr SDL_FingerID nobody = -1;
    static std::vector<SDL_FingerID> places;
    auto place = std::find(places.begin(), places.end(), touch.fingerId);
    if (place == places.end()) place = std::find(places.begin(), places.end(), nobody);
    if (place == places.end()) place = places.insert(place, nobody);
    *place = touch.type == SDL_FINGERUP ? nobody : touch.fingerId;
    return int(place - places.begin());
}

void Handle(const SDL_Event& event) {
    switch (event.type) {
        case SDL_QUIT:
            return App::Quit();
        case SDL_WINDOWEVENT:
            return HandleWindow(event.window);
        case SDL_SYSWMEVENT:
            return HandleX11(*event.syswm.msg);
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            return Input::FeedPointer(NumberOf(event.tfinger),
                                      {event.tfinger.x * size.x, (1 - event.tfinger.y) * size.y},
                                      event.type != SDL_FINGERUP);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.button == SDL_BUTTON_LEFT)
                Input::FeedPointer(MouseId, FromWindow(event.button.x, event.button.y),
                                   event.type == SDL_MOUSEBUTTONDOWN);
            return;
        case SDL_MOUSEMOTION:
            return Input::FeedPointer(MouseId, FromWindow(event.motion.x, event.motion.y),
                                      event.motion.state & SDL_BUTTON_LMASK);
        case SDL_MOUSEWHEEL: {
            int x = 0, y = 0;
            SDL_GetMouseState(&x, &y);
            return Input::FeedWheel(FromWindow(x, y), event.wheel.preciseY);
        }
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            return HandleKey(event.key);
        case SDL_TEXTINPUT:
            return commanding ? void() : Input::FeedText(event.text.text);
        default:
            return;
    }
}

}  // namespace

namespace Window {

bool Open(const App::Options& options) {
    stepped = options.stepped;
    safe = options.safe;
    nextFrame = Time::now();
    if (window) {  // the game starts anew in the same process
        Resize(options.width, options.height);
        if (onScreen) SDL_ShowWindow(window);
        return true;
    }
    SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());  // in the system's volume control
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the click that brings the window forward counts
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");   // until Device::KeepAwake
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");  // KDE would end all windows' effects
    if (options.screen) {
        SDL_setenv("SDL_VIDEO_X11_WMCLASS", options.name.c_str(), 0);  // for Wayland, too
        App::Options fitting = options;
        FitToDisplay(fitting);
        onScreen = OpenWith("", fitting);
        if (!onScreen) return false;  // unseen it would only keep the next start from its folder
    }
    size = {float(options.width), float(options.height)};
    if (onScreen) {
        ReadSize();
        SetIcon(options.icon);
        SDL_StartTextInput();
        SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);  // for HandleX11
        Device::SetVerticalSync(true);
    }
    return true;
}

// Loading what draws takes long: where nobody looks on, it waits until a picture is asked for.
bool CanDraw() {
    if (window) return true;
    App::Options unseen;
    unseen.width = int(size.x);
    unseen.height = int(size.y);
    if (!OpenWith("offscreen", unseen)) Log::Error("[Window] nothing can be drawn on this machine");
    return window;
}

void Poll() {
    if (!window) return;
    SDL_Event event;
    while (SDL_PollEvent(&event))
        if (onScreen) Handle(event);
    if (!onScreen || ScreenLock::Holds() == locked) return;
    locked = !locked;
    TellFocus();
}

// Off the screen nothing waits for the pictures, and a slow renderer would pile up gigabytes of them.
void WaitForTheOneBefore() {
    constexpr GLuint64 patience = 1'000'000'000;  // nanoseconds
    static GLsync before = nullptr;
    if (before) {
        glClientWaitSync(before, GL_SYNC_FLUSH_COMMANDS_BIT, patience);
        glDeleteSync(before);
    }
    before = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

// An unchanged picture stays on the screen without being sent again.
void Present() {
    if (stepped) return;
    if (Renderer::LastWork().drawn) onScreen ? SDL_GL_SwapWindow(window) : WaitForTheOneBefore();
    float rate = targetRate > 0 ? float(targetRate) : Device::RefreshRate();
    nextFrame += std::chrono::microseconds(int64_t(1e6f / rate));
    Time::time_point now = Time::now();
    if (nextFrame <= now)
        nextFrame = now;  // late: nothing is made up for
    else
        std::this_thread::sleep_until(nextFrame);
}

void Close() {
    if (onScreen) SDL_HideWindow(window);
}

void Resize(int width, int height) {
    if (onScreen) {
        SDL_SetWindowSize(window, width, height);
        ReadSize();
    } else {
        size = {float(width), float(height)};
    }
}

bool OnScreen() { return onScreen; }
bool Minimised() { return onScreen && SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED; }
Vec2 PixelSize() { return size; }

}  // namespace Window

// --- What the device knows of its display ---

namespace Device {

Vec2 ScreenPixels() { return size; }
Box SafeArea() {
    return {safe.left, safe.bottom, size.x - safe.left - safe.right, size.y - safe.top - safe.bottom};
}

float Dpi() {
    float dpi = 0;
    if (!onScreen || SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(window), &dpi, nullptr, nullptr) != 0)
        return 0;
    return dpi;
}

float RefreshRate() {
    SDL_DisplayMode mode;
    if (!onScreen || SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &mode) != 0) return 60;
    return mode.refresh_rate > 0 ? float(mode.refresh_rate) : 60;
}

void SetTargetRate(int framesPerSecond) { targetRate = framesPerSecond; }
int TargetRate() { return targetRate; }
void SetVerticalSync(bool on) {
    if (onScreen) SDL_GL_SetSwapInterval(on ? 1 : 0);
}

// Where the desktop has no service for it, SDL asks the X server to stay awake, and never takes that back.
static void LetX11Sleep() {
    SDL_SysWMinfo system;
    SDL_VERSION(&system.version);
    if (!SDL_GetWindowWMInfo(window, &system) || system.subsystem != SDL_SYSWM_X11) return;
    int event = 0, error = 0;
    if (XScreenSaverQueryExtension(system.info.x11.display, &event, &error))
        XScreenSaverSuspend(system.info.x11.display, False);
}
void KeepAwake(bool on) {
    if (!onScreen) return;
    on ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    if (!on) LetX11Sleep();
}

float KeyboardHeight() {
    constexpr float usual = 0.4f;  // of the screen
    return onScreen && SDL_IsScreenKeyboardShown(window) ? usual * size.y : 0;
}

}  // namespace Device
}  // namespace Engine
