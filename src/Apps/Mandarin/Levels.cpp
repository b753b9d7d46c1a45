// The levels of the pass, each with its two rewards and a rail between them.
#include <algorithm>
#include <memory>

#include "Apps/Mandarin/MandarinApp.h"
#include "Apps/Mandarin/PassKit.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "UI/Kit/LazyRows.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Phone.h"

using namespace Engine;
using namespace PassKit;
using Strings::Literal;
using App = MandarinApp;

namespace {

constexpr int32_t More = 20;  // levels that a button adds
// A row takes the car height as soon as one of its two rewards is a car, so both cells of a row
// are equally high.
constexpr float CarHeight = 178, IconHeight = 92;

// Whatever is not money, xp or vip gets the car icon. That includes a car that App::IsCar does not
// find in the table and that is therefore drawn by Icon instead of Car.
Ic IconOf(const NBpRew& reward) {
    return reward.t == "money" ? Ic::Cash
           : reward.t == "xp"  ? Ic::Star
           : reward.t == "vip" ? Ic::Spark
                               : Ic::Car;
}

// Takes the part before the first separator: "A · B" gives "A". Without a separator, find returns
// npos and substr keeps the whole text; with one at the very start the whole text is kept too, so
// that the result is not empty.
std::string ClassOf(const NBpRew& reward) {
    const auto end = reward.sub.find(" · ");
    return end == 0 ? reward.sub : reward.sub.substr(0, end);
}

// Cells ---------------------------------------------------------------------------------------------------

struct Cell {
    ObjectRef face;
    // Only a reference, so a Cell must not outlive the answer that holds the reward. AddCell uses
    // it on the spot and lets nothing keep it.
    const NBpRew& reward;
    bool gold, ready;
    float dim;  // of the metal, and of what is written on it

    Ref<Text> Write(const std::string& text, int size, Color color, U::Wt weight) const {
        auto label = Lux::T(face, text, size, color, Align::UpperLeft, weight);
        label->SetCutOff(true);
        return label;
    }

    // Draws the photo along the top of the cell, with title and worth below it. The reward must
    // have passed App::IsCar, because CarPhoto looks its model up in the table.
    void Car() const {
        Lux::Abs(CarPhoto(face, reward, gold, 10, dim), 0, 1, 1, 1, 5, -104, -5, -5);
        // The type "car" is the limited kind: it gets a tag and its exact sum. An "rcar" gets a
        // rounded sum with a sign for "about", followed by its class.
        const bool limited = reward.t == "car";
        if (limited) {
            auto tag = U::Img(face, Black.WithAlpha(0.6f), 6, "Tag");
            Lux::Abs(tag, 0, 1, 0, 1, 6, -22, 66, -6);
            U::Stretch(Lux::T(tag, Lux::Track("limited"), 7, Hi(gold), Align::MiddleCenter, U::Wt::Bold));
        }
        auto title = Write(Literal(reward.title), 12, White.WithAlpha(ready ? 1 : 0.82f), U::Wt::SemiBold);
        title->SetBestFit(9, 12);
        Lux::Abs(title, 0, 0, 1, 0, 8, 26, -8, 62);
        const auto worth =
            limited ? Fmt::Rub(reward.a) : "≈ " + Fmt::Short(reward.a) + " · " + Literal(ClassOf(reward));
        Lux::Abs(Write(worth, 10, Hi(gold).WithAlpha(dim), U::Wt::Medium), 0, 0, 1, 0, 8, 10, -8, 26);
    }

    // Emblem on the left, title in the upper half and note in the lower. The title ends 22 before
    // the right edge, which leaves the corner to the sign from Mark.
    void Icon() const {
        auto emblem = Lux::Emblem(face, Metal(gold), IconOf(reward), 40, dim);
        Lux::Abs(emblem, 0, 0.5f, 0, 0.5f, 8, -20, 48, 20);
        auto title = Write(Literal(reward.title), 14, White.WithAlpha(ready ? 1 : 0.8f), U::Wt::Bold);
        title->SetAlign(Align::LowerLeft);
        title->SetBestFit(10, 14);
        Lux::Abs(title, 0, 0.5f, 1, 1, 56, 0, -22, -6);  // beside the mark
        // Money that can be taken now is shown as what AfterBailiffs leaves of it. In the other
        // states the server's own wording stands.
        const auto sub = ready && reward.t == "money" ? "+" + Fmt::Rub(Game::AfterBailiffs(reward.a))
                                                      : Literal(reward.sub);
        Lux::Abs(Write(sub, 10, Hi(gold).WithAlpha(0.7f * dim), U::Wt::Medium), 0, 0, 1, 0.5f, 56, 6, -6, -2);
    }

