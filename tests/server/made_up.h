// Made-up requests for every route there is, from the types that the routes read.
//
//     Doors doors;
//     RunningServer server(0, [&](auto& routes) { doors.Open(routes); });
//     for (auto& door : doors.all) {
//         const auto made = door->MakeUp(chance, known);
//         anna.Send(door->method, made.path, made.body);
//         if (door->price) …  // the same again, paid for
//         if (!door->agreed) …  // nothing of the route but its refusals was tried
//     }
#pragma once
#include <algorithm>
#include <array>
#include <atomic>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "Core/Voice/VoiceCodec.h"
#include "Engine/Json.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Engine/Texture.h"
#include "Game/Chance/Wheel.h"
#include "Net/Sync/CloudCopy.h"
#include "fake_phone.h"

// What must stand in a field for it to mean something: in the requests of one feature, or in all. Any other
// texts are short words, and numbers are small or ids.
using Values = std::vector<std::string>;
// Goes through the rows from top to bottom and returns the first whose field fits. A row with an
// empty feature fits any feature, so a row for one feature has to stand above the common row for
// the same field: "data" is a packed save for "save" and a picture elsewhere. The pointer leads
// into a static table and stays valid.
inline const Values* Meaningful(std::string_view feature, std::string_view field) {
    static const std::string lot = R"({"model":7,"year":2012,"cond":60,"fair":90000})";
    // Door::Bytes decodes this text again to get the body for the photo route, so the first value
    // of "data" for no feature must remain Base64 of a picture.
    static const std::string picture = Engine::Crypto::Base64(
        Engine::Pictures::EncodeJpeg({8, 8, std::vector<uint8_t>(8 * 8 * 4, 200)}, 70));
    struct Row {
        std::string_view feature, field;
        Values values;
    };
    // No list of values may be empty, since callers pick from it or read its first entry unasked.
    // Values that are checked together have to agree: "seen" for "upg" is computed for 2, which is
    // the one "mult" that stands here.
    static const std::vector<Row> rows = {
        {"save", "data", {CloudSave::Pack(R"({"registered":true,"level":5})")}},
        {"social", "action", {"add", "remove", "block", "privacy"}},
        {"club", "action", {"buy", "upgrade"}},
        {"qel", "action", {"notify", "vip7", "edit"}},
        {"qel", "act", {"scan", "mode", "lift"}},
        {"qel", "kind", {"club", "stock"}},
        {"qel", "reason", {"Реклама"}},
        {"", "password", {"общий пароль"}},
        {"", "hw", {"0123456789abcdef"}},
        {"works", "a", {"open", "salary", "keep", "upgrade"}},
        {"cases", "id", {"qel26"}},
        {"frames", "id", {"none"}},
        {"start", "id", {"biz", "chat", "list"}},
        {"stocks", "shares", {"1000"}},
        {"territory", "city", {"1", "2"}},
        {"estate", "type", {"0", "1"}},
        {"estate", "region", {"0"}},
        {"upg", "mult", {"2"}},
        {"upg", "seen", {std::to_string(Game::MoneyChance(2, false))}},
        {"upg", "cars", {"1", "2", "9"}},
        {"races", "model", {"5", "100000"}},
        {"races", "cm", {""}},
        {"races", "bet", {"10000", "50000"}},
        {"races", "max", {"2", "4", "8"}},
        {"", "wave", {std::string(40, 'c')}},
        {"", "data", {picture}},
        {"", "secret", {lot, R"({"size":1})", R"({"model":100000,"year":2012})"}},
        {"", "garage", {R"({"cars":[)" + NewCarJson() + "]}"}},
        {"", "docs", {"{}", "="}},
        {"", "channel", {"global", "club:1", "grp:1", "region:0", "deal:1", "news"}},
        {"", "act", {"buy", "list", "collect", "lease_state", "sell_state", "upgrade", "rent", "buy_player"}},
        {"", "ek", {""}},
        {"", "deviceId", {"0123456789abcdef"}},
        {"", "num", {"А777АА"}},
        {"", "reg", {"77"}},
        {"", "kind", {"spin", "reg", "roll", "buy", "taxi"}},
        {"", "color", {"#E8C766"}},
        {"", "ticker", {"РОМА", "ВЕКТ"}},
        {"", "tag", {"РОМ", "ВЕК"}},
        {"", "login", {"anna_77"}},
        {"", "lid", {"0123456789abcdef", ""}},
        {"", "op", {"DER Ozover"}},
    };
    for (auto& row : rows)
        if (row.field == field && (row.feature.empty() || row.feature == feature)) return &row.values;
    // Null is an ordinary result: the callers then turn to known ids, common words or small
    // numbers.
    return nullptr;
}

