// Ref<T>: how one part of the game holds on to an object or component of another.
//
// A Ref reads null from the moment its target is destroyed. Using a null Ref with -> throws Gone,
// which the engine catches and logs at the edge of the callback: a late reply or an animation step
// that outlives its screen can do no harm. Capture Refs in lambdas, never raw pointers.
#pragma once
#include <cstdint>
#include <stdexcept>
#include <type_traits>

namespace Engine {

struct Gone : std::logic_error {
    Gone() : std::logic_error("the object is gone") {}
};

// Everything that a Ref can point at.
class Tracked {
  public:
    Tracked();
    virtual ~Tracked();
    Tracked(const Tracked&) = delete;
    Tracked& operator=(const Tracked&) = delete;

    struct Handle {
        uint32_t slot = 0, generation = 0;  // slot 0 is never given out
        bool operator==(const Handle&) const = default;
    };
    Handle GetHandle() const { return handle_; }
    static Tracked* Resolve(Handle handle);  // null when the target is gone

  protected:
    void Forget();  // from now on every Ref to this reads null

  private:
    Handle handle_;
};

template <class T>
class Ref {
  public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) {
        if (target) handle_ = target->GetHandle();
    }
    template <class D>
        requires(!std::is_same_v<D, T> && std::is_convertible_v<D*, T*>)
    Ref(const Ref<D>& other) : handle_(other.GetHandle()) {}

    T* Get() const { return static_cast<T*>(Tracked::Resolve(handle_)); }
    T* operator->() const {
        if (T* target = Get()) return target;
        throw Gone();
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return Get() != nullptr; }
    bool operator==(const Ref& other) const { return Get() == other.Get(); }
    bool operator==(std::nullptr_t) const { return Get() == nullptr; }
    Tracked::Handle GetHandle() const { return handle_; }

  private:
    Tracked::Handle handle_;
};

}  // namespace Engine
