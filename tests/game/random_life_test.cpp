/*
 * Plays seeded lives made of random moves and holds two accounts of the money against each other:
 * what the record says, and what the ledger lines add up to. Each move starts from a snapshot of
 * the pockets, the money hook books every line on that snapshot while the move runs, and
 * afterwards both must agree. The written record is kept from move to move, so a refusal can be
 * shown to have changed nothing. Amounts, references and plates are checked after each move, and
 * at the end the record must survive saving and loading.
 */
#include "random_life.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "Engine/Json.h"
#include "Game/Cars/CarState.h"
#include "Game/Money/Payments.h"
#include "Game/Plates/Plates.h"
#include "Game/Time/Tick.h"
#include "Game/Transport/Rides.h"
#include "world.h"

using namespace Game;

namespace {

// Where money can be. Cash that the bank holds still counts as cash, savings and deposits as one.
struct Pockets {
    // A move between two pockets changes two of these by opposite amounts, so a line booked on the
    // wrong side shows up even when the total is right.
    int64_t account = 0, cash = 0, saved = 0, safe = 0;

    // Savings and deposits are what remains of Money() once the other pockets are taken off: of
    // 100 in all, with 40 on the account, 10 in cash, 5 frozen and 20 in the safe, 25 are saved. A
    // kind of money that Money() counts but no pocket names would land there too.
    static Pockets Now() {
        return {S->account, S->cash + S->frozenCash, Money() - S->account - S->cash - S->frozenCash - S->safe,
                S->safe};
    }
    bool operator==(const Pockets&) const = default;
};
// Lets a failed comparison print the four sums instead of raw bytes.
std::ostream& operator<<(std::ostream& out, const Pockets& p) {
    return out << "account " << p.account << ", cash " << p.cash << ", saved " << p.saved << ", safe "
               << p.safe;
}

// What a ledger line does when it does more, or less, than take its amount from the account or from cash.
struct Line {
    // Only the beginning of the title is compared, so titles may go on with a name or a number.
    const char* start;
    void (*book)(Pockets& p, int64_t amount);
};
// The first match wins, so a longer beginning must stand before a shorter one that it contains:
// "Сейф: банкротство" before "Сейф: ". The amount carries the sign of the ledger: a withdrawal of
// 500 comes as -500, which lowers the account by 500 and raises cash by 500. A title that fits no
// row is taken as plain income or expense.
constexpr Line lines[] = {
    {"Внесение наличных", [](Pockets& p, int64_t a) { p.account += a, p.cash -= a; }},
    {"Снятие наличных", [](Pockets& p, int64_t a) { p.account += a, p.cash -= a; }},
    {"Перевод на накопительный", [](Pockets& p, int64_t a) { p.account += a, p.saved -= a; }},
    {"Перевод с накопительного", [](Pockets& p, int64_t a) { p.account += a, p.saved -= a; }},
    {"Открытие вклада", [](Pockets& p, int64_t a) { p.account += a, p.saved -= a; }},
    {"Досрочное закрытие", [](Pockets& p, int64_t a) { p.account += a, p.saved -= a + forfeited; }},
    {"Возврат вклада", [](Pockets& p, int64_t a) { p.account += a, p.saved -= a; }},
    {"Капитализация вклада", [](Pockets& p, int64_t a) { p.saved += a; }},
    {"Проценты по копилке", [](Pockets& p, int64_t a) { p.saved += a; }},
    {"Удержание ФССП", [](Pockets&, int64_t) {}},     // the player never had it
    {"Сейф: банкротство", [](Pockets&, int64_t) {}},  // the creditors' line has it already
    {"Сейф: ", [](Pockets& p, int64_t a) { p.safe += a, p.cash -= a; }},
};

// Cuts a window out of both records around the first difference: if they part at 200, characters
// 140 to 259 of each are shown. The place found is never past the end of either text, so substr
// cannot throw, even when one is the beginning of the other.
std::string Difference(const std::string& a, const std::string& b) {
    if (a == b) return "";
    const auto at = static_cast<size_t>(std::ranges::mismatch(a, b).in1 - a.begin());
    const size_t from = at < 60 ? 0 : at - 60;
    return a.substr(from, 120) + "  =>  " + b.substr(from, 120);
}

class RandomLife : public World {
  protected:
    // The hooks are set before any move is played, as Book must hear of every line while the move
    // that causes it is still running.
    RandomLife() {
        PassTime = [this](double seconds) {
            now += seconds;
            Tick();
        };
        Hooks::RecordMoney = [this](const std::string& title, int64_t amount) { Book(title, amount); };
        // A plate that is handed back must already be gone from the player's own list when the
        // hook is called.
        Hooks::ReleasePlates = [](auto& plates) {
            for (auto& plate : plates)
                for (auto& own : S->plates)
                    EXPECT_FALSE(own->num == plate.num && own->reg == plate.reg) << "given up and kept";
        };
    }
    // The money hook holds a pointer to this fixture, so it has to be replaced before the fixture
    // is gone.
    ~RandomLife() override {
        Hooks::RecordMoney = [](auto&, auto) {};
        Hooks::ReleasePlates = [](auto&) {};
    }

