/*
 * Draws the reactions under a message and changes them at a tap. A chip's tap goes to React, which
 * alters the shared message at once through Give and only then asks the server; if that refuses,
 * the former emoji is put back.
 */
#include <algorithm>

#include "Engine/Strings.h"
#include "Net/Link/Link.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/TgChat.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace TgChat {

static bool Gave(const NReact& reaction, int64_t player) {
    return std::ranges::find(reaction.who, player) != reaction.who.end();
}

// A chip for each emoji under the bubble, the most given first
float ReactionRow(ObjectArg row, const std::shared_ptr<NMsg>& m, bool own, float edge) {
    constexpr float height = 30, gap = 5;
    if (m->reactions.empty()) return 0;
    // A copy is sorted, so the message keeps its own order. The sort is stable: emoji with equal
    // counts stay in that order.
    auto reactions = m->reactions;
    std::ranges::stable_sort(reactions, std::greater(), [](auto& r) { return r.who.size(); });
    float x = edge;
    for (auto& reaction : reactions) {
        if (reaction.who.empty()) continue;
        const bool mine = Net::Me && Gave(reaction, Net::Me->id);
        auto chip = U::Img(row, mine ? Blue : U::A(White, 0.12f), 13, "React");
        auto emoji =
            U::TxtW(chip, Strings::Literal(reaction.e), 15, White, Align::MiddleCenter, U::Wt::Regular, "E");
        emoji->SetWrap(false);
        U::Place(emoji, 0, 0.5f, 8, 0, 18, 18);
        auto count =
            U::TxtW(chip, std::to_string(reaction.who.size()), 12, White, Align::MiddleLeft, U::Wt::SemiBold);
        count->SetWrap(false);
        U::Stretch(count, 30, 0, 4, 0);
        // 30 for the emoji, 4 at the right and 6 to spare. A count 7 wide makes a chip of 47, and
        // the next one starts 52 further.
        const float width = count->PreferredWidth() + 40;
        Place(chip, own, x, 1, width, 26);
        U::Clickable(chip, [m, e = reaction.e] { React(m, e); }, false);
        x += width + gap;
    }
    return height;
}

// The emoji that the player has given to a message, "" = none
static std::string Given(const NMsg& m, int64_t player) {
    auto own = std::ranges::find_if(m.reactions, [=](auto& r) { return Gave(r, player); });
    return own == m.reactions.end() ? "" : own->e;
}

// Takes the player out everywhere before adding him once, which keeps him to one reaction. Emoji
// left without a giver are removed.
static void Give(NMsg& m, int64_t player, const std::string& emoji) {
    auto& all = m.reactions;
    for (auto& reaction : all) std::erase(reaction.who, player);
    if (!emoji.empty()) {
        auto given = std::ranges::find(all, emoji, &NReact::e);
        if (given == all.end()) given = all.insert(all.end(), NReact{.e = emoji, .who = {}});
        given->who.push_back(player);
    }
    std::erase_if(all, [](auto& r) { return r.who.empty(); });
    Net::MarkEdit(m.channel);
}

// A player has one reaction to a message; the same one again takes it back.
void React(const std::shared_ptr<NMsg>& m, const std::string& emoji) {
    if (!Net::Me || !Net::Me->id) return Phone::I->Toast(Net::NoLink, true);
    const int64_t me = Net::Me->id;
    // If 👍 was given, 👍 again makes `now` empty and takes it back, while ❤ replaces it.
    const std::string before = Given(*m, me), now = before == emoji ? "" : emoji;
    Give(*m, me, now);
    Sfx::Click();
    Net::Post<NRes>("/api/chat/react", NMsgEditReq{.id = m->id, .text = emoji}, [=](auto reply) {
        if (reply->ok) return;
        // Only if nothing has changed since: when the player has already tapped another emoji, the
        // refusal of this one must not undo that.
        if (Given(*m, me) == now) Give(*m, me, before);
        Phone::I->Toast(Strings::Literal(reply->error), true);
    });
}

}  // namespace TgChat
