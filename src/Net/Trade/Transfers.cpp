/*
 * Checks whether the player may send money, takes the sum from the account and then asks the
 * server to pass it on. If WhyNot refuses, `done` runs at once with the reason and no reply,
 * otherwise when the server's answer is in.
 */
#include "Net/Trade/Transfers.h"

#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Save/Save.h"
#include "Net/Sync/Social.h"

namespace NetGame {
namespace {

std::string WhyNot(int64_t amount) {
    if (amount < 1) return "Введите сумму";
    if (auto offline = Net::NeedOnline(); !offline.empty()) return offline;
    if (!Net::HasSim()) return "Нужен номер DER Ozover";
    if (Game::S->arrested) return "Счёт арестован ФССП — переводы недоступны";
    if (Game::Jailed()) return "Вы в СИЗО";
    // With 500 on the account, 500 can be sent and 501 is refused. Transfer relies on this check,
    // since it does not look at what Pay returns.
    if (Game::S->account < amount) return "На счёте только " + Fmt::Rub(Game::S->account);
    return "";
}

}  // namespace

void Transfer(const std::string& phone, int64_t to, int64_t amount, const std::string& comment,
              std::function<void(const std::string&, std::shared_ptr<NTransferRes>)> done) {
    if (auto refusal = WhyNot(amount); !refusal.empty()) return done(refusal, nullptr);
    const auto receiver = to < 1 ? Fmt::PhoneNumber(phone) : "игроку ID " + std::to_string(to);
    Game::Pay(amount, "Перевод " + receiver);  // from the account alone, which holds it
    const NTransferReq request{.phone = phone, .comment = comment, .amount = amount, .to = to};
    Net::PostPaid<NTransferRes>("/api/transfer", request, amount, "Возврат: перевод не прошёл",
                                Net::Callback<NTransferRes>([done](auto reply) {
                                    // Counted up after a failure too, so the list of transfers is
                                    // out of date either way.
                                    TransfersVersion++;
                                    if (reply->ok)
                                        Game::Save();
                                    else
                                        Game::MarkChanged();
                                    done(reply->ok ? "" : reply->error, reply);
                                }));
}

}  // namespace NetGame
