// What a member of one of the two clubs can do while the battle runs: tap, pay for boosts, burn a car.
#include <algorithm>
#include <cmath>

#include "Apps/ClubWar/ClubWarApp.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarState.h"
#include "Game/Chance/Wheel.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Plates/Plates.h"
#include "Game/War/Battles.h"
#include "Net/Sync/Wallet.h"
#include "Net/Trade/Deals.h"
#include "Net/Trade/PlateReg.h"
#include "Net/Trade/WarNews.h"
#include "UI/Kit/PressFx.h"
#include "UI/Kit/Ticker.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

using App = ClubWarApp;

namespace {

// The phase alone is not enough: the view may still say Running after the end has passed, so the
// clock is compared too. A tap, a boost and a burnt car each ask this again when the press comes,
// since an alert can stay open past the end of the battle.
const NWarView* Running() {
    const auto* war = WarNews::View();
    return war && war->phase == NWarView::Running && NetUi::Now() < war->end ? war : nullptr;
}

// The button ------------------------------------------------------------------------------------------------

struct LastTap {
    // Below zero, so that the first tap is not held back: at a clock of 0 the gap is already 9
    // seconds, more than the one second asked for.
    double at = -9;
};
// It lives outside the button, so a button built anew goes on with the same wait instead of
// starting out charged.
Game::OfPlayer<LastTap> lastTap;

// Build has to come before Step, which moves the parts that Build stores here. Tap changes no part
// itself: it stamps two times, and the next Step draws the bar, the ripple and the +1 from them.
class TapButton : public Component {
  public:
    void Build(const std::string& tag);
    void Tap();
    void Step();

