// What a club asks of its members: tasks of the day and of the week, and a bonus for whoever looks in daily.
//
// A task has no state of its own. It is done when what was counted since its day or week began reaches its
// goal, and that happens once.
#include <algorithm>
#include <map>
#include <span>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "server/Chat/Adverts.h"
#include "server/Clubs/Clubs.h"
#include "server/Season/Count.h"

namespace Server {
namespace {

// Each day and week has one task of every group, the groups' tasks take turns.
struct Task {
    // Choose takes exactly one task for each different number here, so a new number adds a task to
    // every day or week, while a repeated one only lengthens the turn of its group.
    int32_t group;
    const char *kind, *title;
    int64_t goal;
    int32_t
        reward;  // experience: for the member, and half of it for the club; of a common task all for the club
    int64_t pay;      // for the member
    int64_t clubPay;  // for the treasury
};
// This table also decides what is counted at all: CountForClub passes over a kind that is not
// here, so a kind added to the daily or weekly tasks alone would stay at zero forever.
constexpr Task own[] = {
    {0, "earn", "Заработать 1 млн ₽", 1'000'000, 100, 50'000, 50'000},
    {0, "deposit", "Внести в общак 500 тыс ₽", 500'000, 100, 50'000, 50'000},
    {1, "sale", "Продать 2 машины", 2, 120, 60'000, 60'000},
    {1, "buy", "Купить 2 машины", 2, 120, 60'000, 60'000},
    {2, "job", "Отработать 5 смен", 5, 80, 40'000, 40'000},
    {2, "taxi", "Выполнить 5 заказов такси", 5, 80, 40'000, 40'000},
    {2, "box", "Открыть контейнер", 1, 80, 40'000, 40'000},
};
// The pay of common tasks is 0 because RewardClub gives nothing to single members; a sum put there
// would be shown on the phone but not paid.
constexpr Task daily[] = {
    {0, "earn", "Заработать вместе 20 млн ₽", 20'000'000, 200, 0, 300'000},
    {0, "deposit", "Внести в общак 5 млн ₽", 5'000'000, 200, 0, 300'000},
    {1, "sale", "Продать 10 машин", 10, 200, 0, 300'000},
    {1, "buy", "Купить 10 машин", 10, 200, 0, 300'000},
    {2, "job", "Отработать 30 смен", 30, 150, 0, 200'000},
    {2, "taxi", "Выполнить 30 заказов такси", 30, 150, 0, 200'000},
    {2, "box", "Открыть 5 контейнеров", 5, 150, 0, 200'000},
};
// Groups 0, 1 and 2 have one task each and so come every week; only the three of group 3 take
// turns, each coming back after three weeks.
constexpr Task weekly[] = {
    {0, "earn", "Заработать вместе 200 млн ₽", 200'000'000, 1000, 0, 2'000'000},
    {1, "sale", "Продать 80 машин", 80, 1000, 0, 2'000'000},
    {2, "deposit", "Внести в общак 100 млн ₽", 100'000'000, 1000, 0, 2'000'000},
    {3, "job", "Отработать 200 смен", 200, 800, 0, 1'500'000},
    {3, "taxi", "Выполнить 200 заказов такси", 200, 800, 0, 1'500'000},
    {3, "box", "Открыть 40 контейнеров", 40, 800, 0, 1'500'000},
};

// Levels begin at 1, so the least bonus is 20'000 + 5'000 = 25'000; at level 10 it is 70'000.
constexpr int64_t FirstBonus = 20'000, MoreBonus = 5'000;  // with each level of the club
// Used both for sending an advert and for telling when the next one may come, so the two can't
// drift apart.
constexpr double AdvertEvery = 30 * 60;

// `turn` moves on by one with each day or week.
std::vector<const Task*> Choose(std::span<const Task> from, int64_t turn) {
    // The map is sorted by group, which gives the chosen tasks the same order each time. The
    // pointers lead into the constant tables above and stay valid after the return.
    std::map<int32_t, std::vector<const Task*>> groups;
    for (auto& task : from) groups[task.group].push_back(&task);
    std::vector<const Task*> chosen;
    // A group exists only once a task was put into it, so the division is never by zero. With turn
    // 20000 a group of two gives its first task (remainder 0), a group of three its third
    // (remainder 2).
    for (auto& [group, tasks] : groups) chosen.push_back(tasks[static_cast<size_t>(turn) % tasks.size()]);
    return chosen;
}

// The player's id shifts the turn: player 7 on day 100 has turn 107, thus "deposit", "buy" and
// "box". Nothing is stored, so every call within a day must come to the same choice, and a change
// of the tables changes running tasks at once.
std::vector<const Task*> OwnTasks(Call& call, int64_t player) {
    return Choose(own, MoscowDay(call.now) + player);  // not the same for all
}
// No club's id goes into the turn: all clubs have the same common tasks at the same time.
std::vector<const Task*> CommonTasks(Call& call, bool ofWeek) {
    return ofWeek ? Choose(weekly, MoscowWeek(call.now)) : Choose(daily, MoscowDay(call.now));
}

// Counting ------------------------------------------------------------------------------------------------

int64_t DoneToday(Call& call, int64_t player, const std::string& kind) {
    // The day is compared, not cleared: a row left from an earlier day isn't found, so counting
    // starts anew at midnight without any reset.
    return call.db
        .Find("SELECT amount FROM club_deeds WHERE player = ? AND kind = ? AND day = ?", player, kind,
              MoscowDay(call.now))
        .Number(0);
}
void KeepDone(Call& call, int64_t player, const std::string& kind, int64_t amount) {
    // The key is player and kind, without the day, so this overwrites the row of an earlier day.
    // The amount is the new total, not what is added: read the old one first.
    call.db.Run("INSERT OR REPLACE INTO club_deeds(player, kind, day, amount) VALUES(?, ?, ?, ?)", player,
                kind, MoscowDay(call.now), amount);
}

int64_t Period(Call& call, bool ofWeek) { return ofWeek ? MoscowWeek(call.now) : MoscowDay(call.now); }

int64_t DoneTogether(Call& call, int64_t club, bool ofWeek, const std::string& kind) {
    // As with the deeds of a player, a row of a past period is simply not found. A day and a week
    // are told apart by ofWeek, which belongs to the key.
    return call.db
        .Find("SELECT amount FROM club_counts WHERE club = ? AND ofWeek = ? AND kind = ? AND period = ?",
              club, ofWeek, kind, Period(call, ofWeek))
        .Number(0);
}
void KeepTogether(Call& call, int64_t club, bool ofWeek, const std::string& kind, int64_t amount) {
    call.db.Run(
        "INSERT OR REPLACE INTO club_counts(club, ofWeek, kind, period, amount) VALUES(?, ?, ?, ?, ?)", club,
        ofWeek, kind, Period(call, ofWeek), amount);
}

// Rewards -------------------------------------------------------------------------------------------------

int32_t ClubShare(const Task& task) { return std::max(1, task.reward / 2); }  // as the phones show it

// Must be called once per task done, since it doesn't check that itself; CountForClub sees to it.
void RewardMember(Call& call, int64_t club, int64_t player, const Task& task) {
    const std::string title = task.title;
    // The member's experience travels in the text of the delivery, as "xp:100"; nothing else here
    // gives it to him.
    Deliver(call, player, "club", "Задание клуба", task.pay, title + " · xp:" + std::to_string(task.reward));
    // The player alone finds the row, as he can be in one club only. His contribution grows by
    // just what the club gets below: 60 for a reward of 120.
    call.db.Run("UPDATE club_members SET contribution = contribution + ? WHERE player = ?", ClubShare(task),
                player);
    ChangeTreasury(call, club, task.clubPay);
    LogOfClub(call, club, "task",
              Card(call, player).nick + ": личное задание, в общак +" + Fmt::Short(task.clubPay));
    AddClubXp(call, club, ClubShare(task));
}

// The club gets the whole reward, not half of it, and no member's contribution grows, since the
// task was done together.
void RewardClub(Call& call, int64_t club, bool ofWeek, const Task& task) {
    ChangeTreasury(call, club, task.clubPay);
    LogOfClub(call, club, "task",
              (ofWeek ? "Задание недели: " : "Задание дня: ") + std::string(task.title) + " · +" +
                  Fmt::Short(task.clubPay) + " в общак");
    AddClubXp(call, club, task.reward);
}

std::string TitleOf(const Task& task) {
    // The limit depends on the goal as well as the kind. When there is none, the title stays a
    // single line.
    const auto limit = LimitOfDay(task.kind, task.goal);
    return task.title + (limit.empty() ? "" : "\n(каждый — до " + limit + " в день)");
}

NClubTask Shown(const Task& task, int64_t done) {
    // Counting goes on past the goal, so progress is cut: 7 of 5 is shown as 5 of 5, while done is
    // judged by the full count.
    return {.kind = task.kind,
            .title = TitleOf(task),
            .goal = task.goal,
            .progress = std::min(done, task.goal),
            .reward = task.reward,
            .done = done >= task.goal,
            .pay = task.pay,
            .clubPay = task.clubPay};
}

// The bonus of the day ------------------------------------------------------------------------------------

int64_t BonusOf(const Club& club) { return FirstBonus + MoreBonus * club.level; }

void TakeBonus(Call& call, const NEmpty&, NClubsRes& reply) {
    const auto club = OwnClub(call);
    // The bonus is kept among the deeds under a kind of its own, by player and not by club:
    // changing clubs brings no second one that day.
    if (DoneToday(call, call.me, "bonus")) throw Refuse("Бонус дня уже получен — следующий после 00:00 МСК");
    KeepDone(call, call.me, "bonus", 1);
    Deliver(call, call.me, "money", "Бонус дня в клубе [" + club.tag + "]", BonusOf(club));
    ShowClub(call, club, reply);
}

// Adverts -------------------------------------------------------------------------------------------------

std::string PerkLines(const NClubPerks& perks) {
    // Each text begins with a line break, so the lines can be put right behind other text. Perks
    // of 0 are left out: 5 for xp and 2 for slots, the rest 0, give two lines.
    const struct {
        int32_t much;
        const char* text;
    } all[] = {{perks.xp, "\n+{0}% к опыту"},
               {perks.sto, "\n−{0}% на СТО"},
               {perks.taxi, "\n+{0}% к доходу такси"},
               {perks.job, "\n+{0}% к подработке"},
               {perks.slots, "\nМест в гараже: +{0}"}};
    std::string lines;
    for (auto& perk : all)
        if (perk.much > 0) lines += Engine::Strings::Format(perk.text, {std::to_string(perk.much)});
    return lines;
}

NMsg AdvertOf(Call& call, const NClub& club) {
    // Indexed by joinMode, so the order must follow JoinMode: Open, ByRequest, Closed. A new mode
    // needs a text here too.
    constexpr const char* joining[] = {"вступление свободное", "вступление по заявке", "вступление закрыто"};
    NMsg card;
    card.ck = "club";
    card.cid = club.id;
    card.ct = "[" + club.tag + "] " + club.name;
    card.cs = "Ур. " + std::to_string(club.level) + " · " + joining[club.joinMode] + PerkLines(club.perks);
    card.cp = club.color;
    card.cm = club.logo;
    card.cv = club.joinMode;
    card.ci = "Участников: " + std::to_string(club.members) + " из " + std::to_string(club.maxMembers);
    // Every player has at least level 1, so a least level of 0 or 1 shuts nobody out and isn't
    // mentioned.
    if (club.minLevel > 1) card.ci += "\nПринимают с " + std::to_string(club.minLevel) + " уровня";
    card.ci += Chat::Said(call, club.desc);
    return card;
}

void Advertise(Call& call, const NEmpty&, NClubsRes& reply) {
    // Without a rank given, any member down to a newcomer may advertise.
    const auto club = OwnClub(call);
    // Has to come first: the advert is made from reply.club, which this fills.
    ShowClub(call, club, reply);
    Chat::NeedAdvertised(Chat::Advertise(call, AdvertOf(call, *reply.club), club.region, AdvertEvery));
}

}  // namespace

void CountForClub(Call& call, int64_t player, const std::string& kind, int64_t counted) {
    const int64_t club = ClubOf(call, player);
    // What is done outside a club is not counted, not even for a club entered later that day.
    if (!club || std::ranges::find(own, kind, &Task::kind) == std::end(own)) return;
    const int64_t before = DoneToday(call, player, kind);
    // True only for the step that crosses the goal: with goal 5, going from 4 by 3 to 7 reaches
    // it, and the next call starts from 7 and does not. That is how a reward comes once, with no
    // mark kept. It holds only while counts never fall, so the amount must not be negative.
    auto reached = [&](const Task& task, int64_t from) {
        return task.kind == kind && from < task.goal && from + counted >= task.goal;
    };
    // Kept even if no task of today asks for this kind. The total goes with the player into
    // another club, so he can't finish the same task twice in a day.
    KeepDone(call, player, kind, before + counted);
    for (auto* task : OwnTasks(call, player))
        if (reached(*task, before)) RewardMember(call, club, player, *task);
    // One deed counts for the day and the week separately, and may finish a task of his own and
    // both common ones at once.
    for (bool ofWeek : {false, true}) {
        const int64_t together = DoneTogether(call, club, ofWeek, kind);
        KeepTogether(call, club, ofWeek, kind, together + counted);
        for (auto* task : CommonTasks(call, ofWeek))
            if (reached(*task, together)) RewardClub(call, club, ofWeek, *task);
    }
}

void FillTasks(Call& call, const Club& club, NClub& shown) {
    for (auto* task : OwnTasks(call, call.me))
        shown.mine.push_back(Shown(*task, DoneToday(call, call.me, task->kind)));
    // The weekly tasks go into shown.tasks, those of the day into shown.daily.
    for (bool ofWeek : {false, true})
        for (auto* task : CommonTasks(call, ofWeek))
            (ofWeek ? shown.tasks : shown.daily)
                .push_back(Shown(*task, DoneTogether(call, club.id, ofWeek, task->kind)));
    shown.bonusAmount = BonusOf(club);
    shown.bonusReady = !DoneToday(call, call.me, "bonus");
    // Needs shown.id, so the caller must have filled it before.
    shown.advertAt = Chat::NextAdvert(call, "club " + shown.id, AdvertEvery);
}

void AddClubTaskRoutes(Routes& routes) {
    routes.Post<NEmpty, NClubsRes>("/api/club/bonus", TakeBonus, Routes::Access::Session, Transaction::Safe);
    routes.Post<NEmpty, NClubsRes>("/api/club/bump", Advertise);
}

}  // namespace Server
