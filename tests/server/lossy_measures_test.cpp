// Three hundred measures of the staff over a bad line: each is done once, whatever got lost.
#include <map>

#include "Apps/Qel/PlayerCard.h"
#include "Engine/Random.h"
#include "UI/Online/ServerAction.h"
#include "fault_proxy.h"
#include "phone_here.h"
#include "staff_here.h"

namespace {

// The phone reaches the server through line, which can be told to spoil what passes. Boris and the
// database go to the server directly, so only the measures themselves suffer.
class LossyMeasures : public PhoneHere {
  protected:
    void SetUp() override {
        PhoneHere::SetUp();
        Appoint(server, player, 7);
        Net::Post<NQelMeRes>("/api/qel/login", NQelLoginReq{StaffPassword},
                             [this](auto reply) { rank = reply->rank; });
        ASSERT_TRUE(Soon([this] { return rank == 7; }));
    }
    std::string Url() override { return "http://127.0.0.1:" + line.Port(); }
    // As the staff does: when nothing is heard, once more.
    void Insist(const NStaffPlayerReq& request) {
        bool done = false;
        for (int tries = 0; !done && tries < 100; tries++) {
            ASSERT_TRUE(Soon([] { return Net::Ready(); }));
            // The key is made from the request alone, so a repeated try carries the same one and
            // the server can tell it from a new measure. Therefore two measures that are meant to
            // differ must differ in their fields. An answer that gets lost leaves done false, and
            // the loop asks again.
            measure.Ask("/api/qel/admin/player", request, [&](auto&) { done = true; },
                        {.same = QelUi::SameMeasure(request)});
            ASSERT_TRUE(driver.WaitFor([this] { return !measure; }, 600));
        }
        ASSERT_TRUE(done) << request.action;
    }

    FaultProxy line{server.Port()};
    FakePhone boris{server, "Борис"};
    int32_t rank = 0;
    ServerAction<NStaffPlayerRes> measure;
};

}  // namespace

TEST_F(LossyMeasures, HappenOnce) {
    // A fixed seed, so that each run draws the same measures.
    Engine::Random chance(7);
    std::map<std::string, int64_t> wanted, found;
    line.faults = 15;
    for (int i = 0; i < 300; i++) {
        // At 49, 99 and so on up to 299: six restarts, after which the repeats must still be
        // recognised.
        if (i % 50 == 49) server.Restart();  // which forgets how much was asked lately
        const int64_t sum = 1000 + i;
        const auto plate = "А" + std::to_string(100 + i) + "АА|77";
        // The sum, the reason or the plate holds i, so no two rounds share a key.
        const NStaffPlayerReq measures[] = {
            {.action = "compensate", .reason = "Сбой", .amount = sum},
            {.action = "takemoney", .reason = "Сбой", .amount = sum},
            {.action = "givecar",
             .reason = "Приз " + std::to_string(i),
             .model = 7,
             .year = 2012,
             .color = i % 13},
            {.action = "giveplate", .title = plate},
        };
        auto measure = measures[chance.Next(4)];
        measure.player = boris.id;
        Insist(measure);
        // An assertion in Insist ends only Insist.
        if (HasFatalFailure()) return;
        // Money is added up and things are counted: compensate in round 5 adds 1005, a car adds 1.
        wanted[measure.action] += measure.amount ? measure.amount : 1;
    }
    line.faults = 0;
    auto data = server.Data();
    found["compensate"] = data.Find("SELECT sum(amount) FROM inbox WHERE kind = 'money'").Number(0);
    found["giveplate"] = data.Find("SELECT count(*) FROM inbox WHERE kind = 'plate'").Number(0);
    // Taken money and given cars travel as orders within the payload, unlike the two kinds above.
    for (auto row = data.Find("SELECT payload FROM inbox WHERE kind = 'admin'"); row; row.Next()) {
        const auto order = *Engine::Json::Read<NAdminCmd>(row.Text(0));
        found[order.act] += order.amount ? order.amount : 1;
    }
    // A measure done twice makes a sum too large, a lost one makes it too small.
    EXPECT_EQ(found, wanted);
    EXPECT_EQ(data.Find("SELECT count(*) FROM staff_journal WHERE whom = ?", boris.id).Number(0), 300);
    // Without this the test would also pass on a line that spoiled nothing.
    EXPECT_GT(line.done, 50);
}
