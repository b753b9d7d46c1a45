// Numbers that players make up: sold once, and never lost.
#include "Game/Plates/CustomPlates.h"
#include "Net/Wire/WirePlates.h"
#include "fake_phone.h"

// Follows one plate through its life: free, refused for wrong money, sold, reported by the owner's
// phone, released and free again.
TEST(CustomPlatesSold, ToOnePlayerForGood) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    // A key is the number and the region, joined by a bar. Bar and Cyrillic letters are why it is
    // escaped for the query.
    const std::string key = "М777ММ|77", route = "/api/plates/custom";
    const auto price = Plates::CustomPrice("М777ММ", "77");
    auto ask = [&](FakePhone& who, const std::string& what) {
        return who.Get<NPlateCustomRes>(route + "?k=" + Engine::Http::Escape(what));
    };
    auto free = ask(anna, key);
    EXPECT_TRUE(free.ok && free.k == key && free.tier == 4) << free.error;
    // In turn: nothing at all, no region, a letter that Russian plates do not use, the number 000,
    // a region of one digit, and a third part too many.
    for (auto wrong : {"", "М777ММ", "Б777ММ|77", "М000ММ|77", "М777ММ|7", "М777ММ|77|1"})
        EXPECT_FALSE(ask(anna, wrong).ok) << wrong;

    const NPlateCustomReq wish{key};
    EXPECT_FALSE(anna.Pay<NPlateCustomRes>(route, wish, 1).ok) << "not for that little";
    EXPECT_FALSE(anna.Post<NPlateCustomRes>(route, wish).ok) << "not for nothing";
    // Both payments carry the same operation id, so the second is taken for a repeat and answered
    // like the first. With a new id it would meet the refusal that the plate is already hers.
    const auto op = FakePhone::NewOp();
    EXPECT_TRUE(anna.Pay<NPlateCustomRes>(route, wish, price, op).ok);
    EXPECT_TRUE(anna.Pay<NPlateCustomRes>(route, wish, price, op).ok) << "the same answer again";
    EXPECT_EQ(boris.Pay<NPlateCustomRes>(route, wish, price).error, "Этот номер уже занят");
    EXPECT_EQ(ask(anna, key).error, "Этот номер уже ваш");

    // Her phone has lost the answer: it does not report the plate, and gets it back until it does.
    auto report = [&](std::vector<NPlateItem> items) {
        return anna.Post<NPlateSyncRes>("/api/plates/sync", NPlateSyncReq{items}).restore;
    };
    EXPECT_EQ(report({}), std::vector{key});
    EXPECT_TRUE(report({{key, 4, false}}).empty());
    EXPECT_TRUE(anna.Post("/api/plates/release", NPlateReleaseReq{{key}}).ok);
    // A released plate must not come back, though this report lacks it just as the first one did.
    EXPECT_TRUE(report({}).empty());
    EXPECT_TRUE(ask(boris, key).ok) << "given back, it is free for everybody";
}

TEST(CustomPlatesSold, ToNobodyWhileAnotherPlayerHasDrawnThem) {
    RunningServer server;
    FakePhone anna(server, "Анна"), boris(server, "Борис");
    const std::string key = "М777ММ|77";
    const auto wish = [&] {
        return boris.Get<NPlateCustomRes>("/api/plates/custom?k=" + Engine::Http::Escape(key)).error;
    };
    // Records a plate as drawn in a spin. Asking twice must succeed for the same player, as a
    // phone repeats what got no answer.
    const auto issue = [&] {
        return anna.Post<NPlateIssueRes>("/api/plates/issue", NPlateIssueReq{{{key, 4, false}}, "spin"}).ok;
    };
    const auto report = [&](std::vector<NPlateItem> items) {
        return anna.Post<NPlateSyncRes>("/api/plates/sync", NPlateSyncReq{std::move(items)}).drop;
    };
    // Lets time go by across a restart. The phones log in again afterwards.
    const auto pass = [&](double seconds) {
        server.Restart(seconds);
        for (auto* phone : {&anna, &boris}) phone->Login();
    };
    ASSERT_TRUE(issue());
    EXPECT_TRUE(issue()) << "the first answer was lost";
    // Fourteen hours without any report do not free the plate: silence is not the same as a report
    // without it.
    pass(14 * 3600);  // she has closed the game at once
    EXPECT_EQ(wish(), "Этот номер уже занят");
    EXPECT_TRUE(report({{key, 4, false}}).empty());

    // This time she couldn't pay.
    EXPECT_TRUE(anna.Post("/api/plates/release", NPlateReleaseReq{{key}}).ok);
    ASSERT_TRUE(issue());
    // Here the phone does report, and without the plate. Right after the draw that frees nothing;
    // the same report 120 seconds later does.
    report({});
    EXPECT_EQ(wish(), "Этот номер уже занят") << "that report may be older";
    pass(120);
    report({});
    EXPECT_EQ(wish(), "");
}
