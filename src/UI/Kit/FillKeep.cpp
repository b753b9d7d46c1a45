#include "UI/Kit/FillKeep.h"

#include "UI/Motion/Motion.h"

FillKeep::FillKeep(ObjectArg old) {
    for (auto& fill : old->GetInside<SmoothFill>()) fills_.push_back({fill->value, fill->radial});
}

// The pages are alike, so the fills are told apart by their order. Where that breaks off, new ones stand at
// their target from the beginning.
void FillKeep::GoOnIn(ObjectArg content) const {
    size_t next = 0;
    for (auto& fill : content->GetInside<SmoothFill>()) {
        const bool known = next < fills_.size() && fills_[next].radial == fill->radial;
        fill->StartFrom(known ? fills_[next].value : fill->target);
        next = known ? next + 1 : fills_.size();
    }
}
