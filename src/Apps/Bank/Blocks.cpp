// The blocks from which every page and sheet of the bank is built.
#include <algorithm>
#include <cmath>

#include "Apps/Bank/BankApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/VGradient.h"

using namespace Engine;

namespace {

constexpr float Gap = 10;         // between the texts of a row
constexpr float Square = 44;      // of a row's lead
constexpr float TextLeft = 58;    // of a row
constexpr float RightMost = 132;  // for its right texts; longer ones shrink

// A strip of the row, y above its middle.
void Band(ObjectArg text, float bottom, float top, float right) {
    // Anchored to the row's full width at half its height, so the offsets count from the middle:
    // -11 and 11 make a centred strip 22 high.
    text->rect.SetAnchors({0, 0.5f}, {1, 0.5f});
    text->rect.SetOffsets({TextLeft, bottom}, {-right, top});
}

// Returns the width it takes.
float RightText(ObjectArg row, const std::string& s, int size, int least, Color c, U::Wt w, float y,
                float h) {
    auto text = U::TxtW(row, s, size, c, Align::MiddleRight, w, "Right");
    text->SetWrap(false);
    // Measured before best fit is switched on, thus at the full size. A text of 90.3 gets
    // ceil(90.3) + 1 = 92; one of 200 is held to 132 and shrinks, though not below the least size.
    const float width = std::min(std::ceil(text->PreferredWidth()) + 1, RightMost);
    text->SetBestFit(least, size);
    U::Place(text, 1, 0.5f, 0, y, width, h);
    return width;
}

Ref<Image> Disc(ObjectArg parent, Color c) { return U::Sprite(parent, Art::Circle(), c, "Circle", false); }

void IconIn(ObjectArg parent, Ic icon, Color c, float size) {
    U::Place(U::Sprite(parent, Icons::Get(icon), c, "Icon"), 0.5f, 0.5f, 0, 0, size, size);
}

// The face of a button: shining for the main one of its row, quiet for the others.
void Face(Ref<Image> shape, bool primary, float radius) {
    if (primary)
        VGradient::On(shape, BankApp::AccHi(), BankApp::Acc());
    else
        Ui::Border(shape, radius, 0.06f);
}

}  // namespace

// Cards, headings

Ui BankApp::Widget(Ui& ui, const WidgetArgs& args) {
    auto card = U::Img(ui.Root, W1, 22, args.name);
    if (args.aura) VGradient::On(card, *args.aura, W1);
    U::VL(card, args.spacing, args.pad, args.pad, args.pad, args.pad);
    Ui::Border(card, 22, 0.05f);
    return ui.In(card);
}

void BankApp::Head(Ui& ui, std::string_view title, std::string_view link, Action onLink) {
    Ui row = ui.In(ui.Row(26, 8));
    // The title takes all the width that is left, which pushes the link to the right edge. Without
    // a link the title stands alone and onLink is dropped.
    U::LE(row.W(title, 17, U::Wt::SemiBold, White, Align::MiddleLeft), {.w = 0, .flexW = 1, .minW = 0});
    if (link.empty()) return;
    auto text = row.W(link, 14, U::Wt::Medium, AccHi(), Align::MiddleRight);
    U::LE(text, {.flexW = 0});
    U::Link(text, std::move(onLink));
}

void BankApp::H2(Ui& ui, std::string_view text) {
    U::LE(ui.W(text, 20, U::Wt::Bold, White, Align::LowerLeft), 34);
}

// Rows

