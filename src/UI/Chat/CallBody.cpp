// The record of a call in the list. In a private talk a tap calls back.
#include <algorithm>

#include "Core/Icons.h"
#include "Game/Fmt.h"
#include "UI/Chat/Attachments.h"
#include "UI/Theme.h"
#include "UI/Voice/CallUi.h"

using namespace Engine;

namespace TgChat {
namespace {

struct Line {
    const char *title, *detail;
    Color icon;
};
constexpr Color Good = Signal::Green, Bad = U::Hex("#FF6B6B");
enum Outcome { Talked = 1, NoAnswer, Declined, Cancelled };  // NMsg::cl

// An empty detail is filled in by Draw with the length of the call when the two have talked.
Line OwnLine(int32_t outcome) {
    switch (outcome) {
        case NoAnswer:
            return {"Исходящий звонок", "Нет ответа", White};
        case Declined:
            return {"Исходящий звонок", "Отклонён", Bad};
        case Cancelled:
            return {"Отменённый звонок", "", White};
        default:
            return {"Исходящий звонок", "", White};
    }
}
// A call the other side cancelled counts as missed for the one who was called, just like one not
// answered.
Line OthersLine(int32_t outcome) {
    switch (outcome) {
        case NoAnswer:
        case Cancelled:
            return {"Пропущенный звонок", "", Bad};
        case Declined:
            return {"Отклонённый звонок", "", Bad};
        default:
            return {"Входящий звонок", "", Good};
    }
}

void Draw(ObjectArg bubble, const NMsg& m, bool own, float x, float top, float w) {
    const Line line = own ? OwnLine(m.cl) : OthersLine(m.cl);
    auto disc = U::Img(bubble, own ? U::A(White, 0.18f) : U::A(Blue, 0.16f), 19, "CallIc");
    // The disc ends at x + 36, which leaves 8 before the words at x + 44.
    U::Place(disc, 0, 1, x - 2, -2 - top, 38, 38);
    U::Stretch(U::Sprite(disc, Icons::Get(Ic::Handset), line.icon), 9, 9, 9, 9);
    // Other gives 0 outside a private talk, and the disc then can't be tapped.
    if (Other(m.channel)) U::Clickable(disc, CallBack);

    auto title = U::TxtW(bubble, line.title, 14, own ? White : Text, Align::MiddleLeft, U::Wt::SemiBold);
    U::Place(title, 0, 1, x + 44, -2 - top, w - 46, 18);
    const bool missed = !own && (m.cl == NoAnswer || m.cl == Cancelled);
    // A call that was answered shows at least one second, even if its length came as 0.
    const std::string detail = m.cl == Talked ? Fmt::Timer(std::max(1, m.vd)) : line.detail;
    auto facts = U::TxtW(bubble, (own ? "↗ " : "↙ ") + detail, 12,
                         missed ? U::Hex("#FF8A8A")
                         : own  ? U::A(White, 0.72f)
                                : Sub,
                         Align::MiddleLeft, U::Wt::Regular);
    // Ends 54 earlier than the title, because TimeAndTicks writes into the lower right corner.
    U::Place(facts, 0, 1, x + 44, -22 - top, w - 100, 16);
}

}  // namespace

// As wide as the head but no less than 196, and never beyond most: a head of 100 gives 196. The
// caption is empty, so no words follow below. The function keeps the shared message alive until it
// draws.
Body CallBody(const std::shared_ptr<NMsg>& m, bool own, float head, float most) {
    constexpr float usual = 196, height = 42;
    const float w = std::min(most, std::max(head, usual));
    return {{w, height}, "", [=](ObjectArg bubble, float x, float top) { Draw(bubble, *m, own, x, top, w); }};
}

void CallBack() {
    // Reads the window at the moment of the tap, and does nothing unless a private talk is open.
    if (const int64_t other = Other(win.channel)) CallUi::Call(other, win.title, win.photo);
}

}  // namespace TgChat
