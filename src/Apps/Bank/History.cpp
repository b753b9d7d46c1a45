// The history of the player's money: the lines of the ledger, one line with what it means, and what the money
// went on.
#include <algorithm>
#include <cmath>

#include "Apps/Bank/BankApp.h"
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Ledger.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/DataRules.h"
#include "Game/Time/GameClock.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

using App = BankApp;

// The values are also the places of the segments on the history page: 0 all, 1 income, 2 outgoing.
// Reorder one and the other must follow.
enum Filter { All, Income, Outgoing };
struct Choice {
    int filter = All;
};
// Kept outside the page, so the choice survives when the page is built anew. Passes, the rows and
// the empty texts all read it.
Game::OfPlayer<Choice> choice;

// The most rows on the full page. The sum above them is not held to it.
constexpr size_t Shown = 60;

// An operation of exactly 0 is neither income nor spending and passes under All alone.
bool Passes(const Txn& txn) {
    return choice->filter == All || (choice->filter == Income ? txn.amount > 0 : txn.amount < 0);
}

std::string When(const Txn& txn) { return Fmt::Ago(Game::Now() - txn.time); }
Color AmountColor(const Txn& txn) { return txn.amount >= 1 ? App::Plus : White; }

// Days count from 1: 2.4 days after the start is day 3. A time before the start would give 0 or
// less and is lifted to 1.
int64_t GameDay(double time) {
    const double days = (time - Game::S->startTime) / Data::DaySec;
    return std::max<int64_t>(1, static_cast<int64_t>(days) + 1);
}

}  // namespace

// Serves both the first page, with a few rows and no filter, and the history page, with the
// player's filter. Rows are taken from the front of the ledger.
void BankApp::HistoryRows(Ui& ui, size_t max, bool filtered) {
    if (Game::S->txns.empty()) {
        ui.Sub("Операций пока нет — здесь появятся пополнения и покупки.");
        return;
    }
    List<Txn> rows;
    for (auto& txn : Game::S->txns) {
        // max limits the rows that passed, not those looked at, so a filtered page goes on through
        // the ledger until it is full.
        if (rows.size() == max) break;
        if (!filtered || Passes(*txn)) rows.push_back(txn);
    }
    // The ledger is not empty here, so with max above 0 it was the filter that left nothing. Two
    // texts are therefore enough.
    if (rows.empty()) {
        ui.Sub(choice->filter == Income ? "Поступлений среди последних операций нет."
                                        : "Списаний среди последних операций нет.");
        return;
    }
    for (auto& txn : rows) {
        // The line under a row is left out for the last one. Pointers are compared, so two
        // operations with equal contents are still told apart.
        auto row = Row(ui, {.lead = IconLead(TxnIcon(*txn), TxnColor(*txn)),
                            .title = Strings::Literal(txn->title),
                            .sub = (txn->cash ? "Наличные · " : "Счёт · ") + When(*txn),
                            .right = Fmt::RubSigned(txn->amount),
                            .rightColor = AmountColor(*txn),
                            .tap = [txn] { TxnSheet(txn); },
                            .sep = txn != rows.back()});
        // Named by time in thousandths, so 12.345 becomes Txn12345. The place in the list would
        // not do, as it changes when the ledger does.
        row->SetName("Txn" + std::to_string(std::llround(txn->time * 1000)));  // the page keeps its place
    }
}

void BankApp::HistoryPage(Ui& ui) {
    // The choice has to be stored before the refresh, because the rebuilt page reads it.
    ui.Segments({"Все", "Доходы", "Расходы"}, choice->filter, [refresh = ui.Refresh](int picked) {
        choice->filter = picked;
        refresh();
    });
    if (choice->filter != All) {
        int64_t sum = 0;
        // Adds up the whole ledger, so with more than 60 matching operations the sum covers more
        // than the rows below. Spending is negative: -300 and -200 make -500, shown as 500.
        for (auto& txn : Game::S->txns)
            if (Passes(*txn)) sum += txn->amount;
        ui.Sub((choice->filter == Income ? "Поступило" : "Потрачено") +
                   std::string(" за последние операции: ") + Fmt::Rub(std::abs(sum)),
               12);
    }
    Ui list = Widget(ui);
    HistoryRows(list, Shown, true);
}

