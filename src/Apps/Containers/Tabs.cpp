// The tabs: what is being auctioned, what the player has won, and the rules.
#include <algorithm>

#include "Apps/Containers/ContainersApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Player/Life.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Boxes.h"
#include "Game/Transport/Transit.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Reveal/BoxReveal.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

using App = ContainersApp;
using BoxPtr = std::shared_ptr<CargoBox>;

// Won subtracts this from the arrival to get the start of the progress bar. A voyage of 100
// seconds thus begins with 40 of 140 already behind it. It must not be shorter than a real voyage,
// or the start would lie in the future.
constexpr double LongestVoyage = 140;  // seconds

struct Choice {
    // The same numbers as CargoBox::origin, with -1 for no filter.
    int origin = -1;  // all
};
// Lives outside Auction because the page is built anew after each pick and would otherwise forget
// it.
Game::OfPlayer<Choice> choice;

// The end itself no longer counts as running. A box whose time is up but which is not marked as
// won appears on neither tab.
bool Running(const BoxPtr& box) { return !box->won && box->ends > Game::Now(); }

// Filters a copy of the list, so the game's own list keeps all its boxes and their order.
List<CargoBox> Only(auto test) {
    auto boxes = Game::S->boxes;
    std::erase_if(boxes, [&](auto& box) { return !test(box); });
    return boxes;
}

// The container is gone once it is open, so what the show tells of it is noted before.
void Open(const BoxPtr& box) {
    // Tested before anything is touched: with a full garage the container stays closed and can be
    // opened later.
    if (Game::FreeSlots() < 1)
        return Phone::I->Toast("Освободите место в гараже, чтобы забрать машину", true);
    BoxReveal::Found found{.origin = box->origin,
                           .paid = box->current,
                           .boxNo = App::BoxNo(*box),
                           .size = box->size,
                           .expected = Game::BoxExpected(box->origin)};
    found.car = Game::OpenBox(box);
    // Without a car there is nothing to show, so both the refresh and the reveal are skipped.
    if (!found.car) return;
    Phone::I->Res("");
    BoxReveal::Show(found);
}

// One card with two endings: a container at sea gets a progress bar, one that has arrived gets the
// button that opens it.
void Won(Ui& ui, const BoxPtr& box) {
    const bool ready = Game::BoxArrived(*box);
    const auto& metal = App::OriginMetal(box->origin);
    Ui card = Lux::Box(ui, metal, 22, App::CardTop, App::CardBottom, 12, 10);
    card.Root->SetName("Box" + std::to_string(box->id));
    App::Stage(card.Root, *box, ready, 150);
    Ui row = card.In(card.Row(24, 6));
    Lux::Pill(row.Root, Data::At(Game::BoxOrigins(), box->origin), metal, true);
    row.FlexText(App::BoxNo(*box) + " · оплачено " + Fmt::Rub(box->current), 13, White, FontStyle::Bold);
    if (!ready) {
        Widgets::BusyProgress(card, box->arrives - LongestVoyage, box->arrives, box->ship + " в пути");
        // The card was built for a container under way and does not turn into the other form by
        // itself. This check runs while the card is live and reports a change once the box has
        // arrived, so that the page can be built again with the button. The closure holds the box
        // by shared pointer.
        return card.Live([box] {
            if (Game::BoxArrived(*box)) Game::MarkChanged();  // now it can be opened
        });
    }
    if (const auto away = Game::StaysAway(box->model); !away.empty()) card.Sub(Strings::Trim(away));
    auto open =
        Lux::WideButton(card, "Вскрыть контейнер", LuxMetal::Gold, [box] { Open(box); }, {.icon = Ic::Key});
    auto pulse = open->Add<Pulse>();
    pulse->speed = 1.2f;
    pulse->amount = 0.04f;
}

