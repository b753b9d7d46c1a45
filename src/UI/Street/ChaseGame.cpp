/*
 * Puts a Chase on a full-screen page, lets the player steer it and tells whoever asked how it
 * ended. Open serves the noticed crime and passes the outcome to the game's model, OpenFor hands
 * it to a callback; both go through Begin and share one reference, so a second chase is refused.
 * In each frame OnUpdate feeds the pad's direction to the chase, steps it and redraws. At the end
 * it lays a result card over the page, reports at once, and closes when the card's time is up.
 */
#include "UI/Street/ChaseGame.h"

#include <cmath>
#include <utility>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Game/Company/Forms.h"
#include "Game/Fmt.h"
#include "Game/Map/City.h"
#include "Game/Street/Crimes.h"
#include "Game/Time/GameClock.h"
#include "UI/Map/CityMap.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

// Turns empty when the page is destroyed, which frees the way for the next chase. Until then, the
// time of the result card included, it blocks both ways of opening.
Ref<ChaseGame> open;

constexpr float HeadHeight = 86, PadTop = HeadHeight + Chase::MapSize.y + 16;
constexpr double ResultStays = 2.2;
constexpr Color Green = Signal::Green, Amber = Signal::Amber, Red = Signal::Red;

// One number picks both the drawn board and the grid the chase runs on. If they differed, the cars
// would leave the streets that are seen.
int32_t City() { return Game::S->region + 900; }
const MapView::CityPlan& Plan() { return MapView::Grid(City()); }

// Things on the map

void Siren(ObjectArg page, float side, std::string_view color, float speed) {
    auto light = U::Sprite(page, Art::Glow(), U::Hex(color).WithAlpha(0.25f), "Siren", false);
    U::Place(light, side, 1, side > 0 ? 60.0f : -60.0f, 40, 360, 360);
    light->object().Add<Pulse>()->speed = speed;
}

// A faint band along every street that can be driven.
void ShowStreets(ObjectArg layer) {
    // Takes both ends as shares of the map, and from must be the lower left one. The 4 added on
    // each side make a band 8 wide that also reaches 4 past its crossings.
    auto band = [&](Vec2 from, Vec2 to) {
        auto street = U::Img(layer, White.WithAlpha(0.05f), 4, "Street");
        street->object().rect.SetAnchors({0, 0}, {0, 0});
        street->object().rect.SetOffsets({from.x * Chase::MapSize.x - 4, from.y * Chase::MapSize.y - 4},
                                         {to.x * Chase::MapSize.x + 4, to.y * Chase::MapSize.y + 4});
    };
    const auto& [xs, ys, river, industry] = Plan();
    for (float x : xs) band({x, ys.front()}, {x, ys.back()});
    for (float y : ys) band({xs.front(), y}, {xs.back(), y});
}

// Put together when the chase opens, so it speaks of what the player stands to lose at that
// moment.
std::string WhatCaughtMeans() {
    const std::string jail = "Вас доставили в СИЗО на 1 час. ";
    if (Game::Vip()) return jail + "VIP: имущество, деньги и статус бизнеса сохранены.";
    return jail + (Game::LostIfCaught().empty() ? "Изъято только" : "Статус бизнеса аннулирован. Изъято") +
           " незаконное: чёрные наличные, угнанные машины и снаряжение.";
}

}  // namespace

// Opening and ending

bool ChaseGame::Open() {
    if (open || !Game::Fleeing()) return false;
    const Flight flight{.title = "ПОГОНЯ",
                        .win = "Патрули потеряли след. Добыча ваша.",
                        .lose = WhatCaughtMeans(),
                        .caught = "Задержан"};
    open = Stage::Open<ChaseGame>("Chase", U::Hex("#07080B"));
    if (open)
        open->Begin(
            flight,
            [](End end) {
                if (end != End::Abandoned) Game::ChaseResult(end == End::Escaped);  // else it is opened anew
            },
            true);
    return bool(open);
}

// When it returns false, done is dropped without being called, so the caller has to deal with the
// refusal himself.
bool ChaseGame::OpenFor(const Flight& flight, std::function<void(End)> done) {
    if (open) return false;
    open = Stage::Open<ChaseGame>("Chase", U::Hex("#07080B"));
    if (open) open->Begin(flight, std::move(done), false);
    return bool(open);
}

bool ChaseGame::IsOpen() { return bool(open); }

void ChaseGame::Install() {
    PhoneHooks::ChaseOpen = IsOpen;
    PhoneHooks::OpenChase = [] { Open(); };
}

// The callback is taken out before it is called. A second report, such as the one from OnDestroy
// after a finished chase, finds nothing to call, even if the callback itself closes the page. It
// is also dropped when the player's record has changed since the page was made.
void ChaseGame::Report(End end) {
    auto done = std::exchange(done_, {});
    if (done && player_) done(end);
}

// Closing after the result passes here too, but by then the callback is gone; Abandoned is heard
// when the page goes before its end.
void ChaseGame::OnDestroy() { Report(End::Abandoned); }

