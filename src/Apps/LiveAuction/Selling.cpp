// How the player puts a car up: the tab with his cars, and the sheet for one of them.
#include <algorithm>

#include "Apps/LiveAuction/Countdown.h"
#include "Engine/Canvas.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = LiveAuctionApp;

// The choices come from the request type itself, so the sheet offers exactly the durations listed
// there.
constexpr auto& Minutes = NPLotReq::Minutes;

// Multiplying before dividing keeps the whole-number result exact: 30% of 250 is 7500 / 100 = 75,
// while dividing first would give 2 * 30 = 60.
std::string StartRange(int64_t value, const char* dash) {
    return Fmt::Short(value * NPLotReq::StartsFrom / 100) + dash +
           Fmt::Short(value * NPLotReq::StartsTo / 100);
}

// ---- The tab

void RunningLot(Ui& ui, const App::LotPtr& l) {
    Ui card = ui.In(ui.Card(14, 10, U::Hex("#2A1F0A")));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Gavel, App::Gold, 38);
    row.TwoLine(
        "Ваша машина уже на торгах",
        Literal(l->title) + " · " + (l->current < 1 ? "ставок пока нет" : "ставка " + Fmt::Short(l->current)),
        16, White, U::Hex("#FDE68A"));
    auto wait = card.W("", 12, U::Wt::SemiBold, White.WithAlpha(0.75f));
    // The callback keeps the lot with which the card was built and only counts down. Zero is the
    // floor, since the clock can run out before a newer list removes the card.
    auto show = [wait, l] {
        wait->SetText("Следующую можно выставить через " +
                      Fmt::Timer(static_cast<double>(std::max<int64_t>(0, Countdown(*l).left))));
    };
    show();
    card.Live(show, 0.5f);
    U::Pressable(card.Root, [ui, id = l->id] { App::OpenLot(ui, id); }, 0.98f);
}

void CarCard(Ui& ui, const std::shared_ptr<Car>& car, bool waits) {
    // A reason that lies in the car itself comes first. That the player must wait for his running
    // lot is told only for cars that could otherwise be put up.
    auto why = App::Check(*car);
    if (why.empty() && waits) why = "Сначала дождитесь конца своих торгов";
    const int64_t value = Game::Value(*car);
    Ui card = ui.In(ui.Card(10, 8));
    Ui row = card.In(card.Row(-1, 12));  // as high as its texts
    auto picture = U::New("Picture", row.Root);
    U::LE(picture, {.h = 74, .w = 110, .flexW = 0});
    row.In(picture).Photo(car->model, car->color, 74, 12);
    Ui texts = row.In(row.Group(3));
    U::LE(texts.Root, {.w = 0, .flexW = 1, .minW = 0});
    texts.W(Game::CarName(*car), 15, U::Wt::SemiBold);
    texts.W("Рынок " + Fmt::Short(value) + " · старт " + StartRange(value, "–"), 13, U::Wt::Regular,
            ui.T.sub);
    texts.W(why.empty() ? "Можно выставить" : why, 12, U::Wt::SemiBold,
            why.empty() ? App::Green : Signal::Red);
    // Only a car without an objection can be pressed. The others are dimmed and still say why, and
    // Start checks again in case things change while the sheet is open.
    if (why.empty())
        U::Pressable(card.Root, [car] { App::SellSheet(car); }, 0.98f);
    else
        row.Root->Add<Engine::Group>()->SetAlpha(0.6f);
}

// ---- The sheet

void PlateChoice(Ui& ui, const std::shared_ptr<Car>& car) {
    // Without a registration or a number there is no plate to keep, so the sheet shows nothing
    // about it.
    if (!car->registered || car->plateNum.empty()) return;
    // A fresh plate leaves no choice, so a sentence replaces the switch.
    if (Game::PlateFresh(*car)) return void(ui.Sub(Game::PlateGoesAlong(*car), 11));
    const auto tier = Plates::Tier(Plates::Score(car->plateNum, car->plateReg));
    const auto plate = Plates::Pretty(car->plateNum, car->plateReg);
    // A full reserve matters only if the player wants to keep the plate, which is why keepPlate is
    // asked first.
    const char* goes = !car->keepPlate       ? " · номер уйдёт покупателю вместе с машиной"
                       : Game::ReserveFull() ? " · резерв полон: освободите место или отдайте с машиной"
                                             : " · уйдут в «Мои номера», машина — без номеров";
    ui.List().Toggle(Ic::Plate, Plates::TierColor(tier), "Оставить номера себе", plate + goes, car->keepPlate,
                     [car, refresh = ui.Refresh](bool on) {
                         // The choice is written to the car at once and not when the auction
                         // starts, so it remains if the sheet is closed. MarkChanged must follow
                         // the change, and the refresh renews the text beside the switch.
                         car->keepPlate = on;
                         Game::MarkChanged();
                         refresh();
                     });
}

