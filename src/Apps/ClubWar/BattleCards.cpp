// What stands under the arena: its host, the log, and the best fighters.
#include <algorithm>
#include <cmath>

#include "Apps/ClubWar/ClubWarApp.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Trade/WarNews.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/Ticker.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"

using namespace Engine;

using App = ClubWarApp;

// The host --------------------------------------------------------------------------------------------------

namespace {

// The feed runs from oldest to newest, so the search from its end finds the host's latest words.
// Without any, a stock line fills in: one for an announced war, the other for every other phase.
std::string LineOf(const NWarView& war) {
    const auto last = std::ranges::find(war.feed.rbegin(), war.feed.rend(), NWarFeed::Host, &NWarFeed::kind);
    if (last != war.feed.rend()) return last->text;
    return war.phase == NWarView::Announced ? "Скоро начнём! Участники — заряжайте бусты и выбирайте машины. "
                                              "Зрители — занимайте лучшие места!"
                                            : "Битва идёт! Топите за свой клуб — каждое очко на счету!";
}

// Types each new line out and trembles while he speaks.
class Host : public Component {
  public:
    // HostCard must set all three before the first Step, which uses them unchecked.
    Ref<Text> words;
    Ref<Image> ring;
    ObjectRef badge;

    // Each step compares the host's current line with the one being typed, starts over if they
    // differ, and then derives letters, glow and size from the time since that start.
    void Step() {
        constexpr float perSecond = 48, speaks = 2.5f;
        const auto* war = WarNews::View();
        if (!war) return;
        // Subtracted as doubles before the cast: the float then holds a small number and keeps
        // steps fine enough for typing and sines.
        const float now = static_cast<float>(Clock::Now() - begun_);
        if (const auto line = LineOf(*war); line != line_) {
            line_ = line;
            // Cut into graphemes, not bytes, so that a Cyrillic letter or an emoji appears whole.
            letters_ = Strings::Graphemes(App::Esc(line));
            // A count that typed can't equal, so the text is set anew even if the old line had
            // stopped at the same number of letters.
            typed_ = SIZE_MAX;
            saidAt_ = now;
            badge->rect.SetScale(1.15f);
        }
        const float since = now - saidAt_;
        // 48 letters a second: after half a second 24 are out. A line of 120 letters is complete
        // after 2.5 seconds, just as the trembling ends; a longer one goes on typing in a calm
        // badge.
        const auto typed = std::min(letters_.size(), static_cast<size_t>(since * perSecond));
        // exchange stores the new count and hands back the old one. Once the line is complete the
        // count stays the same and the text is left alone. The bar at the end is a cursor that
        // goes with the last letter.
        if (typed != std::exchange(typed_, typed)) {
            std::string text;
            for (size_t i = 0; i < typed; i++) text += letters_[i];
            words->SetText(text + (typed < letters_.size() ? "|" : ""));
        }
        const bool speaking = since < speaks;
        ring->SetColor(App::Red.WithAlpha(speaking ? 0.45f + 0.3f * std::sin(14 * now) : 0.3f));
        // Moves a fifth of the way to the target in each step: with a target of 1, a badge at 1.10
        // goes to 1.08, then to 1.064. That softens the jump to 1.15 at a new line. The pace hangs
        // on the ticker's interval, not on elapsed time.
        const float size = badge->rect.Scale().x, target = speaking ? 1.04f + 0.04f * std::sin(18 * now) : 1;
        badge->rect.SetScale(size + (target - size) / 5);
    }

  private:
    // Counts from the making of this card. As line_ starts empty, a rebuilt card types the current
    // line once more.
    const double begun_ = Clock::Now();
    std::string line_;
    std::vector<std::string> letters_;
    size_t typed_ = SIZE_MAX;
    float saidAt_ = 0;
};

}  // namespace

