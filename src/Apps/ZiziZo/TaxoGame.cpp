/*
 * Runs one taxi shift as a full-screen game. Open makes the stage and Begin builds the page around
 * a TaxiShift, which holds the streets, the order and the clock. Each frame OnUpdate passes the
 * held direction to the shift, steps it and gives its news to Hear, which plays sounds, settles a
 * delivery and redraws the order. ShowRoad then moves the taxi and the timer. The shift begun in
 * the game state must be ended once, either by End or, if the stage goes away otherwise, by
 * OnDestroy.
 */
#include "Apps/ZiziZo/TaxoGame.h"

#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Map/City.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Transport/Fuel.h"
#include "Game/Transport/Rides.h"
#include "UI/Map/CityMap.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

// The one running game. Nothing here resets it: Open and IsOpen rely on the reference testing
// false once the stage is gone.
Ref<TaxoGame> open;

constexpr Vec2 MapSize{406, 414};
// Each block starts where the one above ends plus a gap: the order at 70 + 414 + 10 = 494, the pad
// at 578. Change a height and those below follow.
constexpr float MapTop = 70, OrderTop = MapTop + MapSize.y + 10, PadTop = OrderTop + 84;
constexpr float PageHeight = PadTop + SteerPad::Size.y;
constexpr Color Panel = U::Hex("#151515"), Yellow = U::Hex("#FCE000"), Green = U::Hex("#22C55E"),
                Red = U::Hex("#FC3F1D"), Late = Signal::Red, Jam = U::Hex("#EF4444");

// The key of the city's map. The streets driven on and the board drawn must both use it, or the
// taxi would leave the roads.
int32_t City() { return Game::Location() + 300; }

Ref<Text> Line(ObjectArg parent, int size, Color color, U::Wt weight, float x, float y, float w, float h) {
    auto text = U::TxtW(parent, "", size, color, Align::MiddleLeft, weight);
    text->SetWrap(false);
    U::Place(text, 0, 0.5f, x, y, w, h);
    return text;
}

// Anchored to the top centre of the page, so top is counted downwards from the page's upper edge.
ObjectRef Block(ObjectArg page, float top, float height, float radius, std::string_view name) {
    auto block = U::Img(page, Panel, radius, name);
    U::Place(block, 0.5f, 1, 0, -top, MapSize.x, height);
    Ui::Border(block, radius, 0.1f);
    return &block->object();
}

}  // namespace

// Beginning and end

void TaxoGame::Open(const std::shared_ptr<Car>& car) {
    // A second game is refused while one runs, so a shift is not begun twice.
    if (open || !car) return;
    open = Stage::Open<TaxoGame>("ZiziZO", U::Hex("#0B0B0C"));
    if (open) open->Begin(car);
}

bool TaxoGame::IsOpen() { return bool(open); }

// The order matters: the head reads car_, the jams are drawn from shift_, and ShowStage and
// ShowRoad write into widgets that the Build methods create.
void TaxoGame::Begin(const std::shared_ptr<Car>& car) {
    car_ = car;
    const auto& plan = MapView::Grid(City());
    // Given the same MapSize as the board, so that places on the streets match the drawn map.
    shift_ = std::make_unique<TaxiShift>(Streets(plan.streetX, plan.streetY, MapSize), Random());
    // On a short screen all of it shrinks together.
    const float top = Phone::I->StatusH + 4, room = object().rect.Height() - top - 8;
    auto page = U::Place(U::New("Page", object()), 0.5f, 1, 0, -top, 430, PageHeight);
    // A page 700 high with 560 of room is scaled to 0.8; a tall screen leaves it at 1 and does not
    // enlarge it.
    page->rect.SetScale(std::min(1.0f, room / PageHeight));
    BuildHead(page);
    BuildMap(page);
    BuildOrder(page);
    BuildControls(page);
    Game::BeginShift(*car_);
    ShowStage();
    ShowRoad();
    object().Add<Appear>()->duration = 0.25f;
}

void TaxoGame::End(const std::string& why) {
    // Only the first call gets through, so the result is shown and the shift closed once even if
    // several reasons meet.
    if (std::exchange(ended_, true)) return;
    // Skipped when player_ no longer holds, as the car then does not belong to the state in play.
    if (player_) Game::EndShift(*car_);
    Phone::I->Res("", why + ": " + std::to_string(rides_) + " " +
                          Fmt::Plural(rides_, "поездка", "поездки", "поездок") + ", +" + Fmt::Rub(earned_));
    Close();
}

void TaxoGame::OnDestroy() {
    // Covers a stage destroyed without End; ended_ keeps the shift from being closed twice.
    if (!ended_ && player_ && car_) Game::EndShift(*car_);
}

// An empty text means the shift goes on. player_ is tested first, before the car is looked for
// among the current player's cars.
std::string TaxoGame::Trouble() const {
    if (!player_ || !Game::Has(Game::S->cars, *car_) || !Game::OnShift(*car_) || Game::Jailed())
        return "Смена завершена";
    if (car_->cond < 35) return "Машине нужен ремонт — смена окончена";
    return {};
}

// The page

