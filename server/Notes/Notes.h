// Notes: a line that a player finds under the bell of his phone, whether it is on just now or was off for a
// week.
//
//     NoteFor(call, owner, AppId::Biz, "Госзаказ выполнен", "«Завод» · +9 000 ₽");
//
// He may read it days later: it says When something will be, never "tomorrow" or "in an hour".
//
// `app` is the one that opens when he taps it. By default phones show the notes of Biz, Jobs, Bank, Chat and
// Market, and hide those of most others (Game::NotifyDefault). Money and goods never come this way: see
// Deliver.
#pragma once
#include "Core/AppId.h"
#include "server/Routes.h"

namespace Server {

void NoteFor(Call& call, int64_t player, AppId app, const std::string& title, const std::string& text);
// The same as an event of a feature's own, which does more on a phone that is on. Who is away finds its
// texts.
void NoteFor(Call& call, int64_t player, const NEvt& event);
std::string When(int64_t time);  // "30.12 в 14:00 МСК"
// With each look of a phone into its inbox: without a line its notes come there. Older phones don't know them.
void NotesByInbox(Call& call, bool wanted);

}  // namespace Server