    // Only the look of a button: the tap is caught by the whole frame in AddCell. On a car it sits
    // in the top corner over the photo, otherwise at the bottom, under the title.
    void Take(bool car) const {
        auto take = Lux::Metal(face, Metal(gold), 8, "Take");
        car ? Lux::Abs(take, 1, 1, 1, 1, -70, -26, -10, -8) : Lux::Abs(take, 1, 0, 1, 0, -70, 6, -6, 24);
        U::Stretch(Lux::T(take, "ЗАБРАТЬ", 9, DarkText, Align::MiddleCenter, U::Wt::Bold));
    }

    // Whatever is neither ready nor claimed gets the lock, whether the level or the VIP line is
    // what holds it back.
    void Mark(bool car, bool claimed) const {
        auto mark = U::Sprite(face, Icons::Get(claimed ? Ic::Check : Ic::Lock),
                              claimed ? Gold : White.WithAlpha(0.32f), "Mark");
        car ? Lux::Abs(mark, 1, 1, 1, 1, -24, -24, -12, -12) : Lux::Abs(mark, 1, 1, 1, 1, -20, -20, -8, -8);
    }
};

// Acts on the state that the cell had when it was built. Claim then asks the server, whose reply
// brings the new states.
void Tapped(App::State state, int32_t level, bool gold, const std::string& title) {
    if (state == App::State::Ready) App::Claim(level, gold);
    if (state == App::State::Claimed) Phone::I->Toast("Награда уже получена");
    if (state == App::State::Locked)
        Phone::I->Toast("Откроется на " + std::to_string(level) + " уровне · " + Literal(title));
}

void AddCell(ObjectArg row, const NBpRes& bp, int32_t level, const NBpRew& reward, bool gold, float height) {
    const auto state = App::StateOf(bp, level, gold);
    const bool ready = state == App::State::Ready, claimed = state == App::State::Claimed,
               car = App::IsCar(reward);
    // Ready cells have full strength, claimed ones 0.7 and closed ones 0.55. The value dims the
    // frame, the emblem or photo, and the small text alike.
    const float dim = ready ? 1 : claimed ? 0.7f : 0.55f;
    auto holder = U::New("Cell", row);
    // No width of its own and an equal share of the rest: both cells come out equally wide,
    // however long their titles are.
    U::LE(holder, {.h = height, .w = 0, .flexW = 1, .minW = 0});
    const auto top = ready ? (gold ? "#2A2010" : "#1E232B") : gold ? "#1B150B" : "#15181E";
    auto frame = Lux::Framed(holder, Metal(gold), 16, U::Hex(top), Lux::Bottom, dim);
    U::Stretch(frame.rim);
    const Cell cell{frame.face, reward, gold, ready, dim};
    car ? cell.Car() : cell.Icon();
    ready ? cell.Take(car) : cell.Mark(car, claimed);
    if (ready) holder->Add<LuxPulse>();
    // The title is copied into the handler, which runs long after this call, instead of holding on
    // to the reward.
    U::Clickable(frame.rim, [=, title = reward.title] { Tapped(state, level, gold, title); });
}

// The rail between the cells ------------------------------------------------------------------------------

void Rail(ObjectArg row, const NBpRes& bp, int32_t level, float height) {
    // The player's own level counts as reached and is also marked as here, so it gets the gold
    // line, the glow and the full disc.
    const bool reached = level <= bp.level, here = level == bp.level;
    auto rail = U::New("Rail", row);
    U::LE(rail, {.h = height, .w = 40, .flexW = 0});
    auto line = reached ? Lux::Metal(rail, LuxMetal::Gold, 0, "Line") : U::Img(rail, Faint, 0, "Line");
    if (reached) line->SetColor(White.WithAlpha(0.75f));
    // The line sticks out 4 above and 4 below the row. The rows are 8 apart, so the ends of two
    // neighbours meet and the rail looks unbroken.
    Lux::Abs(line, 0.5f, 0, 0.5f, 1, -1, -4, 1, 4);  // to the next one

    const float size = level % 25 == 0 ? 38 : 32;
    if (here) {
        auto glow = U::Sprite(rail, Art::Glow(), Gold.WithAlpha(0.35f), "Glow", false);
        U::Place(glow, 0.5f, 0.5f, 0, 0, 90, 90)->Add<LuxBreath>();
    }
    auto disc = reached ? Lux::Metal(rail, LuxMetal::Gold, size / 2, "Disc")
                        : U::Img(rail, White.WithAlpha(0.16f), size / 2, "Disc");
    U::Place(disc, 0.5f, 0.5f, 0, 0, size, size);
    // The dark core, inset by 1.5, turns the disc into a ring. The current level goes without it
    // and stays solid, which is why its number is dark.
    if (!here)
        U::Stretch(Lux::Grad(disc, U::Hex("#17191F"), Lux::Bottom, size / 2 - 1.5f, "Core"), 1.5f, 1.5f, 1.5f,
                   1.5f);
    U::Stretch(Lux::T(disc, std::to_string(level), level < 100 ? 14 : 12,
                      here      ? DarkText
                      : reached ? GoldHi
                                : Dim,
                      Align::MiddleCenter, U::Wt::Bold));
}

// The list ------------------------------------------------------------------------------------------------

void ColumnPill(ObjectArg row, const std::string& text, bool gold, bool open) {
    auto pill = Lux::Metal(row, Metal(gold), 10, "Pill");
    U::LE(pill, {.h = 28, .w = 0, .flexW = 1});
    auto inside = Lux::Grad(pill, U::Hex("#16181D"), U::Hex("#0A0B0E"), 9, "In");
    U::Stretch(inside, 1, 1, 1, 1);
    auto line = U::Stretch(U::New("R", inside));
    U::HL(line, 6, 0, 0, 0, 0, Align::MiddleCenter);
    if (!open)
        U::LE(U::Sprite(line, Icons::Get(Ic::Lock), Metal(gold).mid, "I"), {.h = 11, .w = 11, .flexW = 0});
    auto label = Lux::T(line, Lux::Track(text), 9, Hi(gold), Align::MiddleCenter, U::Wt::Bold);
    label->SetWrap(false);
    // The label keeps to its own width, so that the lock and the text are centred together.
    U::LE(label, {.flexW = 0});
}

void Columns(Ui& ui, const NBpRes& bp) {
    auto row = U::New("Columns", ui.Root);
    U::HL(row, 8);
    U::LE(row, 28);
    ColumnPill(row, "Бесплатно", false, true);
    // As wide as the rail and with the same gaps of 8 as in the rows, so each pill stands above
    // its column of cells.
    U::LE(U::New("Sp", row), {.w = 40, .flexW = 0});
    ColumnPill(row, "VIP", true, App::VipOn(bp));
}

std::string Span(int32_t from, int32_t to) { return std::to_string(from) + "–" + std::to_string(to); }

void MoveButton(Ui& ui, const std::string& text, Ic icon, float height, Action move) {
    Lux::WideButton(ui, text, LuxMetal::Platinum,
                    [move = std::move(move)] {
                        // The choice has to change before the refresh, because the rebuilt page
                        // reads its range from it.
                        move();
                        Phone::I->RefreshNow();
                    },
                    {.icon = icon, .solid = false, .h = height});
}

}  // namespace

