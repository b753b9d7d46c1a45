// What is on offer in a region.
#include <algorithm>
#include <cmath>
#include <numeric>

#include "Apps/RealEstate/RealEstateApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Player/Life.h"
#include "Game/Player/Reviews.h"
#include "Game/Tables/DataRules.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Time/Tick.h"
#include "UI/Kit/InTurn.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = RealEstateApp;

// The list of unlocked regions is asked for again on each call, so the chips and the region line
// follow a change at the next rebuild of the page.
bool Open(int32_t region) { return std::ranges::count(Game::UnlockedRegions(), region) > 0; }

void Welcome(Ui& ui) {
    Ui hero = ui.In(ui.Hero(ui.T.heroTop, ui.T.heroBottom, 18));
    Ui row = hero.In(hero.Row(-1, 12));
    row.IconBadge(Ic::Shield, White, 44, {.radius = 14});
    row.TwoLine("Проверенные объекты", "Юридическая чистота, электронная регистрация права за 1 день", 16,
                White, White.WithAlpha(0.8f));
    Ui chips = hero.In(hero.Row(24, 8));
    chips.Chip("Объектов: " + Fmt::Plain(static_cast<int64_t>(Game::S->props.size())), White);
    chips.Chip("Регионов: " + Fmt::Plain(static_cast<int64_t>(Game::UnlockedRegions().size())), White);
}

// The home region, then the open ones, then all others; each group by name.
std::vector<int32_t> RegionsInOrder() {
    // Fetched once up front, because the projection of the sort below looks into it again and
    // again.
    const auto unlocked = Game::UnlockedRegions();
    std::vector<int32_t> regions(Data::Regions().size());
    std::iota(regions.begin(), regions.end(), 0);
    // A region is known by its index in the table. Hidden ones are therefore dropped after the
    // numbering; leaving them out earlier would shift the numbers of those behind them.
    std::erase_if(regions, [](int32_t region) { return !Data::RegionShown(region); });
    // The pair compares by rank first and by city within a rank. The home region gets 0 even if it
    // is missing from the unlocked list, an unlocked one gets 1, the rest 2.
    std::ranges::stable_sort(regions, {}, [&](int32_t region) {
        const int rank = region == Game::S->region ? 0 : std::ranges::count(unlocked, region) ? 1 : 2;
        return std::pair(rank, Data::Regions()[static_cast<size_t>(region)].city);
    });
    return regions;
}

// Two decimals with a decimal comma: 1.2 becomes "1,20".
std::string Coefficient(float value) {
    return Strings::Replace(Strings::Fixed(static_cast<double>(value), 2), ".", ",");
}

// Uses the chosen region as a table index, so the -1 of a fresh choice must be gone by now. Build
// replaces it before it calls Buy.
void RegionLine(Ui& ui) {
    const Region& region = Game::RegionOf(App::choice->reg);
    ui.Sub(Format("{0} · цены ×{1} · авто ×{2}{3}",
                  {region.name, Coefficient(Data::At(Data::PropCoef(), App::choice->reg)),
                   Coefficient(region.coef),
                   Open(App::choice->reg) ? " · регион открыт" : " · для перегона нужна прописка"}),
           12);
}

// The parts of an offer ------------------------------------------------------------------------------------

void Plaque(ObjectArg photo, float side, float width, Color back, Color ink, std::string_view text,
            U::Wt weight) {
    auto plaque = U::Img(photo, back, 9, "Plaque");
    // The side is both the horizontal anchor and the switch for the offset: 0 hangs the plaque 12
    // in from the left edge, 1 hangs it 12 in from the right.
    U::Place(plaque, side, 1, side > 0 ? -12 : 12, -12, width, 24);
    U::Stretch(U::TxtW(plaque, text, 11, ink, Align::MiddleCenter, weight));
}

