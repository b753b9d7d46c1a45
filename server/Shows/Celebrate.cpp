/*
 * Tells the common chat of a player's luck, with the message built from his card. What a phone
 * claims about a container is first compared with the inbox, where the containers he has claimed
 * are kept with their price and contents. CelebrateBox wants a container that fits and was not
 * celebrated before, then marks it; TellOfBox takes a line of the journal and tells the town if
 * one of his latest containers could hold the car named there.
 */
#include "server/Shows/Celebrate.h"

#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Boxes.h"
#include "server/Chat/Chat.h"
#include "server/Chat/News.h"
#include "server/Features.h"
#include "server/Players/Players.h"

namespace Server {
namespace {

void Tables(Database& db) {
    db.Script("CREATE TABLE IF NOT EXISTS celebrated(item INTEGER PRIMARY KEY)");  // deliveries, each once
}

// The container that this player has bought for that price, opened and not shown to anybody yet
struct Opened {
    int64_t item = 0;
    CargoBox box;
};
// The newest that fits is taken: of two alike at the same price, the older one stays free for
// another celebration. VIP counts as it is now, not as it was at the purchase. It never returns
// without a container, but throws Refuse.
Opened Find(Call& call, const NCelebrateReq& win) {
    const bool vip = Card(call, call.me).vipUntil > call.now;
    for (auto row =
             call.db.Find("SELECT id, payload FROM inbox WHERE owner = ? AND kind = 'box' AND claimed > 0 "
                          "AND amount = ? AND id NOT IN (SELECT item FROM celebrated) ORDER BY id DESC",
                          call.me, win.paid);
         row; row.Next()) {
        // A payload that can't be read is passed over, and the search goes on.
        const auto box = Engine::Json::Read<CargoBox>(row.Text(1));
        if (box && box->year == win.year && Game::MayHold(*box, win.model, vip)) return {row.Number(0), *box};
    }
    throw Refuse("Такого контейнера не было");
}

// Fireworks on all phones: nothing of it is taken from the phone that asks.
void CelebrateBox(Call& call, const NCelebrateReq& win, NRes&) {
    if (win.kind != "box" || win.paid < 1) throw Refuse("Такого не празднуют");
    const auto opened = Find(call, win);
    const int64_t worth = Game::GoodPrice(win.model, win.year, Card(call, call.me).region);
    // The car must be worth at least BoxRoi times the price, reckoned for the player's region.
    if (worth / Game::BoxRoi < win.paid) throw Refuse("Выигрыш слишком мал");
    // Marked after the last check, so a refused request doesn't use up the container.
    call.db.Run("INSERT INTO celebrated VALUES(?)", opened.item);
    Celebrate(call, call.me, "box", "Внутри — " + Fmt::Short(worth) + ", а цена была " + Fmt::Short(win.paid),
              win.model, opened.box.color);
}

}  // namespace

void TellOfBox(Call& call, const std::string& line) {
    // Other lines of the journal end here, before any query.
    if (!line.starts_with("Открыл контейнер (")) return;
    const auto player = Card(call, call.me);
    for (auto row = call.db.Find(
             "SELECT payload FROM inbox WHERE owner = ? AND kind = 'box' AND claimed > 0 ORDER BY id "
             "DESC LIMIT 20",
             call.me);
         row; row.Next()) {
        const auto box = Engine::Json::Read<CargoBox>(row.Text(0));
        // The condition also tests the box, so an unreadable payload skips all models.
        for (int32_t model = 0; box && model < std::ssize(Data::Cars()); model++) {
            const auto& car = Data::Cars()[static_cast<size_t>(model)];
            // The colon and the comma enclose the whole name: a car called "Volt" isn't found in
            // ": Volt S, ". Cars without excl are no news.
            const bool told = car.excl > 0 && Engine::Strings::Contains(line, ": " + car.name + ", ");
            // The first match ends the search, so one line gives at most one message.
            if (told && Game::MayHold(*box, model, player.vipUntil > call.now))
                return Chat::TellTown(call, player.nick + " достаёт из контейнера " + car.name);
        }
    }
}

void Celebrate(Call& call, int64_t player, const std::string& fx, const std::string& caption, int32_t model,
               int32_t color) {
    const auto winner = Card(call, player);
    NMsg message;
    message.channel = "global";
    message.fx = fx;
    message.cp = winner.nick;
    message.cr = winner.id;
    message.cm = model;
    message.cc = color;
    message.cs = caption;
    message.avatar = winner.avatar;
    message.photo = winner.photo;
    // Comes last, as Action reads the message that has been filled in above.
    message.text = winner.nick + " " + Celebration::Action(message);
    Chat::Say(call, message);
}

Feature CelebrateFeature() {
    return {.tables = Tables, .routes = {[](Routes& routes) {
                                  routes.Post<NCelebrateReq, NRes>("/api/celebrate", CelebrateBox);
                              }}};
}

}  // namespace Server
