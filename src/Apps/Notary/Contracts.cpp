// Contracts that were made: those that wait for a signature, and how the others ended.
#include <algorithm>

#include "Apps/Notary/NotaryApp.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Payments.h"
#include "Net/Trade/Notary.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = NotaryApp;

enum Status { Waiting, Signed };

// With waiting set to false this returns contracts of each status other than Waiting, not just the
// signed ones. The result holds copies.
std::vector<NNotary> Only(const std::vector<NNotary>& contracts, bool waiting) {
    std::vector<NNotary> found;
    std::ranges::copy_if(contracts, std::back_inserter(found),
                         [=](auto& d) { return (d.status == Waiting) == waiting; });
    return found;
}

UnderWay answering;  // the server has not yet confirmed what the player has answered

// Builds the callback for a server request and ties it to answering through Until. An empty
// refusal means success. won adds the winning sound, which Sign asks for and Act does not.
NetGame::Done Answer(const std::string& success, bool won = false) {
    return answering.Until([=](const std::string& refusal) {
        if (!refusal.empty()) return Phone::I->Toast(Literal(refusal), true);
        if (won) Sfx::Win();
        // Done on success alone: after a refusal the function has already left, and the loaded
        // contracts stay as they were.
        App::contracts.Expire();
        Phone::I->Res("", success);
    });
}

void Act(const NNotary& d, const std::string& action, const std::string& success) {
    // The buttons are disabled according to the state at the time the page was built, so a second
    // tap before a redraw has to be stopped here.
    if (answering.MustWait()) return;
    NetGame::NotaryAct(d, action, Answer(success));
}

void Sign(const NNotary& d) {
    // The first letter is left out on purpose: the word opens the sentence for a gift ("М" +
    // "ашина") and continues it after the price otherwise (", м" + "ашина").
    const std::string car =
        std::string("ашина придёт в гараж") + (d.plated ? ", её номер перейдёт к вам." : " без номеров.");
    const auto text =
        d.price < 1 ? "М" + car
                    : "С вас спишется " + Fmt::Rub(d.price) + ", м" + car + Game::BesidesAccount(d.price);
    auto sign = [d] {
        // Asked when the player confirms, not when the dialog opens, because another answer may
        // have been sent in between.
        if (answering.MustWait()) return;
        NetGame::NotaryAccept(d, Answer("Договор подписан — машина ваша", true));
    };
    Phone::I->Alert("Подписать договор?", text, {{"Отмена", {}, Btn::Ghost}, {"Подписать", sign}});
}

std::string Title(int32_t pts) {
    return pts == Car::Duplicate ? "дубликат" : pts == Car::NoTitle ? "нет" : "оригинал";
}

void IncomingButtons(Ui& card, const NNotary& d) {
    Ui row = card.In(card.Row(46, 8));
    // The label has three cases, checked in this order: an answer under way, a gift with a price
    // below 1, and a sale. The tap opens the question in Sign and sends nothing by itself.
    row.FlexButton(answering     ? "Подождите…"
                   : d.price < 1 ? "Принять подарок"
                                 : "Подписать и оплатить",
                   [d] { Sign(d); }, Btn::Success,
                   {.icon = Ic::Signature, .enabled = !answering, .h = 46, .textSize = 13});
    row.FlexButton("Отказаться", [d] { Act(d, "decline", "Вы отказались от договора"); }, Btn::Glass,
                   {.icon = Ic::Cross, .enabled = !answering, .h = 46, .textSize = 13});
    card.Button("Профиль отправителя", [id = d.seller] { NetUi::PlayerSheet(id); }, Btn::Ghost,
                {.h = 34, .textSize = 13});
}

}  // namespace