ObjectRef BankApp::Row(Ui& ui, const RowArgs& args) {
    // Has no layout group: each child is placed by hand. That is why the right texts are made
    // first, since their widths decide where the left ones must end.
    auto row = U::New("Row", ui.Root);
    U::LE(row, args.h);
    if (args.tap) U::Pressable(row, args.tap, 0.98f);

    if (args.lead) args.lead(U::Place(U::New("Lead", row), 0, 0.5f, 0, 0, Square, Square));
    // The default leaves room for the chevron, 14 wide, and as much again beside it. A right text
    // 92 wide makes it 10 + 92 = 102 instead.
    float right = 28;  // free of the texts at the left
    if (!args.right.empty())
        right = Gap + RightText(row, args.right, 15, 10, args.rightColor.value_or(White), U::Wt::SemiBold,
                                args.rightSub.empty() ? 0 : 10, 20);
    else if (args.tap)
        U::Place(U::Sprite(row, Icons::Get(Ic::ChevronR), T3), 1, 0.5f, 0, 0, 14, 14);
    float subRight = args.right.empty() ? 15 : right;  // a single text stands beside both lines
    if (!args.rightSub.empty())
        subRight = Gap + RightText(row, args.rightSub, 12, 9, T2, U::Wt::Regular, -10, 16);

    auto title = Ellipsis::Line(row, args.title, 15, White, U::Wt::Medium);
    if (args.sub.empty()) {
        Band(title, -11, 11, right);
    } else {
        // Title and subtitle share the row without touching: one runs from 1 to 21 above the
        // middle, the other from 2 to 19 below it.
        Band(title, 1, 21, right);
        Band(Ellipsis::Line(row, args.sub, 12, args.subColor.value_or(T2), U::Wt::Regular), -19, -2,
             subRight);
    }

    // Starts where the texts do, leaving the space under the lead free.
    if (args.sep) U::BottomStrip(U::Img(row, White.WithAlpha(0.06f), 0, "Sep"), 0, 1, TextLeft);
    return row;
}

void BankApp::PlaceLead(ObjectArg row, float size, const Lead& lead) {
    auto square = U::New("Lead", row);
    U::LE(square, {.h = size, .w = size, .flexW = 0});
    // Row tests for a missing lead, but here one must be given: calling an empty std::function
    // throws.
    lead(square);
}

BankApp::Lead BankApp::IconLead(Ic icon, Color color, bool solid) {
    // Copies its arguments, as the drawing happens later, when the row calls the lead.
    return [=](ObjectArg square) {
        U::Stretch(Disc(square, solid ? color : color.WithAlpha(0.15f)));
        IconIn(square, icon, solid ? White : color, 20);
    };
}

BankApp::Lead BankApp::InitialsLead(const std::string& name, int64_t seed) {
    static constexpr Color colors[] = {U::Hex("#3FD07F"), U::Hex("#38BDF8"), U::Hex("#A78BFA"),
                                       U::Hex("#F472B6"), U::Hex("#FBBF24"), U::Hex("#FB923C"),
                                       U::Hex("#2DD4BF"), U::Hex("#818CF8")};
    // The remainder is taken before abs, so even the smallest int64_t can't overflow. The index
    // stays within 0 to 7: seed -13 gives -5, then 5.
    const Color color = colors[std::abs(seed % 8)];
    std::string initials;
    int count = 0;
    // Dots count as gaps, so "И.Петров" gives "И" and "П". Empty parts aren't counted, and parts
    // after the second add nothing. Graphemes yields whole characters, where a single byte would
    // cut a Cyrillic letter in half.
    for (auto& part : Strings::Split(Strings::Replace(name, ".", " "), " "))
        if (!part.empty() && count++ < 2) initials += Strings::Graphemes(part).front();
    // A name with nothing but dots and spaces leaves no initials and shows "?".
    return [color, text = initials.empty() ? "?" : Strings::Upper(initials)](ObjectArg square) {
        U::Stretch(Disc(square, color.WithAlpha(0.18f)));
        U::Stretch(U::TxtW(square, Strings::Literal(text), 15, color, Align::MiddleCenter, U::Wt::SemiBold));
    };
}

BankApp::Lead BankApp::CardLead(const std::shared_ptr<BankCard>& card) {
    // Holds the shared pointer, so the card is still there when the lead is drawn. The pointer
    // must not be null.
    return [card](ObjectArg square) { MiniCard(square, *card); };
}

// Buttons

ObjectRef BankApp::ActionRow(Ui& ui) {
    auto row = ui.Row(84, 0, Align::UpperCenter, true);
    // Of the 84 in height, 4 go to padding, which leaves the 80 that a RoundAction asks for.
    row->Get<LineGroup>()->SetPadding({0, 0, 4, 0});
    return row;
}

