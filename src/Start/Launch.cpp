/*
 * Turns command line options into a Launch and brings the game up from it. Start goes through its
 * steps in a fixed order: folders, the claim on them, the server's folder, the window, the
 * network, the player's record and at last the phone. A step that fails before the phone tells the
 * player why and ends Start with false, while a bad option ends the whole program before Start is
 * reached.
 */
#include "Start/Launch.h"

#include <cstdio>
#include <cstdlib>

#include "Core/Art.h"
#include "Engine/Device.h"
#include "Engine/Files.h"
#include "Engine/Log.h"
#include "Engine/Prefs.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"
#include "Game/Model.h"
#include "Game/Player/Registration.h"
#include "Game/Save/Save.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Net.h"
#include "Net/Link/Sec.h"
#include "Net/Sync/ServerFolders.h"
#include "Start/Apps.h"
#include "UI/Cars/PhotoSource.h"
#include "UI/FirstRun/StudioIntro.h"
#include "UI/FirstRun/Terms.h"
#include "UI/Online/AccountGate.h"
#include "UI/Online/WhatsNew.h"
#include "UI/Phone.h"
#include "UI/Phone/Hooks.h"
#include "UI/Tutor/Tutor.h"

using namespace Engine;

namespace {

// Exits with 2, the same code that main returns for an unknown option. It never returns, so
// callers may go on as if the value were good.
[[noreturn]] void Refuse(const std::string& option, const std::string& value,
                         const char* why = "makes no sense") {
    std::fprintf(stderr, "%s: \"%s\" %s\n", option.c_str(), value.c_str(), why);
    std::exit(2);
}

int Number(const std::string& option, const std::string& value) {
    auto number = Strings::ToInt(value);
    // Accepts 0 to 16384, both included. Checking the range first keeps the cast to int below from
    // cutting anything off.
    if (!number || *number < 0 || *number > 16384) Refuse(option, value);
    return static_cast<int>(*number);
}

void SetSize(App::Options& engine, const std::string& value) {
    // "450x976" gives two parts; "450" or "450x976x2" gives another count and is refused.
    auto parts = Strings::Split(value, "x");
    if (parts.size() != 2) Refuse("--size", value);
    engine.width = Number("--size", parts[0]);
    engine.height = Number("--size", parts[1]);
}

// With a part of the key the game would begin as without one: everybody on the way could read the phone's id, which
// opens the account.
std::string KeyFile(const std::string& file) {
    if (Sec::ServerKeyIn(Files::Read(file).value_or("")).empty())
        Refuse("--server-key", file, "is no copy of the server's public.key");
    return file;
}

}  // namespace

Launch Launch::From(std::vector<std::string>& arguments) {
    Launch launch;
    std::vector<std::string> rest;
    for (size_t i = 0; i < arguments.size(); ++i) {
        auto& option = arguments[i];
        // Moves i on to the value, so the loop doesn't take it for an option. It must be called
        // once per option; as the last argument, an option has no value and is refused.
        auto value = [&]() -> std::string {
            if (i + 1 == arguments.size()) Refuse(option, "");
            return arguments[++i];
        };
        if (option == "--data")
            launch.data = value();
        else if (option == "--server")
            launch.server = Net::CleanUrl(value());
        else if (option == "--server-key")
            launch.serverKey = KeyFile(value());
        else if (option == "--photos")
            launch.photos = value();
        else if (option == "--size")
            SetSize(launch.engine, value());
        else if (option == "--safe-top")
            launch.engine.safe.top = static_cast<float>(Number("--safe-top", value()));
        else if (option == "--safe-bottom")
            launch.engine.safe.bottom = static_cast<float>(Number("--safe-bottom", value()));
        else if (option == "--headless")
            launch.engine.screen = false;
        else
            rest.push_back(option);
    }
    // The caller's list now holds only what was not recognised, in its old order, so an empty list
    // means that everything was understood.
    arguments = rest;
    return launch;
}

bool Launch::Start() {
    Device::UseUtf8();
    engine.title = "Вендаро Авто";
    engine.name = "vendaro-auto";
    engine.icon = "VendaroBrand/logo";
    // Another player's window doesn't lie exactly over the first one's.
    constexpr size_t places = 5;
    // The remainder is 0 to 4, so the place is 0 to 0.4. The same folder gives the same place
    // within one build; without a folder the default stays.
    if (!data.empty()) engine.place = static_cast<float>(std::hash<std::string>()(data) % places) / 10;
    engine.background = {0x05 / 255.0f, 0x05 / 255.0f, 0x07 / 255.0f, 1};
    // Comes before the claim and the reads and writes below, which depend on the folders.
    Files::SetFolders(data, data.empty() ? "" : data + "/cache");
    // Without a window there may be nobody to see a dialog, so the reason goes to the log. Returns
    // false so that a failing step can leave Start in one line.
    const auto refuse = [this](const std::string& why) {
        engine.screen ? Device::Tell(engine.title, why) : Log::Warning(why);
        return false;
    };
    if (!Files::Occupy(2))
        return refuse("Игра уже открыта на этом компьютере. Закройте её и попробуйте снова.");
    // ./play names the server that runs here; at 5080 may be another user's.
    if (Net::OnThisMachine(server) || server.starts_with("http://0.0.0.0:")) Net::LocalUrl = server;
    // Playing alone skips this block and Net::Start below. An address is enough to go online, even
    // when online is false.
    if (online || !server.empty()) {
        // A missing or unreadable file gives an empty text here and doesn't stop the start; only
        // the option --server-key insists on a usable key.
        const auto key = Sec::ServerKeyIn(Files::Read(serverKey).value_or(""));
        if (!ServerFolders::Open(server.empty() ? ServerFolders::LastAddress() : server, key))
            return refuse("На диске нет места. Освободите его и попробуйте снова.");
    }
    Art::Prepare();  // while the window opens
    // Tables are built on their first use: the first login need not wait for these.
    Worker::Start([] { return Data::Cars(), Data::Regions(), Data::Props(), true; });
    if (!App::Start(engine))
        return refuse("Окно игры не открылось: здесь нет экрана или нечем рисовать (нужен OpenGL ES 3).");
    if (!photos.empty()) PhotoSource::SetAddresses(photos);
    if (online || !server.empty()) Net::Start();
    // Gives scripts and tests a player who is ready to play: registered if the folder had none,
    // and past the terms, the account gate and the news. An existing record keeps its name and
    // tutor state.
    if (player) {
        Game::Load();
        if (!Game::S->registered) {
            Game::Register("Орлов", "Максим", "Игоревич", 0, 0, "");
            Game::S->tutor = Tutor::Done;  // scripts know what they do
            Game::SaveNow();
        }
        if (!Terms::Accepted()) Terms::Accept();  // also a newer version of them
        AccountGate::Excuse();
        WhatsNew::MarkSeen();
    }
    // Set before StartPhone, so that the hook is in place when the phone comes up.
    if (intro) PhoneHooks::PlayIntro = StudioIntro::Show;
    return static_cast<bool>(StartPhone());
}
