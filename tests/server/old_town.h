// An old town: a server's data after years with many players. What a request costs must not grow with it.
#pragma once
#include "server/Works/Works.h"

// Fills a server's database with made-up rows in bulk, straight through SQL. FillOldTown lays down
// accounts numbered from 1000001 and what hangs on them: saves, deals, businesses, brands, races,
// logs and messages. FillTalks and FillStaffDesk draw their rows from those tables by SELECT, so
// they have to run after it. The rows are computed from a counter or from ids with remainders, not
// by chance, so the data keeps its shape from run to run. Each function works in one transaction,
// which it commits at its end.
inline constexpr int OldPlayers = 5'000, OldListings = 10'000, OldBusinesses = 2'000, OldBrands = 200,
                     OldRaces = 200;

inline void FillOldTown(Server::Database& db, int64_t now) {
    // One transaction for the whole fill spares SQLite a wait for the disk after each statement.
    Server::Transaction all(db);
    // The filler stands inside the string "defects", so the car stays valid JSON of about 3 KB,
    // while a save takes 20 KB.
    const std::string copy(20'000, 'x'),
        car = R"({"id":1,"year":2012,"cond":60,"mileage":50000,"model":7,"defects":")" +
              std::string(2'900, 'x') + "\"}";
    // Prefixes the statement with a table n holding i = 1 to count. It binds count as ?1, now as
    // ?2 and the further values from ?3 on, so the SQL must number its parameters that way.
    auto fill = [&](int64_t count, std::string_view sql, const auto&... more) {
        db.Run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?1) " +
                   std::string(sql),
               count, now, more...);
    };
    // netWorth is scattered but without duplicates, because 1000003 is prime and larger than the
    // number of players: i = 1 gives 7919, i = 127 gives 1005713 - 1000003 = 5710.
    fill(OldPlayers,
         "INSERT INTO accounts(id, device, first, last, search, created, seen, level, netWorth, region, hw) "
         "SELECT i + 1000000, 'device ' || i, 'Игрок', i, 'игрок ' || i, 0, ?2 - i * 60, i % 300, "
         "i * 7919 % 1000003, i % 80, 'hw ' || i FROM n");
    // 5,000 copies of 20,000 bytes make 100 MB here, and as much again in old_saves.
    fill(OldPlayers, "INSERT INTO saves(account, at, level, data) SELECT i + 1000000, ?2, 5, ?3 FROM n",
         copy);
    fill(OldPlayers, "INSERT INTO old_saves(account, at, level, data) SELECT i + 1000000, ?2, 5, ?3 FROM n",
         copy);
    // i % 5000 runs from 0 to 4999, so the sellers are exactly the accounts above, with two
    // listings each.
    fill(OldListings,
         "INSERT INTO deals(kind, seller, buyer, price, fee, created, region, model, year, color, mileage, "
         "pts, cond, title, plate, car, text, cm) SELECT 0, 1000001 + i % 5000, 0, 100000 + i * 7919 % "
         "1000003, 0, ?2 - i, i % 80, i % 100, 2000 + i % 20, i % 10, i, 0, i % 100, 'Lada ' || i, '', ?3, "
         "'Продаю', '' FROM n",
         car);
    // Must come before the sold deals are added, or they would get looks too. The remainder
    // spreads the looks over two minutes.
    db.Run("INSERT INTO listing_looks(listing, next) SELECT id, ? + id % 120 FROM deals", now);
    // What was sold long ago, on the marketplace and in the live auction
    fill(2 * OldListings,
         "INSERT INTO deals(kind, status, seller, buyer, price, fee, created, closed, region, model, year, "
         "color, mileage, pts, cond, title, plate, car, text, cm) SELECT i % 2 * 2, 2, 1000001 + i % 5000, "
         "1000001 + i % 4999, 100000, 0, 0, ?2 - 100000 - i, 0, 7, 2012, 0, i, 0, 60, 'Lada', '', '', '', '' "
         "FROM n");
    db.Run(
        "INSERT INTO offers(listing, buyer, price, time, status) SELECT id, buyer, price, 0, 2 FROM deals "
        "WHERE status = 2");
    db.Run(
        "INSERT INTO reviews(author, player, listing, stars, text, time) SELECT buyer, seller, id, 5, '', 0 "
        "FROM deals WHERE status = 2");
    // The body is written by the server's own Json from a real Firm, so it has the form the server
    // reads.
    const auto& type = Server::WorkTypes().at(1);
    const Server::Firm firm{.type = type.id, .name = type.hint, .salaries = {4000, 5000, 6000}};
    fill(OldBusinesses,
         "INSERT INTO works(owner, type, day, busy, accountantAt, body) SELECT i + 1000000, ?3, ?4, i % 300, "
         "?2 * 2, ?5 FROM n",
         firm.type, Server::MoscowDay(now), Engine::Json::Write(firm));
    fill(OldBrands,
         "INSERT INTO brands(owner, created, name, folded, company, color, motto, served) SELECT i + "
         "1000000, 0, 'Марка ' || i, 'марка ' || i, '', '#E8C766', '', ?2 - 100 FROM n");
    // Gives each brand the base models 0 to 59 once: i = 200 is brand 200 with model 0, i = 201 is
    // brand 1 with model 1. This counts on brand ids that start at 1.
    fill(60 * OldBrands,
         "INSERT INTO brand_models(brand, created, baseModel, name, body, cls, engine, quality, run, cost, "
         "price, value, colors, onSale, stock) SELECT (i - 1) % ?3 + 1, ?2, (i - 1) / ?3, 'Lada', 0, 0, 0, "
         "0, 1000000, 880000, 950000 + i % 50 * 1000, 1000000, '1', 1, 1000000 FROM n",
         OldBrands);
    fill(OldRaces,
         "INSERT INTO races(host, bet, track, seats, title, created, due) "
         "SELECT i + 1000000, 100000, i % 6, 8, '', ?2, ?2 + 3600 FROM n");
    // Eight racers in a row share a race, i = 1 to 8 the first and i = 9 the second, so all seats
    // are taken. The condition ?2 is there to use the now that fill binds; being nonzero, it keeps
    // all rows.
    fill(8 * OldRaces,
         "INSERT INTO racers(race, player, car, cm, model, color, hp, accel, top, handling) "
         "SELECT (i - 1) / 8 + 1, i + 1000000, 'Lada', '', 5, 1, 100, 9, 180, 50 FROM n WHERE ?2");
    // Most of these are to be forgotten.
    fill(50'000,
         "INSERT INTO journal(account, time, amount, text) SELECT i % 5000 + 1000001, ?2 - i * 1000, 5, "
         "'Строка' FROM n");
    // op begins at 10 and so keeps clear of 1 to 3, which FillStaffDesk writes for the same
    // accounts.
    fill(50'000,
         "INSERT INTO ledger(account, op, title, amount, time) SELECT i % 5000 + 1000001, i + 9, 'Такси', 5, "
         "?2 - i * 1000 FROM n");
    fill(20'000,
         "INSERT INTO inbox(owner, time, amount, refId, kind, title, payload, claimed) SELECT i % 5000 + "
         "1000001, ?2, 5, 0, 'car', 'Lada', ?3, 1 FROM n",
         car);
    fill(100'000,
         "INSERT INTO messages(channel, sender, time, lid, body) SELECT 'global', 0, ?2, '', '{}' FROM n");
    // Has to precede the private letters: max(id) is still the last message of the global channel.
    db.Run("INSERT INTO chat_photos(message, data) SELECT max(id), '' FROM messages");
    // The last letter that each of two has written stays for ever.
    fill(
        60'000,
        "INSERT INTO messages(channel, sender, time, lid, body) SELECT 'dm:' || i || ':' || (i + 1), i, ?2 / 2, "
        "'', '{}' FROM n");
    all.Commit();
}

