/*
 * Builds the main page of the documents app from the current game state: personal papers, a card
 * for each car shown, the tax debt and the fines. Build calls the sections in that order, and each
 * one reads the model anew, so nothing has to be kept in step between them. Pressing a card leads
 * on to the licence page, the changing code or the sheet of one car. Taxes are paid here, while
 * fines are only counted and left to another app. Badge uses the same facts as the car chips to
 * count the cars that need attention.
 */
#include "Apps/Docs/DocsApp.h"

#include <algorithm>

#include "Core/Art.h"
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Fmt.h"
#include "Game/Money/Dues.h"
#include "Game/Plates/Plates.h"
#include "Net/Link/Session.h"
#include "UI/Kit/Gradually.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

const Theme DocsApp::th = ::Theme::Make("#3B82F6", "#1D4ED8", "#0B1530", "#060810", "#10141F");

namespace {

// Both the first page of the list and the step by which the button for more extends it.
constexpr int CarsShown = 25;
constexpr float Held = 0.98f;  // size of a document under the finger
const Color Ok = U::Hex("#22C55E"), Wrong = U::Hex("#EF4444"), Amber = U::Hex("#F59E0B"),
            Violet = U::Hex("#A855F7");

// The player's own papers

void CopyId(const std::string& id) {
    Device::SetClipboard(id);
    Phone::I->Toast("ID " + id + " скопирован");
}

void PlayerId(Ui& ui) {
    const auto id = std::to_string(Net::Me->id);
    Ui row = ui.In(ui.In(ui.Card()).Row(-1, 12));
    row.IconBadge(Ic::Qr, Violet);
    auto column = row.Group(2);
    // Zero base and minimum width with a flexible share let the column take what the badge and the
    // copy disc leave, so long text cannot push the disc out of the row.
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    Ui texts = row.In(column);
    texts.W("ID " + id, 17, U::Wt::Bold);
    texts.Sub("переводы · QEL · вход", 12);
    auto disc = U::Sprite(row.Root, Art::CircleGradient(Violet, U::Hex("#6D28D9")), {}, "Copy", false);
    U::LE(disc, {.h = 36, .w = 36, .flexW = 0});
    U::Stretch(U::Sprite(disc, Icons::Get(Ic::Doc)), 10, 10, 10, 10);
    // The id is captured as a string, so a later press does not touch Net::Me, which can be null.
    U::Clickable(disc, [id] { CopyId(id); });
}

void Personal(Ui& ui) {
    ui.Section("Личные документы");
    U::Pressable(Widgets::PlayerLicense(ui), [ui] { ui.Push("Удостоверение", DocsApp::LicensePage); }, Held);
    // Without a network profile there is no id to show, and PlayerId dereferences Net::Me
    // unchecked.
    if (Net::Me) PlayerId(ui);
    // The signature presents the same seed as the licence, so both show the same code at the same
    // moment.
    U::Pressable(
        Widgets::Esig(ui), [] { DocsApp::Present("Электронная подпись", DocsApp::LicenseSeed()); }, Held);
}

// Cars

void CarChips(Ui& card, const Car& car) {
    Ui chips = card.In(card.Flow());
    DocsApp::Status(chips, "Учёт", car.registered);
    // A duplicate title counts as present, but under a label of its own; only NoTitle turns the
    // chip red.
    car.pts == Car::Duplicate ? DocsApp::Status(chips, "ПТС дубл.", true)
                              : DocsApp::Status(chips, "ПТС", car.pts != Car::NoTitle);
    const bool insured = Game::OsagoOk(car);
    // The chip has little room, so the prefix "ещё " is cut from the label of the remaining term.
    // The result is shown only while the policy is valid.
    const auto left = Strings::Replace(Widgets::DayLabel(car.osagoUntil), "ещё ", "");
    DocsApp::Status(chips, insured ? "ОСАГО · " + left : "ОСАГО", insured);
    DocsApp::Status(chips, "КАСКО", Game::KaskoOk(car));
    if (car.taxDebt > 0) chips.Chip("Налог " + Fmt::Short(car.taxDebt), Amber);
}

void CarCard(Ui& ui, const std::shared_ptr<Car>& car) {
    Ui card = ui.In(ui.Card());
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Car, ui.T.accent);
    row.TwoLine(Game::CarName(*car),
                car->registered ? Plates::Pretty(car->plateNum, car->plateReg) : "Не зарегистрирована");
    row.Icon(Icons::Get(Ic::ChevronR), 16, ui.T.sub2);
    CarChips(card, *car);
    U::Pressable(card.Root, [car] { DocsApp::CarDocsSheet(car); }, Held);
}

