/*
 * Builds the screen that lies over the phone while the player sits in jail, and hooks it into the
 * phone. Build lays a ground that takes all touches, paints the wall and fills a scrolling column
 * from top to bottom; the talk, the inmates and the jobs come from functions shared through
 * JailParts.h. What changes with time refreshes itself from Game::S, so the screen needn't be
 * rebuilt when the term is cut.
 */
#include "UI/Street/JailScreen.h"

#include <algorithm>

#include "Core/Art.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Player/Arrest.h"
#include "Game/Player/Life.h"
#include "Game/Time/GameClock.h"
#include "Net/Sync/JailSync.h"
#include "UI/Chat/TgChat.h"
#include "UI/Kit/ScrollColumn.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/Ads.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Music.h"
#include "UI/Street/JailParts.h"

using namespace Engine;

namespace JailScreen {
namespace {

const Theme& Colors() {
    // Made at the first call and kept, so the reference given to Ui stays good.
    static const Theme theme =
        Theme::Make("#D97706", "#D97706", "#78350F", "#0A0B0F", "#15171C").Luxe(&M, "#1B1917", "#080707");
    return theme;
}

// The wall: seams, the shadow of the bars, a lamp above and cold light from the floor.
void Wall(ObjectArg root) {
    // Each layer of the wall covers the ones before it, so the order of these steps is the order
    // of depth, with the vignette last.
    U::Stretch(U::Sprite(root, Art::Gradient(U::Hex("#24211E"), U::Hex("#060606")), {}, "Wall", false));
    for (int i = 1; i <= 40; i++)
        U::TopStrip(U::Img(root, Black.WithAlpha(0.18f), 0, "Seam"), 34 * static_cast<float>(i), 1.5f);
    // Made far larger than a phone's page, so that its ends don't show when it is turned by 8
    // degrees. The 18 bars stand 62 apart, from 30 to 1084 of its 1100 width.
    auto bars = U::Place(U::New("Bars", root), 0.5f, 0.5f, 0, 0, 1100, 1800);
    bars->rect.SetRotation(-8);
    for (int i = 0; i < 18; i++)
        U::Place(U::Img(bars, Black.WithAlpha(0.16f), 0, "Bar"), 0, 0.5f, 30 + 62 * static_cast<float>(i), 0,
                 14, 1800);
    auto lamp = U::Sprite(root, Art::Glow(), U::Hex("#F59E0B").WithAlpha(0.18f), "Lamp", false);
    U::Place(lamp, 0.5f, 1, 0, -40, 760, 560);
    auto pulse = lamp->object().Add<Pulse>();
    pulse->speed = 0.25f;
    pulse->amount = 0.05f;
    U::Place(U::Sprite(root, Art::Glow(), Color{0.35f, 0.5f, 0.8f, 0.07f}, "Cold", false), 0.5f, 0, 0, 80,
             680, 460);
    U::Stretch(U::Sprite(root, Art::Gradient(Black.WithAlpha(0.05f), Black.WithAlpha(0.75f)), {}, "Vignette",
                         false));
}

// Head

void MusicButton(Ui& row) {
    auto rim = Lux::Metal(row.Root, M, 22, "Music");
    U::LE(rim, {.h = 44, .w = 44, .flexW = 0});
    U::Stretch(Lux::Grad(rim, U::Hex("#1A1816"), U::Hex("#070606"), 20.5f, "Core"), 1.5f, 1.5f, 1.5f, 1.5f);
    auto note = U::Sprite(rim, Icons::Get(Ic::Sound));
    U::Stretch(note, 11, 11, 11, 11);
    auto slash = U::Place(U::Img(rim, Signal::Red, 1, "Slash"), 0.5f, 0.5f, 0, 0, 28, 3);
    slash->rect.SetRotation(45);
    // Paints the button from the setting itself and keeps no state of its own. It runs once for
    // the first look and again after each tap.
    auto show = [=] {
        const bool on = JailMusic::Enabled();
        note->SetColor(on ? Amber : White.WithAlpha(0.4f));
        slash->SetActive(!on);
    };
    show();
    U::Clickable(rim, [show] {
        JailMusic::SetEnabled(!JailMusic::Enabled());
        show();
        Phone::I->Toast(JailMusic::Enabled() ? "Музыка в камере включена" : "Музыка выключена");
    });
}

void Head(Ui& ui) {
    auto panel = Lux::Panel(ui, M, U::Hex("#26221E"), U::Hex("#070606"), Amber.WithAlpha(0.12f), 16, 6);
    Ui row = panel.In(panel.Row(-1, 12));
    Lux::EmblemLE(row.Root, Warm, Ic::Lock, 52, 1, Amber);
    auto lines = U::New("Lines", row.Root);
    U::VL(lines, 2);
    U::LE(lines, {.w = 0, .flexW = 1, .minW = 0});
    Heading(lines, "Следственный изолятор");
    U::TxtW(lines, "СИЗО № 1", 22, White, Align::MiddleLeft, U::Wt::Bold);
    const auto& why = Game::S->jailWhy;
    auto article = Lux::T(lines, "Статья: " + (why.empty() ? "задержание" : why), 12, Lux::Dim);
    article->SetWrap(true);
    MusicButton(row);
}

// How long it lasts

void Term(Ui& ui) {
    auto panel = Lux::Panel(ui, Warm, U::Hex("#2A2016"), U::Hex("#070505"), Amber.WithAlpha(0.16f), 18, 6);
    auto left = Lux::Figure(panel, "До освобождения", "", Amber, 46);
    auto track = U::Img(panel.Root, White.WithAlpha(0.07f), 4, "Track");
    U::LE(track, 8);
    Ui::Border(track, 4, 0.12f);
    auto fill = Lux::Metal(track, Warm, 4, "Fill", true);
    fill->object().rect.SetAnchors({0, 0}, {0.0001f, 1});
    fill->object().rect.SetOffsets({0, 0}, {0, 0});
    auto way = fill->object().Add<SmoothFill>();
    auto served = panel.W("", 12, U::Wt::Medium, Lux::Dim, Align::MiddleCenter);
    // Reads the record anew each time, so a term shortened by an advert shows without a rebuild.
    panel.Live([=] {
        const auto& s = *Game::S;
        // If the start is missing or not before the end, the term is taken as the hour before its
        // end: an end at 10000 gives a start at 6400.
        const double from = s.jailFrom > 0 && s.jailFrom < s.jailUntil ? s.jailFrom : s.jailUntil - 3600;
        // At least one second, so the division below can't be by zero. The time served is held
        // between nothing and the whole: from 1000 to 4600, at 1900, it is 900 of 3600, and the
        // bar stands at 0.25.
        const double whole = std::max(1.0, s.jailUntil - from),
                     past = std::clamp(Game::Now() - from, 0.0, whole);
        left->SetText(Game::TimeLeft(s.jailUntil));
        way->target = static_cast<float>(past / whole);
        // The player is inside, so this counts as the first stay even if the record still says 0.
        served->SetText("Отсижено " + Fmt::Timer(past) + " из " + Fmt::Timer(whole) + " · ходка № " +
                        std::to_string(std::max(1, s.jailCount)));
    });
}

// What one may do

void OpenChat() { TgChat::Open("jail", "Тюремный чат", 0, Phone::I->fullscreen); }

void WatchAdvert() {
    // The record is remembered when the advert starts. If another player's has taken its place by
    // the time the advert calls back, his term is left alone.
    Ads::Show("jail_skip", [same = Game::SameRecord()] {
        if (!same) return;
        // In seconds; the toast here and the button in Build both speak of 10 minutes and must
        // change along with it.
        Game::JailSkip(600);
        Phone::I->Toast("Срок сокращён на 10 минут");
    });
}

std::string Footer() {
    const std::string taken = "Телефон изъят до конца срока — доступен только тюремный чат.";
    // In these two cases the note about seized goods is left out. The reason is compared as text,
    // so this wording has to match the one stored in the record letter for letter.
    if (Game::S->jailWhy == "Решение администрации" || Game::Vip()) return taken;
    return "Изъято незаконное: чёрные наличные, угнанные машины, снаряжение. Деньги на счёте, вклады "
           "и обычные машины остались. " +
           taken;
}

}  // namespace

void Heading(ObjectArg parent, std::string_view caption) {
    Lux::T(parent, Lux::Track(caption), 8, Warm.hi.WithAlpha(0.85f), Align::MiddleLeft, U::Wt::SemiBold);
}

ObjectRef Build(ObjectRef layer) {
    // Takes the touches, so nothing beneath the jail can be used.
    auto shield = U::Img(layer, Black, 0, "JailScreen");
    shield->SetTouchable(true);
    auto root = U::Stretch(shield);
    Wall(root);
    // Hangs on the root, so it goes when the screen goes.
    root->Add<JailMusic>();
    auto area = U::Stretch(U::New("Area", root), 0, Phone::I->StatusH + 6, 0, Phone::I->BottomSafe + 4);
    // The sections appear in the order of the calls below, as each adds itself to the end of the
    // column.
    Ui ui(ScrollColumn(area, 12, {16, 16, 4, 14})->content, Colors());
    Head(ui);
    Term(ui);
    Voice(ui);
    Inmates(ui);
    Work(ui);
    Lux::WideButton(ui, "Тюремный чат", Warm, OpenChat, {.icon = Ic::Comment, .h = 52});
    Lux::WideButton(ui, "Реклама · −10 минут срока", M, WatchAdvert,
                    {.icon = Ic::Timer, .solid = false, .h = 46});
    ui.W(Footer(), 11, U::Wt::Regular, White.WithAlpha(0.42f), Align::MiddleCenter);
    return root;
}

void Install() {
    // May be asked before a record is loaded, hence the test of Game::S. The sections above read
    // the record without such a test, so Build relies on the player being jailed.
    PhoneHooks::Jailed = [] { return Game::S && Game::Jailed(); };
    PhoneHooks::ShowJail = Build;
    PhoneHooks::TickJail = JailSync::Tick;
}

}  // namespace JailScreen
