/*
 * Plays a decided race over the whole screen: start lamps, cars on the map, standings, a
 * commentator and the result. Watch replaces any open show and calls Begin, which builds the parts
 * from top to bottom and fills the board once. From then on OnUpdate takes the time and asks
 * RaceRun where everyone is. Before zero it counts down, then it moves the cars, and when all are
 * in it calls Finish once. Cars are indexed like the runners, while the rows of the board are
 * indexed by place.
 */
#include "Apps/Race/RaceView.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Apps/Race/RaceGlow.h"
#include "Apps/Race/RacePath.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Race/Tracks.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Session.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Lux/LuxGrad.h"
#include "UI/Motion/Ease.h"
#include "UI/Motion/LightTrails.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

constexpr auto& M = LuxMetal::Chrome;
constexpr float MapW = 406, MapH = 304.5f;
// Both factors are about 1.128, so the map is enlarged evenly and directions keep their angles.
constexpr Vec2 Zoom{MapW / RacePath::MapW, MapH / RacePath::MapH};
constexpr Color CardTop = U::Hex("#11171D"), CardBottom = U::Hex("#07090B"), Cyan = U::Hex("#7FE3F5"),
                Amber = U::Hex("#FFC93C"), LampOff = U::Hex("#2A0A0A"), LampOn = U::Hex("#EF2B2B");
constexpr Color Own = U::Hex("#22D3EE"),
                Others[] = {U::Hex("#F97316"), U::Hex("#A855F7"), U::Hex("#4ADE80"), U::Hex("#F43F5E"),
                            U::Hex("#FACC15"), U::Hex("#60A5FA"), U::Hex("#E5E7EB")};
const LuxMetal& MetalOfPlace(size_t i) {
    return i == 0 ? LuxMetal::Gold : i == 1 ? LuxMetal::Platinum : i == 2 ? LuxMetal::Copper : M;
}

// Only one show is up at a time; Watch closes the former one before it opens the next.
Ref<RaceView> open;

}  // namespace

// --- Opening ---

bool RaceView::Shows(int64_t room) { return open && open->room_.id == room; }

void RaceView::Watch(const NRaceRoom& room, bool live) {
    // Without a single time there is nothing to play. This check comes first, so a show that is
    // already open stays. It also ensures at least one runner, on which the board and the finish
    // rely.
    if (!RaceRun::Decided(room)) return;
    if (open) open->Close();
    open = Stage::Open<RaceView>("RaceView", U::Hex("#020304"));
    if (open) open->Begin(room, live);
}

void RaceView::Begin(const NRaceRoom& room, bool live) {
    room_ = room;
    run_ = std::make_unique<RaceRun>(room);
    live_ = live;
    // The zero point for a replay; a live race is timed by the room's start instead.
    openedAt_ = Clock::Now();
    U::Stretch(Lux::Grad(object(), U::Hex("#0A1016"), U::Hex("#020304"), 0, "Bg"));
    U::Stretch(U::New("Trails", object()))->Add<LightTrails>();
    U::Place(U::Sprite(object(), Art::Glow(), Cyan.WithAlpha(0.1f), "Amb", false), 0.5f, 1, 0, 120, 640, 440);
    // The heights build on each other: 54 for the head, the map and a gap of 12, then 26 for each
    // runner plus 16. Four runners make a board of 120, and the commentator starts 2 below it.
    // BuildBoard uses the same formula for its frame.
    const float top = Phone::I->StatusH + 8, board = top + 54 + MapH + 12,
                comments = board + 26 * float(run_->runners.size()) + 16 + 2;
    BuildHead(top);
    BuildMap(top + 54);
    BuildBoard(board);
    BuildComments(comments);
    BuildClose();
    // Needs both the cars, for their colours, and the rows. It is done here because the countdown
    // does not touch the board.
    ShowBoard(0, run_->Ranking(0));
    Say(live ? "Гонщики на стартовой решётке…" : "Повтор заезда");
}

// The page below is refreshed after closing, so that it does not keep showing the state from
// before the race.
void RaceView::Leave() {
    Close();
    Phone::I->RefreshNow();
}

// Here and in Nick, i is an index into the runners, not a place. Without a signed-in player no car
// is one's own.
bool RaceView::Own(size_t i) const { return Net::Me && run_->runners[i].z.id == Net::Me->id; }
std::string RaceView::Nick(size_t i) const { return Strings::Literal(run_->runners[i].z.nick); }