// Whoever deals in cars has talked to many, and has blocked some.
inline void FillTalks(Server::Database& db, int64_t player) {
    Server::Transaction all(db);
    // Starting above 1000001 leaves out the account that writes to the player below.
    db.Run("INSERT INTO social SELECT ?, id, 1 FROM accounts WHERE id > 1000001 LIMIT 100", player);
    db.Run("INSERT INTO members(channel, player) SELECT 'deal:' || id || ':' || ?1, ?1 FROM deals LIMIT 1500",
           player);
    // Reads back the memberships just inserted, so each of his channels gets a message.
    db.Run(
        "INSERT INTO messages(channel, sender, time, lid, body) SELECT channel, 1000001, 0, '', '{}' FROM "
        "members WHERE player = ?",
        player);
    all.Commit();
}

// What the staff has to do there. All players sit in jail, are VIP, and were charged what they should not
// have been.
inline void FillStaffDesk(Server::Database& db, int64_t now) {
    Server::Transaction all(db);
    db.Run("UPDATE accounts SET jailUntil = ?1 + 90000, vipUntil = ?1 + 90000, played = id % 10007", now);
    db.Run(
        "INSERT INTO ledger(account, op, title, amount, time) SELECT id, 1, 'ReruDuvo: BMW', -5000000000, ? "
        "FROM accounts",
        now - 200);
    db.Run(
        "INSERT INTO ledger(account, op, title, amount, time) SELECT id, 2, 'Корректировка баланса по данным "
        "сервера', -700, ? FROM accounts",
        now - 100);
    db.Run(
        "INSERT INTO ledger(account, op, title, amount, time) SELECT id, 3, 'Транспортный налог', -900, ? "
        "FROM accounts",
        now - 100);
    db.Run("INSERT INTO play_days(player, day, seconds) SELECT id, ?, 900 FROM accounts",
           Server::MoscowDay(now));
    // The remainder by 6 decides the rest: 0 to 2 are public, and 3 has a target, here the player
    // himself.
    db.Run(
        "INSERT INTO tickets(player, created, updated, waits, category, isPublic, target, title) SELECT id, "
        "?1 - id % 9973, ?1 - id % 7919, ?1 - id % 9973, id % 6, id % 6 < 3, iif(id % 6 = 3, id, 0), "
        "'Не открывается карта' FROM accounts",
        now);
    db.Run(
        "INSERT INTO requests(id, player, time, kind, text) SELECT id, player, created, '', title FROM "
        "tickets");
    db.Run(
        "INSERT INTO staff_journal(time, staff, whom, action, kind, text, amount) SELECT ?, id % 50, id, "
        "'mute', 'Наказания', 'Мут', 0 FROM accounts",
        now);
    // Four rounds per account, 1,000 seconds apart. Integer division sends seven neighbours' money
    // to one receiver: 1000008 / 7 * 7 is 1000006. Multiples of 7 pay themselves and are left out
    // of given below.
    db.Run(
        "INSERT INTO transfers(sender, receiver, amount, time, fromName, fromPhone, toName, toPhone, "
        "comment, kind) SELECT a.id, a.id / 7 * 7, 900000, ? - a.id % 900 - round.value, 'Игрок', '', "
        "'Игрок', '', 'Спасибо', '' FROM accounts a, json_each('[0, 1000, 2000, 3000]') round",
        now);
    // Without a condition this rewrites the messages of FillOldTown and FillTalks too, so a test
    // that needs the deal channels must fill the talks afterwards.
    db.Run(
        "UPDATE messages SET sender = 1000000 + id % 5000, channel = iif(id % 2, 'global', 'dm:' || id % "
        "900)");
    db.Run(
        "INSERT INTO given(time, giver, taker, worth, looked) SELECT time, sender, receiver, 900000, 1 FROM "
        "transfers WHERE sender != receiver");
    // json_each yields a row per kind, so each account gets three.
    db.Run(
        "INSERT INTO phones_used(player, kind, id, first, last) SELECT a.id, kind.value, kind.value || a.id "
        "% 1700, ?1 - 9000, ?1 FROM accounts a, json_each('[\"phone\", \"drm\", \"address\"]') kind",
        now);
    all.Commit();
}
