// The card with the record, the equaliser, the seek bar and the buttons. It moves by itself: nothing is built
// anew.
#include <array>
#include <cmath>

#include "Apps/MyMusic/MyMusicApp.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Kit/Ticker.h"
#include "UI/Kit/VGradient.h"
#include "UI/Music/MyMusic.h"
#include "UI/Phone.h"

using namespace Engine;
using App = MyMusicApp;

namespace {

constexpr float TitleWidth = 300, BarWidth = 320;

// Where the finger lifts, the track goes on.
class SeekBar : public Component {
  public:
    // Receives a share of the track from 0 to 1, not seconds.
    std::function<void(float)> seek;
    // While this is set, MoveBar draws value instead of the playing position, so the knob stays
    // under the finger.
    bool dragging = false;
    float value = 0;

    void OnPointerDown(PointerEvent& e) override {
        dragging = true;
        value = Share(e);
    }
    // The press has already begun the drag, so nothing is left to do here.
    void OnBeginDrag(PointerEvent&) override {}
    void OnDrag(PointerEvent& e) override { value = Share(e); }
    void OnPointerUp(PointerEvent& e) override {
        // Clears the flag and ignores a lift that had no press on this bar before it.
        if (!std::exchange(dragging, false)) return;
        value = Share(e);
        if (seek) seek(value);
    }

