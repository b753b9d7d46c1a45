// The exchange: what the player holds, how the market stands, and all companies.
#include <algorithm>
#include <cmath>
#include <utility>

#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/StockUi.h"
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Shares.h"
#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/OfPlayer.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/LazyRows.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;

namespace StockUi {
namespace {

// OpenCompany() asks the app for this tab by number, so it has to follow the exchange if the tabs
// are ever moved.
constexpr int ExchangeTab = 5;
constexpr float RowHeight = 66;

// The values double as segment numbers in Quotes(), so their order must match the labels there:
// Own is 3, the same as "Мои".
enum Sorting : int { Largest, Rising, Falling, Own, Paying };
struct View {
    int sorting = Largest;
    int64_t open = 0;  // the company whose page the next build opens
};
// This is kept outside the page, so the chosen sorting survives a rebuild and OpenCompany() can
// leave a number for Tab() to find.
Game::OfPlayer<View> chosen;

using List = Net::Reply<NStocksRes>;
using Rows = std::vector<const NCompany*>;

int64_t WorthOf(int64_t shares, int64_t price) { return Game::Shares::Worth(shares, price); }

void Open(const Ui& ui, const NCompany& company) {
    // The page is built later, so it takes the number of the company and no reference to it; the
    // ticker is needed just for the title.
    ui.Push(Strings::Literal(company.ticker), [id = company.id](Ui& page) { CompanyPage(page, id); });
}

// A page cannot open another one while it is being built.
void OpenChosen(const Ui& ui) {
    // Zero means nothing was asked for. Tab() calls this on a timer, so it has to be harmless to
    // call again.
    if (chosen->open < 1) return;
    // The number is taken and cleared in one step, so the next tick finds 0 and does not push the
    // same page twice.
    ui.Push("Компания", [id = std::exchange(chosen->open, 0)](Ui& page) { CompanyPage(page, id); });
}

// The player's shares ---------------------------------------------------------------------------------------

void Portfolio(Ui& ui, const std::vector<NCompany>& all) {
    int64_t worth = 0, before = 0, held = 0;
    for (auto& company : all) {
        // The comparison adds 1 or 0, so this counts companies and not shares.
        held += company.mine > 0;
        worth += WorthOf(company.mine, company.price);
        // A company without an opening price for the day is taken at today's price and adds
        // nothing to the gain. Ten shares at 120 that opened at 100 are worth 1200 against 1000, a
        // gain of 200; with an opening price of 0 both sums are 1200.
        before += WorthOf(company.mine, company.open < 1 ? company.price : company.open);
    }
    Ui hero = ui.In(ui.Hero(U::Hex("#065F46"), U::Hex("#03140F"), 18));
    hero.W("МОЙ ПОРТФЕЛЬ", 11, U::Wt::Bold, White.WithAlpha(0.6f));
    hero.Big(Fmt::Rub(worth), 28, White);
    hero.W(std::to_string(held) + " " + Fmt::Plural(held, "компания", "компании", "компаний") +
               " · на бирже " + std::to_string(all.size()),
           13, U::Wt::Medium, White.WithAlpha(0.75f));
    // Without holdings of any worth there is no daily change to speak of, so the line is left out.
    if (worth < 1) return;
    const int64_t gain = worth - before;
    // The sign is written by hand, with a true minus, and the number after it is therefore taken
    // without one.
    hero.W((gain < 0 ? "−" : "+") + Fmt::Short(std::abs(gain)) + " за сутки", 13, U::Wt::SemiBold,
           gain < 0 ? Down : Up);
}

// The market ------------------------------------------------------------------------------------------------

struct TileText {
    std::string label, value, sub;
    Color color;
};

void Tile(Ui& grid, const TileText& text, const NCompany* company) {
    Ui tile = grid.In(grid.Card(12, 2));
    tile.W(Strings::Upper(text.label), 10, U::Wt::SemiBold, tile.T.sub);
    Ellipsis::Line(tile.Root, text.value, 17, text.color, U::Wt::Bold);
    Ellipsis::Line(tile.Root, text.sub, 11, tile.T.sub, U::Wt::Regular);
    // A tile without a company, such as the index, is plain text and cannot be pressed.
    if (!company) return;
    // The tile keeps a small NCompany with the number and the ticker, the two fields Open() reads.
    // If Open() comes to need more, it has to be copied here and in Quote() too.
    U::Pressable(
        tile.Root,
        [grid, shown = NCompany{.id = company->id, .ticker = company->ticker}] { Open(grid, shown); }, 0.97f);
}

// The index is the average change weighted by capitalisation. Caps of 300 and 100 with changes of
// +0.10 and −0.10 give (30 − 10) / 400 = 0.05, shown as 5%. With a total below 1 it is 0, which
// avoids dividing by zero.
void Index(Ui& grid, const std::vector<NCompany>& all) {
    double total = 0, moved = 0;
    for (auto& company : all) {
        total += static_cast<double>(company.cap);
        moved += static_cast<double>(Change(company)) * static_cast<double>(company.cap);
    }
    const double index = total >= 1 ? moved / total : 0;
    Tile(grid,
         {"Индекс биржи", (index >= 0 ? "+" : "") + Fmt::Dec(index * 100) + "%",
          std::to_string(all.size()) + " " +
              Fmt::Plural(static_cast<int64_t>(all.size()), "компания", "компании", "компаний") + " · кап. " +
              Fmt::Short(static_cast<int64_t>(total)),
          index >= 0 ? Up : Down},
         nullptr);
}

void Leader(Ui& grid, const std::string& label, const NCompany& company) {
    Tile(grid,
         {label, Strings::Literal(company.ticker) + "  " + ChangeText(company),
          Strings::Literal(company.name), ChangeColor(company)},
         &company);
}

// The list must not be empty: the leaders are found by dereferencing max_element and min_element,
// which for an empty list would be its end. Tab() checks this before the call.
void Overview(Ui& ui, const std::vector<NCompany>& all) {
    Ui grid = ui.In(ui.Grid(2, 76));
    Index(grid, all);
    // On a tie the first company in the list wins. With a single company, or with equal changes
    // throughout, the same one leads both the rise and the fall.
    Leader(grid, "Лидер роста", *std::ranges::max_element(all, {}, Change));
    Leader(grid, "Лидер падения", *std::ranges::min_element(all, {}, Change));
    const auto& payer = *std::ranges::max_element(all, {}, &NCompany::divPct);
    const auto& dearest = *std::ranges::max_element(all, {}, &NCompany::cap);
    // The payer has the highest dividend of all, so if even that is 0 nobody pays, and the last
    // tile goes to the largest capitalisation instead.
    if (payer.divPct > 0)
        Tile(grid,
             {"Дивидендная звезда", Strings::Literal(payer.ticker) + "  " + Policy(payer),
              "делится прибылью с акционерами", Gold},
             &payer);
    else
        Tile(grid,
             {"Самая дорогая", Strings::Literal(dearest.ticker), "капитализация " + Fmt::Short(dearest.cap),
              Gold},
             &dearest);
}

// Listing one's own -----------------------------------------------------------------------------------------

void Invitation(Ui& ui) {
    const auto& state = *Game::S;
    // Only the legal form is tested here, for the text and for the tap. The level is merely
    // mentioned to those without it, and is checked in Send() when the listing is sent.
    const bool may = state.bizForm >= Game::LimitedCompany;
    Ui card = ui.In(ui.Card(14, 6, U::Hex("#0F2A22")));
    Ui row = card.In(card.Row(44, 12));
    row.IconBadge(Ic::Chart, Up, 40, {.solid = true});
    row.TwoLine("Вывести компанию на биржу",
                may ? Strings::Literal(state.bizName) + " · IPO"
                    : "С " + std::to_string(Game::Shares::ListingLevel) + " уровня · нужно ООО (Zezodezi)",
                15);
    U::Pressable(
        card.Root,
        [ui, may] {
            if (!may) return Phone::I->Toast("Выйти на биржу может только ООО", true);
            Hooks::Snapshot();  // the server judges by what it knows of the company
            ui.Push("IPO", ListingPage);
        },
        0.98f);
}

// All companies ---------------------------------------------------------------------------------------------

Rows Sorted(const std::vector<NCompany>& all) {
    const int sorting = chosen->sorting;
    // The rows point into the list that was passed in, so whoever keeps them must keep that list
    // as well.
    Rows rows;
    for (auto& company : all)
        if ((sorting != Own || company.mine > 0) && (sorting != Paying || company.divPct > 0))
            rows.push_back(&company);
    // The largest key comes first, whatever the sorting. Falling turns the sign round for that
    // reason: a change of −0.08 becomes 0.08 and stands before −0.02. Equal keys keep the order of
    // the list.
    std::ranges::stable_sort(rows, std::greater(), [=](const NCompany* company) -> double {
        switch (sorting) {
            case Rising:
                return static_cast<double>(Change(*company));
            case Falling:
                return static_cast<double>(-Change(*company));
            case Own:
                return static_cast<double>(WorthOf(company->mine, company->price));
            case Paying:
                return static_cast<double>(company->divPct);
            default:
                return static_cast<double>(company->cap);
        }
    });
    return rows;
}

std::string Facts(const NCompany& company) {
    auto facts = Strings::Literal(company.ticker) + " · кап. " + Fmt::Short(company.cap);
    // One's own holding takes the place of the dividends, so for a company that is both held and
    // paying just the holding is named.
    if (company.mine > 0) return facts + " · у вас " + Fmt::Num(company.mine) + " шт.";
    return company.divPct > 0 ? facts + " · дивиденды " + Policy(company) + " прибыли" : facts;
}

// How far the price moved: a fifth of it fills the bar.
void Movement(Ui& column, const NCompany& company) {
    constexpr float least = 6, most = 120, full = 0.2f;
    auto place = U::New("Move", column.Root);
    U::LE(place, 3);
    auto bar = U::Img(place, U::A(Change(company) >= 0 ? Up : Down, 0.9f), 1.5f, "Bar");
    // The bar runs from 6 to 120 wide. A move of 5% is a quarter of the full 20%, so it gets 6 +
    // 114 × 0.25 = 34.5; from 20% up it stays at 120, and with no change 6 are left so that it can
    // still be seen.
    U::Place(bar, 0, 0.5f, 0, 0, least + (most - least) * std::min(std::abs(Change(company)) / full, 1.0f),
             3);
}

// What has room beside what stands at the right edge
void Pair(Ui& column, const Ref<Text>& line, const std::string& right, int size, Color color) {
    // The text on the right joins the row that line already sits in, so the line must have been
    // given a row of its own, as Quote() does.
    Ui row = column.In(line->object().Parent());
    // A width of 0 with a flexible share lets the left text take what the right one leaves,
    // however long the name is. The right text gets no flexible share and stays unwrapped.
    U::LE(line, {.w = 0, .flexW = 1, .minW = 0});
    auto text = row.W(right, size, U::Wt::SemiBold, color, Align::MiddleRight);
    text->SetWrap(false);
    U::LE(text, {.flexW = 0});
}

// Here ui is the list row being filled, while page is the tab that a tap opens the company from.
void Quote(Ui& ui, const Ui& page, const NCompany& company, bool first) {
    // The line is drawn at the top of a row, so the first goes without. It is taken out of the
    // layout, where it would otherwise count as one more child of the row.
    if (!first) U::NoLayout(U::TopStrip(U::Img(ui.Root, ui.T.sep, 0, "Sep"), 0, 1));
    Ui row = ui.In(ui.Row(RowHeight, 12));
    Badge(row, company, 42);
    Ui lines = row.In(row.Group(2));
    U::LE(lines.Root, {.w = 0, .flexW = 1, .minW = 0});
    Pair(lines,
         Ellipsis::Line(lines.Row(20, 8), Strings::Literal(company.name), 15, ui.T.text, U::Wt::SemiBold),
         Fmt::Rub(company.price), 15, ui.T.text);
    auto facts = U::TxtW(lines.Row(16, 8), Facts(company), 12, company.mine > 0 ? Gold : ui.T.sub,
                         Align::MiddleLeft, U::Wt::Regular);
    facts->SetWrap(false);
    // The row has a fixed height, so long facts are set smaller, down to 9, instead of wrapping.
    facts->SetBestFit(9, 12);
    Pair(lines, facts, ChangeText(company), 12, ChangeColor(company));
    Movement(lines, company);
    U::Clickable(row.Root,
                 [page, shown = NCompany{.id = company.id, .ticker = company.ticker}] { Open(page, shown); });
}

void Quotes(Ui& ui, const List& list) {
    ui.Section("Котировки");
    if (list->list.empty())
        return ui.Empty(Ic::Chart, "Биржа пуста",
                        "Ни одна компания ещё не вышла на IPO. Станьте первой — нужны ООО и " +
                            std::to_string(Game::Shares::ListingLevel) + " уровень.");
    ui.Segments({"Крупные", "Рост", "Падение", "Мои", "Дивиденды"}, chosen->sorting,
                [refresh = ui.Refresh](int picked) {
                    // The choice must be stored before the refresh, since the rebuild reads it to
                    // sort the rows.
                    chosen->sorting = picked;
                    refresh();
                });
    auto rows = std::make_shared<Rows>(Sorted(list->list));
    // The market is known not to be empty by now, so only the two sortings that also filter, Own
    // and Paying, can end up here; the message tells them apart.
    if (rows->empty()) {
        ui.Sub(chosen->sorting == Own ? "У вас пока нет акций — купите долю в любой компании из списка."
                                      : "Ни одна компания пока не платит дивиденды.",
               12);
        return;
    }
    Ui card = ui.In(ui.List().Root());
    // The callback holds the reply as well as the rows. The rows are bare pointers into it and
    // would dangle if a newer reply replaced it while the list is on screen.
    LazyRows::Create(card, rows->size(), RowHeight, 0,
                     [list, rows, ui](Ui& row, size_t i) { Quote(row, ui, *(*rows)[i], i == 0); });
    ui.Sub("Цена — последняя сделка. Изменение — за сутки. Биржа берёт 1% с продавца.", 11);
}

}  // namespace

void Tab(Ui& ui) {
    // This stands before the checks below, so a company that was asked for opens even if the list
    // has not arrived yet.
    if (chosen->open > 0) ui.Live([ui] { OpenChosen(ui); }, 0.05f);
    if (NetUi::Offline(ui)) return;
    const auto list = stocks.Await(ui);
    if (!list) return;
    Portfolio(ui, list->list);
    if (!list->list.empty()) Overview(ui, list->list);
    // Owning or having founded one listed company is enough to hide the invitation. On an empty
    // exchange none_of is true, so it is shown there.
    if (std::ranges::none_of(list->list,
                             [](auto& company) { return Me(company.owner) || Me(company.founder); }))
        Invitation(ui);
    Quotes(ui, list);
}

void OpenCompany(int64_t company) {
    // The number has to be stored before the app is opened, because Tab() looks for it while it is
    // being built.
    chosen->open = company;
    Phone::I->OpenApp(AppId::Biz, ExchangeTab);
}

}  // namespace StockUi
