// GameState: everything that a player owns and has done. There is one, Game::S; it is what the save file
// holds. Field names and order are the save format: new fields go to the end, with the default that suits
// older saves. What a new feature saves is a record of its own: Save/FeatureRecords.h tells how.
#pragma once
#include "Game/Records.h"

struct MoveOnly {
    MoveOnly() = default;
    MoveOnly(MoveOnly&&) = default;
    MoveOnly& operator=(MoveOnly&&) = default;
};

struct GameState : MoveOnly {  // it holds shared records: a plain copy would share them too
    int32_t version = 4;       // Layout version of the record; the repair migrates versions 1 to 3 up to 4
    // The player finished onboarding (Game::Register). The tick and most screens need it
    bool registered = false;
    std::string lastName, firstName, middleName;
    // Birth date, day and month with two digits and a four-digit year separated by points, drawn at
    // registration
    std::string birth;
    std::string licenseNo;
    std::string signature;  // The player's signature as drawn at onboarding
    int32_t avatar = 0;
    int32_t region = 0;  // Home region
    double licenseIssued = 0;
    double startTime = 0;  // Start of game day 1 (registration time; moved only by the time repair)
    double lastTick = 0;   // Server time of the last completed tick
    int32_t lastDay = 0;   // Last game day whose daily processing ran
    int64_t account = 0;
    int64_t cash = 0;
    int64_t savings = 0;  // Savings account ("копилка"); earns daily interest
    int32_t level = 1;    // Player level, 1 … 300
    int64_t xp = 0;       // Total experience
    // Hour number (server seconds ÷ 3600) of the current passive-experience window
    int64_t passiveXpHour = 0;
    int32_t passiveXp = 0;  // Passive experience granted in that hour (at most 300 an hour)
    int64_t vipCache = 0;   // Last known end of VIP status, Unix seconds, for use while offline
    bool mig135 = false;
    bool gift135 = false;  // The one-time gift 135 was handed out (by the accounts and server sync code)
    int32_t feeDay = 0;    // Unused; saves hold it
    int32_t taxDay = 0;    // Game day on which the transport tax was last charged
    bool taxiLic164 = false;
    std::string licCats;    // Driving licence categories earned at the driving school
    std::string schoolCat;  // Category of the driving-school course under way
    double schoolEnd = 0;   // End of the driving-school course under way
    double examRetryAt = 0;
    int64_t cardP2P = 0;  // Credit-card money sent on to other players, tracked for the card's rules
    bool mort151 = false;
    int64_t linePend = 0;               // Line income earned but not yet booked
    double linePendAt = 0;              // Since when that income is pending
    std::vector<int64_t> inboxPending;  // Ids of server inbox items being applied
    bool accountant = true;             // The accountant service pays dues automatically
    int64_t accPaid = 0;                // Total paid by the accountant
    int32_t accOps = 0;                 // Number of the accountant's payments
    std::vector<std::string> accLog;
    int64_t safe = 0;       // Money in the home safe
    int64_t safeDirty = 0;  // Part of the safe's money that is dirty (crime proceeds)
    bool autoTrips = true;  // Logistics trips are dispatched automatically
    int32_t score = 550;    // Credit score, kept within 1 … 999 by the rules
    bool arrested = false;  // The bank accounts are under arrest (bailiffs); payments then come from cash
    List<BankCard> cards;   // Bank cards; registration adds the first debit card
    List<Loan> loans;
    // Ledger of money movements, newest first; the bank app classifies them by words in their titles
    List<Txn> txns;
    int32_t garage = 0;          // Garage level (index into the garage levels)
    std::vector<int32_t> tools;  // Workshop tools owned (indexes into the tool table)
    std::vector<int32_t> tuneTools;
    bool rateRewarded = false;
    double rateAt = 0;        // When the player went to rate the game, 0 when not pending
    bool rateSynced = false;  // The server knows of the reward
    List<Car> cars;
    List<InvStack> inv;      // Inventory stacks
    List<Plate> plates;      // Plates kept in reserve, not on a car
    List<Lot> lots;          // Lots of the game's car auction
    double nextLot = 0;      // When the next auction lot is generated (registration sets now + 60)
    List<PlateOffer> black;  // Plates offered on the black market
    double blackRefresh = 0;
    List<Fine> fines;        // Unpaid traffic fines
    List<Note> notes;        // Notes, newest first, at most 40
    List<SaleOffer> offers;  // Buyers' offers for cars on sale
    int32_t job = -1;        // Odd job under way (index into Data::Jobs), −1 for none
    double jobEnd = 0;       // When the odd job ends
    double jobStart = 0;     // When it began
    // Totals earned, cars bought, cars sold, profit, odd jobs done
    int64_t statEarned = 0, statBought = 0, statSold = 0, statProfit = 0, statJobs = 0;
    int32_t recordAds = 0;  // Adverts watched towards clearing the record (every fifth clears it)
    float heat = 0;         // Police attention ("розыск") in percent, 0 … 100
    double jailUntil = 0;
    double jailFrom = 0;
    double crimeUntil = 0;
    double chaseAt = 0;       // Time a police chase starts
    double crimeCdUntil = 0;  // End of the lie-low period after a crime
    std::string jailWhy;
    int32_t jailCount = 0;
    int32_t crime = -1;  // Crime under way (index into the crime table), −1 for none
    // Counts of crimes, arrests, escapes and stolen cars
    int32_t statCrimes = 0, statCaught = 0, statEscapes = 0, statStolen = 0;
    int64_t statCrimeLoot = 0;
    std::vector<int32_t> crimeTools;
    std::string crimeLog;                     // Criminal record, one line per entry, newest first
    int32_t location = -1;                    // Region the player is in when away from home, −1 at home
    int32_t travelFrom = 0, travelTo = 0;     // Regions of the journey under way
    int32_t travelCar = -1;                   // Id of the car used for the journey, −1 for none
    int32_t travelMode = 0;                   // Means of travel chosen
    double travelStart = 0, travelUntil = 0;  // Start and arrival of the journey
    int64_t statKm = 0;
    int32_t statTrips = 0;            // Journeys made
    std::vector<int64_t> wealthHist;  // Net worth samples, one every 30 s, at most 240
    int32_t bizForm = 0;  // Legal form, index into the forms "Физлицо", "Самозанятый", "ИП", "ООО" (0 … 3)
    std::string bizName;
    std::string bizInn;   // Taxpayer number of the company
    std::string bizOgrn;  // State registration number of the company
    std::string bizLog;
    double bizSince = 0;
    double bizNextEvent = 0, bizNextTick = 0;  // Schedule of the company's random events and periodic step
    int32_t bizManager = -1;                   // Hired manager, −1 for none
    int32_t tutor = 99;       // Tutorial step; 1 … 98 means the tutorial runs, 99 means off or finished
    std::string tutorMarks;   // Marks of tutorial steps already seen
    List<GovJob> govJobs;     // State contracts offered or taken
    double govNext = 0;       // When new state contracts are offered
    int32_t govBrigades = 0;  // Work brigades hired
    bool govSro = false;      // Membership of the builders' association bought
    std::vector<std::string> tenderHist;
    int64_t bizTax = 0;                                     // Business tax paid
    int64_t bizArrears = 0;                                 // Business tax owed
    int64_t bizRevRent = 0, bizRevTaxi = 0, bizRevLog = 0;  // Company revenue from rent, taxi and logistics
    int64_t bizCapital = 0;                                 // Authorised capital of the company
    int64_t bizCosts = 0;
    List<RegionBiz> bizRegions;  // The company's presence per region
    List<CargoBox> boxes;        // Container lots of the containers app
    double boxesNext = 0;        // Unused; saves hold it
    List<Match> matches;
    List<Bet> bets;
    double matchesNext = 0;
    int64_t betWon = 0, betLost = 0;  // Totals won and lost on bets
    List<UpgRec> upg;                 // History of the chance-wheel upgrades
    int64_t upgWon = 0, upgLost = 0;  // Totals won and lost on the chance wheel
    // Time of the last move of home city; another move is possible 604 800 s (7 days) later
    double cityAt = 0;
    double bankruptUntil = 0;  // End of the bankruptcy restrictions
    double bankruptAt = 0;     // Time of the last bankruptcy
    int32_t bankruptCount = 0;
    int64_t fsspWithheld = 0;  // Total withheld from income by the bailiffs
    int64_t dirtyCash = 0;     // Dirty cash in hand (crime proceeds not yet laundered)
    int64_t frozenCash = 0;    // Cash frozen by the bank's anti-money-laundering check
    int64_t frozenDirty = 0;   // Dirty part of the frozen cash
    double frozenUntil = 0;    // When the frozen cash is settled
    double bizBanUntil = 0;    // End of the ban on registering a business
    double raidNext = 0;       // Time of the next police raid check
    List<TermDeposit> deposits;
    int32_t confiscations = 0;  // Number of confiscations by the police
    float driverRating = 4.8f;  // The player's own, as a driver
    int32_t driverTrips = 0;
    int64_t driverEarned = 0;
    float driverEnergy = 100;
    double energyAt = 0;                             // When the energy was last updated
    List<TaxiStop> taxiStops;                        // Police stops of the player's taxi cars
    int32_t statTaxiEscapes = 0, statTaxiStops = 0;  // Counts of escapes from and of taxi police stops
    int32_t plateSpins = 0;                          // Number of plate draws
    std::vector<std::string> spinLog;
    int64_t bizRate = 0;     // Smoothed company income per hour (new = 0.4 × last measure + 0.6 × old)
    int64_t divPending = 0;  // Dividends earned and not yet paid out on the exchange
    int64_t divPaid = 0;
    int64_t walletSeq = 0;     // Sequence of the last recorded money operation (Unix ms or above)
    int64_t walletSrvSeq = 0;  // Last sequence the server confirmed
    int64_t wallet = -1;       // Money total last confirmed by the server, −1 for never
    int64_t walletSentId = 0;  // Id of the last operation sent
    int64_t walletTag = 0;     // Tag of the last wallet synchronisation
    int32_t walletLostN = 0;   // Number of operations dropped when the list exceeded 8000
    List<WOp> walletOps;       // Money operations not yet confirmed by the server
    double bizWinAt = 0;       // Start of the current income measuring window
    int64_t bizWin = 0;        // Income collected in that window
    double wealthNext = 0;
    int64_t bestDeal = 0;      // Largest profit of one deal
    std::string bestDealName;  // Name of the car of that deal
    int32_t wallpaper = 0;
    bool sound = true;     // Interface sounds on
    bool wall143 = false;  // Renumbered, see WallIdx
    bool snow = true;      // Snow effect on
    bool wall135 = false;  // Renumbered, see WallIdx
    bool radioOn = false;
    std::string radioStation;
    float radioVol = 0.6f;  // 0 … 1, as musicVol
    bool music = true;
    float musicVol = 0.3f;
    bool music138 = false, notify138 = false;  // Music-volume and note-mute migrations done
    bool notifyFines = false;                  // Notes about fines are shown
    bool vibration = true;
    bool wifi = true;            // Status-bar Wi-Fi switch
    bool bluetooth = false;      // Status-bar Bluetooth switch
    bool airplane = false;       // Status-bar airplane mode switch
    bool lockSound = true;       // Lock-screen sound on
    bool previews = true;        // Note previews in banners
    float brightness = 1;        // Screen brightness 0 … 1 (values at or below 0.05 are reset to 1 on load)
    std::vector<int32_t> muted;  // Apps whose notes are muted, at first most of them
    std::vector<int32_t> silenced;        // Of them, those that the player has muted himself
    List<Prop> props;                     // Real estate owned
    std::vector<int32_t> depots;          // Bus and truck depots owned (indexes into the depot table)
    std::vector<int64_t> depotPaid;       // Price paid for each depot, parallel to depots
    std::vector<int32_t> boughtListings;  // Ids of used-vehicle and property listings already bought
    List<ImportOrder> imports;
    std::vector<int32_t> importBought;   // Import offers already bought
    std::vector<int32_t> importReports;  // Import offers whose history report was bought
    List<Contract> contracts;            // Delivery contracts on offer in the logistics app
    double contractsRefresh = 0;
    List<MarketReview> sellerReviews;  // Reviews of the player as a seller
    std::vector<std::string> jobHistory;
    int64_t statLogistics = 0;  // Total logistics income
    List<NetHeld> netHeld;      // Cars held by the server while a player-to-player deal completes
    int32_t nextId = 1;         // Next free record id (Game::NextId; repaired on load)
    // Unseen-note counters behind the app badges; the phone clears one when its app opens
    int32_t unseenAuction = 0, unseenGarage = 0, unseenBank = 0, unseenGos = 0;
    // Ids of operations with the server whose money has left this record and whose outcome is not yet in it
    std::vector<std::string> paidOps;
    List<Offering> offered;      // Cars and plates whose offer the server has not answered yet
    List<Offering> plateLots;    // Plates on the market
    List<WheelSpin> spins;       // Stakes on the wheel of chance that it has not decided yet
    List<OpenPayment> payments;  // What `paidOps` may bring back
    // What he has bought on the server of late: should that be set back to a backup, the money comes back
    List<OpenPayment> boughtThere;
    List<IncomeThere> incomeThere;  // less what has come from there
    // The last deliveries that are in this record, and the last operations that it has paid for: by them the
    // server sees what a copy of it lacks (Net/Sync/Missing.h)
    std::vector<int64_t> gotItems;
    std::vector<std::string> paidFor;
    bool listsKnown = false;  // The server goes by both lists
    // Whose record this is: the installation's secret id, which never leaves the phone, the account, and the
    // server that has given it
    std::string device;
    int64_t player = 0;
    std::string server;
    int64_t upgAdAt = 0;  // From when an advert raises the chance wheel's chance again
    int32_t levelOk = 0;  // The level that the server confirmed last: it holds without a connection too
    // His income in each of the last minutes that he played, the newest first, and when that one began
    // (Money/KnownIncome.h)
    std::vector<int64_t> incomeMinutes;
    double incomeMinuteAt = 0;

