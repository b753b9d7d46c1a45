// Whose deals are frozen moves no value to others, on whatever road. Each new route belongs into one of the
// lists.
#include <set>

#include "Engine/Strings.h"
#include "fake_phone.h"

namespace {

using Names = std::set<std::string>;

// Between players, or on the way to them
const Names deals = {
    "/api/brand/buy",
    "/api/cases/buy",
    "/api/cases/sell",
    "/api/chat/gift",
    "/api/club/deposit",
    "/api/club/pay",
    "/api/club/salaries",
    "/api/estate/act",
    "/api/market",
    "/api/market/{}/bump",
    "/api/market/{}/buy",
    "/api/market/{}/edit",
    "/api/market/{}/fav",
    "/api/market/{}/offer",
    "/api/market/{}/price",
    "/api/market/{}/remove",
    "/api/notary",
    "/api/notary/{}/accept",
    "/api/notary/{}/cancel",
    "/api/notary/{}/decline",
    "/api/offers/{}/accept",
    "/api/offers/{}/decline",
    "/api/offers/{}/pay",
    "/api/pauction",
    "/api/pauction/{}/bid",
    "/api/pauction/{}/cancel",
    "/api/races",
    "/api/races/{}/join",
    "/api/races/{}/start",
    "/api/rynok/sell",
    "/api/rynok/{}/buy",
    "/api/rynok/{}/cancel",
    "/api/stocks/ipo",
    "/api/stocks/{}/bump",
    "/api/stocks/{}/buy",
    "/api/stocks/{}/buyback",
    "/api/stocks/{}/cancel",
    "/api/stocks/{}/dividend",
    "/api/stocks/{}/emit",
    "/api/stocks/{}/liquidate",
    "/api/stocks/{}/logo",
    "/api/stocks/{}/payout",
    "/api/stocks/{}/policy",
    "/api/stocks/{}/rename",
    "/api/stocks/{}/sell",
    "/api/stocks/{}/squeeze",
    "/api/stocks/{}/vote",
    "/api/transfer",
};

// His own business, or what he gets back. Leaving a club and its ranks are, unless he gives the club away.
const Names others = {
    "/api/antibot",
    "/api/auth/guest",
    "/api/auth/login",
    "/api/bp/claim",
    "/api/bp/gift",
    "/api/brand",
    "/api/brand/boost",
    "/api/brand/factory",
    "/api/brand/factory/sell",
    "/api/brand/logo",
    "/api/brand/model",
    "/api/brand/produce",
    "/api/brand/rush",
    "/api/brand/sell",
    "/api/broadcasts/seen",
    "/api/call/answer",
    "/api/call/end",
    "/api/call/start",
    "/api/cases/open",
    "/api/cases/unsell",
    "/api/celebrate",
    "/api/charity/donate",
    "/api/chat",
    "/api/chat/clear",
    "/api/chat/cleardeals",
    "/api/chat/delete",
    "/api/chat/delmany",
    "/api/chat/edit",
    "/api/chat/photo",
    "/api/chat/react",
    "/api/chat/report",
    "/api/chat/voice",
    "/api/club/biz",
    "/api/club/bonus",
    "/api/club/bump",
    "/api/club/edit",
    "/api/club/inactive",
    "/api/club/levelup",
    "/api/club/logo",
    "/api/club/request",
    "/api/clubs",
    "/api/clubs/dissolve",
    "/api/clubs/leave",
    "/api/clubs/rank",
    "/api/clubs/{}/cancel",
    "/api/clubs/{}/join",
    "/api/event",
    "/api/fest/seen",
    "/api/frames/select",
    "/api/gcall/invite",
    "/api/gcall/join",
    "/api/gcall/leave",
    "/api/gcall/start",
    "/api/gifts/niva",
    "/api/groups/add",
    "/api/groups/admin",
    "/api/groups/create",
    "/api/groups/edit",
    "/api/groups/kick",
    "/api/groups/leave",
    "/api/groups/owner",
    "/api/gs/case/drop",
    "/api/gs/case/finish",
    "/api/gs/case/take",
    "/api/gs/cancel",
    "/api/gs/duty",
    "/api/gs/finish",
    "/api/gs/join",
    "/api/gs/leave",
    "/api/gs/plate",
    "/api/gs/promote",
    "/api/inbox/claim",
    "/api/jail/state",
    "/api/lots/spawn",
    "/api/lots/{}/bid",
    "/api/lots/{}/buynow",
    "/api/lots/{}/comment",
    "/api/me/credentials",
    "/api/me/delete",
    "/api/me/events",
    "/api/me/nick",
    "/api/me/password",
    "/api/me/photo",
    "/api/me/snapshot",
    "/api/me/terms",
    "/api/ops/check",
    "/api/plates/custom",
    "/api/plates/issue",
    "/api/plates/release",
    "/api/plates/sync",
    "/api/promo/redeem",
    "/api/races/{}/leave",
    "/api/rate/claim",
    "/api/rate/mark",
    "/api/ref/enter",
    "/api/reviews",
    "/api/save",
    "/api/sim/close",
    "/api/sim/issue",
    "/api/sim/primary",
    "/api/social",
    "/api/start/claim",
    "/api/support/report",
    "/api/territory/cancel",
    "/api/territory/start",
    "/api/tutor/done",
    "/api/upg/car",
    "/api/upg/spin",
    "/api/wallet/sync",
    "/api/war/boost",
    "/api/war/car",
    "/api/war/declare",
    "/api/war/tap",
    "/api/works/create",
    "/api/works/liquidate",
    "/api/works/shift/cancel",
    "/api/works/shift/finish",
    "/api/works/{}/logo",
    "/api/works/{}/manage",
    "/api/works/{}/review",
    "/api/works/{}/shift",
    "/api/works/{}/tender",
};

}  // namespace

TEST(Frozen, MoveNothingToOthersOnAnyRoad) {
    Names there;
    RunningServer server(0, [&](Server::Routes& all) {
        all.ForEach([&](Server::Routes::Route& route) {
            if (route.method != "POST" || route.before.starts_with("/api/qel/")) return;
            const auto name = route.before + (route.hasArg ? "{}" : "") + route.after;
            there.insert(name);
            // These two look at it themselves; of the others only the door is tried.
            if (name != "/api/transfer" && name != "/api/chat/gift" && !name.starts_with("/api/auth/"))
                route.handler = [](auto&, auto&) { return std::string(R"({"ok":true})"); };
        });
    });
    FakePhone anna(server, "Анна");
    server.Data().Run("UPDATE accounts SET frozen = 1, frozenWhy = 'Проверка' WHERE id = ?", anna.id);
    for (auto& name : there) {
        EXPECT_NE(deals.contains(name), others.contains(name))
            << "does it move value between players? " << name;
        const auto answer = anna.Post<NRes>(Engine::Strings::Replace(name, "{}", "1"));
        EXPECT_EQ(Engine::Strings::Contains(Engine::Strings::Lower(answer.error), "заморожен"),
                  deals.contains(name))
            << name << ": " << answer.error;
    }
}
