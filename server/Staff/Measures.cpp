// Measures: what the staff does for or against one player, each a row of the table below. A measure is one
// transaction: its change, the order to his phone, its line in the journal and what he is told. A phone that
// is off carries its orders out when it comes back.
#include <algorithm>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "server/Clubs/Clubs.h"
#include "server/Deals/CarNumbers.h"
#include "server/Features.h"
#include "server/Notes/Notes.h"
#include "server/Shows/AdminRoom.h"
#include "server/Shows/Broadcasts.h"
#include "server/Shows/GrantVip.h"
#include "server/Staff/PlayerCard.h"
#include "server/Staff/Sanctions.h"
#include "server/Staff/StaffFeature.h"
#include "server/Works/Works.h"

namespace Server {
void NamePatrons(Call& call);  // server/Charity
}  // namespace Server

namespace Server::Staff {
namespace {

using Engine::Strings::Cut;
using Engine::Strings::Length;
using Engine::Strings::Lower;
using Engine::Strings::Trim;

// In minutes these are 43200, 10080 and 525600.
constexpr int64_t LongestMute = 30 * 24 * 60, LongestJail = 7 * 24 * 60,
                  LongestBan = 365 * 24 * 60;  // minutes

// What one measure works with. It holds references to the call, the staff member and the request,
// so it must not outlive Act, which builds it. The reason arrives already trimmed and cut.
struct Case {
    Call& call;
    const Member& staff;
    const NStaffPlayerReq& request;
    int64_t player;
    std::string reason;
    std::string note = {};  // for the staff: a password, a code, or words

