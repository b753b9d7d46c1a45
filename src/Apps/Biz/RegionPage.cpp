// One region: the company's standing there, all that raises it, and the rivals.
#include <algorithm>

#include "Apps/Biz/BizApp.h"
#include "Apps/Biz/Tenders.h"
#include "Engine/Strings.h"
#include "Game/Company/Forms.h"
#include "Game/Company/Income.h"
#include "Game/Company/RegionalMarket.h"
#include "Game/Company/Tenders.h"
#include "Game/Fmt.h"
#include "Game/Money/Payments.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "UI/Kit/Charts.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Fixed;

namespace {

// Text is in Russian, where the decimal mark is a comma: 1.25 with two decimals becomes "1,25".
std::string Decimal(float value, int decimals) { return Strings::Replace(Fixed(value, decimals), ".", ","); }
std::string Left(double until) { return Game::TimeLeft(until); }

// A line that counts down to a moment and empties itself then.
void Countdown(Ui& card, const std::string& text, double until, Color color) {
    // A moment that has already passed adds no line, so callers may pass an expired or unset time
    // without testing it first.
    if (until <= Game::Now()) return;
    auto line = card.W(text + Left(until), 12, U::Wt::Medium, color);
    // The callback runs after this function has returned, so it holds its own copies of the text,
    // the time and the line. When the time comes the text is blanked, but the line itself stays in
    // the card until the page is built again.
    card.Live([=] { line->SetText(until > Game::Now() ? text + Left(until) : ""); });
}

void Standing(Ui& ui, const RegionBiz& market) {
    const float share = Game::Share(market), mult = Game::RegionMult(market.region);
    // The share is a fraction. It is multiplied by 100 for the text, while the bar below takes it
    // as it is: 0.25 is written as 25% and fills a quarter.
    const auto percent = Fmt::UpTo(static_cast<double>(share) * 100, 1) + "%";
    Ui card = ui.In(ui.Card(16, 8));
    card.W("Множитель дохода в регионе", 13, U::Wt::Medium, ui.T.sub);
    card.W("×" + Decimal(mult, 2), 32, U::Wt::Bold, BizApp::MultColor(mult));
    card.Sub("Для машин в этом городе и рейсов отсюда.", 12);
    Charts::HBar(card, "Ваша доля рынка", percent, share, ui.T.accent);
    card.KV("Влияние от работы техники", Decimal(market.infl, 1));
    // The 20 is plain text here and again in Office(), so both have to change together if the
    // influence of an office does.
    card.KV("Офис", market.office ? "+20" : "нет");
    // The amount is put into words once, and the time left is worked out anew at each call from
    // the copied end time. The lambda therefore holds no reference to the market.
    if (market.ad > 0)
        card.KVLive("Реклама", [ad = "+" + Fixed(market.ad, 0) + " · ещё ", until = market.adUntil] {
            return ad + Left(until);
        });
    else
        card.KV("Реклама", "нет");
    card.KV("Связи", market.lobby > 0 ? "+" + Fixed(market.lobby, 0) : "нет");
    const auto rivals = std::ssize(market.rivals);
    card.KV("Сила конкурентов",
            Fixed(Game::Competition(market), 0) + " (" + std::to_string(rivals) + " " +
                Fmt::Plural(rivals, "компания", "компании", "компаний") + ")",
            BizApp::Red);
    Countdown(card, "Конкурент демпингует: −15% к доходу ещё ", market.dumpUntil, BizApp::Red);
    // The bonus is read once, while the page is built; after that just the time in this line
    // moves.
    Countdown(card, "Выигран тендер: логистика +" + TenderUi::Bonus(market) + " ещё ", market.tenderUntil,
              BizApp::Green);
}

// Callers fill this by position, so a field added in the middle would shift their values. Put new
// ones at the end with a default, as with enabled, which Tender() alone sets.
struct Offer {
    Ic icon;
    std::string title, text, button;  // no button when that is empty
    Action action;
    bool enabled = true;
};

// The button is handed back so that Tender() can keep changing its caption; the other callers drop
// it. A card without a button gives an empty Ref.
Ref<Button> ActionCard(Ui& ui, const Offer& offer) {
    Ui card = ui.In(ui.Card(14, 6));
    Ui row = card.In(card.Row(-1, 12));
    row.IconBadge(offer.icon, ui.T.accent, 38);
    row.TwoLine(offer.title, offer.text, 14);
    if (offer.button.empty()) return {};
    return row.SmallButton(offer.button, offer.action, Btn::Primary, {.enabled = offer.enabled, .w = 104});
}

void Office(Ui& ui, const RegionBiz& market) {
    // The number is copied out so that the [=] below takes just that, and not a copy of the whole
    // market record.
    const int32_t region = market.region;
    // With the office already open the card stays as a plain notice: the empty button text makes
    // ActionCard() stop before it adds one.
    if (market.office) {
        ActionCard(
            ui, {Ic::Building, "Открыть офис", "Офис работает: +20 влияния и рост от техники ×1,6", "", {}});
        return;
    }
    ActionCard(ui, {Ic::Building, "Открыть офис",
                    Fmt::Rub(Game::OfficePrice(region)) + " + " + Fmt::Rub(Game::OfficeDaily(region)) +
                        "/день · только ИП и ООО",
                    "Открыть", [=] { Phone::I->Res(Game::OpenOffice(region), "Офис открыт", true); }});
}

void Advertising(Ui& ui, int32_t region) {
    // The tier is a position in AdNames(), and the same number goes to AdPrice() and RunAds().
    // Reordering the names without the tables behind those two would sell one campaign under the
    // name of another.
    for (int32_t tier = 0; tier < std::ssize(Game::AdNames()); tier++) {
        const int64_t price = Game::AdPrice(region, tier);
        ActionCard(ui, {Ic::Sound, "Реклама: " + Data::At(Game::AdNames(), tier),
                        Fmt::Rub(price) + " · временное влияние на 30 минут", Fmt::Short(price),
                        [=] { Phone::I->Res(Game::RunAds(region, tier), "Кампания запущена", true); }});
    }
}

void Friends(Ui& ui, int32_t region) {
    const int64_t price = Game::LobbyPrice(region);
    ActionCard(ui, {Ic::Hand, "Связи в администрации",
                    Fmt::Rub(price) + " · +12 влияния, пока у вас ООО, но чаще проверки", Fmt::Short(price),
                    [=] { Phone::I->Res(Game::Lobby(region), "Договорились", true); }});
}

void Tender(Ui& ui, const RegionBiz& market) {
    const int32_t region = market.region;
    // One reading of the clock serves the choice of text and the choice of countdown below. Two
    // readings could fall on either side of the end of a contract and leave the card in two minds.
    const double now = Game::Now();
    // The fields start as for a tender that is open for bids, and the branches below overwrite
    // what differs. An empty answer from TenderWhyNot() means there is no objection, so the button
    // is enabled.
    Offer offer{Ic::Gavel, "Тендер на маршруты и госзаказ",      "",
                "Торги",   [region] { TenderUi::Open(region); }, Game::TenderWhyNot(region).empty()};
    // A running contract comes first, then the wait for the next tender, then bidding. At now =
    // 100, an end at 160 shows "Действует"; an end at 50 with the next tender at 130 shows the 30
    // still to wait; with both in the past the caption stays "Торги".
    if (market.tenderUntil > now) {
        offer.text =
            "Контракт действует: логистика +" + TenderUi::Bonus(market) + " ещё " + Left(market.tenderUntil);
        offer.button = "Действует";
    } else {
        offer.text = "Залог " + Fmt::Rub(Game::TenderPrice(region)) + " · шанс от " +
                     BizApp::Percent(Game::TenderChance(region)) +
                     " · запечатанные заявки со снижением цены · ООО";
        if (market.tenderNext > now) offer.button = Left(market.tenderNext);
    }
    auto button = ActionCard(ui, offer);
    // This repeats the waiting case from above: a running contract must keep its word on the
    // button, even if the next tender also lies ahead.
    if (market.tenderUntil <= now && market.tenderNext > now)
        TenderUi::CountDown(ui, button, "", market.tenderNext);
}

void AskToBuyOut(int32_t region, const std::shared_ptr<Rival>& rival) {
    const int64_t price = Game::BuyoutPrice(region, *rival);  // moves every few seconds; what he reads holds
    // The lambda copies the shared pointer, so the rival outlives the alert even if the region's
    // list drops it meanwhile. The price goes along as it was read, and is not asked for again on
    // confirmation.
    auto buy = [=] { Phone::I->Res(Game::Buyout(region, *rival, price), "Компания поглощена", true); };
    // The influence promised is 0.6 of the rival's strength, so a strength of 50 reads as +30. The
    // figure is worked out here for the text alone; the purchase is given just the region, the
    // rival and the price.
    Phone::I->Alert("Поглотить " + rival->name + "?",
                    "Цена " + Fmt::Rub(price) + ". Клиенты и водители перейдут к вам: +" +
                        Fixed(rival->strength * 0.6f, 0) +
                        " влияния (оно понемногу спадает), конкурент исчезнет." + Game::BesidesAccount(price),
                    {{"Отмена", {}, Btn::Secondary}, {"Купить", buy}});
}

void Rivals(Ui& ui, const RegionBiz& market) {
    // A copy is sorted, so the order in the market's own record stays as it was.
    auto rivals = market.rivals;
    // Strongest first; rivals of equal strength keep the order they have in the record, so cards
    // don't swap places between builds.
    std::ranges::stable_sort(rivals, std::greater(), [](auto& rival) { return rival->strength; });
    ui.Section("Конкуренты · " + std::to_string(rivals.size()));
    for (auto& rival : rivals) {
        Ui card = ui.In(ui.Card(12, 6));
        Ui row = card.In(card.Row());
        row.Avatar(rival->ava, BizApp::ShortName(*rival), 38);
        // The kind is shown with a capital: its first character is raised and the rest is joined
        // on from position 1.
        const auto kind = BizApp::KindOf(*rival);
        row.TwoLine(rival->name,
                    Strings::Upper(Strings::Cut(kind, 1)) + Strings::Part(kind, 1) + " · сила " +
                        Fixed(rival->strength, 0),
                    14);
        // Region is captured by name because market is a reference, and [=] would otherwise copy
        // the record. The legal forms are ordered numbers, so >= admits a limited company and
        // whatever ranks above it.
        row.SmallButton("Купить", [=, region = market.region] { AskToBuyOut(region, rival); }, Btn::Glass,
                        {.enabled = Game::S->bizForm >= Game::LimitedCompany, .h = 32, .w = 86});
    }
}

}  // namespace

void BizApp::RegionPage(Ui& ui, int32_t region) {
    // The sections read this reference while the page is built. What runs later, such as buttons
    // and countdowns, keeps the region number or copied values instead; new callbacks should do
    // the same.
    const auto& market = Game::RB(region);
    Standing(ui, market);
    ui.Section("Развитие");
    Office(ui, market);
    Advertising(ui, region);
    Friends(ui, region);
    Tender(ui, market);
    Rivals(ui, market);
}
