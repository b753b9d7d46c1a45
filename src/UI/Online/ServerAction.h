// ServerAction: what the player asks the server to do, for money or without.
//
//     ServerAction<NCasesRes> deed;
//
//     void Buy(const NCaseLot& lot) {
//         deed.Pay({lot.price, "ReruDuvo: кейс"}, "/api/cases/buy", NCaseReq{.lot = lot.id, .price = lot.price},
//                  [](auto& reply) { Show(reply->cases); });
//     }
//     void Withdraw(const NCaseLot& lot) {
//         deed.Ask("/api/cases/unsell", NCaseReq{.lot = lot.id}, [](auto& reply) { Show(reply->cases); });
//     }
//     ui.Button(deed ? "Покупаем…" : "Купить", [=] { Buy(lot); }, {.enabled = !deed});
//
// Where several buttons share an action, each knows its own deed by a part of the route:
//
//     ui.Button(deed.Does("/unsell") ? "Снимаем…" : "Снять", [=] { Withdraw(lot); }, {.enabled = !deed});
//
// That is all: the function runs when the server has said yes. Everything else is done here:
// - while an answer is awaited, a second tap does nothing, and whoever wants something more is told to wait. What
//   must not happen side by side shares one action;
// - without a connection, or with too little money, nothing is taken and the player hears why;
// - a refusal is told, and brings the money back by itself;
// - the page and the open sheets are built anew when it begins and when it ends;
// - a request or an answer that gets lost is sent again under the same number, so the server does it once;
// - what another player has asked for on this phone is not told to this one.
//
// Whoever asks again, without money, for what was never answered means the same deed, and it is done once. Two
// requests are the same when route and body are. Where less decides (another reason makes no other ban), `same`
// says what. The server keeps the answers of what it does once; one that holds a password or a code is `secret`:
// it is kept nowhere, is not asked for again by itself, and after an unknown outcome the player has to look first.
//
//     banning.Ask(route, request, done, {.same = "ban 7 1440"});
//     naming.Ask(route, request, [](auto& reply) { Show(reply->password); }, {.secret = true});
//
// What every answer changes, a refusal too, is said once (the page may have been out of date):
//
//     ServerAction<NCasesRes> deed{[](auto& reply) { reply->ok ? cases.Take(reply) : cases.Expire(); }};
//
// Who tells a refusal in another way there takes the text out of the reply: std::exchange(reply->error, "").
//
// A purchase that the phone itself brings into the player's record (a car, a plate) has to arrive also when
// the game was closed before the answer. It gets a text by which that can be done later:
//
//     buying.Pay({.sum = price, .title = "«Номера»: " + plate, .recover = "plate:" + plate}, route, request,
//                [=](auto&) { Give(plate); });
//
//     Net::Recover.Add([](auto& text) {  // once, at the program's start (Net/Link/PaidOps.h)
//         if (text.starts_with("plate:")) Give(text.substr(6));
//     });
//
// What is asked for in another way (a function of Net/Trade, a look that takes its time) can share the
// action:
//
//     if (!buying) NetGame::BuyBrandCar(brand, model, color, buying.Until([](auto& why) { … }));
//
// An action lives as long as the program: a global, or a static member.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "Net/Link/Net.h"
#include "UI/Online/UnderWay.h"

struct ServerPayment {
    int64_t sum = 0;
    std::string title;    // of its line in the bank
    std::string refund;   // of the line that brings it back; else "Возврат: " and the title
    std::string recover;  // see above
    std::string poor;     // said to whoever has less; else how much he needs
};

struct AskTerms {
    std::string same = {};
    bool secret = false;
};

// The half that does not care what is answered
class ServerActionBase : public UnderWay {
  public:
    // Whether it is this that is under way: a part of the route, or of what is sent with it
    bool Does(std::string_view part) const;

  protected:
    void Begin(Net::RawRequest request, const ServerPayment& payment, const AskTerms& terms);

  private:
    struct Deed {
        std::string what, op;
        double last = 0;  // Clock::Now when something was heard of it, if only that nothing came
    };
    std::shared_ptr<Deed> deed_ = std::make_shared<Deed>();  // empty once it has been answered
};

template <class T = NRes>
class ServerAction : public ServerActionBase {
  public:
    using Told = std::function<void(const Net::Reply<T>& reply)>;
    ServerAction() = default;
    explicit ServerAction(Told answered) : answered_(std::move(answered)) {}

    template <class Body>
    void Pay(const ServerPayment& payment, const std::string& route, const Body& body, Told done = {}) {
        Begin(Request(route, body, std::move(done)), payment, {});
    }
    template <class Body>
    void Ask(const std::string& route, const Body& body, Told done = {}, const AskTerms& terms = {}) {
        Begin(Request(route, body, std::move(done)), {}, terms);
    }

  private:
    template <class Body>
    Net::RawRequest Request(const std::string& route, const Body& body, Told done) {
        auto request = Net::MakeRequest<T>(
            "POST", route, [answered = answered_, done = std::move(done)](Net::Reply<T> reply) {
                if (answered) answered(reply);
                if (done && reply->ok) done(reply);
            });
        request.body = Engine::Json::Write(body);
        request.hasBody = true;
        return request;
    }
    Told answered_;
};