void Duration(Ui& ui) {
    ui.Caption("Длительность торгов");
    // The choice is remembered in minutes while Segments works with row numbers, so it is
    // converted to a row here and back to minutes when one is picked.
    const auto chosen = std::ranges::find(Minutes, App::choice->minutes);
    std::vector<std::string> names;
    for (const int32_t minutes : Minutes) names.push_back(std::to_string(minutes) + " мин");
    ui.Segments(names, chosen == Minutes.end() ? 1 : static_cast<int>(chosen - Minutes.begin()),
                [refresh = ui.Refresh](int picked) {
                    App::choice->minutes = Minutes.at(static_cast<size_t>(picked));
                    refresh();
                });
}

// The sheet may have stood open for a while, so everything is checked again before sending. All
// three answers are worked out, and the first that is not empty is shown: connection, then car,
// then a lot already running.
void Start(const std::shared_ptr<Car>& car, int64_t value, const Action& close) {
    for (auto& refusal : {Net::NeedOnline(), App::Check(*car), App::OneLot()})
        if (!refusal.empty()) return Phone::I->Toast(refusal, true);
    NetGame::PutUp(*car, value, App::choice->minutes,
                   [close, same = Game::SameRecord()](const std::string& refusal) {
                       // The answer may arrive after another record has been loaded. It must then
                       // neither close a sheet nor announce a lot there.
                       if (!same) return;
                       // After a refusal the sheet stays open with its settings, so the player can
                       // change them and try again.
                       if (!refusal.empty()) return Phone::I->Toast(Literal(refusal), true);
                       close();
                       Sfx::Win();
                       Phone::I->Toast("Лот выставлен — торги идут!");
                       // The list is expired before the tab opens, so the lots are asked for anew
                       // and do not come from the list without this car. The tab changes only if
                       // the player is still in this app.
                       App::data.Expire();
                       if (Phone::CurrentApp() == AppId::LiveAuction) Phone::I->OpenTab(0);
                   });
}

}  // namespace

// An empty text means that nothing stands in the way. It relies on MyLive, so it is only as
// current as the last list; the server's own answer still comes through Start.
Game::Refusal LiveAuctionApp::OneLot() {
    const auto l = MyLive();
    return l ? "У вас уже идут торги за «" + Literal(l->title) +
                   "» — следующую машину можно выставить, когда они закончатся"
             : "";
}

void LiveAuctionApp::Sell(Ui& ui) {
    Ui hero = ui.In(ui.Hero(U::Hex("#7A0F22"), U::Hex("#2A0710")));
    hero.W("Выставить на аукцион", 22, U::Wt::Bold, White);
    hero.W(Strings::Format(
               "Старт — от {0} до {1}% рыночной цены. Машина уйдёт и за одну ставку, а без ставок вернётся в "
               "гараж. У игрока на торгах одна машина за раз.",
               {std::to_string(NPLotReq::StartsFrom), std::to_string(NPLotReq::StartsTo)}),
           13, U::Wt::Regular, White.WithAlpha(0.78f));
    const auto live = MyLive();
    if (live) RunningLot(ui, live);
    bool any = false;
    for (auto& car : List<Car>(Game::S->cars)) {
        // Cars of other kinds are skipped before any is set, so a garage with nothing but those
        // still gets the message that it is empty.
        if (Game::M(*car).kind != CarModel::Ordinary) continue;
        // One running lot blocks every car in the list, since a player may have only one at a
        // time.
        CarCard(ui, car, live != nullptr);
        any = true;
    }
    if (!any) ui.Empty(Ic::Car, "В гараже нет машин", "Купите машину — и сможете продать её с молотка.");
}

void LiveAuctionApp::SellSheet(const std::shared_ptr<Car>& car) {
    // The value is taken once, when the sheet opens, while build runs again at each refresh. The
    // price shown, the range of starts and the value sent by Start therefore agree, even if the
    // market moves meanwhile.
    auto build = [car, value = Game::Value(*car)](Ui& ui) {
        ui.Photo(car->model, car->color, 170, 16, car.get());
        ui.W(Game::CarName(*car), 18, U::Wt::Bold);
        Ui card = ui.In(ui.Card());
        card.KV("Рыночная цена", Fmt::Rub(value));
        card.KV("Стартовая цена", StartRange(value, " – ") + " (случайно)", Gold);
        card.KV("Комиссия площадки", "0 ₽", Green);
        PlateChoice(ui, car);
        Duration(ui);
        // The button copies the car, its value and the closing action, as the answer to Start
        // arrives long after build has returned.
        ui.Button("Начать торги", [=, close = ui.Close] { Start(car, value, close); }, {.icon = Ic::Gavel});
        ui.Sub(
            "Пока идут торги, машина хранится у площадки. Номера (если оставляете себе) вернутся в «Мои "
            "номера».",
            11);
    };
    Phone::I->Sheet("На аукцион", build, &th);
}
