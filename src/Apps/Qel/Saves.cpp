// Copies of players' games, and new passwords for those who have lost theirs.
#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/PlayerCard.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Device.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/Answer.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {

// What was issued ------------------------------------------------------------------------------------------

static AlertButton CopyButton(const char* label, const std::string& text, const char* told) {
    // The handler runs only when the button is pressed, after this call has returned, so it
    // captures by value. That gives it its own copy of `text`, but of `told` just the pointer:
    // pass a string literal there, as the callers do.
    return {label,
            [=] {
                Device::SetClipboard(text);
                Phone::I->Toast(told);
            },
            Btn::Primary};
}

// Builds two texts from one result: `forPlayer` goes to the clipboard, the other is drawn by the
// alert. An account without a login is entered by ID, so both fall back on "ID 15" or the like
// when `login` is empty. Only the drawn text passes the login through Literal; the copied one
// keeps it exactly as the player has to type it.
void TempShown(const NStaffPlayer& p, const std::string& password) {
    const auto id = std::to_string(p.id);
    const auto forPlayer = "Пароль сброшен. Войдите: «У меня уже есть аккаунт» → логин " +
                           (p.login.empty() ? "ID " + id : p.login) + ", пароль " + password +
                           ". Он действует 24 часа, сразу после входа задайте новый пароль.";
    Phone::I->Alert(
        "Пароль сброшен",
        "Логин: " + (p.login.empty() ? "не задан — входить по ID " + id : Literal(p.login)) +
            "\nВременный пароль: " + password +
            "\n\nДействует 24 часа. После входа игра сразу попросит придумать новый пароль. Отправьте это "
            "только владельцу аккаунта.",
        {CopyButton("Скопировать для игрока", forPlayer, "Текст для игрока скопирован"),
         {"Закрыть", {}, Btn::Ghost}});
}

// Unlike a temporary password, a recovery code goes with the ID even if the player has a login,
// and so the login is not mentioned. The copied text holds the ID and the code together, since one
// is of no use without the other.
void RecoveryShown(const NStaffPlayer& p, const std::string& code) {
    const auto id = "ID " + std::to_string(p.id);
    Phone::I->Alert(
        "Код восстановления: " + code,
        "Игрок вводит его на экране входа вместо пароля, а вместо логина — " + id +
            ". Один вход, 48 часов. Код больше нигде не показывается — скопируйте и отправьте владельцу "
            "аккаунта.",
        {CopyButton("Скопировать", id + ", код восстановления " + code, "Код скопирован"),
         {"Закрыть", {}, Btn::Ghost}});
}

// A new password by login ----------------------------------------------------------------------------------

namespace {

// Shared by the sheet's builder, its buttons and the replies on their way, hence the shared
// pointer. The way back to the sheet is weak: the builder holds this state, and a strong pointer
// here would let the two keep each other alive.
struct Search {
    std::string query = {}, asked = {}, error = {};  // `asked`: of the answer that is shown
    std::shared_ptr<NStaffPlayer> found = {};
    std::weak_ptr<SheetView> sheet = {};

    // When the sheet has been closed, the lock gives null and a late reply draws nothing.
    void Rebuild() const {
        if (auto open = sheet.lock()) open->Rebuild();
    }
};
using SearchPtr = std::shared_ptr<Search>;

// An earlier answer that comes late changes nothing: somebody may be about to get a new password.
void Find(const SearchPtr& s) {
    IosKeyboard::Close();
    // The trimmed copy is what is sent and compared; the field keeps what was typed. A blank query
    // sends nothing and leaves the earlier result in place.
    const auto query = Strings::Trim(s->query);
    if (query.empty()) return;
    // Must be set before the request goes out, as the reply is compared with it. Ask for "ann" and
    // then for "anna": the answer to "ann" finds "anna" here and is dropped, whichever of the two
    // arrives last.
    s->asked = query;
    Net::Get<NStaffPlayerRes>("/api/qel/admin/player?q=" + Http::Escape(query),
                              [s, query, same = Game::SameRecord()](auto reply) {
                                  if (!same || s->asked != query) return;
                                  // A refusal clears the earlier player too, so his card and its
                                  // reset button do not stay under the words of an error.
                                  s->found = reply->ok ? reply->player : nullptr;
                                  // Three outcomes: the server's own error, a good reply without a
                                  // player ("Не найден"), or a player and no error at all.
                                  s->error = !reply->ok ? reply->error : s->found ? "" : "Не найден";
                                  s->Rebuild();
                              });
}

void Reset(const SearchPtr& s) {
    // The player is named by the id of the record found, not by the words typed, which may have
    // matched a nick or a number.
    const NStaffPlayerReq request{.player = s->found->id, .action = "resetpass", .reason = "сброс по логину"};
    Do<NStaffPlayerRes>("/api/qel/admin/player", request,
                        [s](auto& reply) {
                            s->found = reply->player;
                            // The new password comes in `note` behind a prefix of five characters:
                            // "temp:abc123" shows "abc123". With another note, or no player in the
                            // reply, no password is shown.
                            if (reply->player && reply->note.starts_with("temp:"))
                                TempShown(*reply->player, reply->note.substr(5));
                        },
                        {.same = SameMeasure(request), .secret = true});
}

// Needs `found` to be set; the sheet checks that before it calls. The reference `p` serves the
// drawing only. The button's handlers capture `s` instead, because a later reply replaces the
// record that `p` refers to.
void Found(Ui& ui, const SearchPtr& s) {
    const auto& p = *s->found;
    Ui card = ui.In(ui.Card());
    card.W(Literal(p.nick), 17, U::Wt::Bold, White);
    card.KV("ID", std::to_string(p.id));
    card.KV("Логин", p.login.empty() ? "не задан" : Literal(p.login));
    card.KV("Имя", p.name.empty() ? "—" : Literal(p.name));
    card.KV("Уровень", std::to_string(p.level));
    card.KV("Был в игре", Msk(p.lastSeen));
    card.KV("В игре с", MskDate(p.created));
    card.KV("Пароль", p.passState == 1 ? "задан" : p.passState == 2 ? "ждёт нового" : "не задан");
    // Compares without regard to case: asked "Ann" and found "ann" gives no warning, asked "ann"
    // and found "anna" does. A search by ID or nick warns as well, since the words differ from the
    // login. Without a login there is nothing to compare, and the line is left out.
    if (!p.login.empty() && Strings::Lower(p.login) != Strings::Lower(s->asked))
        ui.Sub("Найден по неточному совпадению — проверьте, что это нужный аккаунт.");
    ui.Button("Сбросить пароль на временный",
              [s] {
                  Confirm("Сбросить пароль " + Literal(s->found->nick) + "?",
                          "Логин " + (s->found->login.empty() ? "—" : Literal(s->found->login)) + ", ID " +
                              std::to_string(s->found->id) + ". Старый пароль перестанет работать.",
                          [s] { Reset(s); });
              },
              {.icon = Ic::Lock, .textSize = 15});
}

}  // namespace

