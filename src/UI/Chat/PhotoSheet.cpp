// Sending a photo: one of this device is chosen, made small, shown with room for a caption, and sent.
#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"
#include "Net/Link/Runner.h"
#include "UI/Chat/Attachments.h"
#include "UI/Chat/ChatPhotos.h"
#include "UI/Kit/CoverFit.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Online/UnderWay.h"
#include "UI/Phone.h"

using namespace Engine;

namespace TgChat {
namespace {

using Photo = std::shared_ptr<const ChatPhotos::Prepared>;

// Send sets it going through Until, and AttachPhoto refuses another photo as long as it holds.
UnderWay sending;

// Channel and reply are fixed when the player taps to attach, so they stay right if he moves on
// meanwhile. The caption is filled in later, by PrepareThen and by the sheet.
struct Letter {
    std::string channel, caption;
    int64_t replyTo = 0;
};

// Clears only what still belongs to this photo, since the player may have gone on during the
// upload. If the caption was "hello" and the input now holds "hello all", the input stays; a reply
// chosen since then stays too.
void Sent(const Letter& letter, bool arrived) {
    if (!arrived || !Shows(letter.channel)) return;
    if (letter.replyTo && win.replyId == letter.replyTo) CancelReply();
    if (!win.input || letter.caption.empty() || Strings::Trim(win.input->GetText()) != letter.caption) return;
    win.input->SetText("");
    (*drafts)[letter.channel].clear();
    ShowSendIcon();
}

void Send(const Photo& photo, Letter letter) {
    // Sent compares this with the trimmed input, so spaces left in the sheet's field must go
    // first.
    letter.caption = Strings::Trim(letter.caption);
    win.sentAt = Clock::Real();
    Phone::I->Toast("Отправляем фото…");
    SendBytes({.channel = letter.channel,
               .path = "/api/chat/photo?channel=" + Http::Escape(letter.channel) +
                       "&reply=" + std::to_string(letter.replyTo) + "&w=" + std::to_string(photo->w) +
                       "&h=" + std::to_string(photo->h) + "&text=" + Http::Escape(letter.caption),
               .bytes = photo->jpg,
               .name = "Фото",
               .refused = "Фото не отправлено",
               .ended = sending.Until([letter](bool arrived) { Sent(letter, arrived); })});
}

void Preview(Ui& ui, const ChatPhotos::Prepared& photo, const TexturePtr& texture) {
    constexpr float widest = 300, highest = 340, leastW = 150;
    // At least 1, as both are divided by below.
    const auto w = static_cast<float>(std::max(1, photo.w)), h = static_cast<float>(std::max(1, photo.h));
    const float full = h * widest / w, height = std::min(full, highest);
    auto row = ui.Row(height, 0, Align::MiddleCenter);
    auto frame = U::Img(row, U::A(Black, 0.3f), 14, "Preview");
    // A photo of 1200×600 is shown 300×150. One of 864×1296 would be 450 high, so it gets 340 and
    // a width of about 227; a very narrow one is still 150 wide.
    U::LE(frame,
          {.h = height, .w = full <= highest ? widest : std::max(leastW, w * highest / h), .flexW = 0});
    frame->object().Add<Mask>();
    auto picture = U::Stretch(U::New("Pic", frame));
    picture->Add<TextureImage>()->SetTexture(texture);
    picture->Add<CoverFit>();
}

void OpenSheet(const Photo& photo, const Letter& first) {
    // The sheet is given its address, and a static one stays valid after this function returns.
    static const Theme theme = Theme::Dark("#3390EC", "#0A0B0F", "#15171C");
    // One shared letter for the input and the button: what is typed into the first is what the
    // second sends.
    auto letter = std::make_shared<Letter>(first);
    auto texture = Texture::Decode(photo->jpg, {});
    auto build = [=](Ui& ui) {
        Preview(ui, *photo, texture);
        ui.Sub(Strings::Format("{0}×{1} · {2} КБ — фото сжато, чтобы быстро дойти",
                               {std::to_string(photo->w), std::to_string(photo->h),
                                std::to_string(std::max<size_t>(1, photo->jpg.size() / 1024))}),
               12);
        ui.Input("Подпись (необязательно)", letter->caption, [letter](auto& text) { letter->caption = text; },
                 {.limit = NChatReq::LongestText, .icon = Ic::Edit});
        ui.Sub(ChatPhotos::OpenCh(letter->channel)
                   ? "В общем и региональном чате фото исчезнет, когда после него напишут 100 сообщений."
                   : "Фото хранится 3 дня, как и переписка.",
               12);
        ui.Button("Отправить",
                  [=, close = ui.Close] {
                      close();
                      Send(photo, *letter);
                  },
                  {.icon = Ic::Plane, .h = 48});
    };
    Phone::I->Sheet("Отправить фото", build, &theme);
}

// A photo of many megapixels takes a moment; the talk goes on meanwhile.
Task PrepareThen(AvatarPhotos::Coded coded, Letter letter) {
    // Everything is held by value, for the coroutine and the job go on after the caller has
    // returned.
    auto job = Worker::Start([coded] { return ChatPhotos::Prepare(*coded); });
    co_await Until(job);
    // A job that failed and a picture that Prepare could not use end in the same message.
    auto prepared = job.Failed() ? std::nullopt : job.Take();
    if (!prepared) co_return Phone::I->Toast("Не получилось открыть картинку", true);
    // The player has left the channel meanwhile, so no sheet springs up over something else.
    if (!Shows(letter.channel)) co_return;
    // Read only now, so that words typed during the preparation become part of the caption.
    if (win.input) letter.caption = Strings::Trim(win.input->GetText());
    OpenSheet(std::make_shared<const ChatPhotos::Prepared>(std::move(*prepared)), letter);
}

}  // namespace

// The way of a photo: the picker gives the coded bytes, PrepareThen makes them small, OpenSheet
// shows the result, Send uploads it and Sent tidies the composer. Whether the channel takes photos
// is asked before the picker opens.
void AttachPhoto() {
    if (sending) return Phone::I->Toast("Фото ещё отправляется…");
    if (!ChatPhotos::AllowedIn(win.channel)) return Phone::I->Toast("В этот чат фото не отправить", true);
    AvatarPhotos::PickFor([letter = Letter{win.channel, "", win.replyId}](const AvatarPhotos::Coded& coded) {
        Net::RunTask([=] { return PrepareThen(coded, letter); });
    });
}

}  // namespace TgChat
