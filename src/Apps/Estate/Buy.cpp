// The tab that sells new buildings: ready ones, or cheaper ones that still have to be built.
#include <algorithm>

#include "Apps/Estate/EstateApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/DataRules.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Format;
using Strings::Literal;

namespace {

using App = EstateApp;

// Clamps the index to the list: among the four classes, -1 gives "C" and 9 gives "A+". The list
// must not be empty, since the upper bound would then be -1. The result refers into the list, so
// the list has to outlive it.
const std::string& NameAt(const std::vector<std::string>& names, int32_t i) {
    return names[static_cast<size_t>(std::clamp(i, 0, static_cast<int32_t>(names.size()) - 1))];
}
std::string SizeName(int32_t size) { return Strings::Lower(NameAt(App::Sizes, size)); }
const std::string& ClassName(int32_t cls) { return NameAt(App::ClassNames, cls); }

// Runs once the purchase has gone through. By then the player may have moved to another app, so
// the tab is switched only if this one is still in front; the sound plays either way.
void ShowNewBuilding() {
    Sfx::Win();
    if (Phone::CurrentApp() == AppId::Estate) Phone::I->OpenTab(App::MineTab);
}

// Only asks: nothing is sent until the second button of the alert is pressed. The one cost chosen
// here goes into the text, the request and the payment, so the player pays the sum he has read.
void ConfirmBuy(const NEstateOffer& offer, const std::string& type, int32_t region, bool build) {
    const int64_t cost = build ? offer.build : offer.price;
    // Part {5} begins the last sentence and has to fit the word "оплате" after it: "К оплате" for
    // a ready building, "Стройка 22 игровых дня, к оплате" for one that takes 22 days.
    const auto text = Format("{0}, {1} ({2} м²), класс {3} — {4}.\n{5} оплате {6}.",
                             {Literal(type), SizeName(offer.size), Fmt::Num(offer.area), ClassName(offer.cls),
                              App::City(region), build ? "Стройка " + App::Days(offer.days) + ", к" : "К",
                              Fmt::Rub(cost)}) +
                      Game::BesidesAccount(cost);
    const NEstateReq request{.price = cost,
                             .type = offer.type,
                             .region = region,
                             .cls = offer.cls,
                             .size = offer.size,
                             .build = build,
                             .act = "buy"};
    const auto title = (build ? "Стройка: " : "Покупка: ") + type + " · " + App::City(region);
    // Captures by value, because the alert is answered after this function has returned.
    const auto buy = [=] { App::Act(request, cost, title, ShowNewBuilding); };
    Phone::I->Alert(
        build ? "Начать стройку?" : "Купить здание?", text,
        {{"Отмена", {}, Btn::Secondary}, {build ? "Начать" : "Подписать ЭЦП", buy, Btn::Primary}});
}

void Types(Ui& ui, const std::vector<NEstateType>& types) {
    ui.Section("Тип здания");
    Ui chips = ui.In(ui.Flow());
    for (int32_t type = 0; type < std::ssize(types); type++) {
        const bool chosen = App::choice->type == type;
        // The chosen chip is solid with white ink; the others pass no ink of their own.
        auto chip =
            chips.Chip(Literal(types[static_cast<size_t>(type)].name), App::TypeColor(type),
                       {.ink = chosen ? MaybeColor(White) : MaybeColor(), .solid = chosen, .textSize = 13});
        // Holds a copy of the Ui, as the press comes after the page is built. The refresh redraws
        // the chips, the description and the offer for the new type.
        U::Clickable(chip, [type, ui] {
            App::choice->type = type;
            ui.Refresh();
        });
    }
    // The types come from the server while the choice is kept here, so the choice can lie past the
    // end of a shorter list. The description is then left out.
    if (App::choice->type >= std::ssize(types)) return;
    const auto& type = types[static_cast<size_t>(App::choice->type)];
    ui.Sub(Literal(type.desc) + (type.bonus < 1
                                     ? "."
                                     : ". Бонус бизнесам из «Моего дела»: +" + Fmt::Plain(type.bonus) +
                                           "% (+1% за каждый класс выше C)."),
           12);
}

// The pointer to a member tells which field of the choice to read and write, so one function
// serves both size and class. The choice itself is looked up again at the press, not bound when
// the page is built.
void Picker(Ui& ui, const char* title, const std::vector<std::string>& names, int32_t App::Choice::* chosen) {
    ui.Section(title);
    ui.Segments(names, (*App::choice).*chosen, [=](int picked) {
        (*App::choice).*chosen = picked;
        ui.Refresh();
    });
}

// Expects offer.type to be a valid index into state.types; Buy compares it with the length of the
// list before calling.
void OfferCard(Ui& ui, const NEstateRes& state, const NEstateOffer& offer) {
    const auto owned = static_cast<int32_t>(state.mine.size());
    const auto& type = state.types[static_cast<size_t>(offer.type)].name;
    Ui card = ui.In(ui.Card(16, 8));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(App::TypeIcon(offer.type), App::TypeColor(offer.type), 44);
    row.TwoLine(Literal(type) + " · " + SizeName(offer.size) + ", класс " + ClassName(offer.cls),
                App::City(state.region), 15);
    card.KV("Площадь", Fmt::Num(offer.area) + " м²");
    card.KV("Аренда государству", Fmt::Rub(offer.rent) + " в день и выше");
    // The cases go from the strongest reason to the weakest: the premises give no bonus, the
    // player has no business to receive it, the common limit is used up. Only the last branch
    // promises revenue, and it shows what the limit still lets through: if 3 of an offered 5
    // remain, it says +3%.
    if (offer.bonus < 1)
        card.KV("Бонус бизнесу", "нет", App::Dim);
    else if (App::NoBusiness())
        card.KV("Бонус бизнесу", "+" + Fmt::Plain(offer.bonus) + "% · бизнеса у вас нет", App::Dim);
    else if (const int32_t more = App::MoreBonus(offer.bonus); more < 1)
        card.KV("Бонус бизнесу", "уже наибольший", App::Dim);
    else
        card.KV("Бонус бизнесу", "+" + Fmt::Plain(more) + "% к выручке", App::Green);
    card.KV("Объектов у фирмы", Fmt::Plain(owned) + " из " + Fmt::Plain(state.maxOwn));

    // Buying needs a firm, no other act under way and a free place: with a limit of 5, the fifth
    // building can be bought and a sixth cannot. Both buttons share this condition.
    const bool may = state.firm && !App::acting && owned < state.maxOwn;
    // Makes the action for either button. The offer, type and region are copied, since the state
    // they come from may be replaced before the press.
    const auto confirm = [offer, type, region = state.region](bool build) {
        return [=] { ConfirmBuy(offer, type, region, build); };
    };
    card.Button(App::acting ? "Подождите…" : "Купить готовый · " + Fmt::Short(offer.price), confirm(false),
                {.icon = Ic::Check, .enabled = may, .h = 48});
    card.Button("Построить · " + Fmt::Short(offer.build) + " · " + App::Days(offer.days), confirm(true),
                Btn::Glass, {.icon = Ic::Wrench, .enabled = may, .h = 46, .textSize = 14});
    card.Sub(Format("Стройка на {0}% дешевле, но займёт {1} ({2} мин). Готовый объект — сразу ваш.",
                    {Fmt::Plain(NEstate::BuildingDiscount), App::Days(offer.days),
                     Fmt::Plain(offer.days * Data::GameDay / 60)}),
             11);
    // Explains the disabled buttons when the limit is the cause.
    if (owned >= state.maxOwn)
        card.Sub("У фирмы уже " + Fmt::Plain(state.maxOwn) + " " +
                     Fmt::Plural(state.maxOwn, "объект", "объекта", "объектов") +
                     " — продайте один, чтобы купить новый.",
                 12);
}

}  // namespace