    void Book(const std::string& title, int64_t amount) {
        // Credit card lines move no pocket: the card's debt is not among them.
        if (title.ends_with(" (кредитка)")) return;
        // Bankruptcy empties every pocket, whatever amount the line names.
        if (title == "Банкротство: деньги переданы кредиторам") {
            booked = {};
            return;
        }
        for (auto& line : lines)
            if (title.starts_with(line.start)) return line.book(booked, amount);
        // The hook passes no word on whether the line was paid in cash. That is looked up in the
        // first transaction with the same title; if there is none and the title does not tell, the
        // account is meant.
        const auto txn = std::ranges::find_if(S->txns, [&](auto& txn) { return txn->title == title; });
        const bool cash = title.ends_with(" (наличными, арест)") || (txn != S->txns.end() && (*txn)->cash);
        (cash ? booked.cash : booked.account) += amount;
    }

    // The seed alone decides the choice of moves and the luck within them, so the seed and move
    // number in a failure's trace are enough to repeat it. The text is written first because Step
    // compares the record with it. Play stops at the first failure, before later moves build on a
    // broken record.
    void Play(int32_t seed, int moves) {
        R = Engine::Random(seed);
        text = Engine::Json::Write(*S);
        for (int i = 0; i < moves && !HasFailure(); i++) {
            const auto& move = NextMove();
            SCOPED_TRACE("seed " + std::to_string(seed) + ", move " + std::to_string(i) + ": " + move.name);
            Step(move);
        }
        for (int32_t id = 0; id < S->nextId; id++) SetOffered(id, false);
    }

    // Some moves need luck: what was always refused so far is tried more often.
    const Move& NextMove() {
        // The counts outlive a single life, so a move that worked in an earlier one is no longer
        // preferred. While some are untried, only a zero from R.Next(4) picks among them;
        // otherwise the choice is from all.
        std::vector<const Move*> untried;
        for (auto& move : Moves::All())
            if (!done[move.name]) untried.push_back(&move);
        return untried.empty() || R.Next(4) ? Pick(Moves::All()) : *Pick(untried);
    }

    // The requests of this life are answered before the next one begins.
    static void AnswerAll() {
        for (int32_t id = 0; id < S->nextId; id++) SetOffered(id, false);
    }

    void Step(const Move& move) {
        // Both must be set before the move is played: Book changes booked during the move and
        // reads forfeited for a deposit closed early.
        forfeited = 0;
        booked = Pockets::Now();
        const auto why = move.play();
        EXPECT_EQ(Pockets::Now(), booked);
        // The new text becomes the "before" of the next move, so the record is written once per
        // move for this comparison.
        const auto before = std::exchange(text, Engine::Json::Write(*S));
        if (why.empty()) done[move.name]++;
        // A move with outcomes may answer with text although it did something, so its record is
        // allowed to differ.
        if (!why.empty() && !move.outcomes) {
            EXPECT_EQ(Difference(before, text), "") << why;
        }
        // Writing, reading and writing again must give the same text; a field that is written but
        // not read back would show here.
        if (R.Next(8) == 0)  // what gets lost on the disk is missing for long
            EXPECT_EQ(Difference(text, Engine::Json::Write(*Engine::Json::Read<GameState>(text))), "");
        CheckAmounts();
        CheckReferences();
        CheckPlates();
        // The clock moves on only after the checks, so they see the record at the moment the move
        // left it.
        now += R.Next(3);
    }

