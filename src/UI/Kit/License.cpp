/*
 * Draws a driving licence from a Person: DocBase gives the card, and the photo, the numbered
 * fields, the signature and the category badges are laid on it at fixed offsets. PlayerLicense
 * fills a Person from the game state and goes through the same License, so both share one layout.
 * The photo of another player is asked for with a callback that puts it into the frame, so the
 * card does not depend on it.
 */
#include <algorithm>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace {

const Color Label = U::Hex("#8A4A62"), Value = U::Hex("#3B1F2B"), Heading = U::Hex("#7A1F45");

// The drawn avatar goes in first and a real photo after it, so a person without a photo keeps the
// drawing. A negative avatar leaves the frame without one.
void Photo(ObjectArg card, const Widgets::Person& person) {
    auto frame = U::Place(U::Img(card, White, 6, "PhotoFrame"), 0, 1, 14, -50, 92, 118);
    auto photo = U::Stretch(U::New("Photo", frame), 3, 3, 3, 3);
    if (person.avatar >= 0) {
        U::Stretch(U::Sprite(photo, Art::DocPhoto(), {}, "DP", false));
        auto avatar = U::Place(U::New("Ava", photo), 1, 0, -4, 4, 26, 26);
        Widgets::AvatarInto(avatar, person.avatar, person.first + " " + person.last, 26);
    }
    // -1 stands for the player at this device. Another player's photo needs both a positive id and
    // a positive version; with either at 0 nothing is requested.
    if (person.photoPlayer == -1) AvatarPhotos::DocPhoto(photo, AvatarPhotos::Mine);
    if (person.photoPlayer > 0 && person.photoVer > 0)
        AvatarPhotos::Get(person.photoPlayer, person.photoVer,
                          [photo](TexturePtr texture) { AvatarPhotos::DocPhoto(photo, texture); });
}

void Fields(ObjectArg card, const Widgets::Person& p) {
    using Strings::Upper;
    struct Line {
        const char* caption;
        float y, w;
        std::string value;
        // Lines that name no colour take this one; the licence number brings its own red.
        Color color = Value;
    };
    // Rows stand 21 apart, from 52 to 178. The positions are written out, so a row put in between
    // means moving those below it.
    const Line lines[] = {
        {"1.", 52, 184, Upper(p.last)},
        {"2.", 73, 220, Upper(p.first + " " + p.middle)},
        {"3.", 94, 200, p.birth + "   РОССИЯ"},
        {"4a.", 115, 220, p.issued + "   4b. " + Widgets::DateAhead(10)},
        {"4c.", 136, 220, "ГИБДД " + Upper(p.region)},
        {"5.", 157, 200, p.number, U::Hex("#B91C1C")},
        {"8.", 178, 200, p.region},
    };
    for (auto& line : lines)
        Widgets::Field(card, line.caption, Strings::Literal(line.value), 118, line.y, line.w, Label,
                       line.color);
}

// The categories that everybody holds, and those earned at the driving school.
void Categories(ObjectArg card, const std::vector<std::string>& earned) {
    // These three are shown even when nothing has been earned.
    auto common = [](std::string_view c) { return c == "B" || c == "B1" || c == "M"; };
    std::vector<std::string> kept;
    // The order here decides the order of the badges, not that in earned. A duplicate or an
    // unknown category there adds no badge.
    for (const char* c : {"B", "B1", "C", "CE", "D", "M"})
        if (common(c) || std::ranges::find(earned, c) != earned.end()) kept.push_back(c);
    // The three common ones are always kept, so this holds for exactly three badges. They are 32
    // wide in steps of 38; more of them are 30 wide in steps of 34.
    bool wide = kept.size() < 4;
    float x = -14;
    // Badges are placed from the right edge leftwards, so the list is read backwards to come out
    // in order: with three, M stands at -14, B1 at -52 and B at -90.
    for (auto c = kept.rbegin(); c != kept.rend(); ++c) {
        auto badge = U::Img(card, common(*c) ? Heading : U::Hex("#1D4ED8"), 6);
        U::Place(badge, 1, 0, x, 14, wide ? 32 : 30, 24);
        U::Stretch(U::TxtW(badge, *c, 12, White, Align::MiddleCenter, U::Wt::Bold));
        x -= wide ? 38 : 34;
    }
}

}  // namespace

namespace Widgets {

ObjectRef License(Ui& ui, const Person& person) {
    auto card = DocBase(ui, {"#F6D9E3", "#CFE3F4", "#8A2B52", 252, 11, "РОССИЙСКАЯ ФЕДЕРАЦИЯ · RUS"});
    auto badge = U::Img(card, H("#1D4ED8"), 12);
    U::Place(badge, 0, 1, 14, -14, 52, 24);
    U::Stretch(U::TxtW(badge, "RUS", 13, White, Align::MiddleCenter, U::Wt::Bold));
    DocText(card, "ВОДИТЕЛЬСКОЕ УДОСТОВЕРЕНИЕ", 13, Heading, 76, 12, 260, U::Wt::Bold);
    DocText(card, "PERMIS DE CONDUIRE · DRIVING LICENCE", 8, Label, 76, 30, 260, U::Wt::Medium);
    ::Photo(card, person);
    Fields(card, person);
    DocText(card, "7.", 9, Label, 14, 196, 20, U::Wt::Medium);
    DocSignature(card, person.signature, H("#1E3A8A"), 0, {26, 10}, {120, 44});
    Categories(card, person.cats);
    return card;
}

// Needs a game in Game::S, which is read without a test. The named fields have to stay in the
// order in which Person declares them, or this does not compile.
ObjectRef PlayerLicense(Ui& ui) {
    const GameState& s = *Game::S;
    return License(ui, {.last = s.lastName,
                        .first = s.firstName,
                        .middle = s.middleName,
                        .avatar = s.avatar,
                        .region = Game::Reg().name,
                        .signature = s.signature,
                        .number = s.licenseNo,
                        .birth = s.birth,
                        .issued = Clock::Format(s.licenseIssued, "dd.MM.yyyy"),
                        .photoPlayer = -1,
                        .cats = Strings::Split(s.licCats, ",")});
}

}  // namespace Widgets
