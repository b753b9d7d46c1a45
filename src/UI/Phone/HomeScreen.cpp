// The home screen: four live widgets, pages of icons, the search pill and the dock.
#include <algorithm>

#include "Core/Walls.h"
#include "Engine/ScrollView.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Ledger.h"
#include "Game/Money/Loans.h"
#include "Game/Player/FirstSteps.h"
#include "Game/Player/Life.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Auction.h"
#include "UI/Kit/Ticker.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone/Hooks.h"
#include "UI/Phone/Line.h"
#include "UI/Phone/PageSnap.h"
#include "UI/Phone/Places.h"
#include "UI/Phone/State.h"
#include "UI/Theme.h"

using namespace Engine;

namespace {

// Widgets anchored to the left edge use it as their x, and strips that span the screen use it on
// both sides.
constexpr float Side = 20;  // from the widgets to the edges of the screen
constexpr float WidgetPressed = 0.97f;
// The fixed positions of the widgets count on this same width: the auction widget starts at 222
// and is 188 wide, so it ends at 410 and leaves Side free on the right.
constexpr float PageWidth = 430;
constexpr int Columns = 4, Rows = 4, PerPage = Columns * Rows;
// Doubles as a marker: the bank ticker compares the balance label with this text to learn that an
// arrest was on display until now.
constexpr const char* Arrested = "Счёт арестован";

}  // namespace

// Rebuilds the screen from nothing. The widgets' tickers sit on objects under home, so they go
// with U::Clear and new ones come with the new widgets; a reference to an old label is stale after
// this call.
void Phone::BuildHome(bool animate) {
    U::Clear(home);
    iconRects.clear();
    auto wall = wallpaper->Get<Image>();
    wall->SetSprite(Art::Wallpaper(Game::WallIdx()));
    Art::FitWall(wall, Game::WallIdx());
    // Applies the visibility home already has: the wall effect depends on the wallpaper just set
    // and may have to switch on or off with it.
    HomeVisible(home->ActiveSelf());

    // Each offset adds the height of what stands above and a gap. The bank widget is 116 high, so
    // 126 leaves 10; the wallet is 52 high, so 188 leaves 10 again. The next two share a row 112
    // high, and the pages begin 4 below it, at 304.
    float top = StatusH + 12;
    BuildBankWidget(top);
    BuildWalletWidget(top + 126);
    BuildLevelWidget(top + 188);
    BuildAuctionWidget(top + 188);
    BuildPages(top + 304);
    BuildBottomRow();
    if (animate) Ui::Stagger(home, 0.03f);
}

// Widgets

