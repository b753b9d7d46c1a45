// BankApp: the player's bank: his account and cards, deposits, loans and credit score, transfers to other
// players, and the history of his money. It decides nothing about money: the rules are in Game (Cash.h,
// Cards.h, Deposits.h, Loans.h), and what they answer goes to Phone::Res.
//
// A page is a static build function, a sheet a static function that opens it; their files are in Apps/Bank/.
// All are drawn with the blocks below:
//
//     Ui card = Widget(ui);
//     Head(card, "Копилка");
//     Row(card, {.lead = IconLead(Ic::Piggy, Sky), .title = "Копилка", .right = Fmt::Rub(Game::S->savings)});
//     auto pills = PillRow(card);
//     Pill(pills, "Пополнить", Ic::Plus, [] { ... });
#pragma once
#include <string>
#include <string_view>

#include "Game/Model.h"
#include "Net/Wire/WireInbox.h"
#include "UI/AppBase.h"

class BankApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Bank; }
    std::string Subtitle() const override { return "Банк, который берёт под крыло"; }
    const ::Theme& Theme() const override { return th(); }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;
    int Badge() const override;
    void Seen() override;

    // Look. A rich player's bank is golden: ask anew at every build.
    static bool Premium();
    static const ::Theme& th();
    static Color Acc() { return U::Hex(Premium() ? "#E2C58A" : "#21A038"); }
    static Color AccHi() { return U::Hex(Premium() ? "#F6E3B4" : "#3FD07F"); }
    static Color OnAcc() { return Premium() ? U::Hex("#1A1408") : Engine::White; }  // what is drawn on Acc
    static constexpr Color W1 = U::Hex("#17191A"), W2 = U::Hex("#222524");  // cards; secondary buttons
    static constexpr Color T2 = U::Hex("#8E9692"), T3 = U::Hex("#5E6662");  // secondary texts; chevrons
    static constexpr Color Plus = U::Hex("#3FD07F"), Minus = U::Hex("#FF6B6B");
    static constexpr Color Sky = U::Hex("#38BDF8"), Amber = Signal::Amber, Violet = U::Hex("#A78BFA");
    static constexpr Color Gold = U::Hex("#E2C58A");

    // Whether the player's amounts are covered. Kept for the next start.
    static bool hide();
    static void SetHide(bool hidden);

    // Pages
    static void HistoryPage(Ui& ui);
    static void TransfersPage(Ui& ui);
    static void SavingsPage(Ui& ui);
    static void LoanOffers(Ui& ui);
    static void ScorePage(Ui& ui);

    // Sheets
    static void CardSheet(const std::shared_ptr<BankCard>& card);
    static void Requisites(const std::shared_ptr<BankCard>& card);
    static void OpenCardSheet();
    static void TxnSheet(const std::shared_ptr<Txn>& txn);
    static void TransferInfo(const NTransfer& transfer, bool incoming);
    static void LoanSheet(const std::shared_ptr<Loan>& loan);
    static void PledgeSheet(int64_t max, std::shared_ptr<Car> car,
                            std::shared_ptr<Prop> prop);  // one of them
    static void Savings();                                // the page of savings, over any app
    static void DepositCash();                            // ask how much, and do it
    static void WithdrawCash();

    // What the sheet that asks for a loan's amount says of it
    static std::function<std::string(int64_t)> DailyPayment(int32_t days, bool micro = false,
                                                            bool pledged = false);

    // An advert that raises the credit score. Afterwards the open app is rebuilt, unless "then" does more.
    static void ScoreAd(Action then = {});

    // Parts of pages
    static void BalanceWidget(Ui& ui);
    static void Spending(Ui& ui);
    static void HistoryRows(Ui& ui, size_t max, bool filtered);
    static void TransfersFeed(Ui& ui, size_t max);

    // What a line of the ledger tells, by the words in its title (see Game/Money/Ledger.h)
    static Ic TxnIcon(const Txn& txn);
    static Color TxnColor(const Txn& txn);
    static std::string Category(const Txn& txn);
    static std::string Explain(const Txn& txn);  // "" when the title says it all

    // Cards: their names and pictures
    static const std::string& CardName(int32_t type);
    static std::string CardSub(const BankCard& card);
    static std::string Last4(const BankCard& card);
    static void MiniCard(ObjectArg parent, const BankCard& card);  // fits the square of a row
    static ObjectRef BigCard(ObjectArg parent, const BankCard& card, float w, float h);

    // Blocks ----------------------------------------------------------------------------------------------

    struct WidgetArgs {
        float pad = 16, spacing = 2;
        MaybeColor aura;  // shines from the top
        std::string_view name = "Widget";
    };
    static Ui Widget(Ui& ui, const WidgetArgs& args);
    static Ui Widget(Ui& ui) { return Widget(ui, WidgetArgs{}); }
    static void Head(Ui& ui, std::string_view title, std::string_view link = "", Action onLink = {});
    static void H2(Ui& ui, std::string_view text);

    using Lead = std::function<void(ObjectArg square)>;  // draws the 44 × 44 at the left of a row
    struct RowArgs {
        Lead lead;
        std::string title, sub, right, rightSub;
        MaybeColor rightColor, subColor;
        Action tap;
        float h = 60;
        bool sep = true;  // a line below
    };
    static ObjectRef Row(Ui& ui, const RowArgs& args);
    static void PlaceLead(ObjectArg row, float size, const Lead& lead);  // in a row laid out by itself
    static Lead IconLead(Ic icon, Color color, bool solid = false);
    static Lead InitialsLead(const std::string& name, int64_t seed);
    static Lead CardLead(const std::shared_ptr<BankCard>& card);

    static ObjectRef ActionRow(Ui& ui);  // for RoundAction
    static void RoundAction(ObjectArg row, Ic icon, std::string_view label, Action action,
                            bool primary = false);
    static ObjectRef PillRow(Ui& ui);  // for Pill
    static void Pill(ObjectArg row, std::string_view text, MaybeIcon icon, Action action, bool primary = true,
                     bool enabled = true);
    static Ref<Engine::Text> Capsule(ObjectArg row, Ic icon, Color color);  // the caller fills the text

    static std::string BigMoney(int64_t amount, int size, bool hidden);  // with small kopecks
    static std::string Covered(int64_t amount);  // "••• ₽" while the player covers his amounts
};
