// The card's page of measures. What each asks for and does is decided by the server
// (server/Staff/Measures.cpp).
#include "Apps/Qel/PlayerCard.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Econ.h"
#include "UI/FirstRun/Rules.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"
#include "UI/Referral.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {

// Offers every measure against or in favour of a player, block after block, by the viewer's rights
// and rank and the player's present state. The blocks share one reason kept on the card, typed by
// hand or set by a chip with a rule; a chip lights up when its text equals the reason exactly, so
// the card is rebuilt after a tap. Light measures go straight to the card's Do, while grave ones
// first ask, through the card's Ask or an alert. Limits for sums and ban terms come from the
// viewer's identity.
void ReasonBlock(Ui& ui, const CardPtr& card) {
    auto field = ui.Input("Причина — увидит игрок (нужна для бана, списаний, изъятия)", card->reason,
                          [card](auto& text) { card->reason = text; },
                          {.limit = NStaffPlayerReq::LongestReason, .icon = Ic::Text});
    field->placeholder->Get<Text>()->SetBestFit(10, 17);  // a long one
    ui.Caption("Пункт правил");
    Ui row = ui.In(ui.Flow());
    for (auto& preset : Rules::Presets()) {
        const auto reason = Rules::Reason(preset.code, preset.tag);
        const bool on = reason == card->reason;
        const auto text = std::string(preset.code) + " · " + std::string(preset.tag);
        U::Clickable(row.Chip(text, on ? ui.T.accent : U::Hex("#8E8E93"), {.solid = on, .textSize = 11}),
                     [card, reason] {
                         card->reason = reason;
                         card->Rebuild();
                     });
    }
}

