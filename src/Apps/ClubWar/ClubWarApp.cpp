/*
 * Connects the club war app to the rest of the program and holds the words, colours and building
 * blocks its screens share. Install hooks up the listeners; after that, messages about the war
 * mark WarNews as old, and a change in it arrives at Follow. Follow updates the maps, then either
 * jumps to an awaited battle, leaves a view that keeps up by itself, or redraws the app. Build
 * draws the chosen tab from the current WarNews view.
 */
#include "Apps/ClubWar/ClubWarApp.h"

#include <cmath>

#include "Apps/ClubWar/Arena.h"
#include "Apps/ClubWar/ClubTerritory.h"
#include "Apps/ClubWar/WarMap/WarMap.h"
#include "Apps/ClubWar/WarVictory.h"
#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Events.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Inbox.h"
#include "Net/Trade/WarNews.h"
#include "UI/Chat/CardStack.h"
#include "UI/Kit/VGradient.h"
#include "UI/Links.h"
#include "UI/Lux.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;

const Theme ClubWarApp::th = ::Theme::Make("#FF2D3D", "#1A0306", "#050506", "#060607", "#121215");

namespace {

// What is known here of battles may be old when he wants to see one.
struct Awaited {
    // Clock time up to which a battle that turns up still opens its tab; −1 = none is awaited.
    double until = -1;
};
Game::OfPlayer<Awaited> awaited;

// Says yes once per AwaitBattle, as it clears the deadline when it does; otherwise later news
// would pull the player back to the battle tab. Without a fight the deadline stays, so a later
// change can still meet it.
bool Comes(const NWarView& war) {
    if (Clock::Now() > awaited->until || !ClubWarApp::Fight(war)) return false;
    awaited->until = -1;
    return true;
}

// A battle follows by itself, and so does the map: both stay, whatever changes around them.
void Follow(WarNews::Change change) {
    // Done before the checks below, so open maps are updated whichever app is in front.
    ClubWarApp::FollowMap();
    auto* app = Phone::I ? Phone::I->OpenedApp() : nullptr;
    if (!app || app->Id() != AppId::ClubWar) return;
    if (Comes(*WarNews::View())) return Phone::I->SelectTab(ClubWarApp::BattleTab);
    // The battle tab keeps up by itself only while a fight is on and the change isn't marked as
    // one of the battle; otherwise it has to be built again.
    const bool fight = ClubWarApp::Fight(*WarNews::View()) && !change.battle;
    // Reads as: on the map tab, is a map open; on the battle tab, `fight`; on the history tab,
    // false, so history is redrawn on each change.
    const bool follows =
        app->Tab == ClubWarApp::MapsTab ? WarMap::AnyOpen() : app->Tab == ClubWarApp::BattleTab && fight;
    if (!follows) Phone::I->RefreshNow();
}

void HearOfWar(const NMsg& message) {
    if (message.ck != "war") return;
    // Marked old even when another app is in front; the request itself then waits until this app
    // is built, which calls Load.
    WarNews::Stale();
    if (Phone::CurrentApp() == AppId::ClubWar) WarNews::Load(true);
}

}  // namespace

void ClubWarApp::AwaitBattle() {
    constexpr double patience = 5;
    // Set before the load, so that the change it brings finds the deadline in place.
    awaited->until = Clock::Now() + patience;
    WarNews::Load(true);
}

void ClubWarApp::Install() {
    WarNews::Changed.Add(Follow);
    Net::On("warend", WarVictory::Hear);
    Arena::music.Install();
    Net::NewMessage.Add(HearOfWar);
    // These hooks let the inbox and the links call into this app's code without including it.
    NetGame::TerritoryPaid = ClubTerritory::Paid;
    Links::ClubBattle = ToBattle;
    Links::TerritoryCard = ClubTerritory::Card;
}

void ClubWarApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#14040A", "#020203", {1, 0.12f, 0.18f, 0.16f}, {1, 0.35f, 0.2f, 0.05f});
}

