// Adverts that the server places among the messages: a car, a club, a job, shares.
#include <algorithm>
#include <cmath>

#include "Core/Art.h"
#include "Core/Icons.h"
#include "Engine/Strings.h"
#include "Game/Cars/CustomCars.h"
#include "Game/Fmt.h"
#include "Game/Tables/DataRules.h"
#include "UI/Chat/AdTexts.h"
#include "UI/Chat/CardStack.h"
#include "UI/Chat/NeonGlow.h"
#include "UI/Chat/TgChat.h"
#include "UI/Links.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace TgChat {
namespace {

// What an advert says and does, besides its own picture
struct Ad {
    // Dot, kicker, button, border and glow of a card share this one colour.
    Color accent;
    std::string kicker, button;
    Action open;  // none: it only tells
};

Color HexOr(const std::string& hex, Color other) { return hex.empty() ? other : U::Hex(hex); }

// Lines of their own; words that somebody said stand out.
void Facts(CardStack& card, const std::string& text) {
    // Blank text adds nothing, not even the gap at the end.
    if (Strings::Trim(text).empty()) return;
    for (auto& part : Strings::Split(text, "\n")) {
        const std::string line = Strings::Trim(part);
        if (line.starts_with("«"))
            card.Words(line, 12, Citation, U::Wt::Medium, 2);
        else if (!line.empty())
            card.Words("•  " + line, 12, Fact, U::Wt::Regular, 2);
    }
    card.Gap(4);
}

void Kicker(CardStack& card, const Ad& ad, int64_t time) {
    auto place = card.Block("Kick", 16, 8);
    auto dot = U::Place(U::Img(place, ad.accent, 4, "Dot"), 0, 0.5f, 0, 0, 8, 8);
    dot->Add<Pulse>();
    // 14 on the left clears the dot, 48 on the right leaves room for the time.
    U::Stretch(Line(place, ad.kicker, 10, ad.accent, U::Wt::Bold), 14, 0, 48);
    card.Time(place, time, Sub);
}

void Button(CardStack& card, const Ad& ad) {
    auto place = card.Block("Cta", 42);
    auto glow = U::Sprite(place, Art::Glow(), U::A(ad.accent, 0.42f), "Glow", false);
    // Negative insets: the glow reaches beyond the button by 16 at the sides and 14 above and
    // below.
    U::Stretch(glow, -16, -14, -16, -14);
    glow->object().Add<NeonBreath>();
    auto button = U::Img(place, Black, 12, "Go");
    U::Stretch(button);
    Frame(button, 12, ad.accent);
    // The arrow takes up 12 + 20 = 32 on the right. The same 34 on both sides keep the words clear
    // of it and still centred.
    U::Stretch(U::TxtW(button, ad.button, 15, White, Align::MiddleCenter, U::Wt::Bold), 34, 0, 34);
    auto arrow = U::Place(U::New("Arrow", button), 1, 0.5f, -12, 0, 20, 20);
    U::Stretch(U::Sprite(arrow, Art::Glow(), U::A(ad.accent, 0.6f)), -12, -12, -12, -12);
    U::Stretch(U::Sprite(arrow, Icons::Get(Ic::ChevronR), ad.accent));
    arrow->Add<NeonNudge>();
    // An advert without an action gets a button that looks the same but takes no tap.
    if (ad.open) U::Clickable(button, ad.open);
}

// A car --------------------------------------------------------------------------------------------------

void CarPhoto(CardStack& card, const NMsg& m) {
    const int32_t model = CustomCars::ModelFor(m.cid, m.cm);
    // An unknown model leaves the photo out; the title, facts and price still follow.
    if (model < 0) return;
    const auto plate = Widgets::PlateCar(m.cp);
    auto place = card.Block("Photo", 156, 10);
    auto holder = U::Stretch(U::New("Holder", place));
    U::VL(holder, 0);
    Ui(holder, Theme::Dark("#FF2D55", "#0A0B0F", "#15171C"))
        .Photo(model, m.cc, 156, 12, plate ? &*plate : nullptr);
    auto hit = U::Place(U::Img(place, NeonRed, 7, "Hit"), 0, 1, 8, -8, 50, 22);
    U::Stretch(U::TxtW(hit, "ХИТ", 11, White, Align::MiddleCenter, U::Wt::Bold));
}

void Price(CardStack& card, int64_t price) {
    if (price <= 0) return;
    // A quarter more than the price, rounded: 800000 gives 1000000, from which the 20% of the
    // badge lead back to 800000. The old price is at least 1000 higher.
    const int64_t before = std::max(price + 1000, Data::RoundTo(price + price / 4, 1000));
    auto row = card.Block("Was", 18);
    auto old = U::TxtW(row, Fmt::Rub(before), 13, Sub, Align::MiddleLeft, U::Wt::Medium);
    old->SetWrap(false);
    // The line through the old price and the badge beside it follow the measured width of the
    // text, so they fit a price of any length.
    const float width = old->PreferredWidth() + 2;
    U::Place(old, 0, 0.5f, 0, 0, width, 18);
    U::Place(U::Img(row, U::A(NeonRed, 0.95f), 0, "Strike"), 0, 0.5f, -2, 0, width + 4, 1.6f);
    auto off = U::Place(U::Img(row, NeonRed, 6, "Off"), 0, 0.5f, width + 8, 0, 42, 18);
    U::Stretch(U::TxtW(off, "−20%", 11, White, Align::MiddleCenter, U::Wt::Bold));
    U::Stretch(Line(card.Block("Now", 32, 4), Fmt::Rub(price), 24, White, U::Wt::Bold));
}

void CarBody(CardStack& card, const NMsg& m) {
    CarPhoto(card, m);
    card.Words(m.ct, 16, Text, U::Wt::Bold, 2, 2);
    Facts(card, m.ci);
    // The number comes first; without one the price is read out of the text.
    Price(card, m.cv > 0 ? m.cv : PriceIn(m.cs));
}

Ad CarAd(const NMsg& m) {
    // The action keeps the id alone, not the message, and closes the chat before it opens the
    // listing.
    return {NeonRed, "РЕКЛАМА · RERUDUVO", "Купить", [id = m.cr] {
                Close();
                Links::OpenListing(id);
            }};
}

// A club -------------------------------------------------------------------------------------------------

// 0 whoever wants, 1 who is let in, 2 nobody
int32_t JoinMode(const NMsg& m) {
    const std::string status = Strings::Split(m.cs, "\n")[0];
    // The words of the first line come before the number, and closed before on request. The result
    // stays within 0 to 2, because ClubAd picks the button's label with it.
    if (Strings::Contains(status, "закрыто")) return 2;
    return Strings::Contains(status, "по заявке") ? 1 : static_cast<int32_t>(std::clamp<int64_t>(m.cv, 0, 2));
}

Ad ClubAd(const NMsg& m) {
    constexpr const char* buttons[] = {"Вступить", "Подать заявку", "Смотреть клуб"};
    const int32_t mode = JoinMode(m);
    return {Lift(HexOr(m.cp, NeonGold)), "РЕКЛАМА · DERUVUZI", buttons[mode],
            [id = m.cid, name = m.ct, mode] { Links::JoinClub(id, name, mode); }};
}

// Beside the logo, in a part of its height
void Beside(ObjectArg place, const std::string& words, int size, Color color, U::Wt weight, float top,
            float bottom) {
    auto text = U::TxtW(place, "", size, color, Align::UpperLeft, weight);
    // Tags are switched off before the words go in, so markup in a name that somebody chose stays
    // plain text.
    text->SetTags(false);
    text->SetCutOff(true);
    text->SetText(words);
    // 64 from the left is the logo's 54 and a gap of 10.
    U::TopStrip(text, top, bottom - top, 64);
}

void ClubBody(CardStack& card, const NMsg& m, const Ad& ad) {
    auto lines = Strings::Split(m.cs, "\n");
    auto place = card.Block("Head", 54, 10);
    ClubLogo(place, m.cid, ClubTag(m.ct), m.cm, 54);
    Beside(place, m.ct, 15, Text, U::Wt::Bold, 0, 22);
    Beside(place, lines[0], 12, Sub, U::Wt::Regular, 21, 54);
    // The first line is the club's status, the others are its bonuses. The heading appears when
    // there is a second line, and blank ones are skipped.
    if (lines.size() > 1) {
        card.Words("БОНУСЫ УЧАСТНИКАМ", 10, ad.accent, U::Wt::Bold, 1, 2);
        for (size_t i = 1; i < lines.size(); i++)
            if (auto bonus = Strings::Trim(lines[i]); !bonus.empty())
                card.Words("✓  " + bonus, 13, U::Hex("#E5E7EB"), U::Wt::Medium, 1);
        card.Gap(4);
    }
    Facts(card, m.ci);
}

// A business or a company --------------------------------------------------------------------------------

Ad FirmAd(const NMsg& m) {
    Ad ad{NeonGreen, m.ck == "work" ? "РЕКЛАМА · БИЗНЕС ИЩЕТ ЛЮДЕЙ" : "РЕКЛАМА · БИРЖА", "Перейти", {}};
    // Of the kinds that end up here, these two lead somewhere; for another one open stays empty
    // and the card only tells.
    if (m.ck == "work") ad.open = [id = m.cr] { Links::OpenVacancy(id); };
    if (m.ck == "stock") ad.open = [id = m.cr] { Links::OpenCompany(id); };
    return ad;
}

void FirmLogo(ObjectArg place, const NMsg& m, Color accent) {
    const bool work = m.ck == "work";
    const Color tint = HexOr(m.cp, accent);
    auto tile = U::Img(place, U::A(tint, 0.16f), 14, "Logo");
    U::Place(tile, 0, 1, 0, 0, 54, 54);
    Frame(tile, 14, U::A(accent, 0.7f));
    // The icon is there from the start, so the tile isn't empty for a firm that has no logo.
    auto icon = U::Sprite(tile, Icons::Get(work ? Ic::Briefcase : Ic::Chart), Lift(tint), "Ic");
    U::Place(icon, 0.5f, 0.5f, 0, 0, 27, 27);
    if (m.cr > 0) AvatarPhotos::LogoInto(tile, work ? "work" : "stock", std::to_string(m.cr), m.cm, 14);
}

void FirmBody(CardStack& card, const NMsg& m, const Ad& ad) {
    auto lines = Strings::Split(m.cs, "\n");
    auto place = card.Block("Head", 54, 10);
    FirmLogo(place, m, ad.accent);
    Beside(place, m.ct, 15, Text, U::Wt::Bold, 0, 40);  // so two lines fit
    Beside(place, lines[0], 13, ad.accent, U::Wt::SemiBold, 37, 54);
    Facts(card, m.ci);
    // For a company the second line joins the facts; a vacancy leaves it out.
    if (m.ck != "work" && lines.size() > 1) Facts(card, lines[1]);
}

}  // namespace

