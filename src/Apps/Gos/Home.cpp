/*
 * Builds the home page of the app, from the cabinet with its figures down to the latest notes.
 * Each section reads the model while it is built and stores nothing, so a figure changes on screen
 * only when the page is built again. The state is first turned into a Line, a text with its
 * colour, and then put on a tile. A tile leads on either by pushing a page through OpenPage or by
 * opening the documents app.
 */
#include <algorithm>

#include "Apps/Gos/GosApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Cars/CarPapers.h"
#include "Game/Fmt.h"
#include "Game/Money/Bankruptcy.h"
#include "Game/Money/Dues.h"
#include "Game/Money/Loans.h"
#include "Game/Plates/Plates.h"
#include "Game/Player/DrivingSchool.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Buyout.h"
#include "UI/Cars/DrivingPage.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

constexpr auto Dim = Lux::Dim;
// Caps for the car cards in the strip of documents and for the notes in the inbox. They are signed
// so that they compare cleanly with std::ssize and the signed counters.
constexpr int64_t MostDocs = 8, MostNotes = 5;

// Takes a plain function pointer, so a test can be a lambda only if it captures nothing.
int64_t CarsWhere(bool (*test)(const Car&)) {
    return std::ranges::count_if(Game::S->cars, [=](auto& car) { return test(*car); });
}
int64_t Registered() {
    return CarsWhere([](auto& car) { return car.registered; });
}
std::string TaxDebt() { return Fmt::Short(Game::TotalTaxDebt()); }

Action OpenPage(const Ui& ui, const std::string& title, Ui::Build page) {
    // Captures the Ui, the title and the page by value, because the action runs long after the
    // function that made the tile has returned.
    return [=] { ui.Push(title, page); };
}
void OpenDocs() { Phone::I->OpenApp(AppId::Docs); }

// The player's own cabinet ---------------------------------------------------------------------------------

void Portrait(const Ui& row) {
    // The sizes depend on each other. The holder is 62 wide and the ring's radius is 31, half of
    // that, which makes it a circle. An inset of 2.5 on both sides leaves 57, the size given to
    // the avatar. Change one and the others must follow.
    auto holder = U::New("Avatar", row.Root);
    U::LE(holder, {.h = 62, .w = 62, .flexW = 0});
    auto ring = U::Stretch(Lux::Metal(holder, GosApp::M, 31, "Ring"));
    auto inside = U::Stretch(U::New("In", ring), 2.5f, 2.5f, 2.5f, 2.5f);
    Widgets::AvatarInto(inside, Game::S->avatar, Widgets::PlayerName(), 57);
}

void Identity(const Ui& panel) {
    Ui row = panel.In(Ui(panel).Row(-1, 12));
    Portrait(row);
    Ui column = row.In(row.Group(3));
    // No width of its own, but a flexible share: the column takes what the portrait leaves, and a
    // long name cannot push the row wider.
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W(Strings::Literal(Game::FullName()), 17, U::Wt::SemiBold, White);
    Ui line = column.In(column.Row(-1, 6));
    line.Icon(Icons::Get(Ic::Shield), 14, GosApp::Green);
    line.W("Подтверждённая учётная запись", 12, U::Wt::Medium, GosApp::Green);
    column.W(Game::Reg().name, 12, U::Wt::Regular, Dim);
}

void Cabinet(Ui& ui) {
    auto panel = Lux::Panel(ui, GosApp::M, GosApp::PanelTop, GosApp::PanelBottom,
                            GosApp::GoldHi.WithAlpha(0.12f), 18, 10);
    U::Stretch(U::Sprite(panel.deco, Art::Guilloche(7), Color{1, 0.9f, 0.7f, 0.06f}, "Guilloche", false));
    panel.W(Lux::Track("Личный кабинет автовладельца"), 9, U::Wt::SemiBold, GosApp::GoldHi,
            Align::MiddleCenter);
    Identity(panel);
    Lux::Ornament(panel.Root, GosApp::M, 200);

    const auto fines = Game::S->fines.size();
    // Less than 1 counts as no debt. CarServices uses the same limit, so this figure and the tax
    // tile agree.
    const bool owes = Game::TotalTaxDebt() >= 1;
    // The first figure is registered cars out of all cars, such as 3/5. The other two change to
    // words and to green when there is nothing to pay.
    Lux::Stats(
        panel, GosApp::M,
        {{"Машин на учёте", Fmt::Plain(Registered()) + "/" + std::to_string(Game::S->cars.size()), White},
         {"Штрафы", fines ? std::to_string(fines) : "нет", fines ? GosApp::Red : GosApp::Green},
         {"Налоги", owes ? TaxDebt() : "нет долга", owes ? GosApp::Amber : GosApp::Green}});
    panel.Input("Найти услугу или документ", "", {}, {.limit = 40, .icon = Ic::Search});
}

