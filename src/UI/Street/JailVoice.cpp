// The talk in the cell: everybody in jail hears whoever holds the button.
#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Strings.h"
#include "Net/Link/Net.h"
#include "Net/Link/Session.h"
#include "Net/Voice/VoiceNet.h"
#include "UI/Kit/Ticker.h"
#include "UI/Phone.h"
#include "UI/Street/JailParts.h"
#include "UI/Voice/Mic.h"
#include "UI/Voice/VoiceAudio.h"

using namespace Engine;

namespace JailScreen {
namespace {

const Color Glass = White.WithAlpha(0.1f);

// Speaks as long as a finger holds it, wherever that has gone meanwhile. As long as it exists the room is
// heard.
class TalkButton : public Component {
  public:
    // Asked again in every frame instead of once, so there is nothing to undo when the page
    // closes: OnDisable has only the microphone to drop.
    void OnUpdate() override { VoiceNet::ListenJail(); }
    // Refuses with a toast while the server link or the voice link is down, and then leaves
    // pressed_ false, so that the release that follows changes nothing.
    void OnPointerDown(PointerEvent&) override {
        if (!Net::Ready() || !VoiceNet::Up())
            return Phone::I->Toast(Net::Ready() ? "Подключаемся к камере — секунду" : "Нет связи с сервером",
                                   true);
        // Set before permission is asked, because the callback below reads it.
        pressed_ = true;
        Device::Vibrate();
        // The answer may come late, when the finger is up again or the page is gone. The callback
        // therefore checks both before it opens the microphone; otherwise it would stay open with
        // nobody holding the button.
        Mic::WithPermission([self = Ref<TalkButton>(this)] {
            if (self && self->pressed_) VoiceAudio::JailMic = true;
        });
    }
    void OnPointerUp(PointerEvent&) override { Release(); }
    void OnDisable() override { Release(); }
    // The page must not scroll away under the finger.
    void OnBeginDrag(PointerEvent&) override {}
    void OnDrag(PointerEvent&) override {}
    void OnEndDrag(PointerEvent&) override {}

  private:
    // Also runs from OnDisable: a page that closes under the finger must still shut the
    // microphone. Clearing pressed_ disarms a permission answer that is yet to come.
    void Release() { pressed_ = VoiceAudio::JailMic = false; }
    bool pressed_ = false;
};

// Nicks in the order of Shown(). The player himself is left out by his id; while Net::Me is empty
// there is no id to compare, so nobody is left out.
std::vector<std::string> Speakers() {
    std::vector<std::string> nicks;
    for (auto& inmate : Shown())
        if ((!Net::Me || inmate.id != Net::Me->id) && VoiceNet::Voices().Speaking(inmate.id))
            nicks.push_back(inmate.nick);
    return nicks;
}

// The first check that applies wins, from the link down to the microphone. While the button is
// held, a level of 0.05 still asks him to speak and 0.2 says that he is heard.
std::string Status(bool live, bool up) {
    if (!Net::Ready()) return "Нет связи — голос недоступен";
    if (!up) return "Подключаемся к камере…";
    if (!live) return "Удерживайте, чтобы говорить";
    return VoiceAudio::MicLevel() > 0.1f ? "Вас слышат сокамерники" : "Говорите…";
}

// Names two speakers at most and counts the rest: with five of them it gives two nicks and "ещё
// 3". The early return for an empty list is what makes speakers[0] valid.
std::string Hint(const std::vector<std::string>& speakers, bool live) {
    if (speakers.empty())
        return live ? "Отпустите кнопку — микрофон выключится" : "Вы слышите всех, кто сейчас в СИЗО";
    std::string hint = "Говорит: " + speakers[0];
    if (speakers.size() > 1) hint += ", " + speakers[1];
    if (speakers.size() > 2) hint += " и ещё " + std::to_string(speakers.size() - 2);
    return Strings::Literal(hint);
}

struct Parts {
    Ref<Image> button, icon;
    std::array<Ref<Image>, 2> ripples;
    Ref<Text> onAir, status, hint;