void RaceView::BuildHead(float y) {
    const auto& track = Race::TrackOf(room_.track);
    auto name = Lux::T(object(), track.name, 18, White, Align::MiddleLeft, U::Wt::Bold);
    name->SetBestFit(12, 18);
    U::Place(name, 0, 1, 18, -(y + 1), 260, 26);

    auto badge =
        live_ ? U::Img(object(), U::Hex("#D7263D"), 9, "Live") : Lux::Metal(object(), M, 9, "Replay");
    U::Place(badge, 1, 1, -16, -(y + 3), live_ ? 86 : 78, 22);
    auto label = Lux::T(badge, live_ ? "В ЭФИРЕ" : "ПОВТОР", 10, live_ ? White : Lux::DarkText,
                        Align::MiddleCenter, U::Wt::Bold);
    // In a live show the text begins 14 further in and leaves room for the blinking dot.
    U::Stretch(label, live_ ? 14 : 0);
    if (live_) {
        auto dot = U::Img(badge, White, 3, "Dot");
        U::Place(dot, 0, 0.5f, 12, 0, 6, 6);
        dot->object().Add<LuxBlink>();
    }

    const size_t racers = run_->runners.size();
    std::string text = std::to_string(racers) + " " +
                       Fmt::Plural(int64_t(racers), "гонщик", "гонщика", "гонщиков") + " · банк " +
                       Fmt::Short(room_.bet * int64_t(racers));
    if (run_->laps > 1)
        text += " · " + std::to_string(run_->laps) + " " + Fmt::Plural(run_->laps, "круг", "круга", "кругов");
    U::Place(Lux::T(object(), text, 13, White.WithAlpha(0.65f), Align::MiddleLeft, U::Wt::Medium), 0, 1, 18,
             -(y + 28), 360, 20);
}

void RaceView::BuildMap(float y) {
    auto rim = Lux::Metal(object(), M, 25, "MapRim");
    U::Place(rim, 0.5f, 1, 0, -(y - 3), MapW + 6, MapH + 6);
    U::Stretch(Lux::Grad(rim, U::Hex("#0B0F13"), U::Hex("#050607"), 23.5f, "In"), 1.5f, 1.5f, 1.5f, 1.5f);
    auto map = U::Sprite(object(), RacePath::Map(room_.track), {}, "Map", false);
    map_ = U::Place(map, 0.5f, 1, 0, -y, MapW, MapH);
    Lux::Hairline(map, M, 22, 3, 0.22f);
    auto shade = U::Sprite(map, Art::Gradient(Clear, Black.WithAlpha(0.35f)), {}, "Shade", false);
    Lux::Abs(shade, 0, 0, 1, 0.4f, 2, 2, -2, 0);

    auto cars = U::Stretch(U::New("Cars", map_));
    U::Isolate(cars);  // they move all the time
    // Added before the cars, so that the light lies beneath them.
    glow_ = U::Stretch(U::New("Glow", cars))->Add<RaceGlow>();
    for (size_t i = 0; i < run_->runners.size(); i++) BuildCar(cars, i);
    // One's own car is drawn last and is not hidden in a crowd. Only the order of drawing changes;
    // cars_ keeps the order of the runners.
    for (size_t i = 0; i < cars_.size(); i++)
        if (Own(i)) cars_[i].holder->MoveToLast();
    // The result and the lamps are added after the cars and therefore lie above them.
    BuildFinish();
    BuildGantry();
}

