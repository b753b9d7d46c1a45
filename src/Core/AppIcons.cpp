// The phone's app icons: a picture shipped with the game, or else one painted here. The background, the gloss
// and the rim are the same for all; the picture on them comes from AppIcons/.
#include <iterator>

#include "Core/AppIcons/Designs.h"

using Engine::Clamp01;
using Engine::Color;
using Engine::SpritePtr;

namespace {

// Turns an app's id into its icon. LookOf picks a row of colours with a picture function,
// PictureOf wraps that row in a Painting to be run later, and PaintFramed paints in a fixed order:
// background, picture, rim, then the cut to the outline. AppIcon and GameLogo prefer a shipped
// sprite and fall back on the painted one, while AppIconPainter and AppPicture go straight to the
// painting. A row's place in the table is the number of its AppId, so a row inserted or moved in
// the middle shifts the icons after it.
struct Look {
    std::string_view accent, top, bottom, glyph;
    bool sheen;
    AppIcons::Design* picture;
};

// In the order of AppId. Who has no row yet shows a gear.
constexpr Look Looks[] = {
    {"#21A038", "#4FD45E", "#08803A", "#FFFFFF", true, AppIcons::Bank},
    {"#F97316", "#FF3B3B", "#C8101A", "#FFFFFF", true, AppIcons::Jobs},
    {"#8B5CF6", "#7C3AED", "#1E0B4B", "#FCD34D", true, AppIcons::Auction},
    {"#2563EB", "#FFFFFF", "#E8EEF8", "#FFFFFF", false, AppIcons::Gos},
    {"#34F59A", "#161618", "#010101", "#34F59A", false, AppIcons::BlackMarket},
    {"#F59E0B", "#FFB547", "#D9620B", "#FFFFFF", true, AppIcons::Garage},
    {"#3B82F6", "#1F2A44", "#0A1020", "#FFFFFF", true, AppIcons::Docs},
    {"#FACC15", "#FFE14D", "#F5B800", "#141414", true, AppIcons::Taxi},
    {"#EF4444", "#FF5A4E", "#B3140C", "#FFFFFF", true, AppIcons::Sto},
    {"#0EA5E9", "#FFFFFF", "#EEF1F5", "#FFFFFF", false, AppIcons::Market},
    {"#8E8E93", "#A3A8B0", "#5C6168", "#FFFFFF", true, AppIcons::Settings},
    {"#2563EB", "#1F7BFF", "#0447C2", "#FFFFFF", true, AppIcons::RealEstate},
    {"#84CC16", "#B5F23D", "#2F6B08", "#14210A", true, AppIcons::VodivOvod},
    {"#6366F1", "#6E7BFF", "#2B2F9E", "#FFFFFF", true, AppIcons::Logistic},
    {"#FC3F1D", "#F7F5F0", "#E6E2D8", "#FFFFFF", false, AppIcons::Maps},
    {"#9CA3AF", "#3A3F47", "#121418", "#FFFFFF", true, AppIcons::Stats},
    {"#E11D48", "#1C070C", "#030102", "#FF3B5C", false, AppIcons::Crime},
    {"#14B8A6", "#2FE0C6", "#0B6B60", "#FFFFFF", true, AppIcons::Biz},
    {"#D4AF37", "#232A44", "#05060B", "#E8C766", true, AppIcons::Showroom},
    {"#F97316", "#22314F", "#070B14", "#FF8A3D", true, AppIcons::Containers},
    {"#FCE000", "#1C1C1C", "#000000", "#FFDD2D", true, AppIcons::ZiziZo},
    {"#22C55E", "#1C2B1F", "#06100A", "#7CFF4F", true, AppIcons::Bet},
    {"#2AABEE", "#3FC2FF", "#1279C9", "#FFFFFF", true, AppIcons::Chat},
    {"#F59E0B", "#FFC23D", "#B8620A", "#FFFFFF", true, AppIcons::Clubs},
    {"#A855F7", "#FF3D8B", "#7B2FF7", "#FFFFFF", true, AppIcons::Sim},
    {"#C9A227", "#1E4D3A", "#0A1F17", "#E8C766", true, AppIcons::Notary},
    {"#6366F1", "#7C83FF", "#2E2A8F", "#FFFFFF", true, AppIcons::Qel},
    {"#2EE59D", "#2B160C", "#080403", "#FFC23D", true, AppIcons::Divazida},
    {"#FFC93C", "#2A2108", "#0B0802", "#FFC93C", true, AppIcons::Vip},
    {"#FF4D5E", "#F43F5E", "#4C0519", "#FFFFFF", true, AppIcons::LiveAuction},
    {"#22D3EE", "#1B2430", "#04070B", "#22D3EE", true, AppIcons::Race},
    {"#E8C766", "#1C2238", "#06080F", "#E8C766", true, AppIcons::MyBrand},
    {"#FF9F0A", "#FF7A1A", "#B3123A", "#FFFFFF", true, AppIcons::Plates},
    {"#E8C766", "#3A3F4A", "#0E1014", "#E8C766", true, AppIcons::Safe},
    {"#2DD4BF", "#2DD4BF", "#0B5A52", "#FFFFFF", true, AppIcons::Rynok},
    {"#FF375F", "#FF5277", "#7A0F2A", "#FFFFFF", true, AppIcons::Radio},
    {"#FF8A1C", "#1E7A4C", "#062718", "#FFFFFF", true, AppIcons::Mandarin},
    {"#FF6B8B", "#FF6B8B", "#7A0F2A", "#FFFFFF", true, AppIcons::Charity},
    {"#FF3B3B", "#FF3B3B", "#2A0508", "#FFFFFF", true, AppIcons::ClubWar},
    {"#B26BFF", "#FF4FA3", "#4A1A9A", "#FFFFFF", true, AppIcons::MyMusic},
    {"#38BDF8", "#38BDF8", "#0B3B66", "#FFFFFF", true, AppIcons::Import},
    {"#5B8CFF", "#3D6BFF", "#0A1638", "#FFFFFF", true, AppIcons::Career},
    {"#5B8CFF", "#1E4FD8", "#050A1C", "#FFFFFF", true, AppIcons::Gear},
    {"#F5B83D", "#F5B83D", "#6B3F06", "#FFFFFF", true, AppIcons::Estate},
    {"#D4B47C", "#2E2A23", "#070708", "#FFFFFF", true, AppIcons::Inventory},
};
constexpr Look Unknown{"#8E8E93", "#9CA3AF", "#4B5563", "#FFFFFF", true, AppIcons::Gear};

// The cast also covers a negative id: it becomes a huge size_t, fails the bound and gets Unknown.
// Both results have static storage, so callers may keep the reference.
const Look& LookOf(AppId id) {
    const auto number = static_cast<size_t>(id);
    return number < std::size(Looks) ? Looks[number] : Unknown;
}

void PaintBackground(Painter& p, Color top, Color bottom, bool sheen) {
    // Height weighs 0.75 and distance from the right edge 0.25, with y growing upward. The upper
    // left corner gives (144 + 48) / 192 = 1, the pure top colour; the upper right gives 0.75; the
    // lower right gives 0, the pure bottom colour.
    auto slope = [=](float x, float y) {
        return Engine::Lerp(bottom, top, (0.75f * y + 0.25f * (192 - x)) / 192);
    };
    p.Fill(AppIcons::Frame, slope, 0, 0, 192, 192);
    if (!sheen) return;
    // The opacity is zero at y = 100, where the filled area starts, so the gloss has no visible
    // lower edge. It is 0.065 at y = 146 and 0.13 at the top.
    auto gloss = [](float, float y) { return Color{1, 1, 1, 0.13f * Clamp01((y - 100) / 92)}; };
    p.Fill(AppIcons::Frame, gloss, 0, 100, 192, 192);
}

Painting PictureOf(AppId id) {
    const Look& look = LookOf(id);
    // The lambda leaves this call inside the Painting. That works because `look` refers to static
    // data; a local copy captured by reference would dangle.
    auto paint = [&look](Painter& p) {
        AppIcons::PaintFramed(p, Art::H(look.top), Art::H(look.bottom), look.sheen, look.picture,
                              Art::H(look.glyph));
    };
    return {192, 192, paint, {}, false};
}

}  // namespace

