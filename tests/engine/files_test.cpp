// Files and Prefs: whatever happens while they write, nothing is lost.
#include "Engine/Files.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <thread>

#include "Engine/Prefs.h"

namespace Files = Engine::Files;
namespace Prefs = Engine::Prefs;

namespace {

class FilesTest : public ::testing::Test {
  protected:
    // mkdtemp writes the real name over the X's, so the template has to be a local array and not a
    // literal. Prefs are loaded only after the folders are set: the load then reads the new, empty
    // folder, and no values from the test before stay in memory.
    void SetUp() override {
        char name[] = "/tmp/engine-files-XXXXXX";
        folder = mkdtemp(name);
        Files::SetFolders(folder + "/data", folder + "/cache");
        Prefs::Load();
    }
    void TearDown() override {
        // The fault hook holds a pointer to this fixture, so it must be gone before the fixture
        // is.
        Files::SetFault(nullptr);
        std::filesystem::remove_all(folder);
    }
    // From the given step on, nothing reaches the disk any more.
    void CutPowerAt(int step) {
        // The hook is asked before each step and says whether it may happen. With step 3 the
        // counter gives 0, 1 and 2, which pass, and whatever follows fails. The counter goes on
        // after the cut, so afterwards it tells how often the hook was asked.
        Files::SetFault([this, step](std::string_view, const std::string&) { return steps++ < step; });
        steps = 0;
    }
    std::string folder;
    int steps = 0;
};
using PrefsTest = FilesTest;

}  // namespace

TEST_F(FilesTest, ReadsAndWritesPlainFiles) {
    const auto path = Files::Data() + "/a.bin";
    // The length is given because the text begins with a zero byte: zero, 0xFF, two bytes of the
    // letter and the line feed make 5.
    const std::string bytes("\0\xFFя\n", 5);
    EXPECT_TRUE(Files::Write(path, bytes));
    EXPECT_EQ(Files::Read(path), bytes);
    // A file above the limit gives nothing at all, not its first 4 bytes.
    EXPECT_EQ(Files::Read(path, 4), std::nullopt);
    EXPECT_EQ(Files::Size(path), 5);
    struct stat facts;
    ASSERT_EQ(stat(path.c_str(), &facts), 0);
    EXPECT_EQ(facts.st_mode & 0777, 0600u) << "readable by its owner only";
    EXPECT_TRUE(Files::Copy(path, Files::Data() + "/b"));
    EXPECT_TRUE(Files::Rename(path, Files::Data() + "/c"));
    EXPECT_EQ(Files::List(Files::Data()), (std::vector<std::string>{"b", "c"}));
    EXPECT_TRUE(Files::Remove(path)) << "nothing is there";
    EXPECT_TRUE(Files::RemoveFolder(Files::Data()));
    EXPECT_FALSE(Files::Exists(Files::Data()));

    EXPECT_EQ(Files::Read(Files::Cache()), std::nullopt) << "a folder is no file";
    EXPECT_EQ(Files::Read("/nowhere/x"), std::nullopt);
    EXPECT_EQ(Files::Size("/nowhere/x"), -1);
    EXPECT_FALSE(Files::Write("/nowhere/x", "x"));
    EXPECT_FALSE(Files::Copy("/nowhere/x", Files::Cache() + "/x"));
    EXPECT_TRUE(Files::List("/nowhere").empty());
    EXPECT_TRUE(Files::List(Files::Cache()).empty()) << "a failure leaves nothing behind";
}

TEST_F(FilesTest, OfManyTheOldestAndTheNewestStay) {
    constexpr int64_t room = 100;
    std::string left;
    const auto add = [&](int age, size_t size) {
        // 7 and 11 have no common divisor, so ages 0 to 10 give eleven different names: 0, 7, 3,
        // 10 and so on.
        const auto path =
            folder + "/aside-" + std::to_string(age * 7 % 11);  // names tell nothing of their age
        // Each file is filled with the letter of its age, so its first byte is enough to recognise
        // it later.
        Files::Write(path, std::string(size, char('a' + age)));
        std::filesystem::last_write_time(path, std::filesystem::file_time_type() + std::chrono::seconds(age));
        Files::KeepFew(folder, "aside-", 4, room);
        left.clear();
        for (auto& name : Files::List(folder))
            if (name.starts_with("aside-")) left += Files::Read(folder + "/" + name)->front();
        std::ranges::sort(left);
    };
    for (int age = 0; age < 9; age++) add(age, 1);
    // Four may stay: the two oldest, a and b, and the two newest, h and i.
    EXPECT_EQ(left, "abhi");
    add(9, room + 1);
    EXPECT_EQ(left, "abij") << "the newest stays in any case";
    add(10, room + 1);
    // By age alone j would stay beside k, but each has 101 bytes where 100 are allowed. So j goes
    // and the small i keeps its place.
    EXPECT_EQ(left, "abik") << "two of them have no room";
}

