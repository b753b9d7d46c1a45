// NotaryApp: the player hands a car to another one under a contract, for money or as a gift. The first tab
// makes the contract, the second shows those that wait for a signature, the third how all others ended.
// Whose the car is meanwhile: Net/Trade/Deals.h.
#pragma once
#include <string>
#include <vector>

#include "Net/Wire/WireMarket.h"
#include "UI/AppBase.h"
#include "UI/Online/Answer.h"
#include "UI/Online/UnderWay.h"

// The contract that is being written. Kept as long as the program runs.
struct NotaryDraft {
    int32_t carId = -1;          // -1 = none chosen yet
    NPlayer to;                  // the receiver; id 0 = none yet
    std::string phone, comment;  // as typed; instead of a phone number it may be a player's id
    int64_t price = 0;           // of a sale; stays when the player tries "gift" in between
    bool gift = false;
};

class NotaryApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Notary; }
    std::string Subtitle() const override { return "Договоры между игроками"; }
    std::vector<std::string> Tabs() const override { return {"Новый договор", "Входящие", "История"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Signature, Ic::Bell, Ic::History}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void OnOpen() override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static const Color Gold, Green, Red;

    static void StartWith(const NPlayer& player);  // opens the app with him as the receiver

    static Answer<NNotaryRes> contracts;

    inline static Game::OfPlayer<NotaryDraft> draft;
    inline static UnderWay certifying;

    // Pages
    static void New(Ui& ui);
    static void Incoming(Ui& ui);
    static void History(Ui& ui);

    // Parts of pages
    static void Sec(const Ui& ui, const std::string& title);
    static void Contract(Ui& ui, const NNotary& d, bool incoming);
    static Ui CarRow(Ui& card, int32_t model, int32_t color);  // with its photo; texts and buttons follow
    static void FindRecipient();
    static void LoadPlayer(int64_t id);
    static std::string Status(int32_t status);
};
