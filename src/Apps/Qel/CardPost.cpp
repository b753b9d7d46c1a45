// The card's forms: a post in the staff, the nick, and how it looks.
#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/PlayerCard.h"
#include "Apps/Qel/Roles.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/NickLook.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Trim;

namespace QelUi {
namespace {

// The post ------------------------------------------------------------------------------------------------

void Appointed(const CardPtr& card, const NOwnerAdminReq& request) {
    // The wording comes from the request that was sent. Roles is indexed by the role number
    // itself, and is not read at all on a dismissal or for the deputy.
    Phone::I->Toast(!request.on
                        ? "Снят с должности"
                        : std::string("Назначен: ") +
                              (request.zga ? Deputy.name : Roles[static_cast<size_t>(request.role)].name));
    // The change is made on a copy that is then handed to Show, so whoever still holds the old
    // record sees it unaltered.
    auto player = std::make_shared<NStaffPlayer>(card->Player());
    player->staff = request.on;
    player->staffRole = request.on ? request.role : 0;
    // Dismissal clears all three fields together, so that no role or deputy mark outlives the
    // post.
    player->zga = request.on && request.zga;
    card->Show(player);
}

// Appointing and dismissing share this one request; "on" tells them apart. The callback holds its
// own copies of the card and the request, because it runs after this function has returned.
void SetRole(const CardPtr& card, int32_t role, bool on, bool deputy) {
    const NOwnerAdminReq request{card->Player().id, on, deputy, role};
    Do("/api/qel/owner/admin", request, [=](auto&) { Appointed(card, request); });
}

void RoleButton(Ui& row, const CardPtr& card, int32_t role, bool deputy) {
    const auto& p = card->Player();
    // Refers to a table entry and not to a local copy, which is why the button's handler below can
    // capture it by reference and still use it on a later tap.
    const auto& post = deputy ? Deputy : Roles[static_cast<size_t>(role)];
    // Role 6 has two buttons, the deputy's and the plain one, and only zga tells them apart. With
    // staffRole 6 and zga set, the deputy's button is lit and the other is not; for roles 1 to 5
    // zga is ignored.
    const bool his = p.staff > 0 && p.staffRole == role && (role != 6 || p.zga == deputy);
    row.FlexButton(post.shortName,
                   [=, &post] {
                       Confirm("Назначить " + card->Nick() + ": " + post.name + "?", post.hint,
                               [=] { SetRole(card, role, true, deputy); });
                   },
                   his ? Btn::Primary : Btn::Glass, {.h = 40, .textSize = 12});
}

// Forms keep what was typed for a player, until he is called otherwise than when they were filled.
struct NickForm {
    // The start value -1 stands for no player, so that a fresh form is filled before its first
    // use.
    int64_t player = -1;
    // The first two hold the names as they were at filling time and are only compared; the last
    // two hold what is being typed. NickBlock fills the struct by position, so the order of the
    // fields matters.
    std::string was, wasMiddle, nick, middle;
};
struct StyleForm {
    int64_t player = -1;
    // Here "was" is the prefix and both colours joined into one string, as StyleBlock builds it.
    std::string was, prefix, prefixColor, nickColor;
};
// The forms live outside the page, so typed text survives a rebuild of the card, and the input
// handlers can write to them without capturing anything.
Game::OfPlayer<NickForm> nickForm;
Game::OfPlayer<StyleForm> styleForm;

void AskRename(const CardPtr& card) {
    IosKeyboard::Close();
    const auto& p = card->Player();
    // The checks, the question and the request all use the trimmed values, so spaces added at the
    // ends do not count as a change.
    const auto nick = Trim(nickForm->nick), middle = Trim(nickForm->middle);
    auto refuse = [](const char* why) { Phone::I->Toast(why, true); };
    if (Strings::Length(nick) < 2) return refuse("Ник — от 2 символов");
    // Only a length of exactly one is refused: an empty patronymic is allowed and means removing
    // it.
    if (Strings::Length(middle) == 1) return refuse("Отчество — от 2 букв или пустое");
    if (nick == p.nick && middle == p.middle) return refuse("Ник и отчество не изменились");
    // If both names change, the question mentions only the nick, but the request carries both.
    const auto title =
        nick != p.nick ? "Сменить ник «" + card->Nick() + "» на «" + Strings::Literal(nick) + "»?"
                       : "Сменить отчество на «" + (middle.empty() ? "—" : Strings::Literal(middle)) + "»?";
    // Ask returns an action, and the brackets at the end run it at once instead of leaving it for
    // a button.
    card->Ask(title, "Игрок получит уведомление, у него в игре всё сменится. Действие попадёт в журнал.",
              {.action = "nick", .title = nick, .middle = middle, .mid = true})();
}

void AskStyle(const CardPtr& card) {
    IosKeyboard::Close();
    const auto prefix = Trim(styleForm->prefix);
    // As with the patronymic, empty is a valid choice and means no prefix.
    if (Strings::Length(prefix) == 1) return Phone::I->Toast("Префикс — от 2 символов или пустой", true);
    const auto& color = styleForm->nickColor;
    card->Ask("Оформление для " + card->Nick() + "?",
              (prefix.empty() ? "Без префикса" : "Префикс «" + Strings::Literal(prefix) + "»") +
                  (color.empty() ? ", ник без цвета" : ", цвет ника — " + StyleName(color)) +
                  ". Игрок получит уведомление, действие попадёт в журнал.",
              {.action = "style", .title = prefix, .nickColor = color, .pxColor = styleForm->prefixColor})();
}

// The pointer to a member picks the field of the form, so one function serves both the prefix
// colour and the nick colour.
void Colors(Ui& ui, const CardPtr& card, const char* title, std::string StyleForm::* which, bool none) {
    ui.Sub(title);
    StyleChips(ui, (*styleForm).*which, none, [=](auto& id) {
        (*styleForm).*which = id;
        // The choice is only stored in the form; the rebuild is what lights the new chip and
        // repaints the preview. Nothing is sent until the question from AskStyle.
        card->Rebuild();
    });
}

}  // namespace

// Nothing is drawn without the "appoint" right or on one's own card, so staff cannot change their
// own post here.
void PostBlock(Ui& ui, const CardPtr& card) {
    if (!Can("appoint") || card->Own()) return;
    ui.Caption("Должность в QEL");
    // Both rows are made before any button, which fixes their order on the page.
    Ui first = ui.In(ui.Row(40, 6)), second = ui.In(ui.Row(40, 6));
    for (int32_t role : {1, 2, 3}) RoleButton(first, card, role, false);
    for (int32_t role : {4, 5}) RoleButton(second, card, role, false);
    // Only rank 7 is offered the two variants of role 6.
    if (Rank() == 7) {
        RoleButton(second, card, 6, true);
        RoleButton(second, card, 6, false);
    }
    if (card->Player().staff > 0)
        ui.Button("Снять с должности",
                  [=] {
                      // A dismissal still sends a role, and it is at least 1: a stored 0 goes out
                      // as 1, a stored 4 stays 4.
                      Confirm("Снять " + card->Nick() + "?", "Доступ в QEL пропадёт.",
                              [=] { SetRole(card, std::max(1, card->Player().staffRole), false, false); });
                  },
                  Btn::Danger, {.icon = Ic::Cross, .h = 40});
    ui.Sub(
        "Пароль для входа в QEL — общий пароль администраторов. Каждый уровень может всё, что могут уровни "
        "ниже.",
        11);
}

void NickBlock(Ui& ui, const CardPtr& card) {
    if (!Can("nick")) return;
    const auto& p = card->Player();
    // Refills the form for another player or when the current names differ from those it was
    // filled with. After a successful rename the record has the new nick, so the fields restart
    // from it; on other rebuilds the typed text is kept.
    if (nickForm->player != p.id || nickForm->was != p.nick || nickForm->wasMiddle != p.middle)
        *nickForm = {p.id, p.nick, p.middle, p.nick, p.middle};
    ui.Caption("Ник и отчество игрока");
    ui.Input("Новый ник (имя и фамилия)", nickForm->nick, [](auto& text) { nickForm->nick = text; },
             {.limit = NStaffPlayerReq::LongestNick, .icon = Ic::Edit});
    ui.Input("Отчество (пусто — убрать)", nickForm->middle, [](auto& text) { nickForm->middle = text; },
             {.limit = NNickReq::LongestName, .icon = Ic::User});
    ui.Button("Сменить ник и отчество", [card] { AskRename(card); }, Btn::Glass, {.icon = Ic::Edit, .h = 42});
}

void StyleBlock(Ui& ui, const CardPtr& card) {
    if (!Can("style")) return;
    const auto& p = card->Player();
    // One string for the whole look, so a change in any of the three parts refills the form.
    const auto now = p.prefix + "|" + p.prefixColor + "|" + p.nickColor;
    if (styleForm->player != p.id || styleForm->was != now) {
        *styleForm = {p.id, now, p.prefix, StyleId(p.prefixColor), StyleId(p.nickColor)};
        // The prefix chips offer no "without colour" choice, so an empty or unknown prefix colour
        // falls back to gold. The nick colour may stay empty.
        if (styleForm->prefixColor.empty()) styleForm->prefixColor = "gold";
    }
    ui.Caption("Оформление ника");
    const auto prefix = Trim(styleForm->prefix);
    auto preview = ui.Row(32);
    // A prefix still shorter than the minimum is left out of the preview. The form keeps colour
    // ids, while the preview needs hex values, hence StyleHex.
    NickLook::Row(preview, p.nick, 15, ui.T.text, 0, Strings::Length(prefix) < ShortestPrefix ? "" : prefix,
                  StyleHex(styleForm->prefixColor), StyleHex(styleForm->nickColor));
    ui.Input(Strings::Format("Префикс ({0}–{1} символов, пусто — убрать)",
                             {std::to_string(ShortestPrefix), std::to_string(LongestPrefix)}),
             styleForm->prefix, [](auto& text) { styleForm->prefix = text; },
             {.limit = LongestPrefix, .icon = Ic::Tag});
    Colors(ui, card, "Цвет префикса", &StyleForm::prefixColor, false);
    Colors(ui, card, "Цвет ника", &StyleForm::nickColor, true);
    // The hint follows the rank of the viewer, not of the player on the card.
    ui.Sub(std::string("Бесплатно для игрока. Золотой и красный — только выдачей. ") +
               (Rank() > 6 ? "Владелец может дать любой текст префикса."
                           : "В префиксе нельзя упоминать роли (админ, модератор, VIP и т. п.)."),
           11);
    ui.Button("Выдать оформление", [card] { AskStyle(card); }, Btn::Glass, {.icon = Ic::Spark, .h = 42});
}

}  // namespace QelUi
