// The list of vacancies, the player's favourites among them, and the employers.
#include "Apps/Jobs/Vacancies.h"

#include <algorithm>
#include <set>

#include "Engine/Http.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/SearchFor.h"
#include "Net/Link/Session.h"
#include "UI/Dashboard.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"
#include "UI/Works/WorksUi.h"

using namespace Engine;
using Strings::Format;
using Strings::Literal;

namespace WorksUi {
namespace {

// The bound is inclusive: a business with 59 supplies gets the warning chip, one with 60 does not.
constexpr int32_t FewSupplies = 59;
constexpr auto Paging = "vac.list";

// Controls stores the index of the picked segment straight into View::sorting, so these values
// must keep the order of the labels there.
enum Sorting : int { All, Favourites, Salary, Stars };
struct View {
    int sorting = All;
    std::string find;
    int64_t open = 0;  // the vacancy whose page the next build opens
};
// Outlives each build of the page: the handlers in Controls write here and then refresh, and the
// next build reads the choice back.
Game::OfPlayer<View> chosen;

// Gives 0 for a business without positions, so the card and the sorting need no special case for
// it.
int64_t BestSalary(const NWork& work) {
    int64_t best = 0;
    for (auto& position : work.pos) best = std::max(best, position.salary);
    return best;
}

// The page gets only the id and loads the business itself, so nothing from the list's reply has to
// stay alive for it.
void Open(const Ui& ui, int64_t business, const std::string& title) {
    ui.Push(title, [business](Ui& page) { VacancyPage(page, business); });
}

// A page cannot open another one while it is being built.
void OpenChosen(const Ui& ui) {
    // The id is cleared in the same step that reads it. The live callback can run again, and
    // without the exchange it would push the same page again.
    if (chosen->open > 0) Open(ui, std::exchange(chosen->open, 0), "Вакансия");
}

// Favourites, kept on this phone --------------------------------------------------------------------------

std::string FavKey() { return "vac_fav_" + Fmt::Plain(Net::Me ? Net::Me->id : 0); }

// The text is a list of ids parted by semicolons: "12;7;12" gives {7, 12}. Pieces that are no
// number are skipped, so an empty preference gives an empty set.
std::set<int64_t> Favs() {
    std::set<int64_t> favs;
    for (auto& id : Strings::Split(Prefs::Text(FavKey()), ";"))
        if (const auto number = Strings::ToInt(id)) favs.insert(*number);
    return favs;
}

void ToggleFav(int64_t id) {
    auto favs = Favs();
    // erase returns how many ids it removed. With 1 the vacancy was a favourite and is now gone;
    // with 0 it was not, so it is added.
    if (!favs.erase(id)) favs.insert(id);
    std::string text;
    // The separator goes before each id but the first, so {7, 12} is written as "7;12", the form
    // that Favs splits again.
    for (int64_t fav : favs) text += (text.empty() ? "" : ";") + Fmt::Plain(fav);
    Prefs::Set(FavKey(), text);
    Prefs::SaveSoon();
}

// The list ------------------------------------------------------------------------------------------------

// Without words the server lists the first of them only.
std::string Route() {
    // The words are escaped because a space or an & in them would otherwise break the query. An
    // empty search leaves the plain route, the one that Companies asks for too.
    return "/api/works" + (chosen->find.empty() ? "" : "?q=" + Http::Escape(chosen->find));
}

using Rows = std::vector<const NWork*>;

bool Matches(const NWork& work, const SearchFor& wanted) {
    return wanted.In(work.name) || wanted.In(work.ownerNick) || wanted.In(work.typeName);
}

// The rows point into the given list and own nothing, so that list has to stay alive and unchanged
// while they are used. Vacancies holds the reply until its last card is built.
Rows Chosen(const std::vector<NWork>& all, const std::set<int64_t>& favs) {
    const SearchFor wanted(chosen->find);
    const int sorting = chosen->sorting;
    Rows rows;
    for (auto& work : all)
        if (Matches(work, wanted) && (sorting != Favourites || favs.contains(work.id))) rows.push_back(&work);
    // Greater puts the largest key first, and the stable sort leaves equal keys in the order of
    // the reply. Each branch must return the same pair type, hence the casts to double and the
    // zeros in second place.
    std::ranges::stable_sort(rows, std::greater(), [&](const NWork* work) {
        if (sorting == Salary) return std::pair(static_cast<double>(BestSalary(*work)), 0);
        // Without reviews the rating counts as 0, whatever the field holds. Equal ratings are
        // settled by the number of reviews: 4.5 from 20 comes before 4.5 from 3.
        if (sorting == Stars)
            return std::pair(work->reviewsCount < 1 ? 0.0 : static_cast<double>(work->rating),
                             work->reviewsCount);
        // Under All the favourites rise to the top. Under Favourites every row has the key 1, so
        // the order of the reply stays.
        return std::pair(favs.contains(work->id) ? 1.0 : 0.0, 0);
    });
    return rows;
}

void Chips(Ui& card, const NWork& work) {
    // Limits the tags alone; the chips for a bumped vacancy and for low supplies come in addition,
    // so a card can carry five.
    constexpr size_t most = 3;
    Ui chips = card.In(card.Flow());
    if (work.bumped) chips.Chip("В топе", NetUi::Amber, {.solid = true, .textSize = 11});
    for (size_t i = 0; i < std::min(most, work.tags.size()); i++)
        chips.Chip(Literal(work.tags[i]), U::Hex("#64748B"));
    if (work.supplies <= FewSupplies) chips.Chip("Мало запасов — выручка ниже", NetUi::Red);
}

void VacancyCard(Ui& ui, const NWork& work, bool favourite) {
    Ui card = ui.In(ui.Card(16, 8, work.bumped ? U::Hex("#1B1A10") : ui.T.card));
    // The handler copies the id and the name, since it can run long after this build, when the
    // reply that holds the work may have been replaced.
    U::Pressable(card.Root, [ui, id = work.id, name = work.name] { Open(ui, id, Literal(name)); }, 0.98f);
    Ui row = card.In(card.Row(-1, 12));
    Badge(row, work, 44);
    Ui names = row.In(row.Group(2));
    U::LE(names.Root, {.w = 0, .flexW = 1, .minW = 0});
    names.W(Literal(work.name), 17, U::Wt::Bold);
    names.W(Literal(work.typeName + " · " + work.ownerNick), 12, U::Wt::Regular, ui.T.sub);
    if (work.reviewsCount < 1)
        names.W("Пока без отзывов", 11, U::Wt::Regular, ui.T.sub2);
    else
        names.Stars(work.rating, 11);
    // The refresh must follow the toggle: the next build reads the favourites anew and so redraws
    // the star and moves the card.
    row.SmallButton(favourite ? "★" : "☆",
                    [id = work.id, refresh = ui.Refresh] {
                        ToggleFav(id);
                        refresh();
                    },
                    favourite ? Btn::Primary : Btn::Glass, {.w = 44});
    // The best salary among the positions, hence "до"; a single position may pay less.
    card.W("до " + Fmt::Rub(Game::AfterBailiffs(BestSalary(work))) + " за смену" + Game::HowPaid(), 19,
           U::Wt::Bold);
    card.W(Format("смена {0} сек · {1} {2} за неделю · смен сегодня {3}",
                  {Fmt::Plain(work.secs), Fmt::Plain(work.workersWeek),
                   Fmt::Plural(work.workersWeek, "работник", "работника", "работников"),
                   Fmt::Plain(work.shiftsToday)}),
           12, U::Wt::Regular, ui.T.sub);
    Chips(card, work);
}

void Controls(Ui& ui) {
    ui.Segments({"Все", "★ Избранное", "Зарплата", "Рейтинг"}, chosen->sorting,
                [refresh = ui.Refresh](int picked) {
                    chosen->sorting = picked;
                    // Another sorting gives another list, so the count of cards shown starts over
                    // before the rebuild.
                    Widgets::ResetPage(Paging);
                    refresh();
                });
    auto field = ui.Input("Поиск по названию или владельцу", chosen->find,
                          [](auto& text) { chosen->find = text; }, {.limit = 30, .icon = Ic::Search});
    // While the player types, the text is only stored. The refresh waits for the end of the edit,
    // because the rebuild asks the server by the new route.
    field->onEndEdit = [refresh = ui.Refresh](auto& text) {
        chosen->find = text;
        Widgets::ResetPage(Paging);
        refresh();
    };
}

}  // namespace

void Vacancies(Ui& ui) {
    // Stands before the wait for the reply, so that the chosen vacancy opens even when the list
    // has not loaded yet.
    if (chosen->open > 0) ui.Live([ui] { OpenChosen(ui); }, 0.05f);
    Kit::Head(ui, "Вакансии игроков", ui.T.accent);
    const auto route = Route();
    const auto reply = vacancies.Await(ui, route, "Загружаем вакансии…");
    if (!reply) return;
    const auto& own = Works::Mine();
    ui.Sub(
        Format("Работайте в бизнесах других игроков: зарплату платит работодатель сразу после смены. Сегодня "
               "смен: {0} из {1}.",
               {Fmt::Plain(own.shiftsToday), Fmt::Plain(own.shiftsCap)}),
        12);
    // Only an empty reply without search words means that there are no vacancies. With words the
    // controls must still be built, or the player could not change them.
    if (reply->list.empty() && chosen->find.empty())
        return ui.Empty(Ic::Building, "Пока нет вакансий",
                        "Откройте свой бизнес в «Моё дело» — и нанимайте игроков.");
    Controls(ui);
    const auto favs = Favs();
    const auto rows = Chosen(reply->list, favs);
    // A reply can be at hand while this very route has none yet; then the search is still under
    // way, and "nothing found" would be premature.
    if (rows.empty())
        return void(ui.Sub(!vacancies.Last(route) ? "Ищем…"
                           : favs.empty() && chosen->sorting == Favourites
                               ? "В избранном пусто — нажмите ☆ на карточке вакансии."
                               : "Ничего не нашлось."));
    const int all = static_cast<int>(rows.size()), shown = std::min(all, Widgets::PageSize(Paging));
    for (int i = 0; i < shown; i++) {
        const auto& work = *rows[static_cast<size_t>(i)];
        VacancyCard(ui, work, favs.contains(work.id));
    }
    Widgets::MoreButton(ui, Paging, shown, all);
}

void Companies(Ui& ui) {
    const auto reply = vacancies.Await(ui, "/api/works", "Загружаем работодателей…");
    if (!reply) return;
    ui.Sub("Работодатели-игроки: рейтинг и отзывы оставляют сотрудники после смен.");
    if (reply->list.empty())
        return ui.Empty(Ic::Building, "Работодателей пока нет",
                        "Откройте свой бизнес в «Моё дело» и станьте первым.");
    Rows rows;
    for (auto& work : reply->list) rows.push_back(&work);
    // The rating is weighted by the reviews, up to ten of them: 5.0 from 2 gives 10, 4.0 from 10
    // gives 40 and wins. More than ten add nothing. Without reviews the product is 0, and the
    // workers of the week decide.
    std::ranges::stable_sort(rows, std::greater(), [](const NWork* work) {
        return std::pair(work->rating * static_cast<float>(std::min(work->reviewsCount, 10)),
                         work->workersWeek);
    });
    for (auto* work : rows) {
        Ui card = ui.In(ui.Card(16, 8));
        Ui row = card.In(card.Row(-1, 12));
        Badge(row, *work, 46);
        Ui names = row.In(row.Group(2));
        U::LE(names.Root, {.w = 0, .flexW = 1, .minW = 0});
        names.W(Literal(work->name), 16, U::Wt::SemiBold);
        names.W(Literal(work->typeName + " · " + work->ownerNick), 12, U::Wt::Regular, ui.T.sub);
        if (work->reviewsCount > 0) names.Stars(work->rating, 12);
        const auto positions = static_cast<int64_t>(work->pos.size());
        card.W(Format("{0} {1} · {2} {3} за неделю · выплачено {4}",
                      {Fmt::Plain(positions), Fmt::Plural(positions, "вакансия", "вакансии", "вакансий"),
                       Fmt::Plain(work->workersWeek),
                       Fmt::Plural(work->workersWeek, "работник", "работника", "работников"),
                       Fmt::Short(work->paid)}),
               12, U::Wt::Regular, ui.T.sub);
    }
}

void OpenVacancy(int64_t business) {
    // The id is stored before the app opens, because the build of Vacancies looks for it there and
    // then pushes the page.
    chosen->open = business;
    Phone::I->OpenApp(AppId::Jobs, 0);
}

}  // namespace WorksUi
