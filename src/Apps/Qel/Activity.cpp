/*
 * Shows a log of what players did, both as a page for everyone and as a sheet for one player. The
 * kind and the query go to the server as part of the route, so changing them drops the answer and
 * loads anew. The filter for passive income and the search within the records work on the rows
 * already loaded and need only a rebuild. Rows are drawn in portions, and once all that pass the
 * filter are visible, older ones can be fetched and appended to the same answer. Page and sheet
 * share the filter but keep separate answers.
 */
#include "Apps/Qel/Activity.h"

#include <algorithm>
#include <optional>

#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OpenSheet.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/SearchFor.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/Answer.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

using Log = Answer<NActivityRes>;
// An answer is kept for an hour, since asking again would throw away the older rows that LoadMore
// has added to it. Whoever wants new data calls Forget.
constexpr AnswerOptions Once{.every = 3600, .refusal = Refused};
// Two answers, so that opening a player's sheet does not replace what the page behind it has
// loaded. Their addresses are empty because the route is passed on each wait.
Log log{"", Once}, ofPlayer{"", Once};

constexpr int Step = 100;

struct Kind {
    const char *label, *key;
    Ic icon = Ic::Info;
    Color color = Brass;
};
// The position in this table is what State and the sheet remember as the chosen kind, and the key
// is what the server receives. The first entry has an empty key and stands for no restriction.
const Kind kinds[] = {
    {"Все", ""},
    {"Игра", "game", Ic::Wallet, Signal::Blue},
    {"Прочие доходы", "other"},
    {"Переводы", "money", Ic::Swap, Signal::Green},
    {"ReruDuvo", "market", Ic::Tag, Azure},
    {"Аккаунт", "account", Ic::User, Au2},
    {"VIP", "vip", Ic::Star, VipGold},
    {"Клубы", "club", Ic::Users, Amber},
    {"Нотариус", "notary", Ic::Signature, Brass},
    {"Номера", "plates"},
    {"Аукцион", "auction"},
    {"Война", "war"},
    {"Кошелёк", "wallet"},
};
// The position of "other" in the table above; it has to move along if entries are inserted before
// it. LookOf falls back to it, and choosing it brings up the summary.
constexpr int32_t OtherKind = 2;

struct State {
    std::string query = {};
    int32_t kind = 0;
};
Game::OfPlayer<State> page;
Game::OfPlayer<ActivityFilter> filter;  // the page and the sheets share it

const Kind& LookOf(const std::string& key) {
    const auto* kind = std::ranges::find_if(kinds, [&](auto& kind) { return key == kind.key; });
    // An empty key would match the first entry, which is a choice and not a kind of record, so it
    // is treated like an unknown one.
    return kind == std::end(kinds) || key.empty() ? kinds[OtherKind] : *kind;
}

bool IsPassive(const std::string& text) {
    // Compared with the beginning of the text, exact to the letter. The closing space and colon
    // matter: "Рейс 12" counts as passive, "Рейсы" does not.
    constexpr std::string_view begins[] = {"Таксопарк",
                                           "ZuzovIZ",
                                           "Доход линий",
                                           "Рейс ",
                                           "Аренда:",
                                           "Аренда (частично)",
                                           "Аренда недвижимости",
                                           "Проценты по вкладу",
                                           "Проценты по копилке",
                                           "Капитализация вклада"};
    return std::ranges::any_of(begins, [&](auto part) { return text.starts_with(part); });
}

// Filters -------------------------------------------------------------------------------------------------

void KindChips(Ui& ui, int32_t selected, const std::function<void(int32_t)>& pick) {
    Ui row = ui.In(ui.Flow());
    for (int32_t i = 0; i < static_cast<int32_t>(std::size(kinds)); i++)
        PickChip(row, kinds[i].label, 13, i == selected, [=] { pick(i); });
}