// The range begins at 100, so the number has its three digits without padding: 345 gives
// "А345АА|77".
inline std::string NewPlate(Engine::Random& chance) {
    return "А" + std::to_string(chance.Range(100, 999)) + "АА|77";
}

// What a request can be about: the two players, what a path names, and whatever else its feature keeps
struct Known {
    std::string feature;
    // Any of these lists may be empty; AnyOf then falls back on a player or a small number.
    std::vector<std::string> players, first, things;

    std::string Any(Engine::Random& chance) const { return AnyOf(chance.Next(2) ? first : things, chance); }
    std::string InPath(Engine::Random& chance) const { return AnyOf(first, chance); }
    // The smaller id comes first, compared as a number, because as text "12" would stand before
    // "5". With players "12" and "5" inOrder is false, so index 1 is taken before index 0 and the
    // result is "dm:5:12". Ids that are not numbers make stoll throw.
    std::string Dialog() const {  // between the two
        if (players.size() < 2) return "global";
        const bool inOrder = std::stoll(players[0]) < std::stoll(players[1]);
        return "dm:" + players[!inOrder] + ":" + players[inOrder];
    }

  private:
    // Mostly picks from the given names. Otherwise, and whenever there are none, it takes a player
    // or a small number that may belong to nothing, so that requests about missing things are made
    // too.
    std::string AnyOf(const std::vector<std::string>& named, Engine::Random& chance) const {
        if (!named.empty() && chance.Next(4)) return chance.Pick(named);
        return !players.empty() && chance.Next(2) ? chance.Pick(players) : std::to_string(chance.Next(8));
    }
};

// Builds a JSON body in the shape of a sample. Only the kinds and names of the sample's values
// count, and its own texts and numbers are replaced. It keeps references to the chance and to what
// is known, so both must outlive it.
class MadeUp {
  public:
    MadeUp(Engine::Random& chance, const Known& known) : chance_(chance), known_(known) {}

    std::string Like(const std::string& sample) {
        Engine::Json::Document document(sample);
        Put(document.Root(), "");
        return out_.Take();
    }

  private:
    using Value = Engine::Json::Value;

    // Calls itself for nested values. The field is the name under which a value stands, and it
    // decides what is made up for it; items of a list go by the name of the list.
    void Put(const Value& like, std::string_view field) {
        switch (like.GetKind()) {
            case Value::Kind::Record:
                return PutAll("{", "}", [&](auto put) {
                    like.Members([&](auto name, auto& value) {
                        // Some members are left out, so that routes also meet requests without
                        // them. A member that is left out must not call put, or a comma would
                        // stand there with nothing behind it.
                        if (chance_.Next(4)) put([&] { out_.Put(name), out_.Raw(":"), Put(value, name); });
                    });
                });
            case Value::Kind::List:
                return PutAll("[", "]", [&](auto put) {
                    // Repeats the sample's items up to three times or not at all. A sample with
                    // one item gives lists of none to three, while an empty sample list stays
                    // empty.
                    for (int32_t i = chance_.Next(4); i > 0; i--)
                        like.Items([&](auto& value) { put([&] { Put(value, field); }); });
                });
            case Value::Kind::Text:
                return out_.Put(std::string_view(Text(field)));
            case Value::Kind::Bool:
                return out_.Put(chance_.Next(2) == 0);
            default:
                // A number is written without quotes, so words from the table would break the
                // JSON: "spin" for a numeric "kind" is passed over and Number decides. Only the
                // first value is looked at, so a list meant for a numeric field must hold nothing
                // but numbers.
                if (const auto* values = Meaningful(known_.feature, field);
                    values && std::isdigit(values->at(0)[0]) && chance_.Next(8))
                    return out_.Raw(chance_.Pick(*values));
                return out_.Raw(Number(field));
        }
    }
    // Hands the caller a put that writes the comma itself. std::exchange returns true for the
    // first element and false from then on, so commas stand only between elements, however many
    // the caller skips.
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

