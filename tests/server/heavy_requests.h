// Requests as heavy as a phone, or somebody who means harm, can make them. Everybody waits while the server
// works on one: the benchmark measures how long that is, a test counts the steps in the database.
#pragma once
#include <string>
#include <vector>

#include "Engine/Crypto.h"
#include "Net/Sync/CloudCopy.h"
#include "Net/Wire/WireAccount.h"
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireInbox.h"
#include "Net/Wire/WireMarket.h"
#include "Net/Wire/WirePlates.h"
#include "Net/Wire/WireSupport.h"
#include "Net/Wire/WireWallet.h"

// Builds lists of HTTP requests, as plain data, that cost the server much to answer or to refuse.
// HeavyRequests fills wire structs and raw strings with large contents, turns them into bodies and
// pairs them with a method and a path. HeavyOwnerRequests does the same for paths under /api/qel/.
// Nothing is sent from here: answered and mostSteps travel with the request as what is expected of
// it. The lists are meant to be sent in order, as some entries build on earlier ones.
struct HeavyRequest {
    // The order of these fields matters: entries below are written in braces without names, so a
    // field put in between would shift their values.
    std::string name, method, path, body;
    bool answered = true;           // else it is refused, and that must not take long either
    int64_t mostSteps = 1'000'000;  // in the database: some 20 ms
};

