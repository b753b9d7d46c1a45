/*
 * Keeps the auction's lots and chooses what the player sees of them. One reply, held in data,
 * feeds everything: Build waits for it and hands over to a tab, while All copies out pointers to
 * its lots for the searches, the sorting and the test for a hot lot. A hot lot makes FollowHot
 * expire the reply, which brings a fresh one. Events take another path: Install turns them into
 * notifications unless Sees finds the player already looking at the matter.
 */
#include "Apps/LiveAuction/LiveAuctionApp.h"

#include <algorithm>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Net/Link/Events.h"
#include "Net/Link/Screen.h"
#include "Net/Link/Session.h"
#include "UI/Lux.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Aurora.h"

using namespace Engine;

const Theme LiveAuctionApp::th = ::Theme::Make("#FF4D5E", "#7A0F22", "#1A0509", "#0B0607", "#1A1012")
                                     .Luxe(&LuxMetal::Crimson, "#1A0E10", "#070405");
const Color LiveAuctionApp::Gold = U::Hex("#FFC93C"), LiveAuctionApp::Green = Signal::Green,
            LiveAuctionApp::Red = U::Hex("#FF4D5E");

Answer<NPLotsRes> LiveAuctionApp::data{"/api/pauction", {.every = 6, .news = &Net::LiveVersion}};
Game::OfPlayer<LiveAuctionApp::Choice> LiveAuctionApp::choice;
Game::OfPlayer<int64_t> LiveAuctionApp::pageOf;
// The place of a name is the value of choice->sort that Sorted tests, so both must change
// together.
const std::vector<std::string> LiveAuctionApp::SortNames{"Скоро конец", "Дорогие", "Горячие", "Новые"};

void LiveAuctionApp::Backdrop(ObjectRef bg) {
    Aurora::Create(bg, 0.3f, {"#FF4D5E", "#7A0F22", "#3B0A16", "#1A0509", "#0B0607"});
    U::Stretch(U::Sprite(bg, Art::Gradient(Black.WithAlpha(0.5f), Black.WithAlpha(0.88f)), {}, "Dim", false));
}

// Who puts a car up, looks at another lot or writes to somebody doesn't see that he is outbid.
static bool Sees(const NEvt& event) {
    if (Screen::CurrentApp() != AppId::LiveAuction) return false;
    if (event.title.starts_with("Новый лот")) return true;  // is no news that he has to hear at once
    if (Screen::ChatOpen()) return false;
    // With the page of lot 7 open, only events about lot 7 count as seen. Build resets this to 0
    // for the list, where any tab but the selling one will do.
    const int64_t page = *LiveAuctionApp::pageOf;
    return page ? page == event.refId : Phone::I->OpenedApp()->Tab != LiveAuctionApp::SellTab;
}

void LiveAuctionApp::Install() {
    Net::On("pauction", [](const NEvt& event) {
        if (!Sees(event)) Game::Notify(AppId::LiveAuction, event.title, event.text);
    });
}

void LiveAuctionApp::Build(Ui& ui) {
    *pageOf = 0;
    data.looks = Sig;
    if (!data.Await(ui)) return;
    FollowHot(ui);
    Tab == SellTab ? Sell(ui) : Tab == 1 ? Mine(ui) : Lots(ui);
}

// The list --------------------------------------------------------------------------------------------------

void LiveAuctionApp::FollowHot(Ui& ui) {
    // The check runs every round, but the reply is expired only while a lot is hot, so a quiet
    // auction causes no extra requests.
    constexpr float round = 1.5f;  // seconds
    ui.Live(
        [] {
            if (Hot()) data.Expire();
        },
        round);
}

