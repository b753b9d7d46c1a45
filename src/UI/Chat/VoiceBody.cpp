// A voice message in the list: a button, its loudness as bars, and its length.
#include <algorithm>
#include <cmath>

#include "Core/Icons.h"
#include "Engine/Clock.h"
#include "Game/Fmt.h"
#include "UI/Chat/Attachments.h"
#include "UI/Kit/Ticker.h"
#include "UI/Phone.h"
#include "UI/Voice/VoiceAudio.h"

using namespace Engine;

namespace TgChat {
namespace {

// A bar of 2.6 in a step of 4.6 leaves a gap of 2. LeastH is added to each bar, so a silent one
// can still be seen.
constexpr float Step = 4.6f, BarW = 2.6f, BarH = 19, LeastH = 3;  // of the bars

// All bars are one graphic; those that were heard already have the accent's colour.
class Wave : public Graphic {
  public:
    void Set(std::vector<float> levels, Color accent, Color dim) {
        levels_ = std::move(levels);
        accent_ = accent;
        dim_ = dim;
        MarkMesh();
    }
    // Turns progress into a count of heard bars: 0.25 of 40 bars lights 10. The ticker calls this
    // far more often than the count changes, so the mesh is rebuilt only when it does.
    void Light(float progress) {  // below 0: none
        const int lit = progress < 0
                            ? 0
                            : static_cast<int>(std::nearbyint(progress * static_cast<float>(levels_.size())));
        if (std::exchange(lit_, lit) != lit) MarkMesh();
    }
    // Bars stand on the lower edge of the box. Level 0 is 3 high and level 1 is 22, just the
    // height that Draw gives the object.
    void Fill(VertexList& list) override {
        const Box room = object().rect.Local();
        for (size_t i = 0; i < levels_.size(); i++)
            Bar(list, {room.x + Step * static_cast<float>(i), room.y, BarW, BarH * levels_[i] + LeastH},
                static_cast<int>(i) < lit_ ? accent_ : dim_);
    }

  private:
    // Three quads make a bar: a body at full width and a narrower strip at either end. The height
    // must exceed twice the cut, 1.6, or the body would vanish; LeastH sees to that.
    static void Bar(VertexList& list, Box bar, Color color) {  // with round ends
        constexpr float cut = 0.8f;
        list.AddQuad({bar.x, bar.y + cut, bar.w, bar.h - 2 * cut}, color);
        for (float y : {bar.y, bar.y + bar.h - cut})
            list.AddQuad({bar.x + cut, y, bar.w - 2 * cut, cut}, color);
    }
    std::vector<float> levels_;
    Color accent_, dim_;
    int lit_ = 0;
};

// The letters come from the sender's phone. Without them the same message always looks the same.
std::vector<float> LevelsOf(const NMsg& m, size_t bars) {
    std::vector<float> levels;
    for (size_t i = 0; i < bars; i++) {
        // Letters are spread evenly over the bars: with 80 letters and 40 bars, bar 5 reads letter
        // 10. Multiplying before dividing keeps the index below the size. 'a' counts as 0 and 'p'
        // as 1; letters outside that range are clamped.
        const float letter = m.vw.empty() ? 0 : static_cast<float>(m.vw[m.vw.size() * i / bars] - 'a');
        const float shape = 1.3f * static_cast<float>(i) + 0.7f * static_cast<float>(m.id % 97);
        levels.push_back(m.vw.empty() ? 0.5f * std::abs(std::sin(shape)) + 0.15f : Clamp01(letter / 15));
    }
    return levels;
}

// The state of one play button, copied into its ticker. It asks VoiceAudio on each tick instead of
// being told, so a voice stopped by another one falls back to rest by itself.
struct Player {
    int64_t voice;
    float seconds;
    Color accent;
    Ref<Image> disc, icon;
    Ref<Wave> wave;
    Ref<Engine::Text> length;
    bool rests = false;  // as it was shown last

    void Show() {
        // A voice that is the chosen one but isn't sounding yet counts as loading.
        const bool plays = VoiceAudio::IsPlaying(voice), loads = !plays && VoiceAudio::PlayingId() == voice;
        const bool moves = plays || loads;
        // One more pass is drawn after the voice stops, to bring back the play icon, the dim bars
        // and the full length. After that a resting message costs only this check.
        if (!moves && rests) return;
        rests = !moves;
        const float progress = VoiceAudio::PlayProgress();
        icon->SetSprite(Icons::Get(plays ? Ic::Pause : Ic::Play));
        plays ? U::Stretch(icon, 11, 11, 11, 11) : U::Stretch(icon, 12, 11, 10, 11);
        const float pulse = 0.45f * std::abs(std::sin(6 * Clock::Real())) + 0.55f;
        disc->SetColor(loads ? U::A(accent, pulse) : accent);
        wave->Light(plays ? progress : -1);
        // While playing it shows the time gone by: 0.25 of 20 s reads as 5 s. At rest it shows the
        // whole length, and while loading the text stays as it was.
        if (!loads) length->SetText(Fmt::Timer(static_cast<double>(plays ? progress * seconds : seconds)));
    }
};

void Draw(ObjectArg bubble, const NMsg& m, bool own, float x, float top, float w) {
    // A length below one second, or a missing one, is shown as 1 s.
    Player player{
        .voice = m.vo, .seconds = static_cast<float>(std::max(1, m.vd)), .accent = own ? White : Blue};
    player.disc = U::Img(bubble, player.accent, 21, "Play");
    U::Place(player.disc, 0, 1, x - 2, -1 - top, 42, 42);
    player.icon = U::Sprite(player.disc, Icons::Get(Ic::Play), own ? OutFill.bottom : White, "Ic");

    // The 52 is kept for the button and its margin. A width of 214 leaves 162, which holds 35
    // bars; the count stays between 12 and 40.
    const auto bars = static_cast<size_t>(std::clamp((w - 52) / Step, 12.0f, 40.0f));
    auto wave = U::Place(U::New("Wave", bubble), 0, 1, x + 50, -25 - top + BarH + LeastH,
                         Step * static_cast<float>(bars), BarH + LeastH);
    player.wave = wave->Add<Wave>();
    player.wave->Set(LevelsOf(m, bars), player.accent, U::A(player.accent, own ? 0.38f : 0.32f));

    // Created empty: rests starts as false, so the ticker's first pass writes the length.
    player.length =
        U::TxtW(bubble, "", 12, own ? U::A(White, 0.75f) : Sub, Align::MiddleLeft, U::Wt::Regular);
    U::Place(player.length, 0, 1, x + 50, -29 - top, 80, 16);
    U::Clickable(player.disc, [voice = m.vo] { PlayVoice(voice); }, false);
    // The ticker sits on the disc, inside the bubble, and so ends with it.
    player.disc->object().Add<Ticker>()->Set(0.05f, [player]() mutable { player.Show(); });
}

}  // namespace

Body VoiceBody(const std::shared_ptr<NMsg>& m, bool own, float head, float most) {
    constexpr float usual = 214, height = 48;
    // The header may widen the bubble beyond 214, but most has the last word: a head of 240 gives
    // 240, or 200 when most is 200.
    const float w = std::min(most, std::max(head, usual));
    // The lambda holds the shared pointer, so the message lives at least until the bubble has been
    // drawn.
    return {{w, height}, "", [=](ObjectArg bubble, float x, float top) { Draw(bubble, *m, own, x, top, w); }};
}

void PlayVoice(int64_t voice) {
    VoiceAudio::Play(voice,
                     [] { Phone::I->Toast("Голосовое недоступно — нет связи или оно удалено", true); });
}

}  // namespace TgChat