void ClubWarApp::HostCard(Ui& ui) {
    auto card = Panel(ui.Root, 112, "Host", true);
    auto host = card->Add<Host>();
    host->ring = U::Sprite(card, Art::Glow(), Red.WithAlpha(0.5f), "Ring", false);
    U::Place(host->ring, 0, 0.5f, -4, 0, 96, 96);
    host->badge = IconCircle(card, Ic::Mic, Red, 52);
    // The pivot is in the middle, so the badge swells around its centre. Its x of 44 is also the
    // centre of the ring: -4 plus half of 96.
    host->badge->rect.SetAnchors({0, 0.5f}, {0, 0.5f});
    host->badge->rect.SetPivot({0.5f, 0.5f});
    host->badge->rect.SetSizeDelta({52, 52});
    host->badge->rect.SetPosition({44, 0});
    U::TopStrip(U::TxtW(card, "ВЕДУЩИЙ БИТВЫ", 10, Red, Align::MiddleLeft, U::Wt::Bold), 12, 14, 88, 14);
    host->words = U::TxtW(card, "", 14, White, Align::UpperLeft, U::Wt::SemiBold, "Words");
    host->words->SetLineSpacing(1.06f);
    host->words->SetCutOff(true);
    U::Stretch(host->words, 88, 30, 14, 6);
    // Set last, when the words, ring and badge that Step needs are in place.
    card->Add<Ticker>()->Set(0.033f, [host] { host->Step(); });
}

// Who only looks on -----------------------------------------------------------------------------------------

void ClubWarApp::Spectator(Ui& ui, const NWarView& war) {
    // Battle sends fighters here only while the war is announced, which is why their text speaks
    // of the coming start. Below 0 means a member who joined too late, 0 someone of neither club.
    const bool fights = war.mySide > 0;
    const char* text =
        fights           ? "Через несколько минут — старт. Заряжайте бусты и выбирайте машины!"
        : war.mySide < 0 ? "Вы вступили в клуб после объявления войны — в этой битве только смотрите."
                         : "Бьются только члены двух клубов. Смотрите, болейте в общем чате — и ведите свой "
                           "клуб к победе в следующий раз!";
    auto card = Panel(ui.Root, 96, "Spectator");
    U::Place(IconCircle(card, fights ? Ic::Fire : Ic::Eye, fights ? Red : U::Hex("#4B5563"), 48), 0, 0.5f, 16,
             0, 48, 48);
    auto title = U::TxtW(card, fights ? "ВАШ КЛУБ В БИТВЕ" : "ВЫ ЗРИТЕЛЬ", 11, fights ? Red : Dim,
                         Align::MiddleLeft, U::Wt::Bold);
    U::TopStrip(title, 12, 16, 78, 14);
    U::Stretch(Fit(card, text, 10, 13, White, U::Wt::Medium, Align::UpperLeft), 78, 32, 14, 8);
}

// The log ---------------------------------------------------------------------------------------------------