void EstateApp::Buy(Ui& ui, const State& state) {
    // Without a firm the offers can still be looked through; OfferCard keeps the buttons disabled.
    if (!state.firm) FirmBanner(ui);
    const int32_t region = RegionToBuyIn();
    // The region is stored before the refresh, because the next build derives its route from it.
    // Expiring the data makes the page ask for the offers of the new place.
    const auto go = [refresh = ui.Refresh](int32_t picked) {
        choice->region = picked;
        data.Expire();
        refresh();
    };
    ui.Button("Регион: " + City(region), [go] { PickRegion(false, go); }, Btn::Glass,
              {.icon = Ic::Pin, .h = 42});
    Types(ui, state.types);
    Picker(ui, "Размер", Sizes, &Choice::size);
    Picker(ui, "Класс", ClassNames, &Choice::cls);

    // An offer is identified by type, size and class together; the region belongs to the whole
    // state and is compared below.
    const auto offer = std::ranges::find_if(state.offers, [](auto& o) {
        return o.type == choice->type && o.size == choice->size && o.cls == choice->cls;
    });
    // The end of the list is tested first, since the last test dereferences the offer. A differing
    // region means that the state still answers an earlier choice, whose prices must not be shown
    // under the new city. The type test protects the lookup in OfferCard.
    if (offer == state.offers.end() || state.region != region || !(offer->type < std::ssize(state.types)))
        return NetUi::Loading(ui, "Загрузка…");
    OfferCard(ui, state, *offer);
}