void AppIcons::PaintFramed(Painter& p, Color top, Color bottom, bool sheen, Design* picture, Color glyph) {
    PaintBackground(p, top, bottom, sheen);
    picture(p, glyph);
    // Painted over the picture, so a design that reaches the edge still gets its rim. Without
    // gloss the rim is black, since white would be lost on a near-white icon.
    p.BoxOutline(96, 96, 94.5f, 94.5f, 42, 2.4f, sheen ? Color{1, 1, 1, 0.12f} : Color{0, 0, 0, 0.08f});
    // Comes last and uses the same box as Frame: anything painted after it could spill past the
    // rounded corners.
    p.KeepBox(96, 96, 95, 95, 43);
}

Painter Art::AppIconPainter(AppId id) { return PictureOf(id).Canvas(); }

SpritePtr Art::AppIcon(AppId id) {
    std::string name = AppName(id);
    // The shipped sprite is looked up inside the builder, so the choice between it and the
    // painting is stored under the same key.
    return Cached("icon2" + name, [&] {
        SpritePtr shipped = Shipped("VendaroBrand/app_" + name);
        return shipped ? shipped : PictureOf(id).ToSprite();
    });
}

// Goes through every id up to AppCount rather than the rows of the table, so an app without a row
// is still found and gets the gear. An unknown name gives nullopt.
std::optional<Painting> Art::AppPicture(std::string_view name) {
    for (int32_t i = 0; i < AppCount; i++)
        if (AppName(AppId(i)) == name) return PictureOf(AppId(i));
    return std::nullopt;
}

std::vector<std::string> Art::AppNames() {
    std::vector<std::string> names;
    for (int32_t i = 0; i < AppCount; i++) names.push_back(AppName(AppId(i)));
    return names;
}

// The accent is a colour of its own and need not match the background: Gos has a blue accent on a
// white icon.
Color Art::AppColor(AppId id) { return H(LookOf(id).accent); }

// The fallback goes through AppIcon, so it may itself be a shipped sprite.
SpritePtr Art::GameLogo() {
    SpritePtr logo = Shipped("VendaroBrand/logo");
    return logo ? logo : AppIcon(AppId::Garage);
}
