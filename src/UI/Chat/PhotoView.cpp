// A photo over the whole phone: at once as small as the talk shows it, then as it was sent.
#include "Core/Icons.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "UI/Chat/ChatPhotos.h"
#include "UI/Chat/TgChat.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/Ticker.h"
#include "UI/Phone.h"
#include "UI/Phone/BackKey.h"

using namespace Engine;

namespace ChatPhotos {
namespace {

// Copied into the callbacks of LoadInto. The copies refer to the same objects, and an empty
// `picture` tells a late callback that the view has been closed.
struct Viewer {
    ObjectRef root, picture;
    Ref<Engine::Text> note;

    void Show(const TexturePtr& texture) const {
        auto image = picture->Get<TextureImage>();
        image->SetTexture(texture);
        image->SetColor(White);
        // The texture's own size replaces the one that the message named.
        SetAspect(texture->Width(), texture->Height());
    }
    // If either side is missing, 4:3 is taken, which also avoids a division by zero.
    void SetAspect(int w, int h) const {
        picture->Get<AspectFitter>()->SetAspect(
            w < 1 || h < 1 ? 4.0f / 3 : static_cast<float>(w) / static_cast<float>(h));
    }
    bool ShowsNothing() const { return !picture->Get<TextureImage>()->GetTexture(); }
};

void BuildTexts(ObjectArg root, const NMsg& m) {
    const float top = Phone::I->StatusH;
    auto line = Strings::Literal((m.nick.empty() ? "Фото" : m.nick) + " · ") +
                Clock::Format(static_cast<double>(m.time), "dd.MM HH:mm");
    auto head = Ellipsis::Line(root, line, 15, White, U::Wt::SemiBold);
    head->SetAlign(Align::MiddleCenter);
    U::Place(head, 0.5f, 1, 0, -(top + 28), 280, 24);
    auto caption = U::TxtW(root, "", 14, U::A(White, 0.9f), Align::UpperCenter, U::Wt::Regular);
    // Switched off before the text goes in, so that a caption with tags in it is shown as it was
    // typed.
    caption->SetTags(false);
    caption->SetText(Caption(m.text));
    U::Place(caption, 0.5f, 0, 0, Phone::I->BottomSafe + 14, 340, 44);
}

void BuildClose(ObjectRef root, const Action& close) {
    auto cross = U::Img(root, U::A(White, 0.14f), 20, "Close");
    U::Place(cross, 1, 1, -14, -(Phone::I->StatusH + 8), 40, 40);
    U::Stretch(U::Sprite(cross, Icons::Get(Ic::Cross), White), 12, 12, 12, 12);
    U::Clickable(cross, close);
}

// Both sizes are asked for at once and may come in either order. The small one is shown only while
// there is nothing yet, so it can't replace the full one when it arrives late.
void LoadInto(const Viewer& viewer, int64_t photo) {
    Thumb(photo, [viewer](const TexturePtr& texture) {
        if (viewer.picture && texture && viewer.ShowsNothing()) viewer.Show(texture);
    });
    Full(photo, [viewer](const TexturePtr& texture) {
        if (!viewer.picture) return;
        if (texture) viewer.Show(texture);
        // Asked after Show, so a full picture that has just come counts. If it failed but the
        // small one is there, that one stays and the note is emptied.
        viewer.note->SetText(viewer.ShowsNothing() ? "Фото удалено или недоступно" : "");
    });
}

}  // namespace

void View(const std::shared_ptr<NMsg>& m) {
    if (!m || m->pi < 1) return Phone::I->Toast("Фото удалено", true);
    auto back = U::Img(Phone::I->fullscreen, U::A(Black, 0.97f), 0, "PhotoView");
    U::Stretch(back);
    const ObjectRef root = &back->object();
    // The background, the back key and the cross share this one action.
    const Action close = [root] { root->Destroy(); };
    U::Clickable(back, close, false);
    BackKey::On(root, close);
    // It belongs to the talk: whatever closes that closes it, also to open another.
    root->Add<Ticker>()->Set(0, [root, talk = TgChat::win.root] {
        if (!talk) root->Destroy();
    });

    Viewer viewer{.root = root, .picture = {}, .note = {}};
    // The margins keep the picture off the texts: 56 at the top for the line with nick and time,
    // 64 at the bottom for the caption, which starts at 14 and is 44 high.
    auto area = U::Stretch(U::New("Area", root), 0, Phone::I->StatusH + 56, 0, Phone::I->BottomSafe + 64);
    viewer.picture = U::New("Pic", area);
    // This and the AspectFitter must be on the object before SetAspect and Show, which fetch them
    // by Get.
    viewer.picture->Add<TextureImage>()->SetColor(Clear);
    viewer.picture->Add<AspectFitter>();
    viewer.SetAspect(m->pw, m->ph);
    viewer.note =
        U::TxtW(root, "Загружаем фото…", 14, U::A(White, 0.6f), Align::MiddleCenter, U::Wt::Medium, "Note");
    U::Place(viewer.note, 0.5f, 0.5f, 0, 0, 320, 24);
    BuildTexts(root, *m);
    BuildClose(root, close);
    Hold(root, m->pi);
    // Comes last because the callbacks copy the viewer: picture and note must be in it by then.
    LoadInto(viewer, m->pi);
}

}  // namespace ChatPhotos