    std::string Because() const { return reason.empty() ? "" : " · " + reason; }
    // The reason is added to the text here, so callers should not put it in themselves.
    void Tell(AppId app, const std::string& title, const std::string& text) const {
        NoteFor(call, player, app, title, text + Because());
    }
    // To his phone, which keeps his record
    void Order(NAdminCmd order) {
        // An order with a text of its own keeps it, as ChangeNick needs for the new names; all
        // others carry the reason.
        order.text = order.text.empty() ? reason : order.text;
        Deliver(call, player, "admin", "", 0, Engine::Json::Write(order));
        Wait();
    }
    void Wait() {
        // Replaces the note, so a measure that has something else to show the staff must set it
        // after this.
        if (!call.server.Online(player)) note = "Решение ждёт входа игрока";
    }
    // The column name becomes part of the SQL, so pass only fixed names, never anything from a
    // request.
    void Set(const std::string& column, int64_t value) const {
        call.db.Run("UPDATE accounts SET " + column + " = ? WHERE id = ?", value, player);
    }
};

// What is done, for the journal; the sum where there is one
struct Done {
    std::string text;
    int64_t amount = 0;
};

// Takes the largest unit that divides evenly: 2880 is "2 сут.", 120 is "2 ч.", but 90 stays "90
// мин.".
std::string Term(int64_t minutes) {
    return minutes % 1440 == 0 ? std::to_string(minutes / 1440) + " сут."
           : minutes % 60 == 0 ? std::to_string(minutes / 60) + " ч."
                               : std::to_string(minutes) + " мин.";
}
// Refuses anything below 1 minute or above most, so zero can't stand for ever here as it does in a
// ban.
int64_t Minutes(const Case& c, int64_t most) {
    if (c.request.minutes < 1 || c.request.minutes > most) throw Refuse("Неверный срок");
    return c.request.minutes;
}

// Chats and access -----------------------------------------------------------------------------------------

Done Mute(Case& c) {
    const int64_t minutes = Minutes(c, LongestMute);
    // Counted from now and not added to a running mute: 60 minutes given during a longer mute
    // shorten it.
    c.Set("muteUntil", c.call.now + minutes * 60);
    c.Tell(AppId::Chat, "Чат ограничен администрацией", "До " + When(c.call.now + minutes * 60));
    return {"Мут на " + Term(minutes)};
}
Done Unmute(Case& c) {
    c.Set("muteUntil", 0);
    c.Tell(AppId::Chat, "Ограничение чата снято", "Решение администрации QEL");
    return {"Мут снят"};
}

Done BanPlayer(Case& c) {
    // A limit of 0 means that the staff member has none of his own.
    const int64_t limit = c.staff.Limits().banMinutes, most = limit ? limit : LongestBan;
    const int64_t minutes = c.request.minutes;  // 0 = for ever
    // With a limit of 1440, terms from 1 to 1440 pass and 0, the ban for ever, is refused. Without
    // one, 0 to 525600 pass.
    if (minutes < (limit ? 1 : 0) || minutes > most) throw Refuse("Ваш предел — бан на " + Term(most));
    Ban(c.call, c.player, minutes, c.reason);
    return {minutes ? "Бан на " + Term(minutes) : "Бан навсегда"};
}
Done UnbanPlayer(Case& c) {
    Unban(c.call, c.player);
    return {"Бан снят"};
}

Done Freeze(Case& c) {
    // The flag closes new deals, and offers he has already made are taken back separately. The
    // event "relogin" goes to his phone so that it learns of the change.
    c.call.db.Run("UPDATE accounts SET frozen = 1, frozenWhy = ? WHERE id = ?", c.reason, c.player);
    TakeBackOffers(c.call, c.player);
    c.call.Push(c.player, NEvt{.type = "relogin"});
    c.Tell(AppId::Bank, "Сделки заморожены", "Переводы, нотариус и биржа закрыты администрацией");
    return {"Заморожены переводы и сделки"};
}
Done Unfreeze(Case& c) {
    c.call.db.Run("UPDATE accounts SET frozen = 0, frozenWhy = '' WHERE id = ?", c.player);
    c.call.Push(c.player, NEvt{.type = "relogin"});
    c.Tell(AppId::Bank, "Заморозка снята", "Переводы и сделки снова доступны");
    return {"Заморозка снята"};
}

// Sends no Order, so it has to call Wait itself for the staff to hear that the player is away.
Done CallIn(Case& c) {
    Summon(c.call, c.staff.id, c.player, c.reason);
    c.Wait();
    return {"Вызов в беседу"};
}
Done LetGo(Case& c) {
    Release(c.call, c.staff.id, c.player, c.reason);
    return {"Отпущен из беседы"};
}

Done Notify(Case& c) {
    // Here the reason is the message itself. The table gives "notify" no Why, so its least length
    // is checked in this place.
    if (Length(c.reason) < NStaffPlayerReq::ShortestReason) throw Refuse("Напишите текст");
    const auto title = Cut(OneLine(c.request.title), NBroadcastReq::LongestTitle);
    Announce(c.call, {.by = c.staff.id, .target = c.player, .title = title, .text = c.reason});
    return {"Уведомление: " + title};
}

// It takes the place of the old one at once; the game asks for a new one after the login.
Done ResetPassword(Case& c) {
    // The password goes only into the note for the staff member. The returned text is what the
    // journal stores, and it must not contain the password; the recovery code below is handled the
    // same way.
    c.note = "temp:" + GiveTemporaryPassword(c.call, c.player);
    return {"Пароль сброшен на временный"};
}
Done Recover(Case& c) {
    c.note = "code:" + GiveCode(c.call, c.player);
    return {"Выдан код восстановления"};
}

Done Delete(Case& c) {
    // The right "delete" is not enough for a profile with a rank: that takes an owner.
    if (MemberOf(c.call, c.player).rank && c.staff.rank < Owner)
        throw Refuse("Профили администраторов удаляет только владелец");
    if (!StaffPasswordIs(c.call, c.request.password)) throw Refuse("Неверный пароль QEL");
    // Read before the profile goes, since the journal line needs the name afterwards.
    const auto nick = Server::Card(c.call, c.player).nick;
    DeleteProfile(c.call, c.player, c.reason);
    return {"Профиль удалён: " + nick};
}

// Accounts that only play the part of a player. This server makes none.
Done DeleteBot(Case& c) {
    // The table asks for no right here, so the rank is checked in this place, together with the
    // mark that the account is a bot.
    if (c.staff.rank < Owner || !c.call.db.Find("SELECT 1 FROM accounts WHERE id = ? AND bot", c.player))
        throw Refuse("Это не бот");
    DeleteProfile(c.call, c.player, "бот");
    return {"Бот удалён"};
}

// Money ----------------------------------------------------------------------------------------------------

int64_t Sum(const Case& c, int64_t most) {
    // A most of 0 means no limit of his own, and then MostMoney is the ceiling. Both bounds are
    // inclusive.
    const int64_t amount = c.request.amount;
    if (amount < NStaffPlayerReq::LeastSum) throw Refuse("Минимум " + Fmt::Rub(NStaffPlayerReq::LeastSum));
    if (amount > (most ? most : MostMoney)) throw Refuse("Ваш предел — " + Fmt::Rub(most ? most : MostMoney));
    return amount;
}

Done Compensate(Case& c) {
    const int64_t amount = Sum(c, c.staff.Limits().compensation);
    // The money travels through the player's inbox and is not written to his garage here.
    Deliver(c.call, c.player, "money", "Компенсация от администрации QEL", amount);
    c.Tell(AppId::Bank, "Компенсация: +" + Fmt::Rub(amount), "Администрация QEL");
    c.Wait();
    return {"Компенсация " + Fmt::Rub(amount), amount};
}
Done TakeMoney(Case& c) {
    const int64_t amount = Sum(c, c.staff.Limits().writeOff);
    c.Order({.act = "takemoney", .amount = amount});
    return {"Списано " + Fmt::Rub(amount), amount};
}
Done ZeroMoney(Case& c) {
    c.Order({.act = "zeromoney"});
    // The phone gets the order, and the server's copy is changed as well, so the card that Act
    // sends back does not show the old sums until the phone reports again.
    ChangeGarage(c.call, c.player, [](auto& g) { g.account = g.cash = g.savings = g.deposits = 0; });
    return {"Деньги обнулены"};
}
Done LiftArrest(Case& c) {
    c.Order({.act = "unarrest"});
    ChangeGarage(c.call, c.player, [](auto& g) { g.arrested = false, g.overdue = 0; });
    return {"Арест ФССП снят"};
}
Done ClearDebts(Case& c) {
    c.Order({.act = "cleardebt"});
    // Overdue payments and fines are wiped along with the debt.
    ChangeGarage(c.call, c.player, [](auto& g) { g.debt = g.overdue = g.fines = 0; });
    return {"Долги списаны"};
}
Done GiveVip(Case& c) {
    // Not a call of itself: this is the overload with four arguments, and 7 is the number of days.
    GiveVip(c.call, c.player, 7, c.reason);
    c.Wait();
    return {"VIP на 7 дней"};
}
Done TakeVip(Case& c) {
    EndVip(c.call, c.player, c.reason);
    return {"VIP снят"};
}

Done HidePatron(Case& c) {
    c.Set("charityHide", 1);
    // Comes after the column is set, so that the list of patrons is made with the new value.
    NamePatrons(c.call);
    c.Tell(AppId::Qel, "Топ меценатов", "Администрация QEL убрала вас из списка");
    return {"Убран из топа меценатов"};
}
Done ShowPatron(Case& c) {
    c.Set("charityHide", 0);
    NamePatrons(c.call);
    c.Tell(AppId::Qel, "Топ меценатов", "Администрация QEL вернула вас в список");
    return {"Возвращён в топ меценатов"};
}

// Jail -----------------------------------------------------------------------------------------------------

Done Jail(Case& c) {
    const int64_t minutes = Minutes(c, LongestJail);
    // A new term is added to one that is still running, unlike a mute. With now = 1000 and
    // jailUntil = 4600, 60 minutes give 8200; if the old term is over, they give 4600.
    c.call.db.Run(
        "UPDATE accounts SET jailUntil = max(jailUntil, ?1) + ?2, jailWhy = 'Решение администрации' WHERE "
        "id = ?3",
        c.call.now, minutes * 60, c.player);
    c.Order({.act = "jail", .minutes = minutes});
    return {"Тюрьма на " + Term(minutes)};
}
Done Unjail(Case& c) {
    c.call.db.Run("UPDATE accounts SET jailUntil = 0, jailWhy = '' WHERE id = ?", c.player);
    c.Order({.act = "unjail"});
    return {"Освобождён из тюрьмы"};
}

// Names ----------------------------------------------------------------------------------------------------

Done ChangeNick(Case& c) {
    const auto nick = OneLine(c.request.title);
    const auto space = nick.find(' ');
    // The first space parts the names: "A B C" becomes "A" and "B C". Without a space the whole
    // text is the first name and the last one is empty.
    const auto first = nick.substr(0, space), last = space == nick.npos ? "" : Trim(nick.substr(space));
    // Taken before the renaming, because the journal shows both the old and the new nick.
    const auto before = Server::Card(c.call, c.player).nick;
    const auto names = RenamePlayer(c.call, c.player, first, last,
                                    c.request.mid ? std::optional(c.request.middle) : std::nullopt);
    // Built from what RenamePlayer returned and not from the request, so the phone, the message
    // and the journal all get the names as it gave them back.
    const auto after = Trim(names.first + " " + names.last);
    // The three parts are joined with "|" in the order first, last, middle. Filling text also
    // keeps Order from putting the reason there.
    c.Order({.act = "setnick", .text = names.first + "|" + names.last + "|" + names.middle});
    c.Tell(AppId::Qel, "Ник изменён", "Администрация QEL сменила ваш ник на «" + after + "»");
    return {"Ник «" + before + "» → «" + after + "»"};
}

// Turns a key from the request into a colour of NickPaints. An unknown key gives an empty text, so
// only colours from that table reach the database.
std::string HexOf(const std::string& key) {
    const auto* style = std::ranges::find(NickPaints, key, &NickPaint::key);
    return style == NickPaints.end() ? "" : std::string(style->hex);
}

Done ChangeStyle(Case& c) {
    const auto prefix = OneLine(c.request.title);
    // An empty prefix is allowed and removes the old one.
    if (!prefix.empty()) NeedLength("Префикс", prefix, ShortestPrefix, LongestPrefix);
    // Pieces of words, compared in lower case and found anywhere in the prefix: "модер" also
    // catches "Модератор". New ones must be written in lower case or they will never match.
    constexpr std::string_view roles[] = {"админ", "модер", "владел", "поддерж", "vip",
                                          "вип",   "qel",   "admin",  "moder"};
    if (c.staff.rank < Owner &&
        std::ranges::any_of(
            roles, [lower = Lower(prefix)](auto role) { return lower.find(role) != lower.npos; }))
        throw Refuse("В префиксе нельзя упоминать роли");
    // Without a prefix its colour is emptied too, whatever the request says.
    c.call.db.Run("UPDATE accounts SET prefix = ?, prefixColor = ?, nickColor = ? WHERE id = ?", prefix,
                  prefix.empty() ? "" : HexOf(c.request.pxColor), HexOf(c.request.nickColor), c.player);
    c.call.Push(c.player, NEvt{.type = "relogin"});
    c.Tell(AppId::Qel, "Оформление ника", "Администрация QEL изменила, как выглядит ваш ник");
    return {prefix.empty() ? "Оформление ника" : "Префикс «" + prefix + "»"};
}

// Things ---------------------------------------------------------------------------------------------------

Done DeleteProp(Case& c) {
    const int64_t id = c.request.car;
    // A copy of its own. The iterator prop points into it, so the name can still be read after
    // ChangeGarage has removed the property from the stored garage.
    const auto garage = GarageOf(c.call, c.player);
    const auto prop = std::ranges::find(garage.propList, id, &NPropInfo::id);
    if (prop == garage.propList.end()) throw Refuse("У игрока нет такой недвижимости");
    c.Order({.act = "delprop", .car = id});
    ChangeGarage(c.call, c.player,
                 [&](auto& g) { std::erase_if(g.propList, [&](auto& p) { return p.id == id; }); });
    return {"Изъята недвижимость: " + prop->name};
}

Done CloseFirm(Case& c) {
    const auto firm = NeedFirm(c.call, c.request.car);
    // The request's car field holds the firm's id here. It is chosen by the sender, so the owner
    // is compared: NeedTerms has only checked the rank towards this player.
    if (firm.owner != c.player) throw Refuse("Это не его бизнес");
    // The sum that SellFirm returns goes into the journal as the amount.
    const int64_t sum = SellFirm(c.call, firm);
    c.Tell(AppId::Jobs, "QEL: бизнес закрыт", "«" + firm.name + "»");
    return {"Закрыт бизнес «" + firm.name + "»", sum};
}

Done DeleteClub(Case& c) {
    const int64_t id = ClubOf(c.call, c.player);
    if (!id) throw Refuse("Игрок не в клубе");
    const auto club = FindClub(c.call, id);
    // The player may be any member of the club, but deleting it hits its president. So the staff
    // member must stand above the president too, unless he is the president himself.
    const int64_t president =
        c.call.db.Find("SELECT player FROM club_members WHERE club = ? AND rank = ?", id, ClubRank::President)
            .Number(0);
    if (president != c.staff.id) c.staff.NeedAbove(c.call, president);  // whoever's card it was found on
    EndClub(c.call, club, c.reason);
    return {"Удалён клуб «" + club.name + "»"};
}

Done GivePlate(Case& c) {
    const auto key = GrantPlate(c.call, c.request.title, c.player);
    // The key keeps its "|" for the phone; only the journal text gets a space in its place.
    Deliver(c.call, c.player, "plate", "QEL: выдан номер", 0, key);
    c.Wait();
    return {"Выдан номер " + Engine::Strings::Replace(key, "|", " ")};
}

// A negative model number is answered with "?" before it can be used as an index.
std::string ModelName(const NCar& car) {
    const int32_t model = CustomCars::ModelFor(car.cm, car.model);
    return model < 0 ? "?" : Data::At(Data::Cars(), model).name;
}

Done GiveCar(Case& c) {
    const auto& r = c.request;
    // Has to come before Data::At, which takes the number as an index.
    if (!IsModel(r.model)) throw Refuse("Такой машины нет");
    const auto& model = Data::At(Data::Cars(), r.model);
    // Both years belong to the range. The colour is tested for being negative first, as the cast
    // to size_t would turn -1 into a huge number.
    if (r.year < model.y0 || r.year > model.y1 || r.color < 0 ||
        static_cast<size_t>(r.color) >= Art::CarColorHex.size())
        throw Refuse("Такой машины не выпускали");
    c.Order({.act = "givecar", .model = r.model, .year = r.year, .color = r.color});
    return {"Выдана " + model.name + ", " + std::to_string(r.year)};
}

// A gift that his phone has not taken yet never comes.
Done TakeGiftBack(Case& c) {
    // A gift still waiting is named by its inbox id with a minus: car = -57 means row 57. Owner,
    // kind and claimed are all part of the condition, so a row of another player, another order or
    // a gift already taken is not deleted, and the refusal follows.
    if (!c.call.db.Run("DELETE FROM inbox WHERE id = ? AND owner = ? AND claimed = 0 AND kind = 'admin' AND "
                       "payload ->> 'act' = 'givecar'",
                       -c.request.car, c.player))
        throw Refuse("Игрок уже получил эту машину — откройте карточку заново");
    return {"Отменена выдача: " + Cut(c.request.title, 60)};
}

// What decides is the car itself: places in the list shift with each removal.
Done TakeCar(Case& c) {
    const auto& r = c.request;
    // A negative id is a gift that is still in the inbox; there is no car in the garage to look
    // for.
    if (r.car < 0) return TakeGiftBack(c);
    // The id alone does not decide: model and year must agree with what the staff member saw on
    // the card.
    auto meant = [&](const NCar& car) {
        return car.id == r.car && car.model == r.model && car.year == r.year;
    };
    // A copy again, so that car stays valid for the journal line after the garage has been changed
    // below.
    const auto cars = GarageOf(c.call, c.player).cars;
    const auto car = std::ranges::find_if(cars, meant);
    if (car == cars.end()) throw Refuse("Этой машины у игрока уже нет");
    // That list is as old as his phone's last word.
    if (LeftGarage(c.call, c.player, r.car))
        throw Refuse("Машина продаётся или уже продана — в гараже её нет");
    // The field cm comes from the car that was found, the rest from the request.
    c.Order(
        {.act = "delcar", .model = r.model, .year = r.year, .color = r.color, .cm = car->cm, .car = r.car});
    ChangeGarage(c.call, c.player, [&](auto& g) { std::erase_if(g.cars, meant); });
    return {"Изъята " + ModelName(*car) + ", " + std::to_string(r.year)};
}

// The table ------------------------------------------------------------------------------------------------

enum Terms {
    // Each value is one bit, so a measure can join several: Above | Why | Daily is 1 + 4 + 8 = 13.
    Above = 1,  // takes, locks, renames, removes or opens an account: nobody does that to his equals
    Other = 2,  // gives or frees: nobody below the owner does that for himself
    Why = 4,    // needs a reason
    Daily = 8   // below rank 6 once a day for each player
};
struct Measure {
    std::string_view action, right;  // "": every member of the staff
    int terms;
    Done (*run)(Case& c);
};
// The first word is what the request sends and what the journal stores, so the table in
// Journal.cpp has to know it as well. The right may differ from it: "unfreeze" needs "freeze", and
// "delcar" needs "givecar". New measures need only a function and a row here.
constexpr Measure measures[] = {
    {"mute", "", Above, Mute},
    {"unmute", "", Other, Unmute},
    {"ban", "ban", Above | Why, BanPlayer},
    {"unban", "unban", Other, UnbanPlayer},
    {"freeze", "freeze", Above | Why, Freeze},
    {"unfreeze", "freeze", Other, Unfreeze},
    {"summon", "", Above, CallIn},
    {"release", "", Other, LetGo},
    {"notify", "", 0, Notify},
    {"compensate", "compensate", Other | Daily, Compensate},
    {"takemoney", "takemoney", Above | Why | Daily, TakeMoney},
    {"zeromoney", "zeromoney", Above | Why, ZeroMoney},
    {"unarrest", "unarrest", Other, LiftArrest},
    {"cleardebt", "cleardebt", Other | Why, ClearDebts},
    {"jail", "jail", Above | Why, Jail},
    {"unjail", "unjail", Other, Unjail},
    {"resetpass", "resetpass", Above, ResetPassword},
    {"recovery", "recovery", Above, Recover},
    {"vip7", "vip7", Other, GiveVip},
    {"vipoff", "vipoff", Above, TakeVip},
    {"charityhide", "charityhide", Above, HidePatron},
    {"charityshow", "charityhide", Other, ShowPatron},
    {"nick", "nick", Above, ChangeNick},
    {"style", "style", Above, ChangeStyle},
    {"delprop", "delprop", Above | Why, DeleteProp},
    {"delwork", "delwork", Above | Why, CloseFirm},
    {"delclub", "delclub", Above | Why, DeleteClub},
    {"giveplate", "giveplate", Other, GivePlate},
    {"givecar", "givecar", Other | Why, GiveCar},
    {"delcar", "givecar", Above | Why, TakeCar},
    {"delete", "delete", Above | Why, Delete},
    {"delbot", "", Above, DeleteBot},
};

// All checks that the table can express are made here, before the measure runs. Those that depend
// on the request's content, such as sums and terms, are left to the measures themselves.
void NeedTerms(const Case& c, const Measure& measure) {
    const int terms = measure.terms;
    if (!measure.right.empty()) c.staff.Need(measure.right);
    // An owner may restyle anybody, himself included, where NeedAbove would stand in the way.
    const bool ownStyle = measure.action == "style" && c.staff.rank == Owner;
    if ((terms & Above) && !ownStyle) c.staff.NeedAbove(c.call, c.player);
    if (terms & Other) c.staff.NeedOther(c.player);
    // Taking back a gift that was not collected needs no reason, though "delcar" otherwise does.
    const bool gift = measure.action == "delcar" && c.request.car < 0;
    if ((terms & Why) && !gift && Length(c.reason) < NStaffPlayerReq::ShortestReason)
        throw Refuse("Укажите причину");
    // The count goes by player and action, not by who did it: a compensation from one member of
    // the staff bars a second one by another until midnight in Moscow. The entry is written only
    // after the measure has run, so a refused attempt does not count.
    if ((terms & Daily) && c.staff.rank < 6 &&
        Times(c.call, measure.action, c.player, MidnightInMoscow(c.call.now)))
        throw Refuse("Сегодня эту меру к игроку уже применяли — не больше одного раза в сутки");
}

void Act(Call& call, const Member& staff, const NStaffPlayerReq& request, NStaffPlayerRes& reply) {
    const auto* measure = std::ranges::find(measures, request.action, &Measure::action);
    if (measure == std::end(measures)) throw Refuse("Такой меры нет");
    NeedPlayer(call, request.player);
    const bool notice = request.action == "notify";
    // A notice may be longer and is only trimmed, while any other reason is forced onto one line.
    Case c{call, staff, request, request.player,
           Cut(notice ? Trim(request.reason) : OneLine(request.reason),
               notice ? NBroadcastReq::LongestText : NStaffPlayerReq::LongestReason)};
    NeedTerms(c, *measure);
    // A refusal inside throws, and then neither the journal line nor the reply below is reached.
    const auto done = measure->run(c);
    staff.Log(call, {measure->action, request.player, done.text + c.Because(), done.amount});
    reply.note = c.note;
    // Read after the change, so the staff member gets the card as it is now.
    reply.player = PlayerFor(call, request.player);
}

void ChangePost(Call& call, const Member& staff, const NOwnerAdminReq& request, NRes&) {
    // Switching the post off is an appointment to rank 0, and the role in the request is then
    // ignored.
    const int32_t rank = request.on ? request.role : 0;
    if (rank < 0 || rank > 6) throw Refuse("Такой должности нет");
    // The new rank must be below one's own: rank 5 can give 4 at most. The zga mark can be given
    // only by an owner.
    if (rank >= staff.rank || (staff.rank < Owner && request.zga))
        throw Refuse("Назначать можно только на должности ниже своей");
    // The player's present rank counts too, so nobody can demote his equals by giving them a low
    // post.
    staff.NeedAbove(call, request.player);
    Appoint(call, request.player, rank, request.zga, staff.id);
}

}  // namespace

void AddMeasures(Desk& desk) {
    // One route serves the whole table, so the right of the single measure is asked later, in
    // NeedTerms.
    desk.Post<NStaffPlayerReq, NStaffPlayerRes>("/api/qel/admin/player", 1, Act);
    desk.Post<NOwnerAdminReq, NRes>("/api/qel/owner/admin", "appoint", ChangePost);
}

}  // namespace Server::Staff
