// SheetView: a panel that slides up from the bottom edge, as high as its content. Phone::Sheet makes it; the
// returned pointer serves to rebuild or close it, and does no harm once the sheet is gone.
#pragma once
#include <memory>
#include <string>

#include "Engine/ScrollView.h"
#include "UI/Kit/SteadyRows.h"
#include "UI/Ui.h"

class SheetView : public std::enable_shared_from_this<SheetView> {
  public:
    static std::shared_ptr<SheetView> Open(ObjectArg parent, const std::string& title, Ui::Build build,
                                           const Theme& theme);

    void Rebuild();
    void Close(bool instant = false);
    std::shared_ptr<SheetView> Lock();  // nothing closes it until Unlock
    void Unlock();
    void Settle();         // finishes an interrupted opening, and follows a window whose size changed
    float Height() const;  // of what is seen of it
    bool Closed() const { return closing_; }
    bool Dead() const { return !holder_; }

  private:
    explicit SheetView(const Theme& theme) : theme_(theme) {}
    void BuildPanel(const std::string& title);
    void BuildArea();
    void BuildInner(bool animate);
    void FitHeight();
    void SlideUp();

    Theme theme_;
    Ui::Build build_;
    ObjectRef holder_, panel_, content_, closeButton_;
    Ref<Engine::Image> dim_;
    Ref<Engine::ScrollView> scroll_;
    SteadyRows rows_;
    bool closing_ = false, locked_ = false;
};
