// Channels: who belongs to which, who may read and who may write.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Tables/Data.h"
#include "server/Chat/Chat.h"
#include "server/Players/Players.h"
#include "server/Staff/Staff.h"

namespace Server::Chat {
namespace {

// Tells from a channel's name, a kind and ids joined by colons, who may read it, who may write and
// whom a push reaches. Parse takes the name apart and MayRead decides on it. NeedRead turns a no
// into a refusal, and NeedWrite calls NeedRead before its own tests, which count on the ids being
// there. A private talk of two is worked out from its name, clubs and groups from rows in members,
// which Join and Leave keep.
constexpr auto NotYours = "Этот чат вам недоступен";

// "deal:41:8" is "deal" with {41, 8}. A number written in another way, "041", is none: each channel has one
// name.
struct Name {
    std::string kind;
    std::vector<int64_t> ids;
};
Name Parse(const std::string& channel) {
    auto parts = Engine::Strings::Split(channel, ":");
    Name name{parts[0], {}};
    for (size_t i = 1; i < parts.size(); i++) {
        const auto id = Engine::Strings::ToInt(parts[i]).value_or(-1);
        // A bad part becomes -1 but keeps its place, so the number of ids still shows how many
        // parts the name had: "dm:3:x" gives {3, -1}.
        name.ids.push_back(std::to_string(id) == parts[i] ? id : -1);
    }
    return name;
}

// The smaller id stands first, so two players share one channel: "dm:3:9" passes, "dm:9:3" and
// "dm:3:3" do not. As the first is above 0, the second is too, and no -1 gets through.
bool BetweenTwo(const Name& name) {
    return name.kind == "dm" && name.ids.size() == 2 && name.ids[0] > 0 && name.ids[0] < name.ids[1];
}

// The two of a private conversation; none for another channel, or one whose name is wrong.
std::vector<int64_t> Pair(Call& call, const Name& name) {
    if (BetweenTwo(name)) return name.ids;
    if (name.kind != "deal" || name.ids.size() != 2) return {};
    // The name holds the listing and the buyer; the seller is looked up. Without a seller, or when
    // he is named as his own buyer, there is no pair, and so nobody may read.
    const int64_t seller = Chat::SellerOf(call, name.ids[0]), buyer = name.ids[1];
    return seller && buyer && seller != buyer ? std::vector{seller, buyer} : std::vector<int64_t>();
}

bool IsRegion(int64_t id) { return id >= 0 && static_cast<size_t>(id) < Data::Regions().size(); }

// Who sells a car is asked by strangers. Anybody can name a talk about a listing of his own, or an old one.
bool AsksSeller(Call& call, const std::string& channel, int64_t to) {
    const Name name = Parse(channel);
    return name.kind == "deal" && SellerOf(call, name.ids[0]) == to && ConcernsAsker(call, name.ids[0]);
}

// A letter goes to whom it is meant for only when he lets it.
void NeedWelcome(Call& call, const std::string& channel) {
    const int64_t to = Partner(call, channel);
    auto settings = call.db.Find("SELECT contactsOnly FROM accounts WHERE id = ?", to);
    if (!settings) throw Refuse("Игрок не найден");
    // Must come before the search for known: social holds contacts and blocked players alike, so a
    // blocked one would pass there as a contact.
    NeedNotBlocked(call, to);
    auto known = call.db.Find("SELECT 1 FROM social WHERE owner = ? AND other = ?", to, call.me);
    if (known || !settings.Number(0) || AsksSeller(call, channel, to)) return;
    if (!call.db.Find("SELECT 1 FROM messages WHERE channel = ? AND sender = ?", channel, to))
        throw Refuse("Игроку могут писать только его контакты");  // whom he has written to may answer
}

}  // namespace

bool MayRead(Call& call, const std::string& channel) {
    Name name = Parse(channel);
    size_t ids = name.ids.size();
    if (channel == "global" || channel == "news") return true;
    if (name.kind == "region" && ids == 1) return IsRegion(name.ids[0]);
    if (channel == "jail")
        return IsStaff(call, call.me) ||
               call.db.Find("SELECT 1 FROM accounts WHERE id = ? AND jailUntil > ?", call.me, call.now);
    if (name.kind == "dm" || name.kind == "deal") {
        auto pair = Pair(call, name);
        return std::ranges::find(pair, call.me) != pair.end();
    }
    if (name.kind == "qel" && ids == 1) return name.ids[0] == call.me || Staff::SignedIn(call).rank > 0;
    if (name.kind == "club" || name.kind == "grp") return Member(call, channel, call.me);
    // Whatever is not listed is closed, "kept:" channels among them, even to staff.
    return false;
}

bool Hidden(Call& call, const std::string& channel) {
    return channel.starts_with("kept:") && !IsStaff(call, call.me);
}

void NeedRead(Call& call, const std::string& channel) {
    if (MayRead(call, channel)) return;
    throw Refuse(channel.starts_with("qel:") && IsStaff(call, call.me) ? Staff::NotSignedIn : NotYours);
}

void NeedWrite(Call& call, const std::string& channel) {
    // First, since it proves that a region or "qel" name has the one id read below, and that the
    // caller is one of the two before NeedWelcome asks for his partner.
    NeedRead(call, channel);
    if (!channel.starts_with("qel:")) Staff::NeedVoice(call);
    if (channel == "news") {
        if (!IsStaff(call, call.me)) throw Refuse("Сюда пишет только администрация");
        Staff::Need(call, 1);
    }
    if (Name name = Parse(channel); name.kind == "region") {
        auto own = call.db.Find("SELECT region FROM accounts WHERE id = ?", call.me).Number(0);
        if (own != name.ids[0]) throw Refuse("Писать можно только в чат своего региона");
    }
    if (channel.starts_with("qel:")) NeedPlayer(call, Parse(channel).ids[0]);
    if (channel.starts_with("dm:") || channel.starts_with("deal:")) NeedWelcome(call, channel);
}

bool Blocked(Call& call, int64_t by, int64_t whom) {
    return bool(call.db.Find("SELECT 1 FROM social WHERE owner = ? AND other = ? AND blocked", by, whom));
}

bool Blocked(Call& call, int64_t by) { return Blocked(call, by, call.me); }

void NeedNotBlocked(Call& call, int64_t by) {
    if (Blocked(call, by)) throw Refuse("Игрок ограничил сообщения от вас");
}

// 0 when the channel is not a talk of two. With the pair {3, 9}, 3 gets 9 and 9 gets 3; an
// outsider gets 3 as well, so whether the caller belongs there is a separate question.
int64_t Partner(Call& call, const std::string& channel) {
    auto pair = Pair(call, Parse(channel));
    return pair.empty() ? 0 : pair[0] == call.me ? pair[1] : pair[0];
}

std::vector<int64_t> Insiders(Call& call, const std::string& channel) {
    Name name = Parse(channel);
    return name.kind == "qel" ? name.ids : Pair(call, name);
}

std::vector<int64_t> Readers(Call& call, const std::string& channel) {
    Name name = Parse(channel);
    if (channel == "global" || channel == "news") return call.server.OnlineAccounts();
    if (name.kind == "region")
        return call.db.Numbers("SELECT id FROM accounts WHERE region = ?", name.ids[0]);
    if (channel == "jail")
        return call.db.Numbers("SELECT id FROM accounts WHERE jailUntil > ? OR role = 2", call.now);
    if (name.kind == "qel") {
        auto readers = Staff::AllSignedIn(call);
        if (std::ranges::find(readers, name.ids[0]) == readers.end()) readers.push_back(name.ids[0]);
        return readers;
    }
    // Private talks end here too, so both sides need their rows before a push: Say calls
    // OpenDialog first.
    return call.db.Numbers("SELECT player FROM members WHERE channel = ?", channel);
}

// Joining twice changes nothing: the old row stays, with its cleared mark.
void Join(Call& call, const std::string& channel, int64_t player) {
    // A player who has gone joins nothing.
    call.db.Run("INSERT OR IGNORE INTO members(channel, player) SELECT ?, id FROM accounts WHERE id = ?",
                channel, player);
}
// The cleared mark goes with the row, so one who joins again starts at 0 and what he had cleared
// is no longer held back.
void Leave(Call& call, const std::string& channel, int64_t player) {
    call.db.Run("DELETE FROM members WHERE channel = ? AND player = ?", channel, player);
    Left(call, channel, player);
}
bool Member(Call& call, const std::string& channel, int64_t player) {
    return static_cast<bool>(
        call.db.Find("SELECT 1 FROM members WHERE channel = ? AND player = ?", channel, player));
}

}  // namespace Server::Chat
