/*
 * Shows the profile of one player from a single server reply. PlayerSheet opens the sheet at once
 * with a loading text, asks the server and rebuilds the sheet when the reply is there; ProfileView
 * then lays out the sections from top to bottom. Documents and garage come as JSON text inside the
 * player and are parsed on each build. Buttons copy what they need from him, and those that lead
 * to the chat, the notary or a listing close the profile first. WriteTo also remembers the last
 * face, which FaceSeen gives back.
 */
#include "UI/Online/PlayerSheet.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Money/Loans.h"
#include "Game/Player/Review.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "Net/Sync/Social.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "UI/Links.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/NickLook.h"
#include "UI/Phone.h"
#include "UI/Phone/IosSheet.h"
#include "UI/Phone/SheetView.h"
#include "UI/Shows/FrameArt.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace NetUi {
namespace {

constexpr size_t ShownCars = 5;
constexpr size_t ShownReviews = 10;

template <class T>
std::optional<T> ReadText(const std::string& json) {  // nothing for none and for broken text
    // Up to two characters, as in "" or "{}", hold nothing to show and are not parsed at all.
    return json.size() > 2 ? Json::Read<T>(json) : std::nullopt;
}

// Who he is -----------------------------------------------------------------------------------------------

// The nick once more, as its owner has styled it; it stands on one line and is cut where that ends.
void StyledNick(Ui& ui, const NPlayer& p) {
    constexpr int size = 14;
    // The prefix takes its pill and the gap of 6 that Row puts after it: a pill of 50 leaves 206
    // for the nick. The size - 4 has to match the pill size in Row, or the cut would be made for
    // another width.
    const float room = 262 - (p.px.empty() ? 0 : NickLook::PillW(p.px, size - 4) + 6);
    auto fits = [&](const std::string& nick) { return NickLook::TextW(nick, size, U::FontSemi) <= room; };
    auto nick = p.nick;
    // `whole` loses one visible character a round, and the nick is built from it again with the
    // "…", so the mark is part of what is measured. "Олег Лебедев" becomes "Олег Лебеде…", and a
    // space at the cut is trimmed away. The loop ends at an empty `whole`, which leaves the "…"
    // alone.
    for (auto whole = nick; !whole.empty() && !fits(nick); nick = Strings::Trim(whole) + "…")
        whole = Strings::WithoutLastGrapheme(whole);
    NickLook::Row(ui.Root, nick, size, White, 0, p.px, p.pc, p.nc);
}

void NameColumn(Ui& ui, const NPlayer& p) {
    const int32_t rank = NickLook::Pos(p.sr, p.sl);
    auto name = Literal(p.nick) + (p.clubTag.empty() ? "" : "  [" + Literal(p.clubTag) + "]");
    // An ordinary player gets white here, not the colour by id that RoleColor would give him.
    ui.W(name, 19, U::Wt::Bold, p.role == 0 ? White : NickLook::RoleColor(p.role, p.id, rank),
         Align::MiddleLeft);
    if (p.role == 2) {
        auto row = U::New("RankRow", ui.Root);
        U::LE(row, {.h = 18, .minH = 18});
        // Staff without a rank are shown with rank 5. This fits the name above, since RoleColor
        // gives red both for rank 0 and for rank 5.
        NickLook::RankPill(row, rank >= 1 ? rank : 5, {0, -1}, 11, p.zg);
    } else if (p.role > 0) {
        ui.W("VIP", 12, U::Wt::SemiBold, NickLook::RoleColor(p.role, p.id), Align::MiddleLeft);
    }
    // A colour for the prefix alone changes nothing, so only a prefix or a colour of the nick
    // brings the second line.
    if (!p.px.empty() || !p.nc.empty()) StyledNick(ui, p);
    ui.W(Literal(p.name) + " · " + RegionName(p.region), 13, U::Wt::Regular, U::A(White, 0.75f));
    ui.W(Seen(p) + " · ID " + std::to_string(p.id), 12, U::Wt::Medium, p.online ? Green : U::A(White, 0.5f));
}

void Hero(Ui& ui, const NPlayer& p) {
    auto hero = ui.In(ui.Hero(U::Hex("#1E3A5F"), U::Hex("#0B1626"), 18));
    auto row = hero.In(hero.Row(-1, 14));
    auto avatar = Ava(row, p.avatar, p.nick, 64, p.online, p.id, p.photo);
    Frames::Room(avatar, Frames::Decorate(avatar, p.role, NickLook::Pos(p.sr, p.sl), p.fr, 64, true), 64);
    auto column = U::New("c", row.Root);
    U::VL(column, 2);
    // No width of its own and all of the spare one: the column takes what the avatar leaves, and a
    // long name can't push the row wider.
    U::LE(column, {.w = 0, .flexW = 1, .minW = 0});
    auto names = row.In(column);
    NameColumn(names, p);
}

std::string Reviews(int64_t count) {
    return std::to_string(count) + " " + Fmt::Plural(count, "отзыв", "отзыва", "отзывов");
}

void Chips(Ui& ui, const NPlayer& p) {
    auto flow = ui.In(ui.Flow());
    flow.Chip("Уровень " + std::to_string(p.level), White);
    if (p.mc >= 1)
        flow.Chip("Меценат · " + std::to_string(p.mc) + "-е место", U::Hex("#E8B85A"),
                  {.ink = White, .solid = true});
    if (!p.gsN.empty()) flow.Chip(Literal(p.gsN), ServiceColor(p.gsK), {.ink = White, .solid = true});
    // Compared with the server's time, so a wrong clock on the phone doesn't keep the chip or hide
    // it early.
    if (Now() < p.bankruptUntil)
        flow.Chip("банкрот до " + Clock::Format(double(p.bankruptUntil), "dd.MM HH:mm"), Red,
                  {.ink = White, .solid = true});
    flow.Chip(Literal(BizTitle(p.bizForm, p.bizName)), U::Hex("#2DD4BF"));
    // Without ratings there is no chip, while Numbers shows "—" in its place. The two also round
    // differently: 4.666 is 4.7 here and 4.67 there.
    if (p.ratingCount > 0)
        flow.Chip("Продавец " + Strings::Fixed(p.sellerRating, 1) + " · " + Reviews(p.ratingCount), Amber);
}

void Numbers(Ui& ui, const NPlayer& p) {
    auto grid = ui.In(ui.Grid(2, 70));
    grid.Stat(Ic::Wallet, "Капитал", Fmt::Short(p.netWorth), Green);
    grid.Stat(Ic::Car, "Машин", std::to_string(p.carsCount), Blue);
    grid.Stat(Ic::Hand, "Сделок", std::to_string(p.deals), Amber);
    grid.Stat(Ic::Star, "Рейтинг продавца", p.ratingCount < 1 ? "—" : Strings::Fixed(p.sellerRating, 2),
              U::Hex("#F472B6"));
}

// What one can do with him --------------------------------------------------------------------------------

std::pair<int64_t, int32_t> lastFace{0, -1};  // of whom the player wrote to last

// Copies Close instead of holding the Ui, because the press comes long after the build. The sheet
// is closed before `then` runs, so what `then` opens isn't closed along with it. Without a Close
// only `then` runs.
Action Leaving(const Ui& ui, Action then) {  // closes the profile first
    return [close = ui.Close, then] {
        if (close) close();
        then();
    };
}

void Write(Ui& ui, const NPlayer& p) {
    auto row = ui.In(ui.Row(46, 8));
    // Captures copies of the fields, not `p`, which is a reference into the reply.
    const auto write = [id = p.id, nick = p.nick, photo = p.photo, face = p.avatar] {
        WriteTo(id, nick, face, photo);
    };
    row.FlexButton("Написать", Leaving(ui, write), {.icon = Ic::Comment, .h = 46});
    // Not wrapped in Leaving: the profile stays open beneath the transfer.
    row.FlexButton("Перевести", [id = p.id, name = p.name] { TransferSheet("", id, name); }, Btn::Glass,
                   {.icon = Ic::Swap, .h = 46});
    ui.Button("Передать машину через нотариуса", Leaving(ui, [p] { Links::StartNotary(p); }), Btn::Glass,
              {.icon = Ic::Signature, .h = 42});
}

void Relations(Ui& ui, const NPlayer& p) {
    const int64_t id = p.id;
    const auto nick = p.nick;
    auto row = ui.In(ui.Row(40, 8));
    // Read once for this build; the label and the press both use these values, so a press does
    // what its label said even if the list has changed since.
    const bool contact = Net::IsContact(id), blocked = Net::IsBlocked(id);
    row.FlexButton(contact ? "В контактах ✓" : "В контакты",
                   [=] {
                       if (contact)
                           Net::SocialAction("remove", id, "Удалён из контактов");
                       else
                           Net::SocialAction("add", id, nick + " в контактах");
                   },
                   Btn::Glass, {.icon = Ic::Users, .h = 40});
    // Unblocking is sent at once, while blocking goes through a sheet of its own.
    row.FlexButton(blocked ? "Разблокировать" : "Заблокировать",
                   [=] {
                       if (blocked)
                           Net::SocialAction("unblock", id, "Разблокирован");
                       else
                           IosSheet::Block(id, nick, {});
                   },
                   Btn::Glass, {.icon = Ic::Lock, .h = 40});
}

// The messenger's lists: players whose messages are hidden, and those whose messages make no note
struct MuteList {
    // Plain function pointers, so that both lists can be constants and share MuteButton.
    bool (*has)(int64_t player);
    void (*set)(int64_t player, bool on, const std::string& nick);
};
constexpr MuteList Muted{TgMute::Muted, TgMute::SetMuted};
// A lambda without captures turns into a function pointer; its auto parameters take their types
// from `set`.
constexpr MuteList Silent{TgMute::Silent,
                          [](auto player, auto on, auto& nick) { TgMute::SetSilent(player, on, nick); }};

// `on` and `off` name what a press will do, not the present state: a player who isn't muted yet
// has the button with `on`.
void MuteButton(Ui& row, const Ui& page, const MuteList& list, const NPlayer& p, const char* on,
                const char* off, Ic icon) {
    const bool now = list.has(p.id);
    // The label is fixed when the button is built, so the page has to be refreshed after the
    // change. It is the page's Refresh that is used, not the row's.
    row.FlexButton(now ? off : on,
                   [list, now, id = p.id, nick = p.nick, refresh = page.Refresh] {
                       list.set(id, !now, nick);
                       if (refresh) refresh();
                   },
                   now ? Btn::Primary : Btn::Glass, {.icon = icon, .h = 40});
}

void Actions(Ui& ui, const NPlayer& p) {
    Write(ui, p);
    Relations(ui, p);
    auto row = ui.In(ui.Row(40, 8));
    MuteButton(row, ui, Muted, p, "Заглушить", "Снять заглушку", Ic::Eye);
    MuteButton(row, ui, Silent, p, "Без уведомлений", "Включить уведомления", Ic::Bell);
    ui.Button("Пожаловаться", [id = p.id, nick = p.nick] { IosSheet::Report(id, nick, "", 0); }, Btn::Ghost,
              {.icon = Ic::Warn, .h = 36, .textSize = 13});
}

// What he shows -------------------------------------------------------------------------------------------

std::string Categories(const std::vector<std::string>& extra) {
    std::string text = "Категории B, B1, M";
    for (auto& category : extra)
        if (!category.empty()) text += ", " + category;
    return text + " · действительно";
}

void Documents(Ui& ui, const NPlayer& p, bool me) {
    ui.Section("Документы");
    const auto docs = ReadText<NDocs>(p.docs);
    // Missing or broken text and an empty last name are treated alike, as documents that were not
    // published.
    if (!docs || docs->last.empty()) {
        ui.Sub("Игрок ещё не опубликовал документы.");
        return;
    }
    const auto cats = Strings::Split(docs->cats, ",");
    // On one's own profile the photo's player is -1 instead of the id.
    Widgets::License(ui, {.last = docs->last,
                          .first = docs->first,
                          .middle = docs->middle,
                          .avatar = docs->avatar,
                          .region = docs->regionName,
                          .signature = docs->signature,
                          .number = docs->licenseNo,
                          .birth = docs->birth,
                          .issued = docs->issued,
                          .photoPlayer = me ? -1 : p.id,
                          .photoVer = p.photo,
                          .cats = cats});
    auto list = ui.List();
    list.Item(Ic::Shield, Green, "Водительское удостоверение", Literal(Categories(cats)), "", {});
    list.Item(Ic::Chart, Blue, "Кредитный рейтинг", Game::ScoreName(docs->score), std::to_string(docs->score),
              {});
    if (!docs->bizInn.empty())
        list.Item(Ic::Building, U::Hex("#2DD4BF"), BizName(p.bizForm), "ИНН " + Literal(docs->bizInn), "",
                  {});
}

void WholeGarageButton(Ui& ui, const std::string& nick, const std::vector<NCar>& cars) {
    // Summed over all the cars, not just those listed in the profile.
    int64_t worth = 0;
    for (auto& car : cars) worth += car.value;
    ui.Button(
        "Весь гараж · " + std::to_string(cars.size()) + " · " + Fmt::Short(worth),
        [=] { Phone::I->Sheet("Гараж · " + Literal(nick), [cars](Ui& sheet) { FullGarage(sheet, cars); }); },
        Btn::Glass, {.icon = Ic::Garage, .h = 44});
}

void Garage(Ui& ui, const NPlayer& p) {
    const auto garage = ReadText<NGarage>(p.garage);
    // Unreadable text gives an empty list, so it looks the same as a garage without cars.
    const auto cars = garage ? PubCars(*garage) : std::vector<NCar>();
    ui.Section(cars.empty() ? "Гараж" : "Гараж · " + std::to_string(cars.size()));
    if (cars.empty()) {
        ui.Sub("Машин нет или гараж скрыт.");
        return;
    }
    ui.Sub("Топ-5 по редкости и цене", 12);
    // Nothing is sorted here: the first cars are taken in the order in which PubCars gives them,
    // and the heading relies on that order. Seven cars give five rows and the button for all
    // seven; exactly five give no button.
    for (size_t i = 0; i < std::min(ShownCars, cars.size()); i++) GarageCar(ui, cars[i]);
    if (cars.size() > ShownCars) WholeGarageButton(ui, p.nick, cars);
    // `garage` has a value here, since cars can only come from one; the return above for an empty
    // list must stay before this line. It also means that plates and property are not mentioned
    // when there are no cars.
    if (garage->plates <= 0 && garage->props <= 0) return;
    ui.Sub(Strings::Format(
               "Ещё: {0} {1} на руках · {2} {3} недвижимости",
               {std::to_string(garage->plates), Fmt::Plural(garage->plates, "номер", "номера", "номеров"),
                std::to_string(garage->props), Fmt::Plural(garage->props, "объект", "объекта", "объектов")}),
           12);
}

void Listings(Ui& ui, const std::vector<NListing>& listings) {
    // No heading either, unlike Garage and Opinions, which say that there is nothing.
    if (listings.empty()) return;
    ui.Section("Объявления на ReruDuvoе");
    auto list = ui.List();
    for (auto& listing : listings)
        list.Item(Ic::Tag, U::Hex("#00AAFF"), Literal(listing.title),
                  City(listing.region) + " · " + Fmt::Km(listing.mileage), Fmt::Short(listing.price),
                  Leaving(ui, [id = listing.id] { Links::OpenListing(id); }));
}

void Opinions(Ui& ui, const NPlayerRes& reply) {
    ui.Section("Отзывы · " + std::to_string(reply.reviews.size()));
    std::vector<Review> reviews;
    // The face follows from the author's id alone, so each author keeps the same one: id 25 gives
    // 1. The time is turned into an age on each build.
    for (auto& review : reply.reviews)
        reviews.push_back({.author = review.fromNick,
                           .text = review.text.empty() ? "Без комментария" : review.text,
                           .stars = static_cast<float>(review.stars),
                           .ava = static_cast<int>(review.from % 12),
                           .ago = Ago(review.time)});
    if (reviews.empty()) {
        ui.Sub("Пока нет отзывов от других игроков.");
        return;
    }
    // Only what players have really written: no summary is made up around it.
    Ui card = ui.In(ui.Card(16, 12));
    // The reply may hold fewer reviews than were ever counted, or the counter may lag behind: 40
    // counted and 10 sent give 40, 0 counted and 3 sent give 3. The heading of the section has the
    // number sent.
    const auto count = std::max<int64_t>(reply.player->ratingCount, static_cast<int64_t>(reviews.size()));
    card.KV("★ " + Fmt::Rating(reply.player->sellerRating),
            std::to_string(count) + " " + Fmt::Plural(count, "отзыв", "отзыва", "отзывов"), Amber, 16);
    for (size_t i = 0; i < std::min(ShownReviews, reviews.size()); i++) {
        // Comes before each review, so the first is also set apart from the rating line.
        card.Sep();
        card.ReviewItem(reviews[i]);
    }
}

}  // namespace

