// One page of the case: nine cells, each with its item as a jeweller would show it.
#include <cmath>

#include "Apps/Inventory/InvArt.h"
#include "Apps/Inventory/InvTouch.h"
#include "Apps/Inventory/Items/Item3D.h"
#include "Apps/Inventory/Shelf.h"
#include "Core/Art.h"
#include "Game/Fmt.h"
#include "UI/Kit/Ellipsis.h"

using namespace Engine;
using Inventory::Pages, Inventory::PerPage;

namespace Case {
namespace {

constexpr auto& M = InventoryApp::M;
// Three cells and two gaps make 3 * 122 + 2 * 12 = 390 units, the side of the whole grid in Page.
constexpr float Size = 122, Gap = 12;

// --- The licence in small ---

ObjectRef FromCorner(ObjectArg part, float x, float y, float w, float h) {
    // Vertical positions grow upwards, so y is negated: callers give distances to the right and
    // down from the upper left corner.
    return U::Place(part, 0, 1, x, -y, w, h);
}

// All that is printed on it, in one picture: it lies turned, and so its edges stay smooth.
void PaintLicense(Painter& p) {
    // The card is 96 by 62 units and its picture 288 by 186 pixels. This factor, the holder's size
    // and the picture's size in MiniLicense have to change together.
    constexpr float k = 3;                                                 // pixels to a unit
    const auto box = [&](Vec2 at, Vec2 size, float radius, Color color) {  // from the upper left corner
        const Vec2 half = size * (k / 2);
        // Box wants the centre and half the size, with y counted from below. The box at {6, 6} of
        // size {20, 10} gets the halves 30 and 15 and the centre 18 + 30 = 48, 186 - 18 - 15 =
        // 153.
        p.Box(k * at.x + half.x, float(p.H) - k * at.y - half.y, half.x, half.y, k * radius, color);
    };
    const float w = float(p.W) / 2, h = float(p.H) / 2;
    p.BoxGrad(w, h, w, h, k * 7, U::Hex("#F7DCE6"), U::Hex("#D3E6F6"));
    box({6, 6}, {20, 10}, 2, U::Hex("#1D4ED8"));
    box({6, 19}, {22, 30}, 2, U::Hex("#8A2B52"));
    // Four lines in place of text, each given as its height and its width, the last one cut short.
    for (auto [y, width] : {Vec2{9, 54}, {17, 54}, {25, 54}, {33, 28}})
        box({33, y}, {width, 3}, 1, U::Hex("#3B1F2B").WithAlpha(0.42f));
    box({51, 46}, {13, 9}, 2, U::Hex("#7A1F45"));
}

// The picture holds only plain shapes; the letters, the portrait and the shimmering patch are
// objects laid over it. They are all children of the holder or of the card, so the tilt of 7
// degrees turns them together.
void MiniLicense(ObjectArg area) {
    auto holder = U::Place(U::New("License", area), 0.5f, 0.5f, 0, 2, 96, 62);
    holder->rect.SetRotation(7);
    U::Place(U::Sprite(holder, Art::Shadow(), Black.WithAlpha(0.6f), "Shadow", false), 0.5f, 0.5f, 2, -6, 150,
             120);
    auto card =
        U::Sprite(holder, Art::Painted("inventory licence", 288, 186, PaintLicense), {}, "Card", false);
    U::Stretch(card);
    const auto badge = [&](std::string_view text, float x, float y, float w, float h) {
        auto label = Lux::T(card, text, 6, White, Align::MiddleCenter, U::Wt::Bold);
        label->SetWrap(false);
        FromCorner(label, x, y, w, h);
    };
    // These two repeat the places of boxes in PaintLicense. If a box moves there, its letters must
    // move here.
    badge("RUS", 6, 6, 20, 10);
    badge("B", 51, 46, 13, 9);
    // Centred on the dark red box of the picture: 9 + 8 = 6 + 11 across and 23 + 11 = 19 + 15
    // down.
    FromCorner(U::Sprite(card, Icons::Get(Ic::User), White.WithAlpha(0.85f)), 9, 23, 16, 22);
    auto patch = U::New("Holo", card)->Add<TextureImage>();
    patch->SetTexture(Art::Rainbow());
    patch->SetColor(White.WithAlpha(0.55f));
    patch->object().Add<Holo>()->alpha = 0.6f;
    U::Place(patch, 1, 0, -6, 6, 22, 13);
}

// --- A cell ---

void EmptyCell(ObjectArg cell, int32_t number) {
    auto face = Lux::Grad(cell, U::Hex("#0D0C0E"), U::Hex("#09090A"), 16, "Empty");
    U::Stretch(face);
    Lux::Hairline(face, M, 16, 0, 0.055f);
    auto label =
        Lux::T(face, Fmt::Digits(number, 3), 9, {1, 0.95f, 0.88f, 0.5f}, Align::LowerRight, U::Wt::Medium);
    U::Stretch(label, 9, 7, 10, 7);
}

// Behind the glass of rare things a beam of light turns.
void Beam(ObjectArg frame, int32_t rarity, bool legendary, int32_t slot) {
    // Called only from rarity 2 up, where the strength starts at 0.42; rarity 4 gives 0.66.
    auto picture =
        U::Sprite(frame, InvArt::Beam(),
                  Inventory::MetalOf(rarity).top.WithAlpha(0.42f + 0.12f * float(rarity - 2)), "Beam");
    // Wider than the cell's diagonal, about 207 units against 173, so the corners stay covered
    // while the beam turns. The mask on the frame cuts off the rest.
    U::Place(picture, 0.5f, 0.5f, 0, 0, 1.7f * Size, 1.7f * Size);
    auto beam = picture->object().Add<InvBeam>();
    beam->speed = legendary ? 52 : 40;
    // Each slot starts at another angle, so neighbouring beams do not turn in step.
    beam->phase = 47 * float(slot);
}

void Sparks(ObjectArg frame, Color color, int32_t slot) {
    int i = 0;
    for (Vec2 at : {Vec2{0.8f, 0.8f}, {0.2f, 0.44f}, {0.76f, 0.3f}}) {
        auto spark = U::Sprite(frame, InvArt::Spark(), Lerp(color, White, 0.55f).WithAlpha(0.95f), "Spark");
        // The anchors carry the position as shares of the frame: {0.8, 0.8} is 97.6 units from the
        // left and from the bottom.
        U::Place(spark, 0.5f, 0.5f, 0, 0, 14, 14)->rect.SetAnchors(at, at);
        auto twinkle = spark->object().Add<InvTwinkle>();
        // Speed and phase differ from spark to spark, and the phase from slot to slot too, so that
        // they do not blink together.
        twinkle->speed = 1.1f + 0.23f * float(i);
        twinkle->phase = 1.7f * float(slot) + 2.1f * float(i);
        i++;
    }
}

// The dark face with light on it, on which the item lies.
void Face(ObjectArg frame, Color color, int32_t rarity) {
    // The face is inset by 1.4 to leave the metal visible as a rim, and its radius is the frame's
    // 16 less the same 1.4, which keeps the rim even around the corners.
    auto inner = Lux::Grad(frame, Lerp(U::Hex("#1A191E"), color, 0.1f), U::Hex("#070709"), 14.6f, "Face");
    U::Stretch(inner, 1.4f, 1.4f, 1.4f, 1.4f);
    auto glass =
        U::Sprite(frame, Art::Gradient(White.WithAlpha(0.055f), White.WithAlpha(0)), {}, "Glass", false);
    U::TopStrip(glass, 0, 0.42f * Size, 2, 2);
    auto glow = U::Sprite(frame, Art::Glow(), color.WithAlpha(0.1f + 0.03f * float(rarity)), "Glow", false);
    U::Place(glow, 0.5f, 0.5f, 0, 8, 1.25f * Size, 1.25f * Size);
}

void Label(ObjectArg frame, const InvItem& item, int32_t rarity) {
    auto shade = U::Sprite(frame, Art::Gradient(Clear, Black.WithAlpha(0.42f)), {}, "Shade", false);
    U::BottomStrip(shade, 0, 34);
    auto line =
        Ellipsis::Line(frame, item.Label(), 10, {1, 0.97f, 0.92f, 0.82f}, U::Wt::Medium, Align::MiddleCenter);
    U::BottomStrip(line, 7, 14, 8, 8);
    FromCorner(U::Sprite(frame, InvArt::Gem(rarity), {}, "Gem"), 8, 8, 10, 10);
    const auto corner = [&](std::string_view text, int size, float y, float w, float h) {
        U::Place(Lux::T(frame, text, size, M.hi, Align::MiddleRight, U::Wt::SemiBold), 1, 1, -8, -y, w, h);
    };
    // A single item gets no number. The count and the mark of a deal share the upper right corner.
    if (item.count > 1) corner("×" + Fmt::Num(item.count), 10, 6, 60, 14);
    if (item.held != 0) corner(Lux::Track("сделка"), 7, 7, 70, 12);
}

// The parts are made from back to front: beam, face, item, sparks, label, sheen. Moving a call
// changes what covers what. Rarity adds to the look step by step: below 2 the metal is dimmed,
// from 2 there is a beam, from 4 there are sparks, and from 5 the beam turns faster.
void FilledCell(ObjectArg cell, const InvItem& item, int32_t slot) {
    const int32_t rarity = Inventory::R(item.rarity);
    const Color color = Inventory::ColorOf(rarity);
    auto frame = Lux::Metal(cell, Inventory::MetalOf(rarity), 16, "Frame");
    U::Stretch(frame);
    if (item.rarity < 2) frame->SetColor({0.8f, 0.8f, 0.82f, 1});
    frame->object().Add<Mask>();
    if (rarity >= 2) Beam(frame, rarity, item.rarity >= 5, slot);
    Face(frame, color, rarity);
    // The inset of 23 at the bottom keeps the item clear of its name, whose strip ends at 7 + 14 =
    // 21.
    InventoryApp::Preview(U::Stretch(U::New("Preview", frame), 7, 9, 7, 23), item, false);
    if (rarity >= 4) Sparks(frame, color, slot);
    Label(frame, item, rarity);
    auto sheen = U::Stretch(U::New("Sheen", frame))->Add<InvSheen>();
    sheen->tint.a = 0.06f + 0.012f * float(rarity);
    // Row plus column gives the delay, so the sheen crosses the page diagonally: slots 2, 4 and 6
    // all wait 0.28 and slot 8 waits 0.56.
    sheen->delay = 0.14f * float(slot / 3 + slot % 3);
    // The item is copied, since the list may be gone by the time the cell is tapped.
    U::Pressable(frame, [item] { InventoryApp::Inspect(item); }, 0.96f);
}

}  // namespace

void Page(Ui& ui, const Items& list) {
    auto area = U::New("Page", ui.Root);
    U::LE(area, 3 * Size + 2 * Gap);
    area->Add<RectClip>();
    auto ground = area->Add<Image>();  // takes the finger between the cells
    ground->SetColor(Clear);
    ground->SetTouchable(true);
    auto grid = U::Place(U::New("Cells", area), 0.5f, 1, 0, 0, 3 * Size + 2 * Gap, 3 * Size + 2 * Gap);
    for (int32_t slot = 0; slot < PerPage; slot++) {
        auto cell = U::New("Cell", grid);
        FromCorner(cell, float(slot % 3) * (Size + Gap), float(slot / 3) * (Size + Gap), Size, Size);
        // With the pivot moved from the corner to the middle, the position has to be given anew
        // for the same place. Slot 4 lands at 1.5 * 122 + 12 = 195 across and 195 down, the centre
        // of the grid.
        cell->rect.SetPivot({0.5f, 0.5f});  // it grows from its middle
        cell->rect.SetPosition({(float(slot % 3) + 0.5f) * Size + float(slot % 3) * Gap,
                                -(float(slot / 3) + 0.5f) * Size - float(slot / 3) * Gap});
        // The index runs through the whole case and not just this page. With nine cells to a page,
        // slot 4 of page 2 is index 22; if the list has only 20 items, it becomes an empty cell
        // numbered 23.
        const auto index = size_t(shelf->page * PerPage + slot);
        if (index < list.size())
            FilledCell(cell, list[index], slot);
        else
            EmptyCell(cell, int32_t(index) + 1);
    }
    if (shelf->cascade) Ui::Stagger(grid, 0.035f);

    auto pager = area->Add<InvPager>();
    pager->page = grid;
    // Pages count from zero and their number is fixed, so the last ones can be turned to even when
    // they hold only empty cells.
    pager->canPrev = shelf->page > 0;
    pager->canNext = shelf->page < Pages - 1;
    pager->onPage = [](int32_t step) { shelf->Go(shelf->page + step); };
}

}  // namespace Case

