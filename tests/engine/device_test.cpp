// The machine's facts, shipped files and the file chooser.
#include "Engine/Device.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "Engine/Files.h"
#include "Engine/Picker.h"
#include "Engine/Resources.h"

using namespace Engine;

namespace {
struct Folder {  // a new one, gone at the end
    Folder() {
        // mkdtemp writes the final name over the X's, so this must be a writable array and not a
        // pointer to a literal.
        char name[] = "/tmp/engine-device-XXXXXX";
        path = mkdtemp(name);
    }
    ~Folder() { std::filesystem::remove_all(path); }
    std::string path;
};
}  // namespace

TEST(Device, KnowsTheMachine) {
    EXPECT_GT(Device::MemoryMb(), 100);
    EXPECT_FALSE(Device::Model().empty() || Device::System().empty() || Device::Platform().empty());
    EXPECT_LE(Device::Battery(), 1);
    Device::SetClipboard("ёж");
    EXPECT_EQ(Device::Clipboard(), "ёж");
    // A local file, a script, something a command would read as an option, and nothing: none of
    // them may be opened.
    for (auto url : {"file:///etc/passwd", "javascript:1", "-h", ""}) EXPECT_FALSE(Device::OpenPage(url));
}

TEST(Resources, AreFoundByNameAndStayInTheirFolder) {
    Folder folder;
    Files::MakeFolder(folder.path + "/assets/Words");
    Files::Write(folder.path + "/assets/Words/ru.txt", "слово");
    Files::Write(folder.path + "/secret.txt", "x");
    // The setting outlives the test while the folder does not, hence the reset in the last line.
    Resources::SetFolder(folder.path + "/assets");
    EXPECT_EQ(Resources::TextFile("Words/ru"), "слово");
    // secret.txt does exist one level up, so it is the path that is refused and not a missing
    // file.
    for (auto path : {"Words/en", "../secret", "Words/../../secret", "", "/etc/os-release"})
        EXPECT_EQ(Resources::TextFile(path), std::nullopt) << path;
    EXPECT_EQ(Resources::VideoPath("none"), "");
    Files::Write(folder.path + "/assets/Words/en.txt", "word");
    EXPECT_EQ(Resources::TextFile("Words/en"), std::nullopt) << "misses are remembered";
    Resources::SetFolder("");
}

TEST(Picker, HandsFilesOver) {
    // With no display there is no chooser to show, so the answers come from Offer alone.
    unsetenv("DISPLAY");
    unsetenv("WAYLAND_DISPLAY");
    Folder folder;
    const auto file = folder.path + "/ёж 1.mp3", out = folder.path + "/picked";
    Files::Write(file, "sound");
    Picker::Offer(file);
    EXPECT_TRUE(Picker::Picture(out));
    EXPECT_EQ(Files::Read(out), "sound");
    // The end is told by an empty-handed neighbour of the target file: .done or .cancel after its
    // name.
    EXPECT_TRUE(Files::Exists(out + ".done") && !Files::Exists(out + ".cancel"));

    Files::MakeFolder(out + "s");
    Picker::Offer(file);
    EXPECT_TRUE(Picker::Music(out + "s"));
    // One line for each file: its path, a tab, the name to show.
    EXPECT_EQ(Files::Read(out + "s/list.txt"), file + "\tёж 1.mp3\n");
    EXPECT_TRUE(Files::Exists(out + "s/done"));

    const auto none = folder.path + "/none";
    // An empty offer stands for a user who cancels; a file that cannot be read still ends in
    // .done, but leaves no copy.
    const std::pair<const char*, std::string> offers[] = {{"", ".cancel"}, {"/no/such/file", ".done"}};
    for (auto& [offer, answer] : offers) {
        Picker::Offer(offer);
        Picker::Picture(none);
        EXPECT_TRUE(Files::Exists(none + answer) && !Files::Exists(none));
        // Otherwise the marker of this round could answer for a later one.
        Files::Remove(none + answer);
    }
    // An offer serves one call, so by now none is left.
    EXPECT_FALSE(Picker::Picture(none)) << "nobody to ask";
    EXPECT_FALSE(Files::Exists(none + ".cancel"));
}
