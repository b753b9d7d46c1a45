// Made-up requests for every route there is, from the types that the routes read. A new route needs nothing
// for it.
//
//     Doors doors;
//     RunningServer server(0, [&](auto& routes) { doors.Open(routes); });
//     for (auto& door : doors.all) {
//         const auto made = door->MakeUp(chance);
//         anna.Send(door->method, made.path, made.body);
//     }
//     EXPECT_EQ(doors.NeverReached(), std::set<std::string>());
#pragma once
#include <algorithm>
#include <atomic>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "Engine/Json.h"
#include "Engine/Random.h"
#include "Net/Sync/CloudCopy.h"
#include "fake_phone.h"

// What a text must look like to mean something, by the name of its field. Any others are short words.
inline const std::vector<std::string>* Meaningful(std::string_view field) {
    static const std::string lot = R"({"model":7,"year":2012,"cond":60,"fair":90000})";
    static const std::pair<std::string_view, std::vector<std::string>> all[] = {
        {"secret", {lot, R"({"size":1})"}},
        {"garage", {R"({"cars":[)" + NewCarJson() + "]}"}},
        {"docs", {"{}", "="}},
        {"data", {CloudSave::Pack(R"({"registered":true,"level":5})"), "iVBORw0KGgo="}},
        {"channel", {"global", "dm:1:2", "club:1", "grp:1", "region:0", "deal:1", "news"}},
        {"action", {"add", "remove", "block", "privacy", "buy", "upgrade"}},
        {"act", {"buy", "list", "collect", "lease_state", "sell_state", "upgrade", "rent", "buy_player"}},
        {"ek", {""}},
        {"deviceId", {"0123456789abcdef"}},
        {"num", {"А777АА"}},
        {"reg", {"77"}},
        {"k", {"А777АА|77", "А001АА|77"}},
        {"kind", {"spin", "reg", "roll", "buy", "taxi"}},
        {"color", {"#E8C766"}},
        {"ticker", {"РОМА", "ВЕКТ"}},
        {"login", {"anna_77", "1"}},
        {"lid", {"0123456789abcdef", ""}},
        {"op", {"DER Ozover"}},
    };
    for (auto& [name, texts] : all)
        if (name == field) return &texts;
    return nullptr;
}

class MadeUp {
  public:
    explicit MadeUp(Engine::Random& chance) : chance_(chance) {}

    std::string Like(const std::string& sample) {
        Engine::Json::Document document(sample);
        Put(document.Root(), "");
        return out_.Take();
    }
    int64_t Sum() const { return sum_; }  // that the request names: phones take it before they ask

  private:
    using Value = Engine::Json::Value;

    void Put(const Value& like, std::string_view field) {
        switch (like.GetKind()) {
            case Value::Kind::Record:
                return PutAll("{", "}", [&](auto put) {
                    like.Members([&](auto name, auto& value) {
                        put([&] { out_.Put(name), out_.Raw(":"), Put(value, name); });
                    });
                });
            case Value::Kind::List:
                return PutAll("[", "]", [&](auto put) {
                    for (int32_t i = chance_.Next(4); i > 0; i--)
                        like.Items([&](auto& value) { put([&] { Put(value, field); }); });
                });
            case Value::Kind::Text:
                return out_.Put(std::string_view(Text(field)));
            case Value::Kind::Bool:
                return out_.Put(chance_.Next(2) == 0);
            default:
                return out_.Put(Number(field));
        }
    }
    template <class Items>
    void PutAll(const char* begin, const char* end, Items items) {
        out_.Raw(begin);
        bool first = true;
        items([&](auto put) {
            if (!std::exchange(first, false)) out_.Raw(",");
            put();
        });
        out_.Raw(end);
    }

    std::string Text(std::string_view field) {
        static const std::vector<std::string> words = {
            "Ромашка", "Привет", "", "1", "79001234567", "А", "👍", "'; --", std::string(3000, 'x')};
        if (field == "car" && chance_.Next(8)) return NewCarJson();
        const auto* known = Meaningful(field);
        return chance_.Pick(known && chance_.Next(8) ? *known : words);
    }
    int64_t Number(std::string_view field) {
        static const std::vector<int64_t> odd = {-1,        INT32_MIN, INT32_MAX,
                                                 INT64_MIN, INT64_MAX, 1'000'000'000'000};
        static const std::vector<int64_t> sums = {100, 1000, 50'000, 900'000, 5'000'000, 500'000'000};
        const bool sum = field == "price" || field == "amount" || field == "stake" || field == "top";
        const int32_t kind = chance_.Next(10);
        if (kind == 0) return chance_.Pick(odd);
        if (!sum) return kind < 3 ? chance_.Pick(sums) : chance_.Next(8);
        return sum_ = chance_.Pick(sums);
    }

    Engine::Random& chance_;
    Engine::Json::Writer out_;
    int64_t sum_ = 0;
};

struct Door {
    std::string method, before, after, sample;
    bool hasArg = false;
    std::atomic<int> reached = 0;
    bool leadsOut = false;  // who was there has no session any more

    struct Made {
        std::string path, body;
        int64_t sum = 0;
    };
    Made MakeUp(Engine::Random& chance) const {
        MadeUp body(chance);
        auto text = sample.empty() ? "" : body.Like(sample);
        return {Path(chance), std::move(text), body.Sum()};
    }
    std::string Name() const { return method + " " + before + (hasArg ? "{}" : "") + after; }
    std::string Path(Engine::Random& chance) const {
        std::string path = before;
        if (hasArg) path += std::to_string(chance.Next(6)) + after;
        if (chance.Next(2)) return path;
        static const std::vector<std::string> names = {"a",    "by",   "cat",   "channel", "hw",     "k",
                                                       "kind", "mode", "after", "before",  "models", "q",
                                                       "sort", "t",    "take",  "type",    "region"};
        return path + "?" + chance.Pick(names) + "=" + std::to_string(chance.Next(9));
    }
};

struct Doors {
    std::vector<std::unique_ptr<Door>> all;

    // Whoever stands at a door is let in: no limit counts here.
    void Open(Server::Routes& routes) {
        routes.ForEach([this](Server::Routes::Route& route) {
            all.push_back(std::make_unique<Door>(route.method, route.before, route.after,
                                                 route.sample ? route.sample() : "", route.hasArg));
            route.handler = [door = all.back().get(), run = route.handler](Server::Call& call, auto& body) {
                call.server.limits = Server::RateLimits();
                door->reached++;
                return run(call, body);
            };
        });
        std::ranges::sort(all, {}, [](auto& door) { return door->Name(); });
    }
    std::set<std::string> NeverReached() const {
        std::set<std::string> names;
        for (auto& door : all)
            if (!door->reached) names.insert(door->Name());
        return names;
    }
};
