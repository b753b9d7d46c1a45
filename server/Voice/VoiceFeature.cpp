// Voices: calls, the talk in the cell, and voice messages.
#include "Net/Wire/WireCalls.h"
#include "server/Chat/Chat.h"
#include "server/Features.h"
#include "server/Voice/Switchboard.h"

namespace Server {

void AddVoiceMessageRoutes(Routes& routes);
namespace Voice {
void AddCallRoutes(Routes& routes);
void AddGroupCallRoutes(Routes& routes);
}  // namespace Voice

namespace {

using namespace Voice;

constexpr int64_t GoneAfter = 30;  // seconds without a sign of a phone that talks
constexpr int MostFrames = 100;    // in a second; a phone that hung for a moment sends its own at once
constexpr size_t FrameHead = 3, IdBytes = 4;

void Tables(Database& db) {
    db.Script(R"(
        CREATE TABLE IF NOT EXISTS voices(
            id INTEGER PRIMARY KEY AUTOINCREMENT, message INTEGER REFERENCES messages ON DELETE CASCADE,
            data BLOB NOT NULL);
        CREATE INDEX IF NOT EXISTS voices_message ON voices(message);
        CREATE TABLE IF NOT EXISTS calls(id INTEGER PRIMARY KEY AUTOINCREMENT);  -- only for their numbers
    )");
    GoOnAbove(db, "voices");
}

// Forwarded as it came, with the speaker's id. Only those hear it who talk with him; whatever else comes in
// is dropped.
void PassOn(GameServer& server, int64_t speaker, std::string_view frame) {
    if (frame.size() <= FrameHead || frame.size() > FrameHead + LongestVoicePacket ||
        frame[0] != VoiceFrameMark)
        return;
    if (!server.limits.Take("voice " + std::to_string(speaker), MostFrames, 1,
                            static_cast<double>(server.NowMs()) / 1000))
        return;
    const auto hearers = server.Kept<Switchboard>().Hearers(speaker);
    if (hearers.empty()) return;
    std::string message(1, VoiceFrameMark);
    for (size_t i = 0; i < IdBytes; i++) message += static_cast<char>(speaker >> (8 * i));
    message += frame.substr(1);
    const auto shared = std::make_shared<const std::string>(std::move(message));
    for (int64_t player : hearers) server.PushVoice(player, shared);
}

void Hears(GameServer& server, int64_t player, std::string_view message, bool binary) {
    auto& board = server.Kept<Switchboard>();
    if (auto talk = board.With(player)) talk->Find(player)->seen = server.NowMs() / 1000;
    if (binary) return PassOn(server, player, message);
    if (message == "jail:1" || message == "jail:0") board.ListenToCell(player, message == "jail:1");
}

// His phone was away when it should have begun to ring.
void Comes(Call& call, int64_t player) {
    auto talk = Board(call).With(player);
    if (auto guest = talk ? talk->Find(player) : nullptr; guest && !guest->joined)
        call.Push(player, guest->ring);
}

// Who sits now. A phone may ask for the cell before it has told that its player is in jail.
void WatchCell(Call& call) {
    auto& cell = Board(call).cell;
    std::erase_if(cell, [&](auto& entry) { return !call.server.VoiceLine(entry.first); });
    for (auto& [player, sits] : cell) sits = Jailed(call, player);
}

// A phone that talks says something every two seconds, and asks every ten. Its connection tells nothing: a
// dead one looks alive for long.
std::string WhyOut(const Call& call, const Guest& guest) {
    if (!guest.joined) return call.now - guest.since >= RingsFor ? "Нет ответа" : "";
    return call.now - guest.seen > GoneAfter ? "Связь прервалась" : "";
}

void WatchCalls(Call& call) {
    for (int64_t id : Board(call).Ids()) {
        const auto talk = Board(call).Find(id);
        if (!talk) continue;
        for (auto guest : std::vector(talk->guests)) {
            auto now = Board(call).Find(id);  // the one before may have ended it
            auto place = now ? now->Find(guest.player) : nullptr;
            if (!place) continue;
            if (const auto why = WhyOut(call, *place); !why.empty()) Part(call, *now, guest.player, why);
        }
    }
}

void Leave(Call& call, int64_t player) {
    if (auto talk = Board(call).With(player)) Part(call, *talk, player);
}

void BreakOff(Call& call, int64_t player) {
    if (auto talk = Board(call).With(player)) Part(call, *talk, player, "Связь прервалась");
}

}  // namespace

Feature VoiceFeature() {
    // Whoever is no longer in a group hears no more of what is said there.
    Chat::Left = [](Call& call, const std::string& channel, int64_t player) {
        auto talk = Board(call).With(player);
        if (talk && talk->group && channel == "grp:" + std::to_string(talk->group))
            Part(call, *talk, player, "Вы больше не в этой группе");
    };
    return {
        .tables = Tables,
        .routes = {AddVoiceMessageRoutes, AddCallRoutes, AddGroupCallRoutes},
        .eachSecond = {WatchCell, WatchCalls},
        .leaves = {Leave},
        .comes = {Comes},
        .sentAway = {BreakOff},
        .hears = Hears,
    };
}

}  // namespace Server
