// Transfers between players, as the server lists them. They are made in UI/Online/TransferSheet.cpp.
#include "Net/Trade/Transfers.h"

#include "Apps/Bank/BankApp.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/Session.h"
#include "UI/Online/Answer.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = BankApp;

// Caps the rows on the full page. TransfersFeed takes the cap as max, so another caller of the
// feed can ask for a shorter list.
constexpr size_t Shown = 150;

// One answer shared by the feed and the page: the feed awaits it, while the page's totals take
// only what has already arrived.
Answer<NTransfersRes> transfers{"/api/transfers", {.every = 8, .news = &NetGame::TransfersVersion}};

// A transfer from the player's side
struct Side {
    // Direction as the player sees it: true when the money came to him.
    bool incoming;
    int64_t id;  // the other one's
    std::string name, phone;
};
// An incoming transfer shows its sender, an outgoing one its receiver. With from = 3, to = 7 and
// player 7 looking, incoming is true and the side is player 3.
Side OtherSide(const NTransfer& t, bool incoming) {
    if (incoming) return {true, t.from, t.fromName, t.fromPhone};
    return {false, t.to, t.toName, t.toPhone};
}

bool ByNotary(const NTransfer& t) { return t.kind == "notary"; }
// The sign comes from the direction alone, so the same transfer reads "+" for the one who gets it
// and "−" for the one who pays.
std::string Signed(const NTransfer& t, bool incoming) { return (incoming ? "+" : "−") + Fmt::Rub(t.amount); }
Color AmountColor(bool incoming) { return incoming ? App::Plus : White; }

// The notary mark takes the place of the phone, and without either the line starts with the time.
// A phone "123" and a comment "за обед" give "123 · 05.03 14:20 · «за обед»".
std::string Details(const NTransfer& t, const Side& other) {
    auto text = ByNotary(t) ? "Нотариус · " : other.phone.empty() ? "" : other.phone + " · ";
    text += Clock::Format(static_cast<double>(t.time), "dd.MM HH:mm");
    return t.comment.empty() ? text : text + " · «" + t.comment + "»";
}

void TransferRow(Ui& ui, const NTransfer& t, bool incoming, bool last) {
    const Side other = OtherSide(t, incoming);
    // Only an outgoing transfer falls back to the phone when the other side has no name. The tap
    // below captures the transfer by value, so it doesn't depend on the reply's list still being
    // there.
    const auto title = other.name.empty() && !incoming ? other.phone : other.name;
    App::Row(ui, {.lead = App::InitialsLead(title, other.id),
                  .title = Literal(title),
                  .sub = Literal(Details(t, other)),
                  .right = Signed(t, incoming),
                  .rightSub = incoming ? "входящий" : "исходящий",
                  .rightColor = AmountColor(incoming),
                  .tap = [t, incoming] { App::TransferInfo(t, incoming); },
                  .sep = !last});
}

void SumCol(Ui& row, std::string_view key, int64_t value, Color color) {
    auto column = U::New("Sum", row.Root);
    U::VL(column, 2, 0, 0, 0, 0, Align::MiddleLeft);
    // Zero width with an equal flex share keeps both columns the same size, however long their
    // sums are.
    U::LE(column, {.h = 54, .w = 0, .flexW = 1});
    row.In(column).W(key, 12, U::Wt::Medium, App::T2);
    row.In(column).W(Fmt::Short(value), 22, U::Wt::Bold, color)->SetWrap(false);
}

std::string NameAndPhone(const std::string& name, const std::string& phone) {
    return Literal(phone.empty() ? name : name + " · " + phone);
}

}  // namespace

void BankApp::TransfersFeed(Ui& ui, size_t max) {
    if (!Net::Me) {
        ui.Sub("История переводов появится после подключения к серверу.", 12);
        return;
    }
    const auto reply = transfers.Await(ui);
    // No reply yet means no rows: the feed stops before it can tell an empty history from one that
    // hasn't come.
    if (!reply) return;
    const auto& list = reply->transfers;
    if (list.empty()) {
        ui.Sub("Переводов пока не было. Переводите игрокам по номеру DER Ozover — кнопка «Перевести» выше.",
               12);
        return;
    }
    const size_t count = std::min(max, list.size());
    // A transfer is incoming when its receiver is the player the reply names as me. The last flag
    // follows count and not the list's size, so a feed cut short by max also ends without a
    // separator.
    for (size_t i = 0; i < count; i++) TransferRow(ui, list[i], list[i].to == reply->me, i + 1 == count);
}

void BankApp::TransfersPage(Ui& ui) {
    // The totals cover the whole reply, even transfers beyond the Shown limit of the list below.
    // For player 7, 500 from 3 and 200 to 3 give 500 received and 200 sent. Without a reply the
    // sums are left out and only the feed is drawn.
    if (const auto reply = transfers.Last()) {
        int64_t received = 0, sent = 0;
        for (auto& t : reply->transfers) {
            if (t.to == reply->me) received += t.amount;
            if (t.from == reply->me) sent += t.amount;
        }
        Ui sums = Widget(ui, {.spacing = 6});
        Ui row = sums.In(sums.Row(54));
        SumCol(row, "Получено", received, Plus);
        SumCol(row, "Отправлено", sent, White);
    }
    Ui list = Widget(ui);
    TransfersFeed(list, Shown);
}

void BankApp::TransferInfo(const NTransfer& transfer, bool incoming) {
    // The sheet keeps its own copy of the transfer, because build outlives the reference passed
    // in.
    auto build = [t = transfer, incoming](Ui& ui) {
        const Side other = OtherSide(t, incoming);
        PlaceLead(ui.Row(64, 0, Align::MiddleCenter), 56, InitialsLead(other.name, other.id));
        ui.W(Signed(t, incoming), 32, U::Wt::Bold, AmountColor(incoming), Align::MiddleCenter);
        ui.W(ByNotary(t) ? "Нотариальная сделка" : "Перевод по номеру · без комиссии", 13, U::Wt::Regular, T2,
             Align::MiddleCenter);

        Ui facts = Widget(ui, {.spacing = 4});
        facts.KV("Отправитель", NameAndPhone(t.fromName, t.fromPhone));
        facts.KV("Получатель", NameAndPhone(t.toName.empty() ? "—" : t.toName, t.toPhone));
        facts.KV("Дата", Clock::Format(static_cast<double>(t.time), "dd.MM.yyyy HH:mm:ss"));
        if (!t.comment.empty()) facts.KV("Сообщение", Literal(t.comment));
        facts.KV("Номер операции", "SB" + Fmt::Digits(t.id, 9));

        // An id below 1 has no player's profile to open, so the sheet ends without the button.
        if (other.id < 1) return;
        // The id and the close action are copied out, since the tap comes after this builder has
        // returned. This sheet is closed first, then the profile opens.
        auto profile = [id = other.id, close = ui.Close] {
            if (close) close();
            NetUi::PlayerSheet(id);
        };
        Pill(PillRow(ui), incoming ? "Профиль отправителя" : "Профиль получателя", Ic::User, profile, false);
    };
    Phone::I->Sheet(incoming ? "Входящий перевод" : "Исходящий перевод", build, &th());
}