    // The fields with a form of their own come first, then the table, then known ids, then the
    // common words. Even a field with meaningful values gets a common word now and then, so that
    // its refusals are tried as well.
    std::string Text(std::string_view field) {
        // What a text field has to bear: nothing at all, letters of several bytes, a quote that
        // would end an SQL string, and a length of 3000.
        static const std::vector<std::string> words = {
            "Ромашка", "Привет", "", "1", "79001234567", "А", "👍", "'; --", std::string(3000, 'x')};
        // The car travels as a text that itself holds JSON, so the writer has to quote it like any
        // other text.
        if (field == "car" && chance_.Next(8)) return NewCarJson();
        if (field == "k" && chance_.Next(8)) return NewPlate(chance_);
        if (field == "channel" && chance_.Next(2)) return known_.Dialog();
        const auto* values = Meaningful(known_.feature, field);
        if (!values && chance_.Next(3) == 0) return known_.Any(chance_);
        return chance_.Pick(values && chance_.Next(8) ? *values : words);
    }
    // One draw from 0 to 9 shares out the cases. For "price", 0 gives an odd number and the rest a
    // sum. For "to", 0 is odd, 1 a sum, 2 to 5 a player, 6 and 7 a known thing, and 8 and 9 a
    // small number. Without players, 2 to 5 go the way of 6 and 7.
    std::string Number(std::string_view field) {
        // The ends of the signed 32-bit and 64-bit ranges are among them, to bring out overflow in
        // sums and conversions. They are kept as text, so no conversion here can change them.
        static const Values odd = {
            "-1",           "-2147483648", "2147483647", "-9223372036854775808", "9223372036854775807",
            "1000000000000"};
        static const Values sums = {"100", "1000", "50000", "900000", "5000000", "500000000"};
        static const std::set<std::string_view> ofMoney = {"price", "amount", "stake", "top"},
                                                ofPlayers = {"player", "who", "to", "buyer"};
        const int32_t kind = chance_.Next(10);
        if (kind == 0) return chance_.Pick(odd);
        if (ofMoney.contains(field) || kind == 1) return chance_.Pick(sums);
        if (ofPlayers.contains(field) && kind < 6 && !known_.players.empty())
            return chance_.Pick(known_.players);
        const auto thing = known_.Any(chance_);
        // Known things can be names as well as ids, and a name without quotes would spoil the
        // JSON; a small number takes its place.
        return kind < 8 && std::isdigit(thing[0]) ? thing : std::to_string(chance_.Next(8));
    }

    Engine::Random& chance_;
    const Known& known_;
    Engine::Json::Writer out_;
};

// One route and what became of the requests to it. The atomic members make it impossible to copy
// or move, which is why Doors keeps it behind a pointer.
struct Door {
    // Doors::Open fills these and hasArg by position, so their order must match the arguments
    // there. An empty sample means that the body is no JSON but whatever Bytes gives.
    std::string method, before, after, sample;
    bool hasArg = false;
    std::atomic<int> agreed = 0;     // so many times: what a door has never agreed to was not tried at all
    std::atomic<int64_t> price = 0;  // that the last request should have brought, and did not
    std::string refusal;             // the last one
    bool leadsOut = false;           // who was there has no session any more

    // Path tries these on any route, whether it reads them or not.
    static constexpr std::array Asked = {  // what stands behind the "?" of the routes
        "a",    "after", "all",    "by",     "before", "cat",    "channel", "filter", "hw",    "id",
        "k",    "kind",  "mode",   "models", "pay",    "player", "q",       "region", "reply", "scope",
        "skip", "sort",  "status", "t",      "take",   "text",   "type",    "wave"};

