// CardStack: a card of the system among the messages, filled from the top down.
//
//     CardStack card("War", 0.92f, {18, U::Hex("#3A060C"), U::Hex("#0A0405")});
//     card.Words(m->ct, 15, White, U::Wt::Bold, 3);
//     auto button = card.Block("Go", 36);
//     card.End();
#pragma once
#include <memory>
#include <string>

#include "Net/Wire/WireChat.h"
#include "UI/U.h"

namespace TgChat {

class CardStack {
  public:
    static constexpr float Pad = 12;
    struct Look {
        float radius;
        Color top, bottom;
        Color border = U::A(Engine::White, 0.2f);
        float above = 6;  // between the row's upper edge and the card
    };

    CardStack(const char* name, float share, const Look& look);  // of the room that there is, up to 320 wide

    ObjectRef Block(const char* name, float height, float gap = 0);  // the next one, across the card
    // Wrapped words, as they are, with no more than so many lines. Nothing for an empty text.
    void Words(const std::string& text, int size, Color color, U::Wt weight, int lines, float gap = 0,
               Align align = Align::UpperLeft);
    void Gap(float height) { y_ += height; }
    void Time(ObjectArg where, int64_t time, Color color);  // at the right end
    void End(float below = 8);                              // gives card and row their size

    ObjectRef row, card;
    float Width() const { return width_; }
    float Inner() const { return width_ - 2 * Pad; }
    float Height() const { return y_ + Pad; }

  private:
    float width_, above_, y_ = Pad;
};

// Pieces of cards
void Frame(ObjectArg tile, float radius, Color color);
ObjectRef Glow(ObjectArg parent, Color color, float alpha, Vec2 size, float down);  // from the top's middle
Ref<Engine::Text> Line(ObjectArg parent, const std::string& text, int size, Color color, U::Wt weight);
// Who has won something: his face and nick, and what he did. A button by which others congratulate him.
void Winner(CardStack& card, const NMsg& message, const std::string& deed, Color ring, float size);
ObjectRef Congratulate(ObjectArg place, const std::shared_ptr<NMsg>& message, int size);
void ClubPicture(ObjectArg tile, const std::string& id, int32_t version, float size);  // over its letters
void ClubLogo(ObjectArg holder, const std::string& id, const std::string& tag, int32_t version, float size);

}  // namespace TgChat
