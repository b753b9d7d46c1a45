/*
 * Builds a card that looks like a printed document, and the texts and signature that go on it.
 * DocBase lays the paper first, then the patterns, the tiny print, the seal, the moving sheen and
 * the border, and returns the card as a parent for the other functions, so their content is added
 * after the background. DocText and DocValue count x and y from the top left corner with y going
 * down, and turn its sign for U::Place.
 */
#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/Shine.h"
#include "UI/Kit/SignaturePad.h"
#include "UI/Motion/Motion.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

Ref<TextureImage> MovingTexture(ObjectArg p, std::string_view name, TexturePtr texture) {
    auto image = U::Stretch(U::New(name, p))->Add<TextureImage>();
    image->SetTexture(std::move(texture));
    return image;
}

// Line upon line of tiny print, slanted over the whole card.
void Watermark(ObjectArg card, std::string_view micro, Color ink) {
    std::string line;
    for (int i = 0; i < 3; i++) line.append(micro).append("   ");
    std::string page;
    for (int i = 0; i < 25; i++) page += line + "\n";
    // Turned by 24 degrees, a sheet of the card's own size would leave corners bare, hence the
    // large square. The mask on the paper cuts off what sticks out.
    auto sheet = U::Place(U::New("Watermark", card), 0.5f, 0.5f, 0, 0, 900, 900);
    sheet->rect.SetRotation(24);
    auto text = U::TxtW(sheet, page, 11, ink.WithAlpha(0.07f), Align::MiddleCenter, U::Wt::SemiBold);
    // The line breaks are set by hand above; wrapping would add more and spoil the even pattern.
    text->SetWrap(false);
    text->SetLineSpacing(1.6f);
    U::Stretch(text);
}

// The holographic seal in the corner.
void Seal(ObjectArg card, Color ink) {
    auto seal = U::Sprite(card, Art::Circle(), {}, "Seal", false);
    U::Place(seal, 1, 1, -14, -14, 54, 54);
    // The circle serves only as a cutter: it isn't shown itself, but trims the rainbow and the
    // rosette, which reaches 6 beyond it on each side.
    seal->object().Add<Mask>()->SetShowPicture(false);
    MovingTexture(seal, "Holo", Art::Rainbow())->object().Add<Holo>()->alpha = 0.55f;
    U::Stretch(U::Sprite(seal, Art::Rosette(), White.WithAlpha(0.6f), "SealRose", false), -6, -6, -6, -6);
    U::Stretch(U::TxtW(seal, "RUS", 12, ink.WithAlpha(0.7f), Align::MiddleCenter, U::Wt::Bold));
}

}  // namespace

namespace Widgets {

ObjectRef DocBase(Ui& ui, const Print& print) {
    Color ink = H(print.ink);
    auto paper = U::Sprite(ui.Root, Art::RoundGradient(H(print.top), H(print.bottom)), {}, "Document", false);
    paper->SetMode(Image::Mode::Sliced);
    // The corner radius of 18 is repeated in the Border call below; the two must agree, or the
    // edge leaves the paper.
    paper->SetMultiplier(Art::RoundPx / 18);
    U::LE(paper, print.height);
    paper->object().Add<Mask>();
    ObjectRef card = &paper->object();

    U::Stretch(U::Sprite(card, Art::Guilloche(print.seed), ink.WithAlpha(0.16f), "Guilloche", false));
    U::Place(U::Sprite(card, Art::Rosette(), ink.WithAlpha(0.12f), "Rosette"), 1, 0.5f, 40, -10, 230, 230);
    Watermark(card, print.micro, ink);
    Seal(card, ink);
    auto sheen = MovingTexture(card, "Sheen", Shine(0.18f));
    sheen->SetWindow({0, 0, 0.5f, 1});
    sheen->object().Add<Shimmer>()->speed = 0.15f;
    Ui::Border(card, 18, 0.25f);
    return card;
}

Ref<Text> DocText(ObjectArg p, std::string_view s, int size, Color c, float x, float y, float w, U::Wt wt,
                  Align a) {
    auto text = U::TxtW(p, s, size, c, a, wt);
    text->SetWrap(false);
    // The box is 1.6 times the text size high, so a size of 9 gets 14.4.
    U::Place(text, 0, 1, x, -y, w, static_cast<float>(size) * 1.6f);
    return text;
}

void DocValue(ObjectArg p, std::string_view s, int size, Color c, float x, float y, float w) {
    constexpr int smallest = 8;
    auto value = Ellipsis::Line(p, s, size, c, U::Wt::SemiBold, Align::UpperLeft);
    // A long value may shrink from its own size down to 8 to fit into w.
    value->SetBestFit(smallest, size);
    U::Place(value, 0, 1, x, -y, w, static_cast<float>(size) * 1.6f);
}

void Field(ObjectArg p, std::string_view n, std::string_view v, float x, float y, float w, Color k,
           Color ink) {
    DocText(p, n, 9, k, x, y, 30, U::Wt::Medium);
    // The value begins 26 to the right of its name and 1 higher, to sit level with the smaller
    // print. So w is the width of the value alone, not of the whole field.
    DocValue(p, v, 13, ink, x + 26, y - 1, w);
}

void DocSignature(ObjectArg p, std::string_view b64, Color ink, float corner, Vec2 place, Vec2 size) {
    auto texture = b64.empty() ? nullptr : SignaturePad::Decode(b64);
    // Checked before the box is made, so an empty or undecodable signature leaves no object
    // behind.
    if (!texture) return;
    // Here corner is the horizontal anchor on the lower edge: 0 is the left end, 1 the right.
    auto box = U::Place(U::New("Sig", p), corner, 0, place.x, place.y, size.x, size.y);
    auto image = box->Add<TextureImage>();
    image->SetTexture(texture);
    image->SetColor(ink);
}

}  // namespace Widgets
