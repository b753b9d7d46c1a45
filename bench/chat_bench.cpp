// A talk of a thousand messages: how long the window takes to open, and whether it scrolls smoothly. What its
// loops cost, and how soon a photo is ready to be sent.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "Engine/Input.h"
#include "Engine/Log.h"
#include "Game/Model.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "Start/Driver/Driver.h"
#include "Start/Launch.h"
#include "UI/Chat/ChatPhotos.h"
#include "UI/Chat/TgChat.h"
#include "UI/Emoji/Gifs.h"
#include "UI/Phone.h"

namespace {

constexpr int Messages = 1000;

void FillChat() {
    const char* texts[] = {"Всем привет!", "Ищу машину до 300 тысяч, желательно с документами и без долгов",
                           "👍", "Торг уместен, звоните после шести", "Продаю 🚗 срочно, причина в описании"};
    Net::Me = std::make_shared<NPlayer>();
    Net::Me->id = 1;
    auto& chat = Net::Chat["global"] = std::make_shared<List<NMsg>>();
    for (int i = 1; i <= Messages; i++) {
        auto m = std::make_shared<NMsg>();
        m->id = i;
        m->from = 1 + i / 3 % 7;
        m->time = 1'760'000'000 + i * 60;
        m->channel = "global";
        m->nick = "Игрок " + std::to_string(m->from);
        m->level = 12;
        m->text = texts[i % 5];
        if (i % 11 == 0) m->replyTo = i - 5, m->replyNick = "Игрок", m->replyText = texts[0];
        chat->push_back(m);
    }
}

double Frame() {
    Engine::App::Step(1 / 60.0f, true);
    return Engine::App::LastFrame().frameMs;
}

void OpenChat(benchmark::State& state) {
    for (auto _ : state) {
        TgChat::Open("global", "Общий чат");
        Frame();
        state.PauseTiming();
        TgChat::Close(true);
        Frame();
        state.ResumeTiming();
    }
}
BENCHMARK(OpenChat)->Unit(benchmark::kMillisecond)->Iterations(20);

// "Показать более ранние", up to the first picture with all of them
void ShowAll(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        TgChat::Open("global", "Общий чат");
        for (int i = 0; i < 30; i++) Frame();
        state.ResumeTiming();
        TgChat::LoadOlder();
        Frame();
    }
}
BENCHMARK(ShowAll)->Unit(benchmark::kMillisecond)->Iterations(5);

// A finger flings the list from one end towards the other; the slowest frame decides whether it is smooth.
void Scroll(benchmark::State& state) {
    TgChat::Open("global", "Общий чат");
    TgChat::LoadOlder();
    TgChat::ScrollEnd();
    for (int i = 0; i < 60; i++) Frame();
    double worst = 0;
    Engine::Vec2 finger;
    int frame = 0;
    for (auto _ : state) {
        const int phase = frame++ % 60;  // eight frames of pulling, then it runs on
        finger = phase == 0 ? Engine::Vec2{500, 1400} : finger - Engine::Vec2{0, phase < 8 ? 100.0f : 0};
        Engine::Input::FeedPointer(0, finger, phase < 8);
        const double ms = Frame();
        worst = std::max(worst, ms);
        state.SetIterationTime(ms / 1000);
    }
    state.counters["slowest_frame_ms"] = worst;
}
BENCHMARK(Scroll)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(300);

// Somebody writes while all the others are on the screen.
void OneMore(benchmark::State& state) {
    TgChat::Open("global", "Общий чат");
    TgChat::LoadOlder();
    TgChat::ScrollEnd();
    for (int i = 0; i < 60; i++) Frame();
    auto& chat = *Net::Chat["global"];
    for (auto _ : state) {
        auto m = std::make_shared<NMsg>(*chat.back());
        m->id++;
        chat.push_back(m);
        TgChat::Fill(true);
        Frame();
    }
}
BENCHMARK(OneMore)->Unit(benchmark::kMillisecond)->Iterations(30);

// Two dozen of them on the screen at once
void Loops(benchmark::State& state) {
    TgChat::Close(true);
    auto screen = U::Stretch(U::New("Loops", Phone::I->fullscreen));
    for (size_t i = 0; i < 24; i++) {
        const auto column = static_cast<float>(i % 4), row = static_cast<float>(i / 4);
        auto cell = U::Place(U::New("Cell", screen), 0, 1, 10 + 100 * column, -60 - 100 * row, 90, 90);
        Gifs::Make(cell, Gifs::All()[i % Gifs::All().size()], 90, 70, 10);
    }
    for (int i = 0; i < 60; i++) Frame();
    for (auto _ : state) state.SetIterationTime(Frame() / 1000);
    screen->Destroy();
    Frame();
}
BENCHMARK(Loops)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(300);

// Of 12 megapixels; a worker does it
void PreparePhoto(benchmark::State& state) {
    constexpr int w = 4000, h = 3000;
    Engine::Pixels shot{w, h, std::vector<uint8_t>(size_t{w} * h * 4, 255)};
    for (int y = 0; y < h; y++)
        for (int x = 0; x < w; x++) shot.rgba[size_t(y * w + x) * 4 + 1] = static_cast<uint8_t>(x * y >> 14);
    const auto jpeg = Engine::Pictures::EncodeJpeg(shot, 90);
    for (auto _ : state) benchmark::DoNotOptimize(ChatPhotos::Prepare(jpeg));
}
BENCHMARK(PreparePhoto)->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace

int main(int count, char** values) {
    Launch launch;
    launch.data = (std::filesystem::temp_directory_path() / "chat_bench").string();
    launch.engine.screen = false;
    launch.engine.stepped = true;
    launch.player = true;
    Engine::Log::SetQuiet(true);
    if (!launch.Start()) return 1;
    Driver driver;
    driver.Wait(0.5);
    Phone::I->Unlock();
    driver.Wait(1);
    FillChat();
    benchmark::Initialize(&count, values);
    benchmark::RunSpecifiedBenchmarks();
    Engine::App::Stop();
    std::filesystem::remove_all(launch.data);
}
