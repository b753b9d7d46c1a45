// Members of the staff in tests: SignIn(server, anna, 3) appoints her to rank 3 and signs her in.
#pragma once
#include "Net/Wire/WireStaff.h"
#include "fake_phone.h"
#include "server/Players/Passwords.h"

// Makes a test player a member of the staff in two steps, first a rank given by an order to the
// server and then a login with the common password.
constexpr auto StaffPassword = "общий пароль";

inline void Appoint(const RunningServer& server, int64_t player, int32_t rank) {
    static const auto hash = Server::Passwords::Hash(StaffPassword);
    // An existing password is kept, so after a test has changed it, SignIn with StaffPassword no
    // longer works.
    server.Data().Run("INSERT OR IGNORE INTO settings VALUES('staff_password', ?)", hash);
    Server::GiveOrder(server.Folder(), {"staff", std::to_string(player), std::to_string(rank)});
}

inline NQelMeRes EnterPassword(FakePhone& phone, const std::string& password = StaffPassword) {
    return phone.Post<NQelMeRes>("/api/qel/login", NQelLoginReq{password});
}

inline NQelMeRes SignIn(const RunningServer& server, FakePhone& phone, int32_t rank) {
    Appoint(server, phone.id, rank);
    auto me = EnterPassword(phone);
    EXPECT_EQ(me.rank, rank) << me.error;
    return me;
}
