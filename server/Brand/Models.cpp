// The models of a brand: designs of its own, and what it resells of the showroom.
#include <algorithm>

#include "Core/Art.h"
#include "Core/CustomArt.h"
#include "Engine/Strings.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Tables/DataRules.h"
#include "Game/Trade/Buyers.h"
#include "Game/Trade/Showroom.h"
#include "server/Brand/Brands.h"
#include "server/Money/Activity.h"
#include "server/Staff/Intelligence.h"

namespace Server {
namespace {

// Own designs and resold models count together towards this; NeedRoom enforces it.
constexpr int32_t MostModels = 60;
constexpr int32_t ResoldRun = 1'000'000;  // as many as anybody will ever sell of a showroom's model
constexpr int64_t ResoldCost = 88;        // percent of what the showroom asks
using Game::Buyers::LeastResold;

// Writes {3, 0, 7} as "3,0,7", the form that ReadColors takes apart again; no colors give an empty
// text.
std::string ColorsText(const std::vector<int32_t>& colors) {
    std::string text;
    for (const int32_t color : colors) text += (text.empty() ? "" : ",") + std::to_string(color);
    return text;
}

// Pieces that are not numbers are passed over, not refused: this reads what is stored, and what a
// player sends has gone through ProperColors.
std::vector<int32_t> ReadColors(const std::string& text) {
    std::vector<int32_t> colors;
    for (auto& part : Engine::Strings::Split(text, ","))
        if (const auto color = Engine::Strings::ToInt(part)) colors.push_back(static_cast<int32_t>(*color));
    return colors;
}

// Colors are indexes into Art::CarColorHex, so 0 is the first and the table's size is already too
// much. An empty list is refused, so a caller for whom it means "leave them as they are" has to
// test for that beforehand, as Change does.
std::vector<int32_t> ProperColors(std::vector<int32_t> colors) {
    const auto there = static_cast<int32_t>(Art::CarColorHex.size());
    if (colors.empty() || std::ssize(colors) > NBModelReq::MostColors ||
        std::ranges::any_of(colors, [=](int32_t color) { return color < 0 || color >= there; }))
        throw Refuse("Выберите от 1 до " + std::to_string(NBModelReq::MostColors) + " цветов");
    return colors;
}

// In a full lineup a resold model that is off the show and sold out makes room. Own designs stay: their cars are
// out there.
void NeedRoom(Call& call, int64_t brand) {
    const auto models = ModelsOf(call, brand);
    if (std::ssize(models) < MostModels) return;
    // ModelsOf sorts by id, so the model added earliest goes first. Queued cars must be 0 too: a
    // batch still on the conveyor would otherwise finish for a model that is no longer there. One
    // is enough, because Insert adds only one.
    const auto over = std::ranges::find_if(models, [](auto& model) {
        return model.baseModel >= 0 && !model.onSale && model.stock + model.queued == 0;
    });
    if (over == models.end())
        throw Refuse("В линейке уже " + std::to_string(MostModels) +
                     " моделей — снимите с продажи распроданную модель автосалона");
    call.db.Run("DELETE FROM brand_models WHERE id = ?", over->id);
}

// Both kinds of model come in this way, so the limit of the lineup holds for both. The key is not
// written here: it contains the id, which exists only after the insert. Counters such as made,
// sold and stock are left to the table's defaults.
void Insert(Call& call, const Brand& brand, const NBModel& model) {
    NeedRoom(call, brand.id);
    call.db.Run(
        "INSERT INTO brand_models(brand, created, baseModel, name, body, cls, engine, quality, run, cost, "
        "price, value, colors, onSale) VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
        brand.id, call.now, model.baseModel, model.name, model.body, model.cls, model.engine, model.quality,
        model.limit, model.cost, model.price, model.value, ColorsText(model.colors), model.onSale);
}

// What a phone says a design costs and can do is not asked: the same tables are here.
void Develop(Call& call, const Brand& brand, const NBModelReq& wish) {
    // These numbers are used as indexes into the tables further down, so each is checked against
    // its table's size first. The limit is a value, not an index, and must be one of those listed.
    auto within = [](int32_t row, size_t count) { return row >= 0 && row < static_cast<int32_t>(count); };
    if (!within(wish.body, CustomArt::Styles.size()) || !within(wish.cls, CustomCars::Classes.size()) ||
        !within(wish.engine, CustomCars::Engines.size()) ||
        !within(wish.quality, CustomCars::Qualities.size()) ||
        !std::ranges::count(CustomCars::Limits, wish.limit))
        throw Refuse("Такую машину не построить");
    const auto name = CustomCars::Clean(OneLine(wish.name));
    if (name.empty() || Engine::Strings::Length(name) > CustomCars::LongestName)
        throw Refuse("Придумайте название модели");
    // Compared without regard to case and only within this brand, with its resold models included;
    // another brand may have a model of the same name.
    for (auto& model : ModelsOf(call, brand.id))
        if (Engine::Strings::Lower(model.name) == Engine::Strings::Lower(name))
            throw Refuse("Такая модель уже есть");

    // Each figure rests on the one before: the cost comes from the parts, the market value from
    // the cost, quality and run, and the fee for development from the cost.
    const int64_t cost = CustomCars::UnitCost(wish.body, wish.cls, wish.engine, wish.quality);
    const int64_t value = CustomCars::MarketValue(cost, wish.quality, wish.limit);
    call.Costs(CustomCars::RnD(cost));
    // The first price is a tenth above the value, in steps of 10,000: a value of 1,000,000 gives
    // 1,100,000. At that ratio of 1.1 the customers' Wish is (1.3 - 1.1) / 0.3, about two thirds.
    // baseModel is not set, so its default has to be negative: that is how own designs are told
    // from resold models everywhere.
    const NBModel model{.cost = cost,
                        .price = Data::RoundTo(value * 11 / 10, 10'000),
                        .value = value,
                        .name = name,
                        .body = wish.body,
                        .cls = wish.cls,
                        .engine = wish.engine,
                        .quality = wish.quality,
                        .limit = wish.limit,
                        .colors = ProperColors(wish.colors)};
    Insert(call, brand, model);
    // Must be read straight after Insert, before another insert changes it.
    const int64_t id = call.db.LastId();
    const auto perf = CustomCars::DesignPerf(wish.body, wish.cls, wish.engine, wish.quality);
    // The key fixes the figures and both names as they are today. IsDesign later compares it
    // whole, so it must not be made anew for a model whose cars are already sold.
    call.db.Run("UPDATE brand_models SET key = ? WHERE id = ?",
                CustomCars::Make({.brand = brand.id,
                                  .model = id,
                                  .style = wish.body,
                                  .cls = wish.cls,
                                  .hp = static_cast<int32_t>(perf.hp),
                                  .value = value,
                                  .year = CustomCars::ModelYear,
                                  .accel = perf.accel,
                                  .top = perf.top,
                                  .handling = perf.handling,
                                  .brandName = brand.name,
                                  .modelName = name}),
                id);
}

// Of a model that is there its owner sets the price, and whether it is on show.
void Change(Call& call, const Brand& brand, const NBModelReq& wish) {
    // Refuses an id that is not in this brand's lineup, so the updates below can go by the id
    // alone.
    const auto model = OwnModel(call, brand, wish.id);
    const bool resold = model.baseModel >= 0;
    if (wish.price < CustomCars::LeastPrice) throw Refuse("Слишком низкая цена");
    if (wish.price >= MostMoney) throw Refuse("Слишком большая сумма");
    // A resold model may be discounted but never sold above its value, while an own design has
    // only the general bounds above. AddResold starts at the value itself, the top of this range.
    if (resold && (wish.price > model.value || wish.price < model.value * LeastResold / 100))
        throw Refuse("Цена этой модели — " + std::to_string(LeastResold) + "–100% рыночной");
    // Without colors in the request the model keeps those it has. A refusal by ProperColors comes
    // while the arguments are made, before anything is written.
    call.db.Run("UPDATE brand_models SET price = ?, onSale = ?, colors = ? WHERE id = ?", wish.price,
                wish.onSale, ColorsText(wish.colors.empty() ? model.colors : ProperColors(wish.colors)),
                model.id);
    // Whom a low price has drawn leaves when it rises: else he would be lured by it and pay the high one.
    if (!resold && wish.price > model.price)
        call.db.Run("UPDATE brand_models SET waiting = 0 WHERE id = ?", model.id);
}

void ModelWish(Call& call, const NBModelReq& wish, NBrandsRes& reply) {
    const Brand brand = OwnBrand(call);
    // The id decides first: with one above 0, baseModel is ignored. Without one, a baseModel of 0
    // or more asks for a model of the showroom, as 0 is a valid row, and a negative one for a new
    // design.
    if (wish.id > 0)
        Change(call, brand, wish);
    else if (wish.baseModel >= 0)
        AddResold(call, brand, wish.baseModel);
    else
        Develop(call, brand, wish);
    ShowOwn(call, reply);
}

// Who pays a dealer far more than his car is worth gives money away.
void NoteSale(Call& call, const Brand& brand, const NBModel& model) {
    // Both sides are noted with the full price. The tax that Sell may keep back from the owner
    // does not appear here.
    NoteActivity(call, call.me, "market", -model.price, "Покупка: " + model.name + " · «" + brand.name + "»");
    NoteActivity(call, brand.owner, "market", model.price,
                 "Продажа: " + model.name + " → " + Card(call, call.me).nick);
    if (model.price > model.value)
        Intelligence::NoteGift(call, call.me, brand.owner, Intelligence::GiftIn(model.price, model.value));
}

// A player buys a new car of a brand. His phone makes it, also when this answer is lost on the way.
void Buy(Call& call, const NBBuyReq& request, NBrandsRes&) {
    // A sold brand may still have its row, with owner 0, so finding the id alone is not enough.
    const auto row =
        call.db.Find("SELECT id, owner, name FROM brands WHERE id = ? AND owner > 0", request.brand);
    if (!row) throw Refuse("Этот дилерский центр закрылся");
    const Brand brand{.id = row.Number(0), .owner = row.Number(1), .name = row.Text(2)};
    if (brand.owner == call.me) throw Refuse("Свои машины дилер купить не может");
    if (call.db.Find("SELECT 1 FROM accounts WHERE id = ? AND frozen", brand.owner))
        throw Refuse("Сделки этого дилерского центра заморожены администрацией");
    // OwnModel goes by the brand it is given, not by the caller, so it serves a buyer as well; a
    // model of another brand is refused.
    const auto model = OwnModel(call, brand, request.model);
    // The stock is read anew in this call, since the car may have gone to somebody else after the
    // buyer's phone showed it.
    if (!model.onSale || model.stock < 1) throw Refuse("Эту машину уже купили");
    call.Costs(model.price);
    // Lowers the stock and pays the owner. The model here is a copy read before that, so its price
    // still serves for the notes and the record of the buyer.
    Sell(call, brand, model, 1);
    NoteSale(call, brand, model);
    // The values have no column names, so their order must be that of the table.
    call.db.Run("INSERT INTO brand_buyers VALUES(?, ?, ?, ?)", call.me, model.id, model.price, call.now);
}

}  // namespace

void AddResold(Call& call, const Brand& brand, int32_t row) {
    // Also keeps the row within Data::Cars(), which is indexed with it below.
    if (!std::ranges::count(Game::ShowroomModels(), row)) throw Refuse("Этой модели нет в автосалоне");
    // A model that is already in the lineup is no error: nothing is added, and its price and stock
    // stay as they are.
    if (call.db.Find("SELECT 1 FROM brand_models WHERE brand = ? AND baseModel = ?", brand.id, row)) return;
    const auto& car = Data::Cars()[static_cast<size_t>(row)];
    // Price and value are both what the showroom asks, and the cost is 88 percent of it: 440,000
    // for a car of 500,000. The remainder picks one valid color: row 25 of a table of 12 colors
    // would get color 1.
    Insert(call, brand,
           {.baseModel = row,
            .cost = car.p1 * ResoldCost / 100,
            .price = car.p1,
            .value = car.p1,
            .name = car.name,
            .cls = car.cls,
            .limit = ResoldRun,
            .colors = {static_cast<int32_t>(row % static_cast<int32_t>(Art::CarColorHex.size()))}});
}

std::vector<NBModel> ModelsOf(Call& call, int64_t brand) {
    std::vector<NBModel> models;
    // The columns are read by number below, not in the order of the fields: colors are 15, onSale
    // 16, and the sum of the queued cars comes last as 17. A new column in between shifts them
    // all. The order by id is what NeedRoom relies on to find the oldest.
    for (auto row = call.db.Find(
             "SELECT m.baseModel, m.id, m.cost, m.price, m.value, m.created, m.name, m.body, m.cls, "
             "m.engine, m.quality, m.run, m.made, m.sold, m.stock, m.colors, m.onSale, "
             "(SELECT coalesce(sum(qty), 0) FROM brand_batches WHERE brand = m.brand AND model = m.id) "
             "FROM brand_models m WHERE m.brand = ? ORDER BY m.id",
             brand);
         row; row.Next()) {
        auto whole = [&](int column) { return static_cast<int32_t>(row.Number(column)); };
        NBModel model{.baseModel = whole(0),
                      .id = row.Number(1),
                      .cost = row.Number(2),
                      .price = row.Number(3),
                      .value = row.Number(4),
                      .created = row.Number(5),
                      .name = row.Text(6),
                      .body = whole(7),
                      .cls = whole(8),
                      .engine = whole(9),
                      .quality = whole(10),
                      .limit = whole(11),
                      .made = whole(12),
                      .sold = whole(13),
                      .stock = whole(14),
                      .queued = whole(17),
                      .colors = ReadColors(row.Text(15)),
                      .onSale = row.Number(16) > 0};
        // The performance of an own design is worked out from its parts at each reading and not
        // stored, whereas its key keeps the figures of the day it was developed. For a resold
        // model these fields stay at their defaults.
        if (model.baseModel < 0) {
            const auto perf = CustomCars::DesignPerf(model.body, model.cls, model.engine, model.quality);
            model.hp = static_cast<int32_t>(perf.hp);
            model.accel = perf.accel;
            model.top = perf.top;
            model.handling = perf.handling;
        }
        models.push_back(std::move(model));
    }
    return models;
}

// Reads the whole lineup to find one model, so that its queued cars and performance are filled in
// as everywhere else. The result is a copy and does not follow later updates.
NBModel OwnModel(Call& call, const Brand& brand, int64_t model) {
    auto models = ModelsOf(call, brand.id);
    const auto found = std::ranges::find(models, model, &NBModel::id);
    if (found == models.end()) throw Refuse("Модель не найдена");
    return *found;
}

bool IsDesign(Call& call, const std::string& key) {
    // The part before the first "|" holds the model's id after its first "M": from "...M42|..."
    // comes 42. Without an "M", or with something other than a number after it, id 0 is looked up.
    const auto identity = key.substr(0, key.find('|'));
    const auto at = identity.find('M');
    const auto id = at == identity.npos ? std::nullopt : Engine::Strings::ToInt(identity.substr(at + 1));
    const auto row = call.db.Find("SELECT key FROM brand_models WHERE id = ?", id.value_or(0));
    // The id only finds the row; the whole text has to match, so a key with the right id but other
    // figures is turned down. The empty key is ruled out separately, because resold models are
    // never given one.
    return row && !key.empty() && row.Text(0) == key;
}

void AddModelRoutes(Routes& routes) {
    routes.Post<NBModelReq, NBrandsRes>("/api/brand/model", ModelWish);
    routes.Post<NBBuyReq, NBrandsRes>("/api/brand/buy", Buy);
}

}  // namespace Server
