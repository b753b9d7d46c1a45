// The own club: its head, what it offers every day, the sections below, and the way out of it.
#include <algorithm>

#include "Apps/Clubs/OwnClub.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Money/Treasury.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ClubPerks.h"
#include "Net/Sync/Inbox.h"
#include "UI/Chat/TgChat.h"
#include "UI/Links.h"
#include "UI/Online/Ads.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;
using namespace OwnClub;
using Strings::Format;
using Strings::Literal;

namespace {

using App = ClubsApp;

// The order is that of the labels given to ui.Segments in MyClub: the picked index reaches Show as
// a plain number and BuildSection switches on it. A new section must take the same position in
// both lists.
enum Section { Overview, Money, Firms, Members, Events };
struct Choice {
    int32_t section = Overview;
};
// Kept outside the page, so a redraw finds the section that was picked before it.
Game::OfPlayer<Choice> choice;

// The choice is stored before the redraw, since MyClub reads it while it builds the page.
void Show(int32_t section) {
    choice->section = section;
    Phone::I->RefreshNow();
}

// The head ------------------------------------------------------------------------------------------------

float LevelShare(const NClub& club) {
    // With no span between the two thresholds the bar is simply full. This also keeps the division
    // below from a zero or negative divisor.
    if (club.curXp >= club.nextXp) return 1;
    // Measures only the way within the current level: with thresholds 1000 and 3000, 1500
    // experience gives 500 / 2000 = 0.25. Experience outside the two thresholds is clamped to an
    // empty or a full bar.
    return Clamp01(static_cast<float>(club.xp - club.curXp) / static_cast<float>(club.nextXp - club.curXp));
}

std::string LevelLine(const NClub& club) {
    if (club.level >= club.maxLevel) return "Максимальный уровень";
    // The remainder stops at zero because experience may already be past the threshold while the
    // level has not been bought: 3200 of 3000 shows 0, not -200.
    return Format("Уровень {0} из {1} · опыт {2} · до {3} уровня ещё {4}",
                  {std::to_string(club.level), std::to_string(club.maxLevel), Points(club.xp),
                   std::to_string(club.level + 1), Points(std::max<int64_t>(0, club.nextXp - club.xp))});
}

void LevelUp(const NClub& club) {
    const auto next = std::to_string(club.level + 1);
    // Copies the number and the price: this runs on a later tap, when the club that Open held for
    // the call to LevelUp may be gone. The price the player agreed to goes with the request, not
    // one read afresh.
    auto pay = [next, cost = club.levelUpCost] {
        asking.Ask("/api/club/levelup", NClubLevelReq{cost},
                   [next](auto& reply) { App::Done(reply, "Клуб прокачан до " + next + " уровня"); });
    };
    Phone::I->Alert("Уровень " + next + " за " + Fmt::Rub(club.levelUpCost) + "?",
                    "Деньги спишутся из общака. Бонусы участникам вырастут сразу.",
                    {{"Отмена", {}, Btn::Ghost}, {"Прокачать", pay}});
}

// What can be done every day --------------------------------------------------------------------------------

void BonusButton(Ui& row, const NClub& club) {
    // Without a bonus the row keeps a disabled button of the same height, so its place in the row
    // does not fall empty.
    if (!club.bonusReady) {
        row.FlexButton("Бонус завтра", {}, Btn::Glass,
                       {.icon = Ic::Gift, .enabled = false, .h = 46, .textSize = 13});
        return;
    }
    // The request itself carries no sum. The amount is remembered for the toast alone, and what
    // the bailiffs leave of it is worked out again when the reply comes.
    auto take = [amount = club.bonusAmount] {
        asking.Ask("/api/club/bonus", NEmpty(), [amount](auto& reply) {
            App::Done(reply,
                      "Бонус дня: +" + Fmt::Rub(Game::AfterBailiffs(amount)) + Game::HowPaid(" на счёт"));
        });
    };
    // One `asking` serves the changes to the club, so a request of another button disables this
    // one too, while the waiting text is tied to the bonus path.
    auto button = row.FlexButton(
        asking.Does("/bonus") ? "Получаем…" : "Бонус " + Fmt::Short(Game::AfterBailiffs(club.bonusAmount)),
        take, Btn::Success, {.icon = Ic::Gift, .enabled = !asking, .h = 46, .textSize = 13});
    U::LE(button, {.flexW = 1.45f});  // its text is longer than the others
}

// The waiting time is checked at the tap, not while drawing: the button in Actions stays enabled
// during the wait and answers with a toast that tells how long is left.
void Advertise(const NClub& club) {
    if (NetUi::Now() < club.advertAt)  // nobody watches an advert for nothing
        return Phone::I->Toast("О клубе недавно писали — следующая реклама через " +
                                   Fmt::Timer(static_cast<double>(club.advertAt - NetUi::Now())),
                               true);
    // The request goes out from the callback handed to Ads::Show, not from the tap itself.
    Ads::Show("club_bump", [] {
        asking.Ask("/api/club/bump", NEmpty(),
                   [](auto& reply) { App::Done(reply, "О клубе написали в общем и региональном чате"); });
    });
}

// Buttons wrapped in Open look the club up again when tapped, so their sheets do not work with the
// data this page was drawn from.
void Actions(Ui& ui, const NClub& club) {
    Ui row = ui.In(ui.Row(46, 8));
    // The chat needs no more than the id and the tag, so both are copied and the button holds no
    // reference to the club.
    row.FlexButton("Чат",
                   [id = club.id, tag = club.tag] { TgChat::Open("club:" + id, "Клуб [" + tag + "]"); },
                   {.icon = Ic::Comment, .h = 46, .textSize = 14});
    row.FlexButton(asking.Does("/deposit") ? "Вносим…" : "В общак", Open(App::DepositSheet), Btn::Glass,
                   {.icon = Ic::Piggy, .enabled = !asking, .h = 46, .textSize = 14});
    BonusButton(row, club);
    ui.Button(asking.Does("/bump") ? "Размещаем…" : "Реклама · клуб в общий чат и чат региона",
              Open(Advertise), Btn::Glass, {.icon = Ic::Megaphone, .enabled = !asking, .h = 42});
    // The comparison relies on the order of the ranks in OwnClub.h: Vice and President pass,
    // Treasurer and those below do not.
    if (club.myRank >= Vice)
        ui.Button("Настройки клуба", Open(App::EditSheet), Btn::Glass, {.icon = Ic::Gear, .h = 40});
}

void RequestsCard(Ui& ui, size_t count) {
    Ui card = ui.In(ui.Card(14, 4, U::Hex("#10243F")));
    Ui row = card.In(card.Row());
    row.IconBadge(Ic::Doc, NetUi::Blue, 36);
    row.TwoLine("Заявок на вступление: " + std::to_string(count), "Нажмите, чтобы рассмотреть", 14, White,
                U::Hex("#93C5FD"));
    // The whole card takes the tap and leads to the section where BuildSection lists the requests
    // above the roster.
    U::Clickable(card.Root, [] { Show(Members); });
}

// The way out -----------------------------------------------------------------------------------------------

void NoClubNow(const std::string& told) {
    // Common end of Leave and Dissolve, run from their reply handlers. The kept club data is
    // dropped first and asked for anew, the game is told there is no club, and the page is rebuilt
    // last so that it does not draw the club just left.
    App::clubs.Forget();
    App::LoadClubs();
    Net::RefreshMe();
    NetGame::SetClub(nullptr);
    Phone::I->Toast(told);
    App::Reload();
}

// Reached only through both questions of AskToDissolve. It sends no sum; the share named there is
// for reading.
void Dissolve() {
    asking.Ask("/api/clubs/dissolve", NEmpty(), [](auto&) {
        NoClubNow("Клуб распущен");
        NetGame::PollInbox();  // the player's share of the treasury
    });
}

int64_t SharePresidentGets(const NClub& club) {  // he stands first
    std::vector<int64_t> paidIn;
    // A member counts with what he put in less what he was paid: 5000 deposited and 2000 earned
    // make 3000. Whoever was paid more than he put in goes to ShareOut with a negative number.
    for (auto& member : club.roster) paidIn.push_back(member.deposited - member.earned);
    const auto shares = Game::ShareOut(club.treasury, paidIn);
    // The first share belongs to the first of the roster, so another order of the roster would
    // show the president someone else's sum. If ShareOut gives no shares, the whole treasury is
    // named.
    return shares.empty() ? club.treasury : shares[0];
}

void AskToDissolve(const NClub& club) {
    const int64_t own = SharePresidentGets(club);
    // The second question opens from the button of the first, and nothing is sent before its
    // answer. It captures nothing, so it does not depend on how long `club` lives.
    auto sure = [] {
        Phone::I->Alert("Точно распустить?", "Отменить будет нельзя.",
                        {{"Нет", {}, Btn::Ghost}, {"Да, распустить", Dissolve, Btn::Danger}});
    };
    Phone::I->Alert(
        "Распустить «" + Literal(club.name) + "»?",
        "Клуб, его бизнесы и чат будут удалены навсегда. Общак " + Fmt::Rub(club.treasury) +
            " разделят между участниками по взносам за вычетом полученных выплат. Вам достанется " +
            Fmt::Rub(own) + "." + Game::BailiffsLeave(own),
        {{"Отмена", {}, Btn::Ghost}, {"Распустить", sure, Btn::Danger}});
}

void Leave() {
    asking.Ask("/api/clubs/leave", NEmpty(), [](auto&) { NoClubNow("Вы покинули клуб"); });
}

// The last one takes the club with him: whoever would only leave a post is told so.
void AskToLeave(const NClub& club) {
    // The head count decides here, not the rank: with one member left, leaving turns into the
    // dissolving questions.
    if (club.members <= 1) return AskToDissolve(club);
    const std::string post =
        club.myRank == President ? "Вы президент: пост перейдёт к старшему из тех, кто ещё играет. " : "";
    Phone::I->Alert("Выйти из «" + Literal(club.name) + "»?", post + "Взносы останутся в общаке.",
                    {{"Отмена", {}, Btn::Ghost}, {"Выйти", Leave, Btn::Danger}});
}

// The sections ----------------------------------------------------------------------------------------------

void OverviewSection(Ui& ui, const NClub& club) {
    App::PerksCard(ui, club);
    Links::TerritoryCard(ui);
    App::Tasks(ui, club);
    ui.Space(6);
    // Dissolving is offered to the president alone, whereas the button for leaving below is drawn
    // for everyone; AskToLeave sorts out the case of the last member.
    if (club.myRank == President)
        ui.Button(asking.Does("/dissolve") ? "Распускаем…" : "Распустить клуб", Open(AskToDissolve),
                  Btn::Danger, {.icon = Ic::Trash, .enabled = !asking, .h = 40});
    ui.Button(asking.Does("/leave") ? "Выходим…" : "Выйти из клуба", Open(AskToLeave), Btn::Ghost,
              {.icon = Ic::Cross, .enabled = !asking, .h = 40});
}

void BuildSection(Ui& ui, const NClub& club) {
    switch (choice->section) {
        case Money:
            return App::Treasury(ui, club);
        case Firms:
            return App::Businesses(ui, club);
        case Members:
            App::Requests(ui, club);
            return App::Roster(ui, club);
        case Events:
            return App::Journal(ui, club);
        // Takes Overview and also a number that fits no section, so the page is never left without
        // content.
        default:
            return OverviewSection(ui, club);
    }
}

}  // namespace