void App::Levels(Ui& ui, const BpPtr& bp) {
    // The stored range may not fit this answer, so it is brought into 1..maxLevel, with last never
    // before first. std::clamp needs its lower bound to be no higher than the upper, so maxLevel
    // must be at least 1.
    const int32_t first = std::clamp(choice->from, 1, bp->maxLevel),
                  last = std::clamp(choice->to, first, bp->maxLevel);
    Lux::Header(ui, std::to_string(bp->maxLevel) + " уровней", "Награды пропуска", Gold.WithAlpha(0.85f));
    Columns(ui, *bp);
    // With first at 31 the button reads 11–30 and moves the start to 11; with first at 11 it stops
    // at 1 and reads 1–10.
    if (first > 1)
        MoveButton(ui, "Уровни " + Span(std::max(1, first - More), first - 1), Ic::Up, 40,
                   [first] { choice->from = std::max(1, first - More); });

    std::vector<float> heights;
    // Bounded by the shorter of the two reward lists as well, so an answer with fewer rewards than
    // levels gives fewer rows instead of an index past the end.
    const auto listed = std::min({static_cast<size_t>(last), bp->rf.size(), bp->rv.size()});
    for (auto i = static_cast<size_t>(first - 1); i < listed; i++)
        heights.push_back(IsCar(bp->rf[i]) || IsCar(bp->rv[i]) ? CarHeight : IconHeight);
    // Rows may be built after this function has returned, so everything is captured by value; the
    // copy of the shared pointer keeps the answer alive. Row i is level first + i, and its rewards
    // are at level - 1: with first at 21, row 0 shows level 21 from index 20.
    LazyRows::Create(ui, heights, 8, [=](Ui& place, size_t i) {
        const auto level = first + static_cast<int32_t>(i);
        const auto reward = static_cast<size_t>(level - 1);
        auto row = U::New("LevelRow", place.Root);
        U::HL(row, 8);
        AddCell(row, *bp, level, bp->rf[reward], false, heights[i]);
        Rail(row, *bp, level, heights[i]);
        AddCell(row, *bp, level, bp->rv[reward], true, heights[i]);
    });

    // With last at 40 of 50 levels the button offers 41–50 and sets the end to 50. The start
    // stays, so the list grows downwards.
    if (last < bp->maxLevel)
        MoveButton(ui, "Показать уровни " + Span(last + 1, std::min(bp->maxLevel, last + More)), Ic::ChevronD,
                   44, [last, most = bp->maxLevel] { choice->to = std::min(most, last + More); });
    ui.Space(4);
    ui.Sub(
        "Опыт пропуска даётся за задания. Каждые 10 уровней шаг опыта растёт на 15%. Золотая VIP-линия "
        "открыта, пока действует VIP. Сезон длится до 30 января, заработанные награды можно забрать ещё 3 "
        "дня.",
        12);
}