void Phone::BuildBankWidget(float y) {
    auto panel = Glass(home, 28, "BankWidget");
    U::TopStrip(panel, y, 116, Side, Side);
    U::Pressable(panel, [] { I->OpenApp(AppId::Bank); }, WidgetPressed);
    auto head = state->homeHead = U::Stretch(U::New("Head", panel));
    U::Place(U::Sprite(head, Art::AppIcon(AppId::Bank)), 0, 1, 16, -16, 26, 26);
    U::Place(Line(head, "Zorozozo · Основной счёт", 13, U::Wt::Medium, 0.75f), 0, 1, 50, -16, 240, 26);
    auto balance = Line(panel, "", 34, U::Wt::Bold, 1);
    // The panel is 390 wide, which is 430 less Side twice. The chart takes 100 at its right end
    // behind a margin of 16 and so begins at 274. This label ends at 16 + 254 = 270, and a large
    // sum shrinks, down to size 18, instead of running into the bars.
    U::Place(balance, 0, 1, 16, -42, 254, 44);  // up to the bars
    balance->SetBestFit(18, 34);
    auto count = balance->object().Add<CountUp>();
    auto second = Line(panel, "", 13, U::Wt::Medium, 0.7f);
    U::Place(second, 0, 1, 16, -88, 250, 20);

    constexpr int Bars = 8;
    auto chart = U::Place(U::New("Spark", panel), 1, 0, -16, 16, 100, 40);
    std::vector<ObjectRef> bars;
    for (int i = 0; i < Bars; ++i) {
        // Opacity climbs from 0.35 for the first bar to 0.91 for the eighth.
        auto bar = U::Img(chart, U::A(Signal::Green, 0.35f + 0.08f * static_cast<float>(i)), 2.5f, "b");
        bars.push_back(&bar->object());
    }
    // The labels are built empty and filled here. The ticker reads the state afresh each time, so
    // a payment or an arrest needs no call to this widget.
    panel->object().Add<Ticker>()->Set(0.3f, [=] {
        if (!Game::S || !Game::S->registered) return;
        auto& s = *Game::S;
        const bool overdue = Game::TotalOverdue() >= 1;
        second->SetColor(White.WithAlpha(s.arrested || overdue ? 1 : 0.7f));  // a warning is not dimmed
        if (s.arrested) {
            balance->SetText(Arrested);
            second->SetText(U::Col("ФССП: счёт арестован", Signal::Red));
        } else {
            // The second argument is true while the label still holds the arrest text, that is,
            // when there are words in it and not a sum to count on from.
            count->Set(s.account, balance->GetText() == Arrested);
            second->SetText(overdue ? U::Col("Есть просрочка по кредиту", Signal::Red)
                                    : "Копилка " + Fmt::Short(s.savings) + "  ·  карт " +
                                          std::to_string(s.cards.size()));
        }
        // The loop below reads one value per bar, so the history must hold at least Bars of them.
        // The floor of 1 keeps the division defined when there was no income at all.
        auto income = Game::IncomeHistory(Bars);
        float most = std::max(1.0f, *std::max_element(income.begin(), income.end()));
        for (size_t i = 0; i < bars.size(); ++i) {
            // Bar i owns an eighth of the chart: bar 3 starts at 0.375 and fills 0.395 to 0.48,
            // the rest being the gap. Its height is its share of the largest value, so 1250 beside
            // 5000 gives 0.25, and a zero still shows as a stub of 0.08.
            float left = 0.125f * static_cast<float>(i);
            float height = std::max(0.08f, income[i] / most);
            bars[i]->rect.SetAnchors({left + 0.02f, 0}, {left + 0.105f, height});
            bars[i]->rect.SetOffsets({0, 0}, {0, 0});
        }
    });
}

void Phone::BuildWalletWidget(float y) {
    auto panel = Glass(home, 22, "WalletWidget");
    U::TopStrip(panel, y, 52, Side, Side);
    auto badge = U::Img(panel, U::Hex("#F59E0B"), 16, "WIc");
    U::Place(badge, 0, 0.5f, 14, 0, 34, 34);
    U::Stretch(U::Sprite(badge, Icons::Get(Ic::Wallet), Black), 7, 7, 7, 7);
    U::Place(Line(panel, "Наличные", 14, U::Wt::SemiBold, 1), 0, 0.5f, 58, 8, 200, 20);
    auto where = Line(panel, "Кошелёк · не на счёте", 11, U::Wt::Medium, 0.6f);
    U::Place(where, 0, 0.5f, 58, -10, 220, 16);
    auto amount = U::TxtW(panel, "", 20, U::Hex("#FCD34D"), Align::MiddleRight, U::Wt::Bold);
    // Kept to one line that shrinks from 20 to 12, because the width left for the sum depends on
    // the text to its left.
    amount->SetWrap(false);
    amount->SetBestFit(12, 20);
    panel->object().Add<Ticker>()->Set(0.3f, [=] {
        if (!Game::S) return;
        amount->SetText(Fmt::Rub(Game::S->cash));
        where->SetText(Game::S->arrested ? "Арест: половина дохода — приставам" : "Кошелёк · не на счёте");
        U::Stretch(amount, 58 + where->PreferredWidth() + 8, 0, 16, 0);  // beside it, however long it is
    });
}

