// Invitations: the own code, what it brings, and who came by it.
#include <algorithm>

#include "Engine/Device.h"
#include "Engine/InputField.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Sync/Inbox.h"
#include "Net/Wire/WireReferral.h"
#include "UI/Online/Answer.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/SheetView.h"
#include "UI/Referral.h"

using namespace Engine;
using Strings::Format;
using Strings::Literal;

namespace Referral {
namespace {

constexpr Color Gold = U::Hex("#FFC93C"), Green = Signal::Green, Sub = U::Hex("#94A3B8");
constexpr int32_t ShortestCode = 2;  // a player's own one is his id
// Both code fields use this, so their limit follows the longest code that the request allows.
constexpr InputArgs CodeField(Ic icon) {
    return {
        .limit = NRefReq::LongestCode, .content = int(InputField::Content::LettersAndDigits), .icon = icon};
}

Answer<NRefRes> invitations{"/api/ref", {.every = 20, .waiting = "Загружаем приглашения…"}};
// An accepted code brings the new state of the page with it, so the reply replaces the one on show
// without another request. A refused one only expires it, as what is shown may be out of date. The
// inbox is asked in both cases, because that is where the gift arrives.
ServerAction<NRefRes> entering{[](auto& reply) {
    reply->ok ? invitations.Take(reply) : invitations.Expire();
    NetGame::PollInbox();
}};
// Has no handler of its own: its reply is about the player whose code is changed and must not end
// up in invitations.
ServerAction<NRefRes> saving;

using Code = std::shared_ptr<std::string>;

void OwnCode(Ui& ui, const NRefRes& data) {
    Ui hero = ui.In(ui.Hero(U::Hex("#3B2A06"), U::Hex("#120C02")));
    hero.W("ВАШ КОД ПРИГЛАШЕНИЯ", 11, U::Wt::SemiBold, White.WithAlpha(0.7f));
    hero.Big(Literal(data.code), 34, Gold);
    // The numbers in braces follow the order of the list: {0} the friend's gift at once, {1} the
    // level, {2} his gift at that level, {3} the inviter's.
    hero.W(Format("Друг вводит код в «Настройки → Пригласить игроков» в первые 7 дней — и сразу получает "
                  "{0}. Когда он дойдёт до {1} уровня, он получит ещё {2}, а вы — {3}.",
                  {Fmt::Rub(data.welcome), std::to_string(data.levelNeed), Fmt::Rub(data.bonusAtLevel),
                   Fmt::Rub(data.perInvite)}),
           13, U::Wt::Regular, White.WithAlpha(0.85f));
    hero.Space(4);
    // The code is copied, as the button may outlive this reply. The clipboard gets it as it is;
    // Literal is only for the text on the screen.
    auto copy = [code = data.code] {
        Device::SetClipboard(code);
        Phone::I->Toast("Код скопирован: " + Literal(code));
    };
    hero.Button("Скопировать код", copy, {.icon = Ic::Doc, .h = 44, .textSize = 16});
}

void Figures(Ui& ui, const NRefRes& data) {
    Ui grid = ui.In(ui.Grid(2, 70));
    grid.Stat(Ic::Users, "Пришли по коду", std::to_string(data.invited), U::Hex("#60A5FA"));
    grid.Stat(Ic::Check, "Засчитано (" + std::to_string(data.levelNeed) + "+ ур.)",
              std::to_string(data.counted), Green);
}

// A step is received, locked or reached. With a need of 5 and 3 counted it is locked and shows
// 3/5; with 7 counted the min keeps it at 5/5, with a gift as its icon. Once got is set, the word
// for received replaces the figures.
void Steps(Ui& ui, const NRefRes& data) {
    ui.Section("Награды за приглашённых");
    auto list = ui.List();
    for (auto& step : data.steps) {
        const bool locked = data.counted < step.need;
        const auto progress =
            std::to_string(std::min(data.counted, step.need)) + "/" + std::to_string(step.need);
        list.Item(step.got ? Ic::Check
                  : locked ? Ic::Lock
                           : Ic::Gift,
                  step.got ? Green
                  : locked ? U::Hex("#4B5563")
                           : Gold,
                  std::to_string(step.need) + " " + Fmt::Plural(step.need, "игрок", "игрока", "игроков"),
                  Literal(step.title), step.got ? "получено" : progress, {});
    }
    ui.Sub(Format("Засчитываются игроки, которые дошли до {0} уровня. Код нельзя ввести со своего телефона, "
                  "на одном телефоне — один код. Награды приходят во входящие сами.",
                  {std::to_string(data.levelNeed)}),
           11);
}

void Enter(const Code& typed) {
    // Trimmed before it is measured, so spaces alone count as no code and are never sent.
    const auto code = Strings::Trim(*typed);
    if (Strings::Length(code) < ShortestCode) return Phone::I->Toast("Введите код", true);
    entering.Ask("/api/ref/enter", NRefReq{.code = code}, [](auto&) {
        Sfx::Win();
        Phone::I->Toast("Код принят — подарок во входящих");
    });
}

// There are three cases: the field while a code can still be entered, the inviter's name once
// there is one, and otherwise no section at all.
void InvitedBy(Ui& ui, const NRefRes& data, const Code& typed) {
    if (!data.canEnter) {
        if (data.invitedBy.empty()) return;
        ui.Section("Вас пригласил");
        ui.Sub(Literal(data.invitedBy));
        return;
    }
    ui.Section("Вас пригласили?");
    ui.Sub(Format("Введите код блогера или друга — получите {0} сразу и {1} на {2} уровне.",
                  {Fmt::Rub(data.welcome), Fmt::Rub(data.bonusAtLevel), std::to_string(data.levelNeed)}),
           12);
    // Each change goes into the shared string, from which the field is filled again when the sheet
    // is redrawn; without it a redraw would lose the text.
    ui.Input(
        "Код приглашения", *typed, [typed](const std::string& text) { *typed = text; }, CodeField(Ic::Gift));
    // While the request runs, the button is disabled and says so, which keeps a second tap from
    // sending the code again.
    ui.Button(entering ? "Проверяем…" : "Ввести код", [typed] { Enter(typed); },
              {.icon = Ic::Check, .enabled = !entering, .h = 46, .textSize = 16});
}

void Invited(Ui& ui, const NRefRes& data) {
    if (data.list.empty()) return;
    // The heading takes the server's total, not the length of the list below.
    ui.Section("Пришли по вашему коду · " + std::to_string(data.invited));
    auto list = ui.List();
    for (auto& row : data.list)
        list.Item(row.counted ? Ic::Check : Ic::Clock, row.counted ? Green : Sub, Literal(row.nick),
                  "уровень " + std::to_string(row.level) +
                      (row.counted ? " · засчитан"
                                   : " · засчитается на " + std::to_string(data.levelNeed) + " уровне"),
                  Fmt::Ago(NetUi::Ago(row.joined)), [id = row.id] { NetUi::PlayerSheet(id); });
}

}  // namespace

void Sheet() {
    // The string is made once per opening: it lasts through the redraws, and the next opening
    // starts empty.
    Phone::I->Sheet("Пригласить игроков", [typed = std::make_shared<std::string>()](Ui& ui) {
        // Both checks come first, because the sections below read the reply without testing it.
        if (NetUi::Offline(ui)) return;
        const auto data = invitations.Await(ui);
        if (!data) return;
        OwnCode(ui, *data);
        Figures(ui, *data);
        Steps(ui, *data);
        InvitedBy(ui, *data, typed);
        Invited(ui, *data);
    });
}

// Gives another player a code of his own in place of his id. Unlike Enter it doesn't refuse an
// empty text, for that is how the code goes back to the id.
void CodeSheet(int64_t player, const std::string& nick) {
    // Captured by value, nick included, because the sheet and the reply come after this function
    // has returned.
    auto save = [=](const std::string& code, const Action& close) {
        const NRefReq request{.code = Strings::Trim(code), .player = player};
        saving.Ask("/api/qel/owner/refcode", request, [=](auto& reply) {
            Sfx::Win();
            Phone::I->Toast(Format("Код {0}: {1} · пришло {2}, засчитано {3}",
                                   {Literal(nick), Literal(reply->code), std::to_string(reply->invited),
                                    std::to_string(reply->counted)}));
            // The sheet closes only from the reply's handler, so the typed code is still there
            // while the request runs.
            close();
        });
    };
    Phone::I->Sheet("Код приглашения · " + Literal(nick), [=,
                                                           typed = std::make_shared<std::string>()](Ui& ui) {
        ui.Sub(
            "Короткий код для блогера вместо ID (3–16 букв и цифр). Пусто — код снова равен ID игрока. "
            "Уже пришедшие по старому коду остаются за ним.",
            12);
        ui.Input("MAKSIM", *typed, [typed](const std::string& text) { *typed = text; }, CodeField(Ic::Tag));
        ui.Button(saving ? "Сохраняем…" : "Сохранить", [=, close = ui.Close] { save(*typed, close); },
                  {.icon = Ic::Check, .enabled = !saving, .h = 46, .textSize = 16});
    });
}

}  // namespace Referral
