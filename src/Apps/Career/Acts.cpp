// What the player does in his service: a question where it costs him something, a request, and what he hears.
#include <algorithm>

#include "Apps/Career/Career.h"
#include "Engine/Strings.h"
#include "Game/Cars/CarFacts.h"
#include "Game/Fmt.h"
#include "Game/Plates/SpecialPlates.h"
#include "Net/Wire/WirePlates.h"
#include "UI/Links.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Phone/Toasts.h"

using namespace Engine;
using Strings::Literal;

namespace Career {

// Each request in this file goes through this one action. The reply becomes the shown career only
// when the server says ok, so a refusal leaves the last known state as it was.
ServerAction<NGsRes> acting{[](auto& reply) {
    if (reply->ok) career.Take(reply);
}};

namespace {

using Told = ServerAction<NGsRes>::Told;

void Toast(const char* text) { Phone::I->Toast(text); }

// Makes the callback that Ask runs when the answer comes. Title and button are captured by value,
// because News has long returned by then. The server's own title, where it sends one, goes before
// the one given here.
Told News(std::string title, std::string button = "Отлично") {
    return [=](auto& reply) {
        if (reply->news.empty()) return;  // it was over already
        Sfx::Win();
        Toasts::Outcome(AppId::Career, reply->newsTitle.empty() ? title : Literal(reply->newsTitle),
                        Literal(reply->news), {{button, {}, Btn::Primary}});
    };
}

// The ceremony: the new shoulder boards and what is said to them
void Ceremony(const Net::Reply<NGsRes>& reply) {
    Sfx::Win();
    // The builder keeps its own copy of the reply, since it is handed to the sheet and must not
    // lean on the reference passed in here.
    auto build = [reply](Ui& ui) {
        const auto& metal = MetalOf(reply->key);
        const auto color = NetUi::ServiceColor(reply->key);
        Ui panel = Lux::Panel(ui, metal, U::Hex("#141E3A"), U::Hex("#04060D"), U::A(color, 0.3f), 20, 10);
        Lux::T(panel.Root, Lux::Track(Literal(reply->facFull)), 9, U::A(color, 0.95f), Align::MiddleCenter,
               U::Wt::SemiBold);
        Insignia(panel.Row(150, 0, Align::MiddleCenter), reply->ins, reply->key, 140);
        panel.W(Literal(reply->rankName), 24, U::Wt::Bold, White, Align::MiddleCenter);
        panel.W(Literal(reply->rankSub), 12, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
        Lux::Ornament(panel.Root, metal, 180);
        panel.W(Literal(reply->news), 13, U::Wt::Regular, GoldHi, Align::MiddleCenter);
        // Crime is tested before levels, so a service with both set gets the crime group's answer.
        const char* answer = reply->crime ? "Уважаю!" : reply->levels ? "Принято!" : "Служу Отечеству!";
        Lux::WideButton(panel, answer, metal, ui.Close, {.icon = Ic::Check});
    };
    const auto title = reply->newsTitle.empty() ? "Повышение" : Literal(reply->newsTitle);
    // The answer may come after he has gone to another app. Then a toast with the new rank is all
    // he gets, and no sheet opens over what he is doing.
    if (Phone::CurrentApp() != AppId::Career) return Phone::I->Toast(title + ": " + Literal(reply->rankName));
    Phone::I->Sheet(title, build, &CareerApp::th);
}

// All on his page is new: he reads it from the top. The plate of his old service goes with it.
void BeginAnew() {
    Links::CheckServicePlate(true);
    // The tab number means this app's tabs, so it is opened only while the career is in front.
    if (Phone::CurrentApp() == AppId::Career) Phone::I->OpenTab(0);
}

// Empty when no car carries a service plate. The sentence brings its own trailing space, so the
// questions below can join it in without a test.
std::string PlateGoes() {
    const auto car = Game::CarOfService();
    return car ? "Служебный номер на " + Game::CarName(*car) + " станет обычным, новый стоит " +
                     Fmt::Rub(NGsPlateRes::Fee) + ". "
               : "";
}

// What he has begun counts for nothing when he goes.
std::string WorkGoes(const NGsRes& now) {
    // One loss at most is named, the first that fits: live cases of a crime member, then an
    // officer's case, then a shift. A member on shift with a live robbery thus reads about the
    // robbery and not about the shift.
    if (now.crime && std::ranges::count(now.cases, NGsCase::Live, &NGsCase::status))
        return "Начатые дела сорвутся, куша не будет. ";
    if (now.caseId) return "Начатый выезд не засчитается. ";
    return now.duty >= 0 ? "Начатая смена не засчитается. " : "";
}

// Who comes back has his rank, but waits for the next one as long as a newcomer.
std::string WaitBegins(const NGsRes& now) { return now.top ? "" : "Срок до повышения начнётся заново. "; }

// A robbery that began with this shift fails when that is broken off; earlier ones go on.
std::string LootGoes() {
    // A case belongs to this shift when its start equals the shift's start exactly. With dutyFrom
    // 1000, a live case begun at 1000 is lost and one begun at 400 is not. The lambda reads
    // through now, so it may run only after the null test in the return.
    const auto now = career.Last();
    const auto begunNow = [&](const NGsCase& one) {
        return one.status == NGsCase::Live && one.at == now->dutyFrom;
    };
    return now && now->crime && std::ranges::any_of(now->cases, begunNow) ? " Куша не будет." : "";
}

// A first entry and a transfer are the same request. The tab is turned first and the news shown
// after it. News is made inside the callback, because its button depends on the reply.
void Enter(int32_t service) {
    acting.Ask("/api/gs/join", NGsReq{.f = service}, [](auto& reply) {
        BeginAnew();
        News("Вы на службе", reply->levels ? "Приступить" : "Есть!")(reply);
    });
}

}  // namespace

void Join(const NGsFac& service) {
    const auto now = career.Last();
    // Without a service, or before any answer has come, there is nothing to lose, so the request
    // goes out without a question.
    if (!now || now->fac < 0) return Enter(service.id);
    // The parts that may be empty end in a space and stand between full sentences, so the text
    // reads well with any of them left out. The button keeps only the id, not the reference to the
    // service.
    Phone::I->Alert(
        "Перевестись: " + Literal(service.name) + "?",
        "Вы покинете «" + Literal(now->facName) + "», а «" + Literal(now->rankName) +
            "» останется в трудовой книжке. " + PlateGoes() + WorkGoes(*now) +
            (now->month >= 1 ? "Расчёт за отработанные дни придёт сразу. " : "") +
            "Повышение на новом месте — не раньше чем через 3 игровых месяца.",
        {{"Отмена", {}, Btn::Ghost}, {"Перевестись", [id = service.id] { Enter(id); }, Btn::Primary}});
}

void Leave() {
    const auto now = career.Last();
    if (!now || now->fac < 0) return;
    // The month count picks the last sentence: with no shift worked this month he is told there is
    // no final pay, from one shift on that it comes at once.
    Phone::I->Alert("Уволиться: " + Literal(now->facName) + "?",
                    "«" + Literal(now->rankName) +
                        "» останется в трудовой книжке — если вернётесь, вас восстановят. " +
                        WaitBegins(*now) + PlateGoes() + WorkGoes(*now) +
                        (now->month < 1 ? "В этом месяце смен не было — расчёта не будет."
                                        : "Расчёт за отработанные дни месяца придёт сразу."),
                    {{"Остаться", {}, Btn::Ghost},
                     {"Уволиться",
                      [] {
                          acting.Ask("/api/gs/leave", NGsReq(), [](auto&) {
                              BeginAnew();
                              Toast("Вы уволились");
                          });
                      },
                      Btn::Danger}});
}

// The toast waits for the answer, so he is not told of a shift before the server has replied.
void Start(int32_t kind) {
    acting.Ask("/api/gs/duty", NGsReq{.k = kind}, [](auto&) { Toast("Вы заступили на смену"); });
}
void Finish() { acting.Ask("/api/gs/finish", NGsReq(), News("Смена окончена")); }
// LootGoes starts with a space, unlike the other parts, because it follows the last full stop. It
// is worked out when the question opens, not when he presses the button.
void Cancel() {
    Phone::I->Alert("Прервать смену?",
                    "Смена не будет засчитана — ни в задания, ни в зарплату за месяц." + LootGoes(),
                    {{"Остаться", {}, Btn::Ghost},
                     {"Прервать", [] { acting.Ask("/api/gs/cancel", NGsReq()); }, Btn::Danger}});
}
// Ceremony is itself the callback and gets the whole reply: rank, insignia and news are all read
// from there.
void Promote() { acting.Ask("/api/gs/promote", NGsReq(), Ceremony); }

// The 1:30 is plain text here, while the countdown in Cases.cpp uses NGsCase::ArrestTime. Change
// both together.
void TakeCase(int64_t id) {
    acting.Ask("/api/gs/case/take", NGsCaseReq{id}, [](auto&) { Toast("Выезд: задержание 1:30"); });
}
// No case id is sent here or in FinishCase: the server has to know which case he is on.
void DropCase() { acting.Ask("/api/gs/case/drop", NGsReq()); }
void FinishCase() { acting.Ask("/api/gs/case/finish", NGsReq(), News("Выезд окончен")); }

}  // namespace Career
