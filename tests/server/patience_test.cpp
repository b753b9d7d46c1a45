// The server does one thing at a time: while it works for one phone, all others wait.
#include "Net/Sync/CloudCopy.h"
#include "fake_phone.h"
#include "heavy_requests.h"
#include "old_town.h"

namespace {

struct Steps : NRes {
    int64_t steps = 0;
    FIELDS_OF(NRes, steps)
};
void AddSteps(Server::Routes& routes) {
    routes.Get<Steps>("/api/test/steps",
                      [](Server::Call& call, Steps& reply) { reply.steps = call.db.Steps(); });
}

}  // namespace

// Counted, not measured: this machine may be busy with other things.
TEST(Patience, NoRequestReadsAllThatATownHasGathered) {
    RunningServer server(0, AddSteps);
    auto data = server.Data();
    const int64_t now = Engine::Clock::UtcMs() / 1000;
    FillOldTown(data, now);
    FakePhone anna(server, "Анна");
    auto steps = [&] { return anna.Get<Steps>("/api/test/steps").steps; };
    for (auto& request : HeavyRequests(now)) {
        SCOPED_TRACE(request.name);
        const int64_t before = steps();
        const auto reply = anna.Send(request.method, request.path, request.body);
        EXPECT_EQ(reply->Body().starts_with(R"({"ok":true)"), request.answered)
            << reply->Body().substr(0, 200);
        EXPECT_LT(steps() - before, request.mostSteps);
    }
}
