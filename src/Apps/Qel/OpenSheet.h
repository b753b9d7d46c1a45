// OpenSheet: the sheet that a reply changes or closes, if it is still open then.
#pragma once
#include <memory>

#include "UI/Phone/SheetView.h"

namespace QelUi {

struct OpenSheet {
    std::weak_ptr<SheetView> view;

    void Rebuild() const {
        if (auto open = view.lock()) open->Rebuild();
    }
    void Close() const {
        if (auto open = view.lock()) open->Close();
    }
};

}  // namespace QelUi