void BankApp::RoundAction(ObjectArg row, Ic icon, std::string_view label, Action action, bool primary) {
    auto column = U::New("RoundAction", row);
    U::VL(column, 7, 0, 0, 0, 0, Align::UpperCenter)->SetExpand(false, false);
    // No width of its own and an equal share of the row: two actions get half each, four a
    // quarter.
    U::LE(column, {.h = 80, .w = 0, .flexW = 1});
    auto circle = Disc(column, W2);
    U::LE(circle, {.h = 54, .w = 54, .flexW = 0});
    // The radius is half of the circle's 54, so that the border of a quiet button follows its
    // edge.
    Face(circle, primary, 27);
    IconIn(circle, icon, primary ? OnAcc() : AccHi(), 22);
    auto text = U::TxtW(column, label, 12, White.WithAlpha(0.9f), Align::UpperCenter, U::Wt::Medium);
    text->SetWrap(false);
    U::Pressable(column, std::move(action), 0.92f);
}

ObjectRef BankApp::PillRow(Ui& ui) { return ui.Row(48, 10, Align::MiddleCenter, true); }

void BankApp::Pill(ObjectArg row, std::string_view text, MaybeIcon icon, Action action, bool primary,
                   bool enabled) {
    auto pill = U::Img(row, W2, 24, "Pill");
    Face(pill, primary, 24);
    U::HL(pill, 6, 8, 8, 0, 0, Align::MiddleCenter);
    U::LE(pill, {.h = 48, .w = 0, .flexW = 1});
    // A disabled pill keeps its place in the row but is paler, in its face as well as in its icon
    // and text. Its action is never attached.
    if (!enabled) pill->SetColor(pill->GetColor().WithAlpha(0.4f));
    const Color color = (primary ? OnAcc() : White).WithAlpha(enabled ? 1 : 0.5f);
    if (icon) U::LE(U::Sprite(pill, Icons::Get(*icon), color), {.h = 18, .w = 18, .flexW = 0});
    U::TxtW(pill, text, 15, color, Align::MiddleCenter, U::Wt::SemiBold)->SetWrap(false);
    if (enabled) U::Pressable(pill, std::move(action), 0.96f);
}

Ref<Text> BankApp::Capsule(ObjectArg row, Ic icon, Color color) {
    auto capsule = U::Img(row, White.WithAlpha(0.07f), 15, "Capsule");
    U::HL(capsule, 6, 10, 12, 0, 0);
    // Fixes the height alone and lets no spare width in, so the capsule's width is left to its
    // icon and text.
    U::LE(capsule, {.h = 30, .flexW = 0});
    U::LE(U::Sprite(capsule, Icons::Get(icon), color), {.h = 14, .w = 14, .flexW = 0});
    auto text = U::TxtW(capsule, "", 13, White.WithAlpha(0.9f), Align::MiddleLeft, U::Wt::Medium);
    text->SetWrap(false);
    return text;
}

// Amounts

std::string BankApp::BigMoney(int64_t amount, int size, bool hidden) {
    const auto digits = Fmt::Num(amount);
    const int length = Strings::Length(digits);
    // Counts the characters of the formatted number, with any separators in it. The longer limit
    // has to be tested first, because 13 also passes the test for 10. From size 38, ten characters
    // give 38 * 5 / 6 = 31 and thirteen give 38 * 2 / 3 = 25, both rounded down.
    if (length >= 13)
        size = size * 2 / 3;
    else if (length >= 10)
        size = size * 5 / 6;
    // Worked out after the shrinking, so the small part keeps its proportion: 38 gives 23, 31
    // gives 19 and 25 gives 15.
    const auto small = std::to_string(std::lrint(static_cast<float>(size) * 0.6f));
    if (hidden)
        return Strings::Format("<size={0}>•••••</size><size={1}> ₽</size>", {std::to_string(size), small});
    // The ",00" is fixed text, as the amount is a whole number. The sizes and the paler colour are
    // tags inside one string, so a single label can show it all.
    return Strings::Format("<size={0}>{1}</size><size={2}><color=#FFFFFF8C>,00 ₽</color></size>",
                           {std::to_string(size), digits, small});
}

std::string BankApp::Covered(int64_t amount) { return hide() ? "••• ₽" : Fmt::Rub(amount); }
