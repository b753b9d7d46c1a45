// Plates in a special colour: for those who serve, and for owners of a taxi park.
#include "Game/Plates/SpecialPlates.h"

#include <algorithm>

#include "Apps/Gos/GosApp.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Net/Link/PaidOps.h"
#include "Net/Wire/WirePlates.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"
#include "UI/Widgets.h"

using namespace Engine;
using CarPtr = std::shared_ptr<Car>;

namespace {

// AskAgain limits requests while the special page is being built, CheckAgain those of CheckSvc.
constexpr float AskAgain = 15, CheckAgain = 60;  // seconds
constexpr size_t MostCandidates = 60;

// What the player may carry, as the server last told it
struct Service {
    // Null until the first good answer, so users go through Svc() and test it.
    Net::Reply<NGsPlateRes> reply;
    // Old enough to be overdue even when the clock reads 0: 0 - (-99) = 99 is above both 15 and
    // 60.
    float askedAt = -99;
};
Game::OfPlayer<Service> svc;
ServerAction<NGsPlateRes> buying;

const NGsPlateRes* Svc() { return svc->reply.get(); }
// Until the server has answered, the fee built into the reply type stands in.
int64_t SvcFee() { return Svc() ? Svc()->fee : NGsPlateRes::Fee; }

// Asks the server about the player's service. A failed answer leaves the last good one in place,
// yet done still runs.
void Load(Action done) {
    // Stamped when asking, not when answered: the Rebuild passed as done builds the page again,
    // and without a recent stamp that build would send the next request.
    svc->askedAt = Clock::Real();
    Net::Get<NGsPlateRes>("/api/gs/plate", [done, same = Game::SameRecord()](auto reply) {
        // The answer belongs to the record that asked; after a change of record it is dropped, and
        // done isn't called either.
        if (!same) return;
        if (reply->ok) {
            svc->reply = reply;
            // Brings the plate already carried into line with the colour the service now allows.
            Game::FixSpecial(reply->kind);
        }
        if (done) done();
    });
}

void Rebuild() {
    if (Phone::CurrentApp() == AppId::Gos) Phone::I->RefreshNow();
}

// Getting one ----------------------------------------------------------------------------------------------

void PickPlateCar(const std::string& title, std::function<void(const CarPtr&)> pick) {
    List<Car> cars;
    for (auto& car : Game::S->cars)
        if (Game::M(*car).kind == CarModel::Ordinary && car->registered && !car->plateNum.empty() &&
            !Game::PlateKindOf(*car))
            cars.push_back(car);
    if (cars.empty())
        return Phone::I->Toast("Нет машин на учёте с номерами — сначала «Регистрация ТС»", true);
    std::ranges::stable_sort(cars, std::greater(), [](auto& car) { return Game::Value(*car); });
    // Cut only after sorting by value, so with 80 candidates the 60 most valuable remain.
    if (cars.size() > MostCandidates) cars.resize(MostCandidates);
    auto build = [cars, pick](Ui& ui) {
        ui.Sub("Выберите машину — цвет получит её нынешний номер.", 12);
        auto list = ui.List();
        for (auto& car : cars)
            list.Item(Ic::Car, GosApp::Amber, Game::CarName(*car),
                      Plates::Pretty(car->plateNum, car->plateReg), "", [car, pick, close = ui.Close] {
                          close();
                          pick(car);
                      });
    };
    Phone::I->Sheet(title, build, &GosApp::th);
}

// Takes the id and looks the car up again, because it may have been sold while the payment was
// under way. The answer also counts as a fresh look at the service, so its time is stored with it.
void SvcBought(int32_t carId, const Net::Reply<NGsPlateRes>& reply) {
    *svc = {reply, Clock::Real()};
    const auto car = Game::CarById(carId);
    if (!car || !car->registered || car->plateNum.empty())
        return Phone::I->Toast("Машины с этим номером уже нет в гараже", true);
    // The colour comes from the answer, not from what the page showed when the button was pressed.
    Game::SetPlateKind(*car, reply->kind);
    Sfx::Win();
    Phone::I->Res("", "Служебный номер " + Game::PlateKindName(reply->kind) + " — на " + Game::CarName(*car));
}

// Bought, though the answer was lost: the plate is coloured with what the player was to get. When he has
// risen or left meanwhile, the next look at his service puts it right.
const std::string PaidPlate = "gsplate:";  // then the car and the colour

// Finishes a purchase from its key alone. For "gsplate:17:2" the split gives car 17 and colour 2;
// the car must still exist with a registered number, and the colour must be one of a service. Keys
// with another prefix are ignored.
void PlateRecovered(const std::string& key) {
    if (!key.starts_with(PaidPlate)) return;
    const auto parts = Strings::Split(key, ":");
    // The colour is read only if there is a third part; otherwise an empty text is parsed instead
    // of reading past the end.
    const auto id = Strings::ToInt(parts[1]), kind = Strings::ToInt(parts.size() > 2 ? parts[2] : "");
    const auto car = Game::CarById(static_cast<int32_t>(id.value_or(0)));
    if (!car || !kind || !Game::SvcKind(static_cast<int32_t>(*kind)) || !car->registered ||
        car->plateNum.empty())
        return;
    Game::SetPlateKind(*car, static_cast<int32_t>(*kind));
    Game::Notify(AppId::Gos, "Служебный номер оформлен", Game::CarName(*car));
    // Makes the last look overdue, so the next check asks the server again and FixSpecial corrects
    // the colour if the service has changed.
    svc->askedAt = -99;
}

// The answer to his last purchase is still out: it may bring a plate, and he may have only one.
bool StillChecked() {
    // Asked by prefix, without car or colour, so an open purchase for one car holds up a purchase
    // for any other.
    if (!Net::PaidOpen(PaidPlate)) return false;
    Phone::I->Toast("Прошлая покупка номера ещё проверяется — подождите", true);
    return true;
}

void BuySvc(const CarPtr& car) {
    // Checked again although the button was enabled: the service, or a purchase under way, may
    // have changed while the player was choosing a car.
    if (buying.MustWait() || !Svc() || !Svc()->kind || StillChecked()) return;
    if (Game::CarOfService()) return Phone::I->Toast("Служебный номер уже есть — сначала сдайте его", true);
    // The recover key holds the car and the colour as they are at payment, which is all
    // PlateRecovered has to go by. The callback takes the id for the same reason as SvcBought.
    buying.Pay({.sum = Svc()->fee,
                .title = "Госпошлина: служебный номер · " + Game::M(*car).name,
                .refund = "Возврат: служебный номер не оформлен",
                .recover = PaidPlate + std::to_string(car->id) + ":" + std::to_string(Svc()->kind),
                .poor = "Недостаточно средств"},
               "/api/gs/plate", NRes(), [id = car->id](auto& reply) { SvcBought(id, reply); });
}

// Settled locally without the server, so the outcome is known at once; Res gets both the refusal
// and the success text.
void BuyYellow(const CarPtr& car) {
    const auto why = Game::BuyYellow(*car);
    if (why.empty()) Sfx::Win();
    Phone::I->Res(why, "Жёлтый номер — на " + Game::CarName(*car));
}

// Shared by both colours. Only the colour changes: the car stays registered and keeps its number.
void GiveBack(const CarPtr& car, const std::string& told) {
    Game::SetPlateKind(*car, Game::PlainPlate);
    Phone::I->Res("", told);
}

void GiveBackSvc(const CarPtr& car) {
    Phone::I->Alert("Сдать служебный номер?",
                    "Номер на " + Game::CarName(*car) + " станет обычным. Новый служебный — за " +
                        Fmt::Rub(SvcFee()) + ".",
                    {{"Отмена", {}, Btn::Ghost},
                     {"Сдать", [car] { GiveBack(car, "Служебный номер сдан"); }, Btn::Danger}});
}

// The page -------------------------------------------------------------------------------------------------

// His own plate, or a likely one, in that colour
void Sample(Ui& box, int32_t kind) {
    // The sample number is used only if no ordinary car in the garage has one. Otherwise the first
    // such car lends its number, drawn in the colour asked for and not in its own.
    std::string num = "А001АА", reg = "77";
    for (auto& car : Game::S->cars)
        if (Game::M(*car).kind == CarModel::Ordinary && car->registered && !car->plateNum.empty()) {
            num = car->plateNum;
            reg = car->plateReg;
            break;
        }
    box.In(box.Row(-1, 0, Align::MiddleCenter)).Plate(num, reg, 260, kind);
}

// Shows the plate in its present colour, with the one thing that can be done with it: giving it
// back.
void Carried(Ui& box, const CarPtr& car) {
    const int32_t kind = Game::PlateKindOf(*car);
    box.In(box.Row(-1, 0, Align::MiddleCenter)).Plate(car->plateNum, car->plateReg, 260, kind);
    box.W(Game::CarName(*car) + " · номер " + Game::PlateKindName(kind), 15, U::Wt::SemiBold, White,
          Align::MiddleCenter);
    box.W(
        "Продать или передать служебный номер нельзя: при продаже машины он станет обычным. Новый — снова за "
        "госпошлину.",
        12, U::Wt::Regular, box.T.sub, Align::MiddleCenter);
    box.Button("Сдать служебный номер", [car] { GiveBackSvc(car); }, Btn::Glass,
               {.icon = Ic::Trash, .h = 44, .textSize = 15});
}

void Entitled(Ui& box, const NGsPlateRes& may) {
    Sample(box, may.kind);
    // Colours other than the police one are described as black here.
    box.W(Strings::Literal(may.service) + " · " + Strings::Literal(may.rank) + ": вам положен " +
              (may.kind == Game::PolicePlate ? "синий" : "чёрный") + " номер на одну личную машину",
          14, U::Wt::SemiBold, White, Align::MiddleCenter);
    box.W(
        "Буквы и цифры остаются прежними, меняется цвет. Один номер на игрока, продать нельзя, сдать — в "
        "любой момент; новый — снова за госпошлину. Уйдёте со службы — номер сдастся сам.",
        12, U::Wt::Regular, box.T.sub, Align::MiddleCenter);
    box.Button(buying ? "Оформляем…" : "Оформить на машину · " + Fmt::Rub(may.fee),
               [] {
                   // Asked before the list of cars opens, so the player doesn't choose in vain;
                   // BuySvc asks again because time passes in between.
                   if (!StillChecked()) PickPlateCar("Служебный номер", BuySvc);
               },
               {.icon = Ic::Shield, .enabled = !buying, .h = 48, .textSize = 16});
}

// The order of the cases matters. A plate already carried is shown even without an answer from the
// server; after that come an entitlement, a missing answer, and last an answer without
// entitlement, which says what is needed.
void OfService(Ui& ui) {
    Lux::Header(ui, "МВД · Армия · ФСБ", "Служебный номер", GosApp::GoldHi);
    Ui box = GosApp::Box(ui, 16, 8);
    if (const auto car = Game::CarOfService()) return Carried(box, car);
    if (Svc() && Svc()->kind) return Entitled(box, *Svc());
    if (!Svc()) {
        box.W(Net::Ready() ? "Проверяем вашу службу…" : "Нужна связь с сервером", 13, U::Wt::Medium,
              box.T.sub);
        return;
    }
    box.W("Синие номера — у полиции (МВД, от «Сержанта полиции»), чёрные — у армии (от «Сержанта») и ФСБ.",
          13, U::Wt::Medium, White);
    box.W(Strings::Literal(Svc()->need), 13, U::Wt::Medium, box.T.sub);
    box.Button("Открыть «Службу»", [] { Phone::I->OpenApp(AppId::Career); }, Btn::Glass,
               {.icon = Ic::Shield, .h = 42, .textSize = 15});
}

void OwnerOfPark(Ui& box) {
    // Counted by the game rules, while the rows below are found by the colour of each car.
    const int32_t count = Game::YellowPlates();
    box.W(Strings::Format(
              "Жёлтых номеров: {0} из {1}. Госпошлина — {2} за номер; продать нельзя, сдать — в любой "
              "момент.",
              {std::to_string(count), std::to_string(Game::YellowMax), Fmt::Rub(Game::YellowFee)}),
          13, U::Wt::Medium, box.T.sub);
    for (auto& car : Game::S->cars) {
        if (Game::PlateKindOf(*car) != Game::TaxiPlate) continue;
        Ui row = box.In(box.Row());
        row.Root->SetName("Yellow" + std::to_string(car->id));
        row.Plate(car->plateNum, car->plateReg, 150, Game::TaxiPlate);
        row.FlexText(Game::M(*car).name, 13, White);
        row.SmallButton("Сдать", [car] { GiveBack(car, "Жёлтый номер сдан"); }, Btn::Glass, {.w = 76});
    }
    // At the maximum the button is left out altogether; giving one plate back brings it up again.
    if (count < Game::YellowMax)
        box.Button("Жёлтый номер на машину · " + Fmt::Rub(Game::YellowFee),
                   [] { PickPlateCar("Жёлтый номер", BuyYellow); },
                   {.icon = Ic::Taxi, .h = 48, .textSize = 16});
}

void Taxi(Ui& ui) {
    Lux::Header(ui, "Свой таксопарк", "Жёлтые номера", GosApp::GoldHi);
    Ui box = GosApp::Box(ui, 16, 8);
    if (Game::AnyTaxiPark()) return OwnerOfPark(box);
    Sample(box, Game::TaxiPlate);
    box.W("Жёлтые номера выдаются владельцам своего таксопарка — купите таксопарк в «Недвижимости».", 13,
          U::Wt::Medium, box.T.sub);
    box.Button("Открыть «Недвижимость»", [] { Phone::I->OpenApp(AppId::RealEstate); }, Btn::Glass,
               {.icon = Ic::Home, .h = 42, .textSize = 15});
}

}  // namespace

// Has to run before recovered payments are reported, or PlateRecovered would not hear of them.
void GosApp::Install() { Net::Recover.Add(PlateRecovered); }

// For use outside the page: it asks only if there is a record, a service plate to check and a
// connection. The record is tested first, since the rest depends on it. atOnce skips the 60
// seconds between checks, not these conditions.
void GosApp::CheckSvc(bool atOnce) {
    if (!Game::S || !Game::CarOfService() || !Net::Ready()) return;
    if (atOnce || Clock::Real() - svc->askedAt > CheckAgain) Load({});
}

void GosApp::SpecialPage(Ui& ui) {
    // Only starts the request; the page is drawn straight away from what is known, and Rebuild
    // draws it again when the answer is in.
    if (Clock::Real() - svc->askedAt > AskAgain && Net::Ready()) Load(Rebuild);
    OfService(ui);
    Taxi(ui);
    ui.Sub(
        "Особый номер — это цвет вашего номера: буквы, цифры и регион остаются прежними. Цвет виден на фото "
        "машины, в документах и в вашем профиле. Сменили номер — новый снова обычный.",
        11);
}
