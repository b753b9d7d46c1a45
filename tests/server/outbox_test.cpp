// Two players write to each other over bad lines while their phones and the server die at any moment. In the
// end every message that was said is there, once.
#include "UI/Chat/Outbox.h"

#include <fstream>
#include <map>

#include "Engine/Clock.h"
#include "Engine/Crypto.h"
#include "Game/Player/Registration.h"
#include "UI/Chat/TgChat.h"
#include "mortals.h"
#include "soon.h"

using namespace Engine;

namespace {

// Kills a server and two writers at random while the lines between them are faulty, then compares
// what the phones noted with what the server stored. Each writer queues random texts and notes
// them in a file in its phone's folder, which outlives its death and tells the next writer how
// many are left. At the end the lines are healed and both writers run until their outboxes are
// empty, so a text that is still absent is lost for good.
constexpr int ToSay = 16;

int Post(const Words& words) {
    return Serve(words, [](auto&) {});
}
const bool postKnown = Actors::Add("post", Post);

// What a phone has taken from its player, a line each. From then on it must arrive.
std::vector<std::string> Taken(const std::string& phone) {
    auto lines = Strings::Split(Files::Read(phone + "/taken").value_or(""), "\n");
    // Drops what follows the last newline: nothing, or half a line if the phone died while
    // writing.
    lines.pop_back();
    return lines;
}

int Writer(const Words& words) {
    if (!SwitchOn(words, [] { Game::Register("Орлова", "Анна", "", 0, 0, ""); })) return 1;
    std::ofstream taken(words[0] + "/taken", std::ios::app);
    // Counted from the file, so a phone that died after 5 texts says 11 more.
    auto left = ToSay - static_cast<int>(Taken(words[0]).size());
    while (left > 0 || !TgChat::Outbox().items.empty()) {
        if (!Alive()) return SwitchOff(false);
        Live();
        TgChat::PumpOutbox();
        for (auto& m : std::vector(TgChat::Outbox().items))  // the player tries again whatever failed
            if (m.state == TgChat::OutMsg::Failed) TgChat::Retry(m.lid);
        if (!Net::Me || left <= 0 || TgChat::Outbox().items.size() > 3) continue;
        const auto text = Crypto::Guid();
        // Queued first, noted second. The other way round, a death in between would leave a note
        // of a text that the outbox never had, and the test would blame the server. endl flushes,
        // so the note survives a kill.
        TgChat::Queue("global", text);
        taken << text << std::endl;
        left--;
    }
    return SwitchOff(true);
}
const bool writerKnown = Actors::Add("writer", Writer);

class OutboxOfMortals : public Mortals {
  protected:
    OutboxOfMortals() : Mortals("post", "writer") {}
};

}  // namespace

TEST_F(OutboxOfMortals, EveryMessageArrivesOnce) {
    const Words names{"anna", "boris"};
    std::vector<std::unique_ptr<FaultProxy>> lines;
    std::vector<ActorPtr> writers;
    for (auto& name : names) {
        lines.push_back(std::make_unique<FaultProxy>(port));
        writers.push_back(TakePhone(name, *lines.back(), {}));
    }
    Server::Database data(serverFolder + "/server.db");
    // The deaths begin only when a message of both writers is stored, so both are registered by
    // then.
    ASSERT_TRUE(
        Soon([&] { return data.Find("SELECT count(DISTINCT sender) FROM messages").Number(0) == 2; }));
    for (auto& line : lines) line->faults = 20;
    Random chance(7);
    for (int deaths = 0; deaths < 16; deaths++) {
        usleep(useconds_t(50'000 + chance.Next(600'000)));
        const auto victim = size_t(chance.Next(3));
        if (victim == 2) {
            server->Kill();
            server = OpenServer();
        } else if (writers[victim]->Kill()) {
            writers[victim] = TakePhone(names[victim], *lines[victim], {});
        }
    }
    for (auto& line : lines) line->faults = 0;
    for (size_t i = 0; i < names.size(); i++) {
        writers[i] = nullptr;
        EXPECT_EQ(TakePhone(names[i], *lines[i], {})->Wait(), 0) << Complaints();
    }

    // Proves that the lines were really bad; otherwise the test would pass without testing them.
    EXPECT_GT(lines[0]->done + lines[1]->done, 5);

    std::map<std::string, int> arrived;
    // A second row with the same text raises its count to 2 and fails here. A lost text fails
    // below, where the map gives 0 for it.
    for (auto row = data.Find("SELECT body FROM messages WHERE channel = 'global' AND sender > 0"); row;
         row.Next())
        EXPECT_EQ(++arrived[Json::Read<NMsg>(row.Text(0))->text], 1);
    for (auto& name : names) {
        auto taken = Taken(folder + "/" + name);
        EXPECT_GE(taken.size(), size_t(ToSay));
        for (auto& text : taken) EXPECT_EQ(arrived[text], 1);
    }
}
