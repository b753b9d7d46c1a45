// NetUi: the small pieces that every screen with the server behind it uses.
//
//     void Build(Ui& ui) {
//         if (NetUi::Offline(ui)) return;   // the card that explains it is there instead
//         if (!reply) return NetUi::Loading(ui, "Загрузка…");
//
// Texts from other people go in as they are: what is shown here makes their tags literal.
#pragma once
#include <cstdint>
#include <string>

#include "Net/Wire/WireChat.h"
#include "UI/Ui.h"

namespace NetUi {

using Signal::Amber, Signal::Blue, Signal::Green, Signal::Red;

bool Offline(Ui& ui);  // true, and a card that says why, when there is no server now
void Loading(Ui& ui, const std::string& what);

int64_t Now();             // server time, Unix seconds
double Ago(int64_t unix);  // seconds since then, never negative
std::string RegionName(int32_t region);
std::string City(int32_t region);
std::string BizName(int32_t form);  // "ИП"
std::string BizTitle(int32_t form, const std::string& name);
std::string Seen(const NPlayer& player);  // "был(а) 5 мин назад"

// People
ObjectRef Ava(Ui& ui, int32_t style, const std::string& nick, float size, bool online = false, int64_t id = 0,
              int32_t photo = 0);
void PhotoFor(ObjectArg avatar, int64_t id, float size, int32_t version);  // over a drawn avatar
void RankBadge(Ui& ui, int32_t place);
void Msg(Ui& ui, const NMsg& message, Color accent, bool showAuthor);

// The connection, for screens that show it
void DiagCard(ObjectArg column, const Theme& theme);   // its steps, and a link that checks it anew
ObjectRef ServerBadge(ObjectArg parent, bool center);  // the server's name and state

}  // namespace NetUi