void Documents(Ui& ui) {
    Lux::Header(ui, "Электронный кошелёк документов", "Мои документы", GosApp::GoldHi, {}, "Все", OpenDocs);
    auto strip = ui.Carousel(96, 10);
    GosApp::MiniDoc(strip, "Водительское удостоверение", Game::S->licenseNo, LuxMetal::Platinum, Ic::User);
    GosApp::MiniDoc(strip, "Электронная подпись", "Действует", GosApp::M, Ic::Signature);
    // Counts all registered cars, not just those that get a card, because the increment below runs
    // even after the cap is reached. Unregistered cars are left out, as `&&` stops before it. With
    // 11 registered cars 8 get a card, `shown` ends at 11, and the last card speaks of 3 more.
    int64_t shown = 0;
    for (auto& car : Game::S->cars)
        if (car->registered && shown++ < MostDocs)
            GosApp::MiniDoc(strip, "СТС · " + Game::M(*car).name,
                            Plates::Pretty(car->plateNum, car->plateReg), LuxMetal::Chrome, Ic::Car);
    if (shown > MostDocs)
        GosApp::MiniDoc(strip, "Ещё " + Fmt::Plain(shown - MostDocs) + " СТС", "Все — в «Документах»",
                        LuxMetal::Chrome, Ic::Doc);
}

// The services ---------------------------------------------------------------------------------------------

struct Line {  // below a tile's title
    std::string text;
    // A line without a colour of its own is dim. The tiles below rely on this when they give only
    // a text.
    Color color = Dim;
};
// Nothing to do, or how much there is
Line Counted(int64_t count, const std::string& none, const std::string& some, Color color) {
    // For a count of 3, "{0} без учёта" becomes "3 без учёта" in the given colour. For 0 the other
    // text is taken, in green.
    if (count < 1) return {none, GosApp::Green};
    return {Strings::Replace(some, "{0}", Fmt::Plain(count)), color};
}

void LicensePage(Ui& ui) {
    Widgets::PlayerLicense(ui);
    DrivingSchool::Page(ui);
}