void FilterControls(Ui& ui, const Action& again) {
    const bool on = filter->hidePassive;
    Ui row = ui.In(ui.Flow());
    PickChip(row, "Без пассивного дохода", 13, on, [=] {
        // This sets the opposite of what was drawn, and the rebuild that follows gives the chip
        // its new state.
        filter->hidePassive = !on;
        again();
    });
    auto field = ui.Input("Найти в записях: машина, ник, сумма", filter->find,
                          [](auto& text) { filter->find = text; }, {.limit = 40, .icon = Ic::Search});
    // Typing merely stores the text; the list is drawn again when the player leaves the field, not
    // at every letter.
    field->onEndEdit = [=](auto& text) {
        filter->find = text;
        again();
    };
}

// The list ------------------------------------------------------------------------------------------------

using Kept = std::vector<const NActivityRow*>;

// The result points into d.rows and copies nothing, so it is valid only as long as that answer
// lives and its rows do not move.
Kept KeptOf(const NActivityRes& d) {
    Kept kept;
    for (auto& row : d.rows)
        if (filter->Keeps(row)) kept.push_back(&row);
    return kept;
}

void Summary(Ui& ui, const Kept& rows) {
    // Refunds are counted in the income and also shown apart as a share of it. With +500 "Возврат
    // ставки", +1 000 and −300 the card shows 1 500 received, 500 of it returned, and 300 spent.
    int64_t got = 0, back = 0, spent = 0;
    for (auto* row : rows) {
        (row->amount > 0 ? got : spent) += std::abs(row->amount);
        // The first letter is left out so that both "Возврат" and "возврат" are found.
        if (row->amount > 0 && Strings::Contains(row->text, "озврат")) back += row->amount;
    }
    Ui card = ui.In(ui.Card(14, 4));
    card.KV("Получено", "+" + Fmt::Rub(got), Signal::Green);
    if (back > 0) card.KV("в том числе возвраты ставок и платежей", "+" + Fmt::Rub(back));
    card.KV("Потрачено", "−" + Fmt::Rub(spent), Signal::Red);
    ui.Sub(
        "«Прочие доходы» — операции с деньгами на телефоне без пассивного дохода (таксопарк, аренда машин и "
        "недвижимости, линии и рейсы, проценты по вкладам, выручка бизнесов, дивиденды) и без переводов между "
        "своими счётом, наличными, накопительным счётом и вкладами. Суммы — по загруженным строкам.",
        11);
}

void Row(ListUi& list, const NActivityRow& row, bool showNick) {
    const auto& look = LookOf(row.kind);
    const int64_t size = std::abs(row.amount);
    // A large sum is marked and painted red whichever way the money went; smaller ones are green
    // for income and red for spending. An amount of 0 shows no sum at all.
    const bool large = size >= LargeSum;
    const auto clock = row.time > 0 ? MskAt(row.time, "HH:mm") : "";
    const auto text = Literal(row.text);
    list.Item(look.icon, look.color,
              showNick ? Literal(row.nick) + " (ID " + std::to_string(row.player) + ") · " + text : text,
              clock + (large ? " · ⚠ крупная сумма" : ""),
              row.amount == 0 ? "" : (row.amount > 0 ? "+" : "−") + Fmt::Short(size),
              showNick ? Action([player = row.player] { PlayerCard(std::to_string(player)); }) : Action(),
              large || row.amount < 0 ? MaybeColor(Signal::Red)
              : row.amount > 0        ? MaybeColor(Signal::Green)
                                      : MaybeColor());
}

// Page and sheet each have a key of their own, so showing more rows in one does not lengthen the
// other.
const char* PageKey(bool showNick) { return showNick ? "qel.act" : "qel.actp"; }

