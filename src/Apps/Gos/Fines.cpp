// Fines, each with the camera's shot, and the accountant who pays them by himself.
#include "Apps/Gos/GosApp.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Money/Dues.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

// The card shows this many entries from the front of the log. A shorter log is shown whole.
constexpr size_t LogLines = 5;

// The accountant

std::string AccountantState(int64_t dues) {
    // VIP is tested before the switch, so a VIP reads this text even with the accountant turned
    // off.
    if (Game::Vip())
        return dues < 1 ? "VIP: налогов и штрафов нет — платить нечего" : "К оплате " + Fmt::Short(dues);
    // With the switch off no sum is named here, even if something is owed. The card's pay button
    // shows it then.
    if (!Game::S->accountant) return "Выключен · оплата раз в игровой день";
    return dues < 1 ? "Включён · долгов нет" : "Ждёт денег: к оплате " + Fmt::Short(dues);
}

// A discount may have ended since the page was built: only the sum that was read is paid.
void PayNow(int64_t dues, const Action& refresh) {
    // The sum is asked for again at the tap, because `dues` was captured when the button was
    // built. `same` has to be tested before `paid < 1` below: after a mismatch nothing is run and
    // `paid` is 0, which would otherwise be reported as a lack of money.
    const bool same = Game::DuesNow() == dues;
    const int64_t paid = same ? Game::AccountantRun(true) : 0;
    if (!same)
        Phone::I->Toast(Game::SumChanged, true);
    else if (paid < 1)
        Phone::I->Toast("Недостаточно средств: нужно " + Fmt::Rub(Game::DuesNow()), true);
    else
        Phone::I->Res("", "Оплачено " + Fmt::Rub(paid));
    // Runs after all three outcomes, so the card is rebuilt with the present sum and a second tap
    // compares against that.
    refresh();
}

// "time|what was paid|sum"
void LogLine(Ui& box, const std::string& entry) {
    const auto parts = Strings::Split(entry, "|");
    // An entry with fewer than three parts gets no row, as parts[2] is read below.
    if (parts.size() < 3) return;
    // A part that is not a number counts as 0, so a damaged entry still gives a row.
    auto number = [&](size_t i) { return Strings::ToInt(parts[i]).value_or(0); };
    box.KV(Clock::Format(static_cast<double>(number(0)), "dd.MM HH:mm") + " · " + parts[1],
           "−" + Fmt::Short(number(2)), GosApp::Red);
}

// The shot

void Print(ObjectArg shot, const std::string& text, int size, Color color, float corner, Vec2 place,
           Vec2 room) {
    // `corner` is the vertical anchor at the left edge. The caption uses 1 with an offset of -8 to
    // hang from the top, the plate 0 with +8 to stand on the bottom.
    auto print = U::TxtW(shot, text, size, color, Align::MiddleLeft, U::Wt::SemiBold);
    U::Place(print, 0, corner, place.x, place.y, room.x, room.y);
}

// The shot is drawn anew from art, not loaded. The car is the same hatchback for every fine; only
// the time and the plate come from the fine itself.
void CameraShot(Ui& box, const Fine& fine) {
    auto shot = U::Img(box.Root, U::Hex("#1F2937"), 12, "Cam");
    U::LE(shot, 120);
    // Clips the car and the shade to the rounded corners of the picture.
    shot->object().Add<Mask>();
    auto car = U::Sprite(shot, Art::Car(CarModel::Hatchback, 2), Color{0.75f, 0.78f, 0.8f, 0.9f});
    U::Stretch(car, 40, 10, 40, 10);
    auto shade =
        U::Sprite(shot, Art::Gradient(Black.WithAlpha(0.1f), Black.WithAlpha(0.55f)), {}, "Scan", false);
    U::Stretch(shade);
    Print(shot, "ФОТОФИКСАЦИЯ · " + Clock::Format(fine.issued, "dd.MM HH:mm:ss"), 11, U::Hex("#FDE047"), 1,
          {10, -8}, {360, 16});
    Print(shot, fine.plate, 12, White, 0, {10, 8}, {300, 18});
    auto frame = U::Place(U::New("Frame", shot), 0.5f, 0.5f, 0, -6, 90, 40);
    auto rim = U::Sprite(frame, Art::RoundBorder(), Signal::Red.WithAlpha(0.9f), "Border", false);
    rim->SetMode(Image::Mode::Sliced);
    rim->SetMultiplier(Art::RoundPx / 6);
    U::Stretch(rim);
}

