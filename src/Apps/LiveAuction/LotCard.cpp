// A lot in a list: its photo with the clock, and what is offered for it.
#include <cmath>

#include "Apps/LiveAuction/Countdown.h"
#include "Apps/LiveAuction/LivePulse.h"
#include "Core/Art.h"
#include "Engine/Canvas.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Cars/MetalPlate.h"
#include "UI/Kit/CoverFit.h"
#include "UI/Kit/Ellipsis.h"

using namespace Engine;
using Strings::Literal;

namespace {

using App = LiveAuctionApp;

// Radius rounds the card and also scales the alarm border in AddClock, so the two outlines follow
// the same corners. The height of the plate comes from PlateWidth through MetalPlate::Ratio.
constexpr float PhotoHeight = 196, Radius = 20, PlateWidth = 104;
constexpr int32_t HotBids = 10;

// A negative cond marks a lot whose condition is hidden, so words stand there instead of a
// percentage. Otherwise the condition is rounded to a whole number first: 71.6 is passed on as 72.
std::string Facts(const NPLot& l) {
    return Strings::Format("{0} · {1} · {2}",
                           {std::to_string(l.year), Fmt::Km(l.mileage),
                            l.cond < 0 ? "торги вслепую" : Fmt::Pct(std::nearbyint(l.cond))});
}

void Name(ObjectArg photo, const NPLot& l) {
    auto shade = U::Sprite(photo, Art::Gradient(Clear, Black.WithAlpha(0.82f)), {}, "Shade", false);
    shade->object().rect.SetAnchors({0, 0}, {1, 0.56f});
    shade->object().rect.SetOffsets({0, 0}, {0, 0});
    auto texts = U::New("Texts", photo);
    // The 122 on the right keeps the texts clear of the clock, which AddClock makes 100 wide and
    // sets 10 from that edge. That leaves a gap of 12.
    U::Stretch(texts, 14, 14, 122, 12);
    U::VL(texts, 2, 0, 0, 0, 0, Align::LowerLeft);
    auto title = U::TxtW(texts, Literal(l.title), 18, White, Align::LowerLeft, U::Wt::Bold);
    title->SetWrap(false);  // two lines would cover the car
    title->SetBestFit(11, 18);
    U::TxtW(texts, Facts(l), 11, White.WithAlpha(0.72f), Align::LowerLeft, U::Wt::Medium);
}

// In the corner that has neither texts nor shade
void AddPlate(ObjectArg photo, const NPLot& l) {
    // LotPlate gives nothing for a car sold without a plate. The corner then stays as the photo
    // made it, with the rarity tag in its old place.
    const auto car = App::LotPlate(l);
    if (!car) return;
    auto corner =
        U::Place(U::New("Plate", photo), 1, 1, -10, -11, PlateWidth, PlateWidth * MetalPlate::Ratio);
    MetalPlate::Build(corner, car->plateNum, car->plateReg, PlateWidth);
    // The tag is looked up by name and may be missing. If it is there, it moves down to 41, under
    // the plate that starts 11 from the top.
    if (auto rarity = photo->Find("RarityTag")) rarity->rect.SetPosition({-10, -41});  // it stood there
}

// The mark that tells how the player stands with the lot
struct Mark {
    const char* text = nullptr;
    Color back, ink;
};
// The first case that fits wins, so leading comes before owning, and owning before having bid. A
// lot with none of these yields an empty Mark, whose null text tells AddMark to draw nothing.
Mark MarkFor(const NPLot& l) {
    const bool closed = l.status != NPLot::Running;
    // Of a lot that went with its seller the leader has his money back.
    if (l.leader == App::MeId() && (!closed || l.status == NPLot::Sold))
        return {closed ? "Вы выиграли" : "Вы лидируете", App::Green, U::Hex("#052E12")};
    if (l.seller == App::MeId()) return {"Ваш лот", App::Gold, U::Hex("#3B2A00")};
    // Whoever still leads a running or sold lot has returned above, so this is for players who
    // were outbid. A leader whose lot closed without a sale also falls through to here.
    if (App::IBid(l)) return {closed ? "Лот ушёл" : "Вас перебили", App::Red, White};
    return {};
}

void AddMark(ObjectArg photo, const NPLot& l) {
    const auto mark = MarkFor(l);
    if (!mark.text) return;
    auto plaque = U::Place(U::Img(photo, mark.back, 12, "Mark"), 0, 1, 10, -10, 124, 26);
    U::Stretch(U::TxtW(plaque, mark.text, 12, mark.ink, Align::MiddleCenter, U::Wt::Bold));
}

// What runs with the clock
struct Clockwork {
    // The struct is copied into the callback of LotCard that repeats, so it holds references to
    // the three parts that change and nothing local to AddClock.
    Ref<Text> text;
    ObjectRef fill, alarm;

