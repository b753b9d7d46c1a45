// An item looked at from near, with all that is known about it.
#include <cmath>

#include "Apps/Inventory/InvArt.h"
#include "Apps/Inventory/Shelf.h"
#include "Core/Art.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Loans.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/DataRules.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Inbox.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

constexpr auto& M = InventoryApp::M;

// The large view at the top of the sheet. It draws the item through the same Preview as the cells,
// only with big set.
void Showcase(Ui& ui, const InvItem& item) {
    const Color color = Inventory::ColorOf(item.rarity);
    const auto frame = Lux::FramedBlock(ui.Root, Inventory::MetalOf(item.rarity), 340, 24,
                                        Lerp(U::Hex("#141317"), color, 0.1f), U::Hex("#040405"), 0.75f);
    const ObjectRef face = frame.face;
    // The lights below are larger than the face, the spot alone being 460 by 400 in a block 340
    // high, so they have to be cut at its edge.
    face->Add<Mask>();
    auto spot = U::Sprite(face, Art::Glow(), Color{1, 0.95f, 0.85f, 0.1f}, "Spot", false);
    U::Place(spot, 0.5f, 1, 0, 150, 460, 400);
    auto halo = U::Sprite(face, Art::Glow(), color.WithAlpha(0.16f), "Halo", false);
    U::Place(halo, 0.5f, 0.5f, 0, 8, 330, 330);
    U::BottomStrip(U::Sprite(face, Art::Gradient(Clear, Black.WithAlpha(0.45f)), {}, "Floor", false), 0, 120);
    InventoryApp::Preview(U::Stretch(U::New("View", face), 12, 14, 12, 30), item, true);
    auto sheen = U::Stretch(U::New("Sheen", face))->Add<InvSheen>();
    sheen->period = 9;
    sheen->width = 70;
    sheen->tint.a = 0.045f;
    // The hint belongs to the two kinds that Preview shows as an Item3D. If another kind becomes
    // three-dimensional there, it has to be named here as well.
    if (item.kind != "statuette" && item.kind != "key") return;
    auto hint = Lux::T(face, Lux::Track("вращайте пальцем"), 8, InventoryApp::Faint, Align::MiddleCenter,
                       U::Wt::SemiBold);
    U::BottomStrip(hint, 10, 14);
}

// --- What is known about it ---

void AboutStatuette(const Ui& box) {
    Lux::KV(box, "Материал", "Позолота, чёрный камень", {}, 13);
    Lux::KV(box, "Высота", "32 см", {}, 13);
    // The number is the player's own id; while Net::Me is not set, 1 stands in for it.
    Lux::KV(box, "Серийный номер", "№ " + Fmt::Digits(Net::Me ? Net::Me->id : 1, 6), {}, 13);
    Lux::KV(box, "Получена", InventoryApp::Date(Game::S->startTime), {}, 13);
    Lux::KV(box, "Можно продать", "Нет — именная награда", {}, 13);
}

void AboutStack(const Ui& box, const InvItem& item) {
    Lux::KV(box, "Количество", Fmt::Num(item.count) + " шт.", {}, 13);
    Lux::KV(box, "Получено", InventoryApp::Date(item.at), {}, 13);
}

// Several cars may wait for the number of their deal: only its own record tells which one the key is for.
std::shared_ptr<Car> CarOf(const InvItem& key) {
    // A key that is not held in a deal belongs to a car the player still has, so its id is enough.
    if (key.held == 0) return Game::CarById(key.carId);
    // A negative value means the deal has no number yet and is looked up as listing 0. That value
    // can fit several records, so the car saved in the record must match the key's too. A key with
    // held at 57 needs only the record with listing 57.
    const int64_t listing = std::max<int64_t>(key.held, 0);
    for (auto& held : Game::S->netHeld)
        if (held->listing == listing && (listing != 0 || held->car == key.heldCar))
            return NetGame::Load(held->car);
    // No record fits, so there is no car to show; AboutKey turns this into a line of text.
    return nullptr;
}

std::string WhereIs(const Car& car, bool held) {
    // The deal is asked about first: a held car is loaded from its record in netHeld, and neither
    // the pledge nor the usual state is looked at for it.
    if (held) return "На сделке: ждёт покупателя или подписи";
    return Game::Pledged(car) ? "В залоге у банка" : Game::StateName(car);
}