// The power fails before every single step in turn.
TEST_F(FilesTest, SafeWritesSurvivePowerCuts) {
    const auto path = Files::Data() + "/save";
    // Different lengths and letters, so that a cut or mixed file equals neither.
    const std::string before(200000, 'a'), after(300000, 'b');
    // Each round allows one step more, until a write gets through whole. The assertion ends the
    // loop if that never happens.
    for (int step = 0;; step++) {
        ASSERT_LT(step, 100);
        Files::SetFault(nullptr);
        ASSERT_TRUE(Files::WriteSafely(path, before));
        CutPowerAt(step);
        const bool said = Files::WriteSafely(path, after);
        // Reading without the fault is like looking at the disk after a restart.
        Files::SetFault(nullptr);
        auto found = Files::Read(path);
        ASSERT_TRUE(found == before || found == after) << "cut before step " << step;
        EXPECT_EQ(said, found == after);
        // This also sets the counter back to 0, so after the loop it holds the steps of the last
        // copy alone.
        CutPowerAt(step);
        const auto copy = Files::Data() + "/copy";
        const bool copied = Files::Copy(path, copy);
        Files::SetFault(nullptr);
        EXPECT_EQ(copied, Files::Exists(copy));
        if (copied) {
            EXPECT_EQ(Files::Read(copy), found);
        }
        // A copy left here would make the next round's check for its existence meaningless.
        Files::Remove(copy);
        if (said) break;
    }
    EXPECT_GT(steps, 5);
}

TEST_F(FilesTest, OneProgramAtATimeHasTheFolder) {
    // A flock belongs to the opened file, not to the process, so this second descriptor keeps
    // Occupy out just as another program would. Closing it gives the lock back.
    const int other = open((folder + "/data/occupied").c_str(), O_RDWR | O_CREAT, 0600);
    ASSERT_EQ(flock(other, LOCK_EX), 0);
    EXPECT_FALSE(Files::Occupy(0.1));
    std::thread ending([other] {
        std::this_thread::sleep_for(std::chrono::milliseconds(150));
        close(other);
    });
    EXPECT_TRUE(Files::Occupy());
    EXPECT_TRUE(Files::Occupy(0));  // its own
    ending.join();
}

TEST_F(PrefsTest, KeepWhatWasSaved) {
    EXPECT_EQ(Prefs::Text("token", "none"), "none");
    Prefs::Set("token", "a\"b\nё");
    Prefs::Set("fps60", 1);
    Prefs::Set("empty", "");
    Prefs::Set("word", "x");
    EXPECT_EQ(Prefs::Number("fps60"), 1);
    // A text that is no number gives the default.
    EXPECT_EQ(Prefs::Number("word", 5), 5);
    Prefs::Save();
    Prefs::Set("fps60", 2);  // never saved
    Prefs::Load();
    EXPECT_EQ(Prefs::Text("token"), "a\"b\nё");
    EXPECT_EQ(Prefs::Number("fps60"), 1);
    EXPECT_TRUE(Prefs::Has("empty"));
    Prefs::Delete("empty");
    Prefs::Save();
    Prefs::Load();
    EXPECT_FALSE(Prefs::Has("empty"));

    // Only the main file is spoilt here, so the values have to come from the .bak beside it. Below
    // that one is spoilt too, and the prefs start empty.
    Files::Write(Files::Data() + "/prefs.json", "{broken");
    Prefs::Load();
    EXPECT_EQ(Prefs::Text("token"), "a\"b\nё") << "from those before";
    Files::Write(Files::Data() + "/prefs.json.bak", "{broken");
    Prefs::Load();
    EXPECT_FALSE(Prefs::Has("token"));
    EXPECT_EQ(Files::Read(Files::Data() + "/prefs.json.broken"), "{broken") << "set aside, not lost";
}

TEST_F(PrefsTest, HoldOneWholeStateAfterPowerCuts) {
    int32_t last = -1;
    for (int i = 0; i < 50; i++) {
        Prefs::Set("a", i);
        Prefs::Set("b", i);
        CutPowerAt(i % 7);
        Prefs::Save();
        Files::SetFault(nullptr);
        Prefs::Load();
        // For i from 0 to 3 nothing is kept and both numbers stay -1. Then 4, 5 and 6 are kept,
        // and 7 to 10 find the 6 again. The load drops what was set in memory but did not reach
        // the disk.
        const bool kept = i % 7 >= 4;  // create, write, flush and rename went through
        ASSERT_EQ(Prefs::Number("a", -1), kept ? i : last);
        ASSERT_EQ(Prefs::Number("b", -1), kept ? i : last);
        last = Prefs::Number("a", -1);
    }
}
