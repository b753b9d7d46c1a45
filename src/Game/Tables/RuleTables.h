// The fixed tables and numbers that the rules of Game work with. As in Data.h, a table is a function, and
// saves refer to its rows by index: never reorder or remove one, add new ones at the end.
#pragma once
#include <cstdint>
#include <string>
#include <unordered_set>
#include <vector>

#include "Core/AppId.h"
#include "Core/Ic.h"
#include "Engine/Types.h"

// An extra that can be fitted to a car.
struct CarMod {
    std::string name, desc;
    Ic icon = Ic::Plus;
    int64_t fix = 0;  // price: a fixed part
    float pct = 0;    // and a share of the model's price
    float k = 0;      // what it adds to the car's value, against its price
};

// A gold-edition car; its model is the row of Data::Cars named `model` + " Gold Edition".
struct GoldCar {
    std::string sku, model, tag;
    int32_t year = 0;
};

// Opens a branch of tuning.
struct TuneTool {
    std::string name, desc;
    int64_t price = 0;
    int32_t garageReq = 0;  // garage level it asks for
    Ic icon = Ic::Plus;
};

struct CrimeTool {
    std::string name, desc;
    int64_t price = 0;
    Ic icon = Ic::Plus;
};

struct Crime {
    std::string name, desc;
    Ic icon = Ic::Plus;
    std::vector<int32_t> need, bonus;  // rows of Game::CrimeTools: all required; each lowers the risk
    float chance = 0;                  // of being caught
    float heat = 0;                    // police attention it adds
    int64_t min = 0, max = 0;          // loot
    int32_t level = 0;                 // player level it asks for
    int32_t seconds = 0;
    int32_t kind = 0;  // 0 money, 1 a stolen car, 2 a stolen premium car

    Crime(std::string name, std::string desc, Ic icon, int32_t level, int32_t seconds, int64_t min,
          int64_t max, float chance, float heat, int32_t kind, std::vector<int32_t> need,
          std::vector<int32_t> bonus);
};

