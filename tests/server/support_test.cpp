// The support desk: who sees which ticket, who may answer, take and close it, and what counts once.
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireGroups.h"
#include "Net/Wire/WireSupport.h"
#include "Net/Wire/WireTickets.h"
#include "staff_here.h"

namespace {

// Tests the rules of the support desk at the server's own routes, with no phone screen in between.
// Anna mostly asks, Boris is the other player and Vera is signed in with whatever rank a test
// needs. Open files a ticket, Say and Act answer or decide and return the error, "" for success,
// and See and Ids read back what one phone is allowed to see. The server is declared before the
// phones because they are built on it and must go before it does.
class Support : public testing::Test {
  protected:
    // An empty text is replaced, so a test that wants to send one has to post the request itself.
    // After a refusal the test is marked as failed but gets an empty ticket and runs on.
    static NTicket Open(FakePhone& phone, NTopicReq request) {
        request.text = request.text.empty() ? "Подробности" : request.text;
        auto reply = phone.Post<NTicketsRes>("/api/qel/topics", request);
        EXPECT_TRUE(reply.topic) << reply.error;
        return reply.topic ? *reply.topic : NTicket();
    }
    static std::string Of(int64_t ticket) { return "/api/qel/topics/" + std::to_string(ticket); }
    static NTicketsRes See(FakePhone& phone, int64_t ticket) { return phone.Get<NTicketsRes>(Of(ticket)); }
    // Answer and note share one route; the flag alone keeps a note among the staff.
    static std::string Say(FakePhone& phone, int64_t ticket, const std::string& text, bool note = false) {
        return phone.Post<NTicketsRes>(Of(ticket) + "/reply", NReplyReq{text, note}).error;
    }
    static std::string Act(FakePhone& phone, int64_t ticket, const NStaffTopicReq& request) {
        return phone.Post<NTicketsRes>("/api/qel/admin/topics/" + std::to_string(ticket), request).error;
    }
    static std::vector<int64_t> Ids(FakePhone& phone, const std::string& list) {
        std::vector<int64_t> ids;
        for (auto& ticket : phone.Get<NTicketsRes>(list).topics) ids.push_back(ticket.id);
        return ids;
    }
    // A cat of -1 asks for all sections. Mine comes oldest first, which the tests rely on when
    // they take back() as the ticket filed last.
    static constexpr auto Forum = "/api/qel/topics?scope=public&cat=-1&sort=0",
                          Mine = "/api/qel/topics?scope=mine&cat=-1&sort=3";
    static constexpr auto Closed = "Обращение закрыто — ответить нельзя";

    RunningServer server;
    FakePhone anna{server, "Анна"}, boris{server, "Борис"}, vera{server, "Вера"};
};

}  // namespace

TEST_F(Support, ReportsComplaintsAndQuestionsAreTicketsUnderOneNumbering) {
    const auto report = anna.Post<NProblemRes>(
        "/api/support/report", NProblemReq{.text = "Не вхожу", .diag = "нет сети", .logs = "[Net]"});
    // Written before the complaint, so that there is some talk to put into the ticket.
    anna.Post<NChatRes>("/api/chat", NChatReq{.channel = "global", .text = "Отдай машину"});
    const NReportReq rude{.channel = "global", .reason = "Грубит", .player = boris.id};
    ASSERT_TRUE(anna.Post("/api/chat/report", rude).ok);
    const auto question = Open(anna, {.category = 1, .title = "Где сервис?", .meta = "счёт 5 млн"});
    // The complaint from the chat returns no number here; one more than the report's shows that
    // all three kinds draw from the same count.
    EXPECT_EQ(Ids(anna, Mine), (std::vector{report.id, report.id + 1, question.id}));
    EXPECT_EQ(Ids(boris, Forum), std::vector{question.id});

    // Nobody but the staff sees what came along, and foreign tickets not at all.
    for (int64_t ticket : {report.id, report.id + 1})
        EXPECT_EQ(See(boris, ticket).error, "Обращение не найдено");
    // Not even the author gets the data that her phone sent along; the field comes back empty for
    // her as for others.
    for (auto* phone : {&anna, &boris}) EXPECT_EQ(See(*phone, question.id).topic->meta, "");
    // One message for her, three for Vera below: the state of the phone and its log are added as
    // notes that only the staff receives.
    EXPECT_EQ(See(anna, report.id).topic->messages.size(), 1u);
    SignIn(server, vera, 1);
    EXPECT_EQ(See(vera, question.id).topic->meta, "счёт 5 млн");
    const auto seen = *See(vera, report.id + 1).topic;
    ASSERT_EQ(seen.messages.size(), 2u);
    EXPECT_EQ(seen.targetNick, "Борис Орлов");
    EXPECT_EQ(seen.messages[1].nick, "Переписка · Общий чат");
    EXPECT_TRUE(seen.messages[1].note && seen.messages[1].text.ends_with("Отдай машину"));
    EXPECT_EQ(See(vera, report.id).topic->messages.size(), 3u) << "facts about the phone and its log";
}