void RaceView::BuildCar(ObjectArg map, size_t i) {
    const bool own = Own(i);
    // There are seven colours for the others; beyond that they repeat.
    Car car{.color = own ? ::Own : Others[i % std::size(Others)]};
    // Anchored at the lower left with the pivot in the middle, so that the points from Place can
    // be used as they are.
    car.holder = U::Place(U::New("Car", map), 0, 0, 0, 0, 20, 20);
    car.holder->rect.SetPivot({0.5f, 0.5f});
    const Vec2 size = own ? Vec2{17, 8} : Vec2{14, 7};
    // The body is separate from the holder because MoveCars turns only the body: the tag with the
    // word stays upright.
    car.body = U::Place(U::New("Body", car.holder), 0.5f, 0.5f, 0, 0, size.x, size.y);
    U::Stretch(U::Img(car.body, Lerp(car.color, Black, 0.35f), 3.5f, "Shell"));
    U::Stretch(U::Img(car.body, car.color, 3, "Paint"), 1, 1, 1, 1);
    U::Place(U::Img(car.body, Black.WithAlpha(0.55f), 1.5f, "Screen"), 0.5f, 0.5f, 1.5f, 0, 4, 5);
    if (own) {
        auto tag = U::Img(car.holder, car.color, 6, "Tag");
        U::Place(tag, 0.5f, 0.5f, 0, 15, 26, 13);
        U::Stretch(Lux::T(tag, "ВЫ", 9, Black, Align::MiddleCenter, U::Wt::Bold));
    }
    car.at = Place(i, 0);
    // The trail starts out on the grid; otherwise its first lights would shine from the corner of
    // the map.
    car.trail.fill(car.at);
    cars_.push_back(car);
}

// Builds one row per place with its fixed badge. The texts stay empty until ShowBoard decides who
// stands there.
void RaceView::BuildBoard(float y) {
    const float height = 26 * float(run_->runners.size()) + 16;
    auto frame = Lux::Framed(object(), M, 16, CardTop, CardBottom);
    U::TopStrip(frame.rim, y, height, 12, 12);
    for (size_t k = 0; k < run_->runners.size(); k++) {
        auto row = U::New("Row", frame.rim);
        U::TopStrip(row, 8 + 26 * float(k), 24, 10, 10);
        auto badge = Lux::Metal(row, MetalOfPlace(k), 6, "Place");
        U::Place(badge, 0, 0.5f, 4, 0, 24, 20);
        U::Stretch(Lux::T(badge, std::to_string(k + 1), 13, Lux::DarkText, Align::MiddleCenter, U::Wt::Bold));
        Row texts;
        texts.stripe = U::Img(row, White, 2, "Stripe");
        U::Place(texts.stripe, 0, 0.5f, 34, 0, 4, 18);
        texts.name = Ellipsis::Line(row, "", 12, White, U::Wt::SemiBold);
        U::Stretch(texts.name, 54, 0, 90, 0);
        texts.gap = Lux::T(row, "", 12, White.WithAlpha(0.6f), Align::MiddleRight, U::Wt::Medium);
        U::Place(texts.gap, 1, 0.5f, -6, 0, 84, 22);
        rows_.push_back(texts);
    }
}

void RaceView::BuildComments(float y) {
    auto frame = Lux::Framed(object(), M, 16, U::Hex("#10161C"), CardBottom, 0.7f);
    U::TopStrip(frame.rim, y, 58, 12, 12);
    U::TopStrip(Lux::T(frame.rim, Lux::Track("Комментатор"), 7, M.mid.WithAlpha(0.9f), Align::MiddleCenter,
                       U::Wt::SemiBold),
                7, 10);
    comment_ = Lux::T(frame.rim, "", 14, White, Align::MiddleCenter, U::Wt::Medium);
    comment_->SetBestFit(10, 14);
    U::Stretch(comment_, 12, 17, 12, 5);
}

void RaceView::BuildFinish() {
    // Hidden until Finish turns it on. The text above it is empty till then, so it needs no
    // hiding.
    plate_ = Lux::Metal(map_, LuxMetal::Gold, 16, "Plate");
    U::Place(plate_, 0.5f, 0.5f, 0, 0, 250, 64)->SetActive(false);
    big_ = Lux::T(map_, "", 34, White, Align::MiddleCenter, U::Wt::Bold);
    U::Stretch(big_);
    big_->object().Add<Shadow>()->Set(Black.WithAlpha(0.8f), {0, -2});
}

void RaceView::BuildGantry() {
    auto gantry = U::Img(map_, {0.03f, 0.03f, 0.04f, 0.92f}, 10, "Gantry");
    // The width fits five lamps: 12 + 4 · 30 + 22 + 12 = 166.
    gantry_ = U::Place(gantry, 0.5f, 0.5f, 0, 0, 166, 40);
    // Gives the frame and the lamps one common alpha, which OnUpdate lowers after the start.
    gantry_->Add<Group>();
    Lux::Hairline(gantry, M, 10, 0, 0.55f);
    for (size_t j = 0; j < lamps_.size(); j++) {
        lamps_[j] = U::Img(gantry, LampOff, 11, "Lamp");
        U::Place(lamps_[j], 0, 0.5f, 12 + 30 * float(j), 0, 22, 22);
    }
}

