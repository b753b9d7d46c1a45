// Hub: the staff's tab. Whoever is not signed in finds the login there; a member of the staff sees who he is,
// how many play, his tools, and below them one of four sections.
#pragma once
#include "Net/Wire/WireStaff.h"
#include "Net/Wire/WireTickets.h"
#include "UI/Online/Answer.h"

namespace QelUi {

enum Section : int32_t { QueueSection, PlayersSection, JournalSection, OwnerSection };

struct HubState {
    int32_t section = QueueSection;
    bool animate = false;      // the parts of the next page come in one after the other
    int32_t playerFilter = 0;  // of the list of players: 0 "В сети", 2 "Бан", 3 "Мут", 4 "Новые", 6 "Все"
    std::string password;      // as typed; in memory only
};
extern Game::OfPlayer<HubState> hub;

extern Answer<NStaffListRes> playerCounts;
extern Answer<NTicketsRes> queueCounts;

void Login(Ui& ui);
void Staff(Ui& ui);
void Tools(Ui& ui);
void AskToLeave();
void ShowSection(int32_t section);
void ShowPlayers(int32_t filter);
void GoToSection(int32_t section);  // from above: the page moves there
void PlayersChanged();              // the list asks again

}  // namespace QelUi
