// Two players write to each other over bad lines while their phones and the server die at any moment. In the
// end every message that was said is there, once, and says what its author wrote.
#include "UI/Chat/Outbox.h"

#include <algorithm>
#include <map>

#include "Engine/Clock.h"
#include "Game/Registration.h"
#include "UI/Chat/TgChat.h"
#include "mortals.h"

using namespace Engine;

namespace {

constexpr int ToSay = 16;

int Post(const Words& words) {
    return Serve(words, [](auto&) {});
}
const bool postKnown = Actors::Add("post", Post);

// Words: the name that the player signs with. What he has said is noted in the same step as the outbox is
// saved, so a phone that comes back knows where it stopped.
int Writer(const Words& words) {
    if (!SwitchOn(words, [&] { Game::Register(words[3], "Анна", "", 0, 0, ""); })) return 1;
    auto said = [] { return Prefs::Number("said"); };
    const float started = Clock::Real();
    while (said() < ToSay || !TgChat::Outbox().items.empty()) {
        if (Clock::Real() - started > 10000) return SwitchOff(false);
        Live();
        TgChat::PumpOutbox();
        for (auto& m : std::vector(TgChat::Outbox().items))  // the player tries again whatever failed
            if (m.state == TgChat::OutMsg::Failed) TgChat::Retry(m.lid);
        if (!Net::Me || said() >= ToSay || TgChat::Outbox().items.size() > 3) continue;
        const int number = said() + 1;
        Prefs::Set("said", number);
        TgChat::Queue("global", words[3] + " " + std::to_string(number));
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
    const Words names{"Первый", "Второй"};
    std::vector<std::unique_ptr<FaultProxy>> lines;
    std::vector<ActorPtr> writers;
    for (auto& name : names) {
        lines.push_back(std::make_unique<FaultProxy>(port));
        writers.push_back(TakePhone(name, *lines.back(), {name}));
    }
    Server::Database data(serverFolder + "/server.db");
    while (data.Find("SELECT count(DISTINCT sender) FROM messages").Number(0) < 2) usleep(10'000);
    for (auto& line : lines) line->faults = 20;
    Random chance(7);
    for (int deaths = 0; deaths < 16; deaths++) {
        usleep(useconds_t(50'000 + chance.Next(600'000)));
        const auto victim = size_t(chance.Next(3));
        if (victim == 2) {
            server->Kill();
            server = OpenServer();
        } else if (writers[victim]->Kill()) {
            writers[victim] = TakePhone(names[victim], *lines[victim], {names[victim]});
        }
    }
    for (auto& line : lines) line->faults = 0;
    for (size_t i = 0; i < names.size(); i++) {
        writers[i] = nullptr;
        EXPECT_EQ(TakePhone(names[i], *lines[i], {names[i]})->Wait(), 0) << Complaints();
    }

    EXPECT_GT(lines[0]->done + lines[1]->done, 5);

    std::map<std::string, int> arrived;
    for (auto row = data.Find("SELECT body FROM messages WHERE channel = 'global' AND sender > 0"); row;
         row.Next())
        arrived[Json::Read<NMsg>(row.Text(0))->text]++;
    for (auto& name : names)
        for (int i = 1; i <= ToSay; i++)
            EXPECT_EQ(arrived[name + " " + std::to_string(i)], 1) << name << " " << i;
    EXPECT_EQ(arrived.size(), names.size() * ToSay);
}
