// What one side of a deal says of the other.
#include <array>
#include <map>

#include "Apps/Market/Trade.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace MarketOnline {
namespace {

constexpr int32_t MostStars = NReviewReq::MostStars;
// Indexed by stars minus one. With fewer words than MostStars the array would still compile, but
// its tail would hold null pointers.
constexpr std::array<const char*, MostStars> Words{"Ужасно", "Плохо", "Нормально", "Хорошо", "Всё отлично"};

// Shared by the draft map and the callbacks of the open sheet, so both see the same stars and
// text.
struct Opinion {
    NReviewReq review;
    std::string deal;  // its car and price
};
using OpinionPtr = std::shared_ptr<Opinion>;

// One for all review sheets: while a review is on its way, the button is disabled in each of them.
ServerAction<> sending;
// Closing a sheet keeps its draft; an entry goes only when the callback in Send erases it.
Game::OfPlayer<std::map<int64_t, OpinionPtr>> drafts;  // by listing

// Lights every star up to the chosen one: with 3 chosen, discs 1 to 3 are amber. A tap stores the
// number and refreshes, which also renews the word under the row.
void Stars(Ui& ui, const OpinionPtr& opinion) {
    Ui row = ui.In(ui.Row(48, 8, Align::MiddleCenter));
    for (int32_t star = 1; star <= MostStars; ++star) {
        const bool lit = star <= opinion->review.stars;
        auto disc = U::Img(row.Root, lit ? U::A(Amber, 0.25f) : U::A(White, 0.06f), 24,
                           "Star" + std::to_string(star));
        U::LE(disc, {.h = 48, .w = 48, .flexW = 0});
        U::Place(U::Sprite(disc, Icons::Get(Ic::Star), lit ? Amber : ui.T.sub2), 0.5f, 0.5f, 0, 0, 24, 24);
        U::Clickable(disc, [opinion, star, refresh = ui.Refresh] {
            opinion->review.stars = star;
            refresh();
        });
    }
}

void Send(const OpinionPtr& opinion, const Action& close) {
    // The listing's id is copied into the callback, so erasing the draft does not depend on the
    // opinion still being there.
    sending.Ask("/api/reviews", opinion->review, [close, deal = opinion->review.listing](auto&) {
        drafts->erase(deal);
        close();
        mine.Expire();
        history.Expire();
        Phone::I->Toast("Спасибо за отзыв!");
    });
}

}  // namespace

void ReviewSheet(const NListing& deal, int64_t to, const std::string& about) {
    // Looking up a new listing inserts a null pointer, which is filled at once with full stars. A
    // later opening finds the old draft with its recipient, stars and text.
    auto& opinion = (*drafts)[deal.id];
    if (!opinion)
        opinion = std::make_shared<Opinion>(Opinion{{.to = to, .listing = deal.id, .stars = MostStars}});
    // Written anew at each opening, since the price may have changed while the draft lay waiting.
    opinion->deal = Literal(deal.title) + " · " + Fmt::Rub(Price(deal));
    // The capture copies the shared pointer, not the reference into the map, so the sheet keeps
    // its opinion even after Send has erased the entry.
    auto build = [opinion](Ui& ui) {
        ui.W(opinion->deal, 15, U::Wt::SemiBold, ui.T.text);
        Stars(ui, opinion);
        // Stars must lie within 1 to MostStars: a 0 would make the index below wrap round. The
        // draft starts at the maximum, and the discs set only numbers from that range.
        const auto stars = static_cast<size_t>(opinion->review.stars);
        ui.W(Words[stars - 1], 13, U::Wt::Regular, ui.T.sub, Align::MiddleCenter);
        ui.Input("Как прошла сделка?", opinion->review.text,
                 [opinion](auto& text) { opinion->review.text = text; },
                 {.limit = NReviewReq::LongestText, .icon = Ic::Comment, .lines = 3});
        ui.Button(sending ? "Отправляем…" : "Отправить отзыв",
                  [opinion, close = ui.Close] { Send(opinion, close); },
                  {.icon = Ic::Star, .enabled = !sending});
        ui.Sub("Отзыв увидят все игроки в профиле — он влияет на рейтинг.", 11);
    };
    Phone::I->Sheet("Отзыв о " + about, build, &Th);
}

}  // namespace MarketOnline