void AboutCar(const Ui& box, const Car& car, const InvItem& key) {
    const auto kv = [&](std::string_view name, const std::string& value, MaybeColor color = {}) {
        Lux::KV(box, name, value, color, 13);
    };
    // Both are needed: a registered car with an empty plate still reads as not registered.
    const bool onRoad = car.registered && !car.plateNum.empty();
    kv("Машина", Game::CarName(car));
    kv("Номер ключа", Game::Serial(car));
    kv("Где машина", WhereIs(car, key.held != 0));
    kv("Ключ у вас с", InventoryApp::Date(car.boughtAt));
    kv("Госномер", onRoad ? Plates::Pretty(car.plateNum, car.plateReg) : "Не на учёте");
    // The colour index is wrapped to the size of the table of names, so an index too large still
    // finds a name.
    kv("Цвет", std::string(Art::CarColorName[Art::Wrapped(car.color, Art::CarColorName.size())]));
    kv("Пробег", Fmt::Num(car.mileage) + " км");
    // Rounded before the cast, which alone would cut 84.9 down to 84. The word in front is chosen
    // from the unrounded value.
    kv("Состояние", Data::CondState(car.cond) + " · " + Fmt::Num(int64_t(std::nearbyint(car.cond))) + "%");
    kv("Редкость", std::string(Inventory::NameOf(key.rarity)), Inventory::ColorOf(key.rarity));
}

// The facts go into the box, while the button goes to the sheet itself and so ends up below the
// box.
void AboutKey(Ui& ui, const Ui& box, const InvItem& item) {
    Lux::KV(box, "Тип", Inventory::KeyName(item.design), {}, 13);
    const auto car = CarOf(item);
    // The key can outlast its car, so this is an ordinary case and not an error.
    if (!car) return Lux::KV(box, "Машина", "Уже не ваша — ключ ушёл вместе с ней", {}, 13);
    AboutCar(box, *car, item);
    // A car in a deal gets no way to the garage.
    if (item.held != 0) return;
    Lux::WideButton(ui, "Открыть в «Гараже»", M,
                    [close = ui.Close] {
                        // The sheet is closed first, so that it does not stay over the app that
                        // opens. Its close action was copied into the closure, which outlives this
                        // build.
                        close();
                        Phone::I->OpenApp(AppId::Garage);
                    },
                    {.icon = Ic::Garage, .h = 46, .textSize = 14});
}

void ItemSheet(Ui& ui, const InvItem& item) {
    Showcase(ui, item);
    Case::Kicker(ui, item.rarity);
    ui.W(item.name, 22, U::Wt::Bold, White, Align::MiddleCenter);
    Lux::Ornament(ui.Root, Inventory::MetalOf(item.rarity), 150);
    ui.W(item.desc, 13, U::Wt::Regular, InventoryApp::Muted, Align::MiddleCenter);
    const Ui box = Case::Details(ui);
    if (item.kind == "statuette")
        AboutStatuette(box);
    else if (item.kind == "key")
        AboutKey(ui, box, item);
    else
        AboutStack(box, item);
}

}  // namespace

void Case::Kicker(Ui& ui, int32_t rarity) {
    auto row = ui.Row(20, 7, Align::MiddleCenter);
    Gem(row, rarity, 14);
    const std::string text =
        std::string(Inventory::NameOf(rarity)) + " · " + std::string(Inventory::StoneOf(rarity));
    auto label =
        Lux::T(row, Lux::Track(text), 9, Inventory::ColorOf(rarity), Align::MiddleCenter, U::Wt::SemiBold);
    // With no wrapping and no stretching the label keeps its own width, so the row can centre the
    // gem and the text as one group.
    label->SetWrap(false);
    U::LE(label, {.flexW = 0});
}

Ui Case::Details(Ui& ui) { return Lux::Box(ui, M, 18, InventoryApp::BoxTop, InventoryApp::BoxBottom, 16, 4); }

void InventoryApp::Inspect(const InvItem& item) {
    // An unknown kind gets the general title, just as ItemSheet gives it the general facts of a
    // stack.
    const std::string title = item.kind == "license"     ? "Документ"
                              : item.kind == "key"       ? "Ключ"
                              : item.kind == "statuette" ? "Награда"
                                                         : "Предмет";
    // The sheet is built after this call and perhaps more than once, so it keeps its own copy of
    // the item. The licence goes to a sheet of its own and never reaches ItemSheet.
    Phone::I->Sheet(
        title,
        [item](Ui& ui) {
            if (item.kind == "license")
                Case::LicenseSheet(ui, item);
            else
                ItemSheet(ui, item);
        },
        &th);
}
