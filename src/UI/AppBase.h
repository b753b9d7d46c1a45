// AppBase: what every app of the phone tells about itself. Its pages are build functions over a Ui. An app
// that hears from others has a `static void Install()`: its row in Start/Apps.cpp calls it, once.
#pragma once
#include <string>
#include <vector>

#include "Core/AppId.h"
#include "UI/Ui.h"

class AppBase {
  public:
    virtual ~AppBase() = default;
    int Tab = 0;  // the selected tab

    virtual AppId Id() const = 0;
    virtual std::string Title() const;  // what stands under its icon, unless it says otherwise
    virtual std::string Subtitle() const { return ""; }
    virtual std::vector<std::string> Tabs() const { return {}; }
    virtual std::vector<Ic> TabIcons() const { return {}; }
    // Over the first page: the selected tab's name. The first tab shows the app's own.
    virtual std::string PageTitle() const {
        auto tabs = Tabs();
        return Tab > 0 && Tab < static_cast<int>(tabs.size()) ? tabs[static_cast<size_t>(Tab)] : Title();
    }
    virtual const ::Theme& Theme() const { return ::Theme::Default(); }
    virtual void Build(Ui& ui) = 0;
    virtual void OnOpen() {}
    virtual void Backdrop(ObjectRef) {}  // decorates the window's background

    // What the phone asks
    virtual int Badge() const { return 0; }       // the number on the icon, asked while a game is loaded
    virtual void Seen() {}                        // he opens it: what the badge counted is no longer new
    virtual bool Moves() const { return false; }  // by itself: the display keeps its full rate
    // Shows what the server tells: built again whenever the link has news (Net::Changed).
    virtual bool FromServer() const { return false; }
    // He taps a note of it. The app opens, unless it knows better where the note leads.
    virtual void OpenNote(const std::string& title, const std::string& text);
};
