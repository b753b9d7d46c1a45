#include "Net/Link/Events.h"

#include <algorithm>
#include <map>

#include "Core/Walls.h"
#include "Game/Model.h"
#include "Game/Player/FirstSteps.h"
#include "Game/Save/Save.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/Schedule.h"
#include "Net/Link/Screen.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Sync/CloudSave.h"

namespace Net {

Engine::Event<const NMsg&> NewMessage;

namespace {

std::map<std::string, std::vector<std::function<void(const NEvt&)>>> listeners;

bool Playing() { return Game::S && Game::S->registered; }

void Notify(const NEvt& e) {
    if (Playing()) Game::NotifyLate(ParseApp(e.app), e.title, e.text, static_cast<double>(e.time));
}

// A note about what the player is looking at would only be in the way.
void NotifyUnlessOpen(const NEvt& e) {
    LiveVersion++;
    if (Screen::CurrentApp() != ParseApp(e.app)) Notify(e);
}

// Who is still being taught plays alone.
void Invited(const NEvt& e) { Ideas::InLessons() ? void(LiveVersion++) : NotifyUnlessOpen(e); }

// Chat --------------------------------------------------------------------------------------------------

std::string NoteTitle(const NMsg& m) {
    if (m.channel.starts_with("qel:")) return "QEL · " + (m.from ? m.nick : "администрация");
    if (m.channel.starts_with("grp:")) return GroupTitle(m.channel) + (m.from ? " · " + m.nick : "");
    return m.from ? m.nick : "ReruDuvo";
}

void NoteMessage(const std::shared_ptr<NMsg>& m) {
    constexpr size_t mostOfOne = 10;  // who says the same all day doesn't fill the record
    const auto app = m->channel.starts_with("deal:") ? AppId::Market : AppId::Chat;
    const auto title = NoteTitle(*m), text = MessagePreview(m->text);
    Game::Notify(app, title, text);
    if (!Game::S || Game::S->notes.empty()) return;
    auto& newest = *Game::S->notes[0];  // another one, if he wants to hear of none
    if (newest.app != int32_t(app) || newest.title != title || newest.text != text) return;
    newest.messages.push_back({m->channel, m->id});
    if (newest.messages.size() > mostOfOne) newest.messages.erase(newest.messages.begin());
}

void Chat(const NEvt& e) {
    if (!e.msg || e.msg->channel.empty()) return;
    const NMsg& m = *e.msg;
    if (!AddMsg(e.msg)) return;
    NewMessage(m);
    const bool shown = m.channel == "global" && (m.cx == "case" || !m.fx.empty());  // as a celebration
    if (shown || !Me || m.from == Me->id || m.cl == 1 || OwnDeed(m)) return;
    if (!PrivateCh(m.channel) || m.channel == ViewingChannel) return;
    UnreadDm++;
    if (!MutedChat(m)) MeetGroup(m, [message = e.msg] { NoteMessage(message); });
}

void ChatDeleted(const NEvt& e) {
    if (!e.msg) return;
    ForgetNote(e.msg->id);
    if (!DropMsg(e.msg->channel, e.msg->id)) return;
    MarkEdit(e.msg->channel);
    ChatVersion++;
}

void ChatEdited(const NEvt& e) {
    if (!e.msg) return;
    ChangeMsg(*e.msg);
    MarkEdit(e.msg->channel);
    ChatVersion++;
}

// The status is in the own card; the staff may have changed it too.
void Told(const NEvt& e) {
    LiveVersion++;
    const auto app = ParseApp(e.app);
    if (Me && (app == AppId::Vip || app == AppId::Qel)) RefreshMe();
    Notify(e);
}

// The administration room -------------------------------------------------------------------------------

void Summoned(const NEvt& e) {
    SummonedBy = 1;
    SummonNick = e.title;
    SummonWhy = e.text;
    ChatVersion++;
}

void Released(const NEvt&) {
    SummonedBy = 0;
    ChatVersion++;
}

// The session -------------------------------------------------------------------------------------------

void LogInAgain(const NEvt&) {
    SetToken("");
    Me = nullptr;
    StopWs();
    Login();
}

// A poll that is under way may have asked before the item was there, and what came while the line was down
// was never told.
void LookForItems() { Schedule::PollInboxWithin(3); }

struct Rule {
    std::string_view type;
    void (*act)(const NEvt&);  // none: the features that listen do it all
    bool changed;              // pages that show what the server tells are built anew
    bool confirm = false;      // may cost the player his progress
};
// What has no row is for those who listen (Net::On): it builds no page anew.
const Rule rules[] = {
    {"_up", [](const NEvt&) { DoubtChats(), LookForItems(); }, true},
    {"_down", nullptr, true},
    {"_unheard", [](const NEvt&) { DoubtChats(); }, false},
    {"chat", Chat, false},
    {"chatdel", ChatDeleted, true},
    {"chatedit", ChatEdited, true},
    {"inbox", [](const NEvt&) { LiveVersion++, Schedule::PollInbox(), LookForItems(); }, true},
    {"notify", Told, true},
    {"club", nullptr, true},
    {"estate", nullptr, true},
    {"offer", [](const NEvt& e) { Notify(e), ChatVersion++, DialogVersion++; }, true},
    {"race", Invited, true},
    {"racejoin", NotifyUnlessOpen, true},
    {"raceend", NotifyUnlessOpen, true},
    {"raceleave", [](const NEvt&) { LiveVersion++; }, false},
    {"pauction", [](const NEvt&) { LiveVersion++; }, true},
    {"racestart",
     [](const NEvt& e) {
         LiveVersion++;
         if (Playing() && Screen::CurrentApp() != AppId::Race) Game::Notify(AppId::Race, e.title, e.text);
     },
     false},
    {"pauctionbid", [](const NEvt&) { LiveVersion++; }, false},
    {"summon", Summoned, false, true},
    {"release", Released, false},
    {"relogin", LogInAgain, false},
    {"version", [](const NEvt&) { CheckVersion(); }, false},
    {"restore", nullptr, false, true},
    {"deleted", [](const NEvt&) { WipeDeleted(); }, false, true},
};

void Act(const NEvt& e, const Rule* rule) {
    if (rule && rule->act) rule->act(e);
    if (auto found = listeners.find(e.type); found != listeners.end())
        for (auto& listener : std::vector(found->second))
            Engine::Log::Guard("live event", [&] { listener(e); });
    const bool emptyChat = e.type == "chat" && (!e.msg || e.msg->channel.empty());
    if ((rule && rule->changed) || emptyChat) Changed();
}

// What anybody on the way could have written is believed only when the server itself says what fits it: that
// the account is gone, or that the administration holds the player. Whether it has given back another copy
// shows soon, when this phone sends its own.
void ActIfConfirmed(const NEvt& e, const Rule* rule) {
    if (e.type == "restore") return CloudSave::Soon();
    Get<NMeRes>("/api/me", [e, rule](auto reply) {
        const bool fits =
            e.type == "deleted" ? reply->error == NMeRes::Deleted : reply->ok && reply->summonedBy > 0;
        if (reply->proven && fits) Act(e, rule);
    });
}

}  // namespace

void On(const std::string& type, std::function<void(const NEvt&)> listener) {
    listeners[type].push_back(std::move(listener));
}

void Handle(const NEvt& e, bool doubtful) {
    auto rule = std::ranges::find(rules, e.type, &Rule::type);
    const Rule* known = rule == std::end(rules) ? nullptr : rule;
    if (known && known->confirm && doubtful)
        ActIfConfirmed(e, known);
    else
        Act(e, known);
}

std::shared_ptr<NMsg> MessageOfNote(AppId app, const std::string& title, const std::string& text) {
    const auto note = std::ranges::find_if(Game::S->notes, [&](auto& one) {
        return one->app == int32_t(app) && one->title == title && one->text == text;
    });
    if (note == Game::S->notes.end() || (*note)->messages.empty()) return nullptr;
    const auto& [channel, id] = (*note)->messages.back();
    const auto known = CachedChat(channel);
    if (!known) return nullptr;
    const auto message = std::ranges::find(*known, id, [](auto& m) { return m->id; });
    return message == known->end() ? nullptr : *message;
}

void ForgetNote(int64_t message) {
    if (!Game::S) return;
    std::erase_if(Game::S->notes, [=](auto& note) {
        return std::erase_if(note->messages, [=](auto& told) { return told.id == message; }) &&
               note->messages.empty();
    });
}

AppId ParseApp(const std::string& name) {
    if (name == "Stocks") return AppId::Biz;
    for (int32_t i = 0; i < AppCount; i++)
        if (AppName(AppId(i)) == name) return AppId(i);
    return AppId::Chat;
}

void WipeDeleted() {
    ForgetAccount();
    Screen::CloseChat();
    Art::ForgetCustomWall();
    Game::PutAside("deleted");
    Screen::Restart();
    Screen::Alert("Профиль удалён", "Ваш профиль удалён администрацией игры. Вы можете начать заново.",
                  {{"Понятно", {}, Btn::Primary}});
}

}  // namespace Net
