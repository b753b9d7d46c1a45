// What the tab of the battle shows between battles: the last result, when the next one is, and how points are
// made.
#include <algorithm>
#include <cmath>

#include "Apps/ClubWar/ClubWarApp.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/War/Battles.h"
#include "Game/War/Cities.h"
#include "UI/Kit/Ticker.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/MoscowTime.h"
#include "UI/Online/NetUi.h"

using namespace Engine;

namespace {

using App = ClubWarApp;

Ref<Text> Centred(ObjectArg card, const std::string& text, int size, Color color, U::Wt weight, float top,
                  float height) {
    auto line = U::TxtW(card, text, size, color, Align::MiddleCenter, weight);
    U::TopStrip(line, top, height, 12, 12);
    return line;
}

// Three answers: no club, a club without cities, or the number of cities held with the bonus they
// bring. A city counts when its club equals the player's own.
std::string HoldsNow(const NWarView& war) {
    const auto club = App::MyClub();
    if (club.empty()) return "Вступите в клуб в «Deruvuziах», чтобы биться за города.";
    const auto cities = std::ranges::count(war.cities, club, &NWarCity::club);
    if (!cities) return "У вашего клуба пока нет городов — победа в битве, и город ваш.";
    return Strings::Format("Ваш клуб держит {0} {1} · +{2}% к доходу",
                           {std::to_string(cities), Fmt::Plural(cities, "город", "города", "городов"),
                            std::to_string(war.bonus)});
}

// Slots stand 96 apart and are 86 wide, which leaves gaps of 10. Starting at -96 centres the row
// for three hours (-96, 0, 96); another number of windows needs another start.
void Windows(ObjectArg card, int64_t next) {
    float x = -96;
    for (const int32_t hour : War::Windows) {
        const auto text = std::to_string(hour) + ":00";
        // Compared as text, so a slot lights up only if the next battle starts on the full hour.
        // HH writes two digits, hence the windows have to be hours from 10 on. Without a next
        // battle no slot is lit.
        const bool coming = next > 0 && QelUi::MskAt(next, "HH:mm") == text;
        auto pill = U::Place(U::Img(card, coming ? App::Red : White.WithAlpha(0.08f), 14, "Slot"), 0.5f, 1, x,
                             -136, 86, 30);
        Ui::Border(pill, 14, 0.12f);
        U::Stretch(U::TxtW(pill, text, 13, White, Align::MiddleCenter, U::Wt::Bold));
        if (coming) pill->Add<Pulse>()->amount = 0.15f;
        x += 96;
    }
}

}  // namespace

// Without a next battle the countdown and its ticker are left out; the slots and the club's own
// line are shown in either case.
void ClubWarApp::NextCard(Ui& ui, const NWarView& war) {
    auto card = StageCard(ui, 250, "#22060B", "#050506", 0.12f);
    auto glow = U::Sprite(card, Art::Glow(), Red.WithAlpha(0.28f), "Glow", false);
    U::Place(glow, 0.5f, 0.5f, 0, 20, 460, 380);
    U::Place(U::Sprite(card, Icons::Get(Ic::Fire), Color{1, 0.3f, 0.3f, 0.07f}), 0.5f, 0.5f, 0, 20, 210, 210);
    Centred(card, "СЛЕДУЮЩАЯ БИТВА", 11, Red, U::Wt::Bold, 22, 16);
    if (war.next > 0) {
        auto left = Centred(card, "", 46, White, U::Wt::Bold, 44, 56);
        left->object().Add<Shadow>()->Set(Red.WithAlpha(0.6f), {0, -3});
        Centred(card, "в " + QelUi::MskAt(war.next, "HH:mm") + " по Москве · объявление за 10 минут", 12, Dim,
                U::Wt::Medium, 104, 18);
        // next is copied and the view is not asked again, so the countdown keeps to the battle
        // known when the card was built. Four ticks a second keep the shown second at most about a
        // quarter late; at zero it stops instead of going below.
        card->Add<Ticker>()->Set(0.25f, [=, next = war.next, t0 = Clock::Now()] {
            left->SetText(Fmt::Timer(static_cast<double>(std::max<int64_t>(0, next - NetUi::Now()))));
            // Swings between 0.20 and 0.36, once in about 3.1 seconds.
            glow->SetColor(
                Red.WithAlpha(0.28f + 0.08f * static_cast<float>(std::sin(2 * (Clock::Now() - t0)))));
        });
    }
    Windows(card, war.next);
    // The line break belongs to the reason, so that no empty line is left when there is none.
    const auto why = war.nextWhy.empty() ? "" : "\n" + Esc(war.nextWhy);
    auto own = U::TxtW(card, HoldsNow(war) + why, 13, White, Align::MiddleCenter, U::Wt::SemiBold);
    U::BottomStrip(own, 14, 54, 20, 20);
}

