// Offering a car: which one, at what price and with what words.
#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "Apps/Market/Trade.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Buyers.h"
#include "Game/Trade/Selling.h"
#include "Net/Trade/Deals.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace MarketOnline {
namespace {

// Suggested prices are rounded to multiples of this; a price the player types in is not.
constexpr int64_t Step = 1000;

struct Markup {
    float share;  // of the car's value
    const char* label;
};
// The order matters: segments report an index into this array, and a new draft starts from index
// 2, the +5% entry.
constexpr std::array<Markup, 5> Markups{
    {{0.9f, "−10%"}, {1, "Рынок"}, {1.05f, "+5%"}, {1.15f, "+15%"}, {1.3f, "+30%"}}};
constexpr std::array Phrases{"Один владелец", "Торг уместен",       "Без ДТП", "Обслуживание по регламенту",
                             "Срочно",        "Обмен не интересует"};

// The product is taken in float, which holds whole numbers exactly only up to 16 777 216; dearer
// cars may be off by some roubles before the rounding.
int64_t Priced(float share, int64_t value) {
    return Data::RoundTo(static_cast<int64_t>(share * static_cast<float>(value)), Step);
}

// `most`: what a buyer of the market's own pays
PriceHint Judge(int64_t price, int64_t value, int64_t most) {
    // The first match wins, so the order of checks carries meaning. With value 1 000 000 and most
    // 1 100 000: 1 300 000 is too dear, 1 150 000 is for players only, 940 000 is below the
    // market, 1 050 000 is the market price and 1 080 000 will take a while. Taking the larger of
    // value and most keeps a price that the market would pay from being called too dear.
    if (price > Priced(1.2f, std::max(value, most))) return {"Дорого — покупатели пройдут мимо", Red};
    // When the market does not want the car, `most` is 0, so every positive price that passes the
    // check above ends here and the green hints are out of reach.
    if (price > most) return {"Столько даст только другой игрок", Amber};
    if (static_cast<float>(price) <= 0.95f * static_cast<float>(value))
        return {"Ниже рынка — заберут быстро", Green};
    if (price <= Priced(1.05f, value)) return {"Рыночная цена", Green};  // rounded up, as its button does
    return {"Выше рынка — покупатель найдётся не сразу", Amber};
}

// Nobody asks when the car is sold.
PriceHint WithBailiffs(PriceHint hint, int64_t price) {
    // An empty answer means there is nothing to add, and the hint stays as it was.
    if (const auto left = Game::BailiffsLeave(price); !left.empty()) hint.text += "." + left;
    return hint;
}

// Returns 0 when the market's own buyers do not take such a car, which Judge reads as "players
// only". The result depends on the current game time and on a showroom in the car's region, so it
// holds for the moment of the call.
int64_t MostPaid(const Car& car) {
    using namespace Game;
    return Buyers::Want(car) ? Buyers::Most(car, Buyers::Worth(car, HasShowroom(CarRegion(car)), Now())) : 0;
}

Game::OfPlayer<std::map<int32_t, std::string>> texts;  // by car; a sheet that is closed by the way loses none

// A listing that is being written. It outlives rebuilds of its sheet.
class Draft : public std::enable_shared_from_this<Draft> {
  public:
    // The estimate and the top market price are worked out once here and stay fixed while the
    // sheet is open, so hints do not shift between rebuilds.
    explicit Draft(std::shared_ptr<Car> car)
        : car_(std::move(car)), value_(Estimate(*car_)), most_(MostPaid(*car_)) {
        Choose(2);
    }
    // Needs the draft to be owned by a shared pointer already, hence a separate call after
    // construction. The sheet's builder holds the draft alive, while the draft holds the sheet
    // only weakly, so the two form no cycle.
    void Open() {
        view_ = Phone::I->Sheet(
            "Новое объявление", [self = shared_from_this()](Ui& ui) { self->Build(ui); }, &Th);
    }