void TaxoGame::BuildHead(ObjectArg page) {
    auto bar = Block(page, 0, 58, 18, "Top");
    auto light = U::Img(bar, Signal::Green, 5, "Dot");
    U::Place(light, 0, 0.5f, 16, 0, 10, 10);
    light->object().Add<Pulse>();
    status_ = Line(bar, 15, White, U::Wt::SemiBold, 34, 8, 230, 22);
    auto about = Line(bar, 11, White.WithAlpha(0.6f), U::Wt::Medium, 34, -11, 240, 16);
    about->SetText(Game::CarName(*car_) + " · " + Data::At(Game::TaxoClasses(), Game::TaxoClass(*car_)));
    about->SetBestFit(8, 11);
    money_ = U::TxtW(bar, "", 18, Yellow, Align::MiddleRight, U::Wt::Bold, "Earned");
    U::Place(money_, 1, 0.5f, -16, 0, 150, 26);
}

void TaxoGame::BuildMap(ObjectArg page) {
    auto card = U::Place(U::New("City", page), 0.5f, 1, 0, -MapTop, MapSize.x, MapSize.y);
    auto board = MapView::Board(card, City(), MapSize);
    // The callback reads the jams afresh whenever the mesh is built, so ShowRoad has only to mark
    // the mesh when they change.
    jams_ = MapGfx::Create(board, "Jams", [this](MapGfx& g) {
        const Box area = g.object().rect.Local();
        // PlaceOf counts from the corner of the map, while the mesh draws in its own local box,
        // hence the shift by the box's corner.
        auto at = [&](Streets::Node node) { return shift_->Board().PlaceOf(node) + Vec2{area.x, area.y}; };
        for (auto& [from, to] : shift_->Jams())
            g.Line(at(from), at(to), 9, Jam.WithAlpha(0.75f), MapGfx::SolidLine, 3);
    });
    U::Isolate(jams_);
    auto pin = [&](Ic icon, Color color) {
        auto sign = MapView::Sign(board, icon, color, 28);
        auto glow = U::Sprite(sign, Art::Glow(), color.WithAlpha(0.5f), "Glow", false);
        // The glow reaches 14 beyond the sign on each side and is moved to the front of the child
        // list, so it is drawn behind the icon.
        U::Stretch(glow, -14, -14, -14, -14)->MoveToFirst();
        glow->object().Add<Pulse>();
        return sign;
    };
    pickup_ = pin(Ic::User, Green);
    drop_ = pin(Ic::Pin, Red);
    taxi_ = MapView::Sign(board, Ic::Taxi, Yellow, 30, Black);
    U::Stretch(U::Sprite(taxi_, Art::Glow(), Yellow.WithAlpha(0.5f), "Glow", false), -14, -14, -14, -14)
        ->MoveToFirst();
}

void TaxoGame::BuildOrder(ObjectArg page) {
    auto card = Block(page, OrderTop, 74, 20, "Order");
    order_ = Line(card, 16, White, U::Wt::SemiBold, 16, 14, 310, 24);
    details_ = U::TxtW(card, "", 12, White.WithAlpha(0.6f), Align::MiddleLeft, U::Wt::Medium);
    U::Place(details_, 0, 0.5f, 16, -13, 316, 34);
    auto clock = U::Place(U::New("Timer", card), 1, 0.5f, -14, 0, 52, 52);
    U::Isolate(clock);
    U::Stretch(U::Sprite(clock, Art::RingThick(), White.WithAlpha(0.1f), "Back", false));
    ring_ = U::Sprite(clock, Art::RingThick(), Yellow, "Fill", false);
    U::Stretch(ring_);
    ring_->SetMode(Image::Mode::FilledRing);
    digits_ = U::TxtW(clock, "", 13, White, Align::MiddleCenter, U::Wt::Bold);
    U::Stretch(digits_);
}

void TaxoGame::BuildControls(ObjectArg page) {
    // A press steers at once; a direction kept down is passed on separately each frame by
    // OnUpdate.
    pad_ = SteerPad::Create(page, [this](Streets::Node way) { shift_->Steer(way); });
    U::Place(pad_, 0.5f, 1, 40, -PadTop, SteerPad::Size.x, SteerPad::Size.y);
    auto stop = U::Img(page, Jam.WithAlpha(0.2f), 18, "Stop");
    U::Place(stop, 0, 1, 16, -PadTop - 53, 92, 44);
    Ui::Border(stop, 18, 0.25f);
    U::Stretch(U::TxtW(stop, "С линии", 13, U::Hex("#FCA5A5"), Align::MiddleCenter, U::Wt::SemiBold));
    U::Clickable(stop, [this] { End("Смена завершена"); });
}

// Every frame

void TaxoGame::OnUpdate() {
    if (ended_) return;
    // Checked before the step, so a car that is sold or worn out earns nothing more.
    if (auto why = Trouble(); !why.empty()) return End(why);
    HoldPageBelow();
    // While the stage waits the shift is not stepped, so the order's time stands still.
    if (Waits()) return;
    pad_->FeelKeys();
    shift_->Hold(pad_->Held());
    Hear(shift_->Step(Clock::Delta()));
    // Hear may have ended the shift through Deliver.
    if (!ended_) ShowRoad();
}