namespace {

// Two equal keys mean the log need not be redrawn. The minute is part of it because the rows show
// ages that grow without any news; the last line is there because a feed can change while its
// length stays the same.
std::string KeyOf(const NWarView& war) {
    const auto key =
        std::to_string(war.feed.size()) + ":" + std::to_string(NetUi::Now() / 60) + ":";  // the ages
    return war.feed.empty() ? key : key + std::to_string(war.feed.back().t) + war.feed.back().text;
}

// Lines of neither side get gold.
Color ColorOf(const NWarView& war, int32_t side) {
    return side == 1 ? App::ColA(war) : side == 2 ? App::ColB(war) : App::Gold;
}

void LogRow(ObjectArg list, const NWarView& war, const NWarFeed& line, bool newest) {
    const bool host = line.kind == NWarFeed::Host;
    const Color color = host ? App::Red : ColorOf(war, line.side);
    auto row = U::New("Line", list);
    U::HL(row, 10, 0, 0, 6, 6, Align::UpperLeft);
    const Ic icon = host                              ? Ic::Mic
                    : line.kind == NWarFeed::CarBurnt ? Ic::Car
                    : line.kind == NWarFeed::Boost    ? Ic::Bolt
                                                      : Ic::Fire;
    auto badge = App::IconCircle(row, icon, color, 30);
    U::LE(badge, 30, 30);
    if (newest) badge->Add<Pulse>()->amount = 0.2f;
    // The empty literal makes this choice a temporary string; the const reference keeps it alive
    // to the end of the function.
    const auto& tag = line.side == 1 ? war.a.tag : line.side == 2 ? war.b.tag : "";
    // Nick, tag and message are escaped one by one, as they are put between real markup tags here.
    const auto text = host ? "<color=#FF5A68><b>Ведущий:</b></color> <i>" + App::Esc(line.text) + "</i>"
                           : "<b>" + App::Esc(line.nick) + "</b> " +
                                 U::Col("[" + App::Esc(tag) + "]", Lerp(color, White, 0.25f)) + " " +
                                 App::Esc(line.text);
    auto words = U::TxtW(row, text, 13, host ? U::Hex("#FFE1E4") : White, Align::UpperLeft, U::Wt::Regular);
    U::LE(words, {.flexW = 1});
    // The age is worked out once, when the row is built; the minute in KeyOf brings it up to date.
    auto ago = U::TxtW(row, Fmt::Ago(NetUi::Ago(line.t)), 10, App::Dim, Align::UpperRight, U::Wt::Medium);
    U::LE(ago, -1, 62);
}

void FillLog(ObjectRef list, const NWarView& war) {
    constexpr size_t most = 18;
    U::Clear(list);
    if (war.feed.empty()) {
        const auto* text =
            war.phase == NWarView::Running ? "Пока тихо — будьте первыми!" : "Лог оживёт со стартом битвы.";
        U::LE(U::TxtW(list, text, 13, App::Dim, Align::MiddleCenter, U::Wt::Medium), 44);
    }
    // Newest first, at most 18. With 20 lines, i = 0 takes index 19 and i = 17 takes index 2, so
    // the two oldest are left out. An empty feed skips the loop and leaves just the text above.
    for (size_t i = 0; i < std::min(most, war.feed.size()); i++) {
        if (i) U::LE(U::Img(list, White.WithAlpha(0.05f), 0, "Sep"), 1);
        LogRow(list, war, war.feed[war.feed.size() - 1 - i], i == 0);
    }
}

}  // namespace

void ClubWarApp::Log(Ui& ui, const NWarView& war) {
    Head(ui, "Лог битвы", "", war.phase == NWarView::Running);
    auto card = Panel(ui.Root, -1, "Log");
    U::VL(card, 2, 12, 12, 8, 8);
    FillLog(card, war);
    // The lambda is mutable because it carries the key of what is drawn. While HandsOn holds, the
    // key stays old as well, so the change is not lost: the first tick after that redraws the
    // list.
    card->Add<Ticker>()->Set(0.5f, [card, key = KeyOf(war)]() mutable {
        const auto* now = WarNews::View();
        if (now && !Phone::I->HandsOn() && key != KeyOf(*now)) key = KeyOf(*now), FillLog(card, *now);
    });
}

// The best fighters -----------------------------------------------------------------------------------------

