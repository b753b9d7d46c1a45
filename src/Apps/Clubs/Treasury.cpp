// The treasury: what is in it, what flows in and out of it every game day, and what each rank is paid.
#include <algorithm>
#include <numeric>

#include "Apps/Clubs/OwnClub.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/Session.h"
#include "UI/Online/NetUi.h"

using namespace Engine;
using namespace OwnClub;
using Strings::Format;
using Strings::Literal;

// A rank is an index into club.ranks. One that is negative or past the end gives an empty name
// instead of a read outside the vector.
std::string OwnClub::RankName(const NClub& club, int32_t rank) {
    const auto at = static_cast<size_t>(rank);
    return rank >= 0 && at < club.ranks.size() ? Literal(club.ranks[at]) : "";
}

// Names and salaries are separate vectors, so this checks its own length. A rank without an entry
// counts as 0, which lets Balance add up the whole roster without a check of its own.
int64_t OwnClub::Salary(const NClub& club, int32_t rank) {
    const auto at = static_cast<size_t>(rank);
    return rank >= 0 && at < club.salaries.size() ? club.salaries[at] : 0;
}

// Scans the whole roster on each call; Ranks calls it once for every rank it lists.
int64_t OwnClub::MembersOf(const NClub& club, int32_t rank) {
    return std::ranges::count(club.roster, rank, &NClubMember::rank);
}

// Takes the short money format and cuts out the non-breaking space together with the rouble sign.
// The two are matched as one string, so a sign that follows anything else would stay.
std::string OwnClub::Points(int64_t v) {
    return Strings::Replace(Fmt::Short(v), std::string(Fmt::NB) + "₽", "");
}

namespace {

using App = ClubsApp;

constexpr size_t MoneyLines = 20;

// Salaries are added per member and not per rank: two members of a rank paid 1000 add 2000.
// Businesses that are not owned add nothing. Both sums serve only the line of text below; the
// treasury itself is shown as it comes in club.
void Balance(Ui& ui, const NClub& club) {
    int64_t income = 0, salaries = 0;
    for (auto& biz : club.biz) income += biz.owned ? biz.income : 0;
    for (auto& member : club.roster) salaries += Salary(club, member.rank);

    Ui card = ui.In(ui.Card(18, 6, U::Hex("#2A1F0A")));
    card.W("ОБЩАК КЛУБА", 11, U::Wt::SemiBold, U::A(App::Gold, 0.8f));
    card.Big(Fmt::Rub(club.treasury), 32, App::Gold)->SetBestFit(18, 32);
    card.Sub(Format("Доход бизнесов +{0}/день · оклады −{1}/день без налога (игровой день = 5 минут)",
                    {Fmt::Short(income), Fmt::Short(salaries)}),
             12);
}

// Draws nothing when there is no Net::Me or when its id is not in the roster, so the caller needs
// no check.
void OwnShare(Ui& ui, const NClub& club) {
    if (!Net::Me) return;
    const auto me = std::ranges::find(club.roster, Net::Me->id, &NClubMember::id);
    if (me == club.roster.end()) return;
    Ui grid = ui.In(ui.Grid(2, 66, 8));
    grid.Stat(Ic::Down, "Вы внесли", Fmt::Short(me->deposited), App::Gold);
    grid.Stat(Ic::Wallet, "Вы получили", Fmt::Short(me->earned), NetUi::Green);
}

void MoneyButtons(Ui& ui, const NClub& club) {
    Ui row = ui.In(ui.Row(46, 8));
    // The caption changes only while "/deposit" itself is under way, whereas any pending request
    // disables the button.
    row.FlexButton(asking.Does("/deposit") ? "Вносим…" : "Внести", Open(App::DepositSheet),
                   {.icon = Ic::Plus, .enabled = !asking, .h = 46, .textSize = 14});
    // Compares by order: every rank numbered from Treasurer upwards gets the button, so the rank
    // constants have to stay in ascending order.
    if (club.myRank >= Treasurer)
        row.FlexButton("Выплатить", Open(PaySheet), Btn::Glass, {.icon = Ic::Up, .h = 46, .textSize = 14});
}

Ic RankIcon(int32_t rank) {
    return rank == President   ? Ic::Star
           : rank == Vice      ? Ic::Shield
           : rank == Treasurer ? Ic::Piggy
                               : Ic::User;
}

void Ranks(Ui& ui, const NClub& club) {
    const bool president = club.myRank == President;
    App::Sec(ui, "Должности и оклады", president ? "Изменить" : "", president ? Open(SalarySheet) : Action());
    auto list = ui.List();
    // Counts down so that the highest rank comes first. The size is cast to a signed type because
    // the loop ends at -1; without ranks it starts there and lists nothing.
    for (int32_t rank = static_cast<int32_t>(club.ranks.size()) - 1; rank >= 0; rank--) {
        const int64_t salary = Salary(club, rank);
        list.Item(
            RankIcon(rank), rank == President ? App::Gold : ui.T.accent, RankName(club, rank),
            App::RankRights(rank) + " ·" + Fmt::NB + std::to_string(MembersOf(club, rank)) + Fmt::NB + "чел.",
            salary < 1 ? "без оклада" : Fmt::Short(salary) + "/день", {});
    }
}

void MoneyLog(Ui& ui, const NClub& club) {
    App::Sec(ui, "Движение денег");
    const auto in = [](auto& kind) { return kind == "deposit" || kind == "day"; };
    // Kinds named in neither test are no money movements and stay out of the list. A new kind has
    // to be added to one of the two to appear.
    const auto out = [](auto& kind) { return kind == "pay" || kind == "salary" || kind == "biz"; };
    std::vector<const NClubLog*> lines;
    // The limit is tested for each line and counts only those kept. If 5 of the first 25 entries
    // are about other things, the list still gets its 20. The pointers lead into club.log and are
    // used only within this call.
    for (auto& line : club.log)
        if (lines.size() < MoneyLines && (in(line.kind) || out(line.kind))) lines.push_back(&line);
    if (lines.empty()) {
        ui.Sub("Пока пусто.", 12);
        return;
    }
    auto list = ui.List();
    // Whatever is not income can be shown in red without a second test, as the loop above let only
    // the two groups through.
    for (auto* line : lines)
        list.Item(App::LogIcon(line->kind), in(line->kind) ? NetUi::Green : NetUi::Red, Literal(line->text),
                  Fmt::Ago(NetUi::Ago(line->time)), "", {});
}

}  // namespace

void ClubsApp::Treasury(Ui& ui, const NClub& club) {
    Balance(ui, club);
    OwnShare(ui, club);
    MoneyButtons(ui, club);
    Ranks(ui, club);
    MoneyLog(ui, club);
}
