// What a member of the staff may do, and how he signs out when answers get lost.
#include "UI/Online/StaffRights.h"
#include "phone_online.h"

namespace {

class StaffOnline : public PhoneOnline {
  protected:
    void SetUp() override {
        PhoneOnline::SetUp();
        LogIn();
    }
    void Answer(const std::string& path, LinkServer::Reply reply) {
        // The reply is copied into the route, which is used long after this call has returned.
        server.routes[path] = [reply](auto&) { return reply; };
    }
    size_t Asked(const std::string& path) { return server.Seen(path).size(); }
};

}  // namespace

// The answer to the sign-out is lost, so the phone cannot know whether the server still has him
// signed in. It must repeat the sign-out before it asks who he is.
TEST_F(StaffOnline, WhoHasSignedOutStaysOut) {
    const std::string me = "/api/qel/me", out = "/api/qel/logout";
    Answer(me, {R"({"ok":true,"staff":1,"rank":5,"role":"Ст. Администратор","can":["ban"]})"});
    Answer(out, {.fate = LinkServer::Reply::Lost});
    QelUi::LoadMe(true);
    ASSERT_TRUE(Soon([] { return QelUi::Rank() == 5; }));
    EXPECT_TRUE(QelUi::Can("ban") && !QelUi::Can("logs"));
    QelUi::SignOut();
    // The rights end with the tap and do not wait for the server.
    EXPECT_FALSE(QelUi::Can("ban"));
    ASSERT_TRUE(Soon([&] { return Asked(out) >= 1; }));  // it may have been repeated already
    const auto before = Asked(me);
    // From here on the sign-out is answered, and LoadMe must first finish it instead of loading
    // the rights anew.
    Answer(out, {});
    QelUi::LoadMe(true);
    ASSERT_TRUE(Soon([&] { return Asked(out) >= 2; }));
    driver.Wait(1);
    EXPECT_EQ(Asked(me), before) << "the server would let him in again";
    EXPECT_EQ(QelUi::Rank(), 0);
}

// A missing rank is read from the role, and an unknown role counts as 5; staff 2 without a rank
// counts as 7. Where rights are named they alone decide, so rank 7 with only "ban" sees no logs.
// Staff 0 has neither rank nor rights, whatever else the answer says.
TEST_F(StaffOnline, RightsFollowTheRankWhereNoneAreNamed) {
    const struct {
        NQelMeRes me;
        int32_t rank;
        bool logs;
    } answers[] = {
        {{.staff = 1, .role = "Модератор"}, 1, false},
        {{.staff = 1, .role = "Главный администратор"}, 6, true},
        {{.staff = 1, .role = "Кто-то"}, 5, true},
        {{.staff = 2}, 7, true},
        {{.staff = 2, .rank = 7, .can = {"ban"}}, 7, false},
        {{.staff = 0, .rank = 7, .can = {"logs"}}, 0, false},
    };
    for (auto& [me, rank, logs] : answers) {
        QelUi::SetMe(me);
        EXPECT_EQ(QelUi::Rank(), rank);
        EXPECT_EQ(QelUi::Can("logs"), logs) << rank;
    }
}
