// Lots in the list: running ones with their photo, finished ones with their outcome.
#include "Apps/Auction/AuctionApp.h"
#include "Apps/Auction/LotParts.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "UI/Kit/CoverFit.h"
#include "UI/Kit/Ticker.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

struct Signs {
    Ref<Text> timer, lead;
    LotParts::Price price;
};

// A side of 0 ties the plaque to the left edge and 1 to the right one. The sign of the offset
// turns with it, so that it stands 10 inside the photo either way.
Ref<Image> Plaque(ObjectArg photo, const char* name, Color color, float side, float w) {
    auto plaque = U::Img(photo, color, 13, name);
    U::Place(plaque, side, 1, side > 0 ? -10 : 10, -10, w, 26);
    return plaque;
}

// The counterpart of ShowBoard for a photo: its colors are pale ones, to be read on a dark ground.
// A finished lot is never in a hurry, whatever its time says.
void ShowSigns(Signs& signs, const Lot& lot) {
    const double left = lot.endTime - Game::Now();
    const bool hurry = !lot.finished && left < LotParts::HurryUp;
    signs.timer->SetText(lot.finished ? "Завершён" : Fmt::Timer(left));
    signs.timer->SetColor(hurry ? U::Hex("#FCA5A5") : White);
    signs.price.Show(lot);

    // The lack of bids is asked first, so playerLeads counts only once there is one; the color
    // below keeps to the same rule.
    auto lead = lot.bids == 0 ? "Стартовая цена · ставок нет"
                : lot.playerLeads
                    ? "Ваша ставка лидирует"
                    : "Лидер: " + LotParts::SpacedNick(lot.leader) + " · ставок " + std::to_string(lot.bids);
    signs.lead->SetText(lead);
    signs.lead->SetColor(lot.playerLeads && lot.bids > 0 ? U::Hex("#86EFAC") : White.WithAlpha(0.85f));
}

}  // namespace

void AuctionApp::Overlay(ObjectArg photo, const LotPtr& lot) {
    auto clock = Plaque(photo, "Timer", Black.WithAlpha(0.6f), 0, 92);
    auto dot = U::Img(clock, U::Hex("#EF4444"), 4, "Dot");
    U::Place(dot, 0, 0.5f, 10, 0, 8, 8);
    dot->object().Add<Pulse>();
    auto timer = U::TxtW(clock, "", 13, White, Align::MiddleCenter, U::Wt::SemiBold);
    // The 22 on the left leave room for the dot, which takes up 10 to 18.
    U::Stretch(timer, 22, 0, 4, 0);
    auto hidden = Plaque(photo, "Q", U::Hex("#7C3AED").WithAlpha(0.85f), 1, 118);
    U::Stretch(U::TxtW(hidden, "Кот в мешке", 12, White, Align::MiddleCenter, U::Wt::SemiBold));

    CoverFit::StandAboveTexts(photo.Get(), lot->model);
    // The shade is 84 high and so lies behind both texts: the leader reaches from 8 to 26, the
    // price from 24 to 58. It is made before them, to be drawn beneath.
    auto shade = U::Sprite(photo, Art::Gradient(Engine::Clear, Black.WithAlpha(0.8f)), {}, "Shade", false);
    U::BottomStrip(shade, 0, 84);
    auto price = U::TxtW(photo, "", 24, White, Align::LowerLeft, U::Wt::Bold);
    U::BottomStrip(price, 24, 34, 14, 14);
    auto lead = U::TxtW(photo, "", 12, White, Align::LowerLeft, U::Wt::Medium);
    lead->SetWrap(false);
    U::BottomStrip(lead, 8, 18, 14, 14);

    auto signs = std::make_shared<Signs>(Signs{timer, lead, {price, *lot}});
    // Shown once right away, or the texts would be blank until the first tick.
    ShowSigns(*signs, *lot);
    // The ticker sits on an object inside the photo and so goes when the photo does. Its callback
    // holds the signs and the lot, which keeps both alive until then.
    U::New("Live", photo)->Add<Ticker>()->Set(0.2f, [signs, lot] { ShowSigns(*signs, *lot); });
}

void AuctionApp::LotCard(Ui& ui, const LotPtr& lot) {
    const CarModel& model = Data::At(Data::Cars(), lot->model);
    Ui card = ui.In(ui.Card(12));
    card.Root->SetName("Lot" + std::to_string(lot->id));
    // The signs go on the parent of the image that Photo returns, not on the image itself.
    Overlay(card.Photo(lot->model, lot->color, 200, 14)->object().Parent(), lot);
    card.TwoLine(model.name,
                 Strings::Format("{0} · {1} · {2} л.с.", {std::to_string(lot->year), Fmt::Km(lot->mileage),
                                                          std::to_string(model.hp)}),
                 17);

    Ui chips = card.In(card.Flow());
    // A region below 0 counts as the player's own. If he lives in region 5, a lot with -1 or 5
    // shows the city of 5 in grey, one with 7 that of 7 in violet.
    const bool home = lot->region < 0 || lot->region == Game::S->region;
    chips.Chip(LotParts::ColorName(*lot), U::Hex("#64748B"));
    chips.Chip(Game::RegionOf(home ? Game::S->region : lot->region).city,
               U::Hex(home ? "#64748B" : "#A78BFA"));
    chips.Chip(std::to_string(lot->comments.size()) + " коммент.", ui.T.accent);
    if (lot->tutor) chips.Chip("Только для вас", U::Hex("#F59E0B"));
    // Labels understand size tags, as QuickBids uses them, so a text that comes with the lot goes
    // through Literal first.
    card.W("«" + Strings::Literal(lot->note) + "»", 13, U::Wt::Regular, U::Hex("#C4B5FD"));

    // Takes copies of the id and the title, since it runs long after this function has returned;
    // the page gets only the id. The button and the card as a whole share it.
    auto open = [ui, id = lot->id, title = model.name] {
        ui.Push(title, [id](Ui& page) { LotPage(page, id); });
    };
    auto join = card.Button("Участвовать в торгах", open, {.icon = Ic::Gavel, .h = 46, .textSize = 16});
    if (lot->tutor) join->object().SetName("TutorJoin");
    U::Pressable(card.Root, open, 0.98f);
}

// A plain reference is enough here, unlike in LotCard: no callback of this card holds the lot, and
// nothing on it ticks.
void AuctionApp::DoneCard(Ui& ui, const Lot& lot) {
    Ui card = ui.In(ui.Card(14, 8, lot.playerWon ? MaybeColor(U::Hex("#0F2418")) : MaybeColor()));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(lot.playerWon ? Ic::Trophy : Ic::Gavel, U::Hex(lot.playerWon ? "#22C55E" : "#64748B"), 40);
    row.TwoLine(Data::At(Data::Cars(), lot.model).name + ", " + std::to_string(lot.year),
                Fmt::Rub(lot.current));
    card.W(Strings::Literal(lot.result), 13, U::Wt::Regular, lot.playerWon ? U::Hex("#86EFAC") : ui.T.sub);
    if (lot.playerWon)
        card.Button("Открыть гараж", LotParts::OpenGarage, Btn::Success, {.h = 40, .textSize = 16});
}
