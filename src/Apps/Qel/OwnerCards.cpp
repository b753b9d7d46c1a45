// The cabinet's cards that change something for everybody: the versions of the game, the gift to all, the end
// of a club.
#include "Apps/Qel/OwnerCards.h"

#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/Follow.h"
#include "Apps/Qel/Kit.h"
#include "Apps/Qel/OpenSheet.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/Versions.h"
#include "Net/Wire/WireOwner.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;
using Strings::Trim;

namespace QelUi {
namespace {

// Versions ------------------------------------------------------------------------------------------------

// As typed, until the server has others than those it was filled from
struct VersionForm {
    // The fields edit typed; filled remembers the server's values they started from. Comparing the
    // server with filled rather than with typed is what lets an edit survive a rebuild.
    NVersionReq filled, typed;
    bool known = false;
};
Game::OfPlayer<VersionForm> versions;

// Called at each build of the card, before the fields are drawn. If the server still has 1.0.0 and
// the owner has typed 1.1.0, nothing is touched; if the server now says 1.0.5, both copies are
// replaced and the typed text is lost.
void Fill(const NOwnerRes& owner) {
    // Filled by position in the order min, latest, url, notes, the same as in Apply.
    const NVersionReq now{owner.minVersion, owner.latestVersion, owner.storeUrl, owner.updateNotes};
    // Comparing the written JSON covers all the fields at once. Until known is set the form is
    // filled in any case.
    if (versions->known && Json::Write(versions->filled) == Json::Write(now)) return;
    *versions = {now, now, true};
}

// Sends trimmed copies and leaves the fields as typed.
void Apply() {
    const auto& typed = versions->typed;
    const NVersionReq request{Trim(typed.min), Trim(typed.latest), Trim(typed.url), Trim(typed.notes)};
    Do<NVersionRes>("/api/qel/owner/version", request, [](auto& reply) {
        // The new versions take effect in this running game too, as a whole new object, so whoever
        // still holds the old one isn't disturbed.
        Net::VersionInfo = std::make_shared<NVersionRes>(*reply);
        // The cabinet is asked again, and its new values differ from filled, so the next Fill
        // starts the form from what was saved.
        cabinet.Expire();
        Phone::I->Toast("Версии сохранены");
    });
}

// Asks before players are affected. The alert shows the values trimmed, just as Apply will send
// them, with a dash for an empty one; Apply reads the form itself when the button is pressed.
void AskToApply() {
    IosKeyboard::Close();
    auto shown = [](const std::string& typed) { return Trim(typed).empty() ? "—" : Literal(Trim(typed)); };
    Phone::I->Alert("Применить версии?",
                    "Минимальная: " + shown(versions->typed.min) +
                        "\nПоследняя: " + shown(versions->typed.latest) +
                        "\n\nИгроки со старой версией сразу увидят экран обновления.",
                    {{"Отмена", {}, Btn::Ghost}, {"Применить", Apply, Btn::Primary}});
}

// The closure captures just the member pointer and reaches the form through the file's own
// variable, so nothing in it can dangle after a rebuild.
void Field(Ui& ui, const char* hint, std::string NVersionReq::* which, int limit, Ic icon) {
    auto field =
        ui.Input(hint, versions->typed.*which, [which](auto& text) { versions->typed.*which = text; },
                 {.limit = limit, .icon = icon});
    // Versions and links mustn't begin with a forced capital letter.
    field->autoCap = false;
}

// The gift ------------------------------------------------------------------------------------------------

Answer<NGift10kRes> gift{"/api/qel/owner/gift10k", {.every = 30}};

void Give() {
    Do<NGift10kRes>("/api/qel/owner/gift10k", NRes(), [](auto& reply) {
        // The reply is of the same type that the card follows, so it is put in as the current
        // answer and the card can show the gift as given without another request.
        gift.Take(reply);
        Sfx::Win();
        Phone::I->Toast("Подарок выдан: серебряных " + std::to_string(reply->silver) + ", золотых " +
                        std::to_string(reply->gold));
    });
}

// Russian needs three forms after a number: 1 игрок, 2 игрока, 5 игроков.
std::string Players(int64_t count) {
    return std::to_string(count) + " " + Fmt::Plural(count, "игрок", "игрока", "игроков");
}

// Draws one of three states: no reply yet, already given, still to give. The button exists in the
// last state alone, so a gift known to be given can't be chosen again from here.
void GiftState(Ui& card, const Net::Reply<NGift10kRes>& g) {
    if (!g) {
        card.Sub("Загружаем…", 12);
    } else if (g->done) {
        card.KV("Выдано", MskAt(g->at, "dd.MM.yyyy HH:mm") + " МСК", NetUi::Green);
        card.KV("Серебряных / золотых", std::to_string(g->silver) + " / " + std::to_string(g->gold));
    } else {
        const auto vip = std::to_string(g->vip);
        card.KV("Получат сейчас", Players(g->players) + " · из них VIP " + vip);
        // The count of players includes the VIPs, so the others are the difference: with 10000
        // players and 300 VIPs the question names 9700 and 300. Both are copied when the card is
        // built, so the question repeats what the card showed.
        card.Button("Выдать подарок всем игрокам",
                    [plain = g->players - g->vip, vip] {
                        Confirm("Выдать подарок «Нас 10 000!»?",
                                Players(plain) + Fmt::Plural(plain, " получит", " получат", " получат") +
                                    " серебряную BMW 3, " + vip +
                                    " VIP — золотую. В общий чат уйдёт объявление. Отменить нельзя.",
                                Give);
                    },
                    {.icon = Ic::Gift, .h = 46});
    }
}

}  // namespace

void VersionCard(Ui& ui, const NOwnerRes& owner) {
    // Comes before the fields, which read typed as it is at that moment.
    Fill(owner);
    ui.Section("Версии игры");
    Ui card = ui.In(ui.Card(14, 4));
    // A version that isn't set gets a text of its own and no colour, as red or green would suggest
    // a value.
    auto told = [&](const char* what, const std::string& version, Color color) {
        card.KV(what, version.empty() ? "не задана" : Literal(version),
                version.empty() ? MaybeColor() : MaybeColor(color));
    };
    card.KV("Ваша версия (эта сборка)", Net::Version);
    told("Минимальная на сервере", owner.minVersion, Signal::Red);
    told("Последняя на сервере", owner.latestVersion, NetUi::Green);
    ui.Sub(
        "Ниже минимальной — игра не пустит игрока и попросит обновиться. Ниже последней — предложит "
        "обновление один раз за сессию. Версия сборки задаётся в src/Net/Link/Versions.h.",
        11);
    Field(ui, "Минимальная, например 1.0.0", &NVersionReq::min, 16, Ic::Lock);
    Field(ui, "Последняя, например 1.1.0", &NVersionReq::latest, 16, Ic::Up);
    Field(ui, "Ссылка на страницу игры в магазине", &NVersionReq::url, 200, Ic::Globe);
    Field(ui, "Что нового (по желанию)", &NVersionReq::notes, 500, Ic::Text);
    ui.Button("Сохранить версии", AskToApply, {.icon = Ic::Check, .h = 46});
}

void Gift10kCard(Ui& ui) {
    const auto state = Follow(ui, gift);
    ui.Section("Подарок «Нас 10 000!»");
    Ui card = ui.In(ui.Card(14, 6));
    card.Sub(
        "Каждому игроку — BMW 3 серии «Серебряная» (≈ 7 млн), VIP — «Золотая» (≈ 66 млн). Машина придёт во "
        "входящие; телефоны до 1.6.4 получат её после обновления. Выдаётся один раз.",
        12);
    GiftState(card, state);
}

// The request and the weak link to the sheet live in one shared object, which the builder and a
// request under way hold. So the answer can still be handled when the sheet has been closed
// meanwhile.
void AskToDelete(const NOwnerClub& club) {
    struct Deletion {
        NOwnerClubReq request;
        OpenSheet sheet = {};
    };
    auto d = std::make_shared<Deletion>(Deletion{{club.id, ""}});
    auto send = [d] {
        IosKeyboard::Close();
        // Only the club's id is given as .same, not the reason: the same club with a reworded
        // reason still counts as the same deletion.
        Do("/api/qel/owner/club", d->request,
           [d](auto&) {
               // The sheet closes first, as its club is gone, and then the cabinet is asked again
               // so that its list loses the club as well.
               d->sheet.Close();
               cabinet.Expire();
               Phone::I->Toast("Клуб удалён");
           },
           {.same = d->request.id});
    };
    // The builder copies club, since the reference given to this function need not last as long as
    // the sheet.
    d->sheet.view = Phone::I->Sheet(
        "Удалить клуб",
        [=](Ui& ui) {
            ui.W("[" + Literal(club.tag) + "] " + Literal(club.name), 16, U::Wt::SemiBold);
            ui.Sub(std::to_string(club.members) + " " +
                       Fmt::Plural(club.members, "участник", "участника", "участников") + ", общак " +
                       Fmt::Rub(club.treasury) + " — он сгорит. Участники получат уведомление с причиной.",
                   12);
            ui.Input("Причина (оскорбительное название, мошенничество…)", d->request.reason,
                     [d](auto& text) { d->request.reason = text; }, {.limit = 200, .icon = Ic::Text});
            ui.Button("Удалить клуб", send, Btn::Danger, {.icon = Ic::Trash, .h = 48});
        },
        &th);
}

}  // namespace QelUi