void List(Ui& ui, const NActivityRes& d, bool showNick, bool other) {
    // Nothing found so far, but the server has older records left to look through. The notice
    // tells how far back the search has come, and Loaded adds the button that continues it.
    if (d.rows.empty() && d.more)
        return ui.Empty(Ic::Search, "Пока не нашлось", "Просмотрены записи до " + Msk(d.nextAt, true) + ".");
    if (d.rows.empty())
        return ui.Empty(
            Ic::History, "Пусто",
            "Действий не найдено. Операции с телефона приходят раз в 20 секунд, пока игрок в сети.");
    const auto kept = KeptOf(d);
    // Here rows were loaded but the filter hides them all, so the advice is to loosen the filter
    // rather than that nothing happened.
    if (kept.empty())
        return ui.Empty(Ic::Search, "Всё скрыто фильтром",
                        "Загружено записей: " + std::to_string(d.rows.size()) +
                            ". Снимите «Без пассивного дохода» или очистите поиск.");
    const auto hidden = d.rows.size() - kept.size();
    const auto count = static_cast<int64_t>(kept.size());
    ui.Sub("Показано: " + std::to_string(count) + " " + Fmt::Plural(count, "запись", "записи", "записей") +
               (hidden ? " (скрыто фильтром: " + std::to_string(hidden) + ")" : "") +
               (d.total >= 1 ? " из " + Fmt::Num(d.total) + " в журнале" +
                                   (d.since >= 1 ? " (с " + Msk(d.since) + ")" : "")
                             : "") +
               " · время московское. «Игра» — все операции с деньгами на телефоне игрока.",
           11);
    if (other) Summary(ui, kept);
    // Never more than there are: with 230 rows kept and a page size of 300, 230 are drawn.
    const int all = static_cast<int>(kept.size()),
              shown = std::min(all, Widgets::PageSize(PageKey(showNick), Step));
    // A new list is begun under a new caption whenever the date differs from the row before. That
    // gives one block per day only if the rows come sorted by time. Rows without a time are put
    // under a dash.
    std::optional<ListUi> list;
    std::string day;
    for (int i = 0; i < shown; i++) {
        const auto& row = *kept[static_cast<size_t>(i)];
        const auto date = row.time > 0 ? MskAt(row.time, "dd.MM") : "—";
        if (!list || date != day) {
            ui.Caption(date);
            list.emplace(ui.List());
            day = date;
        }
        Row(*list, row, showNick);
    }
    Widgets::MoreButton(ui, PageKey(showNick), shown, all, Step);
}

// The next ones from the server. A second tap, or another answer meanwhile, adds nothing twice.
void LoadMore(Log& from, const std::string& route) {
    // Without an answer, or when the server has said there is no more, there is nothing to
    // continue from.
    const auto held = from.Last();
    if (!held || !held->more) return;
    // Remembered as the place where this request continues. The answer is accepted only if the
    // held one still ends there.
    const int64_t next = held->next;
    Net::Get<NActivityRes>(route + "&before=" + std::to_string(next),
                           [&from, route, next, same = Game::SameRecord()](auto reply) {
                               if (!same) return;
                               if (!reply->ok) return Phone::I->Toast(Literal(reply->error), true);
                               const auto held = from.Last();
                               // Suppose two taps both ask for what lies before 700. The first
                               // answer moves next on to 200, so the second no longer matches and
                               // its rows are not added again.
                               if (!held || held->next != next) return;
                               // The held answer is copied and the copy is lengthened, because a
                               // page may still hold pointers to the old rows. The total and the
                               // start date stay those of the first answer.
                               auto longer = std::make_shared<NActivityRes>(*held);
                               longer->rows.insert(longer->rows.end(), reply->rows.begin(),
                                                   reply->rows.end());
                               longer->more = reply->more;
                               longer->next = reply->next;
                               longer->nextAt = reply->nextAt;
                               // Stored under the route it was asked for, as Await compares by
                               // route. The reference to the answer stays valid because both of
                               // them live as long as the program.
                               from.Take(route, longer);
                           });
}

void Loaded(Ui& ui, Log& from, const std::string& route, bool showNick, bool other) {
    const auto d = from.Await(ui, route);
    if (!d) return;
    List(ui, *d, showNick, other);
    // The server is asked for more only when every loaded row that passes the filter is visible.
    // With 500 loaded and 230 kept, the button comes at a page size of 300. If the filter hides
    // everything, it is there at once.
    const bool allShown = Widgets::PageSize(PageKey(showNick), Step) >= static_cast<int>(KeptOf(*d).size());
    if (d->more && allShown)
        ui.Button(d->rows.empty() ? "Искать дальше" : "Загрузить ещё 500",
                  [&from, route] { LoadMore(from, route); }, Btn::Glass,
                  {.icon = Ic::ChevronD, .h = 40, .textSize = 14});
}

}  // namespace

