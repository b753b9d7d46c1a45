// Factories and what is on their conveyor: batches, one after another.
#include <algorithm>

#include "server/Brand/Brands.h"

namespace Server {
namespace {

using CustomCars::MostFactories, CustomCars::LargestBatch;

// A batch that is due but not yet taken off by FinishBatches still counts as being produced.
bool Producing(Call& call, int64_t brand) {
    return bool(call.db.Find("SELECT 1 FROM brand_batches WHERE brand = ?", brand));
}

int64_t Count(Call& call, int64_t brand) {
    return call.db.Find("SELECT count(*) FROM brand_factories WHERE brand = ?", brand).Number(0);
}

// With more or fewer cars an hour, all that is still on the conveyor goes on at the new pace. Nothing takes longer than if
// the whole queue began now: batches from former times may have kept the pace of a single shop. (Our own sum() knows no
// OVER, total() does.)
void ChangePace(Call& call, int64_t brand, int32_t gained) {
    // Capacity reads the factories as they are now, so they must be changed before this is called;
    // the old pace is then capacity - gained. Going from 10 to 20 cars an hour, 3600 seconds left
    // become 3600 * 10 / 20 = 1800. The cap for 10 cars up to and including this batch is 10 *
    // 3600 / 20 = 1800 as well. Batches already due are left to FinishBatches.
    const int64_t capacity = Capacity(call, brand);
    call.db.Run(
        "UPDATE brand_batches SET readyAt = ?1 + min((readyAt - ?1) * ?2 / ?3, cast(queue.cars AS INTEGER) * 3600 / ?3) "
        "FROM (SELECT id AS batch, total(qty) OVER (ORDER BY id) AS cars FROM brand_batches WHERE brand = ?4) AS queue "
        "WHERE id = queue.batch AND readyAt > ?1",
        call.now, capacity - gained, capacity, brand);
}

void Build(Call& call, const NBFactoryReq& request, NBrandsRes& reply) {
    const Brand brand = OwnBrand(call);
    // The kind is an index into the table of factories, so it is checked before FactoryOf uses it.
    if (request.kind < 0 || request.kind >= static_cast<int32_t>(CustomCars::Factories.size()))
        throw Refuse("Такого завода нет");
    const auto& kind = CustomCars::FactoryOf(request.kind);
    call.Costs(kind.price);
    if (Count(call, brand.id) >= MostFactories)
        throw Refuse("Не больше " + std::to_string(MostFactories) + " заводов на марку");
    call.db.Run("INSERT INTO brand_factories(brand, built, kind, region) VALUES(?, ?, ?, ?)", brand.id,
                call.now, request.kind, request.region);
    // A positive gain, and after the insert, since the new factory must already be in the
    // capacity.
    ChangePace(call, brand.id, kind.rate);
    ShowOwn(call, reply);
}

// Asked again after a lost answer it is gone already, and paid.
void SellFactory(Call& call, const NBFactoryReq& request, NBrandsRes& reply) {
    const Brand brand = OwnBrand(call);
    // The brand is part of the condition, so the id of somebody else's factory finds nothing and
    // the answer just shows the present state.
    if (const auto row = call.db.Find("SELECT kind FROM brand_factories WHERE id = ? AND brand = ?",
                                      request.id, brand.id)) {
        // Without its last factory the capacity would be 0, and ChangePace divides by it for each
        // waiting batch. With an empty queue there is no row to divide for, so the last factory
        // may go.
        if (Count(call, brand.id) == 1 && Producing(call, brand.id))
            throw Refuse("Нельзя: на конвейере машины");
        const auto& kind = CustomCars::FactoryOf(static_cast<int32_t>(row.Number(0)));
        call.db.Run("DELETE FROM brand_factories WHERE id = ?", request.id);
        ChangePace(call, brand.id, -kind.rate);
        Deliver(call, call.me, "money", "Продажа: " + std::string(kind.name) + " «" + brand.name + "»",
                kind.price / 2);
    }
    ShowOwn(call, reply);
}

void Produce(Call& call, const NBProduceReq& request, NBrandsRes& reply) {
    const Brand brand = OwnBrand(call);
    const auto model = OwnModel(call, brand, request.model);
    if (request.qty < 1 || request.qty > LargestBatch)
        throw Refuse("Партия — от 1 до " + std::to_string(LargestBatch) + " машин");
    // Queued cars count against the run as well as finished ones: with a limit of 100, 60 made and
    // 30 queued, at most 10 more can be ordered.
    if (request.qty > model.limit - model.made - model.queued) throw Refuse("Тираж выпущен полностью");
    call.Costs(model.cost * request.qty);
    const int64_t capacity = Capacity(call, brand.id);
    if (capacity < 1) throw Refuse("Постройте завод");
    const int64_t before =
        call.db.Find("SELECT coalesce(max(readyAt), 0) FROM brand_batches WHERE brand = ?", brand.id)
            .Number(0);
    // A batch begins when the last one ends, or now if the queue is empty or already due. At 1000,
    // with the last one ready at 1600, a batch that takes 300 seconds is ready at 1900; with an
    // empty queue it would be 1300.
    call.db.Run("INSERT INTO brand_batches(brand, model, readyAt, qty) VALUES(?, ?, ?, ?)", brand.id,
                model.id, std::max(call.now, before) + CustomCars::TimeToBuild(request.qty, capacity),
                request.qty);
    ShowOwn(call, reply);
}

void Boost(Call& call, const NEmpty&, NBrandsRes& reply) {
    const Brand brand = OwnBrand(call);
    if (brand.boostAt + HurryPause > call.now) throw Refuse("Конвейер уже ускорен — попробуйте позже");
    // All batches move by the same time, so their order and the gaps between them stay. Some may
    // now be due in the past, which is why FinishBatches runs before the answer is put together.
    call.db.Run("UPDATE brand_batches SET readyAt = readyAt - ? WHERE brand = ?", HurriedBy, brand.id);
    call.db.Run("UPDATE brands SET boostAt = ? WHERE id = ?", call.now, brand.id);
    FinishBatches(call);
    ShowOwn(call, reply);
}

}  // namespace

// The sum of the rates of all its factories, 0 when there are none; Produce refuses on that 0.
int32_t Capacity(Call& call, int64_t brand) {
    int32_t capacity = 0;
    for (auto row = call.db.Find("SELECT kind FROM brand_factories WHERE brand = ?", brand); row; row.Next())
        capacity += CustomCars::FactoryOf(static_cast<int32_t>(row.Number(0))).rate;
    return capacity;
}

void FinishBatches(Call& call) {
    struct Batch {
        int64_t id, model, qty;
    };
    // The due batches are collected first, so that the table is not changed while it is being
    // read.
    std::vector<Batch> due;
    for (auto row = call.db.Find("SELECT id, model, qty FROM brand_batches WHERE readyAt <= ?", call.now);
         row; row.Next())
        due.push_back({row.Number(0), row.Number(1), row.Number(2)});
    for (auto& batch : due) {
        // The cars go from queued to made, so made + queued, which Produce holds against the
        // limit, stays the same.
        call.db.Run("UPDATE brand_models SET made = made + ?1, stock = stock + ?1 WHERE id = ?2", batch.qty,
                    batch.model);
        call.db.Run("DELETE FROM brand_batches WHERE id = ?", batch.id);
    }
}

void MendBrandTimes(Call& call) {
    // A time in the future would keep Boost, Hurry and ServeCustomers waiting until the clock had
    // caught up with it, so each is brought back to now at the latest.
    call.db.Run(
        "UPDATE brands SET boostAt = min(boostAt, ?1), rushAt = min(rushAt, ?1), served = min(served, ?1) "
        "WHERE max(boostAt, rushAt, served) > ?1",
        call.now);
    // With a gain of 0 the time left is not scaled, and only the cap in ChangePace works: 5 cars
    // at 20 an hour may take 900 seconds at most. Brands without a factory are left out, as their
    // capacity of 0 would be the divisor.
    for (const int64_t brand : call.db.Numbers("SELECT DISTINCT brand FROM brand_batches WHERE brand IN "
                                               "(SELECT brand FROM brand_factories)"))
        ChangePace(call, brand, 0);
}

void AddFactoryRoutes(Routes& routes) {
    constexpr auto open = Routes::Access::Session;
    routes.Post<NBFactoryReq, NBrandsRes>("/api/brand/factory", Build);
    routes.Post<NBFactoryReq, NBrandsRes>("/api/brand/factory/sell", SellFactory, open, Transaction::Safe);
    routes.Post<NBProduceReq, NBrandsRes>("/api/brand/produce", Produce);
    routes.Post<NEmpty, NBrandsRes>("/api/brand/boost", Boost);
    routes.Post<NEmpty, NBrandsRes>(
        "/api/brand/rush",
        [](Call& call, const NEmpty&, NBrandsRes& reply) {
            // The sales come before ShowOwn, so the stock and revenue in the answer already
            // include them.
            const auto rush = Hurry(call, OwnBrand(call));
            reply.sold = rush.sold;
            reply.earned = rush.earned;
            ShowOwn(call, reply);
        },
        open, Transaction::Safe);
}

}  // namespace Server
