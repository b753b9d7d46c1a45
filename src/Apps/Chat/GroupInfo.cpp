// The sheet of a group: who is in it, and what the player may do with them.
#include <algorithm>

#include "Apps/Chat/ChatApp.h"
#include "Apps/Chat/Faces.h"
#include "Apps/Chat/TgGroups.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Sync/Social.h"
#include "UI/Chat/Gifts.h"
#include "UI/Chat/TgChat.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/NickLook.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Phone/IosSheet.h"
#include "UI/Phone/SheetView.h"
#include "UI/Voice/GroupCallUi.h"

using namespace Engine;
using Strings::Literal;

namespace TgGroups {
namespace {

// Remembers which group's sheet was opened last. The weak pointer does not keep the sheet alive,
// and Of gives null for another group or for a sheet that is closed, dead or destroyed, so callers
// need just one test.
struct Shown {
    int64_t group = 0;
    std::weak_ptr<SheetView> sheet;
    std::shared_ptr<SheetView> Of(int64_t id) const {
        auto open = group == id ? sheet.lock() : nullptr;
        return open && !open->Closed() && !open->Dead() ? open : nullptr;
    }
};
Game::OfPlayer<Shown> shown;

// False as long as Net::Me is empty, so callers need not test it first.
bool Mine(int64_t player) { return Net::Me && Net::Me->id == player; }

void Ask(const std::string& title, const std::string& text, const std::string& yes, const Action& action) {
    Phone::I->Alert(title, text, {{"Отмена", {}, Btn::Ghost}, {yes, action, Btn::Danger}});
}

// Name and picture ----------------------------------------------------------------------------------------

void Save(const View& group, const std::string& typed, int32_t av, const Ui& sheet, const Action& done) {
    // The length is checked on the trimmed title, and the same trimmed title is sent, so spaces
    // cannot make up the minimum.
    const auto title = Strings::Trim(typed);
    if (Strings::Length(title) < NGroupReq::ShortestTitle)
        return Phone::I->Toast("Название — от " + std::to_string(NGroupReq::ShortestTitle) + " символов",
                               true);
    Act("/api/groups/edit", {.id = group->id, .title = title, .av = av}, "Группа обновлена",
        [=, close = sheet.Close, channel = group->channel] {
            // The edit sheet closes first, then done refreshes the sheet beneath it. The chat is
            // reopened only if it is the one on screen, because its heading was set when it was
            // opened.
            close();
            done();
            if (TgChat::Shows(channel))
                ChatApp::OpenChannel(channel, Of(channel).title);  // under its new name
        });
}

void Edit(const View& group, const Action& done) {
    struct Draft {
        std::string title;
        int32_t av;
    };
    // The sheet's body runs again on every refresh, so the typed title and the chosen av live in a
    // shared draft outside it. Locals of the body would fall back to the group's old values at the
    // first tap on a colour.
    auto draft = std::make_shared<Draft>(Draft{group->title, group->av});
    Phone::I->Sheet(
        "Название и аватар",
        [=](Ui& ui) {
            AvatarPicker(ui, draft->av, draft->title, [=, refresh = ui.Refresh](int32_t av) {
                draft->av = av;
                refresh();
            });
            auto input = ui.Input("Название группы", draft->title, [=](auto& text) { draft->title = text; },
                                  {.limit = NGroupReq::LongestTitle, .icon = Ic::Edit});
            // Typing changes just the draft; the redraw waits until the input ends. It is needed
            // because the picker shows the initials of the title.
            input->onEndEdit = [refresh = ui.Refresh](auto&) { refresh(); };
            ui.Button("Сохранить", [=] { Save(group, draft->title, draft->av, ui, done); },
                      {.icon = Ic::Check});
        },
        &ChatApp::th);
}

// One member ----------------------------------------------------------------------------------------------

bool MayRemove(const NGroupView& group, const NGroupMember& m) {
    // The owner can't be removed by anyone. The owner may remove all others, administrators
    // included, while another manager may remove only members who are not administrators. It does
    // not ask whether m is the player himself: MemberMenu does that before calling.
    return !m.owner && (Mine(group.owner) || (Manager(group) && !m.admin));
}

void ForOwner(std::vector<IosSheet::Item>& items, const View& group, const NGroupMember& m, const Ui& sheet) {
    // One request serves both actions, as each needs just the group and the member. It does not
    // say whether the rights are given or taken; m.admin merely picks the wording.
    const NGroupReq request{.id = group->id, .who = m.id};
    items.push_back({m.admin ? "Снять администратора" : "Сделать администратором", [=] {
                         Act("/api/groups/admin", request,
                             m.nick + (m.admin ? " больше не админ" : " — администратор"), sheet.Refresh);
                     }});
    // Kept apart from the menu item so that it can be handed to Ask: the tap on the item opens the
    // question, and the request goes out after the confirmation.
    auto give = [=] { Act("/api/groups/owner", request, "Владелец группы — " + m.nick, sheet.Refresh); };
    items.push_back({"Передать владение",
                     [=] {
                         Ask("Передать группу " + Literal(m.nick) + "?",
                             "Он станет владельцем, а вы — администратором. Отменить это сможет только новый "
                             "владелец.",
                             "Передать", give);
                     },
                     true});
}

// Offered by MemberMenu when MayRemove allows it. The closures copy the group, the member and the
// sheet, since they run long after this call has returned.
IosSheet::Item RemoveItem(const View& group, const NGroupMember& m, const Ui& sheet) {
    auto remove = [=] {
        Act("/api/groups/kick", {.id = group->id, .who = m.id}, m.nick + " удалён из группы", sheet.Refresh);
    };
    return {"Удалить из группы",
            [=] {
                Ask("Удалить " + Literal(m.nick) + " из группы?", "Он перестанет видеть новые сообщения.",
                    "Удалить", remove);
            },
            true};
}

// Lists at most the first twelve members other than the player, in the group's order. Those beyond
// that can still get a gift through their own menu. The toast appears when he is alone in the
// group.
void GiftPick(const View& group) {
    constexpr size_t most = 12;
    std::vector<IosSheet::Item> items;
    for (auto& m : group->members)
        if (!Mine(m.id) && items.size() < most)
            items.push_back(
                {m.nick + (m.online ? " · в сети" : ""), [=] { Gift(group->channel, m.id, m.nick); }});
    if (items.empty()) return Phone::I->Toast("В группе пока никого, кроме вас", true);
    IosSheet::Actions("Кому подарок?", "Деньги сразу придут игроку, а в чате появится открытка", items);
}

// Builds the menu from what the player may do: on his own row it holds the profile alone. The
// owner's actions and removal are added last, each under its own condition, so an administrator
// who is not the owner can see removal without the transfer of ownership.
void MemberMenu(const View& group, const NGroupMember& m, const Ui& sheet) {
    std::vector<IosSheet::Item> items{{"Профиль", [=] { NetUi::PlayerSheet(m.id); }}};
    if (!Mine(m.id)) {
        items.push_back({"Написать лично", [=] {
                             // The sheet has to go first, or it would stay over the conversation
                             // that opens.
                             sheet.Close();
                             NetUi::WriteTo(m.id, m.nick, m.avatar, m.photo);
                         }});
        items.push_back({"Подарить деньги", [=] { Gift(group->channel, m.id, m.nick); }});
        if (!Net::IsContact(m.id))
            items.push_back(
                {"Добавить в контакты", [=] { Net::SocialAction("add", m.id, m.nick + " в контактах"); }});
        if (Mine(group->owner)) ForOwner(items, group, m, sheet);
        if (MayRemove(*group, m)) items.push_back(RemoveItem(group, m, sheet));
    }
    // One title is shown though several may be true, with the present role before the past one: a
    // creator who is still the owner reads as owner. BadgeOf uses the same order, and the two
    // should be changed together.
    const char* what = m.owner     ? "Владелец группы"
                       : m.admin   ? "Администратор группы"
                       : m.creator ? "Создатель группы"
                                   : "";
    IosSheet::Actions(Literal(m.nick), what, items);
}

struct Badge {
    std::string text;
    Color color;
    // An estimate from the length of the text: a length of 5 gives 5 * 7.2 + 18 = 54. Without text
    // it is 0, so the row's lines can use the space.
    float Width() const { return text.empty() ? 0 : static_cast<float>(Strings::Length(text)) * 7.2f + 18; }
};
Badge BadgeOf(const NGroupMember& m, Color accent) {
    if (m.owner) return {"владелец", Gold};
    if (m.admin) return {"админ", accent};
    if (m.creator) return {"создатель", U::Hex("#A78BFA")};
    return {};
}

// For an offline member, gives the level and whether he created the group, for example "ур. 7 ·
// создатель" once he has passed it on. An online member gets just the presence, whatever else is
// true of him.
std::string Second(const NGroupMember& m) {
    if (m.online) return "в сети";
    return "ур. " + std::to_string(m.level) +
           (!m.creator ? ""
            : m.owner  ? " · создатель группы"
                       : " · создатель");
}

void MemberRow(Ui& card, const View& group, const NGroupMember& m, const Ui& sheet) {
    auto row = Faces::Row(card, 58);
    // Faces works with NPlayer, so the member is copied into one field by field. Fields not set
    // here, such as the frame and the level, keep their defaults.
    NPlayer player;
    player.id = m.id;
    player.nick = m.nick;
    player.avatar = m.avatar;
    player.photo = m.photo;
    player.role = m.role;
    player.online = m.online;
    Faces::Avatar(row, player, 42, card.T.card);

    const Badge badge = BadgeOf(m, card.T.accent);
    // Both lines stop short of the badge: a badge 54 wide leaves a right margin of 70, and no
    // badge leaves 16.
    const float right = badge.Width() + 16;
    Faces::Line(row, m.nick + (Mine(m.id) ? " (вы)" : ""), 15, Faces::NameColor(player), U::Wt::SemiBold,
                {.left = 66, .right = right, .bottom = 0, .top = 21}, Align::MiddleLeft);
    Faces::Line(row, Second(m), 12, m.online ? TgChat::Blue : TgChat::Sub, U::Wt::Regular,
                {.left = 66, .right = right, .bottom = -19, .top = 0}, Align::MiddleLeft);
    if (!badge.text.empty()) {
        auto pill =
            U::Place(U::Img(row, U::A(badge.color, 0.18f), 9, "Badge"), 1, 0.5f, -14, 0, badge.Width(), 20);
        U::Stretch(U::TxtW(pill, badge.text, 11, badge.color, Align::MiddleCenter, U::Wt::SemiBold));
    }
    // Compares addresses, so m must be a reference into this very vector; a copy would never be
    // taken for the last member.
    if (&m != &group->members.back()) Faces::Separator(row, 66);
    // Copies of group, m and sheet go into the closure, so the menu shows the member as he was
    // when the row was built, even if newer data has come since.
    U::Pressable(row, [=] { MemberMenu(group, m, sheet); }, 0.985f);
}

// The sheet -----------------------------------------------------------------------------------------------

void Head(Ui& ui, const View& group) {
    auto row = ui.Row(108, 0, Align::MiddleCenter);
    auto avatar = U::New("Ava", row);
    U::LE(avatar, {.h = 100, .w = 100, .flexW = 0});
    AvatarInto(avatar, group->av, group->title, 100);
    // The pencil is merely a sign: the whole picture takes the tap, and for those who are not
    // managers neither is added.
    if (Manager(*group)) {
        auto edit = U::Place(U::Img(avatar, ui.T.accent, 14, "Edit"), 1, 0, 2, -2, 28, 28);
        U::Stretch(U::Sprite(edit, Icons::Get(Ic::Edit), White), 7, 7, 7, 7);
        U::Clickable(avatar, [group, refresh = ui.Refresh] { Edit(group, refresh); });
    }
    ui.W(Literal(group->title), 22, U::Wt::Bold, White, Align::MiddleCenter);
    const auto members = static_cast<int64_t>(group->members.size());
    const auto online = std::ranges::count_if(group->members, &NGroupMember::online);
    ui.W(std::to_string(members) + " " + Fmt::Plural(members, "участник", "участника", "участников") +
             (online > 0 ? " · " + std::to_string(online) + " в сети" : ""),
         13, U::Wt::Regular, TgChat::Sub, Align::MiddleCenter);
}

// Shared by the round button and the banner, so both do the same. The sheet closes before the call
// opens.
Action Joining(const View& group, const Ui& sheet) {
    return [=] {
        sheet.Close();
        GroupCallUi::StartOrJoin(group->id, group->title);
    };
}

// A call counts as running when group->call is above zero. Then the first button says "join"
// instead of "call", and a banner with the number of people in it is added below the row.
void Buttons(Ui& ui, const View& group) {
    const bool call = group->call > 0;
    Ui row = ui.In(ui.Row(84, 6, Align::MiddleCenter, true));
    row.IconButton(Ic::Handset, call ? "Войти в звонок" : "Звонок", U::Hex(call ? "#22C55E" : "#30A46C"),
                   Joining(group, ui), 50);
    row.IconButton(Ic::Plus, "Добавить", ui.T.accent, [=] { AddPeople(group, ui.Refresh); }, 50);
    row.IconButton(Ic::Gift, "Подарок", U::Hex("#D99A2B"), [group] { GiftPick(group); }, 50);
    row.IconButton(
        Ic::Comment, "Чат", U::Hex("#5B6B80"),
        [=] {
            // Closing the sheet is enough when the chat lies beneath it; otherwise the channel is
            // opened after the sheet has gone.
            ui.Close();
            if (!TgChat::Shows(group->channel)) ChatApp::OpenChannel(group->channel, group->title);
        },
        50);
    if (!call) return;
    auto banner = U::Img(ui.Root, U::A(U::Hex("#22C55E"), 0.16f), 14, "CallOn");
    U::LE(banner, 48);
    U::HL(banner, 10, 14, 14, 10, 10);
    Ui line = ui.In(banner);
    line.Icon(Icons::Get(Ic::Handset), 20, NetUi::Green);
    U::LE(line.W("Идёт групповой звонок · " + std::to_string(group->callCount) + " из " +
                     std::to_string(MostInCall) + " — нажмите, чтобы войти",
                 13, U::Wt::Medium, White, Align::MiddleLeft),
          {.flexW = 1});
    U::Clickable(banner, Joining(group, ui));
}

void Facts(Ui& ui, const View& group) {
    // Either search may end at nobody, for instance when the creator has left the group, so each
    // iterator is compared with it before use.
    const auto creator = std::ranges::find_if(group->members, &NGroupMember::creator),
               owner = std::ranges::find_if(group->members, &NGroupMember::owner),
               nobody = group->members.end();
    // Returns a closure that holds the id by value, because the iterators must not be used after
    // this build.
    auto profile = [](int64_t id) { return [id] { NetUi::PlayerSheet(id); }; };
    auto list = ui.List();
    if (creator != nobody)
        list.Item(
            Ic::Star, Gold, "Создатель",
            Literal(creator->nick) + " · " + Clock::Format(static_cast<double>(group->created), "dd.MM.yyyy"),
            "", profile(creator->id));
    // When the creator still owns the group, his line above is enough. If he is no longer a
    // member, the owner still gets a line.
    if (owner != nobody && owner != creator)
        list.Item(Ic::Key, U::Hex("#F59E0B"), "Владелец", Literal(owner->nick), "", profile(owner->id));
    if (Manager(*group))
        list.Item(Ic::Edit, ui.T.accent, "Название и аватар", "Изменить", "",
                  [group, refresh = ui.Refresh] { Edit(group, refresh); });
}

// Asks first; Left then clears away the chat from the callback of the request. Just the id is
// needed for that, so the closure does not hold the group.
void Leave(const View& group) {
    auto leave = [id = group->id] {
        Act("/api/groups/leave", {.id = id}, "Вы вышли из группы", [id] { Left(id); });
    };
    Ask("Покинуть «" + Literal(group->title) + "»?",
        "Группа исчезнет из ваших чатов. Вернуть вас смогут только игроки из ваших контактов.", "Выйти",
        leave);
}

// Runs on every rebuild of the sheet and takes the group afresh from Opened, which is empty until
// the group has been loaded. The group is then passed on to parts that copy it into their
// closures.
void InfoBody(Ui& ui, int64_t id) {
    const View group = Opened(id);
    if (!group) return NetUi::Loading(ui, "Загружаем группу…");
    Head(ui, group);
    Buttons(ui, group);
    Facts(ui, group);

    ui.Caption("Участники · " + std::to_string(group->members.size()));
    Ui card = ui.In(Faces::Card(ui));
    for (auto& member : group->members) MemberRow(card, group, member, ui);

    ui.Space(6);
    ui.Button("Очистить историю у меня", [group] { TgChat::DeleteChat(group->channel, group->title, false); },
              Btn::Ghost, {.icon = Ic::Trash, .h = 44});
    ui.Button("Покинуть группу", [group] { Leave(group); }, Btn::Danger, {.icon = Ic::Cross, .h = 46});
    // Shown when there is somebody to inherit the group, that is, when the owner is not its last
    // member.
    if (Mine(group->owner) && group->members.size() > 1)
        ui.Sub("Если владелец выйдет, группа перейдёт администратору (или первому участнику).", 11);
}

}  // namespace

// Takes the group out of everything that still shows it: the stored group, the cached chat, the
// open sheet, the open chat and the chat app. Leave and PutOut both end here. Sheet and chat are
// closed only if they belong to this group, so another one on screen stays.
void Left(int64_t id) {
    const auto channel = ChannelOf(id);
    Forget(id);
    Net::DropChat(channel);
    if (auto sheet = shown->Of(id)) sheet->Close();
    if (TgChat::Shows(channel)) TgChat::Close();
    ChatApp::Gone(channel);
}

void PutOut(int64_t id) {
    // Must come before Left, which closes both: afterwards neither test would hold. If the player
    // was looking at neither, the group goes without a message.
    if (shown->Of(id) || TgChat::Shows(ChannelOf(id))) Phone::I->Toast("Вы больше не в этой группе", true);
    Left(id);
}

void Info(const std::string& channel) {
    // An id of 0 means the channel has no group, and then no sheet opens.
    const int64_t id = Id(channel);
    if (!id) return;
    *shown = {id, Phone::I->Sheet("Группа", [id](Ui& ui) { InfoBody(ui, id); }, &ChatApp::th)};
    // Starts after shown is set, so that the callback finds the sheet even if it comes at once.
    // Rebuild runs InfoBody again with the loaded group. If the sheet has been closed, or another
    // group's opened, Of gives null and nothing happens.
    Load(id, [id] {
        if (auto sheet = shown->Of(id)) sheet->Rebuild();
    });
}

}  // namespace TgGroups
