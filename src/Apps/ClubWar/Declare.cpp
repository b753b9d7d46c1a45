// Declaring a war: which are declared already, the choice of a city, the price.
#include <algorithm>

#include "Apps/ClubWar/ClubWarApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/DataRules.h"
#include "Game/War/Cities.h"
#include "Net/Trade/WarNews.h"
#include "UI/Kit/InTurn.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"

using namespace Engine;

namespace {

using App = ClubWarApp;

// At namespace level because a successful declaration closes the very sheets it was started from.
ServerAction<NWarRes> declaring;

void Queue(Ui& ui, const NWarView& war) {
    auto card = App::Panel(ui.Root, -1, "Queue");
    U::VL(card, 6, 12, 12, 10, 10);
    for (auto& declared : war.queue) {
        auto row = U::New("Row", card);
        U::LE(row, 44);
        // Logo takes a side of a battle, and a declared war has none yet, so one is filled in with
        // the club, the tag and the logo. The colour is passed separately.
        NWarSide side;
        side.club = declared.club;
        side.tag = declared.tag;
        side.logo = declared.logo;
        U::Place(App::Logo(row, side, 40, App::Col(declared.color)), 0, 0.5f, 0, 0, 40, 40);
        // An empty defender tag marks a free city, where the opponent is still to be drawn by lot.
        const auto against = declared.defTag.empty()
                                 ? "свободный город, соперник — жребий"
                                 : "город держит " + App::Called(declared.defTag, declared.defName);
        // The string carries markup of its own, so the tag, the city and the nickname go through
        // Esc before they are put into it.
        const auto text = "<b>[" + App::Esc(declared.tag) + "] → " + App::Esc(App::CityName(declared.city)) +
                          "</b>\n<color=#8E8E96>" + against + " · объявил " + App::Esc(declared.byNick) +
                          "</color>";
        U::Stretch(App::Fit(row, text, 9, 12, White, U::Wt::Regular), 50, 0, 0, 0);
    }
}

// The list of cities ----------------------------------------------------------------------------------------

enum Kind { Held, Free, Locked };
// The lock is tested first, so a city beyond the open ones is Locked even if somebody holds it.
// The order of the names in Kind is also the order of the list: held cities, then free, then
// locked.
Kind KindOf(const NWarView& war, int32_t city) {
    return city >= App::WarCities() ? Locked : App::HolderOf(war, city) ? Held : Free;
}

void CityRow(ListUi& list, const NWarView& war, int32_t city) {
    const auto name = App::CityName(city);
    const auto* holder = App::HolderOf(war, city);
    // A locked city gets a row without an action. The cast to void lets the result of Item be
    // dropped in a return from a void function.
    if (KindOf(war, city) == Locked)
        return void(
            list.Item(Ic::Lock, App::Dim, name, "откроется для битв после обновления игры у всех", "", {}));
    const bool own = holder && holder->club == App::MyClub(), declared = App::DeclaredOn(war, city),
               fought = App::FoughtNow(war, city);
    const auto who = own      ? "ваш город"
                     : holder ? "держит " + App::Called(holder->tag, holder->name)
                              : "свободный · соперник — жребий";
    const Color color = holder ? App::Col(holder->color) : App::Dim;
    // A battle under way outranks a declaration: if both are true, the row speaks of the battle.
    const auto sub = who + (fought ? " · сейчас битва" : declared ? " · уже объявлена война" : "");
    // Any one of the three closes the city to a new declaration. The row stays in the list to say
    // why, but has no button text and no action.
    if (own || declared || fought)
        return void(list.Item(holder ? Ic::Flag : Ic::Pin, color, name, sub, "", {}));
    list.Item(
        holder ? Ic::Flag : Ic::Pin, color, name, sub, "В бой", [city] { App::DeclareConfirm(city); },
        App::Red);
}

void Cities(Ui& ui) {
    const auto* war = WarNews::View();
    if (!war) return;
    // A limit below 1 counts as not given, and the built-in one is used.
    const int32_t most = war->maxDeclares < 1 ? NWarDeclareReq::MostADay : war->maxDeclares;
    const auto number = [](int32_t n) { return std::to_string(n); };
    // The count of today is capped at the limit, so the sentence cannot claim more than is
    // allowed: 4 declared with a limit of 3 reads as 3 of 3.
    ui.Sub(Strings::Format(
        "Объявление стоит {0}. Битва — против хозяина города; за свободный город соперника выберет жребий. "
        "Не больше {1} войн в день (сегодня объявлено {2} из {3}) и одна в день на один клуб; битвы за "
        "города, в том числе объявленные, — в 14:00, 18:00 и 20:00 МСК.",
        {Fmt::Rub(war->declarePrice), number(most), number(std::min(war->declaresToday, most)),
         number(most)}));
    // Holds indexes into the regions and not places in the list, so skipping a hidden region does
    // not shift the numbers that are later sent as the city.
    std::vector<int32_t> cities;
    for (int32_t i = 0; i < static_cast<int32_t>(Data::Regions().size()); i++)
        if (Data::RegionShown(i)) cities.push_back(i);
    // Kind decides first, the Russian alphabet second: a held city stands above a free one
    // whatever their names are.
    std::ranges::stable_sort(cities, [&](int32_t a, int32_t b) {
        const Kind first = KindOf(*war, a), second = KindOf(*war, b);
        return first != second ? first < second
                               : Strings::CompareRussian(App::CityName(a), App::CityName(b)) < 0;
    });
    // Shared, because the row callback captures by value: its copies all add to this one list, and
    // it stays alive for as long as the callback does.
    auto list = std::make_shared<ListUi>(ui.List());
    InTurn::Rows(ui, cities.size(), [=](size_t i) { CityRow(*list, *WarNews::View(), cities[i]); });
}

void DeclareSheet() { Phone::I->Sheet("За какой город?", Cities, &App::th); }

void Buy(int32_t city) {
    // Read again instead of being handed over from the confirmation, so the price checked and paid
    // is the one in force at the press.
    const auto* war = WarNews::View();
    if (!war) return;
    const auto needed = "Нужно " + Fmt::Rub(war->declarePrice) + " на счёте.";
    // An empty answer means that the account agrees. An arrest gets its own title, since money is
    // not the obstacle then.
    if (auto refusal = Game::AccountRefuses(war->declarePrice, needed); !refusal.empty())
        return Phone::I->Alert(Game::S->arrested ? "Войну объявить нельзя" : "Не хватает денег", refusal,
                               {{"Закрыть", {}, Btn::Ghost}});
    declaring.Pay({.sum = war->declarePrice,
                   .title = "Война клубов: объявление войны за " + War::Accusative(App::CityName(city)),
                   .refund = "Возврат: объявление войны не прошло"},
                  "/api/war/declare", NWarDeclareReq{city}, [](auto& reply) {
                      // Walks over a copy, because closing a sheet may change the list of open
                      // ones during the loop.
                      for (auto& sheet : std::vector(Phone::I->OpenSheets())) sheet->Close();
                      Sfx::Win();
                      Phone::I->Toast(App::Esc(reply->note));
                      // The new view brings the declared war into the queue; the key in Declare
                      // then differs and the section is rebuilt.
                      WarNews::Load(true);
                  });
}

}  // namespace

