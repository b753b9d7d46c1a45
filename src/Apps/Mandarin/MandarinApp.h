// MandarinApp: the seasonal pass. Tasks bring points, points bring levels, each level has a reward for
// everybody and a golden one for VIP players. Once a day the player gives somebody a present that the game
// pays for.
//
// The server owns all of it; what it told last is `pass`. Rewards arrive through the inbox.
#pragma once
#include "Net/Wire/WirePass.h"
#include "UI/AppBase.h"
#include "UI/Online/Answer.h"
#include "UI/Online/ServerAction.h"

class MandarinApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Mandarin; }
    std::string Subtitle() const override { return "Новогодний пропуск"; }
    std::vector<std::string> Tabs() const override { return {"Пропуск", "Задания", "Подарки"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Trophy, Ic::Check, Ic::Gift}; }
    const ::Theme& Theme() const override { return th; }
    void Build(Ui& ui) override;
    bool FromServer() const override { return true; }
    void OnOpen() override;
    int Badge() const override;  // rewards that wait
    void Backdrop(ObjectRef bg) override;

    static void Install();

    static const ::Theme th;

    // Pages, and the file of each. What is built while the player already looks keeps the answer that it is
    // of.
    using BpPtr = std::shared_ptr<const NBpRes>;
    static void NotReady(Ui& ui, const std::string& why);
    static void Pass(Ui& ui, const BpPtr& bp);                   // PassPage.cpp
    static void Levels(Ui& ui, const BpPtr& bp);                 // Levels.cpp, below it
    static void ClaimButton(const Ui& panel, const NBpRes& bp);  // while rewards wait
    static void Tasks(Ui& ui, const NBpRes& bp);                 // TasksPage.cpp
    static void Gifts(Ui& ui, const NBpRes& bp);                 // GiftsPage.cpp

    // What the player does
    static void Claim(int32_t level, bool vip);  // level 0: all that can be claimed
    static void SendGift();
    static ServerAction<NBpRes> busy;  // with either of them

    // What follows from the server's answer
    static int64_t Now();  // the server's time, Unix seconds
    static bool VipOn(const NBpRes& bp);
    static int32_t Claimable(const NBpRes& bp);
    enum class State { Locked, VipClosed, Ready, Claimed };
    static State StateOf(const NBpRes& bp, int32_t level, bool vip);
    static bool IsCar(const NBpRew& reward);

    // What he looks at: the levels that are listed, and whom he writes to
    struct Choice {
        int32_t from = 0, to = 0;  // 0: not placed yet
        std::string nick;
    };
    static Game::OfPlayer<Choice> choice;
    static void AroundMe(const NBpRes& bp);  // lists the levels around his progress
};
