#include "UI/Phone/BackKey.h"

#include <algorithm>
#include <vector>

using namespace Engine;

namespace {

std::vector<BackKey*> ready;

// The way to an object from its root. What is drawn later, and so lies higher, has the greater one.
std::vector<size_t> Height(Object& object) {
    std::vector<size_t> way;
    for (Ref<Object> o = &object; o->Parent(); o = o->Parent()) way.push_back(o->Index());
    std::ranges::reverse(way);
    return way;
}

}  // namespace

void BackKey::On(ObjectArg window, Action back) {
    auto key = window->GetOrAdd<BackKey>();
    key->back_ = std::move(back);
    key->SetEnabled(true);
}

void BackKey::Off(ObjectArg window) {
    if (auto key = window->Get<BackKey>()) key->SetEnabled(false);
}

bool BackKey::Press() {
    if (ready.empty()) return false;
    auto lower = [](BackKey* a, BackKey* b) { return Height(a->object()) < Height(b->object()); };
    auto top = *std::ranges::max_element(ready, lower);
    if (auto back = top->back_) back();  // a copy: the window may go
    return true;
}

void BackKey::LeaveAll(ObjectArg layer) {
    std::vector<Ref<BackKey>> inside;
    for (auto* key : ready)
        if (key->object().IsInside(*layer.Get())) inside.push_back(key);
    for (auto& key : inside)
        if (auto back = key ? key->back_ : Action()) back();
}

void BackKey::OnEnable() { ready.push_back(this); }
void BackKey::OnDisable() { std::erase(ready, this); }
