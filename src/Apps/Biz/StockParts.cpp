/*
 * Holds the state that the stock screens share and the small helpers they draw with. Pages read
 * the market and single companies through two answers, and every change goes out through one
 * action, asking. That action calls Reload, which expires both answers so that the pages do not
 * keep showing old figures. While it is busy, buttons across the screens are disabled by the same
 * object, so it must stay the only one.
 */
#include <cmath>

#include "Apps/Biz/StockUi.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Company/Shares.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Trade/Stocks.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/AvatarPhotos.h"

using namespace Engine;

namespace StockUi {

Answer<NStocksRes> stocks{"/api/stocks", {.every = 10, .news = &Net::LiveVersion}};
// Has no route of its own, because each page passes the one for its company, built by RouteOf.
Answer<NStocksRes> companies{"", {.every = 15, .news = &Net::LiveVersion, .refused = "Нет данных"}};
ServerAction<> asking{[](auto&) { Reload(); }};  // a refusal may tell that the page was out of date

std::string RouteOf(int64_t company) { return "/api/stocks/" + std::to_string(company); }

void Reload() {
    stocks.Expire();
    companies.Expire();
    NetGame::OwnCompanyChanged();
}

// While Net::Me is empty nobody is me, so no offer or company is taken for the player's own.
bool Me(int64_t player) { return Net::Me && Net::Me->id == player; }

// A fraction of the opening price: from 200 to 210 is 0.05. Without an opening price it is 0 and
// not a division by zero.
float Change(const NCompany& company) {
    return company.open < 1
               ? 0
               : static_cast<float>(company.price - company.open) / static_cast<float>(company.open);
}

Color ChangeColor(const NCompany& company) { return company.price < company.open ? Down : Up; }

std::string ChangeText(const NCompany& company) {
    if (company.open < 1) return "0%";
    // The sign is written separately with a proper minus, hence the absolute size. From 10 percent
    // on the decimals are dropped, so 12.4 reads as +12%.
    const auto percent = static_cast<double>(Change(company) * 100), size = std::abs(percent);
    return (percent < 0 ? "−" : "+") + (size < 10 ? Fmt::Dec(size) : Strings::Fixed(size, 0)) + "%";
}

std::string Policy(const NCompany& company) {
    return Strings::Fixed(static_cast<double>(company.divPct * 100), 0) + "%";
}

Color ColorOf(const NCompany& company) { return U::Hex(company.color.empty() ? "#22C55E" : company.color); }

std::string Takes(int64_t sum) { return "Спишется " + Fmt::Rub(sum) + "." + Game::BesidesAccount(sum); }

// The logo as a disc over the first letters of the ticker
void Badge(const Ui& ui, const NCompany& company, float size) {
    const Color color = ColorOf(company);
    auto disc =
        U::Sprite(ui.Root, Art::CircleGradient(Lerp(color, White, 0.2f), Lerp(color, Black, 0.5f)), {}, "T");
    U::LE(disc, {.h = size, .w = size, .flexW = 0});
    // The letters grow with the disc: a badge of 44 gives 13.2, cut to 13.
    U::Stretch(U::TxtW(disc, Strings::Literal(Strings::Cut(company.ticker, 3)), static_cast<int>(0.3f * size),
                       White, Align::MiddleCenter, U::Wt::Bold));
    AvatarPhotos::LogoInto(disc, "stock", std::to_string(company.id), company.logoVer, size / 2);
}

void NumberField(Ui& ui, const Field& field, int64_t value, std::function<void(int64_t)> changed) {
    ui.Caption(field.caption);
    // Text that is not a number, even an empty field, is reported as 0. Callers must treat 0 as
    // nothing entered.
    ui.Input(field.hint, std::to_string(value),
             [changed = std::move(changed)](auto& text) { changed(Strings::ToInt(text).value_or(0)); },
             {.limit = field.digits,
              .content = static_cast<int>(InputField::Content::Whole),
              .icon = field.icon})
        ->HoldsSum();
}

}  // namespace StockUi
