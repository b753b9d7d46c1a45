// The player's own page: how others see him in chats, who may write to him, and whom he does not hear.
#include "Apps/Chat/ChatApp.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Social.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/NickLook.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Shows/FrameArt.h"
#include "UI/Shows/VipUi.h"

using namespace Engine;
using Strings::Literal;

namespace {

constexpr Color Accent = U::Hex("#3390EC");

// Uses Net::Me without a test, as Shortcuts does, so the page may be built only when the player's
// own card has arrived.
void OwnCard(Ui& ui) {
    const NPlayer& me = *Net::Me;
    const bool staff = me.role == 2, vip = Net::IsVip();
    Ui card = ui.In(ui.Card(16, 10, ui.T.card));
    Ui row = card.In(card.Row(-1, 14));
    auto avatar = NetUi::Ava(row, Game::S->avatar, me.nick, 60, true, me.id, me.photo);
    const bool over = !vip && me.fr == Frames::Vip.id;  // the card may be older than the end of the status
    // The role comes from the present VIP status, not from me.role: 2 for staff, otherwise 1 or 0
    // from the bool. With an expired status and the VIP frame still on the card, Decorate gets
    // role 0 and an empty frame.
    const int32_t role = staff ? 2 : vip;
    const auto frame =
        Frames::Decorate(avatar, role, NickLook::Pos(me.sr, me.sl), over ? "" : me.fr, 60, true);
    Frames::Room(avatar, frame, 60);
    // Staff comes before VIP, here as in the text below, so an administrator with VIP is shown as
    // administrator. An empty MaybeColor sets no colour of its own.
    const MaybeColor color = staff ? MaybeColor(TgChat::AdminRed)
                             : vip ? MaybeColor(TgChat::VipGold)
                                   : MaybeColor();
    row.TwoLine(Literal(me.nick) + (staff ? " · администрация"
                                    : vip ? " · VIP"
                                          : ""),
                "ID " + std::to_string(me.id) + " · " + NetUi::RegionName(Game::S->region), 17, color);
}

void Shortcuts(Ui& ui) {
    const NPlayer& me = *Net::Me;
    const bool vip = Net::IsVip();
    // May be null when the player has no SIM card, so it is tested before its number is read.
    const NSim* sim = Net::PrimarySim();
    auto list = ui.List();
    list.Item(Ic::Star, TgChat::VipGold, "VIP-статус",
              vip ? "до " + Clock::Format(static_cast<double>(me.vipUntil), "dd.MM.yyyy")
                  : "Золотой ник и ободок в «Телеге»",
              vip ? "активен" : "", VipUi::Sheet);
    list.Item(Ic::Phone, U::Hex("#A855F7"), "Номер телефона",
              sim ? Fmt::PhoneNumber(sim->number) + " · " + Literal(sim->op) : "Нет сим-карты", "",
              [] { Phone::I->OpenApp(AppId::Sim); });
    list.Item(Ic::Eye, ui.T.accent, "Как меня видят другие", "Профиль, документы, гараж", "",
              [] { NetUi::PlayerSheet(Net::Me->id); });
    list.Item(Ic::Users, U::Hex("#F59E0B"), "Deruvuzi",
              me.clubId.empty() ? "Не состоите" : "[" + Literal(me.clubTag) + "]", "",
              [] { Phone::I->OpenApp(AppId::Clubs); });
    list.Item(
        Ic::Gear, U::Hex("#64748B"), "Сервер", Literal(Net::ServerName()),
        Net::Ready() ? "● онлайн" : "нет связи", [] { Phone::I->OpenApp(AppId::Settings); },
        Net::Ready() ? NetUi::Green : ui.T.sub);
}

// Players whose messages are hidden, or come without a note -----------------------------------------------

void Restore(int64_t player) {
    // The nick is fetched before either mark is cleared, and the closures take their own copies of
    // it.
    const auto nick = TgMute::NickOf(player);
    auto show = [=] {
        TgMute::SetMuted(player, false, nick);
        Phone::I->RefreshNow();
    };
    auto sound = [=] {
        TgMute::SetSilent(player, false, nick);
        Phone::I->RefreshNow();
    };
    // With a single mark there is nothing to ask, so it is cleared at once: not muted means the
    // silent mark goes, not silent means the muted one. The question is put only to a player who
    // carries both.
    if (!TgMute::Muted(player)) return sound();
    if (!TgMute::Silent(player)) return show();
    auto both = [=] {
        show();
        sound();
    };
    Phone::I->Alert(
        Literal(nick), "Что вернуть?",
        {{"Всё", both}, {"Только сообщения", show, Btn::Secondary}, {"Отмена", {}, Btn::Secondary}});
}

// Lists the players with at least one mark, each with a button that leads to Restore. RefreshNow
// there draws the page again, so a player with no mark left drops out.
void Marked(Ui& ui) {
    ui.Caption("Заглушённые и без уведомлений");
    const auto marked = TgMute::Marked();
    if (marked.empty())
        return void(
            ui.Sub("Никого. Заглушить игрока или выключить уведомления от него — в меню его сообщения "
                   "или в его профиле.",
                   12));
    auto list = ui.List();
    for (int64_t player : marked) {
        const bool muted = TgMute::Muted(player);
        // A listed player who isn't muted is taken to be silent, so that case needs no further
        // test.
        const char* how = !muted                   ? "Без уведомлений"
                          : TgMute::Silent(player) ? "Скрыт в общих чатах · без уведомлений"
                                                   : "Скрыт в общих чатах и группах";
        list.Item(
            muted ? Ic::Eye : Ic::Bell, U::Hex(muted ? "#F87171" : "#8E8E93"),
            Literal(TgMute::NickOf(player)), how, "Вернуть", [=] { Restore(player); }, Accent);
    }
    ui.Sub(
        "Заглушённого игрока не видно в общих чатах и группах; «Без уведомлений» — сообщения приходят, но "
        "без уведомления.",
        12);
}

// Reads Net::Social without a test. Privacy calls it after Await has delivered, and only while the
// switch is on.
std::string Contacts() {
    const auto count = static_cast<int64_t>(Net::Social->contacts.size());
    return std::to_string(count) + " " + Fmt::Plural(count, "контакт", "контакта", "контактов");
}

}  // namespace

