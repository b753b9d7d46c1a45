// The exchange's books: what must be true of shares and money whatever has happened.
#pragma once
#include <gtest/gtest.h>

#include "server/Database.h"

// Every share is in somebody's hands, and only what is in the order book is offered.
inline void ExpectSharesBalance(Server::Database& db) {
    EXPECT_EQ(
        db.Find("SELECT count(*) FROM companies WHERE shares != (SELECT coalesce(sum(qty), 0) FROM holdings "
                "WHERE company = id)")
            .Number(0),
        0);
    EXPECT_EQ(db.Find("SELECT count(*) FROM holdings WHERE offered != (SELECT coalesce(sum(qty), 0) FROM "
                      "share_orders o WHERE o.company = holdings.company AND seller = player)")
                  .Number(0),
              0);
}

// What players have paid and no player has received: fees, and dividends on their way
inline int64_t KeptByExchange(Server::Database& db) {
    return db
        .Find(
            "SELECT (SELECT amount FROM exchange_till) + (SELECT coalesce(sum(amount), 0) FROM "
            "dividends_due) + (SELECT coalesce(sum(parts), 0) / 1000000 FROM dividends_due) + "
            "(SELECT coalesce(sum(rest), 0) FROM companies)")
        .Number(0);
}
