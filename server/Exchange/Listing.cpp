// How a company comes to the exchange, and what it shows of itself: its name, its logo, its adverts.
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Shares.h"
#include "Game/Fmt.h"
#include "server/Chat/Adverts.h"
#include "server/Chat/News.h"
#include "server/Exchange/Exchange.h"
#include "server/Logos.h"
#include "server/Staff/Staff.h"

namespace Server::Exchange {
namespace {

// Brings a player's business to the exchange and lets it present itself there. ListCompany checks
// the player and the terms, takes the fee, writes the company's row, gives the founder all the
// shares and puts the part for sale into the order book. Afterwards the manager may change the
// name and logo, and the founder or manager may advertise, which turns the company's current
// figures into a chat card. Names and tickers pass through ProperName and ProperTicker whether a
// player or the staff sets them.
const Logos logos{"companies", "company_logos"};

namespace Strings = Engine::Strings;
namespace Shares = Game::Shares;

constexpr int64_t MostShares = 999'999'999;  // the phones' field holds no more

// Trimming comes after the cut, so a cut that falls just behind a space leaves none at the end,
// and the least length is measured on what will really be stored.
std::string ProperName(Call& call, const std::string& typed) {
    auto name = Strings::Trim(Strings::Cut(OneLine(typed), Shares::LongestName));
    NeedOwnName(call, name);
    if (Strings::Length(name) < Shares::ShortestName) throw Refuse("Введите название компании");
    return name;
}

// No two companies have the same one; `own`: the company that may keep it.
std::string ProperTicker(Call& call, const std::string& typed, int64_t own) {
    // Upper case comes before the comparison and is what gets stored, so "abc" can't be listed
    // beside "ABC". A listing passes 0 as `own`; ids start at 1, so that exempts no company.
    auto ticker = Strings::Upper(Strings::Trim(typed));
    NeedCode("Тикер", ticker, Shares::ShortestTicker, Shares::LongestTicker);
    if (LikeOneOf(call.db.Find("SELECT ticker FROM companies WHERE id != ?", own), ticker))
        throw Refuse("Тикер " + ticker + " уже занят");
    return ticker;
}

void NeedOwnBusiness(Call& call) {
    NeedLevel(call, Shares::ListingLevel, "Выйти на биржу можно");
    if (Card(call, call.me).bizForm < Game::LimitedCompany)
        throw Refuse("Выйти на биржу может только ООО. Если оно у вас уже есть, попробуйте через минуту");
    // The same choice as in EarnerOf, so a business stands behind one listed company at most. With
    // founder 7 and manager 9 only player 7 is refused, and 9 may still list his own; once the
    // founder is 0, it is 9 who is refused.
    if (call.db.Find("SELECT 1 FROM companies WHERE iif(founder > 0, founder, owner) = ?", call.me))
        throw Refuse("Ваша компания уже на бирже");
}

void NeedProperTerms(Call& call, const NIpoReq& request) {
    if (request.shares < 1 || request.shares > MostShares) throw Refuse("Укажите, сколько акций выпустить");
    if (request.sell < 0 || request.sell > request.shares)
        throw Refuse("Продать можно только выпущенные акции");
    // The fair price comes from the income in the player's account, not from the request. The
    // share count has been checked by now, so FairPrice gets at least one share.
    const int64_t income = call.db.Find("SELECT bizIncome FROM accounts WHERE id = ?", call.me).Number(0),
                  fair = Shares::FairPrice(income, request.shares);
    if (request.price < Shares::LeastListingPrice(fair) || request.price > Shares::MostListingPrice(fair))
        throw Refuse("Цена акции — от " + Fmt::Rub(Shares::LeastListingPrice(fair)) + " до " +
                     Fmt::Rub(Shares::MostListingPrice(fair)));
    // Called for its refusal alone: the whole company at this price must stay below the greatest
    // sum allowed.
    Worth(request.shares, request.price);
    if (!request.color.empty() && Strings::Match(request.color, "^#[0-9A-Fa-f]{6}$").empty())
        throw Refuse("Такого цвета нет");
}

void ListCompany(Call& call, const NIpoReq& request, NStocksRes&) {
    NeedOwnBusiness(call);
    NeedProperTerms(call, request);
    call.Costs(Shares::ListingFee);
    call.db.Run(
        "INSERT INTO companies(founder, owner, name, ticker, color, shares, price, open, created, moved) "
        "VALUES(?1, ?1, ?2, ?3, ?4, ?5, ?6, ?6, ?7, ?7)",
        call.me, ProperName(call, request.name), ProperTicker(call, request.ticker, 0), request.color,
        request.shares, request.price, call.now);
    const int64_t id = call.db.LastId();
    // The holding must exist before the offer, because OfferShares only updates it. Of 1000 shares
    // with 300 for sale, the founder holds 1000, of which 300 are offered.
    GiveShares(call, id, call.me, request.shares);
    if (request.sell > 0) OfferShares(call, id, call.me, request.sell, request.price);
    PayOut(call, State, "", Shares::ListingFee);
    // The name is read back from the table, so the town sees it as ProperName left it, not as it
    // was typed.
    if (!Staff::Muted(call)) Chat::TellTown(call, "«" + FindCompany(call, id).name + "» выходит на биржу");
    KeepIncomes(call);  // the business that its first holders buy a part of
}

// The ticker stays as it is, even if the request carries one; RenameCompany changes both.
void Rename(Call& call, const NIpoReq& request, NRes&) {
    const auto company = Managed(call);
    Staff::NeedVoice(call);  // adverts carry the name into the chats
    call.Limit("company name", 6, 60);
    call.db.Run("UPDATE companies SET name = ? WHERE id = ?", ProperName(call, request.name), company.id);
}

void SetLogo(Call& call, const NClubReq& request, NRes&) {
    const auto company = Managed(call);
    call.Limit("company logo", 6, 60);
    logos.Set(call, company.id, request.data);
}

std::string Logo(Call& call) { return LogoAskedFor(call, "company_logos"); }

NMsg AdvertOf(Call& call, const NCompany& company, const std::string& words) {
    NMsg card;
    card.ck = "stock";
    card.cr = company.id;
    card.ct = company.name;
    card.cs = company.ticker + " · " + Fmt::Rub(company.price) + " за акцию";
    card.cp = company.color;
    card.cm = company.logoVer;
    card.ci = "Капитализация " + Fmt::Short(company.cap);
    // divPct is a fraction of the profit: 0.25 is shown as 25%. The line is left out when nothing
    // is promised.
    if (company.divPct > 0)
        card.ci +=
            "\nДивиденды: " + Strings::Fixed(static_cast<double>(company.divPct * 100), 0) + "% прибыли";
    card.ci += Chat::Said(call, words);
    return card;
}

void Advertise(Call& call, const NBumpReq& request, NStocksRes&) {
    const auto company = AskedFor(call);
    if (call.me != company.owner && call.me != company.founder)
        throw Refuse("Рекламу размещают основатель и управляющий компании");
    const auto card = AdvertOf(call, company, Strings::Cut(OneLine(request.text), Shares::LongestAdvert));
    // The region is that of the player who advertises, who may be either the founder or the
    // manager.
    Chat::NeedAdvertised(Chat::Advertise(call, card, Card(call, call.me).region));
}

}  // namespace

// Both values are checked before the statement runs, so a refused ticker leaves the old name too.
// Passing the company's own id lets it keep its ticker while only the name changes.
void RenameCompany(Call& call, int64_t company, const std::string& name, const std::string& ticker) {
    call.db.Run("UPDATE companies SET name = ?, ticker = ? WHERE id = ?", ProperName(call, name),
                ProperTicker(call, ticker, company), company);
}

void DropCompanyLogo(Call& call, int64_t company) { logos.Drop(call, company); }

void AddListingRoutes(Routes& routes) {
    routes.Post<NIpoReq, NStocksRes>("/api/stocks/ipo", ListCompany);
    routes.Post<NIpoReq, NRes>("/api/stocks/{}/rename", Rename);
    routes.Post<NClubReq, NRes>("/api/stocks/{}/logo", SetLogo);
    routes.GetBytes("/api/stocklogo/{}", Logo);
    routes.Post<NBumpReq, NStocksRes>("/api/stocks/{}/bump", Advertise);
}

}  // namespace Server::Exchange
