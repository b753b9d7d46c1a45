/*
 * Builds the page of the player's own music: the player card, a button that picks files, the list
 * of tracks and a sheet for deleting them. The tracks and the state of playing live in MyMusic,
 * which the rows and buttons here read and change. The list compares that state with what it last
 * drew ten times a second and rebuilds its rows when they differ. Adding and removing tracks
 * refreshes the whole page instead.
 */
#include "Apps/MyMusic/MyMusicApp.h"

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Lux.h"
#include "UI/Music/MyMusic.h"
#include "UI/Phone.h"

using namespace Engine;
using App = MyMusicApp;
using Strings::Literal;

const Theme MyMusicApp::th = ::Theme::Make("#B26BFF", "#2A0E4A", "#0B0614", "#07050C", "#141020");

void MyMusicApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#160A2A", "#030205", {0.7f, 0.3f, 1, 0.16f}, {1, 0.3f, 0.6f, 0.06f});
}

namespace {

// A length of zero means it is not known yet, and the row then shows no time rather than 0:00.
std::string Time(float length) { return length > 0 ? Fmt::Timer(static_cast<double>(length)) : ""; }

// "song.mp3" gives "MP3". Without a dot rfind returns npos, and npos + 1 wraps to 0, so the whole
// name comes back in capitals.
std::string Kind(const std::string& file) { return Strings::Upper(file.substr(file.rfind('.') + 1)); }

void Tap(int32_t index) { MyMusic::Current == index ? MyMusic::Toggle() : MyMusic::Play(index); }

void Rows(Ui& ui) {
    auto list = ui.List();
    for (int32_t i = 0; i < std::ssize(MyMusic::Tracks()); i++) {
        const auto& track = MyMusic::Tracks()[static_cast<size_t>(i)];
        const bool chosen = i == MyMusic::Current;
        list.Item(
            !chosen           ? Ic::Sound
            : MyMusic::Paused ? Ic::Pause
                              : Ic::Play,
            chosen ? App::Pink : App::Accent, Literal(track.title),
            !chosen           ? Kind(track.file)
            : MyMusic::Paused ? "пауза"
                              : "играет",
            Time(track.len), [i] { Tap(i); }, App::Dim);
    }
}

// Tracks also end by themselves, and the card above has buttons: the rows follow what is heard.
void List(Ui& ui) {
    struct Heard {
        // -2 is no row index, so the first show() finds a difference and builds the rows.
        int32_t track = -2;
        bool paused = false;
        float length = 0;  // known from the first time on
        bool operator==(const Heard&) const = default;
    };
    // The last drawn state sits behind a shared pointer, so this lambda and the copy given to Live
    // compare against the same record.
    auto show = [rows = ui.In(ui.Group(0)), shown = std::make_shared<Heard>()]() mutable {
        const auto track = MyMusic::Now();
        const Heard now{MyMusic::Current, MyMusic::Paused, track ? track->len : 0};
        // exchange stores the new state and returns the old one in a single step. Leaving here
        // when they are equal spares the rows from being cleared and rebuilt on each poll.
        if (std::exchange(*shown, now) == now) return;
        U::Clear(rows.Root);
        Rows(rows);
    };
    show();
    ui.Live(show, 0.1f);
}

void AskToRemove(const MTrack& track, const Action& refresh) {
    // The track is remembered by its id, as the reference may be gone by the time the player
    // confirms. The sheet is refreshed first, then the page behind it.
    auto remove = [id = track.id, refresh] {
        MyMusic::Remove(id);
        refresh();
        Phone::I->RefreshNow();
    };
    Phone::I->Alert("Удалить «" + Literal(track.title) + "»?",
                    "Файл удалится из игры (на телефоне в «Загрузках» он останется).",
                    {{"Удалить", remove, Btn::Danger}, {"Отмена", {}, Btn::Ghost}});
}

void DeleteSheet() {
    Phone::I->Sheet("Удалить трек", [](Ui& ui) {
        if (MyMusic::Tracks().empty()) return ui.Empty(Ic::Sound, "Треков нет", "");
        auto list = ui.List();
        for (auto& track : MyMusic::Tracks())
            list.Item(
                Ic::Trash, U::Hex("#FF453A"), Literal(track.title), Time(track.len), "Удалить",
                [track, refresh = ui.Refresh] { AskToRemove(track, refresh); }, U::Hex("#FF453A"));
    });
}

}  // namespace

void MyMusicApp::Build(Ui& ui) {
    Player(ui);
    Ui row = ui.In(ui.Row(52, 8));
    row.FlexButton(MyMusic::Busy ? "Копируем файлы…" : "Добавить музыку с телефона",
                   [] {
                       // The page is refreshed right after the call and again from the callback,
                       // so that the button can follow Busy at both moments.
                       MyMusic::Pick([] { Phone::I->RefreshNow(); });
                       Phone::I->RefreshNow();
                   },
                   {.icon = Ic::Plus, .enabled = !MyMusic::Busy, .h = 52, .textSize = 15});
    const auto count = std::ssize(MyMusic::Tracks());
    ui.Section("Мои треки",
               count < 1 ? "" : std::to_string(count) + " " + Fmt::Plural(count, "трек", "трека", "треков"));
    if (count < 1)
        return ui.Empty(
            Ic::Sound, "Пока пусто",
            "Добавьте MP3, OGG или WAV с телефона — можно сразу несколько. Музыка хранится только у "
            "вас и играет по всей игре.");
    List(ui);
    ui.Sub("Нажмите на трек — играть, ещё раз — пауза. Музыка играет по всей игре.", 11);
    Ui last = ui.In(ui.Row(42, 8));
    last.FlexButton("Удалить трек…", DeleteSheet, Btn::Glass, {.icon = Ic::Trash, .h = 42, .textSize = 13});
}
