// Changing the price and the words of one's own listing.
#include <map>

#include "Apps/Market/Trade.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Runner.h"
#include "Net/Sync/Inbox.h"
#include "Net/Trade/Deals.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;
using Strings::Literal;

namespace MarketOnline {
namespace {

// Lets a seller change the price and description of his listing in a sheet. EditSheet makes an
// Editor, which fetches the description if the listing came without one, and saving stays disabled
// until it is there. Save checks the price and sends the request; Saved then drops the draft,
// expires the lists and closes the sheet. The sheet's callbacks own the Editor, while it holds the
// sheet weakly, so the two do not keep each other alive.
ServerAction<NListingsRes> saving;
// Written as the player types, read when an editor is made and erased after a save, so closing the
// sheet does not lose the text.
Game::OfPlayer<std::map<int64_t, std::string>> unsaved;  // descriptions, by listing

// Has to be made as a shared pointer: its callbacks call shared_from_this, which fails in a
// constructor. That is why the sheet is opened by Open, as a second step.
class Editor : public std::enable_shared_from_this<Editor> {
  public:
    explicit Editor(const NListing& l)
        : id_(l.id),
          car_(CarOf(l.id)),
          max_(car_ ? NListReq::MostTimesWorth * Game::Value(*car_) : 0),
          title_(l.title),
          changed_{l.price, l.desc},
          loaded_(!l.desc.empty()) {
        // A draft, even an emptied one, goes before the listing's own text and counts as loaded,
        // so no answer from the server will overwrite it.
        if (const auto typed = unsaved->find(id_); typed != unsaved->end()) {
            changed_.desc = typed->second;
            loaded_ = true;
        }
    }
    void Open() {
        view_ = Phone::I->Sheet(
            "Редактировать объявление", [self = shared_from_this()](Ui& ui) { self->Build(ui); }, &Th);
        if (!loaded_) AskDescription();
    }

  private:
    std::string Route() const { return "/api/market/" + std::to_string(id_); }
    void Rebuild() {
        if (auto sheet = view_.lock()) sheet->Rebuild();
    }
    void AskDescription();
    void NoDescription(const NRes& reply);
    void Build(Ui& ui);
    void Save();
    void Saved();

    int64_t id_;
    // Must stay declared above `max_`, whose starting value is worked out from it; members are
    // initialised in the order of declaration.
    std::shared_ptr<Car> car_;
    int64_t max_;  // 0: no limit
    std::string title_;
    NListEditReq changed_;
    // An empty description counts as not loaded, since the listing may have come without it.
    // Saving then could wipe the real text.
    bool loaded_;
    std::weak_ptr<SheetView> view_;
};

void Editor::AskDescription() {
    Net::Get<NListingsRes>(Route(), [self = shared_from_this()](auto reply) {
        if (!reply->ok || !reply->listing) return self->NoDescription(*reply);
        self->changed_.desc = reply->listing->desc;
        self->loaded_ = true;
        self->Rebuild();
    });
}

// Without it nothing can be saved: while the sheet is open, an answer that was lost is asked for again.
void Editor::NoDescription(const NRes& reply) {
    constexpr double soon = 2;  // seconds
    // With this word the refusal is final and asking stops. Any other failure is tried again after
    // two seconds.
    if (reply.word == NRes::Word::Route) return Phone::I->Toast(Literal(reply.error), true);
    Net::After(soon, [self = shared_from_this()] {
        // Looked at when the time is up, so the asking ends once the sheet is closed.
        if (auto sheet = self->view_.lock(); sheet && !sheet->Closed()) self->AskDescription();
    });
}

void Editor::Build(Ui& ui) {
    ui.W(Literal(title_), 14, U::Wt::Regular, ui.T.sub);
    ui.Caption("Цена, ₽" + (max_ >= 1 ? " · не больше " + Fmt::Rub(max_) : ""));
    auto hint = ui.W("", 13, U::Wt::Medium, ui.T.sub);
    // Changes the hint alone, so typing a price does not rebuild the sheet under the input.
    // Without the car there is nothing to compare with, and the hint is hidden.
    const auto show = [hint, self = shared_from_this()] {
        if (!self->car_) return hint->object().SetActive(false);
        const auto word = HintFor(self->id_, *self->car_, self->changed_.price);
        hint->SetText(word.text);
        hint->SetColor(word.color);
    };
    show();
    ui.Input("Цена", std::to_string(changed_.price),
             [show, self = shared_from_this()](auto& text) {
                 // "1 500 000" becomes 1500000. Text that gives no number leaves the last price
                 // that could be read.
                 self->changed_.price =
                     Strings::ToInt(Strings::Replace(text, " ", "")).value_or(self->changed_.price);
                 show();
             },
             {.limit = 13, .content = static_cast<int>(InputField::Content::Whole), .icon = Ic::Tag})
        ->HoldsSum();
    ui.Caption("Описание");
    if (loaded_)
        ui.Input(
            "Состояние, история, что сделано", changed_.desc,
            [self = shared_from_this()](auto& text) { self->changed_.desc = (*unsaved)[self->id_] = text; },
            {.limit = NListReq::LongestDesc, .icon = Ic::Comment, .lines = 3});
    else
        ui.Sub("Загружаем описание…");
    ui.Sub(
        "Объявление останется на месте и с теми же просмотрами. Личные цены для покупателей выше новой цены "
        "снимутся.",
        11);
    ui.Button(saving ? "Сохраняем…" : "Сохранить", [self = shared_from_this()] { self->Save(); },
              {.icon = Ic::Check, .enabled = loaded_ && !saving, .h = 48, .textSize = 16});
}

// Both limits are themselves allowed, and a `max_` of 0 skips the upper one.
void Editor::Save() {
    if (changed_.price < NListReq::Least)
        return Phone::I->Toast("Цена — от " + Fmt::Rub(NListReq::Least), true);
    if (max_ > 0 && changed_.price > max_)
        return Phone::I->Toast("Цена — не больше " + Fmt::Rub(max_) + ": три рыночные цены машины", true);
    saving.Ask(Route() + "/edit", changed_, [self = shared_from_this()](auto&) { self->Saved(); });
}

void Editor::Saved() {
    // Left in place, the draft would cover the listing's text the next time the sheet is opened.
    unsaved->erase(id_);
    mine.Expire();
    listings.Expire();
    Sfx::Win();
    if (auto sheet = view_.lock()) sheet->Close();
    Phone::I->Toast("Объявление обновлено");
}

}  // namespace

// Null when no car is held for the listing or it does not load. Editor then does without the upper
// limit and the hint.
std::shared_ptr<Car> CarOf(int64_t listing) {
    const auto held = NetGame::HeldFor(listing);
    auto car = held ? NetGame::Load(held->car) : nullptr;
    // For its buyers it is registered, though its plate stays with the player.
    if (car && !held->keptNum.empty()) car->registered = true;
    return car;
}

// The pointer made here is temporary; what keeps the Editor alive afterwards is the copy held by
// the sheet's callback.
void EditSheet(const ListingPtr& listing) { std::make_shared<Editor>(*listing)->Open(); }

}  // namespace MarketOnline
