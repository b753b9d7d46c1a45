/*
 * Drives the program on the main thread: Start opens the window and the sound, Run repeats Frame
 * until quitAsked is set, and Stop takes everything down. Step runs the same Frame by hand, so a
 * script gets the same order of work. When Run's loop ends, Leave goes on with undrawn frames
 * until requests and workers are quiet, or its time is up.
 */
#include "Engine/App.h"

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <ctime>
#include <thread>

#include "Engine/Audio.h"
#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Http.h"
#include "Engine/InputQueue.h"
#include "Engine/Microphone.h"
#include "Engine/Prefs.h"
#include "Engine/Renderer.h"
#include "Engine/Scene.h"
#include "Engine/Speech.h"
#include "Engine/Window.h"
#include "Engine/Worker.h"

namespace Engine::App {

Event<> paused, resumed, quitting;
Event<bool> focusChanged;

namespace {

// Atomic, because the signal handler sets it too.
std::atomic<bool> quitAsked = false;
bool started = false;
Stats stats;

// Milliseconds since the last call.
class Stopwatch {
  public:
    double Lap() {
        const auto now = std::chrono::steady_clock::now();
        const std::chrono::duration<double, std::milli> lap = now - last_;
        last_ = now;
        return lap.count();
    }

  private:
    std::chrono::steady_clock::time_point last_ = std::chrono::steady_clock::now();
};

// Processor time of the main thread so far.
double BusyMs() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

void Frame(bool draw) {
    Stopwatch watch;
    const double begin = BusyMs();
    Window::Poll();
    Input::Dispatch();
    // Before the starts, so that components made by a posted call can start in this frame.
    Worker::RunPosted();
    Scene::RunStarts();
    Scene::RunUpdates();
    Scene::RunTasks();
    Scene::RunStarts();  // so that nothing hears OnLateUpdate before OnStart
    Scene::RunLateUpdates();
    const double update = watch.Lap();
    Scene::FitCanvases();
    Scene::Settle();
    stats.layoutMs = watch.Lap();
    // The scene of a minimised window is still updated and laid out, only not drawn.
    const bool seen = draw && !Window::Minimised();
    Renderer::Refresh(seen);
    stats.meshMs = watch.Lap();
    const double beforeDrawing = BusyMs();
    if (seen) Renderer::Draw();
    stats.drawMs = watch.Lap();
    if (draw) Window::Present();
    // Throws away the time spent in Present, which may wait for the display; afterDrawing keeps it
    // out of busyMs likewise.
    watch.Lap();
    const double afterDrawing = BusyMs();
    Scene::Bury();
    Input::EndFrame();
    stats.frameMs = update + stats.layoutMs + stats.meshMs + watch.Lap();
    // With readings of 10, 14, 20 and 21 ms this is 4 + 1 = 5: drawing is left out.
    stats.busyMs = beforeDrawing - begin + BusyMs() - afterDrawing;
    stats.layouts = Scene::TakeLayoutCount();
}

// As on a phone, the program leaves the screen before it ends, and what it sends then still gets through.
void Leave() {
    constexpr double longest = 3;   // seconds
    constexpr int quietFrames = 3;  // an answer may bring another question
    Window::Close();
    paused();  // first: the system's sound may take long to end
    Audio::Stop();
    const double end = Clock::Monotonic() + longest;
    for (int quiet = 0; quiet < quietFrames && Clock::Monotonic() < end;) {
        Clock::NextFrame();
        Frame(false);
        // Counts idle frames in a row; one busy frame starts the count again.
        quiet = Http::Idle() && Worker::Idle() ? quiet + 1 : 0;
        // No Present holds this loop back, so it sleeps rather than spin.
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

}  // namespace

bool Start(const Options& options) {
    if (!options.dataFolder.empty() || !options.cacheFolder.empty()) {
        Files::SetFolders(options.dataFolder, options.cacheFolder);
        Prefs::Load();
    }
    if (options.stepped) Clock::UseSteps(Clock::Utc());
    if (!Window::Open(options)) return false;
    Audio::Start(options.audio);
    Renderer::DrawAnew();
    Renderer::SetBackground(options.background);
    // Reset before the handlers are installed, so that a signal they catch is not lost.
    quitAsked = false;
    for (int signal : {SIGTERM, SIGINT, SIGHUP}) std::signal(signal, [](int) { quitAsked = true; });
    started = true;
    return true;
}

void Run() {
    while (Running()) {
        Clock::NextFrame();
        Frame(true);
    }
    Leave();
}

void Step(float seconds, bool draw) {
    Clock::Step(seconds);
    Frame(draw);
}

void Quit() { quitAsked = true; }
bool Running() { return started && !quitAsked; }

// The quitting event is raised while the scene still lives, and the preferences are saved last, so
// that they hold what the steps before changed. After Run the window and the sound are closed
// already, so closing them twice must do no harm.
void Stop() {
    if (!started) return;
    quitting();
    started = false;
    Scene::Clear();
    Input::Reset();
    Microphone::Finish();
    Audio::Stop();
    Speech::Stop();
    Window::Close();
    Worker::Finish();
    Prefs::Save();
}

// Lays out and draws without updates or a step of time.
Pixels Screenshot() {
    Scene::FitCanvases();
    Scene::Settle();
    Renderer::Refresh();
    Renderer::Draw();
    return Renderer::Read();
}

void Resize(int width, int height) { Window::Resize(width, height); }

std::vector<Ref<Object>> Roots() {
    std::vector<Ref<Object>> roots;
    for (auto& root : Scene::Roots()) roots.push_back(root.get());
    const auto order = [](const Ref<Object>& root) {
        auto canvas = root->Get<Canvas>();
        // Roots without a canvas come first; the stable sort keeps equal ones in scene order.
        return canvas ? canvas->Order() : INT32_MIN;
    };
    std::stable_sort(roots.begin(), roots.end(), [&](auto& a, auto& b) { return order(a) < order(b); });
    return roots;
}

const Stats& LastFrame() {
    stats.meshes = Renderer::LastWork().meshes;
    stats.batches = Renderer::LastWork().batches;
    stats.drawCalls = Renderer::LastWork().drawCalls;
    stats.objects = Scene::ObjectCount();
    if (std::FILE* file = std::fopen("/proc/self/statm", "r")) {
        long pages = 0, resident = 0;
        // Counted in pages, taken as 4 KB each: 2500 pages are 10000 KB. If reading fails, the
        // former figure stays.
        if (std::fscanf(file, "%ld %ld", &pages, &resident) == 2) stats.memoryKb = int64_t{resident} * 4;
        std::fclose(file);
    }
    return stats;
}

}  // namespace Engine::App