TEST_F(Support, AComplaintFromAChatTellsWhoseTalkItIs) {
    const auto group =
        anna.Post<NGroupRes>("/api/groups/create", NGroupReq{.title = "Гаражи", .ids = {boris.id}});
    ASSERT_TRUE(group.group) << group.error;
    const auto grp = "grp:" + std::to_string(group.group->id);
    const auto pair = "dm:" + std::to_string(anna.id) + ":" + std::to_string(boris.id);
    SignIn(server, vera, 1);
    // The last channel is spelled out as std::string so that all three pairs have the same type;
    // the list could not be deduced otherwise.
    for (auto& [channel, whose] :
         {std::pair(grp, "Группа: Гаражи"), std::pair(pair, "Анна Орлов и Борис Орлов"),
          std::pair(std::string("region:0"), "Чат региона: Москва")}) {
        ASSERT_TRUE(anna.Post<NChatRes>("/api/chat", NChatReq{.channel = channel, .text = "Отдай"}).ok);
        ASSERT_TRUE(anna.Post("/api/chat/report", NReportReq{.channel = channel, .reason = "Грубит"}).ok);
        // The talk is added as the last message of the ticket, and its nick tells which chat it
        // was taken from.
        EXPECT_EQ(See(vera, Ids(anna, Mine).back()).topic->messages.back().nick,
                  std::string("Переписка · ") + whose);
    }
    ASSERT_TRUE(boris.Post<NChatRes>("/api/chat", NChatReq{.channel = pair, .text = "Не отдам"}).ok);
    // No channel is named this time, only the player. The talk of the two is looked up from that,
    // and its last line is the one Boris has just written.
    ASSERT_TRUE(anna.Post("/api/chat/report", NReportReq{.reason = "Обманул", .player = boris.id}).ok);
    EXPECT_TRUE(See(vera, Ids(anna, Mine).back()).topic->messages.back().text.ends_with("Не отдам"))
        << "from his profile, too";
}

