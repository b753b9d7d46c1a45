/*
 * Draws the small box in a bubble that shows the message being answered: nick above, one line of
 * its text below, and a tap that jumps there. Pictures are named by a word, and line breaks become
 * spaces.
 */
#include "Engine/Strings.h"
#include "UI/Chat/TgChat.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Online/NickLook.h"

using namespace Engine;

namespace TgChat {

static std::string Preview(const std::string& text) {
    if (auto picture = PictureIn(text)) return picture->moving ? "GIF" : "Стикер";
    return Strings::Replace(text, "\n", " ");
}

// The message that this one answers. A tap leads to it.
void Quote(ObjectArg bubble, const NMsg& m, bool own, float x, float top, float w, float h) {
    auto box = U::Img(bubble, own ? U::A(White, 0.16f) : U::A(Blue, 0.13f), 6, "Quote");
    U::Place(box, 0, 1, x, -top, w, h);
    U::Clickable(box, [to = m.replyTo] { JumpTo(to); }, false);

    U::Place(U::Img(box, own ? White : Blue, 1.5f, "Bar"), 0, 0.5f, 5, 0, 3, h - 8);
    auto line = [&](const std::string& text, Color color, U::Wt weight, float y) {
        U::TopStrip(Ellipsis::Line(box, Strings::Literal(text), 12, color, weight), y, 16, 14, 6);
    };
    line(m.replyNick.empty() ? "Сообщение" : m.replyNick, own ? White : NickLook::RoleColor(0, m.replyFrom),
         U::Wt::SemiBold, 4);
    // The line is 16 high, so starting at h - 19 it ends 3 above the lower edge, whatever the
    // height of the box.
    line(Preview(m.replyText), own ? U::A(White, 0.8f) : Text, U::Wt::Regular, h - 19);
}

}  // namespace TgChat