// Finds the colour by comparing the key with each entry; an unknown key gets the light blue at the
// end.
Color ServiceColor(const std::string& key) {
    constexpr std::pair<const char*, const char*> colors[] = {
        {"med", "#F43F5E"}, {"gov", "#E8C766"},  {"opg", "#DC2626"}, {"fsb", "#94A3B8"},
        {"mvd", "#3B82F6"}, {"army", "#7FA650"}, {"mchs", "#FF7A1A"}};
    for (auto& [service, color] : colors)
        if (key == service) return U::Hex(color);
    return U::Hex("#6E93FF");
}

void ProfileView(Ui& ui, std::shared_ptr<NPlayerRes> reply) {
    // Needs a reply with a player in it: PlayerSheet checks that before the call. The reference
    // holds only as long as the reply, which is why the buttons keep copies.
    const NPlayer& p = *reply->player;
    // False as well when nobody is logged in, so the actions are shown then.
    const bool me = Net::Me && Net::Me->id == p.id;
    Hero(ui, p);
    Chips(ui, p);
    Numbers(ui, p);
    if (!me) Actions(ui, p);
    Links::WorkBook(ui, p, me);
    Documents(ui, p, me);
    Garage(ui, p);
    Listings(ui, reply->listings);
    Opinions(ui, *reply);
}

