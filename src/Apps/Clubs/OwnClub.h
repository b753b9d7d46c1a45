// OwnClub: what the pages and sheets of the player's own club share.
//
//     ui.Button("Выплатить", OwnClub::Open(OwnClub::PaySheet));
//     OwnClub::Ask("/api/club/bonus", NEmpty(), [](auto& reply) { ClubsApp::Done(reply, "Бонус на счёту");
//     });
#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "Apps/Clubs/ClubsApp.h"
#include "UI/Online/UnderWay.h"

namespace OwnClub {

// The ranks of a club by index; what each may do is ClubsApp::RankRights. The club names them itself.
enum Rank : int32_t { Out = -1, Newcomer, Member, Treasurer, Vice, President };

std::string RankName(const NClub& club, int32_t rank);
int64_t Salary(const NClub& club, int32_t rank);  // a game day
int64_t MembersOf(const NClub& club, int32_t rank);

std::string Points(int64_t v);  // Fmt::Short of what is no money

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

// Asks the server to change something in the club. Until it has answered, further wishes are not heard: a
// double tap neither pays nor buys twice.
inline UnderWay asking;
template <class T = NClubsRes, class Body>
void Ask(const std::string& route, const Body& body, std::function<void(const T&)> then,
         const std::string& op = "") {  // a number by which the server knows a repeated wish
    if (asking) return;
    auto r = Net::MakeRequest<T>("POST", route, Net::Callback<T>(asking.Until([then](auto reply) {
                                     then(*reply);
                                     // Another member was quicker, or the answer to an earlier wish was
                                     // lost: he sees what is so.
                                     if (!reply->ok) ClubsApp::LoadClubs();
                                 })));
    r.body = Engine::Json::Write(body);
    r.hasBody = true;
    r.op = op;
    Net::Send(std::move(r));
}

}  // namespace OwnClub
