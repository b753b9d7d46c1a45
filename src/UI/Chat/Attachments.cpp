/*
 * Picks how a message looks by the first attachment field that is set; without one, or for a gift
 * that can't be read, it stays text.
 */
#include "UI/Chat/Attachments.h"

std::optional<TgChat::Body> TgChat::BodyOf(const std::shared_ptr<NMsg>& message, bool own, float head,
                                           float most) {
    if (message->vo > 0) return VoiceBody(message, own, head, most);
    if (message->cl > 0) return CallBody(message, own, head, most);
    if (message->pi > 0 || message->pg) return PhotoBody(message, head, most);
    if (message->gf > 0) return GiftBody(*message, own, head, most);
    return {};
}