void TaxoGame::OnEndDrag(PointerEvent& event) { pad_->Swipe(event); }

// Acts on what the last step brought. Any news changes the stage of the order, so the card is
// drawn again unless the delivery closed the game.
void TaxoGame::Hear(TaxiShift::News news) {
    using enum TaxiShift::News;
    if (news == None) return;
    if (news == Ordered) Sfx::Notify();
    if (news == Boarded) Sfx::Click();
    if (news == Cancelled) {
        // A cancelled order costs 0.05, so 4.80 becomes 4.75, and the rating does not sink below 1
        // here.
        Game::S->driverRating = std::max(1.0f, Game::S->driverRating - 0.05f);
        const auto& ride = shift_->Order();
        Phone::I->Toast(ride.passenger + (ride.woman ? " отменила" : " отменил") + " заказ: долго ехали",
                        true);
    }
    if (news == Delivered) Deliver();
    if (!ended_) ShowStage();
}

// Books the ride first and then looks at fuel and energy, so the limits are held against what the
// ride has left.
void TaxoGame::Deliver() {
    const auto& ride = shift_->Order();
    const int64_t paid = Game::TaxoRide(*car_, ride.cells, shift_->Late(), ride.stars);
    earned_ += paid;
    rides_++;
    const float fuel = Game::Fuel(*car_);
    // Under 6 litres the message warns, under 2 the shift ends: 4.5 litres allow another order,
    // 1.5 do not.
    const bool low = fuel < 6;
    Phone::I->Toast(ride.passenger + ": " + std::to_string(ride.stars) + "/5 · +" + Fmt::Rub(paid) +
                        (shift_->Late() ? " (опоздание)" : "") +
                        (low ? ". Топливо на исходе: " + Fmt::UpTo(static_cast<double>(fuel), 1) + " л" : ""),
                    low);
    Sfx::Win();
    if (fuel < 2) return End("Бак пуст — смена окончена, заправьтесь на АЗС");
    if (Game::Energy() < 5) return End("Вы вымотались — смена окончена");
}

// Redraws what depends on the stage of the order, not on the frame. Waiting returns early, before
// the places and names of a ride are used.
void TaxoGame::ShowStage() {
    const auto& ride = shift_->Order();
    money_->SetText(Fmt::Rub(earned_));
    const auto stage = shift_->Now();
    pickup_->SetActive(stage == TaxiShift::Stage::ToPassenger);
    drop_->SetActive(stage == TaxiShift::Stage::Carrying);
    if (stage == TaxiShift::Stage::Waiting) {
        status_->SetText("Ищем заказ…");
        order_->SetText("Поиск заказа");
        details_->SetText("Рейтинг " + Fmt::Rating(Game::S->driverRating) + " · поездок за смену " +
                          std::to_string(rides_) + ". Красные улицы — пробки.");
        return;
    }
    pickup_->rect.SetPosition(shift_->Board().PlaceOf(ride.pickup));
    drop_->rect.SetPosition(shift_->Board().PlaceOf(ride.drop));
    if (stage == TaxiShift::Stage::ToPassenger) {
        status_->SetText("Едем к пассажиру");
        order_->SetText(ride.passenger + " · " + Strings::Fixed(static_cast<double>(ride.rating), 1));
        details_->SetText("Заберите у зелёной метки · поездка ≈ " +
                          Fmt::Rub(Game::AfterBailiffs(Game::TaxoFare(*car_, ride.cells))));
    } else {
        status_->SetText("Везём пассажира");
        order_->SetText(ride.passenger + " в машине");
        // One cell counts as 0.6 km, so a ride of 5 cells reads as 3 km.
        details_->SetText("Довезите до красной метки · " + Fmt::Dec(ride.cells * 0.6) + " км");
    }
}

void TaxoGame::ShowRoad() {
    taxi_->rect.SetPosition(shift_->Place());
    // Compares the jam count last drawn with the current one and stores the new value in the same
    // step, so the mesh is rebuilt only after a change.
    if (std::exchange(jamsShown_, shift_->JamsLaid()) != shift_->JamsLaid()) jams_->MarkMesh();
    ShowTime();
}

void TaxoGame::ShowTime() {
    const bool waiting = shift_->Now() == TaxiShift::Stage::Waiting;
    // Without an order the ring is empty and the division is not made.
    const float share = waiting ? 0 : Clamp01(shift_->TimeLeft() / shift_->TimeWhole());
    ring_->SetAmount(share);
    ring_->SetColor(share > 0.4f ? Yellow : Late);
    // Rounded up, so 7.2 seconds show as 8 and 0 appears only when the time is out. Waiting is
    // kept as -1, which is also the starting value and matches the digits' empty text.
    const int32_t seconds = waiting ? -1 : std::max(0, static_cast<int32_t>(std::ceil(shift_->TimeLeft())));
    // The text is set only when the whole second changes, not every frame.
    if (std::exchange(secondsShown_, seconds) != seconds)
        digits_->SetText(waiting ? "" : std::to_string(seconds));
}
