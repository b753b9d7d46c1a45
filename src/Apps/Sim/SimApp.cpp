/*
 * Shows the player's numbers as cards, lets him switch, copy or close them, and sells one more.
 * The pages read Net::Sims, and changes to it made here come back through the one shared action,
 * changing: Change sends a switch or a close by it, Issue a purchase. A successful reply replaces
 * the whole list, so no button edits it by itself. Build checks the connection before it picks a
 * tab, and waits while the list is empty.
 */
#include "Apps/Sim/SimApp.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Net/Link/Session.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

const Theme SimApp::th = ::Theme::Make("#FF2E7E", "#C2185B", "#3A0A2A", "#0A0709", "#171116");
const Color SimApp::A = U::Hex("#FF2E7E"), SimApp::B = U::Hex("#7B2FF7");
// Runs for replies to switching, closing and buying alike. A reply that isn't ok leaves the old
// list in place.
ServerAction<NSimRes> SimApp::changing{[](auto& reply) {
    if (reply->ok) Net::Sims = reply->sims;
}};

namespace {

// Printed on the cards and also sent to the server as op when a number is bought, so a new
// spelling here changes the request too.
constexpr auto Operator = "DER Ozover";

// Decides three things: whether closing is offered, whether the buy button is enabled, and whether
// Issue goes on.
bool Full() { return Net::Sims.size() >= NSimReq::Most; }

// The word in what ends the path: "primary" asks /api/sim/primary. okText is captured by value
// because the caller's string may be gone by the time the reply comes.
void Change(const std::string& what, int64_t sim, const std::string& okText) {
    SimApp::changing.Ask("/api/sim/" + what, NSimReq{.id = sim},
                         [okText](auto&) { Phone::I->Toast(okText); });
}

// One card ------------------------------------------------------------------------------------------------

void GoldChip(ObjectArg card) {
    auto chip = U::Img(card, U::Hex("#E8C766"), 7, "Chip");
    // Taken out of the shell's layout first, so that the place set next isn't overruled by the
    // column.
    U::NoLayout(chip);
    U::Place(chip, 1, 1, -24, -64, 46, 36);
    const Color line = U::Hex("#B08A2E");
    // The two lines are as long as the chip's sides, 46 and 36, and cross at its centre.
    U::Place(U::Img(chip, line, 0, "H"), 0.5f, 0.5f, 0, 0, 46, 2);
    U::Place(U::Img(chip, line, 0, "V"), 0.5f, 0.5f, 0, 0, 2, 36);
}

void AskToClose(const NSim& sim) {
    // Holds only the id, so the button in the alert doesn't depend on the card that opened it.
    auto close = [id = sim.id] { Change("close", id, "Номер отключён"); };
    Phone::I->Alert("Отключить номер?",
                    Strings::Literal(Fmt::PhoneNumber(sim.number)) + " перестанет принимать переводы.",
                    {{"Отмена", {}, Btn::Ghost}, {"Отключить", close, Btn::Danger}});
}

void Actions(Ui& ui, const NSim& sim) {
    Ui row = ui.In(ui.Row(40, 8));
    auto button = [&](const char* label, Action action, Btn style, Ic icon) {
        row.FlexButton(label, std::move(action), style, {.icon = icon, .h = 40});
    };
    // The primary number gets no such button, as there is nothing to switch.
    if (!sim.primary)
        button(
            "Основной", [id = sim.id] { Change("primary", id, "Основной номер изменён"); }, Btn::Glass,
            Ic::Star);
    // Copies the stored number with a plus in front, not the spaced form shown on the card.
    auto copy = [number = sim.number] {
        Device::SetClipboard("+" + number);
        Phone::I->Toast("Номер скопирован");
    };
    button("Скопировать", copy, Btn::Glass, Ic::Doc);
    // Closing is offered only at the limit, and then on the primary card as well. The lambda keeps
    // a copy of the whole sim: the reference points into a list local to Build, which is gone when
    // the button is pressed.
    if (Full()) button("Отключить", [sim] { AskToClose(sim); }, Btn::Danger, Ic::Cross);
}

void SecondNumber(Ui& ui) {
    const auto price = Fmt::Rub(NSimReq::Price);
    ui.Section("Второй номер");
    Ui card = ui.In(ui.Card(16, 8));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Plus, ui.T.accent, 42);
    row.TwoLine("Дополнительная сим-карта", price + " · новый номер +7\u00A00XX — например, для продаж", 15);
    // The limit is tested first, so a player with all his numbers reads that, even while a change
    // is under way. The button is enabled only when neither case holds.
    const auto label = Full()             ? "У вас уже два номера"
                       : SimApp::changing ? "Оформляем…"
                                          : "Подключить за " + price;
    card.Button(label, SimApp::Issue, {.icon = Ic::Phone, .enabled = !SimApp::changing && !Full(), .h = 46});
}

}  // namespace

