// Scene: all objects together, and the steps that a frame takes through them. Engine-internal.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "Engine/Object.h"
#include "Engine/Task.h"

namespace Engine {

// The components that want one kind of call each frame, in the order in which they were enabled.
class CallList {
  public:
    explicit CallList(int number) : number_(number) {}
    void Add(Component& component);
    void Remove(Component& component);
    bool Empty() const { return calls_.size() == gaps_; }
    template <class F>
    void Run(F call) {
        CloseGaps();
        const size_t count = calls_.size();  // who joins during the run waits for the next one
        for (size_t i = 0; i < count; i++)
            if (calls_[i]) call(*calls_[i]);
    }

  private:
    void CloseGaps();
    int number_;
    size_t gaps_ = 0;
    std::vector<Component*> calls_;
};

class Scene {
  public:
    // The steps of a frame
    static void RunStarts();
    static void RunUpdates();
    static void RunTasks();
    static void RunLateUpdates();
    static void FitCanvases();  // to the window's present size
    static void Settle();       // starts, layout and what hears of it, until nothing changes any more
    static void Bury();         // frees what was destroyed

    static Objects& Roots();
    static void Clear();  // destroys everything
    static int ObjectCount();
    static int TakeLayoutCount();  // objects that laid out since the last call

    // Runs a callback. What it throws is logged and ends only this callback.
    template <class... P, class... A>
    static void Call(Component& component, const char* name, void (Component::*callback)(P...), A&&... args) {
        try {
            (component.*callback)(std::forward<A>(args)...);
        } catch (...) {
            Failed(component, name);
        }
    }

  private:
    friend class Object;
    friend class Component;
    static void Failed(Component& component, const char* callback);  // inside a catch
    static void Join(Component& component);                          // the lists of calls
    static void Leave(Component& component);
    static void Keep(std::unique_ptr<Object> object);  // until the end of the frame
    static void Keep(std::unique_ptr<Component> component);
    static void TellResize(Object& object);

    static void LayOutMarked();
    static void LayOutAxis(Object& object, int axis);
    static void TellSizes();
    static bool Unsettled();

    static void StartTask(Object& host, std::function<Task()> function);
    static void FreeTasks();
};

}  // namespace Engine
