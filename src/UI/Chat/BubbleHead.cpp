/*
 * Measures an author's titles and name, and returns the size together with a function that draws
 * them later. TextRow widens the bubble by that size and calls the function once the bubble
 * exists. Measuring and drawing share the same name style, pill size and step, so a change to one
 * must reach the other.
 */
#include "UI/Chat/BubbleHead.h"

#include <algorithm>

#include "UI/Chat/TgChat.h"
#include "UI/Online/NickLook.h"
#include "UI/Online/PlayerSheet.h"

using namespace Engine;

namespace TgChat {
namespace {

// Left and Top match the margins TextRow uses for its words; the head would be out of line with
// them otherwise.
constexpr float Left = 11, Top = 7, PillStep = 19;
constexpr int PillSize = 10;

struct Title {
    std::string text;
    Color color;
    int32_t rank = 0;  // drawn in the colours of that rank instead
};

// The order here is the order from the top down, and each title adds one PillStep to the height.
std::vector<Title> TitlesOf(const NMsg& m) {
    std::vector<Title> titles;
    if (!m.px.empty()) titles.push_back({m.px, m.pc.empty() ? White : U::Hex(m.pc)});
    if (auto rank = NickLook::RankName(RankOf(m), m.zg); !rank.empty())
        titles.push_back({rank, White, RankOf(m)});
    if (m.mc >= 1) titles.push_back({"Меценат · " + std::to_string(m.mc), U::Hex("#E8B85A")});
    if (!m.gs.empty()) titles.push_back({m.gs, NetUi::ServiceColor(m.gk)});
    return titles;
}

void VipBadge(ObjectArg bubble, float x, float y) {
    auto badge = U::Img(bubble, VipGold, 7, "VipBadge");
    U::Place(badge, 0, 1, x, y, 34, 15);
    U::Stretch(U::TxtW(badge, "VIP", 10, U::Hex("#3B2A00"), Align::MiddleCenter, U::Wt::Bold));
}

}  // namespace

int32_t RankOf(const NMsg& m) {
    const int32_t position = NickLook::Pos(m.sr, m.sl);
    // Staff without a position of their own count as rank 5, so they still get a rank's title and
    // colour.
    return m.role == 2 && position == 0 ? 5 : position;
}

Head HeadOf(const NMsg& m, bool own, float most) {
    const auto titles = TitlesOf(m);
    const bool framed = !m.nc.empty(), vip = m.role == 1;
    // The frame takes 8 and the VIP badge 40, its 34 and the space around it; the name wraps in
    // what is left, but never below 40.
    const float beside = (framed ? 8.0f : 0) + (vip ? 40.0f : 0);
    const std::string name =
        m.nick + (m.level >= 1 && m.role == 0 ? " · ур. " + std::to_string(m.level) : "");

    TextStyle style;
    style.font = U::FontSemi;
    style.size = 13;
    style.tags = false;
    const float nameW = std::min(TextMeasure::Width(name, style) + 1, std::max(40.0f, most - beside));
    const float nameH = std::max(17.0f, TextMeasure::Height(name, style, nameW));
    const float above = PillStep * static_cast<float>(titles.size());

    // Two titles over a name 17 high give 38 + 17 + 1 = 56.
    Head head{.w = nameW + beside, .h = above + nameH + 1};
    for (auto& title : titles) head.w = std::max(head.w, NickLook::PillW(title.text, PillSize));
    // Everything is captured by value, because the drawing happens after this function has
    // returned.
    head.draw = [=](ObjectArg bubble) {
        float y = -Top;
        for (auto& title : titles) {
            if (title.rank)
                NickLook::RankPill(bubble, title.rank, {Left, y}, PillSize, m.zg);
            else
                NickLook::Pill(bubble, title.text, title.color, {Left, y}, PillSize);
            y -= PillStep;
        }
        const Color color = framed ? U::Hex(m.nc)
                            : own  ? U::A(White, 0.95f)
                                   : NickLook::RoleColor(m.role, m.from, RankOf(m));
        // Made before the name, so that it lies behind it.
        if (framed) NickLook::Frame(bubble, color, {Left, y + 1}, {nameW + 8, nameH + 1});
        const float x = Left + (framed ? 4 : 0);
        auto text = U::TxtW(bubble, "", 13, color, Align::UpperLeft, U::Wt::SemiBold, "Name");
        text->SetStyle(style);
        text->SetText(name);
        U::Place(text, 0, 1, x, y, nameW, nameH);
        if (vip) VipBadge(bubble, x + nameW + (framed ? 8 : 4), y - 1);
    };
    return head;
}

}  // namespace TgChat