// --- The item itself ---

static Ref<Text> Plaque(ObjectArg view) {
    auto text = Lux::T(view, "ВЕНДАРО", 9, {0.13f, 0.07f, 0.02f, 1}, Align::MiddleCenter, U::Wt::Bold);
    text->SetWrap(false);
    U::Place(text, 0.5f, 0.5f, 0, 0, 150, 24);
    return text;
}

// Draws an item both in a cell and in the large view, where big is set. The licence is a flat
// card, keys and statuettes are three-dimensional, and any other kind falls back to an emblem with
// a gift, so a new kind shows something before it has art of its own.
void InventoryApp::Preview(ObjectArg area, const InvItem& item, bool big) {
    if (item.kind == "license") return Case::MiniLicense(area);
    if (item.kind != "key" && item.kind != "statuette") {
        const float size = big ? 120 : 54;
        U::Place(Lux::Emblem(area, Inventory::MetalOf(item.rarity), Ic::Gift, size), 0.5f, 0.5f, 0, 0, size,
                 size);
        return;
    }
    auto view = U::Stretch(U::New("Item", area))->Add<Item3D>();
    const auto pose = [&](float yaw, float pitch, float roll, float zoom) {
        view->yaw = yaw, view->pitch = pitch, view->roll = roll, view->zoom = zoom;
    };
    if (item.kind == "key") {
        big ? pose(-24, -8, 0, 0.95f) : pose(-26, -6, 34, 1);
        view->SetKey(item.design, item.paint, item.accent, big, big, big ? 1 : 0.5f);
    } else {
        big ? pose(24, -10, 0, 0.92f) : pose(26, -8, 0, 0.95f);
        view->SetStatuette(big, big, big ? 0.9f : 0.42f);
        // Only the large statuette gets the plaque, which is handed to its Item3D.
        if (big) view->plaque = Plaque(view);
    }
}
