/*
 * Explores an app as a graph whose nodes are the texts on the screen and whose edges are taps on
 * named buttons. Each turn of Walk reads the state, notes it as the outcome of the last tap, lets
 * Meet record it if it is new, and asks Next for a button. ways_ and finished_ carry what was
 * learned from turn to turn, and WayOn searches them for a way back to unfinished states. Tour and
 * ReadDown leave that graph alone: they go app by app and swipe down, telling flaws at each stop.
 */
#include "Start/Driver/Explorer.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "Engine/Button.h"
#include "Engine/Canvas.h"
#include "Engine/Files.h"
#include "Engine/ScrollView.h"
#include "Engine/Strings.h"
#include "Start/Driver/Flaws.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

constexpr size_t Alike = 6;  // of a list's rows, so many are opened

// Numbers change by themselves.
std::string WithoutDigits(std::string text) {
    std::erase_if(text, [](char c) { return c >= '0' && c <= '9'; });
    return text;
}

// The set sorts the texts and drops repeats, so neither drawing order nor a counter going from 3
// to 4 makes a new state.
std::string StateNow() {
    std::set<std::string> texts;
    for (auto& item : ScreenReader::Look())
        if (!item.text.empty() && !ScreenReader::Passing(*item.object))
            texts.insert(WithoutDigits(item.text));
    std::string state;
    for (auto& text : texts) state += text + "\n";
    return state;
}

// What a person would call it: the words on it, else its place in the tree.
std::string NameOf(Object& button, const std::map<const Object*, std::string>& texts) {
    std::string words;
    button.ForEach([&](Object& object) {
        // The length is tested before adding, so the last text goes in whole and the name may
        // exceed 60 bytes.
        if (auto text = texts.find(&object); text != texts.end() && words.size() < 60)
            words += text->second + " ";
    });
    words = Strings::Trim(WithoutDigits(words));
    return words.empty() ? button.Name() : words;
}

// Pixels count from the bottom, the driver's points from the top. With scale 2 and a canvas 800
// units high, pixel (100, 400) becomes point (50, 600).
Vec2 PointOf(Object& object) {
    auto canvas = U::RootCanvas(Phone::I);
    const Vec2 pixel = ScreenReader::PixelOf(object);
    return {pixel.x / canvas->ScaleFactor(), canvas->Size().y - pixel.y / canvas->ScaleFactor()};
}

}  // namespace

void Explorer::Meet(const std::string& state) {
    // The new entry is counted at once, so the first picture is /001. Next relies on this entry
    // too.
    if (!ways_.try_emplace(state).second) return;
    char name[20];
    std::snprintf(name, sizeof name, "/%03zu", ways_.size());
    driver_.Shot(folder_ + name + ".png");
    Files::Write(folder_ + name + ".txt", ScreenReader::Tree());
    std::printf("%s%s.png\n", folder_.c_str(), name);
    Flaws::Tell(driver_);
}

std::vector<Explorer::Choice> Explorer::Offered() const {
    const auto seen = ScreenReader::Look();
    std::map<const Object*, std::string> texts;
    for (auto& item : seen)
        if (!item.text.empty()) texts[item.object.Get()] = item.text;
    std::map<std::pair<const Object*, std::string>, size_t> alike;
    std::vector<Choice> offered;
    for (size_t i = seen.size(); i-- > 0;) {  // what lies on top first
        auto object = seen[i].object;
        auto button = object->Get<Button>();
        if (!button || !button->Listens() || ScreenReader::Passing(*object)) continue;
        const std::string name = NameOf(*object, texts);
        const bool leaves = name == "Домой" || name == "HomeZone" || name == "Tap";  // home, or to the notes
        // Rows count as alike when they share parent and object name; the seventh and later are
        // left out. Tabs are exempt.
        const bool row = object->Name() != "Tab" && ++alike[{object->Parent().Get(), object->Name()}] > Alike;
        if (!leaves && !row) offered.push_back({object, name});
    }
    return offered;
}