// The page

void ChaseGame::Begin(Flight flight, std::function<void(End)> done, bool crime) {
    flight_ = std::move(flight);
    done_ = std::move(done);
    crime_ = crime;
    // A crime sends no ease at all, which is not the same as sending 0; other flights send theirs
    // even when it is 0.
    const std::optional<float> ease = crime ? std::nullopt : std::optional(flight_.ease);
    // The chase has to exist before BuildMap, which asks it for hideouts and patrols, and before
    // Show, which asks it for the rest.
    chase_ = std::make_unique<Chase>(Plan().streetX, Plan().streetY,
                                     Chase::RulesFor(Game::S->heat, Game::S->crimeTools, ease), Random());
    Siren(object(), 0, "#EF4444", 3);
    Siren(object(), 1, "#3B82F6", 3.4f);

    // On a short screen all of it shrinks together.
    const float top = Phone::I->StatusH + 6, height = PadTop + SteerPad::Size.y;
    const float room = object().rect.Height() - top - 8;
    auto page = U::Place(U::New("Page", object()), 0.5f, 1, 0, -top, 430, height);
    // Shrinks but does not enlarge: 800 of content in 720 of room gives a scale of 0.9, while 900
    // of room leaves it at 1.
    page->rect.SetScale(std::min(1.0f, room / height));
    BuildHead(page);
    BuildMap(page);
    pad_ = SteerPad::Create(page, [this](Streets::Node way) { chase_->Steer(way); });
    U::Place(pad_, 0.5f, 1, 0, -PadTop, SteerPad::Size.x, SteerPad::Size.y);
    // Puts the cars and the clock in place before the first frame, and so also when the page opens
    // covered and OnUpdate turns back at Waits.
    Show();
    object().Add<Appear>()->duration = 0.25f;
    Sfx::Error();
}

void ChaseGame::BuildHead(ObjectArg page) {
    auto title = U::TxtW(page, flight_.title, 28, White, Align::MiddleLeft, U::Wt::Bold);
    title->SetWrap(false);
    title->SetBestFit(14, 28);
    U::Place(title, 0, 1, 20, 0, 310, 36);
    hint_ = U::TxtW(page, "", 13, White.WithAlpha(0.7f), Align::UpperLeft, U::Wt::Regular, "Hint");
    U::Place(hint_, 0, 1, 20, -38, 310, 40);

    auto clock = U::Place(U::New("Timer", page), 1, 1, -20, 0, 64, 64);
    U::Isolate(clock);
    U::Stretch(U::Sprite(clock, Art::RingThick(), White.WithAlpha(0.1f), "Back", false));
    ring_ = U::Sprite(clock, Art::RingThick(), Green, "Fill", false);
    U::Stretch(ring_);
    ring_->SetMode(Image::Mode::FilledRing);
    time_ = U::TxtW(clock, "", 16, White, Align::MiddleCenter, U::Wt::Bold);
    U::Stretch(time_);
}

void ChaseGame::BuildMap(ObjectArg page) {
    auto card = U::Place(U::New("City", page), 0.5f, 1, 0, -HeadHeight, Chase::MapSize.x, Chase::MapSize.y);
    streets_ = MapView::Board(card, City(), Chase::MapSize);
    ShowStreets(streets_);
    BuildCars();
}

void ChaseGame::BuildCars() {
    for (auto hideout : chase_->Hideouts()) {
        auto yard = MapView::Sign(streets_, Ic::Garage, U::Hex("#22C55E"), 30);
        yard->rect.SetPosition(chase_->PlaceOf(hideout));
        auto label = U::TxtW(yard, "укрытие", 9, U::Hex("#86EFAC"), Align::MiddleCenter, U::Wt::SemiBold);
        U::Place(label, 0.5f, 0, 0, -12, 80, 12);
    }
    // Show pairs marker i with patrol i, so the chase must keep the number and the order of its
    // patrols to the end.
    for (size_t i = 0; i < chase_->Patrols().size(); i++) {
        auto marker = MapView::Sign(streets_, Ic::Shield, U::Hex("#1E3A8A"), 28);
        auto light = U::Img(marker, U::Hex("#EF4444"), 4, "Light");
        U::Place(light, 0.5f, 1, 0, 4, 12, 8);
        patrols_.push_back({marker, light});
    }
    car_ = MapView::Sign(streets_, Ic::Car, U::Hex("#F97316"), 32, Black);
    auto glow = U::Sprite(car_, Art::Glow(), U::Hex("#F97316").WithAlpha(0.6f), "Glow", false);
    // The glow is a child of the car; as the first one it lies behind the others.
    U::Stretch(glow, -16, -16, -16, -16)->MoveToFirst();
}

// Every frame