void Cars(Ui& ui) {
    ui.Section("Автомобили");
    // The count and the indices both refer to this local list, which the callback below holds by
    // value, so a sale in the meantime cannot leave an index past the end.
    const List<Car> cars = Game::S->cars;
    if (cars.empty())
        return ui.Empty(Ic::Car, "Нет автомобилей", "Здесь будут ПТС, СТС, полисы ОСАГО и КАСКО, налоги.");
    const int total = static_cast<int>(cars.size());
    // The minimum keeps the indices inside the list: with a page of 25 and 7 cars, 7 cards are
    // built. The key "docs.cars" must be the same here and in MoreButton, or the button would
    // extend another list.
    const int shown = std::min(Widgets::PageSize("docs.cars", CarsShown), total);
    Ui list = ui.In(ui.Group(12));
    Gradually(list, shown, [cars](Ui& part, int i) { CarCard(part, cars[static_cast<size_t>(i)]); });
    Widgets::MoreButton(ui, "docs.cars", shown, total, CarsShown);
}

// What the state wants

void PayTaxes() {
    // The button is enabled by the debt at the time the page was built, so the debt is read again
    // at the press.
    if (Game::TotalTaxDebt() < 1) return Phone::I->Toast("Долгов нет");
    Phone::I->Res(Game::PayTaxes(), "Налоги оплачены");
}

void Taxes(Ui& ui) {
    ui.Section("Налоги ФНС");
    const int64_t debt = Game::TotalTaxDebt();
    Ui card = ui.In(ui.Card());
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Bank, debt > 0 ? Amber : Ok, 44);
    row.TwoLine(Fmt::Rub(debt), debt > 0 ? "Транспортный налог к оплате" : "Задолженности нет", 22);
    card.Sub(
        "Начисляется раз в 30 игровых дней за машины на учёте. Зависит от мощности; для дорогих авто — "
        "повышающий коэффициент. Долг больше 50 000 ₽ блокирует "
        "регистрацию.",
        12);
    card.Button("Оплатить все налоги", PayTaxes, {.enabled = debt > 0, .h = 46});
}

void Fines(Ui& ui) {
    ui.Section("Штрафы");
    const auto count = Game::S->fines.size();
    ui.List().Item(Ic::Camera, count ? Wrong : Ok,
                   count ? "Неоплаченных штрафов: " + std::to_string(count) : "Штрафов нет",
                   "В Госслуге · −50% первые 7 игровых дней", "", [] { Phone::I->OpenApp(AppId::Gos); });
}

}  // namespace

int DocsApp::Badge() const {
    // Counts cars, not problems: one that lacks OSAGO and also owes tax adds 1. Three cars, one
    // with both faults, one with a debt only and one in order, give 2. A missing title or KASKO
    // does not count.
    return static_cast<int>(std::ranges::count_if(
        Game::S->cars, [](auto& car) { return !Game::OsagoOk(*car) || car->taxDebt > 0; }));
}

void DocsApp::Status(Ui& u, const std::string& name, bool ok) { u.Chip(name, ok ? Ok : Wrong); }

void DocsApp::Build(Ui& ui) {
    Personal(ui);
    Cars(ui);
    Taxes(ui);
    Fines(ui);
}
