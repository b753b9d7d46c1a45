/*
 * Shows the finished licence, made from the shared answers, with the starting money and a tip. It
 * is still a preview: the number is masked, and the player is registered from the same answers
 * when the button is pressed.
 */
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/Registration.h"
#include "Game/Tables/Data.h"
#include "UI/FirstRun/Steps.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace Onboarding {
namespace {

// The real number is drawn at the registration.
std::string NumberPreview(const ::Region& region) {
    // Needs a region with at least one code. The code is copied, so padding leaves the table
    // alone: "5" gives "05 ·· ······", and "177" is cut to "17 ·· ······".
    auto code = region.codes.front();
    if (code.size() < 2) code.insert(0, 2 - code.size(), '0');
    return code.substr(0, 2) + " ·· ······";
}

void StartingMoney(Ui& page) {
    // These sums are text only; changing them here does not change what the registration gives.
    Ui card = page.In(page.Card(16, 8));
    card.W("Стартовый капитал", 16, U::Wt::SemiBold);
    card.KV("На счёте Zorozozo", Fmt::Rub(40000), Signal::Green);
    card.KV("Наличными", Fmt::Rub(15000));
    card.KV("Гараж", "Колхозный, 1 место");
}

void Tip(Ui& page) {
    Ui card = page.In(page.Card(14, 6, page.T.accent.WithAlpha(0.12f)));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Info, row.T.accent, 32);
    auto text =
        row.W("Начните с подработки, поймайте дешёвый ВАЗ на аукционе, отремонтируйте и продайте дороже.", 13,
              U::Wt::Regular, {}, Align::MiddleLeft);
    // With no width of its own and a flexible share, the text takes what the badge leaves and
    // wraps there.
    U::LE(text, {.w = 0, .flexW = 1, .minW = 0});
}

void Register() {
    const auto& a = answers;
    // Comes before Finish, which deletes the stored copy of the answers.
    Game::Register(a.last, a.first, a.middle, a.avatar, a.region, a.signature);
    Finish();
}

}  // namespace

void License(Ui& page, Ui& strip) {
    // The index is not tested here; TakeUp tests it for answers read from the preferences.
    const auto& region = Data::Regions()[static_cast<size_t>(answers.region)];
    Head(page, "Готово!", "ГИБДД " + region.name + " выдало водительское удостоверение категории B.");
    Widgets::License(page, {.last = answers.last,
                            .first = answers.first,
                            .middle = answers.middle,
                            .avatar = answers.avatar,
                            .region = region.name,
                            .signature = answers.signature,
                            .number = NumberPreview(region),
                            .birth = "—",
                            .issued = Clock::Format(Clock::Utc(), "dd.MM.yyyy")});
    StartingMoney(page);
    Tip(page);
    strip.Button("Начать игру", Register, Btn::Success);
}

}  // namespace Onboarding
