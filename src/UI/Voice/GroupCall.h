// GroupCall: the one call of a group that the player is in, or is called to.
#pragma once
#include <map>
#include <vector>

#include "Net/Link/Net.h"
#include "Net/Wire/WireCalls.h"
#include "Net/Wire/WireChat.h"
#include "Net/Wire/WireGroups.h"
#include "UI/Voice/CallWindow.h"

// A call here has members instead of one partner, and the server's list of them replaces the local
// one whole. Joining, inviting and resyncing all end in Apply(), which takes over that list and
// redraws the grid.
class GroupCall : public CallWindow {
  public:
    GroupCall();
    // There is no state for dialling: whoever starts a call is Joined at once, with id_ still 0
    // until the server replies.
    enum class St { None, Incoming, Joined };
    St State() const { return state_; }
    bool Live() const override { return state_ != St::None; }
    bool Ringing() const override { return state_ == St::Incoming; }
    bool Talking() const { return state_ == St::Joined && id_; }
    bool Waiting() const;  // alone, and somebody's phone still rings

    void StartOrJoin(int64_t group, const std::string& title, int64_t call);  // call 0: the one that is known
    void HangUp() override;
    void Resync() override;
    void Hear(const NEvt& event);

  private:
    using Reply = Net::Reply<NGCallRes>;
    void Enter(int64_t group, const std::string& title, int64_t call);
    void Entered(const Reply& reply, int64_t group, bool joining);
    void Apply(const NGCallRes& reply);
    void Rung(const NEvt& event);
    void Answer();
    void Decline();
    void Invite();
    void Offer(const NGroupView& group);
    void CallIn(const std::vector<int64_t>& players, const std::string& note);
    void Note(const std::string& text);
    size_t Joined() const;
    bool Alone() const { return Joined() < 2; }
    // Unlike in a call between two, id 0 matches nothing here, so a dial without an id ignores
    // events about other calls.
    bool Same(int64_t id) const { return id && id == id_; }

    std::string Status() const override;
    std::string PillText() const override;
    std::string Hint() const override;
    bool OthersSpeak() const override;
    void Ended() override;
    void MuteChanged() override { BuildGrid(); }
    void TickMore() override;

    // GroupScreen.cpp
    void Build(ObjectArg card) override;
    void BuildInvitation(ObjectArg card);
    void BuildGrid();
    void Tile(ObjectArg grid, const NGCallMember& member, const struct GridLook& look, Engine::Box place);
    void ShowSpeakers();
    void OpenChat();

    St state_ = St::None;
    int64_t id_ = 0, group_ = 0;
    std::string title_, caller_;
    // Also holds those who are called but have not joined; Joined() counts the others.
    std::vector<NGCallMember> members_;
    bool answering_ = false;
    std::string note_;
    // Measured by Clock::Real(), not by the server's time as since_ is.
    float noteUntil_ = 0;
    ObjectRef grid_;
    // Emptied in Ended() together with members_.
    std::map<int64_t, Ref<Engine::Image>> rings_;  // around those who have joined, by player
};
