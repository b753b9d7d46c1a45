// What stands above and below the podium: the choice of the ranking, the player's own place, and the table.
#include "Apps/Clubs/TopUi.h"

#include <algorithm>
#include <cmath>

#include "Apps/Clubs/TopParts.h"
#include "Engine/Strings.h"
#include "Net/Link/Session.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"

using namespace Engine;
using Strings::Format;
using Strings::Literal;

namespace TopUi {
namespace {

struct Name {
    const char* text;
    Ic icon;
};
// The order is that of By in TopParts.h and of Keys in Tops.cpp, since one number indexes all of
// them. A new ranking has to be added in each, and the upper bound in NameOf raised.
constexpr Name names[] = {{"Капитал", Ic::Wallet},
                          {"Уровень", Ic::Bolt},
                          {"Сделки", Ic::Swap},
                          {"Продавцы", Ic::Star},
                          {"Пропуск", Ic::Gift}};

int64_t MeId() { return Net::Me ? Net::Me->id : -1; }

Ref<Image> Filled(ObjectArg parent, float radius, Color back, std::string_view name) {
    auto image = U::Img(parent, back, radius, name);
    // Rows hang their tap on this image, and most have no visible colour of their own.
    image->SetTouchable(true);
    return image;
}

void Chip(ObjectArg row, const Name& name, bool on, Action pick) {
    // The picked chip is filled with the gold gradient and has dark ink; the others are faint and
    // get a border instead.
    auto chip = on ? Shaded(row, 20, GoldHi, Gold, "Chip") : U::Img(row, White.WithAlpha(0.06f), 20, "Chip");
    if (!on) Ui::Border(chip, 20, 0.07f);
    U::LE(chip, 40);
    U::HL(chip, 4, 0, 0, 0, 0, Align::MiddleCenter);  // a long name takes more of the row
    U::LE(U::Sprite(chip, Icons::Get(name.icon), on ? Ink : White.WithAlpha(0.55f)),
          {.h = 12, .w = 12, .flexW = 0});
    auto text = U::TxtW(chip, name.text, 12, on ? Ink : White.WithAlpha(0.72f), Align::MiddleCenter,
                        on ? U::Wt::Bold : U::Wt::SemiBold);
    text->SetWrap(false);
    U::Clickable(chip, std::move(pick));
}

// The own place ---------------------------------------------------------------------------------------------

// The player one place above, or the last one listed when that is further up
const NPlayer* Ahead(const NTopRes& top) {
    // Ranks count from 1 and indices from 0, so the player above stands at place - 2: for rank 5
    // that is index 3, the fourth. With rank 250 and 100 players listed, 248 is cut to 99, the
    // last one. The first place has nobody ahead.
    const auto place = static_cast<size_t>(top.myRank);
    if (place < 2 || top.players.empty()) return nullptr;
    return &top.players[std::min(place - 2, top.players.size() - 1)];
}

// Tells how much is missing to the place above, or to the end of the list for a player who is not
// on it. With 100 listed, rank 40 reads "до 39-го", and rank 101 reads "до топ-100". The top three
// get a fixed text.
std::string WayUp(const NTopRes& top, const NPlayer& me, const NPlayer* ahead, int32_t by) {
    if (top.myRank <= 3) return "Вы в тройке лидеров";
    if (!ahead) return "";
    const bool listed = top.myRank <= static_cast<int32_t>(top.players.size());
    const auto goal = listed ? Format("до {0}-го: ", {std::to_string(top.myRank - 1)})
                             : Format("до топ-{0}: ", {std::to_string(top.players.size())});
    // The difference is held at 0 or more, because the own figures may come from the session and
    // not from this reply, and could already exceed those of the player ahead.
    return goal + Gap(std::max(0.0, Metric(*ahead, by) - Metric(me, by)), by);
}

float WayDone(const NTopRes& top, const NPlayer& me, const NPlayer* ahead, int32_t by) {
    if (top.myRank <= 3) return 1;
    if (!ahead) return 0;
    // The bar shows the own figure as a share of the one ahead: level 30 against 40 gives 0.75.
    // The tiny lower bound prevents a division by zero when the player ahead has nothing, and the
    // clamp keeps the result between 0 and 1.
    return static_cast<float>(std::clamp(Metric(me, by) / std::max(0.000001, Metric(*ahead, by)), 0.0, 1.0));
}

void RankBadge(ObjectArg card, int32_t rank) {
    auto badge = Shaded(card, 16, GoldHi, GoldLo, "Rank");
    Left(badge, 14, 0, 58, 58);
    // From three digits on the number starts smaller, and best fit may shrink it further, down to
    // 11.
    const int size = rank < 100 ? 19 : 16;
    auto text = U::TxtW(badge, "#" + std::to_string(rank), size, Ink, Align::MiddleCenter, U::Wt::Bold);
    text->SetBestFit(11, size);
    U::Stretch(text, 3, 0, 3, 0);
}

// The table -------------------------------------------------------------------------------------------------

struct Line {
    // Refers into the reply, so a Line is good only while that lives. Board makes one for each
    // call of Row, and Row copies the id for its tap.
    const NPlayer& player;
    int32_t rank, by;
    bool mine, last;
    // Inside Line this name hides the colour Ink; here it is the colour of the row's name and
    // figure.
    Color Ink() const { return mine ? GoldHi : Text; }
};

void Rank(ObjectArg box, const Line& line) {
    // Medal answers bronze for anything past the second place, so the limit of three has to be
    // checked here.
    if (line.rank <= 3) {
        auto coin = Shaded(box, 12, Lighter(Medal(line.rank), 0.4f), Darker(Medal(line.rank), 0.25f), "Coin");
        Left(coin, 15, 0, 24, 24);
        return Coin(coin, line.rank, 12);
    }
    Left(U::TxtW(box, std::to_string(line.rank), line.rank < 100 ? 14 : 12, line.mine ? GoldHi : Sub,
                 Align::MiddleCenter, U::Wt::SemiBold),
         11, 0, 32, 20);
}

// A text that keeps clear of the figures on the right
void Words(ObjectArg box, const std::string& text, int size, Color color, U::Wt weight, float from,
           float low) {
    auto line = Ellipsis::Line(box, Literal(text), size, color, weight);
    // Anchored to both sides, the text grows with the row, and the -122 on the right keeps it off
    // the figures; it has to follow if their column in Row gets wider. `low` is the lower edge
    // measured from the middle of the row: the name lies from 1 to 21, the line below it from -19
    // to -3.
    line->object().rect.SetAnchors({0, 0.5f}, {1, 0.5f});
    line->object().rect.SetOffsets({from, low}, {-122, low + (size > 13 ? 20.0f : 16.0f)});
}

void Row(ObjectArg board, const Line& line) {
    const auto& p = line.player;
    // As round as the board: the first and the last row lie in its corners.
    auto box = Filled(board, line.mine ? 18 : 0, line.mine ? Gold.WithAlpha(0.08f) : Clear, "Row");
    U::LE(box, 66);
    if (line.mine) Left(U::Img(box, Gold, 1.5f, "Mine"), 0, 0, 3, 38);
    Rank(box, line);
    auto face = Left(U::New("Face", box), 50, 0, 44, 44);
    Face(face, p, 44);
    if (p.online) {
        // The disc has the board's colour, so what Dot leaves free of it separates the dot from
        // the face.
        auto disc = U::Img(box, Panel, 7, "Online");
        Left(disc, 81, -15, 14, 14);
        Dot(disc);
    }
    const auto figure = Parts(p, line.by);
    Right(U::TxtW(box, figure.value, 15, line.Ink(), Align::MiddleRight, U::Wt::Bold), 16, 11, 110, 20);
    Right(U::TxtW(box, figure.unit, 11, Sub, Align::MiddleRight, U::Wt::Medium), 16, -10, 110, 14);
    Words(box, p.nick, 15, line.Ink(), U::Wt::SemiBold, 106, 1);
    float from = 106;
    if (!p.clubTag.empty()) {
        auto tag = Tag(box, p.clubTag, Gold.WithAlpha(0.14f), GoldHi, 6, 78);
        // Tag has measured its text by now, so its width is taken over for placing it and for
        // moving the words after it: a tag 40 wide puts them at 106 + 40 + 6 = 152. Without a tag
        // they start at 106, right under the name.
        const float width = tag->rect.Width();
        Left(tag, from, -11, width, 16);
        from += width + 6;
    }
    Words(box, Format("Ур. {0} · {1}", {std::to_string(p.level), NetUi::City(p.region)}), 12, Sub,
          U::Wt::Medium, from, -19);
    // The line separates a row from the next one, so the last row has none.
    if (!line.last) U::BottomStrip(U::Img(box, White.WithAlpha(0.05f), 0, "Line"), 0, 1, 106, 16);
    U::Clickable(box, [id = p.id] { NetUi::PlayerSheet(id); });
}

}  // namespace

void Chips(Ui& ui, int32_t selected, std::function<void(int32_t)> pick) {
    auto row = U::New("Chips", ui.Root);
    U::HL(row, 6, 0, 0, 0, 0, Align::MiddleCenter, true);
    U::LE(row, 40);
    for (int32_t k = 0; auto& name : names) {
        // [=] copies the current k, so the increment below does not change what this chip picks. A
        // tap on the chip already selected does nothing and spares a refresh.
        Chip(row, name, k == selected, [=] {
            if (k != selected) pick(k);
        });
        k++;
    }
}

// A number out of range takes the nearest name: -1 gives the first and 7 the last.
std::string NameOf(int32_t by) { return names[std::clamp(by, 0, 4)].text; }

void Mine(Ui& ui, const NTopRes& top, int32_t by) {
    // The card needs both a rank in this reply and a signed-in player; without either it is left
    // out.
    if (top.myRank < 1 || !Net::Me) return;
    // The entry in the list is preferred because it came with the same reply as the player ahead,
    // so the two compare fairly. The session's own record is used only by those who are not
    // listed.
    const auto listed = std::ranges::find(top.players, Net::Me->id, &NPlayer::id);
    const NPlayer& me = listed != top.players.end() ? *listed : *Net::Me;
    const NPlayer* ahead = Ahead(top);

    auto card = Shaded(ui.Root, 22, Gold.WithAlpha(0.15f), Gold.WithAlpha(0.04f), "Mine");
    Ui::Border(card, 22, 0.14f);
    U::LE(card, 86);
    RankBadge(card, top.myRank);
    auto info = U::Stretch(U::New("Info", card), 86, 0, 16, 0);
    Strip(U::TxtW(info, "ВАШЕ МЕСТО", 11, GoldHi.WithAlpha(0.8f), Align::MiddleLeft, U::Wt::Bold), 17, 16);
    Strip(U::TxtW(info, WayUp(top, me, ahead, by), 11, Sub, Align::MiddleRight, U::Wt::Medium), 17, 16);
    const auto figure = Parts(me, by);
    Strip(U::TxtW(info, figure.unit.empty() ? figure.value : figure.value + " " + figure.unit, 18, Text,
                  Align::MiddleLeft, U::Wt::Bold),
          39, 24);
    auto track = U::Img(info, White.WithAlpha(0.08f), 3, "Track");
    Strip(track, 65, 6);
    auto fill = U::Stretch(Shaded(track, 3, GoldHi, Gold, "Fill"));
    // The right anchor is the share of the track to fill, so 0.75 covers three quarters at any
    // width. At least 4% stays filled, so the bar does not vanish at the start.
    fill->rect.SetAnchors({0, 0}, {std::max(0.04f, WayDone(top, me, ahead, by)), 1});
}

void Board(Ui& ui, const NTopRes& top, int32_t by) {
    auto head = U::New("Head", ui.Root);
    U::LE(head, 30);
    U::Stretch(U::TxtW(head, "Рейтинг", 19, Text, Align::MiddleLeft, U::Wt::Bold), 2, 0, 2);
    U::Stretch(
        U::TxtW(head,
                Format("топ-{0} · {1}", {std::to_string(top.players.size()),
                                         by == Money ? "обновляется раз в минуту" : "в реальном времени"}),
                12, Sub, Align::MiddleRight, U::Wt::Medium),
        2, 0, 2);

    auto board = U::Img(ui.Root, Panel, 22, "Board");
    Ui::Border(board, 22, 0.06f);
    U::VL(board, 0, 0, 0, 4, 4);
    // With nobody signed in this is -1, and no row gets marked as the player's own.
    const int64_t me = MeId();
    // The rank is the position in the reply, counted from 1; the players are not sorted here.
    for (int32_t rank = 1; auto& player : top.players) {
        Row(board, {player, rank, by, player.id == me, rank == static_cast<int32_t>(top.players.size())});
        rank++;
    }
}

}  // namespace TopUi
