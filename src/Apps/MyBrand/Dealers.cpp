// The showcase: the brands of all players, and a card for each model.
#include <algorithm>

#include "Apps/MyBrand/MyBrandApp.h"
#include "Core/Art.h"
#include "Core/CustomArt.h"
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Fmt.h"
#include "Net/Link/Session.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Kit/Gradually.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = MyBrandApp;
using BrandPtr = App::BrandPtr;

constexpr int32_t RareRun = 100;
constexpr int Page = 100;  // headings and cards that are shown at first
constexpr auto PageKey = "brands";

std::string Full(const NBrand& brand, const NBModel& model) {
    return Strings::Literal(brand.name + " " + model.name);
}
std::string Kmh(float top) { return Fmt::Plain(std::lround(top)) + " км/ч"; }
std::string StyleOf(const NBModel& model) {
    return std::string(CustomArt::Styles[size_t(std::clamp(model.body, 0, 7))]);
}
const CustomCars::EngineKind& MotorOf(const NBModel& model) {
    return CustomCars::Engines[size_t(
        std::clamp<int32_t>(model.engine, 0, int32_t(CustomCars::Engines.size()) - 1))];
}

// The sheet of a design: to look at, not to buy -------------------------------------------------------------

void Swatches(Ui& ui, const NBModel& model, const std::shared_ptr<int32_t>& chosen) {
    ui.Caption("Цвет");
    Ui row = ui.In(ui.Flow(8));
    for (const int32_t color : model.colors.empty() ? std::vector{0} : model.colors) {
        const auto at = size_t(std::max(0, color)) % Art::CarColorHex.size();
        auto swatch = U::Img(row.Root, U::Hex(Art::CarColorHex[at]), 16, "C");
        U::LE(swatch, {.h = 32, .w = 32, .flexW = 0});
        Ui::Border(swatch, 16, color == *chosen ? 0.9f : 0.2f);  // black ones are seen too
        U::Clickable(swatch, [=, refresh = ui.Refresh] {
            *chosen = color;
            refresh();
        });
    }
}

void Facts(Ui& ui, const NBrand& brand, const NBModel& model) {
    Ui card = ui.In(ui.Card(14, 4));
    card.KV("Производитель", Strings::Literal(brand.company.empty() ? brand.ownerNick : brand.company));
    card.KV("Кузов", StyleOf(model));
    card.KV("Двигатель", std::string(MotorOf(model).name) + " · " + Fmt::Plain(model.hp) + " л.с.");
    card.KV("Разгон 0–100", Fmt::Dec(model.accel) + " с");
    card.KV("Максималка", Kmh(model.top));
    card.KV("Комплектующие", CustomCars::Qualities[size_t(std::clamp(model.quality, 0, 3))]);
    card.KV("Тираж", Fmt::Plain(model.made) + " из " + Fmt::Plain(model.limit) + " шт.");
    card.KV("Рыночная цена", Fmt::Rub(model.value));
    card.KV("В наличии", model.stock < 1 ? "распродано" : Fmt::Plain(model.stock) + " шт.");
}

void BuySheet(const BrandPtr& brand, const NBModel& model) {
    auto chosen = std::make_shared<int32_t>(App::ColorOf(model));
    auto build = [=](Ui& ui) {
        U::LE(App::BodyArt(ui.Root, model.body, *chosen, 18), 190);
        Swatches(ui, model, chosen);
        Facts(ui, *brand, model);
        ui.Sub(Net::Me && Net::Me->id == brand->owner
                   ? "Машины покупают клиенты автосалона. Чем ниже цена относительно рыночной, тем быстрее "
                     "продажи; дороже ×1,3 от рынка — не берут. Деньги приходят на счёт."
                   : "Эту марку продают клиентам автосалона — игроки её не покупают. Хотите свою марку? "
                     "Вкладка «Мой салон».");
    };
    Phone::I->Sheet(Full(*brand, model), build, &App::th);
}

// Cards ----------------------------------------------------------------------------------------------------

void Stage(Ui& card, const NBrand& brand, const NBModel& model) {
    auto stage = App::BodyArt(card.Root, model.body, App::ColorOf(model), 0);
    U::LE(stage, 180);
    auto fade =
        U::Sprite(stage, Art::Gradient(Black.WithAlpha(0), Black.WithAlpha(0.75f)), {}, "Fade", false);
    U::BottomStrip(fade, 0, 70);
    U::BottomStrip(Ellipsis::Line(stage, Full(brand, model), 20, White, U::Wt::Bold), 10, 26, 14, 14);
    U::Place(App::Crest(stage, brand.color, brand.name, 34), 1, 1, -10, -10, 34, 34);
    if (model.limit > RareRun) return;
    auto label = U::Place(U::Img(stage, App::Gold, 10, "Limited"), 0, 1, 10, -10, 128, 24);
    U::Stretch(U::TxtW(label, "LIMITED · " + Fmt::Plain(model.limit) + " шт.", 11, U::Hex("#2A2108"),
                       Align::MiddleCenter, U::Wt::Bold));
}

