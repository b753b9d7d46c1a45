/*
 * Builds the bar at the bottom where messages are typed, and moves it and the list when the
 * keyboard or the picker takes up room. BuildComposer has to run first: it sets win.baseBottom,
 * from which SetLift and FitArea reckon, and the field and icons that ShowSendIcon needs. Where
 * the player may not write, the bar holds only a note and no field is made.
 */
#include "Core/Icons.h"
#include "Engine/Strings.h"
#include "Net/Link/Session.h"
#include "UI/Chat/Attachments.h"
#include "UI/Chat/ChatPhotos.h"
#include "UI/Phone.h"

using namespace Engine;

namespace TgChat {
namespace {

constexpr float RestH = 58;  // above the bottom inset

// A round button on the bar, so far from its left edge (0) or its right one (1)
Ref<Image> RoundButton(float side, float x, float w, const char* name, Action action) {
    auto button = U::Img(win.composer, Clear, 21, name);
    // x counts inwards from the chosen edge, so it changes its sign at the right one: 8 becomes
    // -8.
    U::Place(button, side, 1, side > 0 ? -x : x, -8, w, 42);
    U::Clickable(button, std::move(action));
    return button;
}

void BuildField(float right) {
    auto box = U::Img(win.composer, Field, 20, "Field");
    U::TopStrip(box, 9, 41, 50, right);
    box->SetTouchable(true);

    auto text = U::TxtW(box, "", 16, Text, Align::MiddleLeft, U::Wt::Regular);
    text->SetTags(false);
    text->SetWrap(false);
    U::Stretch(text, 16, 6, 14, 6);
    auto hint = U::TxtW(box, "Сообщение", 16, Sub, Align::MiddleLeft, U::Wt::Regular, "Hint");
    U::Stretch(hint, 16, 6, 14, 6);

    win.input = box->object().Add<PhoneInput>();
    win.input->text = text;
    win.input->placeholder = &hint->object();
    win.input->limit = NChatReq::LongestText;
    win.input->caretColor = Blue;
    win.input->selectionColor = {0.2f, 0.56f, 0.93f, 0.4f};
    // The draft is put back before onChange is set, so this does not call the handler below.
    win.input->SetText((*drafts)[win.channel]);
    win.input->onChange = [](const std::string& typed) {
        // While a sent message is edited its text is no draft; the draft of the channel stays as
        // it was.
        if (!win.editingId) (*drafts)[win.channel] = typed;
        ShowSendIcon();
    };
    win.input->returnLabel = "Отпр.";
    win.input->onReturn = Send;
    win.input->onKeyboard = KbLift;
}

void ReadOnly(const char* why) {
    auto note = U::TxtW(win.composer, why, 13, Sub, Align::MiddleCenter, U::Wt::Medium);
    U::Place(note, 0.5f, 1, 0, -29, 340, 24);
}

}  // namespace

void BuildComposer() {
    // Set before the early returns, since the list above a read-only bar is fitted with it too.
    win.baseBottom = Phone::I->BottomSafe + RestH;
    auto bar = U::Img(win.root, U::A(Bar, 0.96f), 0, "Composer");
    U::BottomStrip(bar, 0, win.baseBottom);
    bar->SetTouchable(true);
    win.composer = &bar->object();
    if (win.channel == "news" && !Net::IsStaffRole())
        return ReadOnly("Только чтение · обсуждайте события в общем чате");
    if (Deserted(win.channel)) return ReadOnly("Этого игрока больше нет в игре");

    auto emoji = RoundButton(0, 6, 42, "EmojiBtn", TogglePicker);
    win.emoIcon = U::TxtW(emoji, "🙂", 22, U::A(White, 0.55f), Align::MiddleCenter, U::Wt::Regular, "Emo");
    U::Stretch(win.emoIcon);
    auto send = RoundButton(1, 8, 44, "Send", SendOrVoice);
    win.sendIcon = U::Sprite(send, Icons::Get(Ic::Mic), Sub);
    U::Stretch(win.sendIcon, 9, 9, 9, 9);
    if (ChatPhotos::AllowedIn(win.channel)) {
        auto photo = RoundButton(1, 54, 42, "PhotoBtn", AttachPhoto);
        U::Stretch(U::Sprite(photo, Icons::Get(Ic::Camera), Sub), 10, 10, 10, 10);
    }
    // Room for the buttons at the right: the send button reaches to 8 + 44 = 52, the camera to 54
    // + 42 = 96, so the field ends at 60 or 100.
    BuildField(ChatPhotos::AllowedIn(win.channel) ? 100 : 60);
    // Comes after BuildField because it does nothing without a field, and a restored draft must
    // show the plane at once.
    ShowSendIcon();
}

// The list fills what the bars leave. With baseBottom 92, a lift of 300 and neither edit bar nor
// picker, it ends 392 above the bottom.
void FitArea() {
    const float above = (win.editBar ? BarH : 0) + (win.pickerOpen ? PickerH : 0);
    U::Stretch(win.area, 0, HeaderH() + (win.dealBar ? DealBarH : 0), 0, win.baseBottom + win.kbLift + above);
}

void SetLift(float lift) {
    win.kbLift = lift;
    win.composer->rect.SetPosition({win.composer->rect.Position().x, lift});
    if (win.editBar) {
        // The edit bar sits on top of the composer, and on top of the picker too while that is
        // open.
        const float bottom = win.baseBottom + lift + (win.pickerOpen ? PickerH : 0);
        win.editBar->rect.SetPosition({win.editBar->rect.Position().x, bottom});
    }
    FitArea();
    if (win.scroll) ScrollEnd();
}

// Text of nothing but spaces keeps the microphone, as Send trims in the same way and would send
// nothing.
void ShowSendIcon() {
    if (!win.sendIcon || !win.input) return;
    const bool toSend = VoiceRuns() || win.editingId > 0 || !Strings::Trim(win.input->GetText()).empty();
    win.sendIcon->SetSprite(Icons::Get(toSend ? Ic::Plane : Ic::Mic));
    win.sendIcon->SetColor(toSend ? Blue : Sub);
}

}  // namespace TgChat
