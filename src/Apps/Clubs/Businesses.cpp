// The club's businesses: they are bought from the treasury and earn for it.
#include <array>

#include "Apps/Clubs/OwnClub.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Online/NetUi.h"

using namespace Engine;
using namespace OwnClub;
using Strings::Literal;

namespace {

using App = ClubsApp;

// What the club owns stays available, even if its level is below the one needed to buy it.
bool Available(const NClub& club, const NClubBiz& biz) { return biz.owned || club.level >= biz.needLevel; }

void Facts(Ui& card, const NClub& club, const NClubBiz& biz) {
    Ui chips = card.In(card.Flow());
    chips.Chip("+" + Fmt::Short(biz.income) + "/день", NetUi::Green);
    // This text only says that the income goes to the treasury, which the first chip already
    // tells.
    if (biz.perk != "Доход в общак") chips.Chip(Literal(biz.perk), NetUi::Blue);
    if (biz.owned && biz.earned > 0) chips.Chip("Заработал " + Fmt::Short(biz.earned), App::Gold);
    // Compared on each drawing, so the chip goes with the first redraw after the idle time ends.
    if (NetUi::Now() < biz.idleUntil) chips.Chip("Простой: ремонт", NetUi::Red);
    if (!Available(club, biz))
        chips.Chip("С " + std::to_string(biz.needLevel) + " уровня клуба", U::Hex("#64748B"));
}

// Copies type, price and texts into the action, so it does not depend on `biz` living until the
// tap. The price sent is the one the card showed: the upgrade's for an owned business, otherwise
// the purchase's.
Action Change(const NClubBiz& biz, const std::string& action, const std::string& done) {
    return [request = NBizReq{biz.type, action, biz.owned ? biz.upgradeCost : biz.cost}, done] {
        asking.Ask("/api/club/biz", request, [done](auto& reply) { App::Done(reply, done); });
    };
}

// A business not owned offers the purchase, one below its highest level the upgrade, and one at
// the top gets no button. `asking` is shared by all cards, so one request under way disables every
// button and a second tap cannot send another.
void Buttons(Ui& card, const NClub& club, const NClubBiz& biz) {
    const auto name = Literal(biz.name);
    if (!biz.owned) {
        const bool available = Available(club, biz);
        const auto label = asking      ? "Подождите…"
                           : available ? "Купить за " + Fmt::Short(biz.cost)
                                       : "Нужен " + std::to_string(biz.needLevel) + " уровень";
        card.Button(
            label, Change(biz, "buy", "Клуб купил «" + name + "»"),
            {.icon = Ic::Plus, .enabled = available && club.treasury >= biz.cost && !asking, .h = 42});
    } else if (biz.level < biz.maxLevel) {
        card.Button(asking ? "Подождите…" : "Прокачать за " + Fmt::Short(biz.upgradeCost),
                    Change(biz, "upgrade", name + ": уровень повышен"), Btn::Glass,
                    {.icon = Ic::Up, .enabled = club.treasury >= biz.upgradeCost && !asking, .h = 42});
    }
}

void Card(Ui& ui, const NClub& club, const NClubBiz& biz) {
    Ui card = ui.In(ui.Card(14, 8, biz.owned ? U::Hex("#1F1708") : ui.T.card));
    // The type keeps the names of the cards apart.
    card.Root->SetName("Business" + std::to_string(biz.type));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(App::BizIcon(biz.type), Available(club, biz) ? ui.T.accent : U::Hex("#4B5563"), 42);
    const auto level =
        Strings::Format(" · ур. {0}/{1}", {std::to_string(biz.level), std::to_string(biz.maxLevel)});
    row.TwoLine(Literal(biz.name) + (biz.owned ? level : ""), Literal(biz.desc), 15);
    Facts(card, club, biz);
    // Those below `Vice` get no buttons, only the price of what is not yet bought.
    if (club.myRank >= Vice)
        Buttons(card, club, biz);
    else if (!biz.owned)
        card.W("Цена " + Fmt::Rub(biz.cost), 12, U::Wt::Medium, ui.T.sub);
}

}  // namespace

// The position in the table is the type, so its order must not change. Types 0 to 13 have their
// own icon; a negative or higher one gets the plain building.
Ic ClubsApp::BizIcon(int32_t type) {
    constexpr std::array icons{Ic::Spark,   Ic::Garage, Ic::Wrench, Ic::Truck,  Ic::Spark,
                               Ic::Toolbox, Ic::Taxi,   Ic::Car,    Ic::Cargo,  Ic::Users,
                               Ic::Cash,    Ic::Star,   Ic::Flag,   Ic::Factory};
    const auto at = static_cast<size_t>(type);
    // The sign is tested on `type` itself, as the cast turns a negative number into a huge one.
    return type >= 0 && at < icons.size() ? icons[at] : Ic::Building;
}

void ClubsApp::Businesses(Ui& ui, const NClub& club) {
    const std::string note =
        "Бизнесы покупаются и прокачиваются из общака. Доход каждый игровой день идёт в общак, часть "
        "бизнесов даёт бонусы всем участникам.";
    // The same rank as in `Card` decides, so the hint about who manages appears just where the
    // buttons are missing.
    ui.Sub(club.myRank < Vice ? note + " Управляют вице-президент и президент." : note, 12);
    for (auto& biz : club.biz) Card(ui, club, biz);
}
