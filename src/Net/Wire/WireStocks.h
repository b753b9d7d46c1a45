// What is exchanged with the game server about the stock exchange. Field names and order are the wire format;
// times are Unix seconds of the server, money is whole roubles. `divPct` and the `pct` of a request are
// fractions (0.2), all other percentages are percent (20).
#pragma once
#include <memory>

#include "Net/Link/Net.h"

// An offer in the order book
struct NStockOrder {
    int64_t id = 0;
    int64_t seller = 0;
    int64_t qty = 0;    // still offered
    int64_t price = 0;  // of one share
    int64_t time = 0;
    std::string nick;  // of the seller
    FIELDS(id, seller, qty, price, time, nick)
};
struct NStockTrade {
    int64_t time = 0;
    int64_t price = 0;
    int64_t qty = 0;
    FIELDS(time, price, qty)
};
struct NHolder {
    int64_t player = 0;
    int64_t qty = 0;
    std::string nick;
    float pct = 0;
    bool board = false;  // sits on the board
    FIELDS(player, qty, nick, pct, board)
};

// What the board decides
struct NProposal {
    enum Status : int32_t { Voting, Accepted, Rejected };

    int64_t id = 0;
    int64_t created = 0;
    int64_t ends = 0;
    int64_t qty = 0;   // of an emission
    float pct = 0;     // of a dividend policy
    std::string kind;  // "emit" or "policy"
    std::string text;
    int32_t status = Voting;
    std::vector<int64_t> yes, no;  // players
    FIELDS(id, created, ends, qty, pct, kind, text, status, yes, no)
};

// A listed company, as the player sees it who asks. A quote is one too: `price` for a share, `shares` that
// are paid for, `cap` in all.
struct NCompany {
    int64_t id = 0;
    int64_t owner = 0;    // who manages it
    int64_t founder = 0;  // who has listed it, and whose business it is; 0 = gone
    int64_t shares = 0;
    int64_t price = 0;  // of one share, in the last trade
    int64_t open = 0;   // the same a day ago
    int64_t created = 0;
    int64_t dividends = 0;  // paid so far
    int64_t cap = 0;        // all shares at the present price
    int64_t mine = 0;
    int64_t minePending = 0;  // of `mine`: offered for sale
    int64_t floatQty = 0;     // offered by all
    int64_t bestAsk = 0;
    int64_t fair = 0;  // what one share should cost
    int64_t incomeHour = 0;
    int64_t seen = 0;  // when he whose business it is was last in the game; 0 = now
    int64_t divToday = 0;
    int64_t myDivPending = 0;  // credited and not yet paid out
    int64_t retired = 0;       // by buy-backs
    int64_t issued = 0;        // by emissions
    int64_t liquidation = 0;
    float divPct = 0;
    float minePct = 0;
    float pe = 0;  // days of income that the price stands for
    float ownerPct = 0;
    int32_t logoVer = 0;  // 0 = no logo
    bool board = false;   // there is one
    bool onBoard = false;
    int64_t advertAt = 0;  // from when on its next advert may appear
    std::string founderNick, ownerNick;
    std::string name, ticker;
    std::string color;
    int32_t holdersCount = 0;
    std::vector<NProposal> proposals;
    std::vector<NStockOrder> asks;    // the cheapest first
    std::vector<NStockTrade> trades;  // the oldest first
    std::vector<NStockOrder> myOrders;
    std::vector<NHolder> top;
    FIELDS(id, owner, founder, shares, price, open, created, dividends, cap, mine, minePending, floatQty,
           bestAsk, fair, incomeHour, divToday, myDivPending, retired, issued, liquidation, divPct, minePct,
           pe, ownerPct, logoVer, board, onBoard, founderNick, ownerNick, name, ticker, color, holdersCount,
           proposals, asks, trades, myOrders, top, advertAt, seen)
};

struct NStocksRes : NRes {
    std::vector<NCompany> list;
    std::shared_ptr<NCompany> company;
    int64_t now = 0;  // stays 0: an answer that tells nothing new is the same answer
    FIELDS_OF(NRes, list, company, now)
};

// Listing a company, and renaming it
struct NIpoReq {
    std::string name, ticker, color;
    int64_t shares = 0;
    int64_t price = 0;
    int64_t sell = 0;  // of them offered at once
    int32_t bizForm = 0;
    FIELDS(name, ticker, color, shares, price, sell, bizForm)
};

// All other actions; each sets what it needs.
struct NStockReq {
    int64_t order = 0;
    int64_t qty = 0;
    int64_t price = 0;
    int64_t perShare = 0;
    int64_t amount = 0;  // paid for the action
    int64_t proposal = 0;
    float pct = 0;
    bool yes = false;
    FIELDS(order, qty, price, perShare, amount, proposal, pct, yes)
};

struct NBumpReq {
    std::string text;  // on the company's advert
    FIELDS(text)
};