TEST_F(Support, AComplaintIsTakenAnsweredAndClosedOnce) {
    // The spaces around the name are meant: Open fails the test if the player isn't found in spite
    // of them.
    const auto ticket = Open(anna, {.category = 3, .title = "Обманул", .target = " Борис Орлов "}).id;
    SignIn(server, vera, 3);
    FakePhone gleb(server, "Глеб"), dina(server, "Дина");
    SignIn(server, gleb, 3);
    SignIn(server, dina, 4);
    EXPECT_EQ(Act(vera, ticket, {.assignMe = true}), "");
    // Gleb has the same rank as Vera and can neither take the ticket over nor close it. Dina, one
    // rank higher, can decide anew further down.
    EXPECT_EQ(Act(gleb, ticket, {.assignMe = true}), "Обращение уже ведёт Вера Орлов");
    EXPECT_EQ(Act(gleb, ticket, {.status = 2}), "Обращение уже ведёт Вера Орлов");
    EXPECT_EQ(Say(vera, ticket, "Разберёмся"), "");
    EXPECT_EQ(Say(vera, ticket, "Второй раз за неделю", true), "");
    // She listens before the decision is made, or its event could pass unheard.
    anna.Listen();
    EXPECT_EQ(Act(vera, ticket, {.status = 2, .resolution = "Машина <b>возвращена</b>"}), "");
    // Other events may come first and are skipped. One with an empty type ends the test, which
    // keeps the loop from running for ever.
    for (NEvt told = anna.Hear(); told.title != "Ответ поддержки · #" + std::to_string(ticket);
         told = anna.Hear())
        ASSERT_FALSE(told.type.empty());

    const auto seen = *See(anna, ticket).topic;
    EXPECT_EQ(seen.resolution, "Машина <b>возвращена</b>");
    // Three are left of four: her own text, Vera's answer and the line about the status. The note
    // "Второй раз за неделю" is not among them.
    ASSERT_EQ(seen.messages.size(), 3u) << "no notes";
    EXPECT_TRUE(seen.messages[2].text.starts_with("Статус: Решено"));
    EXPECT_EQ(Say(anna, ticket, "Спасибо"), Closed);
    EXPECT_EQ(Say(vera, ticket, "Пожалуйста"), Closed);
    // A closed ticket refuses answers from both sides but still takes notes.
    EXPECT_EQ(Say(vera, ticket, "Проверить в мае", true), "");

    // It counts for her, also when somebody above her decides otherwise.
    EXPECT_EQ(Act(dina, ticket, {.status = 0}), "");
    EXPECT_EQ(Act(dina, ticket, {.status = 3, .resolution = "Нет"}), "");
    // Dina has opened the ticket again and rejected it, so its status is 3 now, yet doneBy keeps
    // the one who closed it first.
    EXPECT_EQ(server.Data().Find("SELECT doneBy FROM tickets WHERE id = ?", ticket).Number(0), vera.id);
    const auto queue = vera.Get<NTicketsRes>("/api/qel/admin/queue?status=3&cat=3&sort=0");
    EXPECT_EQ(queue.topics.size(), 1u);
    EXPECT_EQ(queue.counts[3], 1);
}

TEST_F(Support, WhomAComplaintIsAboutDoesNotAnswerItUnlessHeIsTheOwner) {
    const auto ticket = Open(anna, {.category = 3, .title = "Модератор грубит", .target = "Вера Орлов"}).id;
    // 1 and 6 are the two ends of the ranks that are refused, 7 is the owner. Notes are tried as
    // well as answers, since a note would also be a word in her own case.
    for (const int32_t rank : {1, 6, 7}) {
        SignIn(server, vera, rank);
        for (const bool note : {false, true})
            EXPECT_EQ(Say(vera, ticket, "Неправда", note),
                      rank < 7 ? "Жалобу на вас разберёт другой администратор" : "")
                << rank;
    }
}

TEST_F(Support, OfTwoWhoTakeATicketAtOnceOneHasIt) {
    const auto ticket = Open(anna, {.category = 4, .title = "Не пришла покупка"}).id;
    SignIn(server, boris, 2);
    SignIn(server, vera, 2);
    std::string first, second;
    // Each thread writes only its own string and uses its own phone; both strings are read after
    // join, when the other thread has ended.
    std::thread other([&] { first = Act(boris, ticket, {.assignMe = true}); });
    second = Act(vera, ticket, {.assignMe = true});
    other.join();
    // Two bools are added, so 1 means that exactly one of the calls went through.
    EXPECT_EQ(first.empty() + second.empty(), 1);
    // The winner's error is empty, so the sum is the loser's message alone, and it must name the
    // winner: if first is empty, Boris has the ticket.
    EXPECT_EQ(first + second,
              "Обращение уже ведёт " + std::string(first.empty() ? "Борис" : "Вера") + " Орлов");
}

