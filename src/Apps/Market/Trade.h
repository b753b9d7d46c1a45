// Trade: what the pages of listings and deals share, and the parts of a listing's page.
#pragma once
#include <memory>
#include <string>

#include "Apps/Market/MarketOnline.h"
#include "UI/Online/NetUi.h"

namespace MarketOnline {

enum ListingStatus : int32_t { OnSale, AwaitsPayment, Sold };
enum OfferStatus : int32_t { Waiting, Accepted, Declined, Paid };
std::string StatusText(int32_t offer);

int64_t MyId();  // 0 while the server has not said who the player is
std::string ConditionText(float condition);
std::string TitleText(int32_t pts);  // of the papers; a forged one looks genuine
Action ShowListing(const Ui& page, int64_t id);
void OpenDealChat(int64_t listing, int64_t buyer, const std::string& with);

// For the answer to a deed that changes offers or prices: tells the player, then goes on if it went well.
Net::Callback<NListingsRes> Deed(const std::string& okText, Then done);

// The parts of a listing's page: the car, and what this player can do. `reload` loads it again.
using Listed = std::shared_ptr<NListingsRes>;  // has a listing in it
// car: the seller's own record of it, if it can be read
void Passport(Ui& ui, const NListing& listing, const Car* car, int64_t value);
void BuyerBlock(Ui& ui, const Listed& reply, const Then& reload);
void OwnerBlock(Ui& ui, const Listed& reply, const Then& reload);

// A page that shows one answer of the server. It asks each time it is built; until the answer is there it
// shows the last one, so that nothing flickers when the app is drawn anew.
template <class T>
class AnswerPage : public std::enable_shared_from_this<AnswerPage<T>> {
  public:
    using Show = std::function<void(Ui&, const std::shared_ptr<T>&, const Then& reload)>;

    static void Build(Ui& ui, const std::string& route, Show show) {
        auto page = std::make_shared<AnswerPage>(ui.In(ui.Group(12)), route, std::move(show));
        if (last.player && last.route == route)
            page->Draw();
        else
            NetUi::Loading(page->ui_, "Загрузка…");
        page->Load(page->route_);
        Follow(ui, [page] { page->Load(page->route_ + "?anew"); });
    }
    AnswerPage(Ui ui, std::string route, Show show)
        : ui_(std::move(ui)), route_(std::move(route)), show_(std::move(show)) {}

  private:
    void Load(const std::string& route) {
        Net::Get<T>(route, [self = this->shared_from_this(), same = Game::SameRecord()](auto reply) {
            if (!same || !self->ui_.Root) return;  // the player has gone on
            if (!last.player || last.route != self->route_) last = {.route = self->route_};
            const bool changed = Net::Fresh(last.reply, reply), first = !self->drawn_;
            if (changed || first) self->Draw();
            if (first) Ui::Stagger(self->ui_.Root);
        });
    }
    void Draw() {
        drawn_ = true;
        U::Clear(ui_.Root);
        // Asked for in its own name: the answer to an earlier question could be older than what has changed.
        show_(ui_, last.reply, [self = this->shared_from_this()] {
            self->ui_.Root ? self->Load(self->route_ + "?anew") : Reload();  // drawn anew meanwhile
        });
    }

    struct Answer {
        std::string route;
        std::shared_ptr<T> reply;
        Game::SameRecord player;
    };
    inline static Answer last;
    Ui ui_;
    std::string route_;
    Show show_;
    bool drawn_ = false;
};

}  // namespace MarketOnline