void PriceRow(Ui& body, const NBModel& model, bool own) {
    Ui row = body.In(body.Row());
    Ui left = row.In(row.Group(2));
    U::LE(left.Root, {.w = 0, .flexW = 1, .minW = 0});
    left.W(Fmt::Rub(model.price), 22, U::Wt::Bold, App::Gold);
    left.Sub("рынок ≈ " + Fmt::Short(model.value), 12);
    Ui right = row.In(row.Group(2));
    U::LE(right.Root, {.w = 130, .flexW = 0});
    right.W(model.stock < 1 ? "нет в наличии" : "в наличии " + Fmt::Plain(model.stock), 13, U::Wt::SemiBold,
            model.stock < 1 ? App::Red : App::Green, Align::UpperRight);
    right.Label(own && model.queued > 0 ? "на конвейере " + Fmt::Plain(model.queued)
                : model.onSale          ? "в продаже"
                                        : "снято с продажи",
                12, body.T.sub, FontStyle::Normal, Align::UpperRight);
}

void DesignCard(Ui& ui, const BrandPtr& brand, const NBModel& model, bool own) {
    Ui card = ui.In(ui.Card(0, 0, U::Hex("#121216")));
    card.Root->Add<Mask>();
    Stage(card, *brand, model);
    Ui body = card.In(U::New("Body", card.Root));
    U::VL(body.Root, 8, 14, 14, 12, 14);
    Ui chips = body.In(body.Flow());
    chips.Chip(StyleOf(model), White);
    chips.Chip(Fmt::Plain(model.hp) + " л.с.", App::Red);
    chips.Chip("0–100 " + Fmt::Dec(model.accel) + " с", App::Gold);
    chips.Chip(Kmh(model.top), App::Blue);
    if (MotorOf(model).ev) chips.Chip("электро", App::Green);
    PriceRow(body, model, own);
    Ui run = body.In(body.Row(14, 8));
    run.Fixed(Format("тираж {0}/{1}", {Fmt::Plain(model.made), Fmt::Plain(model.limit)}), 11, ui.T.sub, 96);
    auto bar = run.Bar(model.limit < 1 ? 0 : float(model.made) / float(model.limit), App::ColorOf(*brand), 6);
    U::LE(bar->Parent(), {.w = 0, .flexW = 1});
    U::Pressable(
        card.Root,
        [=, page = ui] {
            if (!own) return BuySheet(brand, model);
            page.Push(Full(*brand, model), [id = model.id](Ui& ui) { App::ModelAdmin(ui, id); });
        },
        0.98f);
}

void DealerCard(Ui& ui, const BrandPtr& brand, const NBModel& model, bool own) {
    Ui card = ui.In(ui.Card(14, 8));
    card.Photo(model.baseModel, App::ColorOf(model), 160, 14);
    Ui row = card.In(card.Row());
    row.TwoLine(Strings::Literal(model.name) + " · " + Fmt::Plain(CustomCars::ModelYear),
                (own ? "ваша линейка" : "дилер " + Strings::Literal(brand->name)) + " · " +
                    (model.stock < 1 ? "нет в наличии" : "в наличии " + Fmt::Plain(model.stock)),
                15);
    row.Fixed(Fmt::Rub(model.price), 16, App::Gold, 120, Align::MiddleRight, FontStyle::Bold);
    card.Sub("Базовая цена ≈ " + Fmt::Short(model.value) +
                 (own ? Format(" · закупка {0} · на\u00A0конвейере\u00A0{1}",
                               {Fmt::Short(model.cost), Fmt::Plain(model.queued)})
                      : ""),
             12);
    if (own)
        card.Button("Цена и продажа",
                    [model, page = ui] {
                        page.Push(Strings::Literal(model.name),
                                  [id = model.id](Ui& ui) { App::ModelAdmin(ui, id); });
                    },
                    Btn::Glass, {.icon = Ic::Tag, .h = 40});
    else
        card.Button(App::asking       ? "Подождите…"
                    : model.stock < 1 ? "Нет в наличии"
                                      : "Купить за " + Fmt::Short(model.price),
                    [=] { App::DealerBuy(*brand, model, App::ColorOf(model)); },
                    {.icon = Ic::Car, .enabled = model.stock >= 1 && model.onSale && !App::asking, .h = 42});
}