TEST_F(Support, WhatIsSentAgainAfterALostAnswerCountsOnce) {
    const NTopicReq request{.category = 0, .title = "Пропала машина", .text = "Вчера"};
    const auto ticket = Open(anna, request).id;
    // The same request from the same author gives the ticket that already exists; from Boris it is
    // a new one, so the text alone doesn't decide.
    EXPECT_EQ(Open(anna, request).id, ticket);
    EXPECT_NE(Open(boris, request).id, ticket);
    // One operation number for both sends marks the second as a repetition. It is answered with
    // success too, but the ticket holds two messages: the question and a single reply.
    const auto op = FakePhone::NewOp();
    for (int i = 0; i < 2; i++)
        EXPECT_TRUE(boris.Pay<NTicketsRes>(Of(ticket) + "/reply", NReplyReq{"И у меня"}, 0, op).ok);
    EXPECT_EQ(See(anna, ticket).topic->messages.size(), 2u);
}

TEST_F(Support, AnIdeaInTheGameStaysOpenToAll) {
    const auto idea = Open(anna, {.category = 2, .title = "Гонки ночью"}).id;
    SignIn(server, vera, 2);
    const auto path = "/api/qel/admin/ticket/" + std::to_string(idea) + "/implemented";
    // Rank 2 is too low, rank 3 is enough, and the second try at rank 3 fails because the idea is
    // marked already.
    EXPECT_FALSE(vera.Post(path).ok);
    SignIn(server, vera, 3);
    EXPECT_TRUE(vera.Post(path).ok);
    EXPECT_FALSE(vera.Post(path).ok);
    // Its status is 2 by now, which closes a complaint to further answers; an idea marked like
    // this still takes them.
    EXPECT_EQ(Say(boris, idea, "Спасибо!"), "");
    const auto seen = *See(boris, idea).topic;
    EXPECT_TRUE(seen.implemented && seen.status == 2 && seen.resolution == "Реализовано в игре");
}

TEST_F(Support, AnAnswerTakesATicketOutOfTheQueueUntilItsAuthorWritesAgain) {
    SignIn(server, vera, 2);
    const auto ticket = Open(anna, {.category = 1, .title = "Где сервис?"}).id;
    // A note doesn't count as an answer, since the author can't see it; the ticket goes on
    // waiting.
    EXPECT_EQ(Say(vera, ticket, "Новичок", true), "");
    EXPECT_EQ(See(anna, ticket).topic->status, Tickets::Waiting) << "she has heard nothing yet";
    EXPECT_EQ(Say(vera, ticket, "На карте"), "");
    EXPECT_EQ(See(anna, ticket).topic->status, Tickets::InWork);

    // Asked afresh through the author's phone at each check, because each message in between may
    // have moved the status.
    const auto status = [&] { return See(anna, ticket).topic->status; };
    EXPECT_EQ(Say(boris, ticket, "За мостом"), "");
    EXPECT_EQ(status(), Tickets::InWork) << "it is not his";
    EXPECT_EQ(Say(anna, ticket, "Там ничего нет"), "");
    EXPECT_EQ(status(), Tickets::Waiting);
    EXPECT_EQ(Say(vera, ticket, "Обновите карту"), "");
    EXPECT_EQ(status(), Tickets::InWork);
    // The status stood at InWork and nothing but the column waits is changed, so after the restart
    // the stored value must decide.
    server.Restart(0, [&] { server.Data().Run("UPDATE tickets SET waits = 1"); });  // stored before
    EXPECT_EQ(status(), Tickets::Waiting);

    // Who may not write in chats does not do it here either.
    server.Data().Run("UPDATE accounts SET muteUntil = 1 << 40");
    // The update mutes all accounts, Anna's too. Boris is held back in a ticket that isn't his,
    // while she may still write in her own.
    EXPECT_TRUE(Say(boris, ticket, "Сам ищи").starts_with("Чат ограничен"));
    EXPECT_EQ(Say(anna, ticket, "Нашла"), "") << "her own";
}

