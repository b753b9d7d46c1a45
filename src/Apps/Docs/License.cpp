// The driving licence on a page of its own, and the code that is shown to an inspector.
#include <cmath>

#include "Apps/Docs/DocsApp.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Player/DrivingSchool.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "UI/Cars/DrivingPage.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

constexpr double CodeLives = 30;  // seconds
// The inset applies on every side, so the code itself is 300 - 2 * 30 = 240 wide on its white
// paper.
constexpr float CodeBox = 300, CodeInset = 30;

// Numbers the 30-second periods of game time: at 95 seconds the slot is 3, and it becomes 4 at
// 120.
int32_t Slot() { return static_cast<int32_t>(std::floor(Game::Now() / CodeLives)); }
SpritePtr Code(int32_t seed, int32_t slot) {
    // Added as unsigned, so a seed near the top of the range wraps round; signed overflow would be
    // undefined.
    return Art::Qr(static_cast<int32_t>(static_cast<uint32_t>(seed) + static_cast<uint32_t>(slot)));
}

void ShowCode(Ui& ui, int32_t seed) {
    ui.Sub("Покажите код инспектору. Код обновляется каждые 30 секунд.");
    Ui row = ui.In(ui.Row(CodeBox, 0, Align::MiddleCenter));
    auto paper = U::Img(row.Root, White, 24, "Code");
    U::LE(paper, {.h = CodeBox, .w = CodeBox, .flexW = 0});
    auto code = U::Sprite(paper, Code(seed, Slot()), {}, "QR");
    U::Stretch(code, CodeInset, CodeInset, CodeInset, CodeInset);

    auto bar = ui.Bar(1, ui.T.accent, 4);
    auto left = ui.W("", 13, U::Wt::Medium, ui.T.sub, Align::MiddleCenter);
    // The lambda is mutable because it remembers the slot last drawn. At 95 seconds the age is 5,
    // the bar stands at 1 - 5/30, about 0.83, and the text says 25. Rounding up makes the
    // countdown run from 30 to 1 without showing 0.
    ui.Live([=, shown = Slot()]() mutable {
        const double age = std::fmod(Game::Now(), CodeLives);
        Ui::SetBar(bar, static_cast<float>(1 - age / CodeLives));
        left->SetText("Обновится через " + std::to_string(static_cast<int>(std::ceil(CodeLives - age))) +
                      " сек");
        // The exchange stores the current slot and yields the previous one, so a new picture is
        // made only when the period changes and not at each update.
        if (std::exchange(shown, Slot()) != Slot()) code->SetSprite(Code(seed, Slot()));
    });
    ui.W(Strings::Literal(Game::FullName()), 16, U::Wt::SemiBold, {}, Align::MiddleCenter);
}

}  // namespace

// Derived from the licence number alone, so the codes stay the same after a restart as long as the
// number does.
int32_t DocsApp::LicenseSeed() { return Widgets::HashOf(Game::S->licenseNo); }

void DocsApp::Present(const std::string& title, int32_t seed) {
    Phone::I->Sheet(title, [seed](Ui& ui) { ShowCode(ui, seed); }, &th);
}

void DocsApp::LicensePage(Ui& ui) {
    Widgets::PlayerLicense(ui);
    ui.Button("Предъявить QR-код", [] { Present("Водительское удостоверение", LicenseSeed()); },
              {.icon = Ic::Qr});
    Ui card = ui.In(ui.Card());
    card.KV("Номер", Game::S->licenseNo);
    card.KV("Категории", DrivingSchool::All());
    card.KV("Дата рождения", Game::S->birth);
    card.KV("Выдано", Clock::Format(Game::S->licenseIssued, "dd.MM.yyyy"));
    card.KV("Действует до", Widgets::DateAhead(10));
    card.KV("Подразделение", "ГИБДД · " + Game::Reg().name);
    ui.Button("Автошкола: категории C, D, CE", DrivingSchool::Open, Btn::Glass, {.icon = Ic::Doc, .h = 46});
    ui.Sub("Защитные элементы: гильош, микротекст, голограмма RUS. Документ подписан вашей ЭЦП.", 12);
}
