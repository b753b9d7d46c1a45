// The pass itself: how far the player has come, and the eight cars that wait on the way.
#include <algorithm>

#include "Apps/Mandarin/MandarinApp.h"
#include "Apps/Mandarin/PassKit.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Kit/InTurn.h"
#include "UI/Lux/LuxEffects.h"
#include "UI/Lux/LuxGrad.h"

using namespace Engine;
using namespace PassKit;
using Strings::Literal;
using App = MandarinApp;

namespace {

// The season's name is worked out once, while the time left is asked for again and again. That
// callback outlives this call, so it takes copies of over and end and holds no reference to bp.
void TopRow(Ui& panel, const NBpRes& bp) {
    auto row = U::New("Top", panel.Root);
    U::HL(row, 6);
    U::LE(Lux::T(row, Lux::Track(SeasonAt(bp.end)), 9, GoldHi, Align::MiddleLeft, U::Wt::SemiBold),
          {.w = 0, .flexW = 1});
    auto left =
        LiveText(panel, row, 11, Dim, Align::MiddleRight, U::Wt::Medium, [over = bp.over, end = bp.end] {
            return over ? std::string("Сезон завершён") : Reset("Осталось ", end);
        });
    U::LE(left, {.flexW = 0});
}

void Stat(ObjectArg row, const std::string& key, const std::string& value, Align align) {
    auto stat = U::New("Stat", row);
    U::VL(stat, 2, 0, 0, 0, 0, align);
    // Both stats beside the medallion ask for no width of their own and take equal shares of what
    // is left. That keeps the medallion in the middle, however long one of the values gets.
    U::LE(stat, {.w = 0, .flexW = 1});
    Lux::T(stat, Lux::Track(key), 8, Gold.WithAlpha(0.8f), align, U::Wt::SemiBold);
    auto text = Lux::T(stat, value, 15, White, align, U::Wt::SemiBold);
    // The column does not widen for its text, so a long XP count shrinks from 15 down to 10
    // instead.
    text->SetBestFit(10, 15);
}

// This is a circle when radius is half of size, as in both calls: 140 with 70, and 94 with 47. The
// core's corner radius shrinks by the same inset as its sides, 70 − 2 = 68, so the metal edge is
// equally thick all round.
void Disc(ObjectArg parent, float size, float radius, float alpha, std::string_view name, Color top,
          Color bottom, float inset) {
    auto rim = Lux::Metal(parent, LuxMetal::Gold, radius, name);
    rim->SetColor(White.WithAlpha(alpha));
    U::Place(rim, 0.5f, 0.5f, 0, 0, size, size);
    U::Stretch(Lux::Grad(rim, top, bottom, radius - inset, "Core"), inset, inset, inset, inset);
}

// The layers are added from back to front: halo of 230, disc of 140, progress ring of 122, inner
// disc of 94, then the number and its word. The inner disc has to stay smaller than the ring, or
// it would cover the progress.
void Medallion(Ui& ui, ObjectArg row, const NBpRes& bp) {
    auto medal = U::New("Medal", row);
    U::LE(medal, {.h = 150, .w = 150, .flexW = 0});
    auto halo = U::Sprite(medal, Art::Glow(), Gold.WithAlpha(0.22f), "Halo", false);
    U::Place(halo, 0.5f, 0.5f, 0, 0, 230, 230)->Add<LuxBreath>();
    Disc(medal, 140, 70, 1, "Outer", U::Hex("#17191F"), U::Hex("#06070A"), 2);
    auto ring = ui.Ring(Share(bp.cur, bp.need), White, 122, medal);
    LuxGrad::On(ring, false, LuxMetal::Gold.stops, LuxMetal::At);
    Disc(medal, 94, 47, 0.45f, "InRim", Lux::Core, Lux::CoreLo, 1);
    auto number = Lux::T(medal, std::to_string(bp.level), 40, White, Align::MiddleCenter, U::Wt::Bold);
    U::Place(number, 0.5f, 0.5f, 0, 6, 92, 50);
    auto word = Lux::T(medal, Lux::Track("уровень"), 8, GoldHi, Align::MiddleCenter, U::Wt::SemiBold);
    U::Place(word, 0.5f, 0.5f, 0, -24, 92, 14);
}

void VipLine(Ui& panel, const NBpRes& bp) {
    const bool on = App::VipOn(bp);
    auto row = U::New("Vip", panel.Root);
    U::HL(row, 6, 0, 0, 2, 2, Align::MiddleCenter);
    U::LE(row, 22);
    auto icon = U::Sprite(row, Icons::Get(on ? Ic::Spark : Ic::Lock), on ? Gold : Silver, "Icon");
    U::LE(icon, {.h = 14, .w = 14, .flexW = 0});
    // Three hours in seconds, added before the time is split into a UTC date, give the calendar
    // day in Moscow. A VIP that ends at 22:30 UTC on the 5th becomes 01:30 and is shown as the
    // 6th.
    constexpr double moscow = 3 * 3600;
    const auto day = Clock::Universal(static_cast<double>(bp.vipUntil) + moscow);
    auto text = Lux::T(
        row,
        on ? "Золотая VIP-линия открыта до " + Fmt::Digits(day.day, 2) + "." + Fmt::Digits(day.month, 2)
           : "Золотая VIP-линия закрыта — нужен VIP",
        12, on ? GoldHi : Silver, Align::MiddleLeft, U::Wt::SemiBold);
    text->SetWrap(false);
    U::LE(text, {.flexW = 0});
}

void Hero(Ui& ui, const NBpRes& bp) {
    // At the top level there is no next level to name, so this flag swaps the XP count for MAX and
    // the line under the bar for the closing one. The >= also covers a level above maxLevel.
    const bool last = bp.level >= bp.maxLevel;
    Ui panel = GoldPanel(ui, "#15171D", "#07080B", 8);
    TopRow(panel, bp);
    panel.Space(4);
    Centred(panel, "Новогодний пропуск", 26, White, U::Wt::Bold);
    Lux::Ornament(panel.Root, LuxMetal::Gold, 220);
    panel.Space(2);
    auto middle = U::New("Mid", panel.Root);
    U::HL(middle, 10, 0, 0, 0, 0, Align::MiddleCenter);
    U::LE(middle, 160);
    Stat(middle, "Опыт", last ? "MAX" : Fmt::Num(bp.cur) + " / " + Fmt::Num(bp.need), Align::MiddleRight);
    Medallion(panel, middle, bp);
    // Whole-number division rounds down, so 1 999 of 2 000 XP is still 99%. The max with 1 keeps a
    // season with no total from dividing by zero.
    Stat(middle, "Сезон", std::to_string(bp.xp * 100 / std::max<int64_t>(1, bp.total)) + "%",
         Align::MiddleLeft);
    LevelBar(panel, bp.cur, bp.need);
    // When cur has already passed need, the difference is held at 0: 520 of 500 reads as 0 XP
    // left, not −20.
    Centred(panel,
            last ? "Все " + std::to_string(bp.maxLevel) + " уровней пройдены"
                 : "До " + std::to_string(bp.level + 1) + " уровня — " +
                       Fmt::Num(std::max<int64_t>(0, bp.need - bp.cur)) + " XP",
            12, Dim, U::Wt::Medium);
    VipLine(panel, bp);
    panel.Space(4);
    // This adds nothing when no reward waits, so the panel then simply ends with the space above.
    App::ClaimButton(panel, bp);
}

// The collection ------------------------------------------------------------------------------------------

std::string StatusOf(const NBpRes& bp, int32_t level, App::State state) {
    switch (state) {
        case App::State::Claimed:
            return "Получено";
        case App::State::Locked:
            return "Откроется на " + std::to_string(level) + " уровне";
        case App::State::VipClosed:
            return "Нужен VIP";
        default:
            // A state without a case of its own lands here, and the level decides. For a prize of
            // level 8, a player at level 7 gets an empty line and one at level 8 is told that it
            // is ready.
            return bp.level < level ? "" : "Готово к получению";
    }
}

void Label(ObjectArg photo, const std::string& text, Color color, const std::string& name, bool right) {
    auto label =
        right ? U::Img(photo, Black.WithAlpha(0.55f), 8, name) : Lux::Metal(photo, LuxMetal::Gold, 8, name);
    // The numbers are the anchors of two corners, then the offsets left, bottom, right and top.
    // Both badges hang from the photo's upper edge and are 22 high; the right one is 64 − 8 = 56
    // wide, the left one 74 − 8 = 66.
    right ? Lux::Abs(label, 1, 1, 1, 1, -64, -30, -8, -8) : Lux::Abs(label, 0, 1, 0, 1, 8, -30, 74, -8);
    U::Stretch(Lux::T(label, text, right ? 10 : 11, color, Align::MiddleCenter, U::Wt::Bold));
}

// The flag of Metal() is reused here for claimed, so a claimed prize gets a gold medal with a
// check even on the free line, and a locked one a platinum medal with a lock even on the VIP line.
void Veil(ObjectArg photo, bool claimed) {
    auto veil = U::Img(photo, Black.WithAlpha(claimed ? 0.35f : 0.5f), 14, "State");
    U::Stretch(veil, 1, 1, 1, 1);
    auto medal = Lux::Metal(veil, Metal(claimed), 16, "Medal");
    U::Place(medal, 0.5f, 0.5f, 0, 0, 32, 32);
    U::Place(U::Sprite(medal, Icons::Get(claimed ? Ic::Check : Ic::Lock), DarkText, "I"), 0.5f, 0.5f, 0, 0,
             15, 15);
}

void CollectionCard(ObjectArg card, const NBpRes& bp, const NBpRew& reward, int32_t level, bool gold) {
    const auto state = App::StateOf(bp, level, gold);
    const bool claimed = state == App::State::Claimed;
    auto frame = Lux::Framed(card, Metal(gold), 22, U::Hex(gold ? "#1C160C" : "#15181E"), Lux::Bottom);
    U::Stretch(frame.rim);
    auto photo = CarPhoto(frame.face, reward, gold, 14, 1);
    // Tied to the upper edge of the card, the photo is 158 − 8 = 150 high whatever the card's
    // height. The lines of text below count on its lower edge being at 158.
    Lux::Abs(photo, 0, 1, 1, 1, 8, -158, -8, -8);
    Label(photo, "УР. " + std::to_string(level), DarkText, "Lvl", false);
    Label(photo, gold ? "VIP" : "FREE", Metal(gold).mid, "Line", true);
    // A prize that is closed only for want of VIP keeps its photo clear; the status line alone
    // tells what is needed.
    if (claimed || state == App::State::Locked) Veil(photo, claimed);

    // With anchor 1 the offsets count down from the top of the card, with anchor 0 up from its
    // bottom. The title at −166 thus starts 8 below the photo, and the status keeps to the lower
    // edge.
    const auto line = [&](const std::string& text, int size, Color color, U::Wt weight, float bottom,
                          float top, float anchor) {
        auto label = Lux::T(frame.face, text, size, color, Align::UpperLeft, weight);
        Lux::Abs(label, 0, anchor, 1, anchor, 12, bottom, -12, top);
        label->SetBestFit(9, size);
    };
    line(Literal(reward.title), 15, White, U::Wt::Bold, -190, -166, 1);
    line(Lux::Track("Limited") + "   ·   " + Fmt::Rub(reward.a), 10, Hi(gold), U::Wt::SemiBold, -210, -192,
         1);
    line(StatusOf(bp, level, state), 11,
         claimed                       ? Gold.WithAlpha(0.7f)
         : state == App::State::Locked ? Dim
                                       : GoldHi,
         U::Wt::Medium, 10, 30, 0);
    // The delay grows with the level, and VIP cards wait 0.5 more, so neighbours do not shine
    // together: at level 10 it is 0.7 for the free card and 1.2 for the VIP one.
    card->Add<LuxShineHost>()->delay = (gold ? 0.5f : 0) + 0.07f * static_cast<float>(level);
}

void Collection(Ui& ui, const App::BpPtr& bp) {
    Lux::Header(ui, "Лимитированная коллекция", "Главные награды", Gold.WithAlpha(0.85f),
                [] { return std::string("8 авто"); });
    auto strip = ui.Carousel(270);
    // The empty cards get their full size at once and are filled later, one job after another, so
    // the strip has its final length from the start.
    std::vector<Action> cards;
    for (int32_t level = NBpRes::EachCar; level <= bp->maxLevel; level += NBpRes::EachCar)
        for (bool gold : {false, true}) {
            const auto& line = gold ? bp->rv : bp->rf;
            // Levels count from 1 and the reward lists from 0, so the prize of level 10 is at
            // index 9. A list that ends earlier, or a reward that is no car, leaves no card.
            const auto place = static_cast<size_t>(level - 1);
            if (place >= line.size() || !App::IsCar(line[place])) continue;
            auto card = U::New("Prize", strip);
            U::LE(card, {.h = 270, .w = 258, .flexW = 0, .minW = 258});
            // reward points into a list inside *bp, so the job has to carry bp along with it, and
            // that list must not change before the job has run.
            cards.push_back([=, reward = &line[place]] {
                // By the time its turn comes the card may be gone, and then the job does nothing.
                if (card) CollectionCard(card, *bp, *reward, level, gold);
            });
        }
    InTurn::Add(ui, std::move(cards));
}

}  // namespace

void App::ClaimButton(const Ui& panel, const NBpRes& bp) {
    // While a claim is under way the button stays in place but is disabled and changes its words,
    // which keeps a second tap from sending another claim.
    if (const int32_t rewards = Claimable(bp); rewards > 0)
        Lux::WideButton(panel, busy ? "Забираем награды…" : "Забрать награды · " + std::to_string(rewards),
                        LuxMetal::Gold, [] { Claim(0, false); }, {.icon = Ic::Gift, .enabled = !busy})
            ->Add<LuxPulse>();
}

// Hero finishes its work within the call and needs just a reference. Collection leaves jobs
// behind, so it is given the pointer to copy.
void App::Pass(Ui& ui, const BpPtr& bp) {
    Hero(ui, *bp);
    Collection(ui, bp);
    Levels(ui, bp);
}