bool ActivityFilter::Keeps(const NActivityRow& row) const {
    // Tested first, so a passive record stays hidden even if it matches the search.
    if (hidePassive && IsPassive(row.text)) return false;
    const SearchFor wanted(find);
    // The player's id must match as a whole, while text and nick go through SearchFor.
    if (wanted.In(row.text) || wanted.In(row.nick) || std::to_string(row.player) == Strings::Trim(find))
        return true;
    // Spaces of both kinds are removed so that a sum can be typed as it is displayed. "12 500"
    // becomes "12500" and finds that amount, but also 112500, as a part is enough. The sign is
    // ignored.
    auto digits = Strings::Replace(Strings::Replace(Strings::Trim(find), " ", ""), Fmt::NB, "");
    return Strings::Contains(std::to_string(std::abs(row.amount)), digits);
}

std::string ActivityRoute(const std::string& query, const std::string& kind) {
    constexpr size_t longestId = 8;
    auto q = Strings::Trim(query);
    // The prefix is tested in lower case but cut from the original, whose case the search text
    // keeps. "ID 512" becomes "512" and then counts as an id.
    if (Strings::Lower(q).starts_with("id ")) q = Strings::Trim(q.substr(3));
    // Up to eight digits and nothing else is taken as a player's id; anything else is searched for
    // as text. So "512" gives player=512 with an empty q, while "512a" gives player=0 and q=512a.
    const bool id = !q.empty() && q.size() <= longestId &&
                    std::ranges::all_of(q, [](char c) { return c >= '0' && c <= '9'; });
    return "/api/qel/admin/activity?player=" + (id ? q : "0") + "&kind=" + kind +
           "&q=" + (id ? "" : Http::Escape(q)) + "&take=500";
}

void ForgetActivity() { log.Forget(); }

void Activity(Ui& ui) {
    // Forget has to come first: the answer would otherwise stay valid for an hour, and the refresh
    // would draw the same rows again.
    const auto again = [] {
        log.Forget();
        Phone::I->RefreshNow();
    };
    auto field = ui.Input("ID игрока, ник или текст (пусто — все)", page->query,
                          [](auto& text) { page->query = text; }, {.limit = 40, .icon = Ic::Search});
    // The text is stored while typing, but the server is asked only when the field is left, so
    // half a nick causes no request.
    field->onEndEdit = [=](auto& text) {
        page->query = text;
        again();
    };
    KindChips(ui, page->kind, [=](int32_t kind) {
        page->kind = kind;
        again();
    });
    // The filter works on loaded rows, so the page is drawn again without dropping the answer, and
    // older rows already fetched are kept.
    FilterControls(ui, [] { Phone::I->RefreshNow(); });
    ui.Button("Обновить", again, Btn::Glass, {.icon = Ic::History, .h = 38, .textSize = 14});
    Loaded(ui, log, ActivityRoute(page->query, kinds[page->kind].key), true, page->kind == OtherKind);
}

void ActivitySheet(int64_t player, const std::string& nick) {
    struct Sheet {
        int32_t kind = 0;
        OpenSheet open = {};
    };
    // The answer is shared by all sheets of this sort, so what was loaded for the player before is
    // dropped first.
    ofPlayer.Forget();
    // Made before the sheet, because its body needs the state while the view is known only after
    // Sheet returns. The chosen kind lives here too, so each opening starts with all kinds, unlike
    // the page, which remembers its choice.
    auto sheet = std::make_shared<Sheet>();
    sheet->open.view = Phone::I->Sheet(
        "Действия · " + Literal(nick),
        [sheet, player](Ui& ui) {
            KindChips(ui, sheet->kind, [sheet](int32_t kind) {
                sheet->kind = kind;
                // Another kind is another route, so the old rows go before the sheet is rebuilt.
                // The filter below rebuilds it without this step.
                ofPlayer.Forget();
                sheet->open.Rebuild();
            });
            FilterControls(ui, [sheet] { sheet->open.Rebuild(); });
            Loaded(ui, ofPlayer, ActivityRoute(std::to_string(player), kinds[sheet->kind].key), false,
                   sheet->kind == OtherKind);
        },
        &th);
}

}  // namespace QelUi
