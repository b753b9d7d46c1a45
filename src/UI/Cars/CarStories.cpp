// The stories of rare cars: where they came from, and the card that tells it on the car's page.
#include <map>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Game/Cases/LootCase.h"
#include "Game/Records.h"
#include "Game/Tables/Data.h"
#include "UI/Cars/Rarity.h"
#include "UI/Ui.h"

using namespace Engine;

namespace Rarity {
namespace {

// Macros, since adjacent literals are joined while compiling, which a constant would not allow.
// OfItsSeason measures SEASON, too, so both are undefined only after it.
#define PASS "Новогодний пропуск «Ruderaziro»"
#define SEASON "Зима 2026–2027 · "

// A key has to equal the model's name letter by letter, or StoryOf goes on to its other stories.
// The three strings are shown by StoryCard in this order: the event, when it was, the text. The
// keys are views of literals, which live as long as the program.
const std::map<std::string_view, CarStory>& PassCars() {
    static const std::map<std::string_view, CarStory> stories = {
        {"Jaguar E-Type",
         {PASS, SEASON "100-й уровень, финал",
          "Легенда 1961 года, которую называли самой красивой машиной на свете, въехала в гараж под бой "
          "курантов. Такой «Ягуар» есть только у тех, кто прошёл новогодний пропуск до последнего уровня."}},
        {"Maserati MC20",
         {PASS " · VIP", SEASON "75-й уровень",
          "Итальянский суперкар под новогодней мишурой: 630 сил, двери-крылья и трезубец на решётке. Награда "
          "за три четверти золотой линии пропуска."}},
        {"Ferrari 250 GT",
         {PASS " · VIP", SEASON "100-й уровень, финал",
          "Вершина золотой линии: одна из самых дорогих машин в истории, 1962 год, гоночная кровь Маранелло. "
          "Её вручили тем, кто закрыл VIP-пропуск новогоднего сезона полностью."}},
        {"Jeep Wrangler IV",
         {PASS " · VIP", SEASON "25-й уровень",
          "Новогодние каникулы, нечищеная дорога к лыжной базе — и Wrangler, которому всё равно, есть под "
          "колёсами асфальт или нет. Первая машина золотой линии пропуска."}},
        {"Вездеход «Шаман»",
         {PASS " · VIP", SEASON "50-й уровень",
          "Восемь колёс, плавучий корпус и характер, которому не страшны ни тундра, ни ледяная река. «Шаман» "
          "приехал к владельцам VIP-пропуска в самый разгар новогоднего сезона."}},
        {"Вездеход «Хищник»",
         {PASS, SEASON "50-й уровень",
          "Когда трассы замело, а навигатор сдался, «Хищник» шёл по целине к ёлке на дальнем хуторе. Награда "
          "тем, кто прошёл половину новогоднего пропуска и не свернул с дороги."}},
        {"BMW M8 Winter Edition",
         {PASS, SEASON "75-й уровень",
          "Ночная Москва в гирляндах, мокрый асфальт отражает огни витрин — и M8 в зимней раскраске первой "
          "уходит со светофора. Её получили самые упорные игроки новогоднего сезона."}},
        {"ВАЗ-2110 Winter Edition",
         {PASS, SEASON "25-й уровень",
          "Морозное утро, снег скрипит под колёсами, а в салоне пахнет мандаринами. «Десятка» в зимней "
          "ливрее — первая большая награда новогоднего сезона: её не купить, её можно только заслужить, "
          "пройдя четверть пропуска."}},
    };
    return stories;
}

// Without a date: it is the year in which the car came.
const std::map<std::string_view, CarStory>& Gifts() {
    // Where the second string is empty, StoryOf fills in the year of the car; a date written here
    // is shown as it stands, whenever the car came.
    static const std::map<std::string_view, CarStory> stories = {
        {"Lada Niva Legend «Серебряная»",
         {"Подарок к обновлению 1.3.5", "Ноябрь 2026",
          "В благодарность всем, кто был с «Вендароом» до 18 ноября 2026 года, в каждом гараже появилась "
          "серебряная «Нива Легенд» — машина первых игроков. Больше её не выдают."}},
        {"Lada Niva Legend «Золотая» VIP",
         {"Подарок VIP к обновлению 1.3.5", "Ноябрь 2026",
          "Золотую «Ниву Легенд» получили игроки, поддержавшие игру VIP-подпиской ещё до большого обновления "
          "1.3.5. Самая редкая «Нива» страны — и самая дорогая."}},
        {"BMW 3 серии «Серебряная»",
         {"Подарок «Нас 10 000!»", "",
          "В «Вендаро Diza» собралось десять тысяч игроков — и в этот день каждый нашёл в гараже серебряную "
          "BMW 3 серии с гербом игры на дверях. Тираж закрыт: такую машину невозможно купить."}},
        {"BMW 3 серии «Золотая» VIP",
         {"Подарок «Нас 10 000!» · VIP", "",
          "Когда игроков стало десять тысяч, VIP-игроки получили золотую BMW 3 серии: золото, гравировка "
          "«Вендаро Diza» и тираж, который больше не повторится."}},
    };
    return stories;
}

// Each season's pass has the same cars. One that has come later may be of any.
CarStory OfItsSeason(CarStory story, const Car& car) {
    constexpr double nextSeason = 1'801'602'000;  // 3 February 2027 in Moscow
    // Cuts the season off the front: «Зима 2026–2027 · 25-й уровень» leaves «25-й уровень». Both
    // lengths are in bytes, so Cyrillic does no harm, but each entry of PassCars has to begin with
    // SEASON, or the cut falls inside its text. The story is a copy; the table stays whole.
    if (car.boughtAt >= nextSeason) story.when = story.when.substr(std::string_view(SEASON).size());
    return story;
}

#undef PASS
#undef SEASON

}  // namespace

std::string Date(double unix, std::string_view pattern) {
    constexpr double september2020 = 1.6e9, moscow = 3 * 3600;
    // Turned round so that NaN gives an empty string as well, as does a time of 0 or any other
    // before the bound.
    if (!(unix >= september2020)) return "";
    // Three hours are added before the split into universal fields, so these read as Moscow time
    // whatever the zone of the device: 31 December, 22:30 UTC, is already 1 January, 01:30.
    const auto date = Clock::Universal(unix + moscow);
    return Clock::Format(Clock::FromLocal(date), pattern);
}

// The first match wins, from the particular to the general: a car named in a table keeps its own
// story even when it is Gold or has excl 3. If nothing fits, the result is empty and StoryCard
// draws nothing.
std::optional<CarStory> StoryOf(const Car& car) {
    const CarModel& model = Data::At(Data::Cars(), car.model);
    // Empty for a car without a usable date; the texts below then leave the year out.
    const auto year = Date(car.boughtAt, "yyyy");
    const auto inYear = year.empty() ? "" : year + " год";
    if (const auto pass = PassCars().find(model.name); pass != PassCars().end())
        return OfItsSeason(pass->second, car);
    if (auto prize = LootCase::StoryFor(car.model, year)) return prize;
    if (const auto gift = Gifts().find(model.name); gift != Gifts().end()) {
        // A copy, as the year filled in belongs to this car and the table is shared: one that came
        // in 2027 reads «2027 год», one without a date keeps the line empty.
        auto story = gift->second;
        if (story.when.empty()) story.when = inYear;
        return story;
    }
    if (Of(car.model) == Gold)
        return CarStory{
            "Коллекция Gold Edition", year.empty() ? "" : "Куплена в " + year + " году",
            "Кузов под настоящей позолотой, номерная табличка на торпедо и ключ в бархатной "
            "коробке. Таких машин выпускают считаные экземпляры — их берегут и показывают гостям."};
    if (model.excl == 3)
        return CarStory{"Лимитированная серия", inYear,
                        "Такую машину нельзя купить в салоне или найти на аукционе — её выдавали только на "
                        "особом событии игры."};
    return {};
}

void StoryCard(Ui& ui, const Car& car) {
    const int kind = Of(car.model);
    // A kind of 0 skips the search, so an ordinary car gets no card even if a table names it.
    const auto story = kind ? StoryOf(car) : std::nullopt;
    if (!story) return;
    const Color color = ColorOf(kind);
    auto picture = U::Sprite(
        ui.Root, Art::RoundGradient(U::Hex(kind == Gold ? "#3D2C06" : "#3D0A10"), U::Hex("#0E0B0B")), White,
        "Story", false);
    // Sliced, so the rounded corners keep their shape while the card grows with its text.
    picture->SetMode(Image::Mode::Sliced);
    picture->SetMultiplier(Art::RoundPx / 18);
    picture->object().Add<Mask>();
    U::VL(picture, 6, 16, 16, 14, 16);
    Frame(picture, kind, 100);
    // From here on lines go into the picture, not below it on the page.
    Ui card = ui.In(picture);
    card.W(kind == Gold ? "ЗОЛОТАЯ КОЛЛЕКЦИЯ" : "ЛИМИТИРОВАННАЯ СЕРИЯ", 11, U::Wt::Bold, color);
    card.W(story->ev, 18, U::Wt::Bold, White);
    if (!story->when.empty()) card.W(story->when, 13, U::Wt::SemiBold, color.WithAlpha(0.95f));
    card.W(story->text, 13, U::Wt::Regular, White.WithAlpha(0.86f));
    // No line without a date: Date gives an empty string for a time before its bound.
    if (const auto since = Date(car.boughtAt, "dd.MM.yyyy"); !since.empty())
        card.W("В вашем гараже с " + since, 11, U::Wt::Medium, White.WithAlpha(0.5f));
}

}  // namespace Rarity