std::string ClubWarApp::WhyNot(const NWarView& war) {
    // Serves both the label of the closed button and the toast on pressing it, so the two give the
    // same reason.
    return war.declareWhy.empty() ? "Сейчас объявить войну нельзя" : Esc(war.declareWhy);
}

// Nothing is paid here: the alert passes the city on to Buy. Without a view it does nothing.
void ClubWarApp::DeclareConfirm(int32_t city) {
    const auto* war = WarNews::View();
    if (!war) return;
    const auto* holder = HolderOf(*war, city);
    const auto against = holder ? "Город держит " + Called(holder->tag, holder->name) + " — битва против них."
                                : "Город свободный — соперника выберет жребий.";
    Phone::I->Alert("Война за " + War::Accusative(CityName(city)) + "?",
                    against + "\nСтоимость " + Fmt::Rub(war->declarePrice) +
                        ". Битва начнётся в ближайшее свободное окно, объявление за 10 минут; не состоится "
                        "за сутки — деньги вернутся.",
                    {{"Объявить войну", [city] { Buy(city); }, Btn::Danger}, {"Отмена", {}, Btn::Ghost}});
}

namespace {

void Section(Ui& ui, const NWarView& war) {
    App::Head(ui, "Объявить войну", Fmt::Short(war.declarePrice));
    if (!war.queue.empty()) Queue(ui, war);
    auto card = App::Panel(ui.Root, 132, "Declare", true);
    U::Place(U::Sprite(card, Art::Glow(), App::Red.WithAlpha(0.3f), "Glow", false), 1, 0.5f, 60, 0, 260, 260);
    U::Place(App::IconCircle(card, Ic::Flag, App::Red, 50), 0, 1, 14, -14, 50, 50);
    U::TopStrip(U::TxtW(card, "Выберите город — и в бой", 15, White, Align::MiddleLeft, U::Wt::Bold), 12, 20,
                76, 14);
    auto text = App::Fit(card,
                         "Битва против клуба, который держит город. Свободный — соперника выберет жребий. "
                         "Объявляют президент и вице-президент, битва — в ближайшее окно.",
                         8, 11, App::Dim, U::Wt::Regular, Align::UpperLeft);
    U::TopStrip(text, 33, 44, 76, 14);

    auto button = App::GradientBox(card, U::Hex("#FF3B4E"), U::Hex("#8E0014"), 14, 0.25f, "Go");
    U::BottomStrip(button, 12, 40, 14, 14);
    // Decides the looks alone. The press below asks the current view again, as the right to
    // declare may have changed since the button was drawn.
    const bool can = war.canDeclare;
    U::Stretch(App::Fit(button, can ? "ОБЪЯВИТЬ ВОЙНУ" : App::WhyNot(war), 9, can ? 15 : 12, White,
                        U::Wt::Bold, Align::MiddleCenter),
               10, 0, 10, 0);
    // Faded but still clickable, so that a press can explain why a war cannot be declared.
    if (!can) button->GetOrAdd<Group>()->SetAlpha(0.35f);
    U::Clickable(button, [] {
        const auto* now = WarNews::View();
        if (now && now->canDeclare) return DeclareSheet();
        Phone::I->Toast(now ? App::WhyNot(*now) : "", true);
    });
}

// What the section shows of the war
std::string KeyOf(const NWarView& war) {
    // For two declared wars this gives something like "can|x:3|y:12". A change that is to rebuild
    // the section has to show up in this string; without the right to declare, a new reason is
    // enough.
    std::string key = war.canDeclare ? "can" : war.declareWhy;
    for (auto& declared : war.queue) key += "|" + declared.club + ":" + std::to_string(declared.city);
    return key;
}

}  // namespace

// It follows by itself: below a running battle nothing else is built anew.
void ClubWarApp::Declare(Ui& ui, const NWarView& war) {
    // A price below 1 means that there is nothing to offer, so neither the section nor its watcher
    // is made.
    if (war.declarePrice < 1) return;
    // A group of its own, so that the watcher can clear and refill it without touching what stands
    // around it.
    Ui section = ui.In(ui.Group(12));
    Section(section, war);
    // The lambda keeps the key of what is on screen, hence mutable. While HandsOn holds, it
    // returns before renewing the key, so the change is not lost: a later pass still sees the
    // difference and rebuilds.
    ui.Live(
        [section, key = KeyOf(war)]() mutable {
            const auto* now = WarNews::View();
            if (!now || Phone::I->HandsOn() || key == KeyOf(*now)) return;
            key = KeyOf(*now);
            // Has to come before Section, which adds to the root; otherwise the new cards would
            // stand below the old ones.
            U::Clear(section.Root);
            Section(section, *now);
        },
        1);
}
