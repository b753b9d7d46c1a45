/*
 * Puts the status of a case into a colour and a short and a long wording, all taken from one row
 * so that they can't disagree, and puts counts and playing time into words.
 */
#include "Apps/Qel/IntelLooks.h"

#include "Game/Fmt.h"
#include "Game/Lasts.h"

namespace QelUi::IntelLooks {

namespace {
struct Status {
    const char *brief, *whole;
    Color color;
};
const Status& Of(const std::string& status) {
    static constexpr Status ban{"блок", "заблокированы", Bad}, review{"ждёт", "ждёт решения", Amber},
        lifted{"снято", "снято администрацией", Ok};
    // Any word but "ban" and "review" reads as lifted, an empty one included.
    return status == "ban" ? ban : status == "review" ? review : lifted;
}
}  // namespace

Color StatusColor(const std::string& status) { return Of(status).color; }
const char* StatusShort(const std::string& status) { return Of(status).brief; }
const char* StatusLong(const std::string& status) { return Of(status).whole; }

std::string Accounts(int64_t n) {
    return std::to_string(n) + " " + Fmt::Plural(n, "аккаунт", "аккаунта", "аккаунтов");
}
// Lasts is given seconds, so 59 minutes go in as 3540.
std::string Played(int64_t minutes) { return Fmt::Lasts(minutes * 60, Fmt::Span::Hours); }

}  // namespace QelUi::IntelLooks
