// A gift of money in the list: a golden card over which a light runs.
#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Net/Link/Session.h"
#include "UI/Chat/Attachments.h"
#include "UI/Emoji/Emoji.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/Ticker.h"
#include "UI/Kit/VGradient.h"

using namespace Engine;

namespace TgChat {

// "🎁 Подарок для Ник: 5 000 ₽ — «Удачи»" gives the name "Ник", the amount "5 000" and the wish
// "Удачи". The amount stays text, as it is only shown and never counted with. Any other message
// gives nothing.
std::optional<GiftLine> GiftParse(const std::string& text) {
    // The amount as the sender wrote it; the wish may be absent.
    static const std::string pattern = "^🎁 Подарок для (.+?): ([0-9\\s\u00A0\u202F,.]+) ₽(?: — «(.*)»)?$";
    const auto groups = Strings::Match(Strings::Trim(text), pattern);
    // A match has the whole text and three groups; a missing wish still counts as an empty group.
    if (groups.size() < 4) return {};
    return GiftLine{groups[1], Strings::Trim(groups[2]), groups[3]};
}

namespace {

constexpr Color Top = U::Hex("#F7D488"), Bottom = U::Hex("#B9771F"), Ink = U::Hex("#3A2306");

void Shine(Ref<Image> card, float w) {
    auto light = U::Img(card, U::A(White, 0), 0, "Shine");
    U::Place(light, 0, 0.5f, 0, 0, 26, 120);
    light->object().rect.SetPivot({0.5f, 0.5f});
    light->object().rect.SetRotation(-18);
    card->object().Add<Ticker>()->Set(0.033f, [=] {
        // One round takes 2.2 / 0.45, about 4.9 s. The light crosses while the phase is below 1,
        // some 2.2 s, and rests for the remainder.
        const float phase = std::fmod(0.45f * Clock::Real(), 2.2f);
        const float alpha = phase < 1 ? 0.45f * std::sin(3.14159265f * phase) : 0;
        // Spares the redraw when the brightness has hardly changed, above all during the rest,
        // when it stays 0.
        if (std::abs(alpha - light->GetColor().a) <= 0.01f) return;
        // Runs from -30 to w + 30, so the light enters and leaves beyond the card's edges.
        light->object().rect.SetPosition({phase * (w + 60) - 30, 0});
        light->SetColor(U::A(White, alpha));
    });
}

void Draw(ObjectArg bubble, const GiftLine& gift, bool own, bool forMe, float x, float top, float w) {
    auto card = U::Img(bubble, White, 14, "Gift");
    VGradient::On(card, Top, Bottom);
    U::Place(card, 0, 1, x - 2, -top, w + 4, 70);
    // The tilted light is 120 high and the card 70; the mask cuts off what sticks out.
    card->object().Add<Mask>();
    Shine(card, w);
    auto box = U::Img(card, U::A(White, 0.28f), 22, "Box");
    U::Place(box, 0, 0.5f, 10, 0, 48, 48);
    U::Stretch(U::Sprite(box, Emoji::Get("🎁")), 7, 7, 7, 7);

    auto line = [&](const std::string& text, int size, U::Wt weight, float alpha, float y, float height) {
        // The text begins at 68, right of the box, and ends 2 before the edge of the card, which
        // is w + 4 wide.
        U::Place(Ellipsis::Line(card, Strings::Literal(text), size, U::A(Ink, alpha), weight), 0, 1, 68, y,
                 w - 66, height);
    };
    line("ПОДАРОК", 10, U::Wt::Bold, 0.75f, -9, 14);
    line(gift.amount + " ₽", 19, U::Wt::Bold, 1, -23, 24);
    line(forMe ? "для вас ❤" : "для " + gift.to, 12, U::Wt::SemiBold, 0.85f, -48, 16);
    if (gift.wish.empty()) return;
    auto wish = Ellipsis::Line(bubble, Strings::Literal("«" + gift.wish + "»"), 13,
                               own ? U::A(White, 0.9f) : Text, U::Wt::Regular);
    // The wish belongs to the bubble, not to the card, whose mask would hide it: it starts 4 below
    // the card's 70.
    U::Place(wish, 0, 1, x, -(top + 74), w, 18);
}

// Players may have the same name: the id decides where the message has it.
bool ForMe(const NMsg& m, const GiftLine& gift) {
    // Without an id, when cr is not positive, only the name is left to compare.
    return Net::Me && (m.cr > 0 ? m.cr == Net::Me->id : gift.to == Net::Me->nick);
}

}  // namespace

std::optional<Body> GiftBody(const NMsg& m, bool own, float head, float most) {
    constexpr float usual = 212, plain = 84, withWish = 106;
    // A reply that contains the same words stays an ordinary message.
    const auto gift = m.replyTo > 0 ? std::nullopt : GiftParse(m.text);
    if (!gift) return {};
    // At least 212 or the head's width, but `most` wins: a head of 240 with 230 allowed gives 230.
    const float w = std::min(most, std::max(head, usual));
    return Body{{w, gift->wish.empty() ? plain : withWish},
                "",
                [=, gift = *gift, forMe = ForMe(m, *gift)](ObjectArg bubble, float x, float top) {
                    Draw(bubble, gift, own, forMe, x, top, w);
                }};
}

}  // namespace TgChat
