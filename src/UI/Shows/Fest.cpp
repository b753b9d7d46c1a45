/*
 * Asks the server for festive greetings after a login, when the line comes back and on a
 * "broadcast" event of the "fest" channel, and queues those whose id is new. Fetch hands the reply
 * to Show, which records the id in shown and starts a WhenReady task; that task waits for a quiet
 * moment and opens FestShow. Seen tells the server that a greeting was dismissed.
 */
#include "UI/Shows/Fest.h"

#include <set>

#include "Engine/Clock.h"
#include "Engine/Task.h"
#include "Game/Model.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "UI/Online/LineBack.h"
#include "UI/Phone.h"
#include "UI/Shows/Broadcasts.h"
#include "UI/Shows/FestShow.h"

using namespace Engine;

namespace Fest {
namespace {

Game::OfPlayer<std::set<int64_t>> shown;

Task WhenReady(NBroadcast greeting, Game::SameRecord same) {
    // After 180 seconds the wait for registration is given up, but MayBreakIn must still hold.
    constexpr double patience = 180;  // with somebody who has not registered yet
    const double late = Clock::Now() + patience;
    auto ready = [late] {
        return Broadcasts::MayBreakIn() && ((Game::S && Game::S->registered) || Clock::Now() >= late);
    };
    while (!ready()) co_await Seconds(1);
    // The moment may pass during this pause, so ready is asked again before the show opens.
    co_await Seconds(1.2);
    while (!ready()) co_await Seconds(1);
    if (same) FestShow::Open(greeting);
}

}  // namespace

void Fetch() {
    Net::Get<NBroadcastRes>("/api/fest", [same = Game::SameRecord()](auto reply) {
        if (!same || !reply->ok) return;
        for (auto& greeting : reply->items) Show(greeting);
    });
}

void Show(const NBroadcast& greeting) {
    // The phone is tested first: without it the id is not recorded, and a later Fetch can still
    // show the greeting.
    if (!Phone::I || !shown->insert(greeting.id).second) return;
    Phone::I->object().Run([greeting, same = Game::SameRecord()] { return WhenReady(greeting, same); });
}

void Preview(const NBroadcast& greeting) {
    if (Phone::I) FestShow::Open(greeting);
}

void Seen(int64_t id) {
    if (id > 0) Net::Post<NRes>("/api/fest/seen", NSeenReq{id});
}

NBroadcast NewYearSample() {
    // The negative id keeps the sample from being reported, since Seen posts ids above 0.
    return {.id = -2027,
            .title = "🎆 С Новым 2027 годом!",
            .fx = "fest",
            .theme = "ny",
            .sign = "С любовью, команда QEL ❤️",
            .lead = "Спасибо, что вы с нами!",
            .body =
                "Дорогие вендарощики! Спасибо, что этот год вы были с нами. Желаем вам крепкого здоровья, "
                "успехов во всех делах, удачных сделок и большого благополучия вам и вашим близким. Пусть "
                "2027 год будет щедрым! 🎄\n\n🎁 Подарок каждому: новая машина от 10 млн ₽ — уже в "
                "гараже!",
            .gift = "Новая машина от 10 млн ₽",
            .wish =
                "Спасибо, что этот год вы были с нами! Пусть 2027-й будет щедрым на удачные сделки, а вам и "
                "вашим близким мы от всей души желаем:",
            .year = 2027};
}

std::string Group(int64_t number) {
    const auto digits = std::to_string(number);
    std::string grouped;
    for (size_t i = digits[0] == '-'; i < digits.size(); i++) {
        // A space goes in where the digits left are a multiple of three: 1234567 becomes "1 234
        // 567". The loop skips the minus of to_string, and a typographic one is put in front at
        // the end.
        if (!grouped.empty() && (digits.size() - i) % 3 == 0) grouped += ' ';
        grouped += digits[i];
    }
    return (number < 0 ? "−" : "") + grouped;
}

void Install() {
    Net::LoggedIn.Add(Fetch);
    OnLineBack(Fetch);
    Net::On("broadcast", [](const NEvt& e) {
        if (e.channel == "fest") Fetch();
    });
}

}  // namespace Fest
