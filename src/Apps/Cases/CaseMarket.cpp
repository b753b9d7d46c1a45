// Unopened cases between players: to sell one, to buy one, and the banner on the marketplace.
#include "Apps/Cases/CasesApp.h"
#include "Engine/InputField.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Session.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/VGradient.h"
#include "UI/Lux.h"
#include "UI/Phone.h"
#include "UI/Shows/CaseArt.h"

using namespace Engine;

namespace {

constexpr int64_t QuickPrices[] = {50'000'000, 100'000'000, 200'000'000, 500'000'000, 1'000'000'000};
constexpr int64_t FirstPrice = 150'000'000;  // while nobody sells

// Kept per player outside the sheet, because the input field, the chips and the sending all work
// on this one value, and the sheet is rebuilt at every refresh.
Game::OfPlayer<int64_t> sellPrice;

// Two percent under the cheapest one
int64_t UsualPrice() {
    const int64_t least = CasesApp::Market().minPrice;
    // With the cheapest at 150 000 000 a fiftieth is 3 000 000, which gives 147 000 000. The
    // result is held at the least allowed price, however low the market has gone.
    return least < 1 ? FirstPrice : std::max(least - least / 50, LootCase::LeastPrice);
}

void PutUp(const Action& close) {
    // The field accepts unfinished input, so the limit is checked here, before anything is sent.
    if (*sellPrice < LootCase::LeastPrice)
        return Phone::I->Toast("Цена — от " + Fmt::Rub(LootCase::LeastPrice), true);
    // Copied before asking: the player may edit the field while the request is under way, and the
    // message has to name the price that was sent.
    const int64_t price = *sellPrice;
    CasesApp::deed.Ask("/api/cases/sell", NCaseReq{.id = LootCase::CaseId, .price = price}, [=](auto&) {
        Phone::I->Res("", "Кейс выставлен за " + Fmt::Rub(price), true);
        close();
    });
}

void SellPage(Ui& ui) {
    auto box = U::New("Box", ui.Root);
    U::LE(box, 126);
    CaseArt::CaseImage(box, 240);
    ui.Sub(
        "Кейс уйдёт из хранилища и появится на ReruDuvoе. Купит игрок — деньги придут на счёт. Передумаете — "
        "снимите, и он вернётся.",
        12);
    if (const int64_t least = CasesApp::Market().minPrice; least > 0)
        ui.Sub("Сейчас дешевле всего — " + Fmt::Rub(least), 12);
    ui.Input("Цена, ₽", Fmt::Plain(*sellPrice),
             [](auto& text) { *sellPrice = Strings::ToInt(Strings::DigitsIn(text)).value_or(0); },
             {.limit = 15, .content = static_cast<int>(InputField::Content::Whole), .icon = Ic::Cash})
        ->HoldsSum();
    auto chips = ui.Flow();
    // A chip writes the shared price and redraws the sheet, which is how the input field takes
    // over the number and the chosen chip becomes marked.
    for (const int64_t price : QuickPrices)
        Lux::Chip(chips, Fmt::Short(price), LuxMetal::Sapphire, price == *sellPrice,
                  [price, refresh = ui.Refresh] {
                      *sellPrice = price;
                      refresh();
                  });
    // While a deed is under way the button is disabled and changes its words, so a second tap
    // cannot put up the case twice.
    ui.Button(CasesApp::deed ? "Выставляем…" : "Выставить на ReruDuvo", [close = ui.Close] { PutUp(close); },
              {.icon = Ic::Tag, .enabled = !CasesApp::deed, .h = 52});
}

// Buying ----------------------------------------------------------------------------------------------------

void Buy(const NCaseLot& lot) {
    // The price shown to the player is both the sum to pay and a part of the request, so the two
    // cannot differ from each other.
    CasesApp::deed.Pay({.sum = lot.price,
                        .title = "ReruDuvo: «Кейс от QEL 2026»",
                        .refund = "Возврат: кейс не куплен",
                        .poor = "Не хватает денег на счёте"},
                       "/api/cases/buy", NCaseReq{.lot = lot.id, .price = lot.price},
                       [](auto&) { Phone::I->Res("", "Кейс в хранилище — откройте его в «Кейсах»", true); });
}

void AskToBuy(const NCaseLot& lot) {
    // The button captures the whole lot by value, since the question may stay open after the list
    // that the reference points into has been replaced.
    Phone::I->Alert("Купить кейс?",
                    "«Кейс от QEL 2026» за " + Fmt::Rub(lot.price) + " у " +
                        Strings::Literal(lot.sellerNick) + ". Кейс сразу ляжет в хранилище." +
                        Game::BesidesAccount(lot.price),
                    {{"Отмена", {}, Btn::Ghost}, {"Купить", [lot] { Buy(lot); }, Btn::Primary}});
}

void LotRow(Ui& ui, const NCaseLot& lot, bool mine) {
    auto row = CaseArt::Panel(ui.Root, "Lot" + std::to_string(lot.id), U::Hex("#0B1634"), 16, 66, 0.12f);
    U::Place(CaseArt::CaseImage(row, 84), 0, 0.5f, 12, 0, 84, 84 / CaseArt::Aspect);
    // The text runs between the picture and the button. On the left 12 + 84 plus a gap of 10 makes
    // 106; on the right 12 + 98 plus 8 makes 118. Change these numbers together with the sizes
    // they come from.
    CaseArt::Span(Ellipsis::Line(row, Fmt::Rub(lot.price), 16, White, U::Wt::Bold), 106, 118, 10, 22);
    const auto seller = Strings::Literal(lot.sellerNick) + (lot.online ? " · в сети" : "");
    CaseArt::Span(Ellipsis::Line(row, mine ? "Ваш лот" : seller, 11,
                                 mine ? CasesApp::Sum : White.WithAlpha(0.6f), U::Wt::Medium),
                  106, 118, -11, 18);
    auto button = U::Img(row, mine ? White.WithAlpha(0.1f) : White, 12, mine ? "Withdraw" : "Buy");
    U::Place(button, 1, 0.5f, -12, 0, 98, 40);
    if (!mine) VGradient::On(button, U::Hex("#5B8CFF"), U::Hex("#3730A3"));
    Ui::Border(button, 12, 0.2f);
    U::Stretch(U::TxtW(button, mine ? "Снять" : "Купить", 14, White, Align::MiddleCenter, U::Wt::Bold));
    // The capture copies the lot, because the tap comes long after this row was drawn.
    U::Clickable(button, [=] { mine ? CasesApp::Withdraw(lot) : AskToBuy(lot); });
}

// Call it only with something on the market: with no lots there is no lowest price to show. Both
// callers check onMarket first.
std::string OnOffer(const NCasesRes& market) {
    return std::to_string(market.onMarket) + " шт. · от " + Fmt::Short(market.minPrice);
}

void MarketHead(Ui& ui, const NCasesRes& market) {
    auto head = CaseArt::Rounded(ui.Root, "Head", U::Hex("#173A8F"), U::Hex("#050A1C"), 20, 118);
    CaseArt::Glow(head, {0.3f, 0.55f, 1, 0.5f}, 0, 0.5f, {-50, 0}, {280, 220});
    U::Place(CaseArt::CaseImage(head, 150), 0, 0.5f, 16, 0, 150, 150 / CaseArt::Aspect);
    CaseArt::Span(Ellipsis::Line(head, LootCase::CaseTitle, 17, White, U::Wt::Bold), 180, 12, 11, 24);
    CaseArt::Span(Ellipsis::Line(head, market.onMarket < 1 ? "Пока никто не продаёт" : OnOffer(market), 12,
                                 White.WithAlpha(0.7f), U::Wt::Medium),
                  180, 12, -13, 18);
    Ui::Border(head, 20, 0.2f);
}

void MarketPage(Ui& ui) {
    const auto reply = CasesApp::market.Await(ui);
    // Until a reply is there, no head or list can be drawn, so the page stops here.
    if (!reply) return;
    MarketHead(ui, *reply);
    if (const int32_t have = CasesApp::Have(); have > 0)
        ui.Button("Продать свой кейс · в хранилище " + std::to_string(have),
                  [close = ui.Close] {
                      // This sheet is closed first, so the selling sheet takes its place.
                      close();
                      CasesApp::SellSheet();
                  },
                  Btn::Glass, {.icon = Ic::Tag, .h = 42});
    // Without a signed-in player the id is -1, a value not expected of a seller, so the lots
    // appear as those of others.
    const int64_t me = Net::Me ? Net::Me->id : -1;
    for (auto& lot : reply->lots) LotRow(ui, lot, lot.seller == me);
    if (reply->lots.empty())
        ui.Empty(Ic::Gift, "Пока никто не продаёт",
                 "Выставьте свой кейс из хранилища — его купят другие игроки.");
}

}  // namespace

void CasesApp::SellSheet() {
    if (Have() < 1) return Phone::I->Toast("В хранилище нет кейсов", true);
    // A price from an earlier visit is kept if it is still allowed. Only a missing or too low one
    // is replaced by the suggestion.
    if (*sellPrice < LootCase::LeastPrice) *sellPrice = UsualPrice();
    Phone::I->Sheet("Продать кейс", SellPage, &th);
}

void CasesApp::MarketSheet() { Phone::I->Sheet("Кейсы на ReruDuvoе", MarketPage, &th); }

void CasesApp::Withdraw(const NCaseLot& lot) {
    // Goes through the same deed as selling and buying, so the state that disables the selling
    // button covers this request as well.
    deed.Ask("/api/cases/unsell", NCaseReq{.lot = lot.id},
             [](auto&) { Phone::I->Toast("Кейс вернулся в хранилище"); });
}

void CasesApp::MarketBanner(Ui& ui) {
    market.Look();
    const auto now = Market();
    // With nothing on offer and no case to sell, the banner would lead nowhere useful and is left
    // out.
    if (now.onMarket < 1 && Have() < 1) return;
    auto picture = U::Img(ui.Root, White, 20, "CasesBanner");
    U::LE(picture, 94);
    VGradient::On(picture, U::Hex("#173A8F"), U::Hex("#070C22"));
    // Clips what is larger than the banner: the shine is 200 high against 94 and travels from -40
    // to 500, and the glow reaches over the edges too.
    picture->object().Add<Mask>();
    CaseArt::Glow(picture, {0.3f, 0.55f, 1, 0.55f}, 0, 0.5f, {-60, 0}, {280, 220});
    U::Place(CaseArt::CaseImage(picture, 130), 0, 0.5f, 12, 0, 130, 130 / CaseArt::Aspect);
    // Captures by reference, which is fine because it is used only within this call. The left
    // inset of 154 is 12 + 130 for the picture plus a gap of 12; the right one of 38 clears the
    // arrow, which takes 14 + 18.
    const auto line = [&](std::string_view s, int size, Color color, U::Wt weight, float y, float h) {
        CaseArt::Span(Ellipsis::Line(picture, s, size, color, weight), 154, 38, y, h);
    };
    line("НОВОЕ · ЛИМИТИРОВАННЫЕ МАШИНЫ", 10, Kicker, U::Wt::Bold, 22, 16);
    line("Кейсы от QEL 2026", 17, White, U::Wt::Bold, 2, 24);
    const auto offer =
        now.onMarket < 1 ? "Выставьте свой кейс или откройте «Кейсы»" : "У игроков: " + OnOffer(now);
    auto text = U::TxtW(picture, offer, 11, White.WithAlpha(0.72f), Align::MiddleLeft, U::Wt::Medium);
    text->SetBestFit(8, 11);  // cut, it would lose where to go
    CaseArt::Span(text, 154, 38, -20, 16);
    U::Place(U::Sprite(picture, Icons::Get(Ic::ChevronR), White.WithAlpha(0.6f)), 1, 0.5f, -14, 0, 18, 18);
    CaseArt::Shine(picture, {.width = 40,
                             .height = 200,
                             .alpha = 0.14f,
                             .tilt = -20,
                             .every = 4,
                             .takes = 1.2f,
                             .from = -40,
                             .to = 500});
    Ui::Border(picture, 20, 0.24f);
    U::Clickable(picture,
                 [offered = now.onMarket > 0] { offered ? MarketSheet() : Phone::I->OpenApp(AppId::Cases); });
}
