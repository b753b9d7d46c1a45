// The tab "Объявления": what is on sale, and every way to narrow it down.
#include "Apps/Market/Feed.h"

#include <algorithm>

#include "Apps/Market/Models.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/Data.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Links.h"
#include "UI/Online/NetUi.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace MarketOnline {
namespace {

// Keys for the page sizes of the two lists. Favourites run listing by listing and the rest model
// by model, so each list has its own key and step, and ForgetPages resets both.
constexpr auto ListingsPage = "market.feed", ModelsPage = "market.models";
constexpr int ListingsStep = 40, ModelsStep = 24;

std::string HomeCity() { return NetUi::City(Game::S->region); }

// Of the designs that the server knows of, this phone has left out some.
int Total(const std::shared_ptr<NListingsRes>& reply) {
    // What was sent but left out by Shown is taken off the server's total. With a total of 1500,
    // 1000 listings sent and 990 of them fit to show, the result is 1500 - (1000 - 990) = 1490.
    // The max covers a total that is smaller than the list itself.
    const auto all = static_cast<int>(reply->listings.size()), fit = static_cast<int>(Shown(reply).size());
    return std::max(reply->total, all) - (all - fit);
}

// What the player chooses ---------------------------------------------------------------------------------

void Welcome(Ui& ui) {
    auto hero =
        Lux::Hero(ui, M, U::Hex("#142443"), U::Hex("#050810"), U::A(Ice, 0.15f), "Рынок игроков · вся Россия",
                  "ReruDuvo", "Только живые продавцы: торг, личная цена, безопасная сделка и отзывы.", Ice);
    Lux::Grid(hero.deco, 26, {0.7f, 0.85f, 1, 0.025f});
    hero.Space(2);
    std::string count = "—", online = "—";
    // Takes what the feed has for the present route without waiting for it; OnSale further down
    // does the waiting. With nothing there yet, both figures stay dashes.
    if (const auto known = feed.Last(FeedRoute())) {
        count = std::to_string(Total(known));
        // Counted over the listings as they were sent, before Shown leaves some out.
        online = std::to_string(std::ranges::count_if(known->listings, &NListing::online));
    }
    Lux::Stats(hero, M,
               {{"Объявлений", count, White}, {"В сети", online, Online}, {"Ваш город", HomeCity(), Ice}});
}

void Search(Ui& ui) {
    // Typing just stores the text. The feed is asked anew when editing ends, so single letters do
    // not expire it.
    auto field = ui.Input("Марка или модель", choice->search, [](auto& text) { choice->search = text; },
                          {.limit = 30, .icon = Ic::Search});
    field->onEndEdit = [refresh = ui.Refresh](auto& text) {
        choice->search = text;
        AskAnew(refresh);
    };
}

void Switches(Ui& ui) {
    // The picked index is stored as the area itself: 0 is the whole country, 1 the player's own
    // region, which is how FeedRoute reads it.
    Lux::SegmentsAnim(ui, {"Вся Россия", HomeCity()}, choice->area, M, [refresh = ui.Refresh](int picked) {
        choice->area = picked;
        AskAnew(refresh);
    });
    // Same order as the labels below, since the picked index is looked up here. Static, because
    // the callback reads it long after Switches has returned.
    static const std::vector<int32_t> orders{Top, New, Cheap, Dear};
    // Favourites is a sort as well but has no segment here, so -1 leaves them all unselected.
    const auto place = std::ranges::find(orders, choice->sort);
    Lux::SegmentsAnim(ui, {"Топ", "Новые", "Дешевле", "Дороже"},
                      place == orders.end() ? -1 : static_cast<int>(place - orders.begin()), M,
                      [refresh = ui.Refresh](int picked) {
                          choice->sort = orders[static_cast<size_t>(picked)];
                          AskAnew(refresh);
                      });
}

void Categories(Ui& ui) {
    auto strip = ui.Carousel(34, 8);
    // The index of a name in Cats is the category number that InCategory tests. No category is lit
    // while favourites are shown, because FeedRoute ignores it then.
    for (int32_t i = 0; i < static_cast<int32_t>(Cats.size()); i++)
        Lux::Chip(strip, NameAt(Cats, i), M, choice->sort != Favourites && choice->cat == i,
                  [i, refresh = ui.Refresh] {
                      choice->cat = i;
                      // Without leaving favourites the picked category would have no effect on the
                      // route.
                      if (choice->sort == Favourites) choice->sort = Top;
                      AskAnew(refresh);
                  });
    Lux::Chip(
        strip, "Избранное", M, choice->sort == Favourites,
        [refresh = ui.Refresh] {
            // A second tap goes back to Top, whatever the sort was before. The category is left as
            // it was, so it counts again from then on.
            choice->sort = choice->sort == Favourites ? Top : Favourites;
            AskAnew(refresh);
        },
        12, Rose);
}

// What the server is asked --------------------------------------------------------------------------------

bool InCategory(const CarModel& m, int32_t category) {
    // Categories 1 to 4 stand for classes 0 to 3, so category 2 takes cls 1. They ask for excl 0,
    // while 5 does not, so one car can be in two categories. Category 0 and numbers above 7 let
    // every model through.
    if (category >= 1 && category <= 4) return m.kind == 0 && m.excl == 0 && m.cls == category - 1;
    if (category == 5) return m.kind == 0 && m.origin == 0;
    if (category == 6) return m.kind >= 1;
    return category != 7 || m.excl >= 1;
}

// As CustomCars makes them, also those that this phone has not met yet.
bool HasDesigns(int32_t category) {
    // One sample answers for all designs. With excl 3 it stays out of categories 1 to 4 and gets
    // into 7, so a change to InCategory also decides here whether designs are asked for.
    static const auto design =
        CarModel("", "", CarModel::Economy, CarModel::Sedan, 0, 0, 0, 0, 0, CarModel::Russia, 0).Excl(3);
    return InCategory(design, category);
}

// Shipped models by their rows, joined by commas, and all designs of brands where one may fit; "-1" for nothing.
template <class Fits>
std::string ModelsThat(int32_t category, Fits fit) {
    // If rows 3 and 8 fit, this becomes "3,8", and AnyDesign follows as one more entry where the
    // category can hold designs. The caller's test is put to shipped models alone; designs go by
    // category.
    std::string rows;
    auto add = [&](size_t row) { rows += (rows.empty() ? "" : ",") + std::to_string(row); };
    for (size_t i = 0; i < Data::Cars().size(); i++)
        if (const auto& model = Data::Cars()[i]; !model.custom && InCategory(model, category) && fit(i))
            add(i);
    if (HasDesigns(category)) add(NListing::AnyDesign);
    return rows.empty() ? "-1" : rows;
}

// What is on sale -----------------------------------------------------------------------------------------

void Nothing(Ui& ui) {
    // The first narrowing that is found gives the hint: the filter, then the search, then area or
    // category. With both a filter and a search set, the player is told about the filter.
    if (choice->filter.Count() > 0)
        return Empty(ui, Ic::Search, "Ничего не нашлось",
                     "Под эти условия машин нет. Ослабьте фильтр или нажмите «Сбросить».");
    if (!choice->search.empty())
        return Empty(ui, Ic::Search, "Ничего не нашлось", "Попробуйте другую марку или модель.");
    if (choice->area > 0 || choice->cat > 0)
        return Empty(ui, Ic::Search, "Ничего не нашлось", "Посмотрите по всей России и во всех категориях.");
    Empty(ui, Ic::Tag, "Объявлений нет",
          "Здесь продают только живые игроки. Станьте первым — выставите машину во вкладке «Мои».");
}

void Tiles(Ui& ui, const Listings& listings, int shown) {
    auto grid = ui.In(ui.Grid(2, 250));
    for (int i = 0; i < shown; i++) Tile(grid, ui, listings[static_cast<size_t>(i)]);
    Widgets::MoreButton(ui, ListingsPage, shown, static_cast<int>(listings.size()), ListingsStep);
}

void ModelTiles(Ui& ui, const Listings& listings) {
    // Pages count groups here, not listings, so the button must get the number of groups as its
    // total.
    const auto groups = Group(listings, choice->sort);
    const int total = static_cast<int>(groups.size());
    const int shown = std::min(total, Widgets::PageSize(ModelsPage, ModelsStep));
    auto grid = ui.In(ui.Grid(2, 236));
    for (int i = 0; i < shown; i++) ModelTile(grid, ui, groups[static_cast<size_t>(i)]);
    Widgets::MoreButton(ui, ModelsPage, shown, total, ModelsStep);
}

// More pages of a list belong to one wish.
void ForgetPages() {
    // The exchange stores the new wish and hands back the old one in one step. A plain refresh
    // finds them equal and keeps the pages the player has opened; another route or filter key
    // starts both lists from their first page.
    static Game::OfPlayer<std::string> wish;
    if (const auto now = FeedRoute() + choice->filter.Key(); std::exchange(*wish, now) == now) return;
    Widgets::ResetPage(ListingsPage);
    Widgets::ResetPage(ModelsPage);
}

void OnSale(Ui& ui) {
    // Must come before the page sizes are read below, or a new search would open as far as the
    // last one did.
    ForgetPages();
    const auto reply = feed.Await(ui, FeedRoute());
    if (!reply) return;
    const auto listings = Shown(reply);
    const bool favourites = choice->sort == Favourites;
    // The category is left out on purpose: it may still be set under favourites, but it is not
    // sent then and so cannot be why the list is empty.
    const bool narrowed = choice->area > 0 || !choice->search.empty() || choice->filter.Count() > 0;
    if (favourites && listings.empty() && !narrowed)
        return Empty(ui, Ic::Heart, "В избранном пусто",
                     "Нажмите на сердечко на фото объявления, чтобы сохранить его здесь.");

    const int count = static_cast<int>(listings.size());
    const int total = Total(reply);
    Lux::Header(ui, choice->sort == Top ? "ХИТ · VIP · популярные" : "Витрина",
                favourites ? "Избранное" : "Модели на продаже", Ice,
                [total] { return std::to_string(total) + " шт."; });
    // Comes after the header, so the title and the count stay above the hint.
    if (listings.empty()) return Nothing(ui);

    const int shown = std::min(count, Widgets::PageSize(ListingsPage, ListingsStep));
    if (favourites)
        Tiles(ui, listings, shown);
    else
        ModelTiles(ui, listings);
    // Here the server has more than it sent, say 990 shown out of 1490. Favourites wait with this
    // note until the last page is open; the grouped view shows it at once, as its tiles do not
    // follow the listing count.
    if ((shown == count || !favourites) && count < total)
        ui.Sub(Strings::Format("Показаны первые {0} из {1} — уточните поиск или фильтр.",
                               {std::to_string(count), std::to_string(total)}),
               12);
}

}  // namespace

