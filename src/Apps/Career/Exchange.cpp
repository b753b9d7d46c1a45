// The employment exchange: what each service offers and asks for, and what a career is for those who have
// none.
#include <algorithm>

#include "Apps/Career/Career.h"
#include "Core/Insignia.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace Career {
namespace {

// The order matters: unmet requirements hide every offer, and someone in service reads of a
// transfer even where he has served before. A best of 0 or more means he has held a rank here, so
// 0 is a real rank and not "none".
std::string Entry(const NGsFac& service, bool serves) {
    if (!service.can) return "Требования не выполнены";
    if (serves) return "Перевестись";
    if (service.best >= 0) return "Вернуться";
    return service.key == "opg" ? "Вступить в ОПГ"
           : service.levels     ? "Устроиться на работу"
                                : "Поступить на службу";
}

void Name(Ui& box, const NGsFac& service, const LuxMetal& metal, Color color) {
    Ui row = box.In(box.Row(50, 12));
    Lux::EmblemLE(row.Root, metal, IconOf(service.key), 46);
    Ui column = row.In(row.Group(1));
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W(Literal(service.name), 18, U::Wt::Bold, White);
    column.W(Literal(service.full), 11, U::Wt::Medium, U::A(color, 0.95f));
    // The pill has a fixed width and does not stretch, so the name column beside it takes the rest
    // of the row.
    if (service.here) U::LE(Lux::Pill(row.Root, "ВЫ ЗДЕСЬ", metal, true, 9), {.h = 22, .w = 80, .flexW = 0});
}

// From the first to the last: what one could wear here
std::vector<std::string> Codes(const std::string& service, int32_t ranks) {
    constexpr int32_t medals = 5;
    // These lists are picked by hand and do not look at the number of ranks, which is why
    // PaintBoards may pass 0 for its four services.
    if (service == "fsb") return {"j1", "j2", "j4", "s1", "s3", "g1", "g4"};
    if (service != "med" && service != "gov" && service != "opg")
        return {"", "t3", "p2", "j3", "s2", "g1", service == "mchs" ? "g3" : "g4"};
    std::vector<std::string> codes;
    // Spreads five medals evenly over the ranks, with the first and the last always among them.
    // Ten ranks give 1, 3, 5, 7 and 10. Multiplying before dividing is what keeps the steps even
    // in whole numbers. With fewer than five ranks some medals repeat: three give 1, 1, 2, 2, 3.
    for (int32_t i = 0; i < medals; i++)
        codes.push_back("n" + std::to_string(1 + (ranks - 1) * i / (medals - 1)));
    return codes;
}

void Boards(Ui& box, const NGsFac& service) {
    constexpr float height = 62;
    Ui row = box.In(box.Row(height + 8, 0, Align::MiddleCenter));
    for (auto& code : Codes(service.key, service.ranks)) {
        // One stretch before each board and one after the last: all gaps are equal, the edges
        // included, however many boards there are.
        row.Flex();
        Insignia(row.Root, code, service.key, height);
    }
    row.Flex();
}

// The card of one service. Serves says whether he has a job anywhere, service.here whether it is
// this one; the first only changes the words on the button.
void Service(Ui& ui, const NGsFac& service, bool serves) {
    const auto& metal = MetalOf(service.key);
    Ui box = Lux::Box(ui, metal, 20, CardTop, CardBottom, 16, 8, service.here ? 1 : 0.85f);
    Name(box, service, metal, NetUi::ServiceColor(service.key));
    box.W(Literal(service.text), 13, U::Wt::Regular, Lux::Dim);
    Boards(box, service);
    // The first and the top rank are written alike, with the name in quotes and the short pay
    // after it.
    const auto rung = [](const std::string& name, int64_t pay) {
        return "«" + Literal(name) + "» · " + Fmt::Short(pay);
    };
    Lux::KV(box, "Старт", rung(service.first, service.payFrom));
    Lux::KV(box, "Вершина", rung(service.top, service.payTo), GoldHi);
    Lux::KV(box, service.levels ? "Уровней" : "Званий", std::to_string(service.ranks));
    Lux::KV(
        box, "Служат",
        std::to_string(service.members) + " " + Fmt::Plural(service.members, "игрок", "игрока", "игроков"));
    // The requirements are shown even when they are met, and the colour tells which it is. The
    // same flag locks the button below.
    Lux::KV(box, "Требования", Literal(service.req), service.can ? Green : Red);
    // Only for one he has left: in his present service there is nothing to be restored.
    if (service.best >= 0 && !service.here)
        box.W(std::string("Вы уже служили здесь — вас восстановят в прежнем ") +
                  (service.levels ? "уровне." : "звании."),
              12, U::Wt::Medium, GoldHi);
    // His own service leads to the first tab, so Join is never offered for where he already is.
    // For the others the button keeps a copy of the whole service, as Join needs its name for the
    // question, and it is off while a request is on its way.
    if (service.here)
        Lux::WideButton(box, "Открыть мою службу", metal, [] { Phone::I->OpenTab(0); },
                        {.icon = Ic::Shield, .solid = false, .h = 44});
    else
        Lux::WideButton(
            box, acting ? "Подождите…" : Entry(service, serves), metal, [service] { Join(service); },
            {.icon = service.can ? Ic::Check : Ic::Lock, .enabled = service.can && !acting, .h = 48});
}

}  // namespace