void ResetByLoginSheet() {
    auto s = std::make_shared<Search>();
    // The state is made first, as the builder captures it; the view is stored afterwards, for the
    // replies that have to redraw it.
    s->sheet = Phone::I->Sheet(
        "Сброс пароля",
        [s](Ui& ui) {
            ui.Sub(
                "Введите логин игрока (подойдут и ID, ник, номер). Пароль станет временным на 24 часа, после "
                "входа игрок задаст новый.");
            // Each edit is written to the state, and the field is filled from there, so a rebuild
            // after a reply keeps the typed text.
            auto field = ui.Input("Логин", s->query, [s](auto& text) { s->query = text; },
                                  {.limit = 40, .icon = Ic::User});
            field->latin = true;
            field->autoCap = false;
            field->onReturn = [s] { Find(s); };
            ui.Button("Найти", [s] { Find(s); }, Btn::Glass, {.icon = Ic::Search, .h = 46});
            if (!s->error.empty()) ui.Sub(Literal(s->error));
            if (s->found) Found(ui, s);
        },
        &th);
}

// Copies of the game ---------------------------------------------------------------------------------------

namespace {

// One answer serves whichever player is open. The path holds his id and is therefore given at
// Await, and SavesSheet has to drop what is left of the player before.
Answer<NSaveVerRes> copies{"", {.every = 3600, .refusal = Refused, .waiting = "Загружаем…"}};  // by player

void AskRestore(int64_t player, const std::string& nick, const NSaveVer& copy) {
    // The sign of `at` is a mark, not a part of the time: ShowCopies labels a negative one as the
    // previous save. The time shown needs abs, while the request below sends `at` with its sign.
    // So -1700000000 is shown as the moment 1700000000 but asked for as -1700000000.
    Confirm("Откатить " + Literal(nick) + " к версии от " + Msk(std::abs(copy.at)) + "?",
            "Уровень " + std::to_string(copy.level) + ", " + Fmt::Rub(copy.money) +
                ". Текущая версия сохранится в архиве — откат можно отменить. Действие попадёт в журнал.",
            [player, at = copy.at] {
                // The handler took `at` by value, because `copy` is a reference that need not live
                // until the question is answered.
                Do("/api/qel/admin/saves/restore", NSaveRestoreReq{player, at, "откат из QEL"}, [](auto&) {
                    Phone::I->Toast("Прогресс восстановлен · записано в журнал");
                    // After a restore the list fetched earlier no longer tells which copy is the
                    // current one.
                    copies.Expire();
                });
            });
}

void ShowCopies(Ui& ui, int64_t player, const std::string& nick) {
    const auto reply = copies.Await(ui, "/api/qel/admin/saves?player=" + std::to_string(player));
    if (!reply) return;
    if (reply->list.empty())
        return ui.Empty(Ic::Up, "Сохранений нет", "Игрок ещё ни разу не сохранялся на сервере.");
    ui.Sub(
        "Уровень в игре не уменьшается: если текущая версия ниже архивной, телефон потерял прогресс. Откат "
        "заменит облачное сохранение и деньги на сервере, игроку прогресс загрузится сам (1.2.9+) или после "
        "входа.",
        11);
    auto list = ui.List();
    // `current` is tested before the sign of `at`, so the current save is labelled so whatever its
    // sign. It gets an empty action and no "откатить", as there is nothing to go back to. The
    // other rows capture player, nick and copy by value: the list belongs to the reply, and a
    // press comes later than this drawing.
    for (auto& copy : reply->list)
        list.Item(copy.current ? Ic::Check : Ic::History, copy.current ? NetUi::Green : Ice,
                  (copy.current  ? "Текущее · "
                   : copy.at < 0 ? "Предыдущее · "
                                 : "Архив · ") +
                      Msk(std::abs(copy.at)),
                  "ур. " + std::to_string(copy.level) + " · " + Fmt::Short(copy.money) + " · машин " +
                      std::to_string(copy.cars) + " · недвиж. " + std::to_string(copy.props),
                  copy.current ? "" : "откатить",
                  copy.current ? Action() : Action([=] { AskRestore(player, nick, copy); }));
}

}  // namespace

void SavesSheet(int64_t player, const std::string& nick) {
    // Has to come before the sheet is built, or the first drawing could show the copies of the
    // player opened before, under the new player's name.
    copies.Forget();
    Phone::I->Sheet("Сохранения · " + Literal(nick), [=](Ui& ui) { ShowCopies(ui, player, nick); }, &th);
}

}  // namespace QelUi
