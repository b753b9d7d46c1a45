// What an owner may do with his businesses. Whoever pays has paid before: the sum must be the price.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "server/Chat/Adverts.h"
#include "server/Chat/News.h"
#include "server/Clubs/Clubs.h"
#include "server/Exchange/Exchange.h"
#include "server/Staff/Staff.h"
#include "server/Works/Works.h"

namespace Server {
namespace {

namespace Firms = Game::Firms;

// Nobody keeps living workers in so many. All look for work among them, and at midnight each has its books done.
constexpr int64_t MostFirms = 200;

// Whoever helps a player can see there what he has paid.
void NotePayment(Call& call, int64_t firm, const std::string& action, int64_t price) {
    call.db.Run("INSERT INTO work_payments(player, work, action, amount, time) VALUES(?, ?, ?, ?, ?)",
                call.me, firm, action, price, call.now);
}

// Only what goes through here raises `invested`, and with it the price at a sale. Supplies are
// merely noted as a payment. The note bears the action's name from the query.
void Invest(Call& call, Firm& firm, int64_t price) {
    call.Costs(price);
    firm.invested += price;
    NotePayment(call, firm.id, call.Query("a"), price);
}

// The actions -----------------------------------------------------------------------------------------------

void Collect(Call& call, Firm& firm, const NWorkReq&, NWorksRes& reply) {
    // This refuses a till in debt as well as an empty one.
    if (firm.till < 1) throw Refuse("Касса пуста");
    Deliver(call, call.me, "money", "Выручка: " + firm.name, firm.till, "", firm.id);
    // The till is emptied only after Deliver has been given its sum.
    reply.paidOut = std::exchange(firm.till, 0);
}

// The payment buys the service alone. If supplies are low, the first order follows at once and is
// charged to the till.
void BuyOrdering(Call& call, Firm& firm, const NWorkReq&, NWorksRes&) {
    if (firm.autoSupply) throw Refuse("Автозаказ уже подключён");
    Invest(call, firm, OrderingPrice(firm));
    firm.autoSupply = firm.autoOn = true;
    OrderSupplies(call, firm);
}

// `autoSupply` says that the service was bought, `autoOn` that it is running. Switching it on with
// low supplies orders immediately; switching it off makes OrderSupplies return without buying.
void SwitchOrdering(Call& call, Firm& firm, const NWorkReq& request, NWorksRes&) {
    if (!firm.autoSupply) throw Refuse("Сначала подключите автозаказ");
    firm.autoOn = request.open;
    OrderSupplies(call, firm);
}

void HireAccountant(Call& call, Firm& firm, const NWorkReq&, NWorksRes&) {
    if (firm.accountant) throw Refuse("Бухгалтер уже нанят");
    Invest(call, firm, AccountantPrice(firm));
    firm.accountant = firm.accountantOn = true;
    firm.accountantAt = call.now + AccountantEvery;
}

// Either way the wait starts anew, so switching off and on again puts the accountant's next time a
// full AccountantEvery from now.
void SwitchAccountant(Call& call, Firm& firm, const NWorkReq& request, NWorksRes&) {
    if (!firm.accountant) throw Refuse("Сначала наймите бухгалтера");
    firm.accountantOn = request.open;
    firm.accountantAt = call.now + AccountantEvery;
}

// The sum travels in `request.salary`, a field that SetSalary and ChooseSupplier use for other
// values. Both 0 and MostKept itself are allowed.
void KeepBack(Call&, Firm& firm, const NWorkReq& request, NWorksRes&) {
    if (request.salary < 0 || request.salary > Firms::MostKept)
        throw Refuse("Остаток — до " + Fmt::Short(Firms::MostKept));
    firm.keep = request.salary;
}

void Upgrade(Call& call, Firm& firm, const NWorkReq&, NWorksRes&) {
    if (firm.level >= MaxWorkLevel) throw Refuse("У бизнеса уже максимальный уровень");
    // The price belongs to the level being left, so it has to be reckoned before `level` goes up.
    Invest(call, firm, firm.Type().LevelPrice(firm.level));
    firm.level++;
}

// The plant may have sold its goods since the price was shown: what was paid too much comes back.
void Supply(Call& call, Firm& firm, const NWorkReq& request, NWorksRes&) {
    // The amount is in points and may at most fill the store; a full one accepts nothing.
    if (request.amount < 1 || request.amount > FullStock - firm.supplies)
        throw Refuse("Столько не поместится");
    const int64_t price = TakeSupplies(call, firm, request.amount);
    // The price is known only once TakeSupplies has looked at the plant's stock, so the payment is
    // compared here and not by Costs. Of 1,000 paid, a price of 900 sends 100 back, while a price
    // of 1,100 is refused with the new price.
    const int64_t tooMuch = call.Paid() - price;
    if (tooMuch < 0) throw WrongPrice(price);
    NotePayment(call, firm.id, "supply", price);
    if (tooMuch) Deliver(call, call.me, "money", "Возврат: Запасы: " + firm.name, tooMuch, "", firm.id);
}

void SetSalary(Call& call, Firm& firm, const NWorkReq& request, NWorksRes& reply) {
    const auto& type = firm.Type();
    const auto position = static_cast<size_t>(request.pos);
    // The sign is tested on the request itself, since a negative number turns into a huge one in
    // the cast to size_t.
    if (request.pos < 0 || position >= type.positions.size()) throw Refuse("Такой должности нет");
    const int64_t least = type.Least(position), most = type.Most(position);
    if (request.salary < least || request.salary > most)
        throw Refuse("Зарплата — от " + Fmt::Rub(least) + " до " + Fmt::Rub(most));
    firm.salaries.at(position) = request.salary;
    // A loss does not stop the change; it only adds a note. A shift that brings 1,250 with a
    // salary of 1,300 and supplies worth 50 leaves -100, and the owner reads that each shift
    // brings 100 less than it costs. Short supplies cut the revenue, so the advice then is to
    // refill them first.
    const int64_t left = RevenueOfShift(call, firm, position, firm.supplies >= SuppliesOfShift) -
                         request.salary - SuppliesOfOneShift(firm);
    if (left < 0)
        reply.note = "«" + std::string(type.positions[position].name) + "»: каждая смена приносит на " +
                     Fmt::Rub(-left) + " меньше, чем стоит. " +
                     (firm.supplies < SuppliesOfShift ? "Пополните запасы."
                                                      : "Снизьте зарплату или прокачайте бизнес.");
}

void SetOpen(Call&, Firm& firm, const NWorkReq& request, NWorksRes&) { firm.open = request.open; }

// The pay shown is the highest among the positions: salaries of 500 and 800 give "до 800". The
// list must not be empty for `max`; OpenFirm and Read fill it by the positions of the type.
NMsg AdvertOf(Call& call, const Firm& firm) {
    const auto& type = firm.Type();
    NMsg card;
    card.ck = "work";
    card.cr = firm.id;
    card.ct = firm.name;
    card.cs = "до " + Fmt::Rub(std::ranges::max(firm.salaries)) + " за смену";
    card.ci = std::string(type.name) + "\nСмена " + std::to_string(type.secs) + " сек, оплата сразу";
    card.ci += Chat::Said(call, firm.about);
    card.cp = type.color;
    card.cm = firm.logo;
    return card;
}

void Bump(Call& call, Firm& firm, const NWorkReq&, NWorksRes&) {
    if (!firm.open) throw Refuse("Сначала откройте набор сотрудников");
    // A new advert is allowed from exactly AdvertEvery seconds after the last one.
    if (call.now - firm.bumpedAt < NMsg::AdvertEvery) throw Refuse("О вакансиях недавно писали");
    // The top takes it also where the chat has had enough.
    Chat::Advertise(call, AdvertOf(call, firm), firm.region);
    firm.bumpedAt = call.now;
}

void Wholesale(Call&, Firm& firm, const NWorkReq& request, NWorksRes&) {
    // Here the amount is a percentage, held between 0 and 100. Half of a stock of 250 is 125; a
    // share that rounds down to 0 is refused below.
    const int64_t goods = firm.stock * std::clamp(request.amount, 0, 100) / 100;
    if (goods < 1) throw Refuse("Склад пуст");
    SellToState(firm, goods);
}

// Only a plant has a discount, and only one of the listed steps. It takes effect at the buyers'
// next purchase, when TakeSupplies reads the plant again.
void SetDiscount(Call&, Firm& firm, const NWorkReq& request, NWorksRes&) {
    if (!firm.Type().plant || !std::ranges::count(Firms::Discounts, request.amount))
        throw Refuse("Такой скидки нет");
    firm.discount = request.amount;
}

void ChooseSupplier(Call& call, Firm& firm, const NWorkReq& request, NWorksRes&) {
    // `request.salary` carries the plant's id here; 0 or less means to go without a supplier.
    if (request.salary > 0) {
        const auto& plant = NeedFirm(call, request.salary).Type();
        // A plant may not have a supplier. If it named itself, TakeSupplies would save one copy of
        // the row and Manage would then write its own older copy over it.
        if (firm.Type().plant || !plant.plant || plant.cat != firm.Type().cat)
            throw Refuse("Этот завод выпускает другие товары");
    }
    // `bought` counts purchases from the present supplier, so it starts again with another one.
    // The comparison needs the old value and must come before the assignment.
    if (request.salary != firm.supplier) firm.bought = 0;
    firm.supplier = std::max<int64_t>(0, request.salary);
}

// An action changes the firm in memory and leaves saving it to Manage. It refuses by throwing, and
// then Manage does not reach Keep.
struct Action {
    std::string_view name;
    void (*run)(Call&, Firm&, const NWorkReq&, NWorksRes&);
};
// The names are what the request sends as `a`. Invest also writes them into work_payments, so
// renaming one changes what is recorded there.
constexpr Action actions[] = {
    {"collect", Collect},
    {"auto_on", SwitchOrdering},
    {"buy_auto", BuyOrdering},
    {"acc_on", SwitchAccountant},
    {"buy_acc", HireAccountant},
    {"keep", KeepBack},
    {"upgrade", Upgrade},
    {"supply", Supply},
    {"salary", SetSalary},
    {"open", SetOpen},
    {"bump", Bump},
    {"wholesale", Wholesale},
    {"b2b", SetDiscount},
    {"supplier", ChooseSupplier},
};

// Routes --------------------------------------------------------------------------------------------------

void Manage(Call& call, const NWorkReq& request, NWorksRes& reply) {
    auto firm = OwnFirm(call, Engine::Strings::ToInt(call.arg).value_or(0));
    const auto name = call.Query("a");
    // Closing stands outside the table because it deletes the row: afterwards there is no firm
    // left to keep or show.
    if (name == "close") {
        reply.paidOut = SellFirm(call, firm);
        return ShowOwn(call, reply);
    }
    const auto* action = std::ranges::find(actions, name, &Action::name);
    if (action == std::end(actions)) throw Refuse("Такого действия нет");
    action->run(call, firm, request, reply);
    Keep(call, firm);
    ShowFirm(call, firm, reply);
}

void Create(Call& call, const NWorkReq& request, NWorksRes& reply) {
    const auto& type = TypeOfWork(request.type);
    const auto name = ProperFirmName(call, request.name);
    if (Card(call, call.me).bizForm < 1) throw Refuse("Сначала оформите статус в «Госслуге»");
    NeedLevel(call, Firms::OwnersLevel, "Свой бизнес можно открыть");
    if (call.db.Find("SELECT count(*) FROM works WHERE owner = ?", call.me).Number(0) >= MostFirms)
        throw Refuse("У вас уже " + std::to_string(MostFirms) + " бизнесов — продайте один");
    // The payment is checked after the other conditions, so a player who may not open a business
    // hears that reason first.
    call.Costs(type.Price());
    const auto firm =
        OpenFirm(call, call.me, type, name, Engine::Strings::Cut(OneLine(request.desc), Firms::LongestAbout));
    // NotePayment is enough here, since OpenFirm has already put the price into `invested`.
    NotePayment(call, firm.id, "create", type.Price());
    // A muted player still gets his business, but the town is not told.
    if (!Staff::Muted(call))
        Chat::TellTown(call, Card(call, call.me).nick + " открывает бизнес «" + name + "»");
    ShowFirm(call, firm, reply);
}

// Before a company closes, its owner's businesses are sold. He may ask again when the answer was lost: then
// none is left, and the answer is the same yes.
void Liquidate(Call& call, const NWorkReq&, NWorksRes& reply) {
    // Tested before the first sale, so a refusal leaves all his businesses as they were.
    if (ManagesCompany(call, call.me))
        throw Refuse("Вы управляете компанией на бирже — сначала ликвидируйте её или продайте контроль");
    for (auto& firm : FirmsOf(call, call.me)) reply.paidOut += SellFirm(call, firm);
    ShowOwn(call, reply);
}

}  // namespace

// Long names are cut, short ones refused. The check for an own name sees the cut text, so callers
// must store the result and not what was typed.
std::string ProperFirmName(Call& call, const std::string& typed) {
    auto name = Engine::Strings::Cut(OneLine(typed), Firms::LongestName);
    if (Engine::Strings::Length(name) < Firms::ShortestName) throw Refuse("Придумайте название");
    NeedOwnName(call, name);
    return name;
}

// The money goes to the firm's owner, who need not be the caller. The row is gone by then, so the
// name and id in the message come from the copy in hand.
int64_t SellFirm(Call& call, const Firm& firm) {
    const int64_t sum = EndFirm(call, firm, SoldByOwner);
    if (sum > 0) Deliver(call, firm.owner, "money", "Продажа бизнеса: " + firm.name, sum, "", firm.id);
    return sum;
}

void AddOwnerRoutes(Routes& routes) {
    constexpr auto session = Routes::Access::Session;
    routes.Post<NWorkReq, NWorksRes>("/api/works/create", Create);
    routes.Post<NWorkReq, NWorksRes>("/api/works/liquidate", Liquidate, session, Transaction::Safe);
    routes.Post<NWorkReq, NWorksRes>("/api/works/{}/manage", Manage, session, Transaction::Safe);
}

}  // namespace Server
