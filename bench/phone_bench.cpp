// What the player feels of the phone: how long it takes to start, what a resting home screen costs, how long
// an app takes to open.
#include <benchmark/benchmark.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "Apps/ClubWar/WarVictory.h"
#include "Apps/Garage/GarageApp.h"
#include "Apps/Inventory/Items/Item3D.h"
#include "Apps/Inventory/Items/KeyModels.h"
#include "Apps/Inventory/Shelf.h"
#include "Apps/Race/RaceView.h"
#include "Engine/Files.h"
#include "Engine/Input.h"
#include "Engine/Log.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/Player/Registration.h"
#include "Game/Save/Save.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Lots.h"
#include "Start/Driver/Driver.h"
#include "Start/Launch.h"
#include "UI/Phone.h"
#include "UI/Phone/AppView.h"
#include "UI/Shows/Fest.h"
#include "room.h"

namespace {

namespace fs = std::filesystem;
const std::string folder = fs::temp_directory_path() / ("phone_bench." + std::to_string(getuid()));
const std::string copy = folder + ".copy";  // for the programs that are started: one plays a record at a time

Launch Options(const std::string& data = folder) {
    Launch launch;
    launch.data = data;
    launch.engine.screen = false;
    launch.engine.stepped = true;
    return launch;
}

// The whole program, as after a tap on its icon, up to its first picture.
int StartOnce() {
    Engine::Log::SetQuiet(true);
    if (!Options(copy).Start()) return 1;
    Engine::App::Step(1 / 60.0f, true);
    _exit(0);
}

// A player of many months: a full garage, and two megabytes in all.
void GrowSave() {
    for (int i = 0; i < 300; ++i) {
        auto car = std::make_shared<Car>();
        car->id = Game::NextId();
        car->model = i % 200;
        car->color = i % 13;
        car->registered = true;
        car->plateNum = "А" + std::to_string(100 + i) + "ВС";
        car->plateReg = "77";
        Game::S->cars.push_back(car);
    }
    for (int i = 0; i < 16000; ++i)
        Game::S->jobHistory.push_back("Смена в автомойке, оплата 12 500 ₽, смена " + std::to_string(i));
    for (int i = 0; i < 20; ++i) {
        Game::S->lots.push_back(Game::GenLot(Game::Now(), 3000, false, false));
        Game::S->lots.back()->id = 1000 + i;
        Game::S->lots.back()->color = i % 13;
    }
    Game::SaveNow();
}

void StartToFirstPicture(benchmark::State& state) {
    fs::remove_all(copy);
    fs::copy(folder, copy, fs::copy_options::recursive);
    for (auto _ : state) {
        pid_t child = fork();
        if (child == 0) {
            execl("/proc/self/exe", "phone_bench", "--start-once", nullptr);
            _exit(1);
        }
        int result = 0;
        waitpid(child, &result, 0);
        if (result != 0) state.SkipWithError("the game did not start");
    }
}
BENCHMARK(StartToFirstPicture)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(10);

// The main thread's share of a frame, as the engine counts it: without the graphics driver.
void Frames(benchmark::State& state, bool draw) {
    for (auto _ : state) {
        Engine::App::Step(1 / 60.0f, draw);
        state.SetIterationTime(Engine::App::LastFrame().frameMs / 1000);
    }
}

void IdleHomeScreen(benchmark::State& state) {
    Driver driver;
    Phone::I->GoHome();
    driver.Wait(5);
    Frames(state, true);
}
BENCHMARK(IdleHomeScreen)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(300);

// From the tap to the finished page, the slowest frame. The first time an app also paints its pictures. Of
// several later openings the best counts.
double SlowestFrame(AppId app) {
    double slowest = 0;
    Phone::I->OpenApp(app);
    for (int i = 0; i < 45; ++i) {
        Engine::App::Step(1 / 60.0f, true);
        slowest = std::max(slowest, Engine::App::LastFrame().busyMs);
    }
    Phone::I->GoHome();
    Driver().Wait(1);
    return slowest;
}

void OpenApp(benchmark::State& state, AppId app, int times) {
    const double limit = 6.9 * Room();  // one picture at 144 Hz: above it the player sees a jerk
    double slowest = SlowestFrame(app);
    for (int i = 1; i < times; ++i) slowest = std::min(slowest, SlowestFrame(app));
    if (slowest > limit) return state.SkipWithError(("jerks: " + Fmt::Dec(slowest) + " ms").c_str());
    for (auto _ : state) state.SetIterationTime(slowest / 1000);
}

void OpenEachApp() {
    for (int32_t i = 0; i < AppCount; ++i) {
        const auto app = static_cast<AppId>(i);
        if (!Phone::I->AppOf(app)) continue;
        for (auto [when, times] : {std::pair{"first", 1}, std::pair{"again", 3}})
            benchmark::RegisterBenchmark(("OpenApp/" + AppName(app) + "/" + when).c_str(), OpenApp, app,
                                         times)
                ->Unit(benchmark::kMillisecond)
                ->UseManualTime()
                ->Iterations(1);
    }
}

// 300 cars: the garage with all of them on one page, as rows or as tiles with photos.
void OpenGarage(Driver& driver, int view) {
    Phone::I->GoHome();
    driver.Wait(1);
    Phone::I->OpenApp(AppId::Garage);
    GarageApp::choice->view = view;
    GarageApp::choice->most = 300;
    driver.Wait(1);
    Engine::App::Step(1 / 60.0f, true);
}

// A finger flings the list from one end towards the other; the slowest frame decides whether it is smooth.
void ScrollGarage(benchmark::State& state) {
    Driver driver;
    OpenGarage(driver, static_cast<int>(state.range(0)));
    double worst = 0;
    Engine::Vec2 finger{500, 1200};
    int frame = 0;
    for (auto _ : state) {
        const int phase = frame++ % 60;  // eight frames of pulling, then it runs on
        finger = phase == 0 ? Engine::Vec2{500, 800} : finger + Engine::Vec2{0, phase < 8 ? 100.0f : 0};
        Engine::Input::FeedPointer(0, finger, phase < 8);
        Engine::App::Step(1 / 60.0f, true);
        const double ms = Engine::App::LastFrame().frameMs;
        worst = std::max(worst, ms);
        state.SetIterationTime(ms / 1000);
    }
    state.counters["slowest_frame_ms"] = worst;
}
BENCHMARK(ScrollGarage)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(300);

// The page after another filter was chosen or something was searched for.
void SearchGarage(benchmark::State& state) {
    Driver driver;
    OpenGarage(driver, 1);
    GarageApp::choice->most = GarageApp::Page;
    for (auto _ : state) {
        GarageApp::choice->search = GarageApp::choice->search.empty() ? "777" : "";
        Phone::I->View()->Rebuild();
        Engine::App::Step(1 / 60.0f);
    }
    GarageApp::choice->search = "";
}
BENCHMARK(SearchGarage)->Unit(benchmark::kMillisecond)->Iterations(100);

// The show of a race with as many cars as a room takes, while they drive.
void WatchRace(benchmark::State& state) {
    NRaceRoom room{.id = 1, .startAt = int64_t(Game::Now()) - 8, .seed = 7, .track = 4};
    for (int i = 0; i < 8; i++)
        room.racers.push_back(
            {.id = i + 1, .nick = "Гонщик", .car = "Lada", .place = i + 1, .time = 90.0f + i});
    RaceView::Watch(room, true);
    Driver().Wait(2);
    Frames(state, true);
    Stage::Top()->Close();
}
BENCHMARK(WatchRace)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(600);

// The New Year's greeting: rockets, paper, snow and a garland at once.
void NewYearShow(benchmark::State& state) {
    Fest::Preview(Fest::NewYearSample());
    Driver().Wait(1);
    Frames(state, true);
    Stage::Top()->Close();
}
BENCHMARK(NewYearShow)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(600);

// A club has won a city: the whole show, from the frame in which the server's word comes.
void WarIsWon(benchmark::State& state) {
    NWarEnd end{.id = 1, .city = "Казань", .winner = 1};
    end.a = {.name = "Северные Волки", .tag = "NORTH", .color = "#3B82F6", .score = 1'284'350};
    end.b = {.name = "Медведи", .tag = "БЕР", .color = "#22C55E", .score = 984'120};
    Phone::I->Tween(0.1f, [](float) {}, [end] { WarVictory::Show(end); });
    double slowest = 0;
    for (auto _ : state) {
        Engine::App::Step(1 / 60.0f, true);
        slowest = std::max(slowest, Engine::App::LastFrame().busyMs);
        state.SetIterationTime(Engine::App::LastFrame().busyMs / 1000);
    }
    state.counters["slowest_ms"] = slowest;
}
BENCHMARK(WarIsWon)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(1500);

// Jewellery while one looks at it: a page of the rarest items with all their lights, and a key that turns.
void LookAt(benchmark::State& state, const Ui::Build& jewellery) {
    Phone::I->OpenApp(AppId::Inventory);
    Driver().Wait(1);
    Phone::I->View()->Push("", jewellery);
    Driver().Wait(2);  // everything is built and painted
    Frames(state, true);
    Phone::I->GoHome();
}

void RarePage(benchmark::State& state) {
    LookAt(state, [](Ui& ui) {
        InvItem item;
        item.kind = "key";
        item.rarity = 5;
        item.design = KeyModels::Gold;
        Case::Page(ui, Case::Items(Inventory::PerPage, item));
    });
}
BENCHMARK(RarePage)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(300);

void TurningKey(benchmark::State& state) {
    LookAt(state, [](Ui& ui) {
        auto area = U::New("Area", ui.Root);
        U::LE(area, 300);
        auto key = U::Stretch(U::New("Key", area))->Add<Item3D>();
        key->SetKey(KeyModels::Hyper, Engine::White, Engine::White, true, true);
    });
}
BENCHMARK(TurningKey)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(300);

}  // namespace

int main(int count, char** values) {
    if (count > 1 && std::string(values[1]) == "--start-once") return StartOnce();
    fs::remove_all(folder);
    Engine::Log::SetQuiet(true);
    auto launch = Options();
    launch.player = true;
    launch.engine.width = 360, launch.engine.height = 800;  // filling pixels counts nowhere, and takes long
    if (!launch.Start()) return 1;
    GrowSave();
    Driver driver;
    driver.Wait(0.5);
    Phone::I->Unlock();
    driver.Wait(1);
    OpenEachApp();
    benchmark::Initialize(&count, values);
    benchmark::RunSpecifiedBenchmarks();
    Engine::App::Stop();
    Game::SaveNow();  // nothing is written after this
    fs::remove_all(folder);
    fs::remove_all(copy);
}