namespace {

// Used when the identity names no limit of its own: the first for compensations, the second for
// write-offs.
constexpr int64_t UsualCompensation = 20'000'000, MostOfAll = Econ::MostMoney;

// A choice of duration for a button. Terms are in minutes, the unit the requests use: one day is
// 1440, seven days are 10080.
struct Term {
    const char* label;
    int64_t minutes;
};

void Flex(Ui& row, const char* label, Action tap, MaybeIcon icon = {}, Btn style = Btn::Glass) {
    row.FlexButton(label, std::move(tap), style, {.icon = icon, .h = 40});
}

void ChatBlock(Ui& ui, const CardPtr& card) {
    constexpr Term terms[] = {{"30 мин", 30}, {"3 ч", 180}, {"1 день", 1440}, {"7 дней", 10080}};
    ui.Caption("Ограничить чат");
    Ui row = ui.In(ui.Row(40, 8));
    // A mute is sent at the tap without a question. The minutes are copied into the action, since
    // the loop's variable is gone by then.
    for (auto& term : terms) Flex(row, term.label, [=, m = term.minutes] { card->Do("mute", m); });
    // An end that has passed counts as no mute, so the button to lift it disappears by itself.
    if (NetUi::Now() < card->Player().muteUntil)
        ui.Button("Снять ограничение", [card] { card->Do("unmute"); }, Btn::Glass,
                  {.icon = Ic::Check, .h = 40, .textSize = 14});
}

// Empty for ranks 6 and above. The leading space lets it follow another sentence directly, and
// callers use the emptiness to know whether a full stop is needed.
std::string OnceADay() { return Rank() < 6 ? " Не больше одного раза в сутки на игрока." : ""; }

void CompensationBlock(Ui& ui, const CardPtr& card) {
    if (!Can("compensate")) return;
    // A limit below 1 means that none is set, and the usual 20,000,000 applies; a limit of
    // 5,000,000 is taken as it is and also shown on the button.
    const int64_t most = identity->compMax >= 1 ? identity->compMax : UsualCompensation;
    ui.Button(
        "Компенсация на счёт · до " + Fmt::Short(most),
        [=] {
            // The sheet keeps the sum between the least one and the limit. In the call to Do the
            // zero fills the place of the minutes, which a compensation does not have.
            Widgets::AmountSheet(
                "Компенсация",
                std::string("Придёт игроку на счёт Zorozozo") + (OnceADay().empty() ? "" : "." + OnceADay()),
                most, NStaffPlayerReq::LeastSum, [=](int64_t sum) { card->Do("compensate", 0, sum); }, &th);
        },
        Btn::Glass, {.icon = Ic::Gift, .h = 42});
}

void FreezeBlock(Ui& ui, const CardPtr& card) {
    if (Can("freeze")) {
        ui.Caption("Деньги и сделки");
        // Freezing asks first and wants a reason, while lifting it is done at one tap.
        if (card->Player().frozen)
            ui.Button("Снять заморозку переводов", [card] { card->Do("unfreeze"); }, Btn::Success,
                      {.icon = Ic::Check, .h = 42});
        else
            ui.Button(
                "Заморозить переводы и сделки",
                card->Ask("Заморозить " + card->Nick() + "?",
                          "Переводы, нотариус и биржа будут недоступны, пока вы не снимете заморозку. Нужна "
                          "причина.",
                          {.action = "freeze"}),
                Btn::Glass, {.icon = Ic::Lock, .h = 42});
    }
    // Stands outside the check of the freeze right: anyone who sees this page can release a
    // summoned player.
    if (card->Player().summonedBy > 0)
        ui.Button("Отпустить из комнаты QEL", [card] { card->Do("release"); }, Btn::Success,
                  {.icon = Ic::Check, .h = 42});
}

// Makes the action for a ban button; nothing happens until it is tapped and the alert confirmed.
// The title is copied, but the message is kept as a bare pointer, so it must be a string literal
// or something that lives as long as the button.
Action AskBan(const CardPtr& card, const std::string& title, const char* message, int64_t minutes) {
    return [=] {
        Phone::I->Alert(
            title, message,
            {{"Отмена", {}, Btn::Ghost}, {"Заблокировать", [=] { card->Do("ban", minutes); }, Btn::Danger}});
    };
}

void BanBlock(Ui& ui, const CardPtr& card) {
    const auto& p = card->Player();
    if (p.banned) {
        // A ban without an end date has zero here, and then no line about the date is drawn.
        if (p.banUntil > 0)
            ui.Sub("Заблокирован до " + MskAt(p.banUntil, "dd.MM.yyyy HH:mm") + " МСК — разблокируется сам.",
                   12);
        if (Can("unban"))
            ui.Button("Разблокировать", [card] { card->Do("unban"); }, Btn::Success,
                      {.icon = Ic::Check, .h = 44});
        // A banned player gets no new ban terms, even if the viewer may not unban him.
        return;
    }
    if (!Can("ban")) return;
    constexpr Term terms[] = {{"1 день", 1440}, {"3 дня", 4320}, {"7 дней", 10080}, {"30 дней", 43200}};
    // Zero means no limit: all terms and the permanent ban are offered. A positive value cuts the
    // terms, so 4320 leaves one day and three days and hides the permanent ban.
    const int64_t most = identity->banMax;
    ui.Caption("Заблокировать аккаунт");
    Ui row = ui.In(ui.Row(40, 8));
    for (auto& term : terms)
        if (most < 1 || term.minutes <= most)
            Flex(row, term.label,
                 AskBan(card, "Бан " + card->Nick() + " на " + term.label + "?",
                        "Игрок не сможет войти до окончания срока. Причину и дату разблокировки увидит при "
                        "входе.",
                        term.minutes));
    // Minutes of 0 in the request mean a ban for good, which is why it is offered only to those
    // without a limit.
    if (most == 0)
        ui.Button("Заблокировать навсегда",
                  AskBan(card, "Заблокировать " + card->Nick() + " навсегда?",
                         "Игрок не сможет войти, пока администратор не снимет блокировку.", 0),
                  Btn::Danger, {.icon = Ic::Lock, .h = 44});
}

void AccessBlock(Ui& ui, const CardPtr& card) {
    // One right opens both ways back into an account: a temporary password and a one-time code.
    if (!Can("recovery")) return;
    const auto& p = card->Player();
    ui.Caption("Доступ к аккаунту");
    ui.Sub("Логин: " + (p.login.empty() ? "не задан" : Literal(p.login)) + " · ID " + std::to_string(p.id) +
               ". Код действует 48 часов и один вход, после входа игрок задаст новый пароль. Сначала "
               "убедитесь, что аккаунт его: ник, уровень, машины, дата регистрации.",
           11);
    ui.Button(
        "Сбросить пароль на временный",
        card->Ask("Сбросить пароль " + card->Nick() + "?",
                  "Старый пароль перестанет работать. Временный пароль действует 24 часа, после входа игра "
                  "заставит придумать новый. Сообщите его только владельцу аккаунта.",
                  {.action = "resetpass"}),
        {.icon = Ic::Lock, .h = 42});
    ui.Button(
        "Выдать код восстановления",
        card->Ask(
            "Выдать код восстановления " + card->Nick() + "?",
            "Код заменит пароль на один вход. Передайте его только владельцу аккаунта. Действие попадёт в "
            "журнал.",
            {.action = "recovery"}),
        Btn::Glass, {.icon = Ic::Key, .h = 42});
}

void HonourBlock(Ui& ui, const CardPtr& card) {
    const auto& p = card->Player();
    const bool vip = NetUi::Now() < p.vipUntil;
    // The row is made only if at least one of its buttons will be in it; otherwise an empty strip
    // would remain. A change to the conditions of the buttons must be repeated here.
    if (Can("vip7") || (Can("vipoff") && vip)) {
        Ui row = ui.In(ui.Row(40, 8));
        if (Can("vip7"))
            Flex(row, "Выдать VIP на 7 дней",
                 card->Ask("Выдать VIP " + card->Nick() + "?", "7 реальных дней. Действие попадёт в журнал.",
                           {.action = "vip7"}),
                 Ic::Star);
        if (Can("vipoff") && vip)
            Flex(row, "Снять VIP",
                 card->Ask("Снять VIP с " + card->Nick() + "?", "Только владелец.", {.action = "vipoff"}),
                 Ic::Cross);
    }
    if (!Can("charityhide")) return;
    Ui row = ui.In(ui.Row(40, 8));
    // One of the two buttons is drawn, by the present state. The right to hide also covers the way
    // back.
    p.charityHide ? Flex(row, "Вернуть в топ меценатов",
                         card->Ask("Вернуть " + card->Nick() + " в топ меценатов?",
                                   "Его пожертвования снова на досках почёта.", {.action = "charityshow"}),
                         Ic::Check)
                  : Flex(row, "Убрать из топа меценатов",
                         card->Ask("Убрать " + card->Nick() + " из топа меценатов?",
                                   "Игрок пропадёт с досок благотворительности и потеряет значок «Меценат». "
                                   "Действие попадёт в журнал.",
                                   {.action = "charityhide"}),
                         Ic::Cross);
}

void DebtBlock(Ui& ui, const CardPtr& card) {
    ui.Section("Долги и арест");
    // This explanation is shown to everyone on the page, before the right to act is checked.
    ui.Sub(card->Player().banned
               ? "Игрок заблокирован: изменения гаража видны сразу, а на его телефоне применятся, "
                 "если его разблокируют."
               : "Данные — на момент последнего входа игрока. Гараж меняется сразу, остальное "
                 "применится на его телефоне при следующем подключении.",
           11);
    // Both buttons depend on this right: the one for writing off debts is looked at only after it.
    if (!Can("unarrest")) return;
    Ui row = ui.In(ui.Row(40, 8));
    Flex(row, "Снять арест",
         card->Ask("Снять арест ФССП?", "Просрочка будет обнулена, счёт разблокирован.",
                   {.action = "unarrest"}),
         Ic::Check);
    if (Can("cleardebt"))
        Flex(row, "Списать долги",
             card->Ask("Списать все долги?", "Кредиты, кредитка и штрафы будут погашены. Нужна причина.",
                       {.action = "cleardebt"}),
             Ic::Bank);
}

void AskWriteOff(const CardPtr& card) {
    if (!card->HasReason()) return Phone::I->Toast("Укажите причину", true);  // before he types the sum
    // A limit below 1 means none is set, and the most money the game allows takes its place.
    const int64_t most = identity->takeMax >= 1 ? identity->takeMax : MostOfAll;
    Widgets::AmountSheet(
        "Списать у " + card->Nick(),
        "Спишется со счёта, затем наличные, копилка и вклады. Ниже нуля не уйдёт. Нужна причина." +
            OnceADay(),
        most, NStaffPlayerReq::LeastSum,
        [card](int64_t sum) {
            // The second step, after the sum is chosen: the question names the exact sum, and the
            // brackets at the end open it at once.
            card->Ask("Списать " + Fmt::Rub(sum) + " у " + card->Nick() + "?",
                      "Игрок получит уведомление с причиной. Действие попадёт в журнал.",
                      {.action = "takemoney", .amount = sum})();
        },
        &th);
}

void AskZero(const CardPtr& card) {
    Phone::I->Alert(
        "Обнулить все деньги " + card->Nick() + "?",
        "Счёт, наличные, копилка, вклады и сейф станут 0 ₽. Отменить нельзя. Нужна причина — её увидит игрок.",
        {{"Отмена", {}, Btn::Ghost}, {"Обнулить", [card] { card->Do("zeromoney"); }, Btn::Danger}});
}

// Zeroing needs two rights, as its button sits in a block that is hidden without the right to take
// money.
void MoneyBlock(Ui& ui, const CardPtr& card) {
    if (!Can("takemoney")) return;
    ui.Caption("Деньги игрока");
    Ui row = ui.In(ui.Row(40, 8));
    Flex(row, "Списать сумму", [card] { AskWriteOff(card); }, Ic::Minus);
    if (Can("zeromoney")) Flex(row, "Обнулить деньги", [card] { AskZero(card); }, Ic::Trash, Btn::Danger);
}

void JailBlock(Ui& ui, const CardPtr& card) {
    // Worked out first, so that a viewer who may only release still sees the block, but just for a
    // player who is in jail.
    const bool release = card->InJail() && Can("unjail");
    if (!Can("jail") && !release) return;
    constexpr Term terms[] = {{"30 мин", 30}, {"2 ч", 120}, {"1 день", 1440}, {"3 дня", 4320}};
    ui.Caption("Тюрьма");
    // The terms stay available for a player already in jail; the release button is added below
    // them.
    if (Can("jail")) {
        Ui row = ui.In(ui.Row(40, 8));
        for (auto& term : terms)
            Flex(row, term.label,
                 card->Ask("Посадить " + card->Nick() + " на " + term.label + "?",
                           "Нужна причина — её увидит игрок.", {.action = "jail", .minutes = term.minutes}));
    }
    if (release)
        ui.Button("Освободить из тюрьмы", [card] { card->Do("unjail"); }, Btn::Success,
                  {.icon = Ic::Key, .h = 40, .textSize = 14});
}

}  // namespace