// Also drawn when only the chosen country has no lots while auctions run elsewhere.
void NothingToBid(Ui& ui) {
    Ui card = Lux::Box(ui, App::M, 20, App::CardTop, App::CardBottom, 22, 8);
    Lux::EmblemLE(card.Row(52, 0, Align::MiddleCenter), App::M, Ic::Cargo, 48);
    card.W("Контейнеров пока нет", 16, U::Wt::Bold, White, Align::MiddleCenter);
    card.W("Контейнеры общие для всех игроков — новые прибывают каждые 1–2 минуты.", 13, U::Wt::Regular,
           Lux::Dim, Align::MiddleCenter);
}

struct Rule {
    const char *heading, *text;
};
struct Chapter {
    const char* title;
    std::vector<Rule> rules;
};
// Nothing but text for the Rules tab: changing a figure here changes no rule of the game. The
// numbers of chapters and rules come from their order, so an entry put in the middle renumbers
// those after it.
const Chapter ruleBook[] = {
    {"Как проходят торги",
     {{"Торги вслепую",
       "Что внутри, не знает никто — ни вы, ни другие игроки, ни боты. Модель и год определяет сервер при "
       "отправке контейнера."},
      {"Только ставки", "Выкупа нет. Контейнер достаётся тому, чья ставка последняя, когда истекло время."},
      {"Ставки общие",
       "Контейнеры и ставки одни на всех игроков. Боты торгуются по средней цене машин страны, а не по "
       "содержимому."}}},
    {"Оплата и доставка",
     {{"Оплата при победе",
       "Деньги списываются со счёта в момент выигрыша. Не хватит денег — сделка сорвётся и упадёт кредитный "
       "рейтинг."},
      {"Доставка морем",
       "Выигранный контейнер плывёт в порт пару минут. Вскрыть его можно только по прибытии."},
      {"Место в гараже", "Для каждой машины нужно свободное место — без него контейнер не вскрыть."}}},
    {"Страны",
     {{"ОАЭ",
       "Премиум вплоть до Rolls-Royce, Lamborghini, Ferrari и Maybach, но в каждом третьем — мотоцикл или "
       "квадроцикл. Самые дорогие контейнеры."},
      {"Европа", "Немецкие и европейские машины от 1,5 млн ₽."},
      {"Китай", "Почти всегда мотоциклы и квадроциклы, изредка — Haval, Geely, Chery, Li Auto, Zeekr, Tank."},
      {"Россия", "Lada, Москвич, УАЗ — самые доступные лоты."}}},
    {"Шансы",
     {{"Дорогие машины — редкость",
       "Чем дороже модель, тем реже она попадается. Эксклюзивы выпадают в доли процента."},
      {"Честность",
       "Содержимое не зависит от того, сколько заплачено. Только VIP изредка находит машину подороже. "
       "Попытки повлиять на торги ботами или твинками — нарушение п. 3.7 и 4.3 Правил игры."}}},
};

// The number comes ready made from the caller. Its plate has a fixed width, so the headings line
// up whether it reads 1.1 or 4.2.
void ShowRule(Ui& ui, const std::string& number, const Rule& rule) {
    auto item = ui.Group(4);
    U::VL(item, 4, 2, 2, 10, 10);
    Ui in = ui.In(item);
    Ui head = in.In(in.Row(24));
    auto plate = Lux::Metal(head.Root, App::M, 7, "Number");
    U::LE(plate, {.h = 22, .w = 34, .flexW = 0});
    U::Stretch(Lux::T(plate, number, 11, Lux::DarkText, Align::MiddleCenter, U::Wt::Bold));
    head.FlexText(rule.heading, 16, White, FontStyle::Bold);
    in.W(rule.text, 14, U::Wt::Regular, U::Hex("#B9B2AA"))->SetLineSpacing(1.1f);
}

}  // namespace