    // Reads the whole state anew on each tick and remembers nothing, so a lost link or a release
    // shows at the next tick.
    void Show() const {
        const bool live = VoiceAudio::JailMic, up = Net::Ready() && VoiceNet::Up();
        const float level = VoiceAudio::MicLevel();
        // The louder the voice, the whiter the amber: level 0.5 gives 0.4 * 0.75 = 0.3 of the way
        // to white, and from about 0.67 on it stays at 0.4.
        button->SetColor(live ? Lerp(Amber, White, 0.4f * std::min(1.0f, 1.5f * level)) : Glass);
        button->object().rect.SetScale(live ? 1.08f + 0.12f * level : 1);
        icon->SetColor(live ? U::Hex("#1A1206") : White.WithAlpha(up ? 1 : 0.35f));
        for (size_t i = 0; i < ripples.size(); i++) {
            float whole;
            // The fraction is the ripple's phase, from 0 up to 1 in about 1.1 seconds. The second
            // ripple runs half a round apart from the first. At phase 0.25 a ripple is 98 wide
            // with an alpha of 0.26.
            const float way = std::modf(0.9f * Clock::Real() + 0.5f * static_cast<float>(i), &whole);
            ripples[i]->object().rect.SetSizeDelta({84 + 56 * way, 84 + 56 * way});
            ripples[i]->SetColor(Amber.WithAlpha(live ? 0.35f * (1 - way) : 0));
        }
        const auto speakers = Speakers();
        onAir->SetText(speakers.empty() ? "" : "● в эфире");
        status->SetText(Status(live, up));
        hint->SetText(Hint(speakers, live));
    }
};

}  // namespace

void Voice(Ui& ui) {
    constexpr float middle = 72;  // of the button, from the card's top
    auto card = Lux::FramedBlock(ui.Root, M, 184, 20, InTop, InBottom, 0.95f, "Voice").face;
    // Places by the top edge, so that pieces of different sizes share one middle: size 80 starts
    // at -32 and 88 at -28, and both have their middle at -72.
    auto centred = [&](ObjectArg object, float size) {
        return U::Place(object, 0.5f, 1, 0, size / 2 - middle, size, size);
    };
    auto caption = Lux::T(card, Lux::Track("Голос в камере"), 8, Warm.hi.WithAlpha(0.85f), Align::MiddleLeft,
                          U::Wt::SemiBold);
    U::Place(caption, 0, 1, 14, -12, 200, 16);

    Parts parts;
    parts.onAir = U::TxtW(card, "", 11, Signal::Green, Align::MiddleRight, U::Wt::SemiBold);
    U::Place(parts.onAir, 1, 1, -14, -12, 200, 16);
    for (auto& ripple : parts.ripples) {
        ripple = U::Img(card, Clear, 60, "Ripple");
        centred(ripple, 80);
        // It grows from its middle.
        ripple->object().rect.SetPivot({0.5f, 0.5f});
        // With the pivot in the middle the position means the middle too, hence -middle and no
        // longer the top edge that centred() gave.
        ripple->object().rect.SetPosition({0, -middle});
    }
    centred(Lux::Metal(card, Warm, 44, "Ring"), 88);
    centred(U::Img(card, U::Hex("#0B0A09"), 40, "Back"), 80);
    parts.button = U::Img(card, Glass, 40, "Talk");
    centred(parts.button, 80);
    // Show() scales the button while he talks; about its top edge it would slide down out of the
    // ring.
    parts.button->object().rect.SetPivot({0.5f, 0.5f});
    parts.button->object().rect.SetPosition({0, -middle});
    parts.button->SetTouchable(true);
    Ui::Border(parts.button, 40, 0.18f);
    parts.icon = U::Sprite(parts.button, Icons::Get(Ic::Mic), White);
    U::Stretch(parts.icon, 22, 22, 22, 22);
    parts.button->object().Add<TalkButton>();

    parts.status = U::TxtW(card, "", 14, White, Align::MiddleCenter, U::Wt::SemiBold);
    U::BottomStrip(parts.status, 30, 20, 14, 14);
    parts.hint = U::TxtW(card, "", 12, White.WithAlpha(0.5f), Align::MiddleCenter, U::Wt::Regular);
    parts.hint->SetWrap(false);
    U::BottomStrip(parts.hint, 12, 18, 14, 14);
    VoiceAudio::Ensure();
    // The lambda holds its own copy of the handles, since the local parts ends with this function.
    // The texts start empty and are filled by Show().
    card->Add<Ticker>()->Set(0.03f, [parts] { parts.Show(); });
}

}  // namespace JailScreen
