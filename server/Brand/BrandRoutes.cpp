// A brand itself: how it is registered, shown, changed and sold.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Company/Forms.h"
#include "server/Brand/Brands.h"
#include "server/Chat/News.h"
#include "server/Clubs/Clubs.h"
#include "server/Logos.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

// The picture is kept in brand_logos under the brand's id. CloseBrand clears that table and the
// logo column with statements of its own, so a change in how logos are stored has to be made there
// too.
const Logos logos{"brands", "brand_logos"};

constexpr int32_t LongestCompany = 60;
constexpr int32_t MostShown = 100;  // of all brands, those that sell best

// Takes "#" and exactly six hex digits: "#1a2B3c" passes, "#fff" and an empty text are refused.
// The text is kept as typed, without folding its case.
std::string ProperColor(const std::string& color) {
    if (Engine::Strings::Match(color, "^#[0-9A-Fa-f]{6}$").empty()) throw Refuse("Такого цвета нет");
    return color;
}

// Names stand on cars, in their keys: no two are alike, for good.
std::string ProperName(Call& call, const std::string& typed) {
    // Cleaning comes first, so that the length, the comparison with other names and the stored
    // name all concern the same text.
    const auto name = CustomCars::Clean(OneLine(typed));
    NeedOwnName(call, name);
    NeedLength("Название", name, CustomCars::ShortestName, CustomCars::LongestName);
    // Neither query filters by owner. A sold brand whose row CloseBrand has kept therefore still
    // holds its name, while one whose row was deleted does not.
    if (call.db.Find("SELECT 1 FROM brands WHERE folded = ?", Engine::Strings::Lower(name)) ||
        LikeOneOf(call.db.Find("SELECT name FROM brands"), name))
        throw Refuse("Марка «" + name + "» уже есть");
    return name;
}

// Unlike a name, a motto that is too long is shortened, not refused.
std::string ProperMotto(const std::string& typed) {
    return Engine::Strings::Cut(OneLine(typed), CustomCars::LongestMotto);
}

// Reads the columns by position, in the order of Shown, so the two must change together. The card
// and the models are looked up anew for each brand.
NBrand Show(Call& call, const Row& row) {
    const auto owner = CardOrGone(call, row.Number(1));
    return {.id = row.Number(0),
            .owner = row.Number(1),
            .created = row.Number(2),
            .revenue = row.Number(3),
            .soldAll = row.Number(4),
            .boostAt = row.Number(5),
            .rushAt = row.Number(6),
            .logoVer = static_cast<int32_t>(row.Number(7)),
            .ownerNick = owner.nick,
            .company = row.Text(8),
            .name = row.Text(9),
            .color = row.Text(10),
            .motto = row.Text(11),
            .models = ModelsOf(call, row.Number(0))};
}
// It ends inside the WHERE clause, with a space, so that callers can append "AND ..." or "ORDER BY
// ...". Brands that CloseBrand has kept without an owner stay out through owner > 0.
constexpr std::string_view Shown =
    "SELECT id, owner, created, revenue, soldAll, boostAt, rushAt, logo, company, name, color, motto "
    "FROM brands WHERE owner > 0 ";

void List(Call& call, NBrandsRes& reply) {
    for (auto row = call.db.Find(std::string(Shown) + "ORDER BY revenue DESC, id LIMIT ?", MostShown); row;
         row.Next())
        reply.brands.push_back(Show(call, row));
    // ShowOwn puts the clock into reply.now, so the reset to 0 has to come after it.
    ShowOwn(call, reply);
    reply.now = 0;  // else no answer would ever be the same as the last one
}

// With money it is a new one, without an edit of one's own: phones use one route for both.
void Register(Call& call, const NBrandReq& request, NBrandsRes& reply) {
    call.Limit("brand", 20, 60);
    call.Costs(CustomCars::BrandFee);
    // OwnBrand, ShowOwn and CloseBrand look a brand up by its owner and take the first row, so an
    // owner must never have two.
    if (call.db.Find("SELECT 1 FROM brands WHERE owner = ?", call.me)) throw Refuse("У вас уже есть марка");
    NeedLevel(call, CustomCars::DealerLevel, "Открыть дилерский центр можно");
    const auto card = Card(call, call.me);
    if (card.bizForm < Game::LimitedCompany)
        throw Refuse("Нужна компания ООО. Если она у вас уже есть, попробуйте через минуту");
    const auto name = ProperName(call, request.name);
    // The color and the motto are checked while the arguments are made, so a refusal comes before
    // anything is written. The folded name must be made by the same Lower that ProperName searches
    // with. The company's name is copied as it is now; a later edit does not renew it.
    call.db.Run(
        "INSERT INTO brands(owner, created, name, folded, company, color, motto) VALUES(?, ?, ?, ?, ?, ?, ?)",
        call.me, call.now, name, Engine::Strings::Lower(name),
        Engine::Strings::Cut(card.bizName, LongestCompany), ProperColor(request.color),
        ProperMotto(request.motto));
    // A muted player gets his brand all the same, only the town does not hear of it.
    if (!Staff::Muted(call)) Chat::TellTown(call, card.nick + " открывает дилерский центр «" + name + "»");
    ShowOwn(call, reply);
}

void RegisterOrEdit(Call& call, const NBrandReq& request, NBrandsRes& reply) {
    if (call.Paid()) return Register(call, request, reply);
    // Only color and motto change; a name in the request is ignored, because the keys of cars
    // already contain it. OwnBrand refuses here when a player without a brand sends no payment.
    call.db.Run("UPDATE brands SET color = ?, motto = ? WHERE id = ?", ProperColor(request.color),
                ProperMotto(request.motto), OwnBrand(call).id);
    ShowOwn(call, reply);
}