// The category plaque is there for every offer. The second one, on the opposite corner, depends on
// the type's effect: below 1 there is none, 1 and 2 have their own words, and any higher number
// reads as income property.
void Picture(Ui& card, const Game::Listing& offer, const PropType& type) {
    auto photo = card.PropPhoto(offer.type, offer.id, 180, 0)->object().Parent();
    Plaque(photo, 0, 104, Black.WithAlpha(0.6f), White, Data::At(Data::PropCats(), type.cat),
           U::Wt::SemiBold);
    if (type.effect < 1) return;
    const auto use = type.effect == 1 ? "Автосалон" : type.effect == 2 ? "Таксопарк" : "Доходный";
    Plaque(photo, 1, 110, App::Teal, Black, use, U::Wt::Bold);
}

// Category 0 is told by its floor within the building, such as 3/9, category 1 by its number of
// floors in the right plural form, and the others by area alone.
std::string Facts(const Game::Listing& offer, const PropType& type) {
    const auto area = Fmt::Plain(type.area) + " м²";
    if (type.cat == 0)
        return Format("{0} · {1}/{2} этаж", {area, Fmt::Plain(offer.floor), Fmt::Plain(offer.floors)});
    if (type.cat == 1)
        return area + " · " + Fmt::Plain(offer.floors) + " " +
               Fmt::Plural(offer.floors, "этаж", "этажа", "этажей");
    return area;
}

void AgainstTheMarket(Ui& body, const Game::Listing& offer, const PropType& type) {
    // At least 1, since the offer's price is divided by it below. Being a float, it also keeps the
    // fraction that a division of whole numbers would lose.
    const auto market = static_cast<float>(std::max<int64_t>(1, Game::PropPrice(offer.type, offer.region)));
    // Deviation from the market in whole percent: 9 400 000 against a market price of 10 000 000
    // gives 0.94 - 1, so -6, and the chip says 6% below.
    const auto percent = std::lrint((static_cast<float>(offer.price) / market - 1) * 100);
    Ui chips = body.In(body.Flow());
    // An area of 0 counts as 1 here, which keeps the division valid.
    chips.Chip(Fmt::Short(offer.price / std::max(1, type.area)) + "/м²", body.T.accent);
    // The percentage is already rounded, so -2 to 2 count as the market price, -3 is the first
    // value called below it and 3 the first called above.
    if (percent < -2)
        chips.Chip("ниже рынка " + Fmt::Plain(-percent) + "%", App::Green);
    else if (percent < 3)
        chips.Chip("по рынку", U::Hex("#94A3B8"));
    else
        chips.Chip("выше рынка " + Fmt::Plain(percent) + "%", App::Amber);
}

// The effect comes as one string with its parts joined by " · ". Each part gets a row with a tick,
// so the separator here must match the one that the rules write. An empty effect leaves no card at
// all.
void Effects(Ui& body, const Game::Listing& offer) {
    const auto effect = Game::PropEffect(offer.type, offer.region);
    if (effect.empty()) return;
    Ui card = body.In(body.Card(12, 4, U::Hex("#0E2230")));
    for (auto& part : Strings::Split(effect, " · ")) {
        Ui row = card.In(card.Row(-1, 8));
        row.Icon(Icons::Get(Ic::Check), 14, App::Teal);
        row.FlexText(part, 13, U::Hex("#CCFBF1"));
    }
}

// Whoever offers it, with his reputation: the same for the same offer
void Agency(Ui& body, const Game::Listing& offer) {
    // The remainder is taken before the absolute value, so even the smallest int32_t cannot
    // overflow. The seed lies between 0 and 99 999 and drives rating, review, avatar and name
    // alike.
    const int32_t seed = std::abs(offer.id % 100'000);
    // Gives 3.60 to 4.99. For id 1234567 the seed is 34567, its remainder by 140 is 127, and 1.27
    // + 3.6 makes 4.87. The rounding removes what float arithmetic leaves behind the second
    // decimal.
    const float rating = std::nearbyint((static_cast<float>(seed % 140) / 100 + 3.6f) * 100) / 100;
    // One review is asked for and taken without a check, so the list must not come back empty.
    const Review review = Reviews::For(ReviewKind::Agent, seed, rating, 1).front();
    Ui row = body.In(body.Row());
    // The low six bits pick one of 64 avatars, numbered 100 to 163.
    row.Avatar((seed & 63) + 100, review.author, 34);
    Ui column = row.In(row.Group(2));
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    const auto& names = Data::LastNames();
    // The remainder keeps the index within the table, which must hold at least one name.
    column.W("Агентство «" + names[static_cast<size_t>(seed) % names.size()] + " и партнёры»", 13,
             U::Wt::SemiBold);
    column.Stars(rating, 11);
    body.Label("«" + review.text + "» — " + review.author, 12, body.T.sub);
}

}  // namespace

