/*
 * Finds the route for a request and gives it the means to answer. Add puts paths without {} into a
 * hash map and the others into a list; Find asks the map first, then the list in the order of
 * adding. The route then works through Call, which reads the query, compares the payment, counts
 * against the limits and collects pushes.
 */
#include "server/Routes.h"

#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "server/GameServer.h"

namespace Server {

Call::Call(GameServer& server, const HttpRequest& http)
    : server(server), db(server.db), http(http), now(server.NowMs() / 1000) {}

int64_t Call::Paid() {
    askedForPay_ = true;
    return paid_;
}
// Paid marks the money as asked for even when the sum is wrong; paying nothing for something with
// a price throws too.
void Call::Costs(int64_t price) {
    if (Paid() != price) throw WrongPrice(price);
}

std::string Call::Query(const std::string& name) const {
    size_t at = http.target.find('?');
    if (at == std::string::npos) return "";
    // Plus signs become spaces before unescaping, so an encoded %2B stays a plus.
    for (auto& item : Engine::Strings::Split(http.target.substr(at + 1), "&"))
        if (item.rfind(name + "=", 0) == 0)
            return Engine::Http::Unescape(Engine::Strings::Replace(item.substr(name.size() + 1), "+", " "));
    return "";
}

int64_t Call::QueryNumber(const std::string& name) const {
    return Engine::Strings::ToInt(Query(name)).value_or(0);
}
void Call::Push(std::vector<int64_t> accounts, NEvt event) {
    if (!accounts.empty()) pushes.emplace_back(std::move(accounts), std::move(event));
}
bool Call::Within(const std::string& what, int count, double seconds, double cost) {
    const std::string who = me ? std::to_string(me) : http.from;
    return server.limits.Take(what + " " + who, count, seconds, double(server.NowMs()) / 1000, cost);
}
void Call::Limit(const std::string& what, int count, double seconds, const std::string& refusal,
                 double cost) {
    if (!Within(what, count, seconds, cost)) throw Refuse(refusal);
}

Routes::Route& Routes::Add(const std::string& method, const std::string& path, const Terms& terms,
                           Handler handler) {
    size_t hole = path.find("{}");
    Route route{method, path.substr(0, hole), "", hole != std::string::npos, terms, std::move(handler)};
    if (!route.hasArg) return exact_[method + path] = std::move(route);
    route.after = path.substr(hole + 2);
    // This reference lasts only until the next Add, which may move the vector; Post sets the
    // sample on it at once.
    return patterns_.emplace_back(std::move(route));
}

void Routes::ForEach(const std::function<void(Route&)>& visit) {
    for (auto& [name, route] : exact_) visit(route);
    for (auto& route : patterns_) visit(route);
}

const Routes::Route* Routes::Find(const std::string& method, const std::string& path,
                                  std::string& arg) const {
    if (auto found = exact_.find(method + path); found != exact_.end()) return &found->second;
    for (auto& route : patterns_) {
        size_t fixed = route.before.size() + route.after.size();
        // An argument has at least one character, so "/radio/" does not match "/radio/{}".
        if (route.method != method || path.size() <= fixed ||
            path.compare(0, route.before.size(), route.before) ||
            path.compare(path.size() - route.after.size(), std::string::npos, route.after))
            continue;
        arg = Engine::Http::Unescape(path.substr(route.before.size(), path.size() - fixed));
        // Tested after unescaping, so that an encoded %2F is turned away as well.
        if (arg.find('/') == std::string::npos) return &route;
    }
    return nullptr;
}

}  // namespace Server