void SetLogo(Call& call, const NClubReq& request, NBrandsRes& reply) {
    const Brand brand = OwnBrand(call);
    call.Limit("brand logo", 6, 60);
    logos.Set(call, brand.id, request.data);
    ShowOwn(call, reply);
}

std::string Logo(Call& call) { return LogoAskedFor(call, "brand_logos"); }

// Half of the fee and of the factories; what is built or being built counts as it cost.
int64_t Worth(Call& call, const Brand& brand) {
    // The fee and the factory prices are added up whole and halved once at the end. With a fee of
    // 100, factories of 50 and 25, and a model that costs 10 with 3 in stock and 2 queued, it is
    // 175 / 2 = 87, plus 50, so 137.
    int64_t half = CustomCars::BrandFee, goods = 0;
    for (auto row = call.db.Find("SELECT kind FROM brand_factories WHERE brand = ?", brand.id); row;
         row.Next())
        half += CustomCars::FactoryOf(static_cast<int32_t>(row.Number(0))).price;
    for (auto& model : ModelsOf(call, brand.id)) goods += model.cost * (model.stock + model.queued);
    return half / 2 + goods;
}

// He who asks again after a lost answer has no brand any more, and the money is with him.
void SellAll(Call& call, const NEmpty&, NBrandsRes&) {
    if (!call.db.Find("SELECT 1 FROM brands WHERE owner = ?", call.me)) return;
    const Brand brand = OwnBrand(call);
    // Worth has to be worked out before CloseBrand, which deletes the factories and batches and
    // empties the stock that it counts.
    Deliver(call, call.me, "money", "Продажа: дилерский центр «" + brand.name + "»", Worth(call, brand));
    CloseBrand(call, call.me);
}

}  // namespace

void DropBrandLogo(Call& call, int64_t brand) { logos.Drop(call, brand); }

// The columns fill Brand by position, so their order must stay that of its fields.
Brand OwnBrand(Call& call) {
    const auto row =
        call.db.Find("SELECT id, owner, name, boostAt, rushAt FROM brands WHERE owner = ?", call.me);
    if (!row) throw Refuse("У вас нет марки");
    return {row.Number(0), row.Number(1), row.Text(2), row.Number(3), row.Number(4)};
}

// Sets the clock even for a player without a brand; reply.mine then stays unset. Handlers that
// change something call this last, so that the answer shows the new state.
void ShowOwn(Call& call, NBrandsRes& reply) {
    reply.now = call.now;
    const auto row = call.db.Find(std::string(Shown) + "AND owner = ?", call.me);
    if (!row) return;
    auto mine = std::make_shared<NBrand>(Show(call, row));
    for (auto one = call.db.Find(
             "SELECT id, built, kind, region FROM brand_factories WHERE brand = ? ORDER BY id", mine->id);
         one; one.Next())
        mine->factories.push_back({one.Number(0), one.Number(1), static_cast<int32_t>(one.Number(2)),
                                   static_cast<int32_t>(one.Number(3))});
    // The order of ids is the order of building, since Produce puts each new batch behind the
    // latest one. readyAt is a moment, not a duration, and reply.now is the clock to measure it
    // by.
    for (auto one = call.db.Find("SELECT model, readyAt, qty FROM brand_batches WHERE brand = ? ORDER BY id",
                                 mine->id);
         one; one.Next())
        mine->queue.push_back({one.Number(0), one.Number(1), static_cast<int32_t>(one.Number(2))});
    reply.mine = mine;
}

// Pays nothing: SellAll delivers the money itself before it calls this. An owner without a brand
// is passed over quietly.
void CloseBrand(Call& call, int64_t owner) {
    const auto row = call.db.Find("SELECT id FROM brands WHERE owner = ?", owner);
    if (!row) return;
    const int64_t brand = row.Number(0);
    // Models resold from the showroom count too once some were made, because they are in the same
    // table.
    const bool carsAreOutThere = bool(
        call.db.Find("SELECT 1 FROM brand_models WHERE brand = ? AND (made > 0 OR sold > 0) LIMIT 1", brand));
    call.db.Run("DELETE FROM brand_factories WHERE brand = ?", brand);
    call.db.Run("DELETE FROM brand_batches WHERE brand = ?", brand);
    call.db.Run("DELETE FROM brand_logos WHERE brand = ?", brand);
    call.db.Run("UPDATE brand_models SET stock = 0, onSale = 0 WHERE brand = ?", brand);
    // Owner 0 takes the brand out of the lists, away from the customers and out of reach of Buy,
    // while its row remains.
    call.db.Run("UPDATE brands SET owner = 0, logo = 0 WHERE id = ?", brand);
    // The models stay because IsDesign compares a car's key with the one in their rows; without
    // them, cars already sold would no longer be recognised.
    if (carsAreOutThere) return;
    call.db.Run("DELETE FROM brand_models WHERE brand = ?", brand);  // its name is free again
    call.db.Run("DELETE FROM brands WHERE id = ?", brand);
}

void AddBrandRoutes(Routes& routes) {
    // Named only because the transaction mode is the argument after it.
    constexpr auto open = Routes::Access::Session;
    routes.Get<NBrandsRes>("/api/brands", List);
    routes.Post<NBrandReq, NBrandsRes>("/api/brand", RegisterOrEdit);
    routes.Post<NClubReq, NBrandsRes>("/api/brand/logo", SetLogo);
    routes.GetBytes("/api/brandlogo/{}", Logo);
    routes.Post<NEmpty, NBrandsRes>("/api/brand/sell", SellAll, open, Transaction::Safe);
}

}  // namespace Server