void ContainersApp::Auction(Ui& ui) {
    // Counted for the statistics before the filter by country is applied, so "На торгах" gives the
    // total of all countries.
    auto running = Only(Running);
    Ui panel = Panel(ui, 8, 0.12f);
    panel.W(Lux::Track("Терминал · торги вслепую"), 9, U::Wt::SemiBold, Amber, Align::MiddleCenter);
    panel.W("Закрытые контейнеры", 26, U::Wt::Bold, White, Align::MiddleCenter);
    Lux::Ornament(panel.Root, M, 180);
    panel.W("Внутри — новая машина. Марка неизвестна до вскрытия. Выкупа нет: только торги.", 13,
            U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
    panel.Space(2);
    Lux::Stats(panel, M,
               {{"На торгах", std::to_string(running.size()), White},
                {"Ставки", "общие", Amber},
                {"Доставка", "≈ 2 мин", White}});

    Lux::Header(ui, "Страна отправления", "Лоты", Amber);
    // "Все" takes the first place and moves each origin up by one. Origin 2 is therefore segment
    // 3, and -1 is segment 0; the callback subtracts the one again.
    std::vector<std::string> origins{"Все"};
    std::ranges::copy(Game::BoxOrigins(), std::back_inserter(origins));
    Lux::Segments(ui, origins, choice->origin + 1, M, [](int picked) {
        choice->origin = picked - 1;
        Phone::I->RefreshNow();
    });
    if (choice->origin >= 0) std::erase_if(running, [](auto& box) { return box->origin != choice->origin; });
    // The auction that ends soonest comes first, and boxes that end together keep the order of the
    // game's list.
    std::ranges::stable_sort(running, {}, [](auto& box) { return box->ends; });
    for (auto& box : running) BoxCard(ui, box);
    if (running.empty()) NothingToBid(ui);
}

// Lists the containers already won and then the auctions still running on which the player has
// bid. The second part, heading included, is left out when there are none.
void ContainersApp::Mine(Ui& ui) {
    const auto won = Only([](auto& box) { return box->won; });
    Lux::Header(ui, "Склад терминала", "Купленные · " + std::to_string(won.size()), Amber);
    // No return here: a player who has won nothing may still have bids to see below.
    if (won.empty())
        ui.W("Выиграйте торги — контейнер приплывёт в порт, и его можно будет вскрыть.", 13, U::Wt::Regular,
             ui.T.sub);
    for (auto& box : won) Won(ui, box);

    // The mark alone is not enough, as an auction that has ended must not offer its bid button any
    // more.
    const auto bidding = Only([](auto& box) { return box->mine && Running(box); });
    if (bidding.empty()) return;
    Lux::Header(ui, "В игре", "Мои ставки · " + std::to_string(bidding.size()), Amber);
    for (auto& box : bidding) BoxCard(ui, box);
}

void ContainersApp::Rules(Ui& ui) {
    Ui panel = Panel(ui, 6, 0.1f);
    panel.W(Lux::Track("Контейнерный терминал"), 9, U::Wt::SemiBold, Amber, Align::MiddleCenter);
    panel.W("Правила торгов", 26, U::Wt::Bold, White, Align::MiddleCenter);
    Lux::Ornament(panel.Root, M, 160);
    panel.W("Действует с версии 1.2.8", 12, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);

    int k = 0;
    for (auto& chapter : ruleBook) {
        const auto number = std::to_string(++k);
        Lux::Header(ui, "Раздел " + number, chapter.title, Amber);
        Ui card = Lux::Box(ui, M, 18, CardTop, CardBottom, 14, 0);
        int i = 0;
        for (auto& rule : chapter.rules) {
            // Drawn before every rule but the first, so a line stands only between two rules. The
            // counter is raised after this test, in the call below: the third rule of the second
            // chapter gets "2.3".
            if (i > 0) U::LE(U::Img(card.Root, White.WithAlpha(0.06f), 0, "Line"), 1);
            ShowRule(card, number + "." + std::to_string(++i), rule);
        }
    }
}