// Any winner other than 1 or 2 counts as a draw, and winner is then null: each use below has to
// ask first.
void ClubWarApp::Result(Ui& ui, const NWarView& war) {
    const auto* winner = war.winner == 1 ? &war.a : war.winner == 2 ? &war.b : nullptr;
    auto card = StageCard(ui, 232, "#2A1A04", "#070505", 0.16f);
    U::Place(U::Sprite(card, Art::Glow(), Gold.WithAlpha(0.4f), "Glow", false), 0.5f, 1, 0, 180, 420, 360);
    Centred(card, winner ? "ПОБЕДА" : "НИЧЬЯ", 12, Gold, U::Wt::Bold, 18, 16);
    // Hands back the frame so that the winner's can pulse. In a draw the two frames of 88 stand at
    // -52 and 52, with a gap of 16 between them.
    auto club = [&](const NWarSide& side, Color color, float x) {
        auto frame = GradientBox(card, Lerp(color, White, 0.4f), Lerp(color, Black, 0.4f), 26, 0, "Frame");
        U::Place(frame, 0.5f, 1, x, -42, 88, 88);
        U::Place(Logo(frame, side, 80, color), 0.5f, 0.5f, 0, 0, 80, 80);
        return frame;
    };
    if (winner)
        club(*winner, war.winner == 1 ? ColA(war) : ColB(war), 0)->Add<Pulse>()->amount = 0.08f;
    else
        club(war.a, ColA(war), -52), club(war.b, ColB(war), 52);
    // Matters only in a draw: if either side was defending, the city stays with its holder,
    // otherwise it stays free.
    const bool held = war.a.defender || war.b.defender;
    // The verbs of a victory need the city's name in the accusative; the sentence for a draw
    // begins with the name as it is.
    const auto verdict = winner ? Called(winner->tag, winner->name) + " — " +
                                      (winner->defender ? "удержал " : "захватил ") +
                                      War::Accusative(war.cityName)
                                : war.cityName + (held ? " остаётся у хозяина" : " остаётся свободным");
    auto text = Fit(card, verdict, 12, 17, White, U::Wt::Bold, Align::MiddleCenter);
    U::BottomStrip(text, 46, 44, 16, 16);
    // Always first club to second, whoever has won.
    auto score = U::TxtW(card, Fmt::Num(war.a.score) + " : " + Fmt::Num(war.b.score), 15, Gold,
                         Align::MiddleCenter, U::Wt::Bold);
    U::BottomStrip(score, 18, 22);
}

void ClubWarApp::Rules(Ui& ui) {
    struct Rule {
        Ic icon;
        Color color;
        const char* title;
        // A string, unlike the title, because some texts are put together with numbers at run
        // time.
        std::string text;
    };
    // MostTaps and MostBonus come from the game's constants and follow them. The other figures,
    // such as 120 to 40 000 points or ×1,2, are typed in and have to be changed here by hand when
    // the game changes.
    const Rule rules[] = {
        {Ic::Fire, Red, "Топить за клуб",
         "+1 очко в секунду, до " + Fmt::Num(War::MostTaps) + " нажатий за битву"},
        {Ic::Bolt, Gold, "Бусты", "от 120 до 40 000 очков — игровые деньги сгорают"},
        {Ic::Car, Ember, "Машина в бой",
         "1 очко за 10 000 ₽ стоимости, номер до ×3 — машина "
         "сгорает"},
        {Ic::Users, U::Hex("#60A5FA"), "Кто бьётся",
         "только члены двух клубов, вступившие до объявления войны"},
        {Ic::Trophy, Gold, "Награда",
         "город клубу, участникам +2–8% к доходу от машин и подработки (по значимости города, всего до " +
             std::to_string(War::MostBonus) +
             "%), деньги и опыт в общак и деньги каждому бойцу (лучшему ×1,2); за удержание — половина"},
    };
    Head(ui, "Как набирать очки");
    auto card = Panel(ui.Root, -1, "Rules");
    U::VL(card, 10, 14, 14, 14, 14);
    Ui list = ui.In(card);
    for (auto& rule : rules) {
        Ui row = list.In(list.Row(-1, 12));
        row.IconBadge(rule.icon, rule.color);
        Ui texts = row.In(U::New("Col", row.Root));
        U::VL(texts.Root, 2);
        // The column starts from no width and takes what the badge leaves over, so long texts wrap
        // instead of widening the row.
        U::LE(texts.Root, {.w = 0, .flexW = 1, .minW = 0});
        texts.W(rule.title, 13, U::Wt::Bold, White);
        texts.W(rule.text, 11, U::Wt::Regular, Dim);
    }
}