    static void CheckAmounts() {
        for (auto sum : {S->account, S->cash, S->savings, S->safe, S->frozenCash, S->bizArrears, S->cardP2P})
            EXPECT_GE(sum, 0);
        // Dirty money is a part of the pocket it lies in, not an addition to it: whatever takes
        // cash must also bring this share down to what is left.
        EXPECT_TRUE(S->dirtyCash >= 0 && S->dirtyCash <= S->cash) << S->dirtyCash;
        EXPECT_TRUE(S->safeDirty >= 0 && S->safeDirty <= S->safe) << S->safeDirty;
        EXPECT_TRUE(S->frozenDirty >= 0 && S->frozenDirty <= S->frozenCash) << S->frozenDirty;
        EXPECT_TRUE(S->score >= 1 && S->score <= 999) << S->score;
        EXPECT_TRUE(S->heat >= 0 && S->heat <= 100) << S->heat;
        for (auto& loan : S->loans) EXPECT_TRUE(loan->remaining >= 0 && loan->overdue >= 0) << loan->name;
        for (auto& deposit : S->deposits) EXPECT_GT(deposit->amount, 0);
        for (auto& card : S->cards) EXPECT_GE(card->debt, 0);
        const auto credit = CreditCard();
        EXPECT_TRUE(S->cardP2P == 0 || (credit && credit->debt > 0)) << "a share of no debt";
        for (auto& car : S->cars) EXPECT_GE(car->taxDebt, 0);
    }

    static void CheckReferences() {
        // One set serves all eight lists, so a car and a loan may not share an id either. Each id
        // must also lie below nextId, or a later record would be given it again.
        std::set<int32_t> ids;
        auto unique = [&](auto& records) {
            for (auto& r : records) EXPECT_TRUE(r->id < S->nextId && ids.insert(r->id).second) << r->id;
        };
        unique(S->cars), unique(S->props), unique(S->loans), unique(S->plates), unique(S->deposits);
        unique(S->fines), unique(S->offers), unique(S->black);

        // A negative id stands for "none" in pledges and travel. Offers and taxi stops have no
        // such value: their car must exist, so whatever removes a car has to remove them as well.
        auto exists = [](auto& list, int32_t id) { return id < 0 || ById(list, id); };
        for (auto& loan : S->loans)
            EXPECT_TRUE(exists(S->cars, loan->pledgeCar) && exists(S->props, loan->pledgeProp)) << loan->name;
        for (auto& offer : S->offers) EXPECT_TRUE(ById(S->cars, offer->carId));
        for (auto& stop : S->taxiStops) EXPECT_TRUE(ById(S->cars, stop->carId));
        EXPECT_TRUE(exists(S->cars, S->travelCar));
    }

    static void CheckPlates() {
        // Plates in store and plates on registered cars go into the same set, so one that is
        // mounted must have left the store. What an unregistered car still carries is not counted.
        std::set<std::string> plates;
        auto add = [&](auto& num, auto& reg) {
            EXPECT_FALSE(num.empty());
            EXPECT_TRUE(plates.insert(Plates::Key(num, reg)).second) << num << reg;
        };
        for (auto& plate : S->plates) add(plate->num, plate->reg);
        for (auto& car : S->cars)
            if (car->registered) add(car->plateNum, car->plateReg);
        EXPECT_LE(S->plates.size(), 100u);
    }

    std::string text;                 // the record as it is now
    Pockets booked;                   // the money as the ledger tells it
    std::map<std::string, int> done;  // how often a move was not refused
};

TEST_F(RandomLife, MoneyPlatesAndReferencesStaySoundWhateverThePlayerDoes) {
    // The length grows with the list: 80 moves would give lives of 4000 steps.
    const int moves = 50 * static_cast<int>(Moves::All().size());
    // Six lives are played in any case, and up to fifteen while a move is still missing. After
    // that, the loop below names each move that never succeeded.
    auto eachWasDone = [&] {
        return std::ranges::all_of(Moves::All(), [&](auto& move) { return done[move.name] > 0; });
    };
    // Some moves need luck: more lives are lived until each has been done.
    for (int32_t seed = 1; (seed <= 6 || (seed <= 15 && !eachWasDone())) && !HasFailure(); seed++) {
        Register("Иванов", "Пётр", "Ильич", 3, 0, "");
        Play(seed, moves);
        AnswerAll();
    }
    for (auto& move : Moves::All()) EXPECT_GT(done[move.name], 0) << "always refused: " << move.name;
    for (auto& car : S->cars)
        if (OnShift(*car)) EndShift(*car);  // as whoever closes the game does
    SaveNow();
    // Written after SaveNow, so that anything saving changes in the record is part of the
    // comparison.
    const auto record = Engine::Json::Write(*S);
    Load();
    EXPECT_EQ(Difference(record, Engine::Json::Write(*S)), "");
}

}  // namespace
