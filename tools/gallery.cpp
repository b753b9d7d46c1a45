// Gallery: every widget of the kit on a phone of its own, in a plain and a metal theme.
//
//     gallery                  a window to try them in; --metal for the metal theme
//     gallery --pictures DIR   a picture of each page, and of all pages side by side
//     gallery --script FILE    without a screen, driven by a script (its commands: drive --help)
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Input.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Player/Review.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Start/Driver/Driver.h"
#include "Start/Launch.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Keyboard/Spell.h"
#include "UI/Kit/SignaturePad.h"
#include "UI/Lux.h"
#include "UI/Motion/Spinner.h"
#include "UI/Phone.h"
#include "UI/Phone/AppView.h"
#include "UI/Phone/SheetView.h"
#include "UI/Widgets.h"
#include "gallery/pages.h"

using namespace Engine;

namespace {

// What the widgets show

Car MakeCar(const char* name, int year, float cond, int color) {
    // The model is an index into Data::Cars(), counted up until a name begins with the given text.
    // The text must match a car of the table, or the index ends up past the last one.
    Car car;
    for (auto& model : Data::Cars()) {
        if (model.name.starts_with(name)) break;
        car.model++;
    }
    car.id = 7 + car.model;
    car.year = year;
    car.color = color;
    car.cond = cond;
    car.mileage = 84'300;
    car.registered = true;
    car.plateNum = "О777ОО";
    car.plateReg = "77";
    // Counted from the game's present, so the date lies ahead whenever the gallery is run.
    car.osagoUntil = Game::Now() + 12 * 300;
    return car;
}

std::vector<Review> Opinions() {
    return {{"Марина К.", "Машина как в описании, документы готовы за пять минут.", 5, 3, 5400},
            {"Игорь", "Торг был честный. Колодки пришлось менять самому.", 4, 8, 260'000}};
}

// What a visitor does on a page before its picture is taken.

void Wait(float seconds) { Driver().Wait(seconds); }

// Signs the pad as a finger would: 121 pointer positions, with the app stepped after each one so
// that it sees them as a movement and not as one jump. The result goes into the game's state,
// where pages built later can use it.
void Sign(const Theme&) {
    auto pad = App::FindAnywhere<SignaturePad>();
    Rect& rect = pad->object().rect;
    Box box = rect.Local();
    float pixels = U::RootCanvas(pad)->ScaleFactor();
    for (int i = 0; i <= 120; i++) {
        // The stroke is a row of loops, 34 radians or about five and a half turns, drifting right
        // while their height shrinks from 0.28 to 0.08 of the pad. In fractions of the pad it runs
        // from (0.23, 0.5) to about (0.74, 0.54).
        float t = static_cast<float>(i) / 120, turn = 34 * t;
        Vec2 at{0.18f + 0.6f * t + 0.05f * std::cos(turn), 0.5f + (0.28f - 0.2f * t) * std::sin(turn)};
        // The point goes from the pad's own box to the canvas and then, by the scale factor, to
        // screen pixels. The last argument is false only at i = 120, which lifts the finger and
        // ends the stroke.
        Input::FeedPointer(0, rect.ToWorld({box.x + at.x * box.w, box.y + at.y * box.h}) * pixels, i < 120);
        App::Step(1 / 60.0f);
    }
    Game::S->signature = pad->Encode();
}

// Focus comes first so that the text has a field to go to. The loop then lets the app run in steps
// of a tenth of a second until Spell is ready, so the picture doesn't depend on how long that
// takes.
void Write(const Theme&) {
    App::FindAnywhere<PhoneInput>()->Focus();
    while (!Spell::Ready()) Wait(0.1f);
    Input::FeedText("Здравствуйте! Торг умесен");
}

// Opens the sheet, gives it a second, and then presses two of its buttons through their handlers,
// without a pointer.
void AskForAnAmount(const Theme& theme) {
    Widgets::AmountSheet(
        "Перевод", "Без комиссии", 1'284'500, 100,
        [](int64_t sum) { Phone::I->Toast("Переведено " + Fmt::Rub(sum)); }, &theme);
    Wait(1);
    // The buttons are the seventh and eighth in the order in which the overlay lists them. A
    // button added before them in the sheet, or another sheet lying open, shifts these places.
    for (int i = 0; i < 2; i++) Phone::I->overlay->GetInside<Button>()[6 + i]->onClick();
}

// The pages

void Buttons(Ui& ui) {
    static const std::pair<const char*, Btn> styles[] = {
        {"Купить", Btn::Primary},     {"Предложить цену", Btn::Secondary},
        {"Удалить", Btn::Danger},     {"Отмена", Btn::Ghost},
        {"Получить", Btn::Success},   {"Подробнее", Btn::Dark},
        {"Показать ещё", Btn::Glass}, {"Фильтры", Btn::Outline}};
    // Takes the styles in pairs, two buttons to a row, so eight entries make four rows. The inner
    // loop reads i + 1 unchecked, so the table must keep an even length.
    for (size_t i = 0; i < std::size(styles); i += 2) {
        Ui row = ui.In(ui.Row(50));
        for (size_t k = i; k < i + 2; k++) row.FlexButton(styles[k].first, {}, styles[k].second);
    }
    ui.Button("Оформить страховку", [] {}, {.icon = Ic::Shield});
    ui.Button("Нет свободных мест", {}, {.enabled = false});
    Ui small = ui.In(ui.Row(34));
    small.FlexText("Маленькая кнопка", 15, ui.T.sub);
    small.SmallButton("Выбрать", {}, Btn::Secondary);
    Ui icons = ui.In(ui.Row());
    icons.IconButton(Ic::Swap, "Перевод", U::Hex("#2563EB"), {});
    icons.IconButton(Ic::Qr, "Оплата", U::Hex("#7C3AED"), {});
    icons.IconButton(Ic::Piggy, "Копилка", U::Hex("#DB2777"), {});
    icons.IconButton(Ic::History, "История", U::Hex("#0D9488"), {});

    ui.Section("Метки", "Все", [] {});
    Ui flow = ui.In(ui.Flow());
    // The first entry spells out std::pair, and from it the plain braces after it get their type.
    // Whoever reorders the list must keep a spelled-out pair in it.
    for (auto [text, color] : {std::pair{"Новая", "#22C55E"},
                               {"Торг уместен", "#3B82F6"},
                               {"Срочно", "#F87171"},
                               {"Один владелец", "#A78BFA"},
                               {"Аукцион", "#F59E0B"}})
        flow.Chip(text, U::Hex(color));
    flow.Chip("VIP", U::Hex("#C9982B"), {.solid = true});
}

void Lists(Ui& ui) {
    ui.Section("Гараж", "Изменить", [] {});
    auto list = ui.List();
    list.Item(Ic::Car, U::Hex("#3B82F6"), "Машины", "3 из 4 мест занято", "3", [] {});
    list.Item(Ic::Wrench, U::Hex("#F59E0B"), "Мастерская", "Замена масла, ещё 2 минуты", "", [] {});
    list.Item(
        Ic::Warn, U::Hex("#F87171"), "Штрафы", "Скидка 50% до конца дня", Fmt::Rub(1500), [] {},
        U::Hex("#F87171"));
    ui.Section("Настройки");
    auto settings = ui.List();
    settings.Toggle(Ic::Bell, U::Hex("#EF4444"), "Уведомления", "Баннеры и звук", true, {});
    settings.Toggle(Ic::Moon, U::Hex("#6366F1"), "Тихий режим", "", false, {});
    ui.Empty(Ic::Search, "Ничего не найдено", "Измените фильтры или загляните позже");
}

void Values(Ui& ui) {
    Ui tiles = ui.In(ui.Grid(2, 66));
    tiles.Stat(Ic::Wallet, "На счёте", Fmt::Rub(1'284'500), U::Hex("#22C55E"));
    tiles.Stat(Ic::Car, "Продано машин", "48", U::Hex("#3B82F6"));
    tiles.Stat(Ic::Star, "Рейтинг", "4.83", U::Hex("#FBBF24"));
    // Gets the present text and also the function itself, so that the tile can ask for the time
    // again while the page is open.
    tiles.Stat(Ic::Clock, "В игре", Game::Clock(), U::Hex("#A78BFA"), Game::Clock);

    Ui card = ui.In(ui.Card());
    card.KV("Пробег", Fmt::Km(84'300));
    card.KV("Прибыль за день", Fmt::RubSigned(126'000), U::Hex("#4ADE80"));
    card.KVLive("До конца дня", [] { return Fmt::Timer(Game::DayEndsIn()); });
    card.Bar(0.64f, ui.T.accent);
    // The job began 70 ago and ends in 110, so 70 of 180, about 39%, is done when the page is
    // built. Both ends hang on the game clock, so the bar looks alike on every run.
    Widgets::BusyProgress(card, Game::Now() - 70, Game::Now() + 110, "Полировка");

    Ui rings = ui.In(ui.Row(84, 18, Align::MiddleCenter));
    for (auto [part, color] : {std::pair{0.82f, "#22C55E"}, {0.55f, "#F59E0B"}, {0.27f, "#F87171"}}) {
        // The ring takes a fraction and the label a percentage, 0.82 and 82. The label is made in
        // the ring's parent and stretched over it, which puts the centred text in the middle of
        // the ring.
        auto ring = rings.Ring(part, U::Hex(color), 84);
        auto label = U::TxtW(ring->object().Parent(), Fmt::Pct(part * 100), 16, ui.T.text,
                             Align::MiddleCenter, U::Wt::Bold);
        U::Stretch(label);
    }
    Ui week = ui.In(ui.Card());
    week.Caption("Доход за неделю");
    // Values and day names are matched by place, so both lists need the same length, here seven.
    week.MiniBars({12, 18, 9, 22, 31, 27, 36}, ui.T.accent, 80, {"пн", "вт", "ср", "чт", "пт", "сб", "вс"});
    Ui steps = ui.In(ui.Card(16, 2));
    steps.Timeline({"Заявка принята", "Машина в пути", "Выдача в салоне"}, 1);
}

void Money(Ui& ui) {
    Ui hero = ui.In(ui.Hero(ui.T.heroTop, ui.T.heroBottom));
    hero.Label("Счёт", 13, White.WithAlpha(0.75f));
    hero.Big(Fmt::Rub(1'284'500), 34, White);
    // The theme is copied into the handler, since ui is only a reference and the button is pressed
    // after this function has returned.
    ui.Button("Перевести", [theme = ui.T] { AskForAnAmount(theme); });
}

void Forms(Ui& ui) {
    ui.Input("Имя", "Максим", {});
    ui.Input("Сумма, ₽", "", {}, {.content = int(InputField::Content::Whole), .icon = Ic::Cash});
    ui.Input("Поиск по марке", "Лада", {}, {.icon = Ic::Search});
    ui.Input("Пароль", "secret77", {}, {.content = int(InputField::Content::Password), .icon = Ic::Lock});
    ui.Segments({"Купить", "Продать", "Обмен"}, 0, [](int) {});
    Ui card = ui.In(ui.Card());
    card.Label("Громкость", 14, ui.T.sub);
    card.Slider(0.6f, {}, Ic::Minus, Ic::Sound);
    Ui row = card.In(card.Row());
    row.FlexText("Автопродление");
    row.Toggle(true, {});
    ui.Section("Подпись");
    auto paper = U::Img(ui.Root, U::Hex("#F4F1EA"), 16, "Paper");
    U::LE(paper, 170);
    // The pad sits 8 inside the paper on all sides. Sign finds it by its type, so a second
    // SignaturePad on the page would make that search ambiguous.
    auto pad = U::Stretch(U::New("Pad", paper), 8, 8, 8, 8)->Add<SignaturePad>();
    pad->object().Get<TextureImage>()->SetColor(U::Hex("#1E3A8A"));
    // Lets pointer input land on the pad, whether from a hand or fed in by Sign.
    pad->object().Get<TextureImage>()->SetTouchable(true);
}

void Typing(Ui& ui) {
    ui.Input("Сообщение продавцу", "", {}, {.limit = 300});
    ui.Input("Цена, ₽", "", {}, {.content = int(InputField::Content::Whole), .icon = Ic::Cash});
    ui.Input("Доля, %", "", {}, {.content = int(InputField::Content::Decimal), .icon = Ic::Percent});
}

void Texts(Ui& ui) {
    Ui hero = ui.In(ui.Hero(ui.T.heroTop, ui.T.heroBottom));
    hero.Label("Всего денег", 13, White.WithAlpha(0.75f));
    hero.Big(Fmt::Rub(2'845'900), 34, White);
    hero.Label("+126 000 ₽ за сегодня", 14, White.WithAlpha(0.9f));
    ui.Title("Заголовок страницы");
    ui.Label(
        "Обычный текст: одна машина куплена дёшево, отремонтирована и продана дороже. Так и растёт дело.");
    ui.Sub("Пояснение мельче и спокойнее, оно переносится на вторую строку, когда не помещается в первую.");
    ui.Caption("Подпись раздела");
    Ui card = ui.In(ui.Card());
    card.TwoLine("Две строки", "Название и пояснение к нему");
    card.Sep();
    card.Label("Полужирный", 15, {}, FontStyle::Bold);
    card.Label("Курсив", 15, {}, FontStyle::Italic);
    // U::Col returns text with its colour as markup, so it can be joined to more text that carries
    // markup of its own.
    card.Label(U::Col("Цвет", U::Hex("#4ADE80")) + " и <b>выделение</b> внутри строки");
    Ui tinted = ui.In(ui.Card(16, 6, U::Hex("#F59E0B").WithAlpha(0.16f)));
    tinted.W("Страховка кончается завтра", 15, U::Wt::SemiBold);
    tinted.Sub("Продлите её, чтобы не платить штраф");
    Spinner::Create(ui.Row(60, 10, Align::MiddleCenter), 34, ui.T.sub);
}

void Cars(Ui& ui) {
    Car car = MakeCar("Lada Vesta", 2021, 82, 5);
    Widgets::CarCard(ui, car, [] {});
    Car gold = MakeCar("BMW M5", 2020, 96, 1);
    ui.Photo(gold.model, gold.color, 150, 18, &gold);
    Ui strip = ui.In(ui.Carousel(96));
    for (int type : {0, 3, 6, 9}) {
        auto box = U::New("Item", strip.Root);
        U::LE(box, 96, 150);
        Ui(box, ui.T).PropPhoto(type, type, 96);
        // The photo is looked up by object name, so this line depends on PropPhoto giving its
        // object just that name.
        U::Stretch(box->Find("PropPhoto"));
    }
    Ui plates = ui.In(ui.Grid(2, 42, 8));
    for (int kind : {0, 4, 1, 2})
        MetalPlate::Build(U::New("Cell", plates.Root), "А123ВС", "777", 180, true, kind);
}

void People(Ui& ui) {
    Ui faces = ui.In(ui.Row(52, 12));
    const char* names[] = {"Марина К", "Игорь", "Олег Петров", "anna_s", "Руслан", "Пётр"};
    // The bound of 6 is the length of names and must change with it. Only the first avatar gets
    // true for the last argument.
    for (int i = 0; i < 6; i++) faces.Avatar(i, names[i], 48, i == 0);
    ui.Bubble("Здравствуйте! Машина ещё продаётся?", false, "Игорь", "14:02");
    ui.Bubble("Да, можно посмотреть сегодня", true, "", "14:03");
    ui.Bubble("<b>Уступите</b> 20 000?", false, "Игорь", "14:05");
    ui.Stars(4.3f, 18);
    ui.Reviews(Opinions(), 4.6f, 11);
}

void Documents(Ui& ui) {
    Widgets::PlayerLicense(ui);
    Car car = MakeCar("Lada Vesta", 2021, 82, 5);
    Widgets::Sts(ui, car);
    Widgets::Esig(ui);
}

void MoreDocuments(Ui& ui) {
    Car car = MakeCar("Lada Vesta", 2021, 82, 5);
    Widgets::Pts(ui, car);
    Widgets::Policy(ui, car, false);
    Widgets::Policy(ui, car, true);
}

// The third entry is the visit, which TakePictures runs before the picture; pages without one are
// taken as built. The order gives the pictures their numbers, and it puts Forms before the
// documents, so the signature made by Sign is already stored when those are built.
constexpr GalleryPage KitPages[] = {{"Тексты", Texts},
                                    {"Кнопки", Buttons},
                                    {"Списки", Lists},
                                    {"Значения", Values},
                                    {"Деньги", Money, AskForAnAmount},
                                    {"Формы", Forms, Sign},
                                    {"Клавиатура", Typing, Write},
                                    {"Машины", Cars},
                                    {"Люди", People},
                                    {"Документы", Documents},
                                    {"Бумаги на машину", MoreDocuments}};

// Kit and dashboard pages come in both themes, the metal pages only in the metal one, and the item
// and race pages only in the plain one. Pages in front have the same picture number in both sets,
// which makes them easy to compare.
std::vector<GalleryPage> Pages(bool metal) {
    std::vector<GalleryPage> pages(std::begin(KitPages), std::end(KitPages));
    auto add = [&](std::span<const GalleryPage> more) {
        pages.insert(pages.end(), more.begin(), more.end());
    };
    add(DashboardPages());
    if (metal) add(MetalPages());
    if (!metal) add(ItemPages());
    if (!metal) add(RacePages());
    return pages;
}

// The app that holds them

class GalleryApp : public AppBase {
  public:
    // The plain theme is always made first and replaced when metal is asked for. The type is
    // written ::Theme because the method Theme hides its name inside the class.
    explicit GalleryApp(bool metal)
        : pages(Pages(metal)), theme_(::Theme::Make("#3B82F6", "#3B82F6", "#1D4ED8")) {
        if (metal)
            theme_ =
                ::Theme::Make("#B98A3A", "#6B4E16", "#2A1D06").Luxe(&LuxMetal::Gold, "#16140F", "#070606");
    }
    AppId Id() const override { return AppId::Inventory; }
    std::string Title() const override { return "Галерея"; }
    std::string Subtitle() const override { return "Всё, из чего собраны экраны"; }
    const ::Theme& Theme() const override { return theme_; }
    // Paints a ground only if the theme has a metal, so in the plain theme the app adds nothing of
    // its own here.
    void Backdrop(ObjectRef bg) override {
        if (theme_.lux)
            Lux::Back(bg, "#100E0A", "#020202", {1, 0.92f, 0.7f, 0.1f}, {1, 0.75f, 0.4f, 0.05f},
                      Lux::Pattern::Grid, Color{1, 0.95f, 0.8f, 0.018f});
    }
    // The first page is a list with a row for each of the others. The handlers keep copies of ui
    // and page, because they run after this call and its references are gone.
    void Build(Ui& ui) override {
        auto list = ui.List();
        for (auto& page : pages)
            list.Item(Ic::Spark, ui.T.accent, page.title, "", "",
                      [ui, page] { ui.Push(page.title, page.build); });
    }

    // Public because TakePictures walks through the pages itself and pushes them without pressing
    // the rows of the list.
    const std::vector<GalleryPage> pages;

  private:
    ::Theme theme_;
};

// Clears the home and lock screens out of the way and opens the app on the onboard layer. The view
// is made from a reference to the app, so callers declare the app first and let go of the view
// before the app is destroyed.
std::shared_ptr<AppView> Open(GalleryApp& app) {
    Phone::I->home->SetActive(false);
    Phone::I->lock->SetActive(false);
    auto view = AppView::Open(app, Phone::I->onboard);
    view->BuildDeferred();
    return view;
}

// Pictures

void Paste(Pixels& sheet, const Pixels& picture, int left, int bottom) {
    // Copies row by row, since a row of the sheet is longer than one of the picture. Nothing is
    // clipped: the picture must lie wholly inside the sheet. Row 0 is the bottom one in both.
    for (int y = 0; y < picture.height; y++)
        std::copy_n(&picture.rgba[size_t(y) * size_t(picture.width) * 4], size_t(picture.width) * 4,
                    &sheet.rgba[(size_t(bottom + y) * size_t(sheet.width) + size_t(left)) * 4]);
}

// All pages beside each other, at half their size.
Pixels SideBySide(const std::vector<Pixels>& pictures) {
    constexpr int gap = 30, columns = 5;
    // The first picture sets the size for all, so the list must not be empty. Pictures of another
    // size would be stretched to fit.
    int w = pictures[0].width / 2, h = pictures[0].height / 2;
    // Rounds up, so that a last row that isn't full still gets its space: 19 pictures make (19 +
    // 4) / 5 = 4 rows.
    int rows = (int(pictures.size()) + columns - 1) / columns;
    Pixels sheet{columns * (w + gap) + gap, rows * (h + gap) + gap, {}};
    // Fills the whole sheet with opaque dark grey, which stays visible in the gaps and in places
    // of the last row without a picture.
    for (int i = 0; i < sheet.width * sheet.height; i++)
        sheet.rgba.insert(sheet.rgba.end(), {38, 40, 46, 255});
    // Rows are turned over because the sheet counts from the bottom while the first picture
    // belongs at the top. With 4 rows, picture 7 goes to column 2 and row 3 - 1 = 2 from below.
    for (size_t i = 0; i < pictures.size(); i++)
        Paste(sheet, Pictures::Scale(pictures[i], w, h), gap + int(i) % columns * (w + gap),
              gap + (rows - 1 - int(i) / columns) * (h + gap));
    return sheet;
}

// Goes through the pages with one view: push, let it settle, make the visit, let that settle, take
// the picture, then clear up and go back. The waits keep movements of one step out of the next
// picture.
void TakePictures(bool metal, const std::string& folder) {
    GalleryApp app(metal);
    auto view = Open(app);
    std::string name = folder + (metal ? "/metal" : "/plain");
    std::vector<Pixels> pictures;
    // The number is read after the picture is added, so the files count from 1, as in plain-1.png.
    // The pictures are also kept for the sheet of all pages.
    const auto take = [&] {
        pictures.push_back(App::Screenshot());
        Files::Write(name + "-" + std::to_string(pictures.size()) + ".png",
                     Pictures::EncodePng(pictures.back()));
    };
    for (auto& page : app.pages) {
        view->Push(page.title, page.build);
        Wait(1);
        if (page.visit) page.visit(app.Theme());
        Wait(1);
        take();
        // Walks over a copy of the list, because closing a sheet may change the list itself.
        // Sheets opened by a visit would otherwise cover the next page.
        for (auto& sheet : std::vector(Phone::I->OpenSheets())) sheet->Close(true);
        view->Pop();
        Wait(0.5f);
    }
    take();  // the first page, with the app's own ground
    Files::Write(name + ".png", Pictures::EncodePng(SideBySide(pictures)));
    // Takes the view off the phone, since main calls this function twice and the second theme
    // starts on the same phone.
    view->root->Destroy();
    std::printf("%s.png\n", name.c_str());
}

// One driver runs all lines, so what it keeps carries over from line to line. The first line that
// fails is printed with its reason and ends the run with 1, since later lines usually build on
// earlier ones.
int Follow(const std::string& script) {
    GalleryApp app(false);
    auto view = Open(app);
    Driver driver;
    std::ifstream lines(script);
    for (std::string line; std::getline(lines, line);) {
        try {
            driver.Do(line);
        } catch (const Driver::Failure& failure) {
            std::fprintf(stderr, "%s\n    %s\n", line.c_str(), failure.what());
            return 1;
        }
    }
    return 0;
}

}  // namespace

int main(int argc, char** argv) {
    std::vector<std::string> arguments(argv + 1, argv + argc);
    Launch launch = Launch::From(arguments);
    bool metal = !arguments.empty() && arguments[0] == "--metal";
    // An option counts only as the first of exactly two arguments. Otherwise the result is empty,
    // which the lines below read as not given.
    const auto option = [&](const char* name) {
        return arguments.size() == 2 && arguments[0] == name ? arguments[1] : "";
    };
    const std::string folder = option("--pictures"), script = option("--script");
    const bool window = folder.empty() && script.empty();
    // A window takes no arguments or a leading --metal; anything else that named no mode ends
    // here, before the engine starts. With --pictures the flag isn't needed, as both themes are
    // taken.
    if (window && !metal && !arguments.empty()) {
        std::fprintf(stderr, "gallery [--metal | --pictures FOLDER | --script FILE]\n");
        return 2;
    }

    launch.player = true;
    // Without a folder from the arguments, the data goes to one of the gallery's own among the
    // temporary files.
    if (launch.data.empty()) launch.data = std::filesystem::temp_directory_path() / "gallery";
    if (!window) launch.engine.screen = launch.engine.audio = false;
    // Without a window the code moves time on itself, through App::Step and the driver's waits, so
    // it asks for a stepped engine. With a window App::Run keeps things going.
    launch.engine.stepped = !window;
    if (!launch.Start()) return 1;

    int result = 0;
    if (window) {
        GalleryApp app(metal);
        auto view = Open(app);
        App::Run();
    } else if (!script.empty()) {
        result = Follow(script);
    } else {
        Files::MakeFolder(folder);
        TakePictures(false, folder);
        TakePictures(true, folder);
    }
    // The app and its view are local to the branches above, so both are gone before the engine
    // stops.
    App::Stop();
    return result;
}