namespace Game {

using Texts = std::vector<std::string>;
using Numbers = std::vector<float>;

// Cars
const std::vector<CarMod>& Mods();  // the bits of Car::mods
const std::vector<GoldCar>& GoldCars();
const Texts& PtsNames();  // by Car::pts
struct Grade {
    std::string name, note;
    float price = 0;  // a litre
    float fareK = 0;  // of trip fares
    Engine::Color color;
};
const std::vector<Grade>& Grades();  // fuel, by Car::fuelGrade

// Tuning: six branches, the same index in all five tables
const Texts& TuneNames();
const Texts& TuneDesc();
const std::vector<Ic>& TuneIcons();
const Numbers& TuneK();  // of the price
const std::vector<TuneTool>& TuneTools();
const Numbers& BodyWeight();  // kilograms, by the first five values of CarModel::body

// Bank
struct DepositProduct {
    std::string name, desc;
    int32_t days = 0;
    int32_t minLevel = 0;
    float rate = 0;  // a game day
    int64_t min = 0, max = 0;
    bool payout = false;  // interest goes to the account every day, else it is added to the deposit
};
const std::vector<DepositProduct>& DepositProducts();
const std::vector<int32_t>& MortDowns();  // mortgage down payments, percent
const std::vector<int32_t>& MortTerms();  // mortgage terms, game days

// Crime
const std::vector<CrimeTool>& CrimeTools();
const std::vector<Crime>& Crimes();

// Company forms: four, the same index in all seven tables
const Texts& BizForms();
const Texts& BizFormsFull();
const Texts& BizUnlocks();
const Numbers& BizTaxRate();  // of income
const std::vector<int32_t>& BizLevel();
const std::vector<int64_t>& BizFee();    // of registering
const std::vector<int64_t>& BizDaily();  // contributions

// Company: advertising (three tiers, the same index), rivals, tenders and contracts of the state
const Texts& AdNames();
const Numbers& adPower();
const std::vector<int64_t>& adCost();
const Texts& RivalNames();
const Numbers& TenderCuts();  // price cuts a bidder may offer
const Texts& BuildNames();
const Texts& SupplyNames();  // by vehicle kind

// Sea containers
const Texts& BoxOrigins();
const Texts& BoxPorts();  // by origin
const Texts& Ships();

// Sports bets
const Texts& Sports();
const Texts& Leagues();  // by sport
const Texts& Markets();
const std::vector<Texts>& Teams();  // by sport

// Taxi
const Texts& TaxiTariffs();
const Numbers& taxiPerKm();  // by tariff
const Texts& TaxoClasses();  // of the ride-hailing line
const Texts& TaxiClasses();  // of a taxi licence
const Texts& StopKinds();    // by TaxiStop::kind
const Texts& ZoneNames();
const Texts& DriverQuestions();

// Lines of generated buyers; "{0}" is the offered price
const Texts& TrollHello();
const Texts& TrollTalk();
const Texts& Questions();

// Plate draws: the chance of each of the five tiers in percent, and the least a tier's plate scores
const Numbers& OddsBase();
const Numbers& OddsVip();
const std::vector<int32_t>& TierMin();

const std::vector<AppId>& NotifyDefault();  // apps whose notes are on by default

// Notes that come though their app's are off by default, by how their titles begin: a car, a lot or a stake
// was won or lost, the club has paid, or the customs or the tax office want money.
struct LoudNote {
    std::string_view begins;
    bool decide = false;    // the player has to decide something: it always comes
    std::string_view says;  // only when the text holds this
};
const std::vector<LoudNote>& LoudNotes();
const std::unordered_set<std::string>& PastTimes();  // save fields that hold a point in time gone by

// Experience and levels
inline constexpr int32_t PassiveXpPerHour = 300;
inline constexpr int32_t LoanLevel = 10;
inline constexpr int32_t SendLevel = 15;
inline constexpr int32_t ProvenHours = 3;  // in the game, until the server believes either level

// Plates
inline constexpr int32_t PlateReserveMax = 100;
inline constexpr int32_t PlateBindHours = 24;
inline constexpr int64_t FeeRegister = 2850;
inline constexpr int64_t FeeRoll = 5000;
inline constexpr int64_t FeeSwap = 850;
inline constexpr int64_t PlateSpinCost = 10000;
inline constexpr int32_t Yellow = 12;  // the car colour that taxis need

// Insurance, in days
inline constexpr double PolicyDays = 30;
inline constexpr int32_t PolicyMaxDays = 360;

// Real estate
inline constexpr float PropMult = 5;
inline constexpr int32_t MaxFlats = 5;
inline constexpr int32_t MaxHouses = 3;

// Transport and company
inline constexpr double TransK = 5.0 / 63;
inline constexpr int32_t PerLine = 3;      // vehicles on one route or shift
inline constexpr int32_t TaxoBoost = 10;   // multiplies the fares of the player as a driver
inline constexpr double ZonePeriod = 180;  // seconds that a set of city zones lives
inline constexpr int64_t SroPrice = 5000000;
inline constexpr int64_t BrigadePrice = 2000000;
inline constexpr int32_t BrigadeMax = 10;

// Life
inline constexpr double CityEvery = 604800;   // seconds between moves of the home city
inline constexpr double CrimeCooldown = 300;  // seconds of rest after a crime
inline constexpr int32_t RecordAds = 5;
inline constexpr int32_t ScoreAdPts = 25;
inline constexpr int64_t RateReward = 150000;

// Bank and bankruptcy
inline constexpr int64_t DepositCap = 10000000;
inline constexpr int64_t SentAwayLimit = 100000;
inline constexpr int64_t BankruptMinDebt = 300000;
inline constexpr double BankruptBanDays = 288;
inline constexpr double BankruptAgainDays = 2016;
inline constexpr double FreshDebtDays = 288;

// Tuning, and what the state pays for a car, as a share of its value
inline constexpr int32_t TuneMax = 5;  // levels of a branch
inline constexpr float BuyoutShare = 0.75f;
inline constexpr float VipBuyoutShare = 0.85f;
inline constexpr float DealerBuyoutShare = 0.5f;
inline constexpr float CostBuyoutCap = 0.9f;

}  // namespace Game
