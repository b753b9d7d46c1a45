// The driving licence: a card that tilts under the finger and turns over to its back.
#include <algorithm>

#include "Apps/Inventory/InvTouch.h"
#include "Apps/Inventory/Shelf.h"
#include "Core/Art.h"
#include "Engine/Random.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Player/DrivingSchool.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

constexpr auto& M = InventoryApp::M;
constexpr Color Ink = U::Hex("#3B1F2B"), LabelInk = U::Hex("#8A4A62"), Held = U::Hex("#7A1F45");
constexpr int ValidYears = 10;

// Returns the whole block, 252 high, and not the coloured face in it. LicenseBack finds the face
// again by its name "Face", so that name has to stay the same in both places. The mask sits on the
// face and clips the pattern stretched over it to the rounded shape.
ObjectRef Paper(Ui& ui) {
    auto block = U::New("LicenseBack", ui.Root);
    U::LE(block, 252);
    auto face = U::Sprite(block, Art::RoundGradient(U::Hex("#CFE3F4"), U::Hex("#F6D9E3")), {}, "Face", false);
    face->SetMode(Image::Mode::Sliced);
    face->SetMultiplier(3.5555556f);
    face->SetTouchable(true);
    face->object().Add<Mask>();
    U::Stretch(U::Sprite(U::Stretch(face), Art::Guilloche(17), Ink.WithAlpha(0.14f), "Guilloche", false));
    return block;
}

// The point is the upper left corner of the text and y grows downwards, which is why it is negated
// for Place. Without wrapping, a long text runs past its width and never takes a second line. The
// box is 1.6 times the type size high: 16 for size 10.
void Print(ObjectArg face, std::string_view text, Vec2 at, int size, U::Wt weight, Color color, float width) {
    auto label = Lux::T(face, text, size, color, Align::UpperLeft, weight);
    label->SetWrap(false);
    U::Place(label, 0, 1, at.x, -at.y, width, 1.6f * float(size));
}

// The rule is drawn 18 below y. With rows 24 apart it lies 6 above the text of the next row. A
// category that is not held keeps its row, in faint ink and with dashes for dates.
void CategoryRow(ObjectArg face, std::string_view category, bool held, float y) {
    const Color faint = Ink.WithAlpha(0.35f), date = held ? Ink : faint;
    U::Place(U::Img(face, Ink.WithAlpha(0.18f), 0, "Rule"), 0, 1, 14, -y - 18, 330, 1);
    Print(face, category, {14, y}, 12, U::Wt::Bold, held ? Held : faint, 50);
    Print(face, held ? InventoryApp::Date(Game::S->licenseIssued) : "—", {70, y + 1}, 11, U::Wt::SemiBold,
          date, 90);
    Print(face, held ? Widgets::DateAhead(ValidYears) : "—", {160, y + 1}, 11, U::Wt::SemiBold, date, 90);
    // The name is compared whole, so B1 gets no note about the gearbox.
    if (held && category == "B") Print(face, "АКПП / МКПП", {250, y + 2}, 9, U::Wt::Medium, LabelInk, 100);
}

// The same bars for the same number, always.
void Barcode(ObjectArg face) {
    auto code = U::Place(U::New("Barcode", face), 1, 0, -14, 12, 120, 26);
    // The bars depend on the seed and on the order of the draws below: one more call of Range in
    // the loop would change the code of each licence.
    Random random(Widgets::HashOf(Game::S->licenseNo));
    for (float x = 0; x < 116;) {
        const auto width = float(1 + random.Range(0, 3));
        U::Place(U::Img(code, Ink, 0, "Bar"), 0, 0, x, 0, width, 26);
        x += width + float(1 + random.Range(0, 2));
    }
}

ObjectRef LicenseBack(Ui& ui) {
    const ObjectRef block = Paper(ui), face = block->Find("Face");
    // These x are the columns in which CategoryRow prints the category, both dates and the note.
    // Move them together.
    for (auto [text, x] : {std::pair{"9.", 14.0f}, {"10.", 70}, {"11.", 160}, {"12.", 250}})
        Print(face, text, {x, 12}, 9, U::Wt::Medium, LabelInk, 60);
    // These three count as held whatever licCats lists. What is read from it is only searched, so
    // a duplicate does no harm, and the trimming lets "C, D" match both rows.
    std::vector<std::string> held{"B", "B1", "M"};
    for (auto& category : Strings::Split(Game::S->licCats, ",")) held.push_back(Strings::Trim(category));
    // Seven rows from 30 in steps of 24 put the last at 174 and its rule at 192, just above the
    // remarks at 202.
    float y = 30;
    for (std::string_view category : {"A", "B", "B1", "C", "CE", "D", "M"}) {
        CategoryRow(face, category, std::ranges::find(held, category) != held.end(), y);
        y += 24;
    }
    Print(face, "Особые отметки: —", {14, 202}, 10, U::Wt::Medium, LabelInk, 200);
    Barcode(face);
    return block;
}

// One side narrows to nothing, then the other one widens.
void TurnOver(ObjectRef away, ObjectRef coming) {
    constexpr float half = 0.14f;
    const auto widen = [](ObjectRef side, float width) {
        // A side may be gone by the time the animation runs, so each step checks it first.
        if (side) side->rect.SetScale({width, 1});
    };
    Phone::I->Tween(
        half, [=](float t) { widen(away, 1 - t); },
        [=] {
            if (!away || !coming) return;
            away->SetActive(false);
            // The hidden side gets its full width back, so that it isn't left squashed to nothing.
            widen(away, 1);
            coming->SetActive(true);
            // Set in the same step that shows the side, or it could appear at full width before it
            // starts to widen.
            widen(coming, 0);
            Phone::I->Tween(half, [=](float t) { widen(coming, t); });
        });
}

}  // namespace

void Case::LicenseSheet(Ui& ui, const InvItem& item) {
    Kicker(ui, item.rarity);
    ui.W("Наклоните пальцем, чтобы рассмотреть защитные элементы, или переверните.", 12, U::Wt::Regular,
         InventoryApp::Muted, Align::MiddleCenter);
    const ObjectRef front = Widgets::PlayerLicense(ui), back = LicenseBack(ui);
    front->Add<TiltCard>();
    back->Add<TiltCard>();
    // Both sides are built at once and one is hidden; turning over only swaps which is active.
    back->SetActive(false);
    // The flag is shared, so copies of the handler agree on which side is up. It is read for both
    // arguments before it flips.
    Lux::WideButton(ui, "Перевернуть", M,
                    [front, back, backShown = std::make_shared<bool>(false)] {
                        TurnOver(*backShown ? back : front, *backShown ? front : back);
                        *backShown = !*backShown;
                    },
                    {.icon = Ic::Swap, .solid = false, .h = 42});

    const Ui box = Details(ui);
    Lux::KV(box, "Номер", Game::S->licenseNo, {}, 13);
    Lux::KV(box, "Категории", DrivingSchool::All(), {}, 13);
    Lux::KV(box, "Выдано", InventoryApp::Date(Game::S->licenseIssued), {}, 13);
    Lux::KV(box, "Действует до", Widgets::DateAhead(ValidYears), {}, 13);
    Lux::KV(box, "Ячейка", "№ 1 — всегда первая", {}, 13);
    // The handler outlives this call, so it keeps its own copy of Close and not a reference to ui.
    Lux::WideButton(ui, "Открыть в «Документах»", M,
                    [close = ui.Close] {
                        close();
                        Phone::I->OpenApp(AppId::Docs);
                    },
                    {.icon = Ic::Doc, .h = 46, .textSize = 14});
}