TEST_F(Support, ListsGoOnAndNameWhoHasNoAccount) {
    SignIn(server, vera, 2);
    // 350 tickets lie above the 300 that a list gives by itself and below the 600 asked for with
    // take. Their player is 0, which belongs to no account, so the queue has to show a name of its
    // own for the author.
    server.Data().Run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 350) INSERT INTO "
        "tickets(player, created, updated, waits, category, isPublic, title) SELECT 0, i, i, i, 0, 1, "
        "'Не вхожу' FROM n");
    EXPECT_EQ(Ids(anna, Forum).size(), 300u);
    EXPECT_EQ(Ids(anna, std::string(Forum) + "&take=600").size(), 350u);
    const auto queue = vera.Get<NTicketsRes>("/api/qel/admin/queue?status=0&cat=-1&sort=0&take=600").topics;
    ASSERT_EQ(queue.size(), 350u);
    EXPECT_EQ(queue[0].authorNick, "Без входа");
}

TEST_F(Support, RefusesWhatIsNoTicket) {
    const std::string text(3000, 'x');
    const struct {
        NTopicReq request;
        const char* why;
    } wrong[] = {
        {{.category = 7, .title = "Т", .text = "П"}, "Выберите раздел"},
        {{.category = 1, .title = "  ", .text = "П"}, "Напишите тему"},
        {{.category = 1, .title = "Т"}, "Опишите подробности"},
        {{.category = 1, .title = "Т", .text = text}, "Слишком длинно: не больше 2000 знаков"},
        {{.category = 3, .title = "Т", .text = "П", .target = "Никто"},
         "Игрок «Никто» не найден — проверьте ник, ID или номер"},
    };
    // Posted directly and not through Open, which would fill in the empty text and spoil the third
    // row.
    for (auto& [request, why] : wrong)
        EXPECT_EQ(anna.Post<NTicketsRes>("/api/qel/topics", request).error, why);
    const auto mine = Open(anna, {.category = 5, .title = "Забыла пароль"}).id;
    // To Boris a private ticket doesn't exist: he gets the same words as for a number that was
    // never given, not a refusal that would tell him of it.
    EXPECT_EQ(Say(boris, mine, "Я знаю"), "Обращение не найдено");
    EXPECT_EQ(Say(anna, mine, "Для вас", true), "Заметки пишет только персонал");
    EXPECT_EQ(Say(anna, mine, text), "Слишком длинно: не больше 2000 знаков");
}

TEST_F(Support, TheStaffSeesHowManyPlayersThereAre) {
    SignIn(server, vera, 1);
    Server::GiveOrder(server.Folder(), {"ban", std::to_string(boris.id), "60", "Спам"});
    server.Data().Run("UPDATE accounts SET muteUntil = 4000000000 WHERE id = ?", anna.id);
    // A fourth player who signs up and deletes himself at once. His phone is made right after
    // Vera's, hence vera.id + 1 in the table below.
    FakePhone(server, "Глеб").Post("/api/me/delete");
    auto list = [&](const std::string& filter, const std::string& q = "") {
        // The search holds Cyrillic letters and a space, which must be escaped to stand in an
        // address.
        return vera.Get<NStaffListRes>("/api/qel/admin/players?filter=" + filter +
                                       "&skip=0&q=" + Engine::Http::Escape(q));
    };
    const auto all = list("all");
    // Three accounts remain, none of them online, with one banned, one muted and one on the staff.
    // The deleted one is counted apart and is not part of total.
    EXPECT_EQ((std::vector{all.total, all.online, all.offline, all.banned, all.muted, all.staff, all.fresh,
                           all.deleted, all.found}),
              (std::vector{3, 0, 3, 1, 1, 1, 3, 1, 3}));
    const struct {
        const char *filter, *search;
        std::vector<int64_t> found;
    } looks[] = {
        {"banned", "", {boris.id}},
        {"muted", "", {anna.id}},
        {"staff", "", {vera.id}},
        {"online", "", {}},
        {"all", "бори", {boris.id}},
        {"all", "глеб", {vera.id + 1}},
        {"all", "орлов глеб", {vera.id + 1}},
    };
    for (auto& [filter, search, found] : looks) {
        std::vector<int64_t> ids;
        for (auto& row : list(filter, search).rows) ids.push_back(row.id);
        EXPECT_EQ(ids, found) << filter << " " << search;
    }
    EXPECT_EQ(list("banned").rows.at(0).banReason, "Спам");
}
