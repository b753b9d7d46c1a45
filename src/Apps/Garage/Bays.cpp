// The first tab: the garage's gate, then its bays.
#include <algorithm>

#include "Apps/Garage/BayList.h"
#include "Apps/Garage/BayViews.h"
#include "Apps/Garage/GarageApp.h"
#include "Engine/Strings.h"
#include "Game/Cars/Garage.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Selling.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/SteadyRows.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Format;

namespace {

constexpr int32_t ListFrom = 31;   // so many cars are listed without photos
constexpr int32_t SearchFrom = 9;  // fewer are found at a glance
constexpr int32_t FreeTiles = 2;
const Color Blue = U::Hex("#60A5FA"), Steel = U::Hex("#221E16");

int32_t Count(const BayList& bays) { return static_cast<int32_t>(bays.size()); }

// Shows the list from its beginning again.
void ShowAnew(const Ui& ui) {
    // Without this reset, a list that had been lengthened with ShowMore() would keep its length
    // under the new filter, order or search.
    GarageApp::choice->most = GarageApp::Page;
    ListenAtOnce();
    ui.Refresh();
}

// The gate

void AskToMove(const GarageLevel& next) {
    auto move = [] {
        // An empty answer means the upgrade went through, and only then does the winning sound
        // play. Res() gets the answer in both cases.
        auto why = Game::UpgradeGarage();
        if (why.empty()) Sfx::Win();
        Phone::I->Res(why, "Новый гараж!", true);
    };
    auto text = Format("{0}\nМест: {1}. Стоимость {2}.",
                       {next.desc, std::to_string(next.slots), Fmt::Rub(next.price)}) +
                Game::BesidesAccount(next.price);
    Phone::I->Alert(next.name, text, {{"Отмена", {}, Btn::Secondary}, {"Купить", move, Btn::Primary}});
}

void Address(Ui ui) {
    // The garage level is an index from 0, so level 0 is shown as box 1.
    auto& level = Data::At(Data::Garages(), Game::S->garage);
    Ui row = ui.In(ui.Row(-1, 12));
    row.Root->Get<LineGroup>()->SetPadding({0, 0, 0, 6});
    row.IconBadge(Ic::Garage, GarageApp::Amber, 52, {.radius = 14});
    auto texts = U::New("Texts", row.Root);
    U::VL(texts, 2);
    U::LE(texts, {.w = 0, .flexW = 1, .minW = 0});
    Ui column = row.In(texts);
    column.W(Format("БОКС № {0} · {1}", {Fmt::Digits(Game::S->garage + 1, 2), Strings::Upper(level.name)}),
             12, U::Wt::Bold, GarageApp::Amber);
    column.W(Game::Reg().city, 20, U::Wt::Bold);
    column.Sub(level.desc, 12);
}

// Must get the full list, before the filter and the search cut it, because both the count of
// places taken and the worth of the fleet come from it.
void Gate(Ui& ui, const BayList& bays) {
    auto gate = U::Img(ui.Root, U::Hex("#15130F"), 20, "Gate");
    U::VL(gate, 0);
    gate->object().Add<Mask>();
    GarageApp::Hazard(gate, 12);
    auto inside = U::New("In", gate);
    U::VL(inside, 6, 18, 18, 14, 16);
    Ui::Border(gate, 20, 0.08f);

    Ui in = ui.In(inside);
    Address(in);
    int64_t worth = 0;
    // Busy cars and those in other regions count too, but cars of other kinds do not, since they
    // are not among the bays.
    for (auto& bay : bays) worth += Game::Brings(*bay.car);
    Ui stats = in.In(in.Grid(3, 66, 8));
    auto of = [](size_t have, size_t all) { return std::to_string(have) + "/" + std::to_string(all); };
    stats.Stat(Ic::Car, "Места", std::to_string(Count(bays)) + "/" + std::to_string(Game::Slots()),
               GarageApp::Amber);
    stats.Stat(Ic::Toolbox, "Инструмент", of(Game::S->tools.size(), Data::Tools().size()), Blue);
    stats.Stat(Ic::Chart, "Парк", Fmt::Short(worth), GarageApp::Green);

    if (int32_t more = Game::PropSlots(); more > 0)
        in.W(Format("+{0} {1} в вашей недвижимости (гаражи, дома, салоны)",
                    {std::to_string(more), Fmt::Plural(more, "место", "места", "мест")}),
             12, U::Wt::Medium, ui.T.sub);
    // At the highest level there is no next entry, and the button is left out.
    if (Data::Has(Data::Garages(), Game::S->garage + 1)) {
        auto& next = Data::At(Data::Garages(), Game::S->garage + 1);
        // The button keeps a reference to the entry of the garage table, not a copy, so that entry
        // has to stay in place as long as the button lives.
        in.Button("Переехать: " + next.name + " · " + Fmt::Short(next.price), [&next] { AskToMove(next); },
                  Btn::Glass, {.icon = Ic::Up, .h = 44});
    }
}

void Links(Ui& ui) {
    struct Link {
        Ic icon;
        const char* label;
        AppId app;
    };
    Ui row = ui.In(ui.Row(84, 6, Align::UpperCenter, true));
    for (auto& link : {Link{Ic::Gavel, "Аукцион", AppId::Auction}, Link{Ic::Wrench, "СТО", AppId::Sto},
                       Link{Ic::Taxi, "Такси", AppId::Taxi}, Link{Ic::Tag, "Продать", AppId::Market},
                       Link{Ic::Home, "Жильё", AppId::RealEstate}})
        row.IconButton(link.icon, link.label, Steel, [app = link.app] { Phone::I->OpenApp(app); });
}

// What to show

void Filters(Ui& ui, const BayList& bays) {
    // The picked segment is stored as the filter itself, so FilterNames must keep the order of the
    // Filter enum.
    ui.Segments({Bays::FilterNames.begin(), Bays::FilterNames.end()}, GarageApp::choice->filter,
                [ui](int picked) {
                    GarageApp::choice->filter = picked;
                    ShowAnew(ui);
                });
    // Counts over the whole list, whatever filter is picked now. The three numbers need not add up
    // to the number of cars: a collection car at work is counted twice, under AtWork and under
    // Collection.
    auto passing = [&](int32_t filter) {
        return std::to_string(
            std::ranges::count_if(bays, [&](auto& bay) { return Bays::Passes(*bay.car, filter); }));
    };
    // Cars held in deals are counted from their own store, netHeld, and not from the bays.
    const auto onOffer = Game::S->netHeld.size();
    ui.Sub(Format("Свободных {0} · в работе {1} · в коллекции {2}",
                  {passing(Bays::Free), passing(Bays::AtWork), passing(Bays::Collection)}) +
               (onOffer > 0 ? " · в сделках " + std::to_string(onOffer) : ""),
           12);
}

void Orders(Ui& ui, bool asList) {
    Ui flow = ui.In(ui.Flow());
    // The chip's index is stored as the sort, so SortNames must follow the order of the Sort enum.
    for (int32_t i = 0; i < static_cast<int32_t>(Bays::SortNames.size()); ++i) {
        bool on = i == GarageApp::choice->sort;
        auto chip = flow.Chip(Bays::SortNames[static_cast<size_t>(i)], GarageApp::Amber,
                              {.ink = on ? MaybeColor(Black) : MaybeColor(), .solid = on});
        U::Clickable(chip, [ui, i] {
            GarageApp::choice->sort = i;
            ShowAnew(ui);
        });
    }
    U::Clickable(flow.Chip(asList ? "Вид: список" : "Вид: плитка", Blue), [ui, asList] {
        // The choice starts to hold for any number of cars here: once view is 0 or 1, ListView()
        // no longer goes by the count.
        GarageApp::choice->view = asList ? 0 : 1;
        ShowAnew(ui);
    });
}

void Search(Ui& ui) {
    // This callback only stores the text. The page is refreshed when the editing ends, so the list
    // does not change while the player types.
    auto field = ui.Input("Марка, модель, госномер или VIN", GarageApp::choice->search,
                          [](const std::string& text) { GarageApp::choice->search = text; },
                          {.limit = 30, .icon = Ic::Search});
    field->onEndEdit = [ui](const std::string& text) {
        GarageApp::choice->search = text;
        ShowAnew(ui);
    };
}

// Called when there are cars but none is left to show. A search is named first, as it may be the
// cause under any filter. The last text can only mean the collection, because without a search the
// filter All lets each car through.
const char* NothingFound(bool searched) {
    if (searched) return "Ничего не нашлось — проверьте название или номер.";
    if (GarageApp::choice->filter == Bays::Free)
        return "Свободных машин нет — все работают или стоят в коллекции.";
    if (GarageApp::choice->filter == Bays::AtWork) return "Сейчас ни одна машина не работает.";
    return "В коллекции пусто. Откройте машину и включите «В коллекции» — выставочные машины не будут "
           "смешиваться с рабочими.";
}

// The bays

void ShowMore(Ui& ui, int32_t left) {
    // The last step may be shorter than a page: with 7 cars left and a larger Page, the button
    // offers 7.
    auto label = Format("Показать ещё {0} · осталось {1}",
                        {std::to_string(std::min(GarageApp::Page, left)), std::to_string(left)});
    auto more = [ui] {
        // The raised limit is kept in the shared choice, so it outlives the refresh and the next
        // build shows one page more.
        GarageApp::choice->most += GarageApp::Page;
        ui.Refresh();
    };
    ui.Button(label, more, Btn::Glass, {.icon = Ic::Down, .h = 44});
}

void ShowFree(Ui& ui, const std::optional<Ui>& tiles, int32_t cars) {
    // The count is held at 0 or above, so a negative one never reaches the loop or the texts.
    const int32_t free = std::max(0, Game::FreeSlots());
    // No grid means the list view, where the free places are summed up in a single line.
    if (!tiles) {
        if (free > 0) ui.Sub("Свободных мест: " + std::to_string(free), 12);
        return;
    }
    // With 12 cars and 5 free places, tiles 13 and 14 are drawn and the line below speaks of 3
    // more.
    for (int32_t i = 1; i <= std::min(FreeTiles, free); ++i) BayViews::Free(*tiles, cars + i);
    if (free > FreeTiles) ui.Sub("И ещё свободных мест: " + std::to_string(free - FreeTiles), 12);
}

// Here cars is the number of all ordinary cars, not of those shown. It decides between list and
// tiles, so narrowing the list with a filter does not switch the view, and the free places are
// numbered from it.
void ShowBays(Ui& ui, const BayList& shown, int32_t cars, bool searched) {
    const int32_t count = std::min(Count(shown), GarageApp::choice->most), left = Count(shown) - count;
    std::optional<Ui> tiles;
    if (GarageApp::ListView(cars)) {
        if (count > 0) {
            auto list = ui.List();
            for (int32_t i = 0; i < count; ++i) BayViews::Row(list, shown[static_cast<size_t>(i)], ui);
        }
    } else {
        // The grid is made even when no car is shown, because in an empty garage ShowFree() still
        // puts its tiles there.
        tiles = ui.In(ui.Grid(2, 214));
        for (int32_t i = 0; i < count; ++i) BayViews::Tile(*tiles, shown[static_cast<size_t>(i)], ui);
    }
    // Free places come after the last car, so they wait until nothing is left to load.
    if (left > 0) return ShowMore(ui, left);
    // Under a filter or a search, free places would look like part of the result.
    if (GarageApp::choice->filter == Bays::All && !searched) ShowFree(ui, tiles, cars);
}

}  // namespace

