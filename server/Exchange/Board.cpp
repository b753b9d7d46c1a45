// What a company's manager decides about it, and what he must ask the board for: everybody who holds 5 % of
// the shares. The board has an hour; only more votes against it than for it reject a proposal.
#include <algorithm>
#include <cmath>

#include "Game/Company/Shares.h"
#include "Game/Fmt.h"
#include "server/Exchange/Exchange.h"

namespace Server::Exchange {
namespace {

// Both are in seconds and count from the moment a proposal is made, so a finished vote stays on
// the page for the rest of the week.
constexpr int64_t VoteLasts = 3600, ProposalsShown = 7 * SecondsOfDay;
using Game::Shares::MostIssued, Game::Shares::FreelyIssued;
constexpr int32_t MostPaid = Game::Shares::Policies.back();
// Stored in the kind column and compared again in CarryOut: after a renaming, proposals already
// waiting would be accepted without any effect.
constexpr auto Policy = "policy", Emission = "emit";

// Rounded, because a fraction held as a float may lie just beside the whole percent it stands for.
int32_t PercentOf(float fraction) { return static_cast<int32_t>(std::lround(fraction * 100)); }

// Somebody beside the manager who has a say
bool HasBoard(Call& call, const NCompany& company) {
    // Board leaves the state out, so a manager beside whom only the state and small holders have
    // shares decides alone.
    return std::ranges::any_of(Board(call, company), [&](int64_t member) { return member != company.owner; });
}

// Proposals -------------------------------------------------------------------------------------------------

void CastVote(Call& call, int64_t proposal, int64_t player, bool yes) {
    call.db.Run("INSERT OR REPLACE INTO proposal_votes(proposal, player, yes) VALUES(?, ?, ?)", proposal,
                player, yes);
}

void Propose(Call& call, const NCompany& company, const NProposal& proposal, NStocksRes& reply) {
    // One open vote for each kind: a dividend cut and an emission may be voted on at the same
    // time.
    if (call.db.Find("SELECT 1 FROM proposals WHERE company = ? AND kind = ? AND status = 0", company.id,
                     proposal.kind))
        throw Refuse("Совет директоров уже голосует по такому вопросу");
    call.db.Run(
        "INSERT INTO proposals(company, manager, kind, text, qty, pct, created, ends) "
        "VALUES(?, ?, ?, ?, ?, ?, ?, ?)",
        company.id, call.me, proposal.kind, proposal.text, proposal.qty, proposal.pct, call.now,
        call.now + VoteLasts);
    // Read right after the insert, before the votes below add rows of their own.
    const int64_t id = call.db.LastId();
    // The manager's yes is cast for him, but only if he holds enough to be on the board himself.
    // The others get a note.
    for (const int64_t member : Board(call, company))
        if (member == call.me)
            CastVote(call, id, member, true);
        else
            Note(call, member, "Голосование в совете директоров", company.name + ": " + proposal.text);
    // The proposal is stored by now; the field only carries the message to the phone.
    reply.error = "Решит совет директоров: голосование идёт час";
}

// Those who have left the board since they voted count no more.
void FillVotes(Call& call, const std::vector<int64_t>& board, NProposal& proposal) {
    // Heads are counted, not shares: a member with 6 percent weighs as much as one with 40. The
    // caller passes the board as it is now, so membership is judged again at the count.
    for (auto row = call.db.Find("SELECT player, yes FROM proposal_votes WHERE proposal = ? ORDER BY player",
                                 proposal.id);
         row; row.Next())
        if (std::ranges::count(board, row.Number(0)))
            (row.Number(1) ? proposal.yes : proposal.no).push_back(row.Number(0));
}

NProposal ReadProposal(const Row& row) {
    // The queries in FillBoard and EndVotes must select these eight columns first and in this
    // order. The lists of votes stay empty until FillVotes.
    return {.id = row.Number(0),
            .created = row.Number(1),
            .ends = row.Number(2),
            .qty = row.Number(3),
            .pct = static_cast<float>(row.Real(4)),
            .kind = row.Text(5),
            .text = row.Text(6),
            .status = static_cast<int32_t>(row.Number(7))};
}

void Vote(Call& call, const NStockReq& request, NStocksRes&) {
    const auto company = AskedFor(call);
    if (!std::ranges::count(Board(call, company), call.me))
        throw Refuse("Голосуют только члены совета директоров — акционеры с долей от 5%");
    // Tying the proposal to the company of the path keeps a member of one board from voting in
    // another. Here ends must lie after now, while EndVotes takes those at or before it, so no
    // moment belongs to both.
    if (!call.db.Find("SELECT 1 FROM proposals WHERE id = ? AND company = ? AND status = 0 AND ends > ?",
                      request.proposal, company.id, call.now))
        throw Refuse("Голосование уже закончилось");
    CastVote(call, request.proposal, call.me, request.yes);
}

// Dividend policy -------------------------------------------------------------------------------------------

void SetPolicy(Call& call, const NCompany& company, float part) {
    call.db.Run("UPDATE companies SET divPct = ? WHERE id = ?", part, company.id);
}

// Without a founder the manager's business pays. It pays the holders of one company, and his own comes first.
void NeedBusinessFor(Call& call, const NCompany& company) {
    if (company.founder != State) return;
    // AND binds before OR: a company he founded himself blocks this one even if it pays nothing,
    // while another one without a founder does so only if its dividends are above 0.
    const auto other = call.db.Find(
        "SELECT ticker FROM companies WHERE id != ?1 AND (founder = ?2 OR founder = 0 AND owner = ?2 AND "
        "divPct > 0)",
        company.id, company.owner);
    if (other)
        throw Refuse("Ваш бизнес платит дивиденды только акционерам " + other.Text(0) +
                     ". Здесь доступны разовые дивиденды");
}

void ChangePolicy(Call& call, const NStockReq& request, NStocksRes& reply) {
    const auto company = Managed(call);
    // Written as a negated range so that a NaN, which fails every comparison, is refused too.
    if (!(request.pct >= 0 && request.pct * 100 <= MostPaid))
        throw Refuse("Акционерам можно отдавать от 0 до " + std::to_string(MostPaid) + "% прибыли");
    // Compared as whole percents, so a rounding error in the stored float cannot pass for a cut.
    const int32_t now = PercentOf(company.divPct), wished = PercentOf(request.pct);
    const auto part = static_cast<float>(wished) / 100;
    // Only a rise needs a business that can pay it; keeping or lowering the policy is possible
    // without one.
    if (wished > now) NeedBusinessFor(call, company);
    // From 20 to 30 percent applies at once; from 30 to 20 goes to the board if there is one.
    if (wished >= now || !HasBoard(call, company)) return SetPolicy(call, company, part);
    Propose(call, company,
            {.pct = part,
             .kind = Policy,
             .text = "Снизить дивиденды с " + std::to_string(now) + "% до " + std::to_string(wished) +
                     "% прибыли"},
            reply);
}

// Emissions -------------------------------------------------------------------------------------------------

struct Issued {
    int64_t today = 0, before = 0;  // new shares of the day, and how many there were without them
};
Issued IssuedBy(Call& call, const NCompany& company) {
    // issuedToday counts only while issueDay is the current day in Moscow. On a later day no row
    // matches and the count begins at 0.
    const int64_t today = call.db
                              .Find("SELECT issuedToday FROM companies WHERE id = ? AND issueDay = ?",
                                    company.id, MoscowDay(call.now))
                              .Number(0);
    return {today, std::max<int64_t>(1, company.shares - today)};
}

void NeedPossible(Call& call, const NCompany& company, int64_t qty) {
    const auto [today, before] = IssuedBy(call, company);
    // The limit comes from the shares there were before today's issues, so issuing does not raise
    // it. If MostIssued were 10, then 1,000 shares allow 100 a day, and after 40 there are 60
    // left. Even the smallest company may issue one.
    const int64_t most = std::max<int64_t>(1, before * MostIssued / 100) - today;
    if (qty < 1) throw Refuse("Укажите, сколько акций выпустить");
    if (most < 1) throw Refuse("Сегодня компания больше не может выпускать акции");
    if (qty > most) throw Refuse("Сегодня можно выпустить ещё " + Fmt::Num(most) + " шт.");
    Worth(company.shares + qty, FairToHolders(call, company));
}

void Issue(Call& call, const NCompany& company, int64_t qty) {
    // Checks nothing itself: callers run NeedPossible first. The count is fetched here and written
    // back whole, because the stored issuedToday may belong to an earlier day.
    const int64_t today = IssuedBy(call, company).today;
    call.db.Run(
        "UPDATE companies SET shares = shares + ?1, issued = issued + ?1, issuedToday = ?2 + ?1, "
        "issueDay = ?3 WHERE id = ?4",
        qty, today, MoscowDay(call.now), company.id);
    // The company's total and the manager's holding grow by the same number; one without the other
    // would falsify all percentages.
    GiveShares(call, company.id, company.owner, qty);
}

void Emit(Call& call, const NStockReq& request, NStocksRes& reply) {
    const auto company = Managed(call);
    NeedPossible(call, company, request.qty);
    const auto [today, before] = IssuedBy(call, company);
    // Today's earlier issues count too, so a large emission cannot be split past the board. If
    // FreelyIssued were 5, with 1,000 shares before and 30 issued today, 20 more are free and 21
    // are not.
    const bool large = (today + request.qty) * 100 > before * FreelyIssued;
    if (!large || !HasBoard(call, company)) return Issue(call, company, request.qty);
    Propose(call, company,
            {.qty = request.qty,
             .kind = Emission,
             .text = "Выпустить ещё " + Fmt::Num(request.qty) + " " +
                     Fmt::Plural(request.qty, "акцию", "акции", "акций")},
            reply);
}

// The end of a vote -----------------------------------------------------------------------------------------

// Only for the manager who has asked for it, and only if it still makes sense.
void CarryOut(Call& call, const NCompany& company, const NProposal& proposal) {
    // The policy may have changed during the hour; a vote for a cut must not end up raising it.
    if (proposal.kind == Policy && proposal.pct < company.divPct) SetPolicy(call, company, proposal.pct);
    if (proposal.kind != Emission) return;
    try {
        // Checked again, since the day, the number of shares or the price may have changed since
        // the proposal. The refusal is caught so that the remaining votes in EndVotes still come
        // to their end.
        NeedPossible(call, company, proposal.qty);
        Issue(call, company, proposal.qty);
    } catch (const Refuse& why) {
        Note(call, company.owner, "Допэмиссия не состоялась", company.name + ": " + why.what());
    }
}

}  // namespace

std::vector<int64_t> Board(Call& call, const NCompany& company) {
    // Multiplied on both sides to avoid rounding: of 1,000 shares, 50 are exactly 5 percent and
    // enough. Read from the holdings each time, so a sale ends the membership at once.
    return call.db.Numbers("SELECT player FROM holdings WHERE company = ? AND player != ? AND qty * 100 >= ?",
                           company.id, State, company.shares * BoardFrom);
}

void FillBoard(Call& call, NCompany& company) {
    const auto board = Board(call, company);
    company.board = HasBoard(call, company);
    company.onBoard = std::ranges::count(board, call.me) > 0;
    // Open and finished proposals alike, the newest first.
    for (auto row = call.db.Find(
             "SELECT id, created, ends, qty, pct, kind, text, status FROM proposals WHERE company = ? "
             "AND created > ? ORDER BY id DESC LIMIT 10",
             company.id, call.now - ProposalsShown);
         row; row.Next()) {
        company.proposals.push_back(ReadProposal(row));
        FillVotes(call, board, company.proposals.back());
    }
}

void EndVotes(Call& call) {
    struct Due {
        int64_t company, manager;
        NProposal proposal;
    };
    // Collected first, so that the query is finished before the loop below changes the table it
    // reads.
    std::vector<Due> due;
    for (auto row = call.db.Find(
             "SELECT id, created, ends, qty, pct, kind, text, status, company, manager FROM proposals "
             "WHERE status = 0 AND ends <= ?",
             call.now);
         row; row.Next())
        due.push_back({row.Number(8), row.Number(9), ReadProposal(row)});
    for (auto& [id, manager, proposal] : due) {
        // Read anew for each proposal, so a second one for the same company sees what the first
        // has changed.
        const auto company = FindCompany(call, id);
        FillVotes(call, Board(call, company), proposal);
        // A tie passes, and so does a vote in which nobody took part: 2 against 2 is accepted, 3
        // against 2 is not.
        const bool accepted = proposal.no.size() <= proposal.yes.size();
        call.db.Run("UPDATE proposals SET status = ? WHERE id = ?",
                    static_cast<int32_t>(accepted ? NProposal::Accepted : NProposal::Rejected), proposal.id);
        // After a change of management the proposal still counts as accepted, but nothing is
        // carried out.
        if (accepted && company.owner == manager) CarryOut(call, company, proposal);
    }
}

void AddBoardRoutes(Routes& routes) {
    routes.Post<NStockReq, NStocksRes>("/api/stocks/{}/vote", Vote);
    routes.Post<NStockReq, NStocksRes>("/api/stocks/{}/policy", ChangePolicy);
    routes.Post<NStockReq, NStocksRes>("/api/stocks/{}/emit", Emit);
}

}  // namespace Server::Exchange
