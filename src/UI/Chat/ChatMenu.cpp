// What one can do with the whole talk: a tap on the header.
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Sync/Social.h"
#include "UI/Chat/Attachments.h"
#include "UI/Chat/Gifts.h"
#include "UI/Chat/TgMute.h"
#include "UI/Links.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"

using namespace Engine;

namespace TgChat {
namespace {

using Items = std::vector<IosSheet::Item>;

// Channel and title are copied when the menu is built, because win may show another talk by the
// time the item is tapped.
IosSheet::Item DeleteItem() {
    return {"Удалить чат", [channel = win.channel, name = win.title] { DeleteChat(channel, name, true); },
            true};
}

// The contact and block items are chosen from the state at this moment; a change shows when the
// menu is next built.
Items ForPlayer(int64_t id) {
    const std::string name = win.title;
    // Makes the handler for a plain social request. The action is copied into a string that the
    // handler owns, since it runs long after this function has returned.
    auto social = [=](const char* action, const std::string& done) {
        return [=, what = std::string(action)] { Net::SocialAction(what, id, done); };
    };
    Items items{{"Профиль", [=] { NetUi::PlayerSheet(id); }},
                {"Позвонить", CallBack},
                {"🎁 Подарить деньги", [=, channel = win.channel] { TgGroups::Gift(channel, id, name); }}};
    TgMute::AddItems(items, id, name);
    items.push_back(Net::IsContact(id)
                        ? IosSheet::Item{"Удалить из контактов", social("remove", "Удалён из контактов")}
                        : IosSheet::Item{"Добавить в контакты", social("add", name + " в контактах")});
    items.push_back(
        {"Пожаловаться", [=, channel = win.channel] { IosSheet::Report(id, name, channel, 0); }, true});
    // Unblocking is sent straight away, while blocking goes through a sheet of its own, whose
    // callback closes the chat.
    items.push_back(
        Net::IsBlocked(id)
            ? IosSheet::Item{"Разблокировать", social("unblock", "Разблокирован")}
            : IosSheet::Item{"Заблокировать", [=] { IosSheet::Block(id, name, [] { Close(); }); }, true});
    items.push_back(DeleteItem());
    return items;
}

Items ForDeal() {
    Items items = DealItems();
    items.push_back(DeleteItem());
    return items;
}

// Runs after the server has agreed. The cached talk is dropped before anything is redrawn, so
// Reflow cannot lay out the old messages.
void Cleared(const std::string& channel, bool personal) {
    Net::DropChat(channel);
    Phone::I->Toast(personal ? "Чат удалён" : "История очищена");
    // The reply may come when another talk is open, and that one must stay as it is.
    if (Shows(channel)) personal ? Close() : Reflow();
    Phone::I->RefreshNow();
}

}  // namespace

// The order of the tests decides the menu. A group leaves for its own screen at once; a talk with
// a nonzero Other gets the player's items, even if a later test would fit, too. What passes every
// test can only have its history cleared, not be deleted.
void ChatMenu() {
    if (win.channel.starts_with("grp:")) return Links::GroupInfo(win.channel);
    Items items;
    if (const int64_t other = Other(win.channel))
        items = ForPlayer(other);
    else if (win.channel.starts_with("deal:"))
        items = ForDeal();
    else if (Deserted(win.channel))
        items = {DeleteItem()};
    else
        items = {{"Очистить историю",
                  [channel = win.channel, name = win.title] { DeleteChat(channel, name, false); }, true}};
    IosSheet::Actions(win.title, "", items);
}

// Nothing is sent before the second button is pressed. `personal` changes the words and what
// Cleared does afterwards; the request is the same in both cases.
void DeleteChat(const std::string& channel, const std::string& name, bool personal) {
    auto clear = [=] {
        // `same` is taken as the request leaves, so a reply that arrives after the record has
        // changed is dropped without a toast.
        Net::Post<NRes>("/api/chat/clear", NClearReq{channel}, [=, same = Game::SameRecord()](auto reply) {
            if (!same) return;
            // A refusal leaves the cached messages untouched.
            if (!reply->ok) return Phone::I->Toast(Strings::Literal(reply->error), true);
            Cleared(channel, personal);
        });
    };
    Phone::I->Alert(personal ? "Удалить чат с " + Strings::Literal(name) + "?" : "Очистить историю?",
                    personal ? "Переписка исчезнет только у вас. Восстановить её будет нельзя."
                             : "Сообщения исчезнут только у вас. Новые сообщения будут приходить как обычно.",
                    {{"Отмена", {}, Btn::Ghost}, {personal ? "Удалить" : "Очистить", clear, Btn::Danger}});
}

}  // namespace TgChat
