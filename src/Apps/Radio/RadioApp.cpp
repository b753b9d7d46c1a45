/*
 * Draws the radio page and turns taps into calls to RadioPlayer, whose state, current station and
 * note are shared by everything here; the page keeps no copy of its own beyond what its callbacks
 * capture. Build asks for the list, then draws the card of the current station and a grid of all
 * of them. The status line on the card refreshes itself, while the play button, the failure note
 * and the cells show what was true when the page was built. The volume lives in the saved game
 * state.
 */
#include "Apps/Radio/RadioApp.h"

#include <cmath>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Music/RadioPlayer.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;
using RadioPlayer::St;
using Strings::Literal;

const Theme RadioApp::th = ::Theme::Make("#FF375F", "#FF375F", "#3A0B16", "#07070A", "#16161C");

namespace {

// The same value as the last colour of the theme above; a change to one does not reach the other.
constexpr Color CardColor = U::Hex("#16161C");

// Connecting and failed count as on too, so the button then offers to stop. Callers may
// dereference Current only after this has returned true.
bool On() { return RadioPlayer::State != St::Off && RadioPlayer::Current; }

// Weighs the channels by how bright they look, from 0 to 1. Yellow (1, 1, 0) gives 0.886 and gets
// dark initials; the accent #FF375F gives about 0.47 and gets white ones.
bool Light(Color c) { return 0.299f * c.r + 0.587f * c.g + 0.114f * c.b > 0.62f; }

// The station's logo, or a disc in its colour with its initials
ObjectRef Badge(ObjectArg parent, const NRadioStation& station, float size) {
    if (auto logo = Art::Shipped("VendaroRadio/" + station.id)) {
        auto badge = U::Sprite(parent, logo, {}, "Badge");
        return &badge->object();
    }
    const Color color = station.color.empty() ? RadioApp::th.accent : Painter::Hex(station.color);
    // A radius of half the size makes the square a disc. The text grows with it: size 60 gives 18,
    // size 62 gives 18.6, rounded to 19.
    auto badge = U::Img(parent, color, size / 2, "Badge");
    U::Stretch(U::TxtW(badge, Literal(RadioApp::Initials(station.name)),
                       static_cast<int>(std::nearbyint(size * 0.3f)),
                       Light(color) ? U::Hex("#2A1E00") : White, Align::MiddleCenter, U::Wt::Bold));
    return &badge->object();
}

// Falls back step by step: the player's station, the one remembered in the game state, the first
// of the list. An empty list gives no station, which callers must handle.
std::optional<NRadioStation> Shown() {
    if (RadioPlayer::Current) return RadioPlayer::Current;
    if (const auto station = RadioPlayer::Find(Game::S->radioStation)) return *station;
    return RadioPlayer::Stations().empty() ? std::nullopt : std::optional(RadioPlayer::Stations().front());
}

std::string Status(const std::optional<NRadioStation>& station) {
    if (!On()) return station ? station->sub : "Выберите станцию";
    // Tested before the connection, so a pause hides the connecting and failed texts.
    if (RadioPlayer::Muted()) return "Пауза: звонок или голосовое";
    if (RadioPlayer::State == St::Connecting)
        return RadioPlayer::Note.empty() ? "Подключаемся…" : RadioPlayer::Note;
    return RadioPlayer::State == St::Failed ? "Станция недоступна" : "● В эфире";
}

void PlayButton(Ui& row, const std::optional<NRadioStation>& station) {
    // Read once and captured, so the icon and the tap always agree. With nothing on and no
    // station, a tap does nothing.
    const bool on = On();
    auto button = U::Img(row.Root, on ? White : RadioApp::th.accent, 26, "Play");
    U::LE(button, {.h = 52, .w = 52, .flexW = 0, .minW = 52});
    U::Stretch(U::Sprite(button, Icons::Get(on ? Ic::Pause : Ic::Play), on ? Black : White), 14, 14, 14, 14);
    U::Clickable(button, [on, station] {
        if (on)
            RadioPlayer::Stop();
        else if (station)
            RadioPlayer::Play(*station);
    });
}

void NowPlaying(Ui& ui) {
    const auto station = Shown();
    Ui card = ui.In(ui.Card(16, 10, CardColor));
    Ui row = card.In(card.Row(64, 12));
    if (station) {
        auto box = U::New("B", row.Root);
        U::LE(box, {.h = 60, .w = 60, .flexW = 0, .minW = 60});
        U::Place(Badge(box, *station, 60), 0.5f, 0.5f, 0, 0, 60, 60);
    }
    auto column = U::New("c", row.Root);
    U::VL(column, 2);
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    Ellipsis::Line(column, station ? Literal(station->name) : "Радио", 17, White, U::Wt::Bold);
    auto status = U::TxtW(column, "", 12, ui.T.sub, Align::MiddleLeft, U::Wt::Medium);
    auto show = [=, sub = ui.T.sub] {
        // The station is the one from building, but the player's state is read anew on each call.
        // The text is set only when it differs.
        if (auto text = Literal(Status(station)); text != status->GetText()) status->SetText(text);
        const bool heard = RadioPlayer::State == St::Playing && !RadioPlayer::Muted();
        status->SetColor(heard ? NetUi::Green : sub);
    };
    // Fills the empty line at once; the repeat every quarter of a second follows.
    show();
    row.Live(show, 0.25f);
    PlayButton(row, station);

    if (RadioPlayer::State == St::Failed && !RadioPlayer::Note.empty()) card.Sub(RadioPlayer::Note, 12);
    auto volume = card.W("", 12, U::Wt::Medium, ui.T.sub);
    auto tell = [volume] {
        // Rounded, not cut off: 0.456 shows 46%.
        volume->SetText(
            "Громкость: " + std::to_string(static_cast<int>(std::nearbyint(Game::S->radioVol * 100))) + "%");
    };
    tell();
    card.Slider(Game::S->radioVol, [tell](float value) {
        // Stored before tell, which reads the value back from there.
        Game::S->radioVol = Clamp01(value);
        tell();
    });
    card.Sub("Во время звонка, записи и прослушивания голосовых радио замолкает само.", 11);
}

void Cell(Ui& grid, const NRadioStation& station) {
    // On() comes first because it guarantees that Current is set.
    const bool chosen = On() && RadioPlayer::Current->id == station.id;
    const bool plays = chosen && RadioPlayer::State == RadioPlayer::St::Playing;
    auto cell = U::New("St_" + station.id, grid.Root);
    auto ground = U::Img(cell, chosen ? RadioApp::th.accent.WithAlpha(0.18f) : CardColor, 18, "Bg");
    U::Stretch(ground);
    if (chosen) Ui::Border(ground, 18, 0.6f);
    U::Place(Badge(cell, station, 62), 0.5f, 1, 0, -10, 62, 62);
    auto line = [&](const std::string& text, int size, Color color, U::Wt weight, float y, float height) {
        auto words = Ellipsis::Line(cell, text, size, color, weight, Align::UpperCenter);
        U::Place(words, 0.5f, 1, 0, -y, 100, height);
    };
    line(Literal(station.name), 12, White, U::Wt::SemiBold, 78, 18);
    line(plays ? "● играет" : Literal(station.sub), 10, plays ? NetUi::Green : grid.T.sub, U::Wt::Regular, 96,
         14);
    // Captures a copy, so the tap does not depend on the list's element staying in place.
    U::Pressable(cell, [station] { RadioPlayer::Toggle(station); }, 0.96f);
}

}  // namespace