void CarServices(Ui& ui) {
    const Ui grid = ui.In(ui.Grid(2, 126));
    auto tile = [&](Ic icon, const std::string& title, const Line& line, Action action) {
        GosApp::Tile(grid, icon, title, line.text, line.color, std::move(action));
    };
    auto page = [&](const std::string& title, Ui::Build build) { return OpenPage(ui, title, build); };

    const auto& state = *Game::S;
    const auto special = CarsWhere([](auto& car) { return Game::PlateKindOf(car) > 0; });
    // A car counts once if it lacks either policy, so one without both is not counted twice.
    const auto uninsured = CarsWhere([](auto& car) { return !Game::OsagoOk(car) || !Game::KaskoOk(car); });
    const bool owes = Game::TotalTaxDebt() >= 1;

    // Cars without registration are found by subtraction. std::ssize keeps it signed, to match
    // Registered().
    tile(
        Ic::Car, "Регистрация ТС",
        Counted(std::ssize(state.cars) - Registered(), "Все машины на учёте", "{0} без учёта", GosApp::Amber),
        page("Регистрация ТС", GosApp::RegPage));
    tile(Ic::Plate, "Получить номер", {"Случайный знак · " + Fmt::Rub(Game::FeeRoll)},
         page("Номерные знаки", GosApp::RollPage));
    tile(Ic::Key, "Мои номера",
         {"В резерве: " + std::to_string(state.plates.size()) + "/" + Fmt::Plain(Game::PlateReserveMax)},
         page("Мои номера", GosApp::ReservePage));
    // `special` is a count used as a condition: from one such plate on, the tile tells how many
    // there are; at 0 it describes the service.
    tile(Ic::Plate, "Особые номера",
         special ? Line{"У вас: " + Fmt::Plain(special), GosApp::Green} : Line{"Служебные · жёлтые такси"},
         page("Особые номера", GosApp::SpecialPage));
    tile(Ic::Camera, "Штрафы ГИБДД",
         Counted(std::ssize(state.fines), "Штрафов нет", "{0} к оплате", GosApp::Red),
         page("Штрафы", GosApp::FinesPage));
    // Shortens the list of categories to fit the tile: the run "B, B1, M" becomes a plain "B", and
    // whatever stands around it is kept.
    tile(Ic::User, "Права и автошкола",
         {"Категории: " + Strings::Replace(DrivingSchool::All(), "B, B1, M", "B")},
         page("Удостоверение", LicensePage));
    tile(Ic::Shield, "Страховка на все машины",
         Counted(uninsured, "Все машины застрахованы", "ОСАГО и КАСКО · {0} без полиса", GosApp::Amber),
         page("Страховка на все машины", GosApp::InsureAllPage));
    tile(Ic::Cash, "Госвыкуп ТС",
         {"Моментально · " + Game::BuyoutPct() + " рынка" + (Game::Vip() ? " (VIP)" : "")},
         page("Госвыкуп ТС", GosApp::BuyoutPage));
    // Unlike the other tiles here, this one pushes no page but opens the documents app.
    tile(Ic::Bank, "Налоги",
         owes ? Line{"Долг " + TaxDebt(), GosApp::Amber} : Line{"Задолженности нет", GosApp::Green},
         OpenDocs);
}

Line BizTaxes() {
    const auto& state = *Game::S;
    // Without a status no sum is shown, but arrears still turn the line red.
    if (state.bizForm == 0) return {"Нет статуса", state.bizArrears >= 1 ? GosApp::Red : Dim};
    const auto withheld = "Удержано " + Fmt::Short(state.bizTax);
    if (state.bizArrears < 1) return {withheld};
    // With arrears both sums are shown, first what was withheld and then what is still owed.
    return {withheld + " · долг " + Fmt::Short(state.bizArrears), GosApp::Red};
}

Line Debts() {
    const auto& state = *Game::S;
    // During bankruptcy the time left takes the place of the debts, which are not added up at all.
    if (Game::Bankrupt()) return {"Санкции ещё " + Game::TimeLeft(state.bankruptUntil), GosApp::Red};
    int64_t debts = Game::TotalDebt() + Game::TotalTaxDebt() + state.bizArrears;
    // Fines count at their full amount here, without the discount that the page of fines may show.
    // The total can thus be higher than what paying today would cost.
    for (auto& fine : state.fines) debts += fine->amount;
    return {debts < 1 ? "Долгов нет" : "Долги " + Fmt::Short(debts)};
}

void BizServices(Ui& ui) {
    const Ui grid = ui.In(ui.Grid(2, 126));
    auto tile = [&](Ic icon, const std::string& title, const Line& line, const std::string& page,
                    Ui::Build build) {
        GosApp::Tile(grid, icon, title, line.text, line.color, OpenPage(ui, page, build));
    };
    const auto& forms = Game::BizForms();
    const int32_t form = Game::S->bizForm;
    // The test on `form` keeps the lookup of `form + 1` within the steps: at 2 the next one is 3,
    // and from 3 on no further step is looked up.
    tile(Ic::Briefcase, "Статус: " + Data::At(forms, form),
         {form > 2 ? "Максимальный статус" : "Следующий шаг: " + Data::At(forms, form + 1)}, "Бизнес",
         GosApp::BizPage);
    tile(Ic::Percent, "Налоги бизнеса", BizTaxes(), "Налоги бизнеса", GosApp::BizTaxPage);
    tile(Ic::Warn, "Банкротство", Debts(), "Банкротство", GosApp::BankruptPage);
}

// Notes of the state ---------------------------------------------------------------------------------------