void RaceView::BuildClose() {
    auto row = U::New("CloseRow", object());
    U::Place(row, 0.5f, 0, 0, 16 + Phone::I->BottomSafe, 220, 48);
    U::HL(row, 0, 0, 0, 0, 0, Align::MiddleCenter, true);
    auto button = Lux::Button(row, "Свернуть", M,
                              [self = Ref<RaceView>(this)] {
                                  if (self) self->Leave();
                              },
                              {.solid = false, .h = 48, .textSize = 16});
    // The button's text is kept so that Finish can change it.
    close_ = button->GetInside<Text>().front();
}

// --- The race ---

float RaceView::Time() const {
    // A live race counts from the start that the room states, so whoever opens it late joins in
    // the middle. A replay counts from the moment it was opened. The result is negative during the
    // countdown. The subtraction is done in double, since a float would lose the fractions of a
    // large clock reading.
    const double since = live_ ? Game::Now() - double(room_.startAt) : Clock::Now() - openedAt_;
    return float(since) - Race::Countdown;
}

void RaceView::OnUpdate() {
    // Collects the time between steps. MoveCars and the fading of the lamps use it as the length
    // of the step, so it may be reset only at the very end.
    rest_ += Clock::Delta();
    // About 60 steps a second during the race and 20 once it is over.
    if (rest_ < (done_ ? 0.05f : 0.016f)) return;
    const float t = Time();
    if (t < 0) {
        CountDown(t);
    } else {
        // GreenLight sets the count to 0, which makes this happen once.
        if (lastCount_ != 0) GreenLight();
        // Starts 0.6 s after the green light and takes 0.06 per 0.016 s, so the lamps are gone
        // after roughly 0.27 s.
        if (auto group = gantry_->Get<Group>(); t > 0.6f && group->Alpha() > 0)
            group->SetAlpha(std::max(0.0f, group->Alpha() - 0.06f * rest_ / 0.016f));
        MoveCars(t);
        const auto order = run_->Ranking(t);
        ShowBoard(t, order);
        if (!done_) Comment(t, order);
        // Comes after the comment, so that the words on the winner are the last ones spoken. Cars
        // and board keep being updated afterwards.
        if (!done_ && run_->Over(t)) Finish(t);
    }
    rest_ = 0;
}

// A point on the enlarged map. On a circuit the share of the race becomes laps: 0.5 of three laps
// is 1.5, halfway round the second. On the grid each further pair stands 9 back; runner 3 is in
// the second row on the lower side.
Vec2 RaceView::Place(size_t i, float t) const {
    const RacePath& path = RacePath::Of(room_.track);
    if (t <= 0)  // on the grid, two in a row
        return RacePath::OnMap(path.At(0)) * Zoom + Vec2{-9 * float(i / 2), i % 2 ? -6.0f : 6.0f};
    const float way = run_->Dist(run_->runners[i], t);
    // The end of the last lap is where the first one began.
    const Vec2 place = path.At(path.closed ? way * float(run_->laps) : way);
    // Three lanes, 3.5 apart, chosen by index, so that cars level with each other do not cover one
    // another completely.
    return RacePath::OnMap(place) * Zoom + Vec2{0, (float(i % 3) - 1) * 3.5f};
}

void RaceView::CountDown(float t) {
    // Rounded up, so it is at least 1 as long as t is negative: -4.2 gives 5. Zero therefore
    // remains free as the mark that the race has started.
    const auto count = int32_t(std::ceil(-t));
    for (size_t i = 0; i < cars_.size(); i++) cars_[i].holder->rect.SetPosition(cars_[i].at);
    // The cars are placed at every step, but lamps, sound and words change only when a new second
    // begins.
    if (count == lastCount_) return;
    lastCount_ = count;
    // One lamp more with each second that has passed, up to five: with two seconds fewer on the
    // count, two are lit.
    const int32_t lit = std::clamp(int32_t(Race::Countdown) - count, 0, 5);
    for (size_t j = 0; j < lamps_.size(); j++) lamps_[j]->SetColor(int32_t(j) < lit ? LampOn : LampOff);
    if (lit > 0) Sfx::Click();
    if (count == 5) Say("Прогрев шин… моторы ревут");
}