void ChatApp::MePage(Ui& ui) {
    OwnCard(ui);
    Shortcuts(ui);
    Privacy(ui);
    ui.Sub(
        "Ваши документы (водительское удостоверение), гараж и рейтинг видны другим игрокам — так проверяют "
        "продавца перед сделкой. Ник формируется из имени и фамилии при регистрации.",
        12);
}

// What follows the caption waits for the contacts, the list of marked players too; until then
// Await fills the place.
void ChatApp::Privacy(Ui& ui) {
    ui.Caption("Конфиденциальность");
    const auto social = people.Await(ui);
    if (!social) return;
    // As he wants it, until the server refuses
    const bool on = social->contactsOnly != bool(changingPrivacy);
    ui.List().Toggle(Ic::Lock, Accent, "Сообщения только от контактов",
                     on ? "Включено · " + Contacts() : "Сейчас писать вам может любой игрок", on,
                     [](bool wanted) {
                         // A second tap during the wait is ignored. The reversal above holds for
                         // one pending change, and a second request would make the switch show the
                         // wrong side.
                         if (!changingPrivacy) Net::SetContactsOnly(wanted, changingPrivacy.Until([] {}));
                     });
    ui.Sub(
        on ? "Остальные игроки не смогут писать вам в личку, звонить, дарить в личке и добавлять в группы. "
             "Если вы написали игроку первым, он сможет ответить. Общий чат, чаты клуба и сделок ReruDuvoа "
             "работают как обычно."
           : "Включите, если пишут незнакомцы: писать, звонить и добавлять в группы смогут только игроки из "
             "ваших контактов (вкладка «Контакты»).",
        11);
    Marked(ui);
}
