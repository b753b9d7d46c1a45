#include "Start/Driver/Explorer.h"

#include <algorithm>
#include <cstdio>

#include "Engine/Button.h"
#include "Engine/Canvas.h"
#include "Engine/Files.h"
#include "Engine/ScrollView.h"
#include "Engine/Strings.h"
#include "Start/Driver/Flaws.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Kit/ToCome.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

constexpr size_t Alike = 2;  // of a list's rows, so many are opened

// Numbers change by themselves.
std::string WithoutDigits(std::string text) {
    std::erase_if(text, [](char c) { return c >= '0' && c <= '9'; });
    return text;
}

std::string StateNow() {
    std::set<std::string> texts;
    for (auto& item : ScreenReader::Look())
        if (!item.text.empty() && !ScreenReader::Passing(*item.object)) texts.insert(WithoutDigits(item.text));
    std::string state;
    for (auto& text : texts) state += text + "\n";
    return state;
}

// What a person would call it: the words on it, else its place in the tree.
std::string NameOf(Object& button, const std::map<const Object*, std::string>& texts) {
    std::string words;
    button.ForEach([&](Object& object) {
        if (auto text = texts.find(&object); text != texts.end() && words.size() < 60) words += text->second + " ";
    });
    words = Strings::Trim(WithoutDigits(words));
    return words.empty() ? button.Name() : words;
}

Vec2 PointOf(Object& object) {
    auto canvas = U::RootCanvas(Phone::I);
    const Vec2 pixel = ScreenReader::PixelOf(object);
    return {pixel.x / canvas->ScaleFactor(), canvas->Size().y - pixel.y / canvas->ScaleFactor()};
}

}  // namespace

void Explorer::Meet(const std::string& state) {
    if (!tried_.try_emplace(state).second) return;
    char file[20];
    std::snprintf(file, sizeof file, "/%03zu.png", tried_.size());
    driver_.Shot(folder_ + file);
    std::printf("%s%s\n", folder_.c_str(), file);
    Flaws::Tell(driver_);
}

Explorer::Choice Explorer::Untried(const std::string& state) {
    const auto seen = ScreenReader::Look();
    std::map<const Object*, std::string> texts;
    for (auto& item : seen)
        if (!item.text.empty()) texts[item.object.Get()] = item.text;
    std::map<std::pair<const Object*, std::string>, size_t> alike;
    auto& tried = tried_[state];
    for (size_t i = seen.size(); i-- > 0;) {  // what lies on top first
        auto object = seen[i].object;
        auto button = object->Get<Button>();
        if (!button || !button->Listens()) continue;
        const std::string name = NameOf(*object, texts);
        const bool leaves = name == "Домой" || name == "HomeBar";
        if (leaves || ++alike[{object->Parent().Get(), object->Name()}] > Alike) continue;
        if (tried.insert(name).second) return {object, name};
    }
    return {};
}

void Explorer::Walk(int states) {
    const auto app = Phone::CurrentApp();
    if (!app) throw Driver::Failure("no app is open");
    Files::MakeFolder(folder_);
    for (int idle = 0; static_cast<int>(tried_.size()) < states && idle < 8;) {
        if (Phone::CurrentApp() != app) {
            Phone::I->OpenApp(*app);
            driver_.Wait(1.5);
        }
        const std::string state = StateNow();
        Meet(state);
        if (auto choice = Untried(state); choice.button && ScreenReader::BringIntoView(*choice.button)) {
            idle = 0;
            driver_.Wait(0.1);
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
    for (int i = 0; i < screens; ++i) {
        Flaws::Tell(driver_);
        const auto scroll = Phone::I->apps->GetInside<ScrollView>();
        const Vec2 before = scroll.empty() ? Vec2{} : scroll[0]->Normalized();
        driver_.Swipe({20, 640}, {20, 140}, 0.4);
        driver_.Wait(1);
        if (scroll.empty() || !scroll[0] || scroll[0]->Normalized() == before) return;
    }
}

void Explorer::Tour() {
    for (int32_t i = 0; i < AppCount; ++i) {
        const auto id = static_cast<AppId>(i);
        auto* app = Phone::I->AppOf(id);
        if (!app || StillToCome(id)) continue;
        Phone::I->OpenApp(id);
        driver_.Wait(1.5);
        const auto tabs = app->Tabs();
        for (size_t tab = 0; tab < std::max<size_t>(1, tabs.size()); ++tab) {
            std::printf("%s%s\n", Phone::AppName(id).c_str(), tabs.empty() ? "" : (" · " + tabs[tab]).c_str());
            if (tab) Phone::I->OpenTab(static_cast<int>(tab));
            driver_.Wait(1);
            ReadDown();
        }
        Phone::I->GoHome();
        driver_.Wait(1);
    }
}
