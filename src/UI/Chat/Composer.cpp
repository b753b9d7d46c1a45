// What the composer does beyond typing: answering a message, changing an own one, keeping above the keyboard.
#include <algorithm>

#include "Core/Icons.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "UI/Chat/Attachments.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Motion/Ease.h"
#include "UI/Phone.h"

using namespace Engine;

namespace TgChat {
namespace {

int lifts = 0;  // only the newest one moves the composer

// Starts from the present lift, so a glide that interrupts another goes on without a jump. Each
// call takes a new number, and steps of older glides then do nothing. The closing step(1) lands
// exactly on the target.
void GlideTo(float lift, float seconds) {
    auto step = [number = ++lifts, root = win.root, from = win.kbLift, lift](float t) {
        if (root && number == lifts) SetLift(from + (lift - from) * Ease::OutCubic(Clamp01(t)));
    };
    Phone::I->Tween(seconds, step, [step] { step(1); });
}

// Bar, list and composer settle above the keyboard that is open.
void Settle() {
    FitArea();
    // A keyboard opened for some other field must not lift the composer.
    if (IosKeyboard::IsEditing(win.input)) KbLift(IosKeyboard::Height());
}

void CloseBar() {
    if (win.editBar) win.editBar->Destroy();
    Settle();
}

// There is one bar for both replying and editing, so a bar that is still open is destroyed first.
void OpenBar(const std::string& title, const std::string& text, Ic icon, Action cancel) {
    if (win.editBar) win.editBar->Destroy();
    auto bar = U::Img(win.root, U::Hex("#1C2733"), 0, "EditBar");
    bar->SetTouchable(true);
    // The bar stands on the composer, which may itself stand above the keyboard or the picker.
    const float bottom = win.baseBottom + win.kbLift + (win.pickerOpen ? PickerH : 0);
    win.editBar = U::BottomStrip(bar, bottom, BarH);

    U::Place(U::Sprite(bar, Icons::Get(icon), Blue, "Ic"), 0, 0.5f, 10, 0, 22, 22);
    U::Place(U::Img(bar, Blue, 1, "Acc"), 0, 0.5f, 42, 0, 3, 30);
    auto line = [&](const std::string& words, Color color, U::Wt weight, float y) {
        // The right inset of 50 leaves room for the cross, 40 wide and 8 from the edge.
        U::TopStrip(Ellipsis::Line(bar, Strings::Literal(words), 13, color, weight), y, 18, 54, 50);
    };
    line(title, Blue, U::Wt::SemiBold, 4);
    // The quote has a single line, so its line breaks become spaces.
    line(Strings::Replace(text, "\n", " "), Sub, U::Wt::Regular, 22);
    auto cross = U::Place(U::New("X", bar), 1, 0.5f, -8, 0, 40, 40);
    U::Stretch(U::Sprite(cross, Icons::Get(Ic::Cross), Sub), 12, 12, 12, 12);
    U::Clickable(cross, std::move(cancel));

    Settle();
    win.input->Focus();
}

std::string Said(const NMsg& m) {
    if (auto picture = PictureIn(m.text)) return picture->moving ? "GIF" : "Стикер";
    return m.text;
}

}  // namespace

void StartReply(const std::shared_ptr<NMsg>& m) {
    if (!win.input) return;
    // Replying and editing exclude each other. CancelEdit comes first because it puts the draft
    // back into the field and closes the old bar.
    if (win.editingId > 0) CancelEdit();
    win.replyId = m->id;
    OpenBar("Ответ " + m->nick, Said(*m), Ic::Reply, CancelReply);
}

void CancelReply() {
    win.replyId = 0;
    CloseBar();
}

// The text in the field is not saved here: CancelEdit takes it from drafts. The reply is dropped
// by its id alone, since OpenBar removes its bar.
void StartEdit(const std::shared_ptr<NMsg>& m) {
    if (!win.input) return;
    win.replyId = 0;
    win.editingId = m->id;
    win.input->SetText(m->text);
    OpenBar("Редактирование", m->text, Ic::Edit, CancelEdit);
    ShowSendIcon();
}

void CancelEdit() {
    win.editingId = 0;
    if (win.input) win.input->SetText((*drafts)[win.channel]);  // what he was writing before
    CloseBar();
    ShowSendIcon();
}

// A height of zero or less means that the keyboard has gone.
void KbLift(float height) {
    if (!win.root || !win.composer) return;
    if (height <= 0) return GlideTo(0, 0.2f);
    // Picker and keyboard take the same place.
    if (win.pickerOpen) TogglePicker();
    // The composer already stands above the safe area, so only the rest is added: 336 with a safe
    // area of 34 lifts it by 302.
    GlideTo(std::max(0.0f, height - Phone::I->BottomSafe), 0.24f);
}

// A running recording comes first, so the tap sends it even when there is text. An edit goes to
// Send even with an empty field; otherwise the tap would start a recording.
void SendOrVoice() {
    if (VoiceRuns()) return SendVoice();
    if (!Strings::Trim(win.input->GetText()).empty() || win.editingId > 0) return Send();
    constexpr float secondTap = 0.5f;  // it finds an empty field, and must not record the room
    // A negative sentAt sets no wait. After sending at 10.0 a tap at 10.3 is ignored, one at 10.6
    // records.
    if (win.sentAt < 0 || Clock::Real() - win.sentAt > secondTap) StartVoice();
}

}  // namespace TgChat