    void Show(const NPLot& l) const {
        const Countdown now(l);
        const bool hurry = now.Under(60);
        // The order matters: a sale is named first, then any other end, and only then is the time
        // read. "Итоги…" is left for a lot that still counts as running though no seconds remain,
        // until a newer list tells how it ended.
        text->SetText(l.status == NPLot::Sold ? "Продано"
                      : !now.running          ? "Закрыт"
                      : now.left > 0          ? Fmt::Timer(static_cast<double>(now.left))
                                              : "Итоги…");
        text->SetColor(hurry ? App::Red : White);
        // The bar's width is set by its right anchor alone: a share of 0.25 fills a quarter of the
        // track. This works because AddClock has set the offsets of the fill to zero.
        fill->rect.SetAnchors({0, 0}, {now.share, 1});
        fill->Get<Image>()->SetColor(hurry ? App::Red : now.Under(300) ? U::Hex("#FB923C") : App::Gold);
        // Show runs four times a second, so the alarm is switched only when its state really
        // changes.
        if (alarm->ActiveSelf() != hurry) alarm->SetActive(hurry);
    }
};

Clockwork AddClock(ObjectArg card, ObjectArg photo) {
    auto pill = U::Place(U::Img(photo, Black.WithAlpha(0.7f), 14, "Timer"), 1, 0, -10, 14, 100, 30);
    U::Place(U::Sprite(pill, Icons::Get(Ic::Timer)), 0, 0.5f, 9, 0, 15, 15);
    auto text = U::TxtW(pill, "", 14, White, Align::MiddleCenter, U::Wt::Bold);
    text->SetWrap(false);
    text->SetBestFit(10, 14);
    U::Stretch(text, 26, 0, 6, 0);

    auto track = U::BottomStrip(U::Img(photo, White.WithAlpha(0.1f), 0, "Track"), 0, 3);
    auto fill = U::Img(track, App::Gold, 0, "Fill");
    fill->object().rect.SetOffsets({0, 0}, {0, 0});

    // The border hangs on the card and not on the photo, because it frames the whole card.
    // NoLayout keeps the card's layout from giving it a place among the rows.
    auto alarm = U::Sprite(card, Art::RoundBorder(), App::Red.WithAlpha(0.95f), "Alarm", false);
    alarm->SetMode(Image::Mode::Sliced);
    // The sprite's corner measures Art::RoundPx. Dividing that by Radius draws it as wide as the
    // corner of the card, so a larger Radius needs a smaller multiplier.
    alarm->SetMultiplier(Art::RoundPx / Radius);
    U::NoLayout(U::Stretch(alarm));
    // LivePulse replaces the alpha given above with one that swings between 0.45 and 1; the red
    // itself stays. The border starts hidden, and Show turns it on in the last minute.
    alarm->object().Add<LivePulse>();
    alarm->object().SetActive(false);
    return {text, &fill->object(), &alarm->object()};
}

void HotChip(ObjectArg column) {
    auto chip = U::Img(column, App::Red.WithAlpha(0.18f), 11, "Hot");
    U::LE(chip, {.h = 22, .w = 96, .flexW = 0});
    U::Place(U::Sprite(chip, Icons::Get(Ic::Fire), App::Red), 0, 0.5f, 7, 0, 12, 12);
    U::Stretch(
        U::TxtW(chip, "Горячий лот", 10, U::Hex("#FCA5A5"), Align::MiddleCenter, U::Wt::Bold)->object(), 20,
        0, 5, 0);
}

// Under the price: how far it has risen, or what the car is worth
void Comparison(Ui& column, const NPLot& l) {
    // The rise is shown only above a known start, which also rules out a division by zero. From
    // 200 000 to 250 000 it is 50 000 * 100 / 200 000, so +25%. A first bid equal to the start has
    // not risen, and the market value is shown instead, unless cond is negative and hides it.
    if (l.current > 0 && l.start > 0 && l.start < l.current) {
        const double rise =
            std::nearbyint(static_cast<double>(l.current - l.start) * 100 / static_cast<double>(l.start));
        column.W(Strings::Format("+{0}% к старту", {Fmt::Num(static_cast<int64_t>(rise))}), 11, U::Wt::Medium,
                 App::Green);
    } else {
        column.W(l.cond < 0 ? "рынок скрыт" : "рынок ≈ " + Fmt::Short(l.value), 11, U::Wt::Medium,
                 White.WithAlpha(0.5f));
    }
}

void Price(Ui& body, const NPLot& l) {
    Ui row = body.In(body.Row(-1, 8));
    Ui left = row.In(row.Group(2));
    // With a width of 0 and a flex of 1, the left column takes what the fixed 120 of the bids
    // column leaves. A long price then shrinks through its best fit and does not push the count
    // out.
    U::LE(left.Root, {.w = 0, .flexW = 1, .minW = 0});
    left.W(l.current > 0 ? "ТЕКУЩАЯ СТАВКА" : "СТАРТОВАЯ ЦЕНА", 10, U::Wt::SemiBold, White.WithAlpha(0.5f));
    auto price = left.W(Fmt::Rub(App::PriceOf(l)), 24, U::Wt::Bold, l.current > 0 ? App::Gold : White);
    price->SetWrap(false);
    price->SetBestFit(14, 24);
    Comparison(left, l);

    auto right = U::New("Bids", row.Root);
    U::VL(right, 6, 0, 0, 0, 0, Align::MiddleRight);
    U::LE(right, {.w = 120, .flexW = 0});
    auto count = U::New("Count", right);
    U::HL(count, 6, 0, 0, 0, 0, Align::MiddleRight);
    row.In(count).Icon(Icons::Get(Ic::Gavel), 15, White.WithAlpha(0.72f));
    U::LE(U::TxtW(count, std::to_string(l.bids) + " " + Fmt::Plural(l.bids, "ставка", "ставки", "ставок"), 13,
                  White, Align::MiddleRight, U::Wt::SemiBold),
          {.flexW = 0});
    if (l.bids >= HotBids) HotChip(right);
}

void People(Ui& body, const NPLot& l) {
    Ui row = body.In(body.Row(20, 6));
    // Both names ask for no width of their own and share the row evenly, so a long nick is cut
    // with an ellipsis and cannot crowd out the other.
    auto person = [&](Ic icon, const std::string& nick, Color color, U::Wt weight) {
        row.Icon(Icons::Get(icon), 13, color);
        U::LE(Ellipsis::Line(row.Root, Literal(nick), 12, color, weight), {.w = 0, .flexW = 1, .minW = 0});
    };
    person(Ic::User, l.sellerNick, White.WithAlpha(0.72f), U::Wt::Medium);
    if (!l.leaderNick.empty()) person(Ic::Trophy, l.leaderNick, App::Gold, U::Wt::SemiBold);
}

}  // namespace

