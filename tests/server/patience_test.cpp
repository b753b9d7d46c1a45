// The server does one thing at a time: while it works for one phone, all others wait.
#include "Game/Cars/CustomCars.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Wire/WireBrand.h"
#include "fake_phone.h"
#include "heavy_requests.h"
#include "old_town.h"
#include "server/Features.h"
#include "staff_here.h"

namespace {

// Holds the server to a limit of database work rather than of time. Two extra routes report the
// database's step counter: one gives it as it stands, the other gives the largest rise caused by a
// single piece of the features' own periodic work. A test first fills the database, then reads the
// counter before and after a request and compares the difference with a limit. Whatever database
// work the second reading does before its handler runs falls into that difference too.
struct Steps : NRes {
    int64_t steps = 0;
    FIELDS_OF(NRes, steps)
};
void AddSteps(Server::Routes& routes) {
    routes.Get<Steps>("/api/test/steps",
                      [](Server::Call& call, Steps& reply) { reply.steps = call.db.Steps(); });
    // What the server does by itself: the longest of it
    routes.Get<Steps>("/api/test/regular", [](Server::Call& call, Steps& reply) {
        // Keeps the largest piece and not the sum, because other phones can be served between two
        // pieces. After pieces of 200 and 300 steps the reply holds 300, not 500.
        auto take = [&](auto work) {
            const int64_t before = call.db.Steps();
            work();
            reply.steps = std::max(reply.steps, call.db.Steps() - before);
        };
        for (auto& feature : Server::Features()) {
            // These three lists take the whole call, so one loop over pointers serves them; the
            // cleaners take the database and the time and need a loop of their own. The work is
            // really done, so its changes stay in the database afterwards.
            for (auto* works : {&feature.eachSecond, &feature.eachMinute, &feature.clockSetBack})
                for (auto work : *works) take([&] { work(call); });
            for (auto clean : feature.cleanUp) take([&] { clean(call.db, call.now); });
        }
    });
}

}  // namespace

// Counted, not measured: this machine may be busy with other things.
TEST(Patience, NoRequestReadsAllThatATownHasGathered) {
    RunningServer server(0, AddSteps);
    auto data = server.Data();
    const int64_t now = Engine::Clock::UtcMs() / 1000;
    FillOldTown(data, now);
    FakePhone anna(server, "Анна");
    FillTalks(data, anna.id);
    server.resting = true;  // else that would fall into what takes long
    auto steps = [&] { return anna.Get<Steps>("/api/test/steps").steps; };
    for (auto& request : HeavyRequests(now)) {
        SCOPED_TRACE(request.name);
        const int64_t before = steps();
        const auto reply = anna.Send(request.method, request.path, request.body);
        // Some of these requests are meant to be refused, so the outcome is compared with the
        // expected one. A request refused by mistake would do little work and slip under the limit
        // unnoticed.
        EXPECT_EQ(reply->Body().starts_with(R"({"ok":true)"), request.answered)
            << reply->Body().substr(0, 200);
        EXPECT_LT(steps() - before, request.mostSteps);
    }
    EXPECT_LT(anna.Get<Steps>("/api/test/regular").steps, 500'000);
}

TEST(Patience, NorDoesTheStaff) {
    RunningServer server(0, AddSteps);
    auto data = server.Data();
    const int64_t now = Engine::Clock::UtcMs() / 1000;
    FillOldTown(data, now);
    FillStaffDesk(data, now);
    FakePhone vera(server, "Вера");
    SignIn(server, vera, 7);
    server.resting = true;
    auto steps = [&] { return vera.Get<Steps>("/api/test/steps").steps; };
    for (auto& request : HeavyOwnerRequests()) {
        SCOPED_TRACE(request.name);
        const int64_t before = steps();
        const auto reply = vera.Send(request.method, request.path, request.body);
        // No refusal is expected here: each of the owner's requests has to do its full work for
        // the count to mean anything.
        EXPECT_TRUE(reply->Body().starts_with(R"({"ok":true)")) << reply->Body().substr(0, 200);
        EXPECT_LT(steps() - before, request.mostSteps);
    }
    for (auto* left :
         {"UPDATE refunds SET due = ''", "DELETE FROM wipes_due"})  // their part is told by a clock
        data.Run(left);
    EXPECT_LT(vera.Get<Steps>("/api/test/regular").steps, 1'000'000);
}

TEST(Patience, NorDoesAFactoryWithALongConveyor) {
    constexpr int batches = 5'000;
    RunningServer server(0, AddSteps);
    FakePhone anna(server, "Анна");
    anna.Post("/api/me/snapshot", NSnapReq{.level = 100, .bizForm = 3, .docs = "{}", .garage = "{}"});
    const NBrandReq brand{.name = "Волга", .color = "#E8C766"};
    ASSERT_TRUE(anna.Pay<NBrandsRes>("/api/brand", brand, CustomCars::BrandFee).ok);
    // Called twice: first with an empty queue, so that there is a factory, then with the long
    // queue, where its steps are counted.
    const auto build = [&] {
        return anna.Pay<NBrandsRes>("/api/brand/factory", NBFactoryReq{}, CustomCars::FactoryOf(0).price);
    };
    ASSERT_TRUE(build().ok);
    server.resting = true;
    // One statement fills the conveyor: n counts from 1 to 5,000 and is joined with the only
    // brand, so batch i is ready i hours from now.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?1) "
        "INSERT INTO brand_batches(brand, model, readyAt, qty) SELECT brands.id, 0, ?2 + i * 3600, 1 FROM n, "
        "brands",
        batches, Engine::Clock::UtcMs() / 1000);
    auto steps = [&] { return anna.Get<Steps>("/api/test/steps").steps; };
    const int64_t before = steps();
    const auto built = build();
    EXPECT_LT(steps() - before, 1'000'000);
    ASSERT_EQ(built.mine->queue.size(), size_t(batches));
    // The last batch was due in 5,000 * 3,600 seconds, and a second factory halves what remains,
    // to 5,000 * 1,800. The 60 seconds allow for the time that passes between the insert and the
    // reply.
    EXPECT_NEAR(double(built.mine->queue.back().readyAt - built.now), batches * 1800, 60) << "twice as fast";
}