// Only the services whose Codes do not depend on the number of ranks. Adding one with medals would
// need its real count, as 0 gives wrong numbers there.
void PaintBoards() {
    for (auto* service : {"army", "mvd", "fsb", "mchs"})
        for (auto& code : Codes(service, 0)) ::Insignia::Board(service, code);
}

void Exchange(Ui& ui, const NGsRes& state) {
    const bool serves = state.fac >= 0;
    Lux::Header(ui, "Биржа", "Официальное трудоустройство", Blue,
                [here = serves ? "вы: " + Literal(state.facName) : ""] { return here; });
    // In the order the server sends them, those he can't enter included: the card shows what is
    // missing.
    for (auto& service : state.facs) Service(ui, service, serves);
    ui.Sub(
        "Звание в службе, которую вы покинули, сохраняется: при возвращении вас восстановят. Повышение на "
        "новом месте — не раньше чем через 3 игровых месяца.");
}

void Intro(Ui& ui, const NGsRes& state) {
    Lux::Hero(
        ui, M, U::Hex("#16264D"), U::Hex("#050913"), {0.4f, 0.55f, 1, 0.18f},
        "Биржа официального трудоустройства", "Госслужба ждёт",
        "Армия, МВД, ФСБ, МЧС, здравоохранение, Правительство — и ОПГ. Смены, премии за задания, зарплата "
        "раз в 30 игровых дней — и звание, которое видят все.",
        GoldHi, 28);
    // The highest top pay of all services, whether or not he could enter them. It stays 0 if the
    // list is empty.
    int64_t most = 0;
    for (auto& service : state.facs) most = std::max(most, service.payTo);
    Lux::Stats(ui, M,
               {{"Служб", std::to_string(state.facs.size()), White},
                {"Оклад до", Fmt::Short(most), GoldHi},
                {"Повышение", "раз в 3 мес.", Blue}});
    // Tab 1 is the exchange in CareerApp::Build; the two numbers must agree.
    Lux::WideButton(ui, "Выбрать службу", M, [] { Phone::I->OpenTab(1); }, {.icon = Ic::Briefcase});

    struct Step {
        Ic icon;
        Color color;
        const char *title, *text;
    };
    // The times, pay days and ranks in these lines are fixed text and follow nothing in the state.
    // When the rules of the service change, they have to be changed by hand.
    const Step steps[] = {
        {Ic::Briefcase, Blue, "Поступите на службу",
         "Армия, здравоохранение и Правительство — без требований"},
        {Ic::Clock, Blue, "Заступайте на смены", "От 2 до 6 минут — время считает сервер"},
        {Ic::Check, Green, "Выполняйте задания", "За каждое — премия на счёт"},
        {Ic::Wallet, GoldHi, "Получайте зарплату", "Раз в 30 игровых дней, если была хоть одна смена"},
        {Ic::Signature, GoldHi, "Подавайте рапорт", "Повышение — не чаще раза в 3 игровых месяца"},
        {Ic::Hand, NetUi::ServiceColor("opg"), "ОПГ — без требований",
         "Рэкет и захваты приносят куш, но МВД и ФСБ могут накрыть дело"},
        {Ic::Shield, NetUi::ServiceColor("mvd"), "МВД и МЧС — после армии",
         "Нужно звание «Ефрейтор»; в ФСБ — «Лейтенант полиции» в МВД"}};
    Lux::Header(ui, "Как устроено", "Путь по службе", Blue);
    auto list = List(ui, M);
    // The empty value and the empty action make these rows for reading only.
    for (auto& step : steps) list.Item(step.icon, step.color, step.title, step.text, "", {});
}

}  // namespace Career
