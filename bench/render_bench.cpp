// What the player's eye waits for: texts measured, a page turned into triangles, pictures drawn.
#include <benchmark/benchmark.h>

#include "Core/Art.h"
#include "Engine/Image.h"
#include "Engine/Renderer.h"
#include "Engine/Text.h"
#include "bench_stage.h"

using namespace Engine;

namespace {

// Times the steps from text and elements to a picture. The text benchmarks measure the same 400
// strings, once with a font loaded anew each round and once with one that is kept. The others
// build a Page, change something in it or ask for a new drawing, and call Renderer::Refresh; the
// two drawing ones go on to Draw and Read. Counters taken from LastWork describe the last round
// only.
FontPtr LoadInter() {
    auto font = Font::Load("/usr/share/fonts/opentype/inter/Inter-Regular.otf");
    // Without the file at that path the built-in font steps in, so figures from two machines may
    // rest on different fonts.
    return font ? font : Font::BuiltIn();
}

// 400 strings of about 25 letters.
const std::vector<std::string>& Strings10000() {
    static const auto strings = [] {
        const char* words[] = {"Гараж",  "продажа", "автомобиль", "кредит", "номер", "двигатель", "рынок",
                               "сервис", "район",   "водитель",   "сделка", "цена",  "пробег",    "Москва"};
        std::vector<std::string> all;
        for (int i = 0; i < 400; i++) {
            std::string text;
            // The steps of 3 and 5 through 14 words give string 0 the words 0, 5 and 10, and
            // string 1 the words 3, 8 and 13. The words repeat after 14 strings, but the number
            // differs: 0 for string 0, 10866 for string 14. So no two strings are equal.
            for (int k = 0; k < 3; k++) text += std::string(words[(i * 3 + k * 5) % 14]) + (k < 2 ? " " : "");
            all.push_back(text + " " + std::to_string(i * 7919 % 100000) + " ₽");
        }
        return all;
    }();
    return strings;
}

float MeasureAll(const TextStyle& style) {
    float sum = 0;
    for (const std::string& text : Strings10000()) sum += TextMeasure::Width(text, style);
    return sum;
}

void Measure10000Glyphs(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        TextStyle style;
        style.font = LoadInter();  // remembers no word yet
        state.ResumeTiming();
        benchmark::DoNotOptimize(MeasureAll(style));
    }
}
BENCHMARK(Measure10000Glyphs)->Unit(benchmark::kMillisecond);

void Measure10000GlyphsAgain(benchmark::State& state) {
    TextStyle style;
    style.font = LoadInter();
    for (auto _ : state) benchmark::DoNotOptimize(MeasureAll(style));
}
BENCHMARK(Measure10000GlyphsAgain)->Unit(benchmark::kMillisecond);

// --- A page ---

class Page {
  public:
    Page() {
        root = OpenScreen("render_bench");
        auto clip = Object::Create("View", root);
        clip->rect.SetSizeDelta({430, 932});
        clip->Add<RectClip>();
        content = Object::Create("Content", clip);
        content->rect.SetSizeDelta({430, 932});
        font = LoadInter();
    }
    // The body of a destructor runs before the members go, so the app stops while root, content
    // and graphics are still held.
    ~Page() { App::Stop(); }

    // Rows of a panel, an icon and five texts.
    void AddRows(int rows) {
        // Each row adds seven graphics, so 100 rows make the 700 of the benchmark names. Rows are
        // 64 apart and 60 high; the last of 100 lies at y = 440 - 64 * 99 = -5896, far beyond the
        // clip's height of 932.
        for (int i = 0; i < rows; i++) {
            const float y = 440 - 64.0f * float(i);
            Panel({0, y}, {400, 60}, 16, {0.1f, 0.11f, 0.13f, 1});
            Panel({-170, y}, {40, 40}, 12, {0.9f, 0.4f, 0.1f, 1});
            for (int k = 0; k < 5; k++)
                Label({-60 + 40 * float(k), y}, Strings10000()[size_t(i * 5 + k) % 400]);
        }
    }
    void Panel(Vec2 at, Vec2 size, float radius, Color color) {
        auto image = Child(at, size)->Add<Image>();
        image->SetSprite(Art::RoundRect());
        image->SetMode(Image::Mode::Sliced);
        // The multiplier falls as the radius grows: 16 gives 4, 40 gives 1.6. The radius must not
        // be 0.
        image->SetMultiplier(64 / radius);
        image->SetColor(color);
        graphics.push_back(image);
    }
    void Label(Vec2 at, std::string_view text) {
        auto label = Child(at, {90, 20})->Add<Text>();
        label->SetFont(font);
        label->SetText(text.substr(0, 20));
        graphics.push_back(label);
    }
    Ref<Object> Child(Vec2 at, Vec2 size) {
        auto child = Object::Create("Child", content);
        child->rect.SetPosition(at);
        child->rect.SetSizeDelta(size);
        return child;
    }