void ClubsApp::MyClub(Ui& ui) {
    // Nothing below may run before the clubs are there: without this return a club still loading
    // could be taken for no club at all.
    if (!clubs.Await(ui)) return;
    const auto club = Mine();
    if (!club)
        return ui.Empty(Ic::Shield, "Вы не в клубе",
                        "Вступите в клуб из рейтинга или создайте свой (с 30 уровня). В клубе — общак, "
                        "зарплаты, бизнесы и бонусы.");
    Header(ui, *club);
    Actions(ui, *club);
    // Below the rank of Vice the count is held at zero, which hides both the card and the number
    // in the tab's label.
    const size_t requests = club->myRank >= Vice ? club->requests.size() : 0;
    // In the members section the requests are already listed, so a card leading there would be of
    // no use.
    if (requests > 0 && choice->section != Members) RequestsCard(ui, requests);
    ui.Segments({"Обзор", "Общак", "Бизнесы",
                 requests > 0 ? "Состав · " + std::to_string(requests) : "Состав", "Журнал"},
                choice->section, Show);
    BuildSection(ui, *club);
}

void ClubsApp::Header(Ui& ui, const NClub& club) {
    const Color color = ClubColor(&club), dim = U::A(White, 0.6f);
    // Blending 0.72 and 0.93 towards black leaves 28% and 7% of the club's colour, dark enough for
    // the white text over it.
    Ui hero = ui.In(ui.Hero(Lerp(color, Black, 0.72f), Lerp(color, Black, 0.93f), 18, 8));
    Ui row = hero.In(hero.Row(-1, 14));
    Logo(row, club, 64);
    Ui names = row.In(row.Group(2));
    // Zero width with a flexible share gives the names what the logo leaves, instead of letting a
    // long name set the width of the row.
    U::LE(names.Root, {.w = 0, .flexW = 1, .minW = 0});
    names.W(Literal(club.name), 20, U::Wt::Bold, White);
    names.W(Format("[{0}] · уровень {1} · рейтинг {2}",
                   {Literal(club.tag), std::to_string(club.level), std::to_string(club.rating)}),
            13, U::Wt::SemiBold, color);
    names.W(Format("{0} · {1}/{2} участников", {NetUi::RegionName(club.region), std::to_string(club.members),
                                                std::to_string(club.maxMembers)}),
            12, U::Wt::Medium, dim);
    if (!club.desc.empty()) hero.W(Literal(club.desc), 13, U::Wt::Regular, U::A(White, 0.8f));
    hero.Bar(LevelShare(club), color, 7);
    hero.W(LevelLine(club), 11, U::Wt::Medium, dim);
    // A treasury that is too small only disables the button, so the leaders still see the price
    // they are saving for. Rank, the highest level or a price of zero remove it altogether.
    if (club.myRank >= Vice && club.level < club.maxLevel && club.levelUpCost > 0)
        hero.Button(asking.Does("/levelup")
                        ? "Прокачиваем…"
                        : Format("Прокачать до {0} уровня · {1}",
                                 {std::to_string(club.level + 1), Fmt::Short(club.levelUpCost)}),
                    Open(LevelUp), Btn::Glass,
                    {.icon = Ic::Up, .enabled = club.treasury >= club.levelUpCost && !asking, .h = 42});
    Ui chips = hero.In(hero.Flow());
    chips.Chip("Общак " + Fmt::Short(club.treasury), Gold);
    // The chip needs a text and a time that has not run out. The factor picks the colour: 1.2 or
    // exactly 1 is green, 0.8 is red.
    if (!club.boostText.empty() && NetUi::Now() < club.boostUntil)
        chips.Chip(Literal(club.boostText), club.boost >= 1 ? NetUi::Green : NetUi::Red);
}