void PlayerSheet(int64_t id) {
    const auto theme = Theme::Make("#2AABEE", "#1E3A5F", "#0B1626", "#0B0D12", "#151922");
    // A box shared by the builder and the network callback. The pointer inside stays null until
    // the reply arrives, and that is how the builder knows it is still loading; a plain pointer
    // would be copied into the builder and never change there.
    auto data = std::make_shared<std::shared_ptr<NPlayerRes>>();
    auto sheet = Phone::I->Sheet(
        "Профиль игрока",
        [data](Ui& ui) {
            if (!*data) return Loading(ui, "Загрузка…");
            // Both conditions are needed, as ProfileView uses the player unchecked. Any other
            // reply ends in the card with its error.
            if ((*data)->ok && (*data)->player) return ProfileView(ui, *data);
            ui.Empty(Ic::User, "Не удалось открыть", Literal((*data)->error));
        },
        &theme);
    Net::Get<NPlayerRes>("/api/players/" + std::to_string(id), [data, sheet](auto reply) {
        *data = reply;
        // The reply has to be in the box before this, since the rebuild runs the builder that
        // reads it.
        sheet->Rebuild();
    });
}

void WriteTo(int64_t player, const std::string& nick, int32_t face, int32_t photo) {
    // Set before the chat opens, so that FaceSeen already knows the face while the chat is being
    // built.
    lastFace = {player, face};
    TgChat::Open(Net::DmChannel(player), nick, photo);
}

// Remembers one player only: after writing to 7 and then to 8, the answer for 7 is -1 again.
int32_t FaceSeen(int64_t player) { return lastFace.first == player ? lastFace.second : -1; }

}  // namespace NetUi
