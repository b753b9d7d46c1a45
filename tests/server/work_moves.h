// What players may do with businesses, by chance: for tests in which phones and the server die at any moment.
#pragma once
#include <gtest/gtest.h>

#include "Game/Money/Payments.h"
#include "Net/Trade/Works.h"
#include "server/Works/WorkTypes.h"

namespace WorkMoves {

using Works::Managing;

// Nobody waits for a minute here.
inline constexpr auto ShortShifts =
    "CREATE TRIGGER IF NOT EXISTS short_shifts AFTER INSERT ON work_shifts BEGIN "
    "UPDATE work_shifts SET ends = start WHERE id = new.id; END";

// Lines of a player's ledger for what he has paid, less what came back
inline constexpr auto Paid =
    "replace(title, 'Возврат: ', '') LIKE 'Открытие бизнеса%' OR replace(title, 'Возврат: ', '') LIKE "
    "'Прокачка бизнеса%' OR replace(title, 'Возврат: ', '') LIKE 'Запасы: %'";

inline void Act(const std::string& path, const NWorkReq& request, int64_t price = 0,
                const std::string& title = "") {
    if (Game::Pay(price, title))
        Net::PostPaid<NWorksRes>(path, request, price, "Возврат: " + title,
                                 Net::Callback<NWorksRes>(Works::Heard));
}

inline void Open() {
    constexpr int32_t shop = 2, plant = 15;
    const auto& type = Server::TypeOfWork(Game::R.Next(2) ? shop : plant);
    Act("/api/works/create", {.type = type.id, .name = "Дело"}, type.Price(), "Открытие бизнеса");
}

inline void Manage(const NWork& work) {
    const auto act = [&](const char* action, const NWorkReq& request) {
        Act(Managing(work.id, action), request);
    };
    const int32_t points = Game::R.Range(1, 1001 - work.supplies);
    const auto supply = [&] {  // pays a little too much: the plant's price moves
        Act(Managing(work.id, "supply"), {.amount = points}, work.supplyCost * points / 1000 + 5,
            "Запасы: Дело");
    };
    if (work.till > 0 && Game::R.Next(2)) return act("collect", {});
    if (work.supplies < Server::SuppliesOfShift) return supply();  // without them each shift costs money
    switch (Game::R.Next(10)) {
        case 0:
            return act("collect", {});
        case 1:
            return act("wholesale", {.amount = 50});
        case 2:
            return act("b2b", {.amount = 10});
        case 3:
            Act(Managing(work.id, "upgrade"), {}, work.upgradeCost, "Прокачка бизнеса");
            return;
        case 4:
            if (Game::R.Next(4) == 0) act("close", {});
            return;
        case 5:
            return Net::Get<NWorksRes>("/api/works/suppliers?cat=food", [id = work.id](auto reply) {
                if (!reply->suppliers.empty())
                    Act(Managing(id, "supplier"), {.salary = Game::R.Pick(reply->suppliers).id});
            });
        case 6:
            return act("salary", {.salary = Server::TypeOfWork(work.type).Least(0)});
        default:
            supply();
    }
}

inline void OwnBusiness() {
    const auto& mine = Works::Mine().mine;
    if (mine.empty()) return Open();
    Works::Ask(Works::Path(Game::R.Pick(mine).id), [](auto& reply) {
        if (reply->work) Manage(*reply->work);
    });
}

inline void AnyVacancy() {
    if (Works::OnShift()) return;
    Works::Ask("/api/works", [](auto& reply) {
        if (!reply->list.empty()) Works::StartShift(Game::R.Pick(reply->list).id, 0, 0, {});
    });
}

// Whatever came into the till of a business is there, or went where the books say.
inline void ExpectTillsBalance(Server::Database& db) {
    for (auto row = db.Find(
             "SELECT id, type, body->>'till', body->>'paid', body->>'revenue', body->>'soldToShops' + "
             "(body->>'soldToState') + (body->>'ordersWon'), (SELECT coalesce(sum(amount), 0) FROM inbox "
             "WHERE title LIKE 'Выручка: %' AND refId = works.id AND kind = 'money') FROM works");
         row; row.Next()) {
        const bool plant = Server::TypeOfWork(static_cast<int32_t>(row.Number(1))).plant;
        const int64_t earned = row.Number(plant ? 5 : 4);
        EXPECT_EQ(row.Number(2), earned - row.Number(3) - row.Number(6)) << "business " << row.Number(0);
    }
}

}  // namespace WorkMoves
