// Until the server link is built every request fails at once, and says so.
#include "Net/Net.h"

#include "Game/Payments.h"

namespace Net {

Engine::Event<> Changed;

void Init() {}
void Tick(float) {}
bool Ready() { return false; }
std::string NeedOnline() { return "Нет связи с сервером"; }

void Send(RawRequest request) {
    auto reply = request.make();
    reply->error = NeedOnline();
    if (request.done) request.done(reply);
}
void SendPaid(RawRequest request, int64_t refund, const std::string& refundTitle, const std::string&) {
    if (refund > 0 && Game::S) {
        Game::S->account += refund;
        Game::AddTxn(refundTitle, refund, false);
    }
    Send(std::move(request));
}

}  // namespace Net