    struct Made {
        std::string path, body;
    };
    // Braces are evaluated from left to right, so the path draws from the chance before the body
    // does, and the same seed gives the same request.
    Made MakeUp(Engine::Random& chance, const Known& known) const {
        return {Path(chance, known), sample.empty() ? Bytes() : MadeUp(chance, known).Like(sample)};
    }
    // Bodies for the two routes that take raw bytes; other routes without a sample get an empty
    // one. The check of "after" keeps routes that merely begin like the photo's from getting a
    // picture.
    std::string Bytes() const {
        if (after == "" && before == "/api/chat/photo")
            return *Engine::Crypto::FromBase64(Meaningful("", "data")->at(0));
        return before == "/api/chat/voice" ? VoiceCodec::EncodeMessage(std::vector<float>(4800, 0.1f)) : "";
    }
    // The path begins with a slash, so the first piece is empty: "/api/races/" gives "", "api",
    // "races", and index 2 is taken. Without "api" the feature is at index 1.
    std::string Feature() const {  // "races" of "/api/races/{}/join"
        const auto names = Engine::Strings::Split(before, "/");
        return names[names[1] == "api" ? 2 : 1];
    }
    // Doors::Open tells doors apart by this. The method and the "{}" belong to it, because one
    // path may serve several methods, and may exist with and without an argument.
    std::string Name() const { return method + " " + before + (hasArg ? "{}" : "") + after; }
    std::string Path(Engine::Random& chance, const Known& known) const {
        std::string path = before;
        const auto* wanted = Meaningful(known.feature, "{}");
        // Escaping keeps a name with a slash or a question mark in one piece, and lets the search
        // for "?" below find only the start of the query.
        if (hasArg)
            path += (wanted ? chance.Pick(*wanted) : Engine::Http::Escape(known.InPath(chance))) + after;
        for (auto name : Asked) {
            if (chance.Next(2)) continue;
            const auto* values = Meaningful(Feature(), name);
            // The names are plain char pointers, and comparing two of those would compare
            // addresses; std::string makes it compare the letters.
            const auto value = name == std::string("channel") && chance.Next(2) ? known.Dialog()
                               : name == std::string("k")                       ? NewPlate(chance)
                               : values                                         ? chance.Pick(*values)
                                                                                : known.Any(chance);
            path += (path.find('?') == path.npos ? "?" : "&") + (name + ("=" + Engine::Http::Escape(value)));
        }
        return path;
    }
};

struct Doors {
    // The handlers keep bare pointers to the doors, which stay good when this vector grows because
    // only the shared pointers move. Doors must therefore outlive the server that it has opened.
    std::vector<std::shared_ptr<Door>> all;

    // Whoever stands at a door is let in: no limit counts here. A server that begins again has the same doors.
    void Open(Server::Routes& routes) {
        routes.ForEach([this](Server::Routes::Route& route) {
            auto made = std::make_shared<Door>(route.method, route.before, route.after,
                                               route.sample ? route.sample() : "", route.hasArg);
            // After a restart the routes come anew, but a door of the same name is kept with its
            // counts, and the one just made is dropped.
            auto same = std::ranges::find(all, made->Name(), [](auto& door) { return door->Name(); });
            if (same == all.end()) same = all.insert(same, std::move(made));
            // The capture copies the old handler before the assignment replaces it, so run is the
            // route's own handler and not this wrapper.
            route.handler = [door = same->get(), run = route.handler](Server::Call& call, auto& body) {
                call.server.limits = Server::RateLimits();
                // Cleared before each call, or a price from an earlier request would look like the
                // price of this one.
                door->price = 0;
                try {
                    auto answer = run(call, body);
                    // Anything that does not begin like this counts as agreed, including an answer
                    // that is no JSON at all.
                    if (!answer.starts_with(R"({"ok":false)")) door->agreed++;
                    return answer;
                } catch (const Server::WrongPrice& wrong) {
                    // The price is noted for whoever sends the request again, paid for. The
                    // exception goes on, so that the server answers as it would without the
                    // wrapper.
                    door->price = wrong.price;
                    throw;
                }
            };
        });
    }
};
