// The surface that the phone is drawn on: its canvas, its layers, and how both fit the window.
#include <algorithm>
#include <cmath>

#include "Core/Walls.h"
#include "Engine/App.h"
#include "Engine/Device.h"
#include "Engine/Input.h"
#include "Engine/Prefs.h"
#include "Game/Model.h"
#include "UI/Motion/Snow.h"
#include "UI/Phone/AppView.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/State.h"
#include "UI/Phone/WallParticles.h"

using namespace Engine;

namespace {

constexpr int32_t CanvasOrder = 10;
constexpr Vec2 Reference{430, 932};
constexpr float FramedFrom = 1.08f * 430 / 932;  // width ÷ height of windows too wide for a bare phone
constexpr Vec2 InFrame{430 * 932 / 898.0f, 932 * 932 / 898.0f};  // leaves room for the case

// Room that the home screen needs between its top and its bottom bars.
constexpr float HomeHeight = 850;

struct LayerName {
    const char* name;
    ObjectRef Phone::* layer;
};
constexpr LayerName Layers[] = {
    {"Wallpaper", &Phone::wallpaper},
    {"WallFx", &Phone::wallFx},
    {"SnowFx", &Phone::snowFx},
    {"Home", &Phone::home},
    {"Apps", &Phone::apps},
    {"Onboard", &Phone::onboard},
    {"Overlay", &Phone::overlay},
    {"Lock", &Phone::lock},
    {"Center", &Phone::center},
    {"Jail", &Phone::jail},
    {"Banners", &Phone::banners},
    {"Status", &Phone::status},
    {"Fullscreen", &Phone::fullscreen},
    {"NetGate", &Phone::netGate},
    {"NetPush", &Phone::netPush},
    {"Keyboard", &Phone::keyboardLayer},
    {"Brightness", &Phone::brightness},
};

// A finger is never perfectly still: the sharper the screen, the more pixels it may move before it drags.
void SetDragThreshold() {
    float dpi = Device::Dpi();
    Input::SetDragThreshold(dpi > 0 ? std::max(8.0f, std::floor(dpi * 0.06f)) : 10.0f);
}

}  // namespace

int Phone::MaxHz() { return static_cast<int>(std::nearbyint(Device::RefreshRate())); }

int Phone::FullRate() { return Prefs::Number("vendaro_fps60") == 1 ? 60 : std::clamp(MaxHz(), 60, 144); }

void Phone::ApplyFrameRate() {
    Device::SetVerticalSync(false);
    Device::SetTargetRate(FullRate());
}

void Phone::BuildCanvas() {
    SetDragThreshold();
    state->canvas = object().Add<Canvas>();
    state->canvas->MakeRoot(CanvasOrder, Reference);

    state->frame = U::New("Frame", this);
    auto bezel = U::Img(state->frame, U::Hex("#1A1B1F"), 64, "Bezel");
    U::Stretch(bezel, -13, -13, -13, -13);
    U::Stretch(U::Img(bezel, Black, 60, "BezelIn"), 3, 3, 3, 3);
    state->bezel = &bezel->object();

    auto glass = U::Img(state->frame, Black, 52, "Screen");
    screen = U::Stretch(glass);
    screen->Add<Mask>();

    for (auto& [name, layer] : Layers) this->*layer = U::Stretch(U::New(name, screen));
    wallpaper->Add<Image>()->SetSprite(Art::Wallpaper(0));  // until the home screen hangs the player's own
    Art::FitWall(wallpaper->Get<Image>(), 0);
    brightness->Add<Image>()->SetColor(Clear);
    for (auto& layer : {wallFx, snowFx, home}) U::Isolate(layer);
    snowFx->Add<Snow>()->falls = [] { return Game::S && Game::S->snow; };
    wallFx->SetActive(false);  // until a home screen with the right picture is there
    wallFx->Add<WallParticles>();

    Adapt(true);
    BuildStatusBar();
}

bool Phone::Framed() const { return state->framed; }
ObjectRef Phone::TopLayer() const { return netPush ? netPush : fullscreen; }

// Fills the window like a real phone, or stands in it as a device with a case when the window is wide.
void Phone::Adapt(bool force) {
    auto pixels = Device::ScreenPixels();
    auto safe = Device::SafeArea();
    if (!force && pixels == state->pixels && safe == state->safeArea) return;
    state->pixels = pixels;
    state->safeArea = safe;

    bool framed = state->framed = pixels.x / std::max(pixels.y, 1.0f) > FramedFrom;
    // The canvas makes the room, not a scale on the phone: letters are only sharp at the size they are made for.
    state->canvas->MakeRoot(CanvasOrder, framed ? InFrame : Reference);
    state->canvas->SetMatch(framed ? 1.0f : 0.0f);
    state->bezel->SetActive(framed);
    auto glass = screen->Get<Image>();
    screen->Get<Mask>()->SetEnabled(framed);
    if (framed) {
        U::Place(state->frame, 0.5f, 0.5f, 0, 0, Reference.x, Reference.y);
        U::Round(glass, 52);
        StatusH = 52;
        BottomSafe = 22;
    } else {
        U::Stretch(state->frame);
        glass->SetSprite(nullptr);
        glass->SetMode(Image::Mode::Simple);
        float pixelsPerUnit = std::max(pixels.x / Reference.x, 0.01f);
        StatusH = std::max(46.0f, (pixels.y - safe.Top()) / pixelsPerUnit + 10);
        BottomSafe = std::max(18.0f, safe.y / pixelsPerUnit + 8);
    }

    // On short screens the home screen shrinks a little instead of running into its dock.
    float height = screen->rect.Height();
    float scale = std::min(1.0f, height / (StatusH + BottomSafe + HomeHeight));
    U::Place(home, 0.5f, 0.5f, 0, 0, Reference.x, height / scale);
    home->rect.SetScale(scale);
}

// After the window changed: whatever was built around the old status bar and bottom inset moves to the new
// ones.
void Phone::FitToInsets() {
    float top = StatusH, bottom = BottomSafe;
    Adapt(false);
    if (std::abs(StatusH - top) < 1 && std::abs(BottomSafe - bottom) < 1) return;
    BuildStatusBar();
    if (PhoneHooks::TermsOpen() && PhoneHooks::RebuildTerms) PhoneHooks::RebuildTerms();
    if (home->ChildCount() > 0) BuildHome(false);
    if (state->locked && !state->unlocking) ShowLock();
    if (view) view->FitToInsets();
    RefreshNow();
}

Ref<Image> Phone::Glass(ObjectArg parent, float radius, std::string_view name) {
    auto panel = U::Img(parent, {0.09f, 0.09f, 0.12f, 0.55f}, radius, name);
    Ui::Border(panel, radius, 0.1f);
    return panel;
}