// Two replies with equal text agree in all these fields. Lot 7 with status 1, price 500, leader 3,
// 2 bids, end 900 and no finish gives "7:1:500:3:2:900:0;". The separators keep neighbouring
// numbers from running together.
std::string LiveAuctionApp::Sig(const NPLotsRes& reply) {
    std::string sig;
    for (auto& l : reply.lots) {
        for (int64_t value : {l.id, int64_t(l.status), l.current, l.leader, int64_t(l.bids), l.ends})
            sig += std::to_string(value) + ":";
        sig += std::to_string(l.finishedAt) + ";";
    }
    return sig;
}

int64_t LiveAuctionApp::Now() { return NetUi::Now(); }
int64_t LiveAuctionApp::MeId() { return Net::Me ? Net::Me->id : -1; }

LiveAuctionApp::LotList LiveAuctionApp::All() {
    LotList lots;
    // Each pointer shares ownership of the whole reply while pointing at one lot, so a lot stays
    // valid after a newer reply arrives.
    if (const auto list = data.Last())
        for (auto& l : list->lots) lots.emplace_back(list, &l);
    return lots;
}

LiveAuctionApp::LotPtr LiveAuctionApp::Find(int64_t id) {
    for (auto& l : All())
        if (l->id == id) return l;
    return nullptr;
}

LiveAuctionApp::LotPtr LiveAuctionApp::MyLive() {
    for (auto& l : All())
        if (l->seller == MeId() && l->status == NPLot::Running) return l;
    return nullptr;
}

bool LiveAuctionApp::IBid(const NPLot& l) {
    return std::ranges::any_of(l.history, [](auto& bid) { return bid.who == MeId(); });
}

// A lot past its end gives a negative difference and stays hot until its status changes, so the
// result is fetched quickly too. Only lots where the player leads or has bid count.
bool LiveAuctionApp::Hot() {
    constexpr int64_t AlmostOver = 10;  // seconds
    return std::ranges::any_of(All(), [](auto& l) {
        return l->status == NPLot::Running && l->ends - Now() < AlmostOver &&
               (l->leader == MeId() || IBid(*l));
    });
}

LiveAuctionApp::LotList LiveAuctionApp::Sorted(LotList lots) {
    // The sort ascends, so the values are negated to bring the largest first: 900 becomes -900 and
    // precedes -500. Ties, and the default sorting, go by the earliest end.
    std::ranges::stable_sort(lots, {}, [](auto& l) {
        const int64_t first = choice->sort == 1   ? -PriceOf(*l)
                              : choice->sort == 2 ? -l->bids
                              : choice->sort == 3 ? -l->created
                                                  : 0;
        return std::pair(first, l->ends);
    });
    return lots;
}

// Pieces that several pages show ----------------------------------------------------------------------------

void LiveAuctionApp::OpenLot(const Ui& ui, int64_t id) {
    ui.Push("Лот", [id](Ui& page) { LotPage(page, id); });
}

void LiveAuctionApp::Stat(Ui& ui, const std::string& label, const std::string& value, Color color) {
    auto tile = U::Img(ui.Root, Black.WithAlpha(0.32f), 14, "Stat");
    Ui::Border(tile, 14, 0.1f);
    auto number = U::TxtW(tile, value, 17, color, Align::MiddleCenter, U::Wt::Bold);
    number->SetWrap(false);
    number->SetBestFit(11, 17);
    U::Stretch(number, 6, 6, 6, 22);
    U::BottomStrip(U::TxtW(tile, label, 10, White.WithAlpha(0.6f), Align::MiddleCenter, U::Wt::Medium), 7,
                   14);
}

// Expects a number and a region parted by a space: "А123ВС 77" gives "А123ВС" and "77". With fewer
// parts or a shorter number there is no plate, and the caller gets null.
std::unique_ptr<Car> LiveAuctionApp::LotPlate(const NPLot& l) {
    const auto parts = Strings::Split(Strings::Trim(l.plate), " ");
    if (parts.size() < 2 || Strings::Length(parts[0]) < 6) return nullptr;
    auto car = std::make_unique<Car>();
    car->registered = true;
    car->plateNum = parts[0];
    car->plateReg = parts[1];
    return car;
}