std::string RadioApp::Initials(const std::string& name) {
    std::vector<std::string> words;
    // Hyphens become spaces, so "Рок-Волна" counts as two words and gives "РВ". Dropping "Радио"
    // can leave empty pieces, which are skipped.
    for (auto& word : Strings::Split(Strings::Replace(Strings::Replace(name, "Радио", ""), "-", " "), " "))
        if (!word.empty()) words.push_back(word);
    // Reached when the name was nothing but "Радио", spaces or hyphens; the code below needs at
    // least one word.
    if (words.empty()) return "Р";
    if (words.size() > 1) return Strings::Upper(Strings::Cut(words[0], 1) + Strings::Cut(words[1], 1));
    // A single word of up to three letters stays whole, "Рок" as "РОК"; a longer one gives two,
    // "Волна" as "ВО".
    return Strings::Upper(Strings::Length(words[0]) <= 3 ? words[0] : Strings::Cut(words[0], 2));
}

void RadioApp::OnOpen() { RadioPlayer::LoadList(); }

void RadioApp::Build(Ui& ui) {
    // The page draws whatever stations are known at this moment; with none, the heading says 0 and
    // the grid is empty.
    RadioPlayer::LoadList();
    NowPlaying(ui);
    ui.Section("Станции · " + std::to_string(RadioPlayer::Stations().size()));
    Ui grid = ui.In(ui.Grid(3, 116));
    for (auto& station : RadioPlayer::Stations()) Cell(grid, station);
    ui.Sub(
        "Радио работает, пока открыта игра, и заменило фоновую музыку. Станции транслируются через интернет — "
        "нужен стабильный мобильный интернет или Wi-Fi.",
        11);
}