void ClubsApp::PerksCard(Ui& ui, const NClub& club) {
    const NClubPerks& perks = club.perks;
    const auto more = [](int32_t v) { return "+" + std::to_string(v); };
    Sec(ui, "Бонусы участникам");
    Ui grid = ui.In(ui.Grid(3, 66, 8));
    grid.Stat(Ic::Star, "Опыт", more(perks.xp) + "%", Gold);
    // The perk is stored as a positive number and shown as a reduction: 5 becomes "−5%".
    grid.Stat(Ic::Wrench, "СТО", "−" + std::to_string(perks.sto) + "%", NetUi::Red);
    grid.Stat(Ic::Taxi, "Такси", more(perks.taxi) + "%", U::Hex("#FACC15"));
    grid.Stat(Ic::Garage, "Гараж", more(perks.slots), NetUi::Blue);
    grid.Stat(Ic::Briefcase, "Подработка", more(perks.job) + "%", NetUi::Green);
    grid.Stat(Ic::Users, "Мест", std::to_string(club.maxMembers), U::Hex("#A78BFA"));

    std::string note = "Каждый уровень клуба повышает бонусы на 1%.";
    // Takes the first milestone above the club's level, which is the nearest one only while
    // LevelPerks is sorted by level. With milestones at 5 and 10, a club of level 5 is told about
    // 10. Past the last one the note gets no such sentence.
    const auto next =
        std::ranges::find_if(LevelPerks, [&](auto& milestone) { return milestone.level > club.level; });
    if (next != LevelPerks.end())
        note += " На " + std::to_string(next->level) + " уровне: " + std::string(next->text) + ".";
    ui.Sub(note +
               " Бизнесы клуба дают свои бонусы: стоянка, СТО, таксопарк, автосалон, кадровое агентство, "
               "учебный центр, трасса. Процент к подработке — только в «Подработке от сервиса».",
           12);
}

