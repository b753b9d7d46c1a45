/*
 * Carries one request from the tap to its answer. Begin checks, takes the money, numbers the deed
 * and sends it; the wrapped callback updates the shared deed, passes the reply on and shows an
 * error. The deed that stays after a lost answer is what lets a repeated request go out under its
 * old number.
 */
#include "UI/Online/ServerAction.h"

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Econ.h"
#include "Game/Money/Payments.h"
#include "Net/Link/PaidOps.h"
#include "UI/Phone.h"

static constexpr double Remembered = 600;  // seconds: who asks later wants it once more

bool ServerActionBase::Does(std::string_view part) const {
    return *this && Engine::Strings::Contains(deed_->what, part);
}

void ServerActionBase::Begin(Net::RawRequest request, const ServerPayment& payment, const AskTerms& terms) {
    const auto what = request.path + "\n" + (terms.same.empty() ? request.body : terms.same);
    if (MustWait(what != deed_->what)) return;
    if (auto offline = Net::NeedOnline(); !offline.empty()) return Phone::I->Toast(offline, true);
    if (payment.sum >= Econ::MostMoney) return Phone::I->Toast("Слишком большая сумма", true);
    // Comes after the other checks, so that none of them can turn the request down once money has
    // been taken.
    if (!Game::Pay(payment.sum, payment.title))
        return Phone::I->Toast(
            payment.poor.empty() ? "Не хватает денег — нужно " + Fmt::Rub(payment.sum) : payment.poor, true);

    // Whoever asks again for what was never answered means the same deed: it may have been done already.
    const double now = Engine::Clock::Now();
    // An unpaid repeat 599 s after the last word keeps its number; at 600 s, or with a sum of 1 or
    // more, it gets a new one.
    const bool again = payment.sum < 1 && what == deed_->what && now - deed_->last < Remembered;
    *deed_ = {what, again ? deed_->op : Net::NewOperation(), now};

    request.done =
        Until([deed = deed_, secret = terms.secret, tell = std::move(request.done)](const auto& reply) {
            deed->last = Engine::Clock::Now();
            // Cleared before tell runs, so a new deed that tell begins is not wiped out.
            if (secret || reply->word != NRes::Word::Nobody) *deed = {};
            tell(reply);
            if (!Phone::I) return;
            if (!reply->ok && !reply->error.empty())
                Phone::I->Toast(Engine::Strings::Literal(reply->error), true);
        });
    if (terms.secret) {
        // Just Ask can pass `secret`, and its sum is 0, so there is nothing to refund on this
        // path.
        Net::Send(std::move(request));
    } else {
        request.op = deed_->op;
        request.again = again;
        Net::SendPaid(std::move(request), payment.sum,
                      payment.refund.empty() ? "Возврат: " + payment.title : payment.refund, payment.recover);
    }
}