void ClubWarApp::Build(Ui& ui) {
    if (NetUi::Offline(ui)) return;
    Arena::music.Ensure();
    WarNews::Load();
    // Registered before the view is checked, so the ticking also goes on under the loading notice.
    ui.Live(WarNews::Tick, 0.5f);
    const auto* war = WarNews::View();
    // There is no view until something has been loaded. The tabs below take it by reference and
    // rely on this check.
    if (!war) return NetUi::Loading(ui, "Загрузка…");
    if (Tab == PastTab) return HistoryTab(ui, *war);
    if (Tab == MapsTab) return MapTab(ui, *war);
    Battle(ui, *war);
}

// Words -----------------------------------------------------------------------------------------------------

std::string ClubWarApp::CityName(int32_t city) {
    auto& regions = Data::Regions();
    // A negative number or one past the table gives a numbered name instead of reading out of
    // bounds: CityName(-1) is "Город -1".
    return city >= 0 && static_cast<size_t>(city) < regions.size() ? regions[static_cast<size_t>(city)].city
                                                                   : "Город " + std::to_string(city);
}

std::string ClubWarApp::MyClub() { return Net::Me ? Net::Me->clubId : ""; }
std::string ClubWarApp::Esc(const std::string& typed) { return WarMap::Esc(typed); }

// In "[ABC] Wolves" the bracket and space are found at 4, and the text from 6 on is "Wolves".
// Without a leading "[" or without the space after "]" the name comes back unchanged.
std::string ClubWarApp::NameOnly(const std::string& name) {
    const auto end = name.find("] ");
    return name.starts_with("[") && end != name.npos ? name.substr(end + 2) : name;
}

std::string ClubWarApp::Pts(int64_t points) {
    // Up to 9999 in either direction the number is written in full. Above that the short money
    // format is borrowed, so its rouble sign has to go, along with the spaces left at the end.
    if (std::abs(points) <= 9999) return Fmt::Num(points);
    auto text = Strings::Replace(Fmt::Short(points), "₽", "");
    // A plain space is one byte and Fmt::NB is counted as two, as a no-break space is in UTF-8.
    // Cutting one byte of it would leave a broken character.
    while (text.ends_with(' ') || text.ends_with(Fmt::NB))
        text.resize(text.size() - (text.ends_with(' ') ? 1 : 2));
    return text;
}

// Accepts "#" and exactly six hex digits. An empty string, a short form such as "#FFF" or a colour
// name gives `other`.
Color ClubWarApp::Col(const std::string& hex, Color other) {
    return Strings::Match(hex, "^#[0-9A-Fa-f]{6}$").empty() ? other : Painter::Hex(hex);
}

// Keeps the two sides apart when their colours are exactly equal. If both chose "#FF0000", the
// second is shown in Blue; if the shared colour is Blue itself, the second gets Gold. Similar but
// unequal colours stay as they are.
Color ClubWarApp::ColB(const NWarSide& a, const NWarSide& b) {
    constexpr Color clubGold = Painter::Hex("#D4A017");  // a club that chose none is shown in nearly the same
    const Color first = Col(a.color, clubGold), own = Col(b.color, Blue);
    return own != first ? own : first == Blue ? Gold : Blue;
}

// Pieces ----------------------------------------------------------------------------------------------------

ObjectRef ClubWarApp::GradientBox(ObjectArg parent, Color top, Color bottom, float radius, float border,
                                  std::string_view name) {
    auto box = U::Img(parent, White, radius, name);
    VGradient::On(box, top, bottom);
    if (border > 0) Ui::Border(box, radius, border);
    return &box->object();
}

ObjectRef ClubWarApp::StageCard(Ui& ui, float height, const char* top, const char* bottom, float border) {
    auto card = GradientBox(ui.Root, U::Hex(top), U::Hex(bottom), 26, border, "Card");
    U::LE(card, height);
    card->Add<Mask>();
    return card;
}