namespace {

// place counts from 0 and sets the height of the row: place 2 starts at 44 + 68 = 112. most is
// what a full track stands for, the points of the side's first fighter.
void TopRow(ObjectArg card, const NWarTop& fighter, size_t place, int64_t most, Color color) {
    const Color medals[] = {App::Gold, U::Hex("#C0C7D1"), U::Hex("#CD7F32")};
    // Only the first three places have a medal colour; this test must come before each look into
    // medals.
    const bool medal = place < std::size(medals);
    auto row = U::Img(card, White.WithAlpha(place ? 0.02f : 0.05f), 10, "Row");
    U::TopStrip(row, 44 + 34 * static_cast<float>(place), 30, 10, 10);
    auto circle = U::Img(row, medal ? medals[place] : White.WithAlpha(0.15f), 11, "Medal");
    U::Place(circle, 0, 0.5f, 6, 0, 22, 22);
    U::Stretch(U::TxtW(circle, std::to_string(place + 1), 11, medal ? U::Hex("#1A1206") : White,
                       Align::MiddleCenter, U::Wt::Bold));
    auto nick = Ellipsis::Line(row, App::Esc(fighter.nick), 12, White, U::Wt::Bold);
    U::Stretch(nick, 36, 2, 88, 8);
    auto points = App::Fit(row, App::Pts(fighter.pts), 9, 12, Lerp(color, White, 0.2f), U::Wt::Bold,
                           Align::MiddleRight);
    U::Place(points, 1, 0.5f, -10, 2, 74, 18);
    auto track = U::Img(row, White.WithAlpha(0.06f), 1.5f, "Track");
    U::BottomStrip(track, 4, 3, 36, 10);
    // The 1 avoids a division by zero while nobody has points. The clamp below keeps a sliver
    // visible: 50 points against 2000 are 0.025 and are drawn as 0.04.
    const float part = static_cast<float>(fighter.pts) / static_cast<float>(std::max<int64_t>(1, most));
    auto fill = U::Img(track, color.WithAlpha(0.85f), 1.5f, "Fill");
    fill->object().rect.SetAnchors({0, 0}, {std::clamp(part, 0.04f, 1.0f), 1});
    fill->object().rect.SetOffsets({0, 0}, {0, 0});
    // The id is copied, because the fighter is a reference into a war view that may be gone by the
    // time of the tap.
    U::Clickable(row, [id = fighter.id] { NetUi::PlayerSheet(id); });
}

void Side(Ui& ui, const NWarSide& side, Color color) {
    constexpr size_t most = 5;
    // An empty list still gets the height of one row, for the line that says so: 50 + 34 = 84.
    // Three fighters give 152.
    const size_t shown = std::clamp<size_t>(side.top.size(), 1, most);
    auto card = App::Panel(ui.Root, 50 + 34 * static_cast<float>(shown), "Top");
    auto stripe = U::Img(card, color, 1.5f, "Stripe");
    stripe->object().rect.SetAnchors({0, 0}, {0, 1});
    stripe->object().rect.SetOffsets({0, 22}, {3, -22});
    U::Place(App::Logo(card, side, 24, color), 0, 1, 12, -10, 24, 24);
    auto name =
        Ellipsis::Line(card, App::Called(side.tag, side.name), 13, Lerp(color, White, 0.3f), U::Wt::Bold);
    U::TopStrip(name, 12, 20, 44, 118);
    auto score =
        U::TxtW(card, App::Pts(side.score) + " очк.", 12, App::Dim, Align::MiddleRight, U::Wt::SemiBold);
    U::Place(score, 1, 1, -14, -12, 100, 20);
    if (side.top.empty()) {
        auto none =
            U::TxtW(card, "пока никого — станьте первым", 12, App::Dim, Align::MiddleLeft, U::Wt::Regular);
        U::TopStrip(none, 46, 24, 14, 14);
    }
    // top[0] is read only inside the loop, so an empty list is no trouble. The bars assume that
    // the best fighter comes first.
    for (size_t i = 0; i < std::min(most, side.top.size()); i++)
        TopRow(card, side.top[i], i, side.top[0].pts, color);
}

// The scores follow; who stands there is told with each look at the war.
std::string TopsKey(const NWarView& war) {
    std::string key;
    // The separators keep neighbouring numbers apart: without them, 1 and 23 would give the same
    // key as 12 and 3. A changed score, order, fighter or number of points gives a new key.
    for (auto* side : {&war.a, &war.b}) {
        key += "|" + std::to_string(side->score);
        for (auto& fighter : side->top)
            key += "," + std::to_string(fighter.id) + ":" + std::to_string(fighter.pts);
    }
    return key;
}

}  // namespace

void ClubWarApp::Tops(Ui& ui, const NWarView& war) {
    Head(ui, "Лучшие бойцы");
    auto group = ui.Group(10);
    // The war is a parameter, not a capture: the reference given to Tops need not outlive the
    // call, and later rounds pass in the view of that moment. The first drawing and the live ones
    // thus share one path.
    auto fill = [list = ui.In(group)](const NWarView& war) mutable {
        U::Clear(list.Root);
        Side(list, war.a, ColA(war));
        Side(list, war.b, ColB(war));
    };
    fill(war);
    ui.Live(
        [fill, key = TopsKey(war)]() mutable {
            const auto* now = WarNews::View();
            if (now && !Phone::I->HandsOn() && key != TopsKey(*now)) key = TopsKey(*now), fill(*now);
        },
        3);
}