void RaceView::GreenLight() {
    lastCount_ = 0;
    for (auto& lamp : lamps_) lamp->SetColor(LampOff);
    Sfx::Cash();
    Say("Огни погасли — старт!", Signal::Green);
}

void RaceView::MoveCars(float t) {
    // The easing depends on the time passed and not on the number of steps: one step of 0.016 s
    // covers 35% of the way, and a double one covers 57.75%, the same as two single ones.
    const float steps = rest_ / 0.016f, follow = 1 - std::pow(0.65f, steps),
                steer = 1 - std::pow(0.7f, steps);
    glow_->Clear();
    for (size_t i = 0; i < cars_.size(); i++) {
        Car& car = cars_[i];
        const Vec2 way = (Place(i, t) - car.at) * follow;
        car.at = car.at + way;
        car.holder->rect.SetPosition(car.at);
        // Below a tenth of a unit the direction would be mere noise, so a car that hardly moves
        // keeps its heading.
        if (way.x * way.x + way.y * way.y > 0.01f) {
            const float wanted = std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>;
            const float now = car.body->rect.Rotation();
            // The remainder chooses the shorter turn: from 170 to -170 degrees the difference of
            // -340 becomes 20, and the car does not spin round.
            car.body->rect.SetRotation(now + std::remainder(wanted - now, 360.0f) * steer);
        }
        // The oldest place falls out at the end, and the newest goes in front.
        std::shift_right(car.trail.begin(), car.trail.end(), 1);
        car.trail[0] = car.at;
        for (size_t k = 0; k < car.trail.size(); k++) {
            const float age = float(k) / float(car.trail.size());
            // The first place in the trail is the car itself, which gets its large light below, so
            // each light uses the place after it. At the end the last one is used twice. The
            // lights become smaller and fainter with age.
            glow_->Add(car.trail[std::min(k + 1, car.trail.size() - 1)], 14 - 9 * age,
                       car.color.WithAlpha((1 - age) * 0.42f));
        }
        glow_->Add(car.at, 44, car.color.WithAlpha(Own(i) ? 0.75f : 0.45f));
    }
    // RaceGlow draws from the collected spots, so this comes once, after the last of them.
    glow_->MarkMesh();
}

// Expects an order with at least one runner. Each row shows whoever holds its place at the moment.
void RaceView::ShowBoard(float t, const std::vector<size_t>& order) {
    const auto& runners = run_->runners;
    const float lead = run_->Dist(runners[order[0]], t), won = runners[order[0]].fin;
    for (size_t k = 0; k < order.size(); k++) {
        const auto& runner = runners[order[k]];
        // Name and colour are set only when another runner takes the row; the gap is written at
        // every step.
        if (std::exchange(rows_[k].runner, order[k]) != order[k]) {
            const bool own = Own(order[k]);
            rows_[k].stripe->SetColor(cars_[order[k]].color);
            rows_[k].name->object().Get<Ellipsis>()->Set(Nick(order[k]) + (own ? " (вы)" : "") + "  ·  " +
                                                         Strings::Literal(runner.z.car));
            rows_[k].name->SetColor(own ? Cyan : White);
        }
        // Finished runners show their final gap with two decimals. Once the winner is in, the
        // others show theirs with one. Before that the distance to the leader is turned into
        // seconds: 0.05 of the race in a show of 20 s is 1.0. The leader shows his lap, for
        // instance 2 of 3 at 0.4 of the way, or a percentage if there is only one.
        std::string gap;
        if (runner.fin <= t)
            gap = k == 0 ? "ФИНИШ" : "+" + Race::Seconds(runner.fin - won, 2);
        else if (won <= t)  // who stands at the finish is not being caught up with
            gap = "+" + Race::Seconds(runner.fin - won, 1);
        else if (k > 0)
            gap = "+" + Race::Seconds(std::max(0.0f, (lead - run_->Dist(runner, t)) * run_->show), 1);
        else if (run_->laps > 1)
            gap = "круг " + std::to_string(std::min(run_->laps, int32_t(lead * float(run_->laps)) + 1)) +
                  "/" + std::to_string(run_->laps);
        else
            gap = std::to_string(int(std::nearbyint(lead * 100))) + "%";
        rows_[k].gap->SetText(gap);
    }
}

// --- The commentator ---

void RaceView::Say(const std::string& text, Color color) {
    comment_->SetText(text);
    comment_->SetColor(color);
    // Begins the pause that Comment waits out before it fills the silence.
    lastSaid_ = Clock::Now();
}