void MeasuresPage(Ui& ui, const CardPtr& card) {
    const auto& p = card->Player();
    // Below rank 7 the page of a bot ends with this note, so none of the blocks further down are
    // reached.
    if (p.bot && Rank() < 7) {
        ui.Sub(
            "Это бот: для игроков он выглядит обычным игроком и всегда в сети. Наказания к нему не "
            "применяются.");
        return;
    }
    // Only rank 7 comes here with a bot. The page then goes on with the ordinary blocks, though
    // without the account button.
    if (p.bot)
        ui.Button(
            "Удалить бота",
            card->Ask("Удалить бота " + card->Nick() + "?",
                      "Он исчезнет из топов и онлайна. Ботов станет на одного меньше.", {.action = "delbot"}),
            Btn::Danger, {.icon = Ic::Trash, .h = 44});
    // This action and the ones like it below copy the id, since the player is only a reference
    // into the card, whose content can be replaced before the tap.
    if (Rank() > 6 && !p.bot)
        ui.Button("Аккаунт: ник, логин, пароль, VIP", [id = p.id] { EditAccount(id); }, Btn::Glass,
                  {.icon = Ic::Key, .h = 42});
    if (Rank() > 5 && p.staff > 0)
        ui.Button("Статистика сотрудника", [id = p.id] { StaffMember(id); }, Btn::Glass,
                  {.icon = Ic::Chart, .h = 42});
    PostBlock(ui, card);
    NickBlock(ui, card);
    StyleBlock(ui, card);
    // Placed above the measures that use it, so the reason is at hand before the first of them.
    ReasonBlock(ui, card);
    ChatBlock(ui, card);
    CompensationBlock(ui, card);
    FreezeBlock(ui, card);
    BanBlock(ui, card);
    AccessBlock(ui, card);
    HonourBlock(ui, card);
    if (Rank() > 5)
        ui.Button("Код приглашения для блогера",
                  [id = p.id, nick = p.nick] { Referral::CodeSheet(id, nick); }, Btn::Glass,
                  {.icon = Ic::Users, .h = 40, .textSize = 14});
    DebtBlock(ui, card);
    MoneyBlock(ui, card);
    JailBlock(ui, card);
}

}  // namespace QelUi