// Readings of what the server writes -----------------------------------------------------------------------

Color Lift(Color color) {
    const float high = std::max({color.r, color.g, color.b}), low = std::min({color.r, color.g, color.b});
    const float saturation = high > 0 ? (high - low) / high : 0;
    // Keeps the hue but makes the colour bright and strong enough for the dark card. 0.2, 0.4, 0.1
    // has a saturation of 0.75 and is raised to a value of 0.88, which gives 0.44, 0.88, 0.22.
    const float value = std::max(high, 0.88f), wanted = std::clamp(saturation, 0.45f, 1.0f);
    auto channel = [&](float c) {  // the hue is where it lies between the lowest and the highest
        const float place = high > low ? (c - low) / (high - low) : c == color.r ? 1.0f : 0.0f;
        return value * (1 - wanted * (1 - place));
    };
    // A grey has no hue to keep and becomes a light red. Black comes out as 0.88, 0.484, 0.484.
    if (high == low) return {value, value * (1 - wanted), value * (1 - wanted), 1};
    return {channel(color.r), channel(color.g), channel(color.b), 1};
}

int64_t PriceIn(const std::string& text) {
    constexpr size_t mostDigits = 15;
    // Reads up to the currency sign or the end of the first line, whichever is first, so that
    // later numbers don't get into the price. If neither is found, the whole text is read.
    const auto end = std::min(text.find('\n'), text.find("₽"));
    const auto digits = Strings::DigitsIn(text.substr(0, end));
    // More than 15 digits count as no price, and so does a text that gives no number; Price then
    // draws nothing for the 0.
    return digits.size() > mostDigits ? 0 : Strings::ToInt(digits).value_or(0);
}