    Ref<Object> root, content;
    FontPtr font;
    // In the order of creation, which DrawShow relies on when it tells layers from particles by
    // index.
    std::vector<Ref<Graphic>> graphics;
};

void Mesh700Elements(benchmark::State& state) {
    Page page;
    page.AddRows(100);
    App::Step(0.016f, true);
    for (auto _ : state) {
        // Marks each graphic again in each round, since the Refresh before has already dealt with
        // the earlier marks.
        for (auto& graphic : page.graphics) graphic->MarkMesh();
        Renderer::Refresh();
    }
    state.counters["meshes"] = Renderer::LastWork().meshes;
}
BENCHMARK(Mesh700Elements)->Unit(benchmark::kMillisecond);

void Scroll700Elements(benchmark::State& state) {
    Page page;
    page.AddRows(100);
    App::Step(0.016f, true);
    float y = 0;
    for (auto _ : state) {
        // Only the parent moves, by one unit a round; the counters show how many meshes and
        // batches that costs.
        page.content->rect.SetPosition({0, y += 1});
        Renderer::Refresh();
    }
    state.counters["meshes"] = Renderer::LastWork().meshes;
    state.counters["batches"] = Renderer::LastWork().batches;
}
BENCHMARK(Scroll700Elements)->Unit(benchmark::kMillisecond);

void OneTextTicks(benchmark::State& state) {
    Page page;
    page.AddRows(100);
    App::Step(0.016f, true);
    // Needs at least one row on the page. The number set below differs each round, so the text
    // really changes.
    auto text = page.root->GetInside<Text>()[0];
    int i = 0;
    for (auto _ : state) {
        text->SetText(std::to_string(i++));
        Renderer::Refresh();
    }
}
BENCHMARK(OneTextTicks)->Unit(benchmark::kMillisecond);

// --- Drawing, with the software renderer of a machine without a graphics card ---

void DrawPage(benchmark::State& state) {
    Page page;
    page.AddRows(100);
    for (auto _ : state) {
        Renderer::DrawAnew();
        Renderer::Refresh();
        Renderer::Draw();
        Renderer::Read();
    }
    state.counters["calls"] = Renderer::LastWork().drawCalls;
}
BENCHMARK(DrawPage)->Unit(benchmark::kMillisecond);

// The shows: twelve translucent layers over the whole screen and 280 particles, all moving.
void DrawShow(benchmark::State& state) {
    Page page;
    for (int i = 0; i < 12; i++) page.Panel({0, 0}, {430, 900}, 40, {1, 0.5f, 0.2f, 0.06f});
    for (int i = 0; i < 280; i++) page.Panel({0, 0}, {12, 12}, 6, {1, 0.9f, 0.5f, 0.8f});
    int frame = 0;
    for (auto _ : state) {
        frame++;
        // The first 12 graphics are the layers and keep their place; the particles start at index
        // 12. In frame 1 that one gets x = 445 % 400 - 200 = -155 and y = 1095 % 900 - 450 = -255.
        // The remainders keep x within -200 to 199 and y within -450 to 449.
        for (size_t i = 12; i < page.graphics.size(); i++)
            page.graphics[i]->object().rect.SetPosition(
                {float((int(i) * 37 + frame) % 400) - 200, float((int(i) * 91 + frame * 3) % 900) - 450});
        Renderer::Refresh();
        Renderer::Draw();
        Renderer::Read();
    }
    state.counters["calls"] = Renderer::LastWork().drawCalls;
}
BENCHMARK(DrawShow)->Unit(benchmark::kMillisecond);

}  // namespace
