// Depots: the places where vehicles stand.
#include "Game/Transport/Depots.h"

#include "Apps/VodivOvod/VodivOvodApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "UI/Cars/CarPhotos.h"
#include "UI/Kit/CoverFit.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Format;

namespace {

const Depot& Type(int32_t type) { return Data::At(Data::Depots(), type); }

void Picture(const Ui& card, int32_t type) {
    auto frame = U::New("Picture", card.Root);
    U::LE(frame, 140);
    auto picture = U::Stretch(U::New("Raw", frame))->Add<TextureImage>();
    picture->object().Add<CoverFit>();
    // Type 2 asks for the photo "d2_0". If there is none, a drawn building takes its place, with 3
    // * 2 + 7 = 13 as its number, so each type keeps a picture of its own.
    auto photo = CarPhotos::BundledKey("d" + std::to_string(type) + "_0");
    picture->SetTexture(photo ? photo : Art::Building(3, 3 * type + 7)->texture);
}

void Buy(int32_t type) {
    // Compared by rank, so the legal forms must be numbered from the lowest to the highest. The
    // refusal comes before the dialog, and the player isn't asked about something he can't have.
    if (Game::S->bizForm < Game::LimitedCompany)
        return Phone::I->Toast(Game::BizNeed(Game::LimitedCompany), true);
    const int64_t price = Game::DepotPrice(type);
    // Taken when the dialog opens and tested on the press: if the record has changed in between,
    // the purchase is dropped without a word. BuyDepot gets only the type, not the price that was
    // shown.
    auto buy = [type, same = Game::SameRecord()] {
        if (!same) return;
        const auto why = Game::BuyDepot(type);
        if (why.empty()) Sfx::Win();
        Phone::I->Res(why, "База оформлена", why.empty());
    };
    Phone::I->Alert("Купить базу?",
                    Format("{0} в городе {1} за {2}.", {Type(type).name, Game::Reg().city, Fmt::Rub(price)}) +
                        Game::BesidesAccount(price),
                    {{"Отмена", {}, Btn::Secondary}, {"Купить", buy, Btn::Primary}});
}

void Sell(int32_t type) {
    // Asked here so that a depot which can't be sold never gets as far as the dialog. SellDepot
    // gives its own answer later, since things may change while the question is open.
    if (auto why = Game::DepotSellCheck(type); !why.empty()) return Phone::I->Toast(why, true);
    auto sell = [type, same = Game::SameRecord()] {
        if (!same) return;
        const auto why = Game::SellDepot(type);
        Phone::I->Res(why, "База продана", why.empty());
    };
    const int64_t price = Game::DepotSellPrice(type);
    Phone::I->Alert("Продать базу?",
                    Format("{0} — {1} (60% уплаченного за неё). Места для техники: −{2}.",
                           {Type(type).name, Fmt::Rub(price), std::to_string(Type(type).slots)}) +
                        Game::BailiffsLeave(price),
                    {{"Отмена", {}, Btn::Secondary}, {"Продать", sell, Btn::Danger}});
}

// The button can be pressed even when the sale is refused; it only looks plainer and has the
// reason beneath it. A press then ends in Sell, which checks again and shows the same kind of
// reason as a toast.
void SellButton(Ui& body, int32_t type) {
    const auto why = Game::DepotSellCheck(type);
    body.Button("Продать · " + Fmt::Rub(Game::DepotSellPrice(type)), [type] { Sell(type); },
                why.empty() ? Btn::Glass : Btn::Secondary, {.h = 40, .textSize = 14});
    if (!why.empty()) body.Sub(why, 11);
}

void DepotCard(Ui& ui, int32_t type) {
    const auto& depot = Type(type);
    const int32_t owned = Game::DepotsOwned(type);
    // No padding, so that the picture reaches the edges of the card. The mask cuts it to the
    // card's shape, and the texts get their margins from the body below.
    Ui card = ui.In(ui.Card(0, 0));
    card.Root->GetOrAdd<Mask>();
    Picture(card, type);

    auto inside = U::New("Body", card.Root);
    U::VL(inside, 6, 16, 16, 12, 16);
    Ui body = card.In(inside);
    Ui head = body.In(body.Row(-1, 8));
    head.TwoLine(depot.name, depot.desc);
    if (owned > 0) head.Chip("У вас: " + std::to_string(owned), VodivOvodApp::Green);
    Ui chips = body.In(body.Flow());
    // The word follows the number: 1 место, 3 места, 5 мест.
    chips.Chip(
        Format("+{0} {1}", {std::to_string(depot.slots), Fmt::Plural(depot.slots, "место", "места", "мест")}),
        ui.T.accent);
    body.Button("Купить · " + Fmt::Rub(Game::DepotPrice(type)), [type] { Buy(type); },
                {.h = 44, .textSize = 15});
    // Only for a type of which the player owns at least one, as is the chip with the number above.
    if (owned > 0) SellButton(body, type);
}

}  // namespace

void VodivOvodApp::Depots(Ui& ui) {
    Capacity(ui);
    ui.Sub(
        "Базы покупаются в домашнем регионе (" + Game::Reg().city +
        "). Цена зависит от региона, продаётся база за 60% уплаченного за неё. Технику чинят на любой базе.");
    // The position in the table is the type that prices, purchases and pictures go by, so the rows
    // can't be reordered without changing what is owned.
    for (int32_t type = 0; type < std::ssize(Data::Depots()); type++) DepotCard(ui, type);
}
