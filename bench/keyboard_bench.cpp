// What typing costs: a keyboard that comes up, a letter with its suggestions, and the words behind them.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "Engine/App.h"
#include "Engine/Log.h"
#include "Engine/Resources.h"
#include "Start/Driver/Driver.h"
#include "Start/Launch.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Keyboard/Spell.h"
#include "UI/Keyboard/WordIndex.h"
#include "UI/Phone.h"

namespace {

// A phone with a free text field on a sheet.
Ref<PhoneInput> Field() {
    // The phone is launched by the first call only, and later calls return the same field.
    // Benchmarks that use it therefore also share its text.
    static Ref<PhoneInput> field = [] {
        Engine::Log::SetQuiet(true);
        Launch launch;
        launch.data = std::filesystem::temp_directory_path() / "keyboard_bench";
        launch.engine.screen = launch.engine.audio = false;
        launch.engine.stepped = launch.player = true;
        launch.Start();
        Ref<PhoneInput> made;
        // `made` is captured by reference and returned below, so the sheet has to be built by
        // then.
        Phone::I->Sheet("Проба", [&](Ui& ui) { made = ui.Input("Текст", "", {}, {.limit = 0}); });
        Driver driver;
        Spell::Warm();
        // Keeps the loading of the dictionary out of the benchmarks: none that calls Field asks
        // for suggestions before Spell::Ready holds.
        driver.WaitFor(Spell::Ready);
        return made;
    }();
    return field;
}

void BuildIndex(benchmark::State& state) {
    // A file that can't be read counts as empty instead of ending the run, so an unexpectedly low
    // `words` counter is the sign of a missing dictionary.
    const auto read = [](const char* path) { return Engine::Resources::TextFile(path).value_or(""); };
    for (auto _ : state) {
        // Reading both files and destroying the index are inside the measured time.
        WordIndex index(read("VendaroDict/ru"), read("VendaroDict/en"), {});
        state.counters["words"] = static_cast<double>(index.Size());
    }
}
BENCHMARK(BuildIndex)->Unit(benchmark::kMillisecond);

void Suggest(benchmark::State& state, const char* word) {
    // Called for its effect alone, since the suggestions need the launched phone and the loaded
    // words.
    Field();
    for (auto _ : state) benchmark::DoNotOptimize(Spell::For(word, 3));
}
BENCHMARK_CAPTURE(Suggest, FirstLetter, "п")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Suggest, KnownWord, "машина")->Unit(benchmark::kMicrosecond);
// One wrong letter in the middle of a known word, so a near match has to be found.
BENCHMARK_CAPTURE(Suggest, Slip, "автомобмль")->Unit(benchmark::kMicrosecond);

void ComesUp(benchmark::State& state) {
    auto field = Field();
    for (auto _ : state) {
        IosKeyboard::Open(field);
        Engine::App::Step(1 / 60.0f);
        // Only opening and the first frame count. The keyboard is then closed and given 20 frames,
        // a third of a second, so the next round starts from a closed one.
        state.PauseTiming();
        IosKeyboard::Close();
        for (int i = 0; i < 20; i++) Engine::App::Step(1 / 60.0f);
        state.ResumeTiming();
    }
}
BENCHMARK(ComesUp)->Unit(benchmark::kMillisecond);

// The whole frame in which a key is pressed.
void Letter(benchmark::State& state) {
    auto field = Field();
    IosKeyboard::Open(field);
    for (int i = 0; i < 30; i++) Engine::App::Step(1 / 60.0f);
    // Together a misspelt word and the space that ends it, so both unfinished and finished words
    // occur.
    const char* letters[] = {"п", "р", "е", "в", "е", "т", " "};
    int i = 0;
    for (auto _ : state) {
        IosKeyboard::Insert(letters[i++ % 7]);
        Engine::App::Step(1 / 60.0f);
        // Empties the field after ten words, so the cost of a letter doesn't grow with the length
        // of the run. The emptying counts towards that iteration.
        if (i % 70 == 0) field->SetText("");
    }
}
BENCHMARK(Letter)->Unit(benchmark::kMillisecond);

}  // namespace
