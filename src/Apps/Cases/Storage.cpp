// The second and the third page: the storage of unopened cases, and who has won what.
#include <algorithm>

#include "Apps/Cases/CaseSparks.h"
#include "Apps/Cases/CasesApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/VGradient.h"
#include "UI/Lux.h"
#include "UI/Shows/CaseArt.h"

using namespace Engine;

namespace {

// The back one first: each next is larger, further left and higher.
void Stack(ObjectArg vault, int32_t have) {
    // At least one picture is drawn even when there are no cases, and never more than three; the
    // exact number stands in the text under them.
    const int32_t pictures = std::clamp(have, 1, 3);
    for (int32_t i = 0; i < pictures; i++) {
        // How many pictures lie in front of this one. With three cases the widths are 206, 228 and
        // 250, the shifts to the right 36, 18 and 0, and the distances from the top 42, 32 and 22.
        const auto behind = static_cast<float>(pictures - 1 - i);
        auto picture = CaseArt::CaseImage(vault, 250 - 22 * behind);
        U::Place(picture, 0.5f, 1, 18 * behind, -(22 + 10 * behind), 250 - 22 * behind,
                 (250 - 22 * behind) / CaseArt::Aspect);
        // The single picture of an empty vault is faded, as a hint of what could lie there.
        if (have < 1) picture->SetColor(picture->GetColor().WithAlpha(0.35f));
    }
}

// The count and its caption are placed from the bottom: the caption from 26 to 46, the number from
// 52 to 100. Both and the stack take have from the caller, so they cannot disagree.
void Vault(Ui& ui, int32_t have) {
    auto vault = CaseArt::Rounded(ui.Root, "Vault", U::Hex("#123478"), U::Hex("#030612"), 24, 262);
    Lux::Grid(vault, 26, {0.55f, 0.75f, 1, 0.03f});
    CaseArt::Glow(vault, {0.25f, 0.5f, 1, 0.5f}, 0.5f, 1, {0, 40}, {500, 300});
    CaseSparks::Over(vault, 12);
    Stack(vault, have);
    auto count = U::TxtW(vault, "×" + std::to_string(have), 40, White, Align::MiddleCenter, U::Wt::Bold);
    U::Place(count, 0.5f, 0, 0, 52, 300, 48);
    if (have < 1)
        VGradient::On(count, White.WithAlpha(0.6f), White.WithAlpha(0.4f));
    else
        VGradient::On(count, U::Hex("#FFF6D8"), U::Hex("#F2B53A"));
    const auto text =
        have < 1 ? "Хранилище пустое" : LootCase::Word(have) + " «Кейс от QEL 2026» в хранилище";
    U::Place(U::TxtW(vault, text, 13, White.WithAlpha(0.7f), Align::MiddleCenter, U::Wt::SemiBold), 0.5f, 0,
             0, 26, 380, 20);
    Ui::Border(vault, 24, 0.2f);
}

// The header gets a function that asks Market() anew whenever it is called, while the rows are
// made from the lots passed in.
void OwnLots(Ui& ui, const std::vector<NCaseLot>& lots) {
    Lux::Header(ui, "ReruDuvo", "Мои кейсы на продаже", CasesApp::Kicker,
                [] { return std::to_string(CasesApp::Market().myLots.size()) + " шт."; });
    // Sub returns something and this function does not; the cast lets the notice and the exit be
    // one statement.
    if (lots.empty())
        return (void)ui.Sub(
            "Вы ничего не продаёте. Выставленный кейс уходит из хранилища, а если его снять — возвращается "
            "обратно.",
            12);
    auto list = ui.List();
    // Each handler keeps its own copy of the lot: the list belongs to a local of Storage and is
    // gone by the time of a tap. The id in the name tells rows with equal prices apart.
    for (auto& lot : lots)
        list.Item(Ic::Tag, U::Hex("#5B8CFF"), Fmt::Rub(lot.price), "Выставлен " + CasesApp::Ago(lot.created),
                  "Снять", [lot] { CasesApp::Withdraw(lot); })
            ->SetName("Lot" + std::to_string(lot.id));
}

void OthersLots(Ui& ui, const NCasesRes& market) {
    Lux::Header(ui, "Игроки продают", "Кейсы на ReruDuvoе", CasesApp::Kicker,
                [] { return std::to_string(CasesApp::Market().onMarket) + " шт."; });
    // The lowest price is read only when at least one lot is on sale.
    if (market.onMarket < 1)
        ui.Sub("Пока никто не продаёт кейсы — станьте первым.", 12);
    else
        ui.Button("Купить у игроков · от " + Fmt::Short(market.minPrice), CasesApp::MarketSheet,
                  Btn::Secondary, {.icon = Ic::Car, .h = 46, .textSize = 14});
}

// who adds the winner's nick to the second line, giving tier, nick and age; in the player's own
// list it would be the same in each row. The text starts at 124, clear of the picture (108) and
// the bar (3).
void WinRow(Ui& ui, const NCaseDrop& drop, bool who) {
    const Color color = CaseArt::TierColor(drop.tier);
    auto row = CaseArt::Panel(ui.Root, "Win", U::Hex("#0A1430"), 16, 72, 0.1f);
    CaseArt::Glow(row, color.WithAlpha(0.22f), 0, 0.5f, {40, 0}, {220, 130});
    U::Place(CaseArt::CarPic(row, drop.m, 108, 72), 0, 0.5f, 0, 0, 108, 72);
    U::Place(U::Img(row, color, 0, "Bar"), 0, 0.5f, 108, 0, 3, 72);
    CaseArt::Span(Ellipsis::Line(row, LootCase::Name(drop.m), 14, White, U::Wt::SemiBold), 124, 12, 10, 20);
    std::string line(LootCase::TierAt(drop.tier).name);
    if (who) line += " · " + Strings::Literal(drop.n);
    line += " · " + CasesApp::Ago(drop.t);
    CaseArt::Span(Ellipsis::Line(row, line, 11, color, U::Wt::Medium), 124, 12, -11, 18);
}

// Draws the first most entries in the order they came, so the answer's own order decides which
// ones are left out.
void WinRows(Ui& ui, const std::vector<NCaseDrop>& drops, size_t most, bool who, const char* none) {
    for (size_t i = 0; i < std::min(drops.size(), most); i++) WinRow(ui, drops[i], who);
    if (drops.empty()) ui.Sub(none);
}

}  // namespace

// have and market are read once and passed on, so that all parts of the page show the same state.
// The two buttons stay in place without cases and are only disabled.
void CasesApp::Storage(Ui& ui) {
    const int32_t have = Have();
    const auto market = Market();
    Vault(ui, have);
    ui.Button("Открыть кейс", Open, {.icon = Ic::Gift, .enabled = have > 0, .h = 54});
    ui.Button("Продать на ReruDuvoе", SellSheet, Btn::Glass, {.icon = Ic::Tag, .enabled = have > 0, .h = 46});
    OwnLots(ui, market.myLots);
    OthersLots(ui, market);
}

// reply is held for the whole page, so both lists come from one answer. The header counts all of
// the player's wins, although only 40 rows follow: with 55 wins it says 55.
void CasesApp::Wins(Ui& ui) {
    const auto reply = data.Last();
    Lux::Header(ui, "Мои", "Что выпало мне", Kicker,
                [count = std::to_string(reply->mine.size())] { return count; });
    WinRows(ui, reply->mine, 40, false, "Пока пусто — откройте первый кейс.");
    Lux::Header(ui, "Все игроки", "Последние выигрыши", Kicker);
    WinRows(ui, reply->drops, 30, true, "Ещё никто не открывал кейс.");
}