// The page -------------------------------------------------------------------------------------------------

void Invitation(Ui& ui) {
    const bool may = Game::S->level >= CustomCars::DealerLevel;
    Ui card = ui.In(ui.Card(16, 8, U::Hex("#2A2108")));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(Ic::Star, App::Gold, 44, {.solid = true});
    row.TwoLine(may ? std::string("Откройте свой дилерский центр")
                    : "Свой дилерский центр — с " + std::to_string(CustomCars::DealerLevel) + " уровня",
                Game::S->bizForm >= Game::LimitedCompany
                    ? "Название, герб, цвет и девиз — затем модели и заводы"
                    : "Нужна компания ООО (Zezodezi → Бизнес)",
                15);
    card.Button("Открыть дилерский центр", [] { Phone::I->SelectTab(1); },
                {.icon = Ic::Plus, .enabled = may, .h = 46});
}

void Heading(Ui& ui, const NBrand& brand) {
    const auto color = App::ColorOf(brand);
    Ui hero = ui.In(ui.Hero(App::Darker(color, 0.62f), U::Hex("#0B0A08"), 14, 4, 20));
    Ui row = hero.In(hero.Row(58, 12));
    App::Emblem(row.Root, brand, 56);
    Ui texts = row.In(row.Group(2));
    U::LE(texts.Root, {.w = 0, .flexW = 1, .minW = 0});
    Ellipsis::Line(texts.Root, Strings::Literal(brand.name), 20, White, U::Wt::Bold);
    Ellipsis::Line(texts.Root,
                   Strings::Literal((brand.company.empty() ? "" : brand.company + " · ") + "владелец " +
                                    brand.ownerNick),
                   12, White.WithAlpha(0.65f), U::Wt::Regular);
    if (!brand.motto.empty())
        Ellipsis::Line(texts.Root, "«" + Strings::Literal(brand.motto) + "»", 12, App::Lighter(color, 0.4f),
                       U::Wt::Medium);

    int64_t sold = 0;
    bool stock = false;
    for (auto& model : brand.models) {
        sold += model.sold;
        stock |= model.stock > 0;
    }
    const auto models = int64_t(brand.models.size());
    Ui chips = hero.In(hero.Flow());
    chips.Chip(Fmt::Plain(models) + " " + Fmt::Plural(models, "модель", "модели", "моделей"), White);
    chips.Chip("продано " + Fmt::Num(std::max(brand.soldAll, sold)), App::Green);
    if (stock) chips.Chip("в наличии", App::Gold);
}

}  // namespace

void MyBrandApp::ModelCard(Ui& ui, const BrandPtr& brand, const NBModel& model, bool own) {
    model.baseModel >= 0 ? DealerCard(ui, brand, model, own) : DesignCard(ui, brand, model, own);
}

void MyBrandApp::Showcase(Ui& ui) {
    Ui hero = ui.In(ui.Hero(U::Hex("#4A3A12"), U::Hex("#0D0B05")));
    hero.W("Дилеры игроков", 24, U::Wt::Bold, White);
    hero.Label(
        "Машины из автосалона по ценам дилеров-игроков и собственные марки игроков: их покупают клиенты "
        "салонов.",
        13, White.WithAlpha(0.78f));
    if (!Mine()) Invitation(ui);

    std::vector<BrandPtr> brands;
    const auto last = data.Last();
    for (auto& brand : last->brands)
        if (!brand.models.empty()) brands.emplace_back(last, &brand);  // shares the answer's life
    std::ranges::stable_sort(brands, std::greater(), [](auto& brand) { return brand->revenue; });
    if (brands.empty())
        return ui.Empty(
            Ic::Factory, "Пока пусто",
            "Ни один бренд ещё не выпустил машины в продажу. Станьте первым — вкладка «Мой салон».");
    std::vector<std::pair<BrandPtr, const NBModel*>> rows;  // without a model: the brand's heading
    for (auto& brand : brands) {
        rows.emplace_back(brand, nullptr);
        for (auto& model : brand->models)
            if (model.onSale || model.stock > 0) rows.emplace_back(brand, &model);
    }
    const int total = static_cast<int>(rows.size()),
              shown = std::min(total, Widgets::PageSize(PageKey, Page));
    Ui list = ui.In(ui.Group(12));
    Gradually(list, shown, [rows](Ui& part, int i) {
        const auto& [brand, model] = rows[static_cast<size_t>(i)];
        model ? ModelCard(part, brand, *model, false) : Heading(part, *brand);
    });
    Widgets::MoreButton(ui, PageKey, shown, total, Page);
}