void ChaseGame::OnUpdate() {
    // The callback is cleared first, or closing would report an abandoned chase that has already
    // been settled elsewhere. Testing done_ matters as well: after the report the player no longer
    // flees, and without this test the result card would vanish in the next frame.
    if (crime_ && done_ && !Game::Fleeing()) {  // taken in by somebody else, or freed
        done_ = {};
        return Close();
    }
    // Stays 0 while the chase runs. Once Finish has set it, nothing below is reached, so the chase
    // is neither stepped nor reported again.
    if (shownUntil_ > 0) {
        if (Clock::Now() < shownUntil_) return;
        Phone::I->Res("");
        return Close();
    }
    // Comes before Waits, so the app below is held back during a standstill too.
    HoldPageBelow();
    if (Waits()) return;
    pad_->FeelKeys();
    chase_->Hold(pad_->Held());
    // Gets this frame's time alone; what passed while the game stood still is not made up.
    chase_->Step(Clock::Delta());
    // Drawn before the end is tested, so the last positions are the ones seen behind the result
    // card.
    Show();
    if (!chase_->Over()) return;
    Finish();
    // At once, not when the card goes: whoever ends the program while he reads it has still got away, or not.
    Report(chase_->Now() == Chase::State::Escaped ? End::Escaped : End::Caught);
}

void ChaseGame::OnEndDrag(PointerEvent& event) { pad_->Swipe(event); }

void ChaseGame::Show() {
    car_->rect.SetPosition(chase_->Player());
    const auto places = chase_->Patrols();
    // Each colour lasts a sixth of a second. At 10.1 s, 60.6 leaves 0.6 and the lights are red; at
    // 10.2 s, 61.2 leaves 1.2 and they are blue.
    const bool red = std::fmod(Clock::Now() * 6, 2) < 1;
    for (size_t i = 0; i < patrols_.size(); i++) {
        patrols_[i].marker->rect.SetPosition(places[i]);
        patrols_[i].light->SetColor(U::Hex(red ? "#EF4444" : "#3B82F6"));
    }
    ShowTime();
    hint_->SetText(Hint());
}

void ChaseGame::ShowTime() {
    const float left = chase_->TimeLeft(), whole = chase_->Terms().seconds;
    // Rounded up, so 0.3 s still reads 1 and 0 appears when nothing is left.
    time_->SetText(std::to_string(static_cast<int>(std::ceil(left))));
    ring_->SetAmount(left / whole);
    // Little time left is good news here. Of 40 s, 25 left is red, 15 amber and 5 green. The 6 s
    // are tested first, so a chase of 12 s or less goes from red straight to green.
    ring_->SetColor(left < 6 ? Green : left < whole / 2 ? Amber : Red);
}

std::string ChaseGame::Hint() const {
    const auto up = [](float seconds) { return std::to_string(static_cast<int>(std::ceil(seconds))); };
    switch (chase_->Now()) {
        case Chase::State::Countdown:
            // The state may still be Countdown when the delay has run out; that moment gets the
            // shout.
            return chase_->Delay() > 0 ? "Старт через " + up(chase_->Delay()) + "…" : "Гони!";
        case Chase::State::Hiding:
            return "Прячемся… " + Fmt::Dec(chase_->HidingLeft()) + " c";
        default:
            return "Осталось продержаться " + up(chase_->TimeLeft()) +
                   " c · патрулей: " + std::to_string(patrols_.size());
    }
}

// The result

void ChaseGame::Finish() {
    const bool escaped = chase_->Now() == Chase::State::Escaped;
    // From here on OnUpdate merely waits for the card: set at 100, it closes the page at 102.2.
    shownUntil_ = Clock::Now() + ResultStays;
    escaped ? Sfx::Win() : Sfx::Error();
    auto dim = U::Img(object(), Black.WithAlpha(0.78f), 0, "Result");
    // Catches the touches, so the pad beneath gets no more taps.
    dim->SetTouchable(true);
    U::Stretch(dim);
    dim->object().Add<Appear>()->fromScale = 1;
    auto card = U::Place(U::Img(dim, U::Hex("#16171C"), 26, "Card"), 0.5f, 0.5f, 0, 0, 340, 220);
    Ui::Border(card, 26, 0.12f);
    auto sign = U::Img(card, U::Hex(escaped ? "#22C55E" : "#EF4444"), 28, "Sign");
    U::Place(sign, 0.5f, 1, 0, -22, 56, 56);
    U::Stretch(U::Sprite(sign, Icons::Get(escaped ? Ic::Check : Ic::Lock)), 14, 14, 14, 14);
    auto title =
        U::TxtW(card, escaped ? "Ушёл!" : flight_.caught, 24, White, Align::MiddleCenter, U::Wt::Bold);
    U::Place(title, 0.5f, 1, 0, -92, 300, 32);
    auto text = U::TxtW(card, escaped ? flight_.win : flight_.lose, 14, White.WithAlpha(0.75f),
                        Align::UpperCenter, U::Wt::Regular);
    // The text for a noticed crime is much longer than the others and may shrink to 11 to fit its
    // 72 of height.
    text->SetBestFit(11, 14);
    U::Place(text, 0.5f, 1, 0, -130, 300, 72);
}