  private:
    void Choose(int markup) {
        markup_ = markup;
        const float share = Markups[static_cast<size_t>(markup)].share;
        price_ = Priced(share, value_);
        // Rounding may lift the price above the estimate: 1 234 567 at share 1 would become 1 235
        // 000, and this brings it back to 1 234 567. Shares above 1 are meant to exceed the
        // estimate and are left alone.
        if (share <= 1) price_ = std::min(price_, value_);  // for a dealer's car nobody pays a rouble more
    }
    // Does nothing when the sheet is already gone.
    void Rebuild() {
        if (auto sheet = view_.lock()) sheet->Rebuild();
    }
    void Build(Ui& ui);
    void Facts(Ui& ui);
    void PriceChoice(Ui& ui);
    void AskPrice();
    void PlateChoice(Ui& ui);
    void Description(Ui& ui);
    // The first call for a car creates an empty entry, so the reference can be written through at
    // once.
    std::string& Text() const { return (*texts)[car_->id]; }
    void AddPhrase(const std::string& phrase);
    void Publish();

    // Must stay declared before value_ and most_: members are initialised in order of declaration,
    // and both of those are computed from the car.
    std::shared_ptr<Car> car_;
    int64_t value_, most_, price_ = 0;
    int markup_ = 0;  // index of Markups, -1 = the player has named a price of his own
    UnderWay publishing_;
    std::weak_ptr<SheetView> view_;
};

// Runs again on every rebuild, so whatever must last is kept in the draft, the car or `texts` and
// not in the widgets.
void Draft::Build(Ui& ui) {
    auto frame = Lux::FramedBlock(ui.Root, M, 166, 22, CardTop, CardBottom);
    ui.In(frame.face).Photo(car_->model, car_->color, 151, 16, car_.get());
    ui.W(Game::CarName(*car_), 18, U::Wt::SemiBold, ui.T.text);
    Facts(ui);
    PriceChoice(ui);
    if (car_->registered) PlateChoice(ui);
    Description(ui);
    Lux::WideButton(ui, publishing_ ? "Публикуем…" : "Опубликовать для игроков", M,
                    [self = shared_from_this()] { self->Publish(); },
                    {.icon = Ic::Check, .enabled = !publishing_, .h = 52});
    ui.Sub("Пока машина продаётся, её нет в гараже. Снять объявление можно в любой момент во вкладке «Мои».",
           11);
    // Warns a VIP player who already holds the usual number of listings, as this one would go
    // beyond it. The number is spelled out in the text, so a change of UsualListings has to be
    // carried over here.
    if (Game::Vip() && std::ssize(Game::S->netHeld) >= Game::UsualListings)
        ui.Sub(
            "Больше трёх объявлений — только с VIP. Закончится он — лишние машины сразу купят по рыночной цене.",
            11);
}

void Draft::Facts(Ui& ui) {
    const auto& model = Game::M(*car_);
    Ui box = Box(ui);
    box.KV("Пробег", Fmt::Km(car_->mileage));
    box.KV("Двигатель", std::to_string(model.hp) + " л.с. · " + NameAt(Origins, model.origin));
    box.KV("Цвет", NameAt(ColorNames, car_->color));
    box.KV("Состояние", ConditionText(car_->cond));
    box.KV("ПТС", TitleText(car_->pts));
    box.KV("Оценка рынка", Fmt::Rub(value_), ui.T.accent2);
    ui.Sub("Характеристики и недостатки подставятся в объявление автоматически.", 11);
    // The two notes exclude each other: either the market does not take the car at all, or it
    // takes a resold one only up to most_. Other cars get no note.
    if (!Game::Buyers::Want(*car_))
        ui.Sub("Коммерческую технику здесь берут только игроки.", 11);
    else if (Game::Buyers::Resold(*car_))
        ui.Sub("Машину от дилера или марки игрока рынок берёт не дороже " + Fmt::Rub(most_) +
                   " — дороже её купит только игрок.",
               11);
}

// The price

void Draft::PriceChoice(Ui& ui) {
    ui.Caption("Цена");
    auto price = ui.W("", 32, U::Wt::Bold, ui.T.text, Align::MiddleCenter);
    auto number = price->object().Add<CountUp>();
    number->Set(price_, true);
    auto hint = ui.W("", 13, U::Wt::Medium, ui.T.sub, Align::MiddleCenter);
    // Captures the label and the draft, so picking a markup can update the hint in place without
    // rebuilding the sheet. It is called once below because the label starts out empty.
    auto show = [=, self = shared_from_this()] {
        const auto word = WithBailiffs(Judge(self->price_, self->value_, self->most_), self->price_);
        hint->SetText(word.text);
        hint->SetColor(word.color);
    };
    show();
    std::vector<std::string> labels;
    for (auto& markup : Markups) labels.emplace_back(markup.label);
    // After a price of the player's own markup_ is -1, which matches no segment.
    ui.Segments(labels, markup_, [=, self = shared_from_this()](int picked) {
        self->Choose(picked);
        number->Set(self->price_);
        show();
    });
    ui.Button("Ввести свою цену", [self = shared_from_this()] { self->AskPrice(); }, Btn::Glass,
              {.icon = Ic::Tag, .h = 44, .textSize = 15});
}

void Draft::AskPrice() {
    // The upper bound is a multiple of the car's Value and not of the estimate shown in the
    // subtitle; the two may differ for cars the market buys.
    Widgets::AmountSheet(
        "Цена", "Оценка рынка " + Fmt::Rub(value_), NListReq::MostTimesWorth * Game::Value(*car_),
        NListReq::Least,
        [self = shared_from_this()](int64_t amount) {
            self->price_ = amount;
            // Clears the markup before the rebuild, so that the new segments do not show one that
            // no longer gives the price.
            self->markup_ = -1;
            self->Rebuild();
        },
        &Th);
}

// The plate: the choice is the car's own and stays with it, whatever becomes of the listing.
void Draft::PlateChoice(Ui& ui) {
    // For a fresh plate there is no choice to make: a line of text takes the place of the switch.
    if (Game::PlateFresh(*car_)) return void(ui.Sub(Game::PlateGoesAlong(*car_), 11));
    const int32_t tier = Plates::Tier(Plates::Score(car_->plateNum, car_->plateReg));
    auto plate = Plates::Pretty(car_->plateNum, car_->plateReg) + " · " +
                 Plates::TierNames()[static_cast<size_t>(tier)];
    // A full reserve only adds a warning to the line; the switch itself can still be turned.
    if (Game::ReserveFull()) plate += " · резерв полон: освободите место или отдайте с машиной";
    ui.List().Toggle(Ic::Plate, Plates::TierColor(tier), "Оставить номера себе", plate, car_->keepPlate,
                     [car = car_](bool on) { car->keepPlate = on; });
}

// The words

void Draft::Description(Ui& ui) {
    ui.Caption("Описание");
    ui.Input("Состояние, история, торг…", Text(),
             [self = shared_from_this()](auto& text) { self->Text() = text; },
             {.limit = NListReq::LongestDesc, .icon = Ic::Text, .lines = 3});
    Ui flow = ui.In(ui.Flow());
    // Each phrase is turned into a std::string of its own: joining it to "+ " needs one, and the
    // callback keeps a copy.
    for (std::string phrase : Phrases)
        U::Clickable(flow.Chip("+ " + phrase, ui.T.accent),
                     [=, self = shared_from_this()] { self->AddPhrase(phrase); });
}

void Draft::AddPhrase(const std::string& phrase) {
    auto& text = Text();
    // Strips closing full stops, spaces and line breaks so that the separator is not doubled. If
    // nothing else is in the text, find_last_not_of gives npos, npos + 1 wraps to 0, and the whole
    // text is erased.
    text.erase(text.find_last_not_of(". \n") + 1);
    if (Strings::Trim(text).empty()) {
        text = phrase;
    } else {
        // "Без ДТП. " plus "Срочно" becomes "Без ДТП. Срочно", while "Продаю!" gets just a space.
        // The ellipsis is several bytes long in UTF-8, so it is compared as a string and not as a
        // char.
        const bool ended = text.ends_with('!') || text.ends_with('?') || text.ends_with("…");
        text = Strings::Cut(text + (ended ? " " : ". ") + phrase, 500);
    }
    // The text was changed behind the input field, which shows it only once it is built again.
    Rebuild();
}

// Publishing

void Draft::Publish() {
    // A second tap while the first request is under way must not offer the car twice.
    if (publishing_) return;
    // An empty refusal means success. Otherwise the sheet and the text stay, so the player can
    // change something and try again; only success erases the saved words.
    auto done = [self = shared_from_this()](const std::string& refusal) {
        if (!refusal.empty()) return Phone::I->Toast(Literal(refusal), true);
        texts->erase(self->car_->id);
        if (auto sheet = self->view_.lock()) sheet->Close();
        Invalidate();
        Sfx::Win();
        Phone::I->Res("", "Объявление опубликовано");
    };
    // A refusal can come by two ways: returned at once from this call, or later through `done`.
    const auto refusal = NetGame::ListOnline(*car_, price_, Text(), publishing_.Until(done));
    if (!refusal.empty()) Phone::I->Toast(Literal(refusal), true);
}

// Gives the first reason that applies, or an empty string when the car may be offered. Apart from
// the connection, its conditions mirror CanBeSold, and a change to one belongs in the other too.
std::string WhyNotSold(const Car& car) {
    if (auto offline = Net::NeedOnline(); !offline.empty()) return offline;
    if (car.state != CarState::Idle) return "Машина занята: " + Game::StateName(car);
    if (Game::Pledged(car)) return "Машина в залоге у банка — продать нельзя";
    return car.stolen ? "Машина в угоне — на ReruDuvo её не выставить" : "";
}

// Leaves out the connection, so the list of cars can be seen offline; SellSheet then refuses the
// picked car with the reason.
bool CanBeSold(const Car& car) { return car.state == CarState::Idle && !car.stolen && !Game::Pledged(car); }

}  // namespace

