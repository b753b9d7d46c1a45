/*
 * Lets the player sign with a finger and keeps the result for his documents. Sign takes the pad
 * and its hint from SigningCard and ties them to the pad's OnChanged, so a change of the ink
 * updates hint and status. The length of the ink decides whether the signature will do. The
 * strip's button then encodes it into the shared answers and leaves the step.
 */
#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "UI/FirstRun/Steps.h"
#include "UI/Kit/SignaturePad.h"
#include "UI/Phone.h"

using namespace Engine;

namespace Onboarding {
namespace {

constexpr float Enough = 120;  // length of a signature, in pixels of the pad

struct Paper {
    Ref<SignaturePad> pad;
    Ref<Text> hint;
};

// Like the dotted line at the end of a contract.
Paper SigningCard(Ui& page) {
    auto card = U::Img(page.Root, U::Hex("#F5F6F8"), 20, "Paper");
    U::LE(card, 220);
    card->object().Add<Mask>();
    U::Stretch(U::Sprite(card, Art::Guilloche(9), Color{0.1f, 0.2f, 0.5f, 0.07f}, "Guilloche", false));
    U::Place(U::Img(card, U::Hex("#C5CAD3"), 0, "Line"), 0.5f, 0, 0, 56, 300, 1.5f);
    const Color pale = U::Hex("#A3AAB6");
    U::Place(U::TxtW(card, "×", 26, pale, Align::LowerLeft, U::Wt::Regular), 0, 0, 30, 58, 30, 30);
    auto hint = U::TxtW(card, "Подпишите здесь", 14, pale, Align::MiddleCenter, U::Wt::Medium);
    U::Place(hint, 0.5f, 0, 0, 24, 300, 20);

    auto pad = U::Stretch(U::New("Pad", card), 6, 6, 6, 6)->Add<SignaturePad>();
    // The image comes with SignaturePad, so the pad has to be added before its ink can be fetched
    // and coloured.
    auto ink = pad->object().Get<TextureImage>();
    ink->SetColor(U::Hex("#1E3A8A"));
    ink->SetTouchable(true);
    return {pad, hint};
}

}  // namespace

void Sign(Ui& page, Ui& strip) {
    Head(page, "Электронная подпись",
         "Распишитесь пальцем. Подпись станет частью сертификата ЭЦП и появится на ваших документах.");
    auto [pad, hint] = SigningCard(page);
    auto status = page.Sub("Подпись не поставлена");
    pad->OnChanged = [pad = pad, hint = hint, status, sub = page.T.sub] {
        const bool enough = pad->Length() > Enough;
        // The hint hides from the first pixel of ink on and returns when the length is under 1
        // again.
        hint->object().SetActive(pad->Length() < 1);
        status->SetText(enough ? "Отлично, подпись принята" : "Распишитесь размашистее…");
        status->SetColor(enough ? Signal::Green : sub);
    };
    page.Button("Стереть", [pad = pad] { pad->Clear(); }, Btn::Glass,
                {.icon = Ic::Trash, .h = 44, .textSize = 15});
    strip.Button("Выпустить сертификат", [pad = pad] {
        // Too short a signature ends the handler here: answers.signature keeps what it had and the
        // step stays.
        if (pad->Length() < Enough) return Phone::I->Toast("Распишитесь в рамке", true);
        answers.signature = pad->Encode();
        Go(5);
    });
}

}  // namespace Onboarding