// The button that leads by the shortest way to a state where something is left to try; "" when there is none.
std::string Explorer::WayOn(const std::string& from) const {
    std::vector<std::pair<std::string, std::string>> reached{
        {from, ""}};  // states, and the button to begin with
    std::set<std::string> known{from};
    for (size_t i = 0; i < reached.size(); ++i) {
        // Copied, because push_back below may move the vector's elements.
        const auto [state, first] = reached[i];
        if (!finished_.contains(state)) return first;
        const auto ways = ways_.find(state);
        if (ways == ways_.end()) continue;
        // Breadth first: if "x" leads from here to B, and "y" from B to unfinished C, the answer
        // is "x". An empty outcome is not known yet and is skipped.
        for (auto& [button, next] : ways->second)
            if (!next.empty() && known.insert(next).second)
                reached.push_back({next, first.empty() ? button : first});
    }
    return "";
}

// A button counts as tried as soon as it is chosen, even if the tap then fails. An empty Choice
// tells Walk to press Escape.
Explorer::Choice Explorer::Next(const std::string& state) {
    const auto offered = Offered();
    for (auto& choice : offered)
        if (ways_[state].try_emplace(choice.name).second) return choice;
    finished_.insert(state);
    const auto way = WayOn(state);
    const auto choice = std::ranges::find(offered, way, &Choice::name);
    return way.empty() || choice == offered.end() ? Choice() : *choice;
}

void Explorer::Walk(int states) {
    constexpr int tapsForEach = 12;
    const auto app = Phone::CurrentApp();
    if (!app) throw Driver::Failure("no app is open");
    Files::MakeFolder(folder_);
    std::string* led = nullptr;  // where the last tap has led is written there
    // Stops at the wanted number of states, after eight Escapes with no tap between them, or at
    // twelve taps per wanted state: 50 states allow 600 taps.
    for (int idle = 0, taps = 0;
         static_cast<int>(ways_.size()) < states && idle < 8 && taps < states * tapsForEach;) {
        // A tap may have left the app. Reopening comes before the state is read, so that tap is
        // noted as leading to the page seen after the return.
        if (Phone::CurrentApp() != app) {
            Phone::I->OpenApp(*app);
            driver_.Wait(1.5);
        }
        const std::string state = StateNow();
        // Cleared once written, so that a state reached by Escape is not credited to an older tap.
        if (led) *std::exchange(led, nullptr) = state;
        Meet(state);
        if (auto choice = Next(state); choice.button && ScreenReader::BringIntoView(*choice.button)) {
            idle = 0;
            ++taps;
            // Entries of a std::map stay in place when others are added, so the pointer holds
            // until the next turn.
            led = &ways_[state][choice.name];
            driver_.Wait(0.6);  // the page may spring back
            if (choice.button) driver_.Tap(PointOf(*choice.button));
        } else if (!choice.button) {
            ++idle;
            driver_.Key(Key::Escape);
        }
        driver_.Wait(0.8);
    }
}

void Explorer::ReadDown() {
    constexpr int screens = 4;
    // The finger goes along the phone's edge; in a wide window that is not the window's.
    const float x = Phone::I->apps->rect.WorldBounds().x + 20;
    for (int i = 0; i < screens; ++i) {
        Flaws::Tell(driver_);
        const auto scroll = Phone::I->apps->GetInside<ScrollView>();
        const Vec2 before = scroll.empty() ? Vec2{} : scroll[0]->Normalized();
        driver_.Swipe({x, 640}, {x, 140}, 0.4);
        driver_.Wait(1);
        // An unchanged position after the swipe means the end of the page. The view may also have
        // vanished meanwhile, hence the second test.
        if (scroll.empty() || !scroll[0] || scroll[0]->Normalized() == before) return;
    }
}

void Explorer::Tour(const std::set<std::string>& only) {
    for (int32_t i = 0; i < AppCount; ++i) {
        const auto id = static_cast<AppId>(i);
        auto* app = Phone::I->AppOf(id);
        if (!app || (!only.empty() && !only.contains(AppName(id)))) continue;
        Phone::I->OpenApp(id);
        driver_.Wait(1.5);
        const auto tabs = app->Tabs();
        // An app without tabs still gets one turn, on the page it opened with.
        for (size_t tab = 0; tab < std::max<size_t>(1, tabs.size()); ++tab) {
            std::printf("%s%s\n", AppTitle(id).c_str(), tabs.empty() ? "" : (" · " + tabs[tab]).c_str());
            if (tab) Phone::I->OpenTab(static_cast<int>(tab));
            driver_.Wait(1);
            ReadDown();
        }
        Phone::I->GoHome();
        driver_.Wait(1);
    }
}