// What lies beyond the screen's edges may come a moment later.
void RealEstateApp::Buy(Ui& ui) {
    constexpr size_t chipsInSight = 8;
    std::vector<Action> later;
    Welcome(ui);
    ui.Caption("Регион");
    Ui strip = ui.In(ui.Carousel(36, 8));
    const auto regions = RegionsInOrder();
    // Captures by value, because a copy of this lambda runs after Buy has returned and needs its
    // own strip, region list and page. It is mutable since RegChip takes the strip as a non-const
    // reference.
    auto chips = [=](size_t from, size_t to) mutable {
        for (size_t i = from; i < to; i++) RegChip(strip, regions[i], ui);
    };
    chips(0, chipsInSight);
    later.push_back([=]() mutable { chips(chipsInSight, regions.size()); });
    RegionLine(ui);
    // The pick is stored in the shared choice first and the page rebuilt afterwards, so the new
    // offers are read with the new category.
    ui.Segments(Data::PropCats(), choice->cat, [ui](int picked) {
        choice->cat = picked;
        ui.Refresh();
    });
    const auto offers = Game::Listings(choice->reg, choice->cat);
    if (offers.empty())
        ui.Empty(Ic::Home, "Все объекты раскуплены",
                 "Новые предложения появятся через несколько игровых дней.");
    // Each action copies its own listing, as the list of offers is gone by the time it runs. The
    // remaining chips were queued before, so they stand ahead of the cards. Without offers this
    // loop adds nothing.
    for (auto& offer : offers) later.push_back([=]() mutable { ListingCard(ui, offer); });
    InTurn::Add(ui, std::move(later));
}

// Two handles are needed: the chip is built into the strip, but a tap has to refresh the whole
// page, since the region line and the offers depend on the region too.
void RealEstateApp::RegChip(Ui& ui, int32_t region, const Ui& page) {
    const bool chosen = region == choice->reg;
    auto chip = U::Img(ui.Root, chosen ? ui.T.accent : U::Hex("#182033"), 18, "Region");
    Ui::Border(chip, 18, chosen ? 0 : 0.08f);
    U::HL(chip, 6, 14, 14, 0, 0, Align::MiddleCenter);
    Ui inside = ui.In(chip);
    // A closed region gets no icon. Among the open ones the house marks the home region and the
    // tick the others.
    if (Open(region))
        inside.Icon(Icons::Get(region == Game::S->region ? Ic::Home : Ic::Check), 13, chosen ? White : Green);
    inside.W(Game::RegionOf(region).city, 13, U::Wt::SemiBold, chosen ? White : ui.T.text,
             Align::MiddleCenter);
    // The page is captured by value because the tap comes long after this call has ended.
    U::Clickable(chip, [region, page] {
        choice->reg = region;
        page.Refresh();
    });
}

