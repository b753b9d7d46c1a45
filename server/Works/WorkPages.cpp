// What the phones see of businesses. A list carries only what its cards show, and money only its owner hears
// of.
#include <algorithm>
#include <map>

#include "Engine/Strings.h"
#include "Game/SearchFor.h"
#include "server/Clubs/Clubs.h"
#include "server/Logos.h"
#include "server/Staff/Staff.h"
#include "server/Works/Works.h"

namespace Server {
namespace {

// Turns firms into what a phone is sent. Badge is the base of each card; Vacancy extends it for
// everybody and OwnCard for the owner, and ShowFirm builds the full page on Vacancy, adding the
// books if the owner asks. List, Look, Review and SetLogo end in ShowOwn, which adds the player's
// own firms and his running shift, so it has to run after any change. Only reviews and logos are
// written here, and both also change the Firm, which is then given to Keep.
constexpr int32_t MostListed = 150, MostLookedAt = 1000, MostOfOwner = 20, MostReviews = 20, MostStaff = 100;
constexpr int64_t OnTopFor = 3600;  // seconds after an advert

// What every card of a business shows
NWork Badge(const Firm& firm) {
    const auto& type = firm.Type();
    NWork w;
    w.id = firm.id;
    w.name = firm.name;
    w.typeName = type.name;
    w.icon = type.icon;
    w.color = type.color;
    w.logoVer = firm.logo;
    w.supplies = firm.supplies;
    w.shiftsToday = firm.today.players + firm.today.bots;
    w.workersWeek = firm.workersWeek;
    return w;
}

// Sent to everybody who looks, so the till must not be added here: it belongs in OwnCard and
// FillBooks.
NWork Vacancy(Call& call, const Firm& firm) {
    const auto& type = firm.Type();
    auto w = Badge(firm);
    w.secs = type.secs;
    w.paid = firm.paid;
    w.reviewsCount = firm.reviews;
    // Without reviews it is 0 instead of a division by zero; 13 stars from 3 reviews give about
    // 4.33.
    w.rating = firm.reviews ? static_cast<float>(firm.stars) / static_cast<float>(firm.reviews) : 0;
    // The same test as in the order of List, so the mark and the place on top end together.
    w.bumped = firm.bumpedAt > call.now - OnTopFor;
    w.tags.assign(type.tags.begin(), type.tags.end());
    return w;
}

NWork OwnCard(Call& call, const Firm& firm) {
    auto w = Badge(firm);
    w.till = firm.till;
    w.open = firm.open;
    if (firm.Type().plant) w.tender = OrderOf(call, firm.id);  // told to whoever closes his company
    return w;
}

// Expects a salary for each position of the type: at() throws if the firm has fewer.
void FillPositions(Call& call, const Firm& firm, NWork& w) {
    const auto& type = firm.Type();
    for (size_t i = 0; i < type.positions.size(); i++) {
        // mult compares the usual salaries, not those this owner set: a usual 1500 against 1000 in
        // the lowest position is 1.5.
        NWorkPosView view{.index = static_cast<int32_t>(i),
                          .level = LevelOfPosition(i),
                          .rank = static_cast<int32_t>(i),
                          .name = type.positions[i].name,
                          .desc = type.positions[i].desc,
                          .min = type.Least(i),
                          .max = type.Most(i),
                          .salary = firm.salaries.at(i),
                          .mult = static_cast<float>(type.Usual(i)) / static_cast<float>(type.Usual(0))};
        // The same rule NeedPromotion applies at the start of a shift: shifts in the position one
        // below, in this firm. The two have to change together, or the phone promises what Start
        // refuses.
        if (i > 0) {
            view.needShifts = ShiftsForPromotion;
            view.myShifts = static_cast<int32_t>(ShiftsOn(call, firm.id, call.me, i - 1));
            view.needPos = type.positions[i - 1].name;
        }
        w.pos.push_back(std::move(view));
    }
}

void FillReviews(Call& call, const Firm& firm, NWork& w) {
    // Reviews of the same second are ordered by player, so that their order does not change
    // between calls.
    for (auto row = call.db.Find("SELECT player, time, stars, text FROM work_reviews WHERE work = ? "
                                 "ORDER BY time DESC, player LIMIT ?",
                                 firm.id, MostReviews);
         row; row.Next()) {
        const auto card = CardOrGone(call, row.Number(0));
        w.reviews.push_back({.player = card.id,
                             .time = row.Number(1),
                             .nick = card.nick,
                             .text = row.Text(3),
                             .stars = static_cast<int32_t>(row.Number(2)),
                             .avatar = card.avatar,
                             .photo = card.photo});
    }
}

// All of them for the owner; a worker finds himself there, and so that he may write a review.
void FillStaff(Call& call, const Firm& firm, NWork& w) {
    // 0 lets every row through, because 0 is in (0, player) whoever the player is. With 7 only the
    // rows of player 7 remain, and one who never worked here gets an empty list.
    const int64_t only = firm.owner == call.me ? 0 : call.me;
    for (auto row =
             call.db.Find("SELECT player, sum(shifts), sum(earned), max(last) FROM work_staff WHERE work = ? "
                          "AND ? IN (0, player) GROUP BY player ORDER BY max(last) DESC LIMIT ?",
                          firm.id, only, MostStaff);
         row; row.Next()) {
        const int64_t player = row.Number(0);
        const bool bot = player < 0;
        // Bots go out with player 0 and the flag, not with their negative ids. Shifts and earnings
        // are summed over all positions the worker has held.
        w.topWorkers.push_back({.player = bot ? 0 : player,
                                .shifts = row.Number(1),
                                .earned = row.Number(2),
                                .last = row.Number(3),
                                .nick = bot ? BotName(player) : CardOrGone(call, player).nick,
                                .bot = bot});
    }
}

void FillPlant(Call& call, const Firm& firm, NWork& w) {
    w.b2bPct = firm.discount;
    w.buyers = static_cast<int32_t>(
        call.db.Find("SELECT count(*) FROM works WHERE supplier = ?", firm.id).Number(0));
    w.stock = firm.stock;
    w.stockCap = firm.Type().StockRoom();
    // Turns goods back into money, the reverse of what Work does with a plant's revenue. If
    // StatePays were 50, a revenue of 300 would be stored as 600 and shown here as 300.
    w.wholesale = firm.stock * StatePays / 100;
    w.made = firm.made;
    w.b2bSold = firm.soldToShops;
    w.stateSold = firm.soldToState;
    w.tenderWon = firm.ordersWon;
    w.tender = OrderOf(call, firm.id);
    w.restUntil = RestsUntil(call, firm.id);
}

void FillSupplier(Call& call, const Firm& firm, NWork& w) {
    // A supplier of 0 means none. If one is named but no longer found, the page likewise shows no
    // supplier, and the fields keep their defaults.
    const auto plant = firm.supplier ? FindFirm(call, firm.supplier) : std::nullopt;
    if (!plant) return;
    w.supplier = plant->id;
    w.supplierName = plant->name;
    w.supplierNick = CardOrGone(call, plant->owner).nick;
    w.supplierPct = plant->discount;
    w.supplierStock = plant->stock;
    w.b2bBought = firm.bought;
}

// What a shift brings on average, with the supplies that are there
void FillShift(Call& call, const Firm& firm, NWork& w) {
    // Each position weighs the same, however often it is really worked.
    int64_t revenue = 0, salaries = 0;
    for (size_t i = 0; i < firm.salaries.size(); i++) {
        // The same condition as in Work, so the page shows the lower revenue as soon as the next
        // shift would get it.
        revenue += RevenueOfShift(call, firm, i, firm.supplies >= SuppliesOfShift);
        salaries += firm.salaries[i];
    }
    // Divides below, so a firm needs at least one salary.
    const auto positions = static_cast<int64_t>(firm.salaries.size());
    w.revGross = revenue / positions;
    w.supplyPerShift = SuppliesOfOneShift(firm);
    // With revenues of 300 and 600, salaries of 100 and 200 and supplies for 50, the gross is 450
    // and 450 - 150 - 50 = 250 remain. Below zero, an average shift costs the owner money.
    w.revPerShift = w.revGross - salaries / positions - w.supplyPerShift;
}

// Holds the till, profits and prices, so call it only once the owner is known to be the one
// asking, as ShowFirm does.
void FillBooks(Call& call, const Firm& firm, NWork& w) {
    const auto& type = firm.Type();
    w.till = firm.till;
    w.revenue = firm.revenue;
    w.revenueToday = firm.today.revenue;
    w.supplyCost = type.SupplyPrice();
    w.upgradeCost = type.LevelPrice(firm.level);
    w.autoSupply = firm.autoSupply;
    w.autoOn = firm.autoOn;
    w.autoSupplyPrice = OrderingPrice(firm);
    w.accountant = firm.accountant;
    w.accOn = firm.accountantOn;
    w.accountantPrice = AccountantPrice(firm);
    w.keep = firm.keep;
    w.bumpedAt = firm.bumpedAt;
    w.ownerPaidOut = firm.paidOut;
    w.sellPrice = firm.invested * SoldByOwner / 100;
    w.realAt = firm.realAt;
    w.realToday = firm.today.players;
    w.botToday = firm.today.bots;
    // firm.last is the last day that had shifts: EndDay leaves it alone after an empty one, so
    // these can be older than yesterday.
    w.yRev = firm.last.revenue;
    w.yPaid = firm.last.paid;
    w.yUse = firm.last.supplies;
    w.lossDays = firm.lossDays;
    FillShift(call, firm, w);
    type.plant ? FillPlant(call, firm, w) : FillSupplier(call, firm, w);
}

// Routes --------------------------------------------------------------------------------------------------

void Types(Call&, NWorksRes& reply) {
    for (auto& type : WorkTypes()) reply.types.push_back(Shown(type));
}

// However many somebody has and advertises, the others' come before his twenty-first. With words all are searched as
// the phone does it.
void List(Call& call, NWorksRes& reply) {
    if (!call.Query("after").empty()) return ShowOwn(call, reply);  // a phone that has just logged in
    struct Open {
        int64_t id;
        std::string owner;
    };
    // late takes what an owner has beyond MostOfOwner. Both keep the order of the query.
    std::vector<Open> first, late;
    std::map<int64_t, int32_t> ofOwner;
    const SearchFor wanted(call.Query("q"));
    // Adverts of the last hour come first, the newest on top, then the busiest; the id settles
    // ties. The name is taken out of body only when there are words to search. At most
    // MostLookedAt rows are examined, so a match further down is not found.
    auto row = call.db.Find(
        "SELECT works.id, first, last, owner, type, iif(?, body ->> 'name', '') "
        "FROM works JOIN accounts ON accounts.id = owner WHERE open = 1 AND owner != ? "
        "ORDER BY iif(bumpedAt > ?, bumpedAt, 0) DESC, busy DESC, works.id LIMIT ?",
        static_cast<bool>(wanted), call.me, call.now - OnTopFor, MostLookedAt);
    // Stops once first is full: nothing from late could get in any more.
    for (; row && std::ssize(first) < MostListed; row.Next()) {
        const auto owner = Engine::Strings::Trim(row.Text(1) + " " + row.Text(2));
        const auto& type = TypeOfWork(static_cast<int32_t>(row.Number(4)));
        // Any one of the three is enough. Only matches count towards the owner's limit: his 20th
        // still goes to first, his 21st makes 21 > 20 and goes to late.
        if (wanted.In(row.Text(5)) || wanted.In(owner) || wanted.In(type.name))
            (++ofOwner[row.Number(3)] > MostOfOwner ? late : first).push_back({row.Number(0), owner});
    }
    // Late ones only fill free places: with 140 in first and 30 in late, 10 of the late ones are
    // shown.
    first.insert(first.end(), late.begin(), late.end());
    if (first.size() > MostListed) first.resize(MostListed);
    // Firms are loaded only now, for the few that are listed and not for each row examined.
    for (auto& open : first) {
        const auto firm = NeedFirm(call, open.id);
        auto w = Vacancy(call, firm);
        w.ownerNick = open.owner;
        // For accounts with neither a first nor a last name.
        if (w.ownerNick.empty()) w.ownerNick = CardOrGone(call, firm.owner).nick;
        for (int64_t salary : firm.salaries) w.pos.push_back({.salary = salary});
        reply.list.push_back(std::move(w));
    }
    ShowOwn(call, reply);
}

void Look(Call& call, NWorksRes& reply) {
    ShowFirm(call, NeedFirm(call, Engine::Strings::ToInt(call.arg).value_or(0)), reply);
}

void Review(Call& call, const NWorkReq& request, NWorksRes& reply) {
    auto firm = NeedFirm(call, Engine::Strings::ToInt(call.arg).value_or(0));
    // Employ writes this row when a shift is paid, so a shift still running or left early gives no
    // right to a review.
    if (!call.db.Find("SELECT 1 FROM work_staff WHERE work = ? AND player = ?", firm.id, call.me))
        throw Refuse("Отзыв можно оставить после первой смены");
    if (request.stars < 1 || request.stars > 5) throw Refuse("Поставьте от 1 до 5 звёзд");
    // Stars without words need no voice.
    if (!request.text.empty()) Staff::NeedVoice(call);
    call.db.Run("INSERT OR REPLACE INTO work_reviews(work, player, time, stars, text) VALUES(?, ?, ?, ?, ?)",
                firm.id, call.me, call.now, request.stars,
                Engine::Strings::Cut(OneLine(request.text), NWorkReq::LongestText));
    // Counted anew instead of added up, because a review may replace an earlier one whose stars
    // must go. The new row is already in, so the sum has at least one to add.
    const auto all = call.db.Find("SELECT count(*), sum(stars) FROM work_reviews WHERE work = ?", firm.id);
    firm.reviews = static_cast<int32_t>(all.Number(0));
    firm.stars = static_cast<int32_t>(all.Number(1));
    Keep(call, firm);
    ShowFirm(call, firm, reply);
}

// Phones keep logos by their version: none comes twice, as in Logos.h.
void SetLogo(Call& call, const NPhotoReq& request, NWorksRes& reply) {
    auto firm = OwnFirm(call, Engine::Strings::ToInt(call.arg).value_or(0));
    call.Limit("work logo", 6, 60);
    // An empty picture takes the logo away.
    if (request.data.empty()) {
        DropFirmLogo(call, firm);
    } else {
        call.db.Run("INSERT OR REPLACE INTO work_logos(work, data) VALUES(?, ?)", firm.id,
                    SmallPicture(request.data));
        // Higher than any version before, even if the clock went back: with logos at 1700 and a
        // clock at 1500 it becomes 1701. logos remembers the highest after the logo itself is
        // dropped.
        firm.logo = firm.logos = static_cast<int32_t>(std::max<int64_t>(firm.logos + 1, call.now));
        Keep(call, firm);
    }
    // Read again because DropFirmLogo changes its own copy, and this firm would still show the old
    // logo.
    ShowFirm(call, NeedFirm(call, firm.id), reply);
}

std::string Logo(Call& call) { return LogoAskedFor(call, "work_logos"); }

// Null when he is not on a shift. The pay includes the VIP share as of now, by the same PayOfShift
// that counts at the end.
std::shared_ptr<NWorkShift> ShiftOf(Call& call, int64_t player) {
    auto row =
        call.db.Find("SELECT id, work, start, ends, pay, pos FROM work_shifts WHERE player = ?", player);
    if (!row) return nullptr;
    const auto firm = NeedFirm(call, row.Number(1));
    const auto& type = firm.Type();
    const auto position = static_cast<size_t>(row.Number(5));
    return std::make_shared<NWorkShift>(NWorkShift{.id = row.Number(0),
                                                   .work = firm.id,
                                                   .start = row.Number(2),
                                                   .ends = row.Number(3),
                                                   .pay = PayOfShift(call, player, row.Number(4)),
                                                   .pos = static_cast<int32_t>(position),
                                                   .workName = firm.name,
                                                   .posName = type.positions.at(position).name,
                                                   .typeName = type.name});
}

}  // namespace

// Takes a copy: the caller's firm keeps the old logo number, and giving that one to Keep later
// would bring it back. logos is left as it is, so the next logo gets a new version.
void DropFirmLogo(Call& call, Firm firm) {
    call.db.Run("DELETE FROM work_logos WHERE work = ?", firm.id);
    firm.logo = 0;
    Keep(call, firm);
}

// Adds to reply.mine without clearing it, so call it once for a reply: twice would list each firm
// double.
void ShowOwn(Call& call, NWorksRes& reply) {
    for (auto& firm : FirmsOf(call, call.me)) reply.mine.push_back(OwnCard(call, firm));
    reply.shift = ShiftOf(call, call.me);
    reply.shiftsToday = static_cast<int32_t>(ShiftsToday(call, call.me));
    reply.shiftsCap = ShiftsADay;
}

// Shows the firm as given, without reading it again, so the caller passes it with his changes
// made. Calls ShowOwn itself.
void ShowFirm(Call& call, const Firm& firm, NWorksRes& reply) {
    auto w = Vacancy(call, firm);
    w.type = firm.type;
    w.desc = firm.about;
    w.open = firm.open;
    w.level = firm.level;
    w.cat = firm.Type().cat;
    w.prod = firm.Type().plant;
    w.ownerNick = CardOrGone(call, firm.owner).nick;
    FillPositions(call, firm, w);
    FillReviews(call, firm, w);
    FillStaff(call, firm, w);
    // The one gate before the books: everything above it is seen by all.
    if (firm.owner == call.me) {
        w.mine = true;
        FillBooks(call, firm, w);
    }
    reply.work = std::make_shared<NWork>(std::move(w));
    ShowOwn(call, reply);
}

void AddWorkPageRoutes(Routes& routes) {
    // Must not end up in Look: "types" is no number there and would be taken for firm 0.
    routes.Get<NWorksRes>("/api/works/types", Types);
    routes.Get<NWorksRes>("/api/works", List);
    routes.Get<NWorksRes>("/api/works/{}", Look);
    routes.Post<NWorkReq, NWorksRes>("/api/works/{}/review", Review);
    routes.Post<NPhotoReq, NWorksRes>("/api/works/{}/logo", SetLogo);
    routes.GetBytes("/api/worklogo/{}", Logo);
}

}  // namespace Server
