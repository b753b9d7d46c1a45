/*
 * Lets a player send money to another one and holds him to one gift per period. Gift asks WhyNot
 * first, then an amount sheet leads to Confirm, and that to Give, which pays and tells the server.
 * The time of the next gift is kept in Prefs, where WhyNot reads it and GivenAt writes it. A
 * payment carries its time in a recovery text, from which the listener of KeepGifts restores the
 * wait; it has to be added before Net::Recover is raised.
 */
#include "UI/Chat/Gifts.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Link/PaidOps.h"
#include "Net/Link/Session.h"
#include "Net/Wire/WireGroups.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace TgGroups {
namespace {

constexpr int64_t GiftMin = NGroupReq::LeastGift, GiftMax = NGroupReq::MostGift;
const std::string Recovery = "gift:";

ServerAction<> giving;

// The id in the key gives each player on this device a wait of his own.
std::string NextKey() { return "gift_next_" + std::to_string(Net::Me ? Net::Me->id : 0); }
// A missing or unreadable entry counts as 0, which means no wait.
int64_t GiftNext() { return Strings::ToInt(Prefs::Text(NextKey(), "0")).value_or(0); }
void GivenAt(int64_t time) { Prefs::Set(NextKey(), std::to_string(time + NGroupReq::GiftEvery)); }

// An empty answer permits the gift. The first reason found is the one shown, so the order of the
// tests is also the order of importance.
std::string WhyNot() {
    if (auto why = Net::NeedOnline(); !why.empty()) return why;
    if (Game::Jailed()) return "В СИЗО телефон изъят";
    if (std::string why = Game::LevelWhy(Game::SendLevel, "Подарки деньгами"); !why.empty())
        return why + ". Получать подарки можно с любого уровня";
    if (NetUi::Now() < GiftNext())
        return "Подарок можно отправлять раз в сутки. Следующий — " +
               Clock::Format(static_cast<double>(GiftNext()), "dd.MM в HH:mm");
    return Game::Spendable() < GiftMin ? "Подарок — от " + Fmt::Rub(GiftMin) + ", на счету меньше" : "";
}

void Give(const std::string& channel, int64_t to, const std::string& nick, int64_t amount) {
    // Read once, so that the normal way and the recovery count the wait from the same moment:
    // "gift:1000" leads to GivenAt(1000), just as the callback does.
    const int64_t now = NetUi::Now();
    giving.Pay({.sum = amount,
                .title = "Подарок в Телеге · " + nick,
                .refund = "Возврат: подарок не дошёл",
                .recover = Recovery + std::to_string(now),
                .poor = "Не хватает денег"},
               "/api/chat/gift", NGroupReq{.who = to, .amount = amount, .channel = channel}, [=](auto&) {
                   Sfx::Cash();
                   // The wait starts here and not at the tap; a payment that does not get this far
                   // leaves the next gift's time as it was.
                   GivenAt(now);
                   Phone::I->Toast("🎁 Подарок отправлен: " + Fmt::Rub(amount));
               });
}

void Confirm(const std::string& channel, int64_t to, const std::string& nick, int64_t amount) {
    Phone::I->Alert("Подарить " + Fmt::Rub(amount) + "?",
                    Strings::Literal(nick) + " получит деньги на счёт. Вернуть подарок нельзя." +
                        Game::BesidesAccount(amount),
                    {{"Отмена", {}, Btn::Ghost}, {"Подарить", [=] { Give(channel, to, nick, amount); }}});
}

}  // namespace

void Gift(const std::string& channel, int64_t to, const std::string& nick) {
    if (auto why = WhyNot(); !why.empty()) return Phone::I->Toast(why, true);
    // The sheet gets a pointer to the theme, and a static outlives it.
    static const Theme theme = Theme::Dark("#3390EC", "#0A0B0F", "#15171C");
    Widgets::AmountSheet(
        "Подарок для " + Strings::Literal(nick),
        "Деньги сразу придут игроку, а в чате появится открытка. До " + Fmt::Rub(GiftMax) +
            ", один подарок в сутки",
        std::min(Game::Spendable(), GiftMax), GiftMin,
        [=](int64_t amount) { Confirm(channel, to, nick, amount); }, &theme);
}

void KeepGifts() {
    Net::Recover.Add([](auto& text) {
        // Texts with another prefix belong to other payments. If the time cannot be read, the wait
        // counts from now rather than being lost.
        if (text.starts_with(Recovery))
            GivenAt(Strings::ToInt(text.substr(Recovery.size())).value_or(NetUi::Now()));
    });
}

}  // namespace TgGroups
