// What a club shows of itself: founding it, its name, rules and logo; and levels that are paid for.
#include <algorithm>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "server/Clubs/Clubs.h"
#include "server/Logos.h"
#include "server/Staff/Staff.h"

namespace Server {
namespace {

// Founds clubs and changes what they show, and sells them levels from the treasury. Found and Edit
// put typed text through the same Proper and Need helpers, so both keep the same limits; the
// staff's RenameClub shares those for name and tag. A bought level is paid as experience, and
// AddClubXp then raises the level itself.
const Logos logos{"clubs", "club_logos"};

// Made into one line first, so that the checks see the name exactly as it is stored.
std::string ProperName(Call& call, const std::string& typed) {
    auto name = OneLine(typed);
    NeedOwnName(call, name);
    NeedLength("Название клуба", name, NClub::ShortestName, NClub::LongestName);
    return name;
}

// No two clubs have the same one; `own`: the club that may keep it.
std::string ProperTag(Call& call, const std::string& typed, int64_t own) {
    // Trimmed and in capitals before the checks, so tags that differ only in case count as the
    // same.
    auto tag = Engine::Strings::Upper(Engine::Strings::Trim(typed));
    NeedCode("Тег", tag, NClub::ShortestTag, NClub::LongestTag);
    // A club may keep its tag even if it is now too like another's. Found passes 0, as a new club
    // has none to keep.
    const bool kept = bool(call.db.Find("SELECT 1 FROM clubs WHERE tag = ? AND id = ?", tag, own));
    if (!kept && LikeOneOf(call.db.Find("SELECT tag FROM clubs WHERE id != ?", own), tag))
        throw Refuse("Тег " + tag + " уже занят");
    return tag;
}

// Too long a text is cut, not refused.
std::string ProperAbout(const std::string& typed) {
    return Engine::Strings::Cut(OneLine(typed), NClub::LongestDesc);
}

void NeedProperRules(const NClubReq& request) {
    if (request.joinMode < JoinMode::Open || request.joinMode > JoinMode::Closed)
        throw Refuse("Такого порядка вступления нет");
    if (request.minLevel < 0 || request.minLevel > NClub::HighestMinLevel)
        throw Refuse("Неверный минимальный уровень");
    // Otherwise exactly # and six hexadecimal digits, such as #1A2b3C.
    const auto& color = request.color;  // "" = the phones choose
    if (!color.empty() && Engine::Strings::Match(color, "^#[0-9A-Fa-f]{6}$").empty())
        throw Refuse("Такого цвета нет");
}

void Found(Call& call, const NClubReq& request, NClubsRes& reply) {
    call.Limit("club", 20, 60);
    if (ClubOf(call, call.me)) throw Refuse("Вы уже состоите в клубе");
    NeedLevel(call, NClub::LevelToFound, "Создать клуб можно");
    NeedProperRules(request);
    call.Costs(NClub::PriceToFound);
    call.db.Run(
        "INSERT INTO clubs(name, tag, about, color, joinMode, minLevel, region, created, dayEnds) "
        "VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?)",
        ProperName(call, request.name), ProperTag(call, request.tag, 0),
        Staff::Spoken(call, ProperAbout(request.desc)), request.color, request.joinMode, request.minLevel,
        Card(call, call.me).region, call.now, call.now + GameDay);
    // Read at once, since EnterClub inserts rows of its own and would change the last id.
    const int64_t id = call.db.LastId();
    EnterClub(call, FindClub(call, id), call.me, ClubRank::President);
    // Read once more, so that the founder is counted among the members.
    ShowClub(call, FindClub(call, id), reply);
}

// The phones of vice-presidents send name and tag too, as they last saw them.
void Edit(Call& call, const NClubReq& request, NClubsRes& reply) {
    const Club club = OwnClub(call, ClubRank::Vice);
    NeedProperRules(request);
    const auto about = ProperAbout(request.desc);
    // Starts from the stored values, so whatever a vice-president's phone sends for these two is
    // ignored.
    auto name = club.name, tag = club.tag;
    if (RankOf(call, call.me) == ClubRank::President) {
        // An unchanged name skips the checks. The tag always goes through them, as ProperTag lets
        // the club keep its own.
        if (request.name != name) name = ProperName(call, request.name);  // an old one may stay
        tag = ProperTag(call, request.tag, club.id);
    }
    // Adverts carry them into the chats, whoever places one.
    if ((about != club.about && !about.empty()) || name != club.name || tag != club.tag)
        Staff::NeedVoice(call);
    call.db.Run(
        "UPDATE clubs SET about = ?, color = ?, joinMode = ?, minLevel = ?, name = ?, tag = ? WHERE id = ?",
        about, request.color, request.joinMode, request.minLevel, name, tag, club.id);
    // Closing the club drops the waiting requests, which Decide could otherwise still accept.
    if (request.joinMode == JoinMode::Closed)
        call.db.Run("DELETE FROM club_requests WHERE club = ?", club.id);
    ShowClub(call, FindClub(call, club.id), reply);
}

void SetLogo(Call& call, const NClubReq& request, NClubsRes& reply) {
    const Club club = OwnClub(call, ClubRank::Vice);
    call.Limit("club logo", 6, 60);
    logos.Set(call, club.id, request.data);
    ShowClub(call, FindClub(call, club.id), reply);
}

std::string Logo(Call& call) { return LogoAskedFor(call, "club_logos"); }

// The experience of a whole level: what the members have gathered towards the next one stays theirs.
void BuyLevel(Call& call, const NClubLevelReq& request, NClubsRes& reply) {
    const Club club = OwnClub(call, ClubRank::Vice);
    if (club.level >= NClub::MaxLevel) throw Refuse("У клуба уже максимальный уровень");
    const int64_t price = ClubLevelPrice(club.level);
    // Checked before any money moves, so nobody pays a price other than the one he saw.
    NeedSameCost(price, request.cost);
    // Refuses if the treasury is too small, before the log and the experience are touched.
    ChangeTreasury(call, club.id, -price);
    LogOfClub(call, club.id, "biz",
              "Прокачка до " + std::to_string(club.level + 1) + " уровня · −" + Fmt::Short(price));
    // A club of level 3 with 750 experience gets 1200 - 600 = 600 and stands at 1350: level 4,
    // with the 150 it had gathered beyond level 3 still there. It cannot skip a level this way,
    // since each step is larger than the last.
    AddClubXp(call, club.id, ClubXpOf(club.level + 1) - ClubXpOf(club.level));
    ShowClub(call, FindClub(call, club.id), reply);
}

}  // namespace

// Asks for no rank, so the caller must have settled who may do this. Name and tag still have to
// pass the usual checks.
void RenameClub(Call& call, int64_t club, const std::string& name, const std::string& tag, bool dropAbout) {
    call.db.Run("UPDATE clubs SET name = ?, tag = ? WHERE id = ?", ProperName(call, name),
                ProperTag(call, tag, club), club);
    if (dropAbout) call.db.Run("UPDATE clubs SET about = '' WHERE id = ?", club);
}

void DropClubLogo(Call& call, int64_t club) { logos.Drop(call, club); }

void AddClubProfileRoutes(Routes& routes) {
    routes.Post<NClubReq, NClubsRes>("/api/clubs", Found);
    routes.Post<NClubReq, NClubsRes>("/api/club/edit", Edit);
    routes.Post<NClubReq, NClubsRes>("/api/club/logo", SetLogo);
    routes.GetBytes("/api/clublogo/{}", Logo);
    routes.Post<NClubLevelReq, NClubsRes>("/api/club/levelup", BuyLevel);
}

}  // namespace Server