inline std::vector<HeavyRequest> HeavyRequests(int64_t now) {
    using Engine::Json::Write;
    // get and post leave answered and mostSteps at their defaults. Entries that need other values
    // are spelled out in braces.
    auto get = [](const std::string& name, const std::string& path) {
        return HeavyRequest{name, "GET", path, ""};
    };
    auto post = [](const std::string& name, const std::string& path, const std::string& body) {
        return HeavyRequest{name, "POST", path, body};
    };
    // CloudSave::LargestRecord bounds the text after unpacking, so the sizes below are those of
    // the JSON before Pack and not of the body that is sent.
    auto save = [now](const std::string& json) {
        return Write(NSaveReq{.data = CloudSave::Pack(json), .at = now});
    };
    // Opens a record and stops right before the value of x. What is appended must supply that
    // value and the closing brace.
    const std::string head = R"({"registered":true,"level":300,"x":)";

    // The lines share one time and one text; i alone tells them apart.
    NEventsReq events;
    for (int i = 0; i < 2000; i++) events.events.push_back({now, i, "Таксопарк: 5 поездок"});
    NOpsReq ops;
    for (int i = 0; i < 1000; i++) ops.ops.push_back("operation " + std::to_string(i));
    NClaimReq claims;
    for (int i = 0; i < 2000; i++) claims.ids.push_back(i);
    NGarage garage;
    for (int i = 0; i < 400; i++) garage.cars.push_back({.id = i, .model = i, .year = 2012});
    // The garage is JSON inside a string of JSON, so its quotes are escaped once more when the
    // snapshot is written.
    const NSnapReq snapshot{.level = 300, .docs = "{}", .garage = Write(garage)};
    std::string record = head + "[";
    // The product wraps at 32 bits: 1 gives 2654435761, 2 gives 1013904226. As the factor is odd,
    // no id comes twice. An entry has at most 39 bytes, so the last one and the closing characters
    // still fit into the 100 bytes kept free.
    for (uint32_t i = 1; record.size() < CloudSave::LargestRecord - 100; i++)
        record += "{\"id\":" + std::to_string(i * 2654435761u) + ",\"title\":\"Такси\"},";
    // The 0 is there for the comma after the last entry, which JSON would not allow before a
    // bracket.
    record += "0]}";
    std::string escapes = head + "\"";
    while (escapes.size() < CloudSave::LargestRecord - 100) escapes += "\\ud83d";
    escapes += "\"}";
    // The byte C3 opens a letter of two bytes in UTF-8, but the next byte is never a second one.
    // The whole stays below LargestRecord, so its size is no ground to refuse it.
    const std::string broken = head + "\"" + std::string(CloudSave::LargestRecord - 100, '\xC3') + "\"}";

    NPlateSyncReq plates;
    for (int i = 0; i < 5'000; i++) plates.items.push_back({.k = "А" + std::to_string(i) + "АА|77"});
    // Both go to the same path with the same type. One fills only ops and the other only cars, so
    // the two costs are measured apart.
    NWalletReq operations, fleet;
    // Ids rise and are unique within the list. With now = 5 they run from 5001 to 15000, so a list
    // made with a now less than ten higher repeats some of them.
    for (int64_t i = 1; i <= 10'000; i++)
        operations.ops.push_back({.id = now * 1000 + i, .title = "Таксопарк: 5 поездок", .amount = 900});
    for (int64_t i = 1; i <= 5'000; i++) fleet.cars.push_back({.id = i, .m = 7, .y = 2012, .c = 60});

    // "The same back" reads the record that the entry before it saved, so these two must stay
    // together, before the saves that are to be refused. 31 << 20 is 32,505,856 spaces. In a query
    // a plus stands for a space, hence the 7,000 of them between two digits.
    return {
        post("10,000 payments", "/api/wallet/sync", Write(operations)),
        post("5,000 cars", "/api/wallet/sync", Write(fleet)),
        post("5,000 plates", "/api/plates/sync", Write(plates)),
        get("market, top", "/api/market?sort=0&take=1000"),
        get("market, cheap", "/api/market?sort=1&take=1000"),
        get("market, found", "/api/market?sort=0&take=1000&q=lada%201"),
        {"one's own deals", "GET", "/api/market/mine", "", true, 10'000},
        {"a car for nothing", "POST", "/api/market",
         Write(NListReq{.car = R"({"id":1,"model":7,"year":2012,"cond":60})"}), false, 10'000},
        {"live auction", "GET", "/api/pauction", "", true, 10'000},
        get("talks", "/api/dialogs"),
        get("ranking", "/api/top?by=rating"),
        get("players found", "/api/players/search?q=77"),
        get("players by thousands of spaces", "/api/players/search?q=1" + std::string(7'000, '+') + "1"),
        get("car counts", "/api/cars/counts"),
        get("chat", "/api/chat?channel=global"),
        get("vacancies", "/api/works"),
        get("races, all full", "/api/races"),
        get("status", "/api/status"),
        get("lots", "/api/lots?kind=0"),
        post("2,000 lines of a second", "/api/me/events", Write(events)),
        post("1,000 operations", "/api/ops/check", Write(ops)),
        post("2,000 claims", "/api/inbox/claim", Write(claims)),
        post("snapshot", "/api/me/snapshot", Write(snapshot)),
        {"largest record", "POST", "/api/save", save(record), true, 1000},
        get("the same back", "/api/save"),
        {"a record that unpacks for ever", "POST", "/api/save", save(std::string(31 << 20, ' ')), false},
        {"a record of broken letters", "POST", "/api/save", save(broken), false},
        {"a record of halved letters", "POST", "/api/save", save(escapes), false},
        {"half a megabyte of brackets", "POST", "/api/me/terms", std::string(500'000, '['), false},
        {"half a megabyte of broken letters", "POST", "/api/me/terms",
         "{\"x\":\"" + std::string(500'000, '\xC3') + "\"}", false},
    };
}

// What the owner's phone asks for
inline std::vector<HeavyRequest> HeavyOwnerRequests() {
    // The reads come first, so none of them sees what the tools below have changed. In the loop
    // over the tools the body is the outer one: all four dry runs are over before the first real
    // run.
    std::vector<HeavyRequest> requests;
    for (auto* path : {"topics?scope=public&cat=-1&sort=0",
                       "topics?scope=public&cat=-1&sort=2",
                       "admin/queue?status=0&cat=-1&sort=0",
                       "admin/queue?status=0&cat=-1&sort=4",
                       "admin/players?filter=all",
                       "admin/players?filter=playtime",
                       "admin/players?filter=offline&q=77",
                       "me",
                       "admin/player?q=1000077",
                       "admin/chats?player=1000077",
                       "admin/chats?player=1000077&channel=global",
                       "admin/saves?player=1000077",
                       "admin/player?q=77",
                       "admin/audit",
                       "admin/audit?q=1000077",
                       "admin/activity",
                       "admin/economy",
                       "admin/eco?all=1",
                       "admin/money?player=1000077",
                       "admin/named?kind=work",
                       "admin/named?kind=brand&q=77",
                       "admin/broadcasts",
                       "intel",
                       "intel/player?q=1000077",
                       "staff/stats",
                       "salary",
                       "owner",
                       "owner/stats",
                       "owner/health",
                       "owner/gift10k",
                       "owner/account?q=1000077"})
        requests.push_back({path, "GET", std::string("/api/qel/") + path, ""});
    // A look first, and then it is done for thousands.
    for (auto* body : {R"({"dry":true})", R"({"dry":false})"})
        for (auto* tool : {"corr-refund", "vip-refund", "amnesty", "wipe"})
            requests.push_back(
                {std::string(tool) + body, "POST", std::string("/api/qel/owner/") + tool, body});
    requests.push_back({"scan", "POST", "/api/qel/intel/act", R"({"act":"scan"})"});
    // The same path as the read owner/gift10k above, now as a POST.
    requests.push_back({"gift to all", "POST", "/api/qel/owner/gift10k", "{}"});
    return requests;
}
