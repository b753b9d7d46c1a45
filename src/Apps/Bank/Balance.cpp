// The card at the head of the bank's first page: whose money it is, and how much.
#include "Apps/Bank/BankApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = BankApp;

void Decorate(Ui& card) {
    const Color light = App::Premium() ? Color{1, 0.85f, 0.5f, 0.18f} : Color{0.25f, 1, 0.55f, 0.16f};
    auto glow = U::Sprite(card.Root, Art::Glow(), light, "Glow", false);
    auto ring = U::Sprite(card.Root, Art::CircleBorder(), White.WithAlpha(0.05f), "Ring", false);
    U::Place(glow, 1, 1, 110, 130, 360, 320);
    U::Place(ring, 1, 1, 90, 120, 300, 300);
    // The card stacks its children in a column; without this, glow and ring would take up places
    // among the rows.
    U::NoLayout(glow);
    U::NoLayout(ring);
}

void Eye(Ui& row) {
    const bool hidden = App::hide();
    auto eye = U::Sprite(row.Root, Art::Circle(), White.WithAlpha(0.08f), "Eye", false);
    U::LE(eye, {.h = 32, .w = 32, .flexW = 0});
    U::Place(U::Sprite(eye, Icons::Get(Ic::Eye), hidden ? App::T2 : White), 0.5f, 0.5f, 0, 0, 16, 16);
    // A bar of 20 by 2, tilted by 40 degrees, crosses the eye out while amounts are covered.
    if (hidden) {
        auto bar = U::Img(eye, App::T2, 1, "Bar");
        U::Place(bar, 0.5f, 0.5f, 0, 0, 20, 2);
        bar->object().rect.SetRotation(-40);
    }
    // The handler keeps the state as it was at build and writes the opposite. The refresh comes
    // after the new setting is stored, so that what is drawn next reads it.
    U::Clickable(eye, [hidden] {
        App::SetHide(!hidden);
        Phone::I->RefreshNow();
    });
}

void Owner(Ui& card) {
    Ui row = card.In(card.Row(36));
    row.Avatar(Game::S->avatar, Widgets::PlayerName(), 34);
    auto name = Ellipsis::Line(row.Root, Strings::Literal(Game::S->firstName), 16, White, U::Wt::SemiBold);
    U::LE(name, {.w = 0, .flexW = 1, .minW = 0});
    if (App::Premium()) {
        auto badge = U::Img(row.Root, App::Gold, 9, "PremiumBadge");
        U::LE(badge, {.h = 18, .w = 70, .flexW = 0});
        U::Stretch(U::TxtW(badge, "PREMIUM", 10, U::Hex("#1A1408"), Align::MiddleCenter, U::Wt::Bold));
    }
    Eye(row);
}

void Amount(Ui& card) {
    auto text = card.W("", 38, U::Wt::Bold, White, Align::MiddleLeft);
    text->SetWrap(false);
    U::LE(text, 48);
    auto count = text->object().Add<CountUp>();
    // The label is created empty and gets its text through this function. It asks hide() at each
    // call instead of remembering the answer from the build.
    count->format = [](int64_t v) { return App::BigMoney(v, 38, App::hide()); };
    count->Set(Game::S->account, true);
    card.Live([count] { count->Set(Game::S->account); });
}

constexpr int64_t LongAmount = 1'000'000'000;  // from here on it would leave its capsule

void Chips(Ui& card) {
    auto row = card.Row(32, 8);
    row->Get<LineGroup>()->SetPadding({0, 0, 2, 0});
    auto cash = App::Capsule(row, Ic::Wallet, App::AccHi());
    auto savings = App::Capsule(row, Ic::Piggy, App::Sky);
    auto score = App::Capsule(row, Ic::Chart, App::Violet);
    // Looks up Game::S on each run, so the capsules follow the current state and not the one from
    // the build.
    const auto show = [=] {
        const GameState& s = *Game::S;
        // Covering comes first, then length: 999 999 999 is still written in full, 1 000 000 000
        // in the short form. Savings use the short form at any size.
        cash->SetText(App::hide() ? "•••" : s.cash < LongAmount ? Fmt::Rub(s.cash) : Fmt::Short(s.cash));
        savings->SetText(App::hide() ? "•••" : Fmt::Short(s.savings));
        // An arrest takes the place of the score, and neither is covered by hide().
        score->SetText(s.arrested ? "арест" : "рейтинг " + std::to_string(s.score));
    };
    // Capsule returns empty labels, so they are filled once here before the live updates take
    // over.
    show();
    card.Live(show);
}

}  // namespace

void BankApp::BalanceWidget(Ui& ui) {
    const Color aura = U::Hex(Premium() ? "#3A2F14" : "#0F4A2A");
    Ui card = Widget(ui, {.pad = 18, .spacing = 8, .aura = aura, .name = "Balance"});
    // Glow and ring are placed partly beyond the card's corner; the mask cuts them off at its
    // edge.
    card.Root->Add<Mask>();
    // Goes before the rows, so that they are drawn over the decoration.
    Decorate(card);
    Owner(card);

    auto& cards = Game::S->cards;
    // The digits are those of the first card in the list; a player without cards sees "0000".
    const auto number = cards.empty() ? "0000" : Last4(*cards.front());
    U::LE(card.W("Все мои деньги · счёт ·· " + number, 13, U::Wt::Medium, White.WithAlpha(0.62f),
                 Align::MiddleLeft),
          18);
    Amount(card);
    Chips(card);
}