void Phone::BuildLevelWidget(float y) {
    auto panel = Glass(home, 28, "LevelWidget");
    U::Place(panel, 0, 1, Side, -y, 188, 112);
    U::Pressable(panel, [] { I->OpenApp(AppId::Jobs); }, WidgetPressed);
    // Static, so the colours are made on the first call and shared by later rebuilds.
    static const auto colors = Theme::Make("#FBBF24", "#FBBF24", "#FBBF24", "#0A0B0F", "#15171C");
    auto holder = U::Place(U::New("RingH", panel), 0, 1, 14, -10, 46, 46);
    auto ring = Ui(holder, colors).Ring(0, U::Hex("#FBBF24"), 46, holder);
    auto level = Line(holder, "1", 20, U::Wt::Bold, 1, Align::MiddleCenter);
    U::Stretch(level, 8, 8, 8, 8);  // inside the ring
    level->SetBestFit(11, 20);
    auto caption = Line(panel, "Уровень", 13, U::Wt::Medium, 0.7f, Align::UpperLeft);
    U::Place(caption, 0, 0, 16, 32, 156, 18);
    auto experience = Line(panel, "", 14, U::Wt::SemiBold, 1, Align::UpperLeft);
    U::Place(experience, 0, 0, 16, 10, 156, 22);
    experience->SetBestFit(9, 14);

    panel->object().Add<Ticker>()->Set(0.5f, [=] {
        // Until the player is registered the ring shows the level it was built with, 1, and the
        // experience line stays empty.
        if (!Game::S || !Game::S->registered) return;
        auto& s = *Game::S;
        bool top = s.level >= Data::MaxLevel;
        // Progress counts from the start of the current level, not from zero. If this level began
        // at 100 XP and the next begins at 250, then 130 XP gives 30 / 150, a ring one fifth full.
        // The max with 1 guards the division should two levels share a threshold.
        int64_t from = Data::XpForLevel(s.level), next = Data::XpForLevel(s.level + 1);
        Ui::SetRing(ring, top ? 1
                              : static_cast<float>(s.xp - from) /
                                    static_cast<float>(std::max<int64_t>(1, next - from)));
        level->SetText(std::to_string(s.level));
        const auto goal = Ideas::Newcomer() ? " до " + std::to_string(s.level + 1) + " ур." : "";
        experience->SetText(top ? "Максимальный уровень"
                                : Fmt::Num(s.xp - from) + " / " + Fmt::Num(next - from) + " XP" + goal);
        int64_t id = PhoneHooks::PlayerId();
        caption->SetText(id ? "Уровень · ID " + std::to_string(id) : "Уровень");
    });
}

void Phone::BuildAuctionWidget(float y) {
    auto panel = Glass(home, 28, "AuctionWidget");
    U::Place(panel, 0, 1, 222, -y, 188, 112);
    U::Pressable(panel, [] { I->OpenApp(AppId::Auction); }, WidgetPressed);
    U::Place(U::Sprite(panel, Art::AppIcon(AppId::Auction)), 0, 1, 16, -16, 26, 26);
    auto live = U::Img(panel, U::Hex("#EF4444"), 5, "Live");
    U::Place(live, 1, 1, -18, -24, 10, 10);
    live->object().Add<Pulse>();
    U::Place(Line(panel, "Аукцион", 13, U::Wt::Medium, 0.75f), 0, 1, 50, -16, 118, 26);
    auto count = Line(panel, "", 24, U::Wt::Bold, 1, Align::UpperLeft);
    U::Place(count, 0, 1, 16, -42, 156, 30);
    auto next = Line(panel, "", 12, U::Wt::Medium, 0.7f, Align::UpperLeft);
    U::Place(next, 0, 0, 16, 8, 156, 32);

    panel->object().Add<Ticker>()->Set(0.5f, [=] {
        if (!Game::S || !Game::S->registered) return;
        int32_t lots = Game::OpenLots();
        count->SetText(std::to_string(lots) + " " + Fmt::Plural(lots, "лот", "лота", "лотов"));
        // Zero or less once the moment has passed; the label then says "soon" and shows no timer.
        const double left = Game::S->nextLot - Game::Now();  // none comes while enough are running
        next->SetText((left > 0 ? "Новый через " + Fmt::Timer(left) : "Новый скоро") + "\nДень " +
                      std::to_string(Game::Day()));
        live->object().SetActive(lots > 0);
    });
}

// Pages