    FIELDS(version, registered, lastName, firstName, middleName, birth, licenseNo, signature, avatar, region,
           licenseIssued, startTime, lastTick, lastDay, account, cash, savings, level, xp, passiveXpHour,
           passiveXp, vipCache, mig135, gift135, feeDay, taxDay, taxiLic164, licCats, schoolCat, schoolEnd,
           examRetryAt, cardP2P, mort151, linePend, linePendAt, inboxPending, accountant, accPaid, accOps,
           accLog, safe, safeDirty, autoTrips, score, arrested, cards, loans, txns, garage, tools, tuneTools,
           rateRewarded, rateAt, rateSynced, cars, inv, plates, lots, nextLot, black, blackRefresh, fines,
           notes, offers, job, jobEnd, jobStart, statEarned, statBought, statSold, statProfit, statJobs,
           recordAds, heat, jailUntil, jailFrom, crimeUntil, chaseAt, crimeCdUntil, jailWhy, jailCount, crime,
           statCrimes, statCaught, statEscapes, statStolen, statCrimeLoot, crimeTools, crimeLog, location,
           travelFrom, travelTo, travelCar, travelMode, travelStart, travelUntil, statKm, statTrips,
           wealthHist, bizForm, bizName, bizInn, bizOgrn, bizLog, bizSince, bizNextEvent, bizNextTick,
           bizManager, tutor, tutorMarks, govJobs, govNext, govBrigades, govSro, tenderHist, bizTax,
           bizArrears, bizRevRent, bizRevTaxi, bizRevLog, bizCapital, bizCosts, bizRegions, boxes, boxesNext,
           matches, bets, matchesNext, betWon, betLost, upg, upgWon, upgLost, cityAt, bankruptUntil,
           bankruptAt, bankruptCount, fsspWithheld, dirtyCash, frozenCash, frozenDirty, frozenUntil,
           bizBanUntil, raidNext, deposits, confiscations, driverRating, driverTrips, driverEarned,
           driverEnergy, energyAt, taxiStops, statTaxiEscapes, statTaxiStops, plateSpins, spinLog, bizRate,
           divPending, divPaid, walletSeq, walletSrvSeq, wallet, walletSentId, walletTag, walletLostN,
           walletOps, bizWinAt, bizWin, wealthNext, bestDeal, bestDealName, wallpaper, sound, wall143, snow,
           wall135, radioOn, radioStation, radioVol, music, musicVol, music138, notify138, notifyFines,
           vibration, wifi, bluetooth, airplane, lockSound, previews, brightness, muted, props, depots,
           depotPaid, boughtListings, imports, importBought, importReports, contracts, contractsRefresh,
           sellerReviews, jobHistory, statLogistics, netHeld, nextId, unseenAuction, unseenGarage, unseenBank,
           unseenGos, paidOps, offered, spins, payments, gotItems, paidFor, listsKnown, device, player,
           server, silenced, upgAdAt, levelOk, plateLots, boughtThere, incomeThere, incomeMinutes,
           incomeMinuteAt)
};

// Its table, with those of all records in it, is made in Save.cpp alone: elsewhere it would cost seconds a
// file.
extern template const Engine::Json::FieldTable& Engine::Json::FieldsOf<GameState>();
