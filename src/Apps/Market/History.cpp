// The page "История сделок": everything the player has sold and bought.
#include <algorithm>

#include "Apps/Market/Trade.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Online/PlayerSheet.h"

using namespace Engine;
using Strings::Literal;

namespace MarketOnline {
namespace {

// Across the parent's width, so far above its middle.
void Span(ObjectArg rt, float l, float r, float y, float h) {
    // The left and right insets are fixed while the width follows the parent. With y 22 and h 20
    // the box reaches from 12 to 32 above the middle.
    Lux::Abs(rt, 0, 0.5f, 1, 0.5f, l, y - h / 2, -r, y + h / 2);
}

struct Look {
    bool sale;
    std::string whom, sign;
    Color color;  // of the stripe
};

Look LookOf(const NListing& d) {
    // The test for 0 keeps a deal without a seller from passing as the player's own sale when
    // MyId() is 0 too. What is not a sale counts as a purchase.
    if (d.seller == MyId() && d.seller != 0)
        return {true, "Продажа → " + (d.buyerNick.empty() ? "игрок" : d.buyerNick), "+", Online};
    return {false, "Покупка у " + d.sellerNick, "−", Ice};
}

void Tag(ObjectArg row, bool reviewed, const Theme& theme) {
    const Color color = reviewed ? theme.sub2 : theme.accent2;
    auto chip = U::Img(row, U::A(color, reviewed ? 0.14f : 0.16f), 8, "Review");
    U::Place(chip, 1, 0, -12, 12, reviewed ? 86 : 74, 22);
    U::Stretch(U::TxtW(chip, reviewed ? "отзыв есть" : "★ оценить", 11, color, Align::MiddleCenter,
                       U::Wt::SemiBold));
}

void Texts(ObjectArg row, const NListing& d, const Look& look, const Theme& theme) {
    // The picture starts at 14 and is 96 wide, so it ends at 110; text from 122 leaves a gap of
    // 12.
    constexpr float left = 122, right = 104;
    // A deal without a time of sale falls back on the time the listing was made.
    const int64_t when = d.sold >= 1 ? d.sold : d.created;
    Span(Ellipsis::Line(row, Literal(d.title), 15, White, U::Wt::SemiBold), left, right, 22, 20);
    Span(Ellipsis::Line(row, Literal(look.whom), 12, Lux::Dim, U::Wt::Regular), left, right, 0, 18);
    auto time = U::TxtW(row, Clock::Format(static_cast<double>(when), "dd.MM.yy · HH:mm"), 11, theme.sub2,
                        Align::MiddleLeft, U::Wt::Regular);
    Span(time, left, right, -21, 16);
}

void DealRow(Ui& ui, const NListing& d, bool reviewed) {
    const auto look = LookOf(d);
    auto row = U::New("Deal", ui.Root);
    U::LE(row, 92);
    auto rim = U::Stretch(Lux::Metal(row, M, 18, "Rim"));
    auto face = Lux::Grad(rim, CardTop, CardBottom, 17, "Face");
    // Inset by 1 on each side, so that the metal underneath shows as a thin rim.
    U::Stretch(face, 1, 1, 1, 1);

    auto picture = U::Place(U::New("Picture", face), 0, 0.5f, 14, 0, 96, 72);
    // A model that has no row on this phone leaves the picture empty, while the rest of the row is
    // still drawn.
    if (Data::Has(Data::Cars(), d.model)) ui.In(picture).Photo(d.model, d.color, 72, 12);
    U::Place(U::Img(face, look.color, 1.5f, "Stripe"), 0, 0.5f, 5, 0, 3, 40);
    auto amount = U::TxtW(face, look.sign + Fmt::Short(Price(d)), 16, look.sale ? Online : White,
                          Align::MiddleRight, U::Wt::Bold);
    amount->SetWrap(false);
    U::Place(amount, 1, 1, -12, -12, 100, 22);
    Texts(face, d, look, ui.T);
    // Leaving here also skips the press handler, so such a row does not react to a tap.
    if (!d.buyer) return;  // one of the market's own buyers, who has neither a profile nor reviews
    Tag(face, reviewed, ui.T);

    // The other side is the buyer of a sale or the seller of a purchase. The deal is copied into
    // the closure, so a tap does not depend on the reply that the row was built from. A deal
    // already reviewed opens the profile, one without a review opens the form.
    U::Pressable(
        row,
        [=, other = look.sale ? d.buyer : d.seller] {
            if (reviewed) return NetUi::PlayerSheet(other);
            ReviewSheet(d, other, look.sale ? "покупателе" : "продавце");
        },
        0.98f);
}

void Totals(Ui& ui, const std::vector<NListing>& deals) {
    int64_t turnover = 0;
    // Sales and purchases are added up alike: one sale for 2 million and one purchase for 3
    // million make a turnover of 5.
    for (auto& deal : deals) turnover += Price(deal);
    // The member pointer serves as the projection: deals are counted whose seller, or buyer, is
    // the player.
    auto count = [&](auto side) { return std::to_string(std::ranges::count(deals, MyId(), side)); };
    Lux::Stats(ui, M,
               {{"Продано", count(&NListing::seller), Online},
                {"Куплено", count(&NListing::buyer), Ice},
                {"Оборот", Fmt::Short(turnover), GoldHi}});
}

}  // namespace

void HistoryPage(Ui& ui) {
    const auto reply = history.Await(ui);
    if (!reply) return;
    const auto& deals = reply->deals;
    // Drawn before the check for an empty list, so a new player sees zeros above the hint.
    Totals(ui, deals);
    if (deals.empty())
        return Empty(ui, Ic::History, "Сделок пока не было",
                     "Здесь будут все продажи и покупки на ReruDuvoе с датами, ценами и отзывами.");
    // Takes the number by value, so the header does not hold on to the reply.
    Lux::Header(ui, "Архив", "Сделки", Ice,
                [count = deals.size()] { return std::to_string(count) + " шт."; });
    for (auto& deal : deals) DealRow(ui, deal, std::ranges::count(reply->reviewed, deal.id) > 0);
}

}  // namespace MarketOnline
