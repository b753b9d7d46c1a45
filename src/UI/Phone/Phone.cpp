// How the phone comes to life: everything that happens once, in its order.
#include "Core/Walls.h"
#include "Engine/App.h"
#include "Engine/Device.h"
#include "Engine/Log.h"
#include "Game/Model.h"
#include "Game/Player/Life.h"
#include "Game/Player/Rating.h"
#include "Game/Save/Save.h"
#include "Game/Time/Tick.h"
#include "Net/Link/Net.h"
#include "UI/Cars/CarPhotos.h"
#include "UI/Phone/FrameGovernor.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Music.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/State.h"
#include "UI/Phone/WallOwner.h"
#include "UI/Stage/Stage.h"

using namespace Engine;

Ref<Phone> Phone::I;

Ref<Phone> Phone::Start(Apps apps) {
    if (I) return I;
    Object::Create("VendaroAuto")->Add<Phone>();
    I->registry = std::move(apps);
    I->ComeToLife();
    FrameGovernor::Init();
    if (PhoneHooks::PlayIntro) PhoneHooks::PlayIntro();
    return I;
}

void Phone::OnCreate() {
    I = this;
    state = std::make_shared<State>();
}

void Phone::ComeToLife() {
    ApplyFrameRate();
    U::InitFont();
    Sfx::Init(object());
    object().Add<PhoneMusic>();
    CarPhotos::Init(object());
    BuildCanvas();
    Game::Load();  // without a usable save the record is fresh and unregistered
    Log::Guard("own wallpaper", FollowWallOwner);
    Art::Wallpaper(Game::WallIdx());  // painted while the rest comes to life
    Listen();
    Net::Init();

    if (!Game::S || !Game::S->registered) return MeetPlayer();
    Log::Guard("first tick", Game::Tick);
    Log::Guard("home screen", [this] { BuildHome(); });
    Log::Guard("lock screen", [this] { ShowLock(); });
}

void Phone::MeetPlayer() {
    if (PhoneHooks::StartOnboarding) return PhoneHooks::StartOnboarding(onboard);
    auto text = U::TxtW(onboard, "Первый запуск недоступен в этой сборке", 17, U::A(White, 0.7f),
                        Align::MiddleCenter, U::Wt::Medium);
    U::Stretch(text, 40, 0, 40, 0);
}

// Whatever happens to the game reaches the screen through these.
void Phone::Listen() {
    auto listen = [this](auto& event, auto listener) {
        int number = event.Add(listener);
        state->unlisten.push_back([&event, number] { event.Remove(number); });
    };
    auto s = state;
    listen(Game::Changed, [s] { s->dirty = true; });
    listen(Game::BgChanged, [s] { s->bgDirty = true; });
    listen(Game::OnNotify, [s](AppId app, const std::string& title, const std::string& text) {
        // Whoever comes back after a week hears of much at once: the newest drop in, all are under the bell.
        constexpr size_t most = 3;
        if (s->bannerQueue->size() >= most) s->bannerQueue->pop_front();
        s->bannerQueue->push_back({app, title, text});
        (Game::Ticking() ? s->bgDirty : s->dirty) = true;
    });
    listen(Net::Changed, [s] {
        auto* app = I ? I->OpenedApp() : nullptr;
        if (app && app->FromServer()) s->dirty = true;
    });
    listen(App::paused, [] { Game::SaveNow(); });  // the system may end a paused program without a word
    listen(App::resumed, Game::RateCheck);
    listen(App::focusChanged, [s](bool here) {
        s->elsewhere = !here;
        Device::KeepAwake(here);  // behind other windows the machine may lock itself
        // Nobody is caught behind a locked screen.
        if (auto chase = Stage::Top()) here ? chase->BackAgain() : chase->AwaitTouch();
    });
    listen(App::quitting, [] { Game::SaveNow(); });
}

void Phone::OnDestroy() {
    for (auto& stop : state->unlisten) stop();
}