// The callback keeps the lot itself alive, even after the server's list has been replaced. It
// therefore only moves the clock of this lot as it was told; a new price or leader appears when
// the page is built again.
void LiveAuctionApp::LotCard(Ui& ui, const LotPtr& l) {
    Ui card = ui.In(ui.Card(0, 0, U::Hex("#120809"), Radius));
    card.Root->SetName("Lot" + std::to_string(l->id));
    card.Root->Add<Mask>();  // the photo reaches into its corners
    // Photo returns the picture, and its parent is the frame on which the name, plate, mark and
    // clock are placed.
    auto photo = card.Photo(l->model, l->color, PhotoHeight, 0)->object().Parent();
    CoverFit::StandAboveTexts(photo, l->model);
    Name(photo, *l);
    AddPlate(photo, *l);
    AddMark(photo, *l);

    Ui body = card.In(card.Group());
    body.Root->Get<LayoutGroup>()->SetPadding({16, 16, 12, 14});
    Price(body, *l);
    People(body, *l);

    const auto clock = AddClock(card.Root, photo);
    // The clock has no text and a full track until Show runs, so it is called once here and does
    // not wait for the first tick after 0.25 s.
    clock.Show(*l);
    card.Live([clock, l] { clock.Show(*l); }, 0.25f);
    // Only the id is kept for the press, so the lot's page looks up the newest state and does not
    // open the one drawn here.
    U::Pressable(card.Root, [ui, id = l->id] { OpenLot(ui, id); }, 0.98f);
}