void Inbox(Ui& ui) {
    std::vector<std::shared_ptr<Note>> notes;
    // Keeps the first five notes, in the model's order, that belong to this app or to the
    // documents app. Notes of other apps do not use up the five places.
    for (auto& note : Game::S->notes)
        if (std::ssize(notes) < MostNotes &&
            (note->app == static_cast<int32_t>(AppId::Gos) || note->app == static_cast<int32_t>(AppId::Docs)))
            notes.push_back(note);
    // Returns before the list is made, so an empty inbox shows this box and not an empty frame.
    if (notes.empty()) {
        Ui box = GosApp::Box(ui, 22, 8);
        Lux::EmblemLE(box.Row(52, 0, Align::MiddleCenter), GosApp::M, Ic::Bell, 48);
        box.W("Новых уведомлений нет", 16, U::Wt::Bold, White, Align::MiddleCenter);
        box.W("Здесь появятся штрафы, налоги и статусы заявлений", 13, U::Wt::Regular, Dim,
              Align::MiddleCenter);
        return;
    }
    auto list = Lux::List(ui, GosApp::M, GosApp::CardTop, GosApp::CardBottom);
    for (auto& note : notes)
        list.Item(Ic::Bell, GosApp::GoldHi, note->title, note->text, Fmt::Ago(Game::Now() - note->time), {});
}

}  // namespace

void GosApp::Build(Ui& ui) {
    Cabinet(ui);
    Documents(ui);
    Lux::Header(ui, "ГИБДД · МРЭО", "Услуги для машин", GoldHi);
    CustomBanner(ui);
    CarServices(ui);
    Lux::Header(ui, "Автоплатежи", "Онлайн-бухгалтер", GoldHi);
    AccountantCard(ui);
    Lux::Header(ui, "ФНС", "Бизнес и налоги", GoldHi);
    BizServices(ui);
    Lux::Header(ui, "Входящие", "Уведомления", GoldHi);
    Inbox(ui);
}

void GosApp::MiniDoc(ObjectArg parent, const std::string& title, const std::string& sub,
                     const LuxMetal& metal, Ic icon) {
    auto doc = U::New("Doc", parent);
    U::LE(doc, {.h = 96, .w = 214, .flexW = 0});
    // Framed gives two parts: the contents go onto the face, while the rim is stretched over the
    // card and takes the press at the end.
    auto frame = Lux::Framed(doc, metal, 18, Lerp(metal.inTop, metal.lo, 0.35f), U::Hex("#07090D"), 0.95f);
    U::Stretch(frame.rim);
    auto face = frame.face;
    // The glow is placed 30 and 20 beyond the corner on purpose; the mask cuts off what sticks out
    // of the card.
    face->Add<Mask>();
    U::Stretch(U::Sprite(face, Art::Guilloche(7), metal.hi.WithAlpha(0.07f), "Guilloche", false));
    U::Place(U::Sprite(face, Art::Glow(), metal.mid.WithAlpha(0.18f), "Glow", false), 1, 1, 30, 20, 180, 150);
    U::Place(Lux::Emblem(face, metal, icon, 30), 0, 1, 11, -9, 30, 30);
    auto chip = Lux::Metal(face, metal, 3, "Chip");
    chip->SetColor(White.WithAlpha(0.85f));
    U::Place(chip, 1, 1, -12, -13, 26, 18);

    auto text = [&](const std::string& s, int size, Color c, U::Wt weight, float y, float h) {
        auto line = Lux::T(face, s, size, c, Align::MiddleLeft, weight);
        // A long name first shrinks, down to size 10, and only then is cut off. The width of 190
        // starts at 12 and so leaves 12 free on the right of the 214 wide card.
        line->SetBestFit(10, size);
        line->SetCutOff(true);
        U::Place(line, 0, 1, 12, y, 190, h);
    };
    text(title, 13, White, U::Wt::SemiBold, -43, 19);
    text(sub, 12, metal.hi.WithAlpha(0.85f), U::Wt::Medium, -63, 18);
    // The press is the same for every card: it opens the documents app, not the one document.
    U::Pressable(frame.rim, OpenDocs, 0.97f);
}
