// The wallpapers, among them a photo of the player's own.
#include "Core/Walls.h"

#include "Apps/Settings/SettingsApp.h"
#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Engine/Task.h"
#include "Engine/Worker.h"
#include "Game/Player/Life.h"
#include "Net/Link/Runner.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

// Puts a wallpaper in use, given a built-in index or Art::CustomWall. Settings is opened again
// after the restart, so the player is back in the app he chose it in, and the toast comes last.
void Apply(int32_t index) {
    Game::S->wallpaper = index;
    Phone::I->Restart();  // the home and the lock screen hang it
    Phone::I->OpenApp(AppId::Settings);
    Phone::I->Toast("Обои установлены");
}

void PickOwnWall() {
    // same is taken when the picker opens and tells later whether the same game record is still
    // loaded; a photo picked for one record must not be applied to another.
    AvatarPhotos::PickFor([same = Game::SameRecord()](const AvatarPhotos::Coded& coded) {
        Net::RunTask([=]() -> Task {
            // Tested before the work and again after the wait, as the record can change during
            // either the picking or the saving.
            if (!same) co_return;
            // The worker gets copies of the coded photo and the path, and the path is worked out
            // here, before the job starts.
            auto job = Worker::Start(
                [coded, path = Art::CustomPath()] { return Art::KeepCustomWall(*coded, path); });
            co_await Until(job);
            // Failed() is asked first, so Take() isn't called on a failed job. A failed job and a
            // false result end alike: a toast, with the chosen wallpaper index unchanged.
            const bool kept = !job.Failed() && job.Take();
            if (!same) co_return;
            if (!kept) co_return Phone::I->Toast("Это не изображение", true);
            // The new file has to be read before Apply, whose restart hangs the picture again; the
            // other way round the phone could come up with the earlier photo.
            Art::ReadCustomWall();
            Apply(Art::CustomWall);
        });
    });
}

// A small phone: a frame, coloured when it is the one in use, around a black screen. Returns the screen.
ObjectRef SmallPhone(ObjectArg parent, const std::string& name, bool current, Vec2 size, float radius) {
    auto place = U::New("Place", parent);
    U::LE(place, {.h = size.y, .w = size.x, .flexW = 0});
    auto frame = U::Img(place, current ? SettingsApp::th.accent : U::Hex("#2C2C2E"), radius, name + "Frame");
    U::Place(frame, 0.5f, 0.5f, 0, 0, size.x, size.y);
    // The screen is inset by 3 on each side and its radius is 3 less, so the frame keeps an even
    // width round the corners: radius 20 outside gives 17 inside.
    auto screen = U::Img(frame, Black, radius - 3, name + "Scr");
    U::Stretch(screen, 3, 3, 3, 3);
    // The mask clips whatever is put on the screen to its rounded corners, which is why callers
    // hang their picture on the returned object.
    screen->object().Add<Mask>();
    return &screen->object();
}

void OwnPhoto(Ui& card, bool current) {
    Ui row = card.In(card.Row(120, 12));
    auto screen = SmallPhone(row.Root, "Own", current, {60, 120}, 14);
    auto photo = U::Sprite(screen, Art::CustomWallSprite(), {}, "Photo", false);
    U::Stretch(photo);
    // A photo can have any proportions, so it is fitted after being stretched over the small
    // screen.
    Art::FitWall(photo, Art::CustomWall);
    row.TwoLine("Своё фото", current ? "Сейчас на экране" : "Можно вернуть одним нажатием", 15);
    if (!current)
        card.Button("Поставить своё фото", [] { Apply(Art::CustomWall); },
                    {.icon = Ic::Check, .h = 42, .textSize = 16});
}

void OwnCard(Ui& ui, int32_t chosen) {
    const bool exists = Art::HasCustomWall();
    Ui card = ui.In(ui.Card(14, 8));
    // The preview needs a stored photo. Without one the card holds just the gallery button, which
    // then becomes the primary one.
    if (exists) OwnPhoto(card, chosen == Art::CustomWall);
    card.Button(exists ? "Выбрать другое фото из галереи" : "Своё фото из галереи", PickOwnWall,
                exists ? Btn::Glass : Btn::Primary, {.icon = Ic::Camera, .h = 44, .textSize = 16});
    card.Sub("Фото хранится только на этом телефоне и закрывает экран целиком — края обрезаются.", 12);
}

std::string TimeNow() {
    auto time = Clock::Format(Clock::Utc(), "HH:mm");
    // Drops one leading zero, as a phone's clock does: "09:41" becomes "9:41" and "00:05" becomes
    // "0:05".
    return time[0] == '0' ? time.substr(1) : time;
}

// index must lie from 0 to WallCount - 1: it goes into the table of names unwrapped, so
// Art::CustomWall can't be passed here.
void Cell(Ui& grid, int32_t index, bool current) {
    auto cell = U::New("W", grid.Root);
    U::VL(cell, 8, 0, 0, 0, 0, Align::UpperCenter);
    auto screen = SmallPhone(cell, "", current, {94, 200}, 20);
    U::Stretch(U::Sprite(screen, Art::WallThumb(index), {}, "Thumb", false));
    auto time = U::TxtW(screen, TimeNow(), 22, White, Align::MiddleCenter, U::Wt::SemiBold);
    U::Place(time, 0.5f, 1, 0, -18, 90, 30);
    U::TxtW(cell, Art::WallNames[static_cast<size_t>(index)], 12, current ? grid.T.accent2 : grid.T.text,
            Align::MiddleCenter, U::Wt::Medium);
    U::Clickable(cell, [index] { Apply(index); });
}

}  // namespace

void SettingsApp::Wallpapers(Ui& ui) {
    const int32_t chosen = Game::WallIdx();
    ui.Sub(std::to_string(Art::WallCount) + " обоев · экран блокировки и «Домой»");
    OwnCard(ui, chosen);
    // Three columns of cells 236 high: the small phone takes 200 and the gap 8, which leaves 28
    // for the name. A change to the size in Cell needs one here too.
    Ui grid = ui.In(ui.Grid(3, 236));
    for (int32_t i = 0; i < Art::WallCount; ++i) Cell(grid, i, i == chosen);
}