void RaceView::Comment(float t, const std::vector<size_t>& order) {
    const auto& runners = run_->runners;
    const RaceRun::Runner& first = runners[order[0]];
    if (first.z.id != leader_) {
        const auto before = std::ranges::find(runners, leader_, [](auto& runner) { return runner.z.id; });
        // The order still changes a lot in the first two seconds, so changes are noted but not
        // spoken. With no earlier leader among the runners there is nobody to name either.
        if (t > 2 && before != runners.end())
            Say(Nick(order[0]) + " выходит в лидеры, обходя " + Nick(size_t(before - runners.begin())) + "!",
                Amber);
        leader_ = first.z.id;
    }
    const float lead = run_->Dist(first, t);
    const auto lap = int32_t(lead * float(run_->laps)) + 1;
    // At the finish the computed lap is one more than there are, which the second condition sorts
    // out.
    if (run_->laps > 1 && lap <= run_->laps && lap != lastLap_) {
        lastLap_ = lap;
        if (lap == run_->laps)
            Say("Последний круг! Всё решится сейчас", U::Hex("#F43F5E"));
        else if (lap > 1)
            Say("Круг " + std::to_string(lap) + " из " + std::to_string(run_->laps));
    }
    // What follows only fills silence: after more than 6 s without a word, with at least two
    // racers and the leader still on the way.
    if (Clock::Now() - lastSaid_ <= 6 || order.size() < 2 || first.fin <= t) return;
    // The lead as a share of the race, turned into seconds of the show, as on the board. Under 0.6
    // they are level, above 3 the leader is getting away.
    const float gap = (lead - run_->Dist(runners[order[1]], t)) * run_->show;
    if (gap < 0.6f)
        Say(Nick(order[0]) + " и " + Nick(order[1]) + " идут колесо в колесо!");
    else if (gap > 3)
        Say(Nick(order[0]) + " уходит в отрыв — " + Race::Seconds(gap, 1));
    else
        Say(Nick(order[1]) + " сокращает отставание от " + Nick(order[0]));
}

void RaceView::Finish(float t) {
    constexpr float photo = 0.35f;
    // Keeps OnUpdate from calling this again and slows its steps.
    done_ = true;
    const auto order = run_->Ranking(t);
    const auto& runners = run_->runners;
    // Where the player stands in the order; for a mere spectator it is the end, and the headline
    // stays general.
    const auto own = std::ranges::find_if(order, [this](size_t i) { return Own(i); });
    const bool won = own == order.begin();
    std::string result = "ФИНИШ";
    if (won)
        result = "ПОБЕДА!";
    else if (own != order.end())
        result = std::to_string(own - order.begin() + 1) + " МЕСТО";
    if (won) Sfx::Win();
    big_->SetText(result);
    big_->SetSize(30);
    big_->SetColor(Lux::DarkText);
    // The shadow was meant for white text on the map; here the text is dark on metal.
    if (auto shadow = big_->object().Get<Shadow>()) shadow->Remove();
    const LuxMetal& metal = won ? LuxMetal::Gold : M;
    LuxGrad::On(plate_, false, metal.stops, LuxMetal::At);
    plate_->object().SetActive(true);
    // Plate first, text second: both rise above cars and lamps, and the text ends up on top of the
    // plate.
    plate_->object().MoveToLast();
    big_->object().MoveToLast();
    plate_->object().Add<LuxShineHost>()->period = 3.5f;
    // Holds its own reference and tests it at each step, since the show can be closed before the
    // 0.45 s are over.
    Phone::I->Tween(0.45f, [plate = plate_](float part) {
        if (plate) plate->object().rect.SetScale(Ease::OutBack(part, 1.6f));
    });

    const auto& winner = runners[order[0]];
    // Compares the finish times on the screen, not those of the server, so it fits what the viewer
    // has just seen. A lone racer gets no photo finish.
    const bool close = order.size() > 1 && runners[order[1]].fin - winner.fin < photo;
    Say((close ? "Фотофиниш! " : "") + std::string("Победитель — ") + Nick(order[0]) + " на " +
            Strings::Literal(winner.z.car) + ". Приз " + Fmt::Rub(Race::Prize(room_.bet, runners.size())),
        Amber);
    close_->SetText("Готово");
}
