#include "UI/Online/ServerAction.h"

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Econ.h"
#include "Game/Money/Payments.h"
#include "Net/Link/PaidOps.h"
#include "UI/Kit/ListenSoon.h"
#include "UI/Phone.h"

void ServerActionBase::Begin(Net::RawRequest request, const ServerPayment& payment) {
    const auto deed = request.path + request.body;
    if (underWay_) {  // the second tap of a double one needs no word
        if (deed != deed_) Phone::I->Toast("Подождите: прошлая операция ещё идёт", true);
        return;
    }
    if (auto offline = Net::NeedOnline(); !offline.empty()) return Phone::I->Toast(offline, true);
    if (payment.sum >= Econ::MostMoney) return Phone::I->Toast("Слишком большая сумма", true);
    if (!Game::Pay(payment.sum, payment.title))
        return Phone::I->Toast(
            payment.poor.empty() ? "Не хватает денег — нужно " + Fmt::Rub(payment.sum) : payment.poor, true);

    deed_ = deed;
    // Whoever asks again for what was never answered means the same deed: it may have been done already.
    const bool again = !last_->op.empty() && last_->path == request.path && last_->body == request.body;
    request.op = again && payment.sum < 1 ? last_->op : Net::NewOperation();
    const Unanswered asked{request.path, request.body, request.op};

    request.done = underWay_.Until([asked, last = last_, tell = std::move(request.done)](const auto& reply) {
        *last = reply->word == NRes::Word::Nobody ? asked : Unanswered();
        tell(reply);
        if (!Phone::I) return;
        if (!reply->ok && !reply->error.empty())
            Phone::I->Toast(Engine::Strings::Literal(reply->error), true);
        Phone::I->RebuildAll();
        ListenSoon();
    });
    Net::SendPaid(std::move(request), payment.sum,
                  payment.refund.empty() ? "Возврат: " + payment.title : payment.refund, payment.recover);
    Phone::I->RebuildAll();
    ListenSoon();
}
