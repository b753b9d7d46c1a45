// The credit score: where it stands, what moves it, and what the bank grants for it.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "Apps/Bank/BankApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Cards.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/RuleTables.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/Ads.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

using App = BankApp;

// Draws the credit score page: a gauge with the current score, the advert that raises it, the
// reasons it moves, and the limits it brings. Everything is read from the game state as the page
// is built, so a change shows only after a redraw. ScoreAd closes that loop: it shows an advert,
// credits the points, and then refreshes the phone or runs what the caller asked for.
constexpr int32_t Best = 999;
// Built once from the rule's own constant, so the button and both texts always name the same gain.
const std::string AdGain = "+" + std::to_string(Game::ScoreAdPts);

// Runs along the arc from its left end to its right one.
void Dot(ObjectArg area, int32_t score) {
    // The clamp keeps the dot on the arc for a score outside 0 to 999.
    const float share = std::clamp(static_cast<float>(score) / Best, 0.0f, 1.0f);
    // Turns the share into an angle in radians that runs backwards: a score of 0 gives pi, the
    // left end, and 999 gives 0, the right end.
    const float angle = (1 - share) * std::numbers::pi_v<float>;
    constexpr float radius = 105;  // of the middle of the arc's band
    auto dot = U::Img(area, White, 8, "Dot");
    // The arc's centre lies 128 below the top of the area. A score of 0 puts the dot at (-105,
    // -128), and the middle of the scale lifts it to about (0, -23). The radius and the offset
    // must follow the size and place of the arc sprite in Gauge.
    U::Place(dot, 0.5f, 1, radius * std::cos(angle), radius * std::sin(angle) - 128, 16, 16);
    Ui::Border(dot, 8, 0.6f);
}

void Gauge(Ui& ui) {
    const int32_t score = Game::S->score;
    Ui card = App::Widget(ui, {.pad = 18, .spacing = 6, .name = "Gauge"});
    auto area = U::New("Area", card.Root);
    U::LE(area, 150);
    U::Place(U::Sprite(area, Art::GaugeArc(), {}, "Arc"), 0.5f, 1, 0, -6, 260, 146);
    Dot(area, score);

    auto number = U::TxtW(area, "", 44, White, Align::MiddleCenter, U::Wt::Bold);
    U::Place(number, 0.5f, 1, 0, -74, 200, 50);
    // The number's text is created empty because CountUp writes it, running from 0 up to the
    // score.
    auto count = number->object().Add<CountUp>();
    count->format = [](int64_t v) { return std::to_string(v); };
    count->StartFrom(0, score);
    auto name = U::TxtW(area, Game::ScoreName(score), 14, App::T2, Align::MiddleCenter, U::Wt::Medium);
    U::Place(name, 0.5f, 1, 0, -118, 200, 20);
    card.W("Шкала 1–999, как в бюро кредитных историй", 12, U::Wt::Regular, App::T3, Align::MiddleCenter);
}

void Raise(Ui& ui) {
    const bool best = Game::S->score >= Best;
    App::H2(ui, "Поднять рейтинг");
    Ui card = App::Widget(ui, {.spacing = 8});
    card.Sub(best ? "У вас максимальный рейтинг — 999."
                  : "Посмотрите рекламный ролик — банк добавит " + AdGain +
                        " к рейтингу. Без ограничений, до 999.",
             12);
    // At the top score the button stays in place but is disabled, since an advert could add
    // nothing.
    App::Pill(
        App::PillRow(card), best ? "Рейтинг максимальный" : "Реклама · " + AdGain + " к рейтингу", Ic::Play,
        [] { App::ScoreAd(); }, true, !best);
}

// Only the advert's gain comes from a constant. The other figures are plain text, so a change to
// those rules has to be repeated here.
void Reasons(Ui& ui) {
    const struct {
        Ic icon;
        Color color;
        std::string title, sub;
    } reasons[] = {
        {Ic::Check, App::Plus, "Платежи вовремя", "+2 за каждый день без просрочки"},
        {Ic::Trophy, App::Plus, "Закрытый кредит", "+25 к рейтингу"},
        {Ic::Warn, App::Minus, "Просрочка", "−20 за каждый день"},
        {Ic::Bolt, App::Amber, "Микрозаймы", "−15 за каждый"},
        {Ic::Play, App::Plus, "Реклама", AdGain + " за каждый ролик, без лимита"},
        {Ic::Doc, App::Sky, "Штрафы оплачены", "+1 за каждый"},
    };
    App::H2(ui, "Что влияет");
    Ui list = App::Widget(ui);
    // Must go by reference: the last row is recognised by its address in the array, and a copy
    // would never match it.
    for (auto& reason : reasons)
        App::Row(list, {.lead = App::IconLead(reason.icon, reason.color),
                        .title = reason.title,
                        .sub = reason.sub,
                        .sep = &reason != std::end(reasons) - 1});
}

}  // namespace

void BankApp::ScorePage(Ui& ui) {
    Gauge(ui);
    Raise(ui);
    Reasons(ui);
    H2(ui, "Ваши лимиты");
    Ui limits = Widget(ui, {.spacing = 4});
    // While loans are locked by level, each row shows the level needed in place of a sum.
    const auto limit = [&](const char* what, int64_t most) {
        limits.KV(what,
                  Game::LoanLocked() ? "с " + std::to_string(Game::LoanLevel) + " уровня" : Fmt::Rub(most));
    };
    limit("Кредит наличными", Game::LoanPromise());
    // His own keeps the limit that it was opened with.
    limit(Game::CreditCard() ? "Новая кредитная карта" : "Кредитная карта", Game::CardLimitFor());
    // The same calculation as MostMicro on the loan page, so both name the same limit.
    limit("Микрозайм", Game::Affordable(Game::MicroMax(), Game::MicroDays, true));
}

void BankApp::ScoreAd(Action then) {
    // The record check is made before the advert starts and tested after it ends. If it no longer
    // holds, no points are credited and the continuation is dropped too.
    Ads::Show("score_up", [then = std::move(then), same = Game::SameRecord()] {
        if (!same) return;
        // A gain of zero skips the sound and the message, but the steps after it still run.
        if (const int32_t gained = Game::ScoreAdWatched(); gained > 0) {
            Sfx::Win();
            Phone::I->Toast(Strings::Format("Кредитный рейтинг +{0} → {1}",
                                            {std::to_string(gained), std::to_string(Game::S->score)}));
        }
        // The caller's continuation replaces the refresh, so a caller that passes one must redraw
        // whatever it needs.
        if (then) return then();
        Phone::I->RefreshNow();
    });
}
