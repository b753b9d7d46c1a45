// Answer: what the server last told of something, for the pages that show it. It asks, says that it waits,
// looks again now and then, and forgets everything when another player plays on this phone.
//
//     Answer<NTransfersRes> transfers{"/api/transfers", {.every = 8}};
//
//     void TransfersPage(Ui& ui) {
//         const auto reply = transfers.Await(ui);
//         if (!reply) return;  // offline, loading or refused: the page says so already
//         for (auto& transfer : reply->transfers) Row(ui, transfer);
//     }
//
// The page, or the sheet, is built anew when there is something new to see. Pages of one thing out of many
// name its route; each is remembered, so that the way back shows it at once:
//
//     Answer<NClubsRes> clubs;
//     const auto club = clubs.Await(ui, "/api/clubs/" + id);
//
// Who has changed something on the server says so:
//
//     transfers.Expire();     // it is asked for again: at once while a page shows it, else when one does
//     transfers.Take(reply);  // the reply to the change tells all itself
//     transfers.Forget();     // nothing of it is true any more: pages wait for the next answer
//
// After the last two, answers to what was asked before come too late and change nothing.
//
// An Answer lives as long as the program: a global, or a static member. One that several files share is
// `extern` in the header: only the file that defines it compiles how its reply is read.
//
// Keep the pointer in callbacks and sheets, not parts of what it points to. What people have written goes
// through Strings::Literal where it is shown. Long lists are shown in pieces: Widgets::PageSize and
// MoreButton.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "Game/OfPlayer.h"
#include "Net/Link/Net.h"
#include "UI/Ui.h"

struct AnswerOptions {
    double every = 15;              // seconds until a page that shows it looks again
    const int32_t* news = nullptr;  // or as soon as this number changes: Net::DialogVersion and the like
    const char* refused = "Не удалось загрузить";  // above the server's reason
    void (*refusal)(Ui&,
                    const std::string& why) = nullptr;  // a page of its own in place of the card with both
    bool bridge = false;  // a list with filters: the last answer stays until the new one is there
    const char* waiting = "Загрузка…";  // in the place of the first answer
    bool retry = false;                 // a refusal brings the button «Повторить»
};

// The half that does not care what was asked for
class AnswerBase {
  public:
    explicit AnswerBase(std::string route = "", AnswerOptions options = {})
        : route_(std::move(route)), options_(options) {}
    AnswerBase(const AnswerBase&) = delete;
    AnswerBase& operator=(const AnswerBase&) = delete;

    void Look() { Look(route_); }  // asks when the last answer is old, also without a page
    void Expire();
    void Forget();

  protected:
    using ReplyPtr = std::shared_ptr<NRes>;
    struct Known {
        ReplyPtr reply;       // the last one that told something; a refusal only when there is nothing better
        int32_t version = 0;  // grows with what is worth a new screen
        double askedAt = -99;             // Clock::Now
        bool anew = false;                // the next question must not join one that is under way
        int32_t asked = 0, answered = 0;  // number of the last question, and of the one that `reply` answers
        int32_t heard = 0;                // *options_.news when it was asked
    };

    ReplyPtr AwaitAny(Ui& ui, const std::string& route, const char* waiting);
    void TakeAny(const std::string& route, const ReplyPtr& reply);
    Known& Of(const std::string& route);
    const std::string& Route() const { return route_; }
    ReplyPtr LastAny();  // what pages show now
    ReplyPtr LastAny(const std::string& route);
    virtual void Arrived(const ReplyPtr&) {}
    virtual bool LooksAlike(const NRes&, const NRes&) { return false; }
    virtual void Send(const std::string& path, std::function<void(ReplyPtr)> done) = 0;

  private:
    struct Page {  // that shows it, as it was built last
        Ui ui;
        std::string route;
        int32_t shown;  // Known::version
        bool waits;     // for the first answer
        size_t above;   // how many widgets stood there already
    };
    bool TakeOver(ReplyPtr& known, const ReplyPtr& reply);
    void Look(const std::string& route);
    void Ask(const std::string& route);
    void Follow(const Page& page);
    void Refused(Ui& ui, const std::string& why);

    std::string route_;
    AnswerOptions options_;
    Game::OfPlayer<std::map<std::string, Known>> known_;  // by route
    Game::OfPlayer<std::string> shown_;                   // the route whose answer was shown last
};

template <class T>
class Answer : public AnswerBase {
  public:
    using AnswerBase::AnswerBase;

    Net::Reply<T> Await(Ui& ui) { return Await(ui, Route()); }
    // `waiting`: for pages with words of their own
    Net::Reply<T> Await(Ui& ui, const std::string& route, const char* waiting = nullptr) {
        return Typed(AwaitAny(ui, route, waiting));
    }
    Net::Reply<T> Last() { return Typed(LastAny()); }  // what pages show now; none until it has come
    Net::Reply<T> Last(const std::string& route) { return Typed(LastAny(route)); }
    std::function<void(const T&)>
        arrived;  // called with every answer that is no refusal, before pages show it
    // What is seen of it, as a text: pages are built anew when that changes. Without it, every difference
    // counts.
    std::function<std::string(const T&)> looks;

    void Take(const Net::Reply<T>& reply) { TakeAny(Route(), reply); }
    void Take(const std::string& route, const Net::Reply<T>& reply) { TakeAny(route, reply); }

  private:
    static Net::Reply<T> Typed(const ReplyPtr& reply) {
        return reply && reply->ok ? std::static_pointer_cast<T>(reply) : nullptr;
    }
    void Arrived(const ReplyPtr& reply) override {
        if (arrived && reply->ok) arrived(static_cast<const T&>(*reply));
    }
    bool LooksAlike(const NRes& one, const NRes& other) override {
        return looks && looks(static_cast<const T&>(one)) == looks(static_cast<const T&>(other));
    }
    void Send(const std::string& path, std::function<void(ReplyPtr)> done) override {
        Net::Get<T>(path, std::move(done));
    }
};
