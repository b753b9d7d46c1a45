// OwnClub: what the pages and sheets of the player's own club share.
//
//     ui.Button("Выплатить", OwnClub::Open(OwnClub::PaySheet));
//     OwnClub::asking.Ask("/api/club/bonus", NEmpty(), [](auto& reply) { ClubsApp::Done(reply, "Готово"); });
#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "Apps/Clubs/ClubsApp.h"
#include "UI/Online/ServerAction.h"

namespace OwnClub {

// The ranks of a club by index; what each may do is ClubsApp::RankRights. The club names them itself.
enum Rank : int32_t { Out = -1, Newcomer, Member, Treasurer, Vice, President };

std::string RankName(const NClub& club, int32_t rank);
int64_t Salary(const NClub& club, int32_t rank);  // a game day
int64_t MembersOf(const NClub& club, int32_t rank);

std::string Points(int64_t v);  // Fmt::Short of what is no money
inline std::string TagHint() {
    return "Тег (" + std::to_string(NClub::ShortestTag) + "–" + std::to_string(NClub::LongestTag) +
           " символов)";
}

// A sheet about the club as it is when the player taps.
inline Action Open(void (*sheet)(const NClub&)) {
    return [sheet] {
        if (auto club = ClubsApp::Mine()) sheet(*club);
    };
}
void Deposit(const NClub& club, int64_t amount);  // from the player's account
void PaySheet(const NClub& club);
void SalarySheet(const NClub& club);
void MemberSheet(const NClub& club, const NClubMember& member);

// All that the player changes in a club. After a refusal he sees what is so: another member was quicker.
inline ServerAction<NClubsRes> asking{[](auto& reply) {
    if (!reply->ok) ClubsApp::LoadClubs();
}};

}  // namespace OwnClub
