// Cards that tell everybody of an event.
#include <algorithm>

#include "Core/Art.h"
#include "Core/Icons.h"
#include "Engine/Strings.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Session.h"
#include "Net/Wire/WireCelebrate.h"
#include "UI/Chat/CardStack.h"
#include "UI/Chat/TgChat.h"
#include "UI/Kit/VGradient.h"
#include "UI/Links.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace TgChat {
namespace {

using Message = std::shared_ptr<NMsg>;

// Somebody's luck ------------------------------------------------------------------------------------------

constexpr Color Gold = U::Hex("#FCD34D");

// The sign is tested before the cast, which would turn -1 into a huge index.
bool KnownCar(int32_t model) { return model >= 0 && static_cast<size_t>(model) < Data::Cars().size(); }

// The photo needs a car from the table; VIP messages and unknown models get a turning star
// instead.
void Prize(CardStack& card, const NMsg& m) {
    if (m.fx != "vip" && KnownCar(m.cm)) {
        auto place = card.Block("Photo", 140, 8);
        U::VL(place, 0);
        Ui(place, Theme::Dark("#F59E0B", "#0A0B0F", "#15171C")).Photo(m.cm, m.cc, 140, 14);
        return;
    }
    auto place = card.Block("Star", 84, 6);
    U::Place(U::Sprite(place, Art::Glow(), U::A(Gold, 0.55f), "Glow"), 0.5f, 0.5f, 0, 0, 150, 150);
    auto star = U::Place(U::Sprite(place, Art::Star(), Gold, "S"), 0.5f, 0.5f, 0, 0, 64, 64);
    star->Add<Spin>()->speed = 18;
}

// War of clubs ---------------------------------------------------------------------------------------------

enum WarKind : int32_t { Victory = 3, Declared = 4, Map = 5 };

// One side of a war, as far as the message describes it; id and tag may be empty.
struct Club {
    std::string id, tag;
    int32_t logo = 0;
    Color color;
};

struct War {
    Club first, opponent;
    bool two = false;  // both are shown
};

// cp packs six fields, for example "7|3|#FF0000|#00FF00|AAA|BBB": the opponent's id and logo, the
// colours of the first club and the opponent, then their tags in the same order. The first club's
// id and logo come from cid and cm.
War WarOf(const NMsg& m) {
    auto parts = Strings::Split(m.cp, "|");
    // Makes all six indexes valid. Fields that a shorter message lacks are empty and fall back to
    // the defaults below.
    parts.resize(6);
    auto color = [&](size_t i, const char* other) { return U::Hex(parts[i].empty() ? other : parts[i]); };
    War war{{m.cid, parts[4], m.cm, color(2, "#FFC93C")}, {parts[0], parts[5], 0, color(3, "#3B82F6")}};
    // Text that is no number gives logo 0.
    war.opponent.logo = static_cast<int32_t>(Strings::ToInt(parts[1]).value_or(0));
    // An id is enough to show the opponent. A tag alone is enough too, except in a victory, where
    // the winner then stands alone.
    war.two = !war.opponent.id.empty() || (!war.opponent.tag.empty() && m.cc != Victory);
    return war;
}

// x is measured from the middle of the place. The ring is a larger plate, 3 wider on each side,
// and has to be made before the logo that lies on it.
void Logo(ObjectArg place, const Club& club, float x, Color ring) {
    constexpr float size = 56;
    auto holder = U::Place(U::New("L", place), 0.5f, 0.5f, x, 0, size, size);
    U::Stretch(U::Img(holder, ring, 16.8f, "Ring"), -3, -3, -3, -3);
    ClubLogo(holder, club.id, club.tag, club.logo, size);
}

void Logos(CardStack& card, const War& war, bool victory) {
    auto place = card.Block("Logos", 56, 8);
    if (!war.two) return Logo(place, war.first, 0, victory ? NeonGold : war.first.color);
    // With centres at -62 and 62 and a size of 56, the logos leave 68 between them, or 62 between
    // the rings: just enough for the "VS", which is 60 wide.
    Logo(place, war.first, -62, war.first.color);
    Logo(place, war.opponent, 62, war.opponent.color);
    auto versus = U::TxtW(place, "VS", 20, White, Align::MiddleCenter, U::Wt::Bold);
    VGradient::On(versus, U::Hex("#FFF3C4"), U::Hex("#FF4D5E"));
    U::Place(versus, 0.5f, 0.5f, 0, 0, 60, 30);
}

void WarKicker(CardStack& card, const NMsg& m) {
    constexpr Color red = U::Hex("#FF5A68");
    auto place = card.Block("Kick", 16, 6);
    U::Place(U::Sprite(place, Icons::Get(Ic::Fire), red), 0, 0.5f, 0, 0, 14, 14);
    // Kinds other than victory and declaration keep the plain title.
    const std::string what = m.cc == Victory ? " · ПОБЕДА" : m.cc == Declared ? " · ОБЪЯВЛЕНИЕ" : "";
    // The insets clear the flame on the left and the time on the right.
    U::Stretch(Line(place, "ВОЙНА КЛУБОВ" + what, 11, red, U::Wt::Bold), 18, 0, 50);
    card.Time(place, m.time, U::A(White, 0.55f));
}

// The chat closes first, so that it does not cover what opens. The tab is chosen after the app has
// opened, since the choice is meant for that app.
void ToWar(bool map) {
    Close();
    if (!map) return Links::ClubBattle();
    Phone::I->OpenApp(AppId::ClubWar);
    Phone::I->SelectTab(1);
}

}  // namespace