// The map is built once, on the first call, and its keys point at literals, which live as long as
// the program. A kind it does not know gets the Info icon, so a new sort of entry still shows.
Ic ClubsApp::LogIcon(const std::string& kind) {
    static const std::map<std::string_view, Ic> icons{
        {"deposit", Ic::Down}, {"pay", Ic::Up},     {"salary", Ic::Wallet}, {"day", Ic::Chart},
        {"biz", Ic::Building}, {"event", Ic::Bolt}, {"task", Ic::Check},    {"member", Ic::Users}};
    const auto found = icons.find(kind);
    return found == icons.end() ? Ic::Info : found->second;
}

void ClubsApp::Journal(Ui& ui, const NClub& club) {
    if (club.log.empty())
        return ui.Empty(Ic::History, "Журнал пуст", "Здесь будут события клуба, взносы, выплаты и покупки.");
    auto list = ui.List();
    for (auto& line : club.log) {
        // Only events and tasks have a colour of their own; the other kinds are told apart by
        // their icon. The lines keep the order of club.log.
        const Color color = line.kind == "event" ? Gold : line.kind == "task" ? NetUi::Green : ui.T.accent;
        list.Item(LogIcon(line.kind), color, Literal(line.text), Fmt::Ago(NetUi::Ago(line.time)), "", {});
    }
}