void NotaryApp::Contract(Ui& ui, const NNotary& d, bool incoming) {
    const bool present = d.price < 1;
    Ui card = ui.In(ui.Card(14, 8, U::Hex("#14231C")));
    card.Root->SetName("Contract" + std::to_string(d.id));
    card.W((present ? "ДОГОВОР ДАРЕНИЯ ТС № " : "ДОГОВОР КУПЛИ-ПРОДАЖИ ТС № ") + std::to_string(d.id), 11,
           U::Wt::SemiBold, Gold);
    CarRow(card, d.model, d.color)
        .TwoLine(Literal(d.title), Strings::Format("{0} · {1} · ПТС {2}",
                                                   {Fmt::Km(d.mileage), Fmt::Pct(d.cond), ::Title(d.pts)}));
    card.KV(incoming ? "Отправитель" : "Получатель", Literal(incoming ? d.sellerNick : d.buyerNick));
    card.KV("Сумма", present ? "Безвозмездно" : Fmt::Rub(d.price), present ? Green : Gold);
    // The deadline is not stored in the contract but worked out as its creation time plus
    // TimeToSign.
    card.KV("Действует до",
            Clock::Format(static_cast<double>(d.created + NNotary::TimeToSign), "dd.MM HH:mm"));
    if (!d.comment.empty()) card.W("«" + Literal(d.comment) + "»", 13, U::Wt::Regular, ui.T.sub);
    // The recipient can sign or decline, and the sender can only withdraw, so an incoming card
    // ends here.
    if (incoming) return IncomingButtons(card, d);
    card.Button(answering ? "Подождите…" : "Отозвать договор",
                [d] { Act(d, "cancel", "Договор отозван, машина в гараже"); }, Btn::Danger,
                {.icon = Ic::Cross, .enabled = !answering, .h = 40, .textSize = 14});
}

void NotaryApp::Incoming(Ui& ui) {
    const auto data = contracts.Await(ui);
    if (!data) return;
    // Both lists are narrowed to contracts still waiting. The ended ones are left to History.
    const auto incoming = Only(data->incoming, true), outgoing = Only(data->outgoing, true);
    if (incoming.empty())
        ui.Empty(Ic::Signature, "Договоров нет",
                 "Когда игрок передаст вам машину через нотариуса, договор появится здесь.");
    for (auto& d : incoming) Contract(ui, d, true);
    // The message about no contracts above concerns incoming ones alone, so outgoing ones can
    // still follow it.
    if (outgoing.empty()) return;
    Sec(ui, "Ждут подписи получателя");
    for (auto& d : outgoing) Contract(ui, d, false);
}

namespace {

// Holds the contract by value, because the lists returned by Only are temporary and end with their
// loops in History.
struct Past {
    NNotary deal;
    bool incoming;
};

void PastRow(ListUi& list, const Past& past) {
    const NNotary& d = past.deal;
    // Anything not signed gets a grey cross instead of an arrow. The sum is coloured when the
    // contract is both signed and a sale, since no money moved otherwise.
    const bool done = d.status == Signed, sale = d.price > 0;
    const Ic arrow = past.incoming ? Ic::Down : Ic::Up;
    const auto with = past.incoming ? "от " + d.sellerNick : "для " + d.buyerNick;
    // A contract without a closing time shows when it was created.
    const auto when =
        Clock::Format(static_cast<double>(d.closed < 1 ? d.created : d.closed), "dd.MM.yy HH:mm");
    // The signs follow the player's money: an incoming car was paid for, hence the minus, and an
    // outgoing one brought money in, hence the plus. A gift shows a word instead of a sum.
    list.Item(done ? arrow : Ic::Cross, done ? App::Green : U::Hex("#64748B"), Literal(d.title),
              (sale ? "Продажа " : "Дарение ") + Literal(with) + " · " + App::Status(d.status) + " · " + when,
              !sale ? "дар" : (past.incoming ? "−" : "+") + Fmt::Short(d.price), {},
              done && sale ? MaybeColor(past.incoming ? App::Red : App::Green) : MaybeColor());
}

}  // namespace

void NotaryApp::History(Ui& ui) {
    const auto data = contracts.Await(ui);
    if (!data) return;
    std::vector<Past> all;
    for (auto& d : Only(data->incoming, false)) all.push_back({d, true});
    for (auto& d : Only(data->outgoing, false)) all.push_back({d, false});
    if (all.empty())
        return ui.Empty(Ic::History, "История пуста", "Здесь будут все договоры, которые вы заверяли.");
    // Latest closed first. The sort is stable, so with equal times incoming contracts stay ahead
    // of outgoing ones, as they were added. Those without a closing time come last, even though
    // their row shows the creation date.
    std::ranges::stable_sort(all, std::greater(), [](auto& past) { return past.deal.closed; });
    auto list = ui.List();
    for (auto& past : all) PastRow(list, past);
}
