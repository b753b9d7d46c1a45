// The own dealer centre: what it has earned, its models, and its sale.
#include <algorithm>
#include <numeric>

#include "Apps/MyBrand/MyBrandApp.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Sync/Inbox.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Online/Ads.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = MyBrandApp;

// What the server gives for all of it
struct Worth {
    // half first gathers the full brand fee and the full price of each factory, and is halved once
    // at the end. goods stays at full cost, so the two parts must not be merged before the
    // halving.
    int64_t half = CustomCars::BrandFee, goods = 0;
    explicit Worth(const NBrand& brand) {
        for (auto& factory : brand.factories) half += CustomCars::FactoryOf(factory.kind).price;
        // One integer division after the whole sum, so at most one unit is lost: a sum of 201
        // gives 100. Halving each price on its own could lose a unit per factory.
        half /= 2;
        // A negative stock counts as zero, so it cannot eat into the value of other models. A cost
        // of 300 with 4 in stock adds 1200.
        for (auto& model : brand.models) goods += model.cost * std::max(0, model.stock);
        // Cars still in the production queue count too, at the cost of their model. A batch whose
        // model is not found in the brand adds nothing.
        for (auto& batch : brand.queue)
            if (auto model = App::ModelOf(brand, batch.model)) goods += model->cost * batch.qty;
    }
    int64_t Total() const { return half + goods; }
};

// The value stands above its key. Zero base width with a flex of 1 lets the tiles of one row share
// it evenly, and a long value shrinks from 16 down to 10 on a single line instead of wrapping.
void HeroStat(Ui& row, const std::string& key, const std::string& value) {
    auto tile = U::Img(row.Root, Black.WithAlpha(0.28f), 12, "S");
    U::LE(tile, {.h = 52, .w = 0, .flexW = 1, .minW = 0});
    U::VL(tile, 0, 4, 4, 6, 6, Align::MiddleCenter);
    auto text = U::TxtW(tile, value, 16, White, Align::MiddleCenter, U::Wt::Bold);
    text->SetBestFit(10, 16);
    text->SetWrap(false);
    U::LE(text, 22);
    U::TxtW(tile, key, 10, White.WithAlpha(0.55f), Align::MiddleCenter, U::Wt::Medium);
}

void Welcome(Ui& ui, const NBrand& brand) {
    const auto color = App::ColorOf(brand);
    Ui hero = ui.In(ui.Hero(App::Darker(color, 0.5f), U::Hex("#0B0A08"), 18, 8));
    Ui row = hero.In(hero.Row(86, 16));
    App::Emblem(row.Root, brand, 84);
    Ui texts = row.In(row.Group(3));
    U::LE(texts.Root, {.w = 0, .flexW = 1, .minW = 0});
    Ellipsis::Line(texts.Root, Strings::Literal(brand.name), 26, White, U::Wt::Bold);
    // A brand without a company name shows the player's business name instead. Names go through
    // Literal because players type them.
    Ellipsis::Line(texts.Root, Strings::Literal(brand.company.empty() ? Game::S->bizName : brand.company), 13,
                   White.WithAlpha(0.7f), U::Wt::Medium);
    if (!brand.motto.empty())
        Ellipsis::Line(texts.Root, "«" + Strings::Literal(brand.motto) + "»", 13, App::Lighter(color, 0.45f),
                       U::Wt::Medium);

    // std::accumulate sums in the type of its start value, so int64_t{0} keeps the total in 64
    // bits. A plain 0 would squeeze each partial sum into an int.
    const auto sold = std::accumulate(brand.models.begin(), brand.models.end(), int64_t{0},
                                      [](int64_t sum, auto& model) { return sum + model.sold; });
    Ui stats = hero.In(hero.Row(52, 8));
    HeroStat(stats, "Выручка", Fmt::Short(brand.revenue));
    HeroStat(stats, "Моделей", Fmt::Plain(int64_t(brand.models.size())));
    HeroStat(stats, "Продано", Fmt::Num(sold));
    HeroStat(stats, "Заводов", Fmt::Plain(int64_t(brand.factories.size())));
}

// Selling all of it ----------------------------------------------------------------------------------------

void SellAll(int64_t total) {
    // The request carries no amount. total is the figure worked out on this side before the
    // question was asked, and serves the toast alone.
    App::asking.Ask("/api/brand/sell", NEmpty(), [=](auto&) {
        Sfx::Cash();
        // The toast says the money is in the inbox, so the inbox is polled first.
        NetGame::PollInbox();
        Phone::I->Toast("Дилерский центр продан: +" + Fmt::Short(Game::AfterBailiffs(total)) +
                        " во входящих");
    });
}