  private:
    float Share(const PointerEvent& e) const {
        // Turns the touch into a share of the bar's width. With a local box from -160 and 320
        // wide, a touch at 80 gives (80 + 160) / 320 = 0.75. Dragging past an end is clamped to 0
        // or 1, and the minimum width of 1 prevents a division by zero.
        const Box box = object().rect.Local();
        return Clamp01((object().rect.FromScreen(e.position).x - box.x) / std::max(box.w, 1.0f));
    }
};

struct Parts {
    ObjectRef disc, fill, knob;
    Ref<Text> title, status, elapsed, length;
    Ref<Image> glow, shuffle, repeat, playIcon;
    std::array<ObjectRef, 5> bars;
    Ref<SeekBar> seek;
    // Which icon the main button has now, so that the sprite is swapped on a change alone. It
    // starts as false because Buttons creates the key with the play icon.
    bool showsPause = false;
};

// Goes on where it was when the page is built anew.
struct Motion {
    float angle = 0;  // of the record
    std::string title;
    // Clock time at which the title last changed. MoveTitle counts its rests and runs from here.
    double titleSince = 0;
} motion;  // whoever plays

ObjectRef Disc(ObjectArg parent, std::string_view name, float size, Color color) {
    return U::Place(U::Img(parent, color, size / 2, name), 0.5f, 0.5f, 0, 0, size, size);
}

void Record(ObjectArg card, Parts& parts) {
    parts.disc = U::Place(U::Img(card, U::Hex("#0B0B10"), 80, "Disc"), 0.5f, 1, 0, -22, 160, 160);
    // The disc turns about its pivot, so that is moved to the centre. Its top is 22 below the
    // card's edge and its radius is 80, hence the centre at -102.
    parts.disc->rect.SetPivot({0.5f, 0.5f});
    parts.disc->rect.SetPosition({0, -102});
    // Takes up the angle kept in motion, so a rebuilt page does not make the record jump.
    parts.disc->rect.SetRotation(motion.angle);
    Ui::Border(parts.disc, 80, 0.12f);
    for (float size : {140.0f, 116.0f, 92.0f, 68.0f}) {
        auto groove = Disc(parts.disc, "Groove", size, Clear);
        Ui::Border(groove, size / 2, 0.06f);
    }
    auto label = U::Img(parts.disc, White, 26, "Label");
    VGradient::On(label, App::Pink, App::Accent);
    U::Place(label, 0.5f, 0.5f, 0, 0, 52, 52);
    Disc(label, "Hole", 8, U::Hex("#0B0B10"));
    U::Place(U::Img(label, White.WithAlpha(0.85f), 2.5f, "Mark"), 0.5f, 0.5f, 0, 16, 5, 5);
    // The shine hangs on the card and not on the disc, so it stays still while the record turns
    // under it. Its centre is the disc's: 27 + 150 / 2 = 102.
    auto shine = U::Place(U::Img(card, White.WithAlpha(0.07f), 0, "Shine"), 0.5f, 1, 0, -27, 10, 150);
    shine->rect.SetPivot({0.5f, 0.5f});
    shine->rect.SetPosition({0, -102});
    shine->rect.SetRotation(35);
}

void Words(ObjectArg card, Parts& parts) {
    auto box = U::Place(U::New("TitleBox", card), 0.5f, 1, 0, -192, TitleWidth, 26);
    // Cuts off whatever part of a long title MoveTitle has pushed out of the box.
    box->Add<RectClip>();
    parts.title = U::TxtW(box, "", 18, White, Align::MiddleLeft, U::Wt::Bold);
    parts.title->SetWrap(false);
    // The raw track title is set here without Literal, so tags are switched off to show it as it
    // is written.
    parts.title->SetTags(false);
    U::Place(parts.title, 0, 0.5f, 0, 0, TitleWidth, 26);
    parts.status = U::TxtW(card, "", 12, App::Dim, Align::MiddleCenter, U::Wt::Medium);
    U::Place(parts.status, 0.5f, 1, 0, -216, 340, 18);
    // Five bars, 8 apart, at -16, -8, 0, 8 and 16, which centres the group on the card.
    for (size_t i = 0; i < parts.bars.size(); i++)
        parts.bars[i] =
            U::Place(U::Img(card, App::Pink, 2, "Eq"), 0.5f, 1, 8 * static_cast<float>(i) - 16, -236, 5, 4);
}

void Progress(ObjectArg card, Parts& parts) {
    auto bar = U::Place(U::Img(card, White.WithAlpha(0.12f), 3, "Bar"), 0.5f, 0, 0, 98, BarWidth, 6);
    auto fill = U::Img(bar, White, 3, "Fill");
    VGradient::On(fill, App::Pink, App::Accent);
    parts.fill = &fill->object();
    parts.knob = U::Place(U::Img(bar, White, 8, "Knob"), 0, 0.5f, 0, 0, 16, 16);
    // With the pivot in the middle, the knob's x is the point it marks, and MoveBar can place it
    // by share times BarWidth.
    parts.knob->rect.SetPivot({0.5f, 0.5f});
    U::Reach(bar, 8, 14, 8, 14);  // the knob stands out at either end
    parts.seek = bar->Add<SeekBar>();
    parts.seek->seek = MyMusic::Seek;
    auto time = [&](float x, Align align) {
        auto text = U::TxtW(card, "0:00", 11, App::Dim, align, U::Wt::Medium);
        U::Place(text, 0.5f, 0, x, 76, 100, 16);
        return text;
    };
    parts.elapsed = time(-110, Align::MiddleLeft);
    parts.length = time(110, Align::MiddleRight);
}

struct Key {
    Ref<Image> ground, icon;
};
// Returns both images so that the caller can keep the one that changes later: the ground for
// shuffle and repeat, the icon for play.
Key Button(ObjectArg card, Ic icon, float x, float size, bool main, Action tap) {
    auto ground = U::Img(card, main ? White : White.WithAlpha(0.08f), size / 2, "Key");
    if (main)
        VGradient::On(ground, App::Pink, App::Accent);
    else
        Ui::Border(ground, size / 2, 0.1f);
    U::Place(ground, 0.5f, 0, x, 18, size, size);
    // 30% on either side leaves the icon 40% of the key: 26.4 for the key of 66.
    const float inset = 0.3f * size;
    auto sign = U::Sprite(ground, Icons::Get(icon), White);
    U::Stretch(sign, inset, inset, inset, inset);
    U::Pressable(ground, std::move(tap), 0.9f);
    return {ground, sign};
}

void Shuffle() {
    MyMusic::Shuffle = !MyMusic::Shuffle;
    Phone::I->Toast(MyMusic::Shuffle ? "Перемешивание включено" : "По порядку");
}
void Repeat() {
    // The order of the words is the meaning of MyMusic::Repeat: 0 is no repeat, 1 the whole list,
    // 2 one track. Status and the lit button rely on the same numbers.
    constexpr const char* words[] = {"Без повтора", "Повтор всего списка", "Повтор трека"};
    MyMusic::Repeat = (MyMusic::Repeat + 1) % 3;
    Phone::I->Toast(words[MyMusic::Repeat]);
}

void Buttons(ObjectArg card, Parts& parts) {
    parts.shuffle = Button(card, Ic::Swap, -128, 40, false, Shuffle).ground;
    Button(card, Ic::ChevronL, -66, 48, false, MyMusic::Prev);
    parts.playIcon = Button(card, Ic::Play, 0, 66, true, MyMusic::Toggle).icon;
    Button(card, Ic::ChevronR, 66, 48, false, [] { MyMusic::Next(); });
    parts.repeat = Button(card, Ic::History, 128, 40, false, Repeat).ground;
}

// Following the player --------------------------------------------------------------------------------------

std::string Title() {
    if (const auto track = MyMusic::Now()) return track->title;
    return MyMusic::Tracks().empty() ? "Добавьте свою музыку" : "Нажмите «Играть»";
}

std::string Status() {
    // Loading is asked about first, so it wins over both the list of formats and the playing
    // state.
    if (MyMusic::Loading) return "загружаем…";
    if (!MyMusic::Now()) return "MP3 · OGG · WAV";
    return std::string(MyMusic::Paused ? "пауза" : "играет") + (MyMusic::Shuffle ? " · перемешано" : "") +
           (MyMusic::Repeat == 2   ? " · повтор трека"
            : MyMusic::Repeat == 1 ? " · повтор списка"
                                   : "");
}

// A long title is read like a ticker: it rests, runs to its end, rests and runs back.
void MoveTitle(Parts& parts) {
    constexpr double rest = 1.5;
    constexpr float perSecond = 30;
    // A new title starts the ticker from its first rest. An unchanged one keeps its start time,
    // even across a rebuilt page.
    if (const auto title = Title(); title != motion.title) {
        motion.title = title;
        motion.titleSince = Clock::Now();
    }
    parts.title->SetText(motion.title);
    const float width = parts.title->PreferredWidth(), more = width - TitleWidth;
    auto& rect = parts.title->object().rect;
    rect.SetWidth(std::max(width + 1, TitleWidth));
    // A title that fits is centred: a width of 200 makes more -100, and x = 50 leaves 50 free on
    // either side of the 300.
    if (more <= 0) return rect.SetPosition({-more / 2, 0});
    const double way = static_cast<double>(more / perSecond);
    // One cycle is two runs and two rests. A title 60 too wide needs 2 s per run, so the cycle is
    // 7 s: rest until 1.5, run until 3.5, rest until 5, back by 7. At 6 s it is halfway back.
    const double t = std::fmod(Clock::Now() - motion.titleSince, 2 * (way + rest));
    const double at = t < rest             ? 0
                      : t < rest + way     ? (t - rest) / way
                      : t < 2 * rest + way ? 1
                                           : 1 - (t - 2 * rest - way) / way;
    rect.SetPosition({-more * static_cast<float>(at), 0});
}

void MoveBar(Parts& parts) {
    const double length = MyMusic::Length(), at = MyMusic::Position();
    // The finger goes before the player. Without a known length the share is 0, which also avoids
    // dividing by zero.
    const float share = parts.seek->dragging ? parts.seek->value
                        : length > 0         ? Clamp01(static_cast<float>(at / length))
                                             : 0;
    // The fill is sized by its anchors, so its right edge sits at the share of the bar. The small
    // minimum keeps its width from becoming zero.
    parts.fill->rect.SetAnchors({0, 0}, {std::max(share, 0.001f), 1});
    parts.fill->rect.SetOffsets({0, 0}, {0, 0});
    parts.knob->rect.SetPosition({share * BarWidth, 0});
    // During a drag this shows the time under the finger: a share of 0.25 in a track of 200 s
    // reads as 50 s.
    parts.elapsed->SetText(Fmt::Timer(parts.seek->dragging ? length * static_cast<double>(share) : at));
    parts.length->SetText(length > 0 ? Fmt::Timer(length) : "0:00");
}

void Follow(Parts& parts, float seconds) {
    const bool plays = MyMusic::Sounds();
    const auto time = static_cast<float>(Clock::Now());
    MoveTitle(parts);
    parts.status->SetText(Status());
    if (std::exchange(parts.showsPause, plays) != plays)
        parts.playIcon->SetSprite(Icons::Get(plays ? Ic::Pause : Ic::Play));
    // 60 degrees a second, so a full turn takes 6 s. The angle is written back to motion, where
    // Record finds it after a rebuild.
    if (plays) parts.disc->rect.SetRotation(motion.angle -= 60 * seconds);
    for (size_t i = 0; i < parts.bars.size(); i++) {
        const auto n = static_cast<float>(i);
        // Each bar swings at its own speed and phase, between 6 and 20 high, so they do not move
        // as one. In silence they all lie flat at 4.
        parts.bars[i]->rect.SetHeight(plays ? std::abs(std::sin((1.7f * n + 5) * time + n)) * 14 + 6 : 4);
    }
    MoveBar(parts);
    auto lit = [](bool on) { return on ? App::Pink.WithAlpha(0.55f) : White.WithAlpha(0.08f); };
    parts.shuffle->SetColor(lit(MyMusic::Shuffle));
    parts.repeat->SetColor(lit(MyMusic::Repeat > 0));
    // The glow breathes between 0.28 and 0.52 while music sounds and rests at 0.3 otherwise.
    parts.glow->SetColor(App::Accent.WithAlpha(plays ? 0.4f + 0.12f * std::sin(3 * time) : 0.3f));
}

}  // namespace