// Shared by the cards of luck and of cases. Here cp is the winner's name and cr the player's id,
// unlike in war messages, where cp packs the clubs. Text starts 10 beyond the avatar: a size of 40
// puts it at 50.
void Winner(CardStack& card, const NMsg& m, const std::string& deed, Color ring, float size) {
    const float beside = size + 10;
    auto who = card.Block("Who", size + 2, 8);
    auto avatar = U::Place(U::New("Ava", who), 0, 0.5f, 0, 0, size, size);
    U::Stretch(U::Img(avatar, ring, size / 2 + 2, "Ring"), -2.5f, -2.5f, -2.5f, -2.5f);
    Widgets::AvatarInto(avatar, m.avatar, m.cp, size);
    // Comes after the drawn avatar and goes into the same holder.
    NetUi::PhotoFor(avatar, m.cr, size, m.photo);
    U::Clickable(avatar, [id = m.cr] { NetUi::PlayerSheet(id); }, false);
    U::TopStrip(Line(who, m.cp, 16, White, U::Wt::Bold), 2, 20, beside);
    U::TopStrip(Line(who, deed, 12, U::A(White, 0.7f), U::Wt::Medium), 24, 18, beside);
}

// The look follows from the message's reactions alone: gold while the player has not clapped, pale
// once he has. Nothing is changed here on a tap; React gets the message, and a new look needs the
// card to be built again.
ObjectRef Congratulate(ObjectArg place, const std::shared_ptr<NMsg>& m, int size) {
    constexpr auto clap = "👏";
    auto given = std::ranges::find(m->reactions, clap, &NReact::e);
    const bool any = given != m->reactions.end();
    // The order of the tests matters: `given` may be read only if it was found, and Me only if
    // there is one.
    const bool own = any && Net::Me && std::ranges::find(given->who, Net::Me->id) != given->who.end();
    std::string text = own ? "👏 Вы поздравили" : "👏 Поздравить";
    // Three claps give "👏 Поздравить · 3"; without any, the number is left out.
    if (any && !given->who.empty()) text += " · " + std::to_string(given->who.size());

    auto button = U::Stretch(U::Img(place, own ? U::A(White, 0.12f) : White, 12));
    if (!own) VGradient::On(button->Get<Image>(), U::Hex("#FDE68A"), U::Hex("#F5B014"));
    U::Stretch(
        U::TxtW(button, text, size, own ? White : U::Hex("#1A1206"), Align::MiddleCenter, U::Wt::Bold));
    // The handler holds the shared message, which therefore lives as long as the button needs it.
    U::Clickable(button, [m] { React(m, clap); });
    return button;
}

// The blocks stack in the order of these calls: kicker, winner, prize, words, button. fx chooses
// the kicker and may rule out the car's photo, while cs holds the words.
void FxCard(const Message& m) {
    CardStack card("Fx", 0.9f, {20, U::Hex("#3B2A07"), U::Hex("#140E05"), U::A(White, 0.22f)});
    Glow(card.card, Gold, 0.22f, {1.2f * card.Width(), 180}, 60);
    auto kicker = card.Block("Kick", 16, 8);
    U::Stretch(Line(kicker, Celebration::Kicker(m->fx), 11, Gold, U::Wt::Bold), 0, 0, 50);
    card.Time(kicker, m->time, U::A(White, 0.5f));
    Winner(card, *m, Celebration::Action(*m), Gold, 44);
    Prize(card, *m);
    card.Words(m->cs, 13, Gold, U::Wt::SemiBold, 1, 10);
    Congratulate(card.Block("Clap", 38), m, 14);
    card.End();
}

void WarCard(const Message& m) {
    // cc holds the kind of news. A victory leads to the map like a change of the map does, because
    // its battle is over; everything else leads to the battle.
    const bool victory = m->cc == Victory, map = victory || m->cc == Map;
    CardStack card("War", 0.92f,
                   {18, U::Hex(victory ? "#5A0C12" : "#3A060C"), U::Hex("#0A0405"),
                    U::A(White, victory ? 0.3f : 0.14f)});
    // Keeps the glow, 1.4 times the card's width, within the rounded card.
    card.card->Add<Mask>();
    Glow(card.card, victory ? NeonGold : U::Hex("#FF2D3D"), 0.32f, {1.4f * card.Width(), 220}, 60);
    WarKicker(card, *m);
    Logos(card, WarOf(*m), victory);
    card.Words(m->ct, victory ? 17 : 15, White, U::Wt::Bold, 20, 4, Align::UpperCenter);
    card.Words(m->cs, 13, U::Hex("#F3C9CD"), U::Wt::Regular, 20, 10, Align::UpperCenter);
    auto button = U::Stretch(U::Img(card.Block("Go", 36), White, 10));
    VGradient::On(button->Get<Image>(), U::Hex("#FF3B4E"), U::Hex("#8E0014"));
    U::Stretch(U::TxtW(button, map ? "Карта городов" : "Смотреть битву", 14, White, Align::MiddleCenter,
                       U::Wt::SemiBold));
    // Only the flag is captured, so the button does not depend on the message.
    U::Clickable(button, [map] { ToWar(map); });
    card.End();
}

}  // namespace TgChat
