/*
 * Creates the record of a new player and puts it in the place of S. Register fills in the
 * identity, the starting money and a first bank card, then starts the tutorial and the plates, and
 * saves only when all this is done.
 */
#include "Game/Player/Registration.h"

#include "Game/Fmt.h"
#include "Game/Hooks.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Player/FirstSteps.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"

namespace Game {
namespace {

// The welcome notice in Register spells out 40 000 as text, so the two must be changed together.
constexpr int64_t StartAccount = 40000, StartCash = 15000;

std::string BirthDate() {
    // Days stop at 28, so that the date exists in every month, February included.
    const auto day = Fmt::Digits(R.Range(1, 28), 2), month = Fmt::Digits(R.Range(1, 13), 2);
    return day + "." + month + "." + std::to_string(R.Range(1988, 2005));
}

// "07 45 123456": it begins with the region's plate code.
std::string LicenseNumber() {
    auto code = Reg().codes.empty() ? "" : Reg().codes.front();
    // Brings the code to exactly two characters together with the next line: "7" becomes "07", an
    // empty one "00", and "177" is cut to "17".
    if (code.size() < 2) code.insert(0, 2 - code.size(), '0');
    return code.substr(0, 2) + " " + std::to_string(R.Range(10, 99)) + " " +
           std::to_string(R.Range(100000, 999999));
}

}  // namespace

std::string CardNumber() {
    std::string number = "2202";
    // Starting at 1000 gives each group four digits without padding.
    for (int group = 0; group < 3; group++) number += " " + std::to_string(R.Range(1000, 9999));
    return number;
}

void Register(const std::string& last, const std::string& first, const std::string& middle, int32_t avatar,
              int32_t region, const std::string& signature) {
    const double now = Now();
    // The old record is destroyed here. The string arguments are references and are read
    // afterwards, so they must not point into that record.
    S = std::make_unique<GameState>();
    Ideas::ForgetMarks();
    recordNumber++;
    S->registered = true;
    S->lastName = last;
    S->firstName = first;
    S->middleName = middle;
    S->avatar = avatar;
    S->region = region;
    S->signature = signature;
    S->startTime = S->lastTick = S->licenseIssued = now;
    S->lastDay = 1;
    S->account = StartAccount;
    S->cash = StartCash;
    S->birth = BirthDate();
    S->licenseNo = LicenseNumber();

    auto card = std::make_shared<BankCard>();
    card->number = CardNumber();
    card->opened = now;
    S->cards.push_back(card);
    AddTxn("Приветственный бонус Zorozozo", StartAccount, false);  // the account holds it already

    Hooks::BeginTutorial();
    S->nextLot = now + 60;
    RefreshBlack(now);
    // The first tick fills the logistics contracts: their renewal time is long past.
    Notify(AppId::Bank, "Zorozozo", "Добро пожаловать! На счёт зачислено 40 000 ₽");
    SaveNow();
    MarkChanged();
}

}  // namespace Game
