// CallWindow: what calls between two and those of a group have in common: the card that covers the phone, the
// pill it shrinks to, the watch over the connection, and the question whether the server still knows the
// call.
#pragma once
#include <string>

#include "Net/Link/Net.h"
#include "Net/Link/Runner.h"
#include "UI/U.h"
#include "UI/Voice/Rings.h"

class CallWindow {
  public:
    virtual ~CallWindow() = default;

    virtual bool Live() const = 0;
    virtual bool Ringing() const = 0;  // the player is asked whether he answers: he cannot put that aside
    virtual void HangUp() = 0;
    virtual void Resync() = 0;  // asks the server whether it still knows the call

    void Tick(float dt);  // every frame
    void Mute();
    void Minimize(bool on);
    void Finish(const std::string& text, bool beep);
    void Fail(const std::string& why, bool beep = false);  // it never came about, or broke off
    bool Muted() const { return muted_; }
    bool Covers() const { return static_cast<bool>(card_); }  // the phone, with its card

    static inline const Color Green = U::Hex("#30D158"), Red = U::Hex("#FF453A"),
                              Glass = U::A(Engine::White, 0.14f);

  protected:
    struct Look {
        Color top, bottom;
        const char* header;
        float headerAlpha;
        Ic pillIcon;
        float pillWidth;
        int pillText, buttonText;  // sizes
        float buttonTextWidth;
        float askEvery;  // seconds
    };
    explicit CallWindow(const Look& look) : look_(look) {}

    virtual std::string Status() const = 0;
    virtual std::string PillText() const = 0;
    virtual std::string Hint() const;
    virtual bool OthersSpeak() const = 0;
    virtual float RingStrength() const { return 0.28f; }  // of the rings around a face
    virtual void Build(ObjectArg card) = 0;               // what is below the header
    virtual void Ended() = 0;                             // its own state begins anew
    virtual void MuteChanged() {}
    virtual void TickMore() {}

    void Begin();  // a new call: shows its card
    void Close(bool beep);
    void Rebuild();         // the card or the pill anew
    double Passed() const;  // seconds since since_

    // Parts of the card, placed by its upper middle
    float Top(float y) const;
    void Line(ObjectArg card, const std::string& text, int size, Color color, U::Wt weight, float y,
              float height);
    void StatusLine(ObjectArg card, int size, float alpha, float y);  // follows Status()
    ObjectRef Face(ObjectArg card);  // an empty holder for a picture, with rings that widen around it
    Ref<Engine::Image> RoundButton(ObjectArg card, float x, float size, Color color, Ic icon,
                                   const std::string& label, Action action);
    void MicButton(ObjectArg card, float x, float size);
    void AnswerButtons(ObjectArg card, const std::string& yes, Action accept, Action decline);

    static constexpr float LineWidth = 390;
    double since_ = 0;  // server time
    bool muted_ = false, minimized_ = false;

  private:
    void BuildCard();
    void BuildPill();
    void ShowMute();
    void ShowTexts();
    void YieldPill();

    const Look look_;
    ObjectRef card_, pill_;
    bool fadeIn_ = true;
    Ref<Engine::Text> status_, hint_, pillText_, micLabel_;
    Ref<Engine::Image> micDisc_, micIcon_;
    float lostFor_ = 0, askIn_ = 0;
};

namespace CallRules {

// Why the player cannot call now, or "".
std::string Refusal();
void Tell(const std::string& text, bool error = false);
// What the server knows of the call. Asked when an answer was lost, it is asked again when this one is, too.
template <class Res>
void Ask(const std::string& path, Net::Callback<Res> answered, int tries = 3) {
    Net::Get<Res>(path, [=](auto reply) {
        if (reply->ok || tries < 2) return answered(reply);
        Net::After(1, [=] { Ask<Res>(path, answered, tries - 1); });
    });
}
bool CanRing();  // a player is there who has his phone, and does not speak already

}  // namespace CallRules