ObjectRef ClubWarApp::Panel(ObjectArg parent, float height, std::string_view name, bool accent) {
    auto panel = GradientBox(parent, Panel1, Panel2, 22, 0.07f, name);
    // A height of 0 or less sets none, which leaves it to the layout.
    if (height > 0) U::LE(panel, height);
    if (!accent) return panel;
    auto line = U::Img(panel, Red.WithAlpha(0.9f), 1, "Line");
    // Line and glow are decoration: taken out of the layout, they use up no room among the panel's
    // contents.
    U::NoLayout(line);
    // Spans from 10% to 90% of the width, 2 high, just inside the top edge.
    line->object().rect.SetAnchors({0.1f, 1}, {0.9f, 1});
    line->object().rect.SetOffsets({0, -2}, {0, 0});
    auto glow = U::Sprite(panel, Art::Glow(), Red.WithAlpha(0.25f), "Glow", false);
    U::NoLayout(glow);
    U::Place(glow, 0.5f, 1, 0, 70, 320, 80);
    return panel;
}

void ClubWarApp::Head(Ui& ui, const std::string& title, const std::string& right, bool live) {
    Ui row = ui.In(ui.Row(30, 8));
    U::LE(U::Img(row.Root, Red, 2, "Bar"), 16, 4);
    row.FlexText(Strings::Upper(title), 13, White, FontStyle::Bold);
    if (live) {
        auto dot = U::Img(row.Root, Red, 4, "Live");
        U::LE(dot, 8, 8);
        dot->object().Add<Pulse>();
    }
    if (right.empty()) return;
    auto text = U::TxtW(row.Root, right, 12, Dim, Align::MiddleRight, U::Wt::Medium);
    text->SetWrap(false);
}

ObjectRef ClubWarApp::Logo(ObjectArg parent, const NWarSide& side, float size, Color color) {
    // Darkened by 55% towards black and made opaque, so the white tag stays readable on a bright
    // club colour.
    auto tile = U::Img(parent, Lerp(color, Black, 0.55f).WithAlpha(1), 0.28f * size, "Logo");
    const auto letters = Strings::Length(side.tag);
    // At size 40 a tag of up to three letters gets 0.32 × 40 = 12.8, so 13; a longer one gets 10.
    // Best fit may then shrink it to half.
    const auto font = static_cast<int>(std::nearbyint(size * (letters < 4 ? 0.32f : 0.25f)));
    auto tag = U::TxtW(tile, Esc(side.tag), font, White, Align::MiddleCenter, U::Wt::Bold);
    tag->SetWrap(false);
    tag->SetBestFit(font / 2, font);  // letters may be wide
    U::Stretch(tag, 0.03f * size, 0, 0.03f * size, 0);
    // Added after the tag, which is made in any case, so a club without a picture still shows its
    // letters.
    if (side.logo > 0 && !side.club.empty()) TgChat::ClubPicture(tile, side.club, side.logo, size);
    return &tile->object();
}

ObjectRef ClubWarApp::IconCircle(ObjectArg parent, Ic icon, Color color, float size, std::string_view name) {
    auto circle =
        GradientBox(parent, Lerp(color, White, 0.25f), Lerp(color, Black, 0.35f), size / 2, 0, name);
    // Leaves the icon 48% of the circle: at size 50 the inset is 13 on each side and the icon 24
    // wide.
    const float inset = 0.26f * size;
    U::Stretch(U::Sprite(circle, Icons::Get(icon), White), inset, inset, inset, inset);
    return circle;
}

Ref<Text> ClubWarApp::Fit(ObjectArg parent, std::string_view text, int least, int most, Color color,
                          U::Wt weight, Align align) {
    auto line = U::TxtW(parent, text, most, color, align, weight);
    line->SetCutOff(true);
    // The text starts at `most` and may shrink to `least`; what is still too long then is cut off.
    line->SetBestFit(least, most);
    return line;
}