// A view of 1 is the list, 0 the tiles, and a negative one means the player has not chosen. Then
// the count decides: 30 cars are shown as tiles, 31 as a list.
bool GarageApp::ListView(int32_t count) {
    return choice->view == 1 || (choice->view < 0 && count >= ListFrom);
}

void GarageApp::Bays(Ui& ui) {
    // Inside this method Bays:: still means the namespace, since a name before :: is never looked
    // up as a function.
    auto bays = Bays::Ordinary();
    // Taken before the erasing below, as the view, the search threshold and the numbers of free
    // places all need the full count.
    const int32_t cars = Count(bays);
    Gate(ui, bays);
    Links(ui);
    ui.Section(Format("Парковочные места · {0}/{1}", {std::to_string(cars), std::to_string(Game::Slots())}));
    if (cars == 0) {
        const auto onOffer = Game::S->netHeld.size();
        ui.Sub(onOffer > 0 ? "Гараж пуст. В сделках: " + std::to_string(onOffer)
                           : "Гараж пуст. Купите первую машину на аукционе — дешёвые ВАЗы попадаются часто.");
    } else {
        Filters(ui, bays);
        Orders(ui, ListView(cars));
        if (cars >= SearchFrom) Search(ui);
    }

    // With fewer than 9 cars the search field is not drawn, so a text left from a fuller garage
    // must not count: it would hide cars with no field to clear it in.
    const SearchFor wanted(cars < SearchFrom ? "" : choice->search);
    // The gate and the filter counts have been drawn by now, so the list may be cut in place. The
    // bays that stay keep their numbers.
    std::erase_if(bays, [&](auto& bay) {
        return !Bays::Passes(*bay.car, choice->filter) || (wanted && !Bays::Matches(*bay.car, wanted));
    });
    Bays::SortBy(bays, choice->sort);
    // An empty garage has already had its own message above.
    if (cars > 0 && bays.empty()) ui.Sub(NothingFound(bool(wanted)));
    ShowBays(ui, bays, cars, bool(wanted));

    // The ordinary cars are a part of all the cars, so the unsigned difference cannot fall below
    // zero: 14 cars with 12 ordinary ones leave 2 for this button.
    if (auto heavy = Game::S->cars.size() - static_cast<size_t>(cars); heavy > 0)
        ui.Button("Коммерческая техника на базах · " + std::to_string(heavy),
                  [] { Phone::I->OpenApp(AppId::VodivOvod); }, Btn::Glass, {.icon = Ic::Truck, .h = 44});
}
