// What the mentor says, where he points, and what he waits for: the first hour of the game, in ten steps. The
// screens know nothing of it. He finds their controls by what they show, so their texts are part of this
// file.
#include <algorithm>

#include "Game/Cars/Workshop.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Payments.h"
#include "Game/Player/FirstSteps.h"
#include "Game/Tables/Data.h"
#include "Net/Trade/NetTrade.h"
#include "UI/Tutor/Finders.h"
#include "UI/Tutor/State.h"

using enum AppId;

namespace Tutor {
namespace {

bool Has(CarState state) {
    // False for a player without cars, so every condition built on it has to say for itself what
    // an empty garage means.
    return std::ranges::any_of(Game::S->cars, [=](auto& car) { return car->state == state; });
}
// Holds only while the repair lasts. Conditions that must stay true after it add a lasting sign
// such as Marked("sto"); the sale step uses the opposite to wait until no car is in repair.
bool CarAtSto() { return Has(CarState::Sto); }

// Money
bool Deposited() { return Marked("deposit") || Game::S->cash < 1; }
// The sheet is known by the text it shows. If that text changes on the bank's screen, it must
// change here too, or the lines about the deposit lose track of the player.
bool DepositSheet() { return SheetUp("Внести наличные"); }
// Lets a player pass who has nothing to pay in. With less than 1 in cash Deposited holds at once,
// and since the lines about "Макс" and "Подтвердить" accept it too, he isn't kept waiting for a
// sheet he has no use for.
bool DepositSheetOrDone() { return DepositSheet() || Deposited(); }
// The way back from the "Макс" line when the player closes the sheet without paying in. After a
// deposit the sheet is gone as well, but then the mark is set, and its absence is no reason to ask
// for "Внести" again.
bool NoDepositSheet() { return !DepositSheet() && !Marked("deposit"); }
// By what the sheet shows: one closed meanwhile begins at nothing, and a key pressed after "Макс" adds to it.
bool MaxOrDone() { return Deposited() || (DepositSheet() && SheetUp(Fmt::Rub(Game::S->cash))); }

// Work
bool Worked() { return Game::S->statJobs > 0; }
// A job index of 0 or more is a shift under way; a negative one means none. Worked is added so
// that the answer stays true once the shift is over: the last line of this step goes back when
// Working fails, and would otherwise send a player who has just been paid to look for a vacancy
// again.
bool Working() { return Game::S->job >= 0 || Worked(); }

// The auction. A lot that he has won counts until its car is there: it comes with a later answer.
bool LeadsTutorLot() {
    // Stays true from the bid to the arrival of the car. While bidding runs, playerLeads carries
    // it; when the lot is finished, CarStillToCome does. Without the second half the last line of
    // the auction step could fall back to bidding in the gap between the win and the car.
    return std::ranges::any_of(Game::S->lots, [](auto& lot) {
        return lot->tutor && (lot->playerLeads || (lot->finished && NetTrade::CarStillToCome(*lot)));
    });
}
// True when the bid button is there or is no longer needed. The same condition leads from
// "Участвовать в торгах" to the bid and, turned round, leads back if the player leaves the lot.
// The lead must count here, since the button need not stay on screen after the bid.
bool MayBid() { return Named("TutorBid") || LeadsTutorLot(); }
// Looks at the count of purchases and not at the garage, so the step does not depend on the car
// still being there.
bool BoughtCar() { return Game::S->statBought > 0; }

// Not even for the cheapest lot that is held for him
bool CannotBid() {
    // Tells having no open lot apart from having lots that are all too dear. The lots are
    // requested only when a line of the auction step begins, so before that the list may hold
    // none, and the player must not be called stuck for it.
    bool any = false;
    for (auto& lot : Game::S->lots) {
        // Only open lots held for the player matter: other lots would make him look able to bid
        // where the lesson does not send him, and finished ones take no bid.
        if (!lot->tutor || lot->finished) continue;
        any = true;
        // One affordable lot is enough. With start prices of 40 000, 55 000 and 70 000, a player
        // who can spend 45 000 is not stuck, while one with 30 000 is. The start price will do for
        // the test because the lesson asks for a bid at exactly that price.
        if (lot->playerLeads || lot->startPrice <= Game::Spendable()) return false;
    }
    // The loop passes over finished lots, so a lot already won is looked for here. Otherwise a
    // player whose money went into the winning bid would be sent to work while his car is on its
    // way. The help line waits for the opposite of this result, so it ends as soon as a lot comes
    // within reach.
    return any && !LeadsTutorLot();
}

// The service station. Where no repair helps, or none can be paid, it teaches nothing.
bool NothingToRepair() {
    // Remembers whether there was a car to judge at all. With an empty garage, or with the only
    // car in repair, the answer is false: that nothing can be repaired is said only of cars that
    // stand idle.
    bool idle = false;
    for (auto& car : Game::S->cars) {
        // A car in another state can't be handed in now, so it says nothing about whether a repair
        // is possible.
        if (car->state != CarState::Idle) continue;
        idle = true;
        // A service counts only if it passes both tests for the same car: it adds at least one
        // point, and the player can pay for it now. One that adds 5 points for 30 000 is no help
        // to a player with 20 000, nor is a cheap one that adds nothing. The first match on any
        // idle car settles the matter, and the step is worth teaching.
        if (std::ranges::any_of(Data::Sto(), [&](auto& service) {
                return Game::StoPoints(*car, service) >= 1 &&
                       Game::StoCost(*car, service) <= Game::Spendable();
            }))
            return false;
    }
    // Reached only when no idle car has a useful repair within the player's means. As this depends
    // on what he can spend, the answer may change while the step is open, for instance when wages
    // come in.
    return idle;
}
// A car on sale counts: nobody knows when its buyer comes.
bool SoldCar() { return Ideas::Done("list"); }
// Any of four ends the step: a car in repair, a car already put up for sale or sold, a repair
// noted earlier, or nothing worth repairing. The step's `needless` denies the first three, so when
// both hold, NothingToRepair alone is the cause, and the step passes without praise. A new way to
// finish must be added to `needless` as well, or it would go unpraised.
bool Repaired() { return CarAtSto() || SoldCar() || Marked("sto") || NothingToRepair(); }
// The label stands in the list of repairs and tells that the list is open. Once the repair is
// ordered the list may close; the car at the station then keeps this true, so the last line
// doesn't return to "Выбрать ремонт". If the label is reworded on that screen, it has to be
// reworded here.
bool RepairsShown() { return OnScreen("Рост стоимости") || CarAtSto(); }
// Leads from "Госвыкуп" to the line about the sum and, when the sheet is closed again, back from
// it. The step itself ends by SoldCar and not by this, so opening the sheet sells nothing in the
// eyes of the tutorial.
bool SellSheet() { return SheetUp("Госвыкуп ТС"); }

// Level 3 or higher, so a jump from 2 to 4 passes too. The number also stands in words in the
// texts of the first and last steps; change them together.
bool ThirdLevel() { return Game::S->level > 2; }

}  // namespace

// clang-format off
const std::vector<Step> Steps = {
    {
        .title = "Добро пожаловать в «Вендаро»",
        .text = "Вы — вендарощик. Схема простая: купить машину дешевле рынка, привести её в порядок и продать дороже. Деньги растут — открываете бизнес, автобазу, свой автосалон и бренд. Я проведу вас по первым шагам до 3 уровня. Пока идёт обучение, вы играете один — без чатов и сделок с игроками.",
        .button = "Начнём",
        .beats = {
            {.say = "Здорово! Я Duvaz, механик. Тридцать лет кручу гайки и перепродаю машины — научу и вас. Схема простая: купить дешевле рынка, привести в порядок и продать дороже."},
            {.say = "Весь бизнес — в этом телефоне: банк, подработка, аукцион, гараж, СТО. Приложения открываются как на обычном смартфоне, а я покажу, куда нажимать."},
            {.say = "Пока идёт обучение, вы играете один — чаты и сделки с игроками откроются после него. Голос выключается кнопкой с динамиком, а «—» сворачивает меня в уголок."},
        },
    },
    {
        .title = "Деньги: счёт и наличные",
        .text = "«Zorozozo» — ваш банк. Со счёта платят за машины, ремонт и налоги, наличные лежат в кошельке. Внесите наличные на счёт: «Внести» → «Макс» → «Подтвердить». Крупные и «чёрные» наличные банк проверяет по 115-ФЗ. Копилка и вклады приносят проценты.",
        .button = "Понятно",
        .app = Bank,
        .beats = {
            {.say = "Начнём с денег. Вот «Zorozozo» — ваш банк. Откройте его.", .point = Icon(Bank), .until = Opened(Bank), .wait = true},
            {.say = "Сверху — ваш счёт: с него платят за машины, ремонт и налоги. Наличные — в кошельке, их видно на главном экране. Положим их на счёт: нажмите «Внести».", .point = Spot(Bank, "=Внести"), .until = DepositSheetOrDone, .inApp = Bank, .wait = true},
            {.say = "Сумму можно набрать цифрами, а «Макс» подставит все наличные сразу. Нажмите «Макс».", .point = InSheet(Bank, "=Макс"), .until = MaxOrDone, .back = NoDepositSheet, .inApp = Bank, .wait = true},
            {.say = "Теперь зелёная кнопка «Подтвердить» — деньги лягут на счёт сразу, банкомат без комиссии.", .point = InSheet(Bank, "=Подтвердить"), .until = Deposited, .back = [] { return !MaxOrDone(); }, .inApp = Bank, .wait = true},
            {.say = "Важно — 115-ФЗ. Банк проверяет, откуда наличные. Крупное внесение, от 500 000 ₽, иногда задерживают на проверку на 10–15 секунд — потом деньги зачислят.", .inApp = Bank},
            {.say = "А «чёрные» наличные — с разборки краденых машин и других тёмных дел — банк проверяет почти всегда: их могут изъять, а вас задержать за отмывание. Зарплата и честные продажи — чистые деньги.", .inApp = Bank},
            {.say = "Копилка и вклады приносят проценты — свободные деньги не должны лежать без дела. Кредиты откроются с 10 уровня.", .inApp = Bank},
        },
    },
    {
        .title = "Первый заработок — подработка",
        .text = "Без денег начинают с «Подработки»: выберите вакансию и отработайте смену — зарплата придёт сразу, растёт и опыт. Отработайте одну смену.",
        .app = Jobs,
        .done = Worked,
        .beats = {
            {.say = "Денег пока немного — подработаем. Откройте «Подработку».", .point = Icon(Jobs), .until = Opened(Jobs), .wait = true},
            {.say = "Выберите вакансию и нажмите зелёную «Откликнуться» — смена начнётся сразу.", .point = Spot(Jobs, "=Откликнуться"), .until = Working, .inApp = Jobs, .wait = true},
            {.say = "Смена началась! Ждать в приложении не нужно: зарплата и опыт придут сами, когда смена закончится.", .back = [] { return !Working(); }},
        },
    },
    {
        .title = "Первая машина — аукцион",
        .text = "На «Аукционе» машины уходят дешевле рынка. Для вас придержаны три дешёвые машины с меткой «Только для вас»: нажмите «Участвовать в торгах» и сделайте ставку — на обучении торги закрываются через 10 секунд после неё. Купите первую машину.",
        .app = Auction,
        .done = BoughtCar,
        .stuck = CannotBid,
        .help = {.say = "На первую ставку денег пока не хватает. Отработайте смену в «Подработке» — и сразу вернёмся к торгам, машины подождут.", .point = Icon(Jobs), .until = [] { return !CannotBid(); }, .wait = true},
        .beats = {
            {.say = "Теперь самое интересное — первая машина! «Аукцион» лежит в папке «Бизнес». Откройте его.", .point = Icon(Auction), .until = Opened(Auction), .enter = NetTrade::SpawnTutorLots, .wait = true},
            {.say = "Я придержал для вас три дешёвые машины — они сверху, с жёлтой меткой «Только для вас». Их видите только вы, боты на них не ставят. Нажмите «Участвовать в торгах».", .point = LessonLot(), .until = MayBid, .inApp = Auction, .enter = NetTrade::SpawnTutorLots, .wait = true},
            {.say = "Ставки делают кнопками, под каждой — итоговая сумма. Нажмите первую: это ставка по стартовой цене. Деньги спишутся, только если выиграете.", .point = Obj(Auction, "TutorBid"), .until = LeadsTutorLot, .back = [] { return !MayBid(); }, .inApp = Auction, .wait = true},
            {.say = "Ставка принята — вы лидируете! На обучении торги закрываются через 10 секунд после вашей ставки. Ещё чуть-чуть — и машина ваша.", .back = [] { return !LeadsTutorLot(); }},
        },
    },
    {
        .title = "Ремонт — СТО",
        .text = "Чем лучше состояние, тем дороже машина. На «СТО» нажмите «Выбрать ремонт» и смотрите на «Рост стоимости»: ремонт должен окупаться. На обучении первый ремонт занимает минуту. Отдайте машину в ремонт.",
        .app = Sto,
        .done = Repaired,
        .needless = [] { return !CarAtSto() && !SoldCar() && !Marked("sto"); },
        .beats = {
            {.say = "Машина ваша, поздравляю! Её настоящее состояние теперь видно в гараже. Чем лучше состояние, тем дороже машина. Откройте «СТО».", .point = Icon(Sto), .until = Opened(Sto), .wait = true},
            {.say = "Нажмите «Выбрать ремонт» у вашей машины.", .point = Spot(Sto, "=Выбрать ремонт"), .until = RepairsShown, .inApp = Sto, .wait = true},
            {.say = "Смотрите на «Рост стоимости»: если он зелёный, ремонт окупится при продаже на ReruDuvoе. Выберите такой и нажмите «Ремонт · …». На обучении первый ремонт займёт всего минуту.", .point = Obj(Sto, "TutorRepair"), .back = [] { return !RepairsShown(); }, .inApp = Sto},
        },
    },
    {
        .title = "Продажа",
        .text = "Продать можно на «ReruDuvoе» — дороже, но покупателя придётся подождать, — или сразу государству: «Госвыкуп» в «Гараже», 75% рынка, деньги сразу. Продайте машину.",
        .app = Garage,
        .done = SoldCar,
        .beats = {
            {.say = "Теперь про продажу. «Продать» — объявление на ReruDuvoе: дороже, но покупателя придётся подождать. «Госвыкуп» — государство купит сразу за 75% рынка."},
            {.say = "Ремонт идёт — машина вернётся в гараж сама, это около минуты. Подождём.", .until = [] { return !CarAtSto(); }, .wait = true},
            {.say = "Машина ждёт в гараже. Откройте «Гараж».", .point = Icon(Garage), .until = Opened(Garage), .wait = true},
            {.say = "Нажмите на вашу машину.", .point = GarageCar(), .until = [] { return OnScreen("Госвыкуп") || SoldCar(); }, .inApp = Garage, .wait = true},
            {.say = "Для первой сделки — «Госвыкуп»: деньги сразу. Нажмите его. Хотите дороже — «Продать» на ReruDuvoе, но покупателя придётся подождать.", .point = Spot(Garage, "=Госвыкуп"), .until = SellSheet, .back = [] { return !OnScreen("Госвыкуп"); }, .inApp = Garage, .wait = true},
            {.say = "Проверьте сумму и нажмите «Продать за …» — деньги придут на счёт сразу.", .point = InSheet(Garage, "Продать за"), .back = [] { return !SellSheet(); }, .inApp = Garage},
        },
    },
    {
        .title = "Документы — Zezodezi",
        .text = "В «Госслуге» машину ставят на учёт (номера, СТС), оформляют ОСАГО и КАСКО, платят налоги и штрафы, оформляют статус: самозанятый, ИП, ООО. Машина на учёте и с ОСАГО стоит дороже и нужна для аренды и такси.",
        .button = "Понятно",
        .app = Gos,
        .beats = {
            {.say = "Теперь документы. В «Госслуге» машину ставят на учёт — номера и СТС, оформляют ОСАГО и КАСКО, платят налоги и штрафы.", .point = Icon(Gos)},
            {.say = "Машина на учёте и с ОСАГО стоит дороже — без этого её не сдать в аренду и не выпустить в такси. Там же оформляют статус: самозанятый, ИП, ООО."},
        },
    },
    {
        .title = "Что такое бизнес",
        .text = "Самозанятый сдаёт машины в аренду. ИП — ещё такси и офисы в городах. ООО — автобаза с автобусами и фурами, дилерский центр, выход на биржу. В «Моё дело» открывают свой бизнес и нанимают игроков. Статус оформляется в «Госслуге» → «Бизнес» с 2 уровня.",
        .button = "Понятно",
        .app = Biz,
        .beats = {
            {.say = "Подкопите денег — и открывайте своё дело. Самозанятый сдаёт машины в аренду, ИП — ещё такси и офисы, ООО — автобаза, автосалон и биржа."},
            {.say = "В «Моём деле» нанимают сотрудников, а статус оформляют в «Госслуге», в разделе «Бизнес», со второго уровня.", .point = Icon(Biz)},
        },
    },
    {
        .title = "Что, где и когда",
        .text = "«Телега» — чаты игроков (общий, регион, клуб, личка). «Клубы» — команды с общаком и бонусами. «Война клубов» — битвы за города, в том числе объявленные, — в 14:00, 18:00 и 20:00 МСК. «ReruDuvo» и «Аукцион Live» — сделки с игроками. «Номера» — красивые номера. «VIP» — бонусы и золотой ник. Всё это откроется после обучения.",
        .button = "Понятно",
        .beats = {
            {.say = "Немного о жизни вокруг. «Телега» — чаты игроков, «Deruvuziы» — команды с общаком и бонусами, «Война клубов» — битвы за города в 14:00, 18:00 и 20:00 по Москве."},
            {.say = "«Рынок» и «Аукцион Live» — сделки с игроками, «Номера» — красивые номера, «VIP» — бонусы и золотой ник. Всё это откроется, как только закончим."},
        },
    },
    {
        .title = "Дойдите до 3 уровня",
        .text = "Опыт дают смены, покупки, ремонт и продажи. На 3 уровне обучение закончится — вы выйдете к игрокам и получите награду 200 000 ₽.",
        .app = Jobs,
        .done = ThirdLevel,
        .xp = 0,
        .beats = {
            {.say = "Последнее задание — дойдите до третьего уровня. Опыт дают смены, покупки, ремонт и продажи. Как дойдёте — выпущу вас к игрокам и вручу 200 000 ₽!", .point = Icon(Jobs)},
        },
    },
};
// clang-format on

}  // namespace Tutor
