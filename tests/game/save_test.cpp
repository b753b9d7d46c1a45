/*
 * Runs saving and loading against real files and compares what comes back. Most tests set a value
 * in S, write it with SaveNow, drop the record from memory with Restart and read the balance it
 * finds. In between they damage, cut, edit or remove the save and its .bak copy, or make disk
 * changes fail through Files::SetFault. Faults and hooks are global, so a test that sets one puts
 * it back before its captured locals go out of scope.
 */
#include "Game/Save/Save.h"

#include <sys/wait.h>
#include <unistd.h>

#include <cmath>
#include <cstring>
#include <fstream>
#include <thread>

#include "Engine/Json.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"
#include "Game/Company/CarRent.h"
#include "Game/Money/Cash.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Time/Tick.h"
#include "soon.h"
#include "world.h"

using namespace Game;
namespace Files = Engine::Files;

namespace {

class SaveTest : public World {
  protected:
    // Tests write to these paths directly, so they must be the very names that the game loads
    // from.
    std::string save = folder + "/data/vendaro_save.json", backup = save + ".bak", temp = save + ".tmp";

    // Two calls in a row leave the second balance in the save and the first in the .bak copy;
    // several tests below rely on that.
    static void SaveWith(int64_t account) {
        S->account = account;
        SaveNow();
    }
    // What a restart of the game finds: the account's balance, or -1 for a fresh record.
    static int64_t Restart() {
        // The record is dropped without saving, so only what has reached the disk can come back.
        S.reset();
        Load();
        return S->registered ? S->account : -1;
    }
    // Gives full paths, so that a caller can read or remove the file. The reason is part of the
    // file name, such as "broken" or "edited".
    std::vector<std::string> SetAside(const std::string& why) {
        std::vector<std::string> found;
        for (auto& name : Files::List(folder + "/data"))
            if (name.starts_with("vendaro_save." + why + "-")) found.push_back(folder + "/data/" + name);
        return found;
    }
};

TEST_F(SaveTest, EverythingComesBack) {
    auto car = AddCar(12);
    car->region = 3;
    car->plateNum = "А123ВС";
    car->opAt = {1.5, 2e9};
    S->crimeLog = "строка\n\"кавычки\"\\ 😀";
    // Not a number has no place in JSON. The text written with NAN here must equal the text
    // written after loading, when heat is 0.
    S->heat = NAN;
    const auto before = Engine::Json::Write(*S);
    SaveNow();
    Restart();
    EXPECT_EQ(Engine::Json::Write(*S), before);
    EXPECT_EQ(S->heat, 0);
}

TEST_F(SaveTest, SavesReachTheDiskInTheirOrder) {
    // There is no wait between the fifty saves. One written late or out of turn would leave a
    // balance below 50.
    for (int i = 1; i <= 50; i++) {
        S->account = i;
        Save();
    }
    EXPECT_EQ(Restart(), 50);
}

TEST_F(SaveTest, WhatLuckDecidedStaysWhenTheGameIsKilled) {
    // Emptying the garage first makes the new car cars[0], the one whose condition standing()
    // reads.
    const auto add = [](Car wanted) {
        S->cars.clear();
        return ::AddCar(wanted);
    };
    // The values that the cases below can change. An empty garage gives 0 for the condition, and
    // the number of cars tells it from a wrecked one.
    const auto standing = [] {
        return std::tuple(S->account, S->frozenCash, S->heat, S->jailUntil, S->plates.size(), S->cars.size(),
                          S->cars.empty() ? 0 : S->cars[0]->cond);
    };
    // Each function tries its luck once and returns true only if the outcome in question came
    // about.
    const struct {
        const char* what;
        std::function<bool()> happens;  // by chance
    } cases[] = {
        {"the bank holds dirty cash",
         [] {
             S->cash = S->dirtyCash = 1'000'000;
             Deposit(S->cash);
             return S->frozenCash > 0;
         }},
        {"it is seized",
         [] {
             S->frozenCash = S->frozenDirty = 1'000'000;
             // An unchanged balance means that the held money did not come back.
             const int64_t before = S->account;
             Resolve115();
             return S->account == before;
         }},
        {"a plate is drawn",
         [&] {
             Refusal why;
             add({});
             return RollPlate(why) != nullptr;
         }},
        {"a dear plate is drawn",
         [] {
             Refusal why;
             return SpinPlate(why) != nullptr;
         }},
        {"a tenant is a bad one",
         [&] {
             // The car starts at 80, so a condition below 70, or no car left at all, shows the bad
             // tenant.
             auto car = add({.cond = 80, .state = CarState::Rent, .busyUntil = now});
             FinishRent(*car);
             return car->cond < 70 || S->cars.empty();
         }},
        {"a forged title is found",
         [&] {
             RegisterCar(*add({.osagoUntil = now + 1000, .pts = Car::Forged}));
             return S->cars.empty();
         }},
    };
    for (auto& [what, happens] : cases) {
        SCOPED_TRACE(what);
        // Repeats until chance brings the outcome. Each round first saves the state from before
        // it, so a restart that finds the outcome can't have it from an earlier save.
        for (bool happened = false; !happened;) {
            S->account = 50'000'000;
            S->frozenCash = 0;
            S->plates.clear();
            SaveNow();
            // A request left from an earlier round must not do the work of the one that happens()
            // has to make.
            saveSoon = false;
            happened = happens();
        }
        // Taken before the tick, and hides the game clock of the same name until the end of the
        // block.
        const auto now = standing();
        Tick();  // the next frame
        Restart();
        EXPECT_EQ(standing(), now);
    }
}

// The process dies before the n-th change of the disk, for every n: the old or the new record is there.
TEST_F(SaveTest, SurvivesBeingKilledAtEveryStep) {
    // Set once a child gets through its whole save, which means that step has passed the last
    // change of the disk.
    bool finished = false;
    int newer = 0;
    for (int step = 0; !finished; step++) {
        SCOPED_TRACE(step);
        // Ends the loop if the child never finishes.
        ASSERT_LT(step, 100);
        SaveWith(1000);
        // The child has only the thread that called fork, so its save can't lean on a worker
        // started earlier.
        if (const pid_t child = fork(); child == 0) {
            int left = step;
            // With step 2 the first two changes pass and the third ends the child before it is
            // made. _exit runs no destructors and flushes nothing, much like a kill; the false
            // after it only gives the lambda its type.
            Files::SetFault([&](auto, auto&) { return left-- > 0 || (_exit(9), false); });
            SaveWith(2000);
            _exit(0);
        } else {
            int status = 0;
            waitpid(child, &status, 0);
            finished = WEXITSTATUS(status) == 0;
        }
        const int64_t found = Restart();
        // A child that finished must leave 2000. One that was stopped may leave either balance,
        // but never -1.
        EXPECT_TRUE(found == 2000 || (found == 1000 && !finished)) << found;
        newer += found == 2000;
        // Being killed must not leave a half-written file where the game looks for its save.
        EXPECT_TRUE(SetAside("broken").empty());
    }
    EXPECT_GE(newer, 1);
}

// The disk refuses from the n-th change on, as when it is full, and recovers later.
TEST_F(SaveTest, SurvivesAFullDisk) {
    for (int step = 0; step < 12; step++) {
        SCOPED_TRACE(step);
        SaveWith(1000);
        int left = step;
        // The count runs on through both saves: at a low step both fail, at a higher one the first
        // may pass and the second fail.
        Files::SetFault([&](auto, auto&) { return left-- > 0; });
        SaveWith(2000);
        SaveWith(3000);
        Files::SetFault(nullptr);
        // Any of the three balances will do; -1 would mean that the failed saves cost the player
        // his record.
        EXPECT_GE(Restart(), 1000);
        // The leftovers of the failed saves must not stand in the way of the next one.
        SaveWith(4000);
        EXPECT_EQ(Restart(), 4000);
    }
}

TEST_F(SaveTest, TheFirstOfSeveralFailuresIsTold) {
    // Makes one save with the disk refusing or working, then runs what was posted back, so that a
    // warning is counted before the next save.
    const auto fails = [](bool does) {
        Files::SetFault([=](auto, auto&) { return !does; });
        SaveWith(1000);
        Engine::Worker::RunPosted();
    };
    // Starts from a save that worked, whatever came before.
    fails(false);
    int told = 0;
    const auto before = std::exchange(Hooks::Warn, [&](auto&) { told++; });
    fails(true), fails(true);
    EXPECT_EQ(told, 1);
    // A save that works in between makes the next failure news again, hence the second warning.
    fails(false), fails(true);
    EXPECT_EQ(told, 2);
    Files::SetFault(nullptr);
    Hooks::Warn = before;
}

TEST_F(SaveTest, AFileCutAnywhereGivesWayToTheCopy) {
    SaveWith(1000);
    SaveWith(2000);
    const auto whole = *Files::Read(save);
    const auto copy = *Files::Read(backup);
    // Goes byte by byte through the first 40 and the last 80, where the structure is densest, and
    // in strides of 401 between: after 39 come 40 and 441. The whole length is never reached, so
    // the file is always short.
    for (size_t cut = 0; cut < whole.size(); cut += cut < 40 || cut > whole.size() - 80 ? 1 : 401) {
        SCOPED_TRACE(cut);
        // Loading sets the broken file aside, so both files are laid out anew in each round.
        Files::Write(save, whole.substr(0, cut));
        Files::Write(backup, copy);
        ASSERT_EQ(Restart(), 1000);
        ASSERT_FALSE(LoadFailed);
        ASSERT_EQ(SetAside("broken").size(), 1u);
        // The damaged bytes are kept as they were, even when the cut leaves none.
        ASSERT_EQ(*Files::Read(SetAside("broken")[0]), whole.substr(0, cut));
        // The next round expects exactly one such file.
        Files::Remove(SetAside("broken")[0]);
    }
}

TEST_F(SaveTest, WhatWasEditedIsNotLoadedButKept) {
    SaveWith(1000);
    SaveWith(2000);
    const auto whole = *Files::Read(save);
    const auto replace = [&](auto from, auto to) { return Engine::Strings::Replace(whole, from, to); };
    // A changed balance, a changed signature, a stray letter at the end, and a signature taken out
    // with the brace closed again. The stray letter breaks the JSON, so that file is set aside as
    // "broken"; the others still parse and are "edited".
    for (auto& edited :
         {replace("\"account\":2000", "\"account\":9000"), replace("\"_pks\":\"1.", "\"_pks\":\"1.0"),
          whole + "x", whole.substr(0, whole.rfind(",\"_pks")) + "}"}) {
        SCOPED_TRACE(edited.substr(edited.size() - 60));
        Files::Write(save, edited);
        EXPECT_EQ(Restart(), 1000);
        const auto aside = edited.ends_with("x") ? SetAside("broken") : SetAside("edited");
        ASSERT_EQ(aside.size(), 1u);
        EXPECT_EQ(*Files::Read(aside[0]), edited);
        Files::Remove(aside[0]);
    }
    // In developer mode the same edit is loaded, with its 9000.
    Hooks::DevMode = [] { return true; };
    Files::Write(save, replace("\"account\":2000", "\"account\":9000"));
    EXPECT_EQ(Restart(), 9000);
    Hooks::DevMode = [] { return false; };
}

// A server may give back one copy after the other, and make them huge.
TEST_F(SaveTest, WhatIsSetAsideDoesNotFillTheDisk) {
    const auto aside = [&](int day) {
        return folder + "/data/vendaro_save.broken-2026010" + std::to_string(day) + "-120000.json";
    };
    SaveWith(1000);
    Files::Copy(save, aside(1));
    for (const int day : {2, 3}) {
        // Grows an empty file to 90 MiB without writing that much from here.
        Files::Write(aside(day), "");
        std::filesystem::resize_file(aside(day), 90 << 20);
    }
    // Four copies would now lie there. The two huge ones have to go, though they are newer than
    // the small one of day 1.
    EXPECT_TRUE(KeepCopy("broken"));
    const auto left = SetAside("broken");
    ASSERT_EQ(left.size(), 2u);
    EXPECT_EQ(left[0], aside(1)) << "his own from before";
    EXPECT_EQ(Files::Read(left[1]), Files::Read(save));
}

TEST_F(SaveTest, UnsignedSavesCountOnlyBeforeTheFirstSignedOne) {
    const auto unsignedSave = Engine::Json::Write(*S);
    Files::Remove(backup);
    Files::Write(save, unsignedSave);
    // Without this preference an unsigned save still counts. After the signed save below, the same
    // text is refused.
    Engine::Prefs::Delete("pk_sv");
    EXPECT_EQ(Restart(), 40000);
    EXPECT_FALSE(LoadFailed);

    SaveWith(1);  // signed: now an unsigned copy is skipped and stays where it is
    Files::Remove(save);
    Files::Write(backup, unsignedSave);
    EXPECT_EQ(Restart(), -1);
    EXPECT_TRUE(LoadFailed);
    EXPECT_TRUE(Files::Exists(backup));
}

TEST_F(SaveTest, AFailedLoadDoesNotHideTheCloudCopy) {
    // All three places hold a record cut in the middle of a value, so there is nothing to fall
    // back on.
    for (auto& path : {save, backup, temp}) Files::Write(path, "{\"version\":4,\"registered\":tr");
    EXPECT_EQ(Restart(), -1);
    EXPECT_TRUE(LoadFailed);
    SaveNow();  // as on a pause of the greeting
    EXPECT_FALSE(Files::Exists(save));
    EXPECT_EQ(Restart(), -1);
    EXPECT_TRUE(LoadFailed);  // the copy is offered until there is a player again
    // Nobody calls a save after this, so registering must itself have written the new player for
    // the restart to find.
    Register("А", "Б", "В", 0, 0, "");
    EXPECT_EQ(Restart(), 40000);
    EXPECT_FALSE(LoadFailed);

    ResetGame();
    EXPECT_EQ(Restart(), -1);
    EXPECT_FALSE(LoadFailed);  // there was nothing to load
}

TEST_F(SaveTest, ACloudCopyTakesThePlaceOfTheSaveOnlyWhole) {
    // The disk and S hold 1000 and the cloud text 2000, so each balance below tells which record
    // won.
    SaveWith(1000);
    S->account = 2000;
    auto cloud = Engine::Json::Write(*S);
    S->account = 1000;

    EXPECT_FALSE(ReplaceSave(cloud.substr(0, cloud.size() / 2)));
    EXPECT_FALSE(ReplaceSave("{}"));
    // Refuses only the rename whose path ends in .bak; other changes pass.
    Files::SetFault([](auto step, auto& path) { return !path.ends_with(".bak") || step != "rename"; });
    EXPECT_FALSE(ReplaceSave(cloud));  // without a copy of the present one nothing is replaced
    Files::SetFault(nullptr);
    EXPECT_FALSE(Files::Exists(save + ".tmp"));
    EXPECT_EQ(S->account, 1000);
    EXPECT_EQ(Restart(), 1000);

    // Blanks around the text do no harm.
    EXPECT_TRUE(ReplaceSave("  " + Signed(cloud) + "\n"));
    EXPECT_EQ(S->account, 2000);
    EXPECT_EQ(Restart(), 2000);
    // The replaced record went into the copy, so with the save gone the old 1000 returns.
    Files::Remove(save);
    EXPECT_EQ(Restart(), 1000);
}

// Changed records may come back from the cloud: whatever they hold, the game loads them and goes on.
TEST_F(SaveTest, NothingInAFileStopsTheGame) {
    // Puts something into each of these lists, so that the random changes below also reach the
    // fields of their entries.
    for (int i = 0; i < 3; i++) AddCar(i * 50)->state = CarState::Taxi;
    for (auto* job : {"bus:1", "cargo:1", "trip:1"}) {
        auto vehicle = AddCar(61);
        vehicle->state = CarState::Line;
        vehicle->job = job;
    }
    S->contracts = {std::make_shared<Contract>()};
    S->loans = {std::make_shared<Loan>()};
    S->props = {std::make_shared<Prop>()};
    S->offers = {std::make_shared<SaleOffer>()};
    S->netHeld = {std::make_shared<NetHeld>()};
    S->deposits = {std::make_shared<TermDeposit>()};
    S->depots = {1, 2};
    S->savings = S->loans[0]->remaining = 5000;
    const auto sound = Engine::Json::Write(*S);
    const std::vector<std::string> values = {"-1",         "0",           "1",     "7",
                                             "2000000000", "-2000000000", "1e99",  "-1000000000",
                                             "1.8e9",      "null",        "\"x\"", "[{}]"};
    // A fixed seed repeats the same thousand texts, so a failure can be found again.
    Engine::Random random(7);
    for (int round = 0; round < 1000; round++) {
        auto text = sound;
        for (int change = random.Range(1, 9); change > 0; change--) {
            // Looks for a value from a random place on. If no colon follows, end is npos too, and
            // the check below stops before it would index with it. Only values that start no
            // string, list or object are replaced: "savings":5000 may become "savings":null.
            const auto colon = text.find(':', size_t(random.Next(int32_t(text.size()))));
            const auto end = text.find_first_of(",}]", colon);
            if (end != text.npos && text[colon - 1] == '"' && !strchr("[{\"", text[colon + 1]))
                text.replace(colon + 1, end - colon - 1, random.Pick(values));
        }
        SCOPED_TRACE(text);
        ASSERT_TRUE(Soon(Engine::Worker::Idle));  // nothing of the last round comes later
        // The changed text has no signature and would otherwise be refused before its values are
        // tried.
        Engine::Prefs::Delete("pk_sv");
        // The stream is a temporary and closes at the end of the line, so the text is on file
        // before the restart.
        std::ofstream(save) << text;
        Restart();
        ASSERT_FALSE(LoadFailed);
        // Loading is half of it: the game must also run on with the odd values, with the clock
        // well ahead.
        now += 1000;
        Tick();
    }
}

}  // namespace