// Builds the card from top to bottom: picture, price and facts, the comparison with the market,
// effects, agency, then the two ways to pay. Both buttons keep a copy of the offer, so they do not
// depend on the list it came from.
void RealEstateApp::ListingCard(Ui& ui, const Game::Listing& offer) {
    const PropType& type = Data::At(Data::Props(), offer.type);
    Ui card = ui.In(ui.Card(0, 0));
    card.Root->SetName("Listing" + Fmt::Plain(offer.id));
    // The card has no padding, so the picture reaches its edges; the mask trims it to the card's
    // shape.
    card.Root->GetOrAdd<Mask>();
    Picture(card, offer, type);

    auto inside = U::New("Body", card.Root);
    U::VL(inside, 6, 16, 16, 12, 16);
    Ui body = card.In(inside);
    body.W(Fmt::Rub(offer.price), 24, U::Wt::Bold);
    body.W(type.name + " · " + Facts(offer, type), 15, U::Wt::SemiBold);
    body.Sub(offer.address);
    // A text here takes the place of the type's description, in amber, and also suppresses the
    // effects below. Named repeats it in the question before the purchase.
    const auto second = Game::SecondOfItsKind(offer.type, offer.region);
    body.Label(second.empty() ? type.desc : second, 13, second.empty() ? ui.T.sub : App::Amber);
    AgainstTheMarket(body, offer, type);
    if (second.empty()) Effects(body, offer);
    Agency(body, offer);

    Ui buttons = body.In(body.Row(46, 8));
    auto buy = buttons.FlexButton("Купить", [offer] { Confirm(offer); }, {.icon = Ic::Check, .h = 46});
    U::LE(buy, {.w = 116, .flexW = 0});  // the other one has more to say
    // Worked out from the first entry of MortDowns, so for the "от" on the button to hold that
    // list must begin with its smallest share.
    const int64_t least = Game::MortDown(offer.price, Game::MortDowns().front());
    buttons.FlexButton("Ипотека · от " + Fmt::Short(least), [offer] { MortgageSheet(offer); }, Btn::Glass,
                       {.icon = Ic::Bank, .h = 46, .textSize = 14});
    // The range of down payments and terms is plain text here and has to be changed along with
    // MortDowns and MortTerms. The resale share is read from the rules: 0.85 would show as 85%.
    body.Label(
        "Ипотека: первый взнос от 10% до 50% и срок от 30 до 120 игровых дней — выбираете сами. Объект в "
        "залоге у банка до погашения — продать его нельзя.\nСвой объект потом можно продать за " +
            Fmt::Plain(std::lrint(Game::PropSellShare() * 100)) + "% рыночной цены.",
        11, ui.T.sub2);
}

// The optional sentences bring their own line break, so a missing one leaves no blank line.
// Callers append their own text directly after it.
std::string RealEstateApp::Named(const Game::Listing& offer) {
    const auto second = Game::SecondOfItsKind(offer.type, offer.region);
    const PropType& type = Data::At(Data::Props(), offer.type);
    return type.name + ", " + offer.address + "." + (second.empty() ? "" : "\n" + second + ".") +
           (Game::Home(type) ? "\nАренда пойдёт, когда включите «Сдавать жильцам» в «Моё»." : "");
}

// Not for a mortgage: as long as its instalments stand still, its home mostly brings no rent.
static std::string RentWhileAway(const Game::Listing& offer) {
    // Rent below 1 yields an empty string, which Confirm can append without a further check.
    if (Game::PropRent(offer.type, offer.region) < 1) return {};
    return "\nПока игра закрыта, аренда приходит только первые " + Game::MostCatchUp() + ".";
}

void RealEstateApp::Confirm(const Game::Listing& offer) {
    // The record check is taken when the question opens and tested when the player signs. If it
    // fails, the press buys nothing and shows nothing.
    auto buy = [offer, same = Game::SameRecord()] {
        if (!same) return;
        // An empty answer means the purchase went through; otherwise it holds the reason, which
        // the result message shows instead.
        const auto why = Game::BuyProp(offer);
        if (why.empty()) Sfx::Win();
        Phone::I->Res(why, "Право собственности зарегистрировано", why.empty());
    };
    Phone::I->Alert("Купить объект?",
                    Named(offer) + RentWhileAway(offer) + "\nК оплате " + Fmt::Rub(offer.price) +
                        " со счёта." + Game::BesidesAccount(offer.price),
                    {{"Отмена", {}, Btn::Secondary}, {"Подписать ЭЦП", buy, Btn::Primary}});
}