void MyMusicApp::Player(Ui& ui) {
    // The ticker's lambda shares ownership of the parts, which therefore outlive this call.
    auto parts = std::make_shared<Parts>();
    auto ground = U::Img(ui.Root, White, 26, "Player");
    U::LE(ground, 360);
    VGradient::On(ground, U::Hex("#2A1150"), U::Hex("#0A0612"));
    ground->object().Add<Mask>();
    Ui::Border(ground, 26, 0.12f);
    U::Isolate(ground);
    parts->glow = U::Sprite(ground, Art::Glow(), Accent.WithAlpha(0.45f), "Glow", false);
    U::Place(parts->glow, 0.5f, 1, 0, 80, 460, 420);
    U::Place(U::Sprite(ground, Art::Glow(), Pink.WithAlpha(0.22f), "Glow2", false), 1, 0, 60, -60, 300, 300);
    Record(ground, *parts);
    Words(ground, *parts);
    Progress(ground, *parts);
    Buttons(ground, *parts);
    // Used both as the ticker's interval and as the time passed to Follow, so the turning speed of
    // the record holds if the step is changed.
    constexpr float step = 0.033f;
    // Fills in texts, colours and the bar before the first tick. Zero seconds leaves the record
    // where it was.
    Follow(*parts, 0);
    ground->object().Add<Ticker>()->Set(step, [parts] { Follow(*parts, step); });
}
