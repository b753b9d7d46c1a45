/*
 * Settles the look of the bank and the state behind its badge and covered amounts. Premium
 * compares the player's money with a threshold, and both theme and backdrop ask it at each call,
 * so the colours follow the money without a stored flag.
 */
#include "Apps/Bank/BankApp.h"

#include "Core/Art.h"
#include "Engine/Prefs.h"
#include "Game/Money/Payments.h"

using namespace Engine;

namespace {

constexpr int64_t Rich = 50'000'000;  // more than this makes the bank golden

::Theme Scheme(std::string_view accent, std::string_view heroTop, std::string_view heroBottom,
               std::string_view bg, std::string_view card, std::string_view accent2, Color onAccent) {
    auto theme = ::Theme::Make(accent, heroTop, heroBottom, bg, card);
    theme.accent2 = U::Hex(accent2);
    theme.onAccent = onAccent;
    return theme;
}

}  // namespace

// Seen clears the counter but not the arrest: 3 unseen entries and an arrest make 4, and 1 remains
// afterwards.
int BankApp::Badge() const { return Game::S->unseenBank + (Game::S->arrested ? 1 : 0); }
void BankApp::Seen() { Game::S->unseenBank = 0; }

// Without a loaded game the answer is false, so the colours can be asked for at any time. Exactly
// 50 000 000 is still the usual bank.
bool BankApp::Premium() { return Game::S && Game::Money() > Rich; }

const ::Theme& BankApp::th() {
    // Both themes are built once and live on, which keeps the returned reference valid; only the
    // choice between them is made anew.
    static const auto usual = Scheme("#21A038", "#123F25", "#07120B", "#070908", "#17191A", "#3FD07F", White);
    static const auto premium =
        Scheme("#E2C58A", "#2A2210", "#0B0906", "#070605", "#17150F", "#F3DFAE", U::Hex("#1A1408"));
    return Premium() ? premium : usual;
}

bool BankApp::hide() { return Prefs::Number("bank_hide") == 1; }
void BankApp::SetHide(bool hidden) { Prefs::Set("bank_hide", hidden ? 1 : 0); }

void BankApp::Backdrop(ObjectRef bg) {
    const bool premium = Premium();
    const Color top = U::Hex(premium ? "#13100A" : "#0A110D");
    U::Stretch(U::Sprite(bg, Art::Gradient(top, U::Hex("#050605")), {}, "Back", false));

    const Color glow = premium ? Color{1, 0.82f, 0.45f, 0.09f} : Color{0.15f, 0.85f, 0.42f, 0.11f};
    U::Place(U::Sprite(bg, Art::Glow(), glow, "Glow", false), 0.5f, 1, 0, 120, 860, 600);
    const Color glow2 = premium ? Color{1, 0.9f, 0.7f, 0.03f} : Color{0.1f, 0.65f, 0.95f, 0.035f};
    U::Place(U::Sprite(bg, Art::Glow(), glow2, "Glow2", false), 1, 0.55f, 160, 0, 560, 560);
}
