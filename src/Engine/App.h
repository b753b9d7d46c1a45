// App: the window, the frame loop and what the system tells the program.
//
//     App::Start(options);
//     ... build the scene ...
//     App::Run();            // or, from a script: App::Step(1 / 60.f) as often as wanted
//
// One frame, always in this order: input; calls posted from other threads; OnStart and OnUpdate; tasks;
// OnLateUpdate; OnStart of new components, layout, OnResize, OnLaidOut; geometry of what changed; drawing;
// destruction.
#pragma once
#include <cstdint>
#include <string>

#include "Engine/Event.h"
#include "Engine/Object.h"
#include "Engine/Texture.h"
#include "Engine/Types.h"

namespace Engine::App {

struct Options {
    std::string title;
    std::string name;                 // by which the system knows the program's windows
    std::string icon;                 // a shipped picture
    float place = 0.5f;               // of the window on the display, from left to right
    int width = 1080, height = 2400;  // pixels
    bool screen = true;               // false: drawn off-screen
    bool stepped = false;             // time moves only by Step
    bool audio = true;
    Edges safe;                           // pixels taken by notches and system bars
    std::string dataFolder, cacheFolder;  // both "" = those that Files has already
    Color background = Black;
};

bool Start(const Options& options);
void Run();  // until the player leaves; raises paused then, and lets what runs come to its end
void Step(float seconds, bool draw = false);  // one frame of that length; draws only when asked to
void Quit();
void Stop();  // raises quitting, destroys the scene, closes everything

extern Event<> paused, resumed, quitting;
extern Event<bool> focusChanged;

Pixels Screenshot();  // draws the present scene
void Resize(int width, int height);
bool Running();

// Every root of the scene, in drawing order.
std::vector<Ref<Object>> Roots();
// The first component of a kind anywhere in the scene.
template <class T>
Ref<T> FindAnywhere(bool inactiveToo = false) {
    for (auto& root : Roots())
        for (auto& found : root->GetInside<T>(inactiveToo)) return found;
    return nullptr;
}

struct Stats {
    double frameMs = 0;  // main thread, without the graphics driver
    double busyMs = 0;   // the same in processor time: other programs don't disturb it
    double layoutMs = 0, meshMs = 0, drawMs = 0;
    int layouts = 0;  // objects that laid out in the last frame
    int meshes = 0;   // graphics filled anew
    int batches = 0;  // canvases whose batches were rebuilt
    int drawCalls = 0;
    int objects = 0;
    int64_t memoryKb = 0;
};
const Stats& LastFrame();

}  // namespace Engine::App