void Phone::BuildPages(float y) {
    // Transparent but touchable: a drag that begins between the icons must land on something.
    auto strip = U::Img(home, Clear, 0, "Pages");
    strip->SetTouchable(true);
    U::TopStrip(strip, y, 398);
    // Rounds up, so a partly filled page counts: 17 entries give (17 + 15) / 16 = 2 pages, 16 give
    // 1.
    int pages = static_cast<int>(HomeGrid.size() + PerPage - 1) / PerPage;

    // Places an object by its left edge and width and gives it the parent's full height: the
    // anchors span the parent from bottom to top and the height delta is 0.
    auto column = [](ObjectRef object, float x, float width) {
        object->rect.SetPivot({0, 1});
        object->rect.SetAnchors({0, 0}, {0, 1});
        object->rect.SetPosition({x, 0});
        object->rect.SetSizeDelta({width, 0});
        return object;
    };
    auto content = column(U::New("Content", strip), 0, PageWidth * static_cast<float>(pages));
    ObjectRef page;
    for (size_t i = 0; i < HomeGrid.size(); ++i) {
        size_t number = i / PerPage, slot = i % PerPage;
        // Slot 0 opens a page, so page is set before the first icon needs a parent.
        if (slot == 0)
            page = column(U::New("Page" + std::to_string(number), content),
                          PageWidth * static_cast<float>(number), PageWidth);
        // Columns fall at 64.25, 164.75, 265.25 and 365.75, the last as far from the right edge as
        // the first is from the left. Rows start at -14, -110, -206 and -302, and the fourth ends
        // with the strip: 302 + 96 = 398.
        float x = 64.25f + 100.5f * static_cast<float>(slot % Columns);
        float top = -14 - 96 * static_cast<float>(slot / Columns);
        // The grid mixes two kinds of entry. Zero and up is an AppId; a negative number is a
        // folder counted from -1, so -1 is folder 0 and -3 is folder 2.
        if (HomeGrid[i] >= 0)
            MakeIcon(page, static_cast<AppId>(HomeGrid[i]), x, top, true, false);
        else
            MakeFolder(page, Folders()[static_cast<size_t>(-HomeGrid[i] - 1)], x, top);
    }

    // Moves sideways only and without inertia: where the pages come to rest is left to PageSnap,
    // which gets the same content.
    auto scroll = strip->object().Add<ScrollView>();
    scroll->content = content;
    scroll->horizontal = true;
    scroll->vertical = false;
    scroll->inertia = false;
    auto snap = strip->object().Add<PageSnap>();
    snap->content = content;
    snap->pages = pages;
    snap->width = PageWidth;
    if (pages > 1) BuildDots(snap);
}

void Phone::BuildDots(Ref<PageSnap> snap) {
    auto row = U::Place(U::New("Dots", home), 0.5f, 0, 0, BottomSafe + 142, 80, 10);
    U::HL(row, 8, 0, 0, 0, 0, Align::MiddleCenter);
    std::vector<Ref<Image>> dots;
    for (int i = 0; i < snap->pages; ++i) {
        dots.push_back(U::Img(row, White, 4, "d"));
        U::LE(dots.back(), 8, 8);
    }
    // Nothing announces a page change, so the dots keep asking. They and the snap object both hang
    // under home and leave together in a rebuild.
    row->Add<Ticker>()->Set(0.1f, [=] {
        for (size_t i = 0; i < dots.size(); ++i)
            dots[i]->SetColor(U::A(White, static_cast<int>(i) == snap->Current() ? 0.95f : 0.35f));
    });
}

void Phone::BuildBottomRow() {
    // The lower edge is stacked by hand above BottomSafe: the dock takes 0 to 94, this pill 104 to
    // 134 and the page dots 142 to 152. Changing one height means moving what lies above it.
    auto search = Glass(home, 15, "Search");
    U::Place(search, 0.5f, 0, 0, BottomSafe + 104, 108, 30);
    auto row = U::Stretch(U::New("r", search));
    U::HL(row, 6, 0, 0, 0, 0, Align::MiddleCenter);
    U::LE(U::Sprite(row, Icons::Get(Ic::Search), U::A(White, 0.8f)), 13, 13);
    Line(row, "Поиск", 13, U::Wt::Medium, 0.8f, Align::MiddleCenter);
    U::Clickable(search, [] { I->OpenCenter(); });

    auto dock = Glass(home, 34, "Dock");
    U::BottomStrip(dock, BottomSafe, 94, 12, 12);
    // The dock is 430 - 24 = 406 wide, which makes four slots of 101.5 with the first centre at
    // 50.75. Another number of icons needs other numbers here.
    for (size_t i = 0; i < Dock.size(); ++i)
        MakeIcon(dock, Dock[i], 50.75f + 101.5f * static_cast<float>(i), 0, false, true);
    U::Place(U::Img(home, White, 3, "HomeBar"), 0.5f, 0, 0, 8, 134, 5);
}

void Phone::HomeVisible(bool visible) {
    // The snow and the wall effect are switched along with home, since hiding home alone would not
    // reach them. The wall effect runs only over wallpaper 0, and only when that one is an image.
    home->SetActive(visible);
    snowFx->SetActive(visible);
    wallFx->SetActive(visible && Game::WallIdx() == 0 && Art::IsImageWall(0));
}
