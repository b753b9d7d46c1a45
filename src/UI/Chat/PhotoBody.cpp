// A photo in the list: a frame of its size, filled when the picture has come.
#include <algorithm>

#include "Core/Icons.h"
#include "Net/Link/Runner.h"
#include "Net/Link/Session.h"
#include "UI/Chat/Attachments.h"
#include "UI/Chat/ChatPhotos.h"
#include "UI/Chat/Selection.h"
#include "UI/Kit/CoverFit.h"

using namespace Engine;

namespace TgChat {

// The width is settled first and the height follows from the proportions. A photo of 1000×500 with
// `most` 300 gets 236×118. One of 1000×2000 would be 472 high, so the height stops at 300 and the
// width becomes 150. Without a known size 3/4 is assumed, which gives 236×177.
Vec2 PhotoSize(const NMsg& m, float most) {
    constexpr float widest = 236, highest = 300, leastW = 150, leastH = 110;
    const float aspect = m.pw >= 1 && m.ph >= 1 ? static_cast<float>(m.ph) / static_cast<float>(m.pw) : 0.75f;
    const float room = std::min(most, widest);
    if (room * aspect <= highest) return {room, std::max(leastH, room * aspect)};
    return {std::max(leastW, std::min(room, highest / aspect)), highest};
}

namespace {

struct Frame {
    int64_t photo;
    Ref<TextureImage> picture;
    Ref<Engine::Text> label;
    ObjectRef icon;
};

void Show(const Frame& frame, const TexturePtr& texture) {
    frame.picture->SetTexture(texture);
    frame.picture->SetColor(White);
    frame.icon->SetActive(false);
    frame.label->object().SetActive(false);
}

// What could not be fetched is asked for again as long as it is looked at.
void Load(const Frame& frame) {
    constexpr double again = 5;
    ChatPhotos::Thumb(frame.photo, [frame](const TexturePtr& texture) {
        // The bubble may be gone before the answer comes. The empty ref then ends the loading and
        // its repetitions.
        if (!frame.picture) return;
        if (texture) return Show(frame, texture);
        // Here the chain ends, since nothing more is scheduled. Any other failure leads to Load
        // again after five seconds.
        if (ChatPhotos::Gone(frame.photo)) return frame.label->SetText("Фото удалено");
        Net::After(again, [frame] {
            if (frame.picture) Load(frame);
        });
    });
}

}  // namespace

static void Draw(ObjectArg bubble, const std::shared_ptr<NMsg>& m, float x, float top, Vec2 size) {
    auto frame = U::Img(bubble, U::A(Black, 0.28f), 12, "Photo");
    U::Place(frame, 0, 1, x, -top, size.x, size.y);
    frame->object().Add<Mask>();
    auto icon = U::Sprite(frame, Icons::Get(Ic::Camera), U::A(White, 0.35f), "Ic");
    U::Place(icon, 0.5f, 0.5f, 0, 10, 34, 34);
    auto label = U::TxtW(frame, "Загружаем фото…", 12, U::A(White, 0.6f), Align::MiddleCenter, U::Wt::Medium);
    U::Place(label, 0.5f, 0.5f, 0, -18, size.x - 16, 18);
    // There is nothing to fetch, so neither Hold nor Load is reached, and a tap opens the menu.
    if (m->pg || m->pi < 1) {
        label->SetText("Фото удалено");
        const bool own = Net::Me && Net::Me->id == m->from;
        return void(U::Clickable(frame, [m, own] { MessageMenu(m, own); }, false));
    }

    auto picture = U::Stretch(U::New("Pic", frame))->Add<TextureImage>();
    // Invisible until Show turns it white, so that the frame with icon and label is seen
    // meanwhile.
    picture->SetColor(Clear);
    picture->object().Add<CoverFit>();
    ChatPhotos::Hold(&frame->object(), m->pi);
    Load({m->pi, picture, label, &icon->object()});
    // `win.picking` is read at the tap, not when the bubble is drawn.
    U::Clickable(frame, [m] { win.picking ? TogglePick(m->id) : ChatPhotos::View(m); }, false);
}

// The size is worked out once and captured, so that Draw fills just what was reserved here. A
// photo 236 wide under a `head` of 260 makes the body 260 wide, as long as `most` allows it.
Body PhotoBody(const std::shared_ptr<NMsg>& m, float head, float most) {
    const Vec2 size = PhotoSize(*m, most);
    const auto caption = ChatPhotos::Caption(m->text);
    const float below = caption.empty() ? 18 : 6;  // the time stands there
    return {{std::min(most, std::max(size.x, head)), size.y + below},
            caption,
            [=](ObjectArg bubble, float x, float top) { Draw(bubble, m, x, top, size); }};
}

}  // namespace TgChat