// `due` is the sum that stood on the button. The fine is paid only if asking again gives the same
// sum. Otherwise SumChanged goes to Res as the refusal, and the success text is not shown.
void Pay(const Fine& fine, int64_t due) {
    const bool same = Game::FineToPay(fine) == due;
    Phone::I->Res(same ? Game::PayFine(fine) : Game::SumChanged, "Штраф оплачен");
    // Nothing was paid in this case, so the page is rebuilt here to put the new sum on the button.
    if (!same) Phone::I->RefreshNow();
}

void FineBox(Ui& ui, const std::shared_ptr<Fine>& fine) {
    Ui box = GosApp::Box(ui, 12, 10);
    box.Root->SetName("Fine" + std::to_string(fine->id));
    CameraShot(box, *fine);
    box.W(fine->what, 14, U::Wt::SemiBold);
    Ui row = box.In(box.Row(44, 8));
    auto column = row.Group(0);
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    Ui sums = row.In(column);
    // Taken once, so the price shown and the sum that the button hands to Pay are the same number.
    const int64_t due = Game::FineToPay(*fine);
    sums.W(Fmt::Rub(due), 20, U::Wt::Bold);
    // The old price appears only while there is a discount: for a fine of 1000 with 500 due, the
    // box shows 500 and below it that it was 1000.
    if (due < fine->amount)
        sums.W("скидка 50% · было " + Fmt::Rub(fine->amount), 12, U::Wt::Medium, Signal::Green);
    // The action holds the fine by shared pointer, so it stays valid even if the fine has left the
    // model's list before the tap.
    row.SmallButton("Оплатить", [fine, due] { Pay(*fine, due); }, Btn::Primary, {.h = 40, .w = 110});
}

}  // namespace

void GosApp::AccountantCard(Ui& ui) {
    // Read once for the whole card: the state text, the pay button with its captured sum, and the
    // hint about other sources of money all speak of the same sum.
    const int64_t dues = Game::DuesNow();
    Ui box = Box(ui, 14, 8);
    Ui row = box.In(box.Row(-1, 12));
    Lux::EmblemLE(row.Root, M, Ic::Percent, 42);
    row.TwoLine("Онлайн-бухгалтер", AccountantState(dues), 14);
    box.Sub(
        "Сам оплачивает штрафы ГИБДД (со скидкой 50%, пока она действует), транспортный налог и долги "
        "бизнеса сразу, как только они появились. Деньги берёт со счёта, затем из наличных. Сейф не трогает.",
        12);
    // The plural form follows the count, so 3 payments read "3 раза". With none made yet, the
    // toggle below shows another text instead.
    const auto paid =
        Strings::Format("Оплачено {0} {1} на {2}",
                        {std::to_string(Game::S->accOps), Fmt::Plural(Game::S->accOps, "раз", "раза", "раз"),
                         Fmt::Short(Game::S->accPaid)});
    box.List().Toggle(Ic::Check, GoldHi, "Платить автоматически",
                      Game::S->accOps < 1 ? "Ещё ничего не оплачивал" : paid, Game::S->accountant,
                      [refresh = ui.Refresh](bool on) {
                          // The model is changed and marked before the refresh, since the rebuilt
                          // card reads the switch back from the model.
                          Game::S->accountant = on;
                          Game::MarkChanged();
                          refresh();
                      });
    if (dues > 0)
        box.Button("Оплатить всё сейчас · " + Fmt::Short(dues),
                   [dues, refresh = ui.Refresh] { PayNow(dues, refresh); }, {.icon = Ic::Cash, .h = 42});
    // By hand it is paid like anything else, the credit card before the cash.
    if (const auto besides = Game::BesidesAccount(dues); !besides.empty())
        box.Sub(Strings::Trim(besides), 12);
    const auto& log = Game::S->accLog;
    for (size_t i = 0; i < std::min(log.size(), LogLines); i++) LogLine(box, log[i]);
}

void GosApp::FinesPage(Ui& ui) {
    ui.Sub(
        "Штрафы с камер приходят на машины, которые работают в такси или в аренде. Оплата в течение 7 "
        "игровых дней — со скидкой 50%. Онлайн-бухгалтер оплачивает их сразу, как только они пришли (его "
        "можно выключить на главной Госслуги — тогда оплата раз в игровой день).");
    if (Game::S->fines.empty()) return ui.Empty(Ic::Check, "Штрафов нет", "Так держать!");
    // Walks a copy of the list, so a change to the model's own list during the build would not
    // upset the loop.
    for (auto& fine : List<Fine>(Game::S->fines)) FineBox(ui, fine);
}
