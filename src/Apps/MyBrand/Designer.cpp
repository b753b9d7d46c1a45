// The designer: a car of one's own, with all that it will cost and how it will drive.
#include <algorithm>

#include "Apps/MyBrand/MyBrandApp.h"
#include "Core/Art.h"
#include "Core/CustomArt.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/DataRules.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

using App = MyBrandApp;

struct Choice {
    std::string name;
    int32_t style = 0, cls = 1, engine = 1, quality = 1;
    size_t run = 2;  // of Limits
    std::vector<int32_t> colors{4, 0, 1};
    int32_t preview = 4;  // place among them of the one that is shown

    int32_t Shown() const {
        return colors.empty() ? 0
                              : colors[size_t(std::clamp<int32_t>(preview, 0, int32_t(colors.size()) - 1))];
    }
    std::string Name() const { return Strings::Trim(name); }
};
Game::OfPlayer<Choice> choice;

// What the choices come to
struct Figures {
    int32_t run = CustomCars::Limits[choice->run];
    int64_t unit = CustomCars::UnitCost(choice->style, choice->cls, choice->engine, choice->quality);
    int64_t value = CustomCars::MarketValue(unit, choice->quality, run);
    int64_t development = CustomCars::RnD(unit);
    int64_t price = Data::RoundTo(value * 11 / 10, 10'000);
    CustomCars::Perf perf =
        CustomCars::DesignPerf(choice->style, choice->cls, choice->engine, choice->quality);
};

// The choices ----------------------------------------------------------------------------------------------

std::string Title(const std::string& brand) {
    return Strings::Literal(brand + " " + (choice->Name().empty() ? "…" : choice->Name()));
}

// The name stands on the picture while it is being typed.
void PictureAndName(Ui& ui, const std::string& brand) {
    auto photo = App::BodyArt(ui.Root, choice->style, choice->Shown(), 18);
    U::LE(photo, 200);
    auto title = Ellipsis::Line(photo, Title(brand), 18, White, U::Wt::Bold);
    U::TopStrip(title, 10, 24, 14, 14);
    ui.Caption("Название модели");
    ui.Input("Например: Atlant GT", choice->name,
             [=](auto& text) {
                 choice->name = text;
                 if (title) title->object().Get<Ellipsis>()->Set(Title(brand));
             },
             {.limit = CustomCars::LongestName, .icon = Ic::Car});
}

void Bodies(Ui& ui) {
    ui.Caption("Кузов — машины, которых не существует");
    Ui strip = ui.In(ui.Carousel(112, 10));
    for (int32_t i = 0; i < int32_t(CustomArt::Styles.size()); i++) {
        const bool chosen = i == choice->style;
        auto card = U::Img(strip.Root, chosen ? App::Gold.WithAlpha(0.25f) : White.WithAlpha(0.05f), 14, "S");
        U::LE(card, {.h = 112, .w = 160, .flexW = 0});
        if (chosen) Ui::Border(card, 14, 0.8f);
        auto body = App::BodyArt(card, i, choice->Shown(), 10);
        U::TopStrip(body, 4, 82, 4, 4);
        U::BottomStrip(
            U::TxtW(card, CustomArt::Styles[size_t(i)], 12, White, Align::MiddleCenter, U::Wt::SemiBold), 6,
            18);
        U::Clickable(card, [i, refresh = ui.Refresh] {
            choice->style = i;
            refresh();
        });
    }
    ui.Sub(CustomArt::StyleDesc[size_t(choice->style)], 12);
}

void Motors(Ui& ui) {
    ui.Caption("Что под капотом");
    auto list = ui.List();
    for (int32_t i = 0; i < int32_t(CustomCars::Engines.size()); i++) {
        const auto& motor = CustomCars::Engines[size_t(i)];
        const bool chosen = i == choice->engine;
        list.Item(
            motor.ev ? Ic::Bolt : Ic::Gauge, chosen ? App::Gold : App::Idle, motor.name,
            Fmt::Plain(motor.hp) + " л.с.", (chosen ? "✓ " : "") + Fmt::Short(motor.cost),
            [i, refresh = ui.Refresh] {
                choice->engine = i;
                refresh();
            },
            chosen ? MaybeColor(App::Gold) : MaybeColor());
    }
}

template <class T>
void Segments(Ui& ui, const std::string& caption, const std::vector<std::string>& items, T Choice::* which) {
    ui.Caption(caption);
    ui.Segments(items, int((*choice).*which), [which, refresh = ui.Refresh](int picked) {
        (*choice).*which = T(picked);
        refresh();
    });
}

// One colour at least stays.
void Toggle(int32_t color) {
    auto& colors = choice->colors;
    const auto there = std::ranges::find(colors, color);
    if (there == colors.end() && std::ssize(colors) < NBModelReq::MostColors)
        colors.push_back(color);
    else if (there != colors.end() && colors.size() > 1)
        colors.erase(there);
    const auto now = std::ranges::find(colors, color);
    choice->preview = now == colors.end() ? -1 : int32_t(now - colors.begin());
}

void Paints(Ui& ui) {
    ui.Caption("Цвета выпуска (нажмите, чтобы добавить или убрать)");
    Ui row = ui.In(ui.Flow(8));
    for (int32_t i = 0; i < int32_t(Art::CarColorHex.size()); i++) {
        const bool chosen = std::ranges::count(choice->colors, i) > 0;
        auto swatch =
            U::Img(row.Root, U::Hex(Art::CarColorHex[size_t(i)]).WithAlpha(chosen ? 1 : 0.35f), 16, "C");
        U::LE(swatch, {.h = 34, .w = 34, .flexW = 0});
        if (chosen) Ui::Border(swatch, 16, 0.95f);
        U::Clickable(swatch, [i, refresh = ui.Refresh] {
            Toggle(i);
            refresh();
        });
    }
}

void Choices(Ui& ui) {
    Bodies(ui);
    Segments(ui, "Класс и салон", {CustomCars::Classes.begin(), CustomCars::Classes.end()}, &Choice::cls);
    Motors(ui);
    Segments(ui, "Качество комплектующих", {"OEM", "Стандарт", "Германия", "Ручная"}, &Choice::quality);
    const auto quality = size_t(choice->quality);
    ui.Sub(std::string(CustomCars::Qualities[quality]) + " — " + CustomCars::QualityDesc[quality], 12);
    Paints(ui);
    std::vector<std::string> runs;
    for (const int32_t run : CustomCars::Limits) runs.push_back(Fmt::Plain(run) + " шт.");
    Segments(ui, "Тираж (лимитированный выпуск)", runs, &Choice::run);
}

// The figures ----------------------------------------------------------------------------------------------

void Results(Ui& ui, const Figures& is) {
    ui.Section("Характеристики");
    Ui tiles = ui.In(ui.Grid(2, 58, 8));
    App::Tile(tiles, "Мощность", Fmt::Plain(int64_t(is.perf.hp)) + " л.с.", App::Red);
    App::Tile(tiles, "0–100", Fmt::Dec(is.perf.accel) + " с", App::Gold);
    App::Tile(tiles, "Максималка", Fmt::Plain(int64_t(is.perf.top)) + " км/ч", App::Blue);
    App::Tile(tiles, "Управляемость", Fmt::Plain(int64_t(is.perf.handling)), App::Green);

    ui.Section("Экономика");
    Ui card = ui.In(ui.Card(14, 4));
    constexpr int size = 13;  // what they are called is long
    card.KV("Разработка и оснастка (один раз)", Fmt::Rub(is.development), App::Red, size);
    card.KV("Себестоимость 1 машины", Fmt::Rub(is.unit), {}, size);
    card.KV("Рыночная цена (с учётом тиража)", Fmt::Rub(is.value), App::Green, size);
    card.KV("Весь тираж обойдётся", Fmt::Rub(is.unit * is.run), {}, size);
    card.Sub("Цену продажи назначаете вы — её можно менять в любой момент.", 11);
}

void Develop(const Action& close, const NBrand& brand, const Choice& wish, const Figures& is) {
    const auto full = brand.name + " " + wish.Name();
    App::asking.Pay({is.development, "Разработка модели " + full, "Возврат: разработка модели"},
                    "/api/brand/model",
                    NBModelReq{.name = wish.Name(),
                               .body = wish.style,
                               .cls = wish.cls,
                               .hp = int32_t(is.perf.hp),
                               .engine = wish.engine,
                               .quality = wish.quality,
                               .limit = is.run,
                               .cost = is.unit,
                               .price = is.price,
                               .value = is.value,
                               .colors = wish.colors,
                               .accel = is.perf.accel,
                               .top = is.perf.top,
                               .handling = is.perf.handling},
                    [close](auto&) {
                        choice->name.clear();
                        Sfx::Win();
                        Game::AddXp(200);
                        Phone::I->Toast("Модель готова! Запустите производство на заводе");
                        if (close) close();
                    });
}

// With the figures that the player has before him
void Confirm(const Action& close, const NBrand& brand, const Figures& is) {
    const Choice wish = *choice;
    if (wish.Name().empty()) return Phone::I->Toast("Придумайте название модели", true);
    const auto same = Strings::Lower(wish.Name());
    if (std::ranges::any_of(brand.models, [&](auto& model) { return Strings::Lower(model.name) == same; }))
        return Phone::I->Toast("Такая модель уже есть", true);
    Phone::I->Alert("Разработать " + Strings::Literal(brand.name + " " + wish.Name()) + "?",
                    "Инженеры, прототипы, краш-тесты и оснастка конвейера: " + Fmt::Rub(is.development) +
                        ". Деньги не возвращаются." + Game::BesidesAccount(is.development),
                    {{"Отмена", {}, Btn::Ghost},
                     {"Разработать", [=] { Develop(close, brand, wish, is); }, Btn::Primary}});
}

}  // namespace

void MyBrandApp::Designer(Ui& ui) {
    const auto brand = Mine();
    if (!brand) return ui.Empty(Ic::Star, "Сначала марка", "");
    PictureAndName(ui, brand->name);
    Choices(ui);
    const Figures is;
    Results(ui, is);
    if (std::ranges::any_of(brand->models, [](auto& model) { return model.baseModel < 0; }))
        ui.Sub("Хорошо продаётся только самая прибыльная из ваших разработок, остальные — в 10 раз хуже.",
               12);
    const bool rich = Game::Spendable() >= is.development;
    ui.Button(asking ? "Разрабатываем…"
              : rich ? "Разработать за " + Fmt::Short(is.development)
                     : "Нужно " + Fmt::Short(is.development) + " на счёте",
              [brand, is, close = ui.Close] { Confirm(close, *brand, is); },
              {.icon = Ic::Wrench, .enabled = rich && !asking, .h = 52});
}