  private:
    // Step subtracts this in double and narrows the difference to float, so the waves stay smooth
    // however large the clock has grown.
    const double begun_ = Clock::Now();
    // At a clock of 0 this gives 9 / 0.6 = 15 parts of the ripple, well past its end, so a fresh
    // button shows neither ripple nor +1.
    double pressedAt_ = -9;
    ObjectRef sheen_, ripple_, icon_, fill_;
    Ref<Image> glow_, rippleLight_, track_;
    Ref<Text> plus_, hint_;
};

void TapButton::Build(const std::string& tag) {
    auto left = [](ObjectArg object, float x, float y, float w,
                   float h) {  // from the middle of the left edge
        return U::Place(object, 0, 0.5f, x, y, w, h);
    };
    glow_ = U::Sprite(object(), Art::Glow(), Color{1, 0.8f, 0.6f, 0.25f}, "Glow", false);
    U::Place(glow_, 0.5f, 0.5f, 0, 10, 420, 160);
    // It starts at -120, outside the box, whose mask hides it. The height of 200 is far more than
    // the 88 of the button, so the tilted stripe still reaches both edges.
    sheen_ = left(U::Img(object(), White.WithAlpha(0.16f), 0, "Sheen"), -120, 0, 46, 200);
    sheen_->rect.SetRotation(-22);
    rippleLight_ = U::Sprite(object(), Art::Circle(), White.WithAlpha(0), "Ripple");
    ripple_ = left(rippleLight_, 16, 0, 54, 54);
    auto plate = U::Img(object(), White.WithAlpha(0.16f), 27, "Icon");
    icon_ = U::Place(plate, 0, 0.5f, 16, 0, 54, 54);
    // Step scales the icon, and it has to grow from its middle. With the pivot moved there, the
    // position becomes 16 + 54 / 2 = 43, which leaves the icon where it was placed.
    icon_->rect.SetPivot({0.5f, 0.5f});
    icon_->rect.SetPosition({43, 0});
    Ui::Border(plate, 27, 0.3f);
    U::Stretch(U::Sprite(plate, Icons::Get(Ic::Fire), White), 13, 13, 13, 13);
    auto title = App::Fit(object(), "ТОПИТЬ ЗА [" + App::Esc(tag) + "]", 12, 20, White, U::Wt::Bold);
    title->object().Add<Shadow>()->Set(Black.WithAlpha(0.35f), {0, -2});
    left(title, 84, 11, 290, 28);
    hint_ = U::TxtW(object(), "", 12, White.WithAlpha(0.85f), Align::MiddleLeft, U::Wt::SemiBold, "Hint");
    left(hint_, 84, -14, 280, 18);
    plus_ = U::TxtW(object(), "+1", 20, White, Align::MiddleCenter, U::Wt::Bold, "Plus");
    left(plus_, 18, 10, 50, 26);
    auto track = U::BottomStrip(U::Img(object(), Black.WithAlpha(0.3f), 0, "Track"), 0, 5);
    track_ = U::Img(track, White, 0, "Fill");
    fill_ = &track_->object();
    for (ObjectArg moving : {ObjectArg(glow_), ObjectArg(sheen_), ObjectArg(icon_)}) U::Isolate(moving);
}

// The order decides what the player hears: at the limit he gets a toast even during the wait,
// while a tap that comes too soon is dropped without a word.
void TapButton::Tap() {
    const auto* war = Running();
    if (!war) return;
    if (WarNews::MyTaps() >= War::MostTaps)
        return Phone::I->Toast("Максимум " + Fmt::Num(War::MostTaps) + " нажатий за битву");
    if (Clock::Now() - lastTap->at < 1) return;
    // One reading for both: lastTap starts the wait of a second, pressedAt_ the animation of 0.6
    // seconds. Refused taps return above and so neither prolong the wait nor play the ripple.
    lastTap->at = pressedAt_ = Clock::Now();
    WarNews::Tap();
    Sfx::Click();
}

// Everything is worked out from the clock and nothing is added up from call to call, so a late or
// skipped tick makes no drift. Half a second after a tap ready is 0.5: the bar is half full, the
// glow is at 0.08 and the hint speaks of recharging.
void TapButton::Step() {
    const auto time = static_cast<float>(Clock::Now() - begun_);
    const float ready = Clamp01(static_cast<float>(Clock::Now() - lastTap->at));
    const bool can = ready >= 1;
    // The anchors carry the share of the track, so the bar fits a button of any width; zero
    // offsets keep the fill exactly on them.
    fill_->rect.SetAnchors({0, 0}, {ready, 1});
    fill_->rect.SetOffsets({0, 0}, {0, 0});
    track_->SetColor(White.WithAlpha(can ? 1 : 0.6f));
    glow_->SetColor({1, 0.8f, 0.6f, can ? 0.2f + 0.12f * std::sin(5 * time) : 0.08f});
    // The sheen crosses in the first 0.9 of every 2.6 seconds, from -60 to 460, and is parked out
    // of sight at -120 for the rest. At 0.45 seconds sweep is 0.5 and x is 200.
    const float sweep = std::fmod(time, 2.6f) / 0.9f;
    sheen_->rect.SetPosition({sweep > 1 ? -120 : 520 * sweep - 60, 0});

    // part runs from 0 at the tap to 1 after 0.6 seconds and on beyond it, so its uses below are
    // clamped; left is what remains, and stops at 0.
    const float part = static_cast<float>(Clock::Now() - pressedAt_) / 0.6f, left = std::max(0.0f, 1 - part);
    const float size = 54 + 96 * Clamp01(part);
    ripple_->rect.SetSizeDelta({size, size});
    // The ripple is placed by its left edge, so it has to move left as it grows to stay centred on
    // the icon at 43. Halfway through, size is 54 + 48 = 102 and x is 43 - 51 = -8.
    ripple_->rect.SetPosition({43 - size / 2, 0});
    rippleLight_->SetColor(White.WithAlpha(0.35f * left));
    plus_->object().SetActive(left > 0);
    plus_->object().rect.SetPosition({18, 10 + 40 * Clamp01(part)});
    plus_->SetColor(White.WithAlpha(left));
    // The icon jumps to 1.18 at the tap and shrinks back within 0.6 seconds. The small pulse of
    // 0.03 joins in when the next tap is ready, by which time the jump is over.
    icon_->rect.SetScale(1 + 0.18f * left + (can ? 0.03f * std::sin(6 * time) : 0));
    hint_->SetText(can ? "+1 очко · жмите каждую секунду" : "перезарядка…");
}

// A mySide other than 1 is taken for side b, so this is meant for someone who belongs to one of
// the two clubs.
void AddTapButton(Ui& ui, const NWarView& war) {
    auto box = App::GradientBox(ui.Root, U::Hex("#FF3B4E"), U::Hex("#8E0014"), 24, 0, "TapWar");
    U::LE(box, 88);
    box->Add<Mask>();
    auto button = box->Add<TapButton>();
    button->Build((war.mySide == 1 ? war.a : war.b).tag);
    Ui::Border(box, 24, 0.28f);
    // It clicks only when a tap counts, and so is no usual button.
    box->Get<Graphic>()->SetTouchable(true);
    box->Add<Button>()->onClick = [button] { button->Tap(); };
    box->Add<PressFx>();
    // About thirty steps a second. The ticker sits on the same box as the button whose Step it
    // calls.
    box->Add<Ticker>()->Set(0.033f, [button] { button->Step(); });
}

// value is a plain function pointer, so a lambda passed here can capture nothing. It has to read
// the current state itself, and that is what lets the ticker renew the number five times a second
// without rebuilding the card.
void Stat(ObjectArg grid, const char* title, std::string (*value)(), Color color) {
    auto card = App::Panel(grid, -1, "Stat");
    U::TopStrip(U::TxtW(card, title, 10, App::Dim, Align::MiddleLeft, U::Wt::Bold), 10, 14, 14, 14);
    auto text = U::TxtW(card, value(), 20, color, Align::MiddleLeft, U::Wt::Bold, "Value");
    text->SetWrap(false);
    text->SetBestFit(12, 20);
    U::Stretch(text, 14, 26, 10, 8);
    card->Add<Ticker>()->Set(0.2f, [=] { text->SetText(value()); });
}

// Boosts ----------------------------------------------------------------------------------------------------

Ic IconOf(const std::string& word) {
    // A word that is not listed gets the bolt, so a boost with an unfamiliar icon still has a
    // picture.
    return word == "gun"     ? Ic::Fire
           : word == "users" ? Ic::Users
           : word == "hand"  ? Ic::Hand
           : word == "car"   ? Ic::Car
                             : Ic::Bolt;
}

// Shared by all boosts and kept at namespace level, so it does not go away with the tile or the
// alert that began the purchase.
ServerAction<NWarRes> boosting;

// The battle is checked once more, because the alert from Ask may have stood open past its end. A
// balance equal to the price is enough. The request names the kind of boost and no price, and the
// points are booked from the reply, not from boost.pts.
void Pay(const NWarBoost& boost) {
    if (!Running()) return;
    if (Game::Spendable() < boost.price)
        return Phone::I->Alert("Не хватает денег", "Нужно " + Fmt::Rub(boost.price) + ".",
                               {{"Закрыть", {}, Btn::Ghost}});
    boosting.Pay({.sum = boost.price,
                  .title = "Война клубов: «" + boost.name + "»",
                  .refund = "Возврат: буст войны клубов"},
                 "/api/war/boost", NWarBoostReq{boost.kind}, [](auto& reply) {
                     WarNews::Scored(*reply);
                     Sfx::Win();
                     Phone::I->Toast(App::Esc(reply->note));
                 });
}

// The buying button takes a copy of the boost, so what was shown is what is paid for, even if the
// list of boosts is replaced while the alert is open.
void Ask(const NWarBoost& boost) {
    if (!Running()) return;
    Phone::I->Alert("«" + App::Esc(boost.name) + "»",
                    App::Esc(boost.desc) + ".\n" + Fmt::Rub(boost.price) + " сгорают, ваш клуб получает +" +
                        Fmt::Num(boost.pts) + " очков." + Game::BesidesAccount(boost.price),
                    {{"Купить за " + Fmt::Short(boost.price), [boost] { Pay(boost); }, Btn::Danger},
                     {"Отмена", {}, Btn::Ghost}});
}

struct Look {
    const char *color, *label;
};
// Chosen by place in the list of boosts, not by kind, so a different order gives the same boost
// another colour and label. An empty label means that no pill is drawn.
constexpr Look looks[] = {
    {"#9CA3AF", ""}, {"#F87171", ""}, {"#FF2D3D", ""}, {"#FF6A2B", "МОЩЬ"}, {"#FFC93C", "ЛЕГЕНДА"}};

void BoostTile(ObjectArg strip, const NWarBoost& boost, size_t place) {
    // The table has five looks; a sixth boost and those after it get the gold one without a label,
    // instead of reading past the end.
    const Look look = place < std::size(looks) ? looks[place] : Look{"#FFC93C", ""};
    const Color color = U::Hex(look.color);
    auto tile = App::GradientBox(strip, Lerp(color, Black, 0.6f), U::Hex("#09090B"), 22, 0, "Boost");
    U::LE(tile, 214, 196);
    tile->Add<Mask>();
    // The glow hangs on the top edge and is shifted up by 70, so its upper part lies outside the
    // tile and the mask cuts it off.
    auto glow = U::Sprite(tile, Art::Glow(), color.WithAlpha(0.4f), "Glow", false);
    glow->object().rect.SetAnchors({0.5f, 1}, {0.5f, 1});
    glow->object().rect.SetSizeDelta({240, 190});
    glow->object().rect.SetPosition({0, 70});
    auto line = U::Img(tile, color.WithAlpha(0.9f), 1, "Line");
    line->object().rect.SetAnchors({0.15f, 1}, {0.85f, 1});
    line->object().rect.SetOffsets({0, -2}, {0, 0});
    Ui::Border(tile, 22, place < 3 ? 0.12f : 0.3f);

    U::Place(App::IconCircle(tile, IconOf(boost.icon), color, 44), 0, 1, 14, -14, 44, 44);
    // Tests the first character: an empty label is a lone terminator, which counts as false.
    if (*look.label) {
        auto pill = U::Img(tile, color.WithAlpha(0.18f), 9, "Label");
        U::Place(pill, 1, 1, -12, -18, 74, 18);
        Ui::Border(pill, 9, 0.2f);
        U::Stretch(U::TxtW(pill, look.label, 9, Lerp(color, White, 0.3f), Align::MiddleCenter, U::Wt::Bold));
    }
    auto name = App::Fit(tile, App::Esc(boost.name), 11, 15, White, U::Wt::Bold, Align::UpperLeft);
    U::Place(name, 0, 1, 14, -66, 168, 38);
    auto about = App::Fit(tile, App::Esc(boost.desc), 9, 11, App::Dim, U::Wt::Regular, Align::UpperLeft);
    U::Place(about, 0, 1, 14, -104, 168, 30);
    auto points = App::Fit(tile, "+" + Fmt::Num(boost.pts), 13, 20, Lerp(color, White, 0.2f), U::Wt::Bold);
    U::Place(points, 0, 0, 14, 56, 120, 24);
    auto word = U::TxtW(tile, "очков", 11, App::Dim, Align::MiddleRight, U::Wt::Medium);
    U::Place(word, 1, 0, -14, 56, 50, 24);

    auto buy = App::GradientBox(tile, Lerp(color, White, 0.12f), Lerp(color, Black, 0.45f), 13, 0.3f, "Buy");
    U::Place(buy, 0, 0, 12, 12, 172, 40);
    auto shine = U::Img(buy, White.WithAlpha(0.14f), 13, "Shine");
    shine->object().rect.SetAnchors({0, 0.5f}, {1, 1});
    shine->object().rect.SetOffsets({0, 0}, {0, 0});
    U::Place(U::Sprite(buy, Icons::Get(Ic::Bolt), White), 0, 0.5f, 10, 0, 16, 16);
    auto price =
        App::Fit(buy, "КУПИТЬ · " + Fmt::Short(boost.price), 9, 13, White, U::Wt::Bold, Align::MiddleCenter);
    price->object().Add<Shadow>()->Set(Black.WithAlpha(0.35f), {0, -1});
    U::Stretch(price, 30, 0, 8, 0);
    // The whole tile takes the press; the buy box is just drawn and has no handler of its own.
    U::Clickable(tile, [boost] { Ask(boost); });
}

// Cars ------------------------------------------------------------------------------------------------------

List<Car> BattleCars() {
    // A copy of the list, so dropping and sorting entries leaves the garage as it is. Cars of
    // equal value keep their garage order.
    auto cars = Game::S->cars;
    std::erase_if(cars, [](auto& car) { return Game::Busy(*car) || car->gold || Game::Pledged(*car); });
    std::ranges::stable_sort(cars, std::greater(), [](auto& car) { return Game::UpgValue(*car); });
    return cars;
}

// By what the server takes it for, so that he is told what the club gets.
int64_t PtsOf(const Car& car) {
    // Both conditions are needed for the plate to count. Otherwise tier 0 goes in and the points
    // rest on the value of the car.
    const bool plated = car.registered && !car.plateNum.empty();
    return War::CarPts(Game::UpgValue(car),
                       plated ? Plates::Tier(Plates::Score(car.plateNum, car.plateReg)) : 0);
}

void Burnt(const NWarRes& reply, const Action& refresh) {
    // An empty error is shown as a lost connection. A failure ends here: no points are booked and
    // refresh is not called.
    if (!reply.ok) return Phone::I->Toast(reply.error.empty() ? "Нет связи" : App::Esc(reply.error), true);
    WarNews::Scored(reply);
    Sfx::Win();
    Phone::I->Toast(App::Esc(reply.note));
    refresh();
}

// The server has to know the car and its plate first.
void Send(int32_t id, const Action& refresh) {
    if (!Running()) return Phone::I->Toast("Сейчас битвы нет", true);
    // The steps are nested because each has to finish before the next: wallet, then plates, then
    // the car. same is taken before the waits and tested after them; if it no longer holds, the
    // car is not looked up and the reply is ignored.
    Wallet::Sync([=, same = Game::SameRecord()] {
        PlateReg::ReportThen([=] {
            // Looked up by id again, since the car may have been sold, put to work or pledged
            // while the two steps above were under way. In that case nothing is sent.
            const auto car = same ? Game::CarById(id) : nullptr;
            if (!car || Game::Busy(*car) || Game::Pledged(*car)) return;
            NetGame::SendToBattle(*car, [=](auto reply) {
                if (same) Burnt(*reply, refresh);
            });
            // Builds the list again without waiting for the reply; Burnt does so once more when
            // the reply is good.
            refresh();
        });
    });
}

// The confirming button keeps the id and not the car, so Send has to find the car as it is at that
// moment.
void AskToBurn(const Car& car, const Action& refresh) {
    const int64_t points = PtsOf(car);
    Phone::I->Alert(
        "Сжечь " + Game::CarName(car) + "?",
        "Машина уйдёт в бой и сгорит навсегда. Клуб получит ≈ +" + Fmt::Num(points) + " " +
            Fmt::Plural(points, "очко", "очка", "очков") + ".",
        {{"В бой!", [id = car.id, refresh] { Send(id, refresh); }, Btn::Danger}, {"Отмена", {}, Btn::Ghost}});
}

void CarSheet() {
    auto build = [](Ui& ui) {
        constexpr size_t most = 60;
        auto cars = BattleCars();
        if (cars.empty())
            return ui.Empty(Ic::Car, "Нет свободных машин",
                            "Нужна машина в гараже: не в работе, не в залоге, не Gold.");
        ui.Sub(
            "Машина сгорит навсегда, номер — вместе с ней. Очки: стоимость / 10 000, красивый номер — до "
            "×3.");
        // Cutting comes after the sort, so the dearest cars stay. The min matters, as resize would
        // otherwise fill a short list with empty entries: 75 cars become 60, 12 stay 12.
        cars.resize(std::min(most, cars.size()));
        auto list = ui.List();
        for (auto& car : cars)
            list.Item(
                Ic::Car, App::Red, Game::CarName(*car),
                "≈ " + Fmt::Short(Game::UpgValue(*car)) + (car->registered ? " · " + car->plateNum : ""),
                "+" + App::Pts(PtsOf(*car)) + " очк.",
                [car, refresh = ui.Refresh] { AskToBurn(*car, refresh); }, App::Gold);
    };
    Phone::I->Sheet("Машина в бой", build, &App::th);
}

void CarCard(Ui& ui) {
    auto card = App::Panel(ui.Root, 92, "Car");
    U::Place(App::IconCircle(card, Ic::Car, App::Ember, 48), 0, 0.5f, 14, 0, 48, 48);
    auto title = App::Fit(card, "Отправьте машину из гаража", 11, 14, White, U::Wt::Bold, Align::LowerLeft);
    // The insets keep the text clear of its neighbours: the icon ends at 14 + 48 = 62, before 74,
    // and the button takes 14 + 92 = 106 on the right, less than 116.
    U::TopStrip(title, 12, 24, 74, 116);
    auto text = App::Fit(card, "1 очко за 10 000 ₽ стоимости, красивый номер — до ×3", 9, 11, App::Dim,
                         U::Wt::Regular, Align::UpperLeft);
    U::TopStrip(text, 40, 40, 74, 116);
    auto button = App::GradientBox(card, App::Ember, U::Hex("#B3261E"), 14, 0.25f, "Go");
    U::Place(button, 1, 0.5f, -14, 0, 92, 42);
    U::Stretch(U::TxtW(button, "В БОЙ", 14, White, Align::MiddleCenter, U::Wt::Bold));
    U::Clickable(button, CarSheet);
}

}  // namespace

// Built once from the given view. The tap button and the two counters then follow by their own
// tickers, while the boosts stay as they were at the time of building.
void ClubWarApp::Controls(Ui& ui, const NWarView& war) {
    AddTapButton(ui, war);
    auto grid = ui.Grid(2, 64);
    Stat(grid, "МОИ ОЧКИ", [] { return Fmt::Num(WarNews::MyPts()); }, Gold);
    Stat(
        grid, "НАЖАТИЯ", [] { return Fmt::Num(WarNews::MyTaps()) + " / " + Fmt::Num(War::MostTaps); }, White);
    Head(ui, "Бусты клубу", "деньги сгорают");
    auto strip = ui.Carousel(214, 10);
    for (size_t i = 0; i < war.boosts.size(); i++) BoostTile(strip, war.boosts[i], i);
    Head(ui, "Машина в бой", "сгорает навсегда");
    CarCard(ui);
}
