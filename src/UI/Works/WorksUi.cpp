/*
 * Keeps the two server answers that the business screens draw from, and builds the parts they
 * share, such as the badge, the rating and the review row. A reply to an action goes through
 * Works::Heard and then Told, which renews or expires those answers. Once Install has run, the end
 * of a shift expires both as well and refreshes the phone.
 */
#include "UI/Works/WorksUi.h"

#include <algorithm>
#include <map>

#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Online/NetUi.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Widgets.h"

using namespace Engine;
using Strings::Literal;

namespace WorksUi {

WorksAnswer vacancies{"/api/works", {.bridge = true}};
WorksAnswer business{"", {.every = 10}};
ServerAction<NWorksRes> acting{[](auto& reply) {
    Works::Heard(reply);
    Told(reply);
}};

// The list of vacancies expires whatever the reply says. A successful reply is stored under the
// path of the business it carries; one without a `work` leaves `business` as it was.
void Told(const Net::Reply<NWorksRes>& reply) {
    vacancies.Expire();
    if (!reply->ok)
        business.Expire();  // it may have been out of date
    else if (reply->work)
        business.Take(Works::Path(reply->work->id), reply);
}

Ic IconOf(const std::string& key) {
    static const std::map<std::string, Ic, std::less<>> icons{
        {"bag", Ic::Briefcase}, {"shirt", Ic::Star},      {"box", Ic::Cargo},     {"brick", Ic::Building},
        {"fuel", Ic::Gauge},    {"basket", Ic::Tag},      {"wifi", Ic::Wifi},     {"coffee", Ic::Heart},
        {"pill", Ic::Plus},     {"factory", Ic::Factory}, {"food", Ic::Fire},     {"scooter", Ic::Bolt},
        {"wash", Ic::Spark},    {"dumbbell", Ic::Trophy}, {"scissors", Ic::Spark}};
    const auto icon = icons.find(key);
    return icon == icons.end() ? Ic::Building : icon->second;
}

Color ColorOf(const std::string& color) { return color.empty() ? NetUi::Blue : U::Hex(color); }

ObjectRef Badge(Ui& ui, const NWork& work, float size) {
    auto badge = ui.IconBadge(IconOf(work.icon), ColorOf(work.color), size, {.solid = true});
    AvatarPhotos::LogoInto(badge, "work", std::to_string(work.id), work.logoVer, 0.3f * size);
    return badge;
}

std::string Rating(const NWork& work) {
    if (work.reviewsCount < 1) return "—";
    return Fmt::Dec(static_cast<double>(work.rating)) + " · " + std::to_string(work.reviewsCount);
}

void ReviewRow(Ui& ui, const NWorkReview& review) {
    const bool known = review.player > 0;
    Ui card = ui.In(ui.Card(12, 4));
    Ui row = card.In(card.Row());
    auto face = U::New("Ava", row.Root);
    U::LE(face, {.h = 40, .w = 40, .flexW = 0});
    Widgets::AvatarInto(face, review.avatar, review.nick, 40);
    if (review.photo > 0) NetUi::PhotoFor(face, review.player, 40, review.photo);
    // The age is held at 0 or more, for a review stamped later than Now().
    row.TwoLine(Literal(review.nick),
                Fmt::Ago(static_cast<double>(std::max<int64_t>(0, NetUi::Now() - review.time))) +
                    (known ? " · профиль ›" : ""),
                14);
    std::string stars;
    // A count outside 1 to 5 is pulled in: 0 shows one star, 9 shows five.
    for (int i = 0; i < std::clamp(review.stars, 1, 5); i++) stars += "★";
    row.Fixed(stars, 14, NetUi::Amber, 80, Align::MiddleRight, FontStyle::Bold);
    if (!review.text.empty()) card.W(Literal(review.text), 13, U::Wt::Regular);
    // Copies the id alone, since `review` may be gone by the time of the tap.
    if (known) U::Pressable(card.Root, [id = review.player] { NetUi::PlayerSheet(id); }, 0.98f);
}

// To be called once: each call adds a handler, and two would sound the cash twice for one paid
// shift.
void Install() {
    Works::ShiftEnded.Add([](bool paid) {
        if (paid) Sfx::Cash();
        vacancies.Expire();
        business.Expire();
        if (Phone::I) Phone::I->RefreshNow();
    });
}

}  // namespace WorksUi