void AskToSell(const NBrand& brand) {
    // Worked out once, so the question, the note about bailiffs and the later toast all speak of
    // the same sum.
    const Worth worth(brand);
    auto text = Format(
        "Марка, модели и заводы ({0}) закроются. Вы получите {1}: половину регистрации и заводов ({2})",
        {Fmt::Plain(int64_t(brand.factories.size())), Fmt::Rub(worth.Total()), Fmt::Short(worth.half)});
    // The sentence about cars is added when there is something to pay for them. With no stock and
    // no queue the text ends after the fee and factories.
    if (worth.goods >= 1)
        text += " и машины со склада и конвейера по себестоимости (" + Fmt::Short(worth.goods) + ")";
    Phone::I->Alert(
        "Продать «" + Strings::Literal(brand.name) + "»?",
        text + "." + Game::BailiffsLeave(worth.Total()) +
            " Машины, уже проданные игрокам, останутся у них. Отменить нельзя.",
        {{"Отмена", {}, Btn::Ghost}, {"Продать", [total = worth.Total()] { SellAll(total); }, Btn::Danger}});
}

// Customers in a hurry -------------------------------------------------------------------------------------

void CustomersCame(const Net::Reply<NBrandsRes>& reply) {
    Sfx::Cash();
    NetGame::PollInbox();
    // A reply with nothing sold is still a success: the customers came and left, so the player
    // gets advice about the price instead of a sum.
    Phone::I->Toast(reply->sold < 1
                        ? "Покупатели посмотрели и ушли — попробуйте снизить цену"
                        : Format("Пришли покупатели: продано {0} шт. на {1} — деньги во «Входящих»",
                                 {Fmt::Plain(reply->sold), Fmt::Short(reply->earned)}));
}

void Rush() {
    // The brand is looked up again at the tap, since the page may have been built some time before
    // and rushAt may have moved on.
    const auto brand = App::Mine();
    if (!brand) return;
    // Checked before the ad, so nobody watches one while the pause still runs.
    if (const double left = App::PauseLeft(brand->rushAt); left > 0)
        return Phone::I->Toast("Следующее ускорение продаж — через " + Fmt::Timer(left));
    // The request goes out from the callback handed to the ad, not alongside it.
    Ads::Show("brand_rush", [] { App::asking.Ask("/api/brand/rush", NEmpty(), CustomersCame); });
}

void RushButton(Ui& ui, const NBrand& brand) {
    // One model must meet all three conditions at once: cars in stock, on sale, and a price above
    // zero. A stocked model without a price does not bring the button up.
    if (std::ranges::none_of(brand.models,
                             [](auto& model) { return model.stock > 0 && model.onSale && model.price > 0; }))
        return;
    App::HurryButton(ui,
                     {brand.rushAt, "Реклама · ускорить продажи на 15 мин", "Ускорить продажи можно через ",
                      Btn::Primary, 46},
                     Rush);
    ui.Sub(
        "Покупатели следующих 15 минут придут сразу — по вашей цене, деньги во «Входящих». Раз в 10 минут.",
        12);
}

void Models(Ui& ui, const App::BrandPtr& brand) {
    // The page handle is copied into the handler, which runs after this function has returned and
    // its ui reference is gone.
    auto add = [page = ui] { page.Push("Модели из автосалона", App::Lineup); };
    ui.Section("Линейка", "+ Модель", add);
    if (brand->models.empty())
        ui.Empty(Ic::Car, "Моделей пока нет",
                 "Разработайте первую машину: кузов, мотор, комплектующие, цвета и тираж.");
    for (auto& model : brand->models) App::ModelCard(ui, brand, model, true);
    // The hint about the next step stays until the first factory exists, whether or not there are
    // models.
    if (!brand->factories.empty()) return;
    Ui next = ui.In(ui.Card(14, 6, U::Hex("#1A1608")));
    next.W("Следующий шаг — завод", 15, U::Wt::SemiBold, App::Gold);
    next.Sub(
        "Без завода модели не выпускаются. Постройте сборочный цех во вкладке «Завод» — потом запускайте "
        "партии.",
        12);
}

}  // namespace

void MyBrandApp::Brand(Ui& ui) {
    const auto brand = Mine();
    // A player without a brand gets the registration page here, so everything below may
    // dereference brand.
    if (!brand) return Register(ui);
    Welcome(ui, *brand);
    Ui row = ui.In(ui.Row(46, 8));
    row.FlexButton("Добавить модель", [page = ui] { page.Push("Модели из автосалона", Lineup); },
                   {.icon = Ic::Plus, .h = 46, .textSize = 14});
    row.FlexButton("Производство", [] { Phone::I->SelectTab(2); }, Btn::Glass,
                   {.icon = Ic::Factory, .h = 46, .textSize = 14});
    ui.Button("Разработать свою модель", [page = ui] { page.Push("Новая модель", Designer); }, Btn::Glass,
              {.icon = Ic::Wrench, .h = 42});
    ui.Button("Логотип, цвет и девиз", [brand] { EditSheet(brand); }, Btn::Glass,
              {.icon = Ic::Star, .h = 42});
    // The label shows the worth at the time the page was built, and AskToSell works it out again
    // on the tap. While a request is under way the button is disabled and its label asks to wait.
    ui.Button(asking ? "Подождите…" : "Продать дилерский центр · " + Fmt::Short(Worth(*brand).Total()),
              [brand] { AskToSell(*brand); }, Btn::Glass, {.icon = Ic::Cash, .enabled = !asking, .h = 42});
    RushButton(ui, *brand);
    Models(ui, brand);
}