void SimApp::OnOpen() {
    // Without a signed-in player there is nobody to refresh.
    if (Net::Me) Net::RefreshMe();
}

void SimApp::Build(Ui& ui) {
    // Comes before the tab check, so the tariff page is also replaced by the offline one.
    if (NetUi::Offline(ui)) return;
    if (Tab == 1) return Tariff(ui);
    if (Net::Sims.empty()) return NetUi::Loading(ui, "Выдаём номер…");
    // A copy, because the sorting below would otherwise reorder the shared list. The stable
    // partition puts the primary number first and keeps the others in the order of Net::Sims.
    auto sims = Net::Sims;
    std::ranges::stable_partition(sims, &NSim::primary);
    for (auto& sim : sims) SimCard(ui, sim);
    SecondNumber(ui);
    ui.Sub(
        "Номер привязан к счёту Zorozozo: по нему вам переводят деньги игроки (как СБП). Основной номер "
        "показывается в профиле при переводе.",
        12);
}

void SimApp::SimCard(Ui& ui, const NSim& sim) {
    // The shell is kept apart from the card's Ui because the chip is pinned to the shell itself,
    // while the texts flow in a column.
    auto shell = ui.Hero(A, B);
    U::LE(shell, 190);
    Ui card = ui.In(shell);
    Ui head = card.In(card.Row(30));
    Logo(head, 30);
    head.W(Operator, 17, U::Wt::Bold, White, Align::MiddleLeft);
    if (sim.primary) head.Chip("Основной", White, {.textSize = 11});
    GoldChip(shell);
    card.Space(22);
    card.W(Strings::Literal(Fmt::PhoneNumber(sim.number)), 28, U::Wt::Bold, White);
    card.W(
        "Подключён " + Clock::Format(static_cast<double>(sim.created), "dd.MM.yyyy") + " · тариф «Вендаро»",
        12, U::Wt::Medium, U::A(White, 0.75f));
    Actions(ui, sim);
}

void SimApp::Logo(Ui& ui, float size) {
    auto logo = U::Img(ui.Root, White, 0.3f * size, "Logo");
    U::LE(logo, {.h = size, .w = size, .flexW = 0});
    // The letter scales with the logo and is rounded to a whole size: for 30, 0.62 * 30 = 18.6
    // gives 19.
    const int letter = static_cast<int>(std::nearbyint(0.62f * size));
    U::Stretch(U::TxtW(logo, "R", letter, A, Align::MiddleCenter, U::Wt::Bold));
}

void SimApp::Issue() {
    // Checked again at the press, since the list may have filled up after the button was drawn.
    if (Full()) return Phone::I->Toast("Не больше двух номеров", true);
    // Price and shortage text both come from NSimReq::Price, as does the label on the button, so
    // they can't drift apart. The new number itself enters the list through the handler of
    // changing; the lambda here only plays the sound and, if the reply names a sim, posts a
    // notice.
    changing.Pay({.sum = NSimReq::Price,
                  .title = "DER Ozover: вторая сим-карта",
                  .refund = "Возврат: сим-карта",
                  .poor = "Не хватает " + Fmt::Rub(NSimReq::Price)},
                 "/api/sim/issue", NSimReq{.op = Operator}, [](auto& reply) {
                     Sfx::Win();
                     if (reply->sim)
                         Game::Notify(AppId::Sim, "DER Ozover: номер подключён",
                                      Fmt::PhoneNumber(reply->sim->number));
                 });
}

// Fixed texts only: nothing here is read from Net::Sims or asked of the server.
void SimApp::Tariff(Ui& ui) {
    Ui grid = ui.In(ui.Grid(2, 70));
    grid.Stat(Ic::Phone, "Минуты", "Безлимит", A);
    grid.Stat(Ic::Wifi, "Интернет", "40 ГБ", B);
    grid.Stat(Ic::Comment, "Мессенджеры", "Безлимит", U::Hex("#2AABEE"));
    grid.Stat(Ic::Swap, "Переводы", "Без комиссии", NetUi::Green);

    ui.Section("Тариф «Вендаро»");
    auto list = ui.List();
    list.Item(Ic::Check, NetUi::Green, "Абонентская плата", "Входит в стоимость игры", "0 ₽", {});
    list.Item(Ic::Shield, NetUi::Blue, "Защита от спама", "Звонки «из службы безопасности банка» блокируются",
              "", {});
    list.Item(Ic::Globe, U::Hex("#F59E0B"), "Роуминг", "Вся Россия без доплат", "", {});
    ui.Sub(
        "DER Ozover — виртуальный оператор игры. Номера начинаются на +7\u00A00XX и не совпадают с "
        "реальными.",
        11);
}