void BankApp::TxnSheet(const std::shared_ptr<Txn>& txn) {
    auto build = [txn](Ui& ui) {
        // Strings::Literal is applied for the screen; the copying button below takes the title as
        // it is stored.
        const auto title = Strings::Literal(txn->title);
        Ui head = ui.In(ui.Card(18, 6, ui.T.card));
        PlaceLead(head.Row(44), 44, IconLead(TxnIcon(*txn), TxnColor(*txn)));
        head.W(Fmt::RubSigned(txn->amount), 30, U::Wt::Bold, AmountColor(*txn));
        head.W(title, 16, U::Wt::SemiBold, White);

        auto list = ui.List();
        list.Item(Ic::Tag, TxnColor(*txn), "Категория", "", Category(*txn), {});
        list.Item(Ic::History, U::Hex("#60A5FA"), "Когда", "",
                  When(*txn) + " · игровой день " + std::to_string(GameDay(txn->time)), {});
        list.Item(txn->cash ? Ic::Cash : Ic::Card, U::Hex("#22C55E"), txn->amount > 0 ? "Куда" : "Откуда", "",
                  txn->cash ? "Наличные" : "Счёт в Zorozozo", {});
        // With nothing to explain the whole section is left out, heading included.
        if (auto why = Explain(*txn); !why.empty()) {
            ui.Section("Что это");
            ui.Sub(why);
        }
        ui.Button("Скопировать описание",
                  [txn] {
                      Device::SetClipboard(txn->title + " · " + Fmt::RubSigned(txn->amount));
                      Phone::I->Toast("Скопировано");
                  },
                  Btn::Glass, {.icon = Ic::Doc, .h = 42});
    };
    Phone::I->Sheet("Операция", build, &th());
}

// What the money went on

namespace {

using Categories = std::vector<Game::Spending>;

void Summary(Ui& card, int64_t total) {
    Ui row = card.In(card.Row(50, 8));
    Ui texts = row.In(row.Group(2));
    // Zero width with flexW 1 gives the texts whatever the chart's fixed 120 leaves.
    U::LE(texts.Root, {.w = 0, .flexW = 1, .minW = 0});
    texts.W(App::hide() ? "•••••" : Fmt::Rub(total), 24, U::Wt::Bold, White);
    texts.W("за последние операции", 12, U::Wt::Regular, App::T2);

    auto chart = U::New("Chart", row.Root);
    U::LE(chart, {.h = 50, .w = 120, .flexW = 0});
    U::VL(chart);
    // The bars are income, while the figure beside them is spending.
    row.In(chart).MiniBars(Game::IncomeHistory(12), App::Acc(), 44);
}

// Widths are shared out by weight: 3 000 of 4 000 weighs 75. Parts come in the order of the list,
// which Spending sorts after this call.
void StackedBar(Ui& card, const Categories& spent, int64_t total) {
    auto bar = card.Row(10, 3);
    auto part = [&](Color color, float share) {
        // Even the smallest part is seen
        U::LE(U::Img(bar, color, 4, "Part"), {.h = 10, .w = 5, .flexW = share, .minW = 5});
    };
    // Without spending one pale part fills the bar. The division by total below is then not
    // reached, so a total of 0 does no harm.
    if (spent.empty()) part(White.WithAlpha(0.08f), 1);
    for (auto& category : spent)
        part(category.color, static_cast<float>(category.sum) / static_cast<float>(total) * 100);
}

void CategoryLine(Ui& card, const Game::Spending& category, int64_t total) {
    Ui row = card.In(card.Row(24));
    U::LE(U::Img(row.Root, category.color, 5, "Dot"), {.h = 10, .w = 10, .flexW = 0});
    U::LE(row.W(category.name, 14, U::Wt::Regular, White.WithAlpha(0.85f), Align::MiddleLeft),
          {.w = 0, .flexW = 1, .minW = 0});
    // Fixed widths keep percentages and sums in straight columns from line to line, and the name
    // takes the rest.
    auto right = [&](const std::string& s, int size, Color c, U::Wt w, float width) {
        auto text = row.W(s, size, w, c, Align::MiddleRight);
        text->SetWrap(false);
        U::LE(text, {.w = width, .flexW = 0});
    };
    // Rounded line by line, so three equal categories read 33% each and make 99. Hiding covers the
    // sum but leaves the percentage.
    const float share = static_cast<float>(category.sum) * 100 / static_cast<float>(total);
    right(std::to_string(std::lrint(share)) + "%", 12, App::T2, U::Wt::Medium, 42);
    right(App::hide() ? "•••" : Fmt::Rub(category.sum), 14, White, U::Wt::SemiBold, 120);
}

}  // namespace

void BankApp::Spending(Ui& ui) {
    constexpr size_t lines = 4;
    Categories spent;
    int64_t total = 0;
    for (auto& category : Game::SpendingByCategory()) {
        if (category.sum > 0) spent.push_back(category);
        total += category.sum;
    }
    Ui card = Widget(ui, {.spacing = 10, .name = "Spending"});
    Head(card, "Расходы");
    Summary(card, total);
    StackedBar(card, spent, total);
    // Equal sums keep their former order, so lines do not change places between two builds of the
    // same data.
    std::ranges::stable_sort(spent, std::greater(), &Game::Spending::sum);
    // At most four lines, though bar and total cover everything: with sums of 50, 20, 15, 10 and 5
    // the lines add up to 95%.
    for (size_t i = 0; i < std::min(spent.size(), lines); i++) CategoryLine(card, spent[i], total);
}