// Expiring has to come first, as the refresh rebuilds the page and OnSale then awaits the feed
// again. An empty action is allowed: the feed is merely expired.
void AskAnew(const Action& refresh) {
    feed.Expire();
    if (refresh) refresh();
}

// Goes by the category alone; the player's filter has no say here, unlike in FeedRoute.
std::string CatModels(int32_t category) {
    return ModelsThat(category, [](size_t) { return true; });
}

std::string FeedRoute() {
    // Models are named in the route when a category or the filter narrows them. If the filter
    // alone does, category 0 is passed, which lets every shipped model on to ModelOk.
    const bool byCategory = choice->cat >= 1 && choice->sort != Favourites;
    std::string models;
    if (byCategory || choice->filter.Models())
        models = "&models=" +
                 ModelsThat(byCategory ? choice->cat : 0, [](size_t i) { return choice->filter.ModelOk(i); });
    // The route is also the key under which Welcome and OnSale look up the reply and part of the
    // wish in ForgetPages, so whatever changes the answer belongs in it. Region -1 means the whole
    // country. No offset is sent, since pages are cut on the phone.
    return "/api/market?sort=" + std::to_string(choice->sort) +
           "&region=" + std::to_string(choice->area == 1 ? Game::S->region : -1) +
           "&q=" + Http::Escape(Strings::Trim(choice->search)) +
           "&pmin=" + std::to_string(choice->filter.pmin) + "&pmax=" + std::to_string(choice->filter.pmax) +
           models + choice->filter.Query() + "&take=1000";
}

void Feed(Ui& ui) {
    Pending(ui);
    // Without a connection the page ends here, and OnSale does not get to ask the feed.
    if (NetUi::Offline(ui)) return;
    Welcome(ui);
    Links::CasesBanner(ui);
    Search(ui);
    Switches(ui);
    Categories(ui);
    FilterBar(ui);
    OnSale(ui);
}

}  // namespace MarketOnline