// What the market would bring if it takes such a car, else the car's plain value, so cars that
// only players buy have an estimate too.
int64_t Estimate(const Car& car) { return Game::Buyers::Want(car) ? Game::Brings(car) : Game::Value(car); }

// A personal price for this listing that is below the new price overrides the usual verdict: with
// 900 000 promised, 950 000 gets the amber hint, but exactly 900 000 is judged as usual. If `mine`
// has no answer yet, no promise is assumed.
PriceHint HintFor(int64_t listing, const Car& car, int64_t price) {
    const auto trade = mine.Last();
    const bool promised = trade && std::ranges::any_of(trade->prices, [=](auto& personal) {
                              return personal.listing == listing && personal.price < price;
                          });
    return WithBailiffs(promised ? PriceHint{"Пока есть личная цена, купит только игрок", Amber}
                                 : Judge(price, Estimate(car), MostPaid(car)),
                        price);
}

void SellSheet(const std::shared_ptr<Car>& car) {
    if (auto refusal = WhyNotSold(*car); !refusal.empty()) return Phone::I->Toast(refusal, true);
    std::make_shared<Draft>(car)->Open();
}

void PickCar() {
    auto build = [](Ui& ui) {
        // Gathered inside the builder, so a rebuild drops cars that have become busy meanwhile.
        List<Car> cars;
        for (auto& car : Game::S->cars)
            if (CanBeSold(*car)) cars.push_back(car);
        if (cars.empty())
            return ui.Empty(Ic::Car, "Нет свободных машин",
                            "Машины в работе, аренде, залоге или угоне выставить нельзя.");
        auto list = ui.List();
        for (auto& car : cars)
            list.Item(Game::M(*car).kind == CarModel::Ordinary ? Ic::Car : Ic::Truck, ui.T.accent,
                      Game::CarName(*car),
                      Strings::Format("{0} · {1}% · рынок {2}",
                                      {Fmt::Km(car->mileage), std::to_string(std::lrint(car->cond)),
                                       Fmt::Short(Estimate(*car))}),
                      "", [car, close = ui.Close] {
                          // The list closes first, so the new sheet does not open on top of it.
                          close();
                          SellSheet(car);
                      });
    };
    Phone::I->Sheet("Что продаём?", build, &Th);
}

}  // namespace MarketOnline