std::string ClubTag(const std::string& title) {
    const auto from = title.find('['), to = title.find(']');
    // "[ABC] Club" has its brackets at 0 and 4 and gives "ABC". A missing bracket, or a closing
    // one that comes first, gives an empty tag.
    return from < to && to != std::string::npos ? title.substr(from + 1, to - from - 1) : "";
}

void AdCard(const std::shared_ptr<NMsg>& m) {
    // Made before the card, whose border already needs the accent. A kind that is neither car nor
    // club is treated as a firm.
    const Ad ad = m->ck == "car" ? CarAd(*m) : m->ck == "club" ? ClubAd(*m) : FirmAd(*m);
    CardStack card("Ad", 0.9f, {18, U::Hex("#11151D"), U::Hex("#050608"), U::A(ad.accent, 0.6f), 8});
    Kicker(card, ad, m->time);
    if (m->ck == "car")
        CarBody(card, *m);
    else if (m->ck == "club")
        ClubBody(card, *m, ad);
    else
        FirmBody(card, *m, ad);
    card.Gap(4);
    Button(card, ad);
    card.End(10);
    // Comes after the blocks, as it takes the card's final size and adds 36 to width and height.
    // As the first child of the row it lies behind the card.
    Glow(card.row, ad.accent, 0.13f, {card.Width() + 36, card.Height() + 36}, 10)->MoveToFirst();
    // The whole card opens the same thing as its button.
    if (ad.open) U::Clickable(card.card, ad.open, false);
}

}  // namespace TgChat
